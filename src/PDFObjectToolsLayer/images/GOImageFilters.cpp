/*
 * Stages of a chain in which each one pulls pixels from the stage above it, changes them and hands
 * them on as interleaved doubles. SetSource has to come before the first read: there the stages
 * for special spaces check the space they are given, and the cropping stage works out its size.
 * ReadRow may deliver fewer pixels than asked for and answers false when it has none. Rewinding or
 * changing the source must also reset what a stage remembers about its position or its earlier
 * results.
 */
#include "PDFObjectToolsLayer/images/GOImageFilters.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

// Gives 4096 places. For four components in and three out, each place takes 7 doubles, so the
// table has 28672 doubles or 229376 bytes.
constexpr int kKnownPixelBits = 12;

// Works on the bits of the doubles, so 0.0 and -0.0 may get different places although they are
// equal. That costs an evaluation but gives no wrong result.
std::size_t PlaceOfPixel(const double* pixel, std::int32_t components) {
  constexpr std::uint64_t kGoldenRatio = 0x9E3779B97F4A7C15u;
  std::uint64_t hash = 0;
  for (std::int32_t i = 0; i < components; ++i) {
    hash = (hash ^ std::bit_cast<std::uint64_t>(pixel[i])) * kGoldenRatio;
    // A product carries changes only upwards, so the upper half is folded into the lower one
    // before the next component.
    hash ^= hash >> 32;
  }
  // The product comes before the shift, which keeps the top 12 bits: a place from 0 to 4095.
  return hash * kGoldenRatio >> (64 - kKnownPixelBits);
}

// `change(component, range, value)` for every value of the next pixels.
template <class Change>
bool ChangeEachValue(GOImageFilter& source, GTable<double>& values, std::int32_t count, Change change) {
  if (!source.ReadRow(values, count)) return false;
  GTable<GOColorRange> ranges;
  const std::int32_t components = source.GetColorSpace()->GetComponentRanges(ranges);
  for (std::int32_t c = 0; c < components; ++c) {
    // One component is walked through all pixels at a time: with three components, c = 1 visits
    // the values 1, 4, 7 and so on.
    for (std::int32_t i = c; i < values.GetCount(); i += components) change(c, ranges[c], values[i]);
  }
  return true;
}

}  // namespace

GOImageFunctionFilter::GOImageFunctionFilter(const GFunction& function, const GOColorSpaceRef& target,
                                             std::int32_t leastBits)
    : function_(&function), target_(target), leastBits_(leastBits) {}

void GOImageFunctionFilter::SetSource(std::unique_ptr<GOImageFilter> upstream) {
  // Stored results hold for one function and one number of components. The emptied table is also
  // what makes the resize in ReadRow fill it with NaN again.
  known_.clear();
  GOImageChainingFilter::SetSource(std::move(upstream));
}

std::int32_t GOImageFunctionFilter::GetBitsPerComponent() const {
  return std::max(GetUpstream().GetBitsPerComponent(), leastBits_);
}

bool GOImageFunctionFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  GetUpstream().ReadRow(input_, count);
  const std::int32_t from = GetUpstream().GetComponentCount(), to = GetComponentCount();
  const std::int32_t pixels = from > 0 ? input_.GetCount() / from : 0;
  const auto entrySize = static_cast<std::size_t>(from + to);
  // This fills the table on the first read after SetSource; later it changes nothing, so results
  // last from row to row.
  known_.resize(entrySize << kKnownPixelBits, std::numeric_limits<double>::quiet_NaN());  // equal to no pixel
  values.SetCount(pixels * to);
  for (std::int32_t i = 0; i < pixels; ++i) {
    const double* const pixel = &input_[i * from];
    double* const entry = &known_[PlaceOfPixel(pixel, from) * entrySize];
    // The whole pixel is compared, not just its hash. Two pixels that share a place push each
    // other out, but never get each other's result.
    if (!std::equal(pixel, pixel + from, entry)) {
      pixel_.SetCount(from);
      std::copy_n(pixel, from, pixel_.begin());
      function_->Evaluate(pixel_, result_);
      // Fixes the length at what the target space needs, so the copy stays inside the table
      // whatever number of values the function gave.
      result_.SetCount(to);
      // The inner copy returns the end of the pixel, where the result begins: with 4 components in
      // and 3 out, places 0 to 3 hold the pixel and 4 to 6 its result.
      std::copy_n(result_.begin(), to, std::copy_n(pixel, from, entry));
    }
    std::copy_n(entry + from, to, values.begin() + i * to);
  }
  return pixels > 0;
}

void GOSpecialCSToAltCSFilter::SetSource(std::unique_ptr<GOImageFilter> upstream) {
  if (upstream) {
    const GOColorSpaceRef space = upstream->GetColorSpace();  // the source keeps it, and it keeps its function
    const auto* special = space->As<GOSpecialColorSpace>();
    if (!special || !special->GetAlternateSpace() || !special->GetTintTransform()) {
      throw GOSimpleException(GOCode::kWrongColorSpace);
    }
    // The function must be set before the call below, which drops the results of the previous one.
    SetFunction(*special->GetTintTransform(), special->GetAlternateSpace());
  }
  GOImageFunctionFilter::SetSource(std::move(upstream));
}

// The same test as in SetSource, so a caller can ask first and avoid the exception.
bool GOSpecialCSToProcessCSFilter::CanConvert(const GOColorSpaceResource& space) {
  GTable<std::int32_t> places;
  bool isCMYK;
  return GOColorantNames::MapProcess(space, places, isCMYK);
}

void GOSpecialCSToProcessCSFilter::SetSource(std::unique_ptr<GOImageFilter> upstream) {
  if (upstream && !GOColorantNames::MapProcess(*upstream->GetColorSpace(), places_, isCMYK_)) {
    throw GOSimpleException(GOCode::kWrongColorSpace);
  }
  GOImageChainingFilter::SetSource(std::move(upstream));
}

GOColorSpaceRef GOSpecialCSToProcessCSFilter::GetColorSpace() const { return GOSharedDeviceCMYKSpace(); }

bool GOSpecialCSToProcessCSFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  values.Clear();
  // Without places there would be a division by zero below.
  if (!GetUpstream().ReadRow(input_, count) || places_.IsEmpty()) return false;
  const std::int32_t from = places_.GetCount(), pixels = input_.GetCount() / from;
  values.SetCount(pixels * GOCMYKValue::kCount);
  for (std::int32_t c = 0; c < from; ++c) {
    // A negative place drops its colorant. With the places {3, -1} the pixel (0.7, 0.2) puts 0.7
    // into black, and the 0.2 goes nowhere.
    for (std::int32_t i = 0; places_[c] >= 0 && i < pixels; ++i) {
      values[i * GOCMYKValue::kCount + places_[c]] = input_[i * from + c];
    }
  }
  return true;
}

bool GOColorCurveFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  GTable<double> in{0}, out;
  return ChangeEachValue(GetUpstream(), values, count, [&](std::int32_t c, const GOColorRange& range, double& value) {
    // A range without width would make the next line divide by zero.
    if (c >= curves_.GetCount() || !curves_[c] || range.max <= range.min) return;
    // In a range of -100 to 100 the value 50 becomes 0.75. If the curve answers 0.5, the value
    // becomes -100 + 0.5 * 200 = 0.
    in[0] = (value - range.min) / (range.max - range.min);
    curves_[c]->Evaluate(in, out);
    if (!out.IsEmpty()) value = range.Clamp(range.min + out[0] * (range.max - range.min));
  });
}

bool GOColorInvertingFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  return ChangeEachValue(GetUpstream(), values, count, [](std::int32_t, const GOColorRange& range, double& value) {
    // 0.25 in a range of 0 to 1 becomes 0.75, and 30 in a range of -100 to 100 becomes -30.
    value = range.Clamp(range.min + range.max - value);
  });
}

void GOImageCropFilter::SetSource(std::unique_ptr<GOImageFilter> upstream) {
  const auto extent = [](std::int32_t first, std::int32_t last, std::int32_t count) {
    // Taken in 64 bits, as the ends may be any int32. For a width of 8, the ends -5 and 9 give 7 -
    // 0 + 1 = 8 pixels, and 10 and 20 give 7 - 10 + 1 = -2, which becomes 0.
    const std::int64_t pixels = std::int64_t{std::min(last, count - 1)} - std::max(first, 0) + 1;
    return static_cast<std::int32_t>(std::max<std::int64_t>(pixels, 0));
  };
  const GOImageSize whole = upstream ? upstream->GetSize() : GOImageSize();
  size_ = {extent(x0_, x1_, whole.width), extent(y0_, y1_, whole.height)};
  delivered_ = consumed_ = 0;
  GOImageChainingFilter::SetSource(std::move(upstream));
}

// Moves the source forward, never back. An image source skips by itself; any other stage has to be
// read and its pixels thrown away, at most a row at a time.
bool GOImageCropFilter::Skip(std::int64_t pixels) {
  consumed_ += pixels;
  if (auto* source = dynamic_cast<GOImageFilterSource*>(&GetUpstream())) return source->SkipPixels(pixels) == pixels;
  const std::int32_t width = GetUpstream().GetSize().width;
  while (pixels > 0 &&
         GetUpstream().ReadRow(segment_, static_cast<std::int32_t>(std::min<std::int64_t>(pixels, width)))) {
    pixels -= segment_.GetCount() / GetComponentCount();
  }
  return pixels <= 0;
}

bool GOImageCropFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  values.Clear();
  // An empty rectangle ends here, before its width of 0 could divide.
  while (count > 0 && delivered_ < size_.GetPixelCount()) {
    const auto column = static_cast<std::int32_t>(delivered_ % size_.width);
    const std::int64_t row = std::max(y0_, 0) + delivered_ / size_.width;
    // With a source 10 wide, x0 = 2, y0 = 1 and a rectangle 3 wide, the second row starts at 2 *
    // 10 + 2 = 22. After the first row 15 pixels are consumed, so 7 are skipped.
    const std::int64_t start = row * GetUpstream().GetSize().width + std::max(x0_, 0) + column;
    // A read stops at the right edge of the rectangle, since the pixels behind it belong to the
    // part to skip. If the source ends early, what was gathered so far is still delivered.
    if (!Skip(start - consumed_) || !GetUpstream().ReadRow(segment_, std::min(count, size_.width - column))) break;
    const std::int32_t pixels = segment_.GetCount() / GetComponentCount();
    values.AppendTable(segment_);
    count -= pixels, delivered_ += pixels, consumed_ += pixels;
  }
  return !values.IsEmpty();
}

void GOImageCropFilter::Rewind() {
  GOImageChainingFilter::Rewind();
  // Both counts go back together with the source, or the next skip would be reckoned from the old
  // position.
  delivered_ = consumed_ = 0;
}
