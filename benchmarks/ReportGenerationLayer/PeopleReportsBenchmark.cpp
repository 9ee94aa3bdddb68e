#include <benchmark/benchmark.h>

#include <string>
#include <utility>
#include <vector>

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

// The document and what was found in it, as files.
void Prepare(const benchmark::State& state, const GPathName& source, const GPathName& findings) {
  {
    GODocument made;
    DrawLines(made, state.range(0));
    made.Save(GADocSaveParams(GADocSaveParams::kMerge, source));
  }
  GODocument document(source);
  GrReportDatabaseSet set;
  LogNamedLines(document, static_cast<std::int32_t>(state.range(1)), state.range(2), set);
  set.SaveDatabase(findings);
}

// The processes start small: copying the pages of a large one would cost more than the report.
Cost MakeReport(benchmark::State& state, GrReportKind kind, const std::string& layout, const TestFolder& folder) {
  const GPathName source = folder / "source.pdf", findings = folder / "findings.pdf";
  const bool isPrepared = Measure([&] {
                            Prepare(state, source, findings);
                            return 0;
                          }).succeeded;
  return Measure([&] {
    if (!isPrepared) return 1;
    GODocument document(source);
    GrReportDatabaseSet set;
    set.SetDocument(document.GetGADocRefConst());
    set.OpenDatabase(findings, false);
    GrCreateReportInfo info;
    info.reportData = &set;
    info.settingsPath =
        GPathName(std::string_view(GetBuildPath("Resources/ReportTemplates/Lumarin Library/Default/" + layout)));
    info.document = &document;
    info.outputPath = folder / "report.pdf";
    std::int32_t status = GrReportTool::kNotMade;
    GrReportToolManager::Instance().ToolFor(kind)->CreateReport(info, status);
    return static_cast<int>(status);
  });
}

// The name of a counter tells the command and how many times its processor time the report may take.
void Compare(benchmark::State& state, GrReportKind kind, const std::string& layout,
             const std::vector<std::pair<std::string, std::string>>& peers) {
  GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<GPrefMemoryModule>());
  StartReportModule();
  InstallLibraryFonts();
  for (auto _ : state) {
    const TestFolder folder;
    const Cost ours = MakeReport(state, kind, layout, folder);
    bool succeeded = ours.succeeded;
    for (const auto& [counter, command] : peers) {
      const Cost theirs = Run("cd " + folder.GetPath().GetNative() + " && " + command);
      state.counters[counter] = ours.seconds / theirs.seconds;
      succeeded = succeeded && theirs.succeeded;
    }
    state.SetIterationTime(ours.seconds);
    state.counters["MB"] = ours.megabytes;
    if (!succeeded) {
      state.SkipWithError("a run failed");
      break;
    }
  }
  StopReportModule();
  GPrefRegistry::Stop();
}

void WriteRows(benchmark::State& state) {
  Compare(state, GrReportKind::kPDFReport, "LibraryReportDefault.prefs",
          {{"pdftotext <= 2", "pdftotext report.pdf -"}});
}
// The plain rewriting copies the pages' contents as they are. To find the objects, the report must read them, as the
// one with -s does.
void Annotate(benchmark::State& state) {
  Compare(state, GrReportKind::kAnnotatedReport, "LibraryAnnotatedReport.prefs",
          {{"mutool clean -s <= 3", "mutool clean -s source.pdf clean.pdf"},
           {"times mutool clean", "mutool clean source.pdf clean.pdf"}});
}
BENCHMARK(WriteRows)->Args({5000, 1, 5000})->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Annotate)->Args({200000, 100, 10})->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
