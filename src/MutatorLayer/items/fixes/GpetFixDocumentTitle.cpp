#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentInfo.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectByDocInfo.h"

namespace {

// Gives a document without a title one.
class GpetFixDocumentTitle final : public GpetFixItem<kGpetFixDocumentTitle> {
 public:
  GpetFixDocumentTitle() : GpetItem({.name = kName}) {}

 private:
  GpetString title_{this, 30015, "Title", GString("Unknown")};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using namespace GOVMetadataSource;
    // What XMP lacks, or can't tell since it is damaged, the Info dictionary may know.
    list.Select<GOVSelectByDocInfo>(kTitle, GOVTextCompare::kIsEmpty, GString(), /*matchCase=*/false, kMostRecent);
    list.Fix<GOVChangeDocumentInfo>(kTitleIndex, /*remove=*/false, *title_);
  }
  Imported ImportOldKeys(GmProfile& old) override { return ImportOldFix(old, {37220}, {{&title_, 37221}}); }
  void Describe(GpetItemDescription& lines) const override { lines.Fix(kHeading, kSetTo, *title_); }

  static inline const GText kName{204702, "Document title"};
  static inline const GText kHeading{204282, "Set a missing document title"};
  static inline const GText kSetTo{204268, "to"};
};

const GpetRegistration<GpetFixDocumentTitle> kRegisterFixDocumentTitle;

}  // namespace
