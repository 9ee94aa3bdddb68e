/*
 * Numbers the runs of digits in a line of texts and builds copies in which one run is replaced.
 * The constructor notes for each glyph the run that it belongs to, and building reads these notes
 * by position, so both have to go through texts and glyphs in the same order.
 */
#include "PDFObjectActions/support/text/GOVGrabbedTextInfo.h"

#include <cmath>
#include <utility>

#include "FontLayer/encodings/GFEncoding.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// From the start of one text to the end of another.
GPoint MeasureTextSpan(const GOText& first, const GOText& last, const GMatrix& matrix) {
  GPoint start, end, unused;
  if (!first.GetBaseline(start, unused) || !last.GetBaseline(unused, end)) return {};
  start.Transform(matrix);
  end.Transform(matrix);
  return {end.x - start.x, end.y - start.y};
}

// How far a text has grown in its own direction.
GPoint MeasureGrowth(const GPoint& span, const GPoint& oldSpan) {
  // A text that lost all its glyphs has no direction left, so the old span gives it. For spans of
  // (0, 36) now and (0, 30) before, the growth is (0, 6).
  const GPoint& along = span == GPoint() ? oldSpan : span;
  const double length = std::hypot(along.x, along.y);
  if (length == 0) return {};
  const double x = along.x / length, y = along.y / length;
  const double growth = (span.x - oldSpan.x) * x + (span.y - oldSpan.y) * y;
  return {growth * x, growth * y};
}

}  // namespace

GOVGrabbedTextInfo::GOVGrabbedTextInfo(Texts texts, const GMatrix& placement, const GMatrix& second)
    : texts_(std::move(texts)), placement_(placement), second_(second) {
  for (const auto& text : texts_) {
    for (GOTextIterator glyph(*text); glyph.Next();) {
      GString meaning;
      glyph.GetText(meaning);
      combined_ += meaning;
      const std::string letters = meaning.ToUTF8();
      const bool isDigit = letters.size() == 1 && letters[0] >= '0' && letters[0] <= '9';
      // The run is added before its number is noted, as the number is the count of runs so far.
      // The last note carries over from text to text, so a run can span several. With one glyph
      // for each character, "Page 3 of 12" gives five zeros, 1, four zeros, 2, 2.
      if (isDigit && (runOfGlyph_.empty() || runOfGlyph_.back() == 0)) runTexts_.push_back(text.get());
      runOfGlyph_.push_back(isDigit ? GetDigitRunCount() : 0);
    }
  }
}

const GOText* GOVGrabbedTextInfo::GetTextOfDigitRun(std::int32_t run) const {
  return run >= 1 && run <= GetDigitRunCount() ? runTexts_[run - 1] : nullptr;
}

bool GOVGrabbedTextInfo::CanShow(std::int32_t run, const GString& replacement) const {
  const GOText* sample = GetTextOfDigitRun(run);
  if (!sample) return true;
  const GOText trial(replacement, sample->GetFont());
  // A character that the font can't encode shows as a difference when the trial is read back. A
  // code may also have a meaning but no glyph, hence the loop below.
  if (GString shown; !trial.GetUnicodeText(shown) || shown != replacement) return false;
  for (GOTextIterator glyph(trial); glyph.Next();) {
    if (glyph.GetGlyphStatus() == GFEncoding::kGlyphMissing) return false;
  }
  return true;
}

GOVGrabbedTextInfo::Texts GOVGrabbedTextInfo::BuildReplacedTexts(std::int32_t run, const GString& replacement) const {
  Texts built;
  std::size_t position = 0;
  GPoint shift;
  // 0 marks what is no digit, so without the test for 1 a run of 0 would match all of that.
  const auto isInRun = [&] { return run >= 1 && position < runOfGlyph_.size() && runOfGlyph_[position] == run; };
  bool replaced = false;
  for (std::int32_t i = 0; i < texts_.GetCount(); ++i) {
    const GOText& first = *texts_[i];
    GOGraphicsState state;
    first.ExportGraphicsState(state);
    GOText& text = *built.Append(std::make_unique<GOText>(GOTextImp(), state));
    text.SetTextMatrix(first.GetTextMatrix());
    // A run that goes on in the next text takes that one along, when its codes mean the same.
    for (;; ++i) {
      for (GOTextIterator glyph(*texts_[i]); glyph.Next(); ++position) {
        GBuffer codes;
        // The first glyph of the run brings the whole replacement; the others leave `codes` empty
        // and drop out. When 12 becomes 7, the 7 is written at the 1 and the 2 is skipped.
        if (!isInRun()) {
          glyph.GetCharCode().ToBuffer(codes);
        } else if (!std::exchange(replaced, true)) {
          codes = GOText(replacement, first.GetFont()).CollectCodes();
        }
        if (!codes.IsEmpty()) text.AppendStringAfterAdjustment(codes.View(), glyph.GetDisplacement());
      }
      // `position` already points to the first glyph of the next text here. One in another font is
      // built by itself, and its digits of the run still drop out, as `replaced` stays true.
      if (!replaced || !isInRun() || i + 1 == texts_.GetCount() || texts_[i + 1]->GetFont() != first.GetFont()) break;
    }
    // The shift is applied after the placement, in the coordinates of the new texts. The matrix
    // has to be set before the new span is measured below, while the old span gets the placement
    // as an argument.
    text.SetMatrix(first.GetMatrix().Then(placement_).Then(GMatrix::Translation(shift.x, shift.y)));
    const GPoint growth =
        MeasureGrowth(MeasureTextSpan(text, text, {}), MeasureTextSpan(first, *texts_[i], placement_));
    shift = {shift.x + growth.x, shift.y + growth.y};
  }
  return built;
}
