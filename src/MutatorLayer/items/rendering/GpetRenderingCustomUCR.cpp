/*
 * Adds to GpetObjectKindItem a check and a removal for the purpose they are called with, and a
 * correction of the imported choice of objects.
 */
#include "MutatorLayer/itemcore/GpetObjectKindItem.h"
#include "PDFObjectActions/checks/rendering/GOVCheckUnderColorRemoval.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveUCR.h"

namespace {

// Reports and removes custom undercolor removal.
class GpetRenderingCustomUCR final : public GpetItem<77, GpetObjectKindItem> {
 public:
  GpetRenderingCustomUCR()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1013, .oldItem = 16004},
                 Facts{16014, 16005, 16015, 16203, kHeading, kRepair}) {}

 private:
  void CreateCheck(GpetList& list, GOVPurpose purpose) const override {
    list.Check<GOVCheckUnderColorRemoval>(purpose);
  }
  void CreateFix(GpetList& list, GOVPurpose purpose) const override { list.Fix<GOVChangeRemoveUCR>(purpose); }
  // Works on the value that objects_ already holds and reads nothing from the old profile. Text
  // with line art, and images, are kept; any other value becomes kAllObjects, so after an import
  // one of these three is set.
  void ImportMoreOldKeys(GmProfile&) override {
    if (objects_ != kTextAndLineArt && objects_ != kImages) objects_.Set(kAllObjects);
  }

  static inline const GText kName{204682, "Custom undercolor removal"};
  static inline const GText kDescription{203782, "It changes the separation and may take too much ink away."};
  static inline const GText kHeading{201614, "Custom undercolor removal is used for"};
  static inline const GText kRepair{201656, "Remove custom undercolor removal: %1"};
};

const GpetRegistration<GpetRenderingCustomUCR> kRegisterRenderingCustomUCR;

}  // namespace
