/*
 * Redraws the glyphs of a Type 1 font as Type 2 charstrings and gathers them with names, widths,
 * hints and encoding in a GFCFF. Convert loads each glyph twice through FreeType: once for the
 * widths, whose most frequent value becomes the default, and once for the outline, which DrawGlyph
 * passes to a CharString. GFConvertType1ToCFF runs Convert for all glyphs, writes the program and
 * reads it back as a font. FreeType keeps one loaded glyph per face, so an outline has to be used
 * before the next is loaded.
 */
#include "FontLayer/subsetting/GFCFFFromType1.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"

#include FT_OUTLINE_H
#include FT_TYPE1_TABLES_H

namespace {

// Writes the drawing of a glyph as a Type 2 charstring. Operators of one kind that follow each other become one.
class CharString {
 public:
  // The width stands in front of the operands of the first operator, be it a move or the end. It
  // isn't counted in operands_, which would make Flush write an operator for it.
  explicit CharString(int widthDifference, bool hasWidth) {
    if (hasWidth) PutNumber(widthDifference);
  }

  void MoveTo(const FT_Vector& point) {
    // Operators follow their operands, so pending lines or curves need theirs before the operands
    // of the move.
    Flush();
    PutNumber(point.x - at_.x);
    PutNumber(point.y - at_.y);
    out_ += char{21};
    at_ = point;
  }
  void LineTo(const FT_Vector& point) {
    Begin(5, 2);
    Step(point);
  }
  void CurveTo(const FT_Vector& control1, const FT_Vector& control2, const FT_Vector& point) {
    Begin(8, 6);
    Step(control1);
    Step(control2);
    Step(point);
  }
  std::string Finish() {
    // Without any outline the operator 14 (endchar) directly follows the width, if there is one.
    Flush();
    out_ += char{14};
    return std::move(out_);
  }

 private:
  // The operand stack of Type 2 charstrings holds 48 numbers: 24 lines or 8 curves for one
  // operator.
  static constexpr int kMaxOperands = 48;

  // Must be called before the operands are put, as it may end the previous run. After 24 lines the
  // 25th would make 50 operands, so it starts a new one.
  void Begin(char op, int count) {
    if (op != op_ || operands_ + count > kMaxOperands) Flush();
    op_ = op;
    operands_ += count;
  }
  void Flush() {
    if (operands_ > 0) out_ += op_;
    operands_ = 0;
  }
  // Coordinates are relative to the previous point, control points included.
  void Step(const FT_Vector& point) {
    PutNumber(point.x - at_.x);
    PutNumber(point.y - at_.y);
    at_ = point;
  }
  // Uses the shortest form: 100 is the byte 239, 1000 becomes 250, 124 and -1000 becomes 254, 124.
  // From 1132 on, either sign, it takes 28 and two bytes.
  void PutNumber(FT_Pos value) {
    if (value >= -107 && value <= 107) {
      out_ += static_cast<char>(value + 139);
    } else if (value >= 108 && value <= 1131) {
      out_ += static_cast<char>(247 + (value - 108) / 256);
      out_ += static_cast<char>((value - 108) % 256);
    } else if (value <= -108 && value >= -1131) {
      out_ += static_cast<char>(251 + (-value - 108) / 256);
      out_ += static_cast<char>((-value - 108) % 256);
    } else {
      out_ += char{28};
      out_ += static_cast<char>(value >> 8);
      out_ += static_cast<char>(value);
    }
  }

  std::string out_;
  FT_Vector at_{0, 0};
  char op_ = 0;
  int operands_ = 0;
};

std::string DrawGlyph(FT_Outline& outline, int widthDifference, bool hasWidth) {
  CharString drawing(widthDifference, hasWidth);
  // Zeroed, so that FreeType neither shifts nor moves the coordinates. The callbacks return 0 to
  // let the decomposition go on.
  FT_Outline_Funcs functions{};
  functions.move_to = [](const FT_Vector* to, void* user) {
    static_cast<CharString*>(user)->MoveTo(*to);
    return 0;
  };
  functions.line_to = [](const FT_Vector* to, void* user) {
    static_cast<CharString*>(user)->LineTo(*to);
    return 0;
  };
  functions.conic_to = [](const FT_Vector*, const FT_Vector* to, void* user) {  // Type 1 has none
    static_cast<CharString*>(user)->LineTo(*to);
    return 0;
  };
  functions.cubic_to = [](const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* user) {
    static_cast<CharString*>(user)->CurveTo(*control1, *control2, *to);
    return 0;
  };
  FT_Outline_Decompose(&outline, &functions, &drawing);
  return drawing.Finish();
}

// Widths of all glyphs, -1 where one cannot be loaded.
std::vector<int> GetWidths(FT_Face face) {
  std::vector<int> widths;
  for (FT_Long i = 0; i < face->num_glyphs; ++i) {
    const bool loaded = GFFreeType::LoadGlyph(face, static_cast<unsigned>(i));
    widths.push_back(loaded ? static_cast<int>(face->glyph->metrics.horiAdvance) : -1);
  }
  return widths;
}

// Widths of -1 are left out. The map ascends and only a higher count replaces the best, so the
// smaller width wins a tie: 500, 500, 600, 600 gives 500. Without any width it is 0.
int GetMostFrequent(const std::vector<int>& widths) {
  std::map<int, int> counts;
  for (const int width : widths) {
    if (width >= 0) ++counts[width];
  }
  int best = 0, most = 0;
  for (const auto& [width, count] : counts) {
    if (count > most) {
      most = count;
      best = width;
    }
  }
  return best;
}

void SetText(GFCFF& font, std::uint16_t op, const char* text) {
  if (text && *text) font.top.Set(op, {double(font.AddString(text))});
}

// Needs the first private dictionary to exist, as the hints go there.
void SetFacts(const GFFont& source, FT_Face face, GFCFF& font) {
  PS_FontInfoRec info{};
  if (FT_Get_PS_Font_Info(face, &info) == 0) {
    SetText(font, kCFFNotice, info.notice);
    SetText(font, kCFFFullName, info.full_name);
    SetText(font, kCFFFamilyName, info.family_name);
    SetText(font, kCFFWeight, info.weight);
    if (info.is_fixed_pitch) font.top.Set(kCFFIsFixedPitch, {1});
  }
  if (source.GetItalicAngle() != 0) font.top.Set(kCFFItalicAngle, {source.GetItalicAngle()});
  if (std::uint16_t rights; source.GetEmbeddingFlags(rights)) {
    // CFF has no operator for embedding rights, so they travel as PostScript text: 8 becomes
    // "/FSType 8 def".
    SetText(font, kCFFPostScript, ("/FSType " + std::to_string(rights) + " def").c_str());
  }
  font.top.Set(kCFFFontBBox,
               {double(face->bbox.xMin), double(face->bbox.yMin), double(face->bbox.xMax), double(face->bbox.yMax)});
  // A thousandth is what CFF assumes without a matrix, so only other units need one: 2048 gives
  // 1/2048.
  if (face->units_per_EM != 1000) {
    const double unit = 1.0 / face->units_per_EM;
    font.top.Set(kCFFFontMatrix, {unit, 0, 0, unit, 0, 0});
  }
  GFCFFDict& hints = font.privates[0].privateDict;
  // Stem widths come in thousandths of the em and are needed in the font's units: 80 becomes
  // 163.84 at 2048 units, rounded to 164.
  const double scale = face->units_per_EM / 1000.0;
  if (source.GetStemH() > 0) hints.Set(kCFFStdHW, {std::round(source.GetStemH() * scale)});
  if (source.GetStemV() > 0) hints.Set(kCFFStdVW, {std::round(source.GetStemV() * scale)});
  if (source.IsForceBold()) hints.Set(kCFFForceBold, {1});
}

// Stores each code with the number of a glyph name, which lets several codes show one glyph.
// Glyphs whose number is 0 have no name to refer to and are left out. Needs the complete charset.
void SetEncoding(const GFFont& source, GFCFF& font) {
  std::int32_t gids[256];
  if (!source.GetBuiltInEncodingGlyphs(gids)) return;
  font.encoding = -1;
  for (int code = 0; code < 256; ++code) {
    const std::int32_t gid = gids[code];
    if (gid > 0 && gid < static_cast<std::int32_t>(font.charset.size()) && font.charset[gid] != 0) {
      font.moreCodes.emplace_back(static_cast<std::uint8_t>(code), font.charset[gid]);
    }
  }
}

}  // namespace

// Glyphs that aren't wanted or can't be loaded lose their drawing but cause no failure; null is
// returned, after an error in the report, when the face is given up or no glyph has a width.
std::unique_ptr<GFCFF> GFCFFFromType1::Convert(GFReport& report,
                                               const std::function<bool(std::int32_t)>& isWanted) const {
  GFFontImp& source = static_cast<GFFontImp&>(*font_.GetImp());
  FT_Face face = source.GetFace();
  const std::vector<int> widths = GetWidths(face);
  const int usual = GetMostFrequent(widths);

  auto font = std::make_unique<GFCFF>();
  font_.GetPostScriptName(font->name);
  font->privates.emplace_back();
  font->privates[0].privateDict.Set(kCFFDefaultWidthX, {double(usual)});
  std::string registry, ordering;
  std::int32_t supplement;
  const bool isCIDKeyed = font_.GetCIDSystemInfo(registry, ordering, supplement);
  if (isCIDKeyed) {
    font->top.Set(kCFFROS, {double(font->AddString(registry)), double(font->AddString(ordering)), double(supplement)});
    // Glyph numbers serve as CIDs below, so their count is the number of CIDs.
    font->top.Set(kCFFCIDCount, {double(face->num_glyphs)});
  }
  SetFacts(font_, face, *font);

  std::unordered_map<std::string, std::uint16_t> names;
  for (std::int32_t gid = 0; gid < source.GetGlyphCount(); ++gid) {
    const int width = widths[static_cast<std::size_t>(gid)];
    const bool isDrawn = width >= 0 && (!isWanted || gid == 0 || isWanted(gid));
    // A CID-keyed program may have gaps, as the charset tells the CID of each glyph. Otherwise an
    // empty glyph takes the place, so that glyph numbers stay the same.
    if (isCIDKeyed && !isDrawn && gid > 0) continue;
    GBuffer name;
    std::uint16_t number = isCIDKeyed ? static_cast<std::uint16_t>(gid) : 0;
    if (!isCIDKeyed && isDrawn && gid > 0 && font_.GetGlyphNameForGID(gid, 2, name)) {
      // AddString would add a repeated name again, so the map hands out the number it got the
      // first time.
      const auto [place, added] = names.emplace(name.ToStdString(), 0);
      if (added) place->second = font->AddString(name.View());
      number = place->second;
    }
    font->charset.push_back(number);
    if (isDrawn && GFFreeType::LoadGlyph(face, static_cast<unsigned>(gid))) {
      // No nominal width is set, so it counts as 0 and the difference is the width itself. A glyph
      // of the usual width omits it and gets the default.
      font->glyphs.push_back(font->Keep(DrawGlyph(face->glyph->outline, width, width != usual)));
    } else {
      // A lone endchar: no drawing and the default width. The literal lives as long as the process
      // and needs no Keep.
      font->glyphs.push_back("\x0e");
    }
  }
  if (!isCIDKeyed) SetEncoding(font_, *font);
  if (GFFreeType::IsGivenUp(face) || std::all_of(widths.begin(), widths.end(), [](int width) { return width < 0; })) {
    report.AddError(GLngMessage(GFErrorCode::kFontFormat));
    return nullptr;
  }
  return font;
}

// A font that already holds CFF is returned without conversion; an empty one or one of another
// kind throws.
GFFontCFF GFConvertType1ToCFF(const GFFont& font) {
  if (font.IsEmpty() || !GFFontType1::CanHold(font)) {
    if (font.IsEmpty() || !GFFontCFF::CanHold(font)) throw GFException(GFErrorCode::kNoCFFConversion);
    return GFFontCFF(font);
  }
  GFReportException report;
  const std::unique_ptr<GFCFF> converted = GFCFFFromType1(GFFontType1(font)).Convert(report);
  GBuffer program;
  if (!converted || !GFCFFToCFF(*converted).Write(program, report)) throw GFException(GFErrorCode::kFontFormat);
  GMemoryInStream stream(std::move(program));
  const GFFontCFF result(stream);
  if (result.IsEmpty()) throw GFException(GFErrorCode::kNoCFFConversion);
  return result;
}
