#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GEncoding;
template <class T>
class GTable;

// Byte texts. White space is 32, 9, 10, 13, 11 and 8; "wide" texts are 16-bit units in host order.

// The line end of written texts: a lone CR. Every reader takes CR, LF and CRLF.
void SetLineEndMode(bool writeCR, bool writeLF);
const GBuffer& GetLineEnd();
void NormalizeLineEnds(GBuffer& text);
void NormalizeLineEnds16(GBuffer& wideText);
void EscapeTextUnits(GBuffer& wideText);
void UnicodeBytesOfCText(GBuffer& out, const char* text, const GEncoding* encoding);

constexpr bool IsWhiteSpace(int byte) { return byte == 32 || (byte >= 8 && byte <= 11) || byte == 13; }
constexpr bool IsEscapeByte(int byte) { return byte == 0x80 || byte == 0xA5 || byte == '\\'; }

GBuffer& TrimLeadingWhiteSpace(GBuffer& text);
GBuffer& TrimTrailingWhiteSpace(GBuffer& text);
GBuffer& TrimTrailingZeros(GBuffer& text, bool wide);
void GBufferSplit(const GBuffer& text, const GTable<std::uint8_t>& separators, GTable<GBuffer>& pieces, bool keepEmpty);
void JoinBuffers(const GTable<GBuffer>& pieces, const GBuffer& separator, GBuffer& out);
void SwapByteOrder16(GBuffer& units);
void RemoveLanguageEscape(GBuffer& wideText);

// The form of every number in PDF objects and content: never an exponent, no locale, at most five decimals (small
// numbers have six digits, cut and not rounded). `out` becomes the number.
void FormatNumber(double value, GBuffer& out, bool trailingSpace = false);
void AppendNumber(GBuffer& out, double value, bool trailingSpace = false);
// The same into `out`, which has room for 64 bytes; the length.
std::int32_t FormatNumberInto(double value, char* out);
void RomanNumeral(std::uint32_t number, GBuffer& out);
void RomanNumeralLower(std::uint32_t number, GBuffer& out);
