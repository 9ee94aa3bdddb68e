#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

// The planes of the layers of one rendering. Fresh memory is dear, so a plane that is given up waits here for the next
// layer. The pool outlives its planes.
class GprPlanePool {
 public:
  class Return {
   public:
    Return() : Return(nullptr, 0) {}
    Return(GprPlanePool* pool, std::int32_t sizeClass) : pool_(pool), sizeClass_(sizeClass) {}
    void operator()(double* values) const noexcept;

   private:
    GprPlanePool* pool_;
    std::int32_t sizeClass_;
  };
  using Plane = std::unique_ptr<double[], Return>;

  // With room for that many values, which are not set. Throws GprCode::kTooComplex when too many are in use.
  Plane Take(std::int64_t count);

 private:
  static constexpr std::int32_t kSizeClasses = 29;  // class n holds 2^n values
  static constexpr std::size_t kMostWaiting = 16;   // of each class

  struct Shelf {
    std::array<std::unique_ptr<double[]>, kMostWaiting> planes;
    std::size_t count = 0;
  };
  std::array<Shelf, kSizeClasses> shelves_;
  std::int64_t inUse_ = 0, waiting_ = 0;  // values
};
