/*
 * Reports each page that GOVSelectEmptyPageObj lets through; CheckBeginPage makes no test for
 * emptiness and only chooses the text. The selector is rebuilt from the two settings in
 * FieldsChanged.
 */
#include "PDFObjectActions/checks/pages/GOVCheckEmptyPages.h"

#include "PDFObjectActions/selectors/pages/GOVSelectEmptyPageObj.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVOldPagePlace.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckEmptyPages::GOVCheckEmptyPages(bool ignoreObjectsOutsideBox, GOPage::PageBoxType box)
    : GOVClass({.id = 1191,
                .name = kName,
                .certify = GOVCertify::kRenderingContent | GOVCertify::kPageBoxes | GOVCertify::kAnnotations,
                .kinds = kDefaultKinds | GOVKinds::kPage,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      ignoreOutside_(ignoreObjectsOutsideBox),
      box_(box) {
  Ready();
}

void GOVCheckEmptyPages::Fields(GOVFields& f) {
  // Settings from before version 2 count only if both fields are there. If one is missing, both
  // fall back to the whole page and the media box, so a stored value is not paired with a default.
  if (f.IsReading() && f.GetVersion() < 2 && !(f.Has(1) && f.Has(2))) {
    ignoreOutside_ = false;
    box_ = GOPage::kMediaBox;
    return;
  }
  f("IgnoreObjectsOutsidePageBox", 1, ignoreOutside_);
  f("PageBox", 2, box_);
}

void GOVCheckEmptyPages::FieldsChanged() { SetSelector(std::make_unique<GOVSelectEmptyPageObj>(ignoreOutside_, box_)); }

void GOVCheckEmptyPages::CheckBeginPage(GOPage& page) {
  // The box is named only if the option is on and the page has that box.
  Finding(ignoreOutside_ && page.HasBox(box_) ? kEmptyInBox : kEmpty).Value("PageBox", GOVBoxTexts::Word(box_));
}

bool GOVCheckEmptyPages::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldPageEntry(data, GetVisitorID(), [&](GOVOldEntry& entry, GODBKind kind) {
    const GODBPlace place = GOVGetOldPagePlace(entry, kOldPageTag, kOldRectTag);
    GODBInterpreter::Current()->PutObjectMessage(kind, kReadout.Format(place.page), 1, place, GODBCountMode::kAddCount);
  });
}

const GOVRegistration<GOVCheckEmptyPages> kRegisterCheckEmptyPages;
