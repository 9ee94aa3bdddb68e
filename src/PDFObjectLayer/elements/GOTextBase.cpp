/*
 * Edits, measures and hit-tests a text made of strings of codes in one text state. Changes go
 * through ChangeStrings, ChangeTextState or SetTextState, and OnModified then drops the cached
 * extent and glyph count and marks the content object. Measuring walks the glyphs with
 * GOTextIterator. The extent is cached along the text's own axes and placed by the text matrix and
 * the matrix on request, so a new matrix of the content object needs no new measure.
 * ReplaceFontFull goes round the setters: it swaps the new strings and state in, compares widths,
 * and calls OnModified once they stay.
 */
#include "PDFObjectLayer/elements/GOTextBase.h"

#include <cmath>
#include <string>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOPlacedBox.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/elements/GOWordGaps.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// In units of the content space: a width of 100 may become 104 without a report, but not 106.
constexpr double kTolerableWidthChange = 5;

// Tries the direct way from one encoding to the other first, then the way over Unicode. The error
// tells which half of that detour failed: reading the old codes or finding new ones.
GOTextBase::FontError RecodeString(const GBuffer& codes, const GFEncoding& from, const GFEncoding& to, GBuffer& out) {
  if (to.ConvertFrom(codes, from, out) == GEncoding::kComplete) return GOTextBase::kNoFontError;
  GBuffer units;
  if (from.ToUnicode(codes, units) != GEncoding::kComplete) return GOTextBase::kCodesToUnicode;
  const bool encoded = to.ConvertFrom(units, *GUnicodeEncoding::GetInstance(), out) == GEncoding::kComplete;
  return encoded ? GOTextBase::kNoFontError : GOTextBase::kUnicodeToCodes;
}

// Two tests are needed because a box that lies wholly inside the quad meets none of its edges.
bool GlyphBoxMeetsQuad(const GRect& box, const GQuad& quad) {
  return quad.ContainsRect(box) || quad.EdgesMeetRect(box);
}

}  // namespace

GOTextBase::GOTextBase(GOTextImp strings, const GOStateRef<GOTextState>& state)
    : strings_(std::move(strings)), textState_(state) {}

GOTextBase::GOTextBase(std::string_view codes, const GSharedObject<GOFontResource>& font)
    : textState_(GOGraphicsState::GetDefaultInstance().GetTextState()) {
  textState_.Write().SetFont(font);
  strings_.AppendString(codes, GMatrix());
}

GOTextBase::GOTextBase(const GOTextBase& source) = default;

// Unlike the plain copy, this leaves the caches unset, so the clone is measured anew with the
// state that the strategy gives it.
GOTextBase::GOTextBase(const GOTextBase& source, GOCloneStrategy& strategy)
    : strings_(source.strings_), textState_(source.textState_.Clone(strategy)) {}

GOTextBase::~GOTextBase() = default;

// Throws without a font, since the codes have no meaning apart from its encoding.
GBuffer GOTextBase::Encode(const GString& text, const GSharedObject<GOFontResource>& font) {
  if (!font) throw GOSimpleException(GOCode::kNoFontSet);
  return text.ToBuffer(font->GetEncoding().Get());
}

void GOTextBase::OnModified() {
  hasExtent_ = false;
  glyphCount_ = kNotCounted;
  AsContentObject().MarkContentModified();
}

// The caches are dropped before the caller makes its change. Use the reference at once: a measure
// taken between this call and the change would be cached and stay behind as stale.
GOTextImp& GOTextBase::ChangeStrings() {
  OnModified();
  return strings_;
}

GOTextState& GOTextBase::ChangeTextState() {
  OnModified();
  return textState_.Write();
}

void GOTextBase::SetTextState(const GOGraphicsState& state) {
  textState_ = state.GetTextState();
  OnModified();
}

void GOTextBase::ApplyToGraphicsState(GOGraphicsState& state) const {
  state.SetTextState(textState_);
  state.SetMatrix(GetMatrix());
}

void GOTextBase::AppendStringAfterAdjustment(std::string_view codes, double adjustment) {
  // The order matters: the appended string takes over the adjustment that stands last at that
  // moment.
  AddAdjustment(adjustment);
  AppendString(codes);
}

void GOTextBase::InsertAdjustmentAt(std::int32_t index, std::int32_t byteOffset, double adjustment) {
  // A copy, because SetString below ends the life of the view while its second half is still
  // needed.
  const std::string codes(GetString(index));
  if (byteOffset < 1) {
    SetAdjustment(index, GetAdjustment(index) + adjustment);
  } else if (static_cast<std::size_t>(byteOffset) >= codes.size()) {
    SetAdjustment(index + 1, GetAdjustment(index + 1) + adjustment);
  } else {
    SetString(index, std::string_view(codes).substr(0, byteOffset));
    // Cutting "abcd" at byte 1 leaves "ab" shortened to "a", with "bcd" as the next string and the
    // adjustment before it. SetString has already dropped the caches, so the strings may be
    // changed directly here.
    strings_.InsertStringAt(index + 1, std::string_view(codes).substr(byteOffset), adjustment);
  }
}

bool GOTextBase::GetUnicodeText(GString& text) const {
  GBuffer units;
  if (!GetFont() || GetFont()->GetEncoding()->ToUnicode(CollectCodes(), units) != GEncoding::kComplete) return false;
  text = GString(std::move(units), GUnicodeEncoding::GetInstance());
  return true;
}

std::int32_t GOTextBase::GetGlyphCount() const {
  if (glyphCount_ == kNotCounted) glyphCount_ = GOTextIterator::CountGlyphs(*this);
  return glyphCount_;
}

bool GOTextBase::IsVertical() const { return GetFont() && GetFont()->IsVertical(); }

// The length of (c, d) is what one unit of height becomes, so a rotation doesn't count: size 12
// under a scaling by 2 gives 24.
double GOTextBase::GetRenderedFontSize() const {
  const GMatrix matrix = GetTextMatrix().Then(GetMatrix());
  return GetFontSize() * std::hypot(matrix.c, matrix.d);
}

// The font size itself stays and the text matrix takes the factor: a text that renders at 24 and
// is to render at 36 is scaled by 1.5. The scaling comes before the old matrix, which keeps the
// start in place. A rendered size of 0 gives an infinite factor or NaN, and nothing is changed.
void GOTextBase::SetRenderedFontSize(double size) {
  const double factor = size / GetRenderedFontSize();
  if (std::isfinite(factor)) SetTextMatrix(GMatrix::Scaling(factor, factor).Then(GetTextMatrix()));
}

// The font matrix brings the cap height out of glyph space: 700 with a font matrix of 0.001 and
// size 10 gives 7. A negative font size still gives a positive height.
double GOTextBase::GetRenderedCapHeight() const {
  if (!GetFont()) return 0;
  const GMatrix matrix = GetFont()->GetFontMatrix().Then(GetTextMatrix()).Then(GetMatrix());
  return std::fabs(GetFont()->GetCapHeight() * GetFontSize()) * std::hypot(matrix.c, matrix.d);
}

// Along the text's own axes the glyphs stand where they would from the identity, which a singular text matrix has no
// inverse to lead back to.
std::optional<GRect> GOTextBase::MeasureGlyphs() const {
  GRect extent;
  for (GOTextIterator glyph(*this, GMatrix()); glyph.Next();) {
    std::optional<GRect> box = glyph.GetGlyphBox();
    // One glyph of unknown size leaves the whole extent unknown, since a box around the others
    // would be too small.
    if (!box) return std::nullopt;
    if (!box->IsEmpty()) extent.AddRect(box->Transform(glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix())));
  }
  return extent;
}

// A quad rather than a rectangle, so that a rotated text keeps a tight outline.
GQuad GOTextBase::PlaceExtent(const GRect& extent) const {
  GQuad quad;
  GQuad::FromRect(quad, extent);
  return quad.Transform(GetTextMatrix().Then(GetMatrix()));
}

std::optional<GQuad> GOTextBase::GetExtentQuad() const {
  if (!hasExtent_) {
    // A Type 3 font may parse its glyphs for their boxes, on behalf of this text.
    const auto guard = GOContextGuard::GOContextGuardElement(const_cast<GOTextBase*>(this)->AsContentObject());
    // An unknown extent is cached as well, which is why hasExtent_ stands beside the optional. If
    // measuring throws, the flag stays false and the next call tries again.
    extent_ = MeasureGlyphs();
    hasExtent_ = true;
  }
  return extent_ ? std::optional(PlaceExtent(*extent_)) : std::nullopt;
}

GQuad GOTextBase::GetRoughQuad() const {
  if (const std::optional<GQuad> extent = GetExtentQuad()) return *extent;
  GRect line;
  // A piece of the line takes the glyph matrix alone, without the font matrix that a glyph's box
  // needs.
  for (GOTextIterator glyph(*this, GMatrix()); glyph.Next();)
    line.AddRect(glyph.GetPieceOfLine().Transform(glyph.GetGlyphMatrix()));
  return PlaceExtent(line);
}

GRect GOTextBase::GetBounds(GOBoundsMode mode) const {
  std::optional<GQuad> extent = GetExtentQuad();
  // The quad is taken to the wanted space before its bounds are, as bounds of bounds would grow
  // under a rotation.
  return extent ? extent->Transform(GOContextStack::GetMatrixToSpace(mode)).GetBounds() : GOPlacedBox::kEverywhere;
}

bool GOTextBase::GetBaseline(GPoint& start, GPoint& end) const {
  GOTextIterator glyph(*this);
  if (!glyph.Next()) return false;
  const bool vertical = IsVertical();
  // In horizontal text the origin goes through the font matrix, which may move it.
  const auto getOrigin = [&] { return vertical ? glyph.GetOrigin() : GPoint().Transform(glyph.GetFontMatrix()); };
  start = getOrigin().Transform(glyph.GetGlyphMatrix()).Transform(GetMatrix());
  do {
    // Overwritten glyph by glyph, so the last one's end remains. The matrix of the content object
    // is applied once, after the loop.
    end = getOrigin();
    end.x += vertical ? 0 : glyph.GetGlyphWidth();
    end.y += glyph.GetVerticalAdvance();
    end.Transform(glyph.GetGlyphMatrix());
  } while (glyph.Next());
  end.Transform(GetMatrix());
  return true;
}

bool GOTextBase::IntersectsQuadEx(const GQuad& quad, bool interior) const {
  return GlyphsMeetQuad(quad, interior, GOGraphicsState::GetDefaultInstance().GetLineState().Get());
}

bool GOTextBase::GlyphsMeetQuad(const GQuad& quad, bool filled, const GOLineState* stroke) const {
  const auto guard = GOContextGuard::GOContextGuardElement(const_cast<GOTextBase*>(this)->AsContentObject());
  std::optional<GOStrokeStyle> style;
  if (stroke) style = GOStrokeStyle::Of(*stroke);
  GPathData placed;
  // Points at `placed`, which the loop refills, so that one GOPainted serves all glyphs.
  const GPathData* const subPaths[] = {&placed};
  const GOPainted painted{subPaths, GetMatrix(), filled ? kGONonzero : kGONoFill, style ? &*style : nullptr};
  for (GOTextIterator glyph(*this); glyph.Next();) {
    const GMatrix placement = glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix());
    // Boxes need the matrix applied here, while for outlines GOPainted brings it. The box becomes
    // an upright rectangle in the content space, so a rotated glyph may count a little beyond its
    // true box.
    const auto boxMeetsQuad = [&](GRect box, const GMatrix& toText) {
      return GlyphBoxMeetsQuad(box.Transform(toText.Then(GetMatrix())), quad);
    };
    if (const GPathData* outline = glyph.GetGlyphOutline()) {
      // With neither fill nor stroke an outline can't be met; glyphs without an outline still
      // count by their box.
      if (outline->IsEmpty() || (!filled && !stroke)) continue;
      // Copied, since the outline belongs to the iterator's side and must not be moved.
      placed = *outline;
      placed.Transform(placement);
      if (GOPathMeetsQuad(painted, quad)) return true;
    } else if (const std::optional<GRect> box = glyph.GetGlyphBox();
               box ? boxMeetsQuad(*box, placement) : boxMeetsQuad(glyph.GetPieceOfLine(), glyph.GetGlyphMatrix())) {
      return true;
    }
  }
  return false;
}

// Needs a font that isn't null. Recoding works on a copy of the strings, so an error there returns
// before the text is touched.
bool GOTextBase::ReplaceFontFull(const GSharedObject<GOFontResource>& font, bool ignoreMissingMetrics,
                                 bool revertOnWidthChange, FontError& error) {
  error = GetFont() ? kNoFontError : kCodesToUnicode;
  if (error != kNoFontError) return false;
  const GSharedObject<GFEncoding> from = GetFont()->GetEncoding(), to = font->GetEncoding();
  GOTextImp strings = strings_;
  GBuffer codes;
  for (std::int32_t i = 0; i < GetStringCount(); ++i) {
    error = RecodeString(GBuffer(GetString(i)), *from, *to, codes);
    if (error == kNoFontError && !ignoreMissingMetrics && font->HasUnavailableGlyphs(codes)) error = kMissingMetrics;
    if (error != kNoFontError) return false;
    strings.SetString(i, codes.View());
  }
  // The word spacing is handed over in the unit of adjustments: 2 at font size 10 is 0.2 of the
  // size, hence 200.
  GOKeepWordGaps(strings, *to, strings_, *from, GetWordSpacingPerFontSize() / GOTextImp::kAdjustmentUnit);

  // The new text is tried in place, and nobody is told until it stays.
  const GRect oldBounds = GetBounds(kGOContentSpace);
  GOStateRef<GOTextState> state = textState_;
  state.Write().SetFont(font);
  // Serves both ways, in and back. The extent belongs to the strings and font that leave, so it is
  // dropped each time. The glyph count isn't asked for in between, and OnModified resets it if the
  // new text stays.
  const auto exchange = [&] {
    std::swap(strings_, strings);
    std::swap(textState_, state);
    hasExtent_ = false;
  };
  exchange();
  try {
    const GRect bounds = GetBounds(kGOContentSpace);
    // Where either text has unbounded bounds there are no widths to compare, and the new font is
    // accepted.
    if (!oldBounds.IsUnbounded() && !bounds.IsUnbounded() &&
        !GDoubleEqual(oldBounds.GetWidth(), bounds.GetWidth(), kTolerableWidthChange))
      error = kWidthChanged;
  } catch (...) {
    // Measuring the new font may throw; the old text is put back before the exception goes on.
    exchange();
    throw;
  }
  if (error == kWidthChanged && revertOnWidthChange) {
    exchange();
    return false;
  }
  // From here `error` may still be kWidthChanged, as a notice beside the true result.
  OnModified();
  return true;
}

GString GOTextBase::GetFontErrorText(FontError error) {
  const auto conversion = [](std::int32_t from, std::int32_t to) {
    return GLngMessage(GOCode::kFontConversion).AddArgMessageNumber(from).AddArgMessageNumber(to).ToString();
  };
  switch (error) {
    case kMissingMetrics:
      return GLngMessage(GOCode::kFontMetricsMissing).ToString();
    case kCodesToUnicode:
      return conversion(GOCode::kFontCharCodes, GOCode::kFontUnicode);
    case kUnicodeToCodes:
      return conversion(GOCode::kFontUnicode, GOCode::kFontCharCodes);
    case kWidthChanged:
      return GLngMessage(GOCode::kTextWidthChanged).ToString();
    default:
      return {};
  }
}

bool GOTextBase::CheckIdentityCodes() const {
  // The check of the kind is what allows the cast below.
  if (!GetFont() || GetFont()->GetFontKind() != GOFontResource::kType0) return false;
  const auto encoding = static_cast<const GOType0FontResource&>(*GetFont()).GetCompositeEncoding();
  std::string name;
  encoding->GetCMap().GetCMapName(name);
  if ((name != "Identity-H" && name != "Identity-V") || encoding->IsIdentityCollection()) return false;
  // Works on a copy, so the font keeps its ToUnicode CMap.
  GFEncodingComposite withoutMap(*encoding);
  withoutMap.ClearToUnicodeCMap();
  GBuffer text, textWithoutMap;
  encoding->ToUnicode(CollectCodes(), text);
  withoutMap.ToUnicode(CollectCodes(), textWithoutMap);
  return text != textWithoutMap;
}

void GOTextBase::ProcessFontResource(GOVisitor& visitor) {
  constexpr GOObjectTypeSet kFonts =
      GOObjectTypeSet::Of(GOObjectKind::kFontResource) | GOObjectTypeSet::Of(GOObjectKind::kSimpleFontResource) |
      GOObjectTypeSet::Of(GOObjectKind::kType0FontResource) | GOObjectTypeSet::Of(GOObjectKind::kType1FontResource) |
      GOObjectTypeSet::Of(GOObjectKind::kType3FontResource) | GOObjectTypeSet::Of(GOObjectKind::kTrueTypeFontResource) |
      GOObjectTypeSet::Of(GOObjectKind::kMMFontResource) | GOObjectTypeSet::Of(GOObjectKind::kType3GlyphContent);
  // Glyph contents of Type 3 fonts are in the set because a visitor reaches them through the font.
  if (!visitor.GetProcessingStrategy().AcceptsTypes(kFonts)) return;
  GORebind(visitor, AsContentObject(), GetFont().Get(), [&](const auto& font) { SetFont(font); });
}
