/*
 * Looks for spot colours on whole pages or in one page box, and on request converts them to CMYK.
 * The check and the fix both begin with the same selection, so what is converted is what was
 * reported. The comparisons know that a search of the whole page includes that of a box.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/colour/GpetColorTexts.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"

namespace {

// Reports spot colours, in a page box only when wanted, and can convert them to CMYK.
class GpetColorSpotColor final : public GpetItem<kGpetColorSpotColor> {
 public:
  GpetColorSpotColor() : GpetItem({.name = kName, .description = kDescription, .oldSection = 1009, .oldItem = 12000}) {}

 private:
  GpetBool editorFlag_{this, 11018, "EditorFlag1", true};  // kept for editors; nothing here acts on it
  GpetBool onlyInBox_{this, 11016, "OnlyInsideBox", false, 12001};
  GpetPageBox box_{this, 11017, "PageBox", GpetBox::kTrim, 12002};
  // The tag is a shared constant, as is the number of the item, and not a literal as for the other
  // parameters.
  GpetBool fix_{this, kGpetSpotColorFix, "Fix", false, 12200};

  // Has to be called before a check or fix is added, in each list anew, as the two lists are made
  // separately.
  void Select(GpetList& list) const {
    if (onlyInBox_) {
      GpetSelectPartlyInside(list, box_.GetType(), /*withAnnotations=*/false, /*withClips=*/false);
    } else {
      list.All();
    }
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    Select(list);
    list.Check<GOVCheckColorType>(GOVSelectColorType::kAnyObject, GOVSelectColorType::kSpotColor);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    Select(list);
    GpetConvertSpotColors(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    if (onlyInBox_) lines.Check(kGpetInsideBoxLine, GpetKindMessageText(box_.GetType()));
    lines.FixIf(fix_, kConvert);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, onlyInBox_, box_); }
  // True only if this item looks at the whole page and the other at a box. Two items with
  // different boxes are not ranked, even if one box lies in the other.
  bool IsMatchedBy(const GpetOther& other) const override { return !onlyInBox_ && onlyInBox_.Of(other); }

  static inline const GText kName{204657, "Spot color is used"};
  static inline const GText kDescription{203760, "Each spot color needs a plate and an ink of its own."};
  static inline const GText kIsUsed{201510, "Spot color is used"};
  static inline const GText kConvert{201570, "Convert spot colors to CMYK"};
};

const GpetRegistration<GpetColorSpotColor> kRegisterColorSpotColor;

}  // namespace
