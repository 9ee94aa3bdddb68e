/*
 * Tests how the actor runs a table of visitors over the pages of a document: page order when pages
 * are added or removed, page ranges, failures, aborts, content shared by pages, selector passes,
 * permissions and progress. Pages are told apart by their width, so a list of widths shows which
 * pages were seen and in what order. The visitors here are mostly functions that take notes or
 * edit pages. Several tests also save the result and read it back with qpdf or pdfinfo, so that
 * the written file counts and not just the model in memory.
 */
#include "VisitorFrameworkLayer/runner/GOVActor.h"

#include <map>
#include <random>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"
#include "tests/VisitorFrameworkLayer/TestVisitors.h"

namespace {

// Writes down the runner's notices: ( and ) for the run, [ and ] for a page, E for the document's end.
class Notices final : public GOVClass<Notices, GOVSettings> {
 public:
  // Asks for everything, so that the end of the document is announced to it too.
  Notices(std::string& log, GOVBarrier barrier)
      : GOVClass({.kinds = GOVKinds::kEverything, .barrier = barrier}), log_(&log) {}
  void BeginRun() override { *log_ += '('; }
  void EndRun() override { *log_ += ')'; }
  void BeforePage() override { *log_ += '['; }
  void AfterPage() override { *log_ += ']'; }
  void EndVisitDocument(GODocument&) override { *log_ += 'E'; }

 private:
  std::string* log_;
};

// Goes by what the fixes in front have made of all pages, so that it gets a pass of its own.
class LateCheck final : public GOVClass<LateCheck, GOVDefaultCheck> {
 public:
  // Has no checking of its own. Its place in a table just forces the extra pass.
  LateCheck() : GOVClass({.kinds = GOVKinds::kAllContents, .needs = GOVFacts::kOthers}) {}
};

class FailingLogger final : public GOVChangeLogger {
 public:
  void BeginLogging() override {}
  // Stands for a log that takes all entries and then cannot be closed, so the error comes at the
  // end of a run.
  void EndLogging() override { throw GSimpleException(GErrorCode::kWriteFailed); }

 private:
  void RecordChange(const GOVDescriptions&, std::uint32_t) override {}
  void RecordChangedArea(const GOVDescriptions&, std::uint32_t, const GRect&, const GRect&) override {}
  void RecordSignOff(const GOVDescriptions&, std::uint32_t) override {}
};

// Pages are known by their width.
int LabelOf(const GOPage& page) { return static_cast<int>(page.GetBox(GOPage::kMediaBox).x1); }
// Gives 0 while no page is current, as when the document itself is visited.
int CurrentLabel() { return GOContextStack::GetCurrentPage() ? LabelOf(*GOContextStack::GetCurrentPage()) : 0; }

std::vector<int> LabelsOf(GODocument& document) {
  std::vector<int> labels;
  for (std::int32_t i = 0; i < document.GetPageCount(); ++i) labels.push_back(LabelOf(*document.GetPage(i)));
  return labels;
}

// Looks the page up by its width among the pages the document shows at the moment, so widths must
// be unique. A page that is not there gives the page count.
std::int32_t IndexOf(GOPage& page) {
  const std::vector<int> labels = LabelsOf(page.GetDocument());
  return static_cast<std::int32_t>(std::find(labels.begin(), labels.end(), LabelOf(page)) - labels.begin());
}

void AddPage(GODocument& document, std::int32_t index, int label) {
  // The width of the new page is its label, so labels must be whole numbers that no other page
  // has.
  document.InsertBlankPage(index, {0, 0, static_cast<double>(label), 200});
}

ObjectTest OnPage(std::function<void(GOPage&)> work) {
  // The answer is false whatever the work did, so a check reports no finding and a fix no change.
  // The work itself still takes effect.
  return [work](GOObject& object) {
    if (auto* page = dynamic_cast<GOPage*>(&object)) work(*page);
    return false;
  };
}

}  // namespace

class ActorTest : public VisitorTest {
 protected:
  // Pages of the widths 101, 102, ...
  static std::string Pages(int count, const std::string& content = "0 0 m 9 9 l S") {
    // Pages(2) gives the content with width 101, then " & next & ", then the content with width
    // 102.
    std::string pages;
    for (int i = 1; i <= count; ++i)
      pages += (i > 1 ? " & next & " : "") + content + " & page /MediaBox[0 0 " + std::to_string(100 + i) + " 200]";
    return pages;
  }
  ObjectTest NotePages(std::vector<int>& seen) {
    // The list is held by reference and must outlive the run.
    return OnPage([&seen](GOPage& page) { seen.push_back(LabelOf(page)); });
  }
  std::string log_;
};

TEST_F(ActorTest, SplitPagesAndABlankOneAtTheEndKeepTheirOrder) {
  std::vector<int> before, after;
  GOVTable table;
  table.Add<TestCheck>(NotePages(before));
  // Each page gets a new one behind it that is 100 wider. The fix is not called for the pages it
  // added itself, or 201 would bring forth 301.
  table.Add<TestFix>(OnPage([](GOPage& page) { AddPage(page.GetDocument(), IndexOf(page) + 1, LabelOf(page) + 100); }));
  table.Add<TestFix>([](GOObject& object) {
    // Acts on the document and not on a page, so the blank page is added once, behind all the
    // split ones.
    if (auto* document = dynamic_cast<GODocument*>(&object)) AddPage(*document, document->GetPageCount(), 999);
    return false;
  });
  table.Add<Op>(Op::kPushAll);
  table.Add<TestCheck>(NotePages(after));
  const auto document = Open(Pages(3));
  RunVisitors(*document, table);
  EXPECT_EQ(before, (std::vector{101, 102, 103}));
  EXPECT_EQ(after, (std::vector{101, 201, 102, 202, 103, 203, 999}));
  // The fourth word of pdfinfo's size lines is the width, so this shows the order in the saved
  // file as well.
  EXPECT_EQ(Shell("pdfinfo -l 9 " + Save(*document).GetNative() + " | awk '/size:.*pts/ { printf \"%s \", $4 }'"),
            "101 201 102 202 103 203 999 ");
}

// Whatever the visitors behind it do, each finds the pages as it left them, with the edits of those before it.
TEST_F(ActorTest, EveryVisitorSeesItsOwnPagesUnderRandomEdits) {
  constexpr int kVisitors = 3;
  struct Life {
    // An original page has -1, as if inserted before the first visitor. kVisitors as the remover
    // means that nobody removed the page.
    int insertedBy = -1, removedBy = kVisitors;
  };
  for (unsigned seed = 0; seed < 12; ++seed) {
    // The seed fixes the course of each round, so a failure can be repeated from the number in the
    // message.
    std::mt19937 random(seed);
    std::map<int, Life> lives = {{101, {}}, {102, {}}, {103, {}}, {104, {}}};
    std::map<int, std::vector<int>> visitorsOf;
    GOVTable table;
    for (int v = 0; v < kVisitors; ++v) {
      table.Add<Op>(Op::kPushAll);
      table.Add<TestFix>(OnPage([&, v](GOPage& page) {
        GODocument& document = page.GetDocument();
        visitorsOf[LabelOf(page)].push_back(v);
        std::vector<int> visible;  // those that a later visitor has removed count, but can't be had
        for (std::int32_t i = 0; i < document.GetPageCount(); ++i) {
          visible.push_back(0);
          // The entry is 0 beforehand and stays so if the page can't be had, because GetThrownCode
          // catches the exception.
          GetThrownCode([&] { visible.back() = LabelOf(*document.GetPage(i)); });
          // A page put in by a later visitor must not show up here. A failed ASSERT leaves just
          // this function, and the run goes on.
          ASSERT_TRUE(visible.back() == 0 || lives[visible.back()].insertedBy <= v) << seed;
        }
        // A page counts for visitor v if it was inserted by v or an earlier one and not removed by
        // them. If visitor 2 has removed a page, visitor 1 still counts it.
        ASSERT_EQ(std::ssize(visible),
                  std::count_if(lives.begin(), lives.end(),
                                [&](auto& life) { return life.second.insertedBy <= v && life.second.removedBy > v; }))
            << seed;
        const auto index = static_cast<std::int32_t>(random() % visible.size());
        if (const int what = random() % 4; what == 0) {
          // One more than the largest label so far, 105 for the first, so labels are not used
          // twice even after a removal.
          const int label = lives.rbegin()->first + 1;
          lives[label] = {v, kVisitors};
          AddPage(document, index, label);
          ASSERT_EQ(LabelOf(*document.GetPage(index)), label) << seed;
          if (visible[index] != 0) {
            // The page that stood at the index must have moved up by one, unless it was already
            // out of reach.
            ASSERT_EQ(LabelOf(*document.GetPage(index + 1)), visible[index]) << seed;
          }
        } else if (what == 1 && visible[index] != 0 &&
                   std::count(visible.begin(), visible.end(), 0) + 1 < std::ssize(visible)) {
          // The condition asks for a second page within reach, so the document is not emptied.
          // With 101, 0, 0 visible it is 2 + 1 < 3, which is false, and 101 stays.
          lives[visible[index]].removedBy = v;
          document.DeletePage(index);
        }
      }));
    }
    const auto document = Open(Pages(4, ""));
    EXPECT_EQ(RunVisitors(*document, table).GetText(), "") << seed;
    std::vector<int> left = LabelsOf(*document), living;
    // The map is ordered by label, so the pages left are sorted to match. Their places in the
    // document are not compared here.
    std::sort(left.begin(), left.end());
    for (const auto& life : lives) {
      if (life.second.removedBy < kVisitors) continue;
      living.push_back(life.first);
      std::vector<int> expected;
      // A page is shown to the visitors behind the one that inserted it, in table order: an
      // original page to 0, 1 and 2, one inserted by 1 just to 2.
      for (int v = life.second.insertedBy + 1; v < kVisitors; ++v) expected.push_back(v);
      EXPECT_EQ(visitorsOf[life.first], expected) << seed << ", page " << life.first;
    }
    EXPECT_EQ(left, living) << seed;
  }
}

TEST_F(ActorTest, ARangeCountsThePagesFromBeforeAndFindingsFollowTheirPages) {
  std::vector<int> seen;
  GOVTable table;
  table.Add<TestCheck>(IsA(GOObjectKind::kPath));
  table.Add<TestFix>(OnPage([](GOPage& page) {
    // The new page goes to the very front while the third page is worked on, which shifts the
    // number of each page in the range.
    if (LabelOf(page) == 103) AddPage(page.GetDocument(), 0, 999);
  }));
  table.Add<Op>(Op::kPushAll);
  table.Add<TestCheck>(NotePages(seen));
  const auto document = Open(Pages(5));
  // Ranges count from 0, so "1-3" means widths 102 to 104. With 999 in front these are pages 3 to
  // 5 at the end, and the findings name them so, including the one from before the insertion.
  EXPECT_EQ(RunVisitors(*document, table, GOVScope(GRangeSet(GString("1-3")))).GetText(), "Found (3x on pages 3-5)");
  // Later visitors get the new page right after the page that caused it, although it stands at the
  // front of the document.
  EXPECT_EQ(seen, (std::vector{102, 103, 999, 104}));
  // The document has six pages by now, so index 5 exists and 6 does not. The range is checked even
  // though the table is empty.
  EXPECT_EQ(GetThrownCode([&] { GOVActor::GetCurrent()->Act(*document, {}, GOVScope(GRangeSet(GString("5-6")))); }),
            GOCode::kPageNotFound);
}

TEST_F(ActorTest, OnlyChangedPagesOfTheRangeAreWritten) {
  GOVTable table;
  table.Add<TestFix>(Thicken);
  // The zeros are spelled "0.0" on purpose: content that is written anew would come out as "0 0
  // m", so the odd spelling marks a page left alone.
  const auto document = Open(Pages(3, "0.0 0.0 m 9 9 l S"));
  RunVisitors(*document, table, GOVScope(GRangeSet(GString("1"))));
  const std::string saved =
      Shell("qpdf --qdf " + Save(*document).GetNative() + " - | grep -a -o -e '0.0 0.0 m' -e '2 w'");
  // The range "1" is the second page, so "2 w" stands between two untouched pages.
  EXPECT_EQ(saved, "0.0 0.0 m\n2 w\n0.0 0.0 m\n");
}

TEST_F(ActorTest, AFailureIsARecordAndAllElseGoesOn) {
  GOVTable table;
  table.Add<TestFix>(Thicken);
  table.Add<TestFix>([](GOObject& object) {
    // Throws in the middle of the table on page 2, between two fixes that must still do their work
    // there.
    return CurrentLabel() == 102 && object.IsKind(GOObjectKind::kPath) ? throw GCustomException(7, GString("no"))
                                                                       : false;
  });
  table.Add<TestFix>(Thicken);
  // Page 2 gets broken annotations and page 3 broken resources, and page 4 is sound again.
  const auto document = Open(Pages(2) + " & page /Annots 7 & next & page /Resources 7 & next & 0 0 m 9 9 l S");
  const RunResult result = RunVisitors(*document, table);
  // Two thickenings on each of pages 1, 2 and 4. Page 3 cannot be read and adds none.
  EXPECT_EQ(result.hits, 6);
  EXPECT_EQ(std::count(result.findings.begin(), result.findings.end(),
                       "Failure (no) occurred during Test fix (1x on page 2)"),
            1)
      << result.GetText();
  EXPECT_EQ(result.findings[0], "Critical PDF failure: page 3 cannot be read");
  // Width 3 on three pages shows that both thickenings reached the file, also around the failure
  // on page 2.
  EXPECT_EQ(Shell("qpdf --qdf " + Save(*document).GetNative() + " - 2>/dev/null | grep -a -c '3 w'"), "3\n");
}

// Whoever comes first: one failure for the damage, one that says that fixes leave it, and checks see what was read.
TEST_F(ActorTest, ADamagedContentIsTheSameForAll) {
  // One path, then a call of a missing object, then another path. Reading stops at the damage, so
  // just the first path is found.
  const std::string damaged = "0 0 9 9 re f /Missing Do 0 0 9 9 re f";
  const std::string box = "<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> ";
  const struct {
    const char* place;
    std::string pdf;
    int others;  // paths that are not in it
  } rows[] = {
      {"page", damaged, 0},
      {"form", "/Fm0 Do & form " + damaged, 0},
      {"pattern", "/Pattern cs /T0 scn 0 0 9 9 re f & pattern " + damaged, 1},
      {"glyph",
       "BT /T 1 Tf (a) Tj ET & res Font /T <</Type/Font/Subtype/Type3/FontMatrix[1 0 0 1 0 0]/FontBBox[0 0 9 9]"
       "/FirstChar 97/LastChar 97/Widths[9]/Encoding<</Differences[97/a]>>/CharProcs<</a 11 0 R>>>> & "
       "stream 11 <<>> 9 0 d0 " +
           damaged,
       0},
      {"mask",
       "/M gs 0 0 9 9 re f & res ExtGState /M <</SMask<</S/Alpha/G 11 0 R>>>> & stream 11 <</Type/XObject/Subtype/Form"
       "/BBox[0 0 9 9]/Group<</S/Transparency>>>> " +
           damaged,
       1},
      {"annotation", " & annot /Subtype/Stamp/Rect[0 0 9 9]/AP<</N 11 0 R>> & stream 11 " + box + damaged, 0},
  };
  // Grouping may change how visitors share the reading of content but not the outcome, so all rows
  // run with it and without it.
  for (const char* const disabled : {"false", "true"}) {
    SetOptimization("DisableGroup", disabled);
    for (const auto& row : rows) {
      GOVTable checks;
      checks.Add<TestCheck>(IsA(GOObjectKind::kPath));
      checks.Add<Op>(Op::kPushAll);
      checks.Add<TestCheck>(IsA(GOObjectKind::kPath));
      const auto document = Open(row.pdf);
      // The one path before the damage plus those elsewhere: for the pattern row 1 + 1, so "Found
      // (2x on page 1)".
      const std::string found = "Found (" + std::to_string(row.others + 1) + "x on page 1)";
      const RunResult checked = RunVisitors(*document, checks);
      // Two checks go through the content, but the damage is told once.
      EXPECT_EQ(checked.failures, 1) << row.place << checked.GetText();
      EXPECT_EQ(std::count(checked.findings.begin(), checked.findings.end(), found), 2)
          << row.place << checked.GetText();

      GOVTable fixes;
      fixes.Add<TestFix>(Thicken);
      fixes.Add<TestFix>(Thicken);
      // The document is the one the checks have read already, so the fixes meet damage that is
      // known from an earlier run.
      const RunResult fixed = RunVisitors(*document, fixes);
      // Both fixes change the sound paths elsewhere and leave the path inside the damaged content
      // as it is.
      EXPECT_EQ(fixed.hits, 2 * row.others) << row.place << fixed.GetText();
      // One failure for the damage and one for the fixes leaving it alone.
      EXPECT_EQ(fixed.failures, 2) << row.place << fixed.GetText();
    }
  }
  // Switches grouping on again for what runs after this test.
  SetOptimization("DisableGroup", "false");
}

TEST_F(ActorTest, WhatPagesShareIsFoundOnEachAndChangedOnce) {
  const auto isFromPage = [](std::int32_t first) {
    return [first](GOObject&) {
      const GOPage* const page = GOContextStack::GetCurrentPage();
      return page && page->GetPageIndex() >= first;
    };
  };
  // The path that the pattern fills lies on the page itself, and the depth keeps it out of the
  // count.
  const ObjectTest isInCell = [](GOObject& object) {
    return GOContextStack::GetTilingPatternDepth() > 0 && object.IsKind(GOObjectKind::kPath);
  };
  const std::string page = "/Pattern cs /T0 scn 0 0 9 9 re f";
  const std::string pages = page + " & next & " + page + " & next & " + page + " & pattern 0 0 m 9 9 l S";
  const std::pair<std::int32_t, const char*> rows[] = {{0, "Found (3x on pages 1-3)"}, {1, "Found (2x on pages 2-3)"}};
  for (const auto& [first, found] : rows) {
    GOVTable table;
    table.Add<TestSelector>(isFromPage(first));
    table.Add<TestCheck>(isInCell);
    // The cell is found once for each selected page, although the file has it once.
    EXPECT_EQ(RunVisitors(*Open(pages), table).GetText(), found);
    // The fix joins the table after the first run, and the second run gets a new document.
    table.Add<TestFix>([&](GOObject& object) { return isInCell(object) && Thicken(object); });
    const auto document = Open(pages);
    // The change goes into the one shared cell, so it counts once. A second time would give width
    // 3, and the search for "2 w" would come back empty.
    EXPECT_EQ(RunVisitors(*document, table).hits, 1) << first;
    EXPECT_EQ(Shell("qpdf --qdf " + Save(*document).GetNative() + " - | grep -a -c '2 w'"), "1\n") << first;
  }
}

// The selectors of each page have judged what stood there before the change.
TEST_F(ActorTest, WhatPagesShareStaysSelectedBehindAChange) {
  const ObjectTest isOnLaterPage = [](GOObject&) {
    const GOPage* const page = GOContextStack::GetCurrentPage();
    return page && page->GetPageIndex() > 0;
  };
  // Special content covers both rows, the cell of a pattern and the glyph of a Type 3 font.
  const ObjectTest isShared = [](GOObject& object) {
    return GOContextStack::GetSpecialContentDepth() > 0 && object.IsKind(GOObjectKind::kPath);
  };
  const std::pair<std::string, std::string> rows[] = {
      {"/Pattern cs /T0 scn 0 0 9 9 re f", "pattern 0 0 m 9 9 l S"},
      {"BT /T 1 Tf (a) Tj ET",
       "res Font /T 12 0 R & stream 11 <<>> 9 0 d0 0 0 m 9 9 l S & obj 12 <</Type/Font/Subtype/Type3/FontMatrix[1 0 0 "
       "1 0 0]"
       "/FontBBox[0 0 9 9]/FirstChar 97/LastChar 97/Widths[9]/Encoding<</Differences[97/a]>>/CharProcs<</a 11 0 R>>>>"},
  };
  for (const auto& [page, shared] : rows) {
    GOVTable table;
    table.Add<TestSelector>(isOnLaterPage);
    // Lays an answer of yes over that of the selector, so the fix also works on page 1. The pop
    // below brings the selector's answer back for the check.
    table.Add<Op>(Op::kPushAll);
    table.Add<TestFix>([&](GOObject& object) { return isShared(object) && Thicken(object); });
    table.Add<Op>(Op::kPop);
    table.Add<TestCheck>(isShared);
    const auto document = Open(page + " & next & " + page + " & next & " + page + " & " + shared);
    // The fix changes the shared content at the first page that uses it. Pages 2 and 3 must still
    // find it selected, though it has changed since.
    EXPECT_EQ(RunVisitors(*document, table).GetText(), "Changed (1x on page 1) & Found (2x on pages 2-3)") << page;
  }
}

TEST_F(ActorTest, SelectorsJudgeAPageAgainForThoseWhoGoByThem) {
  // The number is how many answers are popped in front of LateCheck, and the text is what the
  // selectors are expected to write in the two passes.
  const std::pair<int, const char*> rows[] = {{0, "abcd acd"}, {1, "abcd abcd"}};  // "a" leads every pass
  for (const auto& [pops, judged] : rows) {
    std::string log;
    GOVTable table;
    // With one page, each selector writes its letter once per pass, so the log shows who was asked
    // and when.
    const auto select = [&](char name) { table.Add<TestSelector>(OnPage([&log, name](GOPage&) { log += name; })); };
    for (const char name : {'a', 'b', 'c'}) select(name);
    table.Add<TestFix>(Thicken);
    select('d');
    for (int i = 0; i < pops; ++i) table.Add<Op>(Op::kPop);
    table.Add<LateCheck>();
    RunVisitors(*Open(Pages(1)), table);
    // The first pass asks all four, so the blank goes in after four letters. With no pop the
    // second pass leaves "b" out, and with one it asks "b" again.
    EXPECT_EQ(log.insert(4, " "), judged);
  }
}

// A few bytes may claim billions of pages.
TEST_F(ActorTest, ARangeEndsWithItsLastPage) {
  GOVTable table;
  table.Add<TestCheck>(IsA(GOObjectKind::kPath));
  const auto document = Open(Pages(2));
  const GADict tree = document->GetGADocRef().GetRoot().GetDict("Pages"_name);
  // The page tree claims two billion pages while there are two.
  tree.Put("Count"_name, GANumber(tree.GetDoc(), 2000000000));
  // The range ends at index 1, and the claimed pages behind it are not tried.
  EXPECT_EQ(RunVisitors(*document, table, GOVScope(GRangeSet(GString("1")))).GetText(), "Found (1x on page 2)");
  // Index 1000000000 is reported as page 1000000001. The pages between the two named ones are
  // skipped, or the list would be endless.
  EXPECT_EQ(RunVisitors(*document, table, GOVScope(GRangeSet(GString("0,1000000000")))).GetText(),
            "Critical PDF failure: page 1000000001 cannot be read & Found (1x on page 1)");
}

TEST_F(ActorTest, PagesThatTheCountLeavesOutAreAFailure) {
  GOVTable table;
  table.Add<TestFix>(Thicken);
  for (const std::int32_t told : {-1, 0, 1}) {
    const auto document = Open(Pages(2));
    const GADict tree = document->GetGADocRef().GetRoot().GetDict("Pages"_name);
    // -1 stands for a tree without a count. 0 and 1 are counts smaller than the two pages that are
    // there.
    tree.Put("Count"_name, told < 0 ? GAObject(GANull()) : GANumber(tree.GetDoc(), told));
    EXPECT_EQ(RunVisitors(*document, table).failures, told < 0 ? 0 : 1) << told;  // without a count they are counted
  }
}

TEST_F(ActorTest, WhatBeganEndsAfterAnAbortAndTheNextRunIsWhole) {
  // A type outside any exception hierarchy, so ending what has begun may not depend on catching
  // known types.
  struct Foreign {};
  for (const GOVBarrier barrier : {GOVBarrier::kShares, GOVBarrier::kAlone}) {
    // The fix holds this by reference, so one table can abort, throw something foreign and then
    // succeed.
    std::function<void()> fail = [] { throw GAbortException(); };
    GOVTable table;
    table.Add<Notices>(log_, barrier);
    table.Add<TestFix>([&](GOObject& object) {
      if (CurrentLabel() == 102) fail();
      return Thicken(object);
    });
    const auto document = Open(Pages(3));
    log_.clear();
    EXPECT_THROW(RunVisitors(*document, table), GAbortException);
    fail = [] { throw Foreign(); };
    EXPECT_THROW(RunVisitors(*document, table), Foreign);
    fail = [] {};
    EXPECT_EQ(RunVisitors(*document, table).hits, 3);
    // Two broken runs and a whole one. The page that fails on 102 still gets its closing bracket
    // and the run its closing parenthesis, but E is missing because the end of the document was
    // not reached.
    EXPECT_EQ(log_, "([][])([][])([][][]E)");
    // No document may be left on the context stack, or later code would take it for the current
    // one.
    EXPECT_EQ(GOContextStack::GetCurrentDocument(), nullptr);
  }
}

TEST_F(ActorTest, ACancelledPageKeepsNoHalfOfItsChanges) {
  GOVTable table;
  table.Add<TestFix>(Thicken);
  // Aborts on the path that the first fix has just thickened, so the page holds a change when the
  // run stops.
  table.Add<TestFix>(
      [](GOObject& object) { return object.IsKind(GOObjectKind::kPath) ? throw GAbortException() : false; });
  const auto document = Open(Pages(1));
  EXPECT_THROW(RunVisitors(*document, table), GAbortException);
  // An empty run goes over the document once more. If half a change had been kept anywhere, it
  // would show in the comparison with a fresh document.
  RunVisitors(*document, {});
  EXPECT_EQ(DescribeContents(*document), DescribeContents(*Open(Pages(1))));
}

TEST_F(ActorTest, AChangeLogThatCannotBeClosedFailsTheRun) {
  GOVChangeLogger::SetCurrent(std::make_unique<FailingLogger>());
  GOVActor& actor = *GOVActor::GetCurrent();
  // With a fix the change log is in use, and its failure to close becomes the error of the run.
  // The check changes nothing and ends without an error.
  EXPECT_EQ(GetThrownCode([&] { actor.RunVisitor(*Open(""), TestFix(Thicken)); }), GErrorCode::kWriteFailed);
  EXPECT_EQ(GetThrownCode([&] { actor.RunVisitor(*Open(""), TestCheck(Thicken)); }), 0);
  // When the run is already aborted, the abort is what the caller gets and not the error from
  // closing the log.
  EXPECT_EQ(
      GetThrownCode([&] { actor.RunVisitor(*Open(""), TestFix([](GOObject&) -> bool { throw GAbortException(); })); }),
      GAbortException::kCode);
}

TEST_F(ActorTest, WithoutPermissionChecksRunAndFixesDoNot) {
  const std::string locked = (folder_ / "locked.pdf").GetNative();
  // The user password is empty, so the document opens without one, but its permissions forbid
  // changes.
  Shell("qpdf --encrypt '' owner 128 --use-aes=y --modify=none -- " + Save(*Open(Pages(1))).GetNative() + ' ' + locked);
  GODocument document{GPathName(locked)};
  GOVTable table;
  table.Add<TestFix>(Thicken);
  table.Add<TestCheck>(IsA(GOObjectKind::kPath));
  // The fix leaves a notice in place of a change, and the check behind it still finds the path.
  EXPECT_EQ(RunVisitors(document, table).GetText(), "Not allowed to edit the page content & Found (1x on page 1)");
  EXPECT_FALSE(document.GetGADocRef().IsModified());
}

TEST_F(ActorTest, ProgressRisesPageByPage) {
  GProgressCenter::SetCurrent(std::make_unique<GDefaultProgressCenter>());
  GOVTable table;
  table.Add<Op>(Op::kPushAll);
  table.Add<TestCheck>(OnPage([&](GOPage&) {
    // Reads the progress at the moment a page is visited, rounded to whole percent.
    log_ += std::to_string(
                std::lround(100 * static_cast<GDefaultProgressCenter*>(GProgressCenter::GetCurrent())->GetFraction())) +
            ' ';
  }));
  RunVisitors(*Open(Pages(3)), table);
  GProgressCenter::SetCurrent(nullptr);
  // The first page starts at 5 percent and each page takes 30, so the next ones start at 35 and
  // 65.
  EXPECT_EQ(log_, "5 35 65 ");
}
