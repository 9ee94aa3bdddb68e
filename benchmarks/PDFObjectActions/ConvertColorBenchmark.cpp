/*
 * Generates PDF files, runs a list of fixes on each and reports the time as a ratio to a peer.
 * RunList opens the input, applies the list and saves the result, so reading and writing count on
 * both sides. Only our own seconds become the benchmark's time; the peer shows up in the ratio
 * alone, and writing the input in neither. The input is made once for each call of a benchmark,
 * before its loop, from fixed formulas and seeds, so that runs can be compared.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>
#include <string>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "benchmarks/PDFObjectActions/RunList.h"
#include "pdf-core/filters/GAFilterImps.h"

// The conversion to CMYK: photographs and soft gradients beside Ghostscript, and paths beside reading and writing them.
// Then photographs that are made smaller.

namespace {

constexpr int kPhotoWidth = 4000, kPhotos = 3;

// Slow waves of light and of hue, with the grain of a sensor.
GBuffer PhotographPixels(int height, unsigned seed) {
  std::minstd_rand grain(seed);
  GBuffer pixels;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < kPhotoWidth; ++x) {
      // The light stays between 55 and 210, and the hue below adds or takes at most 40. The sum
      // lies between 15 and 250 and fits a byte without clamping.
      const double light = 125 + 70 * std::sin(x / 310.0 + seed) * std::cos(y / 270.0) + grain() % 16;
      for (int c = 0; c < 3; ++c) {
        // Each channel has its own wavelengths, 400, 490 and 580 across and 700, 570 and 440 down,
        // so the channels drift apart and the hue changes over the picture.
        pixels.AppendByte(
            static_cast<std::uint8_t>(light + 40 * std::sin(x / (400.0 + 90 * c) + y / (700.0 - 130 * c))));
      }
    }
  }
  return pixels;
}

int WritePhotographs(const GPathName& path, int height, bool jpeg) {
  VisitorBench bench;
  const auto document = bench.Open("");
  const GSharedObject<GOPage> page = document->GetPage(0);
  for (int i = 1; i <= kPhotos; ++i) {
    GMemoryInStream pixels(PhotographPixels(height, i));
    const GAFilter filter = jpeg ? GADCTFilterImp::Create(1, kPhotoWidth, height, 3, 90) : GAFlateFilterImp::Create();
    auto image = GOImage::GOImageFromSamples(document->GetGADocRef(), {pixels, {filter}, {kPhotoWidth, height}, 3, 8},
                                             GOSharedDeviceRGBSpace());
    // The photographs are 200 by 60 points and are stacked at heights 0, 60 and 120, so none
    // covers another.
    image->SetMatrix({200, 0, 0, 60, 0, 60.0 * (i - 1)});
    page->GetContent()->AppendObject(std::move(image));
  }
  page->UpdateContent(true);
  document->Save(GADocSaveParams(0, path));
  return 0;
}

void PhotographsToCMYK(benchmark::State& state) {
  const TestFolder folder;
  const GPathName in = folder / "in.pdf", out = folder / "out.pdf";
  Measure([&] { return WritePhotographs(in, static_cast<int>(state.range(0)), state.range(1)); });
  for (auto _ : state) {
    const Cost ours = RunList(in, out, "2007:v=1,1=2");
    const Cost theirs =
        Run("gs -q -sDEVICE=pdfwrite -sColorConversionStrategy=CMYK -o " + out.GetNative() + " " + in.GetNative());
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a conversion failed");
    // With UseManualTime this value is the whole time of the iteration; without it the Ghostscript
    // run would count too.
    state.SetIterationTime(ours.seconds);
    state.counters["gs pdfwrite <= 1"] = ours.seconds / theirs.seconds;
    state.counters["MB"] = ours.megabytes;
  }
}
// The product gives four runs. At a height of 12000 one photograph is 4000 x 12000 x 3 = 144
// million bytes before compression, at 2000 it is 24 million.
BENCHMARK(PhotographsToCMYK)
    ->ArgNames({"height", "jpeg"})
    ->ArgsProduct({{2000, 12000}, {true, false}})
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

void SmallerPhotographs(benchmark::State& state) {
  const TestFolder folder;
  const GPathName in = folder / "in.pdf", out = folder / "out.pdf";
  // 4000 x 3000 pixels on 200 x 60 points are 1440 by 3600 pixels per inch, well above the 600
  // that Ghostscript is asked for, so there is something to make smaller.
  Measure([&] { return WritePhotographs(in, 3000, true); });
  for (auto _ : state) {
    const Cost ours = RunList(in, out, "2052:1=4,2=600,4=false ; 2092:v=1,1=0x2524407");
    // Automatic choice of a filter is off because Ghostscript would otherwise decide for itself
    // and might not write the JPEG that is asked for.
    const Cost theirs =
        Run("gs -q -sDEVICE=pdfwrite -dDownsampleColorImages=true -dColorImageDownsampleType=/Bicubic "
            "-dColorImageResolution=600 -dAutoFilterColorImages=false -dColorImageFilter=/DCTEncode -o " +
            out.GetNative() + " " + in.GetNative());
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(ours.seconds);
    state.counters["gs pdfwrite <= 1"] = ours.seconds / theirs.seconds;
    state.counters["MB"] = ours.megabytes;
  }
}
BENCHMARK(SmallerPhotographs)->UseManualTime()->Iterations(3)->Unit(benchmark::kSecond);

void PathsToCMYK(benchmark::State& state) {
  const TestFolder folder;
  const GPathName in = folder / "in.pdf", out = folder / "out.pdf";
  std::string content;
  for (int i = 0; i < 100000; ++i) {
    // Each component is a fraction below 1, such as 5/97, 5/31 and 5/13 for i = 5. The three
    // periods share no factor, so a colour comes back only after 97 * 31 * 13 = 39,091 lines and
    // neighbours always differ.
    for (const int steps : {97, 31, 13}) content += std::to_string(i % steps / static_cast<double>(steps)) + " ";
    content += "RG " + std::to_string(i % 200) + " 0 m 9 " + std::to_string(i % 199) + " l S\n";
  }
  WriteTestFile(in, TestPdf(content).GetBytes());
  for (auto _ : state) {
    // The peer is another fix on the same input, so the ratio shows what the colours cost beyond
    // reading and writing the paths.
    const Cost converting = RunList(in, out, "2007:v=1,1=2"), rewriting = RunList(in, out, "GOVChangeLineCap:1=1");
    if (!converting.succeeded || !rewriting.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(converting.seconds);
    state.counters["rewriting them <= 2"] = converting.seconds / rewriting.seconds;
  }
}
BENCHMARK(PathsToCMYK)->UseManualTime()->Iterations(3)->Unit(benchmark::kSecond);

// As browsers write them: each in a cell as large as the page, with black where its mask hides it.
void SoftGradientsToCMYK(benchmark::State& state) {
  constexpr int kGradients = 250;
  const TestFolder folder;
  const GPathName in = folder / "in.pdf", out = folder / "out.pdf";
  // The resource list in objects stays open at its end: each pass adds one pattern name to it.
  // That is why the streams are gathered apart and joined on last.
  std::string content = "/Pattern cs", objects = " & page /MediaBox[0 0 600 800] & res Pattern ";
  std::string streams =
      " & stream 10 <</Subtype/Form/BBox[0 0 600 800]/Group<</S/Transparency/CS/DeviceGray>>>> 1 g 0 0 600 800 re f";
  for (int i = 0; i < kGradients; ++i) {
    // A cell is 40 by 30, and x stays below 560 and y below 770, so each lies within the page of
    // 600 by 800. For i = 1 these are x 37, y 71, cell 1002 and program 1003; even and odd numbers
    // keep cells and programs apart.
    const std::string x = std::to_string(i * 37 % 560), y = std::to_string(i * 71 % 770),
                      cell = std::to_string(1000 + 2 * i), program = std::to_string(1001 + 2 * i),
                      domain = "/Domain[-" + x + " 600 -" + y + " 800]";
    content += " /P" + cell + " scn " + x + " " + y + " 40 30 re f";
    objects += "/P" + cell + " " + cell + " 0 R";
    // The shading is moved by x and y, so its domain begins at -x and -y to reach the page's
    // corner. The program takes the distance from the moved origin: below 25 it gives the colour,
    // elsewhere black.
    streams +=
        " & stream " + cell +
        " <</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 600 800]/XStep 600/YStep 800/Resources<</ExtGState<<"
        "/G<</SMask<</S/Luminosity/G 10 0 R>>>>>>/Pattern<</S<</PatternType 2/Matrix[1 0 0 1 " +
        x + " " + y + "]/Shading<</ShadingType 1/ColorSpace/DeviceRGB/Function " + program + " 0 R" + domain +
        ">>>>>>>>>> /G gs /Pattern cs /S scn 0 0 600 800 re f & stream " + program +
        " <</FunctionType 4/Range[0 1 0 1 0 1]" + domain + ">> {dup mul exch dup mul add sqrt\n25 lt {.9 .3 ." +
        std::to_string(i) + "} {0 0 0} ifelse}";
  }
  WriteTestFile(in, TestPdf(content + objects + streams).GetBytes());
  for (auto _ : state) {
    const Cost ours = RunList(in, out, "2007:v=1,1=2");
    const Cost theirs =
        Run("gs -q -sDEVICE=pdfwrite -sColorConversionStrategy=CMYK -o " + out.GetNative() + " " + in.GetNative());
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a conversion failed");
    state.SetIterationTime(ours.seconds);
    state.counters["gs pdfwrite <= 20"] = ours.seconds / theirs.seconds;
  }
}
BENCHMARK(SoftGradientsToCMYK)->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
