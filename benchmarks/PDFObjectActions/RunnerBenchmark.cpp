/*
 * Measures how the time of a run grows with the number of checks, findings, pages and merged
 * documents. Most benchmarks describe two jobs that differ in one respect; MeasureJob writes a
 * file for each, builds a table of checks and lets the actor run it, and Compare reports the
 * ratio. Merging has its own pair of runs, because it changes the document instead of checking it.
 * Writing the input is kept out of the measured part in each case.
 */
#include <benchmark/benchmark.h>

#include <string>

#include "PDFObjectActions/additions/pages/GOVAddPages.h"
#include "PDFObjectActions/checks/document/GOVCheckBinding.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "benchmarks/ProcessCost.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// The runner with many checks, findings and pages, each beside the same run with few.

namespace {

// The limit alone decides whether it finds anything. The content written here never sets a line
// width, so each line has PDF's default of 1: a limit of 2 finds them all, a limit of 0 none.
class ThinLines final : public GOVClass<ThinLines, GOVDefaultCheck> {
 public:
  ThinLines(double limit, const GOObjectTypeSet& kinds)
      : GOVClass({.finding = kFinding, .kinds = kinds, .barrier = GOVBarrier::kShares}), limit_(limit) {}
  void CheckPath(GOPath& path) override {
    if (path.GetLineWidth() < limit_) Finding();
  }

 private:
  static inline const GText kFinding{9900100, "Thin line"};
  double limit_;
};

enum Checks { kPlain, kWithSelectors, kMixed, kWithoutSoftMasks };

// Lines are counted for each page, so the findings of a check that matches are pages times lines.
struct Job {
  int pages, lines, checks;
  Checks kind = kPlain;
  bool finds = false;
};

void WriteFile(const GPathName& path, const Job& job) {
  std::string content;
  for (int i = 0; i < job.lines; ++i) {
    const std::string x = std::to_string(i % 200), y = std::to_string(i / 200 % 200);
    // Each fourth pass puts a text before its line, so 200,000 lines come with 50,000 texts.
    content += i % 4 == 3 ? "BT /F1 9 Tf " + x + ' ' + y + " Td (Text) Tj ET " : "";
    content += x + ' ' + y + " m " + y + ' ' + x + " l S\n";
  }
  std::string kids;
  for (int i = 0; i < job.pages; ++i) kids += std::to_string(10 + i) + " 0 R ";
  std::string bytes =
      "%PDF-1.7\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n2 0 obj <</Type/Pages/MediaBox[0 0 200 200]/Count " +
      std::to_string(job.pages) + "/Kids[" + kids + "]/Resources<</Font<</F1 4 0 R>>>>>> endobj\n3 0 obj <</Length " +
      std::to_string(content.size()) + ">> stream\n" + content +
      "\nendstream endobj\n4 0 obj <</Type/Font/Subtype/Type1/BaseFont/Helvetica>> endobj\n";
  // All pages refer to the one content stream, object 3, so the file grows little with pages while
  // each page still has all its lines to be walked.
  for (int i = 0; i < job.pages; ++i)
    bytes += std::to_string(10 + i) + " 0 obj <</Type/Page/Parent 2 0 R/Contents 3 0 R>> endobj\n";
  WriteTestFile(path, bytes + "trailer <</Root 1 0 R>>\n");
}

Cost MeasureJob(const Job& job) {
  const TestFolder folder;
  // WriteFile returns nothing; the comma gives Measure the zero that stands for success.
  Measure([&] { return WriteFile(folder / "in.pdf", job), 0; });
  return Measure([&] {
    const VisitorBench bench;
    GOVTable table;
    for (int i = 0; i < job.checks; ++i) {
      // Odd places get a check of the document and even ones a check of lines, so ten checks are
      // five of each, and a single one is a check of lines.
      if (job.kind == kMixed && i % 2 == 1) {
        table.Add<GOVCheckBinding>(GODocument::kRightBinding).EnableLogging(true);
        continue;
      }
      ThinLines& check = table.Add<ThinLines>(
          job.finds ? 2 : 0,
          GOVKinds::kAllContents - (job.kind == kWithoutSoftMasks ? GOVKinds::kSoftMaskContent : GOVKinds::kNone));
      check.EnableLogging(true);
      // Only the plain kind goes without a selector; the mixed kind and the one without soft masks
      // have it too.
      if (job.kind != kPlain) check.SetSelector(std::make_unique<GOVSelectType>(GOVKinds::kPath));
    }
    GODocument document(folder / "in.pdf");
    GrReportDatabase database;
    const GrReportDatabaseScope scope(database);
    GOVActor::GetCurrent()->Act(document, table);
    return 0;
  });
}

// Each begins on a right-hand page.
Cost MergePapers(int count) {
  const TestFolder folder;
  const GPathName paper = folder / "paper.pdf";
  Measure([&] { return WriteFile(paper, {5, 2000, 0}), 0; });
  return Measure([&] {
    const VisitorBench bench;
    GOVAddPages add;
    add.SetParameter("InsertFromDocument", GValue(true));
    add.SetParameter("SourceFile", GValue(paper));
    add.SetParameter("HasStopCondition", GValue(false));
    // The parameters are set by name first and loaded afterwards, before the visitor is cloned, so
    // that the clones are made from the finished one.
    add.LoadParameters();
    GOVTable table;
    for (int i = 0; i < count; ++i) {
      table.AddVisitor(add.Clone());
      table.Add<GOVAddPages>(GOVAddPages::kEven);
    }
    GODocument document(paper);
    GOVActor::GetCurrent()->Act(document, table);
    // Five pages and a filler make six for each paper, so 200 papers must give at least 1,200
    // pages; fewer count as a failed run.
    return document.GetPageCount() < 6 * count;
  });
}

void Compare(benchmark::State& state, const char* peer, const Job& many, const Job& few) {
  for (auto _ : state) {
    const Cost more = MeasureJob(many), less = MeasureJob(few);
    if (!more.succeeded || !less.succeeded) state.SkipWithError("a run failed");
    state.SetIterationTime(more.seconds);
    state.counters[peer] = more.seconds / less.seconds;
    state.counters["seconds_more"] = more.seconds - less.seconds;
    state.counters["megabytes"] = more.megabytes;
    state.counters["megabytes_of_few"] = less.megabytes;
  }
}

void HundredChecksBesideOne(benchmark::State& state, Checks kind) {
  Compare(state, "one <= 5", {1, 200000, 100, kind}, {1, 200000, 1, kind});
}
void MillionFindingsBesideNone(benchmark::State& state, int pages) {
  // The product stays at a million: one page with 1,000,000 lines, or 10,000 pages with 100 each.
  // Both jobs have the same file and one check, so the difference is the cost of the findings.
  Compare(state, "none", {pages, 1000000 / pages, 1, kPlain, true}, {pages, 1000000 / pages, 1});
}
void TenThousandPagesBesideThousand(benchmark::State& state) {
  // Ten times the pages may take 10.5 times as long, which leaves hardly any room for growth that
  // is worse than linear.
  Compare(state, "a thousand <= 10.5", {10000, 100, 10, kMixed}, {1000, 100, 10, kMixed});
}
void MergedPapersBesideQuarter(benchmark::State& state) {
  for (auto _ : state) {
    const Cost more = MergePapers(200), less = MergePapers(50);
    if (!more.succeeded || !less.succeeded) state.SkipWithError("a run failed");
    state.SetIterationTime(more.seconds);
    // Four times the papers would take four times as long if the growth were linear; the bound of
    // 8 allows twice that.
    state.counters["a quarter of them <= 8"] = more.seconds / less.seconds;
  }
}

}  // namespace

// It begins without an arrow because each use writes one before it.
#define ONCE UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond)
BENCHMARK_CAPTURE(HundredChecksBesideOne, plain, kPlain)->ONCE;
BENCHMARK_CAPTURE(HundredChecksBesideOne, with_selectors, kWithSelectors)->ONCE;
BENCHMARK_CAPTURE(HundredChecksBesideOne, half_of_documents, kMixed)->ONCE;
BENCHMARK_CAPTURE(HundredChecksBesideOne, without_soft_masks, kWithoutSoftMasks)->ONCE;
BENCHMARK_CAPTURE(MillionFindingsBesideNone, one_page, 1)->ONCE;
BENCHMARK_CAPTURE(MillionFindingsBesideNone, many_pages, 10000)->ONCE;
BENCHMARK(TenThousandPagesBesideThousand)->ONCE;
BENCHMARK(MergedPapersBesideQuarter)->ONCE;
