/*
 * Finds the words for a stream filter, one wording for findings and one for readouts. The filter
 * type is the index into the table, so the rows must keep the order of that enumeration. Old
 * numbers are first translated to a type and then take the same way.
 */
#include "PDFObjectActions/support/GOVFilterTexts.h"

#include <iterator>

#include "pdf-core/filters/GAFilter.h"

namespace {

struct FilterWording {
  GText finding, readout;
};

// By GAFilterType.
const FilterWording kFilterWordings[] = {
    {{4300510, "ASCIIHex"}, {300510, "ASCIIHex"}},
    {{4300511, "ASCII85"}, {300511, "ASCII85"}},
    {{4300515, "CCITT"}, {300515, "CCITT"}},
    {{4300516, "JPEG"}, {300516, "JPEG"}},
    {{4300513, "ZIP"}, {300513, "ZIP"}},
    {{4300512, "LZW"}, {300512, "LZW"}},
    {{4300514, "RunLength"}, {300514, "RunLength"}},
    {{4308600, "JBIG2"}, {308600, "JBIG2"}},
    {{4308601, "JPEG2000"}, {308601, "JPEG2000"}},
};
const FilterWording kUnknownFilterWording{{4300517, "Unknown filter"}, {300517, "Unknown filter"}};
const GText kNoFilterReadout{300509, "None"};

const FilterWording& FindFilterWording(std::int32_t type) {
  // A type that is negative or past the last row gets the wording for unknown filters.
  return type >= 0 && type < std::ssize(kFilterWordings) ? kFilterWordings[type] : kUnknownFilterWording;
}

}  // namespace

const GText& GOVFilterText(std::int32_t filterType) { return FindFilterWording(filterType).finding; }
const GText& GOVFilterReadoutText(std::int32_t filterType) { return FindFilterWording(filterType).readout; }

const GText& GOVOldFilterReadoutText(std::int32_t number) {
  constexpr std::int32_t kNone = 1, kFirst = 2;
  // The position here is the old number less 2: number 4 gives LZW. A reordering would change what
  // the numbers mean.
  constexpr GAFilterType kTypes[] = {kGAASCIIHexFilter,  kGAASCII85Filter, kGALZWFilter, kGAFlateFilter,
                                     kGARunLengthFilter, kGACCITTFilter,   kGADCTFilter};
  if (number == kNone) return kNoFilterReadout;
  const bool isKnown = number >= kFirst && number < kFirst + std::ssize(kTypes);
  // Numbers such as 0 or 9 are outside the list and go on as kGANoFilter.
  return GOVFilterReadoutText(isKnown ? kTypes[number - kFirst] : kGANoFilter);
}
