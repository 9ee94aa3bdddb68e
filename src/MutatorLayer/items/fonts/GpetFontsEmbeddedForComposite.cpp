/*
 * Reports composite fonts that are embedded but not as a subset, by joining two selectors in front
 * of a check whose demand is fixed, not a setting.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontComplSubset.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"

namespace {

// Reports texts whose composite font is embedded as a whole.
class GpetFontsEmbeddedForComposite final : public GpetItem<99> {
 public:
  // No scope is named here, so the default of the base's parameters applies.
  GpetFontsEmbeddedForComposite()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1018, .oldItem = 32000}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Select<GOVSelectFontEmbedded>(true);
    // And narrows the selection made just before, so a font must be both embedded and composite to
    // reach the check. A simple font or one that is not embedded is passed over.
    list.And<GOVSelectFontType>(GOVSelectFontType::kComposite);
    list.Check<GOVCheckFontComplSubset>(/*mustBeSubsetted=*/true, /*composite=*/true);
  }

  void Describe(GpetItemDescription& lines) const override { lines.Check(kNotSubset); }

  static inline const GText kName{204704, "Composite font is not a subset"};
  static inline const GText kDescription{203526,
                                         "Composite fonts are large: the file should hold only the used glyphs."};
  static inline const GText kNotSubset{201020, "Embedded composite font is not a subset"};
};

const GpetRegistration<GpetFontsEmbeddedForComposite> kRegisterFontsEmbeddedForComposite;

}  // namespace
