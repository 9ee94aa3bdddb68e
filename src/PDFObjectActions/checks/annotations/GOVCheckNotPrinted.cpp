/*
 * Reports annotations that have the print flag but leave their drawing to the viewer, each with
 * its type. It is set up without an id, and nothing here registers it.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckNotPrinted.h"

#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"

GOVCheckNotPrinted::GOVCheckNotPrinted()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckNotPrinted::CheckAnnotation(GOAnnotation& annotation) {
  // The flag is tested first and the appearance last, so GOVIsDrawnByViewers is asked only about
  // printed annotations that are no widgets.
  const bool isPrinted = (annotation.GetFlags() & GOAnnotation::kPrint) != 0;
  // The fixes draw fields by their values.
  if (!isPrinted || annotation.GetKind() == GOAnnotation::kWidget || !GOVIsDrawnByViewers(annotation)) return;
  Finding().Value("AnnotationType",
                  std::make_unique<GrValueStringID>(GOGetAnnotationKindMessage(annotation.GetSubtype())));
}
