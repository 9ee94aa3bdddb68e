/*
 * Hands out planes whose sizes are powers of two and takes them back through the deleter of their
 * pointer. Take prefers a waiting plane to fresh memory; the deleter shelves a plane or frees it.
 * Both count in rounded sizes, so inUse_ and waiting_ must change by the same amount on either
 * side.
 */
#include "renderer/pixels/GprPlanePool.h"

#include <algorithm>
#include <bit>

#include "renderer/GprException.h"

GprPlanePool::Plane GprPlanePool::Take(std::int64_t count) {
  constexpr std::int64_t kMostValuesInUse = std::int64_t{1} << (kSizeClasses - 1), kSmallest = 256;
  // 300 values give bit_width(299) = 9 and so a plane of 512, while 256 values get just 256.
  const auto sizeClass = static_cast<std::int32_t>(std::bit_width(std::uint64_t(std::max(count, kSmallest) - 1)));
  if (count > kMostValuesInUse || inUse_ + (std::int64_t{1} << sizeClass) > kMostValuesInUse) {
    throw GprSimpleException(GprCode::kTooComplex);
  }
  const std::int64_t size = std::int64_t{1} << sizeClass;
  Shelf& shelf = shelves_[sizeClass];
  std::unique_ptr<double[]> values;
  if (shelf.count > 0) {
    values = std::move(shelf.planes[--shelf.count]);
    waiting_ -= size;
  } else {
    values = std::make_unique_for_overwrite<double[]>(size);
  }
  inUse_ += size;
  return Plane(values.release(), Return(this, sizeClass));
}

void GprPlanePool::Return::operator()(double* values) const noexcept {
  constexpr std::int64_t kMostValuesWaiting = 1 << 24;
  std::unique_ptr<double[]> plane(values);
  const std::int64_t size = std::int64_t{1} << sizeClass_;
  Shelf& shelf = pool_->shelves_[sizeClass_];
  pool_->inUse_ -= size;
  // The local unique_ptr frees the plane on this way out.
  if (shelf.count == kMostWaiting || pool_->waiting_ + size > kMostValuesWaiting) return;
  shelf.planes[shelf.count++] = std::move(plane);
  pool_->waiting_ += size;
}
