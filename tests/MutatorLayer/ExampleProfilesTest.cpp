// The profiles that the build makes as examples, over the flyer that it makes too.

#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <regex>
#include <sstream>

#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/SourceFolder.h"
#include "tools/profile-text/ProfileText.h"

namespace {

// Runs example profiles and passages of the manual over small PDF pages and over a flyer that a
// script writes, then checks what they report or leave behind. GoogleTest builds a new fixture
// object for each test, so the constructor generates the flyer afresh and a test may replace it.
// Read fetches a profile by its bare name, RunProfile applies it to an open document, and a second
// run with a check tells what remains. Apply chains such runs through the disk: it saves its
// result and points flyer_ at it, so the order of calls to it matters.
class ExampleProfiles : public testing::Test, public ProfileBench {
 protected:
  ExampleProfiles() {
    InstallFontFolder("/usr/share/fonts/truetype/liberation");
    flyer_ = folder_ / "flyer.pdf";
    RunCommand("python3 " + GetSourcePath("examples/make-sample.py") + ' ' + flyer_.GetNative());
  }

  // Takes the name without folder or extension and reads from the source tree, so an edited
  // example counts without being copied first. It is static because ReadAll, which has no fixture
  // object, calls it too.
  static std::string Read(const std::string& name) {
    return ReadTestFile(GPathName(GetSourcePath("examples/profiles/" + name + ".txt")));
  }
  // Saves the result in the place of the flyer.
  RunResult Apply(const std::string& profile) {
    GODocument document(flyer_);
    // The findings are those of this run on the document in memory. What the saved file still
    // holds shows up in the next call, which opens the new flyer_.
    const RunResult result = RunProfile(document, profile);
    flyer_ = Save(document);
    return result;
  }

  GPathName flyer_;
};

// Its registration mark has all inks, and lies where the page is cut off.
constexpr char kSoundPage[] =
    "0 0 0 1 k 9 9 99 99 re f 1 1 1 1 k 2 2 4 4 re f & page /TrimBox[9 9 190 190]/BleedBox[0 0 200 200]";

// Takes the profile apart and runs its items one at a time, so that an item that finds nothing is
// named in the failure instead of hiding behind the findings of its neighbours.
TEST_F(ExampleProfiles, TheFlyerOffendsEachItemOfThePrintCheck) {
  // The empty user password lets the encrypted file open without asking for one. qpdf writes a
  // second file, f, and mv gives it the name that flyer_ already holds.
  RunCommand("cd " + folder_.GetPath().GetNative() +
             " && qpdf --encrypt '' owner 128 --use-aes=y -- flyer.pdf f && mv f flyer.pdf");
  std::istringstream lines(Read("print-check"));
  for (std::string line; std::getline(lines, line);) {
    // Lines that are not items cannot find anything alone. The General item holds settings, and
    // the run below brings its own.
    if (!line.starts_with("item ") || line.starts_with("item General")) continue;
    if (line.starts_with("item ColorCalRGB")) continue;  // the next test has such colors
    // A fresh document for each item keeps one run from influencing the next, and ApplyFixes=false
    // keeps an item from repairing what it is meant to report.
    EXPECT_FALSE(
        RunProfile(*std::make_unique<GODocument>(flyer_), line + "\nitem General ApplyFixes=false").findings.empty())
        << line;
  }
}

TEST_F(ExampleProfiles, CalibratedRGBDoesNotPassThePrintCheck) {
  const auto document = Open(
      "/C cs 1 0 0 sc 9 9 99 99 re f & res ColorSpace /C[/CalRGB<</WhitePoint[0.95 1 1.09]>>] & "
      "page /TrimBox[9 9 190 190]/BleedBox[0 0 200 200]");
  // The whole text is compared, so this also demands that no other item objects to the page. It
  // has the boxes of the sound page, which leaves the color space as the one offence.
  EXPECT_EQ(RunProfile(*document, Read("print-check")).GetText(), "Calibrated RGB is used (1x on page 1)");
  RunProfile(*document, Read("print-check-with-fixes"));
  // Looks at the same document after the fixes. Asking for calibrated RGB alone would let a change
  // to device or ICC based RGB pass, so the second item rules these out too.
  EXPECT_EQ(RunProfile(*document, "item ColorCalRGB\nitem ColorRGB WithICCBased=true").GetText(), "");
}

TEST_F(ExampleProfiles, ASoundPagePassesThePrintCheck) {
  // The mark covers 2 to 6 in both directions, outside the trim box, which starts at 9, but inside
  // the bleed box. An empty result thus also says that no item minded its four full inks there.
  const auto sound = Open(kSoundPage);
  EXPECT_EQ(RunProfile(*sound, Read("print-check")).GetText(), "");
}

// The link has no /F entry, while PDF/A-2 wants annotations to carry one with the Print flag set.
// The conversion has to settle that before the check can come back empty.
TEST_F(ExampleProfiles, LinksDoNotKeepADocumentFromPDFA) {
  const auto document =
      Open("0 0 0 1 k 9 9 99 99 re f & page /Annots[<</Type/Annot/Subtype/Link/Rect[9 9 20 20]/Border[0 0 0]>>]");
  RunProfile(*document, Read("convert-to-pdfa-2b"));
  // Saving and opening again puts the check over the file as written, not over the objects that
  // the conversion left in memory.
  GODocument converted(Save(*document));
  EXPECT_EQ(RunProfile(converted, Read("pdfa-2b-check")).GetText(), "");
}

// PDF/A-2 does not let DeviceCMYK rest on an RGB output intent, and forbids overprint mode 1 for
// ICC based CMYK when overprint is on. The black figure meets both rules at once, since its
// graphics state sets /op true and /OPM 1.
TEST_F(ExampleProfiles, InksOfAFigureDoNotKeepADocumentForTheScreenFromPDFA) {
  const auto document =
      Open("1 0 0 rg 99 99 9 9 re f /G gs 0 0 0 1 k 9 9 99 99 re f & res ExtGState /G<</op true/OPM 1>>");
  // This has to come first: the conversion below must meet a document that already has an RGB
  // output intent.
  RunProfile(*document,
             "item PDFACompliancy Level=2b Fix=true\n"
             "fix PDFAOutputIntent Profile=sRGB.icc Condition=Custom ColorSpace=RGB");
  RunProfile(*document, Read("convert-to-pdfa-2b"));
  GODocument converted(Save(*document));
  EXPECT_EQ(RunProfile(converted, Read("pdfa-2b-check")).GetText(), "");
}

TEST_F(ExampleProfiles, TheFixesOfTheManualReachPDFA) {
  const std::string manual = ReadTestFile(GPathName(GetSourcePath("docs/profiles.md")));
  const std::size_t start = manual.find("item PDFACompliancy error");
  const auto document = Open("1 0 0 rg 9 9 99 99 re f");
  // Cuts the example out of the manual, from its first line to the fence that closes it; searching
  // from start skips earlier fences. If the first line is reworded in the manual, start is npos
  // and substr throws std::out_of_range, which fails the test.
  RunProfile(*document, manual.substr(start, manual.find("```", start) - start));
  GODocument converted(Save(*document));
  EXPECT_EQ(RunProfile(converted, Read("pdfa-2b-check")).GetText(), "");
}

TEST_F(ExampleProfiles, TheColorsOfTheManualConvertRGBWithAProfile) {
  const std::string manual = ReadTestFile(GPathName(GetSourcePath("docs/profiles.md")));
  const std::size_t start = manual.find("item ColorManagement Convert=true");
  // The profile stream is the single byte x, which is no ICC profile, so /N 3 is what marks the
  // space as having three components.
  const auto document =
      Open("/I cs 1 0 0 sc 9 9 99 99 re f & res ColorSpace /I[/ICCBased 11 0 R] & stream 11 <</N 3>> x");
  RunProfile(*document, manual.substr(start, manual.find("```", start) - start));
  // WithICCBased=true is needed since the page began with tagged RGB, and a result that is still
  // tagged should count as not converted.
  EXPECT_EQ(RunProfile(*document, "item ColorRGB WithICCBased=true").GetText(), "");
}

TEST_F(ExampleProfiles, OnlyWhatHasNoFixIsLeft) {
  // Must run before the check below, which opens the file saved here. Asking for more than 0
  // changes shows that the fixes did something, so the short list that follows is their work.
  EXPECT_GT(Apply(Read("print-check-with-fixes")).changes, 0);
  EXPECT_EQ(Apply(Read("print-check")).GetText(),
            "Font Times-Italic is not embedded (1x on page 1) & "  // there is none here
            "Resolution of color or grayscale image is less than 150 ppi (1x on page 2) & "
            "Resolution of 1-bit image is less than 150 ppi (1x on page 2)");
}

// Every example, and the one that the manual shows, as the table lists them.
class EveryExample : public ExampleProfiles {
 protected:
  // The map sorts by name, whereas directory_iterator gives no fixed order. The table test relies
  // on this, as it compares its lines in sequence.
  static std::map<std::string, std::string> ReadAll() {
    std::map<std::string, std::string> texts;
    for (const auto& entry : std::filesystem::directory_iterator(GetSourcePath("examples/profiles"))) {
      const std::string name = entry.path().stem().string();
      // The build script in that folder also ends in .txt and would otherwise be run as a profile.
      if (entry.path().extension() == ".txt" && name != "CMakeLists") texts[name] = Read(name);
    }
    const std::string manual = ReadTestFile(GPathName(GetSourcePath("docs/profiles.md")));
    const std::size_t start = manual.find("profile \"");
    texts["manual"] = manual.substr(start, manual.find("```", start) - start);
    std::string& ticket = texts["job-ticket"];
    // Puts a number where the ticket has its variable, so that the text can run as it stands. The
    // 10 is the length of $PageCount, and replace throws if the variable is gone from the example.
    ticket.replace(ticket.find("$PageCount"), 10, "4");
    return texts;
  }
  // Removes both switches wherever they occur, then sets them right behind the first item General.
  // With on=false, "item General ApplyFixes=true" becomes "item General ReportFixes=false
  // ApplyFixes=false". Removing first prevents two values for one switch.
  static std::string SwitchFixes(std::string text, bool on) {
    static const std::regex kSwitches(" (ApplyFixes|ReportFixes)=\\w+");
    text = std::regex_replace(text, kSwitches, "");
    const std::string general = "item General", switches = " ReportFixes=false ApplyFixes=";
    const std::size_t at = text.find(general);
    // A text without a General item gets one on a line of its own at the end.
    if (at == text.npos) return text + "\n" + general + switches + (on ? "true" : "false");
    return text.insert(at + general.size(), switches + (on ? "true" : "false"));
  }
  // Accepts both kinds of example. A profile goes to RunProfile with its switches set; a text that
  // starts with "actions " is written to a file, loaded as visitors and run from a table. For such
  // a list withFixes has no effect, so its changes happen even when the caller passes false.
  RunResult Run(GODocument& document, const std::string& text, bool withFixes) {
    if (!text.starts_with("actions ")) return RunProfile(document, SwitchFixes(text, withFixes));
    const std::string path = GPathName(folder_ / "example.nal").GetNative();
    WriteMutatorFile(text, GetSourcePath("examples/profiles"), path);
    GOVisitorList visitors;
    // The acquired list is a temporary that ends with this statement, before the visitors run. A
    // result other than 0 fails the test but does not stop it.
    EXPECT_EQ(GmtCreateActionListVisitors(*GmAcquiredActionList(GPathName(path)).GetActionList(), visitors), 0u);
    GOVTable table;
    for (const auto& visitor : visitors) table.AddVisitor(visitor->Clone());
    return RunVisitors(document, table);
  }
  // An action list that the manual shows.
  static std::string ReadList(const std::string& firstLine) {
    const std::string manual = ReadTestFile(GPathName(GetSourcePath("docs/actions.md")));
    // Lists in this manual are indented by four spaces and end at a blank line. The argument may
    // span several lines, with their indent, to tell apart lists that begin alike. The match
    // includes the line break before it, which separates the header added below from the first
    // action.
    const std::size_t start = manual.find("\n    " + firstLine);
    EXPECT_NE(start, manual.npos) << firstLine;
    return "actions \"List\"" + manual.substr(start, manual.find("\n\n", start) - start);
  }
  // Any name other than flyer and sound gives the last page, which the table calls office: red
  // text in a font without embedded data, and a link that runs JavaScript. The font is one of
  // those that the constructor installs.
  std::unique_ptr<GODocument> OpenFixture(const std::string& name) {
    if (name == "flyer") return std::make_unique<GODocument>(flyer_);
    if (name == "sound") return Open(kSoundPage);
    return Open(
        "1 0 0 rg BT /S 9 Tf 20 20 Td (Text) Tj ET & annot /Subtype/Link/A<</S/JavaScript/JS(a)>>/F 4 & head junk\\n "
        "& res Font /S<</Type/Font/Subtype/TrueType/BaseFont/LiberationSans/Encoding/WinAnsiEncoding>>");
  }
};

// Tests below put this line into short lists of their own, to ask whether a page still blends in
// RGB after an earlier run. An empty result means that it does not.
const std::string kBlendsInRGB = "4213 DeviceRGB=true NotDefined=false NotDefined_Luminosity=false";

TEST_F(EveryExample, GrayTextNeedsOnePlate) {
  // The colors are exact and near grays, such as 0.129 0.145 0.161 with its slight blue cast, and
  // a black of four inks that add up to 3.0. 2 Tr fills and strokes the letters, so there both
  // colors have to change; one left behind would need further plates.
  for (const std::string color :
       {"0.2 0.2 0.2 rg", "0.129 0.145 0.161 rg", "0.75 0.68 0.67 0.9 k",
        "0.129 0.145 0.161 rg 0.129 0.145 0.161 RG 2 Tr", "0.75 0.68 0.67 0.9 k 0.75 0.68 0.67 0.9 K 2 Tr",
        "/C cs 0.2 0.2 0.2 sc /C CS 0.2 0.2 0.2 SC 2 Tr"}) {
    const auto document = Open(color +
                               " BT /F1 9 Tf 20 20 Td (Text) Tj ET & res ColorSpace "
                               "/C[/CalRGB<</WhitePoint[0.95 1 1.09]>>]");
    // Has to precede the print fixes: once these turn RGB into inks, a gray may be spread over
    // several plates.
    Run(*document, Read("gray-text"), true);
    RunProfile(*document, Read("print-check-with-fixes"));
    EXPECT_EQ(RunProfile(*document, "item ColorNoOfSeparations Number=1").GetText(), "") << color;
  }
  std::string profile;
  for (const char byte : ReadTestFile(GPathName(GetSourcePath("resources/ICC/Gray.icc")))) {
    // Writes a byte as two hex digits, high half first. Masking after the shift matters where char
    // is signed: 0xA5 is then -91, shifted -6, and -6 & 15 gives 10, the digit a.
    for (const int digit : {byte >> 4 & 15, byte & 15}) profile += "0123456789abcdef"[digit];
  }
  // Uses a real gray profile, unlike the other tests with tagged colors. As hex digits, its binary
  // data fits into the text that describes the page, and > ends the data.
  const auto tagged = Open(
      "/I cs 0 sc /I CS 0 SC 2 Tr BT /F1 9 Tf 20 20 Td (Text) Tj ET & res ColorSpace /I[/ICCBased 11 0 R] & "
      "stream 11 <</N 1/Filter/ASCIIHexDecode>> " +
      profile + '>');
  Run(*tagged, Read("gray-text"), true);
  EXPECT_EQ(RunProfile(*tagged, "item ColorICCBased").GetText(), "");
  // The page has an RGB blending group but nothing transparent, so black text on it should not be
  // held to RGB.
  const auto inkscape = Open("0 g BT /F1 9 Tf 20 20 Td (Text) Tj ET & page /Group<</S/Transparency/CS/DeviceRGB>>");
  Run(*inkscape, Read("gray-text"), true);
  EXPECT_EQ(Run(*inkscape, "actions \"Look\"\n" + kBlendsInRGB + "\n2079", true).GetText(), "");
  const auto brown = Open("0.5 0.7 0.8 0.7 k BT /F1 9 Tf 20 20 Td (Text) Tj ET");  // a common swatch
  // This is the report of the list itself: the brown has inks of 2.7 in sum, nearly as much as the
  // black above, and must draw no message.
  EXPECT_EQ(Run(*brown, Read("gray-text"), true).GetText(), "");
}

TEST_F(EveryExample, TextAndPatternsInRGBLoseTheirProfilesToo) {
  const std::string manual = ReadTestFile(GPathName(GetSourcePath("docs/profiles.md")));
  const std::size_t start = manual.find("actions \"RGB without profiles\"");
  const std::string list = manual.substr(start, manual.find("```", start) - start);
  const std::string profile = " & res ColorSpace /I[/ICCBased 11 0 R] & stream 11 <</N 3>> x";
  // The image with the profile is reached through the resources of the pattern, not those of the
  // page, so the list has to descend into the pattern. The three bytes abc are its one RGB pixel.
  const std::string pattern =
      " & res Pattern /P 12 0 R & stream 12 <</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 9/YStep 9"
      "/Resources<</XObject<</X 13 0 R>>>>>> 9 0 0 9 0 0 cm /X Do & stream 13 <</Subtype/Image/Width 1/Height 1"
      "/BitsPerComponent 8/ColorSpace[/ICCBased 11 0 R]>> abc";
  for (const std::string& page :
       {"/I cs 1 0 0 sc BT /F1 9 Tf 20 20 Td (Text) Tj ET" + profile, "/I CS 1 0 0 SC 9 9 50 50 re S" + profile,
        "/Pattern cs /P scn 9 9 50 50 re f" + profile + pattern}) {
    const auto document = Open(page);
    // Shows that the profile is found beforehand. Without this, the empty result after the run
    // could come from a check that overlooks it.
    EXPECT_NE(RunProfile(*document, "item ColorICCBased").GetText(), "") << page;
    Run(*document, list, true);
    EXPECT_EQ(RunProfile(*document, "item ColorICCBased").GetText(), "") << page;
  }
}

// In CMYK, a glow in Screen would get a pale box around it.
TEST_F(EveryExample, LightStaysInRGB) {
  const std::string manual = ReadTestFile(GPathName(GetSourcePath("docs/profiles.md")));
  const std::size_t start = manual.find("actions \"Transparent pages as pictures\"");
  for (const std::string& list : {Read("gray-text"), manual.substr(start, manual.find("```", start) - start)}) {
    // Screen computes b + s - b * s, so black, with s = 0, leaves the blue beneath as it is: 0.1
    // stays 0.1. In RGB the square from 9 to 59 is invisible, which makes any shift of it a
    // visible fault.
    const auto document = Open(
        "0.1 0.2 0.5 rg 0 0 99 99 re f /G gs 0 0 0 rg 9 9 50 50 re f & res ExtGState /G<</BM/Screen>> & "
        "page /Group<</S/Transparency/CS/DeviceRGB>>");
    Run(*document, list, true);
    const std::string look =
        "actions \"Look\"\n" + kBlendsInRGB + "\n2071 PageObjectOnly=true\n2079 ReportString=\"Kept\"";
    // Kept is reported if the page still blends in RGB after the list ran, so here a finding is
    // the good outcome.
    EXPECT_EQ(Run(*document, look, true).GetText(), "Kept (1x on page 1)") << list;
  }
}

// In black ink alone, it would be lighter than in RGB.
TEST_F(EveryExample, DarkPanelsStayDarkInPictures) {
  const ManagedColors colors;
  const std::string manual = ReadTestFile(GPathName(GetSourcePath("docs/profiles.md")));
  const std::size_t start = manual.find("actions \"Transparent pages as pictures\"");
  const std::string list = manual.substr(start, manual.find("```", start) - start);
  const std::string panel = "0 0 0 rg 0 0 50 50 re f", half = " & res ExtGState /G<</ca 0.5>>";
  const std::string shadow = "<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray";
  // Three ways to lay half black over orange: a fill with opacity 0.5, a transparency group
  // painted with it, and an image whose soft mask is 0x80, or 128 of 255. In RGB, 0.95 0.55 0.16
  // becomes about 0.48 0.28 0.08.
  for (const std::string& page :
       {"/G gs " + panel + half,
        "/G gs /X Do" + half + " & res XObject /X 10 0 R & stream 10 <</Subtype/Form/BBox[0 0 50 50]" +
            "/Group<</S/Transparency>>>> " + panel,
        "50 0 0 50 0 0 cm /X Do & res XObject /X 10 0 R & stream 10 " + shadow +
            "/SMask 11 0 R/Filter/ASCIIHexDecode>> 00> & stream 11 " + shadow + "/Filter/ASCIIHexDecode>> 80>"}) {
    // The page is as large as the panel, 50 by 50, so no white paper lightens what is measured in
    // the picture.
    const auto document = Open("0.95 0.55 0.16 rg 0 0 50 50 re f " + page + " & page /MediaBox[0 0 50 50]");
    Run(*document, list, true);
    const std::string look =
        "actions \"Look\"\n\"Select images\"\n2074 silent\n"
        "4334 ReferenceCoverage=180 SelectWholeImage=true WindowWidth=9 WindowHeight=9\n2079 ReportString=\"Kept\"";
    EXPECT_EQ(Run(*document, look, true).GetText(), "Kept (1x on page 1)") << page;
  }
}

// In CMYK, a shadow as Inkscape writes it would be in black ink alone, and lighter than the blue beneath.
TEST_F(EveryExample, SoftShadowsStayInRGB) {
  // The image is one black pixel of 1 bit, and its mask of 0x80 makes it about half opaque. Taken
  // without the mask it would look like plain black, which the list may well move to black ink.
  const auto document = Open(
      "0 0 1 rg 0 0 99 99 re f 50 0 0 50 9 9 cm /X Do & page /Group<</S/Transparency/CS/DeviceRGB>> & "
      "res XObject /X 10 0 R & stream 10 <</Subtype/Image/Width 1/Height 1/BitsPerComponent 1/ColorSpace/DeviceGray"
      "/SMask 11 0 R/Filter/ASCIIHexDecode>> 00> & stream 11 <</Subtype/Image/Width 1/Height 1/BitsPerComponent 8"
      "/ColorSpace/DeviceGray/Filter/ASCIIHexDecode>> 80>");
  Run(*document, Read("gray-text"), true);
  const std::string look =
      "actions \"Look\"\n" + kBlendsInRGB + "\n2071 PageObjectOnly=true\n2079 ReportString=\"Kept\"";
  EXPECT_EQ(Run(*document, look, true).GetText(), "Kept (1x on page 1)");
}

TEST_F(EveryExample, ACutLineOnAHiddenLayerIsMissing) {
  // The line has the right spot color, but its layer is listed under OFF in the default
  // configuration and so does not show. A search by color name alone would be content with it.
  const auto document = Open(
      "/OC /L BDC /S CS 1 SCN 9 9 90 90 re S EMC & res Properties /L 10 0 R & obj 10 <</Type/OCG/Name(Cut)>> & "
      "root /OCProperties<</OCGs[10 0 R]/D<</OFF[10 0 R]>>>> & "
      "res ColorSpace /S[/Separation/CutContour/DeviceCMYK<</FunctionType 2/Domain[0 1]/C0[0 0 0 0]/C1[0 1 0 0]/N "
      "1>>]");
  const std::string list = ReadList("2006 SelectAll=false ColorName=\"CutContour\"");
  // Compares just the 11 characters of "No cut line", which leaves the rest of the message and the
  // count free to change.
  EXPECT_EQ(Run(*document, list, true).GetText().substr(0, 11), "No cut line");
}

TEST_F(EveryExample, ListsOfTheManualKeepTheArtwork) {
  // The mark runs from 0 to 9 at the height of the lower trim edge, 15, and so ends 6 short of the
  // trim box. The artwork fills that box exactly, from 15 to 105.
  const std::string kPageWithMarks =
      "0 15 9 0.25 re f 15 15 90 90 re f & page /MediaBox[0 0 120 120]/TrimBox[15 15 105 105]";
  // The artwork covers the whole sheet, but the crop box hides 40 at the left and bottom and 20 at
  // the right and top. Hidden parts that came back would show beside the page.
  const std::string kCroppedPage = "0 0 120 120 re f & page /MediaBox[0 0 120 120]/CropBox[40 40 100 100]";
  const struct {
    // In order: the beginning of the list in the manual, the page it runs over, the selection that
    // looks at the result, and the report expected from that look. Empty findings mean that the
    // selection must match nothing.
    std::string firstLine, page, kept, findings;
  } kRows[] = {
      // A black bar that somebody drew as a comment.
      {"\"Select all\"\n    4806",
       "0 g & annot /Subtype/Square/Rect[9 9 99 99]/AP<</N 10 0 R>> & "
       "stream 10 <</Subtype/Form/BBox[0 0 90 90]>> 0 g 0 0 90 90 re f",
       "\"Select images\"\n2007 ConvertToType=514 silent\n"
       "4334 ReferenceCoverage=50 SelectWholeImage=true WindowWidth=9 WindowHeight=9",
       "Kept (1x on page 1)"},
      // Varnish on a clear sticker gets no white ink.
      {"\"Select all\"\n    3145 BlendCS=3\n    \"Select text",
       "/S cs 1 scn 9 9 9 9 re f & "
       "res ColorSpace /S[/Separation/Varnish/DeviceCMYK<</FunctionType 2/Domain[0 1]/C0[0 0 0 0]/C1[0 0 0 1]/N 1>>]",
       "2006 SelectAll=false ColorName=\"White\"", ""},
      // A name is measured from the corner of what somebody left of the page.
      {"\"Select all\"\n    4806", "0 g & page /MediaBox[0 -800 300 800]/CropBox[0 0 300 800]",
       "\"Select images\"\n2007 ConvertToType=514 silent\n"
       "4334 ReferenceCoverage=50 SelectWholeImage=true WindowWidth=9 WindowHeight=9",
       "Kept (1x on page 1)"},
      // Black text and lines of LaTeX and Word.
      {"1226 Operator=6 RefNum=1",
       "0 g BT /F1 9 Tf 20 20 Td (Text) Tj ET 0 G 9 9 m 99 9 l S 0 0.5 1 0 k 50 50 9 9 re f",
       "1229 ColorSpaceType=520 CheckWhat=3", "Kept (2x on page 1)"},
      // Black ink on a page of Inkscape.
      {"1226 Operator=6 RefNum=1", "0 0 0 1 k 9 9 9 9 re f & page /Group<</S/Transparency/CS/DeviceRGB>>", kBlendsInRGB,
       ""},
      {"2058 Object=4 Text=\"Draft", "0 g & page /Group<</S/Transparency/CS/DeviceRGB>>", kBlendsInRGB, ""},
      // A gray photo.
      {"1226 Operator=6 RefNum=1", "99 0 0 99 9 9 cm BI /W 1/H 1/BPC 8/CS/G ID x EI",
       "2104 PopupImageFill=0 CheckTextFill=false CheckTextStroke=false", "Kept (1x on page 1)"},
      // Black and spot inks, as design programs name them.
      {"1226 Operator=6 RefNum=1",
       "/S cs 1 scn 9 9 9 9 re f /S CS 1 SCN 9 9 m 99 9 l S & "
       "res ColorSpace /S[/Separation/Black/DeviceCMYK<</FunctionType 2/Domain[0 1]/C0[0 0 0 0]/C1[0 0 0 1]/N 1>>]",
       "1229 ColorSpaceType=32 CheckWhat=3", "Kept (2x on page 1)"},
      // A mixture of black and a spot ink, as in duotones.
      {"1226 Operator=6 RefNum=1",
       "/S cs 0.5 0.7 scn 9 9 9 9 re f & res ColorSpace /S[/DeviceN[/Black/Gold]/DeviceCMYK 10 0 R] & "
       "stream 10 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> {0 exch 0 exch}",
       "2006", "Kept (1x on page 1)"},
      // RGB has inks on the press, too.
      {"4794 1=4", "0.5 0.5 0.5 rg 9 9 9 9 re f",
       "1229 ColorSpaceType=513 RangeFrom=0.55,0.55,0.55 RangeTo=0.6,0.6,0.6", "Kept (1x on page 1)"},
      // Printer's marks around the page of a design program, whose trim box binderies go by.
      {"\"Select all\"\n    1045", kPageWithMarks, "\"Select line art\"", "Kept (1x on page 1)"},
      {"\"Select all\"\n    1045", kPageWithMarks, "4228 PageBoxType1=1 PageBoxType2=4", ""},
      {"\"Select all\"\n    1044 Type=3 PageBoxToType=2\n    3130", kPageWithMarks,
       "4228 PageBoxType1=1 PageBoxType2=5", "Kept (3x on page 1)"},
      // What somebody cropped off stays out of the inner margin, here also that of a page with a trim box.
      {"\"Select all\"\n    1045", kCroppedPage, "2004 Use=2 Rect=0,0,33,841", ""},
      {"\"Select all\"\n    1045", kCroppedPage + "/TrimBox[5 5 115 115]", "2004 Use=2 Rect=0,0,33,841", ""},
      {"\"Select all\"\n    1045", kCroppedPage, "2004 Use=2 Rect=35,0,99,841", "Kept (1x on page 1)"},
      // So does what lies beyond the sheet, as when a scan of two pages was cut apart.
      {"\"Select all\"\n    1045", "0 0 120 120 re f & page /MediaBox[40 40 100 100]", "2004 Use=2 Rect=0,0,33,841",
       ""},
      // An art box alone, which leaves the trim size to the sheet.
      {"\"Select all\"\n    1044 Type=3 PageBoxToType=2\n    3130", "9 9 99 99 re f & page /ArtBox[9 9 99 99]",
       "4228 PageBoxType1=1 PageBoxType2=4", "Kept (2x on page 1)"},
  };
  for (const auto& row : kRows) {
    const auto document = Open(row.page);
    // The report of the list itself is dropped here; what counts is the state of the page, which
    // the look below examines.
    Run(*document, ReadList(row.firstLine), true);
    const std::string look = "actions \"Look\"\n" + row.kept + "\n2079 ReportString=\"Kept\"";
    EXPECT_EQ(Run(*document, look, true).GetText(), row.findings) << row.firstLine;
  }
}

// Compares the findings of the examples over three documents with a stored table. Lines read like
// "name fixture has: finding" for a run without fixes and "keeps" for one with them. A run without
// findings adds no line, so an unexpected finding fails the test just as a missing one does, and a
// changed example may need its lines in the table changed.
TEST_F(EveryExample, FindsAndLeavesWhatTheTableSays) {
  std::string lines;
  for (const auto& [name, text] : ReadAll()) {
    for (const std::string fixture : {"sound", "office", "flyer"}) {
      const auto add = [&](const char* kind, const std::vector<std::string>& findings) {
        for (const std::string& finding : findings) lines += name + ' ' + fixture + ' ' + kind + ": " + finding + '\n';
      };
      add("has", Run(*OpenFixture(fixture), text, false).findings);
      // Examples that fix nothing need no second run. The switch ApplyFixes=true does not match
      // here, since its name ends in Fixes.
      if (text.find("Fix=true") == text.npos) continue;
      // Opens the document anew, because the run above may have changed its own copy if the
      // example is an action list.
      const auto document = OpenFixture(fixture);
      std::vector<std::string> left = Run(*document, text, true).findings;
      add("keeps", left);
      // These messages tell how the fixing run itself went, and a later check without fixes would
      // not repeat them. They are dropped after add has recorded them, so the table still lists
      // them.
      std::erase_if(left, [](const std::string& finding) {
        return finding.find("Could not") != finding.npos || finding.find("will not be printed") != finding.npos;
      });
      // One run does all that can be done, and tells what a second would find.
      EXPECT_EQ(Run(*std::make_unique<GODocument>(Save(*document)), text, false).findings, left)
          << name << " over " << fixture;
    }
  }
  std::istringstream table(ReadTestFile(GPathName(GetSourcePath("tests/MutatorLayer/example-profiles.txt"))));
  std::string expected;
  for (std::string line; std::getline(table, line);) {
    // Lines that start with # are remarks in the table. Adding the line break here makes the
    // comparison independent of whether the file ends with one.
    if (!line.starts_with('#')) expected += line + '\n';
  }
  EXPECT_EQ(lines, expected);
}

}  // namespace
