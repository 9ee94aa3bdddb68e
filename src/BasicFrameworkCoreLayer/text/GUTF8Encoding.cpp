/*
 * Converts between UTF-8 and 16-bit units without a library. ToUnicode decodes bytes and falls
 * back to the Windows table for those that are not UTF-8. ConvertFrom has the source encoding
 * produce units first and then encodes these. Glyph names are left to GUnicodeEncoding, with the
 * code converted on the way in or out.
 */
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// Value of a sequence of `length` bytes, or -1. Takes overlong forms and single surrogates, which older files hold.
std::int32_t DecodeSequence(const std::uint8_t* at, std::ptrdiff_t left, int length) {
  if (left < length) return -1;
  // Strips the length bits from the lead byte; for three bytes the mask is 0x0F. E2 82 AC gives 2,
  // then 0x82, then 0x20AC.
  std::int32_t value = *at & (0xFF >> (length + 1));
  for (int i = 1; i < length; ++i) {
    if ((at[i] & 0xC0) != 0x80) return -1;
    value = value << 6 | (at[i] & 0x3F);
  }
  // Four bytes must give a value that needs a surrogate pair, because ToUnicode splits anything
  // from 0x10000 on into two units.
  return length == 4 && (value < 0x10000 || value > 0x10FFFF) ? -1 : value;
}

// The place behind the sequence.
std::uint8_t* EncodeSequence(std::uint32_t value, std::uint8_t* at) {
  constexpr std::uint8_t kLeads[] = {0, 0xC0, 0xE0, 0xF0};
  // Number of bytes after the lead. 0x20AC gives 2, so the lead is 0xE0 | 2 = E2, followed by 82
  // and AC.
  int following = (value >= 0x80) + (value >= 0x800) + (value >= 0x10000);
  *at++ = static_cast<std::uint8_t>(kLeads[following] | value >> 6 * following);
  while (following-- > 0) *at++ = static_cast<std::uint8_t>(0x80 | (value >> 6 * following & 0x3F));
  return at;
}

}  // namespace

const GUTF8Encoding* GUTF8Encoding::GetInstance() { return GGetPermanent<GUTF8Encoding>(); }

std::int32_t GUTF8Encoding::ToUnicode(const GBuffer& source, GBuffer& out) const {
  // One unit per byte is always enough: a sequence of up to three bytes gives one unit, one of
  // four gives two, and a byte that cannot be decoded gives one.
  std::uint16_t* const begin = out.SetUnitCount(source.GetLength());
  std::uint16_t* units = begin;
  std::int32_t result = kComplete;
  const std::uint8_t* const end = source.end();
  for (const std::uint8_t* at = source.begin(); at != end;) {
    const std::uint8_t lead = *at;
    if (lead < 0x80) {
      *units++ = lead;
      ++at;
      // The zero is kept in the output but reported, unless kInvalid, the graver result, is
      // already set.
      if (!lead && result == kComplete) result = kReplaced;
      continue;
    }
    // Length 0 marks bytes that cannot start a sequence: 0x80 to 0xBF and those above 0xF4.
    const int length = lead < 0xC0 || lead > 0xF4 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    const std::int32_t value = length ? DecodeSequence(at, end - at, length) : -1;
    if (value < 0) {
      // Counts as Windows has it: the name of a file from there is shown whole.
      *units++ = GGetWinAnsiCodeTable()[lead];
      // Moves on by a single byte, so whatever follows gets its own chance. In E9 74 the first
      // byte becomes U+00E9 and the second is read as a plain "t".
      ++at;
      result = kInvalid;
      continue;
    }
    // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction. 0x1F600 becomes 0xD7C0 +
    // 0x7D = 0xD83D and 0xDE00.
    if (value < 0x10000) {
      *units++ = static_cast<std::uint16_t>(value);
    } else {
      *units++ = static_cast<std::uint16_t>(0xD7C0 + (value >> 10));
      *units++ = static_cast<std::uint16_t>(0xDC00 | (value & 0x3FF));
    }
    at += length;
  }
  out.SetUnitCount(units - begin);
  return result;
}

// Leaves `out` empty when the source is invalid. The source is not read again once the units
// exist, so both may be the same buffer.
std::int32_t GUTF8Encoding::ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const {
  GBuffer units;
  const std::int32_t result = sourceEncoding.ToUnicode(source, units);
  out.SetLength(0);
  if (result == kInvalid) return result;

  // Not by ICU, which would have to be loaded for every title and file name.
  out.SetLength(std::int64_t{3} * units.GetUnitCount());
  // Three bytes per unit suffice, as a surrogate pair takes four for its two units. The size is
  // computed in 64 bits so that the product cannot overflow.
  std::uint8_t* const begin = out.GetWritable();
  std::uint8_t* at = begin;
  bool isWhole = true;
  for (std::int32_t i = 0, count = units.GetUnitCount(); i < count; ++i) {
    std::uint32_t value = units.GetUnit(i);
    // Joins a pair, the reverse of the split in ToUnicode: 0xD83D and 0xDE00 give 0x7D << 10 |
    // 0x200 = 0x1F600. The bound is tested before the next unit is read.
    if ((value & 0xFC00) == 0xD800 && i + 1 < count && (units.GetUnit(i + 1) & 0xFC00) == 0xDC00) {
      value = (value - 0xD7C0) << 10 | (units.GetUnit(++i) & 0x3FF);
    } else if ((value & 0xF800) == 0xD800) {  // a surrogate without its partner: no valid UTF-8 can hold it
      value = GetReplacementByte();
      isWhole = false;
    }
    at = EncodeSequence(value, at);
  }
  out.SetLength(at - begin);
  return isWhole ? result : kReplaced;
}

bool GUTF8Encoding::GetGlyphName(const GCharCode& code, GBuffer& name) const {
  GBuffer bytes, units;
  code.ToBuffer(bytes);
  GCharCode unicode;
  // Bytes that do not decode completely leave the code at its default, and that is what gets
  // looked up.
  if (ToUnicode(bytes, units) == kComplete) unicode.AssignUTF16Buffer(units);
  return GUnicodeEncoding::GetInstance()->GetGlyphName(unicode, name);
}

void GUTF8Encoding::GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const {
  const GUnicodeEncoding* unicode = GUnicodeEncoding::GetInstance();
  unicode->GetCodeForGlyphName(name, code);
  GBuffer units, bytes;
  code.ToUTF16Buffer(units);
  ConvertFrom(units, *unicode, bytes);
  code.AssignBuffer(bytes);
}

const GBuffer& GUTF8Encoding::GetName() const {
  static const GBuffer& name = *new GBuffer(GBuffer::FromLiteral("UTF-8Encoding"));
  return name;
}
