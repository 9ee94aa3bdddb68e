/*
 * Sets pages to one fixed rotation, skips those already displayed at that angle, and reports the
 * angle.
 */
#include "PDFObjectActions/fixes/pages/GOVChangePageRotation.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangePageRotation::GOVChangePageRotation(std::int32_t degrees, bool onlyWholePages)
    : GOVClass({.id = 4340,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kPage,
                .permissions = kGOMayAssemble}),
      degrees_(degrees),
      onlyWholePages_(onlyWholePages) {
  Ready();
}

GOVEdit::Result GOVChangePageRotation::ChangeBeginPage(GOPage& page) {
  // Whole turns don't count, so -270 equals 90. The 64 bits keep the difference from overflowing.
  if ((std::int64_t{page.GetRotation()} - degrees_) % 360 == 0) return kUnchanged;
  // Comes before the rotation is set, so that a page refused here isn't left turned.
  if (onlyWholePages_) page.RequireWholeContent();
  page.SetRotation(degrees_);
  Finding().Value("Angle", degrees_);
  return kChanged;
}

const GOVRegistration<GOVChangePageRotation> kRegisterChangePageRotation;
