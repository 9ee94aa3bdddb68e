#pragma once

#include <cstdint>

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

class GODocument;

// The entries by which a document says that it meets a standard.
namespace GOPDFXSupport {

enum VersionKeyProblem : std::uint32_t {
  kWrongVersion = 1,
  kWrongConformance = 2,
  kConformanceNotAllowed = 4,
  kWrongVersionInInfo = 8,  // where XMP has the right one
};

// What the document says, in the place where the standard looks; empty when it says nothing.
GString GetStatedVersion(GODocument& document, StandardCode standard);
// What it has to say there: "PDF/X-1:2001", "PDF/X-4", "2". Empty for an unknown code.
GString GetRequiredVersion(StandardCode standard);
// Only PDF/X-1a:2001 states it beside its version.
inline constexpr char kPDFX1aConformance[] = "PDF/X-1a:2001";
// "A", "B" or "U"; an unknown level counts as 1b.
GString GetPDFAConformance(PDFALevel level);

// Bits of VersionKeyProblem.
std::uint32_t CheckVersionKeys(GODocument& document, StandardCode standard);
inline bool HasValidVersionKeys(GODocument& document, StandardCode standard) {
  return CheckVersionKeys(document, standard) == 0;
}
// That part, and that conformance or one that includes it: A asks for all that U does, and U for all that B does.
bool HasPDFAIdentification(GODocument& document, PDFALevel level);

}  // namespace GOPDFXSupport
