/*
 * Clips the four inner boxes of a page and stores the result where it differs. The media box is
 * the measure and is not touched, and the page counts as changed once one box was.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeNormalizeBox.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeNormalizeBox::GOVChangeNormalizeBox()
    : GOVClass({.id = 4518,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage}) {}

GOVEdit::Result GOVChangeNormalizeBox::ChangeBeginPage(GOPage& page) {
  Result result = kUnchanged;
  for (const auto type : {GOPage::kCropBox, GOPage::kTrimBox, GOPage::kBleedBox, GOPage::kArtBox}) {
    // A box the page does not name is left unnamed, since writing its fallback would add an entry.
    if (!page.HasBox(type)) continue;
    const GRect cut = page.GetBox(type, true);
    if (cut.GetWidth() == 0 || cut.GetHeight() == 0) {
      page.RemoveBox(type);
    } else if (!GRect::IsEqual(cut, page.GetBox(type))) {
      page.SetBox(type, cut, false);
    } else {
      continue;
    }
    result = Changed();
  }
  return result;
}

const GOVRegistration<GOVChangeNormalizeBox> kRegisterChangeNormalizeBox;
