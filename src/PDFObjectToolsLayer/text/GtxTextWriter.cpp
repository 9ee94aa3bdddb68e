/*
 * Measures text into lines of runs and later turns the runs into text objects. Measure cleans the
 * text, puts it into writing order, finds an advance for each unit, has GtxBreakLines choose the
 * ends, and then builds the runs of each line from left to right. Glyphs are looked up once for
 * each character and kept in glyphs_. A run names its font by its index in fonts_, which only
 * grows, so lines must be placed by the writer that measured them.
 */
#include "PDFObjectToolsLayer/text/GtxTextWriter.h"

#include <algorithm>
#include <numeric>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectToolsLayer/text/GtxBreakLines.h"
#include "PDFObjectToolsLayer/text/GtxJoinedLine.h"
#include "PDFObjectToolsLayer/text/GtxWritingOrder.h"

namespace {

constexpr char16_t kSpace = u' ', kUnknown = u'?';

bool IsSurrogate(char16_t unit) { return unit >= 0xD800 && unit <= 0xDFFF; }

// With plain spaces for tabs and other control characters, and one "?" for each character outside the basic plane.
std::u16string GetPlainUnits(const GString& text) {
  std::u16string units;
  const std::int32_t count = text.GetCharCount();
  units.reserve(static_cast<std::size_t>(count));
  for (std::int32_t i = 0; i < count; ++i) {
    const char16_t unit = text.GetChar(i);
    // CR before LF is dropped and a lone CR becomes LF, so that the rest of the code has just one
    // line end to look for.
    if (unit == u'\r') {
      if (i + 1 == count || text.GetChar(i + 1) != u'\n') units += u'\n';
    } else if (IsSurrogate(unit)) {
      // The first half of a pair gives the "?" and the second nothing: D83D DE00 becomes a single
      // "?".
      if (unit < 0xDC00) units += kUnknown;
    } else {
      units += unit < kSpace && unit != u'\n' ? kSpace : unit;
    }
  }
  return units;
}

GString MakeText(const std::u16string& units) {
  GBuffer buffer;
  for (const char16_t unit : units) buffer.AppendUInt16(unit);
  return GString(std::move(buffer), GUnicodeEncoding::GetInstance());
}

// What a font shows that lacks a space which is narrow or keeps its line whole, or such a hyphen.
char16_t GetPlainUnit(char16_t unit) {
  constexpr char16_t kNoBreakSpace = 0xA0, kNarrowNoBreakSpace = 0x202F, kNoBreakHyphen = 0x2011;
  const bool isSpace = unit == kNoBreakSpace || unit == kNarrowNoBreakSpace || (unit >= 0x2000 && unit <= 0x200A);
  return isSpace ? kSpace : unit == kNoBreakHyphen ? u'-' : unit;
}

bool IsWordPart(char16_t unit) {
  return (unit >= u'0' && unit <= u'9') || (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
}

// A number, a file name and "don't" stay whole where they can.
GtxBreakKind GetBreakKind(const std::u16string& text, std::size_t at) {
  const char16_t unit = text[at];
  if (unit == kSpace) return GtxBreakKind::kSpace;
  // In "3.14" the point stands between two digits and is a plain character. In "end. Next" a space
  // follows it, so the line may end there, and in "and/or" it may end behind the slash, which is
  // not among the joining signs.
  const bool joins = unit == u'.' || unit == u',' || unit == u':' || unit == u'\'';
  const bool isInside = at > 0 && at + 1 < text.size() && IsWordPart(text[at - 1]) && IsWordPart(text[at + 1]);
  return GtxIsWordBreak(unit) && !(joins && isInside) ? GtxBreakKind::kWordBreak : GtxBreakKind::kCharacter;
}

}  // namespace

GtxTextWriter::GtxTextWriter(const Font& font, double size, double lineGap, const GOColor& color)
    : fonts_{font},
      size_(size),
      lineGap_(lineGap),
      color_(color),
      otherFonts_(std::make_unique<GtxEmptyFontIterator>()) {}

void GtxTextWriter::SetOtherFonts(std::unique_ptr<GtxFontIterator> fonts) {
  otherFonts_ = std::move(fonts);
  // A character that became "?" may be found in the new fonts. fonts_ stays as it is, because
  // lines measured before refer to it by index.
  glyphs_.clear();
}

// Characters.

bool GtxTextWriter::FindGlyph(std::uint16_t unit, std::size_t font, Glyph& glyph) const {
  const GOFontResource& resource = *fonts_[font];
  const GSharedObject<GFEncoding> encoding = resource.GetEncoding();
  GBuffer bytes;
  if (!encoding->UnicodeToCode(unit, bytes)) return false;
  const GCharCode code(bytes);
  if (encoding->CheckGlyph(code) == GFEncoding::kGlyphMissing) return false;
  // The CMap of a Chinese font also knows Japanese characters that its program lacks, and shows as a box.
  std::int32_t gid;
  if (unit != kSpace && encoding->GetGlyphID(code, gid) && gid == 0) return false;
  // The font matrix takes the displacement to a share of the font size: 500 with a factor of 0.001
  // at size 12 is an advance of 6.
  glyph = {font, std::string(bytes.View()), resource.GetDisplacement(code).x * resource.GetFontMatrix().a * size_};
  return true;
}

GtxTextWriter::Glyph GtxTextWriter::ChooseGlyph(std::uint16_t unit) {
  Glyph glyph{0, "", 0};
  // An empty code and no advance mark a character that shows nothing. It has to be caught before
  // the search, which could end with a "?" for it.
  if (GtxWritingOrder::IsInvisible(unit)) return glyph;
  for (std::size_t i = 0; i < fonts_.size(); ++i) {
    if (FindGlyph(unit, i, glyph)) return glyph;
  }
  // A plain space or hyphen is preferred to a special one from another font. The call can't go on
  // for ever, since both stand for themselves in GetPlainUnit.
  if (const char16_t plain = GetPlainUnit(unit); plain != unit) return GetGlyph(plain);
  // To ask the program first saves embedding a font that can't help.
  for (otherFonts_->Reset(); otherFonts_->Next();) {
    GFFont program;
    std::int32_t gid = 0;
    if (!otherFonts_->GetFontHandle(program) || !program.GetGlyphIndexForUnicode(GCharCode(unit), 0, gid) || gid <= 0)
      continue;
    const Font font = otherFonts_->GetFontResource();
    // A font that is already in the list was tried above without success.
    if (std::find(fonts_.begin(), fonts_.end(), font) != fonts_.end()) continue;
    // The font stays in the list even if the glyph isn't found after all, and is then asked
    // directly for later characters.
    fonts_.push_back(font);
    if (FindGlyph(unit, fonts_.size() - 1, glyph)) return glyph;
  }
  if (unit != kUnknown) return GetGlyph(kUnknown);
  return glyph;  // a font without any letters shows nothing
}

// The reference stays good while further glyphs are added, as the map doesn't move its elements;
// SetOtherFonts ends it.
const GtxTextWriter::Glyph& GtxTextWriter::GetGlyph(std::uint16_t unit) {
  if (const auto known = glyphs_.find(unit); known != glyphs_.end()) return known->second;
  Glyph glyph = ChooseGlyph(unit);
  return glyphs_.emplace(unit, std::move(glyph)).first->second;
}

// Lines.

std::vector<GtxTextWriter::Part> GtxTextWriter::CutByFont(const std::u16string& text, std::size_t start,
                                                          std::size_t end) {
  std::vector<Part> parts;
  for (std::size_t i = start; i < end; ++i) {
    const Glyph& glyph = GetGlyph(text[i]);
    const bool isShown = !glyph.code.empty();  // what joins letters or keeps them apart is not
    // Characters that show nothing stay in the part before them, so the parts cover the range
    // without gaps, and a joiner isn't torn from its letters.
    if (parts.empty() || (isShown && parts.back().font != glyph.font)) parts.push_back({i, i, glyph.font});
    parts.back().end = i + 1;
  }
  return parts;
}

// A line that ends between letters that belong together would misspell them.
std::vector<double> GtxTextWriter::GetAdvances(const std::u16string& text, std::size_t start, std::size_t end) {
  std::vector<double> advances;
  for (const Part& part : CutByFont(text, start, end)) {
    const std::u16string units = text.substr(part.start, part.end - part.start);
    std::vector<double> joined;
    if (!GtxWritingOrder::NeedsJoiningFont(units) ||
        GtxJoinLine(MakeText(units), fonts_[part.font], size_, &joined).empty()) {
      // A failed attempt may have left some advances behind.
      joined.clear();
      for (const char16_t unit : units) joined.push_back(GetGlyph(unit).advance);
    }
    // There must be one advance for each unit, because Measure takes the number of glyphs so far
    // as the index into the text.
    joined.resize(units.size());
    advances.insert(advances.end(), joined.begin(), joined.end());
  }
  return advances;
}

void GtxTextWriter::AppendText(const std::u16string& text, std::size_t font, bool isFromRight, Line& line) {
  std::vector<double> advances;
  if (GtxWritingOrder::NeedsJoiningFont(text) && !GtxJoinLine(MakeText(text), fonts_[font], size_, &advances).empty()) {
    // A joined run carries its text instead of codes, and PlaceLine has it shaped again.
    line.runs.push_back({font, "", std::accumulate(advances.begin(), advances.end(), 0.0), text});
    return;
  }
  // Write can put joined forms in place of letters, and these may come from another font than the
  // part was cut for. So the font is taken from each glyph and not from the parameter.
  for (const char16_t unit : GtxWritingOrder::Write(text, isFromRight)) {
    const Glyph& glyph = GetGlyph(unit);
    if (glyph.code.empty()) continue;
    if (line.runs.empty() || line.runs.back().font != glyph.font || !line.runs.back().joined.empty())
      line.runs.push_back({glyph.font, "", 0});
    line.runs.back().codes += glyph.code;
    line.runs.back().width += glyph.advance;
  }
}

void GtxTextWriter::AppendLine(const GtxWritingOrder& text, std::size_t start, std::size_t end, Lines& lines) {
  while (end > start && text.GetText()[end - 1] == kSpace) --end;
  Line& line = lines.emplace_back();
  for (const GtxWritingOrder::Stretch& stretch : text.GetStretches(start, end)) {
    std::vector<Part> parts = CutByFont(text.GetText(), stretch.start, stretch.end);
    // Runs are kept from left to right, while the parts come in reading order. In a stretch from
    // the right the part that is read first has to be added last.
    if (stretch.isFromRight) std::ranges::reverse(parts);
    for (const Part& part : parts)
      AppendText(text.GetText().substr(part.start, part.end - part.start), part.font, stretch.isFromRight, line);
  }
  for (const Run& run : line.runs) line.width += run.width;
}

GtxTextWriter::Lines GtxTextWriter::Measure(const GString& text, double width) {
  Lines lines;
  // The text may change its length here, by composing and joining. All indices below therefore
  // count in the text of the order, not in the one given.
  const GtxWritingOrder order(GetPlainUnits(text));
  const std::u16string& units = order.GetText();
  for (std::size_t start = 0; start < units.size();) {
    // The last line may have no LF. "a" with LF at the end is one line, while "a", two LF and "b"
    // give three, the middle one empty.
    const std::size_t end = std::min(units.find(u'\n', start), units.size());
    std::vector<GtxBreakGlyph> glyphs;
    for (const double advance : GetAdvances(units, start, end))
      glyphs.push_back({advance, GetBreakKind(units, start + glyphs.size())});
    std::size_t lineStart = start;
    for (const std::size_t lineEnd : GtxBreakLines(glyphs, width)) {
      AppendLine(order, lineStart, start + lineEnd, lines);
      lineStart = start + lineEnd;
    }
    start = end + 1;
  }
  return lines;
}

GtxTextWriter::Line GtxTextWriter::MeasureLine(const GString& text) {
  std::u16string units = GetPlainUnits(text);
  std::replace(units.begin(), units.end(), u'\n', kSpace);
  Lines lines;
  const GtxWritingOrder order(std::move(units));
  // Adds a line even for an empty text, so there is one to take below.
  AppendLine(order, 0, order.GetText().size(), lines);
  return std::move(lines.front());
}

double GtxTextWriter::GetHeight(const Lines& lines) const {
  const double count = static_cast<double>(lines.size());
  // There is one gap fewer than lines: three lines of size 10 with gaps of 2 are 34 high.
  return lines.empty() ? 0 : count * size_ + (count - 1) * lineGap_;
}

void GtxTextWriter::Place(const Lines& lines, double left, double right, double top, Alignment alignment,
                          GOContent& content) const {
  double y = top - size_;
  for (const Line& line : lines) {
    // The values 0, 1 and 2 become shares of 0, 1/2 and 1 of the free room. A line of 100 between
    // 0 and 200 starts at 0, 50 or 100; one that is too wide sticks out by the same shares.
    const double share = static_cast<double>(alignment) / 2;
    PlaceLine(line, {left + (right - left - line.width) * share, y}, 0, content);
    y -= size_ + lineGap_;
  }
}

void GtxTextWriter::PlaceLine(const Line& line, const GPoint& start, double degrees, GOContent& content) const {
  const GMatrix turned = GMatrix::Rotation(degrees).Then(GMatrix::Translation(start.x, start.y));
  double x = 0;
  for (const Run& run : line.runs) {
    std::vector<std::unique_ptr<GOText>> texts;
    if (!run.joined.empty()) {
      texts = GtxJoinLine(MakeText(run.joined), fonts_[run.font], size_);
    } else {
      texts.push_back(std::make_unique<GOText>(run.codes, fonts_[run.font]));
      texts.back()->SetFontSize(size_);
    }
    for (std::unique_ptr<GOText>& text : texts) {
      text->SetFillColor(color_);
      // The order matters: first the text's own place, then the way along the unturned line, and
      // last the turn and the move to the start. Moved along after the turn, the runs would leave
      // the slanted baseline.
      text->SetMatrix(text->GetMatrix().Then(GMatrix::Translation(x, 0)).Then(turned));
      content.AppendObject(std::move(text));
    }
    x += run.width;
  }
}

GRect GtxTextWriter::GetTurnedBounds(const Line& line, double degrees) const {
  GFFont program;
  const bool isKnown = fonts_.front()->GetFont(program);
  const double em = size_ / 1000;
  // Ascent and descent are in thousandths: 800 and -200 at size 10 reach from -2 to 8. They are
  // those of the writer's own font, even where runs use others; without a program the box goes
  // from the baseline up by the size.
  GRect bounds{0, isKnown ? program.GetDescent() * em : 0, line.width, isKnown ? program.GetAscent() * em : size_};
  return bounds.Transform(GMatrix::Rotation(degrees));
}
