#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

class GNonCopyable {
 public:
  GNonCopyable(const GNonCopyable&) = delete;
  GNonCopyable& operator=(const GNonCopyable&) = delete;

 protected:
  GNonCopyable() = default;
  ~GNonCopyable() = default;
};

// Base of every object that several holders share. The count starts at 0; GSharedObject is the only handle that
// raises and lowers it, and the release that brings it back to 0 deletes the object. Copies of an object start a
// count of their own. Never put `this` into a handle inside a constructor: the object dies when that handle goes.
class GRefCount {
 public:
  GRefCount() = default;
  GRefCount(const GRefCount&) {}
  GRefCount& operator=(const GRefCount&) { return *this; }
  virtual ~GRefCount();

  void AddRef() const { count_.fetch_add(1, std::memory_order_relaxed); }
  void Release() const {
    if (count_.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
  }
  std::int32_t GetRefCount() const { return count_.load(std::memory_order_relaxed); }

 private:
  mutable std::atomic<std::int32_t> count_{0};
};

// Counted handle on a GRefCount object, or on nothing.
template <class T>
class GSharedObject {
 public:
  using element_type = T;

  GSharedObject() = default;
  GSharedObject(std::nullptr_t) {}
  explicit GSharedObject(T* object) : object_(object) { AddRef(); }
  GSharedObject(const GSharedObject& other) : object_(other.object_) { AddRef(); }
  GSharedObject(GSharedObject&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  GSharedObject(const GSharedObject<U>& other) : object_(other.Get()) {
    AddRef();
  }
  ~GSharedObject() {
    if (object_) object_->Release();
  }
  GSharedObject& operator=(GSharedObject other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  T* Get() const { return object_; }
  T* operator->() const { return object_; }
  T& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  void Reset() { *this = GSharedObject(); }

  friend bool operator==(const GSharedObject& a, const GSharedObject& b) { return a.object_ == b.object_; }
  friend bool operator==(const GSharedObject& a, const T* b) { return a.object_ == b; }

 private:
  void AddRef() const {
    if (object_) object_->AddRef();
  }
  T* object_ = nullptr;
};

template <class T>
struct std::hash<GSharedObject<T>> {
  std::size_t operator()(const GSharedObject<T>& handle) const noexcept { return std::hash<T*>()(handle.Get()); }
};

template <class T, class... Args>
GSharedObject<T> GMakeShared(Args&&... args) {
  return GSharedObject<T>(new T(std::forward<Args>(args)...));
}

// The process's one T: made on first use and never destroyed, so that it serves before main and after exit.
template <class T>
const T* GGetPermanent() {
  static const T* const object = [] {
    const T* made = new T;
    made->AddRef();
    return made;
  }();
  return object;
}

// Shared ownership of objects that carry no count of their own.
template <class T>
using GSmartPtr = std::shared_ptr<T>;

template <class A, class B>
struct GPair {
  A first{};
  B second{};
  bool operator==(const GPair&) const = default;
};

enum class GTriState : std::int32_t { kOff = 0, kOn = 1, kUndefined = 2 };

// Message of signals that only say that something happened.
struct GEmptyMessage {};
