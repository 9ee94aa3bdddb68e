/*
 * Changes how paths and texts are painted: whether they have a fill and a stroke, by which rule an
 * inside is found, and whether both sides share a color. Each fix compares the element with its
 * settings first and reports a change when something differs. The settings also choose the texts
 * of descriptions and findings. The first two fixes can besides turn the numbered entries of old
 * report records into readable sentences, for which they share a helper and a tag.
 */
#include "PDFObjectActions/fixes/paths/GOVChangePathPaint.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClipPath.h"

namespace {

const GText kFillStrokeName{410145, "Change fill and/or stroke"};
const GText kFillTo{410146, "Change fill to %1"};
const GText kStrokeTo{410147, "Change stroke to %1"};
const GText kFillAndStrokeTo{410148, "Change fill to %1 and stroke to %2"};
const GText kLabelOn{471132, "On"};
const GText kLabelOff{471133, "Off"};
const GText kNoEffect{471134, "Line %1: Action has no effect"};
// Names between percent signs are filled by the constants of the same name, so they must match
// those in CreateMessages. The texts with %1 and %2 are filled by position through Format.
const GText kSwitchedOne{4301145, "Switched %FillStroke% state to %RequiredFillStrokeState%"};
const GText kSwitchedBoth{4301146,
                          "Switched fill state to %RequiredFillState%, switched stroke state to %RequiredStrokeState%"};
const GText kFillWord{4301142, "fill"};
const GText kStrokeWord{4301143, "stroke"};
const GText kEvenOddWord{4301144, "EOFill"};
const GText kOnWord{4301147, "On"};
const GText kOffWord{4301148, "Off"};
const GText kOldSwitchedOne{301145, "Switched %1 state to %2"};
const GText kOldSwitchedBoth{301146, "Switched fill state to %1, switched stroke state to %2"};
const GText kOldFill{301142, "Fill"};
const GText kOldStroke{301143, "Stroke"};
const GText kOldEvenOdd{301144, "EOFill"};
const GText kOldOn{301147, "On"};
const GText kOldOff{301148, "Off"};
// Two fixes read the fill tag, each with its own numbers: a 1 means kKeep to GOVChangeFillStroke
// but the even-odd rule to GOVChangeFillType.
constexpr std::int32_t kOldFillTag = 17, kOldStrokeTag = 20;

const GText kFillTypeName{400155, "Change fill type"};
const GText kFillTypeDescription{400156, "Change fill type to %1"};
const GText kNonzeroLabel{471141, "Non-Zero Winding"};
const GText kEvenOddLabel{471142, "Even-Odd"};
const GText kChangedFillType{4301141, "Changed fill type to %RequiredFillType%"};
const GText kOldChangedFillType{301141, "Changed fill type to %1"};

const GText kMatchName{474312, "Match fill and stroke colors"};
const GText kMatchStroke{474311, "Change the stroke color to match the fill color"};
const GText kMatchFill{474310, "Change the fill color to match the stroke color"};
const GText kMatchedStroke{4311250, "Changed stroke color to match fill color"};
const GText kMatchedFill{4311251, "Changed fill color to match stroke color"};

// The states have the numbers of settings, in which "keep" lies between the others.
void SwitchField(GOVFields& f, const char* key, std::int32_t tag, GOVChangeFillStroke::Setting& setting) {
  // The first field works on a copy of another type. It is written back before the choice is
  // declared, so that the choice starts from what the first field left.
  auto state = static_cast<GTriState>(setting);
  f(key, state);
  setting = static_cast<GOVChangeFillStroke::Setting>(state);
  f.Choice(nullptr, tag, setting, GOVChangeFillStroke::kOff, GOVChangeFillStroke::kOn);
}

// kKeep has no label and would come out as Off, which is why GetDescription looks for a kept side
// before it picks its sentence.
const GText& PickLabel(GOVChangeFillStroke::Setting setting) {
  return setting == GOVChangeFillStroke::kOn ? kLabelOn : kLabelOff;
}
const GText& PickWord(GOVChangeFillStroke::Setting setting) {
  return setting == GOVChangeFillStroke::kOn ? kOnWord : kOffWord;
}
// Takes a plain number from a record: 2 is On, and every other number reads as Off.
const GText& PickOldWord(std::int32_t setting) { return setting == GOVChangeFillStroke::kOn ? kOldOn : kOldOff; }

}  // namespace

// No finding is given here, because its text depends on the settings; CreateMessages sets it.
GOVChangeFillStroke::GOVChangeFillStroke(Setting fill, Setting stroke)
    : GOVClass({.id = 1007,
                .name = kFillStrokeName,
                .certify = GOVCertify::kColor | GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      fill_(fill),
      stroke_(stroke) {
  Ready();
}

void GOVChangeFillStroke::Fields(GOVFields& f) {
  SwitchField(f, "FillSetting", 1, fill_);
  SwitchField(f, "StrokeSetting", 2, stroke_);
}

GString GOVChangeFillStroke::GetDescription() const {
  if (stroke_ == kKeep) return kFillTo.Format(PickLabel(fill_));
  if (fill_ == kKeep) return kStrokeTo.Format(PickLabel(stroke_));
  return kFillAndStrokeTo.Format(PickLabel(fill_), PickLabel(stroke_));
}

// Refuses the one pair of settings that can't change anything, both sides kept. The message is
// written in that case alone.
bool GOVChangeFillStroke::CheckSettings(GString& message) const {
  const bool works = fill_ != kKeep || stroke_ != kKeep;
  if (!works) message = kNoEffect.ToString();
  return works;
}

void GOVChangeFillStroke::CreateMessages() {
  // The settings decide on the text, not what happens to an element: with fill on and stroke off,
  // a path that was already filled still gets the sentence about both.
  const bool both = fill_ != kKeep && stroke_ != kKeep;
  SetFinding(both ? kSwitchedBoth : kSwitchedOne);
  if (both) {
    Constant("RequiredFillState", PickWord(fill_));
    Constant("RequiredStrokeState", PickWord(stroke_));
  } else {
    Constant("FillStroke", fill_ != kKeep ? kFillWord : kStrokeWord);
    Constant("RequiredFillStrokeState", PickWord(fill_ == kKeep ? stroke_ : fill_));
  }
}

template <class Element>
GOVEdit::Result GOVChangeFillStroke::Change(Element& element) {
  // A side counts as changed when it is to be switched and isn't yet in that state. With fill on
  // and stroke off, a path that has both loses its stroke, and its fill isn't touched.
  const bool changesFill = fill_ != kKeep && element.IsFilled() != (fill_ == kOn);
  const bool changesStroke = stroke_ != kKeep && element.IsStroked() != (stroke_ == kOn);
  // Reached only when the fill state differs, so an even-odd fill that is to be on keeps its rule
  // instead of becoming nonzero.
  if (changesFill) element.SetFillMode(fill_ == kOn ? kGONonzero : kGONoFill);
  if (changesStroke) element.SetStroked(stroke_ == kOn);
  return Changed(changesFill || changesStroke);
}

GOVEdit::Result GOVChangeFillStroke::ChangePath(GOPath& path) { return Change(path); }
GOVEdit::Result GOVChangeFillStroke::ChangeText(GOText& text) { return Change(text); }

bool GOVChangeFillStroke::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    // kKeep is the fallback for both sides, so an entry with nothing but a stroke of 0 becomes
    // "Switched Stroke state to Off".
    const std::int32_t fill = entry.GetInteger(kOldFillTag, kKeep), stroke = entry.GetInteger(kOldStrokeTag, kKeep);
    const GString text =
        fill != kKeep && stroke != kKeep
            ? kOldSwitchedBoth.Format(PickOldWord(fill), PickOldWord(stroke))
            : kOldSwitchedOne.Format(fill == kKeep ? kOldStroke : kOldFill, PickOldWord(fill == kKeep ? stroke : fill));
    entry.AsFixed().PutCounted(text);
  });
}

// Clipping objects are added to the kinds because this fix also changes the rule of clip paths.
GOVChangeFillType::GOVChangeFillType(FillType type)
    : GOVClass({.id = 2001,
                .name = kFillTypeName,
                .finding = kChangedFillType,
                .certify = GOVCertify::kColor,
                .kinds = kDefaultKinds | GOVKinds::kFormContent | GOVKinds::kClippingObject}),
      type_(type) {
  Ready();
}

GString GOVChangeFillType::GetDescription() const {
  return kFillTypeDescription.Format(type_ == kEvenOdd ? kEvenOddLabel : kNonzeroLabel);
}

// The finding calls the nonzero rule plainly "fill", while the description uses "Non-Zero
// Winding".
void GOVChangeFillType::CreateMessages() { Constant("RequiredFillType", type_ == kEvenOdd ? kEvenOddWord : kFillWord); }

GOVEdit::Result GOVChangeFillType::ChangePath(GOPath& path) {
  // Without the test for a fill, an unfilled path would differ from both rules and be given a fill
  // it never had.
  if (!path.IsFilled() || path.GetFillMode() == GetRule()) return kUnchanged;
  path.SetFillMode(GetRule());
  return Changed();
}

GOVEdit::Result GOVChangeFillType::ChangeClipPath(GOClipPath& path) {
  // Here the rule alone is compared, with no test for a fill as there is for paths.
  if (path.GetFillMode() == GetRule()) return kUnchanged;
  path.SetFillRule(GetRule());
  return Changed();
}

bool GOVChangeFillType::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    // Every number but 0 reads as even-odd; the fallback is the nonzero rule.
    const bool evenOdd = entry.GetInteger(kOldFillTag, kNonzeroWinding) != kNonzeroWinding;
    entry.AsFixed().PutCounted(kOldChangedFillType.Format(evenOdd ? kOldEvenOdd : kOldFill));
  });
}

GOVChangeStrokeFillColor::GOVChangeStrokeFillColor(bool strokeFromFill)
    : GOVClass(
          {.id = 4819, .name = kMatchName, .certify = GOVCertify::kColor, .kinds = GOVKinds::kPageAndFormContents}),
      strokeFromFill_(strokeFromFill) {
  Ready();
}

// The finding names the side that changes, so it follows the field and isn't fixed in the
// constructor.
void GOVChangeStrokeFillColor::FieldsChanged() { SetFinding(strokeFromFill_ ? kMatchedStroke : kMatchedFill); }

GString GOVChangeStrokeFillColor::GetDescription() const {
  return (strokeFromFill_ ? kMatchStroke : kMatchFill).ToString();
}

GOVEdit::Result GOVChangeStrokeFillColor::ChangeElement(GOElement& element) {
  const GOVPaints paints(element);
  // With one side missing there is nothing to match, and setting its color would be of no use.
  if (paints.GetSides() != kGOVBothSides) return kUnchanged;
  // The two sides are always opposite: by default the fill gives and the stroke takes.
  const GOVSide from = strokeFromFill_ ? kGOVFill : kGOVStroke, side = strokeFromFill_ ? kGOVStroke : kGOVFill;
  const GOColor given = paints.GetColor(from), old = paints.GetColor(side);
  if (!given.HasColorSpace() || given.Equals(old)) return kUnchanged;  // without a space it is that of the text around
  // Hatching gives and takes a color alone, or its outline would be hatched, and what lies beneath it hidden.
  const GOColorSpaceResource::ColorSpaceType family = given.GetColorSpace()->GetFamily();
  if (family == GOColorSpaceResource::kTilingPattern) return kUnchanged;  // that has no colour to give
  const bool isHatching = family == GOColorSpaceResource::kUncoloredTilingPattern;
  // Holds a converted color for hatching alone. For other families it stays null, and the given
  // color is used as it is.
  const std::unique_ptr<GOColor> plain = isHatching ? given.CreateConvertedColor() : nullptr;
  const GOColor color = GOVKeepingPattern(old, plain ? *plain : given);
  // A second comparison is needed, because the color was converted or combined with the old one
  // since the first. If it ends up equal, color and overprint both stay as they were.
  if (color.Equals(old)) return kUnchanged;
  paints.SetColor(side, color);
  // Black borders overprint in most layouts; in another color they would mix with what lies beneath.
  paints.SetOverprint(side, paints.GetOverprint(from));
  // Runs last, when the side already has its new color and overprint.
  GOVShowNewWhite(paints, side);
  return Changed();
}

const GOVRegistration<GOVChangeFillStroke> kRegisterChangeFillStroke;
const GOVRegistration<GOVChangeFillType> kRegisterChangeFillType;
const GOVRegistration<GOVChangeStrokeFillColor> kRegisterChangeStrokeFillColor;
