#include "PDFObjectActions/checks/annotations/GOVCheckAppearances.h"

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckAppearances::GOVCheckAppearances()
    : GOVClass({.id = 4608,
                .name = kName,
                .certify = GOVCertify::kMetadata | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckAppearances::CheckDocument(GODocument& document) {
  if (GOVWrittenField::AreDrawnByViewers(document.GetGADocRef())) Finding(kNeedAppearances);
}

void GOVCheckAppearances::CheckAnnotation(GOAnnotation& annotation) {
  const GAObject entry = annotation.GetDictionary().Get("AP"_name);
  if (!entry.Is(kGADict)) return;
  const GADict appearance = GADict::FromObject(entry);
  const bool isButton = annotation.GetKind() == GOAnnotation::kWidget && GOVIsButtonField(annotation.GetDictionary());
  const std::uint32_t wanted = isButton ? kGADict : kGAStream;  // it looks different in each of its states
  if (!appearance.Get("N"_name).Is(wanted) || appearance.GetCount() > 1) Finding(kBadAppearance);
}

const GOVRegistration<GOVCheckAppearances> kRegisterCheckAppearances;
