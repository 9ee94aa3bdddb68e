#include "lumarin.h"

static const char kUsage[] =
    "lumarin preflight [--profile FILE]... [--password P] [--pages 1-3,7] [--variables SET] [--job XML] [--fonts DIR]\n"
    "                  [--external-data DIR] [--xml OUT] [--report OUT] [--annotated OUT] [--output OUT]\n"
    "                  [--certify [--operator NAME] [--comment TEXT] [--sign-off REASON]] FILE\n"
    "lumarin history [--password P] FILE\n"
    "lumarin info [--password P] FILE\n"
    "lumarin save [--password P] [--merge] [--linearize] [--encrypt rc4-40|rc4-128|aes-128] [--user P] [--owner P]\n"
    "             [--print none|low|all] [--change none|pages|forms|layout|annotate|all]\n"
    "             [--copy none|all|accessibility] [--metadata encrypted|readable] FILE OUT\n"
    "lumarin upgrade PROFILE OUT\n"
    "lumarin codes\n"
    "preflight runs the action lists in the order given, then the profile; without any, the profile \"Print check\".\n"
    "It never changes FILE, and ends with 3 when it found errors or failures.\n"
    "Data that FILE keeps in other files are read only from DIR and below.\n"
    "--certify keeps the run in the history that OUT carries; --sign-off accepts the errors that allow it. history\n"
    "prints what FILE carries, and ends with 3 when somebody changed the file outside.\n"
    "upgrade writes a profile of an older release in the current form.\n"
    "With --progress, the commands show how far they have come. Ctrl-C cancels.\n"
    "--password opens FILE; --user and --owner are the passwords of OUT, and both empty take the encryption off.\n";

static const struct {
  const char *name;
  int (*run)(char **arguments);
} kCommands[] = {{"preflight", Preflight}, {"history", History}, {"info", Info},
                 {"save", Save},           {"upgrade", Upgrade}, {"codes", Codes}};

/* What could not be printed is a failure too. */
static int Finish(int status) {
  if (fflush(stdout) == 0 && !ferror(stdout)) return status;
  perror("lumarin: standard output");
  return kFailure;
}

int main(int argc, char **argv) {
  const char *command = argc > 1 ? argv[1] : "";
  int status = kWrongUse;
  size_t i;

  if (strcmp(command, "--help") == 0) {
    fputs(kUsage, stdout);
    return Finish(kSuccess);
  }
  for (i = 0; i < sizeof kCommands / sizeof kCommands[0]; ++i) {
    if (strcmp(command, kCommands[i].name) == 0) status = kCommands[i].run(argv + 2);
  }
  if (status == kWrongUse) fputs(kUsage, stderr);
  NLM_Finalize(); /* closes what is still open */
  return Finish(status);
}
