/*
 * Sets the version of a document to the chosen major and minor digit and tells certification about
 * it. Fields and CreateMessages work from the same two digits. InterpretRecord turns entries of
 * older reports into the matching text.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFVersion.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVOldFixes.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/certification/GvwSharedEditingInterface.h"

GOVChangePDFVersion::GOVChangePDFVersion(std::int32_t major, std::int32_t minor)
    : GOVClass({.id = 3207,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument}),
      major_(major),
      minor_(minor) {
  Ready();
}

void GOVChangePDFVersion::Fields(GOVFields& f) {
  constexpr std::int32_t kHighestDigit = 9;  // a file's header has one for each
  f.Choice("Major", 1, major_, 1, kHighestDigit);
  f.Choice("Minor", 2, minor_, 0, kHighestDigit);
  // 1.4 meets neither condition, 1.6 only the first, 1.7 and 2.0 only the second.
  f.Since(2, minor_ == 6);
  f.Since(3, major_ != 1 || minor_ > 6);
}

void GOVChangePDFVersion::CreateMessages() {
  // Acrobat's number is one above the minor digit, so PDF 1.3 is shown as Acrobat 4.0.
  Message()
      .Constant("PDFVersionMajor", major_)
      .Constant("PDFVersionMinor", minor_)
      .Constant("AcrobatVersion", minor_ + 1);
}

GOVEdit::Result GOVChangePDFVersion::ChangeDocument(GODocument& document) {
  GvwSharedEditingInterface* certification = GvwSharedEditingInterface::Instance();
  std::int32_t major, minor;
  document.GetPDFVersion(major, minor);
  if (major == major_ && minor == minor_) {
    // Certification hears of a version that already fits, too, though the document itself is
    // unchanged.
    if (certification) certification->KeepPDFVersion(document.GetGADocRef());
    return kUnchanged;
  }
  document.SetPDFVersion(major_, minor_);
  if (certification) certification->SetPDFVersion(document.GetGADocRef(), major_, minor_);
  return Changed();
}

bool GOVChangePDFVersion::InterpretRecord(GrReportDataV1& data) {
  GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    constexpr std::int32_t kMajorTag = 17, kMinorTag = 20;
    const std::int32_t minor = entry.GetInteger(kMinorTag, 3);
    // The arguments follow the order of the placeholders: with major 1 and minor 4, %1 is 5, %2 is
    // 1 and %3 is 4.
    GOVPutOldOutcome(entry, kReadout.Format(GString::GStringFromInt64(std::int64_t{minor} + 1),
                                            entry.GetInteger(kMajorTag, 1), minor));
  });
  return true;
}

const GOVRegistration<GOVChangePDFVersion> kRegisterChangePDFVersion;
