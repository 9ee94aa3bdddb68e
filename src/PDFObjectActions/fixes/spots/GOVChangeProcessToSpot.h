#pragma once

#include <map>
#include <vector>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Turns CMYK and gray into DeviceN colours of the four process plates.
class GOVChangeProcessToSpot final : public GOVClass<GOVChangeProcessToSpot, GOVDefaultChange> {
 public:
  enum Option : std::int32_t {
    kFewestPlates,   // plates without ink are left out, and gray prints on "Black" alone
    kSameOverprint,  // they are left out only where they were transparent before
  };
  explicit GOVChangeProcessToSpot(Option option = kFewestPlates);
  void EndRun() override { work_.Reset(); }
  Result ChangeElement(GOElement& element) override;

 private:
  struct Work {
    GOColorSpaceRef black;
    std::map<std::vector<bool>, GOColorSpaceRef> process;  // by the plates that are left out
    GOVGradientMemo gradients;
    GOVImageMemo images;
  };

  void Fields(GOVFields& f) override { f.Choice("Option", 0, option_, kFewestPlates, kSameOverprint); }
  const GOColorSpaceRef& GetBlack();
  const GOColorSpaceRef& GetProcessSpace(const GOColor& cmyk, bool mayPaintNothing);
  bool ConvertColor(GOColor& color, const GOVPaints& paints, GOVSide side);
  GSharedObject<GOShadingResource> ConvertShading(const GOShadingResource& shading);

  static inline const GText kName{410688, "Convert process to DeviceN"};
  static inline const GText kFinding{4310730, "Converted process colors to DeviceN"};

  Option option_;
  GOVWork<Work> work_;
};
