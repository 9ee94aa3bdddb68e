/*
 * Searches the bytes of a file for objects and reads them one by one, tolerating damage. The
 * window holds a stretch of the file with zeros behind it and loads the next when a scan reaches
 * its end. NextEvent goes from one object header or trailer to the next, and SkipStreamData passes
 * over data without relying on a length. The object reader walks a single value with the same
 * cursor and keeps the entries of the outermost dictionary that kNames lists. Loading overwrites
 * the buffer, so a pointer into it is stale after that.
 */
#include "pdf-core/native/GARepairReaders.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "pdf-core/file/GAPDFFile.h"

namespace {

constexpr std::int32_t kWindow = 1 << 20;

// What bytes can be, one bit each.
enum : std::uint8_t {
  kSpace = 1,
  kRegular = 2,
  kDigit = 4,
  kQuiet = 8,        // begins nothing that NextEvent looks for
  kQuietData = 16,   // nor anything that ends stream data
  kPlainText = 32,   // no special meaning in a literal string
  kInLine = 64,      // no line end
  kInHexText = 128,  // not the end of a hexadecimal string
};
constexpr std::array<std::uint8_t, 256> kBytes = [] {
  std::array<std::uint8_t, 256> table{};
  for (int byte = 0; byte < 256; ++byte) {
    const auto isIn = [byte](std::string_view set) { return set.find(static_cast<char>(byte)) != set.npos; };
    const bool isSpace = isIn(std::string_view("\0\t\n\f\r ", 6));
    const bool isDelimiter = isIn("%()/<>[]{}");
    // The letters stop a scan where a word may begin: 'o' for "obj" in both scans, 't' for
    // "trailer" in NextEvent, 'e' for "endstream" and "endobj" in stream data.
    table[static_cast<std::size_t>(byte)] = static_cast<std::uint8_t>(
        (isSpace ? kSpace : 0) | (isSpace || isDelimiter ? 0 : kRegular) | (byte >= '0' && byte <= '9' ? kDigit : 0) |
        (isIn("/ot") ? 0 : kQuiet) | (isIn("eo") ? 0 : kQuietData) | (isIn("()\\") ? 0 : kPlainText) |
        (isIn("\r\n") ? 0 : kInLine) | (byte == '>' ? 0 : kInHexText));
  }
  return table;
}();
bool Is(std::uint8_t byte, std::uint8_t bits) { return (kBytes[byte] & bits) != 0; }

bool IsWord(const std::uint8_t* at, std::string_view word) { return std::memcmp(at, word.data(), word.size()) == 0; }

// Digits that end before `end`; the position of the first, or null without any.
const std::uint8_t* ReadDigitsBefore(const std::uint8_t* begin, const std::uint8_t* end, std::int64_t& value) {
  const std::uint8_t* at = end;
  while (at > begin && Is(at[-1], kDigit)) --at;
  // Digits that reach `begin` may go on before it, so they count as none; this also ensures that a
  // byte lies before the result.
  if (at == end || at == begin) return nullptr;
  value = 0;
  // Stops growing at 2^40, which is beyond the limits ReadHeaderBefore checks, so a long run of
  // digits can't overflow.
  for (const std::uint8_t* digit = at; digit < end && value < (1LL << 40); ++digit) value = value * 10 + (*digit - '0');
  return at;
}

const std::uint8_t* SkipSpaceBefore(const std::uint8_t* begin, const std::uint8_t* end) {
  while (end > begin && Is(end[-1], kSpace)) --end;
  return end;
}

// Whether an object, its data or the file end there.
bool EndsInKeyword(const std::uint8_t* begin, const std::uint8_t* end) {
  const std::string_view text(reinterpret_cast<const char*>(begin), static_cast<std::size_t>(end - begin));
  return text.ends_with("endobj") || text.ends_with("endstream") || text.ends_with("%%EOF");
}

}  // namespace

GARepairFileWindow::GARepairFileWindow(GAPDFFile& file, std::int64_t position)
    : file_(file), length_(file.GetLength()) {
  buffer_.SetLength(kReach + kWindow + kReach);
  SeekTo(position);
}

void GARepairFileWindow::SeekTo(std::int64_t position) {
  std::uint8_t* buffer = buffer_.GetWritable();
  if (end_ && position >= start_ && position <= start_ + (end_ - buffer)) {
    at_ = buffer + (position - start_);
    return;
  }
  // Some bytes before the cursor stay: headers are recognized by their last word. In front of the file stands a zero.
  start_ = std::max<std::int64_t>(std::min(position, length_) - kReach, -1);
  std::int32_t lead = 0;
  // For position 0 the window starts at -1, so this zero takes the first place and the cursor
  // stands at the second.
  if (start_ < 0) buffer[lead++] = 0;
  const std::int32_t wanted = static_cast<std::int32_t>(std::min<std::int64_t>(kWindow, length_ - start_ - lead));
  const std::int32_t got = file_.ReadAt(start_ + lead, buffer + lead, wanted);
  // A short or failed read counts as the end of the file, so that SkipWhile doesn't go on loading
  // without end.
  hasAll_ = got < wanted || start_ + lead + got >= length_;
  end_ = buffer + lead + std::max(got, 0);
  // Clears what an earlier load left there; words compared and digits scanned past the end meet
  // zeros.
  std::memset(buffer + (end_ - buffer), 0, kReach);
  at_ = std::min<const std::uint8_t*>(buffer + (position - start_), end_);
}

void GARepairFileWindow::Fill() {
  if (hasAll_) return;
  const std::int64_t position = GetPosition();
  // Without this SeekTo would find the position inside the window and load nothing.
  end_ = nullptr;
  SeekTo(position);
}

void GARepairFileWindow::SkipWhile(std::uint8_t bits) {
  for (;;) {
    const std::uint8_t* at = at_;
    const std::uint8_t* end = end_;
    while (at < end && Is(*at, bits)) ++at;
    at_ = at;
    if (at < end || hasAll_) return;
    Fill();
  }
}

bool GARepairFileWindow::StartsWith(std::string_view word) { return IsWord(Look(), word); }

bool GARepairFileWindow::IsStreamEnd(std::int64_t position) const {
  std::uint8_t read[16] = {};
  const std::uint8_t* bytes = read;
  if (position >= start_ && position <= start_ + (end_ - buffer_.GetData()) - kReach) {
    bytes = buffer_.GetData() + (position - start_);
  } else {
    // Sixteen bytes suffice: four blanks and the nine letters of the word make 13. The cursor
    // stays where it is.
    file_.ReadAt(position, read, sizeof(read));
  }
  for (int i = 0; i < 4 && Is(*bytes, kSpace); ++i) ++bytes;
  return IsWord(bytes, "endstream");
}

// "12 0 obj" with `end` at the "o".
bool GARepairFileWindow::ReadHeaderBefore(const std::uint8_t* end, GAObjRef& ref, std::int64_t& position) const {
  const std::uint8_t* begin = std::max<const std::uint8_t*>(buffer_.GetData(), end - kReach);
  std::int64_t number, generation;
  // Goes backward from the word: in "12 0 obj" first the 0, then the 12, with blanks demanded
  // behind both. The "obj" of "endobj" fails at once, as no blank precedes it.
  const std::uint8_t* at = SkipSpaceBefore(begin, end);
  if (at == end || !(end = ReadDigitsBefore(begin, at, generation))) return false;
  at = SkipSpaceBefore(begin, end);
  if (at == end || !(at = ReadDigitsBefore(begin, at, number))) return false;
  // Only a closing keyword may run into the number, or have one damaged byte behind it in the place of the blank.
  // Behind anything else it is the rest of a damaged one.
  if (Is(at[-1], kRegular) && !EndsInKeyword(begin, at) && !EndsInKeyword(begin, at - 1)) return false;
  // "endobj12 0 obj" and "endobjx12 0 obj" get this far, "x12 0 obj" does not. Number 0 and
  // whatever would not fit the casts below are refused.
  if (number < 1 || number > GAObjRef::kNumberMask || generation > 65535) return false;
  ref = {static_cast<std::uint32_t>(number), static_cast<std::uint16_t>(generation)};
  position = start_ + (at - buffer_.GetData());
  return true;
}

GARepairFileWindow::Event GARepairFileWindow::NextEvent(GAObjRef& ref, std::int64_t& position) {
  for (;;) {
    SkipWhile(kQuiet);
    if (IsAtEnd()) return kEnd;
    const std::uint8_t* at = Look();
    // A name is passed as a whole, so "/trailer" is no event.
    if (*at == '/') {
      Advance(1);
      SkipWhile(kRegular);
    } else if (IsWord(at, "obj") && ReadHeaderBefore(at, ref, position)) {
      Advance(3);
      return kObject;
    } else if (IsWord(at, "trailer")) {
      position = GetPosition();
      Advance(7);
      return kTrailer;
    } else {
      Advance(1);
    }
  }
}

void GARepairFileWindow::SkipStreamData() {
  for (;;) {
    SkipWhile(kQuietData);
    if (IsAtEnd()) return;
    const std::uint8_t* at = Look();
    GAObjRef ref;
    std::int64_t position;
    // The cursor ends behind "endstream" but stays before the other words, so NextEvent can still
    // find the header of an object that follows data without an end.
    if (IsWord(at, "endstream")) return Advance(9);
    if (IsWord(at, "endobj") || (IsWord(at, "obj") && ReadHeaderBefore(at, ref, position))) return;
    Advance(1);
  }
}

// The object reader.

void GARepairObjectReader::SkipSpace() {
  // Comments count as space and may follow each other. At the end of the file the zero there ends
  // the loop.
  for (;;) {
    window_.SkipWhile(kSpace);
    if (*window_.Look() != '%') return;
    window_.SkipWhile(kInLine);
  }
}

bool GARepairObjectReader::SkipString() {
  window_.Advance(1);
  for (std::int32_t depth = 1; depth > 0;) {
    window_.SkipWhile(kPlainText);
    if (window_.IsAtEnd()) return false;
    const std::uint8_t byte = *window_.Look();
    // A backslash takes the next byte with it, so "\)" closes nothing; in "(a(b)c)" the depth goes
    // from 1 to 2, 1 and 0.
    window_.Advance(byte == '\\' ? 2 : 1);
    depth += byte == '(' ? 1 : byte == ')' ? -1 : 0;
  }
  return true;
}

// An integer, a reference or whatever else begins with a digit or a sign.
void GARepairObjectReader::ReadNumber(Value& value) {
  const std::uint8_t* const begin = window_.Look();
  const std::uint8_t* at = begin;
  const bool isNegative = *at == '-';
  if (*at == '-' || *at == '+') ++at;
  const auto readDigits = [&](std::int64_t& number) {
    const std::uint8_t* first = at;
    // The lookahead stays within kReach of the start; digits that run up to this limit are not
    // taken as a number.
    const std::uint8_t* last = begin + GARepairFileWindow::kReach - 2;
    for (number = 0; at < last && Is(*at, kDigit); ++at) {
      // Below 2^58 another digit still fits into 64 bits; once past that, further ones are read
      // but not added.
      if (number < (1LL << 58)) number = number * 10 + (*at - '0');
    }
    return at != first && at < last;
  };
  const auto skipSpace = [&] {
    const std::uint8_t* first = at;
    while (at < begin + GARepairFileWindow::kReach - 2 && Is(*at, kSpace)) ++at;
    return at != first;
  };
  std::int64_t number, generation;
  if (!readDigits(number) || Is(*at, kRegular)) return window_.SkipWhile(kRegular);
  value.kind = kInteger;
  value.integer = isNegative ? -number : number;
  // Goes past the integer alone first: in "[5 0 612]" no R follows, and the 0 is then read as a
  // value of its own. For "12 0 R" at 100 the cursor goes to 102 here and to 106 below.
  window_.Advance(static_cast<std::int32_t>(at - begin));
  if (!isNegative && skipSpace() && readDigits(generation) && skipSpace() && *at == 'R') {
    value.kind = kReference;
    value.ref = {static_cast<std::uint32_t>(number & GAObjRef::kNumberMask), static_cast<std::uint16_t>(generation)};
    if (number <= kHighestUsualNumber) highestReference_ = std::max(highestReference_, value.ref.word);
    window_.SeekTo(value.position + (at + 1 - begin));
  }
}

// A name as value: only a few types mean something here.
void GARepairObjectReader::ReadName(Value& value) {
  const std::uint8_t* at = window_.Look() + 1;
  std::size_t length = 0;
  while (length < 16 && Is(at[length], kRegular)) ++length;
  const std::string_view name(reinterpret_cast<const char*>(at), length);
  value.kind = name == "Catalog"       ? kCatalog
               : name == "ObjStm"      ? kObjectStream
               : name == "XRef"        ? kXRefStream
               : name == "Standard"    ? kSecurity
               : name == "FlateDecode" ? kFlate
                                       : kOther;
  window_.Advance(1);
  window_.SkipWhile(kRegular);
}

std::int32_t GARepairObjectReader::ReadKey() {
  static constexpr std::string_view kNames[kKeyCount] = {"Length", "Type", "Pages",   "Size",  "Root",
                                                         "Info",   "ID",   "Encrypt", "Filter"};
  const std::uint8_t* at = window_.Look() + 1;
  std::int32_t key = kOtherKey;
  for (std::int32_t i = 0; i < kKeyCount; ++i) {
    // The index is also the place in values_, so the order of kNames matters. The byte behind must
    // not be regular, or "Length1" would pass for "Length".
    if (*at == kNames[i][0] && IsWord(at, kNames[i]) && !Is(at[kNames[i].size()], kRegular)) key = i;
  }
  window_.Advance(1);
  window_.SkipWhile(kRegular);
  return key;
}

// Walks the value with a depth counter instead of recursion, so deep nesting costs no stack. In
// "<</Length 5 0 R/Type/XRef>>" the name Length is a key because `key` is kNoKey, the reference
// goes to its place, and XRef is a value because Type has set `key`. False means that no usable
// value was found.
bool GARepairObjectReader::ReadObject() {
  values_.fill(Value());
  value_ = Value();
  isCutOff_ = false;
  bool isDict = false;
  std::int32_t key = kOtherKey;
  for (std::int32_t depth = 0;;) {
    SkipSpace();
    if (window_.IsAtEnd()) return false;
    const std::uint8_t* at = window_.Look();
    Value value;
    value.position = window_.GetPosition();
    value.kind = kOther;
    const bool opensDict = at[0] == '<' && at[1] == '<';
    if (*at == '/') {
      if (depth == 1 && isDict && key == kNoKey) {
        key = ReadKey();
        continue;
      }
      ReadName(value);
    } else if (opensDict || *at == '[') {
      window_.Advance(opensDict ? 2 : 1);
      if (depth == 0) {
        isDict = opensDict;
        value_ = value;
        key = kNoKey;
      } else if (depth == 1 && key >= 0) {
        // Noted when it opens, with the kind kOther; its contents lie deeper and are not kept.
        values_[static_cast<std::size_t>(key)] = value;
      }
      ++depth;
      continue;
    } else if (*at == ']' || (*at == '>' && at[1] == '>')) {
      window_.Advance(*at == ']' ? 1 : 2);
      // Either bracket closes whatever is open. At depth 1 the value is complete; at 0 nothing was
      // open and the read fails.
      if (depth < 2) return depth == 1;
      if (--depth == 1) key = kNoKey;
      continue;
    } else if (*at == '(') {
      if (!SkipString()) return false;
    } else if (*at == '<') {
      window_.SkipWhile(kInHexText);
      window_.Advance(1);
    } else if (Is(*at, kDigit) || *at == '+' || *at == '-' || *at == '.') {
      ReadNumber(value);
    } else if (!Is(*at, kRegular)) {
      window_.Advance(1);
      continue;
    } else {
      // What lacks its end ends with the object.
      if (IsWord(at, "endobj") || IsWord(at, "stream")) return isCutOff_ = depth > 0;
      // Another object or section begins here; going on would mix its entries into this one.
      if (IsWord(at, "obj") || IsWord(at, "trailer") || IsWord(at, "startxref")) return false;
      window_.SkipWhile(kRegular);
    }
    if (depth == 0) {
      value_ = value;
      return true;
    }
    if (depth > 1) continue;
    if (key >= 0) values_[static_cast<std::size_t>(key)] = value;
    key = kNoKey;
  }
}
