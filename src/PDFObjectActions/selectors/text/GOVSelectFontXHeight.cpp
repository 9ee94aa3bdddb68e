/*
 * Selects texts by the height of their small letters on the page. For each font a height in glyph
 * space is found once, from the descriptor and from measured letters, and kept in the memo. The
 * matrices of the text and the page then turn it into a size, which is compared with the limit; a
 * text whose font gives no height gets the answer set for unknown ones.
 */
#include "PDFObjectActions/selectors/text/GOVSelectFontXHeight.h"

#include <cmath>

#include "FontLayer/encodings/GFEncoding.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

namespace {

// 0 when the font's program is missing or lacks all of them. Round letters are a little higher, so they come last.
double MeasureLetters(const GOFontResource& font) {
  constexpr const char* kLetters[] = {"x", "u", "v", "w", "z", "n", "r", "m", "a", "e", "o", "s", "c"};
  constexpr std::int32_t kByAnyMap = 2;
  GFFont program;
  if (!font.GetFont(program)) return 0;

  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  // The encoding is asked first, as it tells which glyphs the text's codes show. A letter with no
  // height above 0 is passed over for the next.
  for (const char* letter : kLetters) {
    GCharCode code;
    encoding->GetCodeForGlyphName(GBuffer(letter), code);
    if (code.IsEmpty() || encoding->CheckGlyph(code) != GFEncoding::kGlyphPresent) continue;
    if (const double height = encoding->GetGlyph(code).GetBBox().y1; height > 0) return height;
  }
  for (const char* letter : kLetters) {
    std::int32_t glyph;
    // A name that leads to the same glyph as index 0 has only found the glyph for missing
    // characters.
    if (!program.GetGlyphIDByName(GBuffer(letter), kByAnyMap, glyph) || program.GetGlyph(glyph) == program.GetGlyph(0))
      continue;
    if (const double height = program.GetGlyph(glyph).GetBBox().y1; height > 0) return height;
  }
  return 0;
}

// 0 when it can't be told. Office programs state 250 for every font, so the letters have to bear out what is stated.
double FindXHeightOfFont(const GOFontResource& font) {
  constexpr double kTolerance = 0.1;
  const auto state = [&](const GInternedName& entry) {
    return GOAsFontNumber(GOGetFontEntry(font.GetFontDescriptor(), entry)).value_or(0);
  };
  const double stated = state("XHeight"_name), measured = MeasureLetters(font);
  // A font of headings or figures may have no such letter, but none is that much lower than capitals.
  if (measured == 0 && stated < state("CapHeight"_name) / 2) return 0;
  // For a measured 500 a stated 480 is off by 20, within the allowed 50, and is used; a stated 250
  // is not, and 500 is returned.
  return measured == 0 || std::fabs(stated - measured) <= kTolerance * measured ? stated : measured;
}

}  // namespace

std::optional<double> GOVXHeights::MeasureXHeight(const GOTextBase& text) {
  const GOFontResource* font = text.GetFont().Get();
  const double height = font ? fonts_.Get(*font, [font] { return FindXHeightOfFont(*font); }) : 0;
  if (height == 0) return std::nullopt;
  const GMatrix toPage =
      font->GetFontMatrix().Then(text.GetTextMatrix()).Then(text.GetMatrix()).Then(GOContextStack::GetDisplayMatrix());
  const double baseline = std::hypot(toPage.a, toPage.b);
  // The determinant over the baseline's length is the height square to it, so a slant changes
  // nothing. A height of 500 at size 12 with a font matrix of 0.001 gives 500 * 12 * 0.000001 /
  // 0.001 = 6. A baseline of no length gives 0, which is a known height and gets compared.
  return baseline == 0 ? 0 : std::fabs(height * text.GetFontSize() * toPage.GetDeterminant()) / baseline;
}

GOVSelectFontXHeight::GOVSelectFontXHeight(GComparatorBase::Operator op, double xHeight, bool selectIfUnknown)
    : GOVClass({.id = 4801,
                .name = kName,
                .certify = GOVCertify::kFont | GOVCertify::kGeometry,
                .barrier = GOVBarrier::kShares}),
      operator_(op),
      xHeight_(xHeight),
      selectIfUnknown_(selectIfUnknown) {
  Ready();
}

GString GOVSelectFontXHeight::GetDescription() const {
  return kDescription.Format(GOVOperatorText(operator_), GString::FromLength(xHeight_, 3));
}

bool GOVSelectFontXHeight::SelectTextBase(GOTextBase& text) {
  const std::optional<double> height = heights_->MeasureXHeight(text);
  return height ? GOVCompareTextSizes(*height, operator_, xHeight_) : selectIfUnknown_;
}

const GOVRegistration<GOVSelectFontXHeight> kRegisterSelectFontXHeight;
