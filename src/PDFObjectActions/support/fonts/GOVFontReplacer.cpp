/*
 * Chooses how a font is put on texts, and carries out the plain way, in which one finished font is
 * given to each text as it is. The factories always return a replacer; where no font can be used,
 * it is one that refuses each text. Before a replacement the text is tested for codes that don't
 * tell its characters, because these would be carried over wrongly. Reasons for a refusal travel
 * back in the message, beside the false result.
 */
#include "PDFObjectActions/support/fonts/GOVFontReplacer.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/fonts/GOVLetterShapes.h"
#include "PDFObjectActions/support/fonts/GOVSmartFontReplacer.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

namespace {

const GText kIncompatibleWritingMode{4310060, "Incompatible writing mode"};
const GText kReplacementDoesNotExist{4310063, "Font does not exist"};

// The order of the tests matters. A subset or marked font is used as it is, even if embedded, and
// must not reach the smart replacer. Next come fonts with a program at hand. A font without one is
// accepted only if no program is required, and its metrics are then checked; otherwise the answer
// is a failing replacer.
std::unique_ptr<GOVFontReplacer> ChooseFontReplacer(const GSharedObject<GOFontResource>& font, bool eitherKind,
                                                    bool programRequired, bool keepWidth) {
  if (font && (font->IsSubset() || font->IsMarked()))
    return std::make_unique<GOVSingleFontReplacer>(font, !programRequired, keepWidth);
  if (font && (font->IsEmbedded() || font->HasFont()))
    return std::make_unique<GOVSmartFontReplacer>(font, eitherKind, programRequired, keepWidth);
  if (font && !programRequired) return std::make_unique<GOVSingleFontReplacer>(font, true, keepWidth);
  return std::make_unique<GOVFailingFontReplacer>(kReplacementDoesNotExist.ToString());
}

}  // namespace

std::unique_ptr<GOVFontReplacer> GOVFontReplacer::CreateForFontName(const GString& name, const GFFont& font, bool embed,
                                                                    Encodings encodings, bool checkMetrics,
                                                                    bool keepWidth) {
  if (font.IsEmpty()) return std::make_unique<GOVFailingFontReplacer>(kReplacementDoesNotExist.ToString());
  return std::make_unique<GOVSmartFontReplacer>(name, font, embed, encodings, checkMetrics, keepWidth);
}

std::unique_ptr<GOVFontReplacer> GOVFontReplacer::CreateForFontResource(const GSharedObject<GOFontResource>& font,
                                                                        bool eitherKind, bool programRequired,
                                                                        bool keepWidth) {
  // Set beforehand, so that a step that breaks off still leaves a replacer to return, one without
  // a reason.
  std::unique_ptr<GOVFontReplacer> replacer = std::make_unique<GOVFailingFontReplacer>();
  GOTryFontStep([&] { replacer = ChooseFontReplacer(font, eitherKind, programRequired, keepWidth); });
  return replacer;
}

// Considers only embedded TrueType fonts that have no Encoding entry and no ToUnicode map, since
// either of these could tell the characters. One suspicious code is enough.
bool GOVFontReplacer::IsMereNumbers(const GOTextBase& text) {
  const GOFontResource& font = *text.GetFont();
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  if (font.GetFontKind() != GOFontResource::kTrueType || !font.IsEmbedded() || !font.HasFont() ||
      font.GetDictionary().Contains("Encoding"_name) || !GOVIsEncodedByProgram(font) || encoding->HasToUnicodeCMap())
    return false;
  const GFFont program = font.GetFontRef();
  return GOVAnyCode(text, [&](const GCharCode& code) {
    constexpr std::uint32_t kFirstNumber = 0x80;  // ASCII text mostly keeps its codes
    constexpr std::int32_t kByUnicodeMap = 0;
    std::int32_t gid;
    GBuffer name;
    // The glyph must have no name by the Unicode map. Then code 0x85 counts at once, while 0x41
    // counts only if the font draws other signs. That question is asked once for each revision of
    // the font, and only when such a low code turns up.
    return encoding->GetGlyphID(code, gid) && !program.GetGlyphNameForGID(gid, kByUnicodeMap, name) &&
           (code.ToNumber() >= kFirstNumber || drawsOtherSigns_.Get(font, [&] { return GOVDrawsOtherSigns(font); }));
  });
}

bool GOVFontReplacer::HasTurnedBrackets(const GOTextBase& text) {
  const GOFontResource& font = *text.GetFont();
  // In vertical writing they lie on their side.
  if (!font.IsEmbedded() || !font.HasFont() || font.IsVertical()) return false;
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  return GOVAnyCode(text, [&](const GCharCode& code) {
    GBuffer units;
    GFGlyphRef glyph;
    // A code that stands for several units, such as a ligature, is passed over, as there is no
    // single character to compare the glyph with.
    return encoding->CodeToUnicode(code, units) && units.GetUnitCount() == 1 && encoding->FindGlyph(code, glyph) &&
           GOVIsTurnedBracket(glyph, units.GetUnit(0));
  });
}

bool GOVSingleFontReplacer::NeedsReplacement(const GOTextBase& text) const { return text.GetFont() != font_; }

bool GOVSingleFontReplacer::ReplaceFont(GOTextBase& text, GString& message) {
  // Stays false when the step returns early or breaks off, which tells the caller that the text is
  // unchanged.
  bool isReplaced = false;
  GOTryFontStep(
      [&] {
        if (font_->IsVertical() != text.IsVertical()) {
          message = kIncompatibleWritingMode.ToString();
          return;
        }
        // A text without a font skips this test and the next, as both read its present font.
        if (text.GetFont() && IsUnreadable(text)) {
          message = GOTextBase::GetFontErrorText(GOTextBase::kCodesToUnicode);
          return;
        }
        // A font belongs to one document, so it is cloned into that of the text. The clone takes
        // the place of font_: after a first text from document B, further texts from B need no
        // clone. This comes after the refusals, so a refused text causes no cloning.
        if (text.GetFont() && text.GetFont()->GetObject().GetDoc() != font_->GetObject().GetDoc()) {
          GOCloneStrategyMergeRes strategy(text.GetFont()->GetObject().GetDoc());
          font_ = GSharedObject<GOFontResource>(static_cast<GOFontResource*>(strategy.CloneResource(font_).Get()));
        }
        GOTextBase::FontError error;
        // The flag is passed inverted: with checkMetrics_ set, this argument is false.
        isReplaced = text.ReplaceFontFull(font_, !checkMetrics_, keepWidth_, error);
        message = GOTextBase::GetFontErrorText(error);
      },
      message);
  return isReplaced;
}
