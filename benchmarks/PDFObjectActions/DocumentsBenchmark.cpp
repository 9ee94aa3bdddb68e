/*
 * Runs fixed lists of visitors over each registered file and compares their time with command-line
 * tools. RunOver does the work for both benchmarks: it opens the file, runs the list and saves
 * only when it is given a target.
 */
#include <benchmark/benchmark.h>

#include <string>

#include "benchmarks/ProcessCost.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// Facts about a document beside the tools that list them, and "Optimize document structure" beside qpdf.

namespace {

constexpr const char* kInforms = "1207: ; 1208: ; 1209: ; 1210: ; 1212: ; 1213: ; 4331: ; 4333:";

Cost RunOver(const std::string& file, const std::string& list, const GPathName* out = nullptr) {
  return Measure([&] {
    const VisitorBench bench;
    GODocument document(GPathName{file});
    const RunResult result = VisitorBench::RunVisitors(document, VisitorBench::MakeVisitors(list));
    if (out) document.Save(GADocSaveParams(0, *out));
    // A list that finds nothing counts as a failed run, so that a time for no work is not
    // reported.
    return result.findings.empty() || result.failures > 0;
  });
}

void Informs(benchmark::State& state, const std::string& file) {
  for (auto _ : state) {
    const Cost ours = RunOver(file, kInforms), fonts = Run("pdffonts " + file), images = Run("pdfimages -list " + file);
    if (!ours.succeeded || !fonts.succeeded || !images.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(ours.seconds);
    // It takes both tools to list what one run of ours does, so their times are added.
    state.counters["pdffonts and pdfimages <= 2"] = ours.seconds / (fonts.seconds + images.seconds);
  }
}

void OptimizedStructure(benchmark::State& state, const std::string& file) {
  const TestFolder folder;
  const GPathName in = folder / "in.pdf", out = folder / "out.pdf";
  // The streams are unpacked beforehand, so that both sides have to compress them.
  Run("qpdf --stream-data=uncompress " + file + ' ' + in.GetNative());
  for (auto _ : state) {
    const Cost ours = RunOver(in.GetNative(), "1215: ; 2100:", &out);
    const Cost theirs = Run("qpdf --recompress-flate " + in.GetNative() + ' ' + out.GetNative());
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(ours.seconds);
    state.counters["qpdf --recompress-flate <= 1.5"] = ours.seconds / theirs.seconds;
  }
}

// The second registration happens only if the first one returns true.
const bool kDocumentsRegistered =
    RegisterForFiles("Informs", Informs) && RegisterForFiles("OptimizedStructure", OptimizedStructure);

}  // namespace
