#include <benchmark/benchmark.h>

#include <cstdlib>
#include <regex>
#include <string>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "MutatorLayer/GmtPreflightCore.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "benchmarks/ProcessCost.h"
#include "tests/SourceFolder.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"
#include "tools/profile-text/ProfileText.h"

// Example profiles, from their text to the last finding, beside tools that read the same pages. The environment
// variable LUMARIN_BENCHMARK_FILES names the files, with blanks between them: long texts, such as R-exts.pdf of
// Debian's r-doc-pdf.

namespace {

Cost RunProfile(const std::string& text, const std::string& file) {
  return Measure([&] {
    const VisitorBench bench;
    GpetStartProfileItemModule();
    GFileSystem::SetSpecialFolder(kICCFolder, GPathName(GetBuildPath("Resources/ICC")));
    {
      const GmAcquiredProfile profile;
      FillProfileFromText(*profile.GetProfile(), text, GetSourcePath(""));
      GOVTable table;
      GvVariableContext variables(true);
      if (GpetCompileProfile(table, *profile.GetProfile(), variables) != GpetCompileResult::kCompiled) return 1;
      GODocument document(GPathName{file});
      GrReportDatabase database;
      const GrReportDatabaseScope scope(database);
      GOVActor::GetCurrent()->Act(document, table);
    }
    GpetStopProfileItemModule();
    return 0;
  });
}

void Profile(benchmark::State& state, const std::string& text, const std::string& peer, const std::string& file) {
  for (auto _ : state) {
    const Cost ours = RunProfile(text, file), theirs = Run(peer + ' ' + file);
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(ours.seconds);
    state.counters["times peer"] = ours.seconds / theirs.seconds;
    state.counters["MB"] = ours.megabytes;
  }
}

std::string Read(const std::string& name) {
  return ReadTestFile(GPathName(GetSourcePath("examples/profiles/" + name + ".txt")));
}

const bool kRegistered = [] {
  const std::string ghostscript = "gs -q -dNOPAUSE -dBATCH ", check = Read("print-check");
  const struct {
    std::string name, text, peer;
  } kProfiles[] = {
      {"PrintCheckWithoutInk", std::regex_replace(check, std::regex("item InkCoverage[^\n]*"), ""),
       ghostscript + "-sDEVICE=nullpage"},
      {"PrintCheck", check, ghostscript + "-sDEVICE=inkcov -r72"},
      {"PDFACheck", Read("pdfa-2b-check"), "sh -c 'qpdf --check \"$0\"; mutool trace \"$0\"'"},
      {"PDFXCheck", Read("pdfx-4-check"), "sh -c 'qpdf --check \"$0\"; mutool trace \"$0\"'"},
  };
  const char* files = std::getenv("LUMARIN_BENCHMARK_FILES");
  for (const std::string& file : SplitTrimmed(files ? files : "", " ")) {
    if (file.empty()) continue;
    for (const auto& [name, text, peer] : kProfiles) {
      benchmark::RegisterBenchmark((name + '/' + file.substr(file.rfind('/') + 1)).c_str(), Profile, text, peer, file)
          ->UseManualTime()
          ->Iterations(3)
          ->Unit(benchmark::kMillisecond);
    }
  }
  return true;
}();

}  // namespace
