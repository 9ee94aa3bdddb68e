/*
 * Tests the boxes of a page against the rules held in a GOVPageBoxLayout and reports all broken
 * ones in a single finding. The layout object owns the settings, their stored form and the test
 * itself; the code here turns its problem codes into texts. The words for the purpose are set once
 * in CreateMessages, the list of problems page by page in CheckBeginPage. Old reports kept a
 * purpose, from which InterpretEntry chooses a general sentence.
 */
#include "PDFObjectActions/checks/pages/GOVCheckPageBoxLayout.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace LayoutCheck {

const GText kName{405400, "Check page box layout"};
// The first placeholder is a constant of the settings, the second takes the texts of the problems
// found on the page.
const GText kFinding{4310505,
                     "Page box layout does not conform with %BoxLayoutType% specifications (%PageBoxLayoutError%)"};
// In the order of GOVPageBoxLayout::Problem.
const GText kProblems[] = {{4310506, "Distance between media box and bleed box is too small"},
                           {4310507, "Distance between bleed box and trim box is too small"},
                           {4310508, "Crop box is not equal to trim box"},
                           {4310509, "Crop box is not equal to media box"},
                           {4310510, "Trim box is not present"},
                           {4310511, "Crop box is not present"},
                           {4310512, "Trim box is present"},
                           {4310513, "Art box is present"},
                           {4310514, "Bleed box is present"},
                           {4310515, "Trim box extends beyond bleed box boundaries"},
                           {4310516, "Trim box extends beyond crop box boundaries"},
                           {4310517, "Trim box extends beyond media box boundaries"},
                           {4310518, "Art box extends beyond bleed box boundaries"},
                           {4310519, "Art box extends beyond crop box boundaries"},
                           {4310520, "Art box extends beyond media box boundaries"},
                           {4310521, "Bleed box extends beyond crop box boundaries"},
                           {4310522, "Bleed box extends beyond media box boundaries"},
                           {4310523, "Crop box extends beyond media box boundaries"},
                           {4310524, "Trim box and art box are both present"},
                           {4310525, "Trim box and art box are both not present"}};
// These three tell only which purpose was not met, without the single problems.
const GText kScreenReadout{308479, "Page box layout does not conform with screen viewing specifications"};
const GText kPressReadout{308480, "Page box layout does not conform with press layout specifications"};
const GText kPDFXReadout{309315, "Page box layout does not conform with PDF/X specifications"};
constexpr std::int32_t kOldPurposeTag = 17;

}  // namespace LayoutCheck
}  // namespace

GOVCheckPageBoxLayout::GOVCheckPageBoxLayout(const GOVPageBoxLayout& layout)
    : GOVClass({.id = 3172,
                .name = LayoutCheck::kName,
                .finding = LayoutCheck::kFinding,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares,
                .version = 3}),
      layout_(layout) {
  // Comes last, when layout_ has been copied, because the messages take their words from it.
  Ready();
}

void GOVCheckPageBoxLayout::CreateMessages() { Constant("BoxLayoutType", layout_.GetWords()); }

void GOVCheckPageBoxLayout::CheckBeginPage(GOPage& page) {
  GTable<GOVPageBoxLayout::Problem> problems;
  // The result only tells whether there is any problem; the complete list is in the table, which
  // the call fills.
  if (layout_.FindLayoutProblems(page, problems) == GOVPageBoxLayout::kNoProblem) return;
  std::vector<GText> texts;
  // kBleedNearMedia is the first problem, so subtracting it gives index 0 for the text on media
  // box and bleed box, and the problem after it gets index 1. A problem added to the enum needs
  // its text at the same place in kProblems, or the index hits a wrong text or runs past the end.
  for (const auto problem : problems)
    texts.push_back(LayoutCheck::kProblems[problem - GOVPageBoxLayout::kBleedNearMedia]);
  // All texts go into one value, so a page with three problems still counts as one finding.
  Finding().Value("PageBoxLayoutError", texts);
}

void GOVCheckPageBoxLayout::InterpretEntry(GOVOldEntry& entry) {
  // The purpose is that of the entry, not of layout_, which may be set otherwise by now. An entry
  // without the tag is taken as kScreen.
  const std::int32_t purpose = entry.GetInteger(LayoutCheck::kOldPurposeTag, GOVPageBoxLayout::kScreen);
  // A purpose other than these three ends at a default GText, so none of the sentences is claimed
  // for it.
  const GText text = purpose == GOVPageBoxLayout::kScreen  ? LayoutCheck::kScreenReadout
                     : purpose == GOVPageBoxLayout::kPress ? LayoutCheck::kPressReadout
                     : purpose == GOVPageBoxLayout::kPDFX  ? LayoutCheck::kPDFXReadout
                                                           : GText();
  entry.Put(text.ToString());
}

// Registers the check with the default layout; as the ID is fixed, one instance serves every
// purpose.
const GOVRegistration<GOVCheckPageBoxLayout> kRegisterCheckPageBoxLayout;
