// The operators that change the graphics state.

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOContentParser.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"

namespace {

// Applies the operators that save, restore and set the graphics state, always on the last entry of
// levels_. Line and text values are compared with the state and written only when something
// changes. Colours go through SetColor, which looks for a recent record with the same colours on
// both sides before it makes one. What the state itself can't say, such as a Pattern space that
// has no pattern yet, is kept in flags beside it, which "q" and "Q" save and restore with it.
constexpr std::size_t kDeepestLegalSave = 28;
// Both the length of the linear search in SetColor and the size at which the list becomes a ring.
constexpr std::size_t kRecentColorCount = 16;

// The integer part of an operand that selects one of `count` modes.
std::optional<std::int32_t> ToModeNumber(double operand, std::int32_t count) {
  // The range is tested before the cast, which is undefined for values that don't fit. With a
  // count of 8, -0.5 gives 0, 7.9 gives 7, and 8 or a NaN gives nothing.
  return operand > -1 && operand < count ? std::optional(static_cast<std::int32_t>(operand)) : std::nullopt;
}

// The origin counts too: an inherited colour with the same numbers is not the same, since
// NoteSpaceUse goes by the origin.
bool IsVerySameColor(const GOColor& a, const GOColor& b) {
  return a.GetOrigin() == b.GetOrigin() && a.GetColorSpace() == b.GetColorSpace() &&
         std::ranges::equal(a.View(), b.View());
}

// Climbs from form to form, so a form within a form of a glyph counts as well. A form without a
// parent ends the climb with false.
bool IsInGlyph(const GOContent& content) {
  const GOContent* outer = &content;
  while (outer && outer->IsKind(GOObjectKind::kFormContent))
    outer = static_cast<const GOFormContent*>(outer)->GetForm()->GetParent();
  return outer && outer->IsKind(GOObjectKind::kType3GlyphContent);
}

}  // namespace

GOContentParser::Level GOContentParser::CreateInitialLevel() const {
  // initialState_ must be set before this is called, here and on each later call from Restore.
  Level level{*initialState_};
  const auto* const form = dynamic_cast<const GOForm*>(content_->GetOwner());
  level.textClip = form && form->IsTextClipping();
  // A form may name a pattern in the Pattern space that it inherits.
  for (const Side side : {kFilling, kStroking}) {
    const GOColorSpaceRef& space = GetColor(*level.state.GetColorState(), side).GetColorSpace();
    if (!space || space->IsNonPattern()) continue;
    // paintsNothing stays false, unlike after SetColorSpace: the inherited colour is already a
    // pattern that can paint. The base space is kept for uncoloured patterns that are named later.
    level.colors[side].isPattern = true;
    if (const auto* uncolored = space->As<GOUncoloredTilingColorSpace>()) {
      level.colors[side].patternSpace = uncolored->GetPatternColorSpace();
    }
  }
  return level;
}

void GOContentParser::Save() {
  // levels_ has one entry before the first "q", so a size of 29 means that 28 are open and this is
  // the 29th. It is reported, yet saved like the others.
  if (levels_.size() > kDeepestLegalSave) content_->AddSyntaxIssue(GOContentSyntaxIssue::kNestingTooDeep);
  // push_back may be given an element of its own vector, even when it has to reallocate.
  levels_.push_back(levels_.back());
}

void GOContentParser::Restore() {
  levels_.pop_back();
  // A "Q" too many resets to the initial state, and keeps levels_ from being empty, on which
  // back() relies.
  if (levels_.empty()) levels_.push_back(CreateInitialLevel());
}

// Lines and text. An operator that repeats a value leaves the record shared.

void GOContentParser::SetLineParameter(GOContentTokenKind token) {
  const double value = operands_.PopNumber();
  GOGraphicsState& state = GetCurrentState();
  // A value equal to the one in force must still be set when the parameter was not given before,
  // or the record would not show that the content states it.
  const int given = state.GetLineState()->GetGivenParameters();
  switch (token) {
    case GOContentTokenKind::kLineWidth:
      if (value != state.GetLineWidth() || !(given & GOLineState::kWidth)) state.SetLineWidth(value);
      break;
    case GOContentTokenKind::kMiterLimit:
      if (value != state.GetMiterLimit() || !(given & GOLineState::kMiterLimit)) state.SetMiterLimit(value);
      break;
    case GOContentTokenKind::kFlatness:
      if (value != state.GetFlatness()) state.SetFlatness(value);
      break;
    case GOContentTokenKind::kLineCap:
      // A number outside the modes leaves the cap as it is; the operand has been popped all the
      // same.
      if (const auto cap = ToModeNumber(value, kGOSquareCap + 1);
          cap && (*cap != state.GetLineCap() || !(given & GOLineState::kCap))) {
        state.SetLineCap(static_cast<GOLineCap>(*cap));
      }
      break;
    default:
      if (const auto join = ToModeNumber(value, kGOBevelJoin + 1);
          join && (*join != state.GetLineJoin() || !(given & GOLineState::kJoin))) {
        state.SetLineJoin(static_cast<GOLineJoin>(*join));
      }
  }
}

void GOContentParser::SetDash() {
  // The phase stands last, as in "[3 2] 1 d", so it comes off before the array.
  const double phase = operands_.PopNumber();
  GTable<double> lengths;
  for (const GOOperandStack::Element& element : operands_.PopArray()) {
    // A string ends the list, and the lengths before it count: [3 (x) 2] gives just 3.
    if (element.isString) break;
    lengths.Append(element.number);
  }
  GOGraphicsState& state = GetCurrentState();
  if (phase != state.GetDashPhase() || lengths != state.GetDashArray() ||
      !(state.GetLineState()->GetGivenParameters() & GOLineState::kDash))
    state.SetDash(lengths, phase);
}

void GOContentParser::SetTextParameter(GOContentTokenKind token) {
  constexpr double kPercent = 100;
  // "Tf" alone takes a name as well, so both operands are checked before the size is popped.
  if (token == GOContentTokenKind::kFont) CheckOperands(1, 1);
  const double value = operands_.PopNumber();
  GOGraphicsState& state = GetCurrentState();
  switch (token) {
    case GOContentTokenKind::kCharSpacing:
      if (value != state.GetCharSpacing()) state.SetCharSpacing(value);
      break;
    case GOContentTokenKind::kWordSpacing:
      if (value != state.GetWordSpacing()) state.SetWordSpacing(value);
      break;
    case GOContentTokenKind::kHorizontalScaling:
      // The operand is a percentage and the state holds a factor: 50 becomes 0.5. The comparison
      // must use the factor too.
      if (value / kPercent != state.GetHorizontalScaling()) state.SetHorizontalScaling(value / kPercent);
      break;
    case GOContentTokenKind::kLeading:
      if (value != state.GetLeading()) state.SetLeading(value);
      break;
    case GOContentTokenKind::kTextRise:
      if (value != state.GetRise()) state.SetRise(value);
      break;
    default:
      if (value != state.GetFontSize()) state.SetFontSize(value);
      // The name is popped whether or not the size changed. Size and font are compared apart, so
      // repeating one of them sets only the other.
      if (const auto font = resources_->GetFont(PopName()); font != state.GetFont()) state.SetFont(font);
  }
}

// ISO 32000-1, table 106.
void GOContentParser::SetTextRenderMode() {
  struct Mode {
    bool filled, stroked, clips;
  };
  static constexpr Mode kModes[] = {{true, false, false},  {false, true, false}, {true, true, false},
                                    {false, false, false}, {true, false, true},  {false, true, true},
                                    {true, true, true},    {false, false, true}};
  // Mode 5 gives {false, true, true}: stroked, not filled, and added to the clip. A number outside
  // 0 to 7 changes nothing.
  const std::optional<std::int32_t> number = ToModeNumber(operands_.PopNumber(), std::size(kModes));
  if (!number) return;
  const Mode& mode = kModes[*number];
  GOGraphicsState& state = GetCurrentState();
  if (mode.filled != state.IsTextFilled()) state.SetTextFillMode(mode.filled ? kGOEvenOdd : kGONoFill);
  if (mode.stroked != state.IsTextStroked()) state.SetTextStroked(mode.stroked);
  // Kept in the level rather than in the graphics state; PlaceXObject hands it on to forms.
  levels_.back().textClip = mode.clips;
}

// Colours.

const GOColor& GOContentParser::GetColor(const GOColorState& record, Side side) {
  return side == kFilling ? record.GetFillColor() : record.GetStrokeColor();
}

void GOContentParser::SetColor(Side side, const GOColorSpaceRef& space, std::span<const double> components) {
  GOGraphicsState& state = GetCurrentState();
  const Side other = side == kFilling ? kStroking : kFilling;
  // Refers into the record in force, which may be gone once SetColorState has put another in its
  // place, so it is not to be read after that.
  const GOColor& kept = GetColor(*state.GetColorState(), other);
  for (const RecentColor& recent : recentColors_) {
    // The count is compared first, which keeps std::equal within the array of four. Spaces are
    // compared by address. The other side must match as well, because a record holds both: if the
    // stroke colour has changed since, an old record with the right fill colour won't do.
    if (recent.side == side && recent.space == space.Get() && recent.count == components.size() &&
        std::equal(components.begin(), components.end(), recent.components.begin()) &&
        IsVerySameColor(GetColor(*recent.record, other), kept)) {
      return state.SetColorState(recent.record);
    }
  }
  const GOColor color = components.empty() ? GOColor(space) : GOColor(space, components);
  state.SetColorState(side == kFilling ? GOStateRef<GOColorState>::Make(kept, color)
                                       : GOStateRef<GOColorState>::Make(color, kept));
  // The array of a RecentColor has room for four. Colours with more components are set, but not
  // remembered.
  if (components.size() > RecentColor::kMostComponents) return;
  RecentColor recent{side, space.Get(), components.size(), {}, state.GetColorState()};
  std::ranges::copy(components, recent.components.begin());
  if (recentColors_.size() < kRecentColorCount) {
    recentColors_.push_back(recent);
  } else {
    // Overwrites the oldest: the 17th colour takes entry 0, the 32nd entry 15, and the 33rd entry
    // 0 again.
    recentColors_[nextRecentColor_++ % kRecentColorCount] = recent;
  }
}

const GOColorSpaceRef& GOContentParser::GetDeviceSpace(std::size_t components) {
  // Any count but 1 and 3 means CMYK. Each space is resolved through the resources at first use
  // and then kept, so SetColor sees the same address every time.
  GOColorSpaceRef& space = components == 1 ? deviceGray_ : components == 3 ? deviceRGB_ : deviceCMYK_;
  if (!space) {
    space = resources_->ResolveColorSpaceName(components == 1   ? "DeviceGray"_name
                                              : components == 3 ? "DeviceRGB"_name
                                                                : "DeviceCMYK"_name);
  }
  return space;
}

void GOContentParser::SetDeviceColor(Side side, std::size_t components) {
  SetColor(side, GetDeviceSpace(components), operands_.PopNumbers(components));
  // Leaves a Pattern space, if one was set, and drops its base, so this side paints again.
  levels_.back().colors[side] = {};
}

void GOContentParser::SetColorSpace(Side side) {
  Level::Color& color = levels_.back().colors[side];
  // An empty result is taken to mean a Pattern space.
  if (const GOColorSpaceRef space = resources_->ResolveColorSpaceName(PopName())) {
    // Must live until SetColor returns, since the span points into it. A space without a default
    // value gets a colour with no components.
    const std::unique_ptr<GOColorValue> value = space->CreateDefaultValue();
    SetColor(side, space, value ? value->View() : std::span<const double>());
    color = {};
  } else {
    // The colour of the state stays, for the forms that name a pattern themselves.
    color.isPattern = color.paintsNothing = true;
    // The base of [/Pattern base], in which SetPattern reads the numbers before the name of an
    // uncoloured pattern.
    color.patternSpace = resources_->GetPatternColorSpace();
  }
}

// A colour without a space before it is one of the space that the content starts with.
bool GOContentParser::NoteSpaceUse(Side side) {
  // After a Pattern space is set here, the state still holds the inherited colour. The flag tells
  // that case apart, as the space then is the content's own. Once noted, a use is not taken back.
  const bool isInherited = GetColor(*GetCurrentState().GetColorState(), side).GetOrigin() == GOColor::kInherited &&
                           !levels_.back().colors[side].paintsNothing;
  inheritedSpaceUse_[side] |= isInherited;
  return isInherited;
}

void GOContentParser::SetColorComponents(Side side) {
  CheckOperands(1, 0);
  // Asked before SetColor, which replaces the colour whose origin is looked at.
  const bool isInherited = NoteSpaceUse(side);
  GOColorSpaceRef space = GetColor(*GetCurrentState().GetColorState(), side).GetColorSpace();
  // Surplus numbers are cut from the front below: in a space of one component, "0.2 0.3 0.5 sc"
  // gives 0.5. Too few are passed on as they are.
  std::span<const double> components = operands_.PopNumberRun();
  // That of the text, which a glyph does not know: Ghostscript writes emoji so. The number of components tells enough.
  if (isInherited && (components.size() == 3 || components.size() == 4) && IsInGlyph(*content_))
    space = GetDeviceSpace(components.size());
  // As for other operators the last ones count, else the color would paint nothing.
  if (const std::int32_t count = space->GetComponentCount();
      count > 0 && components.size() > static_cast<std::size_t>(count))
    components = components.last(static_cast<std::size_t>(count));
  SetColor(side, space, components);
}

void GOContentParser::SetPattern(Side side) {
  NoteSpaceUse(side);
  // The name is popped before the numbers, as it stands last in "1 0 0 /P1 scn". The base space is
  // empty if none was set.
  const GOColorSpaceRef space =
      resources_->GetUncoloredPatternSpace(PopName(), levels_.back().colors[side].patternSpace);
  const auto* uncolored = space->As<GOUncoloredTilingColorSpace>();
  if (const auto tiling =
          uncolored ? uncolored->GetPattern() : GSharedObject<GOTilingColorSpace>(space->As<GOTilingColorSpace>())) {
    // A tiling pattern gets the state in which the content began, not the current one, so a "cm"
    // before this operator does not move its cells. For other patterns the handle is empty.
    tiling->SetInitialGraphicsState(*initialState_);
  }
  // A coloured pattern has no numbers before its name, and then gets a colour without components.
  SetColor(side, space, operands_.PopNumberRun());
  levels_.back().colors[side].paintsNothing = false;
}
