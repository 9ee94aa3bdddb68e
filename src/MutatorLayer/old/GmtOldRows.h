#pragma once

#include <span>

#include "MutatorLayer/old/GmtOldKeys.h"

// The settings of version-2 profiles, by the groups in which such a profile shows them.
using GmtOldRows = std::span<const GmtOldRow>;

// In the order in which they run.
extern const std::span<const GmtOldRows> kGmtOldRows;
