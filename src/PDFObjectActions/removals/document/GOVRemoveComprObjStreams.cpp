/*
 * Unpacks the object streams of a whole document by sending a core visitor through its objects,
 * then sets a flag for the save. VisitDocument leaves the work to the static TakeAllOut and
 * reports only when that found something to change.
 */
#include "PDFObjectActions/removals/document/GOVRemoveComprObjStreams.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "pdf-core/visitors/GACompressionVisitors.h"

GOVRemoveComprObjStreams::GOVRemoveComprObjStreams()
    : GOVClass({.id = 3243,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument}) {}

bool GOVRemoveComprObjStreams::TakeAllOut(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  GAVRemObjComp remover;
  {
    const GProgressScope progress(0);
    GAVTraverseDeep(remover, doc);
  }
  // The save of a certified document asks for it.
  doc.SetIntSetting(doc.GetIntSetting() | kGAWithoutObjectStreams);
  // The flag above is set even when this is false, and the OR keeps the other settings.
  return remover.HasChanged();
}

void GOVRemoveComprObjStreams::VisitDocument(GODocument& document) {
  // A document without compressed objects gets neither a finding nor a change entry.
  if (!TakeAllOut(document)) return;
  LogInstance();
  GOVChangeLogger::GetCurrent().LogChange(*this);
}

const GOVRegistration<GOVRemoveComprObjStreams> kRegisterRemoveComprObjStreams;
