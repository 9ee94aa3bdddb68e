/*
 * Treats each 16-bit unit of a Unicode string as one code and finds its glyph in the font, first
 * through an optional CMap and then through the font's own Unicode lookup. Conversion, normalising
 * and glyph names go to the shared GUnicodeEncoding. The search from glyph to code runs the
 * forward search on its own result, so both directions have to keep the same lookup mode.
 */
#include "FontLayer/encodings/GFEncodingUnicode.h"

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr std::int32_t kLookupMode = 2;

const GUnicodeEncoding& Unicode() { return *GUnicodeEncoding::GetInstance(); }

// Keeps the low 16 bits: a code of 0x1F600 would become 0xF600.
std::uint16_t ToUnit(const GCharCode& code) { return static_cast<std::uint16_t>(code.ToNumber()); }

}  // namespace

std::int32_t GFEncodingUnicode::ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding,
                                            GBuffer& out) const {
  return Unicode().ConvertFrom(source, sourceEncoding, out);
}

std::int32_t GFEncodingUnicode::ToUnicode(const GBuffer& source, GBuffer& out) const {
  return Unicode().ToUnicode(source, out);
}

// Strings of this class are Unicode already, whatever CMap or writing mode the source encoding
// has, so it is not asked.
std::int32_t GFEncodingUnicode::ConvertFromSameClass(const GBuffer& source, const GFEncoding&, GBuffer& out) const {
  return Unicode().ToUnicode(source, out);
}

const GBuffer& GFEncodingUnicode::GetName() const {
  // The buffer is never freed, so the reference stays valid even while static objects are being
  // destroyed.
  static const GBuffer& name = *new GBuffer(GBuffer::FromLiteral("GFEncodingUnicode"));
  return name;
}

void GFEncodingUnicode::PrepareString(GBuffer& bytes) const { Unicode().PrepareString(bytes); }
std::int32_t GFEncodingUnicode::CStringLength(const char* text) const { return Unicode().CStringLength(text); }
GSharedObject<GFEncoding> GFEncodingUnicode::Clone() const { return GMakeShared<GFEncodingUnicode>(*this); }

bool GFEncodingUnicode::SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const {
  // A copy, because Normalize changes its argument. A character kept as a surrogate pair comes out
  // as two codes.
  GBuffer units = bytes;
  Unicode().Normalize(units);
  codes.Clear();
  for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) codes.Append(GCharCode(units.GetUnit(i)));
  return true;
}

void GFEncodingUnicode::AppendCode(const GCharCode& code, GBuffer& bytes) const { bytes.AppendUInt16(ToUnit(code)); }

bool GFEncodingUnicode::GetGlyphID(const GCharCode& code, std::int32_t& gid) const {
  if (!HasFont()) return false;
  const GFFont& font = GetFont();
  // A CID from the CMap is the glyph index itself. The font's lookup is asked when there is no
  // CMap or it has no CID for the code.
  const bool isCID = !cmap_.IsEmpty() && cmap_.GetCIDForCode(code, gid);
  if (!isCID && !font.GetGlyphIndexForUnicode(code, kLookupMode, gid)) return false;
  if (writingMode_ == 1 && GFFontTrueType::CanHold(font)) gid = GFFontTrueType(font).GetVerticalGlyph(gid);
  // A CID can lie beyond the glyphs of the font: 9000 in a font of 5000 glyphs fails here, though
  // gid has been written by then.
  return gid < font.GetGlyphCount();
}

bool GFEncodingUnicode::GetCodeForGlyphID(std::int32_t gid, GCharCode& code) const {
  if (!HasFont()) return false;
  GCharCode found;
  if ((cmap_.IsEmpty() || !cmap_.GetCodeForCID(gid, found)) && !GetFont().GetUnicodeForGlyph(gid, kLookupMode, found)) {
    return false;
  }
  // The code counts only if it leads back to the same glyph. In vertical writing a horizontal
  // glyph with a vertical form fails, since its code shows that other form. On failure `code`
  // stays as it was.
  std::int32_t back;
  if (!GetGlyphID(found, back) || back != gid) return false;
  code = found;
  return true;
}

void GFEncodingUnicode::GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const {
  ranges.Clear();
  ranges.Append(GCharCodeRange(0x0000, 0xFFFF, 2));
}

bool GFEncodingUnicode::MapCodeToUnicode(const GCharCode& code, GBuffer& units) const {
  units.Clear();
  units.AppendUInt16(ToUnit(code));
  return true;
}

bool GFEncodingUnicode::MapUnicodeToCode(std::uint16_t unit, GBuffer& bytes) const {
  return MapCodeToUnicode(GCharCode(unit), bytes);
}

bool GFEncodingUnicode::MapCodeToGlyphName(const GCharCode& code, GBuffer& name) const {
  FindGlyphName(ToUnit(code), name);
  return !name.IsEmpty();
}

void GFEncodingUnicode::MapGlyphNameToCode(const GBuffer& name, GCharCode& code) const {
  Unicode().GetCodeForGlyphName(name, code);
}

bool GFEncodingUnicode::GetDefaultCode(GCharCode& code) const {
  // The cast gives the code the two-byte width that GetCodeSpaceRanges reports.
  code = GCharCode(static_cast<std::uint16_t>('?'));
  return true;
}
