/*
 * Puts the parts of a font together into the bytes of a CFF program. Write first renumbers the
 * texts, which has to be complete before the text index is written, then turns the parts that hold
 * no places into bytes. The rest is laid out in two rounds, because the leading dictionary names
 * places that depend on its own length. This works only because places are written with a fixed
 * width, so that the length is the same in both rounds. The font is read and not changed;
 * dictionaries are copied before they are edited.
 */
#include "FontLayer/subsetting/GFCFFToCFF.h"

#include <unordered_map>

#include "FontLayer/subsetting/GFCFFStandardStrings.h"

namespace {

// High byte first. Higher bits are dropped, which WriteOffset relies on for its lower half.
void PutUInt16(std::string& out, std::size_t value) {
  out += static_cast<char>(value >> 8);
  out += static_cast<char>(value);
}

// Count, offset size, offsets and then the data; an empty index is the count alone. Offsets start
// at 1 and there is one more than items, the last marking the end. Items of 3 and 5 bytes give the
// offsets 1, 4 and 9.
template <class Item>
std::string WriteIndex(const std::vector<Item>& items) {
  std::string out;
  PutUInt16(out, items.size());
  if (items.empty()) return out;
  std::size_t end = 1;
  for (const Item& item : items) end += item.size();
  // The fewest bytes that hold the largest offset: an end of 255 takes one, 256 takes two.
  int size = 1;
  while (size < 4 && end >> (8 * size)) ++size;
  out.reserve(3 + size * (items.size() + 1) + end);
  out += static_cast<char>(size);
  const auto putOffset = [&](std::size_t offset) {
    for (int i = size - 1; i >= 0; --i) out += static_cast<char>(offset >> (8 * i));
  };
  std::size_t offset = 1;
  putOffset(offset);
  for (const Item& item : items) putOffset(offset += item.size());
  for (const Item& item : items) out += item;
  return out;
}

// Always of the same length, so that a place can be filled in when it is known.
std::string WriteOffset(std::size_t value) {
  // 29 announces an integer of four bytes, so the result has five: 0x12345 becomes 29, 0, 1, 0x23,
  // 0x45.
  std::string out(1, char{29});
  PutUInt16(out, value >> 16);
  PutUInt16(out, value);
  return out;
}

// Adds an entry without looking for an older one of the same operator.
void PutOffset(GFCFFDict& dict, std::uint16_t op, std::size_t value) {
  dict.GetEntries().push_back({op, WriteOffset(value)});
}

// Numbers the texts anew in the order in which they are asked for.
class Strings {
 public:
  explicit Strings(const GFCFF& font) : font_(font) {}

  // Standard numbers stay as they are. Others count up from 391 at first sight and keep that
  // number: 500, 420, 500 become 391, 392, 391.
  std::uint16_t Map(std::size_t number) {
    if (number < kCFFStandardStringCount) return static_cast<std::uint16_t>(number);
    const auto [place, added] = numbers_.emplace(number, kCFFStandardStringCount + texts_.size());
    if (added) texts_.push_back(font_.GetString(number));
    return static_cast<std::uint16_t>(place->second);
  }
  void Map(GFCFFDict& dict) {
    for (const std::uint16_t op : {kCFFVersion, kCFFNotice, kCFFFullName, kCFFFamilyName, kCFFWeight, kCFFCopyright,
                                   kCFFPostScript, kCFFBaseFontName, kCFFFontName, kCFFROS}) {
      if (!dict.Has(op)) continue;
      std::vector<double> numbers = dict.GetNumbers(op);
      const std::size_t count = op == kCFFROS ? 2 : 1;  // the third of those is no text
      for (std::size_t i = 0; i < count && i < numbers.size(); ++i) {
        // A number that can't refer to a text becomes 0, the standard text .notdef.
        const bool valid = numbers[i] >= 0 && numbers[i] < 65536;
        numbers[i] = Map(valid ? static_cast<std::size_t>(numbers[i]) : 0);
      }
      dict.Set(op, numbers);
    }
  }
  const std::vector<std::string_view>& GetTexts() const { return texts_; }

 private:
  const GFCFF& font_;
  std::unordered_map<std::size_t, std::size_t> numbers_;
  std::vector<std::string_view> texts_;
};

// Writes the charset both as ranges and as a plain list and returns the shorter, the list on a
// tie. Glyph 0 is left out, as its name is implied. For 0, 1, 2, 3, 4, 10 the ranges are (1, 3
// more) and (10, 0 more), 9 bytes against 11.
std::string WriteCharset(const std::vector<std::uint16_t>& charset) {
  std::string ranges(1, char{2}), list(1, char{0});
  for (std::size_t i = 1; i < charset.size();) {
    std::size_t end = i + 1;
    while (end < charset.size() && charset[end] == charset[i] + (end - i)) ++end;
    PutUInt16(ranges, charset[i]);
    PutUInt16(ranges, end - i - 1);
    i = end;
  }
  for (std::size_t i = 1; i < charset.size(); ++i) PutUInt16(list, charset[i]);
  return ranges.size() < list.size() ? ranges : list;
}

// A range begins where the group changes, and the glyph count closes the last one. Groups 0, 0, 1,
// 1, 1 give the ranges (0, group 0) and (2, group 1), then 5. Glyphs without an entry count as
// group 0.
std::string WriteGroups(const GFCFF& font) {
  std::string out(1, char{3}), ranges;
  std::size_t count = 0;
  const auto groupOf = [&](std::size_t glyph) { return glyph < font.groups.size() ? font.groups[glyph] : 0; };
  for (std::size_t i = 0; i < font.glyphs.size(); ++i) {
    if (i > 0 && groupOf(i) == groupOf(i - 1)) continue;
    PutUInt16(ranges, i);
    ranges += static_cast<char>(groupOf(i));
    ++count;
  }
  PutUInt16(out, count);
  out += ranges;
  PutUInt16(out, font.glyphs.size());
  return out;
}

}  // namespace

bool GFCFFToCFF::Write(GBuffer& out, GFReport& report) const {
  const GFCFF& font = font_;
  if (font.glyphs.empty() || font.glyphs.size() > 65535 || font.charset.size() != font.glyphs.size() ||
      font.privates.empty() || font.privates.size() > 255) {
    report.AddError(GLngMessage(GFErrorCode::kFontFormat));
    return false;
  }
  const bool isCIDKeyed = font.IsCIDKeyed();
  Strings strings(font);
  GFCFFDict top = font.top;
  strings.Map(top);
  std::vector<std::uint16_t> charset = font.charset;
  if (!isCIDKeyed) {
    // Only names are texts; the charset of a CID-keyed font holds CIDs, which must stay.
    for (std::uint16_t& number : charset) number = strings.Map(number);
  }
  std::string encoding;
  if (!isCIDKeyed && font.encoding < 0) {
    // Codes begin with glyph 1, hence one fewer than glyphs; the check above ensures that there is
    // at least one glyph, so this can't wrap. The count has to fit into a byte.
    const std::size_t count = std::min({font.codes.size(), font.glyphs.size() - 1, std::size_t{255}});
    encoding += static_cast<char>(font.moreCodes.empty() ? 0 : 0x80);
    encoding += static_cast<char>(count);
    encoding.append(font.codes.begin(), font.codes.begin() + count);
    if (!font.moreCodes.empty()) {
      const std::size_t more = std::min(font.moreCodes.size(), std::size_t{255});
      encoding += static_cast<char>(more);
      for (std::size_t i = 0; i < more; ++i) {
        encoding += static_cast<char>(font.moreCodes[i].first);
        PutUInt16(encoding, strings.Map(font.moreCodes[i].second));
      }
    }
  }
  std::vector<GFCFFDict> dicts;
  for (const GFCFF::Private& group : font.privates) {
    dicts.push_back(group.dict);
    strings.Map(dicts.back());
  }
  // The dictionary that leads a CID-keyed program must begin with its collection.
  std::stable_partition(top.GetEntries().begin(), top.GetEntries().end(),
                        [](const GFCFFDict::Entry& entry) { return entry.op == kCFFROS; });

  const std::string names = WriteIndex(std::vector<std::string_view>{font.name});
  const std::string texts = WriteIndex(strings.GetTexts()), globalSubrs = WriteIndex(font.globalSubrs);
  const std::string charsetBytes = WriteCharset(charset), glyphs = WriteIndex(font.glyphs);
  const std::string groups = isCIDKeyed ? WriteGroups(font) : std::string();

  // Twice: the first round tells how long the leading part is, the second knows every place.
  std::string result;
  // Places count from the start of the program. In the first round they lack the length of the
  // leading part, but take up just as many bytes.
  std::size_t start = 0;
  for (int round = 0; round < 2; ++round) {
    GFCFFDict dict = top;
    std::string rest;
    const auto append = [&](const std::string& piece) {
      const std::size_t place = start + rest.size();
      rest += piece;
      return place;
    };
    if (!encoding.empty()) {
      PutOffset(dict, kCFFEncoding, append(encoding));
    } else if (!isCIDKeyed && font.encoding == 1) {
      // Encoding 0 is the default and needs no entry.
      dict.Set(kCFFEncoding, {1});
    }
    PutOffset(dict, kCFFCharset, append(charsetBytes));
    PutOffset(dict, kCFFCharStrings, append(glyphs));
    std::vector<std::string> groupDicts;
    for (std::size_t i = 0; i < font.privates.size(); ++i) {
      GFCFFDict privateDict = font.privates[i].privateDict;
      std::size_t length = privateDict.Write().size();
      if (!font.privates[i].subrs.empty()) {
        // The place of the subroutines counts from the start of this dictionary and includes the
        // entry that holds it: five bytes of number and one of operator. A dictionary of 20 bytes
        // grows to 26, and 26 is the place.
        length += WriteOffset(0).size() + 1;
        PutOffset(privateDict, kCFFSubrs, length);  // they follow the dictionary
      }
      const std::size_t place = append(privateDict.Write());
      if (!font.privates[i].subrs.empty()) append(WriteIndex(font.privates[i].subrs));
      GFCFFDict& owner = isCIDKeyed ? dicts[i] : dict;
      // The dictionaries of the groups outlive a round, so the second must drop the entry of the
      // first.
      owner.Remove(kCFFPrivate);
      owner.GetEntries().push_back({kCFFPrivate, WriteOffset(length) + WriteOffset(place)});
      if (isCIDKeyed) groupDicts.push_back(owner.Write());
    }
    if (isCIDKeyed) {
      PutOffset(dict, kCFFFDSelect, append(groups));
      PutOffset(dict, kCFFFDArray, append(WriteIndex(groupDicts)));
    }
    // Version 1.0, a header of four bytes and offsets of four bytes.
    result.assign({1, 0, 4, 4});
    result += names + WriteIndex(std::vector<std::string>{dict.Write()}) + texts + globalSubrs;
    start = result.size();
    result += rest;
  }
  // Keeps every place within a positive signed 32-bit number. On failure the output is left
  // untouched.
  if (result.size() > 0x7FFFFFF0) {
    report.AddError(GLngMessage(GFErrorCode::kFontFormat));
    return false;
  }
  out.AssignData(result.data(), result.size());
  return true;
}
