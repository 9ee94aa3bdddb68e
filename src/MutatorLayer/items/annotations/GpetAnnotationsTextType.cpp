/*
 * Reports notes, comments and links, either everywhere or on one side of a chosen page box. The
 * three switches become one mask of kinds; an empty mask stops both check and fix. The fix joins a
 * selection by kind with one by side, then removes the annotations or moves them across the edge
 * of the box. Side and box have no effect unless the search is limited to a side, and the
 * comparisons respect that.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/annotations/GpetAnnotationTexts.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/fixes/geometry/GOVMoveObjectsInOutBox.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"

namespace {

// Reports notes, comments and links, wherever they are or on one side of a page box, and can remove them or move them
// to its other side.
class GpetAnnotationsTextType final : public GpetItem<kGpetAnnotationsTextType> {
 public:
  GpetAnnotationsTextType()
      : GpetItem({.name = kName, .description = kGpetAnnotationDescription, .oldSection = 1025, .oldItem = 28000}) {}

 private:
  enum Side : std::int32_t { kInside, kOutside };
  GpetBool notes_{this, 28000, "Notes", false, 28001};
  GpetBool comments_{this, 28001, "Comments", false, 28002};
  GpetBool links_{this, 28002, "Links", false, 28003};
  GpetBool onlyBySide_{this, 28003, "OnlyBySideOfBox", false, 28004};
  GpetChoice<Side> side_{this, 28004, "Side", "inside outside", kInside, 28005};
  GpetPageBox box_{this, 28005, "PageBox", GpetBox::kMedia, 28006};
  GpetBool remove_{this, 28014, "Fix", false, 28200};
  GpetBool move_{this, 28015, "MoveToOtherSide", false, 28201};

  std::uint32_t GetKinds() const {
    // The casts give both arms of each conditional an unsigned type before the bits are joined.
    return (notes_ ? std::uint32_t{GOAnnotation::kText} : 0) | (comments_ ? GpetAnnotationKinds::kComments : 0) |
           (links_ ? std::uint32_t{GOAnnotation::kLink} : 0);
  }
  // Shared by check and fix, so that both judge the position in the same way.
  void SelectSide(GpetList& list) const {
    list.Select<GOVSelectInRegion>(box_.GetType(), /*inside=*/side_ == kInside, /*lenient=*/true,
                                   /*handleAnnotations=*/true);
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (!GetKinds()) return;
    // This item has no scope kAll for its checks, so even the search everywhere has to select the
    // objects itself.
    onlyBySide_ ? SelectSide(list) : list.All();
    list.Check<GOVCheckAnnotationType>(GetKinds());
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Moving needs a side to move away from, so move_ without onlyBySide_ adds no fix.
    if (!GetKinds() || (!remove_ && !(move_ && onlyBySide_))) return;
    list.Select<GOVSelectAnnotation>(GetKinds());
    if (onlyBySide_) {
      SelectSide(list);
      // Joins the two selections above, so it must follow both: an annotation has to be of a
      // wanted kind and also lie on the chosen side.
      list.And();
    }
    // Removal goes first: with both switches on, nothing is moved.
    if (remove_) {
      list.Fix<GOVRemoveAnnot>();
    } else {
      // The target is the other side. For kInside the argument is false and the annotations move
      // out of the box; for kOutside it is true and they move into it.
      list.Fix<GOVMoveObjectsInOutBox>(box_.GetType(), /*into=*/side_ != kInside, /*handleAnnotations=*/true);
    }
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kGpetAnnotationIsUsedLine);
    lines.CheckIf(notes_, kNotes);
    lines.CheckIf(comments_, kComments);
    lines.CheckIf(links_, kLinks);
    const GLngMessage box = GpetKindMessageText(box_.GetType());
    if (onlyBySide_) {
      lines.Check(kThatLies);
      if (const GText word = side_.Pick({kInsideWord, kOutsideWord}); word) lines.Check(word);
      lines.Check(box);
    }
    lines.FixIf(remove_, kGpetRemoveAnnotationLine);
    if (move_ && onlyBySide_) {
      // The words are swapped against Side, because the line names the target. For kInside, %1
      // becomes "outside the" and %2 the name of the box.
      lines.Fix(
          GLngMessage(kMove).AddArgMessage(GLngMessage(side_.Pick({kOutsideWord, kInsideWord}))).AddArgMessage(box));
    }
  }

  bool Matches(const GpetOther& other) const override {
    return SameParameters(other, notes_, comments_, links_, onlyBySide_) &&
           (!onlyBySide_ || SameParameters(other, side_, box_));
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    // An item that looks everywhere takes in the other one whatever its side. A limited item needs
    // the other to be limited to the same side of the same box.
    return CoversFlags(other, notes_, comments_, links_) &&
           (!onlyBySide_ || (onlyBySide_.Of(other) && SameParameters(other, side_, box_)));
  }

  static inline const GText kName{204739, "Notes, comments and links"};
  static inline const GText kNotes{202611, "Note"};
  static inline const GText kComments{202612, "Comment"};
  static inline const GText kLinks{202614, "Link"};
  static inline const GText kThatLies{202615, "that lies"};
  static inline const GText kInsideWord{202616, "inside the"};
  static inline const GText kOutsideWord{202617, "outside the"};
  static inline const GText kMove{202651, "Move the annotation %1 %2"};
};

const GpetRegistration<GpetAnnotationsTextType> kRegisterAnnotationsTextType;

}  // namespace
