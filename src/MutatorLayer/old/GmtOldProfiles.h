#pragma once

#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetProfileComparison.h"

// All that the rest of the library asks about profiles of the major versions 1 and 2.

// Appends the visitors that it stands for. A profile of version 2 then has the keys of the last release.
GpetCompileResult GmtConvertProfileByVersion(GOVTable& table, GmProfile& profile);
bool GmtIsOldProfileConvertible(GmProfile& profile, bool checkSyntax);
// Both have the same major version; neither is changed.
GpetProfileComparison GmtCompareOldProfiles(GmProfile& first, GmProfile& second);

// These change it in place. After false it must not be imported into items: settings would be lost.
// From version 1 to version 2.0.
bool GmtUpgradeVersion1Keys(GmProfile& profile);
// From the keys of any version 2 to those of the last.
bool GmtUpgradeOldKeys(GmProfile& profile);
// Takes away what counts for nothing beside a stronger setting. As items of today, both would run.
void GmtDropOverruledKeys(GmProfile& profile);
