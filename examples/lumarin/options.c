/*
 * Reads the command line of each command from a table of options, and holds the complaints that go
 * with it. ReadArguments walks the arguments once, lets Matches find the option, and stores flags,
 * values and file names where the caller's table points. ReadSecret fetches values that should not
 * stand on the command line.
 */
#include "lumarin.h"

#include <sys/stat.h>

int Refuse(const char *argument, const char *reason) {
  fprintf(stderr, "lumarin: %s: %s\n", argument, reason);
  return 0;
}

int CheckOutput(const char *output, const char *file) {
  struct stat a, b;
  if (!output[0]) return Refuse("\"\"", "no name of a file");
  /* Device and inode tell one file under two names, such as a link. An output that does not exist
     yet passes. */
  return stat(output, &a) != 0 || stat(file, &b) != 0 || a.st_dev != b.st_dev || a.st_ino != b.st_ino ||
         Refuse(output, "is the file that is read");
}

/* The line stays for as long as the program runs. Null after a complaint. */
static char *ReadSecret(const char *name) {
  static char lines[3][256];
  static int count = 0;
  /* Three lines are kept in turn; a fourth secret would overwrite the first. */
  char *line = lines[count++ % 3];
  FILE *file = strcmp(name, "-") == 0 ? stdin : fopen(name, "r");
  const int isRead = file && (fgets(line, sizeof lines[0], file) || !ferror(file));
  if (file && file != stdin) fclose(file);
  /* 255 characters, with the line's end, fill the buffer, and the rest may have been cut off. */
  if (!isRead || strlen(line) + 1 == sizeof lines[0]) {
    Refuse(name, isRead ? "has too long a line" : "can't be read");
    return NULL;
  }
  line[strcspn(line, "\r\n")] = '\0';
  return line;
}

/* Answers whether the argument is the option itself, 2 for the one that names a file. */
static int Matches(const Option *option, const char *argument) {
  const size_t length = strlen(option->name);
  if (strncmp(argument, option->name, length) != 0) return 0;
  /* For a secret "--password", the argument "--password-file" gives 2. */
  return !argument[length] ? 1 : option->isSecret && strcmp(argument + length, "-file") == 0 ? 2 : 0;
}

int ReadArguments(const char *command, char **arguments, const Option *options, const char *const *fileNames,
                  const char **files) {
  int isGiven = 0; /* at least one of the files that may be several */
  int match = 0;
  for (; *arguments; ++arguments) {
    const char *argument = *arguments;
    const Option *option = options;
    if (strncmp(argument, "--", 2) != 0) {
      if (!*fileNames) return Refuse(argument, "one file too many");
      if (!argument[0]) return Refuse("\"\"", "no name of a file");
      *files++ = argument;
      /* A name with "..." stays current and takes all further files; another is used up by one. */
      isGiven = strstr(*fileNames, "...") != NULL;
      if (!isGiven) ++fileNames;
      continue;
    }
    while (option->name && !(match = Matches(option, argument))) ++option;
    if (!option->name) {
      fprintf(stderr, "lumarin: %s: no option of %s\n", argument, command);
      return 0;
    }
    if (option->flag) {
      *option->flag = 1;
    } else if (!*++arguments) {
      return Refuse(argument, "needs a value");
    } else {
      char *value = match == 2 ? ReadSecret(*arguments) : *arguments;
      if (!value) return 0;
      option->value[option->count ? (*option->count)++ : 0] = value;
    }
  }
  /* A name still current here lacks its file, unless it may be several and had one. */
  return *fileNames && !isGiven ? Refuse(*fileNames, "is missing") : 1;
}
