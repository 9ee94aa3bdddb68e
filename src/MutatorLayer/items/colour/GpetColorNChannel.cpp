/*
 * Registers an item that finds NChannel colour spaces by handing that colour type to its base
 * class, which makes the check from it. What is added here is one switch: when it is on, the list
 * of fixes gets a change that removes the NChannel information, and the description gets a line
 * for it.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemoveNChannel.h"

namespace {

// Reports NChannel colour spaces, and can make them plain DeviceN spaces.
class GpetColorNChannel final : public GpetItem<63, GpetColorTypeItem> {
 public:
  GpetColorNChannel()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1032,
                  .oldItem = 34002},
                 Colors{.type = GOVSelectColorType::kNChannel}, kIsUsed) {}

 private:
  GpetBool fix_{this, 11063, "Fix", false, 34200};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) list.Fix<GOVChangeRemoveNChannel>();
  }

  void Describe(GpetItemDescription& lines) const override {
    // The lines of the base class go in first, so the line for the fix follows them.
    GpetColorTypeItem::Describe(lines);
    lines.FixIf(fix_, kRemove);
  }

  static inline const GText kName{204662, "NChannel color is used"};
  static inline const GText kDescription{203903, "Older devices don't know NChannel color spaces."};
  static inline const GText kIsUsed{204101, "NChannel color is used"};
  static inline const GText kRemove{204102, "Remove the NChannel information"};
};

const GpetRegistration<GpetColorNChannel> kRegisterColorNChannel;

}  // namespace
