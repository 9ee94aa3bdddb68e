/*
 * Holds elements in a std::vector and keeps a linked list of the iterators now walking it. Single
 * insertions and removals report their index to that list, and each iterator shifts its own index
 * to suit. An iterator enters the list when it is made and leaves it when it is destroyed;
 * RemoveAll, which the table's destructor calls, cuts the iterators loose, so they may outlive the
 * table. Nothing here locks, so threads that share a table must take turns.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <type_traits>
#include <utility>
#include <vector>

template <class T>
class GTableIterator;

// The library's growable array. Walks that may meet insertions or removals use GTableIterator, which the table keeps
// up to date: no element is skipped, none is visited twice. Plain walks use begin() and end().
template <class T>
class GTable {
  // std::vector<bool> has no addressable elements.
  struct Cell {
    bool value;
  };
  using Stored = std::conditional_t<std::is_same_v<T, bool>, Cell, T>;

 public:
  using value_type = T;

  GTable() = default;
  GTable(std::initializer_list<T> values) {
    Reserve(static_cast<std::int32_t>(values.size()));
    for (const T& value : values) Append(value);
  }
  // Copying and moving transfer the elements alone. Iterators stay with the table they were made
  // for.
  GTable(const GTable& other) : items_(other.items_) {}
  GTable(GTable&& other) noexcept : items_(std::move(other.items_)) { other.items_.clear(); }
  GTable& operator=(const GTable& other) {
    if (this != &other) items_ = other.items_;
    return *this;
  }
  GTable& operator=(GTable&& other) noexcept {
    if (this != &other) {
      items_ = std::move(other.items_);
      other.items_.clear();
    }
    return *this;
  }
  ~GTable() { RemoveAll(); }

  std::int32_t GetCount() const { return static_cast<std::int32_t>(items_.size()); }
  bool IsEmpty() const { return items_.empty(); }
  std::int32_t GetCapacity() const { return static_cast<std::int32_t>(items_.capacity()); }
  void Reserve(std::int32_t count) { items_.reserve(static_cast<std::size_t>(count)); }

  T& operator[](std::int32_t index) { return begin()[index]; }
  const T& operator[](std::int32_t index) const { return begin()[index]; }
  // The table must not be empty.
  T& GetLast() { return end()[-1]; }
  const T& GetLast() const { return end()[-1]; }

  T* begin() { return Cast(items_.data()); }
  T* end() { return begin() + items_.size(); }
  const T* begin() const { return Cast(items_.data()); }
  const T* end() const { return begin() + items_.size(); }

  // The value comes by copy or move, so one of the table's own elements can be passed although
  // push_back may move the storage.
  T& Append(T value) {
    items_.push_back(Stored{std::move(value)});
    if (iterators_) OnInserted(GetCount() - 1);
    return GetLast();
  }
  // 0 <= index <= count.
  T& InsertAt(std::int32_t index, T value) {
    items_.insert(items_.begin() + index, Stored{std::move(value)});
    if (iterators_) OnInserted(index);
    return (*this)[index];
  }
  void AppendArray(const T* values, std::int32_t count) {
    if (count < 1) return;
    if (values >= begin() && values < end()) {  // our own elements may move while we grow
      GTable copy;
      copy.AppendArray(values, count);
      AppendArray(copy.begin(), count);
      return;
    }
    const std::size_t needed = items_.size() + static_cast<std::size_t>(count);
    // At least doubles, so that many small additions don't move the storage each time: a full
    // table of 8 that gets 1 more reserves 16, not 9.
    if (needed > items_.capacity()) items_.reserve(std::max(needed, 2 * items_.capacity()));
    for (std::int32_t i = 0; i < count; ++i) Append(values[i]);
  }
  void AppendTable(const GTable& other) { AppendArray(other.begin(), other.GetCount()); }

  void RemoveAt(std::int32_t index) {
    [[maybe_unused]] const Stored removed =
        std::move(items_[static_cast<std::size_t>(index)]);  // destroyed when the table is in order
    items_.erase(items_.begin() + index);
    if (iterators_) OnRemoved(index);
  }
  void RemoveLast() {
    if (!items_.empty()) RemoveAt(GetCount() - 1);
  }
  // New elements are value-initialised.
  void SetCount(std::int32_t count) {
    while (iterators_ && GetCount() > count) RemoveLast();
    items_.resize(static_cast<std::size_t>(std::max(count, 0)));
  }

  std::int32_t Find(const T& value) const {
    const T* at = std::find(begin(), end(), value);
    return at == end() ? -1 : static_cast<std::int32_t>(at - begin());
  }
  bool Contains(const T& value) const { return Find(value) >= 0; }
  // False when an equal element was there.
  bool AddUnique(T value) {
    if (Contains(value)) return false;
    Append(std::move(value));
    return true;
  }
  // Removes one element equal to the value: the one a live iterator stands on, if any, else the first.
  bool RemoveValue(const T& value) {
    for (GTableIterator<T>* i = iterators_; i; i = i->next_) {
      if (i->state_ == GTableIterator<T>::kPositioned && i->index_ >= 0 && i->index_ < GetCount() &&
          (*this)[i->index_] == value) {
        RemoveAt(i->index_);
        return true;
      }
    }
    const std::int32_t index = Find(value);
    if (index < 0) return false;
    RemoveAt(index);
    return true;
  }

  // Keeps the storage and the iterators.
  void Clear() {
    while (!items_.empty()) items_.pop_back();
  }
  // Gives the storage back and ends every walk in progress.
  void RemoveAll() {
    Clear();
    items_ = std::vector<Stored>();
    for (GTableIterator<T>* i = iterators_; i;) {
      GTableIterator<T>* next = i->next_;
      // With no table, Next returns false and the iterator's destructor leaves the list alone.
      i->table_ = nullptr;
      i->next_ = nullptr;
      i->index_ = -1;
      i->state_ = GTableIterator<T>::kDetached;
      i = next;
    }
    iterators_ = nullptr;
  }

  bool operator==(const GTable& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

 private:
  friend class GTableIterator<T>;

  // Changes the type for bool alone, where a Cell stands for its one member; otherwise Stored is
  // T.
  static T* Cast(Stored* data) { return reinterpret_cast<T*>(data); }
  static const T* Cast(const Stored* data) { return reinterpret_cast<const T*>(data); }

  // An iterator moves along when the new element lands at or before its own. After a removal it
  // stands beside a gap, and what is inserted into the gap counts as passed: forward, element 2
  // goes and the index becomes 1; an insertion at 2 makes it 2, and Next goes on to 3, the old
  // successor.
  void OnInserted(std::int32_t at) {
    for (GTableIterator<T>* i = iterators_; i; i = i->next_) {
      const bool removed = i->state_ == GTableIterator<T>::kRemoved;
      const std::int32_t limit = !removed ? i->index_ : i->reverse_ ? i->index_ - 1 : i->index_ + 1;
      if (at <= limit) ++i->index_;
    }
  }
  // Leaves the index where Next finds the right neighbour. If element 2 goes, a forward walk steps
  // back to 1 and Next gives 2, the former 3; a reverse walk stays at 2 and Next gives 1.
  void OnRemoved(std::int32_t at) {
    for (GTableIterator<T>* i = iterators_; i; i = i->next_) {
      if (at < i->index_) {
        --i->index_;
      } else if (at == i->index_) {
        i->state_ = GTableIterator<T>::kRemoved;
        i->index_ = i->reverse_ ? at : at - 1;
      }
    }
  }

  std::vector<Stored> items_;
  // Head of the list of live iterators, the newest first. They are linked through next_ and not
  // owned.
  GTableIterator<T>* iterators_ = nullptr;
};

// Walks a table that may change meanwhile:
//   for (GTableIterator<T> i(table); i.Next();) Use(i.Get());
template <class T>
class GTableIterator {
 public:
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"  // the destructor takes it out again
#endif
  // Starts one place outside the table, before the first element or behind the last, so Next must
  // come before Get.
  explicit GTableIterator(GTable<T>& table, bool reverse = false)
      : table_(&table), reverse_(reverse), index_(reverse ? table.GetCount() : -1), next_(table.iterators_) {
    table.iterators_ = this;
  }
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic pop
#endif
  // The table's list holds the address of this very object, so it can't be copied.
  GTableIterator(const GTableIterator&) = delete;
  GTableIterator& operator=(const GTableIterator&) = delete;
  ~GTableIterator() {
    if (!table_) return;
    GTableIterator** link = &table_->iterators_;
    while (*link != this) link = &(*link)->next_;
    *link = next_;
  }

  bool Next() {
    if (!table_) return false;
    state_ = kPositioned;
    const std::int32_t count = table_->GetCount();
    if (reverse_) {
      // Clear leaves iterators as they are, so the index may lie beyond the count and is cut down
      // to it first.
      index_ = std::min(index_, count) - 1;
      if (index_ < 0) index_ = -1;
      return index_ >= 0;
    }
    index_ = std::min(index_ + 1, count);
    return index_ < count;
  }
  // Valid after Next returned true and while IsPositioned holds. Once the element is removed, the
  // index means a neighbour, or -1 when a forward walk lost the first one.
  T& Get() const { return (*table_)[index_]; }
  std::int32_t GetIndex() const { return index_; }
  // False when the element it stood on was removed.
  bool IsPositioned() const { return state_ == kPositioned; }

 private:
  friend class GTable<T>;
  enum State { kPositioned, kDetached, kRemoved };

  GTable<T>* table_;
  bool reverse_;
  std::int32_t index_;
  State state_ = kPositioned;
  GTableIterator* next_;
};
