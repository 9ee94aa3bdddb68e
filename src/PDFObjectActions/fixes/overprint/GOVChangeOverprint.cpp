#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

using OverprintRequest = GOVChangeOverprint::Request;

// The ways to tell of two requests.
struct OverprintWording {
  GText one, equal, different;
  GText fill, stroke, overprint, knockout;

  const GText& WordFor(OverprintRequest request) const {
    return request == GOVChangeOverprint::kKnockout ? knockout : overprint;
  }
  const GText& SentenceFor(OverprintRequest ofFill, OverprintRequest ofStroke) const {
    if ((ofFill == GOVChangeOverprint::kLeave) != (ofStroke == GOVChangeOverprint::kLeave)) return one;
    return ofFill == ofStroke && ofFill != GOVChangeOverprint::kLeave ? equal : different;
  }
  GString Format(OverprintRequest ofFill, OverprintRequest ofStroke) const {
    const GText& sentence = SentenceFor(ofFill, ofStroke);
    if (sentence != one) return sentence.Format(WordFor(ofFill), WordFor(ofStroke));
    return ofFill == GOVChangeOverprint::kLeave ? one.Format(stroke, WordFor(ofStroke))
                                                : one.Format(fill, WordFor(ofFill));
  }
};

const OverprintWording kOverprintDescriptions{{410256, "Set %1 overprint to %2"},
                                              {410257, "Set fill and stroke overprint to %1"},
                                              {410258, "Set fill overprint to %1, stroke overprint to %2"},
                                              {440960, "Fill"},
                                              {440961, "Stroke"},
                                              GOVStateText::kOn,
                                              GOVStateText::kOff};
const OverprintWording kOverprintFindings{
    {4309115, "Changed %FillStroke% to %RequiredOverprintKnockout%"},
    {4309116, "Changed fill and stroke to %RequiredOverprintKnockout%"},
    {4309117, "Changed fill to %RequiredOverprintKnockoutForFill%, stroke to %RequiredOverprintKnockoutForStroke%"},
    {4301142, "fill"},
    {4301143, "stroke"},
    {4309118, "overprint"},
    {4309119, "knockout"}};
const OverprintWording kOverprintReadouts{{309115, "Changed %1 to %2"},
                                          {309116, "Changed fill and stroke to %1"},
                                          {309117, "Changed fill to %1, stroke to %2"},
                                          {301142, "Fill"},
                                          {301143, "Stroke"},
                                          {309118, "overprint"},
                                          {309119, "knockout"}};
const GText kChangeOverprintName{410255, "Change overprint"};
const GText kLeaveOverprint{410259, "Do not change overprint"};
const GText kBlackTextOverprints{4301077, "Changed black text to overprint"};
const GText kWhiteTextKnocksOut{4301078, "Changed white text to knockout"};
const GText kWouldDarken{
    4311447, "A spot color that blends was not set to overprint, which would darken the colors beneath it once more"};
const GText kOldBlackTextOverprints{301077, "Changed black text to overprint"};
const GText kOldWhiteTextKnocksOut{301078, "Changed white text to knockout"};
const GText kOldChangedOverprint{301079, "Changed overprint"};

// In the short form of a request.
constexpr std::int32_t kShortLeave = 1;

OverprintRequest RequestOfStored(std::int32_t code) {
  return code == kShortLeave ? GOVChangeOverprint::kLeave : static_cast<OverprintRequest>(code);
}

void OverprintRequestField(GOVFields& f, const char* key, std::int32_t tag, OverprintRequest& request) {
  f(key, tag, request);
  if (f.IsReading()) request = RequestOfStored(request);
  if (request != GOVChangeOverprint::kKnockout && request != GOVChangeOverprint::kLeave)
    request = GOVChangeOverprint::kOverprint;
  std::int32_t shortForm = request == GOVChangeOverprint::kLeave ? kShortLeave : request;
  if (f.IsWriting()) f(tag + 1, shortForm);
}

// Whether anything in a group looks as it does by what lies beneath the group.
class FindBlending final : public GOVCollector {
 public:
  explicit FindBlending(GOForm& group) : GOVCollector(GOVKinds::kFormContent), group_(group) { group.Accept(*this); }
  bool HasFound() const { return hasFound_; }
  void VisitElement(GOElement& element) override {
    hasFound_ = hasFound_ || (&element != &group_ && GOVBlendsWithBackground(element));
  }

 private:
  const GOForm& group_;
  bool hasFound_ = false;
};

// The innermost group around whose colors meet those beneath it otherwise than by covering them, or null. The elements
// of plain forms have the blend mode of the form themselves.
GOForm* FindBlendingGroup() {
  const std::span<GOForm* const> forms = GOContextStack::GetForms();
  for (auto form = forms.rbegin(); form != forms.rend(); ++form) {
    if (!(*form)->HasTransparencyGroup()) continue;
    if ((*form)->IsIsolated()) return nullptr;  // in it nothing meets what lies beneath
    if (GOVBlendsWithBackground(**form)) return *form;
  }
  return nullptr;
}

// By itself or with a group around.
bool IsBlended(const GOElement& element) { return GOVBlendsWithBackground(element) || FindBlendingGroup(); }

bool HasSpotInk(const GOVPaints& paints, GOVSide side) {
  const GOColorSpaceRef space = paints.GetSpace(side), base = space ? space->GetUltimateBaseSpace() : nullptr;
  return base && GOColorantNames::HasSpot(*base);
}

// Black text goes to the black plate alone when it is set to overprint.
bool IsBlackOfText(const GOColor& color) {
  constexpr double kNearlyBlack = 0.03;
  return GOVIsSolidBlack(color) || (std::ssize(color.View()) < GOCMYKValue::kCount &&
                                    std::ranges::all_of(color.View(), [](double v) { return v <= kNearlyBlack; }));
}

// Not in an annotation, pattern or glyph, nor in a knockout group, whose objects don't print on each other.
bool IsOnPageItself() {
  return !GOContextStack::GetCurrentAnnotation() && GOContextStack::GetSpecialContentDepth() == 0 &&
         std::ranges::none_of(GOContextStack::GetForms(), [](GOForm* form) { return form->IsKnockout(); });
}

// Then an ink that a group inside lets through could darken what is beneath. One that stays isolated hides that anyway,
// and what it holds itself should print.
bool IsInBlendingGroup() {
  return std::ranges::any_of(GOContextStack::GetForms(),
                             [](GOForm* form) { return !form->IsIsolated() && GOVBlendsWithBackground(*form); });
}

// Full inks that multiply or darken look the same in normal blending.
bool MayBlendNormally(const GOVPaints& paints, bool isBlackText) {
  return GOVLetsBeneathPrint(paints.GetElement()) && paints.GetSides() != kGOVNoSide &&
         !paints.AnyColor([&](const GOColor& color, GOVSide) {
           if (!color.GetValue()) return true;
           if (!color.GetColorSpace()->As<GOSpecialColorSpace>()) return !isBlackText || !IsBlackOfText(color);
           return std::ranges::any_of(color.View(), [](double tint) { return tint < 1; });
         });
}

}  // namespace

GOVChangeOverprint::GOVChangeOverprint(Request fill, Request stroke, Mode mode)
    : GOVClass({.id = mode,
                .name = kChangeOverprintName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      fill_(fill),
      stroke_(stroke) {
  Ready();
}

void GOVChangeOverprint::Fields(GOVFields& f) {
  OverprintRequestField(f, "FillRequest", 1, fill_);
  OverprintRequestField(f, "StrokeRequest", 3, stroke_);
}

void GOVChangeOverprint::FieldsChanged() {
  SetFinding(GetVisitorID() == kBlackText   ? kBlackTextOverprints
             : GetVisitorID() == kWhiteText ? kWhiteTextKnocksOut
                                            : kOverprintFindings.SentenceFor(fill_, stroke_));
}

GString GOVChangeOverprint::GetDescription() const {
  return fill_ == kLeave && stroke_ == kLeave ? kLeaveOverprint.ToString()
                                              : kOverprintDescriptions.Format(fill_, stroke_);
}

void GOVChangeOverprint::CreateMessages() {
  const OverprintWording& words = kOverprintFindings;
  Constant("FillStroke", fill_ == kLeave ? words.stroke : words.fill);
  Constant("RequiredOverprintKnockout", words.WordFor(fill_ == kLeave ? stroke_ : fill_));
  Constant("RequiredOverprintKnockoutForFill", words.WordFor(fill_));
  Constant("RequiredOverprintKnockoutForStroke", words.WordFor(stroke_));
}

// What blends normally in a group looks the same when that is isolated, in the colors around it: its own space, which
// counts from then on, would turn black text into four inks. Some programs paint knockout groups black then.
bool GOVChangeOverprint::Isolate(GOForm& group) {
  const std::uint32_t number = group.GetFormResource().GetCreationNumber();
  if (!GOVLetsBeneathPrint(group) || group.IsKnockout() || mixedGroups_->contains(number)) return false;
  if (FindBlending(group).HasFound()) return mixedGroups_->insert(number), false;
  group.SetGroupColorSpace({});
  group.SetIsolated(true);
  return true;
}

bool GOVChangeOverprint::Starts(GOElement& element, bool inSpotInk) const {
  const GOVPaints paints(element);
  const auto counts = [&](GOVSide side) { return !inSpotInk || HasSpotInk(paints, side); };
  return (fill_ == kOverprint && !element.GetFillOverprint() && counts(kGOVFill)) ||
         (stroke_ == kOverprint && !element.GetStrokeOverprint() && counts(kGOVStroke));
}

// An ink that overprints takes over the plates beneath, and where it blends, these would blend with themselves.
bool GOVChangeOverprint::StopBlending(GOElement& element) {
  const bool blends = GOVBlendsWithBackground(element);
  GOForm* const group = FindBlendingGroup();
  if (!blends && !group) return true;
  const GOVPaints paints(element);
  // It may overprint already, and goes to the black plate only now.
  const bool isBlackText = GetVisitorID() == kBlackText && (fill_ == kOverprint || stroke_ == kOverprint);
  if (!isBlackText && !Starts(element, true)) return true;
  if ((blends && !MayBlendNormally(paints, isBlackText)) || (group && !Isolate(*group)))
    return !Starts(element, false) || (!HasSpotInk(paints, kGOVFill) && !HasSpotInk(paints, kGOVStroke));
  if (!blends) return true;
  element.SetBlendMode(GOBlendModeName::kNormal);
  // A side that is left alone let the colors beneath print, too.
  if (fill_ == kLeave) element.SetFillOverprint(true);
  if (stroke_ == kLeave) element.SetStrokeOverprint(true);
  return true;
}

GOVEdit::Result GOVChangeOverprint::ChangeElement(GOElement& element) {
  if (element.IsKind(GOObjectKind::kForm)) return kUnchanged;  // what it draws has flags of its own
  const bool fill = element.GetFillOverprint(), stroke = element.GetStrokeOverprint();
  const bool blends = IsBlended(element);
  if (!StopBlending(element)) {
    Failure(kWouldDarken);
    return kUnchanged;
  }
  if (Starts(element, true) && IsOnPageItself())
    groups_->LetBackgroundPrint(element, /*isSeenThrough=*/IsInBlendingGroup());
  if (fill_ != kLeave && fill != (fill_ == kOverprint)) element.SetFillOverprint(!fill);
  if (stroke_ != kLeave && stroke != (stroke_ == kOverprint)) element.SetStrokeOverprint(!stroke);
  // Images take no stroke overprint.
  return Changed(element.GetFillOverprint() != fill || element.GetStrokeOverprint() != stroke ||
                 IsBlended(element) != blends);
}

bool GOVChangeOverprint::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kFillTag = 16, kStrokeTag = 19;
  GOVOldEntry entry(data);
  entry.AsFixed();
  if (GetVisitorID() == kGeneral && entry.Has(kFillTag) && entry.Has(kStrokeTag)) {
    entry.PutAtObject(kOverprintReadouts.Format(RequestOfStored(entry.GetInteger(kFillTag)),
                                                RequestOfStored(entry.GetInteger(kStrokeTag))));
  } else {
    const GText& text = GetVisitorID() == kBlackText   ? kOldBlackTextOverprints
                        : GetVisitorID() == kWhiteText ? kOldWhiteTextKnocksOut
                                                       : kOldChangedOverprint;
    entry.PutAtObject(text.ToString(), data.CountEntries(GetVisitorID()));
  }
  return true;
}

const GOVRegistration<GOVChangeOverprint> kRegisterChangeOverprint([](auto add) {
  for (const auto mode : {GOVChangeOverprint::kGeneral, GOVChangeOverprint::kWhiteText, GOVChangeOverprint::kBlackText})
    add(GOVChangeOverprint::kOverprint, GOVChangeOverprint::kOverprint, mode);
});
