#pragma once

#include <cstdint>

#include "ReportDatabaseLayer/values/GrValue.h"

// A numbered text (give it a GText), shown in the reader's language. It carries its English wording and that of the
// language in which it was made, for readers who don't know the number.
class GrValueStringID final : public GrValueOf<GrValueStringID, GrValueType::kStringID> {
 public:
  GrValueStringID() = default;
  explicit GrValueStringID(std::int32_t number) { SetMessageNumber(number); }
  void SetMessageNumber(std::int32_t number);
  std::int32_t GetMessageNumber() const { return number_; }
  GString GetText() const;

  bool HasContentOf(const GrValueStringID& other) const { return number_ == other.number_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  std::uint32_t Hash() const override { return static_cast<std::uint32_t>(number_); }
  bool IsLess(const GrValue& other) const override;

 private:
  std::int32_t number_ = 0;
  GString englishText_;
  GBuffer language_;  // empty when there is no local text
  GString localText_;
};

// "enUS", "deDE"
GBuffer GrCurrentLanguageCode();
const GBuffer& GrEnglishLanguageCode();
// From the table of that language alone; false, and the text stays, when it lacks the number.
bool GrLookupMessage(const GBuffer& language, std::int32_t number, GString& text);
