/*
 * Loads a profile into a mutator and saves it under another path, with no step of its own between
 * the two. Wrong arguments are reported before the library is started.
 */
#include "lumarin.h"

/* Action lists have no older form, but are welcome. */
int Upgrade(char **arguments) {
  static const char *const kFiles[] = {"PROFILE", "OUT", NULL};
  static const Option kNoOptions[] = {{0}};
  const char *files[2];
  Path in, out;
  NLM_MutatorHandle mutator = NULL;
  /* Both blocks point at the same handle: creating fills it, then saving uses it. */
  NLM_CreateMutatorBlock open = {.size = sizeof open, .mutator = &mutator};
  NLM_SaveMutatorBlock save = {.size = sizeof save, .mutator = &mutator};
  if (!ReadArguments("upgrade", arguments, kNoOptions, kFiles, files) || !CheckOutput(files[1], files[0])) {
    return kWrongUse;
  }
  open.path = MakePath(&in, files[0]);
  save.path = MakePath(&out, files[1]);
  return StartLibrary(0) && Check(NLM_CreateMutatorHandle(&open)) && Check(NLM_SaveMutator(&save)) ? kSuccess
                                                                                                   : kFailure;
}
