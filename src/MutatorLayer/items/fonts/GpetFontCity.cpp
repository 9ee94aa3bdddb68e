/*
 * Adds a single check for city fonts, without parameters or a fix. Which fonts count as such is up
 * to GOVCheckCityFonts; the item supplies the scope and the texts.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckByFontName.h"

namespace {

// Reports texts in the old screen fonts that are named after cities.
class GpetFontCity final : public GpetItem<90> {
 public:
  // The scope and the old keys are given as data, so the class needs neither a selector nor an
  // import of its own.
  GpetFontCity()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kTextAndClips,
                  .oldSection = 1015,
                  .oldItem = 18008}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckCityFonts>(); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204683, "Font is a city font"};
  static inline const GText kDescription{203507, "These fonts were made for the screen and print badly."};
  static inline const GText kLine{200820, "City font is used"};
};

const GpetRegistration<GpetFontCity> kRegisterFontCity;

}  // namespace
