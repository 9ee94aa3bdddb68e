/* What the host programs share. */
#ifndef TESTS_HOST_H
#define TESTS_HOST_H

#define _XOPEN_SOURCE 700

#include <NLM.h>

#include <stddef.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/wait.h>
#include <unistd.h>

/* Counted up by the EXPECT macros, which carry on after a mismatch; Finish turns it into the exit
   code. */
static int failures = 0;

/* Each argument is evaluated once, so calls with side effects may stand here. The underscores keep
   the local names from hiding a variable that an argument uses. */
#define EXPECT(expected, actual)                                                         \
  do {                                                                                   \
    const long wanted_ = (long)(expected), got_ = (long)(actual);                        \
    if (wanted_ != got_) {                                                               \
      printf("%s:%d: %s is %ld, not %ld\n", __FILE__, __LINE__, #actual, got_, wanted_); \
      ++failures;                                                                        \
    }                                                                                    \
  } while (0)

/* Neither text may be NULL, since both go to strcmp. */
#define EXPECT_TEXT(expected, actual)                                                          \
  do {                                                                                         \
    const char *const wanted_ = (expected), *const got_ = (actual);                            \
    if (strcmp(wanted_, got_) != 0) {                                                          \
      printf("%s:%d: %s is \"%s\", not \"%s\"\n", __FILE__, __LINE__, #actual, got_, wanted_); \
      ++failures;                                                                              \
    }                                                                                          \
  } while (0)

/* A folder of the program's own; the last call deletes it. */
static char folder[] = "/tmp/lumarin-test-XXXXXX";

/* Good until the function was called eight times more. */
static inline const char *InFolder(const char *name) {
  /* The buffers take turns, so several paths can be used in one expression or kept side by side
     for a while. */
  static char paths[8][256];
  static int next = 0;
  char *path = paths[next++ % 8];
  snprintf(path, sizeof paths[0], "%s/%s", folder, name);
  return path;
}

/* The exit code of a shell command, which runs in that folder. */
static inline int Run(const char *command) {
  char line[2048];
  int status;
  /* The command gets its own semicolon here and must not end with one. If the folder cannot be
     entered, the command does not run. */
  snprintf(line, sizeof line, "cd %s && { %s; }", folder, command);
  status = system(line);
  /* A shell that was ended by a signal has no exit code and counts as -1. */
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

/* The same with the functions of mutators.sh. */
static inline void Write(const char *commands) {
  /* The commands travel in the environment, so they may contain quotes of either kind without
     being escaped for the shell line below. With -e the first command that fails ends the script. */
  setenv("COMMANDS", commands, 1);
  EXPECT(0, Run("bash -ec '. " MUTATOR_SCRIPT "; eval \"$COMMANDS\"'"));
}

/* Replaces the X's in `folder` in place, so it must run before InFolder or Run is used. */
static inline void MakeFolder(void) {
  if (!mkdtemp(folder)) abort();
}
static inline int Finish(void) {
  /* PWD is expanded by the shell after it has entered the folder, so it names the folder itself. */
  Run("rm -rf \"$PWD\"");
  /* Answers 0 or 1 and not the number, because an exit code keeps only eight bits and 256 failures
     would look like success. */
  return failures > 0;
}

/* The block only points at the text, which must outlive it. */
static inline NLM_FilePath Path(const char *path) {
  const NLM_FilePath block = {sizeof block, path, NLM_ENCODING_UTF8, NLM_PATH_NATIVE, NULL};
  return block;
}

/* The length leaves out the final zero. */
static inline NLM_Text Bytes(const char *text) {
  const NLM_Text block = {sizeof block, (char *)text, (int32_t)strlen(text)};
  return block;
}

/* Without a password no block of passwords is passed at all; an empty string would pass one with
   an empty user password. */
static inline int32_t OpenPdf(const char *file, const char *userPassword, NLM_PdfHandle *pdf) {
  const NLM_FilePath path = Path(file);
  const NLM_Text user = Bytes(userPassword ? userPassword : "");
  const NLM_Passwords passwords = {sizeof passwords, &user, NULL};
  const NLM_CreatePdfBlock block = {sizeof block, &path, pdf, userPassword ? &passwords : NULL};
  return NLM_CreatePdfHandle(&block);
}

/* An error comes back as its negative code, so one EXPECT can check for a page count or for an
   error such as -NLM_E_ARGUMENT. */
static inline int32_t CountPages(NLM_PdfHandle pdf) {
  NLM_PageCountBlock block = {sizeof block, &pdf, -1};
  const int32_t result = NLM_GetPageCount(&block);
  return result == NLM_OK ? block.count : -result;
}

/* The texts of one kind of items, with "|" behind each. */
static inline const char *ListItems(NLM_ReportHandle report, int32_t (*get)(const NLM_ItemBlock *)) {
  /* Shared by all calls: the next one overwrites the list. */
  static char list[2000];
  NLM_Text text = {sizeof text, list, 200};
  NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
  const NLM_BeginReadoutBlock begin = {.size = sizeof begin, .report = &report};
  NLM_ItemBlock block = {sizeof block, &report, 0, &item};
  EXPECT(NLM_OK, NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin));
  /* The length is the room on the way in and the text's length on the way out, so it goes back to
     200 before each call. Nine texts of at most 200 bytes with their bars take 1809 bytes, and
     with the zero they fit into the list. */
  for (; block.index < 9 && get(&block) == NLM_OK; ++block.index, text.length = 200) {
    text.text += text.length;
    *text.text++ = '|';
  }
  *text.text = '\0';
  NLM_EndGetErrorsWarningsAndFixes(&report);
  return list;
}

/* A PDF file without a cross-reference that is worth the name; `extra` goes into the catalog. */
static inline void WritePdf(const char *name, const char *extra) {
  /* The startxref of 0 points at no table, so a reader has to find the objects by itself. The
     title is UTF-16 with a byte order mark, and the two pages differ in shape. */
  FILE *file = fopen(InFolder(name), "wb");
  if (!file) abort();
  fprintf(file,
          "%%PDF-1.6\n1 0 obj\n<</Type/Catalog/Pages 2 0 R%s>>\nendobj\n"
          "2 0 obj\n<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]>>\nendobj\n"
          "3 0 obj\n<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 100]/Resources<<>>>>\nendobj\n"
          "4 0 obj\n<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 200]/Resources<<>>>>\nendobj\n"
          "5 0 obj\n<</Title<FEFF00C4006E0064006500720075006E0067>/Author(A. Author)/Trapped/True\n"
          "/CreationDate(D:20200301010203+02'00')>>\nendobj\n"
          "trailer\n<</Root 1 0 R/Info 5 0 R/Size 6>>\nstartxref\n0\n%%%%EOF\n",
          extra);
  fclose(file);
}

#endif
