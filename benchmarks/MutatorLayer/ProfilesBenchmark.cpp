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

// Example profiles, from their text to the last finding, beside tools that read the same pages. Long texts tell most,
// such as R-exts.pdf of Debian's r-doc-pdf.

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

void Register(const std::string& name, const std::string& text, const std::string& command, const std::string& peer) {
  RegisterForFiles(name, [=](benchmark::State& state, const std::string& file) {
    for (auto _ : state) {
      const Cost ours = RunProfile(text, file), theirs = Run("F='" + file + "'; { " + command + "; }");
      if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a run failed");
      state.SetIterationTime(ours.seconds);
      state.counters[peer] = ours.seconds / theirs.seconds;
      state.counters["MB"] = ours.megabytes;
    }
  });
}

std::string Read(const std::string& name) {
  return ReadTestFile(GPathName(GetSourcePath("examples/profiles/" + name + ".txt")));
}

const bool kRegistered = [] {
  const std::string check = Read("print-check"), readers = "qpdf --check \"$F\" && mutool trace \"$F\"";
  Register("PrintCheckWithoutInk", std::regex_replace(check, std::regex("item InkCoverage[^\n]*"), ""),
           "gs -q -dNOPAUSE -dBATCH -sDEVICE=nullpage \"$F\"", "gs nullpage <= 0.5");
  Register("PrintCheck", check, "gs -q -dNOPAUSE -dBATCH -sDEVICE=inkcov -r72 -o /dev/null \"$F\"",
           "gs inkcov <= 0.17");
  Register("FontsImagesAndRGB",
           "profile \"Lists\"\nitem FontNotEmbedded error\nitem ImagesResolution error\nitem ColorRGB error",
           "pdffonts \"$F\" && pdfimages -list \"$F\"", "pdffonts, pdfimages <= 2");
  Register("PDFACheck", Read("pdfa-2b-check"), readers, "qpdf, mutool trace <= 3");
  Register("PDFXCheck", Read("pdfx-4-check"), readers, "qpdf, mutool trace <= 3");
  return true;
}();

}  // namespace
