/*
 * Turns the text of a CMap into an object that maps codes either to CIDs or to Unicode texts. The
 * stream is first gathered in one buffer; Reader then goes through it once, taking tokens from
 * Tokens and reacting to certain names and words without executing anything. The word that opens a
 * section decides how the hexadecimal strings behind it are read. Their mappings go into a
 * GFCodeTable, and Unicode texts into one long string to which the table's values point. Tokens
 * are views into the buffer, so it must outlive the reader.
 */
#include "FontLayer/cmaps/GFCMapReader.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/cmaps/GFCMapImp.h"

namespace {

constexpr std::int32_t kMaxLength = 8 << 20;   // twenty-five times the largest CMap of the East Asian collections
constexpr std::int32_t kFirstBlock = 1 << 13;  // enough for most texts that come with a font
constexpr std::size_t kEntryLength = 18;       // of a usual line
constexpr std::int32_t kMaxCID = 0xFFFF;

enum CharacterClass : std::uint8_t { kRegular, kSpace, kDelimiter };

// The array starts out as zeros, which is kRegular, so each byte not named here is part of a word,
// those from 0x80 up included. The index goes through std::uint8_t because char may be signed.
constexpr std::array<CharacterClass, 256> kClasses = [] {
  std::array<CharacterClass, 256> classes{};
  for (const char c : {'\0', '\t', '\n', '\f', '\r', ' '}) classes[static_cast<std::uint8_t>(c)] = kSpace;
  for (const char c : std::string_view("()<>[]{}/%")) classes[static_cast<std::uint8_t>(c)] = kDelimiter;
  return classes;
}();

// -1 marks what is no digit, since 0 is the value of a real one.
constexpr std::array<std::int8_t, 256> kHexDigits = [] {
  std::array<std::int8_t, 256> digits{};
  digits.fill(-1);
  for (int i = 0; i < 10; ++i) digits[static_cast<std::size_t>('0' + i)] = static_cast<std::int8_t>(i);
  for (int i = 10; i < 16; ++i) {
    digits[static_cast<std::size_t>('a' + i - 10)] = digits[static_cast<std::size_t>('A' + i - 10)] =
        static_cast<std::int8_t>(i);
  }
  return digits;
}();

// The words of a PostScript text.
class Tokens {
 public:
  enum Kind { kEnd, kWord, kName, kNumber, kString, kHexString, kOther };

  explicit Tokens(std::string_view text) : at_(text.data()), end_(at_ + text.size()) {}

  // Hands out the token that a failed Take put back, or reads a new one. Text, number and bytes
  // stay as they were meanwhile, so several kinds can be tried on the same token, one after the
  // other.
  Kind Next() {
    if (isUnread_) {
      isUnread_ = false;
      return kind_;
    }
    return kind_ = Read();
  }
  // Whether the next token is of that kind; otherwise it stays the next one.
  bool Take(Kind kind) {
    isUnread_ = Next() != kind;
    return !isUnread_;
  }

  // Of a word or a name.
  std::string_view GetText() const { return text_; }
  std::int32_t GetNumber() const { return number_; }
  // Of a string.
  const std::string& GetBytes() const { return bytes_; }
  // A hexadecimal string as a code; 0 when it is none.
  GFCodeNumber GetCode() const {
    // The length stands above the 32 bits of the value: <8140> gives 2 << 32 | 0x8140, and so
    // differs from <00008140>. A code has at least one byte, which leaves 0 free to mean none.
    if (bytes_.empty() || bytes_.size() > 4) return 0;
    std::uint32_t value = 0;
    for (const char byte : bytes_) value = value << 8 | static_cast<std::uint8_t>(byte);
    return static_cast<GFCodeNumber>(bytes_.size()) << 32 | value;
  }

 private:
  static CharacterClass ClassOf(char c) { return kClasses[static_cast<std::uint8_t>(c)]; }

  Kind Read() {
    // A comment reaches up to its line break, which the next round skips as a space.
    while (at_ != end_ && (ClassOf(*at_) == kSpace || *at_ == '%')) {
      if (*at_++ == '%') at_ = std::find_if(at_, end_, [](char c) { return c == '\n' || c == '\r'; });
    }
    if (at_ == end_) return kEnd;
    if (ClassOf(*at_) == kRegular) {
      ReadText();
      // Only a run that is a decimal integer to its last character counts as a number: "12" does,
      // while "1.5", "12ab" and values beyond 32 bits stay words.
      const auto [end, error] = std::from_chars(text_.data(), at_, number_);
      return error == std::errc() && end == at_ ? kNumber : kWord;
    }
    switch (*at_++) {
      case '/':
        ReadText();
        return kName;
      case '(':
        ReadString();
        return kString;
      case '<':
        // One more character tells a hexadecimal string from the "<<" that opens a dictionary.
        if (at_ == end_ || *at_ != '<') return ReadHexString();
        ++at_;
        return kOther;
      default:
        text_ = std::string_view(at_ - 1, 1);
        return kOther;
    }
  }

  void ReadText() {
    const char* start = at_;
    while (at_ != end_ && ClassOf(*at_) == kRegular) ++at_;
    text_ = std::string_view(start, static_cast<std::size_t>(at_ - start));
  }

  Kind ReadHexString() {
    bytes_.clear();
    int high = -1;
    for (; at_ != end_ && *at_ != '>'; ++at_) {
      const int digit = kHexDigits[static_cast<std::uint8_t>(*at_)];
      // Spaces and whatever else is no digit may stand anywhere between the digits, even within a
      // pair.
      if (digit < 0) continue;
      if (high < 0) {
        high = digit;
      } else {
        bytes_.push_back(static_cast<char>(high << 4 | digit));
        high = -1;
      }
    }
    // A lone last digit counts as the upper half of a byte: <ABC> gives AB C0.
    if (high >= 0) bytes_.push_back(static_cast<char>(high << 4));
    if (at_ == end_) return kEnd;  // who knows what was to follow
    ++at_;
    return kHexString;
  }

  void ReadString() {
    bytes_.clear();
    // Parentheses nest, and the inner ones belong to the text: (a(b)c) gives a(b)c. Escaped ones
    // do not count, since depth is settled before the escape is read. A string without its end
    // yields the bytes up to the end of the text.
    for (int depth = 1; at_ != end_;) {
      char c = *at_++;
      if (c == '(') ++depth;
      if (c == ')' && --depth == 0) return;
      if (c == '\\' && at_ != end_) c = ReadEscape();
      bytes_.push_back(c);
    }
  }

  // Expects at least one character behind the backslash. Up to three octal digits make a byte, so
  // \101 is 'A', and of larger values such as \777 the cast keeps the lower eight bits. Other
  // characters, such as parentheses, stand for themselves.
  char ReadEscape() {
    constexpr std::string_view kLetters = "nrtbf", kControls = "\n\r\t\b\f";
    const char c = *at_++;
    if (const std::size_t letter = kLetters.find(c); letter != kLetters.npos) return kControls[letter];
    if (c < '0' || c > '7') return c;
    int value = c - '0';
    for (int i = 0; i < 2 && at_ != end_ && *at_ >= '0' && *at_ <= '7'; ++i) value = value * 8 + *at_++ - '0';
    return static_cast<char>(value);
  }

  const char* at_;
  const char* end_;
  Kind kind_ = kEnd;
  bool isUnread_ = false;
  std::string_view text_;
  std::int32_t number_ = 0;
  std::string bytes_;
};

class Reader {
 public:
  // A line such as "<8140> <817E> 633" takes 18 characters with its line break, so the table
  // seldom has to grow.
  explicit Reader(std::string_view text) : tokens_(text) { table_.Reserve(text.size() / kEntryLength); }

  // Expects the buffer whose view the constructor got. A kind is settled as soon as a section of
  // mappings opens, even an empty one; a code space alone settles none. A CMap with a name but no
  // mappings, such as one that only refers to another, becomes a CID map. Sorting has to come
  // before the tables are moved away, because lookups rely on it.
  GSharedObject<GFParsedStreamImp> Read(const GBuffer& text) {
    ReadAll();
    if (kind_ == kUndecided && !hasName_) return nullptr;
    info_.SortCodeSpace();
    table_.Sort();
    auto source = std::make_unique<const GMemoryInStream>(GBuffer(text.View()));  // without spare room
    if (kind_ == kUnicode) {
      texts_.shrink_to_fit();
      return GMakeShared<GFCMapUnicodeImp>(std::move(info_), std::move(source), std::move(table_), std::move(texts_));
    }
    return GMakeShared<GFCMapCIDImp>(std::move(info_), std::move(source), std::move(table_));
  }

 private:
  enum Kind { kUndecided, kCID, kUnicode };
  // Single codes go before ranges, both before those of undefined characters.
  enum Rank : std::uint32_t { kChar, kRange, kNotdefChar, kNotdefRange };
  struct Section {
    std::string_view name;
    Kind kind;  // undecided: the code space
    Rank rank;
    bool HasRanges() const { return rank == kRange || rank == kNotdefRange; }
  };
  // Words that start with "begin" but are not listed here, such as "begincmap", open no section.
  // The code space has a range's rank only so that its entries are read as pairs.
  static constexpr Section kSections[] = {{"begincodespacerange", kUndecided, kRange},
                                          {"begincidchar", kCID, kChar},
                                          {"begincidrange", kCID, kRange},
                                          {"beginnotdefchar", kCID, kNotdefChar},
                                          {"beginnotdefrange", kCID, kNotdefRange},
                                          {"beginbfchar", kUnicode, kChar},
                                          {"beginbfrange", kUnicode, kRange}};

  void ReadAll() {
    std::string_view lastName;
    while (true) {
      switch (tokens_.Next()) {
        case Tokens::kEnd:
          return;
        case Tokens::kName:
          lastName = tokens_.GetText();
          ReadEntry(lastName);
          break;
        case Tokens::kWord:
          // The operator stands behind its operand, as in "/Name usecmap", hence the memory of the
          // last name. That view points into the text and not into the tokens, so it holds while
          // reading goes on.
          if (tokens_.GetText() == "usecmap") info_.useCMapName = lastName;
          if (tokens_.GetText().starts_with("begin")) EnterSection(tokens_.GetText());
          if (tokens_.GetText().starts_with("end")) section_ = nullptr;
          break;
        case Tokens::kHexString:
          if (section_) ReadMapping();
          break;
        default:
          break;
      }
    }
  }

  // Takes the value only when the next token has the expected kind. Otherwise the field keeps what
  // it had and the token goes back to ReadAll, which may find a key or a section in it.
  void ReadEntry(std::string_view key) {
    const auto readNumber = [this](std::int32_t& number) {
      if (tokens_.Take(Tokens::kNumber)) number = tokens_.GetNumber();
    };
    const auto readString = [this](std::string& text) {
      if (tokens_.Take(Tokens::kString) || tokens_.Take(Tokens::kHexString)) text = tokens_.GetBytes();
    };
    if (key == "CMapName" && tokens_.Take(Tokens::kName)) {
      info_.name = tokens_.GetText();
      hasName_ = true;
    } else if (key == "CMapType") {
      readNumber(info_.type);
    } else if (key == "WMode") {
      readNumber(info_.writingMode);
    } else if (key == "Supplement") {
      readNumber(info_.supplement);
    } else if (key == "Registry") {
      readString(info_.registry);
    } else if (key == "Ordering") {
      readString(info_.ordering);
    }
  }

  // The first mappings decide what the CMap maps to; sections of the other kind are passed over.
  void EnterSection(std::string_view word) {
    const Section* found = std::find_if(std::begin(kSections), std::end(kSections),
                                        [word](const Section& section) { return section.name == word; });
    section_ = found == std::end(kSections) ? nullptr : found;
    // A code space leaves the kind open, since both kinds of CMaps have one.
    if (!section_ || section_->kind == kUndecided) return;
    if (kind_ == kUndecided) kind_ = section_->kind;
    if (kind_ != section_->kind) section_ = nullptr;
  }

  void ReadMapping() {
    const GFCodeNumber low = tokens_.GetCode();
    GFCodeNumber high = low;
    if (section_->HasRanges()) {
      if (!tokens_.Take(Tokens::kHexString)) return;
      high = tokens_.GetCode();
    }
    // Both ends need the same length: <00> <FFFF> is refused, and so is a range that runs
    // backwards. The target of a refused entry is still taken below, because a text left behind
    // would pass for the next entry's code.
    const bool isValid = low != 0 && low <= high && low >> 32 == high >> 32;
    if (section_->kind == kUndecided) {
      if (isValid && info_.codeSpace.size() < GFCodeTable::kMaxRanges) info_.codeSpace.push_back({low, high});
    } else if (section_->kind == kCID) {
      if (tokens_.Take(Tokens::kNumber) && isValid) AddCIDs(low, high, tokens_.GetNumber());
    } else if (tokens_.Take(Tokens::kHexString)) {
      if (isValid) table_.Add(low, high, AddText(), section_->rank);
    } else if (section_->HasRanges() && tokens_.Take(Tokens::kOther) && tokens_.GetText() == "[") {
      // One text a code; a list that goes on behind the range's end counts as a whole.
      const GFCodeNumber last = low | ((1ull << 8 * (low >> 32)) - 1);
      // A list that starts at <FE> gives its first two texts to FE and FF. The rest is read but
      // dropped, since the next number would carry into the length. As single codes these win
      // against ranges.
      for (GFCodeNumber code = low; tokens_.Take(Tokens::kHexString); ++code) {
        if (isValid && code <= last) table_.Add(code, code, AddText(), kChar);
      }
    }
  }

  // The CIDs of a range count upwards and must not pass 65535: <0000> <FFFF> with 65530 is cut to
  // <0000> <0005>. A range of undefined characters keeps its full length, because all its codes
  // share one CID. Telling them apart by rank needs the order of the enumeration.
  void AddCIDs(GFCodeNumber low, GFCodeNumber high, std::int32_t cid) {
    if (cid < 0 || cid > kMaxCID) return;
    std::uint32_t value = static_cast<std::uint32_t>(cid);
    if (section_->rank >= kNotdefChar) {
      value |= GFCMapCIDImp::kNotdef;
    } else {
      high = std::min(high, low + static_cast<GFCodeNumber>(kMaxCID - cid));
    }
    // Ghostscript writes a vertical CMap as the horizontal one, with what differs behind it.
    table_.Add(low, high, value, section_->rank, true);
  }

  // A text of one byte is a character, too.
  std::uint32_t AddText() {
    // Each text is stored as its number of units, then the units, and the place of that number is
    // the value in the table: <00660069> becomes 2, 0x0066, 0x0069. Longer texts are cut to 127
    // units, and an odd last byte is dropped.
    constexpr std::size_t kMaxUnits = 127;
    const std::uint32_t place = static_cast<std::uint32_t>(texts_.size());
    const std::string& bytes = tokens_.GetBytes();
    const auto byteAt = [&](std::size_t index) { return static_cast<std::uint8_t>(bytes[index]); };
    if (bytes.size() == 1) {
      texts_.push_back(1);
      texts_.push_back(byteAt(0));
      return place;
    }
    const std::size_t count = std::min(bytes.size() / 2, kMaxUnits);
    texts_.push_back(static_cast<char16_t>(count));
    for (std::size_t i = 0; i < count; ++i) {
      texts_.push_back(static_cast<char16_t>(byteAt(2 * i) << 8 | byteAt(2 * i + 1)));
    }
    return place;
  }

  Tokens tokens_;
  GFCMapInfo info_;
  Kind kind_ = kUndecided;
  bool hasName_ = false;
  // Null outside of known sections and in those of the other kind; ReadAll then skips hexadecimal
  // strings.
  const Section* section_ = nullptr;
  GFCodeTable table_;
  std::u16string texts_;
};

}  // namespace

GSharedObject<GFParsedStreamImp> GFCMapReader::Read(GInStream& data) {
  GBuffer text;
  try {
    data.Rewind();
    std::int32_t block = kFirstBlock;
    while (AppendFrom(data, text, block) > 0) {
      // Each block is three times what is there, so full reads bring the text from 8192 to 32768
      // and then 131072 bytes, until the room up to kMaxLength limits the block.
      block = std::min(std::max(kFirstBlock, 3 * text.GetLength()), kMaxLength - text.GetLength());
    }
  } catch (const GMemoryException&) {
    // Handlers are tried in their order, so these two must stand before the general one, or it
    // could take lack of memory or an abort for damaged data.
    throw;
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {  // what came before the damage counts
  }
  return Reader(text.View()).Read(text);
}
