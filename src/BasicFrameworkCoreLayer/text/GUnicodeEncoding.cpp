/*
 * Serves as the middle step of conversions: other encodings turn their bytes into units, and the
 * methods here pass units on to the single-byte sets. Glyph names are found in both directions,
 * from a name through a dictionary built on first use and from a character by binary search in the
 * constant list. Both rest on the same tables, so a glyph added there shows up in each. Normalize
 * is the one place that calls ICU, and it does so only for text that may need it.
 */
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

#include <algorithm>
#include <iterator>

#include <unicode/unorm2.h>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/CharacterTables.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"

namespace {

using CharacterTables::kGlyphCount;
using CharacterTables::kGlyphUnits;

// Built once and never freed, so that it remains usable while the process shuts down.
const GDict<GBuffer, std::uint16_t>& UnitsByGlyphName() {
  static const auto& units = []() -> const auto& {
    auto& made = *new GDict<GBuffer, std::uint16_t>(2 * kGlyphCount);
    for (int i = 0; i < kGlyphCount; ++i) made.Put(GBuffer::FromLiteral(CharacterTables::GlyphName(i)), kGlyphUnits[i]);
    return made;
  }
  ();
  return units;
}

// The glyphs of a character, by their places in the list.
std::pair<int, int> GlyphsOf(const GCharCode& code) {
  // Codes of any other length get an empty range, which the callers take as "no glyph".
  if (code.GetLength() != 1 && code.GetLength() != 2) return {0, 0};
  // Needs kGlyphUnits in ascending order. Glyphs of one character then stand side by side: if
  // places 10 and 11 hold its value, the result is {10, 12}, with the end exclusive. Their order
  // within the run decides which name is preferred.
  const auto range = std::equal_range(std::begin(kGlyphUnits), std::end(kGlyphUnits), code.ToNumber());
  return {static_cast<int>(range.first - kGlyphUnits), static_cast<int>(range.second - kGlyphUnits)};
}

}  // namespace

const GUnicodeEncoding* GUnicodeEncoding::GetInstance() { return GGetPermanent<GUnicodeEncoding>(); }

// Since units are the target, the source encoding does the whole work and its result is passed on.
std::int32_t GUnicodeEncoding::ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const {
  return sourceEncoding.ToUnicode(source, out);
}

std::int32_t GUnicodeEncoding::ToUnicode(const GBuffer& source, GBuffer& out) const {
  // A plain copy: surrogates are not checked, and kComplete says nothing about them.
  out = source;
  return kComplete;
}

std::int32_t GUnicodeEncoding::ToMacRoman(const GBuffer& source, GBuffer& out) const {
  return GMacRomanEncoding::GetInstance()->FromUnicode(source, out);
}

std::int32_t GUnicodeEncoding::ToWinAnsi(const GBuffer& source, GBuffer& out) const {
  return GWinAnsiEncoding::GetInstance()->FromUnicode(source, out);
}

std::int32_t GUnicodeEncoding::ToPDFDoc(const GBuffer& source, GBuffer& out) const {
  return GPDFDocEncoding::GetInstance()->FromUnicode(source, out);
}

std::int32_t GUnicodeEncoding::ToCustom(const GBuffer& source, const GCustomEncoding& target, GBuffer& out) const {
  return target.FromUnicode(source, out);
}

std::int32_t GUnicodeEncoding::ToASCII(const GBuffer& source, GBuffer& out) const {
  const std::int32_t count = source.GetUnitCount();
  // `out` is resized before the source is read, so the two must be different buffers.
  out.SetLength(count);
  std::uint8_t* bytes = out.GetWritable();
  bool all = true;
  for (std::int32_t i = 0; i < count; ++i) {
    const std::uint16_t unit = source.GetUnit(i);
    // Each unit is judged alone, so a character outside the 16-bit range turns into two
    // replacement bytes. Codes below 0x07 are replaced as well.
    const bool known = unit >= 0x07 && unit <= 0x7F;
    bytes[i] = known ? static_cast<std::uint8_t>(unit) : GetReplacementByte();
    all &= known;
  }
  return all ? kComplete : kReplaced;
}

bool GUnicodeEncoding::GetGlyphName(const GCharCode& code, GBuffer& name) const {
  const auto [first, last] = GlyphsOf(code);
  // The first glyph of the run carries the preferred name. Without a glyph the name is emptied, so
  // no old value stays behind.
  name = first < last ? GBuffer::FromLiteral(CharacterTables::GlyphName(first)) : GBuffer();
  return first < last;
}

void GUnicodeEncoding::GetGlyphNames(const GCharCode& code, GTable<GBuffer>& names) const {
  names.Clear();
  const auto [first, last] = GlyphsOf(code);
  for (int i = first; i < last; ++i) names.Append(GBuffer::FromLiteral(CharacterTables::GlyphName(i)));
}

void GUnicodeEncoding::GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const {
  const std::uint16_t* unit = UnitsByGlyphName().Find(name);
  code = unit ? GCharCode(*unit) : GCharCode();
}

const GBuffer& GUnicodeEncoding::GetName() const {
  static const GBuffer& name = *new GBuffer(GBuffer::FromLiteral("UnicodeEncoding"));
  return name;
}

void GUnicodeEncoding::PrepareString(GBuffer& bytes) const {
  if (bytes.GetLength() % 2) bytes.SetUnitCount(bytes.GetUnitCount());  // or what is appended would stand askew
  Normalize(bytes);
}

// Gives the length in bytes and stops only at a whole unit of zero. The bytes 41 00 42 00 00 00
// give 4, as the single zeros belong to letters. The text must end with two zero bytes at an even
// offset.
std::int32_t GUnicodeEncoding::CStringLength(const char* text) const {
  std::int32_t length = 0;
  while (text[length] || text[length + 1]) length += 2;
  return length;
}

bool GUnicodeEncoding::GetSubstituteCode(const GCharCode& code, GCharCode& substitute) const {
  if (code.GetLength() != 2) return false;
  const std::uint32_t unit = code.ToNumber();
  // The binary search needs kSubstitutes sorted by its first column. It stops at the first pair
  // that is not below the unit, which may be the end or belong to another character, hence both
  // tests before the pair is used.
  const auto* end = std::end(CharacterTables::kSubstitutes);
  const auto* found = std::partition_point(std::begin(CharacterTables::kSubstitutes), end,
                                           [unit](const std::uint16_t(&pair)[2]) { return pair[0] < unit; });
  if (found == end || (*found)[0] != unit) return false;
  substitute = GCharCode((*found)[1]);
  return true;
}

void GUnicodeEncoding::Normalize(GBuffer& units) const {
  const std::int32_t count = units.GetUnitCount();
  std::int32_t simple = 0;
  while (simple < count && units.GetUnit(simple) < 0x300) ++simple;  // nothing below takes part in a composition
  if (simple == count) return;

  UErrorCode status = U_ZERO_ERROR;
  const UNormalizer2* form = unorm2_getNFCInstance(&status);
  const auto* source = reinterpret_cast<const UChar*>(units.GetWritable());  // also puts them at an even address
  // Text that is composed already is left as it is, without a second buffer. The status is tested
  // first, because `form` cannot be used after a failure.
  if (U_FAILURE(status) || unorm2_spanQuickCheckYes(form, source, count, &status) == count) return;
  GBuffer composed;
  for (std::int32_t room = count;;) {
    // ICU functions return at once when the status they are given holds an error, so it has to be
    // cleared before the second try.
    status = U_ZERO_ERROR;
    auto* target = reinterpret_cast<UChar*>(composed.SetUnitCount(room));
    const std::int32_t needed = unorm2_normalize(form, source, count, target, room, &status);
    // The first try has room for as many units as the source. If that is too little, ICU reports
    // the size needed and the next round uses it.
    if (status == U_BUFFER_OVERFLOW_ERROR) {
      room = needed;
      continue;
    }
    if (U_FAILURE(status)) return;
    // Cuts off unused room: "e" with U+0301 needs one unit of the two. The caller's buffer is
    // replaced only now, so a failure leaves its text unchanged.
    composed.SetUnitCount(needed);
    units = std::move(composed);
    return;
  }
}

// These tables are indexed by the code itself without a check of the range, so the index must be
// from 0 to 255.
const std::uint16_t* GGetMacRomanCodeTable() { return CharacterTables::kMacRomanUnits; }
const std::uint16_t* GGetWinAnsiCodeTable() { return CharacterTables::kWinAnsiUnits; }
const std::uint16_t* GGetPDFDocCodeTable() { return CharacterTables::kPDFDocUnits; }
