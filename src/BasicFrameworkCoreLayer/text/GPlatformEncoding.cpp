#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"

#include <algorithm>
#include <bit>
#include <cerrno>

#include <iconv.h>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// The names end in the numbers that stored texts know these encodings by.
class SystemEncoding final : public GPlatformEncoding {
 public:
  SystemEncoding() : GPlatformEncoding("MacPlatformEncoding_TextEncoding134217984") {}

  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override {
    return GUTF8Encoding::GetInstance()->ToUnicode(source, out);
  }
  std::int32_t FromUnicode(const GBuffer& units, GBuffer& out) const override {
    return GUTF8Encoding::GetInstance()->ConvertFrom(units, *GUnicodeEncoding::GetInstance(), out);
  }
};

constexpr const char* kUnitEncoding = std::endian::native == std::endian::little ? "UTF-16LE" : "UTF-16BE";
constexpr const char* kJapanese = "CP932";

class Converter {
 public:
  Converter(const char* to, const char* from) : handle_(iconv_open(to, from)) {}
  Converter(const Converter&) = delete;
  Converter& operator=(const Converter&) = delete;
  ~Converter() {
    if (IsOpen()) iconv_close(handle_);
  }
  bool IsOpen() const { return handle_ != reinterpret_cast<iconv_t>(-1); }
  // Converts up to the first character that does not; false when there is one.
  bool Run(const char*& in, std::size_t& left, char*& out, std::size_t& room) {
    char* at = const_cast<char*>(in);
    const bool all = iconv(handle_, &at, &left, &out, &room) != static_cast<std::size_t>(-1);
    in = at;
    return all;
  }

 private:
  iconv_t handle_;
};

class MacJapaneseEncoding final : public GPlatformEncoding {
 public:
  MacJapaneseEncoding() : GPlatformEncoding("MacPlatformEncoding_TextEncoding1") {}

  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override {
    char* const begin = reinterpret_cast<char*>(out.SetUnitCount(source.GetLength()));
    char* at = begin;
    const char* in = source.View().data();
    std::size_t left = source.View().size(), room = 2 * left;
    Converter converter(kUnitEncoding, kJapanese);
    const bool all = left == 0 || (converter.IsOpen() && converter.Run(in, left, at, room));
    out.SetLength(all ? at - begin : 0);
    return all ? kComplete : kInvalid;
  }

  std::int32_t FromUnicode(const GBuffer& units, GBuffer& out) const override {
    const std::int32_t count = units.GetUnitCount();
    char* const begin = reinterpret_cast<char*>(out.SetUnitCount(count));  // two bytes at most for a unit
    char* at = begin;
    const char* in = units.View().data();
    std::size_t left = 2 * static_cast<std::size_t>(count), room = left;
    Converter converter(kJapanese, kUnitEncoding);
    std::int32_t result = kComplete;
    while (left > 0 && !(converter.IsOpen() && converter.Run(in, left, at, room))) {
      const std::uint16_t unit = units.GetUnit(count - static_cast<std::int32_t>(left / 2));
      const std::size_t skipped = std::min<std::size_t>((unit & 0xFC00) == 0xD800 ? 4 : 2, left);
      in += skipped, left -= skipped;
      *at++ = static_cast<char>(GetReplacementByte()), --room;
      result = kReplaced;
    }
    out.SetLength(at - begin);
    return result;
  }
};

}  // namespace

const GPlatformEncoding* GPlatformEncoding::GetSystemEncoding() { return GGetPermanent<SystemEncoding>(); }
const GPlatformEncoding* GPlatformEncoding::GetMacJapaneseEncoding() { return GGetPermanent<MacJapaneseEncoding>(); }

void GPlatformEncoding::Normalize(GBuffer& units) const { GUnicodeEncoding::GetInstance()->Normalize(units); }

bool GPlatformEncoding::GetGlyphName(const GCharCode& code, GBuffer& name) const {
  name = GBuffer();
  if (code.IsEmpty()) return false;
  const std::uint32_t value = code.ToNumber();
  const int shortest = value > 0xFFFFFF ? 4 : value > 0xFFFF ? 3 : value > 0xFF ? 2 : 1;
  GBuffer bytes, units;
  for (int length = 4; length >= shortest; --length) {
    GCharCode(value, length).ToBuffer(bytes);
    if (ToUnicode(bytes, units) == kComplete && units.GetUnitCount() == 1) {
      return GUnicodeEncoding::GetInstance()->GetGlyphName(GCharCode(units.GetUnit(0)), name);
    }
  }
  return false;
}

void GPlatformEncoding::GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const {
  GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, code);
  GBuffer units, bytes;
  code.ToUTF16Buffer(units);
  if (FromUnicode(units, bytes) != kComplete) bytes.SetLength(0);
  code.AssignBuffer(bytes);
}
