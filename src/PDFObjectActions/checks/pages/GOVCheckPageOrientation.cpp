/*
 * Checks page orientation at two different moments. A demand for portrait or landscape is judged
 * page by page in CheckBeginPage, whereas a demand for one common orientation needs all pages and
 * is judged in EndVisitDocument. FieldsChanged asks for the document-end fact just in the second
 * case.
 */
#include "PDFObjectActions/checks/pages/GOVCheckPageOrientation.h"

#include "PDFObjectActions/selectors/pages/GOVSelectByPageOrientation.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

namespace {
namespace OrientationCheck {

const GText kName{405345, "Check page orientation"};
const GText kFinding{4308460, "Not all pages have %OrientationType%"};
using ByPurpose = GText[3];
// The order follows CheckAction, as in the readouts below, because Pick uses the distance from
// kAllPortrait as index.
const ByPurpose kWords = {
    {4309436, "portrait layout"}, {4309437, "landscape layout"}, {4309438, "the same orientation"}};
const ByPurpose kReadouts = {{308460, "Not all pages have portrait layout"},
                             {308461, "Not all pages have landscape layout"},
                             {308462, "Not all pages have the same orientation"}};
constexpr std::int32_t kOldPurposeTag = 17;

// The purpose may come from a field or an old entry, so it is checked before it indexes the array.
// For example, 970 - 969 = 1 picks the landscape text, while 0 yields an empty text.
GText Pick(const ByPurpose& texts, std::int32_t purpose) {
  const bool isKnown = purpose >= GOVCheckPageOrientation::kAllPortrait && purpose <= GOVCheckPageOrientation::kAllSame;
  return isKnown ? texts[purpose - GOVCheckPageOrientation::kAllPortrait] : GText();
}

}  // namespace OrientationCheck
}  // namespace

GOVCheckPageOrientation::GOVCheckPageOrientation(CheckAction purpose, GOPage::PageBoxType box)
    : GOVClass({.id = 3164,
                .name = OrientationCheck::kName,
                .finding = OrientationCheck::kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}),
      purpose_(purpose),
      box_(box) {
  Ready();
}

void GOVCheckPageOrientation::Fields(GOVFields& f) {
  f("Purpose", 1, purpose_);
  // Reading starts from the media box, although the constructor's default is the trim box. Data
  // that does not set the box therefore ends up with the media box.
  if (f.IsReading()) box_ = GOPage::kMediaBox;
  f("ReferenceBox", 2, box_, 2, GOPage::kMediaBox);
}

// Set on each change of fields, with 0 to drop the need again when the purpose is no longer
// kAllSame.
void GOVCheckPageOrientation::FieldsChanged() { SetNeededFacts(purpose_ == kAllSame ? GOVFacts::kDocumentEnd : 0); }

void GOVCheckPageOrientation::CreateMessages() {
  Constant("OrientationType", OrientationCheck::Pick(OrientationCheck::kWords, purpose_));
}

void GOVCheckPageOrientation::CheckBeginPage(GOPage& page) {
  if (purpose_ != kAllPortrait && purpose_ != kAllLandscape) return;
  // Compares with the opposite orientation instead of testing for inequality. A page for which
  // GetOrientation gives neither value is thus not reported.
  if (page.GetOrientation(GOVFindShownBox(page, box_)) ==
      (purpose_ == kAllPortrait ? GOPage::kLandscape : GOPage::kPortrait))
    Finding();
}

void GOVCheckPageOrientation::EndVisitDocument(GODocument& document) {
  // The purpose is tested first, so the pages are counted for kAllSame alone. A mixed document
  // gives one finding, not one for each page.
  if (purpose_ == kAllSame && GOVSelectByPageOrientation::CountPages(document, box_).IsMixed()) Finding();
}

void GOVCheckPageOrientation::InterpretEntry(GOVOldEntry& entry) {
  // The purpose stored in the entry picks the text, not purpose_, because the entry may stem from
  // a check with other settings.
  entry.Put(OrientationCheck::Pick(OrientationCheck::kReadouts, entry.GetInteger(OrientationCheck::kOldPurposeTag))
                .ToString());
}

const GOVRegistration<GOVCheckPageOrientation> kRegisterCheckPageOrientation;
