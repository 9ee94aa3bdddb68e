/*
 * Profiles and action lists are written from short texts, compiled into a table of visitors and
 * run on tiny documents, and the tests compare the names in the table or the findings of the run
 * with what is expected. Most go through one fixture: it writes the text to a file, embeds action
 * lists in a profile and applies variable values, which a later compile then picks up. Profiles in
 * their stored form cover what the text format would refuse, such as unknown items and foreign
 * versions. Further tests cover the editor, the comparison of profiles and the complaints about
 * wrong texts. The last test needs no profile and checks how single conditions compare.
 */
#include <gtest/gtest.h>

#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetProfileEditorTool.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/SourceFolder.h"
#include "tools/profile-text/ProfileText.h"
#include "tools/profile-text/ValueText.h"

namespace {

// Adds to the bench what these tests share. Files of texts and of variable sets are numbered by
// one counter, so a test can write as many as it likes without one replacing another.
class Compiling : public testing::Test, public ProfileBench {
 protected:
  // The one item that a stored profile can't do without: WhatIsNotUnderstoodIsRefused shows that
  // none and two of it are both refused. Tests put further categories behind it.
  static inline const std::string kGeneral = "/115<</Items[<</100000 141>>]>>";

  // Throws std::runtime_error when the text is wrong, which AWrongLineIsRefusedWithWhatWouldDo
  // relies on. The path is returned only when the file has been written.
  GPathName Write(const std::string& text) {
    const GPathName path = folder_ / ("text" + std::to_string(++texts_));
    WriteMutatorFile(text, "", path.GetNative());
    return path;
  }
  // Switches the category on first, as lists in it would otherwise not run. Position 99 is beyond
  // the end and so appends: the first list embedded in a section is found at index 0. The header
  // names each list "List", which turns up in messages.
  void Embed(GmProfile& profile, GmProfile::Section section, const std::string& actions) {
    profile.SetCategoryOn(kGmActionLists, true);
    EXPECT_TRUE(profile.InsertEmbeddedActionList(section, 99, Write("actions List\n" + actions)));
  }
  // Gives the result instead of the table, for tests that expect a refusal. Who passes `compiled`
  // gets the profile with the values of the variables filled in.
  static GpetCompileResult TryToCompile(GmProfile& profile, GmProfile* compiled = nullptr) {
    GOVTable table;
    GvVariableContext variables(true);
    return GpetCompileProfile(table, profile, variables, compiled);
  }
  // Writes a variable set in which each variable points to a constant operator by a common number,
  // the first pair by 1, the second by 2. Names and values go into the XML as they are, so they
  // must not hold characters such as < or &. The new set replaces the former one as a whole: a
  // variable that is left out has no value any more.
  void ApplyVariables(std::initializer_list<std::pair<std::string, std::string>> values) {
    std::string variables, operators;
    for (int number = 0; const auto& [name, value] : values) {
      const std::string id = std::to_string(++number);
      variables += "<Variable><Name>" + name + "</Name><OperatorID>" + id + "</OperatorID></Variable>";
      operators += "<Operator><OperatorType>com.norvane.operator.constant</OperatorType><GUID>" + id +
                   "</GUID><OperatorData><Value>" + value + "</Value></OperatorData></Operator>";
    }
    const GPathName path = folder_ / ("set" + std::to_string(++texts_));
    WriteTestFile(path, "<VariableSet><Version>1</Version><Name>Set</Name><Variables>" + variables +
                            "</Variables><Operators>" + operators + "</Operators></VariableSet>");
    GvAppliedVariableSet::GetInstance()->SetPath(path);
  }
  // Parses one action in its stored form and returns the flags for what was not understood, 0 if
  // there was nothing. The visitor made along the way is dropped.
  static GmtUnderstanding Understand(const std::string& action) {
    std::unique_ptr<GOVisitorBase> visitor;
    const GAObject stored = ParseSettings("a=<<" + action + ">>", GOGetDefaultDocument()->GetGADocRef())[0].second;
    return GmtCreateVisitorFromAction(nullptr, GSettingsStore(GADict::FromObject(stored)), visitor);
  }

 private:
  int texts_ = 0;
};

// A default space would hide colours from the item that converts them, and new metadata or fonts need words of theirs.
TEST_F(Compiling, WhatAStandardSaysOfTheResultComesLast) {
  const auto file = MakeProfile(
      "item PDFACompliancy Level=1b Fix=true\nitem TrapnetAnnotation Unknown=true Fix=true\nitem ColorRGB Fix=true\n"
      "item General ApplyFixes=true\n");
  // One line of text names the visitors in the order in which they run, so positions in it can
  // stand for that order.
  const std::string run = DescribeTable(Compile(*file->GetProfile()));
  for (const char* last : {"GOVChangePDFX3DeviceColors", "GOVChangeFontEntries", "GOVChangePDFAXMPSchemas"}) {
    EXPECT_NE(run.find(last), std::string::npos) << last;
    for (const char* other : {"GOVChangeTrappedFlag", "GOVChangeColorRemap"}) {
      // The last place of an item's visitor has to lie before the first place of the standard's.
      // If `other` is missing, rfind gives npos, the largest value there is, and the comparison
      // fails as it should.
      EXPECT_LT(run.rfind(other), run.find(last)) << other << " and " << last;
    }
  }
}

// The items ask for PDF/X alone, yet the visitor that describes metadata for PDF/A has to be in
// the table for each of the three variants.
TEST_F(Compiling, WhatConversionsToPDFXAddIsDescribedForPDFA) {
  for (const char* standard : {"x1a2003", "x3_2003", "x4"}) {
    const auto file = MakeProfile(std::string("item PDFXCompliancy Fix=true Standard=") + standard + "\n");
    EXPECT_NE(DescribeTable(Compile(*file->GetProfile())).find("GOVChangePDFAXMPSchemas"), std::string::npos)
        << standard;
  }
}

// Item 43 with 1 under 6042 becomes a check for exactly one page. The document without content
// passes it, the other one does not, and this proves that the table not only looks right but
// works.
TEST_F(Compiling, TheSmallestStoredProfileRuns) {
  const GmAcquiredProfile file(
      WriteStoredProfile(kGeneral + "/102<</On(1)/Items[<</100000 43/100004 1/6041 3/6042 1>>]>>"));
  const GOVTable table = Compile(*file.GetProfile());
  EXPECT_EQ(DescribeTable(table), "Select all, GOVCheckNumPages error");
  EXPECT_EQ(RunVisitors(*Open("next"), table).GetText(), "Number of pages is not equal to 1");
  EXPECT_EQ(RunVisitors(*Open(""), table).GetText(), "");
  EXPECT_EQ(GpetTestProfileCompiles(*file.GetProfile(), true), GpetCompiles::kYes);
}

TEST_F(Compiling, WhatIsNotUnderstoodIsRefused) {
  using enum GpetCompileResult;
  // `data` goes into the profile's data and `entries` beside it. An unknown item 999 spoils the
  // profile if its category is on and is ignored if it is off. The switch has to be a string with
  // 1 or 0: the number 1, false and (true) are refused. Version 3.001 still compiles, 3.002 does
  // not, and 4 and 0.5 give a result of their own, unlike 2.016, which is merely not usable here.
  const struct {
    std::string data, entries;
    GpetCompileResult result;
  } kCases[] = {
      {"", "", kNotUsable},
      {"/115<</Items[<</100000 141>><</100000 141>>]>>", "", kNotUsable},
      {"/115<</Items[<</100000 141/100005 3>>]>>", "", kNotUsable},
      {kGeneral + "/114<</Items[<</100000 999>>]>>", "", kNotUsable},
      {kGeneral + "/102<</On(1)/Items[<</100000 999>>]>>", "", kNotUsable},
      {kGeneral + "/102<</On(0)/Items[<</100000 999>>]>>", "", kCompiled},
      {kGeneral + "/102<</On 1/Items[<</100000 43>>]>>", "", kNotUsable},
      {kGeneral + "/102<</On false/Items[<</100000 43>>]>>", "", kNotUsable},
      {kGeneral + "/102<</On(true)/Items[<</100000 43>>]>>", "", kNotUsable},
      {kGeneral + "/101<</On(1)/Items[<</100000 43>>]>>", "", kNotUsable},
      {kGeneral + "/102<</On(1)/Items[<</100000 43/100008 7>>]>>", "", kNotUsable},
      {kGeneral + "/102<</On(1)/Items[<</100000 43/100008<</Type/VariableData/Version/1"
                  "/Attributes<</77<</VariableName(A)>>>>>>>>]>>",
       "", kNotUsable},
      {kGeneral + "/100<</On(1)/Items[<</100000 47/30053 5>>]>>", "", kCompiled},
      {kGeneral + "/100<</On(1)/Items[<</100000 47/30053 6>>]>>", "", kNotUsable},
      {kGeneral + "/200 1", "", kNotUsable},
      {kGeneral, "/Version 3.001", kCompiled},
      {kGeneral, "/Version 3.002", kNotUsable},
      {kGeneral, "/Version 4", kUnknownVersion},
      {kGeneral, "/Version 0.5", kUnknownVersion},
      {"/1005(1)", "/Version 2.016", kNotUsable},
  };
  for (const auto& each : kCases) {
    const GmAcquiredProfile file(WriteStoredProfile(each.data, each.entries));
    EXPECT_EQ(TryToCompile(*file.GetProfile()), each.result) << each.data << each.entries;
    // The quick test has to agree with the compiler in each case, though it does not tell the
    // kinds of refusal apart here.
    EXPECT_EQ(GpetTestProfileCompiles(*file.GetProfile(), false) == GpetCompiles::kYes, each.result == kCompiled);
  }
}

// A list with a number that is known and one that is not, [2 9], means newer settings, while [9]
// alone can't be read at all; without the list all is well. For an unknown ID the entry 100001
// decides: 7 with it is an unknown check, -1 without it an unknown action. 1211 has the same entry
// but is reported as retired.
TEST_F(Compiling, ActionsTellWhatIsNotUnderstood) {
  EXPECT_EQ(Understand("/100000 1163/100005[2]"), 0u);
  EXPECT_EQ(Understand("/100000 1163"), 0u);
  EXPECT_EQ(Understand("/100000 1163/100005[2 9]"), kGmtNewerSettings);
  EXPECT_EQ(Understand("/100000 1163/100005[9]"), kGmtUnreadableSettings);
  EXPECT_EQ(Understand("/100000 1211/100001 2"), kGmtRetiredAction);
  EXPECT_EQ(Understand("/100000 7/100001 2"), kGmtUnknownCheck);
  EXPECT_EQ(Understand("/100000 -1"), kGmtUnknownAction);
  EXPECT_EQ(Understand("/100000 1163/100008<</Type/VariableData/Version/1/Attributes<</No<</VariableName(A)>>>>>>"),
            kGmtUnknownParameter);
}

TEST_F(Compiling, GroupsKeepTheirMembers) {
  const GmAcquiredActionList file(Write("actions A\n1215\n4724\n1163\n1008"));
  GmActionList& list = *file.GetActionList();
  GmtVisitorTree flat, nested, first;
  ASSERT_EQ(GmtCompileActionList(list, flat), 0u);
  // Puts 1163 below 4724, so that four actions in a row become three, the second with one child.
  // The place that it was moved from is erased afterwards, since a hollow node would be written to
  // the list too.
  flat.children[1].children.push_back(std::move(flat.children[2]));
  flat.children.erase(flat.children.begin() + 2);
  // The tree goes back into the same list, and the next compile has to find the group there and
  // say so in `hasGroups`.
  GmtWriteVisitorTreeToActionList(flat, list);
  bool hasGroups = false;
  ASSERT_EQ(GmtCompileActionList(list, nested, &hasGroups), 0u);
  ASSERT_TRUE(hasGroups && nested.children.size() == 3 && nested.children[1].children.size() == 1);
  EXPECT_EQ(nested.children[1].children[0].visitor->GetVisitorID(), 1163);

  GSettingsStore group;
  list.GetCosmeticAt(0, group);
  // The settings share their data with the list, so a change made here is seen by the compile that
  // follows. With -5 under key 3 in the first entry, the tree begins with 4724 instead of 1215.
  group.SetLong(3, -5);
  GmtCompileActionList(list, first);
  EXPECT_EQ(first.children[0].visitor->GetVisitorID(), 4724);
}

TEST_F(Compiling, EmbeddedListsFollowTheSwitchesAndSelectForThemselves) {
  // One list of changes, one of checks and one item, so that the order among the three shows. The
  // third insertion hands over a profile where an action list belongs and has to be turned down
  // without harm to the rest.
  const auto compile = [&](const std::string& general) {
    const auto file = MakeProfile("item NumberOfPages\nitem General " + general);
    Embed(*file->GetProfile(), GmProfile::kChanges, "1222\n1008 error");
    Embed(*file->GetProfile(), GmProfile::kChecks, "3113 signoff");
    EXPECT_FALSE(file->GetProfile()->InsertEmbeddedActionList(GmProfile::kChecks, 0, Write("profile A")));
    return DescribeTable(Compile(*file->GetProfile()));
  };
  // Embedded checks come before those of the items. 3113 has no selector in its list, yet a
  // "Select all" stands before it, or it would work on the images that the list of changes has
  // selected.
  const std::string checks = "Select all, GOVCheckBinding error signoff, Select all, GOVCheckNumPages warning";
  EXPECT_EQ(compile(""), "Select images, GOVChangeLineCap error, " + checks);
  // Without reports the fix stays and loses its severity. Without fixes the whole list of changes
  // goes, its selector included, and without sign-off the embedded check is left as a plain error.
  EXPECT_EQ(compile("ReportFixes=false"), "Select images, GOVChangeLineCap, " + checks);
  EXPECT_EQ(compile("ApplyFixes=false"), checks);
  EXPECT_EQ(compile("ApplyFixes=false AllowSignOff=false"),
            "Select all, GOVCheckBinding error, Select all, GOVCheckNumPages warning");

  // A check among the changes has found no fix.
  const auto quiet = MakeProfile("item General ReportFixes=false");
  Embed(*quiet->GetProfile(), GmProfile::kChanges, "1215\n1008 error\n1163 signoff");
  EXPECT_EQ(DescribeTable(Compile(*quiet->GetProfile())),
            "Select all, GOVChangeLineCap, GOVCheckNumPages error signoff");

  const auto file = MakeProfile("profile A");
  // Two ANDs in a row have nothing to join, which the tool has to notice. The name in the message
  // is the one that Embed gives.
  Embed(*file->GetProfile(), GmProfile::kChecks, "1163\nAND\nAND\n1163");
  GString message;
  EXPECT_FALSE(GpetEmbeddedActionListsTool(GmProfile::kChecks, *file->GetProfile()).CheckActionLists(message));
  EXPECT_EQ(message.ToUTF8(), "Action List List contains configuration errors");
  // The number 7 is put into the list directly, as the text format would refuse it. One unknown
  // action in an embedded list makes the whole profile unusable.
  file->GetProfile()->GetEmbeddedActionList(GmProfile::kChecks, 0)->AddAction().SetLong(GOVisitorBase::kIDTag, 7);
  EXPECT_EQ(TryToCompile(*file->GetProfile()), GpetCompileResult::kNotUsable);
}

// The page has one red rectangle in RGB, which the fixes of the items turn into CMYK. Did the
// embedded checks run before them, the first would find RGB and the second nothing.
TEST_F(Compiling, EmbeddedChecksSeeWhatAllFixesHaveMade) {
  const auto file = MakeProfile("item PDFXCompliancy Standard=x1a2003 Fix=true\nfix ConvertColor RGB=true");
  Embed(*file->GetProfile(), GmProfile::kChecks, "1135 error\n1136 error");
  const std::string text = RunVisitors(*Open("1 0 0 rg 0 0 9 9 re f"), Compile(*file->GetProfile())).GetText();
  EXPECT_EQ(text.find("RGB color is used"), std::string::npos) << text;
  EXPECT_NE(text.find("CMYK color is used"), std::string::npos) << text;
}

// The second run gets the document as the first has left it, default space included. It must not
// complain about RGB that this space already accounts for.
TEST_F(Compiling, ADefaultSpaceOutlivesTheProfilesOfItsObjects) {
  const std::string items = "item PDFXCompliancy Standard=x4 Fix=true\nitem ColorICCTaggedText Fix=true";
  const auto document = Open("1 0 0 rg 0 0 9 9 re f");
  RunProfile(*document, items);
  const std::string again = RunProfile(*document, items).GetText();
  EXPECT_EQ(again.find("RGB is used while"), std::string::npos) << again;
}

TEST_F(Compiling, NoSpotColorIsMissedThatGoesAnyway) {
  const std::string items = "item PDFXCompliancy Standard=x1a2003 Fix=true\nfix RemoveTransparency\n";
  // Paints the page in the spot color Gold and a black square with 60% opacity over it, so that
  // removing the transparency costs the ink. Tells whether the report says so. `checksColors`
  // switches the category of the color items after the profile is made and before it is compiled.
  const auto losesInk = [&](const std::string& more, bool checksColors = true) {
    const auto file = MakeProfile(items + more);
    file->GetProfile()->SetCategoryOn(kGmColors, checksColors);
    const auto document = Open(
        "/V cs 1 scn 0 0 99 99 re f /S gs 0 0 0 rg 9 9 60 60 re f & res ExtGState /S<</ca .6>> & res ColorSpace "
        "/V[/Separation/Gold/DeviceCMYK<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 1 1 0]>>]");
    const std::string text = RunVisitors(*document, Compile(*file->GetProfile())).GetText();
    return text.find("Spot color Gold no longer prints") != std::string::npos;
  };
  // The loss is reported unless an item converts spot colors itself, for then it is intended. The
  // last case has such an item in a category that is off: it does not run, so the loss has to be
  // reported again.
  EXPECT_TRUE(losesInk(""));
  EXPECT_TRUE(losesInk("item ColorSpotColor"));
  EXPECT_FALSE(losesInk("item ColorSpotColor Fix=true"));
  EXPECT_TRUE(losesInk("item ColorSpotColor Fix=true", false));
}

TEST_F(Compiling, ArchivesAreToldWhatShowsOnlyWithOverprint) {
  // The page has black multiplied at half opacity over Gold. Page and fix are the same in both
  // cases, so only the standard can make the difference in the report.
  const auto looksDifferent = [&](const std::string& standard) {
    const auto file = MakeProfile("item " + standard + " Fix=true\nfix RemoveTransparency");
    const auto document = Open(
        "/V cs 1 scn 0 0 99 99 re f /S gs 0 0 0 1 k 9 9 60 60 re f & res ExtGState /S<</BM/Multiply/ca .5>> & res "
        "ColorSpace /V[/Separation/Gold/DeviceCMYK<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 1 1 0]>>]");
    const std::string text = RunVisitors(*document, Compile(*file->GetProfile())).GetText();
    return text.find("Page looks different") != std::string::npos;
  };
  EXPECT_TRUE(looksDifferent("PDFACompliancy Level=1b"));
  EXPECT_FALSE(looksDifferent("PDFXCompliancy Standard=x1a2003"));
}

// An item that has its fix on is not enough: with the category switched off it doesn't run, and
// the images have to stay as they are.
TEST_F(Compiling, ImagesBecomeASCIIOnlyWhereTheItemForThatRuns) {
  const auto file = MakeProfile("item DocumentEncoding Format=ascii Fix=true\nitem General");
  EXPECT_EQ(GpetGetFixedEncoding(*file->GetProfile()), GpetEncoding::kASCII);
  file->GetProfile()->SetCategoryOn(kGmDocument, false);
  EXPECT_EQ(GpetGetFixedEncoding(*file->GetProfile()), GpetEncoding::kAsItIs);
}

TEST_F(Compiling, VariablesReachItemsListsAndTheirSwitches) {
  const auto file = MakeProfile("item NumberOfPages Pages=$Count");
  GmProfile& profile = *file->GetProfile();
  Embed(profile, GmProfile::kChecks, "1163 CompareOperator=5 NumOfPages=$Least");
  // The switch of the embedded list depends on a variable as well, besides the parameter in the
  // list and the one in the item. All three have to be found.
  GpetEmbeddedActionListsTool(GmProfile::kChecks, profile).SetVariableText(0, GString("On"));
  // No values are known yet. The profile can't be compiled then, and it does not even cover
  // itself, because two runs may get different values.
  EXPECT_EQ(GpetTestProfileCompiles(profile, false), GpetCompiles::kNeedsVariables);
  EXPECT_FALSE(GpetCompareProfiles(profile, profile).covers);

  // The document has one page, so both checks find something: 1 is less than 3 and not equal to 4.
  ApplyVariables({{"Count", "4"}, {"Least", "3"}, {"On", "1"}});
  EXPECT_EQ(RunVisitors(*Open(""), Compile(profile)).GetText(),
            "Number of pages is less than 3 & Number of pages is not equal to 4");
  // The copy has the values in place of the variables. It is compiled again below, when On is 0,
  // and still gives 4 visitors, a selector and a check for the list and the same for the item.
  const GmAcquiredProfile compiled;
  EXPECT_EQ(TryToCompile(profile, compiled.GetProfile()), GpetCompileResult::kCompiled);
  EXPECT_FALSE(GpetProfileUsesVariables(*compiled.GetProfile()));
  ApplyVariables({{"Count", "2"}, {"Least", "3"}, {"On", "0"}});
  EXPECT_EQ(RunVisitors(*Open(""), Compile(profile)).GetText(), "Number of pages is not equal to 2");
  EXPECT_EQ(Compile(*compiled.GetProfile()).GetCount(), 4);
  // Least has no value now, and the list that uses it is on, so compiling has to fail rather than
  // fall back on a default.
  ApplyVariables({{"Count", "2"}, {"On", "1"}});
  EXPECT_EQ(TryToCompile(profile), GpetCompileResult::kVariablesFailed);

  // A value from a variable is checked against the range of the parameter just like one in the
  // text: 8 is the last condition, 9 and -1 are out of range.
  const auto choice = MakeProfile("item NumberOfPages Condition=$Condition");
  for (const auto& [value, result] : {std::pair("8", GpetCompileResult::kCompiled),
                                      {"9", GpetCompileResult::kVariablesFailed},
                                      {"-1", GpetCompileResult::kVariablesFailed}}) {
    ApplyVariables({{"Condition", value}});
    EXPECT_EQ(TryToCompile(*choice->GetProfile()), result) << value;
  }
  // A variant that a variable gives has its own fixes, unless others were chosen.
  for (const std::string fixes : {"", "\nfix TransferCurves"}) {
    const std::string item = "item PDFXCompliancy Fix=true Standard=";
    // The variable holds the stored number 4, where the text says x4. Both ways have to give the
    // same table, with the fixes that belong to the variant as well as with those that the profile
    // lists.
    ApplyVariables({{"Variant", "4"}});
    EXPECT_EQ(DescribeTable(Compile(*MakeProfile(item + "$Variant" + fixes)->GetProfile())),
              DescribeTable(Compile(*MakeProfile(item + "x4" + fixes)->GetProfile())));
  }
  ApplyVariables({{"Version", "1.7"}});
  EXPECT_EQ(DescribeTable(Compile(*MakeProfile("item PDFVersionCheck Version=$Version")->GetProfile())),
            DescribeTable(Compile(*MakeProfile("item PDFVersionCheck Version=1.7")->GetProfile())));
  // 1.8 has the form of a version but is none that the item knows. It has to be refused and not
  // rounded to a neighbour.
  ApplyVariables({{"Version", "1.8"}});
  EXPECT_EQ(TryToCompile(*MakeProfile("item PDFVersionCheck Version=$Version")->GetProfile()),
            GpetCompileResult::kVariablesFailed);
  // The range also holds for parameters of embedded actions, where the values are filled in by
  // another path than in items.
  const auto list = MakeProfile("profile A");
  Embed(*list->GetProfile(), GmProfile::kChecks, "3140 Operator=$Bound");
  for (const auto& [value, result] :
       {std::pair("1", GpetCompileResult::kCompiled), {"7", GpetCompileResult::kVariablesFailed}}) {
    ApplyVariables({{"Bound", value}});
    EXPECT_EQ(TryToCompile(*list->GetProfile()), result) << value;
  }
}

TEST_F(Compiling, TheEditorKeepsWhatItDoesNotUnderstand) {
  // Three entries, of which the editor understands only the second: 999 is no known item, and the
  // third 43 has settings newer than it can read. It shows one item, and removing that must not
  // disturb the other two.
  const std::string pages = "/102<</On(1)/Items[<</100000 999/5(x)>><</100000 43>><</100000 43/100005 9>>]>>";
  GmAcquiredProfile file(WriteStoredProfile(kGeneral + pages, "/Version 3.007"));
  GpetProfileEditorTool tool(file);
  ASSERT_EQ(tool.GetItems(kGmPages).size(), 1u);
  tool.RemoveItem(*tool.GetItems(kGmPages)[0]);
  // The second commit works on what the first has written, and must neither double the entries
  // that were kept nor drop them.
  ASSERT_TRUE(tool.Commit() && tool.Commit());
  const GmAcquiredProfile saved(file.GetSourcePath());
  EXPECT_EQ(DescribeObject(saved.GetProfile()->GetCategoryItems(kGmPages)),
            "[<</100000 999 /5 (x)>> <</100000 43 /100005 9>>]");
  // The minor version stays at 7 although nothing here needs it, since the entries that were kept
  // may.
  EXPECT_EQ(saved.GetProfile()->GetMinorVersion(), 7);
  // A profile of another major version can't be saved at all, whether older or newer.
  for (const char* version : {"/Version 4", "/Version 2"}) {
    GmAcquiredProfile other(WriteStoredProfile(kGeneral, version));
    EXPECT_FALSE(GpetProfileEditorTool(other).Commit());
  }
}

TEST_F(Compiling, EqualEmbeddedListsAreSwitchedApart) {
  GmAcquiredProfile file(Write("profile A"));
  const GPathName list = Write("actions List\n1163");
  // The same file goes once into section 0 and twice into section 1, so the lists can be told
  // apart only by their place and not by what they hold.
  for (const int section : {0, 1, 1}) file.GetProfile()->InsertEmbeddedActionList(section, 0, list);
  GpetProfileEditorTool tool(file);
  ASSERT_TRUE(tool.Commit());
  // As long as each list is on, nothing newer has to be stored. Switching one off and giving
  // another a variable raises the minor version to 1.
  EXPECT_EQ(tool.GetProfile().GetMinorVersion(), 0);
  tool.GetProfile().SetEmbeddedActionListEnabled(1, 1, false);
  tool.GetActionListsTool(0).SetVariableText(0, GString("On"));
  ASSERT_TRUE(tool.Commit());
  EXPECT_EQ(tool.GetProfile().GetMinorVersion(), 1);
  // Only the second of the equal lists may be off. The same goes for the variable text, which must
  // show up in section 0 and not in section 1.
  EXPECT_EQ(tool.GetProfile().GetEmbeddedActionListEnabledFlags(1), (GTable<bool>{true, false}));
  EXPECT_TRUE(tool.GetProfile().IsEmbeddedActionListEnabled(0, 0));
  EXPECT_TRUE(tool.GetActionListsTool(0).HasVariableTexts());
  EXPECT_FALSE(tool.GetActionListsTool(1).HasVariableTexts());
}

TEST_F(Compiling, ProfilesAndSessionsAreCompared) {
  const auto full = MakeProfile("item NumberOfPages"), less = MakeProfile("item NumberOfPages");
  Embed(*full->GetProfile(), GmProfile::kChecks, "3113");
  // Covering has a direction: the profile with the additional list covers the one without, but not
  // the other way round. Once each has a check that the other lacks, neither can cover the other,
  // even though the item is the same.
  GpetProfileComparison result = GpetCompareProfiles(*full->GetProfile(), *less->GetProfile());
  EXPECT_TRUE(result.covers && !result.same);
  EXPECT_FALSE(GpetCompareProfiles(*less->GetProfile(), *full->GetProfile()).covers);
  Embed(*less->GetProfile(), GmProfile::kChecks, "1163");
  EXPECT_FALSE(GpetCompareProfiles(*full->GetProfile(), *less->GetProfile()).covers);

  using enum GpetProfileStatus;
  using Session = GpetSessionProfile;
  // All are compared with a profile whose item 43 is an error. The item as a warning is covered by
  // it but not identical, so B, which asks for identity, is different, while C, which asks for
  // coverage, is covered. The second D is B under a name that other sessions share, and it gets
  // kCoveredAmongOthers instead. A session that asks for nothing and one whose file is missing are
  // not compared.
  const std::vector<Session> sessions = {{Write("profile A\nitem 43 error"), Session::kIdentity},
                                         {Write("profile B\nitem 43"), Session::kIdentity},
                                         {Write("profile C\nitem 43"), Session::kCoverage},
                                         {Write("profile D\nitem 43 error"), Session::kIdentity},
                                         {Write("profile D\nitem 43"), Session::kIdentity},
                                         {Write("profile D\nitem 43 Pages=2"), Session::kCoverage},
                                         {Write("profile A"), Session::kNone},
                                         {folder_ / "missing", Session::kCoverage}};
  std::vector<GpetProfileStatus> statuses;
  for (const auto& each : GpetComputeSessionProfileStatuses(sessions, MakeProfile("item 43 error")->GetProfile())) {
    statuses.push_back(each.status);
  }
  EXPECT_EQ(statuses, (std::vector{kIdentical, kDifferent, kCovered, kIdenticalAmongOthers, kCoveredAmongOthers,
                                   kDifferent, kNotCompared, kNotCompared}));
  // Without a current profile the status is the same even for a session that would have been
  // identical.
  EXPECT_EQ(GpetComputeSessionProfileStatuses(sessions, nullptr)[0].status, kNoValidProfile);
}

TEST_F(Compiling, ANewerParameterRaisesTheStoredVersionOnlyWhenItCounts) {
  // A variable counts as much as true, since its value may turn out to be true. Without the
  // parameter neither the tag 2017 nor the higher version is stored, so that readers who know only
  // version 1 can still use the profile.
  for (const auto& [settings, version] : {std::pair("", 1), {"GatherInks=true", 2}, {"GatherInks=$Inks", 2}}) {
    const auto file = MakeProfile(std::string("item General ") + settings);
    const GSettingsStore stored = GpetGetStoredItems(*file->GetProfile(), kGmGeneral)[0].settings;
    EXPECT_EQ(GpetProfileItem::GetStoredSettingsVersion(stored), version);
    EXPECT_EQ(stored.Contains(2017), version == 2);
  }
  // The tag is present here, but the entry has no version that announces it. It has to be read as
  // false, not as the stored true.
  const GmAcquiredProfile file(WriteStoredProfile("/115<</Items[<</100000 141/2017 true>>]>>"));
  const auto general = GpetLoadOnlyItem(kGpetGeneral, *file.GetProfile());
  EXPECT_FALSE(general->Get<bool>(2017) || general->Get<bool>(kGpetApplyFixes));
}

// Builds one long action list in which each registered action names its own defaults, and writes
// it. A default that the text format refuses, or a rule that calls a default useless, would make
// Write throw.
TEST_F(Compiling, TheDefaultsOfTheReferenceAreTakenAsTheyStand) {
  std::string text = "actions A\n";
  for (const auto& visitor : GOVisitorRegistry::GetPrototypes()) {
    // A line starts with the ID of the action, so visitors without one can't be named in a text.
    if (visitor->GetVisitorID() == GOVisitorBase::kNoID) continue;
    text += std::to_string(visitor->GetVisitorID());
    for (const auto& parameter : visitor->GetParameters()) {
      // Parameters whose value can't be put into words are left out.
      if (const auto word = ShowValue(parameter.value)) text += ' ' + parameter.key.ToStdString() + '=' + *word;
    }
    text += '\n';
  }
  try {
    Write(text);
  } catch (const std::runtime_error& error) {
    ADD_FAILURE() << error.what();
  }
}

// A comma within quotation marks belongs to the text, and one between two quoted texts separates
// them, with the first being shown. A backslash is dropped only before a quotation mark or another
// backslash: \d stays, \\1 becomes \1. The line on the page is made of three operators, m, l and
// S, hence 3x.
TEST_F(Compiling, QuotationMarksKeepCommasAndTheBackslashesOfPatterns) {
  for (const auto& [texts, shown] : {std::pair(R"("thin, red")", "thin, red"),
                                     {R"("thin, red","fein")", "thin, red"},
                                     {R"("\d+ \\1 \"red\"")", R"(\d+ \1 "red")"}}) {
    const auto file = MakeProfile("item General");
    Embed(*file->GetProfile(), GmProfile::kChecks, std::string("1215\n2079 ReportString=") + texts);
    EXPECT_EQ(RunVisitors(*Open("0 0 m 9 9 l S"), Compile(*file->GetProfile())).GetText(),
              std::string(shown) + " (3x on page 1)");
  }
}

TEST_F(Compiling, ARangeOfColorsHasANumberForEachComponent) {
  // How many numbers a range needs depends on the color space: three for 513, one for gray without
  // a type, four for 514. The page has black in RGB, red in RGB, half gray and black in CMYK, and
  // each range fits exactly one of them: the first, the third and the fourth rectangle. The last
  // range has no upper end and is open there.
  for (const char* range : {"ColorSpaceType=513 RangeFrom=0,0,0 RangeTo=0.1,0.1,0.1", "RangeFrom=0.4 RangeTo=0.6",
                            "ColorSpaceType=514 RangeFrom=0,0,0,0.9"}) {
    const auto file = MakeProfile("item General");
    Embed(*file->GetProfile(), GmProfile::kChecks, std::string("1229 ") + range + "\n2079 ReportString=Found");
    const auto document = Open("0 0 0 rg 0 0 9 9 re f 1 0 0 rg 0 0 9 9 re f .5 g 0 0 9 9 re f 0 0 0 1 k 0 0 9 9 re f");
    EXPECT_EQ(RunVisitors(*document, Compile(*file->GetProfile())).GetText(), "Found (1x on page 1)") << range;
  }
}

TEST_F(Compiling, WordsGiveTheFontAndTheColorOfAStamp) {
  // Comes before Embed, as the font is looked up when the text is read, and a name that isn't
  // installed is refused.
  InstallLibraryFonts();
  const auto file = MakeProfile("item General");
  Embed(*file->GetProfile(), GmProfile::kChanges,
        "2058 Object=4 Text=\"Zażółć %Page Number%\" Font=Helvetica HasFillColor=true FillColor=0,0,0,1 "
        "HasStrokeColor=false");
  const auto document = Open("0 0 m 9 9 l S");
  // A single object is expected, although the text mixes letters that go beyond Latin-1 with a
  // placeholder for the page number.
  EXPECT_EQ(RunVisitors(*document, Compile(*file->GetProfile())).GetText(), "Added object (1x on page 1)");
}

TEST_F(Compiling, AStampNamesItsFontAsTheProgramDoes) {
  InstallLibraryFonts();
  // The PostScript name, the full name with spaces and the name of a font that stands for it all
  // have to lead to the same installed font.
  for (const char* name : {"NimbusSans-Regular", "\"Nimbus Sans Regular\"", "Helvetica"}) {
    const auto file = MakeProfile("item General");
    Embed(*file->GetProfile(), GmProfile::kChanges, std::string("2058 Object=4 Text=a Font=") + name);
    const auto document = Open("0 0 m 9 9 l S");
    RunVisitors(*document, Compile(*file->GetProfile()));
    const GSharedObject<GOPage> page = document->GetPage(0);
    GADictIterator fonts(page->GetResourceManager()->GetResourceDict().GetDict("Font"_name));
    GInternedName key;
    GAObject font;
    // The page has no font of its own, so the first entry is that of the stamp. Without an entry
    // there is nothing to read BaseFont from, so the test stops.
    ASSERT_TRUE(fonts.Next(key, font)) << name;
    // The document has to name the font that is really used, even where the text said Helvetica.
    EXPECT_EQ(GAName::FromObject(GADict::FromObject(font).Get("BaseFont"_name)).GetName(), "NimbusSans-Regular"_name);
  }
}

TEST_F(Compiling, AWrongLineIsRefusedWithWhatWouldDo) {
  // Each text is wrong in one way, and beside it stands how the complaint begins. Lines are
  // counted from 1 as they stand in the file: an empty line counts, and a parameter on an indented
  // line is reported there and not at its item. Where a parameter has no effect, the complaint
  // names the one that would give it one, and where a name is unknown, the names that would do,
  // likely ones first.
  const std::pair<const char*, const char*> kCases[] = {
      {"list", "line 1: there is no kind of file \"list\"; these would do: profile, actions"},
      {"profile A\n\nitem Pages", "line 3: there is no item \"Pages\"; these would do: "},
      {"profile A\nitem PagSize", "line 2: there is no item \"PagSize\"; these would do: PageSize, "},
      {"profile A\nitem 43 fatal", "line 2: there is no state \"fatal\"; these would do: warning, error, signoff"},
      {"profile A\nitem 43\n  Count=1",
       "line 3: there is no parameter \"Count\"; these would do: Fix, Condition, Pages,"},
      {"profile A\nitem 43 Condition=big", "line 2: there is no Condition \"big\"; these would do: less, atMost,"},
      {"profile A\nitem 43 Condition=17", "line 2: there is no Condition \"17\"; these would do: less, atMost,"},
      {"profile A\nitem 47 Fix=true\nfix TrappedFlag State=9", "line 3: there is no State \"9\"; these would do: "},
      {"profile A\nitem 43 Pages=1\n  Pages=$Count", "line 3: Pages is given twice"},
      {"profile A\nitem 43 error Pages=1 warning", "line 2: the state is given twice"},
      {"actions A\n1163 NumOfPages=1 NumOfPages=2", "line 2: NumOfPages is given twice"},
      {"profile A\nitem 43 Pages=1.5", "line 2: Pages: \"1.5\" is not a whole number"},
      {"profile A\nitem 43\nitem 43", "line 3: a profile has this item only once"},
      {"profile A\nitem 43\n fix 1", "line 3: fix lines follow the item of a standard"},
      {"profile A\n\nitem OutputIntent Standard=x4 CheckProfile=true Profile=sRGB.icc",
       "line 3: ICC profile incompatible with PDF/X-4"},
      {"profile A\nitem ColorWrongSpotColor Fix=true", "line 2: No spot color name to remap entered"},
      {"profile \"A", "line 1: a closing quotation mark is missing"},
      {"actions A\nGOVSelectOperator",
       "line 2: GOVSelectOperator is several actions; give one's ID: 1215 (Select all)"},
      {"actions A\n1163 Pages=1",
       "line 2: there is no parameter \"Pages\"; these would do: CompareOperator, NumOfPages"},
      {"actions A\n3113 Binding=$Side", "line 2: Binding can't come from a variable"},
      {"actions A\n1231 PageRange=2-3", "line 2: PageRange does nothing without SpecialPageType=4"},
      {"actions A\n2043 PageRange=-3", "line 2: PageRange: \"-3\" is not a range like 1-3,7"},
      {"actions A\n2043 PageRange=0-2", "line 2: PageRange: \"0-2\" is not a range like 1-3,7"},
      {"actions A\n2004\n  Area=0,0,9,9", "line 3: Area does nothing without Use=3"},
      {"actions A\n2004 Use=2 HitType=2", "line 2: Use needs Rect=0,0,595,842"},
      {"actions A\n2006 ColorName=$Ink", "line 2: ColorName does nothing without SelectAll=false"},
      {"actions A\n2006 SelectAll=false", "line 2: SelectAll needs ColorName=Gold"},
      {"actions A\n4363 SubString=true", "line 2: SubString needs LayerName=Die"},
      {"actions A\n3100 Operation=5", "line 2: Operation needs CompareString=InDesign"},
      {"actions A\n3174 CheckICCregistration=true RegShowedName=FOGRA39",
       "line 2: CheckICCregistration needs ICCRegistration=FOGRA39"},
      {"actions A\n3174 CheckICCregistration=true ICCRegistration=FOGRA93",
       "line 2: FOGRA93 is no printing condition that the ICC registers"},
      {"actions A\n2104 PopupTextFill=2 CheckTextStroke=false", "line 2: PopupTextFill needs CheckImageFill=false or"},
      {"actions A\n4825 Group=5", "line 2: Group needs SelectType=false or true"},
      {"actions A\n1230 FontName=ABCDEF+Arial", "line 2: FontName is Arial, without the tag of a subset"},
      {"actions A\n4213 DeviceRGB=true", "line 2: DeviceRGB needs NotDefined=false or true"},
      {"actions A\n4390 BlendMultiply=true",
       "line 2: BlendMultiply=true changes nothing unless one of these is false: BlendColor, "},
      {"actions A\n4221 LabSpace=true", "line 2: LabSpace=true changes nothing unless"},
      {"actions A\n4222 CheckFill=true",
       "line 2: CheckFill=true changes nothing unless one of these is false: CheckSpotC"},
      {"actions A\n1231 SpecialPageType=3 Even=true",
       "line 2: Even=true changes nothing unless one of these is false: Odd"},
      {"actions A\n3118 DefinedStatusPageBox=4",
       "line 2: DefinedStatusPageBox needs SelectIfBoxNotDefined=false or true"},
      {"actions A\n2004 PageBox=0 HitType=2", "line 2: PageBox can't be 0, but media (1), crop (2),"},
      {"actions A\n4521 CheckType=3", "line 2: CheckType can't be 3, but tagged (0),"},
      {"actions A\n1229 ColorSpaceType=514 RangeTo=20,100,100,100", "line 2: RangeTo can't be 20,100,100,100: full"},
      {"actions A\n1229 ColorSpaceType=514 RangeFrom=0.5 RangeTo=0.2", "line 2: RangeFrom is above RangeTo"},
      {"actions A\n1229 RangeFrom=0,0,0,0.9", "line 2: RangeFrom has too many numbers for gray"},
      {"actions A\n1229 ColorantName=Dieline SelectAllSpotColors=false ColorSpaceType=64",
       "line 2: SelectAllSpotColors does nothing without ColorSpaceType=32"},
      {"actions A\n1048 Type=3 PageBoxToType=4 LeftAround=8.5", "line 2: LeftAround does nothing without Type=4"},
      {"actions A\n2004 Area=0,0,9,9 Use=2", "line 2: Area does nothing without Use=3"},
      {"actions A\n2058 Object=2 FromX=50", "line 2: FromX does nothing without Object=1"},
      {"actions A\n2095 RenderingIntent_Images=1",
       "line 2: RenderingIntent_Images does nothing without AllObjectsSame=false"},
      {"actions A\n2095 CMMMode=1 AllObjectsSame=false RenderingIntent_Images=1",
       "line 2: AllObjectsSame needs CMMMode_Images=1 or 0"},
      {"actions A\n2011 HasStrokeColor=true StrokeColor=1,0,0",
       "line 2: StrokeColor does nothing without State=3 or 4"},
      {"actions A\n3114 HasStopCondition=false NumOfPages=3",
       "line 2: NumOfPages does nothing without HasStopCondition=true"},
      {"actions A\n4306 BackgroundColor=0,1",
       "line 2: BackgroundColor: \"0,1\" is not a color: 1 number for gray, 3 for RGB or 4 for CMYK, from 0 to 1, with "
       "commas between them"},
      {"actions A\n3191 OrigName=Gold Type=2 ToRepositoryColor=true ColorSpec=0,1,0,0",
       "line 2: ColorSpec takes a spot color, which no text can give"},
      {"actions A\n2058 Object=4 Text=a Font=None",
       "line 2: Font: \"None\" is not the name of a font that is installed and may be embedded"},
      {"actions A\n1231 PageType=2", "line 2: PageType=2 does nothing in 1231 with these parameters"},
      {"actions A\n1133 Resolution2=200", "line 2: Resolution2 does nothing without Comparator=5 or 4"},
      {"actions A\n1121 PointSize=9 NumOfPlates=2", "line 2: NumOfPlates does nothing in 1121"},
      {"actions A\n1044 Type=2 LeftResize=34 MirrorMargins=true", "line 2: MirrorMargins does nothing in 1044"},
      {"actions A\n1191 PageBox=4", "line 2: PageBox does nothing without IgnoreObjectsOutsidePageBox=true"},
      {"actions A\n2004 Use=3 Area=0,0,9,9 PageBox=5", "line 2: PageBox does nothing without Use=0"},
      {"actions A\n2011 HasStrokeColor=true StrokeColor=1,0,0 State=4",
       "line 2: State does nothing without HasFillColor=true"},
      {"actions A\n3178 SetMissingTrimBox=true TrimBoxOffsetLeft=9",
       "line 2: SetMissingTrimBox does nothing without Purpose=779"},
      {"actions A\n4220 CheckSize=false PageBoxRectRight=9",
       "line 2: PageBoxRectRight does nothing without SelectTypeWidth=1"},
      {"actions A\n2060 VarnishName=Gloss", "line 2: VarnishName needs Overprint=true or false"},
      {"actions A\n1003 FillRequest=0", "line 2: FillRequest needs StrokeRequest=0 or 999 or 2"},
      {"actions A\n1007 StrokeSetting=0", "line 2: StrokeSetting needs FillSetting=1 or 0 or 2"},
      {"actions A\n3124 ChangeBlending=true Blending=Normal AlphaFill=0.5",
       "line 2: Blending needs ChangeAlphaStroke=false or true"},
      {"actions A\n3212 ActionType_JavaScript=true",
       "line 2: ActionType_JavaScript needs ActionType_URI=false or true"},
      {"actions A\n4362 Visible=false InLayersPalette=false\n4362 InLayersPalette=false",
       "line 3: InLayersPalette needs ChangeVisible=false or true"},
      {"actions A\n1231 Odd=false", "line 2: Odd does nothing without SpecialPageType=3"},
      {"actions A\n1047 Type=1\n1047 LeftAround=9", "line 3: LeftAround does nothing without Type=4"},
      {"actions A\n2003 RelativeTo=0,9", "line 2: RelativeTo does nothing without MoveAbsolute=false"},
      {"actions A\n2048 NewValue=New", "line 2: NewValue does nothing without Remove=false"},
      {"actions A\n3143 CheckFill=false CheckSpotColor=true",
       "line 2: CheckSpotColor does nothing without RadioAll=false"},
      {"actions A\n2095 SourceDeviceRGB=none.icc", "line 2: \"none.icc\" is no file with an ICC profile"},
      {"actions A\n2095 SourceDeviceRGB=Gray.icc", "line 2: Gray.icc is for other colors"},
      {"actions A\n2095 TargetDeviceRGB=sRGB.icc", "line 2: TargetDeviceRGB does nothing without CMMMode=1"},
      {"actions A\n2095 CMMMode=1 SourceDeviceRGB_Images=sRGB.icc",
       "line 2: SourceDeviceRGB_Images does nothing without AllObjectsSame=false"},
      {"actions A\n4340 Rotate=45", "line 2: Rotate can't be 45"},
      {"actions A\n3124 ChangeAlphaFill=false ChangeAlphaStroke=false ChangeBlending=true Blending=multiply",
       "line 2: Blending can't be multiply"},
      {"actions A\n1012 DashArray=0", "line 2: DashArray can't be 0"},
      {"actions A\n1010 NewVisualLineWidth=-1", "line 2: NewVisualLineWidth can't be -1"},
      {"actions A\n3147 CompareOperator=99", "line 2: CompareOperator can't be 99"},
      {"actions A\nGOVChangeRenameSpot 100=\"Gold\" 101=\"Red\"", "line 2: the action does not take 100=Gold"}};
  for (const auto& [text, complaint] : kCases) {
    try {
      Write(text);
      // Reached only if nothing was thrown, that is, if the wrong text was accepted.
      ADD_FAILURE() << text;
    } catch (const std::runtime_error& error) {
      // Only the beginning is compared, so the lists of alternatives may grow without a change
      // here.
      EXPECT_TRUE(std::string_view(error.what()).starts_with(complaint)) << error.what();
    }
  }
  // Nothing may be left behind by the texts that failed, not even an empty file. This has to stand
  // before the lines below, whose texts are right and do leave files.
  EXPECT_TRUE(folder_.List().empty());
  // The other selector of pages has no switch.
  EXPECT_NO_THROW(Write("actions A\n2043 PageRange=2-3"));
  // The range has no end, which means up to the last page. Odd=false is refused above for 1231
  // without a page type that uses it, while 2043 takes it along with PageType=2.
  EXPECT_NO_THROW(Write("actions A\n2043 PageRange=1- PageType=2 Odd=false"));
  // What is looked for in pictures says as much as their switch.
  EXPECT_NO_THROW(Write("actions A\n2104 PopupTextFill=8 PopupTextStroke=8 PopupImageFill=8"));
  EXPECT_NO_THROW(Write("actions A\n4335 PopupTextFill=2 PopupTextStroke=2 CheckImageFill=false"));
  // CheckFill=true alone is refused above, because it changes nothing. With all three spelled out
  // the same value is accepted.
  EXPECT_NO_THROW(Write("actions A\n4222 CheckFill=true CheckStroke=true CheckSpotColor=true"));
  // Who switches a parameter off knows that it does nothing.
  EXPECT_NO_THROW(Write("actions A\n2058 Object=2 HasFillColor=false FillColor=0,0,0,1"));
  // The switch is given and off, so the color is accepted. Above, StrokeColor is refused where its
  // switch is on but the state leaves it without effect.
  EXPECT_NO_THROW(Write("actions A\n2058 Object=2 HasFillColor=true HasStrokeColor=false StrokeColor=1,0,0"));
  EXPECT_NO_THROW(Write("actions A\n2052 ThresholdEnabled=false Threshold=450"));
}

TEST_F(Compiling, StoredTagsOfAnActionAreReadTogether) {
  const auto file = MakeProfile("item General");
  // The tags make sense only together: without 1=1 the action does not take 100 and 101, as the
  // last case of AWrongLineIsRefusedWithWhatWouldDo shows. The old name has a space, which the PDF
  // writes as #20, and exactly one change proves that the two were matched.
  Embed(*file->GetProfile(), GmProfile::kChanges, "1215\nGOVChangeRenameSpot 1=1 100=\"Signal Red\" 101=\"House Red\"");
  const auto document = Open(
      "/S cs 1 scn 0 0 9 9 re f & res ColorSpace /S[/Separation/Signal#20Red/DeviceCMYK<</FunctionType 2/Domain[0 1]/N "
      "1"
      "/C0[0 0 0 0]/C1[0 1 1 0]>>]");
  EXPECT_EQ(RunVisitors(*document, Compile(*file->GetProfile())).changes, 1);
}

// Scribus writes them in PDFDocEncoding, others in UTF-8.
TEST_F(Compiling, StoredTagsHoldNamesInAnyLanguage) {
  // The name in the document is Złoto in UTF-8, with the bytes C5 82 for its second letter. The
  // first two actions differ in the new name, one within Latin-1 and one far beyond it, and the
  // third uses other tags for its name.
  for (const char* action :
       {"GOVChangeRenameSpot 1=1 100=\"Złoto\" 101=\"Grün\"", "GOVChangeRenameSpot 1=1 100=\"Złoto\" 101=\"白\"",
        "4794 1=1 201=\"Spot-Złoto\" 202=\"0;0;1;1;0.3;0.2;0.7;0.6\""}) {
    const auto file = MakeProfile("item General");
    Embed(*file->GetProfile(), GmProfile::kChanges, std::string("1215\n") + action);
    const auto document = Open(
        "/S cs 0.5 scn 0 0 9 9 re f & res ColorSpace /S[/Separation/Z#C5#82oto/DeviceCMYK<</FunctionType 2/Domain[0 1]"
        "/N 1/C0[0 0 0 0]/C1[0 0.2 1 0]>>]");
    EXPECT_EQ(RunVisitors(*document, Compile(*file->GetProfile())).changes, 1) << action;
    const auto check = MakeProfile("item General");
    Embed(*check->GetProfile(), GmProfile::kChanges, "4395 error 1=1");
    // The check runs on the document that the action has just changed, and must find nothing wrong
    // with the result.
    EXPECT_EQ(RunVisitors(*document, Compile(*check->GetProfile())).GetText(), "") << action;
  }
}

TEST_F(Compiling, AnActionListNamesAPrintingCondition) {
  const auto document = Open(
      "0 0 9 9 re f & root "
      "/OutputIntents[<</S/GTS_PDFX/OutputConditionIdentifier(FOGRA39)/RegistryName(http://www.color.org)>>]");
  // The document names FOGRA39 in its output intent. The same name gives no finding and the other
  // one does, so the name in the text has really reached the check.
  for (const auto& [name, finding] :
       {std::pair("FOGRA39", ""), std::pair("FOGRA51", "Output Intent does not use FOGRA51 as characterization")}) {
    const auto file = MakeProfile("item General");
    Embed(*file->GetProfile(), GmProfile::kChanges,
          std::string("3174 error CheckICCregistration=true ICCRegistration=") + name);
    EXPECT_EQ(RunVisitors(*document, Compile(*file->GetProfile())).GetText(), finding);
  }
}

TEST_F(Compiling, AnActionListNamesICCProfiles) {
  const GmAcquiredActionList file{
      Write("actions A\n2095 CMMMode=1 SourceDeviceRGB=sRGB.icc SourceLab=LCMSLABI.ICM TargetDeviceCMYK=fogra39.icc")};
  GOVisitorList visitors;
  // 0 means that nothing in the list was beyond understanding. The single visitor is then asked
  // for its parameters.
  EXPECT_EQ(GmtCreateActionListVisitors(*file.GetActionList(), visitors), 0u);
  ASSERT_EQ(visitors.GetCount(), 1);
  visitors[0]->StoreParameters();
  const auto holds = [&](const char* key) {
    return visitors[0]->GetParameter(key)->Get<NamedColorSpace>()->profile != nullptr;
  };
  // Each of the three names must have become a loaded profile, one for RGB, one for Lab and one
  // for CMYK. The two parameters that the text does not mention must stay empty, or a profile
  // would have gone to the wrong one.
  EXPECT_TRUE(holds("SourceDeviceRGB") && holds("SourceLab") && holds("TargetDeviceCMYK"));
  EXPECT_FALSE(holds("TargetDeviceRGB") || holds("SourceDeviceCMYK"));
}

// A press is measured anew, and its ICC profile keeps the name.
TEST_F(Compiling, ICCProfilesOfOneNameAreToldApart) {
  constexpr std::int32_t kSourceRGB = 9302, kOutputIntentItem = 7, kExpectedProfile = 30052;
  const struct {
    const char* text;
    std::int32_t item, tag;
  } kCases[] = {{"item ColorManagement Convert=true SourceRGB=sRGB.icc", kGpetColorManagement, kSourceRGB},
                {"item OutputIntent CheckProfile=true Profile=sRGB.icc", kOutputIntentItem, kExpectedProfile}};
  for (const auto& [text, id, tag] : kCases) {
    const auto old = MakeProfile(text), current = MakeProfile(text);
    // Two profiles made from the same text are the same to begin with, so the difference found
    // below can come only from the exchanged ICC profile.
    EXPECT_TRUE(GpetCompareProfiles(*old->GetProfile(), *current->GetProfile()).same) << text;
    GmProfile& profile = *current->GetProfile();
    const auto item = GpetLoadOnlyItem(id, profile);
    const GPathName other(GetBuildPath("Resources/ICC/LStar-RGB.icc"));
    // Puts in the data of another ICC profile and keeps the old name, so that a comparison by name
    // would see no difference.
    item->SetICCProfileParameter(tag, GMakeShared<GCICCProfile>(other), item->GetICCProfileName(tag));
    // The item is written back to place 0 of its category, which is right only because the text
    // has a single item there.
    GAArray::FromObject(profile.GetCategoryItems(GpetGetItemCategory(id))).SetAt(0, GpetWriteItem(profile, *item));
    EXPECT_FALSE(GpetCompareProfiles(*old->GetProfile(), profile).covers) << text;
  }
}

TEST_F(Compiling, TellsWhichItemConvertsColoursByFormulas) {
  const std::string managed = "item ColorManagement Convert=true SourceRGB=sRGB.icc\n";
  // The number says how many notes the writer returns. One comes when an RGB fix runs and no color
  // management takes over all objects: ImagesAsOthers=false brings the note back. A check without
  // a fix, or fixes that are switched off in general, give none. `managed` ends with a line break,
  // so what follows it is read as a further line of that item.
  const std::pair<std::string, std::size_t> kCases[] = {
      {"item ColorRGB Fix=true", 1},
      {"item ColorRGB", 0},
      {"item General ApplyFixes=false\nitem ColorRGB Fix=true", 0},
      {"item ColorRGB Fix=true\n" + managed, 0},
      {"item ColorRGB Fix=true\n" + managed + "  ImagesAsOthers=false", 1},
      {"item ColorRGB\n" + managed + "  ImagesAsOthers=false", 0},
      {"item PageSize Width=9 Height=9 Fix=true", 0}};
  for (const auto& [items, notes] : kCases) {
    const std::string out = GPathName(folder_ / "made.lpp").GetNative();
    EXPECT_EQ(WriteMutatorFile("profile A\n" + items, "", out).size(), notes) << items;
  }
}

TEST(ItemConditions, NumbersTextsAndColourKeys) {
  using enum GpetComparison;
  // A condition covers another if it is met wherever the other is: a count below 3 is also below
  // 5, but 4 shows that the two are not equal.
  EXPECT_TRUE(GpetConditionCovers(5, 3, kLess, kLess) && !GpetConditionsEqual(5, 3, kLess, kLess));
  // Counts are whole numbers, so less than 5 and at most 4 are the same condition.
  EXPECT_TRUE(GpetConditionsEqual(5, 4, kLess, kAtMost) && GpetConditionsEqual(5, 5, kNotEqual, kNotEqual));
  // No number is above INT32_MAX, so that condition covers nothing. Computed as "at least one
  // more", the limit would wrap round to the smallest number and seem to cover all; INT32_MIN does
  // the same at the other end.
  EXPECT_FALSE(GpetConditionCovers(INT32_MAX, 3, kMore, kMore) || GpetConditionCovers(INT32_MIN, 3, kLess, kEqual));

  using enum GpetTextRule;
  // With kContains a shorter text covers longer ones that hold it, and each entry of the other
  // list needs one. With kDoesNotContain it is the reverse: what lacks abc also lacks abcdef.
  // Order and spaces around entries don't matter, but an empty entry does, so "a,b" does not cover
  // "a,,b".
  const struct {
    const char *own, *other;
    GpetTextRule ownRule, otherRule;
    bool covers, equal;
  } kTexts[] = {{"abc", "abcdef,xabc", kContains, kContains, true, false},
                {" a , b ", "b,a", kContains, kContains, true, true},
                {"a,b", "a,,b", kContains, kContains, false, false},
                {"abcdef", "abc", kDoesNotContain, kDoesNotContain, true, false},
                {"abc", "", kDoesNotContain, kContains, true, false},
                {"abc", "abc", kContains, kDoesNotContain, false, false}};
  for (const auto& each : kTexts) {
    const GString own(each.own), other(each.other);
    EXPECT_EQ(GpetTextConditionCovers(own, other, each.ownRule, each.otherRule), each.covers) << each.other;
    EXPECT_EQ(GpetTextConditionsEqual(own, other, each.ownRule, each.otherRule), each.equal) << each.other;
  }
  // A color key can stand for another one, depending on the switches: 9403 leads to 9303 with the
  // first alone and to 9302 with the first two. 9409 stays what it is even with all three on.
  EXPECT_EQ((GpetColorSwitches{true, false, false}.Resolve(9403)), 9303);
  EXPECT_EQ((GpetColorSwitches{true, true, false}.Resolve(9403)), 9302);
  EXPECT_EQ((GpetColorSwitches{false, false, true}.Resolve(9401)), 9400);
  EXPECT_EQ((GpetColorSwitches{true, true, true}.Resolve(9409)), 9409);

  // The keys of old items follow no single rule: 3000 has 100000 and 3100, its neighbour 3001 has
  // 99999 and 0, where 0 means that there is no key for the severity.
  for (const auto& [item, signOff, severity] :
       {std::tuple(3000, 100000, 3100), {40200, 100155, 40201}, {31000, 100136, 30100}, {3001, 99999, 0}}) {
    EXPECT_EQ(std::pair(GmtOldItemEnableKey(item), GmtOldItemSeverityKey(item)), std::pair(signOff, severity));
  }
}

}  // namespace
