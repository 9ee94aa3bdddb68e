/*
 * Turns codes of standards and PDF/A levels into names by using the code as a table index; codes
 * out of range get a fallback instead.
 */
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

namespace {

// Rows follow StandardCode: kPDFX4 is 4 and picks the fifth row. A new code needs its row in the
// same place.
const GText kNamesOfStandards[] = {{4309556, "PDF/X-1a:2001"}, {4309557, "PDF/X-3:2002"}, {4309558, "PDF/X-1a:2003"},
                                   {4309559, "PDF/X-3:2003"},  {4309560, "PDF/X-4"},      {4309561, "PDF/X-4p"},
                                   {4309562, "PDF/A-1"},       {4309563, "PDF/A-2"}};
const GText kNamesOfLevels[] = {
    {4310785, "PDF/A-1a"}, {4310786, "PDF/A-1b"}, {4310787, "PDF/A-2a"}, {4310788, "PDF/A-2b"}, {4310789, "PDF/A-2u"}};

}  // namespace

const GString& GOPDFXSupport::GetStandardName(std::int32_t code) {
  static const GString kUnsupported("<unsupported PDF/X version>");
  return code >= kPDFX1a2001 && code <= kPDFA2 ? kNamesOfStandards[code].ToString() : kUnsupported;
}

GText GOPDFXSupport::GetStandardText(std::int32_t code) {
  return code >= kPDFX1a2001 && code <= kPDFA2 ? kNamesOfStandards[code] : GText();
}

GText GOPDFXSupport::GetPDFALevelText(std::int32_t level) {
  return level >= kPDFA1a && level <= kPDFA2u ? kNamesOfLevels[level] : GText();
}
