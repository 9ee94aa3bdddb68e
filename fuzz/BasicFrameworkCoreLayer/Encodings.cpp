// Any bytes as a text in any encoding: UTF-8 brings it back whole, and every operation ends.
#include <cstdint>
#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GRegEx.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  // The first two bytes choose the encodings; what follows is the text, which may be empty.
  if (size < 2) return 0;
  const GEncoding* const encodings[] = {
      GASCIIEncoding::GetInstance(),          GStandardEncoding::GetInstance(),
      GWinAnsiEncoding::GetInstance(),        GMacRomanEncoding::GetInstance(),
      GMacExpertEncoding::GetInstance(),      GPDFDocEncoding::GetInstance(),
      GUTF8Encoding::GetInstance(),           GUnicodeEncoding::GetInstance(),
      GPlatformEncoding::GetSystemEncoding(), GPlatformEncoding::GetMacJapaneseEncoding()};
  // The divisor must equal the number of entries above. A first byte of 6 reads the text as UTF-8,
  // and a second byte of 17 converts it to entry 7, Unicode.
  const GEncoding* from = encodings[data[0] % 10];
  const GEncoding* to = encodings[data[1] % 10];
  GBuffer bytes;
  bytes.Reference(data + 2, static_cast<std::int32_t>(size - 2), static_cast<std::int32_t>(size - 2));

  const GString text(bytes, from);
  GBuffer converted;
  // Only a complete conversion to UTF-8 is compared, since the other encodings can't all hold
  // every character.
  if (text.ConvertTo(converted, to) == GEncoding::kComplete && to == GUTF8Encoding::GetInstance() &&
      !(GString(converted, to) == text)) {
    std::abort();
  }
  const GString found = GString::FromBytesDetectEncoding(bytes);
  GTable<GString> pieces;
  // The text's own beginning is the separator. From here on the results are not compared; the
  // calls only have to end.
  found.Split(text.Mid(0, 2), pieces, true);
  GString joined;
  GString::Join(pieces, text, joined);
  joined.Quote();
  joined.Format2(found, text);
  joined.TrimRight();
  GString::CompareLocalized(found, joined, false);
  try {
    // The bytes are cut in the middle to give both the pattern and the text to search: 7 bytes
    // make parts of 3 and 4. An exception is an accepted end.
    const std::int32_t half = bytes.GetLength() / 2;
    GRegExReplace(bytes.SubBuffer(half), bytes.SubBuffer(0, half), GBuffer("<$1>"));
  } catch (const GException&) {
  }
  return 0;
}
