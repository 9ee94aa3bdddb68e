/*
 * Sets the same selection, line art, before both the check and the removal, while
 * GpetCheckAndFixItem calls for the two steps and gets its numbers and texts from the constructor.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/geometry/GOVCheckInvisible.h"
#include "PDFObjectActions/removals/GOVRemoveInvisible.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"

namespace {

// Reports and removes line art that is neither filled nor stroked.
class GpetLineArtInvisible final : public GpetItem<101, GpetCheckAndFixItem> {
 public:
  GpetLineArtInvisible()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1020, .oldItem = 23011},
                 Switch{23008, 23204, kProblem, kRepair}) {}

 private:
  // The check takes no argument, so the selection before it is what limits it to line art.
  void CreateCheck(GpetList& list) const override {
    list.Select<GOVSelectType>(GOVSelectType::kLineArt);
    list.Check<GOVCheckInvisible>();
  }
  // Must select the same type as CreateCheck. Without the selection the removal would not be
  // confined to line art, and could take away objects that this item does not report.
  void CreateFix(GpetList& list) const override {
    list.Select<GOVSelectType>(GOVSelectType::kLineArt);
    list.Fix<GOVRemoveInvisible>();
  }

  static inline const GText kName{204707, "Invisible line art"};
  static inline const GText kDescription{203685, "It is not printed and only makes the file larger."};
  static inline const GText kProblem{202527, "Line art is invisible"};
  static inline const GText kRepair{202562, "Remove invisible line art"};
};

const GpetRegistration<GpetLineArtInvisible> kRegisterLineArtInvisible;

}  // namespace
