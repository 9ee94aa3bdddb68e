// The operators that paint, each after those for the state of its object.

#include <cmath>
#include <optional>

#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/content/GOContentWriter.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAScalars.h"

namespace {

std::string_view GetPaintOperator(GOFillMode fill, bool stroked) {
  switch (fill) {
    case kGOEvenOdd:
      return stroked ? "B*\n" : "f*\n";
    case kGONonzero:
      return stroked ? "B\n" : "f\n";
    default:
      return stroked ? "S\n" : "n\n";
  }
}

bool TakesFillColor(const GOText& text) { return GOTextPaint::AtMost(text).isFilled; }
bool TakesFillColor(const GOPath& path) { return path.IsFilled(); }
bool TakesStrokeColor(const GOText& text) { return GOTextPaint::AtMost(text).isStroked; }
bool TakesStrokeColor(const GOPath& path) { return path.IsStroked(); }

// Some viewers draw the lines of a cell, such as a hatch, with the dashes and ends in force where it fills something.
template <class Painted>
bool TakesLineState(const Painted& element) {
  if (element.IsStroked()) return true;
  const GOColorSpaceRef& space = element.GetColorState()->GetFillColor().GetColorSpace();
  return TakesFillColor(element) && space && !space->IsNonPattern() &&
         space->GetFamily() != GOColorSpaceResource::kShadingPattern;
}

// Ghostscript makes a gray mask too light when a color other than gray is set behind it.
bool NeedsFillFirst(const GOElement& element) { return element.GetTransparencyState()->GetSoftMask() != nullptr; }

// Without resources of its own it uses those around it.
bool MayUsePatterns(const GOForm& form) {
  const std::optional<GADict> resources = GAFind<GADict>(form.GetStream().GetDict(), "Resources"_name);
  return !resources || GAFind<GADict>(*resources, "Pattern"_name);
}

}  // namespace

void GOContentWriter::EnterObject(const GOElement& element, BothSides<bool> inherits) {
  LeaveMarks(element);
  if (isPage_ && lastSaveEnd_ != output_.GetLength()) objectStarts_.push_back(output_.GetLength());
  UnwindForObject(element, inherits);
  WriteClipChanges(element);
  WriteMarkedContentChanges(element, marksAroundText_);
}

// `line` is null for objects that draw none, `fill` for those that take no color or whose mask doesn't need it.
void GOContentWriter::WriteObjectPrologue(const GOElement& element, const GOLineState* line, BothSides<bool> inherits,
                                          const GOStateRef<GOColorState>* fill) {
  EnterObject(element, inherits);
  if (fill) WriteColorChange(kFill, *fill);
  WriteExtGStateChanges(element.GetTransparencyState(), line ? line->GetStrokeAdjustment() : Top().strokeAdjustment,
                        inherits);
  WriteMatrixChange(element.GetMatrix());
  WriteRenderingIntentChange(*element.GetTransparencyState());
}

template <class Painted>
void GOContentWriter::WritePaintPrologue(const Painted& element) {
  const GOStateRef<GOColorState>& colors = element.GetColorState();
  const bool takesFill = TakesFillColor(element), takesStroke = TakesStrokeColor(element);
  const BothSides<bool> inherits = {takesFill && Inherits(element, kFill, colors->GetFillColor()),
                                    takesStroke && Inherits(element, kStroke, colors->GetStrokeColor())};
  LeaveMarks(element);
  const bool takesLineState = TakesLineState(element);
  if (!isPage_ && takesLineState)
    RestoreWhile([&](const Level& top) {
      return top.line->GetGivenParameters() & ~element.GetLineState()->GetGivenParameters();
    });
  const bool fillsFirst = takesFill && !inherits[kFill] && NeedsFillFirst(element);
  WriteObjectPrologue(element, element.GetLineState().Get(), inherits, fillsFirst ? &colors : nullptr);
  if (takesFill && !inherits[kFill]) WriteColorChange(kFill, colors);
  if (takesStroke && !inherits[kStroke]) WriteColorChange(kStroke, colors);
  if (takesLineState) WriteLineStateChanges(element.GetLineState());
  WriteFlatnessChange(*element.GetLineState());
}

void GOContentWriter::VisitPath(GOPath& path) {
  if (path.GetSubPathCount() == 0) return;
  WritePaintPrologue(path);
  WritePathData(path);
  output_.Text(GetPaintOperator(path.GetFillMode(), path.IsStroked()));
}

void GOContentWriter::VisitText(GOText& text) {
  if (text.GetStringCount() == 0) return;
  const bool showsThrough = !text.GetTransparencyState()->IsOpaque();
  if (showsThrough) marksAroundText_ = GetMarksAroundTextObject(text);
  if (lastTextEnd_ != output_.GetLength()) lastTextEnd_ = -1;
  WritePaintPrologue(text);
  if (GOShowsDrawings(text)) WriteLineStateChanges(text.GetLineState());
  marksAroundText_.Reset();
  const GSharedObject<GOMarkedContentState> outside = markedContent_;
  std::optional<double> advance;
  if (!showsThrough || !ReopenTextObject(text)) {
    advance = ContinueLine(text);
    if (!advance) output_.Text("BT\n");
  }
  WriteMarkedSequenceChanges(text.GetMarkedContentState());
  WriteRenderMode(GetRenderMode(*text.GetLineState()));
  WriteTextBody(text, text.GetTextMatrix(), advance);
  const std::int32_t end = output_.GetLength();
  marksInText_ = markedContent_;
  WriteMarkedSequenceChanges(outside);
  lastTextEnd_ = output_.Text("ET\n").GetLength();
  textClosingLength_ = lastTextEnd_ - end;
  textObject_ = showsThrough ? text.GetTextObject() : 0;
  placeInTextObject_ = text.GetPlaceInTextObject();
}

// In one text object, letters that overlap knock each other out, which shows where they are half-transparent. So those
// that stood in one stay in one: connected scripts and tight headlines would get dark seams. A copy, such as varnish on
// a text, must not take that one away.
bool GOContentWriter::ReopenTextObject(const GOText& text) {
  if (lastTextEnd_ < 0 || textObject_ == 0 || text.GetTextObject() != textObject_ ||
      text.GetPlaceInTextObject() <= placeInTextObject_)
    return false;
  output_.Remove(lastTextEnd_ - textClosingLength_, textClosingLength_);
  markedContent_ = marksInText_;
  if (!objectStarts_.empty() && objectStarts_.back() == lastTextEnd_) objectStarts_.pop_back();
  return true;
}

// Many writers place each letter by itself. Where this text is the next one in a line, the last text object goes on,
// and the result tells how far the text lies from the one before. Letters that overlap must not knock each other out
// that did not before, as those that overprint in two colours. What begins a line or a column is placed anew: sums of
// moves are not exact, the less so the larger the coordinates that change, and readers sort texts by where they stand.
std::optional<double> GOContentWriter::ContinueLine(const GOText& text) {
  constexpr double kSameLine = 0.00001, kNextLetter = 3, kFarOrigin = 1000;  // in font sizes
  const RenderMode mode = GetRenderMode(*text.GetLineState());
  const bool hasOneColor = mode == Top().renderMode && mode != kFillAndStrokeText;
  const GMatrix& matrix = text.GetTextMatrix();
  if (!text.GetTransparencyState()->IsOpaque() || !hasOneColor || lastTextEnd_ != output_.GetLength() ||
      matrix.a != textMatrix_.a || matrix.b != textMatrix_.b || matrix.c != textMatrix_.c || matrix.d != textMatrix_.d)
    return {};
  if (!textLine_) textLine_ = GOContentOutput::Round(textMatrix_);
  const GMatrix& line = *textLine_;
  const GMatrix move = matrix.Then(line.GetInverse());
  const double size = std::fabs(text.GetFontSize());
  const double changing = std::hypot(line.a == 0 ? 0 : line.e, line.b == 0 ? 0 : line.f);
  if (!(std::fabs(move.f) < kSameLine * size && std::fabs(move.e) < kNextLetter * size &&
        changing < kFarOrigin * size * std::hypot(line.a, line.b)) ||
      !output_.TakeBack("ET\n"))
    return {};
  if (!objectStarts_.empty() && objectStarts_.back() == lastTextEnd_) objectStarts_.pop_back();
  textLine_ = GOContentOutput::Round(GMatrix::Translation(move.e, 0)).Then(*textLine_);
  return move.e;
}

void GOContentWriter::WriteTextBody(const GOTextBase& text, const GMatrix& textMatrix, std::optional<double> advance) {
  constexpr double kLeastAdjustment = 0.0001;
  WriteTextStateChanges(text.GetTextState());
  WriteFontChange(text.GetTextState());
  if (advance) {
    output_.Number(*advance).Text("0 Td\n[");
  } else {
    output_.Matrix(textMatrix).Text("Tm\n[");
    textMatrix_ = textMatrix;
    textLine_.reset();
  }
  enum { kNothing, kString, kNumber } last = kNothing;
  // A string may end within a code, which the next one must not complete.
  const GSharedObject<GOFontResource> font = text.GetFont();
  const bool hasLongCodes = font && font->IsKind(GOObjectKind::kType0FontResource);
  for (std::int32_t i = 0; i < text.GetStringCount(); ++i) {
    if (const double adjustment = text.GetAdjustment(i); std::fabs(adjustment) > kLeastAdjustment) {
      if (last != kNothing) output_.Text(last == kString ? ")" : " ");
      output_.NumberWithoutBlank(adjustment);
      last = kNumber;
    }
    if (text.GetString(i).empty()) continue;
    if (last != kString || hasLongCodes) output_.Text(last == kString ? ")(" : "(");
    output_.StringBytes(text.GetString(i));
    last = kString;
  }
  if (last == kNothing) output_.Text("(");  // with no string at all it would be gone after the next reading
  output_.Text(last == kNumber ? "] TJ\n" : ")] TJ\n");
}

void GOContentWriter::VisitShading(GOShading& shading) {
  WriteObjectPrologue(shading);
  output_.Text(" ");
  WriteName(*shading.GetShadingResource()).Text(" sh\n");
  // Ghostscript loses a mask behind the gradient that is painted first under it, so the next object sets it anew.
  if (matrixSaveTried_ && shading.GetSoftMask()) RestoreState();
}

void GOContentWriter::VisitXObject(GOXObject& object) {
  WriteObjectPrologue(object);
  WriteName(*object.GetXObjectResource()).Text(" Do\n");
}

void GOContentWriter::VisitInlinePS(GOInlinePS& object) {
  WriteMarkedContentChanges(object);
  output_.Text("(").StringBytes(object.GetData().View()).Text(") PS\n");
}

// Images. Each closes the level it stands in.

void GOContentWriter::WriteImagePrologue(const GOImageInterface& image) {
  const GOElement& element = image.AsElement();
  const bool isMask = image.IsImageMask();
  const bool inherits = isMask && Inherits(element, kFill, image.GetMaskColor());
  const auto writeFill = [&] {
    if (isMask && !inherits) WriteColorChange(kFill, GOStateRef<GOColorState>::Make(GOColor(), image.GetMaskColor()));
  };
  EnterObject(element, {inherits, false});
  if (NeedsFillFirst(element)) writeFill();
  WriteExtGStateChanges(element.GetTransparencyState(), Top().strokeAdjustment, {inherits, false});
  writeFill();
  WriteRenderingIntentChange(*element.GetTransparencyState());
  SaveStateForMatrix();
  WriteMatrixChange(element.GetMatrix());
}

void GOContentWriter::VisitImage(GOImage& image) {
  WriteImagePrologue(image);
  WriteName(*image.GetXObjectResource()).Text(" Do\n");
  RestoreState();
}

void GOContentWriter::VisitInlineImage(GOInlineImage& image) {
  WriteImagePrologue(image);
  output_.Text("BI\n");
  GInternedName key;
  GAObject value;
  for (GADictIterator entry(image.GetDictionary()); entry.Next(key, value);) {
    if (key != "CS"_name && key != "ColorSpace"_name) output_.Name(key).Text(" ").Object(value);
  }
  if (const GOColorSpaceRef space = image.IsImageMask() ? nullptr : image.GetColorSpace())
    WriteInlineImageColorSpace(*space);
  output_.Text("ID\n").Text(image.GetEncodedData().View()).Text("\nEI\n");
  RestoreState();
}

// Only a device space and a palette over one may stand in the image itself.
void GOContentWriter::WriteInlineImageColorSpace(GOColorSpaceResource& space) {
  output_.Text("/CS ");
  const auto* const indexed = space.GetObject().IsInline() ? space.As<GOIndexedSpace>() : nullptr;
  const GOColorSpaceRef base = indexed ? indexed->GetBaseSpace() : nullptr;
  if (space.IsDevice()) {
    output_.Text("/").Text(space.GetFamilyName().View());
  } else if (base && base->IsDevice() && indexed->GetLookupObject().Is(kGAString)) {
    output_.Text("[/Indexed /").Text(base->GetFamilyName().View()).Text(" ").Number(indexed->GetHival());
    output_.Object(indexed->GetLookupObject()).Text("]");
  } else {
    WriteName(space);
  }
  output_.Text("\n");
}

// Forms.

void GOContentWriter::BeginForm(GOForm& form) {
  const GOGraphicsState state = form.GetInitialGraphicsState();
  const GOStateRef<GOColorState>& colors = state.GetColorState();
  const BothSides<bool> uses = {form.NeedsInheritedFill(), form.NeedsInheritedStroke()};
  BothSides<bool> inherits = {uses[kFill] && Inherits(form, kFill, colors->GetFillColor()),
                              uses[kStroke] && Inherits(form, kStroke, colors->GetStrokeColor())};
  EnterObject(form, inherits);
  SaveStateForMatrix();
  if (!form.IsContentModified()) {
    if (NeedsFillFirst(form) && uses[kFill] && !inherits[kFill]) WriteColorChange(kFill, colors);
    WriteExtGStateChanges(form.GetTransparencyState(), state.GetStrokeAdjustment(), inherits);
    WriteInheritedState(form, state, {uses[kFill] && !inherits[kFill], uses[kStroke] && !inherits[kStroke]});
    WriteRenderingIntentChange(*form.GetTransparencyState());
    WriteMatrixChange(form.GetMatrix());
  } else {
    // Its objects will set all the rest themselves.
    WriteExtGStateChanges(GetCompositingOf(form), Top().strokeAdjustment, inherits);
    WriteLineStateChanges(state.GetLineState());
    // A pattern lies in the space of the content that names it, and the form's own Default spaces would change what the
    // device colours of others mean: neither can be named inside the form instead.
    for (const Side side : {kFill, kStroke}) {
      const GOColorSpaceRef& space = GetColor(*colors, side).GetColorSpace();
      if (!uses[side] || inherits[side] || !space || (space->IsNonPattern() && !form.HasDefaultSpaces())) continue;
      WriteColorChange(side, colors);
      inherits[side] = true;
    }
    WriteMatrixChange(form.GetMatrix());
    UpdateForm(form, inherits);
  }
  WriteName(*form.GetXObjectResource()).Text(" Do\n");
  RestoreState();
}

// What is in force, but with the form's way of meeting what lies below it.
GOStateRef<GOTransparencyState> GOContentWriter::GetCompositingOf(const GOForm& form) {
  if (Top().transparency == form.GetTransparencyState()) return Top().transparency;
  GOStateRef<GOTransparencyState> result = Top().transparency;
  GOTransparencyState& record = result.Write();
  record.SetSmoothness(Top().smoothness);
  using State = GOTransparencyState;
  const State& own = *form.GetTransparencyState();
  const auto take = [&](State::Parameter parameter, auto get, auto set) {
    if ((own.GetGivenParameters() & parameter) || (record.*get)() != (own.*get)()) (record.*set)((own.*get)());
  };
  take(State::kFillAlpha, &State::GetFillAlpha, &State::SetFillAlpha);
  take(State::kStrokeAlpha, &State::GetStrokeAlpha, &State::SetStrokeAlpha);
  take(State::kAlphaIsShape, &State::GetAlphaIsShape, &State::SetAlphaIsShape);
  take(State::kBlendMode, &State::GetBlendModes, &State::SetBlendModes);
  // Objects set their overprint themselves, but the cells of patterns begin with that of the form.
  if (MayUsePatterns(form)) {
    take(State::kFillOverprint, &State::GetFillOverprint, &State::SetFillOverprint);
    take(State::kStrokeOverprint, &State::GetStrokeOverprint, &State::SetStrokeOverprint);
    take(State::kOverprintMode, &State::GetOverprintMode, &State::SetOverprintMode);
  }
  record.SetSoftMaskWithMatrix(form.GetSoftMask(), form.GetSoftMaskMatrix());
  if (form.IsSoftMaskNone()) record.SetSoftMaskNone();
  return result;
}

// The new stream starts from what is in force here.
void GOContentWriter::UpdateForm(GOForm& form, BothSides<bool> inherits) {
  const Level& top = Top();
  GOGraphicsState state;
  form.ExportGraphicsState(state);
  state.SetColorState(
      GOStateRef<GOColorState>::Make(top.colors[kStroke]->GetStrokeColor(), top.colors[kFill]->GetFillColor()));
  state.SetLineState(top.line);
  state.SetFlatness(top.flatness);
  state.SetStrokeAdjustment(top.strokeAdjustment);
  if (top.renderMode >= kAndClip) WriteRenderMode(kFillText);  // a state can't tell those
  state.SetTextFillMode(top.renderMode == kFillText || top.renderMode == kFillAndStrokeText ? kGONonzero : kGONoFill);
  state.SetTextStroked(top.renderMode == kStrokeText || top.renderMode == kFillAndStrokeText);
  state.SetTextState(top.spacing);
  state.SetFont(top.font->GetFont());
  state.SetFontSize(top.font->GetFontSize());
  state.SetTransparencyState(top.transparency);
  state.SetRenderingIntent(top.renderingIntent);
  state.SetSmoothness(top.smoothness);
  form.SetGraphicsState(state);
  form.SetTextClipping(false);

  struct Scope {
    Invocation outer;
    ~Scope() { invocation_ = outer; }
  } const scope{std::exchange(invocation_, {&form, colourAllowed_, inherits, Top().spacingUnknown, inGlyph_})};
  form.UpdateContent(true);
  const GOColorState& inherited = *form.GetContent()->GetInheritedColors();
  form.GetContent()->SetInheritedColors(
      GOStateRef<GOColorState>::Make(inherits[kStroke] ? inherited.GetStrokeColor() : GOColor(),
                                     inherits[kFill] ? inherited.GetFillColor() : GOColor()));
}
