/*
 * Turns values into PDF syntax in a fixed buffer, which goes to the output stream when room runs
 * out. BeginObject sets the reference under which WriteString encrypts and EndObject clears it, so
 * an object's strings belong between the two. References are renumbered by GetWrittenRef, unless a
 * gap list is set and they are merely noted. Positions are spilled_ plus used_, so whatever moves
 * bytes has to keep both right. Flush comes last, because destroying the writer drops what is
 * still buffered.
 */
#include "pdf-core/native/GANativeWriter.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "pdf-core/native/GAObjectNativeImp.h"
#include "pdf-core/native/GASaveInfo.h"
#include "pdf-core/security/GAStandardSecurity.h"

namespace {

constexpr char kHexDigits[] = "0123456789abcdef";

// How each byte of a name is written: 0 as itself, 1 with capital hexadecimal digits, 2 with small ones.
constexpr auto kNameEscapes = [] {
  struct {
    std::uint8_t kind[256] = {};
  } table;
  for (int byte = 0; byte < 256; ++byte) {
    // This covers control bytes, space, delete and everything above ASCII; the loop below then
    // overrides some of them, so the order matters. A slash becomes #2F, while the two bytes c3 a9
    // become #c3#a9.
    if (byte < 33 || byte > 126) table.kind[byte] = 2;
  }
  for (const char byte : {'\t', '\n', '\f', '\r', ' ', '#', '%', '(', ')', '/', '<', '>', '[', ']', '{', '}'}) {
    table.kind[static_cast<std::uint8_t>(byte)] = 1;
  }
  return table;
}();

}  // namespace

GANativeWriter::GANativeWriter(GOutStream& out, const GASaveInfo* plan)
    : out_(out), plan_(plan), buffer_(new char[kSize]) {}

void GANativeWriter::Spill() {
  if (used_ > 0) {
    const std::int32_t count = used_;
    // The buffer counts as empty before the stream is called, so bytes are not offered twice if
    // WriteBytes throws. They enter spilled_ only once it has returned.
    used_ = 0;
    out_.WriteBytes(buffer_.get(), count);
    spilled_ += count;
  }
}

void GANativeWriter::Flush() {
  Spill();
  out_.Flush();
}

void GANativeWriter::PutInParts(std::string_view bytes) {
  while (!bytes.empty()) {
    // Fills the buffer to the brim before spilling: with 10 bytes free, a text of 25 puts in 10,
    // spills, then puts in 15. A buffer that ends exactly full is left for the next call to spill.
    if (used_ == kSize) Spill();
    const std::size_t part = std::min(bytes.size(), static_cast<std::size_t>(kSize - used_));
    std::memcpy(buffer_.get() + used_, bytes.data(), part);
    used_ += static_cast<std::int32_t>(part);
    bytes.remove_prefix(part);
  }
}

void GANativeWriter::PutInteger(std::int64_t value) {
  // The longest value, -9223372036854775808, has 20 characters. With that much room ensured,
  // to_chars cannot run out of space.
  constexpr std::int32_t kWidest = 20;
  if (kSize - used_ < kWidest) Spill();
  char* at = buffer_.get() + used_;
  used_ += static_cast<std::int32_t>(std::to_chars(at, at + kWidest, value).ptr - at);
}

void GANativeWriter::WriteNumber(double value, bool round) {
  const double whole = std::trunc(value);
  // The limit keeps the cast within 64 bits. Fractions up to 1e-10 are dropped, so 5.00000000001
  // is written as 5, and zero never reaches the logarithm below.
  if (std::fabs(whole) < 9e18 && std::fabs(value - whole) <= 1e-10) {
    PutInteger(static_cast<std::int64_t>(whole));
    return;
  }
  if (std::isnan(value)) {  // PDF has no form for it
    Put('0');
    return;
  }
  // Fifteen digits give back every number that a file held; an exponent has no form in PDF.
  value = std::clamp(value, std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max());
  char digits[400];
  char* end = std::to_chars(digits, digits + sizeof(digits), value, std::chars_format::fixed).ptr;
  if (std::fabs(value) >= 9e18) {  // as an integer it would cost some readers the whole object
    Put(std::string_view(digits, end));
    return Put(".0");
  }
  // The length counts sign, point and leading zeros too. 1/2048 gives 0.00048828125, 13
  // characters, and is written whole even with round.
  if (end - digits <= 15) return Put(std::string_view(digits, end));
  constexpr double kSmall = 0.01;  // six decimals say too little of less: matrices may hold that
  if (round && std::fabs(value) >= kSmall) return Put(GBuffer::FromDouble(value).View());
  const int wanted = round ? 7 : 15;  // digits; what comes from single precision has no more
  // Counts decimals from the first significant digit. For 1/3000 with round the logarithm's floor
  // is -4, so 7 - 1 + 4 = 10 decimals give 0.0003333333. At least one decimal is kept so that
  // there is a point, and the trimming of zeros below cannot reach into the whole part.
  const int decimals = std::max(wanted - 1 - static_cast<int>(std::floor(std::log10(std::fabs(value)))), 1);
  std::string_view text(digits,
                        std::to_chars(digits, digits + sizeof(digits), value, std::chars_format::fixed, decimals).ptr);
  text = text.substr(0, text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.remove_suffix(1);
  Put(text == "-0" || text.empty() ? "0" : text);
}

void GANativeWriter::WriteName(const GInternedName& name) {
  Put('/');
  for (const std::uint8_t byte : name.GetText()) {
    const std::uint8_t kind = kNameEscapes.kind[byte];
    if (kind == 0) {
      Put(static_cast<char>(byte));
      continue;
    }
    const char* digits = kind == 1 ? "0123456789ABCDEF" : kHexDigits;
    Put('#');
    Put(digits[byte >> 4]);
    Put(digits[byte & 15]);
  }
}

void GANativeWriter::WriteString(const GBuffer& plain, bool hex) {
  GBuffer encrypted;
  const GBuffer* bytes = &plain;
  // Encryption works on a copy, so the object's own bytes stay plain. Outside any object, where
  // the number is 0, strings are written unencrypted.
  if (security_ && current_.GetNumber() != 0) {
    encrypted.AssignData(plain.GetData(), static_cast<std::size_t>(plain.GetLength()));
    security_->EncryptString(encrypted, current_.GetNumber(), current_.generation);
    bytes = &encrypted;
  }
  if (hex) {
    Put('<');
    for (const std::uint8_t byte : *bytes) {
      Put(kHexDigits[byte >> 4]);
      Put(kHexDigits[byte & 15]);
    }
    Put('>');
    return;
  }
  Put('(');
  for (const std::uint8_t byte : *bytes) {
    // A raw carriage return in a literal string is read back as a line feed, which would also
    // spoil encrypted bytes; the escape keeps it.
    if (byte == '\r' || byte == '\n') {  // Ghostscript 10 takes two line feeds for one
      Put(byte == '\r' ? "\\r" : "\\n");
      continue;
    }
    if (byte == '(' || byte == ')' || byte == '\\') Put('\\');
    Put(static_cast<char>(byte));
  }
  Put(')');
}

GAObjRef GANativeWriter::GetWrittenRef(const GAObjRef& ref) const {
  // A record in the plan wins. Failing that, number 0 and numbers above lastKeptNumber lead to
  // missingNumber, and the rest keep their own. Without a plan every reference stays as it is.
  if (plan_) {
    if (const GASaveRecord* record = plan_->Find(ref)) return record->GetRef();
    if (ref.GetNumber() == 0 || ref.GetNumber() > plan_->lastKeptNumber) return {plan_->missingNumber, 0};
  }
  return {ref.GetNumber(), ref.generation};
}

void GANativeWriter::BeginObject(const GAObjRef& written) {
  // The object's number starts one byte after the count at the call, which matters to whoever
  // records offsets.
  Put('\r');
  PutInteger(written.GetNumber());
  Put(' ');
  PutInteger(written.generation);
  Put(" obj");
  // Holds the reference of the written file, not of the loaded document, because readers derive
  // the string's key from the former.
  current_ = written;
}

void GANativeWriter::EndObject() {
  current_ = {0, 0};
  Put("\rendobj");
}

void GANativeWriter::WriteReference(const GAObjRef& ref) {
  // Notes the reference as the document has it, before any renumbering, and writes not even a
  // separator.
  if (gaps_) return gaps_->push_back({static_cast<std::uint32_t>(GetCount()), ref});
  const GAObjRef written = GetWrittenRef(ref);
  if (written.GetNumber() == 0) {  // leads to nothing
    Put(" null");
    return;
  }
  Put(' ');
  PutInteger(written.GetNumber());
  Put(' ');
  PutInteger(written.generation);
  Put(" R");
}

void GANativeWriter::WriteValue(const GANativeValue& value) {
  // The cases follow the order of alternatives in GANativeValue; reordering that variant means
  // changing them too. Names and numbers need a separator from here, as WriteName and WriteNumber
  // write none.
  switch (value.index()) {
    case 0:
      Put(" null");
      break;
    case 1:
      Put(*std::get_if<bool>(&value) ? " true" : " false");
      break;
    case 2:
      Put(' ');
      WriteNumber(*std::get_if<double>(&value));
      break;
    case 3:
      Put(' ');
      WriteName(*std::get_if<GInternedName>(&value));
      break;
    case 4:
      WriteReference(*std::get_if<GAObjRef>(&value));
      break;
    default:
      (*std::get_if<GSharedObject<GAObjectNativeImp>>(&value))->Write(*this);
  }
}

void GANativeWriter::CopyFrom(GInStream& data) {
  for (;;) {
    std::int32_t have = 0;
    if (const std::uint8_t* bytes = data.Peek(have); bytes && have > 0) {
      if (have >= kSize) {  // large blocks go past the buffer
        // What is buffered has to go out first, or the block would overtake it.
        Spill();
        out_.WriteBytes(bytes, have);
        spilled_ += have;
      } else {
        Put(std::string_view(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(have)));
      }
      data.Consume(have);
      continue;
    }
    // Leaves at least half the buffer free, so that a stream without a block to peek at is not
    // read in tiny pieces. The bytes land directly in the buffer, and a count below 1 ends the
    // copy.
    if (used_ > kSize / 2) Spill();
    const std::int32_t count = data.ReadInto(reinterpret_cast<std::uint8_t*>(buffer_.get()) + used_, kSize - used_);
    if (count < 1) return;
    used_ += count;
  }
}
