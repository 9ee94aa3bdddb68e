#pragma once

#include <map>
#include <optional>
#include <tuple>
#include <vector>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVRequiredColors.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives what is painted with other inks than those of a set the nearest tint of one of them. Images and gradients are
// converted as a whole, into the space that the set has for them.
class GOVChangeColorSet final : public GOVClass<GOVChangeColorSet, GOVDefaultChange> {
 public:
  explicit GOVChangeColorSet(const GOVRequiredColors& set = {});
  const GOVRequiredColors& GetSet() const { return set_; }

  bool InterpretRecord(GrReportDataV1& data) override;
  void EndRun() override { work_.Reset(); }
  Result ChangeElement(GOElement& element) override;

 private:
  // The number of the space, the side, the use, the components.
  using SnapKey = std::tuple<std::uint32_t, GOVSide, GOColorUse, std::vector<double>>;
  struct Work {
    GOColorSpaceRef lab;
    GOVImageMemo images;
    GOVGradientMemo gradients;
    std::map<SnapKey, GOColor> snapped;
    GOVShownBeneath beneath;
    GOVNewInks newInks;
  };

  void Fields(GOVFields& f) override { set_.Fields(f); }
  const GOColorSpaceRef& GetLabSpace();
  // Of the images and gradients that can't stay; null when the set has none.
  GOColorSpaceRef GetTarget() const;
  // Nothing where it is that of the target.
  std::optional<double> GetFullTintLightness() const;
  bool SnapColor(GOColor& color, GOVSide side, GOColorUse use);
  bool ConvertImage(GOImageInterface& image);
  GSharedObject<GOShadingResource> ConvertShading(const GOShadingResource& shading);

  static inline const GText kName{492800, "Snap color to color set"};
  static inline const GText kFinding{4308503, "Changed color to the nearest color in the required color set"};
  static inline const GText kReadout{308503, "Changed color to the nearest color in the required color set"};
  static constexpr std::size_t kMaxRemembered = 4096;

  GOVRequiredColors set_;
  GOVWork<Work> work_;
};
