/*
 * Registers functions of a host and asks the questions that the core asks through the Current()
 * objects of the GOCallback classes. Functions of a kind are called by falling priority, and among
 * equals in the order of registration. A single function that answers 0 makes the result true,
 * which tells the caller to stop, but the others are still asked. What the functions are told
 * gathers in one global string, which the fixture clears before each test.
 */
#include "LumarinLibrary/GVLNotificationCentre.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// What the host's functions are told, in the order of the calls.
std::string calls;

// Each function's user data is its answer.
std::int32_t GetAnswer(void* userData) { return userData != nullptr; }

// Writes id, name and type. The name is taken with its length and not up to a terminator.
std::int32_t CheckFonts(const NLM_FontQuestion* question) {
  calls += std::to_string(question->id) + ":" + std::string(question->name->text, question->name->length) + ":" +
           std::to_string(question->type) + " ";
  return GetAnswer(question->userData);
}

// A dash stands for a pointer that is null, be it the whole block or one of its five names, so
// that a missing name differs from an empty one in the log.
std::string Describe(const NLM_OPINames* names) {
  if (!names) return "-";
  std::string text;
  for (const char* name : {names->file, names->otherFile, names->dosFile, names->macFile, names->unixFile}) {
    text += name ? name : "-";
  }
  return text;
}

std::int32_t CheckOPI(const NLM_OPIQuestion* question) {
  calls += std::to_string(question->versions) + ":" + Describe(question->opi13) + ":" + Describe(question->opi20) + " ";
  return GetAnswer(question->userData);
}

std::int32_t RenameFirst(NLM_OPIChange* change) {
  change->new13 = "first";
  change->new20 = "first";
  return 1;
}
std::int32_t RenameSecond(NLM_OPIChange* change) {
  change->new13 = "second";
  return 1;
}
// Sets a name and refuses all the same, to show that the name of a refusal is not taken.
std::int32_t Refuse(NLM_OPIChange* change) {
  change->new13 = "refused";
  return 0;
}

std::uint32_t Register(std::int32_t kind, decltype(NLM_CallbackBlock::callback) callback, double priority = 0,
                       bool answer = true) {
  // The address serves as an answer of yes and has to stay valid after the return, hence static.
  // Without it the user data is null and the function answers 0.
  static int yes;
  NLM_CallbackBlock block = {sizeof block, kind, callback, priority, answer ? &yes : nullptr, 0};
  EXPECT_EQ(NLM_OK, NLM_RegisterCallback(&block));
  return block.id;
}

class GVLNotificationCentreTest : public testing::Test {
 protected:
  void SetUp() override {
    calls.clear();
    ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR);
  }
  void TearDown() override { NLM_Finalize(); }
};

// Three functions get the ids 0, 1 and 2 with the priorities 1, 5 and 1, so they are called in the
// order 1, 0, 2. Number 1 answers 0, which makes CheckFont true; with that one gone it is false.
// With no function left there is no current object, so callers have to check for null.
TEST_F(GVLNotificationCentreTest, FontsAreAskedForByPriority) {
  EXPECT_EQ(nullptr, GOCallbackCheckFonts::Current());
  const std::uint32_t low = Register(NLM_CHECK_FONTS, {.checkFonts = CheckFonts}, 1);
  const std::uint32_t high = Register(NLM_CHECK_FONTS, {.checkFonts = CheckFonts}, 5, false);
  const std::uint32_t equal = Register(NLM_CHECK_FONTS, {.checkFonts = CheckFonts}, 1);
  ASSERT_NE(nullptr, GOCallbackCheckFonts::Current());
  EXPECT_TRUE(GOCallbackCheckFonts::Current()->CheckFont(GBuffer("Courier"), GOCallbackCheckFonts::kTrueType));
  EXPECT_EQ("1:Courier:5200005 0:Courier:5200005 2:Courier:5200005 ", calls);
  NLM_RemoveCallback(high);
  EXPECT_FALSE(GOCallbackCheckFonts::Current()->CheckFont(GBuffer("Courier"), GOCallbackCheckFonts::kType1));
  NLM_RemoveCallback(low);
  NLM_RemoveCallback(equal);
  EXPECT_EQ(nullptr, GOCallbackCheckFonts::Current());
}

// Empty names reach the host as null pointers, which gives a-b-c. The number in front tells which
// names there are: 1 for the first block alone, 2 for both and 3 for the second alone.
TEST_F(GVLNotificationCentreTest, FilesOfImages) {
  const GOOPIFileNames names = {GBuffer("a"), GBuffer(), GBuffer("b"), GBuffer(), GBuffer("c")};
  Register(NLM_CHECK_OPI, {.checkOPI = CheckOPI});
  EXPECT_FALSE(GOCallbackCheckOPI::Current()->CheckOPI(&names, nullptr));
  EXPECT_FALSE(GOCallbackCheckOPI::Current()->CheckOPI(&names, &names));
  EXPECT_FALSE(GOCallbackCheckOPI::Current()->CheckOPI(nullptr, &names));
  EXPECT_EQ("1:a-b-c:- 2:a-b-c:a-b-c 3:-:a-b-c ", calls);
  Register(NLM_CHECK_OPI, {.checkOPI = CheckOPI}, 1, false);
  EXPECT_TRUE(GOCallbackCheckOPI::Current()->CheckOPI(nullptr, nullptr));
}

// RenameFirst has the higher priority and sets both names, then RenameSecond replaces the first of
// them, which leaves second and first.
TEST_F(GVLNotificationCentreTest, TheLastNewNameCounts) {
  const GOOPIFileNames names = {GBuffer("a"), {}, {}, {}, {}};
  GBuffer new13, new20;
  Register(NLM_CHANGE_OPI, {.changeOPI = RenameSecond});
  Register(NLM_CHANGE_OPI, {.changeOPI = RenameFirst}, 1);
  EXPECT_FALSE(GOCallbackChangeOPI::Current()->ChangeOPI(&names, &names, new13, new20));
  EXPECT_EQ("second", new13.View());
  EXPECT_EQ("first", new20.View());
  // Priority -1 puts the refusal last, after both new names are set, and its own name must not
  // replace them.
  Register(NLM_CHANGE_OPI, {.changeOPI = Refuse}, -1);
  EXPECT_TRUE(GOCallbackChangeOPI::Current()->ChangeOPI(&names, &names, new13, new20));
  EXPECT_EQ("second", new13.View());
}

// It would end as a fault of the library, which then refuses every call until it is started again.
TEST_F(GVLNotificationCentreTest, AFunctionThatThrowsCancelsTheCall) {
  const GOOPIFileNames names = {GBuffer("a"), {}, {}, {}, {}};
  GBuffer new13, new20;
  // The return types are written out because a lambda that merely throws would return void and not
  // fit the block.
  Register(NLM_CHECK_FONTS, {.checkFonts = [](const NLM_FontQuestion*) -> std::int32_t { throw 1; }});
  Register(NLM_CHECK_OPI, {.checkOPI = [](const NLM_OPIQuestion*) -> std::int32_t { throw 1; }});
  Register(NLM_CHANGE_OPI, {.changeOPI = [](NLM_OPIChange*) -> std::int32_t { throw 1; }});
  EXPECT_THROW(GOCallbackCheckFonts::Current()->CheckFont(GBuffer("a"), GOCallbackCheckFonts::kType1), GAbortException);
  EXPECT_THROW(GOCallbackCheckOPI::Current()->CheckOPI(&names, nullptr), GAbortException);
  EXPECT_THROW(GOCallbackChangeOPI::Current()->ChangeOPI(&names, nullptr, new13, new20), GAbortException);
}

}  // namespace
