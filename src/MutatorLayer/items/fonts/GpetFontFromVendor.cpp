/*
 * Compares the vendor of a font with one name and reports either the fonts that come from it or
 * those that do not. One check serves both conditions, as condition_ merely turns its demand
 * round. Describe builds its sentence from the same two parameters.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontVendor.h"

namespace {

// Reports texts whose font comes from a vendor, or those whose font does not.
class GpetFontFromVendor final : public GpetItem<91> {
 public:
  GpetFontFromVendor()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kTextAndClips,
                  .oldSection = 1015,
                  .oldItem = 18005}) {}

 private:
  enum Condition : std::int32_t { kFromVendor, kNotFromVendor };

  GpetChoice<Condition> condition_{this, 18002, "Condition", "fromVendor notFromVendor", kFromVendor, 18006};
  GpetString vendor_{this, 18003, "Vendor", {}, 18007};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The check reports what breaks its demand, so the condition is inverted: kFromVendor gives
    // false, and fonts from the vendor are reported. With kNotFromVendor the demand is true, and
    // the fonts of others are reported.
    list.Check<GOVCheckFontVendor>(*vendor_, /*mustBeFromVendor=*/condition_ != kFromVendor);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kFont);
    // An unknown condition leaves out the verb, while the font and vendor parts still appear.
    if (const GText word = condition_.Pick({kIs, kIsNot}); word) lines.Check(word);
    lines.Check(kFrom, *vendor_);
  }

  // None covers another: a font may be from several vendors, as one of "Agfa Monotype" is.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, condition_, vendor_); }

  static inline const GText kName{204687, "Font vendor"};
  static inline const GText kDescription{203505,
                                         "Fonts of some vendors are not licensed for the job, or fail in print."};
  static inline const GText kFont{200815, "Font"};
  static inline const GText kIs{200816, "is"};
  static inline const GText kIsNot{200817, "is not"};
  static inline const GText kFrom{200840, "from the vendor"};
};

const GpetRegistration<GpetFontFromVendor> kRegisterFontFromVendor;

}  // namespace
