/*
 * Checks that running a list of visitors in blocks, with jumps and merged operators, gives the
 * same results as running it with those shortcuts switched off. Parse turns a short string into a
 * table, and the tests look either at what is built from it (shared walks, jumps, dump lines,
 * syntax messages, expansion) or at the outcome of a run. Checks log what they are shown in the
 * fixture's seen_, so Outcome clears it before each run and adds it to the text it returns.
 */
#include "VisitorFrameworkLayer/runner/GOVisitorBlock.h"

#include <cstring>
#include <map>
#include <random>

#include "tests/VisitorFrameworkLayer/TestVisitors.h"

class BlockTest : public VisitorTest {
 protected:
  // A to E select by the bits of a line's width; c is a check, f a fix, the others are operators. A digit sets the
  // barrier of the one before.
  GOVTable Parse(const std::string& program) {
    const std::map<char, Op::Code> kCodes = {{'*', Op::kPushAll}, {'_', Op::kPushNone}, {'|', Op::kOr},
                                             {'&', Op::kAnd},     {'!', Op::kNot},      {'^', Op::kXor},
                                             {'-', Op::kPop},     {'+', Op::kDup}};
    const std::map<char, GOObjectTypeSet> kKinds = {
        {'c', GOVKinds::kAllContents},
        {'p', GOVKinds::kPageContent},
        {'d', GOVKinds::kDocument},
        {'m', GOVKinds::kAllContents - GOVKinds::kSoftMaskContent},
        {'s', GOVKinds::kPageAndFormContents | GOVKinds::kSubPath},
        {'k', GOVKinds::kPageContent | GOVKinds::kClippingObjects},
        {'r', GOVKinds::kPageContent | GOVKinds::kFontResource | GOVKinds::kType3GlyphContent},
        {'n', GOVKinds::kEverything - GOVKinds::kSoftMaskContent}};
    GOVTable table;
    for (const char letter : program) {
      // Taken before the visitor is added, so it is the row the check will get, counted from 0: in
      // "Ac" the check logs under 1.
      const std::int32_t line = table.GetCount();
      if (kCodes.contains(letter)) {
        table.Add<Op>(kCodes.at(letter));
      } else if (kKinds.contains(letter)) {
        table.Add<TestCheck>(
            [this, line](GOObject& object) {
              seen_[line] += std::string(typeid(object).name()) + ':' + std::to_string(WidthOf(object)) + ' ';
              return object.IsKind(GOObjectKind::kPath);
            },
            kKinds.at(letter));
      } else if (letter == 'f') {
        table.Add<TestFix>(Thicken).SetGroupBarrier(GOVBarrier::kShares);
      } else if (std::isdigit(letter)) {
        table.GetVisitors().GetLast()->SetGroupBarrier(static_cast<GOVBarrier>(letter - '0'));
      } else {
        // Width 6 is binary 0110, so B and C select it while A and D do not.
        table.Add<TestSelector>([letter](GOObject& object) { return (WidthOf(object) >> (letter - 'A') & 1) != 0; });
      }
    }
    return table;
  }
  // Anything but a path counts as width 21, so A, C and E select it and B and D do not.
  static int WidthOf(GOObject& object) {
    const auto* path = dynamic_cast<GOPath*>(&object);
    return path ? static_cast<int>(path->GetLineWidth()) : 0b10101;
  }
  std::string Jumps(const std::string& program) {
    GOVTable table = Parse(program);
    table.CombineSelectOperators();
    GOVisitorList children;
    while (table.GetCount() > 0) children.Append(table.TakeVisitor(0));
    std::string jumps;
    // A line such as "ID: 1217 B: 1 : NOP : AND" splits at its colons into five pieces, of which
    // the fourth is the jump.
    for (const GString& line : GOVisitorBlock(std::move(children)).Dump())
      jumps += SplitTrimmed(line.ToUTF8(), ":")[3] + ',';
    return jumps;
  }
  // What every check was shown, the findings, and the page afterwards.
  std::string Outcome(const std::string& program, const char* switchedOff) {
    std::string page =
        "q 0 0 99 99 re W n /Fm0 Do Q q /G gs 3 w 0 0 m 9 9 l S Q BT /F1 9 Tf (a) Tj ET /Pattern cs /T0 scn 0 0 20 20 "
        "re f ";
    // Widths 0 to 15 bring every combination of the bits that A to D read.
    for (int width = 0; width < 16; ++width) page += std::to_string(width) + " w 0 0 m 9 9 l S ";
    const auto document = Open(
        page +
        "BT /F3 9 Tf (a) Tj ET & form 5 w 0 0 m 9 9 l S BT /F1 9 Tf (b) Tj ET & "
        "pattern 0 0 99 99 re W n 6 w 0 0 m 9 9 l S BT /F3 9 Tf (a) Tj ET & res ExtGState "
        "/G<</SMask<</S/Alpha/G 10 0 R>>>> & res Font /F3 12 0 R /F2<</Type/Font/Subtype/Type1/BaseFont/Courier>> & "
        "stream 10 <</Subtype/Form/BBox[0 0 9 9]/Group<</S/Transparency>>/Resources 3 0 R>> /Pattern cs /T0 scn 7 "
        "w 0 0 9 9 re B BT /F3 9 Tf (a) Tj /F2 9 Tf (a) Tj ET & "
        "obj 12 <</Type/Font/Subtype/Type3/FontBBox[0 0 9 9]/FontMatrix[.1 0 0 .1 0 0]/FirstChar 97/LastChar 97"
        "/Widths[9]/Encoding<</Differences[97/a]>>/CharProcs<</a 13 0 R>>/Resources 3 0 R>> & "
        "stream 13 <<>> 9 0 d0 0 0 99 99 re W n 10 w 0 0 m 9 9 l S BT /F1 9 Tf (b) Tj ET & "
        "annot /Subtype/Ink/AP<</N 11 0 R>> & stream 11 <</Subtype/Form/BBox[0 0 9 9]>> 9 w 0 0 m 9 9 l S & next BT "
        "/F2 9 Tf (a) Tj /F3 9 Tf (a) Tj ET /Pattern cs /T0 scn 0 0 20 20 re f");
    seen_.clear();
    SetOptimization(switchedOff, "true");
    std::string outcome = RunVisitors(*document, Parse(program)).GetText();
    SetOptimization(switchedOff, "false");
    for (const auto& check : seen_) outcome += '\n' + std::to_string(check.first) + ": " + check.second;
    return program.find('f') == std::string::npos ? outcome : outcome + DescribeContents(*document);
  }
  void ExpectSameWithEverySwitch(const std::string& program) {
    const std::string plain = Outcome(program, "DisableGroup");
    // ASSERT_EQ leaves only this function, not the test that called it, so the random test has to
    // ask HasFailure itself.
    for (const char* off : {"Nothing", "DisableJump", "DisableCombineSelect"})
      ASSERT_EQ(Outcome(program, off), plain) << program << ", " << off;
  }

  std::map<std::int32_t, std::string> seen_;
};

TEST_F(BlockTest, WhoSharesAWalk) {
  // The number is how many visitors, from the first on, share one walk. Barrier 2 on B in "AB2C"
  // still lets B in but not C, while barrier 1 in "AB1" already leaves B out. On the first visitor
  // barrier 1 does not have that effect: "A1B" gives 2.
  const std::pair<const char*, int> kRows[] = {
      {"A2B", 0},     {"AB", 2}, {"AB2C", 2},  {"A1B", 2}, {"AB1", 1}, {"AB!", 2}, {"pA", 1},  {"pd", 2},
      {"AcdpskB", 7}, {"Am", 2}, {"AcnBm", 5}, {"Ar", 1},  {"mm", 2},  {"mr", 1},  {"ABf", 2}, {"fA", 0}};
  for (const auto& row : kRows)
    EXPECT_EQ(GOVisitorBlock::CountSharedTraversal(Parse(row.first).GetVisitors(), 0), row.second) << row.first;
}

TEST_F(BlockTest, Jumps) {
  // Jumps count from their own row. JS 2 on B leads from row 1 to row 3: once A has selected,
  // neither B nor the OR can change the result, and skipping both leaves the stack at the same
  // height.
  EXPECT_EQ(Jumps("AB|c"), "NOP,JS 2,NOP,JNS 1,");
  // JNS 3 on A leads from row 1 to row 4, past the AND and the check, but not past the - that
  // takes the copy off the stack.
  EXPECT_EQ(Jumps("+A&c-"), "NOP,JNS 3,NOP,JNS 1,NOP,");
  EXPECT_EQ(Jumps("A!&c"), "JNS 4,NOP,NOP,JNS 1,");
  EXPECT_EQ(Jumps("ccc"), "JNS 3,NOP,NOP,");
  // The check between B and the AND reads B's own selection, so a miss in A must not skip B.
  EXPECT_EQ(Jumps("ABc&c"), "NOP,NOP,JNS 1,NOP,JNS 1,");
  EXPECT_EQ(Jumps("c-+A&"), "JNS 1,NOP,JNS 2,NOP,");
}

TEST_F(BlockTest, ShortCutsChangeNoResult) {
  for (const char* program : {"ABCD&&!0|c", "ABc&c", "ABC-&c-c", "A+B&p-+C&m-+D&s-krd", "*+A&n-+B&m-+C&n-c", "AfBf|c"})
    ExpectSameWithEverySwitch(program);
}

TEST_F(BlockTest, NorDoTheyInRandomLists) {
  const std::string letters = "ABCDABCD*_||&&&!^-+cccpdmmnnskrf";
  std::mt19937 random(15);
  for (int round = 0; round < 20 && !HasFailure(); ++round) {
    std::string program = "A";
    // depth is the height of the selection stack. A letter that would bring it to 0 is drawn
    // again, so an operator on two selections finds two: at depth 1 a | is refused, at depth 2 it
    // is taken and leaves 1.
    for (int depth = 1; program.size() < 16;) {
      const char letter = letters[random() % letters.size()];
      const int growth = std::strchr("ABCD*_+", letter) ? 1 : std::strchr("|&^-", letter) ? -1 : 0;
      if (depth + growth == 0) continue;
      depth += growth;
      program += letter;
    }
    ExpectSameWithEverySwitch(program + 'c');
  }
}

TEST_F(BlockTest, TheDumpShowsTheBlocks) {
  const GPathName dump = folder_ / "dump.txt";
  SetOptimization("Dump", dump.GetNative());
  for (int run = 0; run < 2; ++run) RunVisitors(*Open(""), Parse("*+&c3"));
  const std::vector<std::string> lines = SplitTrimmed(ReadTestFile(dump), "\n");
  ASSERT_EQ(lines.size(), 17u);
  EXPECT_EQ(lines[12], "ID: -1      B: 0     : NOP    : Combined Select Operators");
  EXPECT_EQ(lines[13], "ID: 1217    B: 1     : NOP    : AND");
  EXPECT_EQ(lines[14], "ID: 1                         : Test check");
  EXPECT_EQ(lines[15], "Reduced amount of visitors: 2/4");
}

TEST_F(BlockTest, TablesTellTheirFirstError) {
  // Messages count rows from 1. In "A+&--" the stack holds 1, 2, 1 and 0 selections after the
  // first four rows, so the fifth finds nothing to remove.
  const std::pair<const char*, const char*> kRows[] = {
      {"*!", "Correct"},
      {"Ac|", "Line 3: OR needs to be preceded by 2 Selects"},
      {"A+&--", "Line 5: Remove top of selection stack needs to be preceded by a Select"}};
  for (const auto& row : kRows) {
    GString message;
    std::int32_t line = 0;
    const GOVTable::Syntax syntax = Parse(row.first).CheckSelectionSyntax(message, line, true);
    EXPECT_EQ(syntax == GOVTable::kCorrect, line == -1);
    EXPECT_EQ(message.ToUTF8(), row.second);
  }
}

TEST_F(BlockTest, TablesExpandAndTakeTheUsersSelection) {
  GOVTable table = Parse("fAffBc");
  static_cast<TestCheck&>(*table.GetVisitors().GetLast()).SetSelector(std::make_unique<GOVSelectLastAdded>());
  table.InsertUserSelection();
  table.EnsureLeadingSelection();
  table.ExpandVisitors();
  const GOVTable copy = table;
  std::string ids;
  for (const auto& visitor : copy.GetVisitors()) ids += std::to_string(visitor->GetVisitorID()) + ' ';
  EXPECT_EQ(ids, "1215 2 -1 -1 1217 2 2 -1 -1 1217 4199 2082 1217 1 1219 ");
  // The last row has ID 1219 and is not the check itself, yet its origin is the check it was
  // expanded from, and the copied table still knows that.
  EXPECT_EQ(copy.GetOrigin(copy.GetCount() - 1).GetName().ToUTF8(), "Test check");
}
