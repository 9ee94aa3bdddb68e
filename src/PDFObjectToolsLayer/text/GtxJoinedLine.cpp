/*
 * Has HarfBuzz shape a line with the font's own program and turns the placed glyphs into text
 * objects. ICU first cuts the line into runs of one direction, from left to right, and these are
 * cut again by script, since the shaper takes one direction and one script at a time. The glyphs
 * then become codes of the font: those on the baseline gather in one text with corrections between
 * them, and the others get a text each.
 */
#include "PDFObjectToolsLayer/text/GtxJoinedLine.h"

#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/encodings/GFEncoding.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAScalars.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// The shaper answers in whole numbers, so the scale is made finer to keep fractions: 32000 of its
// units are 500 thousandths, and the smallest step is 1/64 of a thousandth.
constexpr std::int32_t kThousandth = 64;  // of the font size, in the units of the shaper

using ShapedFont = std::unique_ptr<hb_font_t, decltype(&hb_font_destroy)>;

// Lengths in thousandths of the font size.
struct PlacedGlyph {
  std::int32_t gid;
  std::size_t unit;  // the first that it shows
  GPoint offset;
  double advance;
};

bool HasStretchFromRight(const icu::UnicodeString& line) {
  for (std::int32_t i = 0; i < line.length(); i = line.moveIndex32(i, 1)) {
    const UCharDirection direction = u_charDirection(line.char32At(i));
    if (direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC) return true;
  }
  return false;
}

// The bytes have to outlive it.
ShapedFont OpenFont(const GBuffer& program) {
  const std::string_view bytes = program.View();
  // The blob points at the bytes without copying them. The face holds the blob and the font holds
  // the face, so both can be released here, and destroying the font frees all three.
  hb_blob_t* const blob =
      hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* const face = hb_face_create(blob, 0);
  ShapedFont font(hb_font_create(face), hb_font_destroy);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  hb_font_set_scale(font.get(), 1000 * kThousandth, 1000 * kThousandth);
  return font;
}

struct Stretch {
  std::int32_t start, end;
  hb_script_t script;
};

// Spaces, digits and the like belong to the letters before them.
std::vector<Stretch> CutByScript(const icu::UnicodeString& line, std::int32_t start, std::int32_t end) {
  // The stretch begins without a script and takes that of the first letter that has one. Digits at
  // the very start thus go with the letters behind them: "12" before Hindi letters and then "ab"
  // give two stretches, the first with the digits.
  std::vector<Stretch> stretches{{start, end, HB_SCRIPT_COMMON}};
  for (std::int32_t i = start; i < end; i = line.moveIndex32(i, 1)) {
    const hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), line.char32At(i));
    Stretch& last = stretches.back();
    if (script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == last.script) continue;
    if (last.script == HB_SCRIPT_COMMON) {
      last.script = script;
    } else {
      last.end = i;
      stretches.push_back({i, end, script});
    }
  }
  return stretches;
}

void ShapeStretch(const icu::UnicodeString& line, const Stretch& stretch, bool isFromRight, hb_font_t* font,
                  std::vector<PlacedGlyph>& glyphs) {
  const std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)> text(hb_buffer_create(), hb_buffer_destroy);
  // The shaper gets the whole line and the part to shape, so that it sees the letters around the
  // part, and the clusters it answers count from the start of the line, not of the stretch.
  hb_buffer_add_utf16(text.get(), reinterpret_cast<const std::uint16_t*>(line.getBuffer()), line.length(),
                      static_cast<unsigned>(stretch.start), stretch.end - stretch.start);
  hb_buffer_set_script(text.get(), stretch.script);
  hb_buffer_set_direction(text.get(), isFromRight ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_language(text.get(), hb_language_from_string("und", -1));  // not that of the machine
  // A mark can begin a line, and stands alone in a comb of cells.
  hb_buffer_set_flags(text.get(), HB_BUFFER_FLAG_DO_NOT_INSERT_DOTTED_CIRCLE);
  hb_shape(font, text.get(), nullptr, 0);
  unsigned count = 0;
  const hb_glyph_info_t* const infos = hb_buffer_get_glyph_infos(text.get(), &count);
  const hb_glyph_position_t* const places = hb_buffer_get_glyph_positions(text.get(), &count);
  const auto length = [](hb_position_t value) { return static_cast<double>(value) / kThousandth; };
  for (unsigned i = 0; i < count; ++i) {
    // After shaping, codepoint holds the number of a glyph in the font and no longer a character.
    // For a stretch from the right the glyphs already come from left to right.
    glyphs.push_back({static_cast<std::int32_t>(infos[i].codepoint),
                      infos[i].cluster,
                      {length(places[i].x_offset), length(places[i].y_offset)},
                      length(places[i].x_advance)});
  }
}

// From left to right.
std::vector<PlacedGlyph> ShapeLine(const icu::UnicodeString& line, hb_font_t* font) {
  std::vector<PlacedGlyph> glyphs;
  const std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_open(), ubidi_close);
  UErrorCode status = U_ZERO_ERROR;
  ubidi_setPara(order.get(), line.getBuffer(), line.length(), UBIDI_DEFAULT_LTR, nullptr, &status);
  const std::int32_t count = ubidi_countRuns(order.get(), &status);
  for (std::int32_t i = 0; U_SUCCESS(status) && i < count; ++i) {
    std::int32_t start = 0, length = 0;
    const bool isFromRight = ubidi_getVisualRun(order.get(), i, &start, &length) == UBIDI_RTL;
    std::vector<Stretch> stretches = CutByScript(line, start, start + length);
    // CutByScript goes in reading order, and in a run from the right what is read first stands
    // rightmost.
    if (isFromRight) std::ranges::reverse(stretches);
    for (const Stretch& stretch : stretches) ShapeStretch(line, stretch, isFromRight, font, glyphs);
  }
  return glyphs;
}

}  // namespace

std::vector<std::unique_ptr<GOText>> GtxJoinLine(const GString& line, const GSharedObject<GOFontResource>& font,
                                                 double size, std::vector<double>* advances) {
  const icu::UnicodeString units = icu::UnicodeString::fromUTF8(line.ToUTF8());
  GFFont program;
  if (font->GetFontKind() != GOFontResource::kType0 || !font->GetFont(program)) return {};
  GInternedName kind;
  GBuffer bytes;
  GInStreamReadAll(*program.GetFontProgram(kind), bytes);

  const GSharedObject<GFEncoding> encoding = font->GetEncoding();
  const GADoc doc = font->GetObject().GetDoc();
  GOMarkedContentSequence marks;
  // Joined letters have no characters of their own. Some readers turn round what is told of texts from the right.
  if (!HasStretchFromRight(units)) {
    const GADict properties(doc, kGAInline);
    properties.Put("ActualText"_name, GAString(doc, line, kGAInline));
    marks.Append(GMakeShared<GOMarkedContentProperty>("Span"_name, properties));
  }
  // The first place is kept for the letters on the baseline, which are complete only behind the
  // loop, while raised and lowered glyphs are added during it.
  std::vector<std::unique_ptr<GOText>> texts(1);
  const auto make = [&](GOTextImp strings, const GPoint& start) {
    auto text = std::make_unique<GOText>(std::move(strings), GOGraphicsState());
    text->SetMarkedContentSequence(marks);
    text->SetFont(font);
    text->SetFontSize(size);
    text->SetMatrix(GMatrix::Translation(start.x * size / 1000, start.y * size / 1000));
    return text;
  };
  GOTextImp letters;
  double pen = 0, lettersEnd = 0;
  if (advances) advances->assign(static_cast<std::size_t>(units.length()), 0);
  // The shaper's font lasts only until the glyphs are there, which is enough, as they hold plain
  // numbers.
  for (const PlacedGlyph& glyph : ShapeLine(units, OpenFont(bytes).get())) {
    GCharCode code;
    // One glyph without a code empties the whole answer. The advances may be filled in part by
    // then, so a caller must not use them when no texts come back.
    if (glyph.gid == 0 || !encoding->GetCodeForGlyphID(glyph.gid, code)) return {};
    const double x = pen + glyph.offset.x;
    // Less than a thousandth of the font size off the baseline counts as on it.
    if (std::fabs(glyph.offset.y) < 1) {
      // The number tells how far the letters so far reach beyond the place of this glyph. If they
      // end at 500 and it belongs at 450, that is 50 to go back; a gap gives a negative number.
      letters.AppendStringMerging(code.View(), std::round(lettersEnd - x));
      // The width by which the font's own entry moves on can differ from the shaper's advance, so
      // the end of the letters is tracked apart from the pen. A raised glyph leaves it alone,
      // since it stands in another text.
      lettersEnd = x + font->GetDisplacement(code).x * font->GetFontMatrix().a * 1000;
    } else {
      GOTextImp mark;
      mark.AppendString(code.View(), {});
      texts.push_back(make(std::move(mark), {x, glyph.offset.y}));
    }
    pen += glyph.advance;
    if (advances) (*advances)[glyph.unit] += glyph.advance * size / 1000;
  }
  texts.front() = make(std::move(letters), {});
  return texts;
}
