/*
 * Compares the project's own renderer with the gs and mutool commands on one-page PDFs made up
 * here. The page functions return a short text that describes content and resources, and TestPdf
 * turns it into a file. Rendering writes that file once, then each iteration runs the three
 * renderers on it in turn, all with the same output path. Only the project's own seconds become
 * the benchmark's time; the others serve as divisors for the ratios.
 */
#include <benchmark/benchmark.h>

#include <functional>
#include <random>
#include <string>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "benchmarks/ProcessCost.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// A4 pages of one kind of object each, to a file of CMYK bytes, beside Ghostscript's plates and mutool. The argument is
// the resolution. For real pages see tools/check-rendering.

namespace {

// The fixed seed gives the same places on each run, so timings can be compared. A place is "x y"
// with x up to 519 and y up to 799, which starts every object inside the 595 by 842 page.
std::string Repeated(int count, const std::function<std::string(const std::string& place)>& object) {
  std::mt19937 random(1);
  std::string content;
  for (int i = 0; i < count; ++i) {
    const auto x = random() % 520, y = random() % 800;
    content += object(std::to_string(x) + ' ' + std::to_string(y));
  }
  return content;
}

std::string TextPage() {
  return Repeated(300,
                  [](const std::string& place) { return "BT /F1 9 Tf " + place + " Td (The quick brown fox) Tj ET "; });
}
std::string LinesPage() {
  // q and Q undo each cm; without them the shifts would add up and carry the lines off the page.
  return Repeated(100000, [](const std::string& place) { return "q 1 0 0 1 " + place + " cm 0 0 m 9 14 l S Q "; });
}
std::string ImagePage() {
  std::mt19937 random(1);
  std::string samples(1500 * 2100 * 3, ' ');
  // Letters only, so the samples can't hold the & that parts the sections of the description.
  for (char& sample : samples) sample = char('a' + random() % 26);
  return "595 0 0 842 0 0 cm /I Do & res XObject /I 10 0 R & stream 10 <</Subtype/Image/Width 1500/Height 2100"
         "/BitsPerComponent 8/ColorSpace/DeviceRGB>> " +
         samples;
}
// The two matrices multiply to 6 2 -2 6 0 0, so the shading is both turned and enlarged.
std::string GradientPage() { return "3 1 -1 3 0 0 cm 2 0 0 2 0 0 cm /Sh0 sh"; }
std::string TilingPage() {
  // The squares of 5 units shrink by .4 to 2 points, so filling the page takes very many of them.
  return "/Pattern cs /T0 scn 0 0 595 842 re f & pattern <</Matrix[.4 0 0 .4 0 0]>> 0 0 5 5 re 5 5 5 5 re f";
}
std::string SoftMaskPage() {
  return "/M gs " + Repeated(20, [](const std::string& place) { return place + " 80 80 re f "; }) +
         "& res ExtGState /M<</SMask<</S/Luminosity/G 10 0 R>>>> & stream 10 <</Subtype/Form/BBox[0 0 595 842]"
         "/Resources 3 0 R/Group<</S/Transparency/CS/DeviceRGB>>>> 3 0 0 3 0 0 cm /Sh0 sh";
}

int RenderToFile(const GPathName& in, double resolution, const GPathName& out) {
  const VisitorBench bench;
  GODocument document(in);
  const auto guard = GOContextGuard::GOContextGuardDocument(document);
  const GSharedObject<GOPage> page = document.GetPage(0);
  GOVSelectOperator all(GOVSelectOperator::kPushAll);
  page->Accept(all);
  GprRenderedImage image(page, page->GetBox(GOPage::kMediaBox), resolution, false);
  GprRenderedImageColorStream plates(image);
  std::ofstream file(out.GetNative());
  // Passes the plates on in pieces of at most 65536 bytes, until Read has nothing more.
  for (GBuffer bytes; plates.Read(bytes, 1 << 16) > 0;) file << bytes.View();
  return 0;
}

void Rendering(benchmark::State& state, std::string (*describe)()) {
  const TestFolder folder;
  const GPathName in = folder / "in.pdf", out = folder / "out";
  // The comma makes the lambda yield 0, as RenderToFile does; the cost of writing the input is
  // dropped.
  Measure([&] { return WriteTestFile(in, TestPdf(describe() + " & page /MediaBox[0 0 595 842]").GetBytes()), 0; });
  const std::string rest =
      " -r" + std::to_string(state.range(0)) + " -o " + out.GetNative() + ' ' + in.GetNative() + " 2>/dev/null";
  for (auto _ : state) {
    const Cost own = Measure([&] { return RenderToFile(in, state.range(0), out); });
    const Cost gs =
        Run("gs -q -sDEVICE=tiffsep -sCompression=none -dUseFastColor -dTextAlphaBits=4 -dGraphicsAlphaBits=4" + rest);
    const Cost mutool = Run("mutool draw -q -F pam -c cmyk" + rest);
    // SkipWithError doesn't leave the loop by itself, hence the return.
    if (!own.succeeded || !gs.succeeded || !mutool.succeeded) return state.SkipWithError("a renderer failed");
    state.SetIterationTime(own.seconds);
    // The counter's name tells the wanted bound; nothing here enforces it.
    state.counters["tiffsep <= 1"] = own.seconds / gs.seconds;
    state.counters["mutool draw <= 2"] = own.seconds / mutool.seconds;
    state.counters["MB"] = own.megabytes;
  }
}

// UseManualTime is what makes the benchmark take the seconds from SetIterationTime.
#define RENDERING_BENCHMARK(page)          \
  BENCHMARK_CAPTURE(Rendering, page, page) \
      ->Arg(300)                           \
      ->Arg(72)                            \
      ->Iterations(1)                      \
      ->UseManualTime()                    \
      ->Unit(benchmark::kMillisecond)
RENDERING_BENCHMARK(TextPage);
RENDERING_BENCHMARK(LinesPage);
RENDERING_BENCHMARK(ImagePage);
RENDERING_BENCHMARK(GradientPage);
RENDERING_BENCHMARK(TilingPage);
RENDERING_BENCHMARK(SoftMaskPage);

}  // namespace
