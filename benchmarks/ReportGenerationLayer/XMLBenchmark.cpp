/*
 * Logs a finding with a width for each of many paths in a document held in memory, then times the
 * XML export of them, xmllint parsing the file, and a generator that only sorts. The export is the
 * time the benchmark reports, and the other two become counters.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <string>

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportGenerationLayer/generator/GrReportModule.h"
#include "ReportGenerationLayer/xml/GrXMLReportGeneratorV2.h"
#include "tests/ReportGenerationLayer/shared/TestFindings.h"
#include "tests/TestFolder.h"

// Counting and exporting findings on many lines, beside xmllint reading the result.

namespace {

class CountingGenerator final : public GrReportGenerator {
 public:
  using GrReportGenerator::GrReportGenerator;

 private:
  // Writes nothing, so that the time is that of gathering and sorting alone.
  void WriteReport() override { SortItems(); }
};

// Wall time, because xmllint works in another process, whose processor time would not show in this
// one's.
template <class Work>
double Seconds(Work&& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void LogLines(GODocument& document, std::int64_t count, GrReportDatabaseSet& set) {
  // Only whole pages are made: 500000 lines give 500 pages, and a rest below 1000 would be
  // dropped. On each page, 10 lines share each of the 100 widths.
  constexpr std::int32_t kLinesOnAPage = 1000, kWidths = 100;
  TestFindings check(set, GrCategory::kCheck, GrWarningLevel::kEnforce, kMeasuredFinding);
  for (std::int32_t index = 0; index < count / kLinesOnAPage; ++index) {
    document.InsertBlankPage(index, {0, 0, 500, 500});
    const GSharedObject<GOPage> page = document.GetPage(index);
    document.PinPage(index);
    for (std::int32_t i = 0; i < kLinesOnAPage; ++i) {
      auto path = std::make_unique<GOPath>();
      path->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({0, 0, i / 3.0, 1});
      check.Log(page->GetContent()->AppendObject(std::move(path)), "Width"_name,
                std::make_unique<GrValueNumber>(i % kWidths));
    }
  }
  // Done here, before any clock starts, so that the export is not charged for it.
  set.GetDatabase(false)->Flush();
}

void ExportFindings(benchmark::State& state) {
  StartReportModule();
  for (auto _ : state) {
    const TestFolder folder;
    const GPathName file = folder / "report.xml";
    GODocument document;
    GrReportDatabaseSet set;
    LogLines(document, state.range(0), set);
    // The generator is a temporary, gone before the clock is read and before xmllint opens the
    // file.
    const double exporting = Seconds([&] { GrXMLReportGeneratorV2(set, &document, file).Generate(); });
    const double reading = Seconds([&] {
      if (std::system(("xmllint --noout " + file.GetNative()).c_str()) != 0) state.SkipWithError("xmllint refuses it");
    });
    state.SetIterationTime(exporting);
    state.counters["statistics"] = Seconds([&] { CountingGenerator(set).Generate(); });
    state.counters["xmllint <= 1"] = exporting / reading;
  }
  StopReportModule();
}
BENCHMARK(ExportFindings)->Arg(500000)->Arg(1000000)->Iterations(1)->UseManualTime()->Unit(benchmark::kSecond);

}  // namespace
