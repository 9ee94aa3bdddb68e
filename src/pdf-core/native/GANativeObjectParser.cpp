/*
 * Turns the bytes of one PDF object into a value, with a cursor that moves over the caller's text.
 * Parse makes a Parser and calls Run, which takes an optional header, lets ReadObject build the
 * value on a stack of open containers, and behind a dictionary looks for the stream keyword. When
 * incomplete text runs out, Peek throws and the caller gets kNeedsMore; nothing is resumed, so the
 * parse starts again from the first byte with more text, as the stream version does with a growing
 * buffer. Unknown words are tolerated inside containers but fail at the top.
 */
#include "pdf-core/native/GANativeObjectParser.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeScalars.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// Deeper nesting than any sound file has; it bounds the recursion of everything that later handles the object.
constexpr std::size_t kMaxDepth = 500;

enum CharClass : std::uint8_t { kRegularClass, kSpaceClass, kDelimiter };
// Built at compile time. Bytes that neither loop names stay 0, which is kRegularClass, so that
// enumerator has to remain the first one.
constexpr auto kClasses = [] {
  struct {
    std::uint8_t of[256] = {};
  } table;
  for (const int byte : {0, 9, 10, 12, 13, 32}) table.of[byte] = kSpaceClass;
  for (const char byte : {'%', '(', ')', '/', '<', '>', '[', ']', '{', '}'}) {
    table.of[static_cast<std::uint8_t>(byte)] = kDelimiter;
  }
  return table;
}();

// The table has no place for the -1 that Peek returns at the end, so callers rule that out before
// they ask for a class.
bool IsSpace(int byte) { return kClasses.of[byte] == kSpaceClass; }
bool IsRegular(int byte) { return kClasses.of[byte] == kRegularClass; }
bool IsDigit(int byte) { return byte >= '0' && byte <= '9'; }
int HexValue(int byte) {
  if (IsDigit(byte)) return byte - '0';
  // Setting bit 0x20 folds capitals into small letters: 'C' is 0x43, becomes 0x63 and gives 12.
  const int letter = byte | 0x20;
  return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

// The text ended before it was clear what it says.
struct TextEnded {};
// Nothing that could still follow would make an object of this text. Parse turns it into kFailed.
struct BadObject {};

class Parser {
 public:
  Parser(const std::uint8_t* text, std::int32_t length, bool isComplete, std::uint32_t highestNumber)
      : begin_(text), at_(text), end_(text + length), isComplete_(isComplete), highestNumber_(highestNumber) {}

  void Run(GAParsedObject& out) {
    SkipSpace();
    ReadHeader(out.ref);
    SkipSpace();
    // Only a header makes "endobj" an empty object; without one the word reaches ReadWord and
    // fails.
    if (out.ref.IsDirect() || !StartsWith("endobj")) out.value = ReadObject();  // an empty object is a null
    // Taken before the stream keyword is looked for, so the length ends with the value even when a
    // stream follows.
    out.length = GetPosition();
    // Strings and arrays are held as objects too, so the type of the value alone doesn't tell that
    // it is a dictionary.
    if (std::get_if<GSharedObject<GAObjectNativeImp>>(&out.value) && lastWasDict_) ReadStreamKeyword(out.streamOffset);
  }
  std::int32_t GetPosition() const { return static_cast<std::int32_t>(at_ - begin_); }

 private:
  // An open container: one of `array` and `dict` is set. `hasKey` is kept apart from `key` because
  // a lone slash is a valid, empty name.
  struct Frame {
    GSharedObject<GAArrayNativeImp> array;
    GSharedObject<GADictNativeImp> dict;
    GInternedName key;
    bool hasKey = false;
  };

  // The byte `ahead` from here, -1 at the end of complete text.
  int Peek(std::ptrdiff_t ahead = 0) const {
    if (end_ - at_ > ahead) return at_[ahead];
    if (!isComplete_) throw TextEnded();
    return -1;
  }

  void SkipSpace() {
    for (;;) {
      const int byte = Peek();
      if (byte < 0) return;
      if (IsSpace(byte)) {
        ++at_;
      } else if (byte == '%') {
        while (Peek() >= 0 && Peek() != '\n' && Peek() != '\r') ++at_;
      } else {
        return;
      }
    }
  }

  // "12 0 obj" or nothing.
  void ReadHeader(GAObjRef& ref) {
    const std::uint8_t* start = at_;
    std::int64_t number, generation;
    // The steps run in order and stop at the first that doesn't fit. A plain value such as "12 0
    // R" also gets as far as the last one, so the cursor goes back to the start for ReadObject.
    if (ReadDigits(number) && SkipSome() && ReadDigits(generation) && SkipSome() && StartsWith("obj")) {
      at_ += 3;
      ref = {static_cast<std::uint32_t>(number) & GAObjRef::kNumberMask, static_cast<std::uint16_t>(generation)};
      return;
    }
    at_ = start;
  }

  bool ReadDigits(std::int64_t& value) {
    value = 0;
    const std::uint8_t* start = at_;
    while (IsDigit(Peek())) {
      // Further digits are consumed but no longer counted, so a long run of them can't overflow
      // the value.
      if (value < 100000000000000000) value = value * 10 + (*at_ - '0');
      ++at_;
    }
    return at_ != start;
  }
  bool SkipSome() {
    const std::uint8_t* start = at_;
    SkipSpace();
    return at_ != start;
  }
  bool StartsWith(std::string_view word) const {
    for (std::size_t i = 0; i < word.size(); ++i) {
      // The first byte that differs settles it. Only a word that matches right up to the end of
      // incomplete text throws for more.
      if (Peek(static_cast<std::ptrdiff_t>(i)) != word[i]) return false;
    }
    return true;
  }

  // Keeps open containers on its own stack instead of calling itself. Each pass reads one token:
  // an opening bracket pushes a frame, a name where a key is due is stored as the key, and any
  // finished value goes into the innermost frame or, with none open, is the result.
  GANativeValue ReadObject() {
    std::vector<Frame> frames;
    for (;;) {
      SkipSpace();
      const int byte = Peek();
      if (byte < 0) throw BadObject();
      GANativeValue value;
      // Reset for each token, so after the return it describes the value that was returned and not
      // a dictionary inside it.
      lastWasDict_ = false;
      if (byte == '/') {
        ++at_;
        GInternedName name = ReadName();
        if (!frames.empty() && frames.back().dict && !frames.back().hasKey) {
          frames.back().key = std::move(name);
          frames.back().hasKey = true;
          continue;
        }
        value = std::move(name);
      } else if (byte == '[' || (byte == '<' && Peek(1) == '<')) {
        if (frames.size() >= kMaxDepth) throw BadObject();
        Frame frame;
        if (byte == '[') {
          frame.array = GMakeShared<GAArrayNativeImp>();
          at_ += 1;
        } else {
          frame.dict = GMakeShared<GADictNativeImp>();
          at_ += 2;
        }
        // A container can't be a key. Other values in a key's place are merely dropped further
        // down.
        if (!frames.empty() && frames.back().dict && !frames.back().hasKey) throw BadObject();
        frames.push_back(std::move(frame));
        continue;
      } else if (byte == ']') {
        ++at_;
        if (frames.empty() || !frames.back().array) {
          if (frames.empty()) throw BadObject();
          // A key that waits for its value goes on waiting: "<</A ] 5>>" still gives A the value
          // 5.
          continue;  // a stray bracket inside a dictionary
        }
        // The value takes its own share of the container before pop_back drops the one in the
        // frame.
        value = GSharedObject<GAObjectNativeImp>(frames.back().array.Get());
        frames.pop_back();
      } else if (byte == '>' && Peek(1) == '>') {
        at_ += 2;
        if (frames.empty() || !frames.back().dict) throw BadObject();
        value = GSharedObject<GAObjectNativeImp>(frames.back().dict.Get());
        frames.pop_back();
        lastWasDict_ = true;
      } else if (byte == '(') {
        ++at_;
        value = ReadLiteralString();
      } else if (byte == '<') {
        ++at_;
        value = ReadHexString();
      } else if (IsDigit(byte) || byte == '+' || byte == '-' || byte == '.') {
        // This comes before the word branches, so even a lone sign or point is read as a number,
        // with the value 0.
        value = ReadNumber();
      } else if (!frames.empty() && (StartsWith("endobj") || StartsWith("stream"))) {
        // A container that lacks its end, as damage leaves it, ends with the object.
        lastWasDict_ = frames.back().dict != nullptr;
        // The cursor stays in front of the word, so every pass closes one more container. In "<</A
        // [1 2 endobj" the first pass puts the array into A, the second returns the dictionary.
        value = lastWasDict_ ? GSharedObject<GAObjectNativeImp>(frames.back().dict.Get())
                             : GSharedObject<GAObjectNativeImp>(frames.back().array.Get());
        frames.pop_back();
      } else if (!ReadWord(value, frames.empty())) {
        continue;
      }
      if (frames.empty()) return value;
      Frame& frame = frames.back();
      if (frame.array) {
        frame.array->AppendRaw(std::move(value));
      } else if (frame.hasKey) {
        frame.dict->AddRaw(frame.key, std::move(value));
        frame.hasKey = false;
      }  // else: something that is no key, left out
    }
  }

  // false: something to step over.
  bool ReadWord(GANativeValue& value, bool isTop) {
    if (StartsWith("null")) {
      at_ += 4;
      value = GANativeValue();
      return true;
    }
    if (StartsWith("true")) {
      at_ += 4;
      value = true;
      return true;
    }
    if (StartsWith("false")) {
      at_ += 5;
      value = false;
      return true;
    }
    // Inside a container these words mean that the text has run on into another part of the file.
    // The test stands before the lenient one below, which would otherwise read them as null.
    if (isTop || StartsWith("end") || StartsWith("obj") || StartsWith("stream") || StartsWith("xref") ||
        StartsWith("trailer") || StartsWith("startxref")) {
      throw BadObject();
    }
    // A delimiter that opens or closes nothing here, such as a single '>' or a brace. It has to be
    // stepped over, or ReadObject would meet it again forever.
    if (!IsRegular(Peek())) {
      ++at_;
      return false;
    }
    while (Peek() >= 0 && IsRegular(Peek())) ++at_;
    value = GANativeValue();  // a word that means nothing reads as null
    return true;
  }

  // Reads a number or, if it turns out to be one, a reference. Several signs in a row are accepted
  // and the first decides, so "--5" is -5.
  GANativeValue ReadNumber() {
    const bool hasSign = *at_ == '+' || *at_ == '-';
    const bool isNegative = *at_ == '-';
    while (Peek() == '+' || Peek() == '-') ++at_;
    const std::uint8_t* start = at_;
    std::int64_t whole = 0;
    int digits = 0;
    while (IsDigit(Peek())) {
      // Eighteen digits always fit into 64 bits. Longer numbers are only counted here and read
      // again from the text by Exactly.
      if (++digits <= 18) whole = whole * 10 + (*at_ - '0');
      ++at_;
    }
    if (Peek() != '.') {
      if (digits > 18) return ReadNumberRest(isNegative ? -Exactly(start) : Exactly(start));
      // A reference needs an unsigned whole number with a space behind it. The 'x' stands in for
      // the end of the text, which has no class.
      if (!hasSign && digits > 0 && IsSpace(Peek() < 0 ? 'x' : Peek())) {
        GAObjRef ref;
        if (ReadReferenceTail(whole, ref)) return ref;
      }
      return ReadNumberRest(static_cast<double>(isNegative ? -whole : whole));
    }
    ++at_;
    std::int64_t mantissa = whole;
    int decimals = 0;
    // Up to 15 digits and the powers up to 1e15 are exact as doubles, so a single division rounds
    // just once. "12.50" becomes 1250 with two decimals, and 1250 / 100 gives 12.5. Zeros beyond
    // the fifteenth digit change nothing; any other digit there sends the number to Exactly.
    bool isExact = digits <= 15;
    while (IsDigit(Peek())) {
      if (isExact && digits + decimals < 15) {
        mantissa = mantissa * 10 + (*at_ - '0');
        ++decimals;
      } else if (*at_ != '0') {
        isExact = false;
      }
      ++at_;
    }
    static constexpr double kPowers[] = {1e0, 1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                         1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    const double value = isExact ? static_cast<double>(mantissa) / kPowers[decimals] : Exactly(start);
    return ReadNumberRest(isNegative ? -value : value);
  }
  // Any number of digits; the text up to here.
  double Exactly(const std::uint8_t* start) const {
    std::string text(reinterpret_cast<const char*>(start), static_cast<std::size_t>(at_ - start));
    if (text.front() == '.') text.insert(0, 1, '0');
    double value = 0;
    // Unlike strtod, from_chars doesn't depend on the decimal point of the current locale.
    std::from_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed);
    return value;
  }
  // What follows a number without a space. Some writers give an exponent ("1.2e-5"); anything else, as in "0.00-12" or
  // "90deg", belongs to nothing.
  double ReadNumberRest(double value) {
    if (Peek() < 0 || !IsRegular(Peek())) return value;
    if (Peek() == 'e' || Peek() == 'E') {
      const bool hasSign = Peek(1) == '-' || Peek(1) == '+', isSmaller = Peek(1) == '-';
      // The exponent counts only if a digit follows. Otherwise the 'e' is part of the rest that is
      // skipped below.
      if (IsDigit(Peek(hasSign ? 2 : 1))) {
        at_ += hasSign ? 2 : 1;
        std::int64_t exponent;
        ReadDigits(exponent);
        exponent = std::min<std::int64_t>(exponent, 99);
        value *= std::pow(10.0, static_cast<double>(isSmaller ? -exponent : exponent));
      }
    }
    while (Peek() >= 0 && IsRegular(Peek()) && !StartsWith("endobj")) ++at_;
    return value;
  }

  // " 0 R" behind a whole number.
  bool ReadReferenceTail(std::int64_t number, GAObjRef& ref) {
    const std::uint8_t* start = at_;
    std::int64_t generation;
    SkipSpace();
    // The second number needs a space behind it too. If no 'R' comes, the cursor returns to the
    // first space, and in "[12 0 5]" the 0 is read again as an element of its own.
    if (ReadDigits(generation) && IsSpace(Peek() < 0 ? 'x' : Peek())) {
      SkipSpace();
      if (Peek() == 'R') {
        ++at_;
        // The comparison is made in 64 bits, before the cast could cut a huge number down to one
        // that exists.
        ref = {number > highestNumber_ ? 0 : static_cast<std::uint32_t>(number),
               static_cast<std::uint16_t>(generation)};
        return true;
      }
    }
    at_ = start;
    return false;
  }

  // Starts behind the slash. A name without '#' is taken straight from the text; otherwise "A#20B"
  // becomes "A B", and a '#' without two hex digits behind it stays as it is.
  GInternedName ReadName() {
    const std::uint8_t* start = at_;
    bool hasEscape = false;
    while (Peek() >= 0 && IsRegular(*at_)) hasEscape |= *at_++ == '#';
    const std::string_view raw(reinterpret_cast<const char*>(start), static_cast<std::size_t>(at_ - start));
    if (!hasEscape) return GInternedName(raw);
    std::string name;
    for (std::size_t i = 0; i < raw.size(); ++i) {
      if (raw[i] == '#' && i + 2 < raw.size()) {
        const int high = HexValue(static_cast<std::uint8_t>(raw[i + 1]));
        const int low = HexValue(static_cast<std::uint8_t>(raw[i + 2]));
        if (high >= 0 && low >= 0) {
          name += static_cast<char>(high * 16 + low);
          i += 2;
          continue;
        }
      }
      name += raw[i];
    }
    return GInternedName(name);
  }

  GANativeValue ReadLiteralString() {
    GBuffer bytes;
    // The opening parenthesis has been consumed, hence the 1. Inner pairs belong to the text:
    // "(a(b)c)" yields a(b)c.
    for (int depth = 1;;) {
      const std::uint8_t* start = at_;
      while (at_ != end_ && *at_ != '\\' && *at_ != '(' && *at_ != ')' && *at_ != '\r') ++at_;
      bytes.Append(start, static_cast<std::int32_t>(at_ - start));
      const int byte = Peek();
      if (byte < 0) throw BadObject();
      ++at_;
      if (byte == ')') {
        if (--depth == 0) break;
        bytes.AppendByte(')');
      } else if (byte == '(') {
        ++depth;
        bytes.AppendByte('(');
      } else if (byte == '\r') {
        // CR and CR LF both count as one line feed, whichever the writer used.
        if (Peek() == '\n') ++at_;
        bytes.AppendByte('\n');
      } else {
        ReadEscape(bytes);
      }
    }
    return GSharedObject<GAObjectNativeImp>(new GAStringNativeImp(std::move(bytes), false));
  }
  void ReadEscape(GBuffer& bytes) {
    const int byte = Peek();
    if (byte < 0) throw BadObject();
    ++at_;
    switch (byte) {
      case 'n':
        return bytes.AppendByte('\n');
      case 'r':
        return bytes.AppendByte('\r');
      case 't':
        return bytes.AppendByte('\t');
      case 'b':
        return bytes.AppendByte('\b');
      case 'f':
        return bytes.AppendByte('\f');
      // A backslash at the end of a line joins it to the next, so neither adds a byte.
      case '\r':
        if (Peek() == '\n') ++at_;
        return;
      case '\n':
        return;
      default:
        break;
    }
    if (byte < '0' || byte > '7') return bytes.AppendByte(static_cast<std::uint8_t>(byte));
    int value = byte - '0';
    // Up to three octal digits, fewer if another byte comes first: "\053" gives 5 * 8 + 3 = 43, a
    // plus sign. Of a value above 255 the low eight bits are kept.
    for (int i = 0; i < 2 && Peek() >= '0' && Peek() <= '7'; ++i) value = value * 8 + (*at_++ - '0');
    bytes.AppendByte(static_cast<std::uint8_t>(value));
  }

  GANativeValue ReadHexString() {
    GBuffer bytes;
    int high = -1;
    for (;;) {
      const int byte = Peek();
      if (byte < 0) throw BadObject();
      ++at_;
      if (byte == '>') break;
      const int digit = HexValue(byte);
      if (digit < 0) continue;
      if (high < 0) {
        high = digit;
      } else {
        bytes.AppendByte(static_cast<std::uint8_t>(high * 16 + digit));
        high = -1;
      }
    }
    // A missing last digit counts as 0, so "<ABC>" gives the bytes AB and C0. Bytes that are no
    // hex digits are passed over, spaces among them.
    if (high >= 0) bytes.AppendByte(static_cast<std::uint8_t>(high * 16));
    return GSharedObject<GAObjectNativeImp>(new GAStringNativeImp(std::move(bytes), true));
  }

  // "stream", spaces and one line end; the data follow.
  void ReadStreamKeyword(std::int64_t& offset) {
    SkipSpace();
    if (!StartsWith("stream")) return;
    at_ += 6;
    const std::uint8_t* behindKeyword = at_;
    while (Peek() == ' ') ++at_;
    if (Peek() == '\r') {
      ++at_;
      if (Peek() == '\n') ++at_;
    } else if (Peek() == '\n') {
      ++at_;
    } else {
      // Without a line end the spaces may already be data, so they are given back.
      at_ = behindKeyword;
    }
    offset = at_ - begin_;
  }

  const std::uint8_t* begin_;
  const std::uint8_t* at_;
  const std::uint8_t* end_;
  bool isComplete_;
  std::uint32_t highestNumber_;
  bool lastWasDict_ = false;
};

}  // namespace

GANativeObjectParser::Result GANativeObjectParser::Parse(const std::uint8_t* text, std::int32_t length, bool isComplete,
                                                         GAParsedObject& out, std::uint32_t highestNumber) {
  // Clears what an earlier attempt left. After a failure the reference may be filled nonetheless,
  // since the header is read first.
  out = GAParsedObject();
  Parser parser(text, length, isComplete, highestNumber);
  try {
    parser.Run(out);
    return kParsed;
  } catch (const TextEnded&) {
    out.length = parser.GetPosition();
    return kNeedsMore;
  } catch (const BadObject&) {
    out.length = parser.GetPosition();
    return kFailed;
  }
}

void GANativeObjectParser::Parse(GInStream& input, GAParsedObject& out) {
  GBuffer text;
  // Doubling keeps the cost of starting over in proportion to the object's size. From 0x40000000
  // another doubling would overflow, so the last round takes a fixed limit.
  for (std::int32_t wanted = 4096;; wanted = wanted > 0x3FFFFFFF ? 0x7FFFFFF0 : 2 * wanted) {
    GBuffer more;
    const std::int32_t missing = wanted - text.GetLength();
    const std::int32_t got = ReadFully(input, more, missing);
    text.AppendBuffer(more);
    // A short read means that the stream has ended, which makes the text complete and rules out
    // kNeedsMore. The stream is left behind the last block read, not behind the object.
    const Result result = Parse(text.GetData(), text.GetLength(), got < missing, out);
    if (result == kParsed) return;
    if (result == kFailed || wanted == 0x7FFFFFF0) throw GASimpleException(GACode::kParser);
  }
}

GSharedObject<GAObjectNativeImp> GANativeObjectParser::MakeObject(GANativeValue value) {
  if (GSharedObject<GAObjectNativeImp>* object = std::get_if<GSharedObject<GAObjectNativeImp>>(&value)) return *object;
  if (const double* number = std::get_if<double>(&value)) {
    return GSharedObject<GAObjectNativeImp>(new GANumberNativeImp(*number));
  }
  if (const GInternedName* name = std::get_if<GInternedName>(&value)) {
    return GSharedObject<GAObjectNativeImp>(new GANameNativeImp(*name));
  }
  if (const bool* flag = std::get_if<bool>(&value)) {
    return GSharedObject<GAObjectNativeImp>(new GABoolNativeImp(*flag));
  }
  return {};  // null; a reference in place of a body names nothing of its own
}
