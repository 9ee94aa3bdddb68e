/*
 * Reports annotations picked by a mask of kinds, each under the name of its kind, and builds the
 * matching text for old entries.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"

GOVCheckAnnotationType::GOVCheckAnnotationType(std::uint32_t kinds)
    : GOVClass({.id = 2022,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares,
                .version = 3}),
      kinds_(kinds) {
  Ready();
}

void GOVCheckAnnotationType::CheckAnnotation(GOAnnotation& annotation) {
  // Custom annotations share one general word, so their own subtype is not shown.
  if (annotation.GetKind() == GOAnnotation::kCustom) {
    Finding().Value("AnnotationName", kCustom);
  } else {
    Finding().Value("AnnotationName", GOAnnotation::GetKindDisplayName(annotation.GetSubtype()));
  }
}

// The old entry has the subtype as text. Its UTF-8 bytes are looked up for the display name, which
// then fills %1 of kReadout.
void GOVCheckAnnotationType::InterpretEntry(GOVOldEntry& entry) {
  const GBuffer subtype(entry.GetText(kOldSubtypeTag).ToUTF8());
  entry.PutAtObject(kReadout.Format(GOAnnotation::GetKindDisplayName(subtype)));
}

const GOVRegistration<GOVCheckAnnotationType> kRegisterCheckAnnotationType;
