#pragma once

#include <vector>

#include "PDFObjectActions/support/state/GOColorSpaceFamilySet.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects pages and transparency groups by their blending colour space, each with what lies in it outside further
// groups, and elements by that of their luminosity mask.
class GOVSelectByBlendingColorSpace final : public GOVClass<GOVSelectByBlendingColorSpace, GOVDefaultSelect> {
 public:
  explicit GOVSelectByBlendingColorSpace(const GOColorSpaceFamilySet& groups = {},
                                         const GOColorSpaceFamilySet& masks = {});
  bool CheckSettings(GString& message) const override;
  bool SelectBeginPage(GOPage& page) override;
  bool SelectBeginForm(GOForm& form) override;
  bool SelectEndForm(GOForm& form) override;
  bool SelectBeginContent(GOContent& content) override;
  bool SelectEndContent(GOContent& content) override;
  bool SelectElement(GOElement& element) override { return GetAnswer() || HasWantedMask(element); }
  bool SelectObject(GOObject&) override { return GetAnswer(); }

 private:
  void Fields(GOVFields& f) override { GODeclareBlendingSets(f, groups_, masks_, {}); }
  bool GetAnswer() const { return !answers_->empty() && answers_->back(); }
  bool HasWantedMask(const GOElement& element) const;

  static inline const GText kName{473790, "Select by blending color space"};

  GOColorSpaceFamilySet groups_, masks_;
  GOVWork<std::vector<bool>> answers_;  // for the page, an appearance and each open form
};
