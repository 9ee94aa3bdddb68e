#pragma once

#include <cstdint>

class GBuffer;

// How severe a finding is; for a logger, the mode in which it logs.
enum class GrWarningLevel : std::uint32_t {
  kUnknown = 0,
  kIgnore = 1,   // logging is off
  kCaution = 2,  // a warning
  kEnforce = 3,  // an error
  kDefault = 4,  // information
};
// As they are stored: "Caution". Unknown codes and names are kUnknown.
GBuffer GrWarningLevelName(GrWarningLevel level);
GrWarningLevel GrWarningLevelFromName(const GBuffer& name);

// Whether somebody may accept a finding, so that it no longer counts.
enum class GrAllowSignOff : bool { kNo = false, kYes = true };
