/*
 * Times one run of the whole set of checks over each registered file and divides it by the time
 * Ghostscript needs for that file. The findings go to a report database that lives only as long as
 * the run. Opening the document is part of the measured time.
 */
#include <benchmark/benchmark.h>

#include <string>

#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "benchmarks/ProcessCost.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// All checks and informs that render nothing, in one run, beside Ghostscript reading the same pages.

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
    // The limit is only part of the counter's name; nothing here compares the ratio with it.
    state.counters["gs nullpage <= 1"] = ours.seconds / theirs.seconds;
    state.counters["MB"] = ours.megabytes;
  }
}

const bool kRegistered = RegisterForFiles("AllChecks", AllChecks);

}  // namespace
