#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives elements a rendering intent; made with an empty one, it takes theirs away.
class GOVChangeRenderingIntent final : public GOVClass<GOVChangeRenderingIntent, GOVDefaultChange> {
 public:
  explicit GOVChangeRenderingIntent(const GBuffer& intent);
  GString GetDescription() const override;
  Result ChangeElement(GOElement& element) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static constexpr std::int32_t kChangeID = 1018, kRemoveID = 3190;

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  bool Removes() const { return GetVisitorID() == kRemoveID; }

  GBuffer intent_;
};
