#pragma once

#include <cstdint>

// What a document with a history says of its last preflight. The numbers are stored.
enum class GvpPreflightState : std::int32_t {
  kNoHistory = 0,
  kNotPreflightable = 1,  // without a profile
  kNotPreflighted = 2,    // since its profile was set, or since it was changed
  kErrors = 3,
  kWarnings = 4,
  kSuccess = 5,
  kEditedOutside = 6,
  kCorrupt = 7,
};
