/*
 * Drops the OPI dictionary of images and forms. It needs no state between objects: one without
 * such a dictionary, such as one already handled, fails the first test and stays unchanged.
 */
#include "PDFObjectActions/fixes/images/GOVChangeRemoveOPI.h"

#include "PDFObjectLayer/elements/GOXObject.h"

GOVChangeRemoveOPI::GOVChangeRemoveOPI()
    : GOVClass({.id = 2075,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kMetadata | GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}) {}

GOVEdit::Result GOVChangeRemoveOPI::ChangeXObject(GOXObject& object) {
  if (!object.GetOPI().Is(kGADict)) return kUnchanged;
  object.RemoveOPI();
  return Changed();
}

const GOVRegistration<GOVChangeRemoveOPI> kRegisterChangeRemoveOPI;
