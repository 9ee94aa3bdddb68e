// The operators that take one parameter of the graphics state from the mirror's value to the wanted one.

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContentWriter.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

// Compares the state an object wants with the mirror of what is in force, Top(), writes operators
// where the two differ, and then lets the mirror take the wanted values. A flag for something
// unknown makes the value be written whatever the mirror holds. Colours, lines, texts and intents
// have operators of their own. What only a dictionary can set is collected in one pending resource
// and named by a single "gs". So the mirror must change together with the output: a record taken
// over too early would hide a change, and one not taken over would repeat it.
constexpr std::int32_t kMostMasks = 10;  // for objects that share one

// For filling and for stroking.
using ColorOperators = std::array<std::string_view, 2>;
// Indexed by Side, filling first. The operators that set a space begin with a blank because the
// name before them is written without one; the others follow a number or a name that already has
// its blank.
constexpr ColorOperators kSetSpace = {" cs\n", " CS\n"}, kSetColor = {"sc\n", "SC\n"},
                         kSetSpecialColor = {"scn\n", "SCN\n"}, kSetGray = {"g\n", "G\n"}, kSetRGB = {"rg\n", "RG\n"},
                         kSetCMYK = {"k\n", "K\n"};

// `setsSpace` tells that the space changes with this colour. For device spaces one operator then
// does both: from gray to red in DeviceRGB gives "1 0 0 rg", and blue after that, in the same
// space, gives "0 0 1 sc". Families not listed, patterns among them, need "scn", which also takes
// names.
const ColorOperators& GetValueOperators(GOColorSpaceResource::ColorSpaceType family, bool setsSpace) {
  switch (family) {
    case GOColorSpaceResource::kDeviceGray:
      return setsSpace ? kSetGray : kSetColor;
    case GOColorSpaceResource::kDeviceRGB:
      return setsSpace ? kSetRGB : kSetColor;
    case GOColorSpaceResource::kDeviceCMYK:
      return setsSpace ? kSetCMYK : kSetColor;
    case GOColorSpaceResource::kIndexed:
    case GOColorSpaceResource::kCalGray:
    case GOColorSpaceResource::kCalRGB:
    case GOColorSpaceResource::kLab:
      return kSetColor;
    default:
      return kSetSpecialColor;
  }
}

// Naming an equal space again costs less than comparing profiles and patterns.
bool IsVerySameSpace(const GOColorSpaceResource* a, const GOColorSpaceResource* b) {
  // Device spaces have no parameters, so two objects of the same family mean the same space. For
  // others only the identical object counts; a wrong "no" merely costs an operator.
  return a == b || (a && b && a->IsDevice() && a->GetFamily() == b->GetFamily());
}

bool IsSameColorValue(const GOColor& a, const GOColor& b) {
  constexpr double kTolerance = 1e-7;
  // A different number of components makes the ranges unequal, so nothing is read past the shorter
  // one.
  return std::ranges::equal(a.View(), b.View(),
                            [](double x, double y) { return GDoubleEqual(x, y, kTolerance, false); });
}

// What is not parsed, or not to its end, may.
bool MayShowTextIn(GOForm& form, const GOFontResource* font) {
  // The answer errs towards true: a needless "Tf" does no harm, while a missing one would change
  // the text of the form.
  if (!form.IsContentLoaded() || !form.ReadContent()->IsComplete()) return true;
  const GOContent& content = *form.ReadContent();
  // Neighbouring objects often share one clip, which is then looked at once and not again for each
  // of them.
  const GOClippingObject* lastClip = nullptr;
  const auto clipsByText = [](const GOClipRef& clip) { return !clip->IsKind(GOObjectKind::kClipPath); };
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    GOContentObject& object = content.GetObjectAt(i);
    if (!object.IsKind(GOObjectKind::kElement)) continue;
    if (object.IsKind(GOObjectKind::kText) && static_cast<GOText&>(object).GetFont() == font) return true;
    // A nested form can show text in the font that it inherits through this one, so the search
    // goes down into it.
    if (object.IsKind(GOObjectKind::kForm) && MayShowTextIn(static_cast<GOForm&>(object), font)) return true;
    const GOClipRef& clip = static_cast<GOElement&>(object).GetClipping();
    if (!clip || std::exchange(lastClip, clip.Get()) == clip.Get()) continue;
    // Text in a clip counts whatever its font is. In a plain group one member that is no path is
    // enough.
    if (clip->IsPlainGroup() ? std::ranges::any_of(static_cast<GOClippingGroup&>(*clip).GetMembers(), clipsByText)
                             : clipsByText(clip))
      return true;
  }
  return false;
}

}  // namespace

// Colours.

const GOColor& GOContentWriter::GetColor(const GOColorState& record, Side side) {
  return side == kFill ? record.GetFillColor() : record.GetStrokeColor();
}

// True means that the colour comes from around the content, and the callers then write no operator
// for it. Where `mayInherit_` rules a side out, the parent isn't asked and the answer is false.
bool GOContentWriter::Inherits(const GOElement& element, Side side, const GOColor& color) const {
  const GOContent* const content = mayInherit_[side] ? element.GetParent() : nullptr;
  return content && (side == kFill ? content->InheritsFill(color) : content->InheritsStroke(color));
}

void GOContentWriter::WriteColorChange(Side side, const GOStateRef<GOColorState>& wanted) {
  Level& top = Top();
  const bool known = !top.colorUnknown[side];
  if (!colourAllowed_ || (known && top.colors[side] == wanted)) return;
  const GOColor &color = GetColor(*wanted, side), &current = GetColor(*top.colors[side], side);
  // Without a space there is nothing to set: what is in force stays, and so does the mirror.
  if (!color.HasColorSpace()) return;
  GOColorSpaceResource& space = *color.GetColorSpace();
  if (space.GetFamily() == GOColorSpaceResource::kTilingBase) return;
  // An unknown colour counts as having no space, which matches none, so both space and value are
  // written below.
  const GOColorSpaceResource* const currentSpace = known ? current.GetColorSpace().Get() : nullptr;
  const bool sameSpace = IsVerySameSpace(&space, currentSpace);
  if (sameSpace && !color.GetValue()) return;

  if (!sameSpace || !IsSameColorValue(color, current)) {
    // A device space with a value needs no "cs" of its own, since "g", "rg" or "k" sets it along
    // with the value.
    if (!sameSpace && !(space.IsDevice() && color.GetValue())) WriteColorSpace(side, space, currentSpace);
    output_.Numbers(color.View());
    // The operands of an uncoloured pattern are first the components in its underlying space, just
    // written, and then the name of the pattern.
    if (const auto* uncoloured = space.As<GOUncoloredTilingColorSpace>()) {
      const GSharedObject<GOTilingColorSpace> pattern = uncoloured->GetPattern();
      if (!pattern) throw GOSimpleException(GOCode::kPatternMissing);
      WriteName(*pattern).Text(" ");
    } else if (!space.IsNonPattern()) {
      WriteName(space).Text(" ");
    }
    // A plain space without a value ends with "cs", which by itself sets the initial colour of the
    // space. A pattern needs "scn" even without numbers, as its name is the operand.
    if (color.GetValue() || !space.IsNonPattern()) output_.Text(GetValueOperators(space.GetFamily(), !sameSpace)[side]);
  }
  // Reached also when nothing was written because the values are equal; the next comparison with
  // this record can then end early.
  top.colors[side] = wanted;
  top.colorUnknown[side] = false;
}

void GOContentWriter::WriteColorSpace(Side side, GOColorSpaceResource& space, const GOColorSpaceResource* current) {
  if (const auto* uncoloured = space.As<GOUncoloredTilingColorSpace>()) {
    const auto* const before = current ? current->As<GOUncoloredTilingColorSpace>() : nullptr;
    // Two uncoloured patterns over the same underlying space share their pattern space, so it
    // stays in force and the "scn" of the caller is enough.
    if (before && IsVerySameSpace(before->GetUnderlyingSpace().Get(), uncoloured->GetUnderlyingSpace().Get())) return;
    // The pattern space of an uncoloured pattern includes the underlying space, so it has to be
    // named as a resource, where a plain "/Pattern" does for the other patterns.
    const GOColorSpaceRef patternSpace = uncoloured->GetPatternColorSpace();
    if (!patternSpace) throw GOSimpleException(GOCode::kColorSpaceMissing);
    WriteName(*patternSpace);
  } else if (!space.IsNonPattern()) {
    output_.Text("/Pattern");
  } else if (space.IsDevice()) {
    output_.Text("/").Text(space.GetFamilyName().View());
  } else {
    WriteName(space);
  }
  output_.Text(kSetSpace[side]);
}

// Lines and texts.

void GOContentWriter::WriteLineStateChanges(const GOStateRef<GOLineState>& wanted) {
  Level& top = Top();
  const GOLineState& current = *top.line;
  if (top.line == wanted) return;
  // Viewers differ in what groups, cells and glyphs inherit: what these have set themselves they go on setting.
  const int given = isPage_ ? 0 : wanted->GetGivenParameters() & ~current.GetGivenParameters();
  // Inside a form, a width of 1 that the wanted state gives and the current one doesn't is written
  // even if 1 is in force. On a page `given` is 0 and the difference alone decides.
  if ((given & GOLineState::kWidth) || wanted->GetLineWidth() != current.GetLineWidth())
    output_.Number(wanted->GetLineWidth()).Text("w\n");
  if ((given & GOLineState::kCap) || wanted->GetLineCap() != current.GetLineCap())
    output_.Number(wanted->GetLineCap()).Text("J\n");
  if ((given & GOLineState::kJoin) || wanted->GetLineJoin() != current.GetLineJoin())
    output_.Number(wanted->GetLineJoin()).Text("j\n");
  if ((given & GOLineState::kMiterLimit) || wanted->GetMiterLimit() != current.GetMiterLimit())
    output_.Number(wanted->GetMiterLimit()).Text("M\n");
  // Array and phase are operands of one operator, so a change in either writes both.
  const GTable<double>& dash = wanted->GetDashArray();
  if ((given & GOLineState::kDash) || dash != current.GetDashArray() ||
      wanted->GetDashPhase() != current.GetDashPhase())
    output_.Text("[").Numbers({dash.begin(), dash.end()}).Text("]").Number(wanted->GetDashPhase()).Text("d\n");
  // The record also holds flatness, stroke adjustment and the way text is painted. None of these
  // was written here: the level mirrors them separately, so an equal `line` says nothing about
  // them.
  top.line = wanted;
}

void GOContentWriter::WriteFlatnessChange(const GOLineState& wanted) {
  constexpr double kNotSet = -1;
  // An unset flatness leaves the one in force alone, in the output and in the mirror.
  if (wanted.GetFlatness() == Top().flatness || wanted.GetFlatness() == kNotSet) return;
  output_.Number(Top().flatness = wanted.GetFlatness()).Text("i\n");
}

void GOContentWriter::WriteTextStateChanges(const GOStateRef<GOTextState>& wanted) {
  constexpr double kPercent = 100;
  // The flag is cleared at once because all five values are written below if it was set.
  const bool unknown = std::exchange(Top().spacingUnknown, false);
  if (Top().spacing == wanted && !unknown) return;
  const auto write = [&](double (GOTextState::*get)() const, std::string_view name, double factor = 1) {
    if (unknown || (*wanted.*get)() != (*Top().spacing.*get)()) output_.Number((*wanted.*get)() * factor).Text(name);
  };
  write(&GOTextState::GetCharSpacing, "Tc\n");
  write(&GOTextState::GetWordSpacing, "Tw\n");
  // The state holds the scaling as a factor and "Tz" takes percent: 0.9 is written as 90. The
  // comparison uses the unscaled values.
  write(&GOTextState::GetHorizontalScaling, "Tz\n", kPercent);
  write(&GOTextState::GetLeading, "TL\n");
  write(&GOTextState::GetRise, "Ts\n");
  Top().spacing = wanted;
}

void GOContentWriter::WriteFontChange(const GOStateRef<GOTextState>& wanted) {
  // There is no operator that takes a font away, so the last one stays in force and in the mirror.
  if (!wanted->GetFont()) return;
  Level& top = Top();
  if (top.fontUnknown || wanted->GetFont() != top.font->GetFont() || wanted->GetFontSize() != top.font->GetFontSize())
    WriteName(*wanted->GetFont()).Text(" ").Number(wanted->GetFontSize()).Text("Tf\n");
  // Kept apart from `spacing`, though both are text state records: either can be written without
  // the other, and the font in the `spacing` record needn't be the one in force.
  top.font = wanted;
  top.fontUnknown = false;
}

GOContentWriter::RenderMode GOContentWriter::GetRenderMode(const GOLineState& line) {
  // Gives the modes that don't clip; WriteInheritedState adds the clipping where a form needs it.
  if (line.IsTextStroked()) return line.IsTextFilled() ? kFillAndStrokeText : kStrokeText;
  return line.IsTextFilled() ? kFillText : kInvisibleText;
}

void GOContentWriter::WriteRenderMode(RenderMode wanted) {
  // The enumerator itself is the operand, so its values must stay those that PDF gives to "Tr".
  if (Top().renderModeUnknown || Top().renderMode != wanted) output_.Number(wanted).Text("Tr\n");
  Top().renderMode = wanted;
  Top().renderModeUnknown = false;
}

// All that the stream of a form, which stays as it is, takes from the state in which it is drawn.
void GOContentWriter::WriteInheritedState(GOForm& form, const GOGraphicsState& state, BothSides<bool> colors) {
  for (const Side side : {kFill, kStroke}) {
    // The caller has already left out the sides that the form doesn't use or that are inherited
    // from further out.
    if (colors[side]) WriteColorChange(side, state.GetColorState());
  }
  WriteLineStateChanges(state.GetLineState());
  WriteFlatnessChange(*state.GetLineState());
  WriteTextStateChanges(state.GetTextState());
  const GOTextState& current = *Top().font;
  // The font is written only if the form may show text in it. Otherwise the mirror keeps the old
  // font, which is still the one in force.
  if (state.GetFont() && (state.GetFont() != current.GetFont() || state.GetFontSize() != current.GetFontSize()) &&
      MayShowTextIn(form, state.GetFont().Get()))
    WriteFontChange(state.GetTextState());
  const RenderMode painted = GetRenderMode(*state.GetLineState());
  // In PDF the modes 4 to 7 paint as 0 to 3 do and add the text to the clip as well, so stroked
  // text, 1, becomes 5.
  const RenderMode mode = form.IsTextClipping() ? static_cast<RenderMode>(painted + kAndClip) : painted;
  if (mode != Top().renderMode) WriteRenderMode(mode);
}

void GOContentWriter::WriteRenderingIntentChange(const GOTransparencyState& wanted) {
  const GInternedName& intent = wanted.GetRenderingIntent();
  if (!colourAllowed_ || intent.IsNull() || intent == Top().renderingIntent) return;
  output_.Name(intent).Text(" ri\n");
  Top().renderingIntent = intent;
}

// What only a dictionary can set.

bool GOContentWriter::IsSameSoftMask(const GOTransparencyState& a, const GOTransparencyState& b) {
  // The matrix places the mask, so the same mask under another matrix is a different one. Without
  // a mask the matrix has no effect and is ignored.
  return a.GetSoftMask() == b.GetSoftMask() && (!a.GetSoftMask() || a.GetSoftMaskMatrix() == b.GetSoftMaskMatrix());
}

GOExtGStateResource& GOContentWriter::GetPendingExtGState() {
  // Created at the first change, so that an object that changes nothing gets no dictionary, and
  // shared by the changes up to the next "gs".
  if (!pendingExtGState_) pendingExtGState_ = resources_.CreateExtGState();
  return *pendingExtGState_;
}

// A new mask first opens a level and writes the state in which it is drawn. Then the differences
// gather in the pending dictionary, and one "gs" at the end puts them in force.
void GOContentWriter::WriteExtGStateChanges(const GOStateRef<GOTransparencyState>& wanted,
                                            GOStrokeAdjustment adjustment, BothSides<bool> inherits) {
  if (Top().transparency != wanted) {
    if (wanted->GetSoftMask() && !IsSameSoftMask(*Top().transparency, *wanted)) {
      // Ghostscript loses a mask with the level in which the first object is painted under it. But every viewer draws
      // it anew each time, so the many strips of a picture that have it from one operator share it again.
      SaveState();
      if (!lastMasked_ || *lastMasked_ != wanted) timesMasked_ = 0;
      lastMasked_ = wanted;
      // True for the first ten times that the same state brings in its mask, false from the
      // eleventh on. VisitShading closes the level after painting only while it is true.
      matrixSaveTried_ = ++timesMasked_ <= kMostMasks;
      WriteSoftMaskPreamble(*wanted, inherits);
    }
    // Both calls compare with the old record, so the mirror may take the new one only after them.
    WriteTransparencyChanges(*Top().transparency, *wanted);
    WriteDeviceChanges(*Top().transparency, *wanted);
    Top().transparency = wanted;
  }
  // Fetched only now, since SaveState above may have put another level on top.
  Level& top = Top();
  const double smoothness = wanted->GetSmoothness();
  if (smoothness != top.smoothness && smoothness != GOTransparencyState::kSmoothnessNotSet)
    GetPendingExtGState().SetSmoothness(top.smoothness = smoothness);
  // A dictionary can't make the adjustment unset again, so off, the initial value in PDF, stands
  // for it. If off is in force already, the next line finds no difference.
  if (adjustment == kGOAdjustmentNotSet && top.strokeAdjustment != kGOAdjustmentNotSet) adjustment = kGOAdjustmentOff;
  if (adjustment != top.strokeAdjustment) GetPendingExtGState().SetStrokeAdjustment(top.strokeAdjustment = adjustment);

  if (!pendingExtGState_) return;
  // Emptied before the name is written, so the next object starts a dictionary of its own.
  const GSharedObject<GOExtGStateResource> state = std::exchange(pendingExtGState_, nullptr);
  if (state->GetDictionary().GetCount() > 1) WriteName(*state).Text(" gs\n");  // more than its type
}

// A mask is drawn under the matrix and in the state of its "gs". A colour that the object inherits was in force there,
// too, and has to last.
void GOContentWriter::WriteSoftMaskPreamble(const GOTransparencyState& wanted, BothSides<bool> inherits) {
  WriteMatrixChange(wanted.GetSoftMaskMatrix());
  GOSoftMaskDict& mask = *wanted.GetSoftMask();
  GOForm* group = nullptr;
  const GOContent& content = *mask.ReadContent();
  // Only a form that comes first in the mask is taken as its group. Without one, the matrix is all
  // that is written here.
  if (content.GetObjectCount() > 0 && content.GetObjectAt(0).IsKind(GOObjectKind::kForm))
    group = static_cast<GOForm*>(&content.GetObjectAt(0));
  if (group)
    group->ReadContent();  // to learn which colours it needs: others might be ones that a fix has done away with
  if (group)
    WriteInheritedState(
        *group, mask.GetInitialGraphicsState(),
        {!inherits[kFill] && group->NeedsInheritedFill(), !inherits[kStroke] && group->NeedsInheritedStroke()});
}

// A glyph starts from any text's transparency and overprint, so what it has set itself it goes on setting.
int GOContentWriter::GetNewlyGiven(const GOTransparencyState& current, const GOTransparencyState& wanted) const {
  // Outside glyphs no bit is set, and the callers write only values that differ.
  return inGlyph_ ? wanted.GetGivenParameters() & ~current.GetGivenParameters() : 0;
}

void GOContentWriter::WriteTransparencyChanges(const GOTransparencyState& current, const GOTransparencyState& wanted) {
  const int given = GetNewlyGiven(current, wanted);
  if ((given & GOTransparencyState::kFillAlpha) || wanted.GetFillAlpha() != current.GetFillAlpha())
    GetPendingExtGState().SetFillAlpha(wanted.GetFillAlpha());
  if ((given & GOTransparencyState::kStrokeAlpha) || wanted.GetStrokeAlpha() != current.GetStrokeAlpha())
    GetPendingExtGState().SetStrokeAlpha(wanted.GetStrokeAlpha());
  if ((given & GOTransparencyState::kAlphaIsShape) || wanted.GetAlphaIsShape() != current.GetAlphaIsShape())
    GetPendingExtGState().SetAlphaIsShape(wanted.GetAlphaIsShape());
  // Three cases: another mask is set, the same one is left alone, and where none is wanted, "None"
  // is written if a mask is in force or if the wanted state says so explicitly and the current one
  // doesn't.
  if (wanted.GetSoftMask()) {
    if (!IsSameSoftMask(current, wanted)) GetPendingExtGState().SetSoftMask(wanted.GetSoftMask());
  } else if (current.GetSoftMask() || (wanted.IsSoftMaskNone() && !current.IsSoftMaskNone())) {
    GetPendingExtGState().SetSoftMaskNone();
  }
  if ((given & GOTransparencyState::kBlendMode) || wanted.GetBlendModes() != current.GetBlendModes()) {
    // An empty list names no mode to write, so it becomes "Normal", the initial mode in PDF.
    GetPendingExtGState().SetBlendModes(wanted.GetBlendModes().IsEmpty() ? GTable<GInternedName>{"Normal"_name}
                                                                         : wanted.GetBlendModes());
  }
}

void GOContentWriter::WriteDeviceChanges(const GOTransparencyState& current, const GOTransparencyState& wanted) {
  const int given = GetNewlyGiven(current, wanted);
  // Kept in a variable because it also forces the fill's value: turning on overprint for strokes
  // alone writes "OP" true and "op" false.
  const bool strokeOverprint =
      (given & GOTransparencyState::kStrokeOverprint) || wanted.GetStrokeOverprint() != current.GetStrokeOverprint();
  if (strokeOverprint) GetPendingExtGState().SetStrokeOverprint(wanted.GetStrokeOverprint());
  // "OP" without "op" would set both.
  if (strokeOverprint || (given & GOTransparencyState::kFillOverprint) ||
      wanted.GetFillOverprint() != current.GetFillOverprint())
    GetPendingExtGState().SetFillOverprint(wanted.GetFillOverprint());
  if ((given & GOTransparencyState::kOverprintMode) || wanted.GetOverprintMode() != current.GetOverprintMode())
    GetPendingExtGState().SetOverprintMode(wanted.GetOverprintMode());
  // From here on `given` isn't consulted, so in glyphs, too, the difference alone decides.
  if (wanted.GetTextKnockout() != current.GetTextKnockout())
    GetPendingExtGState().SetTextKnockout(wanted.GetTextKnockout());
  if (wanted.GetBlackGeneration() != current.GetBlackGeneration())
    GetPendingExtGState().SetBlackGeneration(wanted.GetBlackGeneration());
  if (wanted.GetUndercolorRemoval() != current.GetUndercolorRemoval())
    GetPendingExtGState().SetUndercolorRemoval(wanted.GetUndercolorRemoval());
  if (wanted.GetTransferFunctions() != current.GetTransferFunctions())
    GetPendingExtGState().SetTransferFunctions(wanted.GetTransferFunctions());
  if (wanted.GetHalftone() != current.GetHalftone()) GetPendingExtGState().SetHalftone(wanted.GetHalftone());
  if (wanted.GetHalftonePhase() != current.GetHalftonePhase())
    GetPendingExtGState().SetHalftonePhase(wanted.GetHalftonePhase());
  // An origin that isn't set leaves the one in force, as does a null compensation below.
  if (wanted.GetHalftoneOrigin() && wanted.GetHalftoneOrigin() != current.GetHalftoneOrigin())
    GetPendingExtGState().SetHalftoneOrigin(*wanted.GetHalftoneOrigin());
  const GInternedName& compensation = wanted.GetBlackPointCompensation();
  if (!compensation.IsNull() && compensation != current.GetBlackPointCompensation())
    GetPendingExtGState().SetBlackPointCompensation(compensation);
}
