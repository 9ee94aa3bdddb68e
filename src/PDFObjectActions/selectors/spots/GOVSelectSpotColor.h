#pragma once

#include "PDFObjectToolsLayer/content/GOTextMatch.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what is painted in a spot colour: any, or one whose colorant has this name or matches this pattern.
class GOVSelectSpotColor final : public GOVClass<GOVSelectSpotColor, GOVDefaultSelect> {
 public:
  GOVSelectSpotColor() : GOVSelectSpotColor(GString(), false, true) {}
  GOVSelectSpotColor(const GString& name, bool isPattern) : GOVSelectSpotColor(name, isPattern, false) {}
  GString GetDescription() const override;
  bool SelectElement(GOElement& element) override;

 private:
  GOVSelectSpotColor(const GString& name, bool isPattern, bool all);
  void Fields(GOVFields& f) override;
  void FieldsChanged() override { matcher_ = GOTextMatch::NameMatcher(name_, isPattern_); }
  GString GetNameText() const;

  static inline const GText kName{410140, "Select spot color"};
  static inline const GText kAllSpots{410141, "Select all spot colors"};
  static inline const GText kOneSpot{410142, "Select spot color %1"};

  GBuffer name_;
  bool all_, isPattern_;
  GOTextMatch::NameMatcher matcher_;
};
