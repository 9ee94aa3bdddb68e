/*
 * Reads the table directory of a font, decodes its name records and builds a new font from tables.
 * The constructor picks one font, also out of a collection, and keeps slices of the data, on which
 * the lookups then work. Reads go through GFTableReader, so an offset past the end gives zeros or
 * a short slice. Write uses none of that state: it lays out header, directory and padded tables
 * and fills in the checksum of the file last.
 */
#include "FontLayer/fonts/GFSFNT.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr std::uint32_t kCollection = GFSFNT::Tag("ttcf");

// Adds big-endian 32-bit words modulo 2^32. The reader supplies zeros for a short tail: the bytes
// 00 00 00 01 02 give 1 + 0x02000000 = 0x02000001.
std::uint32_t GetChecksum(std::string_view bytes) {
  const GFTableReader table(bytes);
  std::uint32_t sum = 0;
  for (std::size_t at = 0; at < bytes.size(); at += 4) sum += table.GetUInt32(at);
  return sum;
}

// Empty when nobody knows the encoding.
std::string DecodeName(std::uint32_t platform, std::uint32_t encoding, std::string_view bytes) {
  if (platform == 0 || platform == 3) {
    GBuffer units;
    // An odd last byte is no full UTF-16 unit and is dropped.
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
      units.AppendUInt16(static_cast<std::uint16_t>(GFTableReader(bytes).GetUInt16(i)));
    }
    return GString(std::move(units), GUnicodeEncoding::GetInstance()).ToUTF8();
  }
  if (platform != 1 || encoding > 1) return {};
  const GEncoding* reader = GMacRomanEncoding::GetInstance();
  if (encoding == 1) reader = GPlatformEncoding::GetMacJapaneseEncoding();
  return GString(GBuffer(bytes), reader).ToUTF8();
}

}  // namespace

GFSFNT::GFSFNT(std::string_view data, std::uint32_t fontInCollection) {
  const GFTableReader file(data);
  std::size_t start = 0;
  if (file.GetUInt32(0) == kCollection) {
    // A number past the count leaves the object without tables, and IsCollection stays false.
    if (fontInCollection >= file.GetUInt32(8)) return;
    isCollection_ = true;
    // Offsets of four bytes each follow the 12-byte header, so font 2 has its own at byte 20.
    start = file.GetUInt32(12 + 4 * static_cast<std::size_t>(fontInCollection));
  }
  version_ = file.GetUInt32(start);
  if (version_ != 0x00010000 && version_ != Tag("true") && version_ != Tag("OTTO") && version_ != Tag("typ1")) return;
  const std::uint32_t count = file.GetUInt16(start + 4);
  for (std::uint32_t i = 0; i < count; ++i) {
    const std::size_t entry = start + 12 + 16 * static_cast<std::size_t>(i);
    if (entry + 16 > data.size()) {
      isCutOff_ = true;
      break;
    }
    const std::uint32_t length = file.GetUInt32(entry + 12);
    // Table offsets count from the start of the file, also within a collection, so `start` is not
    // added.
    const std::string_view bytes = file.Slice(file.GetUInt32(entry + 8), length);
    isCutOff_ = isCutOff_ || bytes.size() < length;
    // Tables without bytes are left out, so they look the same as missing ones.
    if (!bytes.empty()) tables_.push_back({file.GetUInt32(entry), bytes});
  }
}

std::string_view GFSFNT::FindTable(std::uint32_t tag) const {
  for (const Table& table : tables_) {
    if (table.tag == tag) return table.bytes;
  }
  return {};
}

bool GFSFNT::GetName(std::uint32_t number, std::string& text) const {
  const GFTableReader names = GetTable("name");
  const std::uint32_t count = names.GetUInt16(2);
  int best = 0;
  for (std::uint32_t i = 0; i < count; ++i) {
    const std::size_t entry = 6 + 12 * static_cast<std::size_t>(i);
    if (entry + 12 > names.GetLength()) break;
    if (names.GetUInt16(entry + 6) != number) continue;
    const std::uint32_t platform = names.GetUInt16(entry), language = names.GetUInt16(entry + 4);
    int rank = 1;
    // English for the United States (0x409) ranks highest, then other English: 0x809 & 0x3FF is 9,
    // so British gets 4. Platform 0 gets 3, Macintosh English 2, the rest 1. Among equals the
    // first record stays.
    if (platform == 3) rank = language == 0x409 ? 5 : (language & 0x3FF) == 9 ? 4 : 1;
    if (platform == 0) rank = 3;
    if (platform == 1) rank = language == 0 ? 2 : 1;
    if (rank <= best) continue;
    const std::string found =
        DecodeName(platform, names.GetUInt16(entry + 2),
                   names.Slice(names.GetUInt16(4) + names.GetUInt16(entry + 10), names.GetUInt16(entry + 8)));
    // A record that cannot be decoded must not take the rank, or it would shut out a readable one
    // of lower rank.
    if (found.empty()) continue;
    text = found;
    best = rank;
  }
  return best > 0;
}

void GFSFNT::GetNames(std::uint32_t number, std::vector<std::string>& texts) const {
  constexpr std::size_t kMostNames = 100, kMaxLength = 1000;  // records may all point at one long text
  std::string english;
  // The preferred name comes first; the others follow in table order, without duplicates.
  if (GetName(number, english)) texts.push_back(english);
  const GFTableReader names = GetTable("name");
  const std::uint32_t count = names.GetUInt16(2);
  for (std::uint32_t i = 0; i < count; ++i) {
    const std::size_t entry = 6 + 12 * static_cast<std::size_t>(i);
    if (entry + 12 > names.GetLength() || texts.size() >= kMostNames) break;
    if (names.GetUInt16(entry + 6) != number || names.GetUInt16(entry + 8) > kMaxLength) continue;
    std::string found =
        DecodeName(names.GetUInt16(entry), names.GetUInt16(entry + 2),
                   names.Slice(names.GetUInt16(4) + names.GetUInt16(entry + 10), names.GetUInt16(entry + 8)));
    if (!found.empty() && std::find(texts.begin(), texts.end(), found) == texts.end()) {
      texts.push_back(std::move(found));
    }
  }
}

GBuffer GFSFNT::Write(std::uint32_t version, std::vector<Table> tables) {
  // The format wants the directory in ascending order of tags, so that readers can use binary
  // search.
  std::sort(tables.begin(), tables.end(), [](const Table& a, const Table& b) { return a.tag < b.tag; });
  const std::uint32_t count = static_cast<std::uint32_t>(tables.size());
  std::uint32_t power = 1, log = 0;
  // Finds the largest power of two within the count. Ten tables give power 8 and log 3, so the
  // three search fields become 128, 3 and 32.
  while (2 * power <= count) {
    power *= 2;
    ++log;
  }
  GBuffer out;
  GFPutUInt32(out, version);
  GFPutUInt16(out, count);
  GFPutUInt16(out, 16 * power);
  GFPutUInt16(out, log);
  GFPutUInt16(out, 16 * (count - power));

  // Offsets are at least 12, so `head` = 0 can stand for "no such table".
  std::uint32_t offset = 12 + 16 * count, head = 0;
  for (const Table& table : tables) {
    const std::uint32_t length = static_cast<std::uint32_t>(table.bytes.size());
    std::uint32_t sum = GetChecksum(table.bytes);
    if (table.tag == Tag("head")) {  // its own sum leaves out the field for that of the file
      head = offset;
      sum -= GFTableReader(table.bytes).GetUInt32(8);
    }
    GFPutUInt32(out, table.tag);
    GFPutUInt32(out, sum);
    GFPutUInt32(out, offset);
    GFPutUInt32(out, length);
    // Rounds up to a multiple of four, as 5 to 8. The padding written below must match this, or
    // the directory would point to wrong places.
    offset += (length + 3) & ~3u;
  }
  for (const Table& table : tables) {
    out.AppendView(table.bytes);
    while (out.GetLength() % 4) out.AppendByte(0);
  }
  if (head && head + 12 <= static_cast<std::uint32_t>(out.GetLength())) {
    std::uint8_t* field = out.GetWritable() + head + 8;
    // The field lies within the bytes summed next, so it has to be zero first. With the difference
    // stored in it, the whole file adds up to 0xB1B0AFBA.
    std::fill_n(field, 4, std::uint8_t{0});
    const std::uint32_t sum = 0xB1B0AFBAu - GetChecksum(out.View());
    for (int i = 0; i < 4; ++i) field[i] = static_cast<std::uint8_t>(sum >> (24 - 8 * i));
  }
  return out;
}
