#pragma once

#include <cstdint>
#include <memory>
#include <variant>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GPathName;

// Localised message: a message number, or a literal text when the number is 0, with typed arguments. It becomes text
// only when it is shown, in the language of that moment.
class GLngMessage {
 public:
  GLngMessage() = default;
  explicit GLngMessage(std::int32_t number) : number_(number) {}
  explicit GLngMessage(const GString& text) : text_(text) {}
  static GLngMessage FromNumber(std::int32_t number) { return GLngMessage(number); }
  static GLngMessage FromString(const GString& text) { return GLngMessage(text); }

  std::int32_t GetNumber() const { return number_; }
  const GString& GetLiteralText() const { return text_; }
  bool IsEmpty() const { return number_ == 0 && text_.IsEmpty(); }
  std::int32_t GetArgumentCount() const { return static_cast<std::int32_t>(arguments_.size()); }

  GLngMessage& AddArgMessageNumber(std::int32_t number);
  GLngMessage& AddArgInteger(std::int32_t value);
  GLngMessage& AddArgString(const GString& text);
  GLngMessage& AddArgPath(const GPathName& path);
  GLngMessage& AddArgMessage(const GLngMessage& message);
  GLngMessage& AddArgDouble(double lengthInPoints);
  // Keeps number and text.
  void ClearArguments() { arguments_.clear(); }

  // Joins the two texts without a separator.
  void Append(const GLngMessage& other);
  // False when that language's table lacks the number.
  bool FormatForLanguage(const GString& language, GString& out) const;
  // In the current language, else in English.
  void Format(GString& out) const;
  GString ToString() const;

  // One-line text form, for settings, scripts and reports. False, and an empty message, for a text that begins like
  // none.
  void Serialize(GString& out) const;
  static bool Deserialize(const GString& text, GLngMessage& out);

 private:
  enum Tag : std::int32_t { kMessageNumber = 1, kInteger, kString, kPath, kMessage, kLength };
  struct Argument {
    Tag tag;
    std::variant<std::int32_t, double, GString, std::shared_ptr<const GLngMessage>> value;
  };
  static bool FormatArgument(const Argument& argument, const GString& language, GString& out);

  std::int32_t number_ = 0;
  GString text_;
  std::vector<Argument> arguments_;
};
