/*
 * Measures reading page content and writing it back, on registered files and on single pages
 * generated with one or two million operators. ParseBesideMutool does the comparison for both: it
 * parses all pages, then parses and rewrites them into a temporary copy, each beside a run of
 * mutool. The generated pages are first written as a raw file, then put in order by mutool, and
 * only that result is measured. Parsing gives the benchmark's time; the figures for rewriting are
 * counters.
 */
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "PDFObjectLayer/GOModule.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "benchmarks/ProcessCost.h"
#include "pdf-core/security/GADocSaveParams.h"

// All pages of a file: parsed beside "mutool draw -F text"; parsed, written anew and saved beside "mutool clean -s".

namespace {

int ParseAllPages(const std::string& path) {
  if (!GOModule::Initialize()) return 1;
  GODocument document{GPathName(path.c_str())};
  for (std::int32_t index = 0; index < document.GetPageCount(); ++index) {
    const GSharedObject<GOPage> page = document.GetPage(index);
    // In a document of one page an empty page means that the parser got nothing, which would
    // otherwise pass as a very fast run. In longer documents a blank page is allowed.
    if (page->GetContent()->GetObjectCount() == 0 && document.GetPageCount() == 1) return 1;
    page->ReleaseContent();
  }
  return 0;
}

int RewriteAllPages(const std::string& path, const std::string& copy) {
  if (!GOModule::Initialize()) return 1;
  GODocument document{GPathName(path.c_str())};
  for (std::int32_t index = 0; index < document.GetPageCount(); ++index) {
    const GSharedObject<GOPage> page = document.GetPage(index);
    // Nothing has changed the content, so it is marked as modified by hand before it is written.
    page->GetContent()->SetModified();
    page->UpdateContent(false);  // as the peer leaves it
    page->ReleaseContent();
  }
  document.GetGADocRef().Save(GADocSaveParams(0, GPathName(copy.c_str())));
  return 0;
}

void ParseBesideMutool(benchmark::State& state, const std::string& path) {
  // The process number keeps runs that go on at the same time from writing to each other's copy.
  const std::string copy = std::filesystem::temp_directory_path() / ("rewritten-" + std::to_string(getpid()) + ".pdf");
  for (auto _ : state) {
    const Cost own = Measure([&] { return ParseAllPages(path); }),
               peer = Run("mutool draw -q -F text " + path + " 2>/dev/null");
    if (!own.succeeded || !peer.succeeded) state.SkipWithError("a run failed");
    state.SetIterationTime(own.seconds);
    state.counters["mutool draw -F text <= 1"] = own.seconds / peer.seconds;
    state.counters["megabytes"] = own.megabytes;

    const Cost rewrite = Measure([&] { return RewriteAllPages(path, copy); }),
               clean = Run("mutool clean -s " + path + " " + copy + " 2>&1");
    // Both runs write to the same copy; it is removed before their success is looked at, so a
    // failed run leaves none behind.
    std::filesystem::remove(copy);
    if (!rewrite.succeeded || !clean.succeeded) state.SkipWithError("a run failed");
    state.counters["rewrite_seconds"] = rewrite.seconds;
    state.counters["writing: mutool clean -s <= 1.5"] = rewrite.seconds / clean.seconds;
    state.counters["rewrite_megabytes"] = rewrite.megabytes;
  }
}

const bool kRegistered = RegisterForFiles("ParseManual", ParseBesideMutool);

// The argument is the number of operators. In the unit, which has so many of them, "#" is a number that changes.
void ParseLargePage(benchmark::State& state, std::string_view unit, int operators) {
  const std::string path = std::filesystem::temp_directory_path() / ("large-page-" + std::to_string(getpid()) + ".pdf");
  const auto write = [&] {
    std::string content;
    // The count goes up by the operators of a whole unit, so the last unit may pass the target: a
    // million with units of 3 gives 333,334 units and 1,000,002 operators. A wrong count for a
    // unit would change the size of the page.
    for (std::int64_t done = 0, number = 1; done < state.range(0); done += operators) {
      for (const char byte : unit) {
        // A multiplicative generator that starts from 1 on each call, so the file is the same in
        // each run; the product fits 64 bits. The remainder divided by 100 lies from 0 to 599.98,
        // inside the page of 600. The first step gives 48271, and so 482.71; six characters are
        // kept.
        content += byte == '#' ? std::to_string((number = number * 48271 % 2147483647) % 59999 / 100.0).substr(0, 6)
                               : std::string(1, byte);
      }
    }
    // The temporary stream is closed at the end of the statement, so the file is complete before
    // mutool opens it.
    std::ofstream(path + ".raw")
        << "%PDF-1.7\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n"
           "2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> endobj\n"
           "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 600 600]/Contents 4 0 R/Resources<</Font<</F"
           "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/FirstChar 97/LastChar 98/Widths[556 556]>>>>>>>> endobj\n"
           "4 0 obj <</Length "
        << content.size() << ">> stream\n"
        << content << "\nendstream endobj\ntrailer <</Root 1 0 R>>\n";
    return 0;
  };
  Measure(write);
  // The raw file has no table of its objects. Mutool writes one, so that neither side has to
  // repair the file while it is timed.
  Run("mutool clean " + path + ".raw " + path + " 2>/dev/null");
  ParseBesideMutool(state, path);
  std::filesystem::remove(path + ".raw");
  std::filesystem::remove(path);
}

void OneAndTwoMillion(benchmark::internal::Benchmark* benchmark) {
  benchmark->Arg(1000000)->Arg(2000000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
}
// The last number must be the count of operators in the unit, here m, l and S.
BENCHMARK_CAPTURE(ParseLargePage, drawing, "# # m # # l S\n", 3)->Apply(OneAndTwoMillion);
BENCHMARK_CAPTURE(ParseLargePage, map, ".3 .5 .7 rg # # m # # l # # l # # l # # # # # # c # # l # # l h f\n", 10)
    ->Apply(OneAndTwoMillion);
BENCHMARK_CAPTURE(ParseLargePage, symbols, "q 1 0 0 1 # # cm 0 0 2 2 re f Q\n", 5)->Apply(OneAndTwoMillion);
BENCHMARK_CAPTURE(ParseLargePage, words, "BT /F 9 Tf # # Td [(ab) -20 (ba)] TJ ET\n", 5)->Apply(OneAndTwoMillion);

}  // namespace
