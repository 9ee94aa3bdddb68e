/*
 * Splits the bytes of one or more content streams into tokens. ReadIntoBuffer joins the streams,
 * NextBuffer keeps a window of them between at_ and end_, and NextToken looks at the first byte of
 * a token to choose the method that reads the rest. The value of a token is left in number_, name_
 * or string_, where the next token of that sort overwrites it. Oddities are collected in issues_
 * while reading goes on. The inner loops do not test for end_: they rely on a zero byte standing
 * there to stop them.
 */
#include "PDFObjectLayer/content/GOContentLexer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>

#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"

namespace {

// Most contents are glyphs and small forms: blocks begin small and double.
constexpr std::int32_t kFirstContentBlock = 2048;
constexpr std::int32_t kLargestContentBlock = 65536;
// These limits cut nothing off: a longer name or string, or a larger real, is still delivered
// whole, and only an issue is noted.
constexpr std::int32_t kLongestContentName = 127;
constexpr std::int32_t kLongestContentString = 32767;
constexpr double kLargestReal = 32767;
constexpr std::int32_t kUnterminatedStringText = 1100100;

enum ContentByteClass : std::uint8_t { kContentSpace = 1, kContentDelimiter = 2, kContentStringSyntax = 4 };

constexpr std::array<std::uint8_t, 256> kContentByteClasses = [] {
  std::array<std::uint8_t, 256> classes{};
  const auto add = [&](std::string_view bytes, int bits) {
    for (const char byte : bytes) classes[static_cast<std::uint8_t>(byte)] |= static_cast<std::uint8_t>(bits);
  };
  add("\t\n\f\r ", kContentSpace | kContentDelimiter);
  add("%()/<>[]{}", kContentDelimiter);
  add("()\\\r", kContentStringSyntax);
  // Zero stops words and string runs but is no space. If it were one, the loop in NextToken that
  // skips spaces would run past the zero at end_.
  classes[0] = kContentDelimiter | kContentStringSyntax;
  return classes;
}();

constexpr int kNoHexDigit = -1;
int ContentHexValue(int byte) {
  if (byte >= '0' && byte <= '9') return byte - '0';
  const int lower = byte | 0x20;
  return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : kNoHexDigit;
}

// Puts the bytes side by side, so "cm" becomes 0x636D. Words contain no zero byte, hence different
// words of up to eight bytes give different numbers, and 0 is free to mark an empty slot.
constexpr std::uint64_t PackKeyword(std::string_view word) {
  std::uint64_t packed = 0;
  for (const char byte : word) packed = packed << 8 | static_cast<std::uint8_t>(byte);
  return packed;
}

struct ContentKeyword {
  std::uint64_t packed;
  GOContentTokenKind kind;
};

constexpr std::size_t kLongestKeyword = 5;
// The top eight bits of the product give a slot from 0 to 255, which ties this shift to the table
// size of 256.
constexpr std::size_t KeywordSlot(std::uint64_t packed) { return (packed * 0x9E3779B97F4A7C15u) >> 56; }

// An open hash table over the packed bytes.
constexpr std::array<ContentKeyword, 256> kContentKeywords = [] {
  // In the order of GOContentTokenKind.
  constexpr std::string_view kWords[] = {
      "Q",     "q",    "cm", "gs", "i",   "J",   "d",   "j",  "w",  "M",  "k",  "K",  "sc", "SC", "cs", "CS",
      "g",     "G",    "rg", "RG", "ri",  "scn", "SCN", "c",  "v",  "y",  "h",  "l",  "m",  "re", "s",  "b*",
      "b",     "n",    "f*", "f",  "S",   "B*",  "B",   "W*", "W",  "BT", "ET", "T*", "Tc", "Td", "TD", "Tf",
      "Tj",    "TJ",   "TL", "Tm", "Tr",  "Ts",  "Tw",  "Tz", "'",  "\"", "Do", "BI", "ID", "EI", "PS", "true",
      "false", "null", "MP", "DP", "BMC", "BDC", "EMC", "BX", "EX", "sh", "d0", "d1"};
  // Word i gets the kind kFirst + i: "Q" is kRestore and "q" the enumerator after it. The
  // assertion catches a missing or surplus word, but not two that have changed places.
  constexpr auto kFirst = static_cast<std::size_t>(GOContentTokenKind::kRestore);
  static_assert(kFirst + std::size(kWords) == static_cast<std::size_t>(GOContentTokenKind::kUnknown));
  std::array<ContentKeyword, 256> table;
  table.fill({0, GOContentTokenKind::kUnknown});  // g++ 12 loses what a member's initialiser says here
  const auto add = [&](std::string_view word, GOContentTokenKind kind) {
    std::size_t slot = KeywordSlot(PackKeyword(word));
    while (table[slot].packed != 0) slot = (slot + 1) % table.size();
    table[slot] = {PackKeyword(word), kind};
  };
  for (std::size_t i = 0; i < std::size(kWords); ++i) add(kWords[i], static_cast<GOContentTokenKind>(kFirst + i));
  // A second spelling of "f", added apart because in kWords it would shift the kinds of the words
  // after it.
  add("F", GOContentTokenKind::kFill);
  return table;
}();

GOContentTokenKind FindKeyword(std::string_view word) {
  // Longer words would lose their first bytes in packing and could then pass for a keyword.
  if (word.size() > kLongestKeyword) return GOContentTokenKind::kUnknown;
  const std::uint64_t packed = PackKeyword(word);
  std::size_t slot = KeywordSlot(packed);
  // A word that is not in the table ends at an empty slot, whose kind is kUnknown already.
  while (kContentKeywords[slot].packed != packed && kContentKeywords[slot].packed != 0) {
    slot = (slot + 1) % kContentKeywords.size();
  }
  return kContentKeywords[slot].kind;
}

bool IsContentDigit(char byte) { return byte >= '0' && byte <= '9'; }

// The digits behind a decimal point; the first nine are exact.
double ReadContentFraction(const char*& at) {
  // Nine digits and this divisor both fit into 32 bits, so ".25" becomes 25 / 100 with a single
  // rounding. From the tenth digit on, each is added by itself. The loops end because a word is
  // followed by a delimiter or the zero at end_.
  constexpr std::uint32_t kExactDivisor = 1000000000;
  std::uint32_t digits = 0, divisor = 1;
  for (; IsContentDigit(*at) && divisor < kExactDivisor; ++at) {
    digits = digits * 10 + static_cast<std::uint32_t>(*at - '0');
    divisor *= 10;
  }
  double place = divisor;
  double fraction = digits / place;
  for (; IsContentDigit(*at); ++at) fraction += (*at - '0') / (place *= 10);
  return fraction;
}

// Content takes twenty times the memory of its text, and a few bytes can unfold to any amount of that. This is some
// five million objects, and more the more data there are.
constexpr std::int64_t kFreeContentBytes = 64 << 20;
constexpr std::int64_t kContentBytesPerByte = 32;

// Measures the data as stored, not as decoded: 1 MiB of it allows 64 + 32 = 96 MiB of content.
std::int64_t GetMostContentBytes(const GTable<GAStream>& streams) {
  std::int64_t stored = 0;
  for (const GAStream& stream : streams) {
    stored += stream.GetInStream(false)->Skip(std::numeric_limits<std::int64_t>::max());
  }
  return kFreeContentBytes + kContentBytesPerByte * stored;
}

bool HasDataBrokenOff(const GInStream& ended) {
  const auto* flate = dynamic_cast<const GFlateDecode*>(&ended);
  return flate && flate->HasBrokenOff();
}

}  // namespace

GOContentLexer::GOContentLexer(const GTable<GAStream>& streams) : streams_(streams), blockSize_(kFirstContentBlock) {
  // A block holding just the zero that stops the loops. As at_ equals end_, the first NextToken
  // finds it used up and fetches the first real block.
  block_.SetLength(1);
  block_.GetWritable()[0] = 0;
  at_ = end_ = block_.GetData();
}

GOContentLexer::~GOContentLexer() = default;

// Bytes.

std::int32_t GOContentLexer::ReadIntoBuffer(std::uint8_t* out, std::int32_t count) {
  std::int32_t filled = 0;
  while (filled < count && streamIndex_ < streams_.GetCount()) {
    if (!input_) input_ = streams_[streamIndex_].GetInStream(true);
    const std::int64_t read = ReadFully(*input_, out + filled, count - filled);
    filled += static_cast<std::int32_t>(read);
    readBytes_ += read;
    // Measuring the streams takes a pass through them all, so it waits until the free amount is
    // used up, and happens once. Beyond the limit the input is treated as ended, though the bytes
    // just read still count.
    if (readBytes_ > kFreeContentBytes) {
      if (mostBytes_ == 0) mostBytes_ = GetMostContentBytes(streams_);
      if (readBytes_ > mostBytes_) {
        brokenOff_ = true;
        streamIndex_ = streams_.GetCount();
        break;
      }
    }
    if (filled == count) break;
    brokenOff_ = brokenOff_ || HasDataBrokenOff(*input_);
    input_.reset();
    // Keeps tokens of neighbouring streams apart: "12" and "34" stay two numbers. There is room
    // for the space, since a full buffer has left the loop above.
    if (++streamIndex_ < streams_.GetCount()) out[filled++] = ' ';
  }
  return filled;
}

// Moves the bytes from keep onwards to the front of the block and reads more behind them. Pointers
// and views into the block are invalid afterwards, except at_ and end_, which are set anew. False
// means that no byte was added.
bool GOContentLexer::NextBuffer(const std::uint8_t* keep) {
  at_ = keep;
  if (streamIndex_ == streams_.GetCount()) return false;
  const auto kept = static_cast<std::int32_t>(end_ - keep);
  std::memmove(block_.GetWritable(), keep, static_cast<std::size_t>(kept));
  // At least as much is read as is kept, so a very long token is not copied again for every small
  // block.
  const std::int32_t wanted = std::max(blockSize_, kept);
  blockSize_ = std::min(2 * blockSize_, kLargestContentBlock);
  block_.SetLength(kept);
  block_.SetLength(std::int64_t{kept} + wanted);
  const std::int32_t read = ReadIntoBuffer(block_.GetWritable() + kept, wanted);
  block_.SetLength(kept + read);
  at_ = block_.begin();
  end_ = block_.end();
  return read > 0;
}

std::string_view GOContentLexer::ReadWord() {
  const std::uint8_t* last = at_;
  for (bool more = true;;) {
    while (!(kContentByteClasses[*last] & kContentDelimiter)) ++last;
    if (last != end_ || !more) break;
    // The length is remembered instead of the pointer, because the block changes. With "12" at the
    // end of one block and "3 " at the start of the next, the scan goes on behind the 2 and yields
    // "123".
    const std::ptrdiff_t length = last - at_;
    more = NextBuffer(at_);
    last = at_ + length;
  }
  const std::string_view word(reinterpret_cast<const char*>(at_), static_cast<std::size_t>(last - at_));
  at_ = last;
  return word;
}

// Tokens.

GOContentTokenKind GOContentLexer::NextToken() {
  using enum GOContentTokenKind;
  for (;;) {
    const std::uint8_t* first = at_;
    while (kContentByteClasses[*first] & kContentSpace) ++first;
    at_ = first;
    if (!(kContentByteClasses[*first] & kContentDelimiter)) {
      const std::string_view word = ReadWord();
      const char lead = word[0];
      return IsContentDigit(lead) || lead == '-' || lead == '.' || lead == '+' ? ReadNumber(word) : FindKeyword(word);
    }
    // Has to precede the switch, where a zero byte inside the data is skipped like a space.
    if (at_ == end_) {
      if (!NextBuffer(at_)) return kEnd;
      continue;
    }
    switch (*at_++) {
      case 0:
        continue;
      case '%':
        SkipComment();
        continue;
      case '/':
        ReadName();
        return kName;
      case '(':
        ReadLiteralString();
        return kString;
      case '[':
        return kBeginArray;
      case ']':
        return kEndArray;
      case '<':
        if (PeekByte() != '<') {
          ReadHexString();
          return kString;
        }
        ++at_;
        return kBeginDictionary;
      case '>':
        if (PeekByte() != '>') break;
        ++at_;
        return kEndDictionary;
      default:
        break;
    }
    // A stray delimiter takes the regular bytes behind it along: ")abc 5" gives one unknown token
    // and then the number 5.
    ReadWord();
    return kUnknown;
  }
}

void GOContentLexer::SkipComment() {
  int byte;
  do {
    byte = ReadByte();
  } while (byte != kNoByte && byte != '\n' && byte != '\r');
}

GOContentTokenKind GOContentLexer::ReadNumber(std::string_view word) {
  const char* at = word.data();
  const bool negative = *at == '-';
  if (negative || *at == '+') ++at;
  // A double, so that long rows of digits cannot overflow. A sign or a point alone passes as zero.
  double value = 0;
  for (; IsContentDigit(*at); ++at) value = 10 * value + (*at - '0');
  const bool real = *at == '.';
  if (real) value += ReadContentFraction(++at);
  if (at != word.data() + word.size()) {
    // Some writers put a minus sign too many, as in "--5" and "0.00-35": for viewers these are -5 and 0.
    const bool hasTwoSigns = word.size() > 2 && word.starts_with("--") && word[2] != '-';
    // Needs a decimal point and a digit right before the minus: "12.5-3" is read as 12.5, while
    // "5-3" is unknown.
    const bool hasRest = real && *at == '-' && IsContentDigit(at[-1]) &&
                         word.find_first_not_of("0123456789-.", 1) == std::string_view::npos;
    if (!hasTwoSigns && !hasRest) return GOContentTokenKind::kUnknown;
    issues_.AddUnique(GOContentSyntaxIssue::kUnknownOperator);
    if (hasTwoSigns) return ReadNumber(word.substr(1));
  }
  number_ = negative ? 0 - value : value;  // never -0
  if (real) {
    if (std::fabs(number_) > kLargestReal) issues_.AddUnique(GOContentSyntaxIssue::kRealTooLarge);
    return GOContentTokenKind::kReal;
  }
  using Limits = std::numeric_limits<std::int32_t>;
  // A whole number outside 32 bits goes on as a real: 3000000000 becomes kReal with an issue.
  if (number_ >= Limits::min() && number_ <= Limits::max()) return GOContentTokenKind::kInteger;
  issues_.AddUnique(negative ? GOContentSyntaxIssue::kIntegerTooSmall : GOContentSyntaxIssue::kIntegerTooLarge);
  return GOContentTokenKind::kReal;
}

void GOContentLexer::ReadName() {
  std::string_view rest = ReadWord();
  name_.Clear();
  for (std::size_t sign; (sign = rest.find('#')) != std::string_view::npos;) {
    name_.AppendView(rest.substr(0, sign));
    rest.remove_prefix(sign + 1);
    // "A#20B" becomes "A B". A '#' without two hex digits stands for itself, and what follows is
    // searched again, so "##41" becomes "#A".
    const bool escape =
        rest.size() >= 2 && ContentHexValue(rest[0]) != kNoHexDigit && ContentHexValue(rest[1]) != kNoHexDigit;
    name_.AppendByte(
        static_cast<std::uint8_t>(escape ? ContentHexValue(rest[0]) * 16 + ContentHexValue(rest[1]) : '#'));
    if (escape) rest.remove_prefix(2);
  }
  name_.AppendView(rest);
  if (name_.GetLength() > kLongestContentName) issues_.AddUnique(GOContentSyntaxIssue::kNameTooLong);
}

void GOContentLexer::NoteUnterminatedString() {
  brokenOff_ = true;
  GSignal<GString>::For(kContentWarningSignal).Emit(GLngMessage(kUnterminatedStringText).ToString());
}

void GOContentLexer::ReadLiteralString() {
  hexString_ = false;
  string_.Clear();
  for (std::int64_t depth = 1;;) {
    const std::uint8_t* last = at_;
    while (!(kContentByteClasses[*last] & kContentStringSyntax)) ++last;
    string_.Append(at_, last - at_);
    at_ = last;
    int byte = ReadByte();
    if (byte == kNoByte) {
      issues_.AddUnique(GOContentSyntaxIssue::kUnterminatedString);
      NoteUnterminatedString();
      break;
    }
    if (byte == '\\') {
      ReadEscape();
      continue;
    }
    // Inner parentheses belong to the string: "(a(b)c)" gives "a(b)c". Escaped ones went through
    // ReadEscape and do not change the depth.
    if (byte == '(') ++depth;
    if (byte == ')' && --depth == 0) break;
    if (byte == '\r') {
      if (PeekByte() == '\n') ++at_;
      byte = '\n';
    }
    string_.AppendByte(static_cast<std::uint8_t>(byte));
  }
  if (string_.GetLength() > kLongestContentString) issues_.AddUnique(GOContentSyntaxIssue::kStringTooLong);
}

// ISO 32000-1, table 3.
void GOContentLexer::ReadEscape() {
  const auto isOctal = [](int byte) { return byte >= '0' && byte <= '7'; };
  int byte = ReadByte();
  switch (byte) {
    case '\r':
      if (PeekByte() == '\n') ++at_;
      return;
    case '\n':
    case kNoByte:
      return;
    case 'n':
      byte = '\n';
      break;
    case 'r':
      byte = '\r';
      break;
    case 't':
      byte = '\t';
      break;
    case 'b':
      byte = '\b';
      break;
    case 'f':
      byte = '\f';
      break;
    default:
      // For any other byte only the backslash is dropped, which is how "\(" gives a parenthesis.
      if (!isOctal(byte)) break;
      byte -= '0';
      // At most three digits are taken: "\0053" is byte 5 followed by the character 3. "\777"
      // makes 511, of which the cast below keeps the low eight bits, 255.
      for (int digits = 1; digits < 3 && isOctal(PeekByte()); ++digits) byte = byte * 8 + (*at_++ - '0');
  }
  string_.AppendByte(static_cast<std::uint8_t>(byte));
}

void GOContentLexer::ReadHexString() {
  hexString_ = true;
  string_.Clear();
  int high = kNoHexDigit;
  for (int byte; (byte = ReadByte()) != '>';) {
    if (byte == kNoByte) {
      NoteUnterminatedString();
      break;
    }
    if (byte == 0 || kContentByteClasses[static_cast<std::size_t>(byte)] & kContentSpace) continue;
    const int digit = ContentHexValue(byte);
    if (high == kNoHexDigit) {
      // A byte that is no hex digit is not skipped: "<G1>" gives 0xF1, and "<4G>" gives 0xFF.
      high = digit == kNoHexDigit ? 0xF : digit;
    } else {
      string_.AppendByte(static_cast<std::uint8_t>(digit == kNoHexDigit ? 0xFF : high * 16 + digit));
      high = kNoHexDigit;
    }
  }
  // A missing last digit counts as 0, so "<ABC>" gives the bytes AB and C0.
  if (high != kNoHexDigit) string_.AppendByte(static_cast<std::uint8_t>(high * 16));
}
