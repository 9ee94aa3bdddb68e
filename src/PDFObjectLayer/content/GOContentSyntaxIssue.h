#pragma once

#include <cstdint>

// What a content stream holds that the standards forbid, though it may be read.
enum class GOContentSyntaxIssue : std::int32_t {
  kUnterminatedString = 0,
  kIntegerTooLarge = 1,    // above 2147483647
  kIntegerTooSmall = 2,    // below -2147483648
  kStringTooLong = 3,      // more than 32767 bytes
  kNameTooLong = 4,        // more than 127 bytes
  kNestingTooDeep = 5,     // more than 28 levels of "q"
  kUnknownOperator = 6,    // also inside BX and EX
  kPropertiesMissing = 7,  // named by BDC or DP
  kRealTooLarge = 8,       // beyond 32767, which only PDF/A-1 forbids
};
