/*
 * Writes a PDF of stroked lines, then has a forked child walk it with logging off and another with
 * logging on, and reports processor time and peak memory as counters. A child hands its figures
 * back through an anonymous shared mapping, since its own memory goes with it. The gap between the
 * two visits is charged to logging, while flushing, reading, saving and loading are told from the
 * logged run alone. The instances read back must equal pages times lines, or the benchmark ends
 * with an error instead of figures.
 */
#include <benchmark/benchmark.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <ctime>
#include <string>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/GrDefaultLogging.h"
#include "ReportDatabaseLayer/GrReportModule.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "tests/TestFolder.h"

// A finding on each of a million lines, beside the visit that logs nothing. Each runs in a process of its own, so that
// its memory can be told; times are the processor's.

namespace {

const GText kPlainFinding{9900001, "Thin line"};
const GText kMeasuredFinding{9900002, "Thin line of %[...]Width%"};

class EveryLine final : public GOVCollector, public GrDefaultLogging {
 public:
  EveryLine(bool logs, bool measures)
      : GOVCollector(GOObjectTypeSet::Of(GOObjectKind::kPageContent)), measures_(measures) {
    EnableLogging(logs);
  }
  std::int32_t GetActionID() const override { return 1; }
  GrCategory GetCategory() const override { return GrCategory::kCheck; }
  // Runs alike in the silent visit, so the cost of the bare calls is part of the baseline. The
  // count is raised before the remainder is taken: values go 1, 2, up to 999, then 0, so a million
  // findings share 1000 different widths.
  void VisitElement(GOElement&) override {
    LogInstance();
    if (RecordContains("Width"_name)) LogValue("Width"_name, std::make_unique<GrValueNumber>(++count_ % 1000));
  }

 private:
  void CreateMessages() override { SetContextMessage(measures_ ? kMeasuredFinding : kPlainFinding); }
  bool measures_;
  std::int32_t count_ = 0;
};

// Lies in memory shared by two processes, so it may hold plain numbers only: a pointer into the
// child's heap would mean nothing to the parent.
struct Costs {
  double visit, flush, read, save, load, megabytes;
  std::int64_t instances;
};

void WriteLines(const GPathName& path, std::int64_t pages, std::int64_t lines) {
  std::string content, kids, objects;
  for (std::int64_t i = 0; i < lines; ++i) content += std::to_string(i % 500) + " 0 m 9 9 l S\n";
  // Objects 1 to 3 are the catalog, the page tree and the one content stream that all pages share,
  // so page 0 becomes object 4.
  for (std::int64_t page = 0; page < pages; ++page) {
    kids += std::to_string(page + 4) + " 0 R ";
    objects += std::to_string(page + 4) + " 0 obj << /Type /Page /Parent 2 0 R /Contents 3 0 R >> endobj\n";
  }
  WriteTestFile(path,
                "%PDF-1.4\n1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj\n2 0 obj << /Type /Pages /MediaBox [0 0 "
                "500 500] /Count " +
                    std::to_string(pages) + " /Kids [" + kids + "] >> endobj\n3 0 obj << /Length " +
                    std::to_string(content.size()) + " >> stream\n" + content + "\nendstream endobj\n" + objects +
                    "trailer << /Root 1 0 R >>\n");
}

void VisitAndRead(const GPathName& path, EveryLine& check, Costs& costs) {
  std::clock_t last = std::clock();
  const auto lap = [&] {
    const std::clock_t now = std::clock();
    return static_cast<double>(now - std::exchange(last, now)) / CLOCKS_PER_SEC;
  };
  GODocument document(path);
  GrReportDatabase database;
  const GrReportDatabaseScope scope(database);
  const auto guard = GOContextGuard::GOContextGuardDocument(document);
  check.MakeConstants();
  for (std::int32_t page = 0; page < document.GetPageCount(); ++page) {
    document.GetPage(page)->Accept(check);
    document.PurgePageCache();
  }
  costs.visit = lap();
  database.Flush();
  costs.flush = lap();
  // The sum starts from the zero that a fresh mapping holds; nothing else sets it.
  for (const GrReportItem& item : GrCollectReportItems(database)) {
    if (item.GetCategory() == GrCategory::kCheck && !item.GetText().IsEmpty())
      costs.instances += item.GetInstanceCount();
  }
  costs.read = lap();
  // The peak so far, which Linux gives in kilobytes. Asked before saving and loading, so that
  // neither can raise it.
  rusage used{};
  getrusage(RUSAGE_SELF, &used);
  costs.megabytes = static_cast<double>(used.ru_maxrss) / 1024;
  const GPathName stored(path.GetNative() + ".rdb2");
  database.SaveAs(stored);
  costs.save = lap();
  const GrReportDatabase again(stored);
  costs.load = lap();
}

Costs MeasureApart(const GPathName& path, bool logs, bool measures) {
  // Mapped before the fork, so that parent and child see the same pages. A child that dies before
  // it has counted leaves zero instances, which the caller's check notices.
  void* shared = mmap(nullptr, sizeof(Costs), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (fork() == 0) {
    GrReportModule::Initialize();
    EveryLine check(logs, measures);
    VisitAndRead(path, check, *static_cast<Costs*>(shared));
    // Leaves without running the exit handlers or flushing the output buffers that were copied
    // from the parent.
    _exit(0);
  }
  wait(nullptr);
  const Costs costs = *static_cast<Costs*>(shared);
  munmap(shared, sizeof(Costs));
  return costs;
}

// Arguments: pages, lines on each, and whether a finding has a value.
void LogFindings(benchmark::State& state) {
  const TestFolder folder;
  WriteLines(folder / "lines.pdf", state.range(0), state.range(1));
  for ([[maybe_unused]] auto round : state) {
    const Costs bare = MeasureApart(folder / "lines.pdf", false, false);
    const Costs logged = MeasureApart(folder / "lines.pdf", true, state.range(2));
    if (logged.instances != state.range(0) * state.range(1)) return state.SkipWithError("findings were lost");
    state.counters = {{"bare_s", bare.visit},      {"logging_s", logged.visit - bare.visit},
                      {"flush_s", logged.flush},   {"read_s", logged.read},
                      {"save_s", logged.save},     {"load_s", logged.load},
                      {"bare_MB", bare.megabytes}, {"more_MB", logged.megabytes - bare.megabytes}};
  }
}
// The first two log a million findings each, on one page or spread over 10000. The third adds a
// value to each, and the last logs a tenth as many, 100000, which tells whether the cost grows in
// step.
BENCHMARK(LogFindings)
    ->Args({1, 1000000, 0})
    ->Args({10000, 100, 0})
    ->Args({10000, 100, 1})
    ->Args({1000, 100, 0})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

}  // namespace
