/*
 * Condenses the values that the instances of a finding report into one group, which then supplies
 * a text for them. SetInstance feeds in one value at a time, and the kind decides what stays: one
 * value, all different ones, the lowest and highest, or only a count with its pages. Clone copies
 * this state, and WriteTo and CreateFromObject carry it through a file. Except for GrGroupOne, the
 * kinds here that collect take a table apart and treat its elements as separate instances.
 */
#include "ReportDatabaseLayer/values/GrValueGroup.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"

namespace {

// The position of a name is the number of its GrGroupKind, so the two must keep the same order.
constexpr const char* kGroupKindNames[] = {"GroupEmpty", "GroupAll", "GroupInstances", "GroupOne", "GroupRange"};

const GText kTimesText{5201000, "(%1x)"};
const GText kTimesOnPagesText{5201001, "(%1x on pages %2)"};
const GText kTimesOnPageText{5201002, "(%1x on page %2)"};
// Limits the shown text only; WriteTo stores every range.
constexpr std::int32_t kMostPageRangesShown = 10;

GADict NewGroupDict(const GADoc& doc, GrGroupKind kind) {
  return GrStored::NewDict(doc, GrStored::GetName(kGroupKindNames, kind));
}

std::unique_ptr<GrValue> CloneIfAny(const std::unique_ptr<GrValue>& value) { return value ? value->Clone() : nullptr; }

// Null for a missing entry, so that the group still counts as having no value there and the next
// SetInstance can fill it.
std::unique_ptr<GrValue> ReadIfAny(const GAObject& group, const GInternedName& key) {
  const GAObject stored = GADict::FromObject(group).Get(key);
  return stored.IsNull() ? nullptr : GrValue::CreateFromObject(stored);
}

// Leaves the key out for null, which ReadIfAny turns back into null.
void WriteIfAny(const GADict& group, const GInternedName& key, const std::unique_ptr<GrValue>& value) {
  if (value) group.Put(key, value->WriteTo(group.GetDoc()));
}

}  // namespace

GrGroupKind GrGroupKindFromName(const GBuffer& name) { return GrStored::FindCode<GrGroupKind>(kGroupKindNames, name); }

// A kind without a case of its own gives an empty group, so callers get an object in every case.
std::unique_ptr<GrValueGroup> GrValueGroup::Create(GrGroupKind kind) {
  switch (kind) {
    case GrGroupKind::kAll:
      return std::make_unique<GrGroupAll>();
    case GrGroupKind::kInstances:
      return std::make_unique<GrGroupInstances>();
    case GrGroupKind::kOne:
      return std::make_unique<GrGroupOne>();
    case GrGroupKind::kRange:
      return std::make_unique<GrGroupRange>();
    default:
      return std::make_unique<GrGroupEmpty>();
  }
}

std::unique_ptr<GrValueGroup> GrValueGroup::CreateFromObject(const GAObject& stored) {
  // Stays alive until the return, so it also covers the values that ReadFrom creates. A refused
  // object becomes an empty group, which ends the descent.
  const GrStored::Nesting nesting(stored);
  auto group = Create(nesting.IsRefused() ? GrGroupKind::kEmpty : GrGroupKindFromName(GrStored::GetTypeName(stored)));
  group->ReadFrom(stored);
  return group;
}

GString GrValueGroup::GetMissingValueText() { return GString("<MISSING VALUE!!>"); }

// Returns false for what is no table, and the caller then handles the value itself. Elements go
// back through SetInstance with the same page, so tables within tables are taken apart too. A
// table of three counts as three instances, an empty one as none, though it still returns true.
bool GrValueGroup::SetInstancesFromTable(const GrValue& value, std::int32_t pageIndex) {
  const auto* table = value.As<GrValueTable>();
  if (!table) return false;
  for (const auto& element : table->GetElements()) SetInstance(*element, pageIndex);
  return true;
}

GAObject GrGroupEmpty::WriteTo(const GADoc&) const { return GANull(); }

std::unique_ptr<GrValueGroup> GrGroupOne::Clone() const {
  auto copy = std::make_unique<GrGroupOne>();
  copy->value_ = CloneIfAny(value_);
  return copy;
}

// The latest different value wins. One that Equals the present value is not cloned again. A table
// is kept whole here.
void GrGroupOne::SetInstance(const GrValue& value, std::int32_t) {
  if (!value_ || !value_->Equals(value)) value_ = value.Clone();
}

GString GrGroupOne::GetText() const { return value_ ? GrValueSupport::ValueToText(*value_) : GetMissingValueText(); }

void GrGroupOne::ReadFrom(const GAObject& stored) { value_ = ReadIfAny(stored, "Value"_name); }

GAObject GrGroupOne::WriteTo(const GADoc& doc) const {
  const GADict dict = NewGroupDict(doc, GetKind());
  WriteIfAny(dict, "Value"_name, value_);
  return dict;
}

void GrGroupOne::KeepResources(GrResourceKeeper& keeper) {
  if (value_) value_->KeepResources(keeper);
}

std::unique_ptr<GrValueGroup> GrGroupAll::Clone() const {
  auto copy = std::make_unique<GrGroupAll>();
  for (const auto& value : values_) copy->values_.push_back(value->Clone());
  return copy;
}

// The index may lag behind values_: Clone and ReadFrom fill only the values, and KeepResources
// clears the index. The loop first adds the missing hashes, so after three values were read, the
// first call adds three. Positions in the index are positions in values_, hence values may only be
// appended.
void GrGroupAll::SetInstance(const GrValue& value, std::int32_t pageIndex) {
  if (SetInstancesFromTable(value, pageIndex)) return;
  while (index_.GetCount() < values_.size()) index_.Add(values_[index_.GetCount()]->Hash());
  // The hash narrows the search and Equals decides. The hash of a newly added value enters the
  // index with the next call.
  if (index_.Find(value.Hash(), [&](std::uint32_t i) { return values_[i]->Equals(value); }) == GrHashIndex::kNone) {
    values_.push_back(value.Clone());
  }
}

// Sorts pointers, so values_ keeps its order and the index stays valid. Numbers collected as 3, 1,
// 2 are listed from 1 to 3. The sort is stable, so values of a kind without an order appear as
// they came in.
GString GrGroupAll::GetText() const {
  if (values_.empty()) return GetMissingValueText();
  std::vector<const GrValue*> sorted;
  for (const auto& value : values_) sorted.push_back(value.get());
  std::stable_sort(sorted.begin(), sorted.end(), [](const GrValue* a, const GrValue* b) { return a->IsLess(*b); });
  GString text;
  for (const GrValue* value : sorted) GrAppendListed(GrValueSupport::ValueToText(*value), ", ", text);
  return text;
}

// Appends without clearing, so it expects a new group, such as CreateFromObject makes.
void GrGroupAll::ReadFrom(const GAObject& stored) {
  const GAArray values = GADict::FromObject(stored).GetArray("AllValues"_name);
  for (std::int32_t i = 0; i < values.GetCount(); ++i) values_.push_back(GrValue::CreateFromObject(values.GetAt(i)));
}

GAObject GrGroupAll::WriteTo(const GADoc& doc) const {
  const GAArray values(doc);
  for (const auto& value : values_) values.Append(value->WriteTo(doc));
  const GADict dict = NewGroupDict(doc, GetKind());
  dict.Put("AllValues"_name, values);
  return dict;
}

void GrGroupAll::KeepResources(GrResourceKeeper& keeper) {
  for (const auto& value : values_) value->KeepResources(keeper);
  // Exchanged resources may change the hashes of the values, so the index is dropped and the next
  // SetInstance builds it anew.
  index_.Clear();
}

std::unique_ptr<GrValueGroup> GrGroupRange::Clone() const {
  auto copy = std::make_unique<GrGroupRange>();
  copy->lowest_ = CloneIfAny(lowest_);
  copy->highest_ = CloneIfAny(highest_);
  return copy;
}

// For 5, 3, 4, 7: 5 becomes the lowest; 3 takes its place and moves 5 to the highest; 4 lies
// between and changes nothing; 7 replaces 5. The result is 3 and 7.
void GrGroupRange::SetInstance(const GrValue& value, std::int32_t pageIndex) {
  if (SetInstancesFromTable(value, pageIndex)) return;
  if (!lowest_) {
    lowest_ = value.Clone();
  } else if (!lowest_->IsLess(value)) {
    // Only the first time does the old lowest value become the highest; later there is already one
    // that is not below it. The move leaves lowest_ null, and the next line fills it.
    if (!highest_) highest_ = std::move(lowest_);
    lowest_ = value.Clone();
  } else if (!highest_ || highest_->IsLess(value)) {
    highest_ = value.Clone();
  }
}

// Without values the text is empty, not the missing-value mark. The same value twice fills both
// ends, and the check with Equals then shows it once instead of as a range.
GString GrGroupRange::GetText() const {
  if (!lowest_) return GString();
  const GString lowest = GrValueSupport::ValueToText(*lowest_);
  if (!highest_ || highest_->Equals(*lowest_)) return lowest;
  return lowest + GString("...") + GrValueSupport::ValueToText(*highest_);
}

void GrGroupRange::ReadFrom(const GAObject& stored) {
  lowest_ = ReadIfAny(stored, "LowestValue"_name);
  highest_ = ReadIfAny(stored, "HighestValue"_name);
}

GAObject GrGroupRange::WriteTo(const GADoc& doc) const {
  const GADict dict = NewGroupDict(doc, GetKind());
  WriteIfAny(dict, "LowestValue"_name, lowest_);
  WriteIfAny(dict, "HighestValue"_name, highest_);
  return dict;
}

void GrGroupRange::KeepResources(GrResourceKeeper& keeper) {
  if (lowest_) lowest_->KeepResources(keeper);
  if (highest_) highest_->KeepResources(keeper);
}

// In these sets 0 stands for "on no page" and real pages start at 1. So {0, 3} gives kOnNoPage
// with kOnOnePage, {3, 4} gives kOnSeveralPages, and an empty set gives 0.
std::uint32_t GrGroupInstances::ClassifyPages(const GRangeSet& pages) {
  const std::uint32_t onNoPage = pages.Contains(0) ? std::uint32_t{kOnNoPage} : 0;
  const std::int32_t others = pages.GetCount() - (onNoPage ? 1 : 0);
  return others < 1 ? onNoPage : onNoPage | (others == 1 ? kOnOnePage : kOnSeveralPages);
}

// Intersects with everything from 1 up, which drops the 0 so that it does not show up as a page
// number.
GRangeSet GrGroupInstances::RemoveNoPage(const GRangeSet& pages) {
  GRangeSet realPages;
  realPages.AddRange(1, GRangeSet::kOpenEnd);
  return GRangeSet(pages, realPages);
}

void GrGroupInstances::SetInstance(const GrValue& value, std::int32_t pageIndex) {
  if (SetInstancesFromTable(value, pageIndex)) return;
  // Stops at the largest number instead of overflowing.
  if (occurrences_ < INT32_MAX) ++occurrences_;
  // Shifts the index to a page number: 0 becomes page 1, and -1 becomes the 0 for no page. The
  // limit comes before the addition, so the sum reaches kOpenEnd at most.
  pages_.AddValue(std::min(pageIndex, GRangeSet::kOpenEnd - 1) + 1);
}

// Five occurrences on pages 2 to 4 give "(5x on pages 2-4)". The count includes those on no page,
// even when pages are named. Without any page, a single occurrence gives no text, since "(1x)"
// would say nothing new.
GString GrGroupInstances::GetText() const {
  const std::uint32_t where = ClassifyPages(pages_);
  const GString count = GString::GStringFromLong(occurrences_);
  GString text;
  if (where & (kOnOnePage | kOnSeveralPages)) {
    GString pages;
    RemoveNoPage(pages_).ToStringCompact(pages, kMostPageRangesShown, GString("..."), 0, GString(","), GString("-"));
    text = (where & kOnOnePage ? kTimesOnPageText : kTimesOnPagesText).ToString();
    text.Format2(count, pages);
  } else if (where == kOnNoPage && occurrences_ > 1) {
    text = kTimesText.ToString();
    text.Format1(count);
  }
  return text;
}

// Replaces count and pages alike. An empty range string means no pages and is not parsed.
void GrGroupInstances::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  occurrences_ = dict.GetNumber("Occurrences"_name).GetInteger();
  const GString pages = dict.GetString("Range"_name).GetText();
  pages_.Clear();
  if (!pages.IsEmpty()) pages_.Parse(pages);
}

// Stores the shifted numbers with the 0 for no page among them, so ClassifyPages gives the same
// answer after reading. The separators have to be ones that Parse in ReadFrom understands.
GAObject GrGroupInstances::WriteTo(const GADoc& doc) const {
  GString pages;
  pages_.ToString(pages, 0, GString(","), GString("-"));
  const GADict dict = NewGroupDict(doc, GetKind());
  dict.Put("Occurrences"_name, GANumber(doc, occurrences_));
  dict.Put("Range"_name, GAString(doc, pages));
  return dict;
}
