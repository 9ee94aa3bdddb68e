// The operations of GString on whole texts: trimming, splitting, joining, quoting and comparing for people.
#include <algorithm>
#include <iterator>
#include <utility>

#include <unicode/ucol.h>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// Of no language: names sort alike on every machine.
const UCollator* OpenCollator(UCollationStrength strength) {
  UErrorCode status = U_ZERO_ERROR;
  UCollator* collator = ucol_open("", &status);
  // Stays null if ICU can't open it; CompareLocalized then orders without it.
  if (collator) ucol_setStrength(collator, strength);
  return collator;
}

}  // namespace

void GString::TrimLeft() {
  const GBuffer& units = MakeUnicode().bytes_;
  const std::int32_t count = units.GetUnitCount();
  std::int32_t first = 0;
  while (first < count && IsWhiteSpace(units.GetUnit(first))) ++first;
  // Also holds for an empty text, where both are 0.
  if (first == count) {
    Clear();
  } else {
    Remove(0, first);
  }
}

void GString::TrimRight() {
  const GBuffer& units = MakeUnicode().bytes_;
  std::int32_t count = units.GetUnitCount();
  while (count > 0 && IsWhiteSpace(units.GetUnit(count - 1))) --count;
  if (count == 0) {
    Clear();
  } else {
    bytes_.SetUnitCount(count);
  }
}

void GString::Split(const GString& separator, GTable<GString>& pieces, bool keepEmpty) const {
  GBuffer textScratch, separatorScratch;
  const GBuffer& text = Units(textScratch);
  const GBuffer& between = separator.Units(separatorScratch);
  pieces.Clear();
  std::int32_t start = 0;
  // Takes the units from start up to, but without, end. A unit has two bytes, hence the doubling:
  // units 2 to 5 start at byte 4 and fill 6 bytes.
  const auto take = [&](std::int32_t end) {
    if (keepEmpty || end > start) {
      pieces.Append(GString(text.SubBuffer(2 * start, 2 * (end - start)), GUnicodeEncoding::GetInstance()));
    }
  };
  // An empty separator could not move start on, so it cuts nothing and the text stays one piece.
  if (!between.IsEmpty()) {
    // With "," the text "a,,b" gives "a" at 1, an empty piece at 2 and, after the loop, "b".
    for (std::int32_t at; (at = text.Find(between, start, true)) >= 0; start = at + between.GetUnitCount()) take(at);
  }
  take(text.GetUnitCount());
}

void GString::Join(const GTable<GString>& pieces, const GString& separator, GString& out) {
  // Built aside, so that out may be the separator or one of the pieces.
  GString joined;
  for (std::int32_t i = 0; i < pieces.GetCount(); ++i) {
    if (i > 0) joined.Append(separator);
    joined.Append(pieces[i]);
  }
  out = std::move(joined);
}

void GString::ReplaceAll(const GTable<GPair<GString, GString>>& pairs) {
  MakeUnicode();
  // The order matters, as a later pair also sees what earlier ones put in: a to b, then b to c,
  // turns "a" into "c".
  for (const GPair<GString, GString>& pair : pairs) Replace(0, pair.first, pair.second);
}

void GString::EscapeForQuotes() {
  MakeUnicode();
  EscapeTextUnits(bytes_);
}

void GString::Quote() {
  EscapeForQuotes();
  // Added after the escaping, which would otherwise work on the outer quotes too.
  bytes_.AppendUInt16('"');
  InsertChar(0, '"');
}

bool GString::EqualsIgnoreCase(const GString& a, const GString& b) {
  GString lowerA = a, lowerB = b;
  lowerA.ToLower();
  lowerB.ToLower();
  return lowerA == lowerB;
}

std::int32_t GString::CompareLocalized(const GString& a, const GString& b, bool caseSensitive) {
  // Opened on first use and kept. Secondary strength ignores case but still tells accents apart.
  static const UCollator* const withCase = OpenCollator(UCOL_TERTIARY);
  static const UCollator* const withoutCase = OpenCollator(UCOL_SECONDARY);
  const UCollator* collator = caseSensitive ? withCase : withoutCase;
  // This fallback takes no account of caseSensitive.
  if (!collator) return a < b ? -1 : b < a;
  // The bytes become the string's own, which lie at an even address.
  const auto units = [](const GString& text) {
    return reinterpret_cast<const UChar*>(text.MakeUnicode().bytes_.GetWritable());
  };
  return ucol_strcoll(collator, units(a), a.GetCharCount(), units(b), b.GetCharCount());
}
