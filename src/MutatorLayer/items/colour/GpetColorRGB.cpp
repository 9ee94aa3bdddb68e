/*
 * Checks for RGB in objects and in transparency groups, and on request queues the steps that turn
 * it into CMYK. One switch decides for both sides whether RGB with an ICC profile counts, so the
 * fix deals with the same kinds of RGB as the check. The steps of the fix depend on their order.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"

namespace {

// Reports RGB colours, those that are based on an ICC profile too when wanted, and can convert them to CMYK.
class GpetColorRGB final : public GpetItem<50> {
 public:
  GpetColorRGB()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1008,
                  .oldItem = 11000}) {}

 private:
  GpetBool editorFlag_{this, 11011, "EditorFlag1", true};  // kept for editors; nothing here acts on it
  GpetBool withICC_{this, 11015, "WithICCBased", false, 40103};
  GpetBool fix_{this, 11003, "Fix", false, 11200};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // A transparency group has a colour space of its own for blending, which may be RGB even if no
    // object in it is, so it takes a second check.
    for (const auto elements : {GOVSelectColorType::kAnyObject, GOVSelectColorType::kTransparencyGroups}) {
      list.Check<GOVCheckColorType>(elements, GOVSelectColorType::kRGB).SetSpecialColorRangeIncludesICC(withICC_);
    }
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    // This step looks for RGB, so it must come before the conversions that take the RGB away.
    GpetKeepLightBlends(list, GOVSelectColorType::kRGB, withICC_);
    GpetConvertToCMYK(list, {GOVColorRemapData::kDeviceRGB});
    if (withICC_) GpetConvertTaggedRGB(list);
    GpetConvertGroupSpaces(list, GOVSelectColorType::kRGB, withICC_);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    lines.CheckIf(withICC_, kICCIsUsed);
    lines.FixIf(fix_, kGpetConvertToCMYKLine);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, withICC_); }
  // With the ICC switch on, an item also reports all that one without it does, but not the other
  // way round.
  bool IsMatchedBy(const GpetOther& other) const override { return CoversFlags(other, withICC_); }

  static inline const GText kName{204650, "RGB color is used"};
  static inline const GText kDescription{203570,
                                         "RGB colors must be converted before print, and may then look different."};
  static inline const GText kIsUsed{201471, "RGB color is used"};
  static inline const GText kICCIsUsed{11022025, "ICC based RGB is used"};
};

const GpetRegistration<GpetColorRGB> kRegisterColorRGB;

}  // namespace
