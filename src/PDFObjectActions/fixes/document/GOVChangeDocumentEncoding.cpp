/*
 * Applies or removes ASCII encoding at the end of the document's visit, and translates older
 * records of the same fix into text.
 */
#include "PDFObjectActions/fixes/document/GOVChangeDocumentEncoding.h"

#include "PDFObjectActions/fixes/document/GOVCompressStreams.h"
#include "PDFObjectActions/removals/document/GOVRemoveComprObjStreams.h"
#include "PDFObjectActions/support/GOVReplaceStreams.h"

GOVChangeDocumentEncoding::GOVChangeDocumentEncoding(Purpose purpose)
    : GOVClass({.id = 3137,
                .name = kName,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument,
                .changes = GOVFacts::kFilters}),
      purpose_(purpose) {
  Ready();
}

GOVChange::Result GOVChangeDocumentEncoding::ChangeEndVisitDocument(GODocument& document) {
  const bool apply = purpose_ == kApplyASCII;
  // Kept apart from the expression below, where || would skip it once a stream had been changed.
  // It also runs before the compression, so that objects are out of their streams by then. When
  // ASCII is removed, object streams are left alone.
  const bool hadObjectStreams = apply && GOVRemoveComprObjStreams::TakeAllOut(document);
  return Changed(GOVCompressStreams(apply, apply).CompressAll(document, GetExceptionHandler(), !apply) > 0 ||
                 hadObjectStreams);
}

bool GOVChangeDocumentEncoding::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  entry.AsFixed().Put((entry.GetInteger(kOldPurposeTag) == kApplyASCII ? kOldApplied : kOldRemoved).ToString());
  return true;
}

const GOVRegistration<GOVChangeDocumentEncoding> kRegisterChangeDocumentEncoding;
