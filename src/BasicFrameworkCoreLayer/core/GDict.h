#pragma once

#include <cstdint>
#include <type_traits>
#include <utility>
#include <vector>

// First size of the library's list of hash-table sizes that is at least n.
std::int32_t GHashTableNextSize(std::int32_t n);

// Hash and equality of a key type. Types with a `Hash()` member or of plain numbers and pointers need nothing more;
// others specialise this beside their definition.
template <class K>
struct GDictTraits {
  static std::uint32_t Hash(const K& key) {
    if constexpr (std::is_pointer_v<K>) {
      return static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(key));
    } else if constexpr (std::is_integral_v<K> || std::is_enum_v<K>) {
      return static_cast<std::uint32_t>(key);
    } else {
      return key.Hash();
    }
  }
  static bool Equal(const K& a, const K& b) { return a == b; }
};

template <class T>
class GSharedObject;
template <class T>
struct GDictTraits<GSharedObject<T>> {  // by identity
  static std::uint32_t Hash(const GSharedObject<T>& key) { return GDictTraits<T*>::Hash(key.Get()); }
  static bool Equal(const GSharedObject<T>& a, const GSharedObject<T>& b) { return a.Get() == b.Get(); }
};

// Hash table whose slot order is behaviour: dictionaries, settings and reports are written in it. Each slot counts the
// keys whose home it is, so a search ends without meeting a free slot and a removal leaves no mark. Walk it with
// begin() and end(); removing during a walk is allowed, putting is not.
template <class K, class V>
class GDict {
 public:
  struct Slot {
    K key{};
    [[no_unique_address]] V value{};

    bool IsUsed() const { return (probe_ & kUsed) != 0; }

   private:
    friend class GDict;
    static constexpr std::uint32_t kUsed = 0x80000000u;
    std::uint32_t probe_ = 0;  // top bit: in use; the rest: number of keys whose home this is
    std::uint32_t home_ = 0;   // of the key in this slot
  };

  template <class S>
  class Iterator {
   public:
    Iterator(S* at, S* end) : at_(at), end_(end) { SkipFree(); }
    S& operator*() const { return *at_; }
    S* operator->() const { return at_; }
    Iterator& operator++() {
      ++at_;
      SkipFree();
      return *this;
    }
    bool operator==(const Iterator& other) const { return at_ == other.at_; }

   private:
    void SkipFree() {
      while (at_ != end_ && !at_->IsUsed()) ++at_;
    }
    S* at_;
    S* end_;
  };
  using iterator = Iterator<Slot>;
  using const_iterator = Iterator<const Slot>;

  explicit GDict(std::int32_t sizeHint = 7) : slots_(static_cast<std::size_t>(GHashTableNextSize(sizeHint))) {}
  GDict(const GDict&) = default;
  GDict& operator=(const GDict&) = default;
  GDict(GDict&& other) : GDict() { Swap(other); }
  GDict& operator=(GDict&& other) {
    if (this != &other) {
      GDict taken(std::move(other));
      Swap(taken);
    }
    return *this;
  }

  std::int32_t GetCount() const { return count_; }
  bool IsEmpty() const { return count_ == 0; }
  std::int32_t GetSize() const { return static_cast<std::int32_t>(slots_.size()); }

  V* Find(const K& key) {
    const std::int32_t slot = FindSlot(key);
    return slot < 0 ? nullptr : &slots_[slot].value;
  }
  const V* Find(const K& key) const { return const_cast<GDict*>(this)->Find(key); }
  bool Contains(const K& key) const { return FindSlot(key) >= 0; }

  // Slot of the key, or -1.
  std::int32_t FindSlot(const K& key) const {
    const Slot* const begin = slots_.data();
    const Slot* const end = begin + slots_.size();
    const std::uint32_t home = GetHome(key);
    const Slot* at = begin + home;
    for (std::uint32_t left = at->probe_ & ~Slot::kUsed; left;) {
      if (at->home_ == home && at->IsUsed()) {
        if (GDictTraits<K>::Equal(at->key, key)) return static_cast<std::int32_t>(at - begin);
        --left;
      }
      if (++at == end) at = begin;
    }
    return -1;
  }
  const Slot& GetSlot(std::int32_t slot) const { return slots_[slot]; }
  Slot& GetSlot(std::int32_t slot) { return slots_[slot]; }

  // Home of the key and its slot; when the key is absent, the complement of the home and the slot where it must go.
  std::int32_t FindInsertSlot(const K& key, std::int32_t& slot) const {
    const std::int32_t home = static_cast<std::int32_t>(GetHome(key));
    slot = FindSlot(key);
    if (slot >= 0) return home;
    slot = FindFreeSlot(home);
    return ~home;
  }

  // Replaces the value of a present key.
  V& Put(K key, V value) {
    std::int32_t slot;
    const std::int32_t home = FindInsertSlot(key, slot);
    if (home >= 0) {
      slots_[slot].value = std::move(value);
      return slots_[slot].value;
    }
    Slot& target = slots_[slot];
    ++slots_[~home].probe_;
    target.probe_ |= Slot::kUsed;
    target.home_ = static_cast<std::uint32_t>(~home);
    target.key = std::move(key);
    target.value = std::move(value);
    if (++count_ < GetSize() * 3LL / 4) return target.value;
    const K stored = target.key;
    Grow();
    return *Find(stored);
  }
  // The value of the key, made by default when absent.
  V& operator[](const K& key) {
    if (V* value = Find(key)) return *value;
    return Put(key, V{});
  }

  bool Remove(const K& key) {
    const std::int32_t slot = FindSlot(key);
    if (slot < 0) return false;
    RemoveSlot(slot);
    return true;
  }
  void RemoveSlot(std::int32_t slot) {
    Slot& target = slots_[slot];
    --slots_[target.home_].probe_;
    target.probe_ &= ~Slot::kUsed;
    --count_;
    [[maybe_unused]] const K key =
        std::exchange(target.key, K{});  // destroyed last: their destructors may come back here
    [[maybe_unused]] const V value = std::exchange(target.value, V{});
  }
  // Keeps the size.
  void RemoveAll() {
    std::vector<Slot> old(slots_.size());
    old.swap(slots_);
    count_ = 0;
  }

  iterator begin() { return iterator(slots_.data(), slots_.data() + slots_.size()); }
  iterator end() { return iterator(slots_.data() + slots_.size(), slots_.data() + slots_.size()); }
  const_iterator begin() const { return const_iterator(slots_.data(), slots_.data() + slots_.size()); }
  const_iterator end() const { return const_iterator(slots_.data() + slots_.size(), slots_.data() + slots_.size()); }

  void Swap(GDict& other) noexcept {
    slots_.swap(other.slots_);
    std::swap(count_, other.count_);
  }

 private:
  std::uint32_t GetHome(const K& key) const {
    return GDictTraits<K>::Hash(key) % static_cast<std::uint32_t>(slots_.size());
  }
  std::int32_t FindFreeSlot(std::int32_t home) const {
    std::int32_t at = home;
    while (slots_[at].IsUsed()) {
      if (++at == GetSize()) at = 0;
    }
    return at;
  }
  void Grow() {
    std::vector<Slot> old(static_cast<std::size_t>(GHashTableNextSize(2 * GetSize())));
    old.swap(slots_);
    for (Slot& from : old) {
      if (!from.IsUsed()) continue;
      const std::uint32_t home = GetHome(from.key);
      Slot& to = slots_[FindFreeSlot(static_cast<std::int32_t>(home))];
      ++slots_[home].probe_;
      to.probe_ |= Slot::kUsed;
      to.home_ = home;
      to.key = std::move(from.key);
      to.value = std::move(from.value);
    }
  }

  std::vector<Slot> slots_;
  std::int32_t count_ = 0;
};

// The same table without values.
template <class K>
class GSet {
  struct Nothing {};

 public:
  explicit GSet(std::int32_t sizeHint = 7) : keys_(sizeHint) {}

  std::int32_t GetCount() const { return keys_.GetCount(); }
  bool IsEmpty() const { return keys_.IsEmpty(); }
  bool Contains(const K& key) const { return keys_.Contains(key); }
  // False when the key was there.
  bool Add(K key) {
    if (keys_.Contains(key)) return false;
    keys_.Put(std::move(key), Nothing{});
    return true;
  }
  bool Remove(const K& key) { return keys_.Remove(key); }
  void RemoveAll() { keys_.RemoveAll(); }

  // Walks the slots; the element's `key` is the member of the set.
  auto begin() const { return keys_.begin(); }
  auto end() const { return keys_.end(); }

 private:
  GDict<K, Nothing> keys_;
};
