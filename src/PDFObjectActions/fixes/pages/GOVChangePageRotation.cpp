#include "PDFObjectActions/fixes/pages/GOVChangePageRotation.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangePageRotation::GOVChangePageRotation(std::int32_t degrees)
    : GOVClass({.id = 4340,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kPage,
                .permissions = kGOMayAssemble}),
      degrees_(degrees) {
  Ready();
}

GOVEdit::Result GOVChangePageRotation::ChangeBeginPage(GOPage& page) {
  if ((std::int64_t{page.GetRotation()} - degrees_) % 360 == 0) return kUnchanged;
  page.SetRotation(degrees_);
  Finding().Value("Angle", degrees_);
  return kChanged;
}

const GOVRegistration<GOVChangePageRotation> kRegisterChangePageRotation;
