/*
 * Generates documents that make repeated work show, runs selectors over them and reports the time
 * against a cheaper run or another tool. Select opens the file and runs one list in a measured
 * call; the benchmarks differ in the file they write and in what they divide by. The selector
 * lists are picked from tables by the benchmark's argument, which also becomes the label of the
 * result.
 */
#include <benchmark/benchmark.h>

#include <string>

#include "benchmarks/ProcessCost.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// What selectors find out about a font or an image they find out once, however many pages use it: each is measured on
// 1,000 pages that share an image of 1,500 x 1,500 pixels and a font, beside the selector that only looks at kinds.
// Those that compare objects with each other are measured on a page of 20,000 texts.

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
  // In RunLengthDecode a length byte of 129 repeats the next byte 257 - 129 = 128 times. So 70,312
  // pairs, about 140 KB, unpack to some 9 million bytes, which makes decoding the image again for
  // each page dear while the file stays small. The byte 128 at the end closes the data.
  for (int i = 0; i < 4 * kSide * kSide / kLongestRun; ++i) pages += {static_cast<char>(257 - kLongestRun), 1};
  return pages + static_cast<char>(kLongestRun);
}

Cost Select(const GPathName& path, const std::string& selector) {
  return Measure([&] {
    const VisitorBench bench;
    GODocument document(path);
    // Only failures matter here, because a selector that matches nothing has still done its work.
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
    // The same selector runs on one page and on a thousand; the third run gives the cost of
    // walking a thousand pages with a selector that looks only at kinds.
    const Cost once = Select(one, selector), often = Select(many, selector), plain = Select(many, "1222:");
    if (!once.succeeded || !often.succeeded || !plain.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(often.seconds);
    state.counters["one page"] = once.seconds;
    state.counters["times kinds"] = often.seconds / plain.seconds;
  }
}
// The range includes its end, hence the minus one; an entry added to the table is measured without
// a change here.
BENCHMARK(SharedResources)
    ->DenseRange(0, std::size(kSelectors) - 1)
    ->UseManualTime()
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);

constexpr const char* kComparing[] = {
    "4229:1=1",              // texts painted twice
    "1220: ; 1220: ; 4307:"  // overlapping objects
};

std::string ManyTexts() {
  std::string content = "BT /F1 1 Tf";
  // The texts stand on a grid of 100 columns and 200 rows, so no two share a place. Their words
  // repeat after 997, so text 0 and text 997 both read w0 but lie apart: equal words alone do not
  // make a duplicate.
  for (int i = 0; i < 20000; ++i) {
    content += " 1 0 0 1 " + std::to_string(i % 100 * 2) + ' ' + std::to_string(i / 100) + " Tm (w" +
               std::to_string(i % 997) + ") Tj";
  }
  return content + " ET";
}

void ManyTextsOnAPage(benchmark::State& state) {
  const TestFolder folder;
  const GPathName file = folder / "texts.pdf";
  WriteTestFile(file, TestPdf(ManyTexts()).GetBytes());
  const std::string selector = kComparing[state.range(0)];
  state.SetLabel(selector);
  for (auto _ : state) {
    const Cost ours = Select(file, selector), theirs = Run("mutool draw -q -F stext " + file.GetNative());
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(ours.seconds);
    state.counters["mutool draw -F stext <= 5"] = ours.seconds / theirs.seconds;
  }
}
BENCHMARK(ManyTextsOnAPage)
    ->DenseRange(0, std::size(kComparing) - 1)
    ->UseManualTime()
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);

void SelectorInAWalk(benchmark::State& state) {
  const TestFolder folder;
  const GPathName file = folder / "lines.pdf";
  std::string content;
  for (int i = 0; i < 300000; ++i) content += std::to_string(i % 200) + " 0 m 9 " + std::to_string(i % 199) + " l S\n";
  WriteTestFile(file, TestPdf(content).GetBytes());
  for (auto _ : state) {
    // Both runs walk the same 300,000 lines with the same check, so what the second takes longer
    // is the cost of the selector before it.
    const Cost walk = Select(file, "3140:1=0"), selecting = Select(file, "1221: ; 3140:1=0");
    if (!walk.succeeded || !selecting.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(selecting.seconds);
    state.counters["the check alone <= 1.1"] = selecting.seconds / walk.seconds;
  }
}
BENCHMARK(SelectorInAWalk)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
