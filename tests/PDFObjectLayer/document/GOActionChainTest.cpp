/*
 * Checks that GOActionsWithout takes script actions out of a PDF action chain and keeps what
 * follows them reachable. Each test loads numbered actions, cuts from one of them and reads the
 * remaining /D letters along /Next. The cuts within a test share one GOActionRests, and rows that
 * meet at the same action are expected to share the result from there on.
 */
#include "PDFObjectLayer/document/GOActionChain.h"

#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOActionChainTest : public ContentTest {
 protected:
  GAObject CutScripts(std::uint32_t first) {
    const auto isScript = [](const GADict& action) { return GAIsName(action.Get("S"_name), "JavaScript"_name); };
    return GOActionsWithout(Doc().GetObject(first), isScript, rests_);
  }
  // The destinations in their order.
  static std::string Describe(GAObject action) {
    std::string text;
    // A result that still ran in a circle would stop here after nine letters and fail its
    // comparison, as no expected text is longer than three.
    for (int i = 0; i < 9 && action.Is(kGADict); ++i) {
      const GADict dict = GADict::FromObject(action);
      text += GAName::FromObject(dict.Get("D"_name)).GetName().GetText().ToStdString();
      action = dict.Get("Next"_name);
    }
    return text;
  }
  static GAObject NextOf(const GAObject& action) { return GADict::FromObject(action).Get("Next"_name); }

  GOActionRests rests_;
};

// Else a document grows by the row for each link that leads into it.
TEST_F(GOActionChainTest, RowsGoOnSharingTheirEnd) {
  Load("", "",
       "10 0 obj <</S/GoTo/D/a/Next 12 0 R>> endobj 11 0 obj <</S/GoTo/D/b/Next[12 0 R]>> endobj "
       "12 0 obj <</S/GoTo/D/c/Next 13 0 R>> endobj 13 0 obj <</S/JavaScript/Next 14 0 R>> endobj "
       "14 0 obj <</S/GoTo/D/d>> endobj 15 0 obj <</S/GoTo/D/e/Next 12 0 R>> endobj");
  const GAObject first = CutScripts(10), second = CutScripts(15);
  EXPECT_EQ(Describe(first), "acd");
  EXPECT_EQ(Describe(second), "ecd");
  EXPECT_EQ(Describe(CutScripts(11)), "bcd");
  EXPECT_TRUE(NextOf(CutScripts(11)) == NextOf(first));  // also where it is a list's only one
  EXPECT_TRUE(NextOf(first) == NextOf(second));
  // Nothing from 14 on is a script, so the document's own object is linked in and not a copy.
  EXPECT_TRUE(NextOf(NextOf(first)) == Doc().GetObject(14));
  EXPECT_TRUE(CutScripts(14) == Doc().GetObject(14));
}

// From 20 the way is x, the script 21, y and then 20 again, which is dropped, so b comes next:
// "xyb". Action 23 is a script that leads only to itself, and nothing is left of it.
TEST_F(GOActionChainTest, ListsAndCircles) {
  Load("", "",
       "10 0 obj <</S/JavaScript/Next[<</S/GoTo/D/a>> 11 0 R]>> endobj 11 0 obj <</S/GoTo/D/b>> endobj "
       "12 0 obj <</S/GoTo/D/c/Next 10 0 R>> endobj 13 0 obj <</S/JavaScript/Next<</S/GoTo/D/d/Next 11 0 R>>>> endobj "
       "20 0 obj <</S/GoTo/D/x/Next 21 0 R>> endobj 21 0 obj <</S/JavaScript/Next 22 0 R>> endobj "
       "22 0 obj <</S/GoTo/D/y/Next[20 0 R 11 0 R]>> endobj 23 0 obj <</S/JavaScript/Next 23 0 R>> endobj");
  EXPECT_EQ(Describe(CutScripts(10)), "ab");
  EXPECT_EQ(Describe(CutScripts(12)), "cab");
  EXPECT_EQ(Describe(CutScripts(13)), "db");
  EXPECT_EQ(Describe(CutScripts(20)), "xyb");
  EXPECT_EQ(Describe(CutScripts(22)), "yxb");
  EXPECT_TRUE(CutScripts(23).IsNull());
}

}  // namespace
