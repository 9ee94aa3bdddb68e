#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "benchmarks/ProcessCost.h"
#include "pdf-core/GAModule.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/SourceFolder.h"

// Files of many small objects, opened and saved beside pdfinfo and mutool. Each runs in a process of its own, so that
// its memory can be told.

namespace {

// Arguments: pages of five objects each, and whether they lie in object streams.
void OpenAndSave(benchmark::State& state) {
  std::string folder = std::filesystem::temp_directory_path() / "large-XXXXXX";
  if (!mkdtemp(folder.data())) return state.SkipWithError("no folder");
  const std::string in = folder + "/in.pdf", out = folder + "/out.pdf";
  const std::int64_t pages = state.range(0);
  Run(GetSourcePath("benchmarks/make-large-pdf") + " " + std::to_string(pages) + " " + in +
      (state.range(1) ? " --object-streams" : ""));
  const auto use = [&](bool save) {
    GAModuleInitialize();
    GADoc doc{GPathName(in.c_str())};
    const bool isRight = doc.GetRoot().GetDict("Pages"_name).GetNumber("Count"_name).GetInt64() == pages;
    if (save) doc.Save(GADocSaveParams(0, GPathName(out.c_str())));
    doc.Close();
    GAModuleTerminate();
    return isRight ? 0 : 1;
  };
  for (auto _ : state) {
    const Cost open = Measure([&] { return use(false); }), info = Run("pdfinfo " + in);
    const Cost save = Measure([&] { return use(true); }), clean = Run("mutool clean " + in + " " + out);
    if (!(open.succeeded && info.succeeded && save.succeeded && clean.succeeded)) state.SkipWithError("a run failed");
    state.SetIterationTime(save.seconds);
    state.counters["opening: pdfinfo <= 1"] = open.seconds / info.seconds;
    state.counters["saving: mutool clean <= 0.5"] = save.seconds / clean.seconds;
    state.counters["memory: mutool clean <= 1.5"] = save.megabytes / clean.megabytes;
    state.counters["save_us_an_object"] = save.seconds * 1e6 / static_cast<double>(5 * pages);
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(OpenAndSave)
    ->ArgsProduct({{1000, 10000, 100000, 1000000}, {0, 1}})
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
