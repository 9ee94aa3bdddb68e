#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetRemapRules.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"
#include "PDFObjectActions/support/lists/GOVCMMLevel.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

// Reports greys that are mixed from several inks or from RGB, and can make them plain grey.
class GpetColorImpureGray final : public GpetItem<51> {
 public:
  GpetColorImpureGray()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1008,
                  .oldItem = 11010}) {}

 private:
  GpetBool fix_{this, 11007, "Fix", false, 11204};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckColorType>(GOVSelectColorType::kAnyObject, GOVSelectColorType::kImpureGray)
        .SetSpecialColorRangeIncludesICC(true);
  }

  // A spot colour that is black, through which a mix of inks becomes a tint of black alone.
  static GOColor GetBlackSpotColor() {
    struct Space {
      GOColorSpaceRef ref;
    };
    GOColorSpaceRef& space = GOKeptUntilStop<Space>().ref;
    const GADoc doc = GAGetDefaultDoc();
    if (!space || space->GetObject().GetDoc() != doc) {
      space = GOObjectFactory::GetInstance()->CreateSeparationSpace(doc, GBuffer("Temp Space"), 0, 0, 0, 1);
    }
    return GOColor(space);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using Rule = GOVColorRemapData;
    if (!fix_) return;
    list.Add<GOVPushCMMLevel>();
    auto& management = list.Add<GOVChangeColorManagement>();
    management.SetCMMMode(GOVChangeColorManagement::kUnmanaged, GOVChangeColorManagement::kMain);
    management.SetCMMMode(GOVChangeColorManagement::kUnmanaged, GOVChangeColorManagement::kImages);
    list.InContext(kFixed, [&] {
      GpetRemapRules inks;
      inks.Keep(Rule::kDeviceRGB);
      inks.Keep(Rule::kDeviceGray);
      inks.Keep(Rule::kSpot);
      inks.ConvertIf(Rule::kGrayRange, Rule::kSpot).SetTargetColor(GetBlackSpotColor());
      inks.Convert(Rule::kSpot, Rule::kDeviceCMYK);
      GpetAppendColorRemapFix(inks.table, list);

      GpetRemapRules light;
      light.Keep(Rule::kDeviceCMYK);
      light.Keep(Rule::kDeviceGray);
      light.ConvertIf(Rule::kGrayRange, Rule::kDeviceGray);
      GpetAppendColorRemapFix(light.table, list);
    });
    list.Add<GOVPopCMMLevel>();
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    lines.FixIf(fix_, kPurify);
  }

  static inline const GText kName{204651, "Impure gray"};
  static inline const GText kDescription{203577, "Gray of several inks gets a tinge when the press is not in balance."};
  static inline const GText kIsUsed{201460, "Gray is mixed from several inks or from RGB"};
  static inline const GText kPurify{201446, "Replace it by plain gray"};
  static inline const GText kFixed{4311030, "Fixed impure gray: %Context%"};
};

const GpetRegistration<GpetColorImpureGray> kRegisterColorImpureGray;

}  // namespace
