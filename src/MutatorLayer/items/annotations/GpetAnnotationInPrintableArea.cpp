/*
 * Adds a check for annotations in the printed part of a page, and a fix when its switch is on. The
 * remedy then chooses between removing them and moving them out. When items are compared, the
 * error state alone counts, together with what the rest of the profile reports; fix and remedy are
 * left out.
 */
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"

namespace {

// Reports annotations that lie where the page is printed, and can remove them or move them out of there.
class GpetAnnotationInPrintableArea final : public GpetItem<kGpetAnnotationInPrintableArea> {
 public:
  GpetAnnotationInPrintableArea()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1028, .oldItem = 31018}) {}

 private:
  enum Remedy : std::int32_t { kRemove, kMoveOut };

  GpetBool fix_{this, 30039, "Fix", false, 31211};
  GpetChoice<Remedy> remedy_{this, 30040, "Remedy", "remove moveOut", kMoveOut, 31212};

  void CreateChecks(const GmProfile&, GpetList& list) const override { GpetCheckAnnotationsInPrintableArea(list); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Any remedy but kRemove asks for moving, so an unexpected stored value does not ask for
    // removal.
    if (fix_) GpetFixAnnotationsInPrintableArea(list, /*remove=*/remedy_ == kRemove);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsInside);
    // Without a word for the stored remedy no fix line is written.
    if (const GText word = remedy_.Pick({kRemoveWord, kMoveOutWord}); fix_ && word) lines.Fix(word);
  }

  // An error covers a warning; and so do the items for annotations, when they report them all as errors.
  bool IsError(const GpetProfileItem& item) const { return item.GetState() == GpetState::kError; }
  static bool AreAllErrors(const GmProfile& profile) {
    return GpetHasAnnotationEquivalent(profile) && GpetLegacyAnnotationState(profile);
  }
  bool Matches(const GpetOther& other) const override {
    // Two errors match, and so do two items that are both something milder.
    if (IsError(*this) == IsError(other)) return true;
    // Just one item is an error here, so the profile of the milder one must make up for it: this
    // item's own profile if the other is the error.
    return AreAllErrors(IsError(other) ? other.ownProfile : other.profile);
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    // One direction only: a milder other item is always covered, while an error needs an error
    // here or a profile that reports them all.
    return !IsError(other) || IsError(*this) || AreAllErrors(other.ownProfile);
  }

  static inline const GText kName{204616, "Annotation inside the printable area"};
  static inline const GText kDescription{
      203888, "Notes and other annotations may be printed with the page. The fix leaves printed form fields alone."};
  static inline const GText kIsInside{202851, "Annotation lies inside the printable area"};
  static inline const GText kRemoveWord{202858, "Remove the annotation"};
  static inline const GText kMoveOutWord{202859, "Move the annotation out of the printable area"};
};

const GpetRegistration<GpetAnnotationInPrintableArea> kRegisterAnnotationInPrintableArea;

}  // namespace
