/*
 * Hands the allowed difference between horizontal and vertical scaling to one check, and adds no
 * fix. The two parameters act as one value, which Allows sums up for the comparisons with other
 * items.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/geometry/GOVCheckXYScalingDifference.h"

namespace {

// Reports images that are stretched more in one direction than in the other.
class GpetImagesScaled final : public GpetItem<120> {
 public:
  GpetImagesScaled()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kImages,
                  .oldSection = 1021,
                  .oldItem = 24005}) {}

 private:
  GpetBool allow_{this, 26025, "AllowDifference", false, 24006};
  GpetLong percent_{this, 26026, "Percent", 5, 24007};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // percent_ keeps its number while allow_ is off, so it must not be used without this test.
    list.Check<GOVCheckXYScalingDifference>(allow_ ? *percent_ : 0);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kLine);
    if (allow_) lines.Check(kExcept, kUpTo, percent_.ToText(), kPercent);
  }

  // A percent of 0 gives the check the same 0 as a switched-off allowance, so both count as
  // allowing nothing.
  bool Allows(const GpetProfileItem& item) const { return allow_.Of(item) && percent_.Of(item) > 0; }
  bool Matches(const GpetOther& other) const override {
    return Allows(*this) == Allows(other) && (!Allows(*this) || percent_.IsSameIn(other));
  }
  // The stricter item takes in the laxer one: 5 percent here is matched by 10 there, but not by 3.
  // An item that allows nothing is matched by any other.
  bool IsMatchedBy(const GpetOther& other) const override {
    return !Allows(*this) || (Allows(other) && percent_ < percent_.Of(other));
  }

  static inline const GText kName{204729, "Image is scaled disproportionately"};
  static inline const GText kDescription{203613, "What the image shows is wider or taller than it should be."};
  static inline const GText kLine{202122, "Horizontal and vertical scaling of the image differ"};
  static inline const GText kExcept{202124, "Allow a difference"};
  static inline const GText kUpTo{202125, "of up to"};
  static inline const GText kPercent{202127, "percent"};
};

const GpetRegistration<GpetImagesScaled> kRegisterImagesScaled;

}  // namespace
