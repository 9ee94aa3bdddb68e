/*
 * lumarin: tells about PDF files and saves them, with the Lumarin library. An example to begin from.
 */
#define _XOPEN_SOURCE 700

#include <NLM.h>

#include <limits.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

/* Exit codes: kWrongUse is for a command line that can't be followed, kFailure for work or output
   that failed. */
enum { kSuccess = 0, kFailure = 1, kWrongUse = 2 };

static const char kUsage[] =
    "lumarin info [--password P] FILE\n"
    "lumarin save [--password P] [--merge] [--linearize] [--encrypt rc4-40|rc4-128|aes-128] [--user P] [--owner P]\n"
    "             [--print none|low|all] [--change none|pages|forms|layout|annotate|all]\n"
    "             [--copy none|all|accessibility] [--metadata encrypted|readable] FILE OUT\n"
    "lumarin codes\n"
    "With --progress, info and save show how far they have come. Ctrl-C cancels a save.\n"
    "--password opens FILE; --user and --owner are the passwords of OUT, and both empty take the encryption off.\n";

/* Starts as all zeros in main. For encryption, printing, changes, copying and metadata 0 means
   that the option was not given, and CheckSecurity and SavePdf rely on that. The strings point
   into argv and are not freed. */
typedef struct Options {
  char *password;
  char *user;
  char *owner;
  int merge;
  int linearize;
  int encryption;
  int printing;
  int changes;
  int copying;
  int metadata;
  int progress;
  /* The input, then for save the output. */
  const char *files[2];
  int fileCount;
} Options;

/* Progress: one line that moves, and a way to cancel. */

static int hasProgressLine = 0;
/* A signal handler may write this type while the main program reads it. Nothing sets it back to 0,
   so once set it cancels at each later call of OnProgress. */
static volatile sig_atomic_t isCancelled = 0;

/* userData is the address of the options in main, which live as long as the program runs. */
static int32_t OnProgress(double fraction, const NLM_Progress *progress) {
  const Options *options = progress->userData;
  if (options->progress) {
    /* \r returns to the start of the line and the fixed width covers the number before: 0.5 gives
       " 50%". No newline follows, so EndProgressLine has to know that the line is open. */
    fprintf(stderr, "\r%3d%%", (int)(fraction * 100));
    hasProgressLine = 1;
  }
  return isCancelled; /* 1 cancels, 0 goes on */
}

/* Only sets the flag, since hardly anything else is allowed in a signal handler; the save ends
   when OnProgress next returns it. */
static void Cancel(int number) {
  (void)number;
  isCancelled = 1;
}

/* A save that is cancelled cleans up; one that is killed leaves half a file. The second signal kills. */
static void CancelOnSignal(int number) {
  /* SA_RESETHAND puts the default action back after the first signal, which is why the second one
     kills. SA_RESTART lets interrupted system calls go on, so that the save is ended by the flag
     and not by a failed write. */
  struct sigaction action = {.sa_handler = Cancel, .sa_flags = SA_RESETHAND | SA_RESTART}, old;
  sigemptyset(&action.sa_mask);
  /* The first call only reads the present action. A signal that was ignored when the program
     started, as under nohup, stays ignored. */
  if (sigaction(number, NULL, &old) == 0 && old.sa_handler != SIG_IGN) sigaction(number, &action, NULL);
}

/* Check calls this before it prints, so that a message doesn't land behind the percentage.
   Clearing the flag keeps a second call from adding an empty line. */
static void EndProgressLine(void) {
  if (hasProgressLine) fputc('\n', stderr);
  hasProgressLine = 0;
}

/* Results. */

/* What went wrong in the last call, or an empty text. */
static void GetDescription(char *text, int32_t room) {
  /* The library is offered one byte less than there is, which keeps the last one for the closing
     zero. The text is emptied before the call, so it reads as empty when the library writes
     nothing. */
  NLM_Text buffer = {sizeof buffer, text, room - 1};
  NLM_LastErrorBlock block = {sizeof block, &buffer, NULL, NLM_ENCODING_UTF8};
  text[0] = '\0';
  NLM_GetLastErrorDescription(&block); /* a text that is too long is cut */
  text[room - 1] = '\0';
}

/* Tells of a failure or a warning. True when the call did its work. */
static int Check(int32_t result) {
  char description[2048];
  NLM_ErrorStringBlock block = {sizeof block, result, NULL, NULL, NLM_ENCODING_UTF8, NULL};
  EndProgressLine();
  if (result == NLM_OK) return 1;
  /* Asked for before NLM_GetErrorString, as the description belongs to the call that failed and
     not to a later one. */
  GetDescription(description, sizeof description);
  NLM_GetErrorString(&block);
  /* Codes below NLM_FIRST_ERROR are warnings: they are printed but count as success. Where there
     is no description, the general text of the code stands in. */
  fprintf(stderr, "%s %d: %s\n", result < NLM_FIRST_ERROR ? "warning" : "error", (int)result,
          description[0] ? description : block.english);
  return result < NLM_FIRST_ERROR;
}

static int PrintCodes(void) {
  int32_t code;
  /* -1 is no code, so its text is the one to compare with. The pointer is kept, not a copy, so the
     text must outlive the calls in the loop. */
  NLM_ErrorStringBlock block = {sizeof block, -1, NULL, NULL, NLM_ENCODING_UTF8, NULL};
  const char *unknown;
  NLM_GetErrorString(&block);
  unknown = block.english; /* the text of every code that there is not */
  /* NLM_E_NOT_IMPLEMENTED is taken as the highest code; one above it would not be listed. */
  for (code = 0; code <= NLM_E_NOT_IMPLEMENTED; ++code) {
    block.code = code;
    NLM_GetErrorString(&block);
    if (strcmp(block.english, unknown) != 0) printf("%d %s\n", (int)code, block.english);
  }
  return kSuccess;
}

/* Documents. */

/* The library wants absolute paths. */
static const char *GetAbsolutePath(const char *path, char (*room)[PATH_MAX]) {
  /* The result is either path itself or room, so the caller must keep both as long as it uses the
     path. When the current directory can't be read or the whole would not fit, the path goes back
     as it came and the library judges it. */
  size_t length;
  if (path[0] == '/' || !getcwd(*room, sizeof *room)) return path;
  length = strlen(*room);
  /* Counts the slash, and >= leaves a byte for the closing zero. "/tmp" and "a.pdf" need 4 + 1 + 5
     characters and give "/tmp/a.pdf". */
  if (length + 1 + strlen(path) >= sizeof *room) return path;
  (*room)[length] = '/';
  strcpy(*room + length + 1, path);
  return *room;
}

/* PDF readers take passwords as Latin-1. Recodes one from UTF-8 where it stands; false when it stays as it is. */
static int RecodePassword(char *password) {
  /* Two passes: the first only checks, so a password that can't be recoded is left whole; the
     second writes. */
  unsigned char *from, *to = (unsigned char *)password;
  int isChanged = 0;
  if (!password) return 0;
  for (from = to; *from; ++from) {
    if (*from < 0x80) continue;
    /* Latin-1 beyond ASCII is U+0080 to U+00FF, which in UTF-8 starts with C2 or C3. Any other
       first byte ends the attempt, and so does a missing second byte: the closing zero fails the
       test, so the loop doesn't run past it. */
    if ((*from & 0xFE) != 0xC2 || (*++from & 0xC0) != 0x80) return 0;
    isChanged = 1;
  }
  /* C3 A9 becomes E9: C3 shifted by 6 is 30C0, with the low bits 29 of A9 it is 30E9, and the cast
     keeps E9. The result is never longer than the source, so writing in place can't overtake
     reading. */
  for (from = to; *from; ++from, ++to) {
    const unsigned char first = *from;
    *to = first < 0x80 ? first : (unsigned char)(first << 6 | (*++from & 0x3F));
  }
  *to = '\0';
  /* False for plain ASCII too, which spares OpenPdf a second try with the same bytes. */
  return isChanged;
}

/* Reports nothing itself, so that OpenPdf can try again without a message. No password and an
   empty one differ: for null the block has no passwords at all, for "" it has a text of length 0. */
static int32_t TryOpenPdf(const char *file, const char *password, NLM_PdfHandle *pdf) {
  char room[PATH_MAX];
  const NLM_FilePath path = {sizeof path, GetAbsolutePath(file, &room), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, NULL};
  const NLM_Text bytes = {sizeof bytes, (char *)password, password ? (int32_t)strlen(password) : 0};
  const NLM_Passwords passwords = {sizeof passwords, &bytes, NULL};
  const NLM_CreatePdfBlock block = {sizeof block, &path, pdf, password ? &passwords : NULL};
  return NLM_CreatePdfHandle(&block);
}

/* Some programs encrypt with the bytes of UTF-8, so both are tried. */
static int OpenPdf(const char *file, char *password, NLM_PdfHandle *pdf) {
  int32_t result = TryOpenPdf(file, password, pdf);
  /* The recoding changes the string in argv for good, so the UTF-8 form has to be tried first.
     Only the last result is reported. */
  if (result == NLM_E_ENCRYPTED && RecodePassword(password)) result = TryOpenPdf(file, password, pdf);
  return Check(result);
}

static void PrintText(const char *name, const NLM_Text *text) {
  int32_t i;
  /* Entries that the document lacks or leaves empty are not printed. */
  if (text->length <= 0) return;
  printf("%s: ", name);
  for (i = 0; i < text->length; ++i) {
    /* Unsigned, or the bytes of UTF-8 above 7F could be negative and would be taken for control
       characters. */
    const unsigned char c = (unsigned char)text->text[i];
    putchar(c < ' ' || c == 0x7F ? ' ' : c); /* each entry has one line */
  }
  putchar('\n');
}

static void PrintDate(const char *name, const NLM_DateTime *date) {
  /* Year 0 stands for no date. For the zone, a negative sign with 5 and 30 prints -05:30. */
  if (date->year == 0) return;
  printf("%s: %04d-%02d-%02d %02d:%02d:%02d %c%02d:%02d\n", name, (int)date->year, (int)date->month, (int)date->day,
         (int)date->hour, (int)date->minute, (int)date->second, date->zoneSign < 0 ? '-' : '+', (int)date->zoneHours,
         (int)date->zoneMinutes);
}

/* kNames has the same order, and kTextCount, being last, is the size of both arrays. */
enum { kTitle, kAuthor, kSubject, kKeywords, kCreator, kProducer, kTrapped, kTextCount };

static int PrintInfo(NLM_PdfHandle pdf) {
  static const char *const kNames[kTextCount] = {"title",   "author",   "subject", "keywords",
                                                 "creator", "producer", "trapped"};
  NLM_PageCountBlock pages = {sizeof pages, &pdf, 0};
  NLM_Text texts[kTextCount];
  NLM_DateTime created = {.size = sizeof created}, modified = {.size = sizeof modified};
  /* The values go by position, so their order must stay that of the library's struct. */
  NLM_DocumentInfoBlock info = {sizeof info,
                                &pdf,
                                NLM_ENCODING_UTF8,
                                &texts[kTitle],
                                &texts[kAuthor],
                                &texts[kSubject],
                                &texts[kKeywords],
                                &texts[kCreator],
                                &texts[kProducer],
                                &created,
                                &modified,
                                &texts[kTrapped],
                                0,
                                0};
  int i, good;
  if (!Check(NLM_GetPageCount(&pages))) return kFailure;

  /* Without buffers the library tells how long the texts are. */
  for (i = 0; i < kTextCount; ++i) texts[i] = (NLM_Text){sizeof texts[i], NULL, 0};
  /* This call sets each length, which then also tells the second call how much room there is. */
  if (!Check(NLM_GetDocumentInfo(&info))) return kFailure;
  /* One byte more than the length, so that an empty text gets a buffer too. */
  for (i = 0; i < kTextCount; ++i) texts[i].text = calloc((size_t)texts[i].length + 1, 1);
  good = Check(NLM_GetDocumentInfo(&info));
  if (good) {
    printf("pages: %d\nversion: %d.%d\n", (int)pages.count, (int)info.majorVersion, (int)info.minorVersion);
    for (i = 0; i < kTextCount; ++i) PrintText(kNames[i], &texts[i]);
    PrintDate("created", &created);
    PrintDate("modified", &modified);
  }
  /* Reached after a failed second call as well, so the buffers are freed either way. */
  for (i = 0; i < kTextCount; ++i) free(texts[i].text);
  return good ? kSuccess : kFailure;
}

static int SavePdf(NLM_PdfHandle pdf, const Options *options) {
  char room[PATH_MAX];
  const NLM_FilePath path = {sizeof path, GetAbsolutePath(options->files[1], &room), NLM_ENCODING_UTF8, NLM_PATH_NATIVE,
                             NULL};
  const NLM_Text user = {sizeof user, options->user, options->user ? (int32_t)strlen(options->user) : 0};
  const NLM_Text owner = {sizeof owner, options->owner, options->owner ? (int32_t)strlen(options->owner) : 0};
  /* An option that wasn't given is passed as null, an empty one as a text of length 0. The library
     has to tell them apart, since two empty passwords take the encryption off. */
  const NLM_Passwords passwords = {sizeof passwords, options->user ? &user : NULL, options->owner ? &owner : NULL};
  /* True when passwords are given for a file that was opened without one. Then save --owner x A B,
     with no word on changes, asks for NLM_CHANGES_ALL; with --password the 0 goes through to the
     library. */
  const int isSecured = (options->user || options->owner) && !options->password;
  NLM_SavePdfBlock block = {.size = sizeof block};
  block.pdf = &pdf;
  block.path = &path;
  block.merge = options->merge;
  block.passwords = options->user || options->owner ? &passwords : NULL;
  block.encryption = options->encryption;
  /* What nobody speaks of stays as it is: the library would forbid it in a file that was not encrypted before. */
  block.changes = options->changes || !isSecured ? options->changes : NLM_CHANGES_ALL;
  block.printing = options->printing || !isSecured ? options->printing : NLM_PRINTING_ALL;
  block.copying = options->copying || !isSecured ? options->copying : NLM_COPYING_ALL;
  block.metadata = options->metadata;
  block.linearize = options->linearize;
  return Check(NLM_SavePdf(&block)) ? kSuccess : kFailure;
}

/* The command line. */

typedef struct Choice {
  const char *option;
  const char *word;
  /* Must not be 0, which FindChoice returns for no match and Options holds for an option that
     wasn't given. */
  int value;
} Choice;

/* A new word for an option needs a row here and its place in kUsage; a new option needs an entry
   in the table of ReadOptions too. */
static const Choice kChoices[] = {{"--encrypt", "rc4-40", NLM_ENCRYPTION_RC4_40},
                                  {"--encrypt", "rc4-128", NLM_ENCRYPTION_RC4_128},
                                  {"--encrypt", "aes-128", NLM_ENCRYPTION_AES_128},
                                  {"--print", "none", NLM_PRINTING_NONE},
                                  {"--print", "low", NLM_PRINTING_LOW_RESOLUTION},
                                  {"--print", "all", NLM_PRINTING_ALL},
                                  {"--change", "none", NLM_CHANGES_NONE},
                                  {"--change", "pages", NLM_CHANGES_PAGES},
                                  {"--change", "forms", NLM_CHANGES_FORMS},
                                  {"--change", "layout", NLM_CHANGES_LAYOUT},
                                  {"--change", "annotate", NLM_CHANGES_ANNOTATE},
                                  {"--change", "all", NLM_CHANGES_ALL},
                                  {"--copy", "none", NLM_COPYING_NONE},
                                  {"--copy", "all", NLM_COPYING_ALL},
                                  {"--copy", "accessibility", NLM_COPYING_ACCESSIBILITY},
                                  {"--metadata", "encrypted", 1},
                                  {"--metadata", "readable", 2}};

/* The value of a word that follows an option; 0 when it is none of those that the option knows. */
static int FindChoice(const char *option, const char *word) {
  size_t i;
  for (i = 0; i < sizeof kChoices / sizeof kChoices[0]; ++i) {
    /* Both must match, as "none" and "all" belong to several options with different values. */
    if (strcmp(kChoices[i].option, option) == 0 && strcmp(kChoices[i].word, word) == 0) return kChoices[i].value;
  }
  return 0;
}

/* Returns 0 so that a check can refuse and report failure in one statement. */
static int Refuse(const char *argument, const char *reason) {
  fprintf(stderr, "lumarin: %s: %s\n", argument, reason);
  return 0;
}

/* The library passes over such settings without a word, and the file would not be protected as its owner thinks. */
static int CheckSecurity(const Options *options) {
  /* A password that is missing and one that is empty count the same here. */
  const char *user = options->user ? options->user : "", *owner = options->owner ? options->owner : "";
  /* With --password and no --owner, the owner password is taken to be the one the file already
     has, so none of the refusals below apply. */
  const int keepsOwner = options->password && !options->owner;
  /* --print none with --user a --owner a is refused, with --user a --owner b it passes. */
  if ((options->printing || options->changes || options->copying) && !keepsOwner &&
      (!owner[0] || strcmp(owner, user) == 0)) {
    return Refuse("--owner", "--print, --change and --copy need an owner password that is not the user's");
  }
  /* Encryption and metadata ask for less: a user password alone is enough. */
  if ((options->encryption || options->metadata) && !keepsOwner && !user[0] && !owner[0]) {
    return Refuse(options->encryption ? "--encrypt" : "--metadata", "needs a password, --user or --owner");
  }
  return 1;
}

/* isSave also counts the files: info takes one, save takes isSave + 1, which is two. */
static int ReadOptions(int count, char **arguments, int isSave, Options *options) {
  int i;
  for (i = 0; i < count; ++i) {
    char *argument = arguments[i], *value = i + 1 < count ? arguments[i + 1] : NULL;
    /* Built anew for each argument, as it holds addresses within options. Each entry has either
       text or choice, and the other is null. */
    const struct {
      const char *name;
      char **text;
      int *choice;
    } known[] = {{"--user", &options->user, NULL},          {"--owner", &options->owner, NULL},
                 {"--encrypt", NULL, &options->encryption}, {"--print", NULL, &options->printing},
                 {"--change", NULL, &options->changes},     {"--copy", NULL, &options->copying},
                 {"--metadata", NULL, &options->metadata}};
    size_t k;
    /* Whatever doesn't begin with two dashes is a file, even "-x". */
    if (strncmp(argument, "--", 2) != 0) {
      /* Refuses the second file of info and the third of save, which also keeps the index within
         files. */
      if (options->fileCount > isSave) return Refuse(argument, "one file too many");
      if (!argument[0]) return Refuse("\"\"", "no name of a file");
      options->files[options->fileCount++] = argument;
      continue;
    }
    if (strcmp(argument, "--password") == 0) {
      if (!value) return Refuse(argument, "needs a value");
      /* Kept as typed, since OpenPdf tries both encodings. The next argument is taken even if it
         begins with dashes. */
      options->password = value;
      ++i;
      continue;
    }
    if (strcmp(argument, "--progress") == 0) {
      options->progress = 1;
      continue;
    }
    /* From here on the options belong to save alone; --password and --progress were dealt with
       above. */
    if (!isSave) return Refuse(argument, "no option of info");
    if (strcmp(argument, "--merge") == 0) {
      options->merge = 1;
      continue;
    }
    if (strcmp(argument, "--linearize") == 0) {
      options->linearize = 1;
      continue;
    }
    /* The search is all in the loop's head; k ends at the number of entries when none fits. */
    for (k = 0; k < sizeof known / sizeof known[0] && strcmp(known[k].name, argument) != 0; ++k) {
    }
    if (k == sizeof known / sizeof known[0]) return Refuse(argument, "no option of save");
    if (!value) return Refuse(argument, "needs a value");
    if (known[k].text) {
      /* New passwords are written as Latin-1 where that is possible; others stay UTF-8, hence the
         result is not looked at. */
      RecodePassword(value);
      *known[k].text = value;
    } else if ((*known[k].choice = FindChoice(argument, value)) == 0) {
      return Refuse(argument, "has no such value");
    }
    ++i;
  }
  /* Without any file FILE is named, with only one for save it is OUT. */
  if (options->fileCount <= isSave) return Refuse(options->fileCount ? "OUT" : "FILE", "is missing");
  return CheckSecurity(options);
}

/* What could not be printed is a failure too. */
static int Finish(int status) {
  /* fflush writes out what is still buffered, as to a full disk, and ferror remembers writes that
     failed earlier. */
  if (fflush(stdout) == 0 && !ferror(stdout)) return status;
  perror("lumarin: standard output");
  return kFailure;
}

int main(int argc, char **argv) {
  const char *command = argc > 1 ? argv[1] : "";
  const int isSave = strcmp(command, "save") == 0;
  Options options = {0};
  NLM_ProgressBlock progress = {.size = sizeof progress, .callback = OnProgress, .step = 0.01, .interval = 200, .userData = &options};
  NLM_PdfHandle pdf = NULL;
  int32_t started;
  int status = kFailure;

  /* Runs before NLM_Initialize, as it only looks up texts. With further arguments it falls through
     to the usage and kWrongUse. */
  if (strcmp(command, "codes") == 0 && argc == 2) return Finish(PrintCodes());
  if (strcmp(command, "--help") == 0) {
    fputs(kUsage, stdout);
    return Finish(kSuccess);
  }
  /* ReadOptions comes last: with no command at all argc - 2 would be -1, but the test of the
     command has already failed by then. */
  if ((!isSave && strcmp(command, "info") != 0) || !ReadOptions(argc - 2, argv + 2, isSave, &options)) {
    fputs(kUsage, stderr);
    return kWrongUse;
  }

  /* Its warnings are about parts of the library that this program does not use. */
  started = NLM_Initialize(NULL);
  if (started >= NLM_FIRST_ERROR) {
    Check(started);
    return kFailure;
  }
  /* A failure here is reported but doesn't stop the work, which then runs without progress. */
  Check(NLM_RegisterProgressCallback(&progress));
  if (OpenPdf(options.files[0], options.password, &pdf)) {
    if (isSave) {
      /* Only a save has something to clean up; info keeps the usual effect of Ctrl-C. */
      CancelOnSignal(SIGINT);
      CancelOnSignal(SIGTERM);
    }
    status = isSave ? SavePdf(pdf, &options) : PrintInfo(pdf);
    /* The document has to go before the library is finalized. */
    NLM_DeletePdfHandle(&pdf);
  }
  NLM_Finalize();
  return Finish(status);
}
