#include "MutatorLayer/old/GmtStandardsSets.h"

#include "MutatorLayer/old/GmtOldKeys.h"

void GmtConvertVersion1(GmtOldKeys& keys, GmtOldVisitors&) { keys.SetLossy(); }
void GmtBuildPDFXChecks(GmtOldKeys& keys, GmtOldVisitors&) { keys.SetLossy(); }
void GmtBuildPDFAChecks(GmtOldKeys& keys, GmtOldVisitors&) { keys.SetLossy(); }
