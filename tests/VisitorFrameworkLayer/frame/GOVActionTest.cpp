/*
 * Tests what visitors inherit from their common frame: storing and reading settings by version,
 * parameters, identity, texts in several languages, findings with values, and the start and stop
 * of the module. The small visitors at the top each exercise one part of it. ManyFields declares
 * its settings once in Fields, and writing, reading, parameters and the sought text all go by that
 * declaration. The tests compare stored settings as printed dictionaries, where keys from 100000
 * on belong to the frame and small ones to the visitor.
 */
#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/GOVisitorModule.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/VisitorFrameworkLayer/TestVisitors.h"

namespace {

class ManyFields final : public GOVClass<ManyFields, GOVDefaultSelect> {
 public:
  enum Mode : std::int32_t { kFirst, kSecond, kThird };
  // While this is set, the constructor throws. The last test uses it to make the registry fail
  // halfway.
  static inline bool refusesToBeMade = false;

  ManyFields() : GOVClass({.name = kTestCheckName}) {
    if (refusesToBeMade) throw GMemoryException();
    Ready();
  }
  double width = 1;
  Mode mode = kFirst;
  std::uint32_t bits = 0;
  bool second = true;
  GString third;
  // Counts the calls of FieldsChanged. Construction already accounts for one of them.
  int changes = 0;
  // Holds data of a run and not a setting: a clone starts with a fresh 0 even if the original
  // holds 5.
  GOVWork<int> work;
  using GOVClass::GetSought;

 private:
  // The number after each name is the key in the stored settings. Second and Third also name the
  // settings version that brought them in, 2 and 3, and the value they have in older settings is
  // true and empty.
  void Fields(GOVFields& f) override {
    f("Width", 0, width);
    f.Choice("Mode", 1, mode, kFirst, kThird);
    f(2, bits);
    // A named view of one bit in the field above, without a key of its own: it is stored and read
    // as part of key 2.
    f.Bit("High", bits, 0x80000000);
    f("Second", 3, second, 2, true);
    f("Third", 4, third, 3);
  }
  void FieldsChanged() override { ++changes; }
  // The ID depends on a setting, so it can change when settings are read or parameters are loaded.
  std::int32_t VariantID() const override { return mode == kThird ? 9002 : 9001; }
};
// Registers the class before any test runs, which is how the module test finds ID 9001.
const GOVRegistration<ManyFields> kRegisterManyFields;

class Outer final : public GOVClass<Outer, GOVDefaultCheck> {
 public:
  Outer() {
    SetSelector(std::make_unique<ManyFields>());
    Ready();
  }

 private:
  // The selector's fields are taken in as if they were its own, so settings and parameters given
  // to the check reach the selector inside.
  void Fields(GOVFields& f) override { f.Include(*GetSelector()); }
};

class Talker final : public GOVClass<Talker, GOVDefaultCheck> {
 public:
  Talker() : GOVClass({.finding = kOwn, .barrier = GOVBarrier::kShares}) { EnableLogging(true); }
  void CheckPath(GOPath& path) override {
    // Width fills the placeholder in kOwn. Unused has no placeholder there, and the expected
    // report shows that such a value is simply left out of the text.
    Finding().Value("Width", GOVValue::Length(path.GetLineWidth())).Value("Unused", 1);
  }
  void CheckDocument(GODocument&) override {
    // Two separate findings of one message, which stay apart in the report with a word each.
    for (const GText& word : {kTestFound, kTestChanged}) SeparateFinding(kWord).Value("Word", word);
    // The 1 picks the form of the message that CreateMessages gives the name "one", so the text
    // becomes "List one: 1, 2".
    Finding(kList, 1).Value("Items", GTable<std::int32_t>{1, 2});
    Failure(kCannot);
  }

 private:
  void CreateMessages() override {
    // Constants are set once and hold for each finding, while values are given with the single
    // finding.
    Constant("Limit", 3);
    Message(kList, 1).Constant("Name", GString("one"));
  }
  static inline const GText kOwn{9900010, "%Width% below %Limit%"};
  static inline const GText kWord{9900011, "Word %Word%"};
  static inline const GText kList{9900012, "List %Name%: %Items%"};
  static inline const GText kCannot{9900013, "Cannot"};
};

class Bracket final : public GOVClass<Bracket, GOVSettings> {
 public:
  explicit Bracket(bool opens)
      : GOVClass({.kinds = GOVKinds::kPageContent, .barrier = GOVBarrier::kShares}), opens_(opens) {}
  // Opens or closes a frame around the texts of the visitors that stand between two brackets in
  // the table. %Context% marks where their own text goes, so "Cannot" becomes "X: Cannot".
  void MakeConstants() override {
    GrRecordStore& store = GrReportDatabase::Current()->GetRecordStore();
    opens_ ? store.PushReportContext(kFrame) : store.PopReportContext();
  }

 private:
  static inline const GText kFrame{9900014, "X: %Context%"};
  bool opens_;
};

}  // namespace

class FrameTest : public VisitorTest {
 protected:
  // Takes settings as text such as "0=2.5 1=2". The keys must be numbers, since stoi throws on
  // others.
  static GSettingsStore Store(const std::string& settings) {
    GSettingsStore store{GADict(GAGetDefaultDoc())};
    for (const auto& pair : ParseSettings(settings, store.GetDoc()))
      store.PutObject(std::stoi(pair.first), pair.second);
    return store;
  }
  static std::string OwnTags(const GOVisitorBase& visitor) {
    GSettingsStore store = Store("");
    visitor.WriteSettings(store, nullptr);
    return DescribeObject(store.GetDict());
  }
};

TEST_F(FrameTest, WritesTheOldestVersionThatSaysAll) {
  ManyFields fields;
  // The class itself is at version 3, but what is written is the lowest version that loses
  // nothing.
  EXPECT_EQ(fields.GetSettingsVersion(), 3);
  EXPECT_EQ(OwnTags(fields), "<</0 1 /1 0 /100005 [1] /2 0>>");
  fields.second = false;
  // Turning Second off needs version 2, so key 3 appears. Third is still empty and stays out.
  EXPECT_EQ(OwnTags(fields), "<</0 1 /1 0 /100005 [2] /2 0 /3 false>>");
  fields.second = true;
  fields.third = GString("x");
  // Third raises the version to 3, and then key 3 is written too although it is back at its
  // default.
  EXPECT_EQ(OwnTags(fields), "<</0 1 /1 0 /100005 [3] /2 0 /3 true /4 (x)>>");
}

TEST_F(FrameTest, ReadsWhatTheStoredVersionHas) {
  ManyFields fields;
  // The settings claim versions 1, 2 and 9. The class knows up to 3, so 2 is the best match, and
  // key 4, which came with version 3, is not read.
  fields.ReadWithIdentity(Store("100005=[1 2 9] 0=2.5 1=2 2=0x80000001 3=false 4=(x)"));
  // Bits are stored as a signed number: 0x80000001 comes out as -2147483647.
  EXPECT_EQ(OwnTags(fields), "<</0 2.5 /1 2 /100005 [2] /2 -2147483647 /3 false>>");
  EXPECT_EQ(fields.GetVisitorID(), 9002);
  EXPECT_TRUE(*fields.GetParameter("High")->Get<bool>());
  // Without a version the settings count as version 1, so key 3 is passed over and Second returns
  // to true. Mode 7 is out of range and Width is missing, so both keep the values of the first
  // reading.
  fields.ReadWithIdentity(Store("1=7 3=false"));
  EXPECT_EQ(OwnTags(fields), "<</0 2.5 /1 2 /100005 [1] /2 -2147483647>>");
  // One for the construction and one for each of the two readings.
  EXPECT_EQ(fields.changes, 3);
  // A missing version means 1, and a plain number is taken as it is. A list without a known
  // version, an empty list or a value of another type gives -1.
  for (const auto& row : std::vector<std::pair<std::string, int>>{
           {"", 1}, {"100005=2", 2}, {"100005=[4]", -1}, {"100005=[]", -1}, {"100005=/A", -1}}) {
    EXPECT_EQ(fields.GetStoredSettingsVersion(Store(row.first)), row.second) << row.first;
  }
}

TEST_F(FrameTest, ParametersReachFieldsAndTheSelector) {
  Outer outer;
  *outer.GetSelector<ManyFields>()->work = 5;
  const std::unique_ptr<GOVisitorBase> copy = outer.Clone();
  // An unknown name is refused with false and does not throw.
  EXPECT_FALSE(copy->AssignParameter("Unknown", GValue(true)));
  copy->AssignParameter("Width", GValue(true));
  copy->AssignParameter("Mode", GValue(2));
  copy->AssignParameter("High", GValue(true));
  // Assigned values are brought into the fields here, and not until then do the stored tags and
  // the ID follow them.
  copy->LoadParameters();
  const ManyFields& inner = *static_cast<Outer&>(*copy).GetSelector<ManyFields>();
  EXPECT_EQ(OwnTags(*copy), "<</0 1 /1 2 /100005 [1] /2 -2147483648>>");
  EXPECT_EQ(inner.GetVisitorID(), 9002);
  EXPECT_EQ(*inner.work, 0);
  // The original keeps its settings, so parameters given to a clone stay with the clone.
  EXPECT_EQ(OwnTags(outer), "<</0 1 /1 0 /100005 [1] /2 0>>");
}

// Sign-offs hang on it, so it stays as it is when a setting is added that is off.
TEST_F(FrameTest, WhatIsSoughtIsToldInTheOrderOfTheKeys) {
  ManyFields fields;
  fields.AssignParameter("Mode", GValue(1));
  fields.AssignParameter("Third", GValue(GString("x")));
  // The names are in alphabetical order and not in that of Fields. High is off and therefore not
  // mentioned, while Second is on by default and is.
  EXPECT_EQ(fields.GetSought().ToUTF8(), "Mode=1, Second=on, Third=x, Width=1");
}

TEST_F(FrameTest, IdentityHasDefaults) {
  using Level = GrWarningLevel;
  // Each row has the stored identity, then the mode and the failure mode expected from it. Without
  // key 100003 or 100004 both modes are kIgnore; 100003 alone gives caution with enforced
  // failures.
  const std::tuple<const char*, Level, Level> kRows[] = {
      {"", Level::kIgnore, Level::kIgnore},
      {"100003=true", Level::kCaution, Level::kEnforce},
      {"100003=true 100004=1 100006=2", Level::kCaution, Level::kCaution},
      {"100004=4", Level::kDefault, Level::kEnforce}};
  for (const auto& row : kRows) {
    // The fix gets no function, which is fine as long as it is not run.
    TestFix fix(nullptr);
    fix.ReadWithIdentity(Store(std::get<0>(row)));
    EXPECT_EQ(std::tuple(fix.GetMode(), fix.GetFailureMode()), std::tuple(std::get<1>(row), std::get<2>(row)))
        << std::get<0>(row);
  }
}

TEST_F(FrameTest, VariablesAreStoredAndDamageIsTold) {
  TestFix fix(nullptr), read(nullptr);
  // A name beyond ASCII shows that the text survives being written and read.
  fix.GetVariableData().Put("1"_name, GString::FromUTF8("Größe"));
  EXPECT_EQ(DescribeObject(WriteVisitor(fix)),
            "<</100000 2 /100001 1 /100003 true /100004 2 /100005 [1] /100006 2 /100007 false /100008 "
            "<</Attributes <</1 <</VariableName (Größe)>>>> /Type /VariableData /Version /1>>>>");
  read.ReadWithIdentity(GSettingsStore(WriteVisitor(fix)));
  EXPECT_EQ(DescribeObject(WriteVisitor(read)), DescribeObject(WriteVisitor(fix)));
  // Variable data of version 2 is refused with 17000. The next line has the right version but no
  // attributes, which gives 17001.
  EXPECT_EQ(GetThrownCode([&] { read.ReadWithIdentity(Store("100008=<</Type/VariableData/Version/2>>")); }), 17000);
  EXPECT_EQ(GetThrownCode([&] { read.ReadWithIdentity(Store("100008=<</Type/VariableData/Version/1>>")); }), 17001);
}

TEST_F(FrameTest, DescribesInEveryLanguage) {
  GetOrCreateMessageTable(GString("deDE")).Set(kTestFixName, GString("Korrektur"), nullptr);
  const GOVDescriptions descriptions = TestFix(nullptr).GetDescriptionsByLanguage();
  ASSERT_EQ(descriptions.GetCount(), 2);
  EXPECT_EQ(descriptions[0].second.ToUTF8() + ' ' + descriptions[1].second.ToUTF8(), "Test fix Korrektur");
  // Collecting the texts goes through the languages, and afterwards the current one must be as
  // before.
  EXPECT_EQ(kTestFixName.ToString().ToUTF8(), "Test fix");
}

TEST_F(FrameTest, FindingsHaveTheirValuesAndTheContextAroundTheirVisitor) {
  GOVTable table;
  // The barrier kAlone sets the start of the table apart, while Talker and both kinds of Bracket
  // share theirs.
  table.Add<Op>(Op::kPushAll).SetGroupBarrier(GOVBarrier::kAlone);
  table.Add<Bracket>(true);
  table.Add<Talker>();
  table.Add<Bracket>(false);
  // This check stands behind the closing bracket, so its "Found" has no "X: " in front. The
  // bracket opened after it must not reach back to it either.
  table.Add<TestCheck>(IsA(GOObjectKind::kPath), GOVKinds::kPageContent);
  table.Add<Bracket>(true);
  const auto document = Open("2 w 0 0 m 9 9 l S");
  const std::string expected =
      "X: List one: 1, 2 & X: Word Found & X: Word Changed & X: Cannot & X: 2 pt below 3 (1x on page 1) & Found (1x on "
      "page 1)";
  EXPECT_EQ(RunVisitors(*document, table).GetText(), expected);
  // The same table runs once more with grouping switched off, and the report may not differ.
  SetOptimization("DisableGroup", "true");
  EXPECT_EQ(RunVisitors(*document, table).GetText(), expected);
}

TEST_F(FrameTest, ACheckOfAStandardFailsItByFindingOrByNotFinishing) {
  const ObjectTest never = [](GOObject&) { return false; }, throws = [](GOObject&object) -> bool {
    return object.IsKind(GOObjectKind::kPath) ? throw GSimpleException(GOCode::kPageRemoval) : false;
  };
  // Each row: the page, the check's function, an optional selector, whether the check ends up
  // failed, and a piece of the report. The empty text of the first row is found in any report, so
  // that row tests just the flag.
  const struct {
    const char* page;
    ObjectTest test, selector;
    bool fails;
    const char* text;
  } kRows[] = {{"0 0 9 9 re f", never, nullptr, false, ""},
               {"0 0 9 9 re f", IsA(GOObjectKind::kPath), nullptr, true, "Found"},
               {"0 0 9 9 re f", throws, nullptr, true, "during Test check (1x on page 1)"},
               {"0 0 9 9 re f", never, throws, true, "during Test check (1x on page 1)"},
               {"page /Contents [7]", never, nullptr, true, "Failure ("}};
  for (const auto& row : kRows) {
    GOVTable table;
    TestCheck& check = table.Add<TestCheck>(row.test);
    check.SetGroupBarrier(GOVBarrier::kAlone);
    // A selector that throws leaves the check without a full answer, so that counts as failed too.
    if (row.selector) check.SetSelector(std::make_unique<TestSelector>(row.selector));
    check.ShareFailureFlag(std::make_shared<bool>(false));
    EXPECT_NE(RunVisitors(*Open(row.page), table).GetText().find(row.text), std::string::npos) << row.text;
    EXPECT_EQ(check.HasFailed(), row.fails) << row.text;
  }
}

TEST(VisitorModule, AFailureLeavesNothingThatSpoilsTheNextStart) {
  // Being static, the counter can be used in the lambda without a capture, and it adds up over
  // both rounds.
  static int drops = 0;
  for (int round = 1; round <= 2; ++round) {
    ASSERT_TRUE(GOVisitorModule::Initialize());
    GOVisitorModule::AtStop([] { ++drops; });
    ManyFields::refusesToBeMade = true;
    // Asking for any ID makes the registry construct the registered classes, so ManyFields spoils
    // the call although 1215 is another visitor.
    EXPECT_THROW(GOVisitorRegistry::CreateByID(1215), GMemoryException);
    ManyFields::refusesToBeMade = false;
    // The same call succeeds once the obstacle is gone, so the failed attempt was not remembered
    // as done.
    EXPECT_EQ(GOVisitorRegistry::CreateByID(1215)->GetName().ToUTF8(), "Select all");
    EXPECT_TRUE(GOVisitorRegistry::IsRegistered(9001));
    EXPECT_EQ(GOVisitorRegistry::CreateByID(1211), nullptr);
    GOVisitorModule::Terminate();
    GOVisitorModule::Terminate();  // one too many
    EXPECT_EQ(GOVActor::GetCurrent(), nullptr);
    // The second Terminate does nothing more: the function given to AtStop has run once per round.
    EXPECT_EQ(drops, round);
  }
}
