#pragma once

#include <cstdint>
#include <utility>

class GOCloneStrategy;

// Base of the records of a graphics state. A page makes millions of holders, all on one thread, so the count is a plain
// one. A copy starts a count of its own.
class GOStateRecord {
 public:
  virtual ~GOStateRecord();

 protected:
  GOStateRecord() = default;
  GOStateRecord(const GOStateRecord&) {}
  GOStateRecord& operator=(const GOStateRecord&) { return *this; }

 private:
  template <class T>
  friend class GOStateRef;
  void Destroy();

  std::uint32_t holders_ = 0;
};

// Holds a state record, never null. Copies share the record until one of them writes, so nobody sees another's change;
// == means the same record, which is the cheap way to know that nothing differs.
template <class T>
class GOStateRef {
 public:
  // A new record, from the arguments of one of its constructors.
  template <class... Args>
  static GOStateRef Make(Args&&... args) {
    return GOStateRef(new T(std::forward<Args>(args)...));
  }
  GOStateRef(const GOStateRef& other) noexcept : GOStateRef(other.record_) {}
  GOStateRef& operator=(const GOStateRef& other) noexcept {
    ++other.record_->holders_;
    Release(std::exchange(record_, other.record_));
    return *this;
  }
  ~GOStateRef() { Release(record_); }

  const T* Get() const { return static_cast<const T*>(record_); }
  const T* operator->() const { return Get(); }
  const T& operator*() const { return *Get(); }
  bool IsShared() const { return record_->holders_ > 1; }
  // The record for a change: a copy, with the same resources, when others hold it too.
  T& Write() {
    if (IsShared()) *this = Make(*Get());
    return *static_cast<T*>(record_);
  }
  // A new record whose resources went through the strategy.
  GOStateRef Clone(GOCloneStrategy& strategy) const { return Make(*Get(), strategy); }

  friend bool operator==(const GOStateRef& a, const GOStateRef& b) { return a.record_ == b.record_; }

 private:
  explicit GOStateRef(GOStateRecord* record) noexcept : record_(record) { ++record_->holders_; }
  static void Release(GOStateRecord* record) noexcept {
    if (--record->holders_ == 0) record->Destroy();
  }

  GOStateRecord* record_;
};
