/*
 * Joins the codes and font of a text with the line and colour state that paint it. The
 * constructors take these states from a graphics state, the default one if none is given, and
 * ImportGraphicsState and ExportGraphicsState exchange them later. Accept leads a visitor through
 * clipping, soft mask, colour spaces and font before the text itself, and any of these steps may
 * replace what the text refers to. Changes of colour or line go through ChangeColorState and
 * ChangeLineState, which mark the content as modified.
 */
#include "PDFObjectLayer/elements/GOText.h"

#include <cmath>
#include <numbers>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

GOText::GOText() : GOText(GOTextImp(), GOGraphicsState::GetDefaultInstance()) {}

GOText::GOText(std::string_view codes, const GSharedObject<GOFontResource>& font)
    : GOTextBase(codes, font),
      line_(GOGraphicsState::GetDefaultInstance().GetLineState()),
      color_(GOGraphicsState::GetDefaultInstance().GetColorState()) {}

GOText::GOText(const GCharCode& code, const GSharedObject<GOFontResource>& font) : GOText(code.View(), font) {}

// The encoded codes live only until the delegated constructor returns, so the view must not be
// kept beyond it.
GOText::GOText(const GString& text, const GSharedObject<GOFontResource>& font)
    : GOText(Encode(text, font).View(), font) {}

GOText::GOText(const GString& text, const GOGraphicsState& state) : GOText(GOTextImp(), state) {
  // The font that encodes the text comes from the state, so the text starts empty and gets its
  // codes once the font is set.
  AppendString(Encode(text, GetFont()).View());
}

GOText::GOText(GOTextImp strings, const GOGraphicsState& state)
    : GOElement(state),
      GOTextBase(std::move(strings), state.GetTextState()),
      line_(state.GetLineState()),
      color_(state.GetColorState()) {}

GOText::GOText(const GOTextBase& shape, const GOGraphicsState& state)
    : GOElement(state), GOTextBase(shape), line_(state.GetLineState()), color_(state.GetColorState()) {
  // The look comes from the state, but the place in the marked content stays that of the shape.
  SetMarkedContentState(shape.AsContentObject().GetMarkedContentState());
  SetMarkIndex(shape.AsContentObject().GetMarkIndex());
}

// The colours are cloned through the strategy, as they refer to colour spaces; the line state is
// taken over directly.
GOText::GOText(const GOText& source, GOCloneStrategy& strategy)
    : GOElement(source, strategy),
      GOTextBase(source, strategy),
      line_(source.line_),
      color_(source.color_.Clone(strategy)) {}

GOText::~GOText() = default;

std::unique_ptr<GOContentObject> GOText::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOText>(*this, strategy);
}

void GOText::Accept(GOVisitor& visitor) {
  constexpr GOObjectTypeSet kClips = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kClippingObjects);
  constexpr GOObjectTypeSet kColors = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kColorSpaces) |
                                      GOObjectTypeSet::Of(GOObjectKind::kPatternResource) |
                                      GOObjectTypeSet::Of(GOObjectKind::kTilingPatternContent);
  if (!HasCodes()) return;
  std::optional<GOStateRef<GOColorState>> colors;
  // Kept from before the steps below, which may replace the colour spaces, so that KeepGlyphColors
  // can compare.
  if (GOShowsDrawings(*this)) colors = color_;
  const GOObjectTypeSet& wanted = visitor.GetProcessingStrategy().GetTypeMask();
  if (wanted.Meets(kClips)) ProcessClipping(visitor);
  ProcessSoftMask(visitor);
  if (wanted.Meets(kColors)) visitor.Guard([&] { ProcessColorResources(visitor); });
  visitor.Guard([&] { ProcessFontResource(visitor); });
  visitor.Guard([&] { visitor.VisitText(*this); });
  // Asked again because the visit may have changed the font, and KeepGlyphColors casts it to a
  // Type 3 font.
  if (colors && GOShowsDrawings(*this)) visitor.Guard([&] { KeepGlyphColors(visitor, **colors); });
}

// Glyphs may give colours without a space, which are of the text's.
void GOText::KeepGlyphColors(GOVisitor& visitor, const GOColorState& before) {
  if (before.GetFillColor().GetColorSpace() == GetFillColor().GetColorSpace() &&
      before.GetStrokeColor().GetColorSpace() == GetStrokeColor().GetColorSpace())
    return;
  GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  const GSharedObject<GOFontResource> font = GetFont();
  const GAReplacementMap& replacements = strategy.GetReplacementMap();
  // Another text with this font may have had it replaced already; that replacement is then used
  // instead of making a second one.
  if (const auto known = replacements.find(font->GetObject()); known != replacements.end()) {
    SetFont(GOObjectFactory::GetInstance()->GetFontResource(GADict::FromObject(known->second)));
  } else if (const auto changed = static_cast<GOType3FontResource&>(*font).RegenerateWithSpaces()) {
    // Registered so that later texts with the same font find it above. When nothing was
    // regenerated, the font stays.
    strategy.AddReplacement(*font, *changed, false);
    SetFont(changed);
  }
}

void GOText::ProcessColorResources(GOVisitor& visitor) {
  const GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  // A colour space is visited only if the text may paint with it: the fill space under option B,
  // the stroke space under option C.
  const GOTextPaint paint = GOTextPaint::AtMost(*this);
  if (paint.isFilled && strategy.GetOptionB() && !GOIsBorrowedColor(GetFillColor(), true)) {
    GORebind(visitor, *this, GetFillColor().GetColorSpace().Get(),
             [&](const auto& space) { SetFillColorSpace(space); });
  }
  if (paint.isStroked && strategy.GetOptionC() && !GOIsBorrowedColor(GetStrokeColor(), false)) {
    GORebind(visitor, *this, GetStrokeColor().GetColorSpace().Get(),
             [&](const auto& space) { SetStrokeColorSpace(space); });
  }
}

GRect GOText::GetBoundingBox(GOBoundsMode mode) const {
  GRect box = GOTextBase::GetBounds(kGOContentSpace);
  // An unbounded box is returned as it is, without margin or matrix.
  if (box.IsUnbounded()) return box;
  if (IsStroked()) {
    // Half the line lies outside the outline: a box from 10 to 20 with a width of 4 becomes 8 to
    // 22. The width is that of content space, so the margin is added before the change to another
    // space.
    const double margin = std::fabs(GetTransformedLineWidth()) / 2;
    box = {box.x0 - margin, box.y0 - margin, box.x1 + margin, box.y1 + margin};
  }
  return mode == kGOContentSpace ? box : box.Transform(GOContextStack::GetMatrixToSpace(mode));
}

GRect GOText::GetRoughBox(GOBoundsMode mode) const {
  const GRect box = GetBoundingBox(mode);
  // Falls back on the rough quad where the exact box has no bounds.
  return box.IsUnbounded() ? GetRoughQuad().Transform(GOContextStack::GetMatrixToSpace(mode)).GetBounds() : box;
}

bool GOText::Intersects(const GQuad& quad) const {
  // Unpainted text is tested by its outline; otherwise only what is filled or stroked counts.
  if (!IsFilled() && !IsStroked()) return IntersectsQuadEx(quad, false);
  return GlyphsMeetQuad(quad, IsFilled(), IsStroked() ? line_.Get() : nullptr);
}

// Import and export must cover the same states: text, line, colour and those of GOElement.
void GOText::ImportGraphicsState(const GOGraphicsState& state) {
  GOTextBase::SetTextState(state);
  GOElement::ImportGraphicsState(state);
  line_ = state.GetLineState();
  color_ = state.GetColorState();
}

void GOText::ExportGraphicsState(GOGraphicsState& state) const {
  GOElement::ExportGraphicsState(state);
  state.SetTextState(GetTextState());
  state.SetLineState(line_);
  state.SetColorState(color_);
}

// Measures how much the matrix stretches the diagonal (1,1), one value even where the axes differ:
// a = 1, d = 7 with b = c = 0 gives sqrt(50) / sqrt(2) = 5.
double GOText::GetLineScale() const {
  const GMatrix& matrix = GetMatrix();
  return std::hypot(matrix.a + matrix.c, matrix.b + matrix.d) / std::numbers::sqrt2;
}

void GOText::SetTransformedLineWidth(double width) {
  // With a scale of 2, a width of 3 is stored as 1.5. A matrix that flattens the diagonal to
  // nothing leaves the width unchanged.
  if (const double scale = GetLineScale(); scale > 0) SetLineWidth(width / scale);
}

// The content counts as modified once the reference is handed out, even if the caller changes
// nothing, so reading should go through the const getters.
GOColorState& GOText::ChangeColorState() {
  MarkContentModified();
  return color_.Write();
}

GOLineState& GOText::ChangeLineState() {
  MarkContentModified();
  return line_.Write();
}
