/*
 * Applies colour fixes to small pages and measures the ink on the rendered plates, or asks
 * pdfimages and qpdf what the saved file holds. Most tests load the same colour into several kinds
 * of objects with LoadStripes, send the visitor through its stored form with RunStored, and expect
 * six hits and the same ink everywhere. Expected values come from simple arithmetic or from the
 * command line tools of Little CMS, so they don't depend on the code under test. Plates count ink
 * and DeviceGray counts light, so the one is 1 minus the other.
 */
#include <algorithm>
#include <array>

#include "PDFObjectActions/fixes/colour/GOVChangeApplyDeviceLink.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorCurve.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"
#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/fixes/colour/GOVChangeDefaultColors.h"
#include "PDFObjectActions/fixes/colour/GOVChangeICCTagColor.h"
#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"
#include "tests/SourceFolder.h"

namespace {

class ColorFixesTest : public ConversionTest {
 protected:
  // As it comes back from its stored form.
  RunResult RunStored(const GOVisitorBase& visitor) {
    // The dictionary of the store belongs to the document of this repository, so the repository
    // has to live until the visitor has been read back.
    GSettingsRepository repository;
    GSettingsStore store{GADict(repository.GetDocument().GetGADocRef())};
    visitor.WriteWithIdentity(store, &repository);
    // Made from the ID alone, the visitor knows nothing but what was stored, so a setting that
    // isn't written out shows in the colours that a test measures.
    std::unique_ptr<GOVisitorBase> read = GOVisitorRegistry::CreateByID(visitor.GetVisitorID());
    read->ReadWithIdentity(store, &repository);
    read->EnableLogging(true);
    read->SetFailureMode(GrWarningLevel::kEnforce);
    GOVTable table;
    table.AddVisitor(std::move(read));
    const RunResult result = RunVisitors(Document(), table);
    EXPECT_EQ(result.failures, 0) << result.GetText();
    return result;
  }
  // The path of a device link from CMYK to that profile.
  std::string MakeLink(const std::string& options, const std::string& target) {
    const std::string link = (folder_ / "link.icc").GetNative();
    Shell("linkicc -x " + options + " -o " + link + " " + ManagedColors::PathOf("default_cmyk") + " " + target +
          " 2>&1");
    return link;
  }
};

TEST_F(ColorFixesTest, ACurveReachesEveryKindOfObjectOnce) {
  GOVChangeColorCurve fix(GOVChangeColorCurve::kCMYK);
  // The points lie on a line that halves the ink: 0 to 0, 0.25 to 0.125, 0.75 to 0.375 and 1 to
  // 0.5. Cyan therefore goes from 0.8 (CC) to 0.4, and a curve applied twice would give 0.2.
  // Magenta has no curve and stays at 0.2.
  fix.SetCurve(GBuffer("BuiltIn-Cyan"), GOColorCurve::GOColorCurveFromText(GBuffer("0;0;1;0.5;0.25;0.125;0.75;0.375")));
  LoadStripes("/DeviceCMYK", "0.8 0.2 0 0", "CC330000");
  EXPECT_EQ(RunStored(fix).hits, 6);
  EXPECT_TRUE(HasInk("Cyan", 0.4));
  EXPECT_TRUE(HasInk("Magenta", 0.2));
  // Column 6 of the list is the colour and column 11 the object number, so all indexed images must
  // still be one object.
  EXPECT_EQ(Shell("pdfimages -list " + Saved() + " | awk '$6 == \"index\" {print $11}' | sort -u | wc -l"), "1\n");
}

TEST_F(ColorFixesTest, KeyedPixelsStayTransparent) {
  for (const char* fix : {"4722", "4794:1=1,201=(Combined-RGB),202=(0;0;1;0.5;0.25;0.125;0.75;0.375)"}) {
    // The second pixel is masked out, by its palette index in one case and by its colour C80000,
    // which is 200 0 0, in the other. A visitor that changes the samples has to keep the mask in
    // step with them.
    for (const auto& [entries, hex] : {std::pair{"[/Indexed/DeviceRGB 1<000000C80000>]/Mask[1 1]", "0001"},
                                       {"/DeviceRGB/Mask[200 200 0 0 0 0]", "000000C80000"}}) {
      Load("200 0 0 200 0 0 cm /I Do & res XObject /I 10 0 R" +
           Image(10, 2, 1, std::string("/BitsPerComponent 8/ColorSpace") + entries, hex));
      RunVisitors(Document(), MakeVisitors(fix));
      const std::string page = Render(3);
      // The two pixels fill 100 points each, so x = 10 lies in the black one and x = 190 in the
      // masked one, where the white paper shows.
      EXPECT_EQ(Hex(page.substr(3 * 10, 3)) + Hex(page.substr(3 * 190, 3)), "000000FFFFFF") << fix << entries;
    }
  }
}

// A grey of 0.5 that has been blended with black at an opacity of 0.4, turned into its opposite.
TEST_F(ColorFixesTest, ACurveChangesTheColoursFromBeforeTheyWereBlended) {
  const std::string jpeg2000 =
      "FF4FFF51002C000000000001000000010000000000000000000000010000000100000000000000000002070101070101"
      "FF52000C00000001000004040001FF5C00044040FF90000A0000000000180001FF93CFB40806BFC3E704083FFFD9";
  Load(
      "200 0 0 200 0 0 cm /I Do & res XObject /I 10 0 R & stream 10 <</Subtype/Image/Width 1/Height 1"
      "/ColorSpace/DeviceGray/SMaskInData 2/Filter[/ASCIIHexDecode/JPXDecode]>> " +
      jpeg2000 + ">");
  RunVisitors(Document(), MakeVisitors("4810:1=1,201=(BuiltIn-Gray),202=(0;1;1;0;0.25;0.75;0.75;0.25)"));
  // Before blending, the grey was 0.5, and its opposite is 0.5 again. At an opacity of 0.4 over
  // white paper that gives 0.4 * 0.5 + 0.6 = 0.8. The stored sample is 0.5 * 0.4 = 0.2, and
  // turning that round instead would give a wrong result.
  EXPECT_NEAR(std::uint8_t(Render(1)[0]), 0.8 * 255, 2);
}

TEST_F(ColorFixesTest, APlateMovesWithAllThatPrintsOnIt) {
  // No plate to match is set, and the checks below show that it is cyan by default. The second
  // entry stays as constructed and leaves magenta at 0.2.
  GOVColorRemapData move, rest;
  move.SetMatchKind(GOVColorRemapData::kMatchPlate);
  move.SetTargetKind(GOVColorRemapData::kMovePlate);
  move.SetTargetPlate(GOVColorRemapData::kSpotPlate);
  move.SetTargetColor(Color(Spot("Gold", "0 0.2 1 0"), "1"));
  LoadStripes("/DeviceCMYK", "0.8 0.2 0 0", "CC330000");
  RunStored(GOVChangeColorRemap({move, rest}));
  EXPECT_TRUE(HasInk("Gold", 0.8));
  EXPECT_TRUE(HasInk("Cyan", 0));
  EXPECT_TRUE(HasInk("Magenta", 0.2));
}

TEST_F(ColorFixesTest, GrayDoesNotBecomeItsNegative) {
  for (const auto& [fix, plate] :
       {std::pair{"2051:1=2,2=1,10=3,11=(Red),12=0,13=1,14=1,15=0", "Red"}, {"4519", "Black"}}) {
    const ManagedColors managed;
    LoadStripes("/DeviceGray", "0.2", "33");
    RunVisitors(Document(), MakeVisitors(fix));
    // A grey of 0.2, or 33 in the samples, is little light and so 0.8 of ink; a result of 0.2
    // would be the negative.
    EXPECT_TRUE(HasInk(plate, 0.8));
    EXPECT_TRUE(HasInk("Cyan", 0));
  }
}

TEST_F(ColorFixesTest, ADeviceLinkGivesTheInksThatLittleCMSGives) {
  const ManagedColors managed;
  const GOVColorManagementOff off;  // for all but what the link is chosen for
  // The option -k limits the total ink in percent. The first colour asks for 80 + 20 + 60 + 40 =
  // 200, so the link has to change it.
  const std::string link = MakeLink("-k 150", ManagedColors::PathOf("ps_cmyk"));
  GCDeviceLinkMapping links;
  links.Add(kGCCMYK, kGCCMYK, GMakeShared<GCICCProfile>(GPathName(link)));
  // Also those of black ink alone.
  for (const auto& [percents, operands, samples] :
       {std::array{"80 20 60 40", "0.8 0.2 0.6 0.4", "CC339966"}, {"0 0 0 40", "0 0 0 0.4", "00000066"}}) {
    std::istringstream inks(Shell("echo " + std::string(percents) + " | transicc -n -l " + link + " 2>/dev/null"));
    LoadStripes("/DeviceCMYK", operands, samples);
    EXPECT_EQ(RunStored(GOVChangeApplyDeviceLink(links)).hits, 6);
    for (const char* plate : {"Cyan", "Magenta", "Yellow", "Black"}) {
      // If the command prints nothing, the value stays at -100, which no plate can match, so a
      // failed call doesn't pass as no ink.
      double percent = -100;
      inks >> percent;
      EXPECT_TRUE(HasInk(plate, percent / 100)) << percents;
    }
  }
}

TEST_F(ColorFixesTest, BlackStaysBeneathWhatOverprintsInConvertedCMYK) {
  const ManagedColors managed;
  GCDeviceLinkMapping links;
  links.Add(kGCCMYK, kGCCMYK,
            GMakeShared<GCICCProfile>(GPathName(MakeLink("", GetSourcePath("resources/ICC/fogra39.icc")))));
  // Black covers the page, and then magenta overprints it in three ways: a fill from 0 to 80, a
  // stroke of width 80 from 80 to 160 and an image mask from 160 to 200. These are the four hits
  // below.
  Load(
      "0 0 0 1 k 0 0 200 200 re f /O gs 0 1 0 0 k 0 1 0 0 K 0 0 80 200 re f 80 w 120 0 m 120 200 l S"
      " 40 0 0 200 160 0 cm BI /W 1/H 1/IM true/F/AHx ID 00> EI & res ExtGState /O<</OP true/OPM 1>>");
  EXPECT_EQ(RunStored(GOVChangeApplyDeviceLink(links)).hits, 4);
  // With OPM 1 an ink of exactly 0 leaves the plate beneath alone. If the conversion gave magenta
  // even a trace of black, that trace would replace the solid black, so the lowest value on the
  // whole plate is tested.
  EXPECT_GT(std::ranges::min(Plate("Black")), 0.5);
  EXPECT_GT(std::ranges::min(Plate("Magenta")), 0.5);
}

TEST_F(ColorFixesTest, BlackInkAloneStaysAsStrongInTextAsInPictures) {
  const ManagedColors managed;
  LoadStripes("/DeviceCMYK", "0 0 0 0.4", "00000066");
  EXPECT_EQ(RunStored(GOVChangeConvertColor(GOColorSpaceResource::kDeviceGray)).hits, 6);
  EXPECT_TRUE(HasInk("Black", 0.4));
}

TEST_F(ColorFixesTest, APhotoFadesOutIntoBlackInkAlone) {
  const ManagedColors managed;
  std::string photo, mask;
  for (const char* value : {"FF", "F0", "E0", "D0", "C0", "B0", "A0", "90", "80", "70",
                            "60", "50", "40", "30", "20", "10", "00", "00", "00", "00"}) {
    // Each pixel adds six digits, so a length divisible by 12 means an even pixel, and the two
    // colours alternate.
    photo += photo.size() % 12 == 0 ? "C83232" : "C86432";
    mask += value;
  }
  Load(
      "0 0 0 1 k 0 0 200 200 re f 200 0 0 200 0 0 cm /I Do & page /Group<</S/Transparency/CS/DeviceCMYK>>"
      " & res XObject /I 10 0 R" +
      Image(10, 20, 1, "/BitsPerComponent 8/ColorSpace/DeviceRGB/SMask 11 0 R", photo) +
      Image(11, 20, 1, "/BitsPerComponent 8/ColorSpace/DeviceGray", mask));
  RunVisitors(Document(), MakeVisitors("3133"));
  RunStored(GOVChangeConvertColor());
  const Numbers magenta = Plate("Magenta");
  // The last four of the 20 mask values are 00, so the right fifth of the page shows nothing of
  // the photo and must be black ink alone, without magenta. Just before it the photo still shows
  // faintly.
  EXPECT_GT(magenta.at(3), 0.05);
  EXPECT_EQ(magenta.at(4), 0);
}

TEST_F(ColorFixesTest, SpotColorsThatLookGrayGoToTheBlackPlateAlone) {
  const ManagedColors managed;
  for (const std::string gray : {"/DeviceGray", "[/CalGray<</WhitePoint[0.9505 1 1.089]/Gamma 2.2>>]"}) {
    // The function runs from 1 at no tint to 0 at full tint, so a tint of 0.4 (66 in the samples)
    // is a grey of 0.6, which is 0.4 of black ink.
    LoadStripes("[/Separation/Schwarz" + gray + "<</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>]", "0.4", "66");
    EXPECT_EQ(RunStored(GOVChangeConvertColor()).hits, 6);
    EXPECT_TRUE(HasInk("Black", 0.4)) << gray;
    EXPECT_TRUE(HasInk("Cyan", 0)) << gray;
  }
}

TEST_F(ColorFixesTest, ADeviceLinkToGrayIsForBlackInkToo) {
  const ManagedColors managed;
  const std::string link = MakeLink("", ManagedColors::PathOf("default_gray"));
  GCDeviceLinkMapping links;
  links.Add(kGCCMYK, kGCGray, GMakeShared<GCICCProfile>(GPathName(link)));
  const double light = std::stod(Shell("echo 0 0 0 40 | transicc -n -l " + link + " 2>/dev/null"));
  LoadStripes("/DeviceCMYK", "0 0 0 0.4", "00000066");
  EXPECT_EQ(RunStored(GOVChangeApplyDeviceLink(links)).hits, 6);
  // The tool prints the grey as light from 0 to 255, so it is scaled and turned round into ink.
  EXPECT_TRUE(HasInk("Black", 1 - light / 255)) << light;
}

TEST_F(ColorFixesTest, TaggedLabImagesAndPalettesKeepTheirColors) {
  GOVChangeICCTagColor fix;
  fix.SetProfile(ManagedColors::Profile("lab"), GOVChangeICCTagColor::kLab);
  // The samples give the same colour as the operands: 99 is 0.6 of 0 to 100, so 60; CC is 0.8 of
  // -50 to 50, so 30; and 33 is 0.2 of it, so -30.
  LoadStripes("[/Lab<</WhitePoint[0.96 1 0.82]/Range[-50 50 -50 50]>>]", "60 30 -30", "99CC33");
  EXPECT_EQ(RunStored(fix).hits, 6);
  GTable<double> decode;
  EXPECT_EQ(At<GOImage>(1).GetColorSpace()->GetFamily(), GOColorSpaceResource::kICCBased);
  At<GOImage>(1).GetDecode(decode);
  // The range of the old Lab space has to live on in the decode array, or the unchanged samples
  // would be read over another range.
  EXPECT_TRUE(Near(decode, {0, 100, -50, 50, -50, 50}));
  const GOColorSpaceRef palette = At<GOImage>(3).GetColorSpace();
  EXPECT_EQ(palette->GetBaseSpace()->GetFamily(), GOColorSpaceResource::kICCBased);
  EXPECT_TRUE(Near(palette->As<GOIndexedSpace>()->GetPaletteEntry(0), {60, 30, -30}, 0.5));
  // For viewers that don't read the profile.
  EXPECT_EQ(Shell("qpdf --qdf " + Saved() + " - | grep -a -c /Alternate"), "1\n");

  EXPECT_EQ(RunVisitors(Document(), MakeVisitors("2074")).hits, 6);
  // Two heading lines come first, so the third is the first image.
  EXPECT_EQ(Shell("pdfimages -list " + Saved() + " | awk 'NR == 3 {print $6}'"), "lab\n");
}

// Hands Type 3 fonts and tiling patterns to GOVChangeDefaultColors as containers, so that their
// own resources can get the default space for RGB. Colour spaces of other kinds give a null
// container and are reported as unchanged.
class DefaultsInCellsAndGlyphs final : public GOVClass<DefaultsInCellsAndGlyphs, GOVDefaultChange> {
 public:
  explicit DefaultsInCellsAndGlyphs(const GOColorSpaceRef& rgb)
      : GOVClass({.kinds = GOVKinds::kAllContents | GOVKinds::kResources}), fix_({}, rgb) {}
  Result ChangeBeginType3Font(GOType3FontResource& font) override { return Update(&font); }
  Result ChangeColorSpace(GOColorSpaceResource& space) override { return Update(space.As<GOTilingColorSpace>()); }

 private:
  Result Update(GOContainer* container) {
    return container ? fix_.UpdateContainer(*container, GOVChangeDefaultColors::kLeaveOthers) : kUnchanged;
  }
  GOVChangeDefaultColors fix_;
};

TEST_F(ColorFixesTest, CellsAndGlyphsGetDefaultSpacesToo) {
  const GOColorSpaceRef rgb = Color("[/CalRGB<</WhitePoint[1 1 1]>>]", "0 0 0").GetColorSpace();
  // Both the cell and the glyph paint with rg, so it is inside them that DefaultRGB is needed.
  for (const char* page :
       {"/Pattern cs /T0 scn 0 0 9 9 re f & pattern 1 0 0 rg 0 0 9 9 re f",
        "BT /T 9 Tf (a) Tj ET & res Font /T<</Subtype/Type3/FontBBox[0 0 9 9]/FontMatrix[1 0 0 1 0 0]"
        "/FirstChar 97/LastChar 97/Widths[9]/Encoding<</Differences[97/a]>>/CharProcs<</a 10 0 R>>>>"
        " & stream 10 <<>> 9 0 d0 1 0 0 rg 0 0 9 9 re f"}) {
    GOVTable table;
    table.Add<DefaultsInCellsAndGlyphs>(rgb);
    EXPECT_GT(RunVisitors(Load(page), table).changes, 0);
    // The saved file is unpacked so that grep can see the names; it prints 0 when no line matches.
    EXPECT_NE(Shell("qpdf --qdf " + Saved() + " - | grep -a -c DefaultRGB"), "0\n") << page;
    EXPECT_EQ(RunVisitors(Document(), MakeVisitors("2078:1=2,2=0")).GetText(), "") << page;
  }
}

}  // namespace
