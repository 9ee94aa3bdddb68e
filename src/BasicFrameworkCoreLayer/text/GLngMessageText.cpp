// The text form of messages: fields parted by single blanks, each a marker letter and its value. Texts carry their
// length in 16-bit units in front, so they need no quoting: "s 2450 1 S 3 a b" is message 2450 with the argument "a b".

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr char kMarkers[] = {0, 's', 'i', 'S', 'p', 'l', 'm'};  // by tag
constexpr std::int32_t kMaxNesting = 100;

GString Blank() { return GString(" "); }

GString WithLength(const GString& text) { return GString::GStringFromLong(text.GetCharCount()) + Blank() + text; }

GString Marker(std::int32_t tag) {
  const char text[] = {kMarkers[tag], ' ', 0};
  return GString(text);
}

// Takes fields off the front. A text that ends early gives zeros and empty texts.
class Reader {
 public:
  explicit Reader(std::u16string_view text) : rest_(text) {}

  bool IsAtEnd() const { return rest_.empty(); }
  std::int32_t ReadTag() {
    const char16_t marker = rest_.empty() ? 0 : rest_[0];
    Drop(2);
    for (std::int32_t tag = 1; tag < static_cast<std::int32_t>(std::size(kMarkers)); ++tag) {
      if (marker == static_cast<char16_t>(kMarkers[tag])) return tag;
    }
    return 0;
  }
  std::int32_t ReadNumber() { return ReadWord().ToLong(); }
  double ReadDouble() { return ReadWord().ToDouble(); }
  std::u16string_view ReadText() {
    const std::size_t length = static_cast<std::size_t>(std::max(ReadNumber(), 0));
    const std::u16string_view text = rest_.substr(0, length);
    Drop(length + 1);
    return text;
  }

 private:
  GBuffer ReadWord() {
    const std::u16string_view word = rest_.substr(0, rest_.find(u' '));
    Drop(word.size() + 1);
    return GBuffer(std::string(word.begin(), word.end()));
  }
  void Drop(std::size_t count) { rest_.remove_prefix(std::min(count, rest_.size())); }

  std::u16string_view rest_;
};

GString ToString(std::u16string_view units) {
  return GString(GBuffer::FromData(units.data(), static_cast<std::int32_t>(2 * units.size())),
                 GUnicodeEncoding::GetInstance());
}

bool ReadMessage(std::u16string_view text, std::int32_t nesting, GLngMessage& out) {
  out = GLngMessage();
  Reader reader(text);
  switch (reader.ReadTag()) {
    case 1:
      out = GLngMessage(reader.ReadNumber());
      break;
    case 3:
      out = GLngMessage(ToString(reader.ReadText()));
      break;
    default:
      return false;
  }
  for (std::int32_t count = reader.ReadNumber(); count > 0 && !reader.IsAtEnd(); --count) {
    switch (reader.ReadTag()) {
      case 1:
        out.AddArgMessageNumber(reader.ReadNumber());
        break;
      case 2:
        out.AddArgInteger(reader.ReadNumber());
        break;
      case 3:
        out.AddArgString(ToString(reader.ReadText()));
        break;
      case 4:
        out.AddArgPath(GPathName(ToString(reader.ReadText())));
        break;
      case 5: {
        const std::u16string_view nested = reader.ReadText();
        GLngMessage message;
        if (nesting < kMaxNesting) ReadMessage(nested, nesting + 1, message);
        out.AddArgMessage(message);
        break;
      }
      case 6:
        out.AddArgDouble(reader.ReadDouble());
        break;
    }
  }
  return true;
}

}  // namespace

void GLngMessage::Serialize(GString& out) const {
  out = number_ != 0 ? Marker(kMessageNumber) + GString::GStringFromLong(number_) : Marker(kString) + WithLength(text_);
  out += Blank() + GString::GStringFromLong(GetArgumentCount());
  for (const Argument& argument : arguments_) {
    out += Blank() + Marker(argument.tag);
    if (const std::int32_t* number = std::get_if<std::int32_t>(&argument.value)) {
      out += GString::GStringFromLong(*number);
    } else if (const double* length = std::get_if<double>(&argument.value)) {
      out += GString::GStringFromDouble(*length, 9);
    } else if (const GString* text = std::get_if<GString>(&argument.value)) {
      out += WithLength(*text);
    } else {
      GString nested;
      std::get<std::shared_ptr<const GLngMessage>>(argument.value)->Serialize(nested);
      out += WithLength(nested);
    }
  }
}

bool GLngMessage::Deserialize(const GString& text, GLngMessage& out) {
  const GBuffer bytes = text.ToUnicodeBuffer();
  std::u16string units(static_cast<std::size_t>(bytes.GetLength() / 2), 0);
  if (!units.empty()) std::memcpy(units.data(), bytes.GetData(), 2 * units.size());
  return ReadMessage(units, 0, out);
}
