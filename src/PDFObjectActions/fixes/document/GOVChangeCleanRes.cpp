/*
 * Marks each content as modified when its visit begins, so that it is written again, and returns
 * kUnchanged so that the mark itself does not count as a fix.
 */
#include "PDFObjectActions/fixes/document/GOVChangeCleanRes.h"

#include "PDFObjectLayer/content/GOContent.h"

namespace {

const GText kCleanResName{494025, "Clean up unused resources"};
const GOVRegistration<GOVChangeCleanRes> kRegisterChangeCleanRes;

}  // namespace

GOVChangeCleanRes::GOVChangeCleanRes()
    : GOVClass({.id = 4336, .name = kCleanResName, .certify = GOVCertify::kNothing, .kinds = GOVKinds::kAllContents}) {}

GOVChange::Result GOVChangeCleanRes::ChangeBeginContent(GOContent& content) {
  content.SetModified();
  return kUnchanged;
}
