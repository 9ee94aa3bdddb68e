/*
 * Builds a smaller TrueType program from a set of wanted glyph numbers. The set is first widened
 * by the parts of composite glyphs, and everything later depends on that result: the glyph count,
 * the outlines, the widths, the character maps and the names. Outlines are copied unchanged, while
 * the tables that index or describe them are written anew or patched. Numbers below the highest
 * kept glyph stay occupied, by empty glyphs where needed, so references by number remain valid.
 * The tables are built in local buffers and joined in one last step.
 */
#include "FontLayer/subsetting/GFSubsetterTrueType.h"

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/fonts/GFFontImp.h"

namespace {

// Overwrites a big-endian number in place. A table too short to hold the field stays as it is, so
// a truncated source table is not extended here.
void SetUInt16(GBuffer& table, std::int32_t at, std::size_t value) {
  if (at + 2 > table.GetLength()) return;
  table.GetWritable()[at] = static_cast<std::uint8_t>(value >> 8);
  table.GetWritable()[at + 1] = static_cast<std::uint8_t>(value);
}

class GlyphData {
 public:
  explicit GlyphData(const GFSFNT& font)
      : glyphs_(font.GetTable("glyf")),
        places_(font.GetTable("loca")),
        isLong_(font.GetTable("head").GetUInt16(50) != 0) {}

  // Some producers store the glyphs out of order, or give those that they left out the place 0. The next place is no
  // end then; readers go by what the glyph itself says.
  std::string_view Get(std::int32_t gid) const {
    const std::size_t index = static_cast<std::size_t>(gid);
    // A glyph needs its own place and the next one, hence the 2. A short table of 8 bytes has 4
    // places and so serves glyphs 0 to 2; for glyph 3 it would take 10 bytes, and the answer is
    // empty.
    if ((index + 2) * (isLong_ ? 4 : 2) > places_.GetLength()) return {};
    const std::size_t start = GetPlace(index), end = GetPlace(index + 1);
    // When the next place lies before this one, the room reaches to the end of the table and the
    // measured length alone limits the glyph. Otherwise the smaller of room and measured length
    // counts, since substr cuts at the end of the room.
    const std::string_view room = glyphs_.Slice(start, end >= start ? end - start : std::string_view::npos);
    const GFTableReader bytes(room);
    return room.substr(0, bytes.GetInt16(0) < 0 ? WalkParts(bytes, [](std::int32_t) {}) : MeasureContours(bytes));
  }

  std::size_t GetLength() const { return glyphs_.GetLength(); }

  // Tells the glyphs that a glyph is put together from, and answers where such a glyph ends.
  template <class Take>
  static std::size_t WalkParts(const GFTableReader& glyph, Take take) {
    constexpr std::uint32_t kWords = 1, kScale = 8, kMore = 0x20, kTwoScales = 0x40, kMatrix = 0x80, kHints = 0x100;
    std::size_t at = kHeaderLength;
    bool hasHints = false;
    // A glyph with contours of its own never enters the loop, so callers may pass either kind.
    // Each round moves on by at least 6 bytes, which ends the walk even if every part claims that
    // more follow.
    for (bool hasMore = glyph.GetInt16(0) < 0; hasMore && at + 4 <= glyph.GetLength();) {
      const std::uint32_t flags = glyph.GetUInt16(at);
      take(static_cast<std::int32_t>(glyph.GetUInt16(at + 2)));
      // Flags and glyph number take 4 bytes, the two arguments 4 more as words or 2 as bytes. With
      // flags 0x29 (words, one scale, more) the first part goes from 10 to 10 + 8 + 2 = 20, where
      // the next begins.
      at += flags & kWords ? 8 : 6;
      at += flags & kScale ? 2 : flags & kTwoScales ? 4 : flags & kMatrix ? 8 : 0;
      hasMore = flags & kMore;
      hasHints = hasHints || (flags & kHints);
    }
    // Hints come once, behind the last part, with their length in front.
    return hasHints ? at + 2 + glyph.GetUInt16(at) : at;
  }

 private:
  static constexpr std::size_t kHeaderLength = 10;

  // Where a glyph that is drawn by itself ends.
  static std::size_t MeasureContours(const GFTableReader& glyph) {
    constexpr std::uint32_t kShortX = 2, kShortY = 4, kRepeat = 8, kSameX = 0x10, kSameY = 0x20;
    const std::size_t contours = glyph.GetUInt16(0);
    std::size_t at = kHeaderLength + 2 * contours, coordinates = 0;
    // The last entry of the contour ends is the highest point number, so one more is the number of
    // points. With 2 contours it is read at byte 12, and the length of the hints at 14.
    const std::size_t points = contours > 0 ? glyph.GetUInt16(at - 2) + 1 : 0;
    at += 2 + glyph.GetUInt16(at);  // hints
    for (std::size_t point = 0; point < points && at < glyph.GetLength();) {
      const std::uint32_t flags = glyph.GetByte(at++);
      // One flag byte can stand for several points, so the bytes of coordinates are summed up
      // while the flags are read. Flags 0x0A with a repeat byte of 3 mean 4 points, with 1 byte
      // each for x and 2 for y: 12 bytes.
      const std::size_t count = flags & kRepeat ? 1 + glyph.GetByte(at++) : 1;
      coordinates += count * (flags & kShortX ? 1 : flags & kSameX ? 0 : 2);
      coordinates += count * (flags & kShortY ? 1 : flags & kSameY ? 0 : 2);
      point += count;
    }
    return at + coordinates;
  }

  std::size_t GetPlace(std::size_t index) const {
    // The short form stores half of each place, so it is doubled here.
    return isLong_ ? places_.GetUInt32(4 * index) : 2 * std::size_t{places_.GetUInt16(2 * index)};
  }

  GFTableReader glyphs_, places_;
  bool isLong_;
};

// Follows parts of parts with a list of waiting glyphs instead of recursion. A glyph is expanded
// only when it first enters the result, so shared parts are read once and glyphs that contain each
// other cannot loop. Numbers outside the font are dropped, which keeps the highest number in the
// result below the count.
std::set<std::int32_t> AddParts(const GlyphData& data, const std::set<std::int32_t>& glyphs, std::int32_t count) {
  constexpr std::size_t kMostShared = 1 << 20;  // outlines that overlap could add up to any size
  std::set<std::int32_t> all;
  std::size_t length = 0;
  std::vector<std::int32_t> waiting(glyphs.begin(), glyphs.end());
  while (!waiting.empty()) {
    const std::int32_t gid = waiting.back();
    waiting.pop_back();
    if (gid < 0 || gid >= count || !all.insert(gid).second) continue;
    const std::string_view glyph = data.Get(gid);
    length += glyph.size();
    if (length > data.GetLength() + kMostShared) throw GFException(GFErrorCode::kFontFormat);
    GlyphData::WalkParts(glyph, [&](std::int32_t part) { waiting.push_back(part); });
  }
  return all;
}

using Mapping = std::vector<std::pair<std::uint32_t, std::uint32_t>>;  // ascending codes, and their glyphs

// Lists the codes of one map that lead to kept glyphs, ascending because FreeType walks them that
// way. Glyph 0 marks the end of the walk. The face is left with this map selected, and a map that
// FreeType refuses to select gives an empty list.
Mapping GetMapping(FT_Face face, FT_CharMap map, const std::set<std::int32_t>& glyphs) {
  constexpr std::size_t kMostCodes = 1 << 17;  // a false map gives one glyph to all characters there can be
  Mapping mapping;
  if (FT_Set_Charmap(face, map) != 0) return mapping;
  FT_UInt gid = 0;
  for (FT_ULong code = FT_Get_First_Char(face, &gid); gid != 0 && code <= 0x10FFFF && mapping.size() < kMostCodes;
       code = FT_Get_Next_Char(face, code, &gid)) {
    if (glyphs.contains(static_cast<std::int32_t>(gid))) mapping.emplace_back(code, gid);
  }
  return mapping;
}

// Runs of codes whose glyphs follow each other too.
template <class Put>
std::size_t WalkRuns(const Mapping& mapping, Put put) {
  // Codes 65, 66, 67 with glyphs 5, 6, 9 give two runs: 65 to 66 from glyph 5, and 67 alone from
  // glyph 9. An empty mapping gives none.
  std::size_t count = 0;
  for (std::size_t i = 0; i < mapping.size(); ++count) {
    std::size_t end = i + 1;
    while (end < mapping.size() && mapping[end].first == mapping[i].first + (end - i) &&
           mapping[end].second == mapping[i].second + (end - i)) {
      ++end;
    }
    put(mapping[i].first, mapping[end - 1].first, mapping[i].second);
    i = end;
  }
  return count;
}

GBuffer WriteByteMap(const Mapping& mapping) {
  GBuffer out;
  GFPutUInt16(out, 6);  // a list of glyphs
  // The list starts at code 0 and ends with the highest code, at most 255; codes between that have
  // no glyph get 0. If 65 is the highest, there are 66 entries and the table has 10 + 132 = 142
  // bytes.
  const std::size_t count = mapping.empty() ? 0 : std::min<std::size_t>(mapping.back().first + 1, 256);
  GFPutUInt16(out, 10 + 2 * count);
  GFPutUInt16(out, 0);
  GFPutUInt16(out, 0);
  GFPutUInt16(out, count);
  std::vector<std::uint32_t> glyphs(count);
  for (const auto& [code, gid] : mapping) {
    if (code < count) glyphs[code] = gid;
  }
  for (const std::uint32_t gid : glyphs) GFPutUInt16(out, gid);
  return out;
}

GBuffer WriteLongMap(const Mapping& mapping) {
  GBuffer groups, out;
  // The groups go to a buffer of their own, because their number and the table's length stand in
  // front of them.
  const std::size_t count = WalkRuns(mapping, [&](std::uint32_t first, std::uint32_t last, std::uint32_t gid) {
    GFPutUInt32(groups, first);
    GFPutUInt32(groups, last);
    GFPutUInt32(groups, gid);
  });
  GFPutUInt16(out, 12);
  GFPutUInt16(out, 0);
  GFPutUInt32(out, 16 + 12 * count);
  GFPutUInt32(out, 0);
  GFPutUInt32(out, count);
  out.AppendBuffer(groups);
  return out;
}

GBuffer WriteSegmentMap(Mapping mapping) {
  // 0xFFFF is taken by the closing segment that the format demands, and higher codes do not fit 16
  // bits.
  std::erase_if(mapping, [](const auto& entry) { return entry.first >= 0xFFFF; });
  GBuffer ends, starts, deltas, out;
  // Starts at 1 for the closing segment. At the limit the table has 16 + 8 * 8180 = 65456 bytes;
  // runs beyond it, those with the highest codes, are left out.
  std::size_t count = 1;
  constexpr std::size_t kMaxSegments = 8180;  // the table's length has 16 bits
  WalkRuns(mapping, [&](std::uint32_t first, std::uint32_t last, std::uint32_t gid) {
    if (count == kMaxSegments) return;
    GFPutUInt16(ends, last);
    GFPutUInt16(starts, first);
    // Readers add this to the code modulo 65536. For code 65 and glyph 3 the difference is -62,
    // stored as 65474, and 65 + 65474 gives 3 again.
    GFPutUInt16(deltas, gid - first);
    ++count;
  });
  GFPutUInt16(ends, 0xFFFF);
  GFPutUInt16(starts, 0xFFFF);
  // Takes 0xFFFF to glyph 0.
  GFPutUInt16(deltas, 1);
  std::size_t power = 1, log = 0;
  // Finds the greatest power of two not above the count, for the binary search fields. With 5
  // segments it is 4 and its logarithm 2, so the fields hold 8, 2 and 2.
  while (2 * power <= count) {
    power *= 2;
    ++log;
  }
  GFPutUInt16(out, 4);
  GFPutUInt16(out, 16 + 8 * count);
  GFPutUInt16(out, 0);
  GFPutUInt16(out, 2 * count);
  GFPutUInt16(out, 2 * power);
  GFPutUInt16(out, log);
  GFPutUInt16(out, 2 * (count - power));
  out.AppendBuffer(ends);
  GFPutUInt16(out, 0);
  out.AppendBuffer(starts);
  out.AppendBuffer(deltas);
  for (std::size_t i = 0; i < count; ++i) GFPutUInt16(out, 0);  // no lists of glyphs behind
  return out;
}

GBuffer WriteCharacterMaps(const GFFontTrueType& font, FT_Face face, const std::set<std::int32_t>& glyphs,
                           const GFCodeMap& codes) {
  struct Map {
    int platform, encoding;
    GBuffer bytes;
  };
  std::vector<Map> maps;
  std::set<std::pair<int, int>> seen;  // of several of a kind, readers take the first
  // A given code map becomes the only one, under platform 1 and encoding 0; the loop over the
  // font's own maps then ends at once.
  if (!codes.empty()) maps.push_back({1, 0, WriteByteMap({codes.begin(), codes.end()})});
  for (int i = 0; i < face->num_charmaps && codes.empty(); ++i) {
    const FT_CharMap map = face->charmaps[i];
    const int platform = map->platform_id, encoding = map->encoding_id;
    const bool isByteMap = platform == 1 && encoding == 0;
    const bool isLong = (platform == 3 && encoding == 10) || (platform == 0 && (encoding == 4 || encoding == 6));
    if (!isByteMap && platform != 0 && platform != 3) continue;
    if (platform == 3 && encoding > 1 && encoding != 10) continue;  // of countries, which nobody asks in a PDF
    if (!seen.emplace(platform, encoding).second) continue;
    if (platform == 0 && encoding == 5) continue;             // variants of characters, in a form of their own
    if (!font.HasCmapSubtable(platform, encoding)) continue;  // FreeType made it up
    const Mapping mapping = GetMapping(face, map, glyphs);
    if (isLong && mapping.empty()) continue;  // the format has no empty one
    maps.push_back({platform, encoding,
                    isByteMap ? WriteByteMap(mapping)
                    : isLong  ? WriteLongMap(mapping)
                              : WriteSegmentMap(mapping)});
  }
  // The format wants its records ordered by platform and then encoding, whatever order the maps
  // were found in.
  std::stable_sort(maps.begin(), maps.end(), [](const Map& a, const Map& b) {
    return std::pair(a.platform, a.encoding) < std::pair(b.platform, b.encoding);
  });
  GBuffer out;
  GFPutUInt16(out, 0);
  GFPutUInt16(out, maps.size());
  // Places count from the start of the table, behind 4 bytes of header and 8 for each record. With
  // two maps the first lies at 20.
  std::size_t place = 4 + 8 * maps.size();
  for (const Map& map : maps) {
    GFPutUInt16(out, static_cast<std::size_t>(map.platform));
    GFPutUInt16(out, static_cast<std::size_t>(map.encoding));
    GFPutUInt32(out, place);
    place += static_cast<std::size_t>(map.bytes.GetLength());
  }
  for (const Map& map : maps) out.AppendBuffer(map.bytes);
  return out;
}

// The names of the glyphs that are left; simple fonts may find them by these.
GBuffer WritePostScriptTable(const GFSFNT& font, FT_Face face, const std::set<std::int32_t>& glyphs,
                             std::int32_t count) {
  GBuffer out(font.GetTable("post").Slice(0, 32));
  while (out.GetLength() < 32) out.AppendByte(0);
  // The version is a 32-bit number in two halves. This clears the lower one; the upper becomes 3
  // for a table without names, or 2 for one with them.
  SetUInt16(out, 2, 0);
  if (!FT_HAS_GLYPH_NAMES(face)) {
    SetUInt16(out, 0, 3);
    return out;
  }
  SetUInt16(out, 0, 2);
  GFPutUInt16(out, static_cast<std::size_t>(count));
  GBuffer names;
  std::size_t nameCount = 0;
  constexpr std::size_t kFirstOwnName = 258;
  for (std::int32_t gid = 0; gid < count; ++gid) {
    char name[256];
    const bool hasName = gid > 0 && glyphs.contains(gid) &&
                         FT_Get_Glyph_Name(face, static_cast<FT_UInt>(gid), name, sizeof name) == 0 && name[0] &&
                         std::string_view(name) != ".notdef";
    // Indexes below 258 mean the standard Macintosh names, of which 0 is .notdef; own names are
    // numbered from 258 in the order they are stored. If only glyphs 2 and 3 of four have names,
    // the entries are 0, 0, 258, 259.
    GFPutUInt16(out, hasName ? kFirstOwnName + nameCount++ : 0);
    if (!hasName) continue;
    const std::string_view text(name);
    // The buffer leaves room for 255 characters and the closing zero, so the length fits its byte.
    names.AppendByte(static_cast<std::uint8_t>(text.size()));
    names.AppendView(text);
  }
  out.AppendBuffer(names);
  return out;
}

GBuffer WriteNameTable(const GFSFNT& font, const std::string& postScriptName) {
  // Five texts of at most 13107 bytes come to 65535, so each place and length fits.
  constexpr std::int32_t kMaxLength = 0xFFFF / 5;  // places in the table have 16 bits
  GBuffer records, texts;
  std::size_t count = 0;
  // Ascending, as the records must be. Number 6, the PostScript name, is the given one; the others
  // come from the font and are skipped if it lacks them.
  for (const std::uint32_t number : {0u, 1u, 2u, 4u, 6u}) {
    std::string text = postScriptName;
    if (number != 6 && !font.GetName(number, text)) continue;
    const GBuffer units = GString::FromUTF8(text).ToUnicodeBuffer();
    if (units.GetLength() > kMaxLength) continue;
    GFPutUInt16(records, 3);  // for Windows, in Unicode, in English
    GFPutUInt16(records, 1);
    GFPutUInt16(records, 0x409);
    GFPutUInt16(records, number);
    GFPutUInt16(records, static_cast<std::size_t>(units.GetLength()));
    GFPutUInt16(records, static_cast<std::size_t>(texts.GetLength()));
    for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) GFPutUInt16(texts, units.GetUnit(i));
    ++count;
  }
  GBuffer out;
  GFPutUInt16(out, 0);
  GFPutUInt16(out, count);
  GFPutUInt16(out, 6 + 12 * count);
  out.AppendBuffer(records);
  out.AppendBuffer(texts);
  return out;
}

}  // namespace

bool GFSubsetterTrueType::Write(std::set<std::int32_t>& glyphs, GBuffer& out, GFReport& report) const {
  const GFFontImp& font = static_cast<const GFFontImp&>(*font_.GetImp());
  const GFSFNT& source = font.GetSFNT();
  if (!source.HasTable("loca") || !source.HasTable("head")) {  // a font of blanks has no outlines at all
    report.AddError(GLngMessage(GFErrorCode::kFontFormat));
    return false;
  }
  const GlyphData data(source);
  glyphs = AddParts(data, glyphs, font.GetGlyphCount());
  // Only glyphs behind the last kept one can go without renumbering: 0, 5 and 40 need 41 entries.
  const std::int32_t count = glyphs.empty() ? 1 : *glyphs.rbegin() + 1;

  GBuffer outlines, places, measures;
  const GFTableReader oldMeasures = source.GetTable("hmtx");
  // At least 1, since the last full entry is looked up below by subtracting 1.
  const std::size_t fullMeasures = std::max(source.GetTable("hhea").GetUInt16(34), 1u);
  for (std::int32_t gid = 0; gid < count; ++gid) {
    // Written for dropped glyphs as well: their place equals the next one, which marks them as
    // empty.
    GFPutUInt32(places, static_cast<std::size_t>(outlines.GetLength()));
    const bool isKept = glyphs.contains(gid);
    const std::size_t index = static_cast<std::size_t>(gid);
    const std::size_t full = std::min(index, fullMeasures - 1);
    // Glyphs behind the full entries share the last width and have only a bearing. With 3 full
    // entries, glyph 5 takes its width at byte 8 and its bearing at 12 + 2 * 2 = 16.
    const std::size_t bearing = index < fullMeasures ? 4 * index + 2 : 4 * fullMeasures + 2 * (index - fullMeasures);
    GFPutUInt16(measures, isKept ? oldMeasures.GetUInt16(4 * full) : 0);
    GFPutUInt16(measures, isKept ? oldMeasures.GetUInt16(bearing) : 0);
    if (!isKept) continue;
    outlines.AppendView(data.Get(gid));
    while (outlines.GetLength() % 4) outlines.AppendByte(0);
  }
  // One more place than glyphs, so that the last glyph has an end too. It must come before the
  // filler byte below, which belongs to no glyph.
  GFPutUInt32(places, static_cast<std::size_t>(outlines.GetLength()));
  if (outlines.IsEmpty()) outlines.AppendByte(0);  // some readers refuse a font without the table

  GBuffer head(source.GetTable("head").GetBytes()), maxp(source.GetTable("maxp").GetBytes());
  GBuffer hhea(source.GetTable("hhea").GetBytes());
  // These fields must agree with the tables made above: places of 32 bits, the new number of
  // glyphs, and a full width entry for each of them.
  SetUInt16(head, 50, 1);
  SetUInt16(maxp, 4, static_cast<std::size_t>(count));
  SetUInt16(hhea, 34, static_cast<std::size_t>(count));
  const GBuffer maps = WriteCharacterMaps(font_, font.GetFace(), glyphs, codes_);
  const GBuffer post = WritePostScriptTable(source, font.GetFace(), glyphs, count);
  const GBuffer names = WriteNameTable(source, name_);

  // The entries only view the buffers above, which therefore have to live until the program is
  // written.
  std::vector<GFSFNT::Table> tables{{GFSFNT::Tag("glyf"), outlines.View()}, {GFSFNT::Tag("loca"), places.View()},
                                    {GFSFNT::Tag("hmtx"), measures.View()}, {GFSFNT::Tag("head"), head.View()},
                                    {GFSFNT::Tag("maxp"), maxp.View()},     {GFSFNT::Tag("hhea"), hhea.View()},
                                    {GFSFNT::Tag("cmap"), maps.View()},     {GFSFNT::Tag("post"), post.View()},
                                    {GFSFNT::Tag("name"), names.View()}};
  const auto keep = [&](const char(&tag)[5]) {
    if (source.HasTable(tag)) tables.push_back({GFSFNT::Tag(tag), source.GetTable(tag).GetBytes()});
  };
  keep("cvt ");  // hints
  keep("fpgm");
  keep("prep");
  keep("OS/2");  // the rights to use the font
  out = GFSFNT::Write(0x00010000, std::move(tables));
  return true;
}
