// Finding the encoding of bytes that come without one.
#include <bit>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr bool kLittleEndian = std::endian::native == std::endian::little;

GTable<const GEncoding*> EightBitEncodings() {
  return {GEncoding::GetDefault(),          GWinAnsiEncoding::GetInstance(),
          GMacRomanEncoding::GetInstance(), GPlatformEncoding::GetSystemEncoding(),
          GPDFDocEncoding::GetInstance(),   GPlatformEncoding::GetMacJapaneseEncoding()};
}

// The units behind a byte-order mark.
bool ReadMarkedUnits(const GBuffer& bytes, GBuffer& units) {
  const std::string_view view = bytes.View();
  if (view.starts_with("\xFE\xFF") || view.starts_with("\xFF\xFE")) {
    bytes.Mid(2, -1, units);
    // The mark FF FE stands for little-endian, so the bytes are swapped when mark and machine
    // disagree.
    if (view.starts_with("\xFF\xFE") != kLittleEndian) SwapByteOrder16(units);
    return true;
  }
  // Some loss is accepted behind a UTF-8 mark; only kInvalid sends the caller on to the
  // candidates.
  return view.starts_with("\xEF\xBB\xBF") &&
         GUTF8Encoding::GetInstance()->ToUnicode(bytes.SubBuffer(3), units) != GEncoding::kInvalid;
}

// Latin text shows its byte order by where the zero bytes stand.
void NormalizeUnicodeByteOrder(GBuffer& bytes) {
  bool firstIsZero = false, secondIsZero = false;
  for (std::int32_t i = 0; i + 1 < bytes.GetLength(); i += 2) {
    firstIsZero |= bytes[i] == 0;
    secondIsZero |= bytes[i + 1] == 0;
  }
  // The letter A as 00 41 is big-endian and is swapped on a little-endian machine. Zeros on both
  // sides, or on neither, decide nothing and the bytes stay.
  if (firstIsZero != secondIsZero && firstIsZero == kLittleEndian) SwapByteOrder16(bytes);
}

}  // namespace

bool GString::FromBytesDetectEncoding(const GBuffer& bytes, GString& out, const GTable<const GEncoding*>& candidates) {
  const GEncoding* unicode = GUnicodeEncoding::GetInstance();
  GBuffer text;
  if (ReadMarkedUnits(bytes, text)) {
    RemoveLanguageEscape(text);
    TrimTrailingZeros(text, true);
    // A mark settles it even if Unicode is not among the candidates, and text behind a UTF-8 mark
    // is stored as units too.
    out = GString(std::move(text), unicode);
    return true;
  }
  const std::string_view view = bytes.View();
  const std::size_t zero = view.find('\0');
  // A zero byte counts only if another value follows: 41 00 42 00 is wide, 41 42 00 00 merely ends
  // in zeros.
  const bool wide = zero != view.npos && view.find_first_not_of('\0', zero) != view.npos;
  GTable<const GEncoding*> tried = candidates;
  if (wide) {
    // Wide bytes are tried as Unicode or not at all; candidates without it leave an empty list,
    // and the call fails.
    tried = candidates.IsEmpty() || candidates.Contains(unicode) ? GTable<const GEncoding*>{unicode}
                                                                 : GTable<const GEncoding*>();
  } else if (candidates.IsEmpty()) {
    tried = EightBitEncodings();
  }
  for (const GEncoding* encoding : tried) {
    // Each candidate starts from the original bytes, as trimming and swapping depend on the
    // encoding.
    text = bytes;
    TrimTrailingZeros(text, encoding == unicode);
    if (encoding == unicode) NormalizeUnicodeByteOrder(text);
    GBuffer units;
    // The units serve only as a test; the string keeps the trimmed bytes in the encoding found.
    if (encoding->ToUnicode(text, units) != GEncoding::kComplete) continue;
    out = GString(std::move(text), encoding);
    return true;
  }
  out.Clear();
  return false;
}

GString GString::FromBytesDetectEncoding(const GBuffer& bytes, const GTable<const GEncoding*>& candidates) {
  GString result;
  FromBytesDetectEncoding(bytes, result, candidates);
  return result;
}

GString GString::FromBytesDetectEncoding(const GBuffer& bytes) { return FromBytesDetectEncoding(bytes, {}); }

bool GString::ConvertToFirstEncoding(GBuffer& out, const GTable<const GEncoding*>& candidates) const {
  GTable<const GEncoding*> tried = candidates;
  if (tried.IsEmpty()) {
    tried = EightBitEncodings();
    tried.Append(GUnicodeEncoding::GetInstance());
  }
  for (const GEncoding* encoding : tried) {
    // A string without encoding succeeds at the first candidate with empty output.
    if (ConvertTo(out, encoding) == GEncoding::kComplete) return true;
  }
  // Drops what the last failed try left behind.
  out.SetLength(0);
  return false;
}
