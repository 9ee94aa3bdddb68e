#pragma once

#include <cstdint>

#include "MutatorLayer/compile/GmtActionListVisitors.h"

class GmProfile;
class GpetProfileItem;

// Parameters of items, those of embedded action lists, and whether such a list runs at all, may come from variables.

// These append, also names that are there. Categories that do not run do not count.
void GpetCollectItemVariables(const GpetProfileItem& item, GTable<GString>& names);
void GpetCollectEmbeddedActionListVariables(GmProfile& profile, std::int32_t section, GTable<GString>& names);
void GpetCollectProfileVariables(GmProfile& profile, GTable<GString>& names);
bool GpetProfileUsesVariables(GmProfile& profile);

GmtApplied GpetApplyItemVariables(GvVariableContext& variables, GpetProfileItem& item);
// The variable that switches one embedded list.
GmtApplied GpetApplyEmbeddedActionListVariable(GvVariableContext& variables, GmProfile& profile, std::int32_t section,
                                               std::int32_t index);
// These write the values into the profile. False when a variable has none.
bool GpetApplyEmbeddedActionListVariables(GvVariableContext& variables, GmProfile& profile, std::int32_t section);
bool GpetApplyProfileVariables(GvVariableContext& variables, GmProfile& profile);
