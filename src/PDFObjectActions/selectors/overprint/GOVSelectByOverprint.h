#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements whose fill and stroke overprint, or knock out. Only what is painted is judged, and all of that must
// be as wanted; images and shadings count as fills.
class GOVSelectByOverprint final : public GOVClass<GOVSelectByOverprint, GOVDefaultSelect> {
 public:
  enum Wanted : std::int32_t { kOff = 0, kOn = 1, kNotJudged = 999 };

  explicit GOVSelectByOverprint(Wanted fill = kOn, Wanted stroke = kOn);
  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  bool SelectElement(GOElement& element) override { return Judge(element, kGOVFill); }
  bool SelectBeginForm(GOForm&) override { return false; }
  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;

 private:
  static constexpr std::int32_t kFillState = 1, kFillCheck = 2, kStrokeState = 4, kStrokeCheck = 8;

  void Fields(GOVFields& f) override;
  bool Has(std::int32_t bit) const { return (bits_ & bit) != 0; }
  bool Judge(const GOElement& element, GOVSide painted) const;

  std::int32_t bits_;
};
