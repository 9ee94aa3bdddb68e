#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the elements that lie wholly outside a page box or a rectangle, but for those of annotations.
class GOVCheckObjectOutsideBox final : public GOVClass<GOVCheckObjectOutsideBox, GOVDefaultCheck> {
 public:
  explicit GOVCheckObjectOutsideBox(GOPage::PageBoxType box = GOPage::kMediaBox);

  void ExpandInto(GOVisitorList& list) const override;
  void CheckElement(GOElement& element) override;

 private:
  static constexpr std::int32_t kCustomBox = -1, kOldBoxTag = 16;

  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{405060, "Check if object is completely outside page box"};
  static inline const GText kFinding{4309406, "Graphic element lies completely outside %BoxType%"};
  static inline const GText kCustomWord{4309407, "custom box"};
  static inline const GText kReadout{405063, "Object completely outside %1"};
  static inline const GText kCustomLabel{405064, "custom box"};

  std::int32_t box_;
  GRect custom_;
  bool selectObjects_ = false;  // they stay selected for the visitors behind it
};
