/*
 * Compares a document's PDF version with a chosen one, which may be given as a viewer's version.
 * GetMinor turns either form into a minor version of PDF 1, so that Compare needs only pairs of
 * numbers.
 */
#include "PDFObjectActions/selectors/standards/GOVSelectByPDFVersion.h"

#include <utility>

#include "PDFObjectLayer/document/GODocument.h"

GOVSelectByPDFVersion::GOVSelectByPDFVersion(Version version, GComparatorBase::Operator op)
    : GOVClass(
          {.id = 3206, .name = kName, .certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares, .version = 4}),
      version_(version),
      operator_(op) {
  Ready();
}

std::int32_t GOVSelectByPDFVersion::GetMinor(Version version) {
  // One entry for each Version, in the order of the enumeration: kAcrobat7 is 12, so index 11
  // gives 6.
  constexpr std::int32_t kMinors[] = {1, 2, 3, 4, 1, 2, 3, 4, 5, 5, 6, 6, 7, 7};
  return kMinors[(IsKnown(version) ? version : kPDF13) - kAcrobat21];
}

std::int32_t GOVSelectByPDFVersion::GetSettingsAge(Version version) {
  // Relies on the order of Version: kAcrobat6 lies between kPDF15 and kPDF16 and gives 1,
  // kAcrobat8 gives 3.
  return (version >= kPDF15) + (version >= kPDF16) + (version >= kPDF17);
}

bool GOVSelectByPDFVersion::Compare(const GODocument& document, GComparatorBase::Operator op, Version version) {
  std::pair<std::int32_t, std::int32_t> own;
  document.GetPDFVersion(own.first, own.second);
  // Pairs compare by major version first, so 2.0 counts as later than 1.7.
  return GComparator<decltype(own)>(op).Compare(own, {1, GetMinor(version)});
}

GString GOVSelectByPDFVersion::GetDescription() const {
  return IsKnown(version_) ? kDescription.Format(IsOfViewer(version_) ? kOfViewer : kOfPDF) : kDescription.ToString();
}

const GOVRegistration<GOVSelectByPDFVersion> kRegisterSelectByPDFVersion;
