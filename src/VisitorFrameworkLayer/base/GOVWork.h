#pragma once

#include <memory>

// Working state of a visitor: caches, stacks, answers. A copy of the visitor finds it empty, so copy constructors stay
// the compiler's.
template <class T>
class GOVWork {
 public:
  GOVWork() = default;
  GOVWork(const GOVWork&) {}
  GOVWork& operator=(const GOVWork&) = delete;

  T& operator*() { return value_; }
  const T& operator*() const { return value_; }
  T* operator->() { return &value_; }
  const T* operator->() const { return &value_; }
  void Reset() { value_ = T{}; }

 private:
  T value_{};
};

// A visitor inside another one, or none. A copy of the outer one gets a clone.
template <class T>
class GOVOwned : public std::unique_ptr<T> {
 public:
  using std::unique_ptr<T>::unique_ptr;
  using std::unique_ptr<T>::operator=;
  GOVOwned() = default;
  GOVOwned(const GOVOwned& other) : std::unique_ptr<T>(other ? static_cast<T*>(other->Clone().release()) : nullptr) {}
};
