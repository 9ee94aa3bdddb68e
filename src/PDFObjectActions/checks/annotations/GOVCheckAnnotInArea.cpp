#include "PDFObjectActions/checks/annotations/GOVCheckAnnotInArea.h"

#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectLayer/annotations/GOAnnotWidget.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"

GOVCheckAnnotInArea::GOVCheckAnnotInArea(Area area)
    : GOVClass({.id = area == kPrintable ? 3210 : 4322,
                .name = area == kPrintable ? kPrintableName : kBoxName,
                .finding = area == kPrintable ? kInPrintable : kInBox,
                .certify = GOVCertify::kPageBoxes | GOVCertify::kAnnotationBoxes,
                .kinds = GOVKinds::kPage | GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}),
      area_(area) {}

void GOVCheckAnnotInArea::CheckAnnotation(GOAnnotation& annotation) {
  const GOPage& page = *GOContextStack::GetCurrentPage();
  const GOPage::PageBoxType box = area_ == kPrintable && page.HasBox(GOPage::kBleedBox) ? GOPage::kBleedBox
                                  : page.HasBox(GOPage::kTrimBox)                       ? GOPage::kTrimBox
                                                                                        : GOPage::kArtBox;
  hit_.SetRegion(page.GetBox(box, false, GOPage::kDisplaySpace));
  if (!hit_.SelectAnnotation(annotation)) return;
  if (area_ != kPrintable) {
    Finding().Value("PageBox", GOVBoxTexts::Word(box));
    return;
  }
  auto* widget = dynamic_cast<GOAnnotWidget*>(&annotation);
  const GSharedObject<GOInteractiveFormField> field = widget ? widget->GetField() : nullptr;
  if (field) {
    const bool isSignature = field->GetFieldType() == GOSignatureField::GetFieldTypeName();
    Finding().Value("AnnotationType", isSignature ? kSignature : kFormField);
  } else {
    Finding().Value("AnnotationType",
                    std::make_unique<GrValueStringID>(GOGetAnnotationKindMessage(annotation.GetSubtype())));
  }
}

const GOVRegistration<GOVCheckAnnotInArea> kRegisterCheckAnnotInArea([](auto add) {
  add(GOVCheckAnnotInArea::kPrintable);
  add(GOVCheckAnnotInArea::kTrimOrArtBox);
});
