#include "PDFObjectActions/selectors/text/GOVSelectFontXHeight.h"

#include <cmath>

#include "FontLayer/encodings/GFEncoding.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

namespace {

// 0 when it can't be told.
double FindXHeightOfFont(const GOFontResource& font) {
  constexpr const char* kFlatLetters[] = {"x", "u", "v", "w", "z"};
  constexpr std::int32_t kByAnyMap = 2;
  const double stated = GOAsFontNumber(GOGetFontEntry(font.GetFontDescriptor(), "XHeight"_name)).value_or(0);
  if (!GDoubleEqual(stated, 0)) return stated;
  GFFont program;
  if (!font.GetFont(program)) return 0;

  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  for (const char* letter : kFlatLetters) {
    GCharCode code;
    encoding->GetCodeForGlyphName(GBuffer(letter), code);
    if (code.IsEmpty() || encoding->CheckGlyph(code) != GFEncoding::kGlyphPresent) continue;
    if (const double height = encoding->GetGlyph(code).GetBBox().GetHeight(); height > 0) return height;
  }
  for (const char* letter : kFlatLetters) {
    std::int32_t glyph;
    if (!program.GetGlyphIDByName(GBuffer(letter), kByAnyMap, glyph) || program.GetGlyph(glyph) == program.GetGlyph(0))
      continue;
    if (const double height = program.GetGlyph(glyph).GetBBox().GetHeight(); height > 0) return height;
  }
  return 0;
}

}  // namespace

std::optional<double> GOVXHeights::MeasureXHeight(const GOTextBase& text) {
  const GOFontResource* font = text.GetFont().Get();
  const double height = font ? fonts_.Get(*font, [font] { return FindXHeightOfFont(*font); }) : 0;
  if (height == 0) return std::nullopt;
  const GMatrix toPage =
      font->GetFontMatrix().Then(text.GetTextMatrix()).Then(text.GetMatrix()).Then(GOContextStack::GetDisplayMatrix());
  const double baseline = std::hypot(toPage.a, toPage.b);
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
