/*
 * Converts one row of pixels again and again, through the project's converter and through a bare
 * Little CMS transform between the same two profiles, and reports the ratio of their processor
 * times. Profiles and transforms are made before the loop, so only the conversion is timed.
 */
#include <benchmark/benchmark.h>

#include <ctime>
#include <random>

#include <lcms2.h>

#include "colour/GCConverterFactory.h"

namespace {

constexpr int kPixels = 2480;  // a row of an A4 page at 300 dpi
const std::string kFolder = "/usr/share/color/icc/ghostscript/";

// A row of an image: noise has no colour twice, a picture has 8 bits a component and runs of near neighbours.
GTable<double> MakeRow(int components, bool noise) {
  // A fixed seed, so that each run converts the same row.
  std::mt19937 random(3);
  GTable<double> row;
  double value[4] = {0.5, 0.4, 0.3, 0.1};
  for (int i = 0; i < kPixels; ++i) {
    for (int c = 0; c < components; ++c) {
      if (noise) {
        // Divides by the largest number the generator gives, so values span 0 to 1 with both ends.
        value[c] = random() / 4294967295.0;
      } else if (random() % 2) {
        // About half the time a component moves by -2 to 2 steps of 1/255, otherwise it stays.
        // From 0.5, a step of 1 gives 127.5 + 1, rounded to 129, so 129/255. A pixel whose
        // components all stay repeats the one before.
        value[c] = std::clamp(std::round(value[c] * 255 + static_cast<int>(random() % 5) - 2) / 255, 0.0, 1.0);
      }
      row.Append(value[c]);
    }
  }
  return row;
}

// In nanoseconds; other programs' work does not count.
double ProcessorTime() {
  // Counts the calling thread only; work handed to other threads would not show.
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return time.tv_sec * 1e9 + time.tv_nsec;
}

// Time of a row through the converter, as a multiple of cmsDoTransform alone on the same numbers.
void Row(benchmark::State& state, const char* from, const GCColorSpace& fromSpace, cmsUInt32Number fromFormat,
         const char* to, const GCColorSpace& toSpace, cmsUInt32Number toFormat) {
  const auto load = [](const char* name) { return GMakeShared<GCICCProfile>(GPathName(kFolder + name)); };
  const GCSourceObjectInfo source(3, {}, fromSpace, true, load(from), 3);
  const GCConverterRef converter =
      GCEngineConverterFactory(3).CreateICCConverter(GCConversionRequest(source, toSpace, load(to), 3));
  cmsHPROFILE a = cmsOpenProfileFromFile((kFolder + from).c_str(), "r");
  cmsHPROFILE b = cmsOpenProfileFromFile((kFolder + to).c_str(), "r");
  cmsHTRANSFORM bare = cmsCreateTransform(a, fromFormat, b, toFormat, INTENT_RELATIVE_COLORIMETRIC, 0);

  const GTable<double> row = MakeRow(fromSpace.GetComponentCount(), state.range(0));
  GTable<double> out;
  std::vector<double> bareOut(std::size_t{kPixels} * toSpace.GetComponentCount());
  double ours = 0, theirs = 0;
  // Both sides take turns within a round, so that a change in the processor's speed meets them
  // alike.
  for (auto _ : state) {
    const double start = ProcessorTime();
    converter->Convert(row, {}, nullptr, nullptr, out);
    const double middle = ProcessorTime();
    cmsDoTransform(bare, row.begin(), bareOut.data(), kPixels);
    theirs += ProcessorTime() - middle;
    ours += middle - start;
  }
  state.counters["Little CMS <= 1.1"] = ours / theirs;
  // For example, 24.8 ms over 1000 rounds of 2480 pixels is 10 ns a pixel.
  state.counters["ns_pixel"] = ours / (static_cast<double>(state.iterations()) * kPixels);
  cmsDeleteTransform(bare);
  cmsCloseProfile(a);
  cmsCloseProfile(b);
}

void RGBToCMYK(benchmark::State& state) {
  Row(state, "srgb.icc", GCDeviceRGB(), TYPE_RGB_DBL, "default_cmyk.icc", GCDeviceCMYK(), TYPE_CMYK_DBL);
}
void CMYKToRGB(benchmark::State& state) {
  Row(state, "default_cmyk.icc", GCDeviceCMYK(), TYPE_CMYK_DBL, "srgb.icc", GCDeviceRGB(), TYPE_RGB_DBL);
}
void RGBToRGB(benchmark::State& state) {
  Row(state, "srgb.icc", GCDeviceRGB(), TYPE_RGB_DBL, "a98.icc", GCDeviceRGB(), TYPE_RGB_DBL);
}
// The benchmark's own time covers both conversions; the counters tell them apart.
BENCHMARK(RGBToCMYK)->ArgName("noise")->Arg(1)->Arg(0);
BENCHMARK(CMYKToRGB)->ArgName("noise")->Arg(1)->Arg(0);
BENCHMARK(RGBToRGB)->ArgName("noise")->Arg(1)->Arg(0);

}  // namespace
