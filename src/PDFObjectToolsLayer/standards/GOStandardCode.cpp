#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

namespace {

const GText kNamesOfStandards[] = {{4309556, "PDF/X-1a:2001"}, {4309557, "PDF/X-3:2002"}, {4309558, "PDF/X-1a:2003"},
                                   {4309559, "PDF/X-3:2003"},  {4309560, "PDF/X-4"},      {4309561, "PDF/X-4p"},
                                   {4309562, "PDF/A-1"},       {4309563, "PDF/A-2"}};

}  // namespace

const GString& GOPDFXSupport::GetStandardName(std::int32_t code) {
  static const GString kUnsupported("<unsupported PDF/X version>");
  return code >= kPDFX1a2001 && code <= kPDFA2 ? kNamesOfStandards[code].ToString() : kUnsupported;
}
