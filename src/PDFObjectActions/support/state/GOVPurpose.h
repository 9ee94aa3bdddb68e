#pragma once

#include <cstdint>

class GOElement;

// The two ways in which settings say which elements a visitor of the graphics state is for.

// Other numbers mean no element. The last two are for transfer functions, and also look at the file's dictionaries.
enum GOVPurpose : std::int32_t {
  kGOVForAll = 0,
  kGOVForTextOrLineArt = 1,
  kGOVForImages = 2,
  kGOVForAllTransfers = 3,
  kGOVForNonDefaultTransfers = 4,
};
// A form serves none: its objects paint, and the state of a rewritten one may be what is in force around it.
bool GOVServesPurpose(const GOElement& element, GOVPurpose purpose);
// Here kGOVForAll leaves out PostScript, too.
bool GOVServesTransferPurpose(const GOElement& element, GOVPurpose purpose);

// Bits, to be joined with |.
namespace GOVElementBits {
constexpr std::int32_t kPaths = 0x800;
constexpr std::int32_t kTexts = 0x4000;
constexpr std::int32_t kImages = 0x8000;
constexpr std::int32_t kShadings = 0x80000;
constexpr std::int32_t kEveryElement = 0x4FFC00;

// One of the first four, or 0.
std::int32_t Of(const GOElement& element);
}  // namespace GOVElementBits
