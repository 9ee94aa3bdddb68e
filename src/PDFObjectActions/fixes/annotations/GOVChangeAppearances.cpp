/*
 * Walks over the annotations of a document, page by page, and gives each a sole appearance where
 * it lacks one. ChangeLook decides whether an annotation is hidden, good as it is or in need of
 * drawing, and Draw makes the new look or reduces the old ones. ChangeDocument watches meanwhile
 * whether an annotation grows into the printable area, which can cost the document its PDF/X key
 * at the end.
 */
#include "PDFObjectActions/fixes/annotations/GOVChangeAppearances.h"

#include "PDFObjectActions/checks/annotations/GOVCheckAnnotFlags.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotInArea.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVDrawnButton.h"
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectActions/support/annotations/GOVDrawnMarkup.h"
#include "PDFObjectActions/support/annotations/GOVSoleAppearance.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectActions/support/standards/GOVKeptSignature.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"

namespace {

// An annotation with NoView is still seen on paper if it also has Print, so it counts as hidden
// just without that.
bool IsNeverSeen(const GOAnnotation& annotation) {
  const std::int32_t flags = annotation.GetFlags();
  return (flags & GOVCheckAnnotFlags::kHidden) != 0 ||
         ((flags & GOVCheckAnnotFlags::kNoView) != 0 && (flags & GOVCheckAnnotFlags::kPrint) == 0);
}

// LibreOffice leaves the values of PDF/A forms undrawn, and those of others to viewers, which joining makes forget it.
// A signature would break over it.
bool IsForgotten(GOAnnotation& annotation) {
  GAStream look;
  return GOVWrittenField::IsOne(annotation.GetDictionary()) &&
         annotation.GetAppearanceStream(GOAnnotation::kNormal, {}, look) &&
         GOVWrittenField(annotation).IsForgottenBy(look) && !GOVKeepsSignature(annotation.GetDictionary().GetDoc());
}

}  // namespace

GOVChangeAppearances::GOVChangeAppearances(bool mustHaveOne)
    : GOVClass({.name = kName,
                .certify = GOVCertify::kAnnotations | GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kDocument,
                .permissions = kGOMayAnnotate,
                .needs = GOVFacts::kOthers}),
      mustHaveOne_(mustHaveOne) {}

GOVChange::Result GOVChangeAppearances::ChangeDocument(GODocument& document) {
  // Comes first, since the drawing below reads the values of fields.
  GOVShareFieldValues(document.GetGADocRef());
  Result result = kUnchanged;
  GOVCheckAnnotInArea printable;
  bool hasEntered = false;
  const auto changePage = [&](std::int32_t index) {
    const GSharedObject<GOPage> page = document.GetPage(index);
    if (page->GetAnnotationCount() == 0) return;
    // The guards make the page and then the annotation the current ones for the code called below.
    const auto pageGuard = GOContextGuard::GOContextGuardPage(page.Get());
    for (const GSharedObject<GOAnnotation>& annotation : page->GetAnnotations()) {
      const auto guard = GOContextGuard::GOContextGuardAnnotation(*annotation);
      Guard([&] {
        // Taken before the change, to compare with the state after it. An annotation that was
        // already in the area doesn't count, since the change didn't bring it there.
        const bool wasInside = printable.IsInArea(*annotation);
        result |= ChangeLook(*annotation);
        hasEntered |= !wasInside && printable.IsInArea(*annotation);
      });
    }
  };
  const auto tree = GOPageTree::For(document.GetGADocRefConst());  // which may claim any number of pages
  // Stops at the first page that the tree can't give, however many the document claims to have.
  for (std::int32_t i = 0; i < document.GetPageCount() && tree->GetPage(i).IsValid(); ++i)
    Guard([&] { changePage(i); });
  // Waits for all pages, so that the key is removed once at most, and the finding appears only if
  // there was one to remove.
  if (hasEntered && GOVRemovePDFXKey(document)) SeparateFinding(kNoLongerPDFX);
  return result;
}

GOVChange::Result GOVChangeAppearances::ChangeLook(GOAnnotation& annotation) {
  const bool isField = annotation.GetKind() == GOAnnotation::kWidget;
  if (annotation.GetKind() == GOAnnotation::kPopup) return kUnchanged;
  const GRect rect = annotation.GetRect();
  // A field without an area shows nothing, so there is nothing that viewers could draw.
  const bool isLeftToViewers = isField && rect.GetWidth() > 0 && rect.GetHeight() > 0 &&
                               GOVWrittenField::AreDrawnByViewers(annotation.GetDictionary().GetDoc());
  if (IsNeverSeen(annotation)) {
    // Viewers draw the sign of a note also where that has no size.
    const bool isBlank = !annotation.IsMarkup() && !annotation.GetDictionary().Contains("AP"_name) &&
                         GOVHasSoleAppearance(annotation, true) && GOVHasSoleAppearance(annotation, mustHaveOne_);
    // Has nothing to hide: it has no appearance and passes both with and without the demand to
    // have one.
    if (isBlank) return kUnchanged;
    // Shrinks the field to its lower left corner, which leaves viewers no area to draw in.
    if (isLeftToViewers) annotation.SetRect({rect.x0, rect.y0, rect.x0, rect.y0});  // they would draw its value
    GOVSetSoleAppearance(annotation, GOVMakeBlankLook(annotation));
    Finding(kHidden);
    return kChanged;
  }
  // A button needs drawing if viewers would draw it themselves or if its font is lacking.
  const bool isButtonGood = !isField || !GOVIsButtonField(annotation.GetDictionary()) ||
                            (!GOVIsButtonLeftToViewers(annotation) && !GOVLacksButtonFont(annotation));
  const bool isGood =
      !isLeftToViewers && isButtonGood && GOVHasSoleAppearance(annotation, mustHaveOne_) && !IsForgotten(annotation);
  // A look that passes as the sole one still isn't enough where viewers would replace it or the
  // value of the field isn't in it.
  return isGood ? kUnchanged : Draw(annotation);
}

GOVChange::Result GOVChangeAppearances::Draw(GOAnnotation& annotation) {
  GBuffer state;
  GAStream stored;
  // The state has to be known first, for it picks the stream among those of the normal appearance.
  annotation.GetAppearanceState(state);
  const bool isDrawn = annotation.GetAppearanceStream(GOAnnotation::kNormal, state, stored);
  const bool isField = annotation.GetKind() == GOAnnotation::kWidget;
  const std::optional<GAStream> drawn =
      isField || isDrawn ? GOVDrawField(annotation, stored) : GOVDrawMarkup(annotation);
  // No value in `drawn` means that it can't be drawn, and an invalid stream that there is nothing
  // to show. Both become an invalid look here, so `drawn` itself is asked again below.
  const GAStream look = drawn.value_or(GAStream());
  // Drawing brought nothing new: the result is what was stored, or there was none before and is
  // none now. Then it is enough to drop the surplus appearances, if there are any.
  if (isDrawn ? look == stored : !look.IsValid()) {
    if (GOVHasSoleAppearance(annotation, mustHaveOne_)) return kUnchanged;
    if (GOVKeepNormalAppearance(annotation)) {
      Finding(kReduced);
      return kChanged;
    }
  }
  if (!drawn) return kUnchanged;
  // A button has a look for each state, so a new one is drawn for them together rather than for
  // the current state alone.
  if (isField && look != stored && look.IsValid() && GOVIsButtonField(annotation.GetDictionary())) {
    GOVDrawButtonStates(annotation);
  } else {
    GOVSetSoleAppearance(annotation, look.IsValid() ? look : GOVMakeBlankLook(annotation));
  }
  // If the look is the stored one, nothing was drawn and just the others went.
  Finding(isDrawn && look == stored ? kReduced : kDrawn);
  return kChanged;
}
