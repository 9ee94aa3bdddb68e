#include "PDFObjectActions/checks/annotations/GOVCheckAppearances.h"

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckAppearances::GOVCheckAppearances(bool mustHaveOne)
    : GOVClass({.id = 4608,
                .name = kName,
                .certify = GOVCertify::kMetadata | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}),
      mustHaveOne_(mustHaveOne) {}

bool GOVCheckAppearances::MayHaveNone(const GOAnnotation& annotation) const {
  const GRect rect = annotation.GetRect();
  return !mustHaveOne_ || (annotation.GetKind() & (GOAnnotation::kLink | GOAnnotation::kPopup)) != 0 ||
         (rect.x0 == rect.x1 && rect.y0 == rect.y1);
}

void GOVCheckAppearances::CheckDocument(GODocument& document) {
  if (GOVWrittenField::AreDrawnByViewers(document.GetGADocRef())) Finding(kNeedAppearances);
}

void GOVCheckAppearances::CheckAnnotation(GOAnnotation& annotation) {
  const GAObject entry = annotation.GetDictionary().Get("AP"_name);
  if (!entry.Is(kGADict)) {
    if (!MayHaveNone(annotation)) Finding(kBadAppearance);
    return;
  }
  const GADict appearance = GADict::FromObject(entry);
  const bool isButton = annotation.GetKind() == GOAnnotation::kWidget && GOVIsButtonField(annotation.GetDictionary());
  const std::uint32_t wanted = isButton ? kGADict : kGAStream;  // it looks different in each of its states
  if (!appearance.Get("N"_name).Is(wanted) || appearance.GetCount() > 1) Finding(kBadAppearance);
}

const GOVRegistration<GOVCheckAppearances> kRegisterCheckAppearances;
