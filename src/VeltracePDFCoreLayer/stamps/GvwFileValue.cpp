/*
 * Finds the string or array that follows a key in the raw bytes of a PDF object, and decodes such
 * a string. FileScanner walks the bytes through a small block, and GvwFindFileValue drives it
 * token by token from the object's start. The result is a pair of file positions, which lets a
 * caller mask or overwrite exactly those bytes. GvwReadFileString reads such a range again and
 * leaves the decoding to the native parser.
 */
#include "VeltracePDFCoreLayer/stamps/GvwFileValue.h"

#include <string>

#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GAObjectNativeImp.h"
#include "pdf-core/objects/GAScalars.h"

namespace {

// Counted from where the scan began and checked when the block is refilled. Past it the file
// counts as ended, so a damaged object can't make the scan run through a huge file.
constexpr std::int64_t kLongestObject = 16 << 20;
constexpr std::int64_t kLongestString = 1 << 16;
constexpr int kEnd = -1;

class FileScanner {
 public:
  FileScanner(const GvwFileReader& read, std::int64_t start) : read_(read), position_(start), start_(start) {}

  std::int64_t GetPosition() const { return position_; }
  // The next byte, or kEnd.
  int Peek() {
    if (at_ == have_) {
      have_ = position_ - start_ < kLongestObject ? read_(position_, block_, sizeof block_) : 0;
      at_ = 0;
      if (have_ <= 0) return at_ = have_ = 0, kEnd;
    }
    return static_cast<unsigned char>(block_[at_]);
  }
  int Take() {
    const int byte = Peek();
    if (byte != kEnd) ++at_, ++position_;
    return byte;
  }
  void SkipSpace() {
    while (IsSpace(Peek())) Take();
  }
  // To a delimiter or white space.
  std::string TakeWord() {
    std::string word;
    for (int byte = Peek(); byte != kEnd && !IsSpace(byte) && !IsDelimiter(byte); byte = Peek()) {
      // Only 64 characters are kept, but the rest is still taken, or the tail of a long word would
      // be read as a word of its own.
      if (word.size() < 64) word += static_cast<char>(byte);
      Take();
    }
    return word;
  }
  // Whether there was one that ends.
  bool SkipStringOrArray() {
    const int first = Take();
    if (first == '<') {
      if (Peek() != '<') return SkipTo('>');
      Take();  // of a dictionary
      return false;
    }
    if (first == '[') return SkipTo(']');
    if (first != '(') return false;
    for (int depth = 1; depth > 0;) {
      const int byte = Take();
      if (byte == kEnd) return false;
      // The escaped byte is taken unseen: in "(a\)b)" the depth stays 1 until the last byte.
      // "(a(b)c)" goes 1, 2, 1, 0.
      if (byte == '\\') Take();
      depth += (byte == '(') - (byte == ')');
    }
    return true;
  }
  bool SkipTo(int end) {
    int byte = Take();
    while (byte != end && byte != kEnd) byte = Take();
    return byte == end;
  }

  static bool IsSpace(int byte) {
    return byte == ' ' || byte == '\n' || byte == '\r' || byte == '\t' || byte == '\f' || byte == 0;
  }
  static bool IsDelimiter(int byte) {
    return byte > 0 && std::string_view("()<>[]{}/%").find(static_cast<char>(byte)) != std::string_view::npos;
  }

 private:
  const GvwFileReader& read_;
  std::int64_t position_;
  const std::int64_t start_;
  char block_[4096];
  std::int64_t at_ = 0, have_ = 0;
};

}  // namespace

GvwFileValue GvwFindFileValue(const GvwFileReader& read, std::int64_t object, std::string_view key) {
  FileScanner scanner(read, object);
  for (;;) {
    scanner.SkipSpace();
    switch (const int byte = scanner.Peek(); byte) {
      case kEnd:
        return {};
      case '%': {
        for (int next = scanner.Take(); next != '\n' && next != '\r' && next != kEnd;) next = scanner.Take();
        break;
      }
      case '(':
      case '<':
        // Skipping a string keeps a key inside its text from matching. Of a dictionary only the
        // "<<" is taken, so the scan goes on among its keys.
        scanner.SkipStringOrArray();
        break;
      case '/': {
        scanner.Take();
        if (scanner.TakeWord() != key.substr(1)) break;
        scanner.SkipSpace();
        const std::int64_t start = scanner.GetPosition();
        if (!scanner.SkipStringOrArray()) return {};
        return {start, scanner.GetPosition()};
      }
      default: {
        // TakeWord stops in front of a delimiter, so without this step the loop would never get
        // past one.
        if (FileScanner::IsDelimiter(byte)) {
          scanner.Take();
          break;
        }
        const std::string word = scanner.TakeWord();
        if (word == "endobj" || word == "stream") return {};
      }
    }
  }
}

bool GvwReadFileString(const GvwFileReader& read, const GvwFileValue& value, GBuffer& bytes) {
  if (!value.IsFound() || value.GetLength() > kLongestString) return false;
  GBuffer text;
  text.SetLength(value.GetLength());
  if (read(value.start, text.GetWritable(), value.GetLength()) != value.GetLength()) return false;
  GAParsedObject parsed;
  if (GANativeObjectParser::Parse(text.GetData(), text.GetLength(), true, parsed) != GANativeObjectParser::kParsed) {
    return false;
  }
  const GAObject string(GANativeObjectParser::MakeObject(std::move(parsed.value)).Get());
  if (!string.Is(kGAString)) return false;
  bytes = GBuffer(GAString::FromObject(string).GetBytes().View());
  return true;
}
