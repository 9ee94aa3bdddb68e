#include <benchmark/benchmark.h>

#include <cstdlib>
#include <string>

#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "benchmarks/ProcessCost.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// All checks and informs that render nothing, in one run, beside Ghostscript reading the same pages. The environment
// variable LUMARIN_BENCHMARK_FILES names the files, with blanks between them: a long text and a file of drawings, such
// as R-exts.pdf of Debian's r-doc-pdf and asymptote.pdf of asymptote-doc.

namespace {

Cost RunChecks(const std::string& file) {
  return Measure([&] {
    const VisitorBench bench;
    GODocument document(GPathName{file});
    GrReportDatabase database;
    const GrReportDatabaseScope scope(database);
    GOVActor::GetCurrent()->Act(document, VisitorBench::MakeAllChecks(false));
    return 0;
  });
}

void AllChecks(benchmark::State& state, const std::string& file) {
  for (auto _ : state) {
    const Cost ours = RunChecks(file), theirs = Run("gs -q -dNOPAUSE -dBATCH -sDEVICE=nullpage " + file);
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(ours.seconds);
    state.counters["times gs"] = ours.seconds / theirs.seconds;
    state.counters["MB"] = ours.megabytes;
  }
}

const bool kRegistered = [] {
  const char* files = std::getenv("LUMARIN_BENCHMARK_FILES");
  for (const std::string& file : SplitTrimmed(files ? files : "", " ")) {
    if (file.empty()) continue;
    benchmark::RegisterBenchmark(("AllChecks/" + file.substr(file.rfind('/') + 1)).c_str(), AllChecks, file)
        ->UseManualTime()
        ->Iterations(3)
        ->Unit(benchmark::kMillisecond);
  }
  return true;
}();

}  // namespace
