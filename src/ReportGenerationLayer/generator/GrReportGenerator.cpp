/*
 * Turns the records of a report database into a limited, counted and sorted list of items. While
 * reading, each instance joins an item that accepts it, starts a new one, or is left out once the
 * limit of its class is reached. The counts kept during reading only serve those limits;
 * SortItems, with which WriteReport begins, discards them and counts the finished list again, this
 * time with pages. Without a database the reading is skipped, but the report is still written.
 */
#include "ReportGenerationLayer/generator/GrReportGenerator.h"

#include <algorithm>
#include <compare>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportDatabaseLayer/values/GrReportText.h"

namespace {

struct CountWords {
  GText one, several;
};
const CountWords kErrorWords{{46100, "error"}, {46101, "errors"}};
const CountWords kWarningWords{{46102, "warning"}, {46103, "warnings"}};
const CountWords kFixWords{{46104, "fix"}, {46105, "fixes"}};
const CountWords kSignOffWords{{46106, "signoff"}, {46107, "signoffs"}};
const CountWords kFailureWords{{46108, "failure"}, {46109, "failures"}};
const CountWords kNonCriticalFailureWords{{46110, "non-critical failure"}, {46111, "non-critical failures"}};
const GText kNoErrorsOrWarnings{46112, "No errors or warnings"};

// A count of zero leaves no trace in the text; 1 takes the singular and anything above it the
// plural, as in "2 errors, 1 warning".
void AppendCountText(GString& text, std::int32_t count, const CountWords& words) {
  if (count <= 0) return;
  const GText& word = count == 1 ? words.one : words.several;
  GrAppendListed(GString::GStringFromLong(count) + GString(" ") + word.ToString(), ", ", text);
}

// In the order of the kinds.
constexpr std::int32_t GrReportCounts::*kKindCounters[] = {
    &GrReportCounts::errors,   &GrReportCounts::warnings,         &GrReportCounts::fixes,
    &GrReportCounts::signOffs, &GrReportCounts::criticalFailures, &GrReportCounts::nonCriticalFailures};

// A value missing from the array gets the array's length, so it ranks behind all that are listed:
// a category not among the 16 below gets 16.
template <class T, std::size_t kCount>
std::ptrdiff_t RankIn(const T (&order)[kCount], T value) {
  return std::find(order, order + kCount, value) - order;
}

// What an item is sorted by, the weightiest first; its text decides the rest.
struct ItemRank {
  explicit ItemRank(const GrReportItem& item) {
    using enum GrCategory;
    constexpr GrCategory kCategories[] = {
        kFailure,   kCheck,   kSignOff,   kFix,     kGeneralDocInfo,  kEngineFlavorInfo,  kPageBoxInfo,      kFontInfo,
        kImageInfo, kOPIInfo, kColorInfo, kInkInfo, kColorPageRanges, kColourRetouchInfo, kOutputIntentInfo, kCustom};
    constexpr GrWarningLevel kLevels[] = {GrWarningLevel::kEnforce, GrWarningLevel::kCaution, GrWarningLevel::kDefault,
                                          GrWarningLevel::kIgnore};
    const GrCategory own = item.GetCategory();
    // Anticipated failures share the rank of checks, and the next two members separate them:
    // enforced anticipated failures, enforced checks, milder anticipated failures, milder checks.
    // The exact level is compared only after that.
    category = RankIn(kCategories, own == kAnticipatedFailure ? kCheck : own);
    isMild = item.GetWarningLevel() != GrWarningLevel::kEnforce;
    isCheck = own == kCheck;
    level = RankIn(kLevels, item.GetWarningLevel());
    // One instance about the report is enough, and it moves the item behind its equals, as false
    // sorts before true.
    for (std::int32_t i = 0; i < item.GetInstanceCount() && !isAboutReport; ++i) {
      isAboutReport = item.GetInstanceObjectID(i).GetKind() == GrObjectIDKind::kReport;
    }
    // Ink items keep 0 here, so their record numbers don't affect the order.
    if (own != kInkInfo) recordNumber = item.GetConfiguration().GetNumber();
    firstPage = item.GetInstancePageIndex(0);
  }
  // Compares the members in the order of their declaration, so rearranging the fields below
  // rearranges the report.
  auto operator<=>(const ItemRank&) const = default;

  std::ptrdiff_t category;
  bool isMild, isCheck;  // anticipated failures stand before the checks that are as severe
  std::ptrdiff_t level;
  bool isAboutReport = false;
  std::uint32_t recordNumber = 0;
  std::int32_t firstPage;
};

// Holds the rank beside the item so that it is worked out once per item and not in each
// comparison.
struct RankedItem {
  ItemRank rank;
  const GrReportItem* item;
};

// Ink items of equal rank count as equal whatever their text, and the stable sort then keeps them
// in the order they came. Testing one side is enough, since equal ranks mean that both are ink or
// neither is.
bool ItemLess(const RankedItem& a, const RankedItem& b) {
  if (a.rank != b.rank) return a.rank < b.rank;
  return a.item->GetCategory() != GrCategory::kInkInfo && a.item->GetText() < b.item->GetText();
}

}  // namespace

// Only checks and anticipated failures depend on the level, and below kCaution they have no kind.
// An enforced anticipated failure shares its kind with plain failures, so both go into
// criticalFailures.
std::optional<GrItemKind> GrItemKindOf(const GrRecordConfiguration& record) {
  const auto byLevel = [&](GrItemKind severe, GrItemKind mild) -> std::optional<GrItemKind> {
    if (record.GetWarningLevel() == GrWarningLevel::kEnforce) return severe;
    if (record.GetWarningLevel() == GrWarningLevel::kCaution) return mild;
    return {};
  };
  switch (record.GetCategory()) {
    case GrCategory::kCheck:
      return byLevel(GrItemKind::kError, GrItemKind::kWarning);
    case GrCategory::kAnticipatedFailure:
      return byLevel(GrItemKind::kFailure, GrItemKind::kNonCriticalFailure);
    case GrCategory::kFix:
      return GrItemKind::kFix;
    case GrCategory::kSignOff:
      return GrItemKind::kSignOff;
    case GrCategory::kFailure:
      return GrItemKind::kFailure;
    default:
      return {};
  }
}

// GrReportCounts

void GrReportCounts::CountRecord(const GrRecordConfiguration& record) {
  ++perCategory[static_cast<std::size_t>(record.GetCategory())];
  // The kind's number is the index into kKindCounters, so a new kind needs its counter at the same
  // place there: kFailure is 4 and reaches criticalFailures.
  if (const auto kind = GrItemKindOf(record)) ++(this->*kKindCounters[static_cast<std::size_t>(*kind)]);
}

// With 5 errors and 2 warnings, all from checks, the category holds 7, but a further error is
// measured against 5. Records without a kind use the count of their category.
std::int32_t GrReportCounts::GetClassCount(const GrRecordConfiguration& record) const {
  const auto kind = GrItemKindOf(record);
  return kind ? this->*kKindCounters[static_cast<std::size_t>(*kind)]
              : perCategory[static_cast<std::size_t>(record.GetCategory())];
}

void GrReportCounts::CountItem(const GrReportItem& item) {
  CountRecord(item.GetConfiguration());
  GRangeSet places;
  std::int32_t instanceCount;
  // Places are gathered for errors only; critical failures are counted but add no pages.
  if (GrItemKindOf(item.GetConfiguration()) == GrItemKind::kError && item.GetInstances(places, instanceCount)) {
    AddErrorPlaces(places);
  }
}

void GrReportCounts::AddErrorPlaces(const GRangeSet& places) {
  // The flags and pages build up over several calls. Place 0 stands for the document and is taken
  // out before the pages are looked at, so an error on the document alone doesn't set pageError.
  documentError |= places.Contains(0);
  const GRangeSet pages = GrGroupInstances::RemoveNoPage(places);
  pageError |= pages.GetRangeCount() > 0;
  errorPages.AddSet(pages);
}

// GrReportGenerator

GrReportGenerator::GrReportGenerator(GrReportDatabaseSet& reportData)
    : reportData_(reportData), database_(reportData.GetLinkedDatabase(false)) {}

void GrReportGenerator::Generate() {
  const GProgressScope all(1);
  if (database_) {
    // The block ends this scope before the one for writing opens; their shares add up to the
    // whole.
    const GProgressScope reading(0.05);
    for (GrRDBIterator i(*database_); i.Next();) AddRecordInstances(i);
  }
  const GProgressScope writing(0.95);
  WriteReport();
}

void GrReportGenerator::AddRecordInstances(const GrRDBIterator& at) {
  const GrRecordConfiguration& record = at.GetConfiguration();
  const GrReportItemClass itemClass = GrReportItemLimits::ClassOf(record);
  for (const GrRecordEntry& instance : at.GetInstances()) {
    const std::uint32_t hash = GrHashPlainValues(record, instance);
    // This does more than compare: AddInstance puts the instance into the item if it accepts it,
    // so after a successful Find nothing is left to do. The index is a position in items_, which
    // is why both containers must grow together.
    const auto takesIt = [&](std::uint32_t index) {
      return &items_[index].GetConfiguration() == &record && items_[index].AddInstance(instance, at.GetPageIndex());
    };
    if (itemIndex_.Find(hash, takesIt) != GrHashIndex::kNone) continue;
    // Reached only when no item took the instance, so further instances of an item already listed
    // are still added after the limit.
    if (!limits_.IsLimitReached(itemClass, counts_.GetClassCount(record))) {
      items_.emplace_back(record, at.GetBounds()).ForceInstance(instance, at.GetPageIndex());
      itemIndex_.Add(hash);
      counts_.CountRecord(record);
      continue;
    }
    // Page indices start at 0 and places at 1, so index 4 is noted as 5. SortItems brings these
    // places back into the counts.
    if (itemClass == GrReportItemClass::kError) omittedErrorPlaces_.AddValue(at.GetPageIndex() + 1);
    if (itemClass == GrReportItemClass::kOther) incomplete_[static_cast<std::size_t>(record.GetCategory())] = true;
    if (std::optional<GrReportItem> overflow = limits_.MakeOverflowItem(itemClass)) {
      items_.push_back(std::move(*overflow));
      // The overflow item needs an entry too, or the indices of all later items would be off by
      // one.
      itemIndex_.Add(0);
    }
  }
}

void GrReportGenerator::SortItems() {
  // Starts from zero, as the items were already counted once while reading. The omitted places go
  // in again right after, because no item in the list carries them.
  counts_ = GrReportCounts();
  counts_.AddErrorPlaces(omittedErrorPlaces_);
  std::vector<RankedItem> ranked;
  ranked.reserve(items_.size());
  for (const GrReportItem& item : items_) {
    counts_.CountItem(item);
    ranked.push_back({ItemRank(item), &item});
  }
  std::stable_sort(ranked.begin(), ranked.end(), ItemLess);
  sortedItems_.clear();
  for (const RankedItem& entry : ranked) sortedItems_.push_back(entry.item);
}

GString GrReportGenerator::MakeResultSummary() const {
  GString text;
  AppendCountText(text, counts_.errors, kErrorWords);
  AppendCountText(text, counts_.warnings, kWarningWords);
  AppendCountText(text, counts_.criticalFailures, kFailureWords);
  AppendCountText(text, counts_.nonCriticalFailures, kNonCriticalFailureWords);
  // Tested before fixes and sign-offs are added, so three fixes alone give "No errors or warnings,
  // 3 fixes", while a failure of either sort suppresses the phrase.
  if (text.IsEmpty()) text = kNoErrorsOrWarnings.ToString();
  AppendCountText(text, counts_.fixes, kFixWords);
  AppendCountText(text, counts_.signOffs, kSignOffWords);
  return text;
}
