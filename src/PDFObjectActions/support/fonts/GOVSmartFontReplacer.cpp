/*
 * Moves a text to another font by rewriting its codes, adjustments and font together. ReplaceFont
 * first offers the text the source font as it is, and where that isn't taken, hands the codes to
 * the normalizer, which answers through OnNormalized or OnNormalizeFailed. These callbacks aren't
 * given the text, so text_, message_ and isReplaced_ carry the state of the call to them and are
 * set before Normalize runs. Unlike these, made_ outlives the call: it pairs encodings with font
 * resources, so that later texts find the fonts made for earlier ones.
 */
#include "PDFObjectActions/support/fonts/GOVSmartFontReplacer.h"

#include <algorithm>
#include <cmath>

#include "FontLayer/encodings/GFEncodingComposite.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/elements/GOWordGaps.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

namespace {

GFEncodingNormalizerPDF::Mode NormalizerModeFor(GOVFontReplacer::Encodings encodings) {
  if (encodings == GOVFontReplacer::kAnyEncoding) return GFEncodingNormalizerPDF::kAutomatic;
  return encodings == GOVFontReplacer::kSimpleOnly ? GFEncodingNormalizerPDF::kSimpleOnly
                                                   : GFEncodingNormalizerPDF::kCompositeOnly;
}

// Texts keep the kind of font that the source has: a Type 0 source asks for composite encodings,
// any other for simple ones.
GOVFontReplacer::Encodings EncodingsLike(const GOFontResource& font) {
  return font.GetFontKind() == GOFontResource::kType0 ? GOVFontReplacer::kCompositeOnly : GOVFontReplacer::kSimpleOnly;
}

GFFont ProgramOrNone(const GOFontResource& font) { return font.HasFont() ? font.GetFontRef() : GFFont(); }

}  // namespace

GOVSmartFontReplacer::GOVSmartFontReplacer(const GString& name, const GFFont& font, bool embed, Encodings encodings,
                                           bool checkMetrics, bool keepWidth)
    : GOVFontReplacer(checkMetrics, keepWidth),
      GFEncodingNormalizerPDF(NormalizerModeFor(encodings), GOGetFontModuleState()->Top()),
      name_(name),
      program_(font),
      embed_(embed) {}

GOVSmartFontReplacer::GOVSmartFontReplacer(const GSharedObject<GOFontResource>& source, bool eitherKind,
                                           bool checkMetrics, bool keepWidth)
    : GOVSmartFontReplacer(GOVGetFontName(*source), ProgramOrNone(*source), source->IsEmbedded(),
                           eitherKind ? kAnyEncoding : EncodingsLike(*source), checkMetrics, keepWidth) {
  source_ = source;
  // Listed from the start, so that texts which already use the source need no replacement.
  made_.push_back({source->GetEncoding(), source});
}

bool GOVSmartFontReplacer::NeedsReplacement(const GOTextBase& text) const {
  return std::ranges::none_of(made_, [&](const Made& made) { return made.font == text.GetFont(); });
}

// Without a font the result is false and the message stays as it was; otherwise the message is
// overwritten, with an empty one if there is nothing to tell. A message can come with success,
// too, as when the width has changed but need not be kept.
bool GOVSmartFontReplacer::ReplaceFont(GOTextBase& text, GString& message) {
  if (!text.GetFont()) return false;
  text_ = &text;
  message_ = GString();
  isReplaced_ = false;
  GOTryFontStep([&] {
    if (IsUnreadable(text)) {
      message_ = GOTextBase::GetFontErrorText(GOTextBase::kCodesToUnicode);
      return;
    }
    // The text is replaced by now or goes on to the normalizer; in that case OnNormalized sets
    // isReplaced_ once the text has been rewritten.
    isReplaced_ = TakeSource();
    if (!isReplaced_) Normalize(text.CollectCodes(), text.GetFont()->GetEncoding(), program_, embed_, false);
  });
  text_ = nullptr;
  message = message_;
  return isReplaced_;
}

bool GOVSmartFontReplacer::TakeSource() {
  // A font object belongs to one document, and its writing direction has to suit the text;
  // otherwise the normalizer has to find another way.
  if (!source_ || source_->GetObject().GetDoc() != text_->GetFont()->GetObject().GetDoc() ||
      source_->IsVertical() != text_->IsVertical())
    return false;
  GOTextBase::FontError error;
  // The error of a refusal is dropped, since the normalizer still gets its turn; one that comes
  // with success is passed on.
  if (!text_->ReplaceFontFull(source_, !checkMetrics_, keepWidth_, error)) return false;
  message_ = GOTextBase::GetFontErrorText(error);
  return true;
}

// All checks come before the first change, so a text that is refused keeps its strings, its
// adjustments and its font.
bool GOVSmartFontReplacer::OnNormalized(const GBuffer& bytes, const GSharedObject<const GFEncoding>& encoding,
                                        bool isChanged) {
  constexpr double kTolerableWidthChange = 5;
  GTable<GCharCode> codes;
  if (!encoding || !encoding->SplitCodes(bytes, codes)) return false;
  const auto isMissing = [&](const GCharCode& code) { return encoding->CheckGlyph(code) == GFEncoding::kGlyphMissing; };
  if (checkMetrics_ && std::ranges::any_of(codes, isMissing)) {
    message_ = GOTextBase::GetFontErrorText(GOTextBase::kMissingMetrics);
    return false;
  }
  const GOTextImp strings = CutLikeText(codes, *encoding);
  GPoint start, end;
  text_->GetBaseline(start, end);
  // Both lengths are in the space of the content: a baseline of 200 may become 204, but 206 counts
  // as changed. This refuses the text only if widths must be kept, else it just leaves the
  // message.
  if (!GDoubleEqual(MeasureAdvance(strings, *encoding), std::hypot(end.x - start.x, end.y - start.y),
                    kTolerableWidthChange)) {
    message_ = GOTextBase::GetFontErrorText(GOTextBase::kWidthChanged);
    if (keepWidth_) return false;
  }

  // Font resources hold clones of the encoding, so those made earlier with it, in whatever
  // document, don't see that it has changed until they are given a fresh clone.
  if (isChanged) {
    for (const Made& made : made_) {
      if (made.encoding == encoding) made.font->SetEncoding(encoding->Clone(), true);
    }
  }
  // Fetched before the strings are touched, because this throws if no font can be made.
  const GSharedObject<GOFontResource> font = GetOrCreateFontResource(encoding, text_->GetFont()->GetObject().GetDoc());
  // Surplus strings go from the end, and the others are overwritten in place by their index.
  const std::int32_t count = strings.GetStringCount();
  while (text_->GetStringCount() > count) text_->RemoveStringAt(text_->GetStringCount() - 1);
  for (std::int32_t i = 0; i < count; ++i) {
    text_->SetString(i, strings.GetString(i));
    text_->SetAdjustment(i, strings.GetAdjustment(i));
  }
  text_->SetFont(font);
  return isReplaced_ = true;
}

void GOVSmartFontReplacer::OnNormalizeFailed() {
  // For other reasons the message stays, which may be one that OnNormalized left when it refused.
  if (GetFailureReason() == kTextUnreadable) message_ = GOTextBase::GetFontErrorText(GOTextBase::kCodesToUnicode);
  if (GetFailureReason() == kNotInFont) message_ = GOTextBase::GetFontErrorText(GOTextBase::kUnicodeToCodes);
}

// Many producers write the gaps between words as adjustments, so each string keeps its own characters. Only where
// these can't be told apart does the text become one string.
GOTextImp GOVSmartFontReplacer::CutLikeText(const GTable<GCharCode>& codes, const GFEncoding& encoding) const {
  const GSharedObject<GFEncoding> old = text_->GetFont()->GetEncoding();
  GOTextImp strings, before;
  std::int32_t used = 0;
  for (std::int32_t i = 0; i < text_->GetStringCount(); ++i) {
    GBuffer converted, string;
    GTable<GCharCode> own;
    // Each string is converted by itself just to learn how many new codes it takes; the codes
    // written come from those of the normalizer. If two strings convert to 3 and 2 codes, they get
    // codes 0 to 2 and 3 to 4.
    encoding.ConvertFrom(GBuffer(text_->GetString(i)), *old, converted);
    encoding.SplitCodes(converted, own);
    for (const std::int32_t end = used + own.GetCount(); used < end; ++used) {
      // Past the end nothing is added, but the count goes on, so that the comparison below notices
      // the difference.
      if (used < codes.GetCount()) encoding.AppendCode(codes[used], string);
    }
    strings.AddAdjustment(text_->GetAdjustment(i));
    strings.AppendString(string.View(), {});
    before.AppendString(text_->GetString(i), {});
  }
  // Too many or too few codes mean that the strings can't be cut. The old text is joined in the
  // same way, so that both sides still correspond, and only the first adjustment is kept.
  if (used != codes.GetCount()) {
    GBuffer all;
    encoding.AppendCodes(codes, all);
    strings.Clear();
    strings.AddAdjustment(text_->GetAdjustment(0));
    strings.AppendString(all.View(), {});
    before.Clear();
    before.AppendString(text_->CollectCodes().View(), {});
  }
  // Word spacing applies in PDF to the single-byte code 32 alone, so a space can gain or lose it
  // with the new encoding. It is passed in the unit of the adjustments.
  GOKeepWordGaps(strings, encoding, before, *old, text_->GetWordSpacingPerFontSize() / GOTextImp::kAdjustmentUnit);
  return strings;
}

// The length of the baseline that the text would have, in the space of its content.
double GOVSmartFontReplacer::MeasureAdvance(const GOTextImp& strings, const GFEncoding& encoding) const {
  // A gap is added only once another glyph follows. So neither an adjustment before the first
  // glyph nor the spacing after the last one counts: two glyphs give two widths and one character
  // spacing.
  const bool isVertical = encoding.GetWritingMode() != 0;
  const double unit = text_->GetFontSize() * GOTextImp::kAdjustmentUnit;
  double length = 0, gap = 0;
  bool hasBegun = false;
  for (std::int32_t i = 0; i < strings.GetStringCount(); ++i) {
    // Positive adjustments move the next glyph back, against the writing direction.
    gap -= strings.GetAdjustment(i) * unit;
    GTable<GCharCode> codes;
    encoding.SplitCodes(GBuffer(strings.GetString(i)), codes);
    for (const GCharCode& code : codes) {
      const GFGlyphRef glyph = encoding.GetGlyph(code);
      if (std::exchange(hasBegun, true)) length += gap;
      length += (isVertical ? glyph.GetVerticalDisplacement() : glyph.GetWidth()) * unit;
      gap = text_->GetCharSpacing() + (code.View() == " " ? text_->GetWordSpacing() : 0);
    }
  }
  const GMatrix matrix = text_->GetTextMatrix().Then(text_->GetMatrix());
  // Horizontal scaling has no effect on vertical text, whose displacements are mostly negative;
  // hence the absolute value.
  return std::fabs(length * (isVertical ? std::hypot(matrix.c, matrix.d)
                                        : text_->GetHorizontalScaling() * std::hypot(matrix.a, matrix.b)));
}

GSharedObject<GOFontResource> GOVSmartFontReplacer::GetOrCreateFontResource(
    const GSharedObject<const GFEncoding>& encoding, const GADoc& doc) {
  // The same encoding may be listed once for each document, so both have to agree.
  for (const Made& made : made_) {
    if (made.encoding == encoding && made.font->GetObject().GetDoc() == doc) return made.font;
  }
  GSharedObject<GOFontResource> font;
  const bool isComposite = dynamic_cast<const GFEncodingComposite*>(encoding.Get()) != nullptr;
  // A clone of the source keeps its other entries, but that works only if the new encoding is of
  // the same kind, simple or composite.
  if (source_ && isComposite == (source_->GetFontKind() == GOFontResource::kType0)) {
    GOCloneStrategyDeepRes strategy(doc);
    font = GSharedObject<GOFontResource>(static_cast<GOFontResource*>(source_->Clone(strategy).Get()));
    font->SetEncoding(encoding->Clone(), true);
  } else {
    font = GOObjectFactory::GetInstance()->CreateFontResourceForEncoding(
        name_, *encoding, doc, embed_ ? GOEmbeddingMode::kEmbedded : GOEmbeddingMode::kNotEmbedded);
  }
  if (!font) throw GOException(GException::kGeneral);
  // The shared encoding is listed, not the clone that the font holds, since later lookups compare
  // with the one the normalizer passes. No null font gets here, so the loops over the list needn't
  // check.
  made_.push_back({encoding, font});
  return font;
}
