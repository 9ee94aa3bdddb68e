/*
 * Keeps the entries in a plain vector and, beside it, a hash table of slots that lead to them. The
 * slots are built late, for searches among many keys, for removing and for walks by slot; from
 * then on Put and Remove keep both in step. Since walks show the order of the slots, building them
 * late must give the same places as adding the entries one by one.
 */
#include "pdf-core/native/GANativeDictTable.h"

#include <algorithm>
#include <utility>

#include "pdf-core/native/GAObjectNativeImp.h"

namespace {

constexpr std::size_t kLinearSearch = 12;  // fewer keys are compared one by one

// Rounds down: 11 slots take 8 entries before they grow. So a place is left for Place to stop at.
constexpr std::size_t GetLimit(std::size_t size) { return size * 3 / 4; }

}  // namespace

// Puts an entry into the first free slot from its home on.
void GANativeDictTable::Place(std::span<std::uint32_t> slots, std::uint32_t index) const {
  // The key must not be in the slots yet, as nothing is compared here.
  std::size_t at = entries_[index].key.Hash() % static_cast<std::uint32_t>(slots.size());
  while (slots[at] && slots[at] != kRemoved) {
    if (++at == slots.size()) at = 0;
  }
  // One more than the index, since 0 means free.
  slots[at] = index + 1;
}

// The slots that result from adding the entries one after another.
void GANativeDictTable::EnsureSlots() const {
  if (!slots_.empty()) return;
  slots_.assign(kFirstSize, 0);
  for (std::uint32_t i = 0; i < entries_.size(); ++i) {
    Place(slots_, i);
    // The same moment as in Put, or the places would differ.
    if (i + 1 >= GetLimit(slots_.size())) Grow();
  }
}

void GANativeDictTable::Grow() const {
  std::vector<std::uint32_t> old(
      static_cast<std::size_t>(GHashTableNextSize(2 * static_cast<std::int32_t>(slots_.size()))), 0);
  old.swap(slots_);
  // Goes by old slots, not by entries, as this decides collisions. Marks of removed entries are
  // dropped.
  for (const std::uint32_t slot : old) {
    if (slot && slot != kRemoved) Place(slots_, slot - 1);
  }
}

std::span<const std::uint32_t> GANativeDictTable::GetSlots(std::array<std::uint32_t, kSecondSize>& small) const {
  if (entries_.size() >= GetLimit(kSecondSize)) EnsureSlots();
  if (!slots_.empty()) return slots_;
  std::array<std::uint32_t, kFirstSize> first{};
  std::uint32_t index = 0;
  for (; index < entries_.size() && index < GetLimit(kFirstSize); ++index) Place(first, index);
  // The copy returns its end, so the span covers just the first kFirstSize slots of the buffer.
  if (index < GetLimit(kFirstSize)) return {small.begin(), std::copy(first.begin(), first.end(), small.begin())};
  // Does what Grow would do, without storing slots for a small dictionary.
  small.fill(0);
  for (const std::uint32_t slot : first) {
    if (slot) Place(small, slot - 1);
  }
  for (; index < entries_.size(); ++index) Place(small, index);
  return small;
}

std::uint32_t GANativeDictTable::FindSlotOf(const GInternedName& key) const {
  std::size_t at = key.Hash() % slots_.size();
  // Removed slots don't end the search, as entries may lie behind them. Counting ends it when no
  // slot is free.
  for (std::size_t left = slots_.size(); left && slots_[at]; --left) {
    if (slots_[at] != kRemoved && entries_[slots_[at] - 1].key == key) return static_cast<std::uint32_t>(at);
    if (++at == slots_.size()) at = 0;
  }
  return kRemoved;
}

std::int32_t GANativeDictTable::FindIndex(const GInternedName& key) const {
  if (entries_.size() <= kLinearSearch) {
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      if (entries_[i].key == key) return static_cast<std::int32_t>(i);
    }
    return -1;
  }
  EnsureSlots();
  const std::uint32_t slot = FindSlotOf(key);
  return slot == kRemoved ? -1 : static_cast<std::int32_t>(slots_[slot] - 1);
}

GANativeDictTable::Entry* GANativeDictTable::Find(const GInternedName& key) {
  const std::int32_t index = FindIndex(key);
  return index < 0 ? nullptr : &entries_[static_cast<std::size_t>(index)];
}

void GANativeDictTable::Put(const GInternedName& key, GANativeValue value) {
  if (Entry* entry = Find(key)) {
    std::swap(entry->value, value);  // the old value goes when the table is in order
    return;
  }
  if (entries_.empty()) entries_.reserve(3);  // few have less
  entries_.push_back({key, std::move(value)});
  if (slots_.empty()) return;
  Place(slots_, static_cast<std::uint32_t>(entries_.size() - 1));
  if (entries_.size() >= GetLimit(slots_.size())) Grow();
}

bool GANativeDictTable::Remove(const GInternedName& key) {
  const std::int32_t found = FindIndex(key);
  if (found < 0) return false;
  // Needed before the vector changes its order, which would lead to other places.
  EnsureSlots();
  slots_[FindSlotOf(key)] = kRemoved;
  const std::size_t index = static_cast<std::size_t>(found), last = entries_.size() - 1;
  // Keeps the old value alive until the table is in order.
  const Entry removed = std::move(entries_[index]);
  if (index != last) {
    // The last entry fills the gap: with index 1 of 4 removed, the slot that held 4 now holds 2.
    slots_[FindSlotOf(entries_[last].key)] = static_cast<std::uint32_t>(index + 1);
    entries_[index] = std::move(entries_[last]);
  }
  entries_.pop_back();
  return true;
}

void GANativeDictTable::RemoveAll() {
  EnsureSlots();
  // The size stays as it had grown.
  slots_.assign(slots_.size(), 0);
  std::vector<Entry>().swap(entries_);
}

std::int32_t GANativeDictTable::GetSize() const {
  EnsureSlots();
  return static_cast<std::int32_t>(slots_.size());
}

GANativeDictTable::Entry* GANativeDictTable::GetSlot(std::int32_t slot) {
  EnsureSlots();
  const std::uint32_t value = slots_[static_cast<std::size_t>(slot)];
  return value && value != kRemoved ? &entries_[value - 1] : nullptr;
}
