/*
 * Picks a command by the first argument, runs it and makes its answer the exit status of the
 * program. Help and version are answered at once, without starting the library. Otherwise the
 * command gets the arguments behind its name, the library is closed, and Finish has the last word:
 * it flushes standard output, lets a signal that cancelled the run end the process, and turns
 * output that was lost into a failure.
 */
#include "lumarin.h"

static const char kUsage[] =
    "lumarin preflight [--profile FILE]... [--password P] [--pages 1-3,7] [--variables SET] [--job XML] [--fonts DIR]\n"
    "                  [--external-data DIR] [--xml OUT] [--report OUT] [--annotated OUT] [--output OUT]\n"
    "                  [--certify [--operator NAME] [--comment TEXT] [--sign-off REASON]] FILE...\n"
    "lumarin history [--password P] FILE\n"
    "lumarin info [--password P] FILE\n"
    "lumarin save [--password P] [--merge] [--linearize] [--encrypt rc4-40|rc4-128|aes-128] [--user P] [--owner P]\n"
    "             [--print none|low|all] [--change none|pages|forms|layout|annotate|all]\n"
    "             [--copy none|all|accessibility] [--metadata encrypted|readable] FILE OUT\n"
    "lumarin upgrade PROFILE OUT\n"
    "lumarin codes\n"
    "lumarin --help, lumarin --version\n"
    "preflight runs the action lists in the order given, then the profile; without any, the profile \"Print check\".\n"
    "It never changes FILE. With several files OUT is a folder for each option, where all keep their names; \"--xml "
    "-\"\n"
    "prints the XML. It ends with 1 when a file could not be checked, else with 3 when one has errors or failures,\n"
    "or lacks in OUT what could not be read from a damaged FILE.\n"
    "--pages says which pages the run looks at: OUT has the others as well.\n"
    "The marks of --annotated lie in layers: a click on a bookmark shows those of its finding.\n"
    "Data that FILE keeps in other files are read only from DIR and below.\n"
    "--certify keeps the run in the history that OUT carries; --sign-off accepts the errors that allow it. history\n"
    "prints what FILE carries, and ends with 3 when somebody changed the file outside.\n"
    "upgrade writes a profile of an older release in the current form.\n"
    "With --progress, the commands show how far they have come. Ctrl-C cancels. Temporary files lie in $TMPDIR or "
    "/tmp.\n"
    "--password opens FILE; --user and --owner are the passwords of OUT, and both empty take the encryption off. "
    "Other\n"
    "users of the machine see them: --password-file, --user-file and --owner-file read the first line of a file "
    "instead,\n"
    "and \"-\" there reads a line of standard input.\n"
    "layout goes with rc4-40 only; pages, forms and accessibility don't.\n";

/* A name that is typed must match one of these exactly. The functions are declared in lumarin.h. */
static const struct {
  const char *name;
  int (*run)(char **arguments);
} kCommands[] = {{"preflight", Preflight}, {"history", History}, {"info", Info},
                 {"save", Save},           {"upgrade", Upgrade}, {"codes", Codes}};

/* What could not be printed is a failure too, unless nobody wanted more. */
static int Finish(int status) {
  /* The flush comes before EndBySignal, because a process that a signal ends does not write out
     its buffers. */
  const int isPrinted = fflush(stdout) == 0 && !ferror(stdout);
  /* This returns only when no signal came, so a cancelled run gets neither the message below nor
     an ordinary status. */
  EndBySignal();
  if (isPrinted) return status;
  perror("lumarin: standard output");
  return kFailure;
}

static int IsOneOf(const char *word, const char *one, const char *other) {
  return word && (strcmp(word, one) == 0 || strcmp(word, other) == 0);
}

static int PrintVersion(void) {
  NLM_LibraryInfo info = {.size = sizeof info, .encoding = NLM_ENCODING_NONE};
  const NLM_LibraryInfoBlock block = {.size = sizeof block, .info = &info};
  /* Only results from NLM_FIRST_ERROR on are failures; a warning still lets the version be
     printed. */
  if (NLM_GetLibraryInfo(&block) >= NLM_FIRST_ERROR) return kFailure;
  /* A minorVersion of 300 is printed as 3. */
  printf("lumarin %d.%d\n", (int)info.majorVersion, (int)info.minorVersion / 100); /* a hundred for each update */
  return kSuccess;
}

int main(int argc, char **argv) {
  const char *command = argc > 1 ? argv[1] : "";
  /* No command answers -1, so it still stands after the loop when no name matched. */
  int status = -1;
  size_t i;

  /* Help is also given behind a command, as in "lumarin info --help", before that command sees its
     arguments. */
  if (IsOneOf(command, "--help", "-h") || (argc > 2 && IsOneOf(argv[2], "--help", "-h"))) {
    fputs(kUsage, stdout);
    return Finish(kSuccess);
  }
  if (strcmp(command, "--version") == 0) return Finish(PrintVersion());
  for (i = 0; i < sizeof kCommands / sizeof kCommands[0]; ++i) {
    /* A match means that argv[1] exists, so argv + 2 points at worst to the null that ends argv. */
    if (strcmp(command, kCommands[i].name) == 0) status = kCommands[i].run(argv + 2);
  }
  if (status == -1) {
    Refuse(command[0] ? command : "a command", command[0] ? "no such command" : "is missing");
    status = kWrongUse;
  }
  if (status == kWrongUse) fputs("lumarin --help shows all commands and their options.\n", stderr);
  /* It must come before Finish, which may not return after a signal. */
  NLM_Finalize(); /* closes what is still open */
  return Finish(status);
}
