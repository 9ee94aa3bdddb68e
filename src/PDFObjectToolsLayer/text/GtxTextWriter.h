#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectToolsLayer/text/GtxFontIterator.h"

class GOContent;
class GtxWritingOrder;

// Lays out plain text in one size and colour: it measures a text first, and places the result later, or not at all. A
// character that the font lacks comes from the first of the other fonts that has it, and else becomes "?". Hebrew and
// Arabic stretches run from right to left, and Hindi and its like have their letters joined. Lengths are in points; y
// rises.
class GtxTextWriter {
 public:
  using Font = GSharedObject<GOFontResource>;
  enum class Alignment : std::int32_t { kLeft, kCenter, kRight };

  // Strings of one line, each in its own font.
  struct Run {
    std::size_t font;
    std::string codes;
    double width;
    std::u16string joined{};  // the text where the font itself joins its letters, so that the codes don't count
  };
  struct Line {
    std::vector<Run> runs;
    double width = 0;  // without the spaces at its end
  };
  using Lines = std::vector<Line>;

  GtxTextWriter(const Font& font, double size, double lineGap, const GOColor& color);

  double GetSize() const { return size_; }
  double GetLineGap() const { return lineGap_; }
  void SetTextColor(const GOColor& color) { color_ = color; }
  void SetOtherFonts(std::unique_ptr<GtxFontIterator> fonts);

  // Lines end at CR, LF and CR LF, and where the width does. An empty text has none.
  Lines Measure(const GString& text, double width);
  // All in one line.
  Line MeasureLine(const GString& text);
  // From the top to the last baseline. The first baseline lies one font size below the top, each further one a font
  // size and the line gap lower.
  double GetHeight(const Lines& lines) const;

  // Between the left and the right edge, from the top down.
  void Place(const Lines& lines, double left, double right, double top, Alignment alignment, GOContent& content) const;
  // Starts at the point, which is on the baseline.
  void PlaceLine(const Line& line, const GPoint& start, double degrees, GOContent& content) const;
  // Of the line from descent to ascent, turned about its start.
  GRect GetTurnedBounds(const Line& line, double degrees) const;

 private:
  struct Glyph {
    std::size_t font;
    std::string code;
    double advance;
  };
  struct Part {
    std::size_t start, end, font;
  };
  const Glyph& GetGlyph(std::uint16_t unit);
  bool FindGlyph(std::uint16_t unit, std::size_t font, Glyph& glyph) const;
  Glyph ChooseGlyph(std::uint16_t unit);
  void AppendLine(const GtxWritingOrder& text, std::size_t start, std::size_t end, Lines& lines);
  void AppendText(const std::u16string& text, std::size_t font, bool isFromRight, Line& line);
  std::vector<Part> CutByFont(const std::u16string& text, std::size_t start, std::size_t end);
  std::vector<double> GetAdvances(const std::u16string& text, std::size_t start, std::size_t end);

  std::vector<Font> fonts_;  // the writer's own, and then those of the others that were needed
  double size_, lineGap_;
  GOColor color_;
  std::unique_ptr<GtxFontIterator> otherFonts_;
  std::unordered_map<std::uint16_t, Glyph> glyphs_;
};
