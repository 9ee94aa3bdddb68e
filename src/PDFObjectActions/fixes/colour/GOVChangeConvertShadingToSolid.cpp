#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Paints what has a gradient as its colour in the colour at the start of that gradient, or where that is a mesh, in the
// colour in the middle of the object.
class GOVChangeConvertShadingToSolid final : public GOVClass<GOVChangeConvertShadingToSolid, GOVDefaultChange> {
 public:
  explicit GOVChangeConvertShadingToSolid(GOVSideMode mode = kGOVFillsAndStrokes)
      : GOVClass({.id = 4792,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kColor,
                  .kinds = (GOVKinds::kAllContents | GOVKinds::kColorSpaceResource) - GOVKinds::kSoftMaskContent}),
        mode_(mode) {
    Ready();
  }

  Result ChangeElement(GOElement& element) override {
    const auto makeSolid = [&element](GOColor& color, GOVSide) {
      const auto pattern = GOSpaceAs<GOShadingColorSpace>(color.GetColorSpace());
      if (!pattern) return false;
      const GRect box = element.GetBoundingBox(kGOContentSpace);
      color = GOSolidColorForShading(*pattern, {(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2});
      return true;
    };
    const GOVPaints paints(element);
    const GOVKeptOverprint overprint(paints);
    if (!GOVChangeOwnColors(element, makeSolid, GOVSidesOfMode(mode_))) return kUnchanged;
    overprint.Restore();
    return Changed();
  }

 private:
  void Fields(GOVFields& f) override { f.Choice("State", 1, mode_, kGOVFillsOnly, kGOVFillsAndStrokes); }

  static inline const GText kName{474010, "Convert shading color space to solid color"};
  static inline const GText kFinding{4311050, "Converted shading color space to solid color"};

  GOVSideMode mode_;
};

const GOVRegistration<GOVChangeConvertShadingToSolid> kRegisterChangeConvertShadingToSolid;
