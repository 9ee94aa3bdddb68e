#include "lumarin.h"

#include <signal.h>
#include <unistd.h>

/* Progress: one line that moves, and a way to cancel. */

static int showsProgress = 0, hasProgressLine = 0;
static volatile sig_atomic_t isCancelled = 0;

/* Null for what takes no time worth a word. */
static const char *GetWork(int32_t operation) {
  switch (operation) {
    case NLM_OPERATION_PREPARE:
    case NLM_OPERATION_PAGES:
    case NLM_OPERATION_FINISH:
    case NLM_OPERATION_REPORT:
      return "processing";
    case NLM_OPERATION_SAVE:
      return "saving";
    case NLM_OPERATION_PDF_REPORT:
    case NLM_OPERATION_XML_REPORT:
      return "writing the report";
  }
  return NULL;
}

static int32_t OnProgress(double fraction, const NLM_Progress *progress) {
  const char *const work = GetWork(progress->operation);
  if (showsProgress && work) {
    fprintf(stderr, "\r%s %3d%% ", work, (int)(fraction * 100));
    hasProgressLine = 1;
  }
  return isCancelled; /* 1 cancels, 0 goes on */
}

static void Cancel(int number) {
  (void)number;
  isCancelled = 1;
}

/* A save that is cancelled cleans up; one that is killed leaves half a file. The second signal kills. */
static void CancelOnSignal(int number) {
  struct sigaction action = {.sa_handler = Cancel, .sa_flags = SA_RESETHAND | SA_RESTART}, old;
  sigemptyset(&action.sa_mask);
  if (sigaction(number, NULL, &old) == 0 && old.sa_handler != SIG_IGN) sigaction(number, &action, NULL);
}

void CancelOnSignals(void) {
  CancelOnSignal(SIGINT);
  CancelOnSignal(SIGTERM);
}

static void EndProgressLine(void) {
  if (hasProgressLine) fputc('\n', stderr);
  hasProgressLine = 0;
}

/* Results. */

/* What went wrong in the last call, or an empty text. */
static void GetDescription(char *text, int32_t room) {
  NLM_Text buffer = {sizeof buffer, text, room - 1};
  NLM_LastErrorBlock block = {sizeof block, &buffer, NULL, NLM_ENCODING_UTF8};
  text[0] = '\0';
  NLM_GetLastErrorDescription(&block); /* a text that is too long is cut */
  text[room - 1] = '\0';
  while ((text = strchr(text, '\r'))) *text = '\n'; /* the library's end of a line */
}

int Check(int32_t result) {
  char description[2048];
  NLM_ErrorStringBlock block = {sizeof block, result, NULL, NULL, NLM_ENCODING_UTF8, NULL};
  EndProgressLine();
  if (result == NLM_OK) return 1;
  GetDescription(description, sizeof description);
  NLM_GetErrorString(&block);
  fprintf(stderr, "%s %d: %s\n", result < NLM_FIRST_ERROR ? "warning" : "error", (int)result,
          description[0] ? description : block.english);
  return result < NLM_FIRST_ERROR;
}

int StartLibrary(int showProgress) {
  NLM_ProgressBlock progress = {.size = sizeof progress, .callback = OnProgress, .step = 0.01, .interval = 200};
  const int32_t result = NLM_Initialize(NULL);
  showsProgress = showProgress;
  /* Its warnings are about parts of the library that this program does not use. */
  return Check(result < NLM_FIRST_ERROR ? NLM_RegisterProgressCallback(&progress) : result);
}

/* Documents. */

const NLM_FilePath *MakePath(Path *path, const char *file) {
  path->block = (NLM_FilePath){sizeof path->block, file, NLM_ENCODING_UTF8, NLM_PATH_NATIVE, NULL};
  if (file[0] != '/' && getcwd(path->room, sizeof path->room) &&
      strlen(path->room) + 1 + strlen(file) < sizeof path->room) {
    path->block.path = strcat(strcat(path->room, "/"), file);
  }
  return &path->block;
}

int RecodePassword(char *password) {
  unsigned char *from, *to = (unsigned char *)password;
  int isChanged = 0;
  if (!password) return 0;
  for (from = to; *from; ++from) {
    if (*from < 0x80) continue;
    if ((*from & 0xFE) != 0xC2 || (*++from & 0xC0) != 0x80) return 0;
    isChanged = 1;
  }
  for (from = to; *from; ++from, ++to) {
    const unsigned char first = *from;
    *to = first < 0x80 ? first : (unsigned char)(first << 6 | (*++from & 0x3F));
  }
  *to = '\0';
  return isChanged;
}

static int32_t TryOpenPdf(const char *file, const char *password, NLM_PdfHandle *pdf) {
  Path path;
  const NLM_Text bytes = {sizeof bytes, (char *)password, password ? (int32_t)strlen(password) : 0};
  const NLM_Passwords passwords = {sizeof passwords, &bytes, NULL};
  const NLM_CreatePdfBlock block = {sizeof block, MakePath(&path, file), pdf, password ? &passwords : NULL};
  return NLM_CreatePdfHandle(&block);
}

/* Some programs encrypt with the bytes of UTF-8, so both are tried. */
int OpenPdf(const char *file, char *password, NLM_PdfHandle *pdf) {
  int32_t result = TryOpenPdf(file, password, pdf);
  if (result == NLM_E_ENCRYPTED && RecodePassword(password)) result = TryOpenPdf(file, password, pdf);
  return Check(result);
}

void PrintText(const char *name, const NLM_Text *text) {
  int32_t i, length = text->length;
  while (length > 0 && text->text[length - 1] == ' ') --length;
  if (length <= 0) return;
  printf("%s: ", name);
  for (i = 0; i < length; ++i) {
    const unsigned char c = (unsigned char)text->text[i];
    putchar(c < ' ' || c == 0x7F ? ' ' : c); /* each entry has one line */
  }
  putchar('\n');
}
