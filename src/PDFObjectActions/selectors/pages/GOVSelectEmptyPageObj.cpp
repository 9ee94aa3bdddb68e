#include "PDFObjectActions/selectors/pages/GOVSelectEmptyPageObj.h"

#include "PDFObjectActions/selectors/pages/GOVSelectPageIfObjSel.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

// Films and models show too, though many have no appearance in the file. A field is there to be filled in, and draws
// nothing until then.
bool IsSeenInViewers(const GOAnnotation& annotation) {
  constexpr std::uint32_t kUsed =
      GOAnnotation::kMovie | GOAnnotation::kScreen | GOAnnotation::k3D | GOAnnotation::kCustom | GOAnnotation::kWidget;
  return GOVIsDrawnByViewers(annotation) ||
         ((annotation.GetKind() & kUsed) != 0 && (annotation.GetFlags() & GOAnnotation::kHidden) == 0);
}

// What a form holds is visited behind it and tells itself. Paper that a form blends with may change all the same.
bool LeavesPaperBlank(GOElement& element) {
  if (element.IsKind(GOObjectKind::kForm)) return !GOVBlendsWithBackground(element);
  return GOVIsWhiteBox(element) || GOVIsBlankText(element);
}

}  // namespace

GOVSelectEmptyPageObj::GOVSelectEmptyPageObj(bool ignoreObjectsOutsideBox, GOPage::PageBoxType box)
    : GOVClass({.id = 4201, .name = kName, .certify = GOVCertify::kDigitalSignatures, .barrier = GOVBarrier::kCloses}),
      ignoreOutside_(ignoreObjectsOutsideBox),
      box_(box) {
  Ready();
}

void GOVSelectEmptyPageObj::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).AddClone(*this).Add(GOVSelectObjIfPageSel()).Or();
}

bool GOVSelectEmptyPageObj::SelectBeginPage(GOPage& page) {
  *isEmpty_ = false;
  inBox_->reset();
  if (ignoreOutside_ && box_ >= GOPage::kMediaBox && box_ <= GOPage::kBleedBox) {
    const GRect box = GOVGetShownBox(page, box_, false, GOPage::kDisplaySpace);
    if (GOVBoxTests::HasArea(box)) inBox_->emplace(box, false, false, true);
  }
  *isEmpty_ = true;
  return false;
}

// What an annotation draws counts whatever its color, since it may hold a comment. Of a Type 3 font any glyph may be
// met, also one that no text shows, so the text itself decides; the same goes for patterns and masks.
bool GOVSelectEmptyPageObj::SelectElement(GOElement& element) {
  if (GOContextStack::GetSpecialContentDepth() > 0) return false;
  if (*isEmpty_ && !GOContextStack::GetCurrentAnnotation() && LeavesPaperBlank(element)) return false;
  if (std::exchange(*isEmpty_, false)) *isEmpty_ = *inBox_ && !(*inBox_)->SelectElement(element);
  return false;
}

bool GOVSelectEmptyPageObj::SelectAnnotation(GOAnnotation& annotation) {
  if (*isEmpty_ && IsSeenInViewers(annotation)) *isEmpty_ = *inBox_ && !(*inBox_)->SelectAnnotation(annotation);
  return false;
}

const GOVRegistration<GOVSelectEmptyPageObj> kRegisterSelectEmptyPageObj;
