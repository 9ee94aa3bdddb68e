#include "lumarin.h"

#include <signal.h>
#include <time.h>
#include <unistd.h>

/* Progress: one line that moves, and a way to cancel. */

static int showsProgress = 0, hasProgressLine = 0;
static volatile sig_atomic_t cancelledBy = 0; /* a signal */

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
  return IsCancelled(); /* 1 cancels, 0 goes on */
}

/* A later signal kills, but not one that comes at once: timeout(1) sends two, and a pipe that nobody reads any more one
 * for each line. */
static void Cancel(int number) {
  static volatile time_t since;
  if (!cancelledBy) {
    since = time(NULL);
    cancelledBy = number;
  } else if (number != SIGPIPE && time(NULL) > since + 1) {
    signal(number, SIG_DFL);
    raise(number);
  }
}

/* Who is killed leaves half a file and the folder for temporary ones. */
static void CancelOnSignals(void) {
  static const int kSignals[] = {SIGINT, SIGTERM, SIGHUP, SIGPIPE};
  size_t i;
  for (i = 0; i < sizeof kSignals / sizeof kSignals[0]; ++i) {
    struct sigaction action = {.sa_handler = Cancel, .sa_flags = SA_RESTART}, old;
    sigemptyset(&action.sa_mask);
    if (sigaction(kSignals[i], NULL, &old) == 0 && old.sa_handler != SIG_IGN) sigaction(kSignals[i], &action, NULL);
  }
}

int IsCancelled(void) { return cancelledBy != 0; }

void EndBySignal(void) {
  if (!cancelledBy) return;
  signal(cancelledBy, SIG_DFL);
  raise(cancelledBy);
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
  const char *folder = getenv("TMPDIR");
  Path path;
  const NLM_InitializeBlock start = {.size = sizeof start,
                                     .temporaryFolder = folder && folder[0] ? MakePath(&path, folder) : NULL};
  int32_t result;
  CancelOnSignals();
  result = NLM_Initialize(&start);
  if (result >= NLM_FIRST_ERROR) {
    Check(result);
    if (result != NLM_E_BASIC) return 0; /* such as missing resources, which the description names */
    return Refuse(folder && folder[0] ? folder : "/tmp",
                  "is there room in this folder for temporary files? TMPDIR names another");
  }
  showsProgress = showProgress;
  /* Its warnings are about parts of the library that this program does not use. */
  return Check(NLM_RegisterProgressCallback(&progress));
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

/* The character that UTF-8 spells there, in PDFDocEncoding; 0 for one that it lacks. */
static unsigned char ReadCharacter(const char **from) {
  /* Those from 0x80 to 0xA0. The others are as in Latin-1. */
  static const char *const kOwn[] = {"•", "†", "‡", "…", "—", "–", "ƒ", "⁄", "‹", "›",  "−",
                                     "‰", "„", "“", "”", "‘", "’", "‚", "™", "ﬁ", "ﬂ",  "Ł",
                                     "Œ", "Š", "Ÿ", "Ž", "ı", "ł", "œ", "š", "ž", NULL, "€"};
  const unsigned char first = (unsigned char)**from;
  size_t i;
  if (first < 0x80) return (unsigned char)*(*from)++;
  if ((first & 0xFE) == 0xC2 && ((*from)[1] & 0xC0) == 0x80) {
    *from += 2;
    return (unsigned char)(first << 6 | ((*from)[-1] & 0x3F));
  }
  for (i = 0; i < sizeof kOwn / sizeof kOwn[0]; ++i) {
    const size_t length = kOwn[i] ? strlen(kOwn[i]) : 0;
    if (!length || strncmp(*from, kOwn[i], length) != 0) continue;
    *from += length;
    return (unsigned char)(0x80 + i);
  }
  return 0;
}

int RecodePassword(char *password) {
  const char *from;
  char *to = password;
  if (!password) return 1;
  for (from = password; *from;) {
    if (!ReadCharacter(&from)) return (*from & 0xC0) != 0xC0 || (from[1] & 0xC0) != 0x80;
  }
  for (from = password; *from;) *to++ = (char)ReadCharacter(&from);
  *to = '\0';
  return 1;
}

int OpenPdf(const char *file, const char *password, NLM_PdfHandle *pdf) {
  Path path;
  const NLM_Text bytes = {sizeof bytes, (char *)password, password ? (int32_t)strlen(password) : 0};
  const NLM_Passwords passwords = {sizeof passwords, &bytes, NULL};
  const NLM_CreatePdfBlock block = {sizeof block, MakePath(&path, file), pdf, password ? &passwords : NULL};
  return Check(NLM_CreatePdfHandle(&block));
}

int MakeTemporaryFile(const char *name, char path[PATH_MAX]) {
  const char *folder = getenv("TMPDIR");
  snprintf(path, PATH_MAX, "%s/lumarin-XXXXXX", folder && folder[0] ? folder : "/tmp");
  if (!mkdtemp(path)) {
    path[0] = '\0';
    return Refuse(folder && folder[0] ? folder : "/tmp", "has no room for temporary files");
  }
  if (strlen(path) + strlen(name) + 2 > PATH_MAX) {
    rmdir(path);
    path[0] = '\0';
    return Refuse(name, "too long a name");
  }
  strcat(strcat(path, "/"), name);
  return 1;
}

void RemoveTemporaryFile(char *path) {
  unlink(path);
  *strrchr(path, '/') = '\0';
  rmdir(path);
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
