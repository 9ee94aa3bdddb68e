#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GADict;
class GADoc;
enum class GrGroupKind : std::int32_t;

// The message of a kind of finding: a number, or texts by language, inside the frames ("PDF/X-1a : %Context%") that
// were open when it was made. The placeholders of its English text say which values a finding has.
class GrRecordContext {
 public:
  static constexpr std::int32_t kNoMessage = -1;
  struct Parameter {
    GInternedName key;
    GrGroupKind kind;
  };

  GrRecordContext() = default;
  // Throws 1000000 when it has no message number.
  explicit GrRecordContext(const GADict& stored);
  GADict WriteTo(const GADoc& doc) const;

  std::int32_t GetMessageNumber() const { return number_; }
  void SetMessageNumber(std::int32_t number);
  // For messages that the user wrote; the language is a code such as "enUS".
  void SetText(const GBuffer& language, const GString& text);
  GString GetStoredText(const GBuffer& language) const;
  // Notes how the numbered message reads now, for readers who won't have this language or this number.
  void RememberTexts();
  // Message numbers, the outermost first.
  const GTable<std::int32_t>& GetReportContexts() const { return frames_; }
  void SetReportContexts(const GTable<std::int32_t>& frames);

  // With its frames and placeholders: in English, or in the current language where there is a text.
  GString GetMessageText(bool english) const;

  // The placeholders of the English text, each once, and "Instances".
  const std::vector<Parameter>& GetParameters() const;
  GTable<GInternedName> GetParameterKeys() const;
  bool HasParameter(const GInternedName& key) const;

  // The wording of a numbered message does not count: it is the same message in every language.
  static bool Equals(const GrRecordContext& a, const GrRecordContext& b);

 private:
  struct Text {
    GBuffer language;
    GString text;
  };
  bool IsNumbered() const { return number_ >= 1; }
  const Text* FindText(const GBuffer& language) const;
  GString GetOwnText(const GBuffer& language) const;
  GString ApplyFrames(const GString& text, bool english) const;

  std::int32_t number_ = kNoMessage;
  GTable<std::int32_t> frames_;
  std::vector<Text> texts_;
  mutable std::vector<Parameter> parameters_;  // empty until somebody asks
};
