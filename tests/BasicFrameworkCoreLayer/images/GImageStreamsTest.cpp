/*
 * Checks the streams that change image data while it is read: expanding bits, applying curves,
 * blurring, sharpening and resampling. Each wraps a source stream and is told the layout of the
 * samples, as width, height, components and bits. Open makes such a source from bytes, and ReadAll
 * drains the result in small pieces, which also tests reads that end within a row. Small cases
 * have results worked out by hand; larger ones are compared with a slow definition or with
 * properties such as flat areas, slopes and average tone. The last tests put the streams through
 * clones, rewinding and sources that are too short.
 */
#include <bit>
#include <cmath>
#include <functional>
#include <numbers>
#include <numeric>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/images/GImageBitExpander.h"
#include "BasicFrameworkCoreLayer/images/GImageChannelDataRemap.h"
#include "BasicFrameworkCoreLayer/images/GImageGaussianBlur.h"
#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "BasicFrameworkCoreLayer/images/GImageUnsharpMask.h"
#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

namespace {

using Bytes = std::vector<std::uint8_t>;
using Method = GImageResampleMethod;

std::unique_ptr<GInStream> Open(const Bytes& bytes) {
  return std::make_unique<GMemoryInStream>(GBuffer::FromData(bytes.data(), static_cast<std::int32_t>(bytes.size())));
}

// Collects everything a stream delivers. A read may give less than was asked for but not more.
// Once the end has been reached, a further read has to report -1 again and leave the buffer empty.
Bytes ReadAll(GInStream& stream, std::int32_t chunk = 1000) {
  Bytes result;
  GBuffer part;
  while (stream.Read(part, chunk) > 0) {
    EXPECT_LE(part.GetLength(), chunk);
    result.insert(result.end(), part.begin(), part.end());
  }
  EXPECT_EQ(stream.Read(part, chunk), -1);
  EXPECT_TRUE(part.IsEmpty());
  return result;
}

Bytes MakeNoise(std::size_t count) {
  const std::string noise = Noise(count);
  return Bytes(noise.begin(), noise.end());
}

TEST(GImageBitExpander, OneByteASample) {
  const struct {
    GImageLayout layout;
    Bytes stored, samples;
  } cases[] = {
      {{10, 2, 1, 1}, {0xA5, 0x7F, 0x01, 0x80}, {1, 0, 1, 0, 0, 1, 0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1, 1, 0}},
      {{1, 2, 3, 2}, {0x1B, 0xE4}, {0, 1, 2, 3, 2, 1}},
      {{3, 1, 1, 4}, {0x12, 0x3F}, {1, 2, 3}},
      {{2, 1, 1, 8}, {7, 8}, {7, 8}},
      {{1, 1, 1, 16}, {7, 8}, {7, 8}},
      {{3, 2, 1, 4}, {0x12, 0x3F, 0x45}, {1, 2, 3, 4, 5}},  // cut off
  };
  for (const auto& c : cases) {
    // Each row starts at a whole byte, so ten one-bit samples take two bytes and the last six bits
    // are skipped. Samples of 16 bits pass through as their two bytes. If the source ends early,
    // the output ends with it.
    for (const std::int32_t chunk : {1, 2, 3, 1000}) {
      GImageBitExpander expander(Open(c.stored), c.layout);
      EXPECT_EQ(ReadAll(expander, chunk), c.samples) << &c - cases;
    }
  }
}

TEST(GImageLayout, RefusesWhatNoImageHas) {
  const std::int32_t cases[][4] = {{0, 1, 1, 8},    {1, -1, 1, 8},         {1, 1, 0, 8},    {1, 1, 1, 3},
                                   {1, 1, 1, 1000}, {0x7FFFFFFF, 1, 4, 8}, {1, 1, 70000, 8}};
  // Apart from zero, negative and odd depths, sizes are refused whose row would overflow:
  // 0x7FFFFFFF samples of four components do not fit 32 bits.
  for (const auto& c : cases) EXPECT_THROW(GImageLayout(c[0], c[1], c[2], c[3]), GSimpleException);
}

TEST(GImageChannelDataRemap, FollowsTheCurves) {
  // Curves have an entry for each 16-bit value, whatever the depth of the image; samples are
  // scaled to that and back.
  GImageChannelDataRemap::Curve identity, inverted, darker;
  for (std::int32_t i = 0; i < 65536; ++i) {
    identity.Append(static_cast<std::uint16_t>(i));
    inverted.Append(static_cast<std::uint16_t>(65535 - i));
    darker.Append(static_cast<std::uint16_t>(i / 2));
  }
  const struct {
    GImageLayout layout;
    GTable<const GImageChannelDataRemap::Curve*> curves;
    Bytes in, out;
  } cases[] = {
      {{2, 1, 3, 8}, {nullptr, &darker, nullptr}, {9, 200, 7, 1, 255, 2}, {9, 100, 7, 1, 127, 2}},
      {{2, 1, 3, 8}, {&inverted}, {9, 200, 7, 1, 255, 2}, {246, 200, 7, 254, 255, 2}},
      {{2, 2, 3, 8}, {&inverted}, {9, 200, 7, 1, 255, 2, 1}, {246, 200, 7, 254, 255, 2, 1}},  // cut off
      {{2, 1, 1, 16}, {&darker}, {0x12, 0x34, 0xFF, 0xFF}, {0x09, 0x1A, 0x7F, 0xFF}},
      {{2, 1, 1, 16}, {&identity}, {0x12, 0x34, 0xFF, 0xFF}, {0x12, 0x34, 0xFF, 0xFF}},
      {{10, 1, 1, 1}, {&inverted}, {0xA5, 0x40}, {0x5A, 0x80}},
      {{3, 1, 1, 4}, {&darker}, {0xF8, 0x20}, {0x74, 0x10}},  // white becomes a middle grey, not black
  };
  // A null curve, or a list shorter than the number of components, leaves those components as they
  // are. Halving turns 200 into 100 and 255 into 127. In the row of ten one-bit samples, the
  // unused bits of the last byte come out as zero.
  for (const auto& c : cases) {
    GImageChannelDataRemap remap(Open(c.in), c.layout, c.curves);
    EXPECT_EQ(ReadAll(remap, 5), c.out) << &c - cases;
  }
}

// The definition, without any of the ways to be fast.
double BlurAt(const std::function<double(int, int)>& at, int x, int y, double sigma) {
  // The window reaches three sigma to each side. If that is no whole number, the outermost samples
  // count by the fraction: sigma 0.5 gives a radius of 1.5, so samples two away have half their
  // weight. Dividing by the total makes up for the part of the bell curve that is cut off.
  const double radius = 3 * sigma;
  const int reach = static_cast<int>(std::ceil(radius));
  double sum = 0, total = 0;
  const auto weight = [&](int d) {
    const double part = radius - std::floor(radius);
    return std::exp(-d * d / (2 * sigma * sigma)) * (std::abs(d) == reach && part > 0 ? part : 1);
  };
  for (int i = -reach; i <= reach; ++i) {
    for (int k = -reach; k <= reach; ++k) {
      sum += at(x + i, y + k) * weight(i) * weight(k);
      total += weight(i) * weight(k);
    }
  }
  return sum / total;
}

TEST(GImageGaussianBlur, MatchesTheDefinition) {
  const GImageLayout layouts[] = {{9, 7, 1, 8}, {5, 6, 3, 16}, {7, 4, 1, 4}, {2, 2, 4, 8}, {1, 1, 1, 2}, {9, 7, 1, 1}};
  for (const GImageLayout& layout : layouts) {
    // One-bit results are rounded at the half. Other depths drop the fraction, and the small
    // addition keeps a sum that should be whole from falling just below it.
    const double added = layout.bits == 1 ? 0.5 : 1e-6;
    const Bytes stored = MakeNoise(static_cast<std::size_t>(layout.GetRowBytes() * layout.height));
    const std::int32_t rowSamples = layout.GetRowSamples();
    const auto load = [&](const Bytes& bytes) {
      std::vector<std::uint16_t> samples(static_cast<std::size_t>(rowSamples * layout.height));
      for (int y = 0; y < layout.height; ++y) {
        // Unpacks row by row, since rows may end in padding bits. The comparison below looks at
        // samples, so padding plays no part in it.
        layout.Load(bytes.data() + y * layout.GetRowBytes(), rowSamples, samples.data() + y * rowSamples);
      }
      return samples;
    };
    const std::vector<std::uint16_t> original = load(stored);
    for (const double sigma : {0.5, 1.0, 2.3}) {
      GImageGaussianBlur blur(Open(stored), layout, sigma);
      const Bytes result = ReadAll(blur, 11);
      ASSERT_EQ(result.size(), stored.size());
      const std::vector<std::uint16_t> blurred = load(result);
      for (int i = 0; i < rowSamples * layout.height; ++i) {
        const int component = i % layout.components;
        // Beyond the border the nearest sample of the same component repeats.
        const auto at = [&](int x, int y) {
          x = std::clamp(x, 0, layout.width - 1);
          y = std::clamp(y, 0, layout.height - 1);
          return double(original[static_cast<std::size_t>(y * rowSamples + x * layout.components + component)]);
        };
        // The index i runs over samples, not pixels: its column is divided by the number of
        // components to get x, and the remainder picked the component above.
        const double expected = BlurAt(at, i % rowSamples / layout.components, i / rowSamples, sigma);
        EXPECT_EQ(blurred[static_cast<std::size_t>(i)], std::floor(expected + added)) << sigma << ' ' << i;
      }
    }
  }
}

TEST(GImageGaussianBlur, CanBeCancelledWithinAnImage) {
  struct CancelLater : GDefaultProgressCenter {
    void PushRange(double share) override {
      // True at the fifth call and at no other. It is set before the base class gets the call, so
      // the abort is already in place there.
      abort_ = --left_ == 0;
      GDefaultProgressCenter::PushRange(share);
    }
    std::int32_t left_ = 5;
  };
  const Bytes image = MakeNoise(12 * 12);
  GImageGaussianBlur blur(Open(image), {12, 12, 1, 8}, 1);
  GProgressCenter::SetCurrent(std::make_unique<CancelLater>());
  EXPECT_THROW(ReadAll(blur), GAbortException);
  // The progress centre is shared, so the cancelling one must go before the next test.
  GProgressCenter::SetCurrent(nullptr);
}

TEST(GImageGaussianBlur, FlatAreasKeepTheirValue) {
  // Since the fraction is dropped, weights adding up to slightly less than 1 would turn 255 into
  // 254. Sigma 0 has to copy the image, as the bell curve would divide by zero.
  for (const double sigma : {0.5, 0.7, 1.5, 2.0, 3.0, 4.0, 10.0, 0.0}) {
    const Bytes white(12 * 12, 255);
    GImageGaussianBlur blur(Open(white), {12, 12, 1, 8}, sigma);
    EXPECT_EQ(ReadAll(blur), white) << sigma;
  }
}

// Reads a stream that cannot be cloned, as many decoders are.
class Uncloneable final : public GInStream {
 public:
  explicit Uncloneable(const Bytes& bytes) : bytes_(Open(bytes)) {}
  std::unique_ptr<GInStream> Clone() const override { return nullptr; }
  // Hands out seven bytes at most, so a reader that expects a whole row of 24 from one call would
  // fail.
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
    return bytes_->ReadInto(out, std::min(count, 7));
  }
  void Rewind() override { bytes_->Rewind(); }

 private:
  std::unique_ptr<GInStream> bytes_;
};

TEST(GImageUnsharpMask, MovesSamplesAwayFromTheBlur) {
  const GImageLayout layout{8, 6, 3, 8};
  const Bytes image = MakeNoise(8 * 6 * 3);
  GImageGaussianBlur blur(Open(image), layout, 1.2);
  const Bytes blurred = ReadAll(blur);
  const struct { std::int32_t amount, threshold; } cases[] = {{50, 10}, {100, 0}, {300, 40}, {100, 510}};
  for (const auto& c : cases) {
    GImageUnsharpMask mask(std::make_unique<Uncloneable>(image), layout, c.amount, 1.2, c.threshold);
    // Without a clone of the source there is no clone of the mask, but reading still has to work.
    EXPECT_EQ(mask.Clone(), nullptr);
    const Bytes sharp = ReadAll(mask);
    ASSERT_EQ(sharp.size(), image.size());
    for (std::size_t i = 0; i < image.size(); ++i) {
      const double d = image[i] - blurred[i];
      // Differences within half the threshold count as none, and larger ones are shortened by that
      // much. With a threshold of 10, a difference of 20 becomes 15, and an amount of 50 then adds
      // 7.5. A threshold of 510 stops every difference of eight-bit samples, so the image stays
      // the same.
      const double e = d < 0 ? std::min(0.0, d + c.threshold / 2.0) : std::max(0.0, d - c.threshold / 2.0);
      EXPECT_EQ(sharp[i], std::floor(std::clamp(image[i] + c.amount * e / 100, 0.0, 255.0))) << i;
    }
  }
}

Bytes Resample(const Bytes& image, const GImageLayout& layout, std::int32_t width, std::int32_t height, Method method) {
  GImageResampler resampler(Open(image), layout, width, height, method);
  return ReadAll(resampler, 7);
}

TEST(GImageResampler, SmallImages) {
  const Bytes ramp{0, 10, 20, 30, 40, 50, 60, 70, 80, 90};
  // Block averages take whole samples. Ten to six gives groups of one and two: 0, then 10 and 20,
  // then 30 and 40. Ten to four gives three groups of three, and the last sample stands alone.
  // Halves round up, so 1, 2, 3, 4 give 3. In the long white images a group of 1200 samples adds
  // up to 306000 at eight bits, more than a 16-bit sum could hold.
  const struct {
    Bytes image;
    GImageLayout layout;
    std::int32_t width, height;
    Method method;
    Bytes result;
  } cases[] = {
      {ramp, {10, 1, 1, 8}, 10, 1, Method::kSubsampling, ramp},
      {ramp, {10, 1, 1, 8}, 5, 1, Method::kSubsampling, {0, 20, 40, 60, 80}},
      {ramp, {10, 1, 1, 8}, 5, 1, Method::kBlockAverageDownsampling, {5, 25, 45, 65, 85}},
      {ramp, {1, 10, 1, 8}, 1, 5, Method::kBlockAverageDownsampling, {5, 25, 45, 65, 85}},
      {ramp, {10, 1, 1, 8}, 6, 1, Method::kBlockAverageDownsampling, {0, 15, 35, 50, 65, 85}},
      {ramp, {10, 1, 1, 8}, 4, 1, Method::kBlockAverageDownsampling, {10, 40, 70, 90}},
      {{1, 2, 3, 4}, {2, 2, 1, 8}, 1, 1, Method::kBlockAverageDownsampling, {3}},
      {{0, 100}, {2, 1, 1, 8}, 4, 1, Method::kBilinearDownsampling, {0, 25, 75, 100}},  // the border repeats
      {{0, 100}, {1, 2, 1, 8}, 1, 4, Method::kBilinearDownsampling, {0, 25, 75, 100}},
      {{0, 0, 255, 255}, {4, 1, 1, 8}, 8, 1, Method::kBicubicDownsampling, {0, 0, 0, 52, 203, 255, 255, 255}},
      {{0x0F, 0xF0}, {4, 1, 1, 4}, 4, 1, Method::kBicubicDownsampling, {0x0F, 0xF0}},
      {{0x0F}, {8, 1, 1, 1}, 16, 1, Method::kBicubicDownsampling, {0x00, 0xFF}},
      {{0, 0, 0xFF, 0xFF}, {2, 1, 1, 16}, 4, 1, Method::kBilinearDownsampling, {0, 0, 0x40, 0, 0xBF, 0xFF, 0xFF, 0xFF}},
      {{1, 2, 3, 5, 6, 7}, {2, 1, 3, 8}, 1, 1, Method::kBlockAverageDownsampling, {3, 4, 5}},
      {{7, 8, 7, 8, 7, 8, 7}, {7, 1, 1, 8}, 1, 1, Method::kBlockAverageDownsampling, {7}},  // just below the half
      {Bytes(2400, 255), {2, 1200, 1, 8}, 1, 2, Method::kBlockAverageDownsampling, {255, 255}},
      {Bytes(2400, 255), {1, 1200, 1, 16}, 1, 1, Method::kBlockAverageDownsampling, {255, 255}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Resample(c.image, c.layout, c.width, c.height, c.method), c.result) << &c - cases;
  }
  // An unknown method and an empty target are refused rather than answered with an empty image.
  EXPECT_THROW(Resample(ramp, {10, 1, 1, 8}, 5, 1, static_cast<Method>(6)), GSimpleException);
  EXPECT_THROW(Resample(ramp, {10, 1, 1, 8}, 0, 1, Method::kSubsampling), GSimpleException);
}

TEST(GImageResampler, KeepsFlatAreasAndSlopes) {
  constexpr std::int32_t kSize = 96;
  Bytes flat(kSize * kSize * 2, 255), slope;
  for (std::int32_t y = 0; y < kSize; ++y) {
    // The first component grows with x and the second with y, so a mix-up of directions or
    // components shows. The largest value is 190 and fits a byte.
    for (std::int32_t x = 0; x < kSize; ++x) slope.insert(slope.end(), {std::uint8_t(2 * x), std::uint8_t(2 * y)});
  }
  const GImageLayout layout{kSize, kSize, 2, 8};
  for (const Method method :
       {Method::kAverageDownsampling, Method::kSubsampling, Method::kBicubicDownsampling, Method::kBilinearDownsampling,
        Method::kBSplineBicubicDownsampling, Method::kBlockAverageDownsampling}) {
    for (const std::int32_t size : {1, 8, 13, 48, 60, 96, 130}) {
      const std::size_t bytes = static_cast<std::size_t>(size) * static_cast<std::size_t>(size) * 2;
      // Flat areas have to come out exactly, also where the window passes the border and for sizes
      // that do not divide 96.
      EXPECT_EQ(Resample(flat, layout, size, size, method), Bytes(bytes, 255)) << int(method) << ' ' << size;
      const Bytes result = Resample(slope, layout, size, size, method);
      ASSERT_EQ(result.size(), bytes);
      // Within a pixel of the source, or one of the target, of where it belongs.
      const double scale = double(kSize) / size, off = 2 * std::max(scale, 1.5) + 1;
      for (std::int32_t i = 0; i < size; ++i) {
        // Sample centres lie at half positions. Going from 96 to 48, the first target sample is
        // centred at source position 0.5, where the slope has the value 1.
        const double expected = 2 * ((i + 0.5) * scale - 0.5);
        // Reads the first component along the top row; the next check reads the second one down
        // the left column.
        EXPECT_NEAR(result[static_cast<std::size_t>(2 * i)], expected, off) << int(method) << ' ' << size << ' ' << i;
        EXPECT_NEAR(result[static_cast<std::size_t>(2 * i * size + 1)], expected, off) << int(method) << ' ' << size;
      }
    }
  }
}

// Also where a size is no multiple of the other, and up to the far edge.
TEST(GImageResampler, KeepsPicturesInPlace) {
  constexpr std::int32_t kSize = 121;
  Bytes slope;
  for (std::int32_t i = 0; i < kSize; ++i) slope.push_back(std::uint8_t(2 * i));
  for (const Method method : {Method::kAverageDownsampling, Method::kSubsampling, Method::kBicubicDownsampling,
                              Method::kBilinearDownsampling, Method::kBSplineBicubicDownsampling}) {
    for (const std::int32_t size : {10, 13, 50, 80, 119, 121, 300, 500}) {
      const double scale = double(kSize) / size;
      for (const bool isRow : {true, false}) {
        const Bytes result = isRow ? Resample(slope, {kSize, 1, 1, 8}, size, 1, method)
                                   : Resample(slope, {1, kSize, 1, 8}, 1, size, method);
        double left = 0, right = 0;
        // Leaves out a tenth at each end, where the repeated border flattens the slope, and splits
        // the rest into halves. For size 10, samples 2 to 4 are on the left and 5 to 7 on the
        // right.
        const std::int32_t border = size / 10 + 1, part = size / 2 - border;
        for (std::int32_t i = border; i < border + part; ++i) {
          const std::int32_t other = size - 1 - i;
          // Errors are added with their sign, so rounding cancels out while a shift remains. Each
          // half has its own sum, because a slightly wrong scale would push the two ends in
          // opposite directions. The slope rises by 2 a sample, so the limit of 0.6 allows a shift
          // of 0.3 samples.
          left += result[static_cast<std::size_t>(i)] - 2 * ((i + 0.5) * scale - 0.5);
          right += result[static_cast<std::size_t>(other)] - 2 * ((other + 0.5) * scale - 0.5);
        }
        EXPECT_NEAR(left / part, 0, 0.6) << int(method) << ' ' << size;
        EXPECT_NEAR(right / part, 0, 0.6) << int(method) << ' ' << size;
      }
    }
  }
}

// The edges of a screen's dots fall in the middle of the new samples as often as not.
TEST(GImageResampler, KeepsTheToneOfScreenedPictures) {
  constexpr std::int32_t kSize = 480;
  const auto share = [](const Bytes& image) {
    std::int32_t white = 0;
    // Whole bytes can be counted because all sizes used here are multiples of 8 and leave no
    // padding bits.
    for (const std::uint8_t byte : image) white += std::popcount(byte);
    return white / (8.0 * static_cast<double>(image.size()));
  };
  for (const double level : {-0.7, 0.0, 0.7}) {
    Bytes screen(kSize * kSize / 8);
    for (std::int32_t i = 0; i < kSize * kSize; ++i) {
      const double turn = std::numbers::pi / 8 / std::numbers::sqrt2, x = i % kSize, y = i / kSize;
      // Two waves along the diagonals make a screen at 45 degrees with a period of 16 pixels.
      // Level 0 turns about half of it white, a higher level less and a lower one more.
      if (std::cos((x + y) * turn) + std::cos((x - y) * turn) > level) {
        screen[static_cast<std::size_t>(i / 8)] |= static_cast<std::uint8_t>(0x80 >> i % 8);
      }
    }
    for (const Method method :
         {Method::kBicubicDownsampling, Method::kBilinearDownsampling, Method::kBSplineBicubicDownsampling,
          Method::kAverageDownsampling, Method::kBlockAverageDownsampling, Method::kSubsampling}) {
      // The plain average reaches over half a dot, which hardens tones on both sides of the middle.
      const double limit = method == Method::kAverageDownsampling && level != 0 ? 0.06 : 0.03;
      for (const std::int32_t size : {240, 160, 120}) {
        EXPECT_NEAR(share(Resample(screen, {kSize, kSize, 1, 1}, size, size, method)), share(screen), limit)
            << int(method) << ' ' << size << ' ' << level;
      }
    }
  }
}

// QR codes often come with one sample for each module.
TEST(GImageResampler, KeepsSingleSamplesWhenItEnlarges) {
  constexpr std::int32_t kSize = 9, kFactor = 5;
  const auto isDark = [](std::int32_t x, std::int32_t y) { return x % 2 == 1 && y % 2 == 1; };
  // Single dark samples on light ground and the reverse, since a rounding error could favour
  // either.
  for (const std::uint8_t light : {0, 255}) {
    Bytes gray, bits;
    for (std::int32_t y = 0; y < kSize; ++y) {
      // Nine one-bit samples need two bytes a row, the second of which holds one sample.
      bits.insert(bits.end(), {0, 0});
      for (std::int32_t x = 0; x < kSize; ++x) {
        gray.push_back(isDark(x, y) ? 255 - light : light);
        if (gray.back() != 0) bits[static_cast<std::size_t>(2 * y + x / 8)] |= static_cast<std::uint8_t>(0x80 >> x % 8);
      }
    }
    for (const Method method : {Method::kAverageDownsampling, Method::kSubsampling, Method::kBicubicDownsampling,
                                Method::kBilinearDownsampling, Method::kBSplineBicubicDownsampling}) {
      constexpr std::int32_t kNew = kSize * kFactor, kRow = (kNew + 7) / 8;
      const Bytes largeGray = Resample(gray, {kSize, kSize, 1, 8}, kNew, kNew, method);
      const Bytes largeBits = Resample(bits, {kSize, kSize, 1, 1}, kNew, kNew, method);
      for (std::int32_t y = 0; y < kSize; ++y) {
        for (std::int32_t x = 0; x < kSize; ++x) {
          // The middle of each block of five falls exactly on a source sample: target 5 * x + 2
          // has its centre at source position x. That sample has to keep its value, whatever the
          // method mixes in around it.
          const std::int32_t atX = x * kFactor + kFactor / 2, atY = y * kFactor + kFactor / 2;
          const std::uint8_t expected = gray[static_cast<std::size_t>(y * kSize + x)];
          EXPECT_EQ(largeGray[static_cast<std::size_t>(atY * kNew + atX)], expected)
              << int(method) << ' ' << x << ' ' << y;
          // Picks one bit out of the row, the highest bit being the leftmost sample.
          EXPECT_EQ(largeBits[static_cast<std::size_t>(atY * kRow + atX / 8)] >> (7 - atX % 8) & 1, expected / 255)
              << int(method) << ' ' << x << ' ' << y;
        }
      }
    }
  }
}

TEST(GImageStreams, ReadsOfAnySizeClonesAndRewinding) {
  const std::string image = Noise(20 * 20);
  const GImageLayout layout{20, 20, 1, 8};
  GImageChannelDataRemap::Curve curve;
  for (std::int32_t i = 0; i < 65536; ++i) curve.Append(static_cast<std::uint16_t>(i / 3));
  const GTable<const GImageChannelDataRemap::Curve*> curves{&curve};
  // Each entry builds one kind of stream over whatever source it is given, so that the same checks
  // can run on a fresh stream each time. All layouts describe 400 bytes, the length of the noise.
  const std::function<std::unique_ptr<GInStream>(GInStreamRef)> makers[] = {
      Makes<GImageBitExpander>(GImageLayout{20, 20, 2, 4}),
      Makes<GImageChannelDataRemap>(layout, curves),
      Makes<GImageGaussianBlur>(layout, 1.5),
      Makes<GImageUnsharpMask>(layout, 80, 1.5, 3),
      Makes<GImageResampler>(layout, 5, 6, Method::kBicubicDownsampling),
      Makes<GImageResampler>(layout, 25, 26, Method::kAverageDownsampling),
  };
  for (const auto& make : makers) {
    const std::string whole = ReadRest(*make(MemoryStream(image)));
    // The smallest result is the 5 by 6 image. Anything shorter means that a stream gave up early,
    // and comparing it with itself would prove little.
    ASSERT_GE(whole.size(), 30u);
    ExpectDelivers(make, image, whole);
  }
}

TEST(GImageStreams, SourcesThatEndEarly) {
  const Bytes half(10 * 5, 200);
  GImageResampler resampler(Open(half), {10, 10, 1, 8}, 10, 10, Method::kSubsampling);
  Bytes expected = half;
  // The resampler still delivers its full size, with zeros for the rows that never came, unlike
  // the expander and the curves, which stop where their source does.
  expected.resize(100);
  EXPECT_EQ(ReadAll(resampler), expected);
  // A few bytes never become gigabytes.
  GImageGaussianBlur wide(Open(half), {0x3FFFFFF, 1, 1, 8}, 2), high(Open(half), {10, 0x7FFFFFFF, 1, 8}, 2);
  GBuffer out;
  // The layouts are valid and the constructors accept them. The refusal comes with the first read,
  // once for the length of a row and once for the number of rows.
  EXPECT_THROW(wide.Read(out, 1000), GSimpleException);
  EXPECT_THROW(high.Read(out, 1000), GSimpleException);
}

}  // namespace
