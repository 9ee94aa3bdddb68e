/*
 * Reports objects whose OPI version is not the one that the setting allows, or neither of the two
 * if both are allowed. The choice is translated into a version for the check and, separately, into
 * words for the description.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"
#include "PDFObjectActions/selectors/images/GOVSelectObjectsWithOPI.h"

namespace {

// Reports images and forms whose OPI information is of a version that the job does not allow.
class GpetImagesIncompatibleOPI final : public GpetItem<117> {
 public:
  GpetImagesIncompatibleOPI()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1024, .oldItem = 27001}) {}

 private:
  enum Allowed : std::int32_t { kVersion13, kVersion20, kBoth };

  GpetChoice<Allowed> allowed_{this, 26019, "Allowed", "version13 version20 both", kVersion13, 27002};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    const auto wanted = allowed_.Pick({GOOpiInfo::kVersion13, GOOpiInfo::kVersion20, GOOpiInfo::kBothVersions});
    // Leaves before the selection is made, so that a setting without a known version adds neither
    // a selector nor a check.
    if (wanted == GOOpiInfo::kNone) return;
    list.Select<GOVSelectObjectsWithOPI>();
    list.Check<GOVCheckOPIType>(wanted);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsNot, allowed_.Pick({kWord13, kWord20, kWordBoth}));
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, allowed_); }
  // Allowing less means reporting more. With 1.3 here and both in the other, this item also
  // reports 2.0, so the result is true. With 1.3 against 2.0 neither includes the other, and it is
  // false.
  bool IsMatchedBy(const GpetOther& other) const override { return allowed_ != kBoth && allowed_.Of(other) == kBoth; }

  static inline const GText kName{204726, "OPI version is not allowed"};
  static inline const GText kDescription{203656, "The OPI server of the job may not understand this version."};
  static inline const GText kIsNot{202311, "OPI version is not"};
  static inline const GText kWord13{202340, "1.3"};
  static inline const GText kWord20{202341, "2.0"};
  static inline const GText kWordBoth{202342, "1.3 or 2.0"};
};

const GpetRegistration<GpetImagesIncompatibleOPI> kRegisterImagesIncompatibleOPI;

}  // namespace
