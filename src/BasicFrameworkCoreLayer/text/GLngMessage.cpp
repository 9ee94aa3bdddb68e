#include "BasicFrameworkCoreLayer/text/GLngMessage.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"

GLngMessage& GLngMessage::AddArgMessageNumber(std::int32_t number) {
  arguments_.push_back({kMessageNumber, number});
  return *this;
}

GLngMessage& GLngMessage::AddArgInteger(std::int32_t value) {
  arguments_.push_back({kInteger, value});
  return *this;
}

GLngMessage& GLngMessage::AddArgString(const GString& text) {
  arguments_.push_back({kString, text});
  return *this;
}

GLngMessage& GLngMessage::AddArgPath(const GPathName& path) {
  arguments_.push_back({kPath, path.GetText()});
  return *this;
}

GLngMessage& GLngMessage::AddArgMessage(const GLngMessage& message) {
  arguments_.push_back({kMessage, std::make_shared<const GLngMessage>(message)});
  return *this;
}

GLngMessage& GLngMessage::AddArgDouble(double lengthInPoints) {
  arguments_.push_back({kLength, lengthInPoints});
  return *this;
}

void GLngMessage::Append(const GLngMessage& other) {
  if (IsEmpty()) {
    *this = GLngMessage(other);
  } else if (!other.IsEmpty()) {
    GLngMessage joined(GString("%1%2"));
    joined.AddArgMessage(*this).AddArgMessage(other);
    *this = std::move(joined);
  }
}

bool GLngMessage::FormatArgument(const Argument& argument, const GString& language, GString& out) {
  switch (argument.tag) {
    case kMessageNumber:
      LookupMessageForLanguageInto(language, static_cast<std::uint32_t>(std::get<std::int32_t>(argument.value)), out);
      return true;
    case kInteger:
      out = GString::GStringFromLong(std::get<std::int32_t>(argument.value));
      return true;
    case kString:
    case kPath:
      out = std::get<GString>(argument.value);
      return true;
    case kMessage:
      return std::get<std::shared_ptr<const GLngMessage>>(argument.value)->FormatForLanguage(language, out);
    case kLength:
      GUnits::FormatLength(out, std::get<double>(argument.value), 4);
      return true;
  }
  return false;
}

bool GLngMessage::FormatForLanguage(const GString& language, GString& out) const {
  if (number_ == 0) {
    out = text_;
  } else if (!LookupMessageForLanguageInto(language, static_cast<std::uint32_t>(number_), out)) {
    return false;
  }
  if (arguments_.empty()) return true;
  std::vector<GString> texts(arguments_.size());
  GTable<const GString*> pointers;
  for (std::size_t i = 0; i < texts.size(); ++i) {
    if (!FormatArgument(arguments_[i], language, texts[i])) {
      out.Clear();
      return false;
    }
    pointers.Append(&texts[i]);
  }
  out.FormatArgs(pointers);
  return true;
}

void GLngMessage::Format(GString& out) const {
  GString language;
  GetCurrentLanguage(language);
  if (!FormatForLanguage(language, out)) FormatForLanguage(GString("enUS"), out);
}

GString GLngMessage::ToString() const {
  GString text;
  Format(text);
  return text;
}
