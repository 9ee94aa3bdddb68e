/*
 * Turns the arguments of the save command into one Options record, checks it, and writes the input
 * document to a second path. Save clears the record, ReadOptions fills it and refuses combinations
 * that can't work before the library is started, and SavePdf translates it into the block that the
 * library takes. Throughout, 0 or null means that the user didn't give a setting, so the checks
 * and the defaults all rest on the record starting out as zeros.
 */
#include "lumarin.h"

/* A null string is an option not given, while an empty one was given as "". CheckSecurity treats
   both alike, but SavePdf passes the empty one on. */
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
  /* 0 when not given, 1 for encrypted, 2 for readable; the number goes to the library as it is. */
  int metadata;
  int progress;
  int opensProtected; /* the file has passwords, and one was given */
  const char *files[2];
} Options;

static int SavePdf(NLM_PdfHandle pdf, const Options *options) {
  Path path;
  /* The length is taken only from a string that exists, since strlen must not get a null pointer. */
  const NLM_Text user = {sizeof user, options->user, options->user ? (int32_t)strlen(options->user) : 0};
  const NLM_Text owner = {sizeof owner, options->owner, options->owner ? (int32_t)strlen(options->owner) : 0};
  const NLM_Passwords passwords = {sizeof passwords, options->user ? &user : NULL, options->owner ? &owner : NULL};
  /* True when this save puts the first passwords on a document. With --user a --owner b --print
     low on a plain file, printing stays low, while changes and copying, still 0, become their ALL
     values below. */
  const int isSecured = (options->user || options->owner) && !options->opensProtected;
  NLM_SavePdfBlock block = {.size = sizeof block};
  block.pdf = &pdf;
  block.path = MakePath(&path, options->files[1]);
  block.merge = options->merge;
  /* Null when neither password was given, which differs from a block that holds an empty password.
     The block points at locals of this function, so it must not outlive the call. */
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

typedef struct Choice {
  const char *option;
  const char *word;
  int value;
} Choice;

/* Each value must differ from 0, because ReadChoice takes a 0 left in place as a word it didn't
   find. The option names must match those that ReadOptions passes. */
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

/* The word is null for an option that was not given. */
static int ReadChoice(const char *option, const char *word, int *value) {
  size_t i;
  /* A null word skips the loop, so the value keeps its 0. No pair occurs twice, so going on after
     a match changes nothing. */
  for (i = 0; word && i < sizeof kChoices / sizeof kChoices[0]; ++i) {
    if (strcmp(kChoices[i].option, option) == 0 && strcmp(kChoices[i].word, word) == 0) *value = kChoices[i].value;
  }
  /* The value must be 0 on entry: "--print high" matches no row, leaves the 0 and is refused. */
  return !word || *value || Refuse(option, "has no such value");
}

/* Some rights can't be said in each encryption, and nothing would be allowed in their place. Which one a document has is
 * not known here, so the one that hardly any has must be named. */
static int CheckRights(const Options *options) {
  /* Also false when --encrypt was not given, so layout is refused then too. */
  const int isOld = options->encryption == NLM_ENCRYPTION_RC4_40;
  if (options->changes == NLM_CHANGES_LAYOUT && !isOld)
    return Refuse("--change", "layout needs --encrypt rc4-40");
  /* The limits that follow concern rc4-40 alone. */
  if (!isOld) return 1;
  if (options->metadata == 2) return Refuse("--metadata", "readable doesn't go with --encrypt rc4-40");
  if (options->changes == NLM_CHANGES_PAGES || options->changes == NLM_CHANGES_FORMS) {
    return Refuse("--change", "pages and forms don't go with --encrypt rc4-40");
  }
  return options->copying != NLM_COPYING_ACCESSIBILITY ||
         Refuse("--copy", "accessibility doesn't go with --encrypt rc4-40");
}

/* Any password opens a file that has none. Those that have one name this readably; why a file can't be read tells the
 * library. */
static int IsEncrypted(const char *file) {
  static const char kName[] = "/Encrypt";
  FILE *in = fopen(file, "rb");
  /* Counts the characters of kName matched so far. After a mismatch the search restarts at 1 if
     the byte is itself a slash, otherwise at 0. This suffices because the slash occurs only at the
     start of the name: in "//Encrypt" the second slash keeps the count at 1 and the match goes on. */
  size_t met = 0;
  /* An int, so that EOF stays distinct from the byte 255. */
  int next;
  if (!in) return 1;
  while (kName[met] && (next = getc_unlocked(in)) != EOF) met = next == kName[met] ? met + 1 : next == kName[0];
  fclose(in);
  /* The terminator is reached only after all eight characters matched; at an early end of file the
     count still points at a letter. */
  return !kName[met];
}

/* The library passes over such settings without a word, and the file would not be protected as its owner thinks. */
static int CheckSecurity(const Options *options) {
  const char *user = options->user ? options->user : "", *owner = options->owner ? options->owner : "";
  /* A file opened with its password may keep the owner password it has, so no new one is demanded. */
  const int keepsOwner = options->opensProtected && !options->owner;
  /* With --print none, "--user a" alone is refused and so is "--user a --owner a", but "--user a
     --owner b" passes. */
  if ((options->printing || options->changes || options->copying) && !keepsOwner &&
      (!owner[0] || strcmp(owner, user) == 0)) {
    return Refuse("--owner", "--print, --change and --copy need an owner password that is not the user's");
  }
  /* One password that isn't empty is enough here, whichever it is; --encrypt aes-128 --user "" is
     refused. */
  if ((options->encryption || options->metadata) && !keepsOwner && !user[0] && !owner[0]) {
    return Refuse(options->encryption ? "--encrypt" : "--metadata", "needs a password, --user or --owner");
  }
  return 1;
}

static int ReadOptions(char **arguments, Options *options) {
  static const char *const kFiles[] = {"FILE", "OUT", NULL};
  static const char kForeignLetters[] = "has letters that most PDF readers refuse in a password";
  /* The words are kept as text until ReadChoice turns them into numbers. */
  char *encryption = NULL, *printing = NULL, *changes = NULL, *copying = NULL, *metadata = NULL;
  const Option known[] = {{"--password", .value = &options->password, .isSecret = 1},
                          {"--user", .value = &options->user, .isSecret = 1},
                          {"--owner", .value = &options->owner, .isSecret = 1},
                          {"--encrypt", .value = &encryption},
                          {"--print", .value = &printing},
                          {"--change", .value = &changes},
                          {"--copy", .value = &copying},
                          {"--metadata", .value = &metadata},
                          {"--merge", .flag = &options->merge},
                          {"--linearize", .flag = &options->linearize},
                          {"--progress", .flag = &options->progress},
                          {0}};
  if (!ReadArguments("save", arguments, known, kFiles, options->files)) return 0;
  /* Only the new passwords are recoded; the one that opens the input is handed on as it was given. */
  if (!RecodePassword(options->user)) return Refuse("--user", kForeignLetters);
  if (!RecodePassword(options->owner)) return Refuse("--owner", kForeignLetters);
  /* Must be set before CheckSecurity, which reads it. An empty password counts as none, and the
     file is searched only when there is a password. */
  options->opensProtected = options->password && options->password[0] && IsEncrypted(options->files[0]);
  /* The order matters: the checks of rights and security need the numbers that the ReadChoice
     calls store. The first refusal ends the chain, so the user gets one complaint at a time. */
  return ReadChoice("--encrypt", encryption, &options->encryption) &&
         ReadChoice("--print", printing, &options->printing) && ReadChoice("--change", changes, &options->changes) &&
         ReadChoice("--copy", copying, &options->copying) && ReadChoice("--metadata", metadata, &options->metadata) &&
         CheckRights(options) && CheckSecurity(options) && CheckOutput(options->files[1], options->files[0]);
}

int Save(char **arguments) {
  Options options = {0};
  NLM_PdfHandle pdf = NULL;
  NLM_ConfigHandle config = NULL; /* the save of a document with a history asks it who the operator is */
  if (!ReadOptions(arguments, &options)) return kWrongUse;
  /* Each step needs the one before it, and the first failure skips the rest. The configuration has
     to be current before the document is opened and saved. */
  if (!StartLibrary(options.progress) || !Check(NLM_CreateConfiguration(&config)) ||
      !Check(NLM_SetAsCurrentConfiguration(&config)) || !OpenPdf(options.files[0], options.password, &pdf)) {
    return kFailure;
  }
  return SavePdf(pdf, &options);
}
