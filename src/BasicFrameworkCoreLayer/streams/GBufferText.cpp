/*
 * Edits text held as bytes or 16-bit units and writes numbers as text. Functions that replace
 * units copy the unchanged runs between them to a new buffer and swap it in at the end, so a text
 * without a match stays as it is. The line end they insert comes from two flags shared by the
 * whole program, which start with the platform's values and change through SetLineEndMode. Numbers
 * are formatted by FormatNumberInto, which the other number functions wrap.
 */
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"
#include "BasicFrameworkCoreLayer/text/GEncoding.h"

namespace {

bool lineEndHasCR = LineEndHasCR();
bool lineEndHasLF = LineEndHasLF();

// A text as units of one or two bytes.
template <class Unit>
class Units {
 public:
  // An odd last byte of a 16-bit text is not part of any unit.
  explicit Units(const GBuffer& text)
      : data_(text.GetData()), count_(text.GetLength() / static_cast<std::int32_t>(sizeof(Unit))) {}
  std::int32_t GetCount() const { return count_; }
  // 0 beyond the end.
  Unit operator[](std::int32_t index) const {
    Unit unit = 0;
    // Copied rather than cast, since the bytes need not be aligned for the unit. The 0 beyond the
    // end lets callers look one unit ahead without a check.
    if (index < count_) std::memcpy(&unit, data_ + sizeof(Unit) * static_cast<std::size_t>(index), sizeof(Unit));
    return unit;
  }
  void Copy(std::int32_t from, std::int32_t to, GBuffer& out) const {
    out.Append(data_ + sizeof(Unit) * static_cast<std::size_t>(from),
               (to - from) * static_cast<std::int32_t>(sizeof(Unit)));
  }

 private:
  const std::uint8_t* data_;
  std::int32_t count_;
};

template <class Unit>
void NormalizeUnits(GBuffer& text) {
  const Units<Unit> units(text);
  GBuffer out;
  std::int32_t copied = 0;
  for (std::int32_t i = 0; i < units.GetCount(); ++i) {
    const Unit unit = units[i];
    if (unit != '\r' && unit != '\n') continue;
    units.Copy(copied, i, out);
    for (const std::uint8_t byte : GetLineEnd()) {
      // Widened to the unit, so that a 16-bit text gets CR as 0D 00 and not as a single byte.
      const Unit lineEnd = byte;
      out.Append(&lineEnd, sizeof lineEnd);
    }
    // CRLF becomes one line end, but LF followed by CR becomes two.
    if (unit == '\r' && units[i + 1] == '\n') ++i;
    copied = i + 1;
  }
  // `copied` is at least 1 after any line end, so 0 means that none was found.
  if (copied == 0) return;
  units.Copy(copied, units.GetCount(), out);
  text.Swap(out);
}

void AppendRoman(std::uint32_t number, const char* const (&texts)[13], GBuffer& out) {
  constexpr std::uint32_t kValues[] = {1000, 900, 500, 400, 100, 90, 50, 40, 10, 9, 5, 4, 1};
  out.SetLength(0);
  // Takes the largest value that still fits, again and again: 1994 gives M, CM, XC, IV. 0 gives an
  // empty text, and 4000 gives M four times.
  for (int i = 0; i < 13; ++i) {
    for (; number >= kValues[i]; number -= kValues[i]) out.AppendCString(texts[i]);
  }
}

// `digits` digits of a number, with leading zeros.
char* PutDigits(char* at, std::uint32_t number, int digits) {
  // Filled from the last digit backwards; digits of the number beyond the given count are dropped.
  for (int i = digits; i-- > 0; number /= 10) at[i] = static_cast<char>('0' + number % 10);
  return at + digits;
}

// The end of a number that has a decimal point, without trailing zeros and a trailing point.
char* CutZeros(char* end) {
  while (end[-1] == '0') --end;
  // "12.500" becomes "12.5" and "12." becomes "12". The point stops the loop, so zeros before it
  // are kept.
  return end[-1] == '.' ? end - 1 : end;
}

}  // namespace

void SetLineEndMode(bool writeCR, bool writeLF) {
  lineEndHasCR = writeCR;
  lineEndHasLF = writeLF;
}

const GBuffer& GetLineEnd() {
  // The index is 1 for CR plus 2 for LF; with neither flag the line end is empty. The array is
  // never destroyed, so the reference stays good until the program ends.
  static const GBuffer* const ends = new const GBuffer[4]{GBuffer(), GBuffer::FromLiteral("\r"),
                                                          GBuffer::FromLiteral("\n"), GBuffer::FromLiteral("\r\n")};
  return ends[(lineEndHasCR ? 1 : 0) + (lineEndHasLF ? 2 : 0)];
}

void NormalizeLineEnds(GBuffer& text) { NormalizeUnits<std::uint8_t>(text); }

void NormalizeLineEnds16(GBuffer& wideText) { NormalizeUnits<std::uint16_t>(wideText); }

void EscapeTextUnits(GBuffer& wideText) {
  const Units<std::uint16_t> units(wideText);
  GBuffer out;
  std::int32_t copied = 0;
  for (std::int32_t i = 0; i < units.GetCount(); ++i) {
    const std::uint16_t unit = units[i];
    const bool isLineEnd = unit == '\r' || unit == '\n';
    if (!isLineEnd && unit != '\t' && unit != '"' && unit != '\\') continue;
    units.Copy(copied, i, out);
    out.AppendUInt16('\\');
    // Quotes and backslashes follow the new backslash unchanged. ReadQuotedString of
    // GBin2TextStream undoes these escapes.
    out.AppendUInt16(isLineEnd ? 'n' : unit == '\t' ? 't' : unit);
    // XOR with both codes leaves the other one: CR gives LF and LF gives CR. So either order of a
    // pair becomes a single \n.
    if (isLineEnd && units[i + 1] == ('\r' ^ '\n' ^ unit)) ++i;  // the other half of a pair
    copied = i + 1;
  }
  if (copied == 0) return;
  units.Copy(copied, units.GetCount(), out);
  wideText.Swap(out);
}

void UnicodeBytesOfCText(GBuffer& out, const char* text, const GEncoding* encoding) {
  if (!encoding) encoding = GEncoding::GetDefault();
  GBuffer source;
  // A null text leaves the source empty.
  if (text) source.Reference(text, encoding->CStringLength(text), 0);
  encoding->ToUnicode(source, out);
}

GBuffer& TrimLeadingWhiteSpace(GBuffer& text) {
  const auto first = std::find_if_not(text.begin(), text.end(), IsWhiteSpace);
  if (first != text.begin()) text.Remove(0, static_cast<std::int32_t>(first - text.begin()));
  return text;
}

GBuffer& TrimTrailingWhiteSpace(GBuffer& text) {
  std::int32_t length = text.GetLength();
  while (length > 0 && IsWhiteSpace(text[length - 1])) --length;
  if (length < text.GetLength()) text.SetLength(length);
  return text;
}

GBuffer& TrimTrailingZeros(GBuffer& text, bool wide) {
  const std::int32_t step = wide ? 2 : 1;
  // Starts at a whole unit, so an odd last byte of a wide text is cut as well. Both bytes of a
  // unit must be zero: 41 00 00 00 becomes 41 00.
  std::int32_t length = text.GetLength() / step * step;
  while (length > 0 && text[length - 1] == 0 && text[length - step] == 0) length -= step;
  if (length < text.GetLength()) text.SetLength(length);
  return text;
}

void GBufferSplit(const GBuffer& text, const GTable<std::uint8_t>& separators, GTable<GBuffer>& pieces,
                  bool keepEmpty) {
  pieces.Clear();
  bool isSeparator[256] = {};
  for (const std::uint8_t byte : separators) isSeparator[byte] = true;
  // Runs one step past the text, where the end acts as a separator and closes the last piece.
  // "a,,b" split at commas gives a, an empty piece and b, or just a and b without `keepEmpty`. An
  // empty text gives one empty piece or none.
  for (std::int32_t start = 0, at = 0; at <= text.GetLength(); ++at) {
    if (at < text.GetLength() && !isSeparator[text[at]]) continue;
    if (keepEmpty || at > start) pieces.Append(text.SubBuffer(start, at - start));
    start = at + 1;
  }
}

void JoinBuffers(const GTable<GBuffer>& pieces, const GBuffer& separator, GBuffer& out) {
  // Built apart from `out`, which may therefore be the separator or one of the pieces.
  GBuffer joined;
  for (std::int32_t i = 0; i < pieces.GetCount(); ++i) {
    if (i > 0) joined.AppendBuffer(separator);
    joined.AppendBuffer(pieces[i]);
  }
  out.Swap(joined);
}

void SwapByteOrder16(GBuffer& units) {
  if (units.GetLength() < 2) return;
  std::uint8_t* bytes = units.GetWritable();
  // An odd last byte has no partner and stays.
  for (std::int32_t i = 0; i + 1 < units.GetLength(); i += 2) std::swap(bytes[i], bytes[i + 1]);
}

void RemoveLanguageEscape(GBuffer& wideText) {
  const std::int32_t first = wideText.FindUnit(0x1B);
  const std::int32_t last = first < 0 ? -1 : wideText.FindUnit(0x1B, first + 1);
  // Removes everything from the first 0x1B to the second, both included; a single one is left
  // alone. FindUnit counts in units, so the values are doubled: marks at units 0 and 3 take 8
  // bytes.
  if (last >= 0) wideText.Remove(2 * first, 2 * (last - first + 1));
}

void FormatNumber(double value, GBuffer& out, bool trailingSpace) {
  out.SetLength(0);
  AppendNumber(out, value, trailingSpace);
}

void AppendNumber(GBuffer& out, double value, bool trailingSpace) {
  // 64 for the number and one for the space.
  char text[65];
  std::int32_t length = FormatNumberInto(value, text);
  if (trailingSpace) text[length++] = ' ';
  out.Append(text, length);
}

// Writes no terminating zero and returns the length; `out` needs room for 64 characters. Large
// values get five decimals, small ones about six significant digits, and those between are rounded
// to five decimals through an integer.
std::int32_t FormatNumberInto(double value, char* out) {
  const double magnitude = std::fabs(value);
  char* at = out;
  if (magnitude > 9999.99999) {
    // The clamp bounds the length: sign, 51 digits, point and five decimals make 58. It also turns
    // an infinity into 1e50 with its sign.
    at = std::to_chars(out, out + 64, std::clamp(value, -1e50, 1e50), std::chars_format::fixed, 5).ptr;
    return static_cast<std::int32_t>(CutZeros(at) - out);
  }
  if (magnitude < 0.1 && magnitude > 1e-16) {
    if (value < 0) *at++ = '-';
    std::memcpy(at, "0.0", 3);
    at += 3;
    // Six digits, cut: the order of the products decides the last one, and with it the bytes of written files.
    double scaled = magnitude * 10000000.0;
    // Each round writes six zeros and moves on by six places. The lower bound of 1e-16 keeps this
    // to two rounds.
    while (scaled < 1) {
      at = PutDigits(at, 0, 6);
      scaled *= 1000000.0;
    }
    const std::uint32_t head = static_cast<std::uint32_t>(scaled);
    at = PutDigits(at, head, 6);
    int missing = 0;
    double scale = 1;
    // Counts the leading zeros of the six digits, to add as many behind. 0.0009765625 gives 009765
    // with two missing; scaled by 100 it is 976562, whose last two digits follow: 0.000976562.
    for (std::uint32_t limit = 100000; head < limit; limit /= 10, scale *= 10) ++missing;
    if (missing > 0) at = PutDigits(at, static_cast<std::uint32_t>(scaled * scale), missing);
    return static_cast<std::int32_t>(CutZeros(at) - out);
  }
  // Rounds to five decimals: 12.345678 becomes 1234568 and then 12.34568. The largest value here
  // gives 999999999, which fits in 32 bits. NaN fails both comparisons above and is written as 0.
  const std::uint32_t rounded = std::isnan(value) ? 0 : static_cast<std::uint32_t>(magnitude * 100000.0 + 0.5);
  // Comes before the sign, so that no "-0" is written.
  if (rounded == 0) {
    *at = '0';
    return 1;
  }
  if (value < 0) *at++ = '-';
  at = std::to_chars(at, out + 64, rounded / 100000).ptr;
  *at++ = '.';
  at = PutDigits(at, rounded % 100000, 5);
  return static_cast<std::int32_t>(CutZeros(at) - out);
}

void RomanNumeral(std::uint32_t number, GBuffer& out) {
  AppendRoman(number, {"M", "CM", "D", "CD", "C", "XC", "L", "XL", "X", "IX", "V", "IV", "I"}, out);
}

void RomanNumeralLower(std::uint32_t number, GBuffer& out) {
  AppendRoman(number, {"m", "cm", "d", "cd", "c", "xc", "l", "xl", "x", "ix", "v", "iv", "i"}, out);
}
