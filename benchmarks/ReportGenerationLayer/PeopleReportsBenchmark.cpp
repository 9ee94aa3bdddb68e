#include <benchmark/benchmark.h>

#include <string>

#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportGenerationLayer/document/GrReportTool.h"
#include "ReportGenerationLayer/generator/GrCreateReportInfo.h"
#include "ReportGenerationLayer/generator/GrReportModule.h"
#include "benchmarks/ProcessCost.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/ReportGenerationLayer/shared/TestFindings.h"
#include "tests/TestFolder.h"

// Both reports for people on a document of lines with findings for some of them: the one with a
// row for each beside pdftotext reading it, the annotated one beside mutool rewriting the document.

namespace {

constexpr std::int32_t kLinesOnAPage = 1000;

void DrawLines(GODocument& document, std::int64_t count) {
  for (std::int32_t index = 0; index < count / kLinesOnAPage; ++index) {
    document.InsertBlankPage(index, {0, 0, 500, 500});
    const GSharedObject<GOPage> page = document.GetPage(index);
    for (std::int32_t i = 0; i < kLinesOnAPage; ++i) {
      auto path = std::make_unique<GOPath>();
      path->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({0, i / 2.0, 100 + i / 3.0, i / 2.0 + 0.3});
      page->GetContent()->AppendObject(std::move(path));
    }
    page->UpdateContent(true);
  }
}

// The findings make as many rows as there are names.
void LogNamedLines(GODocument& document, std::int32_t step, std::int64_t names, GrReportDatabaseSet& set) {
  TestFindings check(set, GrCategory::kCheck);
  std::int64_t number = 0;
  for (std::int32_t index = 0; index < document.GetPageCount(); ++index) {
    const GSharedObject<GOPage> page = document.GetPage(index);
    document.PinPage(index);
    GOContent& content = *page->GetContent();
    for (std::int32_t i = 0; i < content.GetObjectCount(); i += step) {
      check.Log(content.GetObjectAt(i), "line " + std::to_string(number++ % names) + " that is thinner than it may be");
    }
  }
  set.GetDatabase(false)->Flush();
}

void MakeReport(benchmark::State& state, GrReportKind kind, const std::string& layout, const std::string& peer) {
  GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<GPrefMemoryModule>());
  StartReportModule();
  InstallLibraryFonts();
  {
    const TestFolder folder;
    const GPathName source = folder / "source.pdf", report = folder / "report.pdf";
    {
      GODocument made;
      DrawLines(made, state.range(0));
      made.Save(GADocSaveParams(GADocSaveParams::kMerge, source));
    }
    GODocument document(source);
    GrReportDatabaseSet set;
    LogNamedLines(document, static_cast<std::int32_t>(state.range(1)), state.range(2), set);
    GrCreateReportInfo info;
    info.reportData = &set;
    info.settingsPath =
        GPathName(std::string_view(GetBuildPath("Resources/ReportTemplates/Lumarin Library/Default/" + layout)));
    info.document = &document;
    info.outputPath = report;
    for (auto _ : state) {
      const Cost ours = Measure([&] {
        std::int32_t status = GrReportTool::kNotMade;
        GrReportToolManager::Instance().ToolFor(kind)->CreateReport(info, status);
        return status;
      });
      const Cost theirs = Run("cd " + folder.GetPath().GetNative() + " && " + peer);
      if (!ours.succeeded || !theirs.succeeded) {
        state.SkipWithError("a run failed");
        break;
      }
      state.SetIterationTime(ours.seconds);
      state.counters["times the peer"] = ours.seconds / theirs.seconds;
      state.counters["MB"] = ours.megabytes;
    }
  }
  StopReportModule();
  GPrefRegistry::Stop();
}

void WriteRows(benchmark::State& state) {
  MakeReport(state, GrReportKind::kPDFReport, "LibraryReportDefault.prefs", "pdftotext report.pdf -");
}
void Annotate(benchmark::State& state) {
  MakeReport(state, GrReportKind::kAnnotatedReport, "LibraryAnnotatedReport.prefs",
             "mutool clean source.pdf clean.pdf");
}
BENCHMARK(WriteRows)->Args({5000, 1, 5000})->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Annotate)
    ->Args({200000, 100, 10})
    ->Args({50000, 10, 50})
    ->Iterations(5)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
