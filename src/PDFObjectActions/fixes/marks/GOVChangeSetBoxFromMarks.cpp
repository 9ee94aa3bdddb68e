/*
 * Compares the trim and bleed marks found on a page with its boxes and sets those that differ. The
 * search itself is left to finder_, which also holds the colors that CheckSettings asks for. Each
 * page is handled on its own in ChangeBeginPage.
 */
#include "PDFObjectActions/fixes/marks/GOVChangeSetBoxFromMarks.h"

#include "PDFObjectLayer/page/GOPage.h"

namespace {

const GText kSetBoxName{494550, "Use trim marks to set page box"};
const GText kSetBothBoxes{494555, "Use trim and bleed marks to set page boxes"};
const GText kSetBleedBox{494556, "Use bleed marks to set page box"};
const GText kNoBoxToSet{494551, "Line %1: Select at least one box to set and at least one color."};
const GText kTrimBoxSet{4310290, "Trim box set to trim marks"};
const GText kBleedBoxSet{4310291, "Bleed box set to bleed marks"};
const GText kBothBoxesSet{4310292, "Trim box set to trim marks and bleed box set to bleed marks"};

}  // namespace

GOVChangeSetBoxFromMarks::GOVChangeSetBoxFromMarks(const GOCropMarksSupport& finder, bool setTrimBox, bool setBleedBox)
    : GOVClass({.id = 4511, .name = kSetBoxName, .certify = GOVCertify::kPageBoxes, .kinds = GOVKinds::kNone}),
      finder_(finder),
      setTrimBox_(setTrimBox),
      setBleedBox_(setBleedBox) {
  Ready();
}

GString GOVChangeSetBoxFromMarks::GetDescription() const {
  // With neither box chosen the trim text is used, though CheckSettings turns such settings down.
  return (setTrimBox_ && setBleedBox_ ? kSetBothBoxes : setBleedBox_ ? kSetBleedBox : kSetBoxName).ToString();
}

bool GOVChangeSetBoxFromMarks::CheckSettings(GString& message) const {
  const bool works = finder_.colors.HasAny() && (setTrimBox_ || setBleedBox_);
  if (!works) message = kNoBoxToSet.ToString();
  return works;
}

GOVEdit::Result GOVChangeSetBoxFromMarks::ChangeBeginPage(GOPage& page) {
  const GOCropMarksSupport::Result marks = finder_.Find(page);
  const auto differs = [&](const GRect& rect, GOPage::PageBoxType box) {
    return !GOCropMarksSupport::IsSameBox(rect, page.GetBox(box));
  };
  // Trim marks are required, even if just the bleed box is to be set.
  if (!marks.GetTrim()) return kUnchanged;
  // Marks that stand alone may be those of the bleed box.
  const bool setTrim = setTrimBox_ && differs(marks.GetTrim()->rect, GOPage::kTrimBox) &&
                       (marks.GetBleed() || differs(marks.GetTrim()->rect, GOPage::kBleedBox));
  // Both decisions are made before a box is written, so setting the trim box can't influence the
  // comparison for the bleed box. A lone set of marks that equals the present bleed box leaves
  // both boxes as they are.
  const bool setBleed = setBleedBox_ && marks.GetBleed() && differs(marks.GetBleed()->rect, GOPage::kBleedBox);
  if (setTrim) page.SetBox(GOPage::kTrimBox, marks.GetTrim()->rect, false);
  if (setBleed) page.SetBox(GOPage::kBleedBox, marks.GetBleed()->rect, false);
  if (!setTrim && !setBleed) return kUnchanged;
  // Names what was changed, not what was asked for: if the trim box was right already, only the
  // bleed box is mentioned.
  Finding(setTrim && setBleed ? kBothBoxesSet : setTrim ? kTrimBoxSet : kBleedBoxSet);
  return kChanged;
}

const GOVRegistration<GOVChangeSetBoxFromMarks> kRegisterChangeSetBoxFromMarks;
