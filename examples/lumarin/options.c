#include "lumarin.h"

int Refuse(const char *argument, const char *reason) {
  fprintf(stderr, "lumarin: %s: %s\n", argument, reason);
  return 0;
}

int ReadArguments(const char *command, char **arguments, const Option *options, const char *const *fileNames,
                  const char **files) {
  for (; *arguments; ++arguments) {
    const char *argument = *arguments;
    const Option *option = options;
    if (strncmp(argument, "--", 2) != 0) {
      if (!*fileNames++) return Refuse(argument, "one file too many");
      if (!argument[0]) return Refuse("\"\"", "no name of a file");
      *files++ = argument;
      continue;
    }
    while (option->name && strcmp(option->name, argument) != 0) ++option;
    if (!option->name) {
      fprintf(stderr, "lumarin: %s: no option of %s\n", argument, command);
      return 0;
    }
    if (option->flag) {
      *option->flag = 1;
    } else if (*++arguments) {
      option->value[option->count ? (*option->count)++ : 0] = *arguments;
    } else {
      return Refuse(argument, "needs a value");
    }
  }
  return *fileNames ? Refuse(*fileNames, "is missing") : 1;
}
