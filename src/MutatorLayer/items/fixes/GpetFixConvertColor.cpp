/*
 * Converts the chosen colour families to CMYK and, in a separate fix, the alternate spaces of spot
 * colours. The switches for the families are gathered in one list for a shared conversion step.
 * Both parts are limited by the same scope selectors, which each has to append for its own
 * selection.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/spots/GOVChangeConvertAltToCMYK.h"

namespace {

// Converts colours that PDF/X-1a does not allow to CMYK.
class GpetFixConvertColor final : public GpetFixItem<kGpetFixConvertColor> {
 public:
  GpetFixConvertColor() : GpetItem({.name = kName}) {}

 private:
  GpetBool rgb_{this, 30026, "RGB", false};
  GpetBool calibrated_{this, 30027, "Calibrated", false};
  GpetBool lab_{this, 30028, "Lab", false};
  GpetBool iccBased_{this, 30029, "ICCBased", false};
  GpetBool alternates_{this, 30030, "Alternates", true};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using Rule = GOVColorRemapData;
    std::vector<Rule::Family> families;
    if (rgb_) families.push_back(Rule::kDeviceRGB);
    // One switch stands for two families: with rgb_ and calibrated_ on, the list is kDeviceRGB,
    // kCalRGB, kCalGray.
    if (calibrated_) families.insert(families.end(), {Rule::kCalRGB, Rule::kCalGray});
    if (lab_) families.push_back(Rule::kLab);
    if (iccBased_) families.push_back(Rule::kICCBased);
    // The selectors are passed as a function, so that the conversion can append them at the point
    // where it builds its selection.
    GpetConvertToCMYK(list, families, [&] { AppendScopeSelectors(list); });
    if (!alternates_) return;
    // Starts a fresh selection. Without it the fix for alternates would have no selection of its
    // own and would depend on what the conversion left in the list.
    list.All();
    AppendScopeSelectors(list);
    list.Fix<GOVChangeConvertAltToCMYK>(/*ignoreGray=*/true);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // No key stands for the fix as a whole here: the five switches are listed first as such, and
    // again with the parameters they fill.
    return ImportOldFix(
        old, {37234, 37235, 37236, 37237, 37238},
        {{&rgb_, 37234}, {&calibrated_, 37235}, {&lab_, 37236}, {&iccBased_, 37237}, {&alternates_, 37238}});
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.FixIf(rgb_, kConvertRGB);
    lines.FixIf(calibrated_, kConvertCalibrated);
    lines.FixIf(lab_, kConvertLab);
    lines.FixIf(iccBased_, kConvertICCBased);
    lines.FixIf(alternates_, kConvertAlternates);
  }

  static inline const GText kName{204700, "Conversion to CMYK"};
  static inline const GText kConvertRGB{204261, "Convert RGB to CMYK"};
  static inline const GText kConvertCalibrated{204262, "Convert calibrated colors to CMYK"};
  static inline const GText kConvertLab{204263, "Convert Lab to CMYK"};
  static inline const GText kConvertICCBased{204264, "Convert ICC-based colors to CMYK"};
  static inline const GText kConvertAlternates{204265, "Convert alternate color spaces to CMYK"};
};

const GpetRegistration<GpetFixConvertColor> kRegisterFixConvertColor;

}  // namespace
