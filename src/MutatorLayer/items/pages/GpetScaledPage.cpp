/*
 * Adds a scaling check in all cases and, if fix_ is on, one fix whose argument says whether the
 * factor is applied or removed.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/checks/geometry/GOVCheckScalingFactor.h"
#include "PDFObjectActions/fixes/pages/GOVRemoveScalingFactor.h"

namespace {

// Reports pages with a scaling factor, and can build it into them or take it away.
class GpetScaledPage final : public GpetItem<41> {
 public:
  GpetScaledPage()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1033,
                  .oldItem = 34003}) {}

 private:
  // The words "apply remove" below follow the order of these values, so a new value needs its word
  // at the same place.
  enum Method : std::int32_t { kApply, kRemove };

  GpetBool fix_{this, 6033, "Fix", false, 34201};
  GpetChoice<Method> method_{this, 6034, "FixMethod", "apply remove", kApply, 34202};

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckScalingFactor>(); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // The method becomes a flag: kApply gives true, kRemove gives false. With fix_ off nothing is
    // added, whatever method_ holds.
    if (fix_) list.Fix<GOVRemoveScalingFactor>(/*apply=*/method_ == kApply);
  }
  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsScaled);
    // The first two conditions exclude each other, and the third line follows either. With fix_ on
    // and kRemove, the text is kRemoveScaling and then kPageScaling.
    lines.FixIf(fix_ && method_ == kApply, GpetRepairText::kApplyScaling);
    lines.FixIf(fix_ && method_ == kRemove, GpetRepairText::kRemoveScaling);
    lines.FixIf(fix_, GpetRepairText::kPageScaling);
  }

  static inline const GText kName{204610, "Page has a scaling factor"};
  static inline const GText kDescription{203950, "Programs that do not know the factor print the page too small."};
  static inline const GText kIsScaled{204222, "Page has a scaling factor"};
};

const GpetRegistration<GpetScaledPage> kRegisterScaledPage;

}  // namespace
