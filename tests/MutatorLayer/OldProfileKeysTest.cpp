/*
 * Tests what becomes of stored profiles that hold their settings as numbered old keys, without
 * running them on a document. Each case writes profiles from a short text of key=value words and
 * loads them, then upgrades one in place and reads keys back, or compares two of them. The upgrade
 * tables lead from the releases of version 2 to its last keys and from version 1 to version 2.
 * Comparison has a direction: the first profile is asked whether it covers the second. The last
 * test sets the visitors built directly from PDF/X and PDF/A keys against those of the upgraded
 * profile.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/old/GmtOldKeys.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/old/GmtStandardsSets.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/SourceFolder.h"

namespace {

class OldProfileKeys : public testing::Test, public ProfileBench {
 protected:
  // From "1005=1 8003=1", a profile of that version.
  GPathName Write(const std::string& keys, const std::string& version) {
    // The words become dictionary entries with text values: "1005=1 8003=1" gives
    // /1005(1)/8003(1). A value can't hold a plain space, since the word would end there; a case
    // that needs one writes the PDF escape \040 instead.
    std::string data;
    std::istringstream words(keys);
    for (std::string word; words >> word;) {
      const std::size_t middle = word.find('=');
      data += "/" + word.substr(0, middle) + "(" + word.substr(middle + 1) + ")";
    }
    return WriteStoredProfile(data, "/Version " + version);
  }
  // The keys that the expectation names, as they are.
  static std::string Read(const GmProfile& profile, const std::string& expected) {
    // Keeps the order of the expected words and takes just the key from each, so that found and
    // expected can be compared as one string. A key that is not set reads as empty text, so an
    // expectation such as "1028=" demands that the key is absent or empty.
    std::string found;
    std::istringstream words(expected);
    for (std::string word; words >> word;) {
      const std::string key = word.substr(0, word.find('='));
      const std::string text = profile.GetOldKeyString(std::stoi(key)).ToUTF8();
      found += (found.empty() ? "" : " ") + key + "=" + text;
    }
    return found;
  }
  // Asks in one direction: "covers" means that the first profile is at least as strict as the
  // second. Equal profiles give "same" because that is looked at first, and "no" also comes out
  // when just the second covers the first.
  std::string Compare(const std::string& first, const std::string& second, const std::string& version = "2.015") {
    const GmAcquiredProfile a(Write(first, version)), b(Write(second, version));
    const GpetProfileComparison result = GpetCompareProfiles(*a.GetProfile(), *b.GetProfile());
    return result.same ? "same" : result.covers ? "covers" : "no";
  }
};

// The keys in after are those to look up, not the whole content of the upgraded profile, so a key
// that is missing there goes unchecked. A test that writes its cases in one fixed version leaves
// version empty.
struct UpgradedKeys {
  const char *version, *before, *after;
};

TEST_F(OldProfileKeys, EachReleaseOfVersion2GetsTheKeysOfTheLast) {
  // The release decides how a key is taken over: 1027=1 with 30000=1 sets 1028 and 31000 when it
  // comes from version 2, but leaves both empty when it comes from 2.003. The value of 2100 counts
  // as well: 39001=7 turns into 0 in the row with 2100=10 and stays 7 in the one with 2100=9.
  const UpgradedKeys kCases[] = {
      {"2", "1027=1 30000=1 30001=1", "1028=1 1029=1 31000=1 31001=1 2100=15"},
      {"2.003", "1027=1 30000=1 28012=1", "1028= 31000= 34010=1 34004=1"},
      {"2", "30201=1 30202=1", "31202=1 31200=0"},
      {"2", "2100=5 25001=-80 25003=20", "38071=1 38073=0 9311=1 40253=1"},
      {"2.014", "2100=5", "40253= 40218=0 8008=2"},
      {"2.015", "2100=15 9311=0", "9311=1 40218= 14038=-1"},
      {"2.015", "14016=1 14021=1", "14038="},
      {"2.015", "2100=10 39001=7 39002=5", "39001=0 39002=5"},
      {"2.015", "2100=9 39001=7", "39001=7"},
      {"2", "2100=9", "38015=1"},
      {"2.01", "38015=0", "38015=0"},  // whoever knew the key has chosen
      {"2.015", "35004=Mine 35006=RGB 30204=2", "35004=Mine 35005= 35006=RGB 35007=OF-COM-PO-P2-F60 35009=CMYK"},
      {"2.015", "30204=9", "35007=CGATS"},
  };
  for (const UpgradedKeys& each : kCases) {
    const GmAcquiredProfile file(Write(each.before, each.version));
    ASSERT_TRUE(GmtUpgradeOldKeys(*file.GetProfile()));
    // The text found is cut to the length of the expected one, so the last value need only begin
    // as expected: 35007=CGATS accepts a longer name. Values before it must match whole, as a
    // longer one would shift what follows.
    EXPECT_EQ(Read(*file.GetProfile(), each.after).substr(0, std::string(each.after).size()), each.after);
    // The upgrade must neither mark the profile as modified nor touch its date of change. Starting
    // from the current time means that a call that left the date as it was would not pass for the
    // stored year.
    GDateTime date = GDateTime::Now();
    EXPECT_TRUE(!file.GetProfile()->IsModified() && file.GetProfile()->GetLastChanged(date) && date.GetYear() == 2024);
  }
  // The upgrade inside version 2 ends at 2.015: a later release and other major versions are
  // refused with false. The temporary profile lives until the end of the full expression, so the
  // reference stays valid during the call.
  for (const char* version : {"2.016", "1", "3"}) {
    EXPECT_FALSE(GmtUpgradeOldKeys(*GmAcquiredProfile(Write("", version)).GetProfile())) << version;
  }
}

TEST_F(OldProfileKeys, Version1BecomesVersion2) {
  // An empty profile of version 1 is not without checks: the first row shows that it gets 1009=1
  // and 12000=1, and the second that 14503=1 takes them away. Numbers may have a decimal comma,
  // and one key may hold two: 12012 with "595,3 841,9" is split into 7004=595.3 and 7005=841.9.
  const UpgradedKeys kCases[] = {
      {"", "", "2002=1 1000= 3000= 8003= 22005= 1009=1 12000=1 12200=1 2001="},
      {"", "14503=1", "1009= 12000="},
      {"", "11000=3 11001=2", "1000=1 3000=1 3001=0 3002=5 3003=1 3100=1 11000= 11001="},
      {"", "11003=2 11004=1", "3008=1 3009=0 3102=0"},
      {"", "12000=4", "8000=1 8100=1 8200=1 2001=1"},
      {"", "12010=2", "1027=1 30000=1 30100=0 30200="},
      {"", "12004=3 12005=1 12007=1", "7000=0 7001=1 7200=1 7003="},
      {"", "12004=3 12005=2", "7003=1 7202=0 7309="},
      {"", "13000=2 200000=Arial 200001=Helvetica 200004=A 200005=B", "19000=1 19001=Arial 19201=Helvetica 19004="},
      {"", "13100=1 13101=2 13102=3", "21001=1 21101=0 21002=1 21003= 21000= 1034=1"},
      {"", "13100=1 13101=1 13102=3", "21001=1 21101=1 21002=1 21003=1 1034="},
      {"", "13104=3 13105=2", "21006=1 21007=0 21102=1"},
      {"", "13104=3 13105=1", "21007=1"},
      {"", "13104=4 13105=2", "21007=1 21203=1"},
      {"", "13500=2 13501=12.50", "22000=1 22001=12.5 22100=0"},
      {"", "13500=2 13501=12,5", "22001=12.5"},
      {"", "12011=3 12012=595,3\\040841,9", "7004=595.3 7005=841.9"},
      {"", "14014=2 14015=3", "16008=1 16010=2 16013=2 16205="},
      {"", "14500=3 14501=4", "12007=1 12008=3 12009=4 12011=1 12103=1 12100=1"},
      {"", "15000=2 15001=0 15004=3 15005=300", "25001=9 25005=300 25101=1"},
      {"", "15012=3 15013=3", "1024=1 27001=1 27002=2 27101=1"},
      {"", "17004=2 17006=1 17007=3 17009=4 17010=4 17011=4",
       "16000=1 16001=0 16002=1 16003=1 16007=1 16204=1 16005=2 2001=1"},
  };
  for (const UpgradedKeys& each : kCases) {
    const GmAcquiredProfile file(Write(each.before, "1"));
    ASSERT_TRUE(GmtUpgradeVersion1Keys(*file.GetProfile()));
    EXPECT_EQ(file.GetProfile()->GetMajorVersion(), 2);
    // Compares whole strings here, so a trailing "2001=" demands an empty value, unlike the
    // comparison by beginning in the test above.
    EXPECT_EQ(Read(*file.GetProfile(), each.after), each.after) << each.before;
  }
}

TEST_F(OldProfileKeys, AProfileCoversWhatIsLaxer) {
  // The result says whether the first profile covers the second. A group key without an item
  // checks nothing, so "1005=1" is the same as an empty profile. Limits count by their effect:
  // 22001=9 covers 22001=8.5 but not the reverse. Different keys may also mean one thing, as
  // 8004=2 with 8008=2 equals 8004=1, and 24002=50 equals 24002=45.
  const struct {
    const char *first, *second, *result;
  } kCases[] = {
      {"", "1005=1", "same"},
      {"1005=1 8000=1", "", "covers"},
      {"1005=1 8000=1", "8000=1", "covers"},
      {"", "1005=1 8000=1", "no"},
      {"1005=1 8000=1 8100=1", "1005=1 8000=1", "covers"},
      {"1005=1 8000=1", "1005=1 8000=1 8100=1", "no"},
      {"1005=1 8003=1 8101=1 100031=1 38100=1", "1005=1 8003=1 8101=1 100031=1", "covers"},  // no error is accepted
      {"1005=1 8003=1 8101=1 100031=1", "1005=1 8003=1 8101=1 100031=1 38100=1", "no"},
      // One that does not know how to report never runs.
      {"1005=1 8000=1 8100=2", "1005=1 8000=1", "no"},
      {"1005=1 8000=1 8001=1", "1005=1 8000=1 8001=0", "covers"},  // a page is empty there sooner
      {"1005=1 8000=1", "1005=1 8000=1 8001=1 8002=1", "no"},
      {"1005=1 8000=1 8001=1 8002=1", "1005=1 8000=1 8001=1", "no"},
      {"1005=1 8003=1 8005=1 8006=5", "1005=1 8003=1 8006=5", "covers"},
      {"1005=1 8003=1 8004=2 8008=4", "1005=1 8003=1 8004=2 8008=2", "covers"},
      {"1005=1 8003=1 8004=2 8008=2", "1005=1 8003=1 8004=1", "same"},
      {"1005=1 8003=1 8004=1", "1005=1 8003=1 8004=2 8008=4", "no"},
      {"1035=1 40200=1", "", "covers"},
      {"1035=1 40200=1 40202=2", "1035=1 40200=1 40202=1", "no"},
      {"1015=1 18005=1 18006=1 18007=Agfa", "1015=1 18005=1 18007=Monotype", "no"},  // some fonts are from both
      {"1019=1 22000=1 22001=9", "1019=1 22000=1 22001=8.5", "covers"},
      {"1019=1 22000=1 22001=8.5", "1019=1 22000=1 22001=9", "no"},
      {"1021=1 24000=1", "1021=1 24000=1 24001=1 24002=50", "covers"},
      {"1021=1 24000=1 24001=1 24002=50", "1021=1 24000=1", "no"},  // it allows just 45 degrees
      {"1021=1 24000=1 24001=1 24002=50", "1021=1 24000=1 24001=1 24002=45", "same"},
      {"1022=1 25000=1 25001=300 38070=1", "1022=1 25000=1 25001=300", "covers"},
      {"1023=1 26013=1 26014=5.5", "1023=1 26013=1 26014=5.2", "no"},
      {"1001=1 4000=1 4002=Report", "1001=1 4000=1 4002=Final,Report", "no"},
      {"1001=1 4000=1 4002=Report", "1001=1 4000=1 4002=FinalReport", "covers"},
      {"1002=1 5000=1 5004=1", "1002=1 5000=1 5002=1 34001=1", "covers"},
      {"1004=1 7000=1", "1004=1", "no"},
      {"1008=1 11004=1 11005=300 40101=1 40102=1", "1008=1 11004=1 11005=300 40101=1 40102=4", "covers"},
      {"1009=1 12007=1 12008=1 12009=4 12012=1 12013=Gold 12018=Silver", "1009=1 12007=1 12009=4 12012=1 12013=Gold",
       "covers"},
      {"1010=1 13000=1 13001=1", "1010=1 13000=1", "no"},
      {"1011=1 14000=1 14002=1", "1011=1 14000=1 14002=1 14009=1 14010=50", "covers"},
      {"1011=1 14000=1", "1011=1 14000=1 14002=1", "no"},
      // Images go by the spot color, not by its place in the list.
      {"1011=1 14000=1 14037=1 14038=0 14002=1 14007=1 14008=A",
       "1011=1 14000=1 14037=1 14038=0 14002=1 14007=1 14008=B 14009=1 14014=1 14015=A", "no"},
      {"1011=1 14000=1 14037=1 14038=0 14002=1 14007=1 14008=A",
       "1011=1 14000=1 14037=1 14038=1 14002=1 14007=1 14008=B 14009=1 14014=1 14015=A", "covers"},
      // Without images, gradients go by the set.
      {"1011=1 14000=1 14037=1 14038=-2 14002=1 14007=1 14008=A", "1011=1 14000=1 14038=-1 14002=1 14007=1 14008=A",
       "no"},
      {"1029=1 31001=1 39003=3", "1029=1 31001=1 39003=4", "no"},
      {"1033=1 38020=1 38021=2", "1033=1 38020=1 38021=1", "covers"},
      {"1033=1 38020=1 38026=1", "1033=1 38020=1", "no"},
      {"1033=1 38020=1 38026=1", "1033=1 38020=1 38026=1 38027=2", "covers"},
      {"9298=1 9300=A", "", "no"},
      {"9298=1 9300=A 9398=1 9400=B", "9298=1 9300=A 9400=B", "no"},  // which leaves images as they are
      {"9298=1 9299=1 9300=A 9301=B 9302=C", "9298=1 9300=A 9301=A 9302=C 9303=C 9399=0 9295=1", "no"},
      {"9295=1 9298=1 9299=1 9300=A 9301=B", "9295=1 9298=1 9300=A 9301=A", "same"},
      {"1025=1 28000=1 28001=1", "1025=1 28000=1 28001=1 28004=1 28006=2", "covers"},
      {"1025=1 28000=1 28001=1 28004=1 28006=2", "1025=1 28000=1 28001=1", "no"},
      {"1025=1 28000=1 28001=1 28004=1 28006=2", "1025=1 28000=1 28001=1 28004=1 28005=1 28006=2", "no"},
      {"1028=1 31018=1", "", "covers"},
      // PDF/X asks for its own version key, whatever else the profile names.
      {"1028=1 37000=1 39000=1 31003=1", "1028=1 31003=1", "no"},
      {"1028=1 37000=1 39000=1 31003=1", "1028=1 37000=1 39000=1", "same"},
      {"1028=1 31018=1 31105=1", "1028=1 31018=1", "covers"},
      {"1025=1 28000=1 28001=1 28002=1 28003=1 28007=1 28008=1 28009=1 28010=1 28011=1 28012=1 34010=1 34011=1 1026=1 "
       "29000=1",
       "1028=1 31018=1", "covers"},
  };
  for (const auto& each : kCases) {
    // Both sides get the same 2100, since its value changes what an upgrade does with other keys.
    // The space in front keeps it apart from the last word of the case, and the one at the end is
    // skipped when the words are split.
    const std::string level = " 2100=15 ";
    EXPECT_EQ(Compare(each.first + level, each.second + level), each.result) << each.first << " / " << each.second;
    // A profile has to be the same as itself, which catches a setting that the comparison can't
    // match at all and would answer with "no" in both directions.
    EXPECT_EQ(Compare(each.first + level, each.first + level), "same");
  }
  // Early keys are comparable too. A release after 2.015 is not: even two empty profiles of 2.016
  // are neither the same nor covered.
  EXPECT_EQ(Compare("1027=1 30000=1", "1027=1 30000=1", "2"), "same");
  EXPECT_EQ(Compare("", "", "2.016"), "no");
}

TEST_F(OldProfileKeys, ICCProfilesOfOneNameAreToldApart) {
  // Each pair has the keys that switch a setting on and the key under which its ICC profile is
  // kept.
  const std::pair<const char*, std::int32_t> kCases[] = {
      {"9298=1", 9302}, {"1010=1 13000=1 13001=1", 9302}, {"1029=1 31001=1 31006=1", 31201}};
  for (const auto& [keys, key] : kCases) {
    const GmAcquiredProfile old(Write(keys, "2.015")), current(Write(keys, "2.015"));
    // Gives both files the name "Press" whatever ICC file is put in, so that the content is the
    // one thing in which they can differ.
    const auto setICC = [&](const GmAcquiredProfile& file, const std::string& name) {
      const GPathName path(GetBuildPath("Resources/ICC/" + name));
      GmtSetOldKeyICCProfile(*file.GetProfile(), key, GMakeShared<GCICCProfile>(path));
      file.GetProfile()->SetOldKeyString(key, GString("Press"));
    };
    setICC(old, "sRGB.icc");
    setICC(current, "sRGB.icc");
    EXPECT_TRUE(GpetCompareProfiles(*old.GetProfile(), *current.GetProfile()).same) << keys;
    setICC(current, "LStar-RGB.icc");
    // Asks for covers and not just same: with another ICC profile under the same name, the old
    // settings must not pass as at least as strict either.
    EXPECT_FALSE(GpetCompareProfiles(*old.GetProfile(), *current.GetProfile()).covers) << keys;
  }
}

TEST_F(OldProfileKeys, ProfilesOfVersion1AreTheSameOrNot) {
  // Values may differ without effect. 14015 matters when 14014 is 2, so these pairs with 14014=1
  // are the same, while the list below has the same values of 14015 with 14014=2 as different.
  // Likewise 12000 means the same with 2 and 4, but not with 3.
  const std::pair<const char*, const char*> kSame[] = {{"", ""},
                                                       {"13000=2", "13000=3"},
                                                       {"12000=2", "12000=4"},
                                                       {"11008=1 11009=1", "11008=1 11009=2"},
                                                       {"14014=1 14015=1", "14014=1 14015=2"},
                                                       {"12004=1 12005=2", "12004=1"}};
  const std::pair<const char*, const char*> kDifferent[] = {{"11000=2", "11000=3"},
                                                            {"12000=2", "12000=3"},
                                                            {"18000=2", "18000=3"},
                                                            {"14014=2 14015=1", "14014=2 14015=2"},
                                                            {"13000=2 200000=A 200001=B", "13000=2"},
                                                            {"13101=2", ""}};
  for (const auto& [a, b] : kSame) EXPECT_EQ(Compare(a, b, "1"), "same") << a << " / " << b;
  for (const auto& [a, b] : kDifferent) EXPECT_EQ(Compare(a, b, "1"), "no") << a << " / " << b;
}

// With the visitors of the items of today, in the same order.
TEST_F(OldProfileKeys, TheStandardsRunAsTheirItemsDo) {
  // Both texts end in an open "=", so that the loops below can append the digit of the variant or
  // level. The lists of fixes therefore begin with a space.
  const std::string pdfx = "2001=1 2100=15 1028=1 37000=1 37100=1 39000=",
                    pdfa = "2001=1 2100=15 1035=1 40200=1 40201=1 40202=";
  const std::string pdfxFixes =
      " 37200=1 37201=1 37204=A 37213=1 37214=1 37216=1 37218=1 37219=1 37220=1 37221=A"
      " 37223=1 37231=1 37233=1 37234=1 37240=1 37241=1 37246=1 39202=1";
  const std::string pdfaFixes = " 40203=1 40204=1 40213=1 40214=1 40216=1 40250=1 40252=1 40254=1";
  std::vector<std::string> all;
  // Loops over a std::string, because a bare literal would also yield its terminating null
  // character as a variant. Six variants with three sets of fixes and five levels with two make 28
  // settings.
  for (const char variant : std::string("012345")) {
    for (const std::string& fixes : {std::string(), pdfxFixes, pdfxFixes + " 2000=1"})
      all.push_back(pdfx + variant + fixes);
  }
  for (const char level : std::string("01234")) {
    for (const std::string& fixes : {std::string(), pdfaFixes}) all.push_back(pdfa + level + fixes);
  }
  // Key 37000 picks the PDF/X builder, and without it the keys are taken as PDF/A. The visitors
  // are gathered first and then moved into a table, so that they can be described in the same form
  // as a compiled profile.
  const auto build = [](GmtOldKeys& keys) {
    GmtOldVisitors visitors;
    GOVTable table;
    (keys.On(37000) ? GmtBuildPDFXChecks : GmtBuildPDFAChecks)(keys, visitors);
    visitors.MoveTo(table);
    return DescribeTable(table);
  };
  for (const std::string& settings : all) {
    // Two separate copies are needed, as the upgrade changes its profile in place and the old keys
    // must still be there to build from.
    const GmAcquiredProfile old(Write(settings, "2.015")), upgraded(Write(settings, "2.015"));
    GmtOldKeys keys(*old.GetProfile());
    ASSERT_TRUE(GpetUpgradeProfileToVersion3(*upgraded.GetProfile()));
    EXPECT_EQ(build(keys), DescribeTable(Compile(*upgraded.GetProfile()))) << settings;
    // Has to come after build, which is what reads the keys and notes a value that it can't
    // express.
    EXPECT_FALSE(keys.IsLossy());
  }
  // The addition stands after the fixes, where 37219=1 and 37214=1 are already set, so the test
  // relies on the later entry of a repeated key. Each of these values must be noted as lossy
  // instead of being dropped silently.
  for (const char* unknown : {" 37219=0", " 37214=2", " 37217=2"}) {
    const GmAcquiredProfile old(Write(pdfx + "4" + pdfxFixes + unknown, "2.015"));
    GmtOldKeys keys(*old.GetProfile());
    build(keys);
    EXPECT_TRUE(keys.IsLossy()) << unknown;
  }
}

}  // namespace
