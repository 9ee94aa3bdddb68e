#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "pdf-core/native/GANativeValue.h"

// The entries of a dictionary in the slot order of GDict, at a fraction of its memory: entries lie side by side, and
// the slots are worked out only when the order matters. Same hash, same sizes, same places, same order.
class GANativeDictTable {
 public:
  struct Entry {
    GInternedName key;
    GANativeValue value;
  };

  std::int32_t GetCount() const { return static_cast<std::int32_t>(entries_.size()); }
  Entry* Find(const GInternedName& key);
  const Entry* Find(const GInternedName& key) const { return const_cast<GANativeDictTable*>(this)->Find(key); }
  // Replaces the value of a present key.
  void Put(const GInternedName& key, GANativeValue value);
  bool Remove(const GInternedName& key);
  void RemoveAll();  // keeps the size

  // Entries in storage order, for work where order is of no account.
  std::vector<Entry>& GetEntries() { return entries_; }
  const std::vector<Entry>& GetEntries() const { return entries_; }

  // Slots as in GDict. The entry in a slot, or null.
  std::int32_t GetSize() const;
  Entry* GetSlot(std::int32_t slot);
  // Visits the entries in slot order; a small table keeps no slots for that.
  template <class F>
  void ForEachInOrder(F&& visit) const {
    std::array<std::uint32_t, kSecondSize> small;
    for (const std::uint32_t slot : GetSlots(small)) {
      if (slot && slot != kRemoved) visit(entries_[slot - 1]);
    }
  }

 private:
  static constexpr std::uint32_t kRemoved = 0xFFFFFFFF;  // free, but searches go on behind it

  static constexpr std::size_t kFirstSize = 7, kSecondSize = 23;

  // The table's own, or those made in `small`.
  std::span<const std::uint32_t> GetSlots(std::array<std::uint32_t, kSecondSize>& small) const;
  void EnsureSlots() const;
  void Grow() const;
  std::int32_t FindIndex(const GInternedName& key) const;
  std::uint32_t FindSlotOf(const GInternedName& key) const;
  void Place(std::span<std::uint32_t> slots, std::uint32_t index) const;

  std::vector<Entry> entries_;
  mutable std::vector<std::uint32_t> slots_;  // index + 1, 0 for free; empty while entries were only ever added
};
