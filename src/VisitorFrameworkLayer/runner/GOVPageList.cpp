/*
 * Keeps the pages of a run as a list of entries, so that each visitor can go on counting pages as
 * it sees them while others insert and remove. Original pages become entries only when an index or
 * the taking of pages reaches them. Removed entries stay in the list, marked. Each visitor's map
 * is built lazily from the entries and cut back at every edit, while a cursor walks the entries to
 * hand out pages not yet taken.
 */
#include "VisitorFrameworkLayer/runner/GOVPageList.h"

#include <algorithm>

// What one visitor sees. The tables reach as far as the entries; behind them both numberings differ by the total. Most
// edits are near the end of the entries, so an edit costs what lies behind it.
class GOVPageList::GOPageIndexMap final : public GOPageIndexMapBase {
 public:
  GOPageIndexMap(const GOVPageList& list, std::int32_t visitor) : list_(list), visitor_(visitor) {}

  std::int32_t MapForward(std::int32_t index) const override {
    Update();
    return Look(positions_, index, GetTotalDelta());
  }
  std::int32_t MapBackward(std::int32_t position) const override {
    Update();
    return Look(indices_, position, -GetTotalDelta());
  }
  std::int32_t GetTotalDelta() const override {
    Update();
    return static_cast<std::int32_t>(indices_.size()) - static_cast<std::int32_t>(positions_.size());
  }
  // Gives the place just behind the seen page index - 1, even if that page is gone. An index past
  // the end is capped to the seen pages, untouched ones included.
  std::int32_t GetInsertPosition(std::int32_t index) const override {
    Update();
    if (index <= 0) return 0;
    const std::int64_t seen = static_cast<std::int64_t>(behind_.size()) + list_.untouched_;
    index = static_cast<std::int32_t>(std::min<std::int64_t>(index, seen));
    return index == 0 ? 0 : Look(behind_, index - 1, GetTotalDelta() + 1);
  }

  std::int32_t GetSeenCount() const {
    Update();
    return static_cast<std::int32_t>(positions_.size());
  }
  std::int32_t GetSlot(std::int32_t index) const {
    Update();
    // The last entry with at most index seen pages before it is the page itself: for seen, unseen,
    // seen the counts are 0, 1, 1, so index 1 gives slot 2.
    const auto behind = std::partition_point(before_.begin(), before_.end(),
                                             [index](const Counts& counts) { return counts.seen <= index; });
    return static_cast<std::int32_t>(behind - before_.begin()) - 1;
  }
  // The entries from there on have changed.
  void Forget(std::int32_t slot) {
    if (static_cast<std::size_t>(slot) >= before_.size()) return;
    // The counts before the slot tell how much of each table is still valid; before_ is cut last
    // because they are read from it.
    indices_.resize(before_[slot].there);
    positions_.resize(before_[slot].seen);
    behind_.resize(before_[slot].seen);
    before_.resize(slot);
  }

 private:
  struct Counts {
    std::int32_t there, seen;
  };

  static std::int32_t Look(const std::vector<std::int32_t>& table, std::int32_t index, std::int32_t shift) {
    if (index < 0) return -1;
    if (static_cast<std::size_t>(index) < table.size()) return table[index];
    // Added in 64 bits, so that a huge index ends at INT32_MAX instead of overflowing.
    return static_cast<std::int32_t>(std::min<std::int64_t>(std::int64_t{index} + shift, INT32_MAX));
  }
  // Catches up with entries added since the last call. For a seen page that is gone, an unseen one
  // that is there and a seen one that is there, positions_ becomes -1, 1, indices_ -1, 1 and
  // behind_ 0, 2.
  void Update() const {
    while (before_.size() < list_.entries_.size()) {
      const Entry& entry = list_.entries_[before_.size()];
      const auto position = static_cast<std::int32_t>(indices_.size());
      const auto index = static_cast<std::int32_t>(positions_.size());
      const bool seen = entry.IsSeenBy(visitor_);
      before_.push_back({position, index});
      if (entry.IsThere()) indices_.push_back(seen ? index : -1);
      if (!seen) continue;
      positions_.push_back(entry.IsThere() ? position : -1);
      behind_.push_back(static_cast<std::int32_t>(indices_.size()));
    }
  }

  const GOVPageList& list_;
  std::int32_t visitor_;
  mutable std::vector<std::int32_t> positions_, indices_, behind_;
  mutable std::vector<Counts> before_;  // among the entries before each
};

GOVPageList::GOVPageList(std::int32_t pageCount) : untouched_(std::max(pageCount, 0)) {}
GOVPageList::~GOVPageList() = default;

bool GOVPageList::Extend() {
  if (untouched_ == 0) return false;
  --untouched_;
  entries_.push_back({kBeforeRun, kNobody, originals_++, false});
  return true;
}

GOVPageList::GOPageIndexMap& GOVPageList::MapOf(std::int32_t visitor) {
  std::unique_ptr<GOPageIndexMap>& map = maps_[visitor];
  if (!map) map = std::make_unique<GOPageIndexMap>(*this, visitor);
  return *map;
}

// The slot of the page that the visitor sees at the index, or of the last that it sees; -1 when there is none.
std::int32_t GOVPageList::FindSlot(std::int32_t visitor, std::int32_t index) {
  if (index < 0) return -1;
  const GOPageIndexMap& map = MapOf(visitor);
  // Appending needs no Forget, since the map reads new entries on its next count.
  while (map.GetSeenCount() <= index && Extend()) {
  }
  const std::int32_t seen = map.GetSeenCount();
  return seen == 0 ? -1 : map.GetSlot(std::min(index, seen - 1));
}

void GOVPageList::NoteEdit(std::int32_t visitor, std::int32_t slot) {
  for (const auto& [reader, map] : maps_) map->Forget(slot);
  lastEditor_ = std::max(lastEditor_, visitor);
}

void GOVPageList::Insert(std::int32_t visitor, std::int32_t index, std::int32_t count) {
  // Goes directly behind the page seen before the index; index 0 asks for -1, gets -1 and so gives
  // slot 0. The cursor then steps back to the slot, or TakeNext would pass over the new pages.
  const std::int32_t slot = FindSlot(visitor, std::max(index, 0) - 1) + 1;
  while (cursor_ > slot) cursorPosition_ -= entries_[--cursor_].IsThere();
  entries_.insert(entries_.begin() + slot, count, {visitor, kNobody, -1, false});
  if (slot <= taken_) taken_ += count;
  NoteEdit(visitor, slot);
}

void GOVPageList::Remove(std::int32_t visitor, std::int32_t index) {
  // An index past the end removes the last page seen.
  const std::int32_t slot = FindSlot(visitor, index);
  if (slot < 0) return;
  // cursorPosition_ counts the pages there before the cursor, so a removal at or behind it changes
  // nothing.
  if (slot < cursor_) cursorPosition_ -= entries_[slot].IsThere();
  entries_[slot].removedBy = visitor;
  NoteEdit(visitor, slot);
}

const GOPageIndexMapBase* GOVPageList::GetMap(std::int32_t visitor) {
  // Null when no visitor behind this one has edited.
  return visitor >= lastEditor_ ? nullptr : &MapOf(visitor);
}

std::vector<GOVPageList::Page> GOVPageList::GetTaken() const {
  std::vector<Page> pages;
  std::int32_t position = 0;
  for (const Entry& entry : entries_) {
    if (!entry.IsThere()) continue;
    // A page taken and removed since is left out; positions are those of now, not of the taking.
    if (entry.taken) pages.push_back({position, entry.insertedBy, entry.original});
    ++position;
  }
  return pages;
}

std::optional<GOVPageList::Page> GOVPageList::TakeNext(std::int32_t lastOriginal) {
  // The cursor stays on the page it hands out and moves on at the next call. Originals are added
  // only up to lastOriginal.
  for (; cursor_ < GetSlotCount() || (originals_ <= lastOriginal && Extend());
       cursorPosition_ += entries_[cursor_++].IsThere()) {
    Entry& entry = entries_[cursor_];
    // After an insertion has moved the cursor back, pages already taken are met again and skipped.
    if (entry.taken || !entry.IsThere()) continue;
    entry.taken = true;
    taken_ = cursor_;
    return Page{cursorPosition_, entry.insertedBy, entry.original};
  }
  return std::nullopt;
}
