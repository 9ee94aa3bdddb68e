#pragma once

#include <cstddef>
#include <span>

struct GPrInitializeInfo;

// The steps of a start, in order. Those that ran are undone in reverse order: by Stop, or at once when one throws.
class GPrStartChain {
 public:
  struct Step {
    void (*start)(const GPrInitializeInfo& info);  // either may be null
    void (*stop)();
  };
  template <std::size_t kCount>
  explicit constexpr GPrStartChain(const Step (&steps)[kCount]) : steps_(steps) {}

  void Start(const GPrInitializeInfo& info);
  // What a step throws is dropped: the others have to go on.
  void Stop();

 private:
  std::span<const Step> steps_;
  std::size_t done_ = 0;
};
