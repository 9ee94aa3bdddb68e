/*
 * Reduces each curve to a small table with one entry per possible sample at construction, then
 * maps rows through these tables. A row is read into the caller's buffer, unpacked into samples_,
 * looked up and packed back over the same bytes, so the depth stays the same.
 */
#include "BasicFrameworkCoreLayer/images/GImageChannelDataRemap.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"

GImageChannelDataRemap::GImageChannelDataRemap(GInStreamRef source, const GImageLayout& layout,
                                               const GTable<const Curve*>& curves)
    : GImageStream(std::move(source), layout.GetRowBytes()), layout_(layout) {
  // The distance between neighbouring samples on the 16-bit scale: 257 for 8 bits, 4369 for 4
  // bits, 1 for 16 bits.
  const std::int32_t maxSample = layout.GetMaxSample(), step = 65535 / maxSample;
  // Bytes are cut; of the few values of shallower samples the nearest one is right.
  const std::int32_t rounding = layout.bits < 8 ? step / 2 : 0;
  for (std::int32_t i = 0; i < std::min(curves.GetCount(), layout.components); ++i) {
    // Added before the null check so that the index stays that of the component.
    std::vector<std::uint16_t>& results = results_.emplace_back();
    if (!curves[i]) continue;
    const Curve& curve = *curves[i];
    // The last index used is maxSample * step = 65535.
    if (curve.GetCount() != 65536) throw GSimpleException(GErrorCode::kInvalidData);
    for (std::int32_t sample = 0; sample <= maxSample; ++sample) {
      // A curve value of 40000 gives 155 at 8 bits, cut from 155.6; 43000 at 4 bits gives 10,
      // where cutting would give 9.
      results.push_back(static_cast<std::uint16_t>((curve[sample * step] + rounding) / step));
    }
  }
}

std::unique_ptr<GInStream> GImageChannelDataRemap::Clone() const {
  return CheckClone(std::unique_ptr<GImageStream>(new GImageChannelDataRemap(*this)));
}

std::int32_t GImageChannelDataRemap::ReadRow(std::uint8_t* out) {
  const std::int64_t read = ReadFully(GetSource(), out, layout_.GetRowBytes());
  const std::int64_t have = std::min<std::int64_t>(read * 8 / layout_.bits, layout_.GetRowSamples());
  const std::int32_t count = static_cast<std::int32_t>(have);
  const std::size_t components = static_cast<std::size_t>(layout_.components);
  // A row cut short may end within a pixel; its samples stay unmapped. Eight samples of three
  // components map six.
  const std::size_t wholePixels = static_cast<std::size_t>(count) / components * components;
  samples_.resize(static_cast<std::size_t>(count));
  layout_.Load(out, count, samples_.data());
  for (std::size_t component = 0; component < results_.size(); ++component) {
    if (results_[component].empty()) continue;
    const std::uint16_t* const results = results_[component].data();
    for (std::size_t i = component; i < wholePixels; i += components) samples_[i] = results[samples_[i]];
  }
  layout_.Store(samples_.data(), count, out);
  return static_cast<std::int32_t>(read);
}
