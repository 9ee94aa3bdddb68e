#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// Starts and stops a module for all its users together: the steps run once, at the first start, and are undone in
// reverse order at the last stop. When a step throws, those before it are undone and the start counts for nothing.
class GModuleStart {
 public:
  struct Step {
    void (*start)();  // either may be null
    void (*stop)();
  };
  template <std::size_t kCount>
  explicit constexpr GModuleStart(const Step (&steps)[kCount]) : steps_(steps) {}

  void Start();
  // Surplus stops do nothing. What a step throws is dropped: the others have to go on.
  void Stop();
  bool IsRunning() const { return count_ > 0; }

 private:
  void Undo(std::size_t count);

  std::span<const Step> steps_;
  std::int32_t count_ = 0;
};
