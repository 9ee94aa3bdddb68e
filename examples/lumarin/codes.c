/*
 * Lists the library's codes with their English texts, skipping numbers whose text equals the one
 * for -1, which is no code; any argument is refused as wrong use.
 */
#include "lumarin.h"

int Codes(char **arguments) {
  int32_t code;
  NLM_ErrorStringBlock block = {sizeof block, -1, NULL, NULL, NLM_ENCODING_UTF8, NULL};
  const char *unknown;
  if (*arguments) {
    Refuse(*arguments, "codes takes no arguments");
    return kWrongUse;
  }
  NLM_GetErrorString(&block);
  unknown = block.english; /* the text of every code that there is not */
  for (code = 0; code <= NLM_E_NOT_IMPLEMENTED; ++code) {
    block.code = code;
    NLM_GetErrorString(&block);
    if (strcmp(block.english, unknown) != 0) printf("%d %s\n", (int)code, block.english);
  }
  return kSuccess;
}
