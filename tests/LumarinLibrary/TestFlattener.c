/* Stands in for the flattening library: writes a line for each call, with the block's size and what it holds, into the
 * file that FLATTENER_LOG names. The function that FLATTENER_FAILS names answers 5. */
#define _XOPEN_SOURCE 700
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

/* The fields are copied out bytewise because many lie off their natural alignment: a path pointer
   sits at offset 4, and the doubles of a block follow whatever came before them. */
#define READER(Name, Type)                          \
  static Type Name(const char *block, int offset) { \
    Type value;                                     \
    memcpy(&value, block + offset, sizeof value);   \
    return value;                                   \
  }
typedef int32_t (*Progress)(const void *report, void *userData);
READER(Int, int)
READER(Real, double)
READER(Pointer, char *)
READER(Function, Progress)

static FILE *file;

/* Opens the log for appending, so lines pile up over several calls until a test deletes the file.
   The name must start with "NLMF_", which is cut off. The file stays open for the writers that
   follow, and End closes it. */
static void Begin(const char *name, const char *block) {
  file = fopen(getenv("FLATTENER_LOG"), "a");
  if (!file) abort();
  fputs(name + strlen("NLMF_"), file);
  if (block) fprintf(file, " %d", Int(block, 0));
}
/* Ends the line first and decides on the answer afterwards, so a call that is made to fail is
   logged as well. The name is compared with its prefix, as in "NLMF_Flatten". */
static int32_t End(const char *name) {
  const char *failing = getenv("FLATTENER_FAILS");
  fputc('\n', file);
  fclose(file);
  return failing && strcmp(failing, name) == 0 ? 5 : 0;
}
/* In UTF-16; "-" for none. */
static void Text(const char *text) {
  fputs(text ? " " : " -", file);
  /* Writes the low byte of each unit and stops at the first unit whose low byte is zero, which
     suits the plain Latin names that the tests use. */
  for (; text && *text; text += 2) fputc(*text, file);
}
static void Path(const char *record) { Text(Pointer(record, 4)); }

static int32_t Texts(const char *name, const char *block) {
  int offset;
  Begin(name, block);
  /* The block's own size tells how many texts there are: 96 bytes hold (96 - 8) / 8 = 11 of them,
     32 bytes hold three. */
  for (offset = 8; offset < Int(block, 0); offset += 8) Text(Pointer(block, offset));
  return End(name);
}
int32_t NLMF_SetPersonalInfo(const char *block) { return Texts(__func__, block); }
int32_t NLMF_SetSystemInfo(const char *block) { return Texts(__func__, block); }

int32_t NLMF_Initialize(const char *block) {
  Begin(__func__, block);
  /* The text is one step away: offset 44 holds the address of another block, and that one has the
     text at offset 8. */
  Text(Pointer(Pointer(block, 44), 8));
  return End(__func__);
}

int32_t NLMF_Finalize(void) {
  Begin(__func__, NULL);
  return End(__func__);
}

int32_t NLMF_SetWorkingSpace(const char *block) {
  Begin(__func__, block);
  fprintf(file, " %d", Int(block, 4));
  Path(Pointer(block, 8));
  return End(__func__);
}

int32_t NLMF_ConfigureColorManagement(const char *block) {
  Begin(__func__, block);
  Text(Pointer(block, 8));
  fprintf(file, " %d", Int(block, 16));
  return End(__func__);
}

#ifdef WHOLE
/* Exists only in a build with WHOLE, so the library can also be built without this function. */
int32_t NLMF_SetMakeVeltraceInfo(const char *block) {
  Begin(__func__, block);
  fprintf(file, " %d", Int(block, 4));
  return End(__func__);
}
#endif

/* Runs the command in FLATTENER_DOES, if there is one, with the file's path in FILE. */
static void Work(const char *text) {
  char path[1024], *end = path;
  if (!getenv("FLATTENER_DOES")) return;
  /* The zero is copied before the loop ends, so the path is terminated. */
  for (; (*end = *text) != '\0'; text += 2) ++end;
  if (setenv("FILE", path, 1) != 0 || system(getenv("FLATTENER_DOES")) != 0) abort();
}

/* Says that it changed the file, sets the last flag when there is a target, and answers what the progress function
 * answers. */
int32_t NLMF_Flatten(char *block) {
  const char *hook = Pointer(block, 56), *target = Pointer(block, 64), *images = Pointer(block, 76);
  const struct {
    int32_t page, pageCount;
    double percentage;
  } report = {1, 3, 50};
  const int32_t one = 1;
  int i;
  Begin(__func__, block);
  Path(Pointer(block, 4));
  /* The four numbers from offset 40 on stand together without blanks, so 1, 0, 1, 0 appears as
     "1010". */
  fprintf(file, " %g %g %g %d%d%d%d %d", Real(block, 16), Real(block, 24), Real(block, 32), Int(block, 40),
          Int(block, 44), Int(block, 48), Int(block, 52), Int(block, 72));
  if (target) {
    fprintf(file, " target %d %d", Int(target, 0), Int(target, 4));
    Path(Pointer(target, 8));
    memcpy(block + 84, &one, sizeof one);
  }
  for (i = 0; images && i < 7; ++i) fprintf(file, i ? " %d" : " images %d", Int(images, 4 * i));
  /* A failure leaves before the command runs and before the flag at offset 12 is set, so the file
     is untouched and not reported as changed. */
  if (End(__func__)) return 5;
  Work(Pointer(Pointer(block, 4), 4));
  memcpy(block + 12, &one, sizeof one);
  return Function(hook, 4)(&report, Pointer(hook, 12));
}

/* Writes nothing to the log. The length counts the final zero, 19 for this text, and is told even
   when there is no buffer to copy into. */
int32_t NLMF_GetLibraryInfo(const char *block) {
  static const char kText[] = "Test Flattener 1.0";
  const int32_t length = sizeof kText;
  char *const buffer = Pointer(block, 8);
  if (Pointer(buffer, 4)) memcpy(Pointer(buffer, 4), kText, sizeof kText);
  memcpy(buffer + 12, &length, sizeof length);
  return 0;
}
