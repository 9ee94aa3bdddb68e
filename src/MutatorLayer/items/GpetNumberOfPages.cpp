/*
 * Checks the number of pages against one condition and can add empty pages until a total or a
 * multiple is reached. The condition is kept as what gets reported, so the check is given its
 * opposite while the fix takes it as it is. One field, pages_, holds the number for comparisons
 * and the divisor for kNoMultiple; odd and even ignore it when items are compared or described.
 * For comparing items, odd counts as "not a multiple of 2".
 */
#include <optional>

#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "PDFObjectActions/checks/pages/GOVCheckNumPages.h"

namespace {

// Reports a document whose number of pages meets a condition, and can add empty pages to it.
class GpetNumberOfPages final : public GpetItem<43> {
 public:
  GpetNumberOfPages()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1005,
                  .oldItem = 8003,
                  .moreOldKeys = {kOldKind, kOldComparison, kOldParity, kOldDivisor, kOldTotal, kOldMultiple}}) {}

 private:
  // The first six are those of GpetComparison.
  enum Condition : std::int32_t { kLess, kAtMost, kEqual, kNotEqual, kMore, kAtLeast, kOdd, kEven, kNoMultiple };
  enum Target : std::int32_t { kTotal, kMultiple };

  GpetBool fix_{this, 6053, "Fix", false, 8201};
  GpetChoice<Condition> condition_{this, 6041, "Condition",
                                   "less atMost equal notEqual more atLeast odd even noMultiple", kNotEqual};
  GpetLong pages_{this, 6042, "Pages", 1, 8006};
  GpetLong fixPages_{this, 6055, "FixPages", 0};
  GpetChoice<Target> target_{this, 6054, "FixTarget", "total multiple", kTotal, 8202};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    using C = GOVCheckNumPages;  // it is told what is wanted, not what is reported
    // The entries follow the order of Condition, each being the opposite of its condition.
    // Reporting fewer than 4 pages (kLess) thus asks the check for kAtLeast 4, and kOdd asks for
    // kEven.
    list.Check<C>(condition_.Pick({C::kAtLeast, C::kMore, C::kNotEqual, C::kEqual, C::kAtMost, C::kLess, C::kEven,
                                   C::kOdd, C::kMultiple},
                                  C::kEqual),
                  pages_);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using S = GOVSelectPages;
    if (!fix_) return;
    // Here the entries are not reversed: the pages are added to the documents that the condition
    // reports, so kLess stays kLess.
    GpetAddPages(list,
                 condition_.Pick({S::kLess, S::kLessOrEqual, S::kEqual, S::kNotEqual, S::kMore, S::kMoreOrEqual,
                                  S::kOdd, S::kEven, S::kNoMultiple},
                                 S::kEqual),
                 pages_, /*toMultiple=*/target_ == kMultiple, fixPages_);
  }

  void ImportMoreOldKeys(GmProfile& old) override {
    enum OldKind : std::int32_t { kCompared, kByParity, kByDivisor };
    const auto get = [&](std::int32_t key) { return GmtGetOldKeyLong(old, key); };
    // The range test keeps other numbers out: an old comparison of 6 would otherwise be read as
    // kOdd, the enumerator behind the six comparisons.
    if (get(kOldKind) == kCompared && IsComparison(get(kOldComparison))) condition_.Import(old, kOldComparison);
    // An old parity of 0 stands for odd and 1 for even; another value leaves the condition
    // unchanged.
    if (get(kOldKind) == kByParity && get(kOldParity) == 0) condition_.Set(kOdd);
    if (get(kOldKind) == kByParity && get(kOldParity) == 1) condition_.Set(kEven);
    if (get(kOldKind) == kByDivisor) {
      condition_.Set(kNoMultiple);
      // Replaces whatever pages_ held, as the divisor had a key of its own in old profiles but
      // shares this field now.
      pages_.Import(old, kOldDivisor);
    }
    // The target decides which of the two old keys fills fixPages_, so target_ must already hold
    // its imported value at this point.
    if (target_ == kTotal) fixPages_.Import(old, kOldTotal);
    if (target_ == kMultiple) fixPages_.Import(old, kOldMultiple);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kNumberIs);
    if (IsComparison(condition_)) {
      lines.Check(GpetComparisonMessageText(GetComparison(*this)), pages_.ToText());
    } else if (condition_ == kNoMultiple) {
      lines.Check(kNoMultipleWord, pages_.ToText());
    } else {
      lines.Check(condition_ == kOdd ? kOddWord : condition_ == kEven ? kEvenWord : GText());
    }
    if (fix_) lines.Fix(kAddPages, kUntil, target_.Pick({kTotalWord, kMultipleWord}), fixPages_.ToText());
  }

  bool Matches(const GpetOther& other) const override {
    if (IsComparison(condition_) && IsComparison(condition_.Of(other))) {
      return GpetConditionsEqual(pages_, pages_.Of(other), GetComparison(*this), GetComparison(other));
    }
    // Even has no divisor in GetDivisor and so can only equal another even.
    if (condition_ == kEven) return condition_.IsSameIn(other);
    // Tests that there is a divisor, not that it differs from 0. Odd equals "not a multiple of 2",
    // as both give 2, while a comparison gives none and matches neither.
    return GetDivisor(*this) && GetDivisor(*this) == GetDivisor(other);
  }

  bool IsMatchedBy(const GpetOther& other) const override {
    // Two comparisons are judged together with their numbers. A comparison beside odd, even or a
    // multiple falls through to the divisors, where it has none and the answer is false.
    if (IsComparison(condition_) && IsComparison(condition_.Of(other))) {
      return GpetConditionCovers(pages_, pages_.Of(other), GetComparison(*this), GetComparison(other));
    }
    if (condition_ == kEven) return condition_.IsSameIn(other);
    const std::optional<std::int64_t> own = GetDivisor(*this), theirs = GetDivisor(other);
    if (!own || !theirs) return false;
    // Must come before the remainder below, which would otherwise divide by 0.
    if (*theirs == 0) return condition_ == kNoMultiple;  // the other reports nothing
    if (condition_ == kOdd) return theirs == own;
    // Non-multiples of 6 include all non-multiples of 3, so 6 covers 3. It does not cover 4: a
    // document of 6 pages is no multiple of 4 but is one of 6. An own divisor of 0 is excluded
    // because 0 % 3 is 0 and would seem to cover everything.
    return *own != 0 && *own % *theirs == 0;
  }

  static bool IsComparison(std::int32_t condition) { return condition >= kLess && condition <= kAtLeast; }
  // Call it only after IsComparison has accepted the condition of that item, because kOdd and
  // those behind it have no counterpart in GpetComparison.
  GpetComparison GetComparison(const GpetProfileItem& item) const {
    return static_cast<GpetComparison>(condition_.Of(item));
  }
  // The number of which it reports what is no multiple.
  std::optional<std::int64_t> GetDivisor(const GpetProfileItem& item) const {
    if (condition_.Of(item) == kOdd) return 2;
    if (condition_.Of(item) == kNoMultiple) return pages_.Of(item);
    return std::nullopt;
  }

  static constexpr std::int32_t kOldKind = 8004, kOldComparison = 8005, kOldParity = 8007, kOldDivisor = 8008;
  static constexpr std::int32_t kOldTotal = 8203, kOldMultiple = 8204;
  static inline const GText kName{204644, "Number of pages"};
  static inline const GText kDescription{203481, "The document does not have the number of pages that the job needs."};
  static inline const GText kNumberIs{200519, "Number of pages is"};
  static inline const GText kOddWord{200524, "odd"};
  static inline const GText kEvenWord{200525, "even"};
  static inline const GText kNoMultipleWord{200527, "not a multiple of"};
  static inline const GText kAddPages{200571, "Add empty pages"};
  static inline const GText kUntil{200581, "until the number of pages is"};
  static inline const GText kTotalWord{200583, "equal to"};
  static inline const GText kMultipleWord{200582, "a multiple of"};
};

// Must stay although nothing refers to it: the class is not visible outside this file, and this
// object is its only use.
const GpetRegistration<GpetNumberOfPages> kRegisterNumberOfPages;

}  // namespace
