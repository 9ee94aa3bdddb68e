#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/frame/GOVFinding.h"

// The name of a standard, or of a level of PDF/A, in a finding; also for an unknown one.
inline GOVValue GOVStandardValue(GOPDFXSupport::StandardCode standard) {
  const GText name = GOPDFXSupport::GetStandardText(standard);
  return name ? GOVValue(name) : GOVValue(GOPDFXSupport::GetStandardName(standard));
}
inline GOVValue GOVStandardValue(GOPDFXSupport::PDFALevel level) {
  const GText name = GOPDFXSupport::GetPDFALevelText(level);
  return name ? GOVValue(name) : GOVStandardValue(GOPDFAStandardCode(level));
}
