/*
 * Writes the text of a ToUnicode CMap from what an encoding knows and gives the encoding the
 * parsed result. Codes come from the CMap of a composite encoding, or run from 0 to 255 for any
 * other; Entries asks for the text of each code and drops those without one, and WriteCMap turns
 * the rest into bfchar blocks. Where the result hangs on font and CMap alone, it is shared through
 * a slot in the font, so that later encodings skip the work.
 */
#include "FontLayer/encodings/GFToUnicodeWriter.h"

#include <algorithm>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/fonts/GFFontImp.h"

namespace {

struct GFToUnicodeEntry {
  GCharCode code;
  GCharCode text;  // UTF-16
};

// The letters of a ligature such as "ffi": who looks for a word finds it only where these are told.
void SpellLigature(GBuffer& units) {
  // The distance from the first ligature is the index: 0xFB03 gives entry 3, "ffi". Texts of more
  // than one unit, or outside the table, stay as they are.
  constexpr std::uint16_t kFirst = 0xFB00;
  constexpr std::string_view kLetters[] = {"ff", "fi", "fl", "ffi", "ffl", "st", "st"};
  if (units.GetUnitCount() != 1 || units.GetUnit(0) < kFirst || units.GetUnit(0) >= kFirst + std::size(kLetters))
    return;
  const std::string_view letters = kLetters[units.GetUnit(0) - kFirst];
  units.Clear();
  for (const char letter : letters) units.AppendUInt16(static_cast<std::uint8_t>(letter));
}

class Entries {
 public:
  Entries(const GFEncoding& encoding, const GFTextsByGlyphName* texts) : encoding_(encoding), texts_(texts) {}

  // Codes that are not fully known stay out.
  void Add(const GCharCode& code) {
    // The buffer is reused from code to code, and AppendCode adds to it.
    bytes_.Clear();
    encoding_.AppendCode(code, bytes_);
    // A text given for the glyph name wins; the encoding is then not asked at all.
    if (!FindGivenText(code) && (encoding_.ToUnicode(bytes_, units_) != GEncoding::kComplete || units_.IsEmpty()))
      return;
    // Given texts pass through here, too: a lone U+FB01 among them becomes "fi".
    if (!isComposite_) SpellLigature(units_);
    GFToUnicodeEntry& entry = entries_.emplace_back();
    entry.code = code;
    entry.text.AssignUTF16Buffer(units_);
  }
  const std::vector<GFToUnicodeEntry>& Get() const { return entries_; }

 private:
  bool FindGivenText(const GCharCode& code) {
    GBuffer name;
    if (!texts_ || !encoding_.MapCodeToGlyphName(code, name)) return false;
    const auto found = texts_->find(name.View());
    if (found == texts_->end()) return false;
    units_ = found->second;
    return true;
  }

  const GFEncoding& encoding_;
  const bool isComposite_ = dynamic_cast<const GFEncodingComposite*>(&encoding_) != nullptr;  // finds glyphs by text
  const GFTextsByGlyphName* texts_;
  GBuffer bytes_, units_;
  std::vector<GFToUnicodeEntry> entries_;
};

void AppendPair(const GCharCode& first, const GCharCode& second, GBuffer& out) {
  out.AppendByte('<');
  GFAppendCodeHex(first, out);
  out.AppendView("> <");
  GFAppendCodeHex(second, out);
  out.AppendView(">\n");
}

GBuffer WriteCMap(const std::vector<GFToUnicodeEntry>& entries, const GTable<GCharCodeRange>& ranges) {
  GBuffer out(
      "/CIDInit /ProcSet findresource begin\n"
      "12 dict begin\n"
      "begincmap\n"
      "/CIDSystemInfo\n"
      "<< /Registry (Adobe)\n"
      "/Ordering (UCS) /Supplement 0 >> def\n"
      "/CMapName /Adobe-Identity-UCS def\n"
      "/CMapType 2 def\n");
  GFAppendCodeSpace(ranges, out);
  constexpr std::size_t kBlock = 100;  // the format allows no more
  for (std::size_t start = 0; start < entries.size(); start += kBlock) {
    // 250 entries make blocks of 100, 100 and 50. The number before "beginbfchar" has to match the
    // lines that follow, so it is taken from the same bounds.
    const std::size_t end = std::min(start + kBlock, entries.size());
    out.AppendView(std::to_string(end - start) + " beginbfchar\n");
    for (std::size_t i = start; i < end; ++i) AppendPair(entries[i].code, entries[i].text, out);
    out.AppendView("endbfchar\n");
  }
  out.AppendView("endcmap CMapName currentdict /CMap defineresource pop end end\n");
  return out;
}

// Where the CIDs are nothing but glyph indexes, the result hangs on font and CMap alone and is kept with the font.
GSharedObject<GFParsedStreamImp>* FindKept(const GFEncodingComposite& encoding) {
  const GFCIDToGIDMap* map = encoding.GetCIDToGIDMap();
  // Null means that the result must not be shared. A missing map counts as identity; one that
  // moves CIDs to other glyphs does not.
  if (!encoding.HasFont() || !encoding.IsIdentityCollection() || (map && !map->IsIdentity())) return nullptr;
  // The slot may still be empty: the caller fills it.
  return &static_cast<GFFontImp&>(*encoding.GetFont().GetImp()).GetToUnicodeCMap(encoding.GetCMap().GetImp());
}

}  // namespace

void GFAppendCodeHex(const GCharCode& code, GBuffer& buffer) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  for (const char c : code.View()) {
    // Where char is signed, 0xE9 would be negative and its shifted value would index before the
    // table. As an unsigned byte it gives 'E' and '9'.
    const std::uint8_t byte = static_cast<std::uint8_t>(c);
    buffer.AppendByte(static_cast<std::uint8_t>(kDigits[byte >> 4]));
    buffer.AppendByte(static_cast<std::uint8_t>(kDigits[byte & 0xF]));
  }
}

void GFAppendCodeSpace(const GTable<GCharCodeRange>& ranges, GBuffer& buffer) {
  buffer.AppendView(std::to_string(ranges.GetCount()) + " begincodespacerange\n");
  for (const GCharCodeRange& range : ranges) AppendPair(range.GetLow(), range.GetHigh(), buffer);
  buffer.AppendView("endcodespacerange\n");
}

GBuffer GFSpellLigatures(const GBuffer& cmap) {
  std::string text = cmap.ToStdString();
  if (text.find("beginbfrange") != text.npos) return cmap;  // their last character counts up
  constexpr std::string_view kBefore = "> <";
  // Relies on the spacing that AppendPair writes: the match is the end of a code and the start of
  // its text.
  for (std::size_t at = 0; (at = text.find("> <FB0", at)) != text.npos;) {
    at += kBefore.size();
    const std::size_t end = text.find('>', at);
    // Four digits are a single unit. A longer text such as <FB010041> stays as it is, while <FB01>
    // becomes <00660069>.
    if (end != at + 4) continue;
    GBuffer units, letters;
    GCharCode code;
    units.AppendUInt16(static_cast<std::uint16_t>(std::stoi(text.substr(at, 4), nullptr, 16)));
    SpellLigature(units);
    code.AssignUTF16Buffer(units);
    GFAppendCodeHex(code, letters);
    text.replace(at, 4, letters.View());
  }
  return GBuffer::FromStdString(text);
}

bool GFCreateToUnicodeCMap(GFEncoding& encoding, const GFTextsByGlyphName* texts) {
  return encoding.HasToUnicodeCMap() || GFRenewToUnicodeCMap(encoding, texts);
}

bool GFRenewToUnicodeCMap(GFEncoding& encoding, const GFTextsByGlyphName* texts) {
  Entries entries(encoding, texts);
  GTable<GCharCodeRange> ranges;
  encoding.GetCodeSpaceRanges(ranges);
  if (ranges.IsEmpty()) return false;
  GSharedObject<GFParsedStreamImp>* kept = nullptr;
  if (const auto* composite = dynamic_cast<const GFEncodingComposite*>(&encoding)) {
    // Stays null for simple encodings, whose result is then not kept.
    kept = FindKept(*composite);
    if (kept && *kept) {
      encoding.SetToUnicodeCMap(GFCMapUnicode(GFParsedStream(*kept)));
      return true;
    }
    for (GFCMapCIDIterator i(composite->GetCMap()); i.Next();) entries.Add(i.GetCode());
  } else {
    for (int code = 0; code < 256; ++code) entries.Add(GCharCode(static_cast<std::uint8_t>(code)));
  }
  // The encoding keeps whatever CMap it had.
  if (entries.Get().empty()) return false;
  GMemoryInStream text(WriteCMap(entries.Get(), ranges));
  const GFCMapUnicode cmap(text);
  if (kept) *kept = cmap.GetImp();
  // Replaced only now, when all entries are gathered: until then ToUnicode may still draw on the
  // CMap that the encoding had.
  encoding.SetToUnicodeCMap(cmap);
  return true;
}
