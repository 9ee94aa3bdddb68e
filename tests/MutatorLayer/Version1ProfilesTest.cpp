/*
 * Checks that profiles stored as numbered version 1 keys find and fix the same things on a page
 * before and after an upgrade to version 3. A table row gives the keys, the expected text and the
 * page. Write turns the keys into a stored profile, and Run compiles it, runs the visitors over
 * the page and returns the sorted findings as one string. RunAsItIs takes the profile as stored,
 * while RunUpgraded first upgrades it in place. Both write the profile afresh, so the upgrade
 * can't leak into the other run.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "tests/MutatorLayer/shared/OffendingPage.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"

namespace {

// A setting and what the page then finds or fixes; the page is that which offends most items unless one is given.
struct Setting {
  // The page has a default, so a row may stop after two strings. Findings are matched as text, so
  // their wording and counts matter.
  const char *keys, *findings, *page = kOffendingPage;
};

class Version1Profiles : public testing::Test, public ProfileBench {
 protected:
  // From "12007=1 12006=200,300". Spot colours are converted unless a key forbids it.
  GPathName Write(const std::string& keys) {
    // A row that sets 14503 itself gets no default, so the key doesn't occur twice. For "12007=1
    // 12006=200,300" the result is "/14503(1)/12007(1)/12006(200 300)".
    std::string data = keys.find("14503=") == std::string::npos ? "/14503(1)" : "";
    std::istringstream words(keys);
    for (std::string word; words >> word;) {
      // Words are split at spaces, so a value that holds several numbers has to use commas in the
      // table. They become spaces here, after the split.
      std::ranges::replace(word, ',', ' ');
      // Each word needs a "=", since replace throws std::out_of_range when find returns npos.
      data += "/" + word.replace(word.find('='), 1, "(") + ")";
    }
    return WriteStoredProfile(data, "/Version 1");
  }
  std::string Run(const char* page, GmProfile& profile) {
    RunResult result = RunVisitors(*Open(page), Compile(profile));
    // Sorting makes the text independent of the order in which the visitors report. Expected texts
    // with several findings must therefore be listed in byte order, with "Remapped Device RGB"
    // before "Remapped Device grayscale".
    std::ranges::sort(result.findings);
    return result.GetText();
  }
  std::string RunAsItIs(const Setting& setting) {
    // The acquired profile is a temporary that lives until the end of the full expression, so the
    // reference stays valid while Run uses it.
    return Run(setting.page, *GmAcquiredProfile(Write(setting.keys)).GetProfile());
  }
  std::string RunUpgraded(const Setting& setting) {
    const GmAcquiredProfile file(Write(setting.keys));
    // The upgrade changes the profile that is run in the next line. A failed upgrade is recorded
    // but doesn't stop the run, so the comparison in the caller still shows what differs.
    EXPECT_TRUE(GpetUpgradeProfileToVersion3(*file.GetProfile()));
    return Run(setting.page, *file.GetProfile());
  }
};

// Nearly black text, nearly white text that overprints, and a colour that is neither.
constexpr char kTones[] =
    "BT /F1 12 Tf 0 g (black) Tj .5 0 0 .96 k (a) Tj .04 .04 .04 rg (b) Tj /Over gs 1 g (white) Tj .04 0 0 .04 k (c) "
    "Tj .96 g (d) Tj .9 g (e) Tj ET"
    " & res ExtGState /Over<</OP true/op true>>";
// Gold and Silver share the tint function in object 12, so a tint of 1 gives 0 1 0 0 in CMYK for
// both. That is what makes their alternate values the same.
constexpr char kTwins[] =
    "/G cs 1 sc 0 0 9 9 re f /S cs 1 sc 9 9 9 9 re f & res ColorSpace /G[/Separation/Gold/DeviceCMYK 12 0 R]"
    "/S[/Separation/Silver/DeviceCMYK 12 0 R] & obj 12 <</FunctionType 2/Domain[0 1]/C0[0 0 0 0]/C1[0 1 0 0]/N 1>>";
// The form's Fields array has to name the widget by its object number, here 201.
constexpr char kField[] = "annot /Subtype/Widget/FT/Tx/T(a)/Rect[0 0 9 9] & root /AcroForm<</Fields[201 0 R]>>";
constexpr char kPostScript[] = "/PS Do & res XObject /PS 11 0 R & stream 11 <</Subtype/PS>> x";

TEST_F(Version1Profiles, FindTheSameAfterTheirUpgrade) {
  // The findings show how to read the values. The same number differs in effect from key to key:
  // 11002=2 reports, while 13000=2 changes fonts. With three pages, 12002=1 asks for at least
  // 12003, 2 for a different number, and 3 or no 12002 for at most 12003. Font keys come in pairs,
  // the old name at the even number and the new one after it. In the long row Helvetica is in the
  // ninth pair, 200016 and 200017, so reading must not stop early.
  const Setting kSettings[] = {
      {"11002=2", "Document does not use optimal compression mechanisms"},
      {"11003=3 11004=1", "Document format is ASCII"},
      {"11005=3", "Document is not optimized for Fast Web View"},
      {"11008=3 11009=2", "Document security allows printing the document"},
      {"11010=3", "Document security allows editing the document"},
      {"11012=3", "Document security allows copying or extracting content"},
      {"11014=3", "Document security allows authoring form fields"},
      {"12000=3", "Page is empty (2x on pages 2-3)"},
      {"12000=4", "Removed empty pages (2x)"},
      {"12001=3 12002=1 12003=3", "Number of pages is more than or equal to 3"},
      {"12001=3 12002=2 12003=4", "Number of pages is not equal to 4"},
      {"12001=3 12002=3 12003=4", "Number of pages is less than or equal to 4"},
      {"12001=3 12003=3", "Number of pages is less than or equal to 3"},
      {"11000=3", ""},  // compared with no version
      {"12004=3 12007=1", "Not all pages in the document have the same size (based on Media box) (1x on page 2)"},
      {"12004=3 12005=2 12006=50,50 12007=1", "Not all pages in the document have the same size"},
      {"12010=3", "PostScript", kPostScript},
      {"12010=4", "Removed embedded PostScript fragments", kPostScript},
      {"12011=3 12012=100,110", "Trim box width is 200 pt"},
      {"12011=3 12012=100,110 12004=2 12007=1", "Not all pages in the document have the same size"},
      {"12011=3 12012=100,110 12004=2 12005=3 12006=50,50 12007=1", "Media box width is 200 pt"},
      {"12011=3 12012=100,110 12004=1 12007=2 12008=300,300", "Trim box width is 200 pt"},
      {"13000=2 200000=Helvetica 200001=Times-Roman", "Changed font to Times-Roman (3x on page 1)"},
      {"13000=2 200000=A 200001=B 200002=C 200003=D 200004=E 200005=F 200006=G 200007=H 200008=I 200009=J 200010=K "
       "200011=L 200012=M 200013=N 200014=O 200015=P 200016=Helvetica 200017=Times-Roman",
       "Changed font to Times-Roman (3x on page 1)"},
      {"13100=3", "Font Helvetica is not embedded (2x on page 1)"},
      {"13103=3", "Font Own is embedded and can be emulated for viewing (2x on page 1)"},
      {"13104=3 13105=1", "Embedded font Own is not complete (2x on page 1)"},
      {"13110=3", "Font Helvetica uses an artificial bold style (1x on page 1)", "BT /F1 12 Tf 2 Tr (bold) Tj ET"},
      {"13111=3", "Font Helvetica, Own uses an artificial italic style (3x on page 1)"},
      {"13112=3", "Font Own uses an artificial outline style (1x on page 1)"},
      {"13500=3 13501=5", "Text of 2 pt is less than 5 pt (1x on page 1)"},
      {"14502=3", "Spot colors Gold, Silver have the same alternate color values", kTwins},
      {"15000=3 15001=200", "Resolution of color or grayscale image is less than 200 ppi (4x on page 1)"},
      {"15002=3 15003=9", "Resolution of color or grayscale image is more than 9 ppi (1x on page 1)"},
      {"15004=3 15005=200", "Resolution of 1-bit image is less than 200 ppi (1x on page 1)"},
      {"15006=3 15007=9", "Resolution of 1-bit image is more than 9 ppi (1x on page 1)"},
      {"15010=3 15011=99", "XY scaling difference of image is 300% (1x on page 1)"},
      {"15012=3 15013=1", "OPI is used (1x on page 1)"},
      {"15012=3 15013=2", "OPI is not OPI 1.3 (1x on page 1)"},
      {"16000=3 16001=1", "The number of nodes (2...4) in the single path is more than 1 (16x on page 1)"},
      {"17000=3 17001=100", "Total ink coverage of an object is more than 100% (3x on page 1)"},
      {"17004=3", "Custom transfer function is used for text or line art (5x on page 1)"},
      {"17005=3", "Custom transfer function is used for image (6x on page 1)"},
      {"17004=4", "Removed custom transfer function for text or line art (5x on page 1)"},
      {"18000=3", "Document contains Hyperlink annotation(s) (1x on page 1)"},
      {"18000=3", "Document contains Widget annotation(s) (1x on page 1)", kField},
      {"18000=3", "", "root /AcroForm<</Fields[]>>"},
      {"18000=4", "Removed annotation (1x on page 1)", kField},
      {"12013=3 12014=10,10", "Difference between bleed and trim box is incorrect (3x on pages 1-3)"},
      {"14004=3", "RGB color is used for text and line art (3x on page 1)"},
      {"14005=3", "RGB color is used for images (3x on page 1)"},
      {"14010=3", "Device-specific color is used for text and line art (12x on page 1)"},
      {"14012=3", "Calibrated color is used for text and line art (4x on page 1)"},
      {"14014=3 14015=5", "Rendering intent is used: saturation (11x on page 1)"},
      {"14014=4 14015=5", "Removed rendering intent: saturation (11x on page 1)"},
      {"14006=2 14007=2", "CMYK color is used for text and line art (3x on page 1)"},
      {"17004=4 17005=3", "Custom transfer function is used for image (6x on page 1)"},
      {"17004=3 17005=5", "Custom transfer function is used for text or line art (5x on page 1)"},
  };
  for (const Setting& setting : kSettings) {
    // Kept for both checks, so the upgraded run is measured against what this profile really found
    // and not against the table.
    const std::string found = RunAsItIs(setting);
    // A part is enough here, because a page may give further findings or a count that the row
    // leaves out.
    EXPECT_TRUE(found.find(setting.findings) != std::string::npos) << setting.keys << ": " << found;
    // This compares the whole text, so an upgrade that adds a finding or changes a count fails
    // even if the expected words are still there.
    EXPECT_EQ(RunUpgraded(setting), found) << setting.keys;
  }
}

// Later versions say these in other words, with other limits or for more objects.
TEST_F(Version1Profiles, FindWhatNoLaterVersionSaysSo) {
  // These texts are complete, with findings joined by " & ". Both new media boxes measure 300 by
  // 300: from -100 to 200 each way, and from 0 to 300 by -200 to 100. In kTones the three strings
  // before /Over count as black and the next three as white, while .9 g is neither. The 16 intents
  // other than saturation and the 11 in the table above add up to the 27 that are changed. The row
  // with 14503=2 replaces the default from Write.
  const Setting kSettings[] = {
      {"11000=3 11001=2", "Acrobat version is more than 3.0"},
      {"12004=3 12007=2 12008=300,300 12009=3",  // the sheet moves, and the trim box stays with the content
       "Changed media box to (-100, -100, 200, 200) pt (2x on pages 1,3) & Changed media box to (0, -200, 300, 100) pt "
       "(1x on page 2) & Not all pages in the document have the same size (based on Media box) (1x on page 2)"},
      {"13505=2",
       "Changed black text to overprint (3x on page 1) & Changed the overprint mode to OPM 1 (1x on page 1) & "
       "Remapped Device RGB color space to Separation color space, keeping overprint (1x on page 1) & "
       "Remapped Device grayscale color space to Separation color space, keeping overprint (1x on page 1)",
       kTones},
      {"13506=2", "Changed white text to knockout (3x on page 1)", kTones},
      {"14014=3 14015=4", "Rendering intent is not used: saturation (16x on page 1)"},
      {"14014=4 14015=2", "Changed rendering intent to relative colorimetric (27x on page 1)"},
      {"14500=3 14501=1", "Document has 2 spot colors, document should have 1 spot colors"},
      {"14503=2", "Converted spot color Gold, Silver to the equivalent CMYK process color (2x on page 1)"},
      {"15008=3", "Object is rotated (1x on page 1) & Object is sheared (1x on page 1)"},
      {"15009=3", "Object is flipped (1x on page 1)"},
      {"18000=4", "Removed annotation (3x on page 1)"},
  };
  for (const Setting& setting : kSettings) {
    // Equality works because the row names everything the page gives, so a new finding on the
    // default page has to be added here too.
    EXPECT_EQ(RunAsItIs(setting), setting.findings) << setting.keys;
    // The upgraded profile isn't held to the row's words, as version 3 may phrase or count the
    // same matter differently.
    EXPECT_NE(RunUpgraded(setting), "") << setting.keys;
  }
  // A new media box without a size is none.
  EXPECT_EQ(DescribeTable(Compile(*GmAcquiredProfile(Write("12004=3")).GetProfile())),
            "Select all, GOVCheckPagesSameSize error");
}

// Though each has lists of its own for what later versions can't say.
TEST_F(Version1Profiles, AreEqualWhenTheyAreUpgradedApart) {
  // Writes and upgrades two profiles separately, so nothing they hold in common comes from being
  // the same object. Both acquired files must stay alive until the comparison is done.
  const auto compare = [&](const char* first, const char* second) {
    const GmAcquiredProfile a(Write(first)), b(Write(second));
    EXPECT_TRUE(GpetUpgradeProfileToVersion3(*a.GetProfile()) && GpetUpgradeProfileToVersion3(*b.GetProfile()));
    return GpetCompareProfiles(*a.GetProfile(), *b.GetProfile()).same;
  };
  EXPECT_TRUE(compare("14004=3", "14004=3"));
  // The counterpart to the line above: the same key with another value must still count as a
  // difference, or a comparison that ignored the settings would pass.
  EXPECT_FALSE(compare("14004=3", "14004=2"));
}

}  // namespace
