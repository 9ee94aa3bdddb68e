#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Converts what is painted in spot colours into CMYK.
class GOVChangeSpotColor final : public GOVClass<GOVChangeSpotColor, GOVDefaultChange> {
 public:
  // Whether only spot colours with an alternate space of DeviceCMYK or DeviceGray are converted.
  explicit GOVChangeSpotColor(bool onlyCMYKOrGray = false);
  void EndRun() override { work_.Reset(); }
  Result ChangeElement(GOElement& element) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  struct Work {
    GOVImageMemo images;
    GOVGradientMemo gradients;
    GOVShownBeneath beneath;
  };

  void Fields(GOVFields& f) override { f("IfAlternateIsCMYKOrGray", 1, onlyCMYKOrGray_, 2, false); }
  bool IsConvertible(const GOColorSpaceRef& space, GTable<GBuffer>& spots, bool& keepsNumbers) const;
  bool ConvertSide(const GOVPaints& paints, GOVSide side);

  bool onlyCMYKOrGray_;
  GOVWork<Work> work_;
};
