#include "PDFObjectActions/support/fonts/GOVLetterShapes.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "FontLayer/fonts/GFGlyphFinder.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"
#include "renderer/GprBudget.h"
#include "renderer/coverage/GprOutline.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/coverage/GprScanlines.h"

namespace {

constexpr std::int32_t kGrid = 8;
// How much of each square a glyph covers that fills the grid, from the mean and with length 1.
using LetterShape = std::array<double, kGrid * kGrid>;
using Letter = std::uint32_t;  // of Latin-1

bool IsLetter(Letter c) {
  return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
         (c >= 0xC0 && c <= 0xFF && c != 0xD7 && c != 0xF7);
}

// Small capitals and fonts without small letters are Latin, too.
Letter InOtherCase(Letter c) { return c >= 'A' && c != 0xDF && c != 0xFF ? c ^ 0x20 : c; }

bool FindShape(const GFGlyphRef& glyph, LetterShape& shape) {
  GprOutline outline;
  outline.Reset(1);
  outline.AppendPath(glyph.GetOutline());
  const GRect box = GprOutline::GetBounds(outline.GetPoints());
  if (outline.IsEmpty() || !(box.GetWidth() > 0) || !(box.GetHeight() > 0)) return false;
  const double x = kGrid / box.GetWidth(), y = kGrid / box.GetHeight();
  GprBudget budget;
  GprRasterizer rasterizer(budget);
  GprScanlines covered;
  const GIntRect grid{0, 0, kGrid, kGrid};
  GprFillOutline(outline, {x, 0, 0, y, -box.x0 * x, -box.y0 * y}, GprFillRule::kNonZero, grid, rasterizer, covered);
  shape.fill(0);
  covered.ForEachSpan(grid, [&](const GprSpan& span) {
    for (std::int32_t i = span.x0; i < span.x1; ++i)
      shape[span.y * kGrid + i] = span.covers ? span.covers[i - span.x0] : span.cover;
  });
  const double mean = std::accumulate(shape.begin(), shape.end(), 0.0) / shape.size();
  for (double& value : shape) value -= mean;
  const double length = std::sqrt(std::inner_product(shape.begin(), shape.end(), shape.begin(), 0.0));
  for (double& value : shape) value /= std::max(length, 1.0);
  return true;
}

// Of the fonts that viewers put in the place of others.
std::multimap<Letter, LetterShape> FindLatinShapes() {
  std::multimap<Letter, LetterShape> shapes;
  for (const char* const name : {"Helvetica", "Times-Roman", "Times-Italic"}) {
    GFFont font;
    const GString own = GOGetStandardFontAliases(GString(name)).back();
    if (!GOObjectFactory::GetInstance()->FindFontByName(own, GOFontResourceKind::kType1, font)) continue;
    for (Letter c = '0'; c <= 0xFF; ++c) {
      std::int32_t gid;
      LetterShape shape;
      if (IsLetter(c) && font.GetGlyphIndexForUnicode(GCharCode(static_cast<std::uint16_t>(c)), 0, gid) &&
          FindShape(font.GetGlyph(gid), shape))
        shapes.emplace(c, shape);
    }
  }
  return shapes;
}

// The share of letters that the shape is more like than the one it is said to be.
double GetMisfit(Letter letter, const LetterShape& shape) {
  static const auto& shapes = *new std::multimap<Letter, LetterShape>(FindLatinShapes());
  std::map<Letter, double> likeness;
  for (const auto& [c, latin] : shapes) {
    double& best = likeness.emplace(c, -1).first->second;
    best = std::max(best, std::inner_product(shape.begin(), shape.end(), latin.begin(), 0.0));
  }
  if (!likeness.contains(letter)) return 0;
  const double own = std::max(likeness[letter], likeness[InOtherCase(letter)]);
  const auto nearer = std::ranges::count_if(likeness, [&](const auto& other) { return other.second > own; });
  return static_cast<double>(nearer) / likeness.size();
}

// What a code stands for where nothing but the encoding is known, as for another font; 0 where that isn't told.
Letter FindEncodedCharacter(const GFEncodingSimple& encoding, std::uint8_t byte) {
  const GBuffer& base = encoding.GetBaseEncodingName();
  const GEncoding* table = nullptr;
  if (base == "WinAnsiEncoding") table = GWinAnsiEncoding::GetInstance();
  if (base == "MacRomanEncoding") table = GMacRomanEncoding::GetInstance();
  GBuffer code, units;
  code.AppendByte(byte);
  if (!table || encoding.GetDifferences().Contains(byte) || table->ToUnicode(code, units) != GEncoding::kComplete)
    return 0;
  return units.GetUnitCount() == 1 ? units.GetUnit(0) : 0;
}

}  // namespace

bool GOVDrawsOtherSigns(const GOFontResource& font) {
  // Script and blackletter reach 0.16; Greek letters, which have much in common with Latin ones, 0.19, and others 0.3.
  constexpr double kMostMisfit = 0.175;
  if (!font.IsKind(GOObjectKind::kSimpleFontResource) || !font.IsEmbedded() || !font.HasFont()) return false;
  const auto encoding = static_cast<const GOSimpleFontResource&>(font).GetSimpleEncoding();
  double misfit[2] = {};  // some fonts have other signs only in the place of accented letters
  std::int32_t count[2] = {};
  std::int32_t moved = 0;  // letters that the program shows in the place of others
  for (std::int32_t code = 0; code <= 0xFF; ++code) {
    const auto byte = static_cast<std::uint8_t>(code);
    GBuffer name;
    GFGlyphRef glyph;
    LetterShape shape;
    if (encoding->CheckGlyph(GCharCode(byte)) != GFEncoding::kGlyphPresent ||
        !encoding->GetGlyphNameForByte(byte, name) || !encoding->FindGlyphForByte(byte, glyph))
      continue;
    const Letter letter = GFGetCharactersOfName(name.View()).ToNumber();
    if (!IsLetter(letter) || !FindShape(glyph, shape)) continue;
    misfit[letter > 0x7F] += GetMisfit(letter, shape);
    ++count[letter > 0x7F];
    const Letter encoded = FindEncodedCharacter(*encoding, byte);
    if (encoded && encoded != letter) ++moved;
  }
  if (2 * moved > count[0] + count[1]) return true;
  return misfit[0] > kMostMisfit * count[0] || misfit[1] > kMostMisfit * count[1];
}

bool GOVIsTurnedBracket(const GFGlyphRef& glyph, char16_t character) {
  constexpr double kClear = 0.2, kCenter = (kGrid - 1) / 2.0;  // square brackets reach 0.3, all others more
  const std::int32_t type = u_charType(character);
  const bool opens = type == U_START_PUNCTUATION || type == U_INITIAL_PUNCTUATION;
  const bool closes = type == U_END_PUNCTUATION || type == U_FINAL_PUNCTUATION;
  LetterShape shape;
  if (!(opens || closes) || !u_isMirrored(character) || !FindShape(glyph, shape)) return false;
  double openness = 0;  // how much further to the right its ends lie than its middle
  for (std::int32_t i = 0; i < kGrid * kGrid; ++i)
    openness += shape[i] * (i % kGrid - kCenter) * (std::fabs(i / kGrid - kCenter) - kGrid / 4.0);
  return (opens ? openness : -openness) < -kClear;
}
