#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports paths, texts, image XObjects and shadings that overprint where they must knock out, or the other way round.
class GOVCheckOverprint final : public GOVClass<GOVCheckOverprint, GOVDefaultCheck> {
 public:
  // Their numbers are the IDs.
  enum Mode : std::int32_t { kMustOverprint = 3135, kMustKnockOut = 3136 };
  static constexpr std::int32_t kAllObjects =
      GOVElementBits::kPaths | GOVElementBits::kTexts | GOVElementBits::kImages | GOVElementBits::kShadings;

  // `objects`: GOVElementBits.
  explicit GOVCheckOverprint(Mode mode, GOVSide sides = kGOVBothSides, std::int32_t objects = kAllObjects);
  bool CheckSettings(GString& message) const override;
  void CheckElement(GOElement& element) override;
  void CheckInlineImage(GOInlineImage&) override {}

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  bool fillCheck_, strokeCheck_;
  bool fillState_, strokeState_;  // the overprint that is reported
  std::int32_t objects_;
};
