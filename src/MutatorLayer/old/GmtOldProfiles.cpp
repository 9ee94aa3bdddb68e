#include "MutatorLayer/old/GmtOldProfiles.h"

// Old profiles are refused: one that ran, or was saved, with only some of its settings would check less than it says.

GpetCompileResult GmtConvertProfileByVersion(GOVTable&, GmProfile&) { return GpetCompileResult::kNotUsable; }
bool GmtIsOldProfileConvertible(GmProfile&, bool) { return false; }
GpetProfileComparison GmtCompareOldProfiles(GmProfile&, GmProfile&) { return {false, false}; }
bool GmtUpgradeVersion1Keys(GmProfile&) { return false; }
bool GmtUpgradeOldKeys(GmProfile&) { return false; }
