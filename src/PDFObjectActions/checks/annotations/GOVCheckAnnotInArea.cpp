/*
 * Reports annotations that fall in a box of the current page. One class serves as two checks, told
 * apart by the area given to the constructor, which also decides on the id, the name and the
 * finding. GetBox chooses the box, IsInArea hands it to the hit selector, and CheckAnnotation
 * words the result. The page comes from GOContextStack, so one must be current.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotInArea.h"

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVCheckAnnotInArea::GOVCheckAnnotInArea(Area area)
    : GOVClass({.id = area == kPrintable ? 3210 : 4322,
                .name = area == kPrintable ? kPrintableName : kBoxName,
                .finding = area == kPrintable ? kInPrintable : kInBox,
                .certify = GOVCertify::kPageBoxes | GOVCertify::kAnnotationBoxes,
                .kinds = GOVKinds::kPage | GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}),
      area_(area) {}

// The art box is the last resort and is returned without a test. On a page that shows only a bleed
// box, kPrintable gives that box, but kTrimOrArtBox gives the art box.
GOPage::PageBoxType GOVCheckAnnotInArea::GetBox() const {
  const GOPage& page = *GOContextStack::GetCurrentPage();
  if (area_ == kPrintable && GOVHasShownBox(page, GOPage::kBleedBox)) return GOPage::kBleedBox;
  return GOVHasShownBox(page, GOPage::kTrimBox) ? GOPage::kTrimBox : GOPage::kArtBox;
}

bool GOVCheckAnnotInArea::IsInArea(GOAnnotation& annotation) {
  // The region is set for each annotation, since the current page may have changed since the last
  // call.
  hit_.SetRegion(GOVGetShownBox(*GOContextStack::GetCurrentPage(), GetBox(), false, GOPage::kDisplaySpace));
  return hit_.SelectAnnotation(annotation);
}

void GOVCheckAnnotInArea::CheckAnnotation(GOAnnotation& annotation) {
  if (!IsInArea(annotation)) return;
  // Each of the two findings has a single placeholder, so each path fills just its own.
  if (area_ != kPrintable) {
    Finding().Value("PageBox", GOVBoxTexts::Word(GetBox()));
    return;
  }
  const bool isWidget = annotation.GetKind() == GOAnnotation::kWidget;
  // A widget without a name as its field type is reported by its subtype, like annotations of
  // other kinds.
  const GAObject fieldType = isWidget ? GOVFindFieldEntry(annotation.GetDictionary(), "FT"_name) : GAObject();
  if (fieldType.Is(kGAName)) {
    Finding().Value("AnnotationType", GAIsName(fieldType, "Sig"_name) ? kSignature : kFormField);
  } else {
    Finding().Value("AnnotationType",
                    std::make_unique<GrValueStringID>(GOGetAnnotationKindMessage(annotation.GetSubtype())));
  }
}

// One registration for each area, as the two go by different ids.
const GOVRegistration<GOVCheckAnnotInArea> kRegisterCheckAnnotInArea([](auto add) {
  add(GOVCheckAnnotInArea::kPrintable);
  add(GOVCheckAnnotInArea::kTrimOrArtBox);
});
