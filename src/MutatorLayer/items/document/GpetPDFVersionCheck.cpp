/*
 * Turns one or two conditions on the PDF version into checks, a text and, if wanted, a fix that
 * sets another version. The same parameters feed all three, so what is reported, described and
 * repaired stays in step. To compare two items, the conditions are worked out as sets of versions,
 * since different settings can mean the same.
 */
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports documents whose PDF version meets one or either of two conditions, and can set it.
class GpetPDFVersionCheck final : public GpetItem<9> {
 public:
  GpetPDFVersionCheck()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3000}) {}

 private:
  enum Naming : std::int32_t { kByViewer, kByPDF };
  enum Version : std::int32_t { k12, k13, k14, k15, k16, k17 };
  // The words stand in the order of Version, so a new version has to be added to both at the same
  // place.
  static constexpr char kVersions[] = "1.2 1.3 1.4 1.5 1.6 1.7";

  struct Condition {
    GpetChoice<GpetComparison> comparison;
    GpetChoice<Version> version;

    // The versions that meet it, counted as by their minor numbers.
    GRangeSet GetVersions(const GpetProfileItem& item) const {
      // The index counts from 1.2, so 2 is added to get the minor number: k14 is 2 and becomes 4.
      // A value outside the enumeration becomes 0, which no listed version has.
      constexpr std::int32_t kFirstMinor = 2, kUnknown = 0;
      const std::int32_t index = version.Of(item);
      return GpetMakeConditionSet(index >= k12 && index <= k17 ? index + kFirstMinor : kUnknown, comparison.Of(item));
    }
  };

  GpetChoice<Naming> naming_{this, 3000, "Naming", "viewer pdf", kByPDF, 3001};
  // The initializers follow the order of the members of Condition, comparison first. As set up
  // here, the condition reads "not equal to 1.3".
  Condition first_{{this, 3001, "Condition", kGpetComparisonWords, GpetComparison::kNotEqual, 3002},
                   {this, 3002, "Version", kVersions, k13, 3003}};
  GpetBool hasSecond_{this, 3003, "OrSecond", false, 3004};
  Condition second_{{this, 3004, "SecondCondition", kGpetComparisonWords, GpetComparison::kEqual, 3005},
                    {this, 3005, "SecondVersion", kVersions, k12, 3006}};
  GpetBool fix_{this, 3012, "Fix", false, 31208};
  GpetChoice<Version> fixVersion_{this, 3013, "FixVersion", kVersions, k13, 31209};

  GpetVersionCondition GetCondition(const Condition& condition) const {
    return {naming_ == kByPDF, static_cast<std::int32_t>(*condition.comparison), condition.version};
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    GetCondition(first_).AppendCheck(list);
    // The second check is added beside the first and does not narrow it, so meeting either
    // condition is enough.
    if (hasSecond_) GetCondition(second_).AppendCheck(list);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    // The fix gets the conditions that the checks use. Without a second one it gets nullopt, so
    // that the values kept in second_ have no effect while hasSecond_ is off.
    GpetSetPDFVersion(list, GetCondition(first_), hasSecond_ ? std::optional(GetCondition(second_)) : std::nullopt,
                      fixVersion_);
  }

  void Describe(GpetItemDescription& lines) const override {
    const bool isPDF = naming_ == kByPDF;
    const auto describe = [&](const Condition& condition) {
      lines.Check(GpetComparisonMessageText(condition.comparison), GpetPDFVersionMessageText(condition.version, isPDF));
    };
    if (const GText heading = naming_.Pick({kNeedsViewer, kVersionIs})) lines.Check(heading);
    describe(first_);
    if (hasSecond_) {
      lines.Check(kOr);
      describe(second_);
    }
    if (fix_) lines.Fix(isPDF ? kSetVersion : kSetViewer, GpetPDFVersionMessageText(fixVersion_, isPDF));
  }

  // Reads the values through Of, so the parameters of this object can fetch those of another item
  // as well. The result is the union of both conditions: "not 1.3, or 1.2" gives the same versions
  // as "not 1.3" alone.
  GRangeSet GetVersions(const GpetProfileItem& item) const {
    GRangeSet versions = first_.GetVersions(item);
    if (hasSecond_.Of(item)) versions.AddSet(second_.GetVersions(item));
    return versions;
  }
  bool Matches(const GpetOther& other) const override { return GetVersions(*this) == GetVersions(other); }
  // Unlike equality this has a direction: the own set goes first, as the one that has to cover the
  // other.
  bool IsMatchedBy(const GpetOther& other) const override {
    return GpetRangesCover(GetVersions(*this), GetVersions(other));
  }

  static inline const GText kName{204605, "PDF version"};
  static inline const GText kDescription{203410, "Older devices and programs can't process every version."};
  static inline const GText kNeedsViewer{200211, "Document needs a viewer that is"};
  static inline const GText kVersionIs{200212, "PDF version is"};
  static inline const GText kOr{200241, "or"};
  static inline const GText kSetViewer{200278, "Set the PDF version to that of"};
  static inline const GText kSetVersion{200279, "Set the PDF version to"};
};

const GpetRegistration<GpetPDFVersionCheck> kRegisterPDFVersionCheck;

}  // namespace
