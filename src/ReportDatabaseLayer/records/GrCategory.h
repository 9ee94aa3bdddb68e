#pragma once

#include <cstdint>

class GBuffer;

// What sort of thing a record tells.
enum class GrCategory : std::uint32_t {
  kNone = 0,
  kCustom = 1,
  kFix = 2,
  kCheck = 3,
  kFontInfo = 4,
  kColorInfo = 5,
  kInkInfo = 6,
  kImageInfo = 7,
  kOPIInfo = 8,
  kColourRetouchInfo = 9,
  kGeneralDocInfo = 10,
  kEngineFlavorInfo = 11,
  kPageBoxInfo = 12,
  kOutputIntentInfo = 13,
  kFailure = 14,
  kAnticipatedFailure = 15,
  kSignOff = 16,
  kColorPageRanges = 17,
};
// As they are stored under the constant "Category". Unknown codes and names are kNone.
GBuffer GrCategoryName(GrCategory category);
GrCategory GrCategoryFromName(const GBuffer& name);
