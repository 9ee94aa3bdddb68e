/*
 * Compares the fill and stroke overprint of painted elements with the state to be reported, which
 * the mode sets at construction. The mode is also the visitor ID, and through it selects the name,
 * finding and readout. An element passes the object filter first, then only the sides that it
 * paints and that the settings select are compared. Old entries get their readout from the same
 * table of texts.
 */
#include "PDFObjectActions/checks/overprint/GOVCheckOverprint.h"

#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

struct OverprintTexts {
  GText name, finding, readout;
};

const OverprintTexts kMustOverprintTexts{{405190, "Check if object is set to overprint"},
                                         {4308430, "%ObjectType% does not overprint"},
                                         {308430, "%1 does not overprint"}};
const OverprintTexts kMustKnockOutTexts{{405191, "Check if object is set to knockout"},
                                        {4308429, "%ObjectType% does not knock out"},
                                        {308429, "%1 does not knock out"}};
const GText kOverprintOfNoSide{405198, "Line %1: no fill or stroke selected"};
const GText kOverprintOfText{4309507, "Text"}, kOverprintOfObject{4309506, "Object"};
const GText kOldOverprintOfText{405193, "Text"}, kOldOverprintOfObject{405192, "Object"};

// Every ID other than kMustKnockOut gets the overprint texts.
const OverprintTexts& OverprintTextsOf(std::int32_t id) {
  return id == GOVCheckOverprint::kMustKnockOut ? kMustKnockOutTexts : kMustOverprintTexts;
}

}  // namespace

// The states hold what is wrong, not what is wanted: kMustKnockOut sets both to true, so that an
// element that overprints is reported.
GOVCheckOverprint::GOVCheckOverprint(Mode mode, GOVSide sides, std::int32_t objects)
    : GOVClass({.id = mode,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}),
      fillCheck_(sides & kGOVFill),
      strokeCheck_(sides & kGOVStroke),
      fillState_(mode == kMustKnockOut),
      strokeState_(mode == kMustKnockOut),
      objects_(objects) {
  Ready();
}

void GOVCheckOverprint::Fields(GOVFields& f) {
  f("FillCheck", 1, fillCheck_);
  f("FillState", 2, fillState_);
  f("StrokeCheck", 3, strokeCheck_);
  f("StrokeState", 4, strokeState_);
  f("ObjectType", 5, objects_);
}

void GOVCheckOverprint::FieldsChanged() {
  SetName(OverprintTextsOf(GetVisitorID()).name);
  SetFinding(OverprintTextsOf(GetVisitorID()).finding);
}

bool GOVCheckOverprint::CheckSettings(GString& message) const {
  // With neither side selected CheckElement() could never report anything, so such settings are
  // refused with a message.
  if (!fillCheck_ && !strokeCheck_) message = kOverprintOfNoSide.ToString();
  return fillCheck_ || strokeCheck_;
}

void GOVCheckOverprint::CreateMessages() {
  // Only a filter of texts alone is called "Text"; texts together with paths become "Object".
  Constant("ObjectType", objects_ == GOVElementBits::kTexts ? kOverprintOfText : kOverprintOfObject);
}

void GOVCheckOverprint::CheckElement(GOElement& element) {
  if (!(objects_ & GOVElementBits::Of(element))) return;
  // Elements that aren't text or line art count as filled only, so a check of strokes alone never
  // reports them.
  const GOVSide painted = GOVServesPurpose(element, kGOVForTextOrLineArt) ? GOVPaints(element).GetSides() : kGOVFill;
  // One matching side is enough, and two still give one finding. With kMustOverprint both states
  // are false: a text whose fill overprints but whose painted stroke doesn't is reported for the
  // stroke.
  if ((fillCheck_ && (painted & kGOVFill) && element.GetFillOverprint() == fillState_) ||
      (strokeCheck_ && (painted & kGOVStroke) && element.GetStrokeOverprint() == strokeState_))
    Finding();
}

void GOVCheckOverprint::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kObjectsTag = 17;
  const bool isText = entry.GetInteger(kObjectsTag) == GOVElementBits::kTexts;
  entry.PutAtObject(
      OverprintTextsOf(GetVisitorID()).readout.Format(isText ? kOldOverprintOfText : kOldOverprintOfObject));
}

const GOVRegistration<GOVCheckOverprint> kRegisterCheckOverprint([](auto add) {
  add(GOVCheckOverprint::kMustOverprint);
  add(GOVCheckOverprint::kMustKnockOut);
});
