#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

namespace GrOldTexts {

inline const GText kItem{302002, "Item"};
inline const GText kValue{302003, "Value"};

// What the product says of itself, in no language.
enum Neutral : std::uint32_t {
  kProductName = 2000000,
  kProductVersion = 2000006,
  kReleaseLabel = 2000009,
  kProductText = 2000010
};
inline const GString& GetNeutral(Neutral message) { return LookupMessageForLanguage(GString("Neutral"), message); }

}  // namespace GrOldTexts
