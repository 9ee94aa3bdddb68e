/* Stands in for the flattening library: writes what it is told into the file that FLATTENER_LOG names, and fails to
 * start when FLATTENER_FAILS is set. */
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static int32_t Log(const char *name, const int32_t *block) {
  FILE *file = fopen(getenv("FLATTENER_LOG"), "a");
  if (!file) return 1;
  fprintf(file, "%s %d\n", name, block ? (int)*block : 0);
  fclose(file);
  return 0;
}

/* Logs the first text of a block of texts in UTF-16. */
static int32_t LogText(const char *texts, const int32_t *block) {
  const char *name;
  char text[32] = "";
  int i;
  memcpy(&name, texts + 8, sizeof name);
  for (i = 0; name && i < 31 && name[2 * i]; ++i) text[i] = name[2 * i];
  return Log(text[0] ? text : "none", block);
}

int32_t NLMF_Initialize(const int32_t *block) {
  const char *product;
  memcpy(&product, (const char *)block + 44, sizeof product);
  LogText(product, block);
  return getenv("FLATTENER_FAILS") ? 5 : 0;
}
int32_t NLMF_SetPersonalInfo(const int32_t *block) { return LogText((const char *)block, block); }
int32_t NLMF_SetSystemInfo(const int32_t *block) { return LogText((const char *)block, block); }
int32_t NLMF_Finalize(void) { return Log("Finalize", NULL); }

int32_t NLMF_GetLibraryInfo(const char *block) {
  static const char kText[] = "Test Flattener 1.0";
  struct {
    int32_t size;
    char text[8];
    int32_t length;
  } * buffer;
  char *text;
  memcpy(&buffer, block + 8, sizeof buffer);
  memcpy(&text, buffer->text, sizeof text);
  if (text) memcpy(text, kText, sizeof kText);
  buffer->length = sizeof kText;
  return 0;
}
