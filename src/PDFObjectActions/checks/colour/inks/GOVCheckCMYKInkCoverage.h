#pragma once

#include "PDFObjectActions/selectors/colour/inks/GOVSelectCMYKInkCoverage.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"

// Reports objects by the total ink of their own colours, whatever lies under or over them.
class GOVCheckCMYKInkCoverage final
    : public GOVClass<GOVCheckCMYKInkCoverage, GOVForwardToSelector<GOVSelectCMYKInkCoverage>> {
 public:
  using Selector = GOVSelectCMYKInkCoverage;

  // The reference is in per cent, the side of the window for images in points.
  explicit GOVCheckCMYKInkCoverage(std::int32_t reference = 300, Selector::Operator op = Selector::kGreater,
                                   bool selectWholeImage = false, double windowSide = 0);

  GString GetDescription() const override;
  void CheckPath(GOPath&) override { Finding(); }
  void CheckText(GOText&) override { Finding(); }
  void CheckImageInterface(GOImageInterface& image) override;

 private:
  std::int32_t VariantID() const override;
  std::int32_t WriteVersion(std::int32_t needed) const override { return GetOwnSelector().WriteVersion(needed); }
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
};
