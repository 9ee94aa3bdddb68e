#include <benchmark/benchmark.h>

#include <string>

#include "benchmarks/ProcessCost.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// What selectors find out about a font or an image they find out once, however many pages use it: each is measured on
// 1,000 pages that share an image of 1,500 x 1,500 pixels and a font, beside the selector that only looks at kinds.

namespace {

constexpr const char* kSelectors[] = {
    "4334:5=true 1=0 2=2 3=9 4=9",  // ink coverage of images
    "1226:1=1 2=9",                 // plates
    "1227:1=2",                     // kind of image
    "4506:",                        // widths of glyphs
    "4522:",                        // licences
    "4801:3=true",                  // x-height
};

std::string Pages(int count) {
  constexpr int kSide = 1500, kLongestRun = 128;
  const std::string content = "300 0 0 300 0 0 cm /I Do BT /F1 12 Tf (text) Tj ET";
  std::string pages = content;
  for (int i = 1; i < count; ++i) pages += " & next & " + content;
  pages +=
      " & res XObject /I 10 0 R & stream 10 <</Subtype/Image/Width 1500/Height 1500/BitsPerComponent 8"
      "/ColorSpace/DeviceCMYK/Filter/RunLengthDecode>> ";
  for (int i = 0; i < 4 * kSide * kSide / kLongestRun; ++i) pages += {static_cast<char>(257 - kLongestRun), 1};
  return pages + static_cast<char>(kLongestRun);
}

Cost Select(const GPathName& path, const std::string& selector) {
  return Measure([&] {
    const VisitorBench bench;
    GODocument document(path);
    return VisitorBench::RunVisitors(document, VisitorBench::MakeVisitors(selector)).failures > 0;
  });
}

void SharedResources(benchmark::State& state) {
  const TestFolder folder;
  const GPathName one = folder / "1.pdf", many = folder / "1000.pdf";
  WriteTestFile(one, TestPdf(Pages(1)).GetBytes());
  WriteTestFile(many, TestPdf(Pages(1000)).GetBytes());
  const std::string selector = kSelectors[state.range(0)];
  state.SetLabel(selector);
  for (auto _ : state) {
    const Cost once = Select(one, selector), often = Select(many, selector), plain = Select(many, "1222:");
    if (!once.succeeded || !often.succeeded || !plain.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(often.seconds);
    state.counters["one page"] = once.seconds;
    state.counters["times kinds"] = often.seconds / plain.seconds;
  }
}
BENCHMARK(SharedResources)
    ->DenseRange(0, std::size(kSelectors) - 1)
    ->UseManualTime()
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);

}  // namespace
