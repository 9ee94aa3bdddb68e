/*
 * Looks for crop marks on a page as it begins and compares the frames they form with the trim and
 * bleed boxes. The finder supplies the frames, and the two flags decide which comparisons can lead
 * to a finding. CheckSettings tells beforehand whether the settings leave anything to compare.
 */
#include "PDFObjectActions/checks/marks/GOVCheckCropMarks.h"

#include "PDFObjectLayer/page/GOPage.h"

namespace {

const GText kCheckMarksName{494560, "Check if trim marks match page box"};
const GText kCheckTrimMarks{494561, "Check if trim marks match page box"};
const GText kCheckBothMarks{494564, "Check if trim and bleed marks match page boxes"};
const GText kCheckBleedMarks{494565, "Check if bleed marks match page box"};
const GText kNothingToCheck{494562, "Line %1: Select at least one Mark type to check and at least one color."};
const GText kTrimBoxIsOff{4310293, "The trim box does not correspond with the detected marks"};
const GText kBleedBoxIsOff{4310294, "The bleed box does not correspond with the detected marks"};
const GText kBothBoxesAreOff{4310295, "The trim and bleed boxes do not correspond with the detected marks"};

}  // namespace

GOVCheckCropMarks::GOVCheckCropMarks(const GOCropMarksSupport& finder, bool trimMarks, bool bleedMarks)
    : GOVClass({.id = 4512, .name = kCheckMarksName, .certify = GOVCertify::kRenderingContent}),
      finder_(finder),
      trimMarks_(trimMarks),
      bleedMarks_(bleedMarks) {
  Ready();
}

GString GOVCheckCropMarks::GetDescription() const {
  // The trim text also serves when both flags are off, a state that CheckSettings rejects.
  return (trimMarks_ && bleedMarks_ ? kCheckBothMarks : bleedMarks_ ? kCheckBleedMarks : kCheckTrimMarks).ToString();
}

bool GOVCheckCropMarks::CheckSettings(GString& message) const {
  const bool works = finder_.colors.HasAny() && (trimMarks_ || bleedMarks_);
  // The message is written only on failure and is otherwise left as the caller passed it.
  if (!works) message = kNothingToCheck.ToString();
  return works;
}

void GOVCheckCropMarks::CheckBeginPage(GOPage& page) {
  const GOCropMarksSupport::Result marks = finder_.Find(page);
  const auto isOff = [&](const GOCropMarksSupport::Frame& frame, GOPage::PageBoxType box) {
    return !GOCropMarksSupport::IsSameBox(frame.rect, page.GetBox(box));
  };
  // Without a first frame there is nothing to compare, for either box.
  if (!marks.GetTrim()) return;
  // If there is no bleed frame, the marks found may belong to either box and must differ from both
  // to count. Marks lying on the bleed box alone are therefore accepted, but with a bleed frame
  // present the first frame has to match the trim box.
  const bool trimIsOff = trimMarks_ && isOff(*marks.GetTrim(), GOPage::kTrimBox) &&
                         (marks.GetBleed() || isOff(*marks.GetTrim(), GOPage::kBleedBox));
  // Marks that stand alone never lead to a bleed finding, since this needs a second frame.
  const bool bleedIsOff = bleedMarks_ && marks.GetBleed() && isOff(*marks.GetBleed(), GOPage::kBleedBox);
  if (trimIsOff || bleedIsOff)
    Finding(trimIsOff && bleedIsOff ? kBothBoxesAreOff : trimIsOff ? kTrimBoxIsOff : kBleedBoxIsOff);
}

const GOVRegistration<GOVCheckCropMarks> kRegisterCheckCropMarks;
