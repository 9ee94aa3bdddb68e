/*
 * Measures complete preflight runs over PDF files, from profile text to findings. Register ties a
 * profile to a shell command that reads the same file, and reports our time as a multiple of the
 * command's; RunProfile does our side inside Measure. ClippedLinesBesideQuarter has no outside
 * peer: it compares a run with one on a quarter of the lines. The other benchmarks are registered
 * while kRegistered is initialised.
 */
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
      // The inner block ends before the module is stopped, so the profile, table, variables and
      // document are gone by then.
      const GmAcquiredProfile profile;
      FillProfileFromText(*profile.GetProfile(), text, GetSourcePath(""));
      GOVTable table;
      GvVariableContext variables(true);
      if (GpetCompileProfile(table, *profile.GetProfile(), variables) != GpetCompileResult::kCompiled) return 1;
      GODocument document(GPathName{file});
      GrReportDatabase database;
      // Declared after the database, so it is destroyed first and can't outlast what it refers to.
      // It has to be in place before Act runs.
      const GrReportDatabaseScope scope(database);
      GOVActor::GetCurrent()->Act(document, table);
    }
    GpetStopProfileItemModule();
    return 0;
  });
}

void Register(const std::string& name, const std::string& text, const std::string& command, const std::string& peer) {
  // Captures copies, as the function may run after the arguments of Register are gone.
  RegisterForFiles(name, [=](benchmark::State& state, const std::string& file) {
    for (auto _ : state) {
      // The command finds the file in the shell variable F; the braces keep a chain of several
      // tools together as one run.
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

// Maps and plots clip each of their lines, and each fix of a conversion looks at all these clips.
void ClippedLinesBesideQuarter(benchmark::State& state) {
  const TestFolder folder;
  const auto convert = [&folder](int lines) {
    const std::string file = (folder / "map.pdf").GetNative();
    std::string content;
    for (int i = 0; i < lines; ++i) {
      const std::string x = std::to_string(i % 500), y = std::to_string(i / 500);
      content += "q " + x + ' ' + y + " 40 40 re W n " + x + ' ' + y + " m " + y + ' ' + x + " l S Q\n";
    }
    WriteTestFile(GPathName(file),
                  "%PDF-1.7\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> "
                  "endobj\n3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 600 600]/Contents 4 0 R>> endobj\n"
                  "4 0 obj <</Length " +
                      std::to_string(content.size()) + ">> stream\n" + content +
                      "\nendstream endobj\ntrailer <</Root 1 0 R>>\n");
    return RunProfile(Read("convert-to-pdfx-4"), file);
  };
  for (auto _ : state) {
    // With four times the lines, time in proportion gives a ratio of 4, and time growing with the
    // square would give 16, so the bound of 5 tells them apart.
    const Cost quarter = convert(40'000), all = convert(160'000);
    if (!quarter.succeeded || !all.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(all.seconds);
    state.counters["a quarter of them <= 5"] = all.seconds / quarter.seconds;
  }
}
BENCHMARK(ClippedLinesBesideQuarter)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

// The value only gives the registrations a place to run, before main. The example texts are read
// at that time too.
const bool kRegistered = [] {
  const std::string check = Read("print-check"), readers = "qpdf --check \"$F\" && mutool trace \"$F\"";
  // The pattern stops at the line end, so just the ink coverage item goes and the others stay as
  // in PrintCheck.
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
