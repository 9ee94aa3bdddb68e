/*
 * Compares the version and conformance that a document states with what a standard requires.
 * GetStatedVersion picks the place to read, XMP or the Info dictionary, and GetRequiredVersion
 * gives the expected text. CheckVersionKeys turns differences into bits, and HasPDFAIdentification
 * answers for a single PDF/A level.
 */
#include "PDFObjectToolsLayer/standards/GOVersionKeys.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace GOPDFXSupport {
namespace {

bool IsKnownStandard(StandardCode standard) { return standard >= kPDFX1a2001 && standard <= kPDFA2; }

// Byte for byte: the same text in UTF-16 is not equal.
bool IsInfoEntryAbsentOrEqual(GODocument& document, const GInternedName& key, const GString& expected) {
  const GADoc& doc = document.GetGADocRef();
  GBuffer bytes;
  if (doc.HasInfo()) GADictGetBytes(doc.GetInfo(), key, bytes);
  // A missing entry leaves the buffer empty and passes.
  return bytes.IsEmpty() || bytes.View() == expected.ToUTF8();
}

}  // namespace

GString GetStatedVersion(GODocument& document, StandardCode standard) {
  if (!IsKnownStandard(standard)) return GString();
  if (IsPDFAStandard(standard)) return document.GetXMPInfoEntry("PDFAVersion"_name);
  return IsPDFX4(standard) ? document.GetXMPInfoEntry("GTS_PDFXVersion"_name)
                           : document.GetInfoEntry("GTS_PDFXVersion"_name);
}

GString GetRequiredVersion(StandardCode standard) {
  // Indexed by StandardCode, so the order must match it.
  constexpr const char* kVersions[] = {
      "PDF/X-1:2001", "PDF/X-3:2002", "PDF/X-1a:2003", "PDF/X-3:2003", "PDF/X-4", "PDF/X-4p", "1", "2"};
  return GString(IsKnownStandard(standard) ? kVersions[standard] : "");
}

GString GetPDFAConformance(PDFALevel level) {
  return GString(level == kPDFA1a || level == kPDFA2a ? "A" : level == kPDFA2u ? "U" : "B");
}

std::uint32_t CheckVersionKeys(GODocument& document, StandardCode standard) {
  if (!IsKnownStandard(standard)) return kWrongVersion;
  const GString required = GetRequiredVersion(standard);
  std::uint32_t problems = 0;
  if (GetStatedVersion(document, standard) != required) problems |= kWrongVersion;
  const std::string conformance = (IsPDFAStandard(standard) ? document.GetXMPInfoEntry("PDFAConformance"_name)
                                                            : document.GetInfoEntry("GTS_PDFXConformance"_name))
                                      .ToUTF8();
  // PDF/A-1 needs "A" or "B", while PDF/A-2 is content with any text. PDF/X-1a:2003 and PDF/X-3
  // are not tested for conformance.
  if ((standard == kPDFX1a2001 && conformance != kPDFX1aConformance) ||
      (standard == kPDFA1 && conformance != "A" && conformance != "B") || (standard == kPDFA2 && conformance.empty())) {
    problems |= kWrongConformance;
  }
  if (IsPDFX4(standard)) {
    if (!conformance.empty()) problems |= kConformanceNotAllowed;
    // Looked at only when nothing else is wrong, so kWrongVersionInInfo does not combine with
    // other bits.
    if (problems == 0 && !IsInfoEntryAbsentOrEqual(document, "GTS_PDFXVersion"_name, required))
      problems = kWrongVersionInInfo;
  }
  return problems;
}

bool HasPDFAIdentification(GODocument& document, PDFALevel level) {
  const StandardCode standard = GOPDFAStandardCode(level);
  // The range test is needed because GOPDFAStandardCode maps an unknown level to PDF/A-1.
  if (level < kPDFA1a || level > kPDFA2u || GetStatedVersion(document, standard) != GetRequiredVersion(standard))
    return false;
  const GString conformance = document.GetXMPInfoEntry("PDFAConformance"_name);
  // Level 2b accepts "B", "A" and "U", level 1b only "B" and "A".
  return conformance == GetPDFAConformance(level) || conformance == GetPDFAConformance(kPDFA2a) ||
         (level == kPDFA2b && conformance == GetPDFAConformance(kPDFA2u));
}

}  // namespace GOPDFXSupport
