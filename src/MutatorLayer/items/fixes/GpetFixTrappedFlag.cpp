#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeTrappedFlag.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectByTrappedFlag.h"

namespace {

// Lets a document that does not say whether it is trapped say so.
class GpetFixTrappedFlag final : public GpetFixItem<kGpetFixTrappedFlag> {
 public:
  GpetFixTrappedFlag() : GpetItem({.name = kName}) {}

 private:
  enum State : std::int32_t { kLeave, kFalse, kTrue };

  GpetChoice<State> state_{this, 30014, "State", "leave notTrapped trapped", kFalse};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (state_ != kFalse && state_ != kTrue) return;
    // What XMP lacks, or can't tell since it is damaged, the Info dictionary may know.
    list.Select<GOVSelectByTrappedFlag>(GODocument::kTrappedUnknown, GOVMetadataSource::kMostRecent);
    list.Fix<GOVChangeTrappedFlag>(state_ == kTrue ? GODocument::kTrapped : GODocument::kNotTrapped,
                                   /*onlyIfUnknown=*/false);
  }
  Imported ImportOldKeys(GmProfile& old) override { return ImportOldFix(old, {37218}, {{&state_, 37219}}); }
  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetRepairText;
    lines.Fix(kHeading, kSetTrapped, state_.Pick({kTrappedUnknown, kTrappedFalse, kTrappedTrue}, kTrappedUnknown));
  }

  static inline const GText kName{204699, "Trapped flag of PDF/X"};
  static inline const GText kHeading{204283, "Where it is unknown"};
};

const GpetRegistration<GpetFixTrappedFlag> kRegisterFixTrappedFlag;

}  // namespace
