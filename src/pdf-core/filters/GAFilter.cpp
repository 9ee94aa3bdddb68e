/*
 * Implements the typed accessors of the filter handle and the mapping between filter codes and
 * names. An accessor asks the descriptor for its concrete kind; where two kinds share a setting,
 * it tries one and takes the other for granted. A handle only points to its descriptor, so a
 * setter, though const, changes what every other handle on that descriptor sees. Codes are turned
 * into names by their place in a table and names into codes by a few characters, so both depend on
 * the values of the enum.
 */
#include "pdf-core/filters/GAFilter.h"

#include <string>

#include "pdf-core/filters/GAFilterImps.h"

void GAFilterImp::WriteParams(const GADict& params) const { params.RemoveAll(); }
// Encoding uses the same parameters as decoding unless a filter overrides this.
void GAFilterImp::WriteEncodeParams(const GADict& params) const { WriteParams(params); }
void GAFilterImp::ReadParams(const GADict&) {}

std::int32_t GAFilter::GetK() const { return imp_->AsCCITT()->k; }
void GAFilter::SetRows(std::int32_t rows) const { imp_->AsCCITT()->rows = rows; }

void GAFilter::SetColumns(std::int32_t columns) const {
  if (GACCITTFilterImp* fax = imp_->AsCCITT()) {
    fax->columns = columns;
  } else {
    imp_->AsFlate()->columns = columns;
  }
}

// A DCT filter keeps one value for each direction; setting one leaves the other alone.
std::int32_t GAFilter::GetColorTransform(bool decoding) const {
  const GADCTFilterImp& dct = *imp_->AsDCT();
  return decoding ? dct.decodeColorTransform : dct.encodeColorTransform;
}
void GAFilter::SetColorTransform(std::int32_t value, bool decoding) const {
  GADCTFilterImp& dct = *imp_->AsDCT();
  (decoding ? dct.decodeColorTransform : dct.encodeColorTransform) = value;
}

double GAFilter::GetQuality() const {
  if (const GADCTFilterImp* dct = imp_->AsDCT()) return dct->quality;
  return imp_->AsJPX()->quality;
}
void GAFilter::SetQuality(double quality) const {
  if (GADCTFilterImp* dct = imp_->AsDCT()) {
    // The DCT scale has whole numbers, so the fraction is cut off: 87.9 becomes 87. JPX below
    // keeps its fraction.
    dct->quality = static_cast<std::int32_t>(quality);
  } else {
    imp_->AsJPX()->quality = quality;
  }
}

void GAFilter::SetColors(std::int32_t colors) const {
  if (GAFlateFilterImp* flate = imp_->AsFlate()) {
    flate->colors = colors;
  } else {
    imp_->AsJPX()->colors = colors;
  }
}
std::int32_t GAFilter::GetBitsPerComponent() const {
  if (const GAFlateFilterImp* flate = imp_->AsFlate()) return flate->bitsPerComponent;
  return imp_->AsJPX()->bitsPerComponent;
}
void GAFilter::SetBitsPerComponent(std::int32_t bits) const {
  if (GAFlateFilterImp* flate = imp_->AsFlate()) {
    flate->bitsPerComponent = bits;
  } else {
    imp_->AsJPX()->bitsPerComponent = bits;
  }
}

void GAFilter::SetSize(std::int32_t width, std::int32_t height) const {
  GAJPXFilterImp& jpx = *imp_->AsJPX();
  jpx.width = width;
  jpx.height = height;
}
void GAFilter::SetColorSpace(std::int32_t code) const {
  GAJPXFilterImp& jpx = *imp_->AsJPX();
  jpx.colorSpaceCode = code;
  // A colour space is given either by code or by profile, so setting the code drops a profile set
  // earlier.
  jpx.iccProfile = GBuffer();
}
void GAFilter::SetEncodeLosslessly(bool losslessly) const { imp_->AsJPX()->encodeLosslessly = losslessly; }
bool GAFilter::GetEncodeLosslessly() const { return imp_->AsJPX()->encodeLosslessly; }

const GInternedName& GAFilterNameOfType(std::int32_t type) {
  // The index is the filter type, so the order must follow the enum from 0 to 8. kGANoFilter, 255,
  // lies outside and must not be passed. The table is built at the first call and then stays,
  // which keeps the returned references valid.
  static const GInternedName names[] = {
      GInternedName("ASCIIHexDecode"),  GInternedName("ASCII85Decode"), GInternedName("CCITTFaxDecode"),
      GInternedName("DCTDecode"),       GInternedName("FlateDecode"),   GInternedName("LZWDecode"),
      GInternedName("RunLengthDecode"), GInternedName("JBIG2Decode"),   GInternedName("JPXDecode")};
  return names[type];
}

GString GetFilterName(std::int32_t type) { return GString(GAFilterNameOfType(type).GetText().CStr()); }

std::int32_t GAFilterTypeFromName(const GString& name) {
  const std::string text = name.ToUTF8();
  // Reads as '\0' behind the end, so short and empty names need no length checks.
  const auto at = [&text](std::size_t index) { return index < text.size() ? text[index] : '\0'; };
  switch (at(0)) {
    case 'A':
      if (at(1) == 'H') return kGAASCIIHexFilter;
      if (at(1) == '8') return kGAASCII85Filter;
      // Full names differ only behind "ASCII", at index 5: 'H' for hex, '8' for base 85. "AHx" and
      // "A85" were told apart at index 1, and what is left counts as base 85.
      return at(5) == 'H' ? kGAASCIIHexFilter : kGAASCII85Filter;
    case 'C':
      return kGACCITTFilter;
    case 'D':
      return kGADCTFilter;
    case 'F':
      return kGAFlateFilter;
    case 'J':
      return at(1) == 'B' ? kGAJBIG2Filter : at(1) == 'P' ? kGAJPXFilter : kGANoFilter;
    case 'L':
      return kGALZWFilter;
    case 'R':
      return kGARunLengthFilter;
    default:
      return kGANoFilter;
  }
}

// False for ASCIIHex, LZW and RunLength, and for numbers that are no filter type; kGANoFilter
// gives true.
bool IsModernFilterType(std::int32_t type) {
  switch (type) {
    case kGAASCII85Filter:
    case kGACCITTFilter:
    case kGADCTFilter:
    case kGAFlateFilter:
    case kGAJBIG2Filter:
    case kGAJPXFilter:
    case kGANoFilter:
      return true;
    default:
      return false;
  }
}
