/*
 * Takes a CFF program apart into a GFCFF and gives access to its dictionaries and strings.
 * GFCFF::Read runs a Reader over the data: the header, four indexes that follow one another, then
 * the parts that the top dictionary points to, with the glyphs first because charset and groups
 * need their number. Dictionaries keep operands as encoded bytes, which GetNumbers decodes on each
 * call and Set encodes. Damage that leaves the structure unusable throws, while smaller gaps are
 * filled with defaults such as 0 or group 0.
 */
#include "FontLayer/subsetting/GFCFF.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "FontLayer/GFException.h"
#include "FontLayer/fonts/GFTableReader.h"
#include "FontLayer/subsetting/GFCFFStandardStrings.h"

namespace {

[[noreturn]] void ThrowDamaged() { throw GFException(GFErrorCode::kFontFormat); }

// The length of the operand that begins there.
std::size_t GetOperandLength(std::string_view bytes, std::size_t at) {
  const std::uint8_t first = static_cast<std::uint8_t>(bytes[at]);
  if (first == 28) return 3;
  if (first == 29) return 5;
  if (first >= 247 && first <= 254) return 2;
  if (first != 30) return 1;
  std::size_t end = at + 1;  // a real number: digits of half a byte, up to an 0xF
  while (end < bytes.size()) {
    const std::uint8_t byte = static_cast<std::uint8_t>(bytes[end++]);
    if ((byte & 0xF) == 0xF || byte >> 4 == 0xF) break;
  }
  // A real number without its end mark reaches to the end of the bytes.
  return end - at;
}

// Turns the half bytes into text and parses that: E2 A2 5F becomes "-2.25". The end mark 0xF adds
// nothing, and text that can't be parsed gives 0.
double ReadReal(std::string_view digits) {
  std::string text;
  for (const char byte : digits) {
    for (const int digit : {static_cast<std::uint8_t>(byte) >> 4, byte & 0xF}) {
      if (digit < 10) text += static_cast<char>('0' + digit);
      if (digit == 0xA) text += '.';
      if (digit == 0xB) text += 'e';
      if (digit == 0xC) text += "e-";
      if (digit == 0xE) text += '-';
    }
  }
  double value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

double ReadNumber(std::string_view operand) {
  const GFTableReader bytes(operand);
  const int first = static_cast<int>(bytes.GetByte(0));
  if (first == 28) return bytes.GetInt16(1);
  if (first == 29) return static_cast<std::int32_t>(bytes.GetUInt32(1));
  if (first == 30) return ReadReal(operand.substr(1));
  const int second = static_cast<int>(bytes.GetByte(1));
  // Two bytes cover -108 (251, 0) to -1131 (254, 255); the next line does the same for 108 to
  // 1131.
  if (first >= 251) return -(first - 251) * 256 - second - 108;
  if (first >= 247) return (first - 247) * 256 + second + 108;
  // One byte from 32 to 246 stands for -107 to 107, with 139 as zero.
  return first - 139;
}

// The reverse of ReadNumber. Whole numbers become integers of one, three or five bytes, the
// two-byte form being left unused; all others become real numbers in half bytes.
std::string WriteNumber(double value) {
  std::string out;
  // The limit keeps the cast to 32 bits defined; larger whole numbers are written as reals.
  if (value == std::floor(value) && std::abs(value) < 2147483648.0) {
    const std::int32_t number = static_cast<std::int32_t>(value);
    if (number >= -107 && number <= 107) return std::string(1, static_cast<char>(number + 139));
    const bool small = number >= -32768 && number <= 32767;
    out += small ? char{28} : char{29};
    // The high byte comes first: 1000 is 28, 0x03, 0xE8.
    for (int shift = small ? 8 : 24; shift >= 0; shift -= 8) out += static_cast<char>(number >> shift);
    return out;
  }
  char text[40];
  const auto end = std::to_chars(text, text + sizeof text, value).ptr;
  std::string digits;
  for (const char* at = text; at != end; ++at) {
    if (*at >= '0' && *at <= '9') digits += static_cast<char>(*at - '0');
    if (*at == '.') digits += 0xA;
    // Only a leading minus is a digit of its own. One behind the "e" is part of 0xC, and a plus
    // there is dropped.
    if (*at == '-' && at == text) digits += 0xE;
    if (*at == 'e') digits += at + 1 != end && at[1] == '-' ? 0xC : 0xB;
  }
  digits += 0xF;
  // Digits must fill whole bytes, so an odd number of them gets a second end mark: -0.5 becomes
  // 30, E0 A5 FF.
  if (digits.size() % 2) digits += 0xF;
  out += 30;
  for (std::size_t i = 0; i < digits.size(); i += 2) out += static_cast<char>(digits[i] << 4 | digits[i + 1]);
  return out;
}

// Takes a program apart. Every entry of an index has an offset of its own in the file, so their number is bounded by
// its length unless indexes overlap, as only a hostile one lets them.
class Reader {
 public:
  explicit Reader(std::string_view data) : file_(data), left_(data.size()), bytesLeft_(8 * data.size()) {}

  // Each ReadIndex moves the position on to the next index, so the order of the first calls is
  // that of the file. IsCIDKeyed decides whether there are groups with private dictionaries of
  // their own or a single private dictionary and an encoding.
  GFCFF Read() {
    const std::uint32_t headerLength = file_.GetByte(2);
    if (file_.GetByte(0) != 1 || headerLength < 4) ThrowDamaged();
    GFCFF font;
    std::size_t at = headerLength;
    const std::vector<std::string_view> names = ReadIndex(at), tops = ReadIndex(at);
    if (tops.empty()) ThrowDamaged();
    if (!names.empty()) font.name = names[0];
    font.top = GFCFFDict(tops[0]);
    font.strings = ReadIndex(at);
    font.globalSubrs = ReadIndex(at);

    at = GetOffset(font.top, kCFFCharStrings, 0);
    if (at == 0) ThrowDamaged();
    font.glyphs = ReadIndex(at);
    if (font.glyphs.empty()) ThrowDamaged();
    ReadCharset(font);
    if (font.IsCIDKeyed()) {
      ReadGroups(font);
    } else {
      font.privates.push_back(ReadPrivate(font.top));
      ReadEncoding(font);
    }
    // This has to come last, as the functions above find their parts through these operators. The
    // offsets hold just for the layout of the file that was read.
    for (const std::uint16_t op :
         {kCFFCharset, kCFFEncoding, kCFFCharStrings, kCFFPrivate, kCFFFDArray, kCFFFDSelect}) {
      font.top.Remove(op);
    }
    return font;
  }

 private:
  // An offset of 0 would be the header, so 0 serves as "none", both for a missing operand and for
  // one that lies outside the file.
  std::size_t GetOffset(const GFCFFDict& dict, std::uint16_t op, std::size_t index) const {
    const double value = dict.GetNumber(op, index, 0);
    return value > 0 && value < static_cast<double>(file_.GetLength()) ? static_cast<std::size_t>(value) : 0;
  }

  // Called before or right after data are taken from the file, so that dictionaries pointing at
  // the same bytes again and again end in an exception.
  void Spend(std::size_t bytes) {
    if (bytes > bytesLeft_) ThrowDamaged();
    bytesLeft_ -= bytes;
  }

  // Returns the entries as slices and moves the position behind the index. An empty index consists
  // of its count alone, two bytes without offset size or offsets.
  std::vector<std::string_view> ReadIndex(std::size_t& at) {
    const std::size_t count = file_.GetUInt16(at);
    if (count == 0) {
      at += 2;
      return {};
    }
    const std::size_t offsetSize = file_.GetByte(at + 2), offsets = at + 3;
    // Offsets count from 1, so the base is the byte before the data. With two entries and offsets
    // of one byte, an index at 10 has its offsets at 13 to 15, base 15 and data from 16.
    const std::size_t base = offsets + (count + 1) * offsetSize - 1;
    if (offsetSize < 1 || offsetSize > 4 || base >= file_.GetLength() || count > left_) ThrowDamaged();
    left_ -= count;
    const auto getOffset = [&](std::size_t index) {
      std::size_t value = 0;
      for (std::size_t i = 0; i < offsetSize; ++i) value = value << 8 | file_.GetByte(offsets + index * offsetSize + i);
      return value;
    };
    std::vector<std::string_view> items;
    items.reserve(count);
    std::size_t start = getOffset(0);
    for (std::size_t i = 0; i < count; ++i) {
      const std::size_t end = getOffset(i + 1);
      // Offsets must not descend, and the last byte of each entry must lie in the file; entries of
      // no length are allowed.
      if (start < 1 || end < start || base + end > file_.GetLength()) ThrowDamaged();
      items.push_back(file_.GetBytes().substr(base + start, end - start));
      start = end;
    }
    // After the loop this is the last offset: one more than the length of the data, and from the
    // base the first byte behind them.
    Spend(start);
    at = base + start;
    return items;
  }

  // Leaves exactly one number per glyph. The values 0 to 2 are no offsets but name predefined
  // charsets; in a CID-keyed program they make each CID equal to its glyph number.
  void ReadCharset(GFCFF& font) {
    const std::size_t count = font.glyphs.size();
    const double place = font.top.GetNumber(kCFFCharset, 0, 0);
    if (place >= 0 && place <= 2) {
      if (font.IsCIDKeyed()) {
        for (std::size_t i = 0; i < count; ++i) font.charset.push_back(static_cast<std::uint16_t>(i));
      } else {
        font.charset = GFGetCFFPredefinedCharset(static_cast<int>(place));
      }
      // Cuts a predefined charset that is too long and fills a short one with 0.
      font.charset.resize(count);
      return;
    }
    std::size_t at = GetOffset(font.top, kCFFCharset, 0);
    const std::uint32_t format = file_.GetByte(at++);
    // The file doesn't list glyph 0, whose number is 0.
    font.charset.push_back(0);
    while (font.charset.size() < count && at < file_.GetLength()) {
      std::uint32_t number = file_.GetUInt16(at), more = 0;
      at += 2;
      if (format == 1) more = file_.GetByte(at++);
      if (format == 2) {
        more = file_.GetUInt16(at);
        at += 2;
      }
      // Format 0 has single numbers, formats 1 and 2 a first number and how many follow: 34 with 2
      // more gives 34, 35, 36. Leaving at 0 before the decrement keeps the unsigned counter from
      // wrapping round.
      for (; font.charset.size() < count; --more) {
        font.charset.push_back(static_cast<std::uint16_t>(number++));
        if (more == 0) break;
      }
    }
    font.charset.resize(count);
  }

  // The values 0 and 1 name predefined encodings, anything else is an offset. When that is
  // unusable, the encoding stays -1 without codes.
  void ReadEncoding(GFCFF& font) {
    const double place = font.top.GetNumber(kCFFEncoding, 0, 0);
    if (place >= 0 && place <= 1) {
      font.encoding = static_cast<int>(place);
      return;
    }
    font.encoding = -1;
    std::size_t at = GetOffset(font.top, kCFFEncoding, 0);
    if (at == 0) return;
    const std::uint32_t format = file_.GetByte(at), count = file_.GetByte(at + 1);
    at += 2;
    for (std::uint32_t i = 0; i < count; ++i) {
      // The code must be read before its count; declarators in one statement are evaluated from
      // left to right. Format 1 has a count behind each code, format 0 does not.
      std::uint32_t code = file_.GetByte(at++), more = (format & 0x7F) == 1 ? file_.GetByte(at++) : 0;
      // Limits the list to 255 codes, however long the ranges say they are.
      for (; font.codes.size() < 255; --more) {
        font.codes.push_back(static_cast<std::uint8_t>(code++));
        if (more == 0) break;
      }
    }
    // The high bit of the format announces a supplement: further codes, each with the number of a
    // glyph name in two bytes.
    if (format & 0x80) {
      const std::uint32_t extra = file_.GetByte(at++);
      for (std::uint32_t i = 0; i < extra; ++i, at += 3) {
        font.moreCodes.emplace_back(file_.GetByte(at), file_.GetUInt16(at + 1));
      }
    }
  }

  // The operator's operands are length and offset, in this order. Without a usable offset the
  // result is empty, which is no error.
  GFCFF::Private ReadPrivate(const GFCFFDict& owner) {
    GFCFF::Private result;
    const std::size_t place = GetOffset(owner, kCFFPrivate, 1);
    if (place == 0) return result;
    const double length = owner.GetNumber(kCFFPrivate, 0, 0);
    if (length < 0 || length > static_cast<double>(file_.GetLength())) ThrowDamaged();
    Spend(static_cast<std::size_t>(length));
    result.privateDict = GFCFFDict(file_.Slice(place, static_cast<std::size_t>(length)));
    const std::size_t subrs = GetOffset(result.privateDict, kCFFSubrs, 0);
    if (subrs > 0) {
      // The offset of the subroutines counts from the start of the private dictionary, not of the
      // file.
      std::size_t at = place + subrs;
      result.subrs = ReadIndex(at);
    }
    result.privateDict.Remove(kCFFSubrs);
    return result;
  }

  // Fills privates with one entry per group and groups with one per glyph. The 256 allowed
  // dictionaries are as many as a group number of one byte can tell apart. Without a usable
  // FDSelect, groups stays empty and GetPrivate falls back to the first.
  void ReadGroups(GFCFF& font) {
    std::size_t at = GetOffset(font.top, kCFFFDArray, 0);
    if (at == 0) ThrowDamaged();
    const std::vector<std::string_view> dicts = ReadIndex(at);
    if (dicts.empty() || dicts.size() > 256) ThrowDamaged();
    for (const std::string_view bytes : dicts) {
      GFCFFDict dict(bytes);
      font.privates.push_back(ReadPrivate(dict));
      // Only now, since ReadPrivate finds the private dictionary through this operator.
      dict.Remove(kCFFPrivate);
      font.privates.back().dict = std::move(dict);
    }
    at = GetOffset(font.top, kCFFFDSelect, 0);
    if (at == 0) return;
    const std::size_t count = font.glyphs.size();
    // Starts with group 0 for each glyph, which remains for those that no range covers and for
    // unknown formats.
    font.groups.resize(count);
    if (file_.GetByte(at) == 0) {
      for (std::size_t i = 0; i < count; ++i) font.groups[i] = static_cast<std::uint8_t>(file_.GetByte(at + 1 + i));
    } else if (file_.GetByte(at) == 3) {
      const std::size_t ranges = file_.GetUInt16(at + 1);
      for (std::size_t i = 0, glyph = 0; i < ranges; ++i) {
        const std::size_t entry = at + 3 + 3 * i;
        // A range ends where the next begins, and a last glyph number closes the list: starts 0
        // and 5 with the end 9 give glyphs 0 to 4 and 5 to 8.
        const std::size_t end = std::min<std::size_t>(file_.GetUInt16(entry + 3), count);
        // The glyph never goes back, so overlapping ranges can't make the loop visit a glyph
        // twice.
        for (glyph = std::max<std::size_t>(glyph, file_.GetUInt16(entry)); glyph < end; ++glyph) {
          font.groups[glyph] = static_cast<std::uint8_t>(file_.GetByte(entry + 2));
        }
      }
    }
    // GetPrivate uses the group as an index without a check, so it must be in range here.
    for (std::uint8_t& group : font.groups) {
      if (group >= font.privates.size()) group = 0;
    }
  }

  GFTableReader file_;
  std::size_t left_;       // how many more entries of indexes the file can honestly hold
  std::size_t bytesLeft_;  // the same for their bytes, of which groups of glyphs may share some
};

}  // namespace

// Collects operands until an operator, a byte up to 21, and stores both. Of an operator that
// occurs twice the first counts; operands at the end without an operator are dropped.
GFCFFDict::GFCFFDict(std::string_view bytes) {
  std::size_t start = 0;
  for (std::size_t at = 0; at < bytes.size();) {
    const std::uint8_t first = static_cast<std::uint8_t>(bytes[at]);
    if (first > 21) {
      at += GetOperandLength(bytes, at);
      continue;
    }
    std::uint16_t op = first;
    const std::string_view operands = bytes.substr(start, at - start);
    ++at;
    if (first == 12) {
      if (at == bytes.size()) return;
      // The bytes 12 and 30 give 0xC1E, as in GFCFFOperator.
      op = static_cast<std::uint16_t>(first << 8 | static_cast<std::uint8_t>(bytes[at++]));
    }
    if (!Has(op)) entries_.push_back({op, std::string(operands)});
    start = at;
  }
}

// The pointer is valid until the entries change.
const GFCFFDict::Entry* GFCFFDict::Find(std::uint16_t op) const {
  for (const Entry& entry : entries_) {
    if (entry.op == op) return &entry;
  }
  return nullptr;
}

std::vector<double> GFCFFDict::GetNumbers(std::uint16_t op) const {
  std::vector<double> numbers;
  const Entry* entry = Find(op);
  if (!entry) return numbers;
  const std::string_view bytes = entry->operands;
  for (std::size_t at = 0; at < bytes.size();) {
    const std::size_t length = GetOperandLength(bytes, at);
    numbers.push_back(ReadNumber(bytes.substr(at, length)));
    at += length;
  }
  return numbers;
}

double GFCFFDict::GetNumber(std::uint16_t op, std::size_t index, double absent) const {
  const std::vector<double> numbers = GetNumbers(op);
  return index < numbers.size() ? numbers[index] : absent;
}

// An operator that is already there keeps its position among the entries, a new one goes to the
// end; Write follows this order.
void GFCFFDict::Set(std::uint16_t op, const std::vector<double>& numbers) {
  std::string operands;
  for (const double number : numbers) operands += WriteNumber(number);
  for (Entry& entry : entries_) {
    if (entry.op == op) {
      entry.operands = std::move(operands);
      return;
    }
  }
  entries_.push_back({op, std::move(operands)});
}

void GFCFFDict::Remove(std::uint16_t op) {
  std::erase_if(entries_, [op](const Entry& entry) { return entry.op == op; });
}

std::string GFCFFDict::Write() const {
  std::string out;
  for (const Entry& entry : entries_) {
    out += entry.operands;
    if (entry.op > 0xFF) out += static_cast<char>(entry.op >> 8);
    out += static_cast<char>(entry.op);
  }
  return out;
}

GFCFF GFCFF::Read(std::string_view data) { return Reader(data).Read(); }

// Numbers go through the standard strings first and then on into the program's own. One beyond
// both gives an empty text.
std::string_view GFCFF::GetString(std::size_t number) const {
  if (number < kCFFStandardStringCount) return GFGetCFFStandardString(number);
  number -= kCFFStandardStringCount;
  return number < strings.size() ? strings[number] : std::string_view();
}

std::uint16_t GFCFF::AddString(std::string_view text) {
  const int standard = GFFindCFFStandardString(text);
  if (standard >= 0) return static_cast<std::uint16_t>(standard);
  constexpr std::size_t kMaxNumber = 64999;
  // The new text would get this number, so the check comes before it is added.
  if (kCFFStandardStringCount + strings.size() > kMaxNumber) return 0;
  // The list holds views, so the text itself needs an owner. A deque doesn't move its elements
  // when it grows at the end, which keeps earlier views valid.
  strings.push_back(Keep(std::string(text)));
  return static_cast<std::uint16_t>(kCFFStandardStringCount + strings.size() - 1);
}
