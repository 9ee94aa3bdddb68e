#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the pages that are not portrait, or not landscape; or a document that has both.
class GOVCheckPageOrientation final : public GOVClass<GOVCheckPageOrientation, GOVDefaultCheck> {
 public:
  enum CheckAction : std::int32_t { kAllPortrait = 969, kAllLandscape, kAllSame };

  explicit GOVCheckPageOrientation(CheckAction purpose = kAllSame, GOPage::PageBoxType box = GOPage::kTrimBox);

  void CheckBeginPage(GOPage& page) override;
  // Whether the document is selected or not.
  void EndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  CheckAction purpose_;
  GOPage::PageBoxType box_;
};

template <>
struct GValueType<GOVCheckPageOrientation::CheckAction> : GValueTypeCode<0xC8F4514E> {};
