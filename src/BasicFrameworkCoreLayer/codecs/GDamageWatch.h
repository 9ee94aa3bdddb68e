#pragma once

#include <utility>

// Decoders bear damage: an image shows as far as its data go, with filler for the rest. Whoever stores for good what
// they deliver puts a watch around the reading, and hears of it.
class GDamageWatch {
 public:
  GDamageWatch() : outer_(std::exchange(innermost_, this)) {}
  GDamageWatch(const GDamageWatch&) = delete;
  GDamageWatch& operator=(const GDamageWatch&) = delete;
  ~GDamageWatch() { innermost_ = outer_; }
  bool HasSeenDamage() const { return hasSeenDamage_; }

  // For decoders: some of the bytes that are now read were lost. Costly tests are only worth it while somebody watches.
  static void Report() {
    if (innermost_) innermost_->hasSeenDamage_ = true;
  }
  static bool IsOn() { return innermost_; }

 private:
  static inline thread_local GDamageWatch* innermost_ = nullptr;
  GDamageWatch* outer_;
  bool hasSeenDamage_ = false;
};
