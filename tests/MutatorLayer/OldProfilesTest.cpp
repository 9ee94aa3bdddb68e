// Old profiles, run as they are.

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <regex>
#include <set>
#include <span>
#include <sstream>

#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "tests/MutatorLayer/shared/OffendingPage.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/SourceFolder.h"
#include "tests/VisitorFrameworkLayer/shared/CaseFile.h"
#include "tools/profile-text/ProfileText.h"

namespace {

// The case files here serve twice: their rows give the old settings to try and the pages to try
// them on.
constexpr char kItemCases[] = "tests/MutatorLayer/items";
// More settings: a row has the file of items whose pages they are tried on, and the keys.
constexpr char kMoreSettings[] = "tests/MutatorLayer/old-settings.txt";

// What an old profile asks for and today's items can't, or the other way round. Keys that have a part of these are
// refused before their upgrade,
constexpr const char* kRefused[] = {
    "13003=1 13201=1",  // output profiles without a colour management
    "13001=1 13200=1",
    "26201=2",  // JPEG 2000, which version 2 did not have
    "4013=2",   // an empty entry, likewise
    "7305=-1",
};
// or have other findings.
constexpr const char* kDifferent[] = {
    "7307=1 7308=5",  // any number was portrait; today an unknown one is the usual orientation
    "38020=1 38021=2.5 38026=1 38033=1 38034=1 38032=7",  // an unknown severity was none; today it is a warning
    "25000=1 25001=150 38070=1",  // a second limit replaced the first of a warning; today each has its own finding
};

// Looks for plain text and knows nothing of keys. A part with two settings is found just where
// they stand side by side in the same order, and "26201=2" would also be found in "26201=20".
bool HasPartOf(const std::string& keys, std::span<const char* const> parts) {
  return std::ranges::any_of(parts, [&](const char* part) { return keys.find(part) != std::string::npos; });
}

// The place is the file and line of the row, which a failure shows so that the setting can be
// found among many.
struct OldCase {
  std::string place, keys;
};

// Turns "items/pages.txt" into "pages". The return relies on the implicit conversion of a path to
// its native string, which is a std::string on POSIX systems.
std::string GetStem(const std::string& path) { return std::filesystem::path(path).stem(); }

// The settings that the items of that file import.
std::vector<OldCase> FindOldCases(const std::string& path) {
  // Settings come from two sources: first the rows of the file itself whose second column begins
  // with "old ", then the rows of the shared file whose first column is the name of this one
  // without folder and ending.
  std::vector<OldCase> cases;
  for (const CaseRow& row : ReadCaseRows(ReadTestFile(GPathName(GetSourcePath(path))))) {
    // The size is tested before the column is read, as rows may have fewer columns. "old 1005=1
    // 8000=1" loses its first four characters and leaves the keys.
    if (row.columns.size() > 1 && row.columns[1].starts_with("old ")) {
      cases.push_back({path + ':' + std::to_string(row.line), row.columns[1].substr(4)});
    }
  }
  // Here a row whose first column matches must also have a second one, which is taken as the keys
  // without a further test.
  for (const CaseRow& row : ReadCaseRows(ReadTestFile(GPathName(GetSourcePath(kMoreSettings))))) {
    if (row.columns[0] == GetStem(path)) {
      cases.push_back({std::string(kMoreSettings) + ':' + std::to_string(row.line), row.columns[1]});
    }
  }
  return cases;
}

// The second column of a row is taken as a page if there is a third one and its first word is not
// one of those that mark other kinds of rows. A column without a space is compared whole. The set
// makes a page that several rows share run just once.
std::set<std::string> FindPages(const std::string& path) {
  static const std::set<std::string> kNoPages = {"describe", "visitors", "compare", "old"};
  std::set<std::string> pages;
  for (const CaseRow& row : ReadCaseRows(ReadTestFile(GPathName(GetSourcePath(path))))) {
    if (row.columns.size() < 3 || kNoPages.contains(row.columns[1].substr(0, row.columns[1].find(' ')))) continue;
    pages.insert(row.columns[1]);
  }
  return pages;
}

// The parameter is the path of one case file, so each file becomes a test of its own.
class OldSettings : public testing::TestWithParam<std::string>, public ProfileBench {
 protected:
  OldSettings() { InstallFontFolder("/usr/share/fonts/truetype/liberation"); }

  // The findings, in an order of their own as the profiles run their items in different ones, and the fixed file.
  // Without what no two runs have in common.
  std::string Run(const std::string& page, GmProfile& profile) {
    // Removes PDF dates, XMP dates, uuids and the /ID of the trailer, which differ from one save
    // to the next. It is static because building a regular expression is slow and Run is called
    // for each pair of setting and page.
    static const std::regex kOwn(R"(D:\d{14}[-+'\dZ]*|\d{4}-\d\d-\d\dT[-+:.\dZ]*|uuid:[-\da-fA-F]*|/ID\s*\[[^\]]*\])");
    // Opens the page anew for each run, since fixes change the document and a second run would
    // otherwise find it repaired.
    const std::unique_ptr<GODocument> document = Open(TestPdf(page));
    RunResult result = RunVisitors(*document, Compile(profile));
    std::ranges::sort(result.findings);
    // The saved file joins the comparison just when something was changed. Findings alone would
    // not show that two fixes of the same problem wrote different content.
    const std::string file = result.changes > 0 ? "\n" + ReadTestFile(Save(*document)) : "";
    return std::regex_replace(result.GetText() + file, kOwn, "");
  }
};

// Both roads lead to the same findings: the old settings as they are, and as the items of today that they become.
TEST_P(OldSettings, FindTheSameAfterTheirUpgrade) {
  for (const OldCase& each : FindOldCases(GetParam())) {
    // Each setting is tried twice, the second time with 2000=1, which switches the fixes off. Then
    // a fix and the check that stands in for it both have to survive the upgrade.
    for (const char* others : {" 2001=1", " 2000=1 2001=1"}) {
      const testing::ScopedTrace place("", 0, each.place + ": " + each.keys + others);
      // Both profiles start from the same keys. One must stay as it is, because the upgrade works
      // in place.
      const GmAcquiredProfile old, upgraded;
      SetOldKeys(*old.GetProfile(), each.keys + others);
      SetOldKeys(*upgraded.GetProfile(), each.keys + others);
      ASSERT_TRUE(GpetUpgradeProfileToVersion3(*upgraded.GetProfile()));
      const bool isRefused = HasPartOf(each.keys, kRefused), hasFixes = !GmtIsOldKeySet(*old.GetProfile(), 2000);
      // The parts that are refused also include settings of fixes, which may no longer matter when
      // fixes are off. So a refused setting is asked about just while fixes are on, and the others
      // are asked about both times.
      if (!isRefused || hasFixes) {
        EXPECT_EQ(GmtIsOldProfileConvertible(*old.GetProfile(), true), !isRefused);
      }
      // The upgrade itself must succeed even for these, but their findings are known to differ or
      // can't be had, so there is nothing to compare.
      if (isRefused || HasPartOf(each.keys, kDifferent)) continue;
      // An exception ends the pages of this setting and is reported as a failure, and the next
      // setting is still tried. Without the catch one bad page would hide the results of the rest
      // of the file.
      try {
        for (const std::string& page : FindPages(GetParam())) {
          EXPECT_EQ(Run(page, *old.GetProfile()), Run(page, *upgraded.GetProfile())) << page;
        }
      } catch (const std::exception& exception) {
        ADD_FAILURE() << exception.what();
      }
    }
  }
}

// The test is named after the file, so GoogleTest needs the names to be unique and made of
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, OldSettings, testing::ValuesIn(FindCaseFiles(kItemCases)),
                         [](const auto& file) { return GetStem(file.param); });

class OldProfiles : public testing::Test, public ProfileBench {};

TEST_F(OldProfiles, WhatHasNoEquivalentIsRefusedAndLeavesNothingBehind) {
  using enum GpetCompileResult;
  // An unknown value is lossy just while it has an effect: 7000=7 is refused with 1004=1 and
  // 7001=1, but compiles once either of them is 0. Likewise 37229=2 is refused with 39000=4 and
  // accepted with 39000=5. A release after 2.15 is not usable, and version 0.5 is not known at
  // all.
  const struct {
    const char* keys;
    std::int32_t major, minor;
    GpetCompileResult result;
  } kCases[] = {
      {"1004=1 7001=1 7000=7", 2, 15, kLossy},
      {"1004=1 7001=0 7000=7", 2, 15, kCompiled},
      {"1004=0 7001=1 7000=7", 2, 15, kCompiled},
      {"1002=1 5005=1 5006=2", 2, 15, kLossy},
      {"1028=1 37000=1 37200=1 39000=4 37213=1 37214=2", 2, 15, kLossy},
      {"1028=1 37000=1 37200=1 39000=4 37225=1 37229=2", 2, 15, kLossy},
      {"1028=1 37000=1 37200=1 39000=5 37225=1 37229=2", 2, 15, kCompiled},
      {"1035=1 40200=1 40203=1 40213=1 40214=2", 2, 15, kLossy},
      {"1035=1 40200=1 40203=1 40216=1 40217=2", 2, 15, kLossy},
      {"1035=1 40200=1 40203=1 40213=1 40214=1 40216=1 40217=1 40218=7", 2, 15, kCompiled},
      {"1005=1 8000=1", 2, 16, kNotUsable},
      {"1005=1 8000=1", 2, 15, kCompiled},
      {"1005=1 8000=1", 0, 5, kUnknownVersion},
  };
  for (const auto& each : kCases) {
    const GmAcquiredProfile file;
    SetOldKeys(*file.GetProfile(), each.keys);
    file.GetProfile()->SetVersion(each.major, each.minor);
    GOVTable table;
    EXPECT_EQ(GmtConvertProfileByVersion(table, *file.GetProfile()), each.result) << each.keys;
    // The table must be empty after each result but kCompiled. Otherwise a caller could run the
    // part of the checks that was built before the refusal and take it for the whole profile.
    EXPECT_EQ(table.GetCount() > 0, each.result == kCompiled) << each.keys;
  }
}

TEST_F(OldProfiles, ASettingThatIsNoTextIsNotSwitchedOff) {
  // In PDF syntax (1) is a string and a bare 1 is a number. An old key with a number can't be read
  // as a setting, and taking it as off would silently drop the check, so the profile is refused.
  for (const auto& [data, isFine] : {std::pair("/1005(1)/8000(1)", true), {"/1005(1)/8000 1", false}}) {
    const GmAcquiredProfile old(WriteStoredProfile(data, "/Version 2.015"));
    EXPECT_EQ(GmtIsOldProfileConvertible(*old.GetProfile(), true), isFine) << data;
  }
}

TEST_F(OldProfiles, SigningOffStaysForbiddenAfterTheUpgrade) {
  // With 38100=1 the check loses "signoff" from its description. The same text is expected before
  // and after the upgrade, as a lost key would let users sign off an error that the old profile
  // did not let them pass.
  for (const auto& [key, found] : {std::pair("", "Select all, GOVCheckNumPages error signoff"),
                                   {" 38100=1", "Select all, GOVCheckNumPages error"}}) {
    const GmAcquiredProfile old;
    SetOldKeys(*old.GetProfile(), std::string("1005=1 8003=1 8006=1 8101=1 100031=1") + key);
    EXPECT_EQ(DescribeTable(Compile(*old.GetProfile())), found);
    ASSERT_TRUE(GpetUpgradeProfileToVersion3(*old.GetProfile()));
    EXPECT_EQ(DescribeTable(Compile(*old.GetProfile())), found);
  }
}

TEST_F(OldProfiles, SettingsOfEarlyReleasesCountToo) {
  const GmAcquiredProfile old;
  SetOldKeys(*old.GetProfile(), "1027=1 30000=1 30100=1");
  // The same keys mean nothing at the version of a new profile but a check at 2.0, so the version
  // must be looked at before the keys. The second call adds 2100=0 to the keys already there.
  EXPECT_EQ(DescribeTable(Compile(*old.GetProfile())), "");
  SetOldKeys(*old.GetProfile(), "2100=0");
  old.GetProfile()->SetVersion(2, 0);
  EXPECT_EQ(DescribeTable(Compile(*old.GetProfile())), "Select all, GOVCheckPS error");
}

TEST_F(OldProfiles, PDFXLeavesOutWhatItAsksForItself) {
  // Each description includes the same PDF/X keys, so a difference between two of them comes from
  // the added keys alone.
  const auto describe = [](const std::string& keys) {
    const GmAcquiredProfile old;
    SetOldKeys(*old.GetProfile(), "1028=1 1029=1 37000=1 39000=4 " + keys);
    return DescribeTable(Compile(*old.GetProfile()));
  };
  // Five checks that PDF/X makes anyway must add nothing to the table, or their problems would be
  // reported twice.
  EXPECT_EQ(describe("31000=1 31001=1 31003=1 31013=1 31018=1"), describe(""));
  EXPECT_NE(describe("31018=1 31211=1"), describe(""));  // a repair of annotations
}

// Also after their upgrade, on pages that show it.
TEST_F(OldProfiles, RepairWhatTheirKeysName) {
  // The function runs from 1 at input 0 to 0 at input 1, so it inverts: gray 0.2 becomes 0.8. The
  // first cases use this to tell a transfer function that was applied, which leaves "0.8 g", from
  // one that was just removed, which leaves "0.2 g".
  const std::string inverted =
      "/G gs 0.2 g 0 0 9 9 re f & obj 10 <</FunctionType 2/Domain[0 1]/C0[1]/C1[0]/N 1>> & res ExtGState "
      "/G<</TR 10 0 R>>";
  const std::string fogra =
      " & root /OutputIntents[<</S/GTS_PDFX/OutputConditionIdentifier(FOGRA39)/RegistryName(http://www.color.org)>>]";
  // x ends in an open "39000=" and needs a digit from the case, while a is complete and can stand
  // alone.
  const std::string x = "1028=1 37000=1 37200=1 39000=", a = "1035=1 40200=1 40203=1 40202=1 ";
  // The image dictionary is left open here, so that a case can add its own entry. It must then
  // close the dictionary and give the data, a single byte for one gray pixel of 8 bits.
  const std::string pattern =
      "/Pattern cs /T0 scn 0 0 9 9 re f & pattern /I Do & res XObject /I 11 0 R & stream 11 "
      "<</Subtype/Image/BitsPerComponent 8/Width 1/Height 1/ColorSpace/DeviceGray";
  // Each row has the keys, the page and what the saved file must have or lack, with conditions
  // joined by &. In the last row the page of 200 by 200 has to fit into 90 by 110. The smaller
  // factor counts, 90 / 200 = 0.45, and the height left over is split: (110 - 90) / 2 = 10.
  // Scaling for the width and again for the height would give another matrix.
  const struct {
    std::string keys, page, after;
  } kCases[] = {
      {x + "0 37239=1 37240=1", inverted, "has 0.8 g & lacks /TR"},
      {x + "0 37240=1", inverted, "has 0.8 g & lacks /TR"},
      {x + "0 37239=1", inverted, "has 0.2 g & lacks /TR"},
      {a + "40252=1 40253=1", inverted, "has 0.8 g & lacks /TR"},
      {x + "3 37208=1 37248=sRGB.icc", "1 0 0 rg 0 0 9 9 re f" + fogra, "has /DefaultRGB"},
      {x + "3 37209=1 37249=sRGB.icc", "1 0 0 rg 0 0 9 9 re f" + fogra, "has /DefaultRGB"},
      {a + "40218=1 40205=fogra39.icc", "0 0 0 1 k 0 0 9 9 re f", "has /DestOutputProfile"},
      {a + "40204=0 40205=fogra39.icc", "0 0 0 1 k 0 0 9 9 re f", "lacks /DestOutputProfile"},
      {x + "3", pattern + "/OPI<</2.0<</F(a.tif)>>>>>> a", "lacks /OPI"},
      {a, pattern + "/OPI<</2.0<</F(a.tif)>>>>>> a", "lacks /OPI"},
      {x + "0 37246=1", "/Pattern cs /T0 scn 0 0 9 9 re f & pattern /G gs 0 0 5 5 re f & res ExtGState /G<</ca 0.5>>",
       "lacks /ca"},
      {x + "3 1025=1 28000=1 28002=1 28200=1",  // comments go, and are not printed instead
       "annot /Subtype/Stamp/F 4/AP<</N 12 0 R>>/Rect[0 0 9 9] & stream 12 <</Subtype/Form/BBox[0 0 9 9]>> 0 0 7 7 re "
       "f",
       "lacks 0 0 7 7 re"},
      {x + "2 37237=1 1019=1 22005=1 22200=1 9295=1 9298=1 9302=sRGB.icc 9303=sRGB.icc 9304=fogra39.icc "
           "9305=fogra39.icc",  // black ink with a profile
       "/I cs 0 0 0 1 sc BT /F1 9 Tf (a) Tj ET & res ColorSpace /I[/ICCBased 11 0 R] & stream 11 <</N 4>> x",
       "has /Separation /Black"},
      {"1022=1 25002=1 25003=200 38072=1 38073=100 25200=1 25201=72",  // above both limits
       "/I Do & res XObject /I 11 0 R & stream 11 <</Subtype/Image/Filter/ASCIIHexDecode/BitsPerComponent 8/Width 4"
       "/Height 4/ColorSpace/DeviceGray>> 10203040 10203040 10203040 10203040>",
       "has /Width 1"},
      {"9295=1 9298=1 9302=sRGB.icc 9304=fogra39.icc 9305=fogra39.icc 1008=1 11001=1 11201=1",  // no mix of inks
       "/C cs 0 sc 0 0 9 9 re f & res ColorSpace /C[/CalGray<</WhitePoint[.95 1 1.09]>>]", "has 0 0 0 1 k"},
      {"9295=1 9298=1 9302=sRGB.icc 9304=fogra39.icc 9305=fogra39.icc 1008=1 11000=1 11200=1 1010=1 13000=1 13200=1",
       "1 0 0 rg 0 0 9 9 re f", "has /ICCBased & has /N 4"},  // no RGB with a profile
      {"1003=1 6000=1 6001=1 6200=1 6201=2 6202=1 38050=1 38052=1",
       "0 0 9 9 re f & page /MediaBox[10 10 200 200]/CropBox[0 0 100 100]/TrimBox[-20 -20 99 99]",
       "has /MediaBox [0 0"},
      {x + "0 37241=1 1004=1 7003=1 7004=300 7005=250 7309=1", "0 0 9 9 re f", "page/TrimBox = [0 0 300 250]"},
      {"1004=1 7006=1 7007=90 7008=30 7311=1 7009=1 7010=110 7312=1",  // scaled once
       "0 0 200 200 re f", "page/MediaBox = [0 0 90 110] & has 0.45 0 0 0.45 0 10 cm"},
  };
  for (const auto& each : kCases) {
    // Runs each case with the old keys and again after the upgrade. Both must meet the same
    // condition, so a failure in one of them tells which way is at fault.
    for (const bool upgrades : {false, true}) {
      const testing::ScopedTrace place("", 0, each.keys + (upgrades ? ", upgraded" : ""));
      const GmAcquiredProfile file;
      SetOldKeys(*file.GetProfile(), each.keys);
      if (upgrades) {
        ASSERT_TRUE(GpetUpgradeProfileToVersion3(*file.GetProfile()));
      }
      const TestPdf before(each.page);
      const std::unique_ptr<GODocument> document = Open(before);
      RunVisitors(*document, Compile(*file.GetProfile()));
      CompareSavedFile(*this, before, Save(*document), each.after);
    }
  }
}

// Version 1 has no check beside a fix that would tell what is left.
TEST_F(OldProfiles, Version1AlsoRepairsWhatLiesInPatterns) {
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  // The font is named but has no font file in the page, so the fix depends on the folder installed
  // above.
  const std::string font = "BT /L 9 Tf (a) Tj ET & res Font /L<</Subtype/TrueType/BaseFont/LiberationSans>>";
  // One graphics state holds the four entries TR, HT, BG and UCR. Each setting must still report
  // exactly one finding, which shows that it looks at its own entry and not at those beside it.
  const std::string state =
      "/G gs /Im0 Do & res ExtGState /G<</TR 10 0 R/HT 11 0 R/BG 10 0 R/UCR 10 0 R>>"
      " & obj 10 <</FunctionType 2/Domain[0 1]/C0[1]/C1[0]/N 1>>"
      " & obj 11 <</HalftoneType 1/Frequency 60/Angle 45/SpotFunction/Round>>";
  const struct {
    std::string setting, content;
  } kCases[] = {{"13100", font},  {"13101", font},  {"17005", state},
                {"17007", state}, {"17009", state}, {"17011", state}};
  for (const auto& each : kCases) {
    const GmAcquiredProfile check, fix;
    for (const auto& [file, value] : {std::pair(&check, "=2"), {&fix, "=4"}}) {
      // 14503=1 switches off what a profile of version 1 checks by default, as those findings
      // would disturb the count below. The value 2 makes the setting a check and 4 makes it a fix.
      SetOldKeys(*file->GetProfile(), "14503=1 " + each.setting + value);
      file->GetProfile()->SetVersion(1, 0);
    }
    // The page itself just fills an area with the pattern, so the problem lies nowhere but inside
    // the pattern. One document goes through three runs: the check finds it once, the fix repairs
    // it, and the check then finds nothing.
    const std::unique_ptr<GODocument> document =
        Open("/Pattern cs /T0 scn 0 0 99 99 re f & pattern <</BBox[0 0 99 99]>> " + each.content);
    EXPECT_EQ(RunVisitors(*document, Compile(*check.GetProfile())).findings.size(), 1u) << each.setting;
    RunVisitors(*document, Compile(*fix.GetProfile()));
    EXPECT_EQ(RunVisitors(*document, Compile(*check.GetProfile())).GetText(), "") << each.setting;
  }
}

// Early releases left the output intent to the library.
TEST_F(OldProfiles, PDFAGetsTheOutputIntentOfTheLibrary) {
  const GmAcquiredProfile old;
  // No key names an output profile, so the one in the saved file can't come from the settings.
  SetOldKeys(*old.GetProfile(), "1035=1 40200=1 40202=1 40203=1");
  old.GetProfile()->SetVersion(2, 13);
  const std::unique_ptr<GODocument> document = Open(TestPdf("0 0.5 0 0 k 0 0 9 9 re f"));
  // The run must not complain about a missing output intent either, since it adds one itself.
  EXPECT_EQ(RunVisitors(*document, Compile(*old.GetProfile())).GetText().find("Output Intent is missing"),
            std::string::npos);
  CompareSavedFile(*this, TestPdf(""), Save(*document), "has /DestOutputProfile & has (FOGRA39) & lacks CGATS");
}

// A list that begins with a check works on all objects, whatever the fix before it has left selected.
TEST_F(OldProfiles, EmbeddedListsSelectForThemselves) {
  const GmAcquiredProfile old;
  SetOldKeys(*old.GetProfile(), "1034=1 1018=1 21001=1 21201=1 2001=1");
  const GPathName list = folder_ / "list.nra";
  // The list has one action, which reports a document of fewer than 3 pages. It takes the finding
  // on the test page as proof that the list ran on the whole document.
  WriteMutatorFile("actions List\n1163 CompareOperator=5 NumOfPages=3", "", list.GetNative());
  ASSERT_TRUE(old.GetProfile()->InsertEmbeddedActionList(GmProfile::kOldChecks, 0, list));
  EXPECT_EQ(RunVisitors(*Open(TestPdf("")), Compile(*old.GetProfile())).GetText(), "Number of pages is less than 3");
}

TEST_F(OldProfiles, EmbeddedChecksSeeWhatAllFixesHaveMade) {
  const GmAcquiredProfile old;
  SetOldKeys(*old.GetProfile(), "1034=1 1028=1 37000=1 39000=2 37200=1 37234=1");
  const GPathName list = folder_ / "list.nra";
  WriteMutatorFile("actions List\n1135 error\n1136 error", "", list.GetNative());
  ASSERT_TRUE(old.GetProfile()->InsertEmbeddedActionList(GmProfile::kOldChecks, 0, list));
  // The page is painted in RGB and the fixes convert it. A list that ran before them would report
  // RGB, so that finding must be absent. The one for CMYK must be there, which also shows that the
  // list ran at all.
  const std::string text = RunVisitors(*Open(TestPdf("1 0 0 rg 0 0 9 9 re f")), Compile(*old.GetProfile())).GetText();
  EXPECT_EQ(text.find("RGB color is used"), std::string::npos) << text;
  EXPECT_NE(text.find("CMYK color is used"), std::string::npos) << text;
}

// A setting that leaves a selection behind, or takes one over, would change what another reports.
TEST_F(OldProfiles, EachSettingReportsWhatItReportsAlone) {
  // Opens a new document for each profile, so that no run sees what another has left. Sorted
  // findings are what the comparison at the end needs.
  const auto find = [&](GmProfile& profile) {
    std::vector<std::string> findings = RunVisitors(*Open(TestPdf(kOffendingPage)), Compile(profile)).findings;
    std::ranges::sort(findings);
    return findings;
  };
  std::map<std::string, std::string> values;
  for (const std::string& file : FindCaseFiles(kItemCases)) {
    for (const OldCase& each : FindOldCases(file)) {
      if (HasPartOf(each.keys, kRefused) || each.keys.find('(') != std::string::npos) continue;
      std::istringstream words(each.keys);
      // emplace keeps the first value met for a key and ignores later ones, so each key has one
      // value even if the cases give it several.
      for (std::string word; words >> word;) values.emplace(word.substr(0, word.find('=')), word);
    }
  }
  // Collects the checks alone, by their item key. Fixes are left out as they would change the page
  // for the checks that follow, and rows without an item have no key to switch.
  std::set<std::string> items;
  for (const GmtOldRows& rows : GmtGetOldRows()) {
    for (const GmtOldRow& row : rows) {
      if (!row.IsFix() && row.item != kNoOldKey) items.insert(std::to_string(row.item));
    }
  }
  std::string settings, off;
  for (const auto& [key, word] : values) settings += word + ' ';
  for (const std::string& item : items) off += item + "=0 ";
  // Standards have checks of their own, those of names are several in one row, and the last is part of another check.
  const std::string never = " 2000=1 37000=0 40200=0 1012=0 1016=0 35001=0";

  std::vector<std::string> alone, differences;
  std::string on;
  for (const std::string& item : items) {
    const GmAcquiredProfile one;
    // The order matters, since a later word replaces an earlier one with the same key. First come
    // the values with whatever items they switch on, then all items are switched off, then one is
    // switched on, and what must stay off comes last.
    SetOldKeys(*one.GetProfile(), settings + off + item + "=1" + never);
    const std::vector<std::string> findings = find(*one.GetProfile());
    alone.insert(alone.end(), findings.begin(), findings.end());
    on += item + "=1 ";
  }
  // Each list in it was sorted, but the joined one is not, and set_symmetric_difference needs both
  // ranges sorted.
  std::ranges::sort(alone);
  const GmAcquiredProfile all;
  SetOldKeys(*all.GetProfile(), settings + on + never);
  // Repeated findings count: one that the single runs give twice and the joint run once remains as
  // a difference. Whatever is left shows both lost and additional findings in the failure message.
  std::ranges::set_symmetric_difference(find(*all.GetProfile()), alone, std::back_inserter(differences));
  EXPECT_EQ(differences, std::vector<std::string>());
  // Guards against a test that passes because nothing was found, as two empty lists would have no
  // difference.
  EXPECT_GT(alone.size(), 50u);
}

TEST_F(OldProfiles, EverySettingIsTried) {
  // Holds the profiles through pointers, so that each stays in its place while the list grows.
  std::vector<std::unique_ptr<GmAcquiredProfile>> tried;
  for (const std::string& file : FindCaseFiles(kItemCases)) {
    for (const OldCase& each : FindOldCases(file)) {
      tried.push_back(std::make_unique<GmAcquiredProfile>());
      SetOldKeys(*tried.back()->GetProfile(), each.keys);
    }
  }
  // Several rows may share a group and item; the set names such a pair once and in order.
  std::set<std::pair<std::int32_t, std::int32_t>> missing;
  for (const GmtOldRows& rows : GmtGetOldRows()) {
    for (const GmtOldRow& row : rows) {
      // A row counts as tried if at least one setting switches it on by itself. Fixes are included
      // here, unlike in the test above, so a new row of either kind fails until a case file or the
      // file of more settings has it.
      const bool isTried =
          std::ranges::any_of(tried, [&](const auto& profile) { return row.IsOn(GmtOldKeys(*profile->GetProfile())); });
      if (!isTried) missing.insert({row.group, row.item});
    }
  }
  // Prints the gap in the form of a setting, such as "1005=1 8000=1", ready to be used as the keys
  // of a new case.
  for (const auto& [group, item] : missing) ADD_FAILURE() << group << "=1 " << item << "=1";
}

}  // namespace
