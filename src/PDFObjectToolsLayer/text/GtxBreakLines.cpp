/*
 * Fills lines greedily in one pass over measured glyphs. They are taken word by word, each word
 * with the breaks and spaces behind it, while the width of the line so far is carried along. A
 * line ends when the next word doesn't fit, and a word too wide for a whole line is cut where the
 * line is full.
 */
#include "PDFObjectToolsLayer/text/GtxBreakLines.h"

#include <string_view>

namespace {

constexpr std::u16string_view kWordBreaks = u" !'),./:;<=>?\\]}|-";
constexpr double kRounding = 1e-6;

using Glyphs = std::vector<GtxBreakGlyph>;

// A word begins with a character behind something else.
std::size_t FindWordEnd(const Glyphs& glyphs, std::size_t start) {
  std::size_t i = start + 1;
  while (i < glyphs.size() &&
         (glyphs[i].kind != GtxBreakKind::kCharacter || glyphs[i - 1].kind == GtxBreakKind::kCharacter)) {
    ++i;
  }
  return i;
}

double SumAdvances(const Glyphs& glyphs, std::size_t start, std::size_t end) {
  double sum = 0;
  for (std::size_t i = start; i < end; ++i) sum += glyphs[i].advance + glyphs[i].spacing;
  return sum;
}

// Behind the glyphs that fit, of which there is at least one.
std::size_t FindSplit(const Glyphs& glyphs, std::size_t start, double width) {
  double sum = glyphs[start].advance;
  std::size_t i = start + 1;
  while (i < glyphs.size() && (sum += glyphs[i - 1].spacing + glyphs[i].advance) <= width) ++i;
  return i;
}

}  // namespace

bool GtxIsWordBreak(std::uint16_t unit) { return kWordBreaks.find(unit) != std::u16string_view::npos; }

std::vector<std::size_t> GtxBreakLines(const std::vector<GtxBreakGlyph>& glyphs, double width) {
  width += kRounding;
  std::vector<std::size_t> ends;
  double lineWidth = 0;
  std::size_t lineStart = 0, start = 0, wordEnd = 0;
  while (start < glyphs.size()) {
    // Behind a split, start lies inside the word, whose end still holds. With width 10 and one
    // word of five glyphs of 4, the splits fall at 2 and 4, and the ends are 2, 4 and 5.
    if (start == wordEnd) wordEnd = FindWordEnd(glyphs, start);
    std::size_t visibleEnd = wordEnd;
    while (visibleEnd > start && glyphs[visibleEnd - 1].kind == GtxBreakKind::kSpace) --visibleEnd;
    double visible = SumAdvances(glyphs, start, visibleEnd);
    if (visibleEnd > start) visible -= glyphs[visibleEnd - 1].spacing;
    std::size_t end = wordEnd;
    if (lineWidth + visible > width) {
      if (visible > width) end = FindSplit(glyphs, start, width);
      // A word that begins its line adds no end, as that would leave an empty line before it.
      if (start > lineStart) ends.push_back(lineStart = start);
      lineWidth = 0;
    }
    lineWidth += SumAdvances(glyphs, start, end);
    start = end;
  }
  // With no glyphs this gives the single end 0, so that a blank line still counts as one.
  ends.push_back(glyphs.size());
  return ends;
}
