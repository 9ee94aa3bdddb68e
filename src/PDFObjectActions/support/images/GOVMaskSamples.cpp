/*
 * Reads a mask into one byte per pixel, top row first, and answers where and how it shows; on this
 * rest the functions that find the single colour of a masked picture. The constructor fills the
 * samples and the figures drawn from them, and the other methods only read these. Places are
 * shares from 0 to 1 with y going up, so rows are found from 1 - y. A mask that ends early leaves
 * no samples: GetAt answers 0 then, but methods that index them directly need them, so
 * GOVReadShade checks first.
 */
#include "PDFObjectActions/support/images/GOVMaskSamples.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

GOVMaskSamples::GOVMaskSamples(const GOImageResource& mask) {
  GOImageFilterSource source(mask);
  size = source.GetSize();
  constexpr std::int64_t kMostTrusted = 1 << 28;  // no memory is touched before its rows are there
  // However large the stated size is, no more than this is reserved; beyond it the vector grows
  // with the rows that really come.
  shown.reserve(std::clamp<std::int64_t>(size.GetPixelCount(), 0, kMostTrusted));
  GTable<double> row;
  while (source.ReadRow(row, size.width)) {
    const std::size_t before = shown.size();
    shown.resize(before + row.GetCount());
    std::ranges::transform(row, shown.begin() + before, [](double value) {
      // Rounds to the nearest step: 0.5 becomes 128.
      return static_cast<std::uint8_t>(std::clamp(value, 0.0, 1.0) * 255 + 0.5);
    });
  }
  // All or nothing, so that an index of y * width + x is within the samples for each pixel.
  if (std::ssize(shown) < size.GetPixelCount()) shown.clear();
  if (!shown.empty()) most = std::ranges::max(shown);
  int step = 0;
  for (std::size_t i = 0; i < shown.size(); ++i) {
    // The first pixel of a row has no left neighbour; the sample before it is the end of the row
    // above.
    if (i % size.width > 0) step = std::max(step, std::abs(shown[i] - shown[i - 1]));
    if (i >= std::size_t(size.width)) step = std::max(step, std::abs(shown[i] - shown[i - size.width]));
  }
  steepest = static_cast<std::uint8_t>(step);
}

// Needs a value above 0 somewhere, or no pixel is strong and the search has no end. With three
// rows of 4 strong pixels, half is 6: the first row leaves 2, so the second is taken, and a
// quarter of its 4 skips one, which gives its second strong pixel.
std::int64_t GOVMaskSamples::FindInner() const {
  const auto isStrong = [&](std::uint8_t value) { return value > most / 2; };
  std::int64_t before = std::ranges::count_if(shown, isStrong) / 2;
  auto row = shown.begin();
  for (std::int64_t here; (here = std::count_if(row, row + size.width, isStrong)) <= before; row += size.width)
    before -= here;
  before = std::count_if(row, row + size.width, isStrong) / 4;
  auto at = row;
  while (!isStrong(*at) || before-- > 0) ++at;
  return at - shown.begin();
}

// Looks at whole pixels, both ends included: of 10 columns, x = 0.5 with near = 0.1 covers 4 to 6.
// Clamping leaves at least one pixel, at the border for places outside.
std::uint8_t GOVMaskSamples::GetMostNear(const GPoint& place, double near) const {
  const auto at = [](double way, std::int32_t count) {
    return static_cast<std::int32_t>(std::clamp(way * count, 0.0, count - 1.0));
  };
  std::uint8_t value = 0;
  for (std::int32_t y = at(1 - place.y - near, size.height); y <= at(1 - place.y + near, size.height); ++y) {
    const auto row = shown.begin() + std::int64_t{y} * size.width;
    value = std::max(value,
                     *std::max_element(row + at(place.x - near, size.width), row + at(place.x + near, size.width) + 1));
  }
  return value;
}

double GOVMaskSamples::GetAt(const GPoint& place) const {
  if (shown.empty() || place.x < 0 || place.x > 1 || place.y < 0 || place.y > 1) return 0;
  // Values belong to the centres of pixels, hence the half: with 4 columns, x = 0.5 gives 1.5,
  // half way between columns 1 and 2. Clamping keeps the outer half pixels at the value of the
  // border.
  const double x = std::clamp(place.x * size.width - 0.5, 0.0, size.width - 1.0),
               y = std::clamp((1 - place.y) * size.height - 0.5, 0.0, size.height - 1.0);
  const auto column = static_cast<std::int32_t>(x), row = static_cast<std::int32_t>(y);
  const auto at = [&](std::int32_t right, std::int32_t down) -> double {
    return shown[std::size_t(std::min(row + down, size.height - 1)) * size.width +
                 std::min(column + right, size.width - 1)];
  };
  return std::lerp(std::lerp(at(0, 0), at(1, 0), x - column), std::lerp(at(0, 1), at(1, 1), x - column), y - row) / 255;
}

// Pixels that the part merely touches count: 0.25 to 0.5 of 10 columns covers 2, 3 and 4. The
// share itself is not enough, the value must exceed it.
bool GOVMaskSamples::ShowsIn(const GRect& part, double share) const {
  const auto from = [](double way, std::int32_t count) { return std::max(0, std::int32_t(std::floor(way * count))); };
  const auto to = [](double way, std::int32_t count) { return std::min(count, std::int32_t(std::ceil(way * count))); };
  for (std::int32_t y = from(1 - part.y1, size.height); y < to(1 - part.y0, size.height); ++y) {
    for (std::int32_t x = from(part.x0, size.width); x < to(part.x1, size.width); ++x) {
      if (shown[std::size_t(y) * size.width + x] > share * 255) return true;
    }
  }
  return false;
}

GRect GOVMaskSamples::GetShownBox() const {
  std::int32_t left = size.width, right = 0, top = size.height, bottom = 0;
  for (std::int32_t y = 0; y < size.height; ++y) {
    for (std::int32_t x = 0; x < size.width; ++x) {
      if (shown[std::size_t(y) * size.width + x] == 0) continue;
      left = std::min(left, x), right = std::max(right, x + 1);
      top = std::min(top, y), bottom = y + 1;
    }
  }
  const double width = size.width, height = size.height;
  // Right and bottom lie one past the last shown pixel: rows 2 to 4 of 10 give y from 0.5 to 0.8.
  // When nothing shows, the box is inverted, from 1 down to 0 both ways.
  return {left / width, 1 - bottom / height, right / width, 1 - top / height};
}

bool GOVMaskSamples::HasThinLines() const {
  constexpr std::int32_t kReach = 2;  // of the soft edge of a shape
  constexpr int kLeast = 1000;        // a stray pixel is no line
  const auto at = [&](std::int32_t x, std::int32_t y) -> int {
    const bool isInside = x >= 0 && x < size.width && y >= 0 && y < size.height;
    return isInside ? shown[std::size_t(y) * size.width + x] : 0;
  };
  const auto hasStrongNear = [&](std::int32_t x, std::int32_t y) {
    for (std::int32_t row = y - kReach; row <= y + kReach; ++row) {
      for (std::int32_t column = x - kReach; column <= x + kReach; ++column) {
        if (at(column, row) * 2 > most) return true;
      }
    }
    return false;
  };
  // Shadows and fades go on at one side.
  const auto endsAround = [&](std::int32_t x, std::int32_t y) {
    // One pixel past the reach: the middle of a stripe five pixels wide is faint on both sides at
    // this distance, but no pixel of a stripe of six is.
    const std::int32_t beyond = kReach + 1;
    const int faint = most / 10;
    return (at(x - beyond, y) <= faint && at(x + beyond, y) <= faint) ||
           (at(x, y - beyond) <= faint && at(x, y + beyond) <= faint);
  };
  std::int64_t visible = 0, lost = 0;
  for (std::int32_t y = 0; y < size.height; ++y) {
    for (std::int32_t x = 0; x < size.width; ++x) {
      const int value = at(x, y);
      if (value * 10 <= most) continue;
      ++visible;
      // The search of 25 pixels around comes last, so that it runs only for weak pixels that end
      // on both sides.
      lost += value * 2 <= most && endsAround(x, y) && !hasStrongNear(x, y);
    }
  }
  // With 5000 visible pixels, 5 lost ones are not enough and 6 are.
  return lost * kLeast > visible;
}

bool GOVMaskSamples::HasVeil(std::int32_t columns, std::int32_t rows, double dense) const {
  constexpr std::int32_t kPoints = 4;  // on each side of a field
  const auto isVeil = [&](std::int32_t column, std::int32_t row) {
    for (std::int32_t i = 0; i < kPoints * kPoints; ++i) {
      // Four points each way, at 0.125, 0.375, 0.625 and 0.875 of the field. One that is too faint
      // or too dense rules out the whole field.
      const double value =
          GetAt({(column + (i % kPoints + 0.5) / kPoints) / columns, (row + (i / kPoints + 0.5) / kPoints) / rows});
      if (value * 255 <= most / 2 || value >= dense) return false;
    }
    return true;
  };
  for (std::int32_t row = 0; row < rows; ++row) {
    for (std::int32_t column = 0; column < columns; ++column) {
      if (isVeil(column, row)) return true;
    }
  }
  return false;
}

namespace {

// Of a picture that has one color where its mask shows it. LibreOffice mixes its rim with white.
GOColor ReadColor(const GOImageResource& picture, const GOVMaskSamples& mask) {
  constexpr double kNoise = 0.02;  // of JPEG
  constexpr std::int32_t kRim = 2, kMostRim = 20;
  GOImageFilterSource colors(picture);
  const GOImageSize size = colors.GetSize();
  const bool isAlike = size == mask.size;
  GTable<double> own, row;
  // The colour to compare with comes from amid the strong pixels, away from a mixed rim. With a
  // mask of another size it is simply the first pixel.
  if (isAlike) colors.SkipPixels(mask.FindInner());
  if (!colors.ReadRow(own, 1)) return {};
  colors.Rewind();
  const std::int64_t visible = isAlike ? std::ssize(mask.shown) - std::ranges::count(mask.shown, 0) : 0;
  // A picture of 100 by 50 with 4000 visible pixels may have 200 that differ, the lesser of 200
  // and 600. When the sizes differ this is 0, and a single one ends the search.
  std::int64_t rim = std::min(visible / kMostRim, std::int64_t{2} * kRim * (size.width + size.height));
  for (std::int64_t pixel = 0; colors.ReadRow(row, size.width);) {
    for (std::int32_t i = 0; i < row.GetCount(); i += own.GetCount(), ++pixel) {
      if (isAlike && mask.shown[pixel] == 0) continue;
      const auto isNear = [](double one, double other) { return std::fabs(one - other) <= kNoise; };
      if (!std::equal(own.begin(), own.end(), &row[i], isNear) && --rim < 0) return {};
    }
  }
  return GOColor(colors.GetColorSpace(), own);
}

}  // namespace

GOVShade GOVReadShade(const GOImageResource& picture) {
  const GSharedObject<GOXObjectResource> own = picture.GetSoftMask();
  const auto* const mask = dynamic_cast<const GOImageResource*>(own.Get());
  if (!mask) return {};
  const GOVMaskSamples samples(*mask);
  if (samples.shown.empty()) return {};
  GOVShade shade{.most = samples.most / 255.0, .hasThinLines = samples.HasThinLines()};
  // FindInner needs a strong pixel, so a mask that shows nothing leaves the shade without a
  // colour.
  if (samples.most > 0) shade.color = ReadColor(picture, samples);
  if (shade.color.HasColorSpace()) shade.lightness = GOColorLightness(shade.color, {}, {}).value_or(0);
  return shade;
}

// Each value is held against the first, not its neighbour, so a slow fade is found too: after
// 0.50, 0.51 passes and 0.53 ends it. A mask that breaks off gives nothing.
std::optional<double> GOVReadEvenOpacity(const GOImageResource& mask) {
  constexpr std::int32_t kPixelsAtOnce = 4096;
  constexpr double kNoise = 0.02;  // of JPEG
  GOImageFilterSource source(mask);
  std::int64_t missing = source.GetSize().GetPixelCount();
  GTable<double> values;
  double first = 1;
  for (bool isFirst = true; source.ReadRow(values, kPixelsAtOnce); isFirst = false, missing -= values.GetCount()) {
    if (isFirst) first = values[0];
    if (std::ranges::any_of(values, [&](double value) { return std::fabs(value - first) > kNoise; })) return {};
  }
  return missing > 0 ? std::nullopt : std::optional(first);
}
