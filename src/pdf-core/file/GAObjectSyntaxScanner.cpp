#include "pdf-core/file/GAObjectSyntaxScanner.h"

#include <algorithm>
#include <string>

#include "BasicFrameworkCoreLayer/streams/GTokenizer.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GAObjectUtilities.h"

enum GAObjectSyntaxScanner::Value : std::int32_t {
  kNothing = 0,
  kArrayEnd = 2,
  kDictEnd = 3,
  kBool = 4,
  kInteger = 5,
  kReal = 6,
  kName = 7,
  kString = 8,
  kHexString = 9,
  kDict = 10,
  kArray = 13,
  kReference = 14,
  kNull = 16,
};

enum GAObjectSyntaxScanner::Code : std::int32_t {
  kNoEOLBeforeObject = 1,
  kNoObjectNumber = 2,
  kAfterObjectNumber = 3,
  kNoSpaceAfterObjectNumber = 4,
  kExtraSpaceAfterObjectNumber = 5,
  kNoGeneration = 6,
  kAfterGeneration = 7,
  kNoSpaceAfterGeneration = 8,
  kExtraSpaceAfterGeneration = 9,
  kNoObj = 10,
  kNoEOLAfterObj = 11,
  kBadReference = 12,
  kOddHexString = 13,
  kBadHexString = 14,
  kReturnAfterStream = 15,
  kNoEOLAfterStream = 16,
  kNoEOLBeforeEndstream = 17,
  kNoEndstream = 19,
  kBeforeEndobj = 20,
  kNoEOLBeforeEndobj = 21,
  kNoEndobj = 22,
  kNoEOLAfterEndobj = 23,
  kNoStream = 24,
  kWrongLength = 25,
  kIntegerTooSmall = 26,
  kIntegerTooLarge = 27,
  kArrayTooLong = 28,
  kNameTooLong = 29,
  kDictTooLong = 30,
  kStringTooLong = 31,
};

namespace {

enum Keyword : std::int32_t {
  kObjWord = 1,
  kRWord,
  kStreamWord,
  kEndstreamWord,
  kEndobjWord,
  kNullWord,
  kTrueWord,
  kFalseWord
};

constexpr std::int64_t kMaxContextBytes = 16 << 20;  // of all findings of one object
constexpr std::int32_t kMaxDepth = 500;
constexpr std::int64_t kMaxString = 65535;

// The file from an offset on. Most objects are shorter than what one read of it brings.
class BytesFrom final : public GInStream {
 public:
  BytesFrom(GAPDFFile& file, std::int64_t start) : file_(file), start_(start), at_(start) {}
  std::unique_ptr<GInStream> Clone() const override {
    auto clone = std::make_unique<BytesFrom>(file_, start_);
    clone->at_ = at_;
    return clone;
  }
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
    std::int32_t have = 0;
    const std::uint8_t* const bytes = file_.GetWindow(at_, 1, have);
    if (!bytes || count < 1) return -1;
    have = std::min(have, count);
    std::copy_n(bytes, have, out);
    at_ += have;
    return have;
  }
  void Rewind() override { at_ = start_; }

 private:
  GAPDFFile& file_;
  std::int64_t start_, at_;
};

std::unique_ptr<GTokenizer> MakeTokenizer(std::unique_ptr<GInStream> in) {
  static const GTable<std::uint8_t>& separators = *[] {
    auto* table = new GTable<std::uint8_t>(GTokenizer::GetDefaultDelimiters());
    for (const char byte : {'<', '>', '[', ']', '/', '\\', '(', ')'}) table->Append(static_cast<std::uint8_t>(byte));
    return table;
  }();
  GTokenizer::KeywordTable keywords(16);
  std::int32_t kind = kObjWord;
  for (const char* word : {"obj", "R", "stream", "endstream", "endobj", "null", "true", "false"}) {
    keywords.Put(GBuffer(word), kind++);
  }
  return std::make_unique<GTokenizer>(std::move(in), std::move(keywords), separators);
}

bool IsSpaceByte(std::uint8_t byte) {
  return byte == 0 || byte == '\t' || byte == '\n' || byte == '\f' || byte == '\r' || byte == ' ';
}
bool IsHexDigit(std::uint8_t byte) {
  return (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'F') || (byte >= 'a' && byte <= 'f');
}

// Bytes that a text behind a backslash stands for.
std::int64_t GetEscapedLength(std::string_view text) {
  if (text[0] == '\r' || text[0] == '\n') return 0;
  const std::size_t digits = std::min({text.find_first_not_of("01234567"), text.size(), std::size_t{3}});
  return static_cast<std::int64_t>(digits > 1 ? text.size() - digits + 1 : text.size());
}

}  // namespace

GAObjectSyntaxScanner::GAObjectSyntaxScanner(GAPDFFile& file, std::int64_t offset) : file_(file), offset_(offset) {}
GAObjectSyntaxScanner::~GAObjectSyntaxScanner() = default;

bool GAObjectSyntaxScanner::IsLimit(const Finding& finding) {
  return finding.code >= kIntegerTooSmall && finding.code <= kStringTooLong;
}

bool GAObjectSyntaxScanner::IsOldLimit(const Finding& finding) {
  return finding.code == kArrayTooLong || finding.code == kDictTooLong;
}

void GAObjectSyntaxScanner::Record(Code code) {
  if (contextBytes_ > kMaxContextBytes) return;
  std::string context = std::to_string(offset_);
  for (const Step& step : path_) {
    if (step.index < 0) {
      context.append(" /").append(step.key.View());
    } else {
      context.append(" [").append(std::to_string(step.index)).append("]");
    }
  }
  contextBytes_ += static_cast<std::int64_t>(context.size());
  findings_.push_back({code, GBuffer(context)});
}

// Tokens.

std::int32_t GAObjectSyntaxScanner::NextRaw() {
  if (!isPushedBack_) return tokenizer_->NextToken();
  isPushedBack_ = false;
  return tokenizer_->GetKind();
}

// Without white space and comments.
std::int32_t GAObjectSyntaxScanner::NextSignificant() {
  lastSpace_ = 0;
  for (;;) {
    std::int32_t kind = NextRaw();
    if (IsSpace(kind)) {
      lastSpace_ = tokenizer_->GetToken()[0];
    } else if (kind == GTokenizer::kWord && tokenizer_->GetToken()[0] == '%') {
      lastSpace_ = 0;
      do kind = NextRaw();
      while (kind != GTokenizer::kEnd && !IsByte(kind, '\n') && !IsByte(kind, '\r'));
    } else {
      return kind;
    }
  }
}

bool GAObjectSyntaxScanner::IsByte(std::int32_t kind, char byte) const {
  return kind == GTokenizer::kDelimiter && tokenizer_->GetToken()[0] == static_cast<std::uint8_t>(byte);
}
bool GAObjectSyntaxScanner::IsSpace(std::int32_t kind) const {
  return kind == GTokenizer::kDelimiter && IsSpaceByte(tokenizer_->GetToken()[0]);
}

// Whether the token read begins a line end; the second byte of one is taken too.
bool GAObjectSyntaxScanner::TakeEOL(std::int32_t kind) {
  if (IsByte(kind, '\n')) return true;
  if (!IsByte(kind, '\r')) return false;
  if (!IsByte(NextRaw(), '\n')) PushBack();
  return true;
}

// The object.

std::int32_t GAObjectSyntaxScanner::Scan() {
  CheckByteBefore();
  tokenizer_ = MakeTokenizer(std::make_unique<BytesFrom>(file_, offset_));
  if (!ReadHeader() || ReadValue() == kNothing) return 0;
  if (streamLength_ >= 0 && !ReadStream()) return 0;
  return ReadEnd() ? 15 : 0;
}

std::int32_t GAObjectSyntaxScanner::ScanStream(std::int64_t length) {
  streamLength_ = length;
  return Scan() == 15 ? 11 : 0;
}

void GAObjectSyntaxScanner::CheckByteBefore() {
  const auto byteAt = [&](std::int64_t offset) {
    std::int32_t have = 0;
    const std::uint8_t* const bytes = file_.GetWindow(offset, 1, have);
    return bytes ? *bytes : std::uint8_t{'x'};
  };
  std::uint8_t byte = byteAt(offset_);
  if (!IsSpaceByte(byte)) byte = byteAt(offset_ - 1);
  hasEOLBefore_ = byte == '\n' || byte == '\r';
  if (!hasEOLBefore_) Record(kNoEOLBeforeObject);
}

// The rest of the white space behind a number.
bool GAObjectSyntaxScanner::SkipSpaces(Code wrong, Code extra) {
  bool isSingle = true;
  std::int32_t kind;
  while ((kind = NextRaw()) == GTokenizer::kDelimiter) {
    if (!IsSpace(kind)) {
      Record(wrong);
      return false;
    }
    if (isSingle) Record(extra);
    isSingle = false;
  }
  PushBack();
  return true;
}

bool GAObjectSyntaxScanner::ReadHeader() {
  const auto fail = [this](Code code) {
    Record(code);
    return false;
  };
  std::int32_t kind;
  while ((kind = NextRaw()) == GTokenizer::kDelimiter) {
    if (!hasEOLBefore_ || TakeEOL(kind)) continue;
    Record(kNoEOLBeforeObject);
    hasEOLBefore_ = false;
  }
  if (kind != GTokenizer::kInteger) return fail(kNoObjectNumber);
  if ((kind = NextRaw()) != GTokenizer::kDelimiter) return fail(kAfterObjectNumber);
  if (!IsSpace(kind)) return fail(kNoSpaceAfterObjectNumber);
  if (!SkipSpaces(kAfterObjectNumber, kExtraSpaceAfterObjectNumber)) return false;
  if (NextRaw() != GTokenizer::kInteger) return fail(kNoGeneration);
  if ((kind = NextRaw()) != GTokenizer::kDelimiter) return fail(kAfterGeneration);
  if (!IsSpace(kind)) return fail(kNoSpaceAfterGeneration);
  if (!SkipSpaces(kAfterGeneration, kExtraSpaceAfterGeneration)) return false;
  if (NextRaw() != kObjWord) return fail(kNoObj);
  if (!TakeEOL(NextRaw())) {
    Record(kNoEOLAfterObj);
    PushBack();
  }
  return true;
}

bool GAObjectSyntaxScanner::ReadStream() {
  if (NextSignificant() != kStreamWord) {
    Record(kNoStream);
    return false;
  }
  std::int32_t kind = NextRaw();
  if (IsByte(kind, '\r')) {
    if (!IsByte(NextRaw(), '\n')) {
      Record(kReturnAfterStream);
      PushBack();
    }
  } else if (!IsByte(kind, '\n')) {
    Record(kNoEOLAfterStream);
    return false;
  }
  // Only the token that holds the last byte of the data matters: it shows whether they end there.
  std::int64_t length = 0;
  if (streamLength_ > 0) {
    std::int64_t start = offset_ + tokenizer_->GetOffset();
    if (isPushedBack_) start -= tokenizer_->GetToken().GetLength();
    isPushedBack_ = false;
    length = std::min(streamLength_, file_.GetLength()) - 1;
    tokenizer_ = MakeTokenizer(std::make_unique<BytesFrom>(file_, start + length));
    if (NextRaw() == GTokenizer::kEnd) return false;
    const std::string_view last = tokenizer_->GetToken().View();
    if (last.substr(1) == "endstream") {
      Record(kNoEOLBeforeEndstream);
      return true;
    }
    length += static_cast<std::int64_t>(last.size());
  }
  const bool hasEOL = TakeEOL(NextRaw());
  if (!hasEOL) {
    Record(kNoEOLBeforeEndstream);
    PushBack();
  }
  if (length != streamLength_) Record(kWrongLength);
  if (NextRaw() == kEndstreamWord) return true;
  if (length == streamLength_) Record(kWrongLength);
  if (NextSignificant() != kEndstreamWord) {
    Record(kNoEndstream);
    return false;
  }
  if (hasEOL && lastSpace_ != '\n') Record(kNoEOLBeforeEndstream);
  return true;
}

bool GAObjectSyntaxScanner::ReadEnd() {
  bool hasEOL = false;
  std::int32_t kind;
  while ((kind = NextRaw()) == GTokenizer::kDelimiter) {
    if (!IsSpace(kind)) {
      Record(kBeforeEndobj);
      return false;
    }
    hasEOL = TakeEOL(kind);
  }
  if (!hasEOL) Record(kNoEOLBeforeEndobj);
  if (kind != kEndobjWord) {
    Record(kNoEndobj);
    return false;
  }
  if (!TakeEOL(NextRaw())) Record(kNoEOLAfterEndobj);
  return true;
}

// Values.

GAObjectSyntaxScanner::Value GAObjectSyntaxScanner::ReadValue() {
  const std::int32_t kind = NextSignificant();
  switch (kind) {
    case GTokenizer::kReal:
      integers_ = 0;
      return kReal;
    case GTokenizer::kInteger:
      ++integers_;
      if (tokenizer_->GetInteger64() < INT32_MIN) Record(kIntegerTooSmall);
      if (tokenizer_->GetInteger64() > INT32_MAX) Record(kIntegerTooLarge);
      return kInteger;
    case GTokenizer::kDelimiter: {
      integers_ = 0;
      if (depth_ == kMaxDepth) return kNothing;
      ++depth_;
      const Value value = ReadDelimited();
      --depth_;
      return value;
    }
    case kRWord:
      if (integers_ < 2) {
        Record(kBadReference);
        return kNothing;
      }
      integers_ = 0;
      return kReference;
    case kNullWord:
      return kNull;
    case kTrueWord:
    case kFalseWord:
      return kBool;
    default:
      return kNothing;
  }
}

GAObjectSyntaxScanner::Value GAObjectSyntaxScanner::ReadDelimited() {
  switch (tokenizer_->GetToken()[0]) {
    case '(':
      return ReadLiteralString();
    case '/':
      return ReadName();
    case '<':
      if (IsByte(NextRaw(), '<')) return ReadDict();
      PushBack();
      return ReadHexString();
    case '>':
      return IsByte(NextRaw(), '>') ? kDictEnd : kNothing;
    case '[':
      return ReadArray();
    case ']':
      return kArrayEnd;
    default:
      return kNothing;
  }
}

GAObjectSyntaxScanner::Value GAObjectSyntaxScanner::ReadLiteralString() {
  std::int64_t length = -1;  // the last parenthesis is counted, too
  std::uint8_t before = 0;
  for (std::int32_t depth = 1; depth > 0;) {
    const std::int32_t kind = NextRaw();
    if (kind == GTokenizer::kEnd) return kNothing;
    std::uint8_t byte = tokenizer_->GetToken()[0];
    if (kind != GTokenizer::kDelimiter) {
      length += tokenizer_->GetToken().GetLength();
    } else if (byte == '\\') {
      if (NextRaw() == GTokenizer::kEnd) return kNothing;
      byte = tokenizer_->GetToken()[0];
      length += GetEscapedLength(tokenizer_->GetToken().View());
    } else {
      if (!(byte == '\n' && before == '\r')) ++length;
      depth += byte == '(' ? 1 : byte == ')' ? -1 : 0;
    }
    before = byte;
  }
  if (length > kMaxString) Record(kStringTooLong);
  return kString;
}

GAObjectSyntaxScanner::Value GAObjectSyntaxScanner::ReadName() {
  name_.SetLength(0);
  std::int32_t kind;
  while ((kind = NextRaw()) != GTokenizer::kDelimiter) {
    if (kind == GTokenizer::kEnd) return kNothing;
    name_.AppendBuffer(tokenizer_->GetToken());
  }
  PushBack();
  GBuffer decoded;
  GAUnescapeName(name_, decoded);
  if (decoded.GetLength() > 127) Record(kNameTooLong);
  return kName;
}

GAObjectSyntaxScanner::Value GAObjectSyntaxScanner::ReadHexString() {
  std::int64_t length = 0;
  bool isGood = true;
  for (;;) {
    const std::int32_t kind = NextRaw();
    if (kind == GTokenizer::kEnd) return kNothing;
    if (IsByte(kind, '>')) break;
    if (IsSpace(kind)) continue;
    if (kind == GTokenizer::kDelimiter) {
      Record(kBadHexString);
      return kNothing;
    }
    for (const std::uint8_t byte : tokenizer_->GetToken()) {
      if (IsSpaceByte(byte)) continue;
      isGood = isGood && IsHexDigit(byte);
      ++length;
    }
  }
  if (length > 2 * kMaxString) Record(kStringTooLong);
  if (length % 2 != 0) Record(kOddHexString);
  if (!isGood) Record(kBadHexString);
  return kHexString;
}

GAObjectSyntaxScanner::Value GAObjectSyntaxScanner::ReadArray() {
  path_.push_back({GBuffer(), 0});
  for (;;) {
    const Value value = ReadValue();
    if (value == kNothing || value == kArrayEnd) {
      const std::int32_t count = path_.back().index;
      path_.pop_back();
      if (value == kNothing) return kNothing;
      if (count > 8191) Record(kArrayTooLong);
      return kArray;
    }
    // The two numbers of a reference were counted as elements.
    path_.back().index += value == kReference ? -1 : 1;
  }
}

GAObjectSyntaxScanner::Value GAObjectSyntaxScanner::ReadDict() {
  std::int32_t count = 0;
  Value value = ReadValue();
  while (value != kDictEnd) {
    ++count;
    if (value != kName) {
      // What is no key counts like one. The end of the object ends its dictionary.
      const std::int32_t kind = tokenizer_->GetKind();
      if (kind == GTokenizer::kEnd || (kind >= kObjWord && kind <= kEndobjWord && kind != kRWord)) return kNothing;
      value = ReadValue();
      continue;
    }
    path_.push_back({name_, -1});
    value = ReadValue();
    if (value == kInteger) {
      value = ReadValue();
      if (value == kInteger) value = ReadValue() == kReference ? kReference : kNothing;
      if (value == kName || value == kDictEnd) {  // the next key, or the end
        path_.pop_back();
        continue;
      }
    }
    path_.pop_back();
    if (value == kNothing) return kNothing;
    if (value != kDictEnd) value = ReadValue();
  }
  if (count > 4095) Record(kDictTooLong);
  return kDict;
}
