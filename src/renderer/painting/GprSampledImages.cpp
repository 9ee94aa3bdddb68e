/*
 * Copies the pixels of a finished layer into a map, and from there into a later layer that asks
 * with the same key. An entry is one flat array with all colours first, then all shapes, then all
 * opacities. Keep() and Find() have to agree on that order and on the size.
 */
#include "renderer/painting/GprSampledImages.h"

#include <algorithm>

#include "renderer/pixels/GprLayer.h"

bool GprSampledImages::Find(const Key& key, GprLayer& layer) const {
  const auto found = known_.find(key);
  if (found == known_.end()) return false;
  const GIntRect& bounds = layer.GetBounds();
  const std::int64_t pixels = bounds.GetPixelCount(), colors = pixels * layer.GetInfo().GetChannelCount();
  // An entry of another size is no match, and the layer is still untouched here. 100 pixels of 3
  // channels take 300 + 200 values.
  if (std::ssize(found->second) != colors + 2 * pixels) return false;
  layer.MarkAllPainted();
  const GprPixelRef all = layer.GetPixels(bounds.x0, bounds.y0);
  const double* const values = found->second.data();
  std::copy_n(values, colors, all.colors);
  std::copy_n(values + colors, pixels, all.shapes);
  std::copy_n(values + colors + pixels, pixels, all.opacities);
  return true;
}

void GprSampledImages::Keep(Key key, const GprLayer& layer) {
  constexpr std::int64_t kMostValues = 8 << 20;
  const GIntRect& bounds = layer.GetBounds();
  const std::int64_t pixels = bounds.GetPixelCount(), colors = pixels * layer.GetInfo().GetChannelCount();
  // The limit is for all entries together: 8,388,608 doubles, or 64 MiB. Nothing is dropped to
  // make room, so what comes too late is simply not kept.
  if (!keepsMore_ || values_ + colors + 2 * pixels > kMostValues) return;
  const GprPixelRef all = layer.GetPixels(bounds.x0, bounds.y0);
  std::vector<double>& values = known_[std::move(key)];
  values.reserve(colors + 2 * pixels);
  values.assign(all.colors, all.colors + colors);
  values.insert(values.end(), all.shapes, all.shapes + pixels);
  values.insert(values.end(), all.opacities, all.opacities + pixels);
  values_ += std::ssize(values);
}
