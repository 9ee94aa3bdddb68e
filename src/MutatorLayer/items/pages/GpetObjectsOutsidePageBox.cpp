/*
 * Checks for objects beyond a chosen page box and, if asked, removes them. The box is one setting
 * that serves check, selection and description alike. The removal itself knows nothing of boxes
 * and relies on the selection made just before it.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/pages/GOVCheckObjectOutsideBox.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"

namespace {

// Reports and removes objects that lie wholly outside a page box.
class GpetObjectsOutsidePageBox final : public GpetItem<44> {
 public:
  GpetObjectsOutsidePageBox()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1005,
                  .oldItem = 8009}) {}

 private:
  GpetPageBox box_{this, 6043, "PageBox", GpetBox::kMedia, 8010};
  GpetBool fix_{this, 6056, "Fix", false, 8205};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckObjectOutsideBox>(box_.GetType());
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    // The selection has to come before the removal, because it is what limits the removal to
    // objects outside the box.
    list.Select<GOVSelectInRegion>(box_.GetType(), /*inside=*/false, /*lenient=*/false);
    list.Fix<GOVDefaultRemove>();
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsOutside, GpetKindMessageText(box_.GetType()));
    lines.FixIf(fix_, kRemove);
  }
  // Compares the box and leaves the fix switch out, so two items with the same box match even if
  // just one of them removes objects.
  bool Matches(const GpetOther& other) const override { return box_.IsSameIn(other); }

  static inline const GText kName{204642, "Objects outside a page box"};
  static inline const GText kDescription{203482, "Such objects are not seen in print, but may disturb processing."};
  static inline const GText kIsOutside{200578, "Object lies completely outside the"};
  static inline const GText kRemove{200579, "Remove the objects"};
};

const GpetRegistration<GpetObjectsOutsidePageBox> kRegisterObjectsOutsidePageBox;

}  // namespace
