#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GmProfile;

struct GpetProfileComparison {
  bool same = true;    // both check the same
  bool covers = true;  // the first checks all that the second does
};

// Fixes and names play no part. A profile with variables, or one that is not understood, is like no other.
GpetProfileComparison GpetCompareProfiles(GmProfile& first, GmProfile& second);
// Of a GmProfile::Section. False, too, for one that cannot be read.
bool GpetAreEmbeddedListsEqual(std::int32_t section, GmProfile& a, std::int32_t indexOfA, GmProfile& b,
                               std::int32_t indexOfB);

// How the profile of an editing session stands to the one in use now.
enum class GpetProfileStatus : std::int32_t {
  kIdentical = 0,
  kDifferent = 1,
  kCovered = 2,
  kIdenticalAmongOthers = 3,  // another session has a different profile of that name
  kCoveredAmongOthers = 4,
  kNotCompared = 5,
  kNoValidProfile = 6,  // now
};

struct GpetProfileStatuses {
  GpetProfileStatus identity = GpetProfileStatus::kNotCompared;
  GpetProfileStatus coverage = GpetProfileStatus::kNotCompared;
};
GpetProfileStatuses GpetCompareWithProfile(GmProfile& current, GmProfile& other);

struct GpetSessionProfile {
  enum Comparison : std::int32_t { kNone = 0, kIdentity = 1, kCoverage = 2 };
  GPathName path;
  Comparison comparison = kNone;
};
struct GpetSessionProfileStatus {
  GString profileName;
  GpetProfileStatus status;
};
// One answer for each session. `current` may be null.
std::vector<GpetSessionProfileStatus> GpetComputeSessionProfileStatuses(const std::vector<GpetSessionProfile>& sessions,
                                                                        GmProfile* current);
