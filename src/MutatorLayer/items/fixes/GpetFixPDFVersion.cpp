/*
 * Lowers the version of a document to 1.3 if it is higher and leaves others as they are: 1.6
 * becomes 1.3, while 1.2 stays 1.2.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFVersion.h"
#include "PDFObjectActions/selectors/standards/GOVSelectByPDFVersion.h"

namespace {

// Sets a newer PDF version to the one that the standard allows.
class GpetFixPDFVersion final : public GpetFixItem<kGpetFixPDFVersion> {
 public:
  GpetFixPDFVersion() : GpetItem({.name = kName}) {}

 private:
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // The limit is spelled twice, as kPDF13 here and as 1, 3 in the step below. Both have to
    // change together, and so does the text in kLine.
    list.Select<GOVSelectByPDFVersion>(GOVSelectByPDFVersion::kPDF13, GComparatorBase::Greater);
    list.Fix<GOVChangePDFVersion>(1, 3);
  }
  Imported ImportOldKeys(GmProfile& old) override { return ImportOldFix(old, {37233}); }
  void Describe(GpetItemDescription& lines) const override { lines.Fix(kLine); }

  static inline const GText kName{204696, "PDF version"};
  static inline const GText kLine{204260, "Set the PDF version to 1.3"};
};

const GpetRegistration<GpetFixPDFVersion> kRegisterFixPDFVersion;

}  // namespace
