#pragma once

#include <cstdint>

class GmProfile;
class GpetScopedVisitors;
class GvVariableContext;

// Whether a profile wants fixes, and hears of them.
struct GpetFixSwitches {
  bool apply = false, report = false;
};

// Appends what the action lists of a GmProfile::Section stand for, of a profile of any version. Those for changes
// follow the switches. False when one of them is not understood; it adds nothing.
bool GpetAppendEmbeddedActionLists(GmProfile& profile, std::int32_t section, const GpetFixSwitches& fixes,
                                   GvVariableContext& variables, GpetScopedVisitors& visitors);
