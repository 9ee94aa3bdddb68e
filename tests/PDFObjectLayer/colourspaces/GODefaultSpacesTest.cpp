/*
 * Checks how content that names device colour spaces is read through the DefaultRGB, DefaultGray
 * and DefaultCMYK entries of its resources, and how it is written back. The fixture builds pages
 * on one shared resource dictionary whose other spaces, images, forms and shadings name DeviceRGB,
 * so the default alone decides what they resolve to. Tests load such pages, inspect the parsed
 * objects by index, rewrite the content and inspect it again, often against renderings taken
 * beforehand. Caches are released where a check must rest on the document and not on objects
 * already parsed.
 */
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"

#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "tests/PDFObjectLayer/shared/RoundTripTest.h"

namespace {

class GODefaultSpacesTest : public RoundTripTest {
 protected:
  static constexpr auto kCalibrated = GOColorSpaceResource::kCalRGB;
  // Parses into ten page objects in a fixed order: 0 is the path filled in RGB and stroked in
  // CMYK, 1 the Spot path, 2 and 3 the Ix paths, 4 the shading pattern, 5 the uncoloured tiling, 6
  // the image, 7 the inline image, 8 the form and 9 the shading. Inserting anything before the end
  // shifts the indices the checks use.
  static constexpr const char* kAllKinds =
      "1 0 0 rg 0 0 0 1 K 0 0 9 9 re B /Spot cs 10 0 9 9 re f /Ix cs 20 0 9 9 re f 30 0 9 9 re f "
      "/Pattern cs /P scn 40 0 9 9 re f /PR cs 0 1 0 /U scn 50 0 9 9 re f q 9 0 0 9 0 20 cm /I Do "
      "1 0 0 1 1 0 cm BI /W 1 /H 1 /BPC 8 /CS /RGB ID abc EI Q 0 0 1 rg 1 0 0 1 0 40 cm /X Do 0 20 9 9 re W n /S sh";

  // The pages share resource object 3, so a change meant for one page could reach the others. A
  // different space argument replaces the DefaultRGB entry alone.
  void LoadWithDefault(const std::vector<std::string>& contents,
                       const std::string& space = "[/CalRGB << /WhitePoint [0.95 1 1.09] /Gamma [3 3 3] >>]") {
    std::vector<TestPage> pages;
    // The group names DeviceRGB too, so a page uses the default even if its content sets no
    // colour.
    for (const std::string& content : contents)
      pages.push_back({content, "3 0 R", "/Group << /S /Transparency /CS /DeviceRGB >>"});
    // X and the tiling cell U have empty resources of their own, while Bare is given none and
    // depends on those of the page. Object 14 is a stream without an ICC profile, to serve as a
    // broken default.
    LoadPages(
        pages,
        "3 0 obj << /ColorSpace << /DefaultRGB " + space +
            " /Spot [/Separation /Gold /DeviceRGB 4 0 R] /Ix [/Indexed /DeviceRGB 0 (abc)] /PR [/Pattern /DeviceRGB] >>"
            " /Shading << /S 5 0 R >> /Pattern << /P << /PatternType 2 /Shading 5 0 R >> /U 12 0 R >>"
            " /XObject << /I 10 0 R /X 11 0 R /Bare 13 0 R >> >> endobj"
            " 4 0 obj << /FunctionType 2 /Domain [0 1] /N 1 /C0 [1 1 1] /C1 [0.5 0.5 0] >> endobj"
            " 5 0 obj << /ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 60 0] /Function 4 0 R >> endobj " +
            StreamObject(10, "/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceRGB", "abc") +
            FormObject(11, "0 0 9 9 re f", "/Resources <<>> /Group << /S /Transparency /CS /DeviceRGB >>") +
            StreamObject(12,
                         "/PatternType 1 /PaintType 2 /TilingType 1 /BBox [0 0 4 4] /XStep 4 /YStep 4 /Resources <<>>",
                         "0 0 2 2 re f") +
            FormObject(13, "0.5 0.5 0 rg 0 0 9 9 re f") + StreamObject(14, "", "no profile"));
  }
  const GOColorSpaceRef& FillSpace(int index) { return ObjectAt<GOPath>(index).GetFillColor().GetColorSpace(); }
  void ExpectDefaultSpaceEverywhere() {
    EXPECT_EQ(FillSpace(0)->GetFamily(), kCalibrated);
    EXPECT_EQ(ObjectAt<GOPath>(0).GetFillColor().View()[0], 1);
    // With no DefaultCMYK defined, the stroke has to stay in the device space.
    EXPECT_EQ(ObjectAt<GOPath>(0).GetStrokeColor().GetColorSpace()->GetFamily(), GOColorSpaceResource::kDeviceCMYK);
    // Separation, Indexed and Pattern spaces keep their own family. The default replaces the
    // DeviceRGB underneath, which is why the rendering space is compared.
    for (int i = 1; i < 6; ++i) EXPECT_EQ(FillSpace(i)->GetRenderingSpace()->GetFamily(), kCalibrated) << i;
    EXPECT_EQ(FillSpace(2), FillSpace(3));
    EXPECT_EQ(ObjectAt<GOImage>(6).GetColorSpace()->GetFamily(), kCalibrated);
    EXPECT_EQ(ObjectAt<GOInlineImage>(7).GetColorSpace()->GetFamily(), kCalibrated);
    // The form's own resources are empty, so a calibrated group space can only come from the page
    // that draws it.
    EXPECT_EQ(ObjectAt<GOForm>(8).GetGroupColorSpace()->GetFamily(), kCalibrated);
    // The form starts with the fill in force at its Do, here the one set by 0 0 1 rg on the page.
    EXPECT_EQ(ObjectAt<GOForm>(8).GetInitialGraphicsState().GetFillColor().GetColorSpace()->GetFamily(), kCalibrated);
    EXPECT_EQ(ObjectAt<GOShading>(9).GetColorSpace()->GetFamily(), kCalibrated);
    EXPECT_EQ(Page().GetGroupColorSpace()->GetFamily(), kCalibrated);
  }
  // The qdf form uncompresses streams so that grep sees their text. It counts matching lines, so
  // two hits on one line count as one.
  std::string CountInFile(const std::string& text) { return OneLine(Ask("qpdf --qdf % - | grep -ac '" + text + "'")); }
};

TEST_F(GODefaultSpacesTest, ReadingChangesTheModelAlone) {
  LoadWithDefault({kAllKinds});
  // A static ID and the dropped ID and Date lines remove what may differ between two saves, so the
  // dumps can be compared as text.
  const std::string show = "qpdf --qdf --static-id --no-original-object-ids % - | grep -av '/ID\\|Date'",
                    before = Ask(show);
  Page().ReleaseCaches();
  ExpectDefaultSpaceEverywhere();
  EXPECT_FALSE(Page().GetContent()->IsModified());
  EXPECT_EQ(Ask(show), before);
}

TEST_F(GODefaultSpacesTest, TheStreamNamesTheDeviceSpacesAgain) {
  LoadWithDefault({kAllKinds});
  const Pictures before = Looks();
  const auto image = ObjectAt<GOImage>(6).GetXObjectResource();
  // Eleven characters cover q, the fill operator and both line ends: calibrated red goes out as
  // plain rg, which the default calibrates again on reading.
  EXPECT_EQ(Rewrite().substr(0, 11), "q\n1 0 0 rg\n");
  ExpectDefaultSpaceEverywhere();
  EXPECT_EQ(ObjectAt<GOImage>(6).GetXObjectResource(), image);
  // A count of one shows that the rewrite wrote no second definition of the space beside the
  // default.
  EXPECT_EQ(CountInFile("/CalRGB"), "1");
  EXPECT_EQ(Looks(), before);
}

// A true device colour cannot be written while DefaultRGB stands, since its rg would be read back
// as calibrated. So the entry has to leave the page's resources, and whatever relied on it must
// name the calibrated space outright.
TEST_F(GODefaultSpacesTest, ADeviceColourEndsTheDefaultAndAllElseKeepsItsSpace) {
  LoadWithDefault({kAllKinds, "0 0 9 9 re f /I Do"});
  for (const int page : {0, 1}) {
    Page(page).GetContent()->AppendObject(std::make_unique<GOPath>());
    // The new path is the last object: index 10 on the first page, 2 on the second.
    ObjectAt<GOPath>(Page(page).GetContent()->GetObjectCount() - 1, page).SetFillColor(GOColor::RGB(0, 0, 0));
    Rewrite(page);
    EXPECT_EQ(ResourceNames("ColorSpace"_name, page).find("Default"), std::string::npos);
    Page(page).ReleaseCaches();
  }
  ExpectDefaultSpaceEverywhere();
  // Both pages draw the same image, so they must still share one resource and not get a converted
  // copy each.
  EXPECT_EQ(ObjectAt<GOImage>(6).GetXObjectResource(), ObjectAt<GOImage>(1, 1).GetXObjectResource());
}

TEST_F(GODefaultSpacesTest, AnUnusedDefaultGoesUnlessAFormLivesOnIt) {
  LoadWithDefault({"0 0 9 9 re f", "/Bare Do", "1 0 0 rg 0 0 9 9 re f"});
  // The groups name DeviceRGB and would otherwise keep the default in use.
  for (const int page : {0, 1}) Page(page).RemoveTransparencyGroup();
  const Pictures before = Looks();
  Rewrite(0);
  Rewrite(1);
  EXPECT_EQ(ResourceNames("ColorSpace"_name, 0), "");
  // Bare sets 0.5 0.5 0 rg without resources of its own, so dropping the page's default would
  // change its colour.
  EXPECT_NE(ResourceNames("ColorSpace"_name, 1).find("DefaultRGB"), std::string::npos);
  // This page was not rewritten and still reads the shared dictionary, which the clean-up of the
  // other two must leave whole.
  EXPECT_EQ(ResourceNames("ColorSpace"_name, 2), "DefaultRGB Ix PR Spot");
  EXPECT_EQ(Looks(), before);
}

// A default for RGB needs three components and a readable definition. CalGray has one component,
// Pattern and 7 give no usable space, and DeviceRGB changes nothing, so the fill stays in the
// device space in each case.
TEST_F(GODefaultSpacesTest, OneThatDoesNotFitCountsAsAbsent) {
  for (const char* space :
       {"[/ICCBased 14 0 R]", "[/CalGray << /WhitePoint [1 1 1] >>]", "/Pattern", "7", "/DeviceRGB"}) {
    LoadWithDefault({"1 0 0 rg 0 0 9 9 re f"}, space);
    EXPECT_EQ(FillSpace(0)->GetFamily(), GOColorSpaceResource::kDeviceRGB) << space;
    EXPECT_EQ(OneLine(Rewrite()), "q 1 0 0 rg 0 0 9 9 re f Q");
  }
}

// A colour belongs to the space in force where it was set. The page has no defaults while the
// inner resources define all three, so .5 .3 .2 rg set on the page must not become calibrated
// inside the form, neither on reading nor after a rewrite.
TEST_F(GODefaultSpacesTest, WhatIsInheritedKeepsItsColour) {
  const std::string defaults =
      "/ColorSpace << /DefaultRGB [/CalRGB << /WhitePoint [0.95 1 1.09] /Gamma [1 1 1] >>]"
      " /DefaultGray [/CalGray << /WhitePoint [0.95 1 1.09] /Gamma 1 >>]"
      " /DefaultCMYK [/CalRGB << /WhitePoint [0.95 1 1.09] >>] >>";
  // Each entry paints at least once with a colour it did not set: by path, after a Q, as text,
  // through image masks, in a nested form and in a Type 3 glyph.
  const std::string inner[] = {
      "10 10 90 90 re f 5 w 20 150 m 150 150 l S",
      "q 0 1 0 rg 0 0 50 50 re f Q 50 50 50 50 re f .5 .3 .2 rg 0 50 50 50 re f 0 0 30 30 re f",
      "9 w BT 2 Tr /F 90 Tf (A) Tj ET",
      "99 0 0 99 0 0 cm BI /W 2 /H 2 /IM true ID aa EI",
      "90 0 0 90 0 0 cm /I Do",
      "/Y Do .5 g 0 0 20 20 re f",
      "BT /T3 99 Tf (a) Tj ET",
  };
  for (const std::string& content : inner) {
    // The last entry runs the inner content as the group of a luminosity soft mask instead of
    // drawing it as a form.
    for (const char* outer : {".5 .3 .2 rg .2 .3 .5 RG /X Do", ".4 g .6 G /X Do", "0 .5 1 0 k /M gs 0 0 99 99 re f"}) {
      const std::string resources =
          "/Resources << " + defaults + " /XObject << /I 12 0 R /Y 13 0 R >> /Font << /T3 15 0 R /F 17 0 R >> >>";
      Load(outer, "/XObject << /X 10 0 R >> /ExtGState << /M << /SMask << /S /Luminosity /G 11 0 R >> >> >>",
           FormObject(10, content, resources) +
               FormObject(11, content, resources + "/Group << /S /Transparency /CS /DeviceRGB >>") +
               StreamObject(12, "/Subtype /Image /Width 2 /Height 2 /BitsPerComponent 1 /ImageMask true", "a") +
               FormObject(13, "0 0 60 60 re B", "/Resources << " + defaults + " >>") +
               "15 0 obj << /Type /Font /Subtype /Type3 /FontBBox [0 0 9 9] /FontMatrix [0.1 0 0 0.1 0 0] /FirstChar 97"
               " /LastChar 97 /Widths [10] /Encoding << /Differences [97 /a] >> /CharProcs << /a 16 0 R >> /Resources "
               "<< " +
               defaults + " >> >> endobj 17 0 obj << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> endobj " +
               StreamObject(16, "", "10 0 d0 0 0 4 4 re f q .5 g 4 4 4 4 re f Q 0 5 3 3 re f"));
      const Pictures before = Looks();
      RewriteAll();
      EXPECT_EQ(Looks(), before) << outer << " with " << content;
    }
  }
}

TEST_F(GODefaultSpacesTest, PagesAndFormsWithoutResourcesHaveThoseOfTheirParents) {
  LoadWithDefault({"1 0 0 rg 0 0 9 9 re f /Bare Do"});
  const GADict page = Page().GetGAObject(), parent = page.GetDict("Parent"_name);
  // A page without resources inherits those of its Parent node, so moving the dictionary there
  // must change no colour.
  parent.Put("Resources"_name, page.Get("Resources"_name));
  page.Remove("Resources"_name);
  Page().ReleaseCaches();
  const auto formSpace = [&] {
    return dynamic_cast<GOPath&>(ObjectAt<GOForm>(1).GetContent()->GetObjectAt(0)).GetFillColor().GetColorSpace();
  };
  EXPECT_EQ(FillSpace(0)->GetFamily(), kCalibrated);
  EXPECT_EQ(formSpace()->GetFamily(), kCalibrated);
  const Pictures before = Looks();
  RewriteAll();
  EXPECT_EQ(Looks(), before);

  // What is set or removed here is no matter of others.
  Page().SetDefaultRGBSpace({});
  EXPECT_FALSE(Page().GetGAObject().GetDict("Resources"_name).GetDict("ColorSpace"_name).Contains("DefaultRGB"_name));
  EXPECT_TRUE(Page()
                  .GetGAObject()
                  .GetDict("Parent"_name)
                  .GetDict("Resources"_name)
                  .GetDict("ColorSpace"_name)
                  .Contains("DefaultRGB"_name));
}

TEST_F(GODefaultSpacesTest, AFixTakesChosenFamiliesBackToTheDevice) {
  LoadWithDefault({kAllKinds});
  // Only RGB has a default here, so restoring CMYK must leave everything calibrated.
  GORestoreDeviceSpaces(*Page().GetContent(), {.cmyk = true});
  ExpectDefaultSpaceEverywhere();
  GORestoreDeviceSpaces(*Page().GetContent(), {.rgb = true});
  for (int i = 0; i < 6; ++i) EXPECT_TRUE(FillSpace(i)->GetRenderingSpace()->IsDevice()) << i;
  EXPECT_TRUE(ObjectAt<GOImage>(6).GetColorSpace()->IsDevice());
}

// Cs, the image and the shading spell out a space equal to DefaultRGB. Equality must not make them
// count as device colours: only the rg fill, object 3, goes back to the device.
TEST_F(GODefaultSpacesTest, WhatNamesTheDefaultSpaceItselfKeepsIt) {
  const std::string space = "[/CalRGB << /WhitePoint [0.95 1 1.09] >>]";
  Load(
      "/Cs cs .2 .4 .6 sc 0 0 9 9 re f 9 0 0 9 0 20 cm /I Do /S sh 1 0 0 rg 0 0 9 9 re f",
      "/ColorSpace << /DefaultRGB " + space + " /Cs " + space + " >> /XObject << /I 10 0 R >> /Shading << /S 11 0 R >>",
      StreamObject(10, "/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace " + space, "abc") +
          "11 0 obj << /ShadingType 2 /Coords [0 0 9 9] /ColorSpace " + space +
          " /Function << /FunctionType 2 /Domain [0 1] /N 1 /C0 [1 1 1] /C1 [0.5 0.5 0] >> >> endobj");
  EXPECT_EQ(OneLine(Rewrite()).substr(0, 12), "q /Cs cs 0.2");
  GORestoreDeviceSpaces(*Page().GetContent(), {.rgb = true});
  EXPECT_EQ(FillSpace(0)->GetFamily(), kCalibrated);
  EXPECT_EQ(ObjectAt<GOImage>(1).GetColorSpace()->GetFamily(), kCalibrated);
  EXPECT_EQ(ObjectAt<GOShading>(2).GetColorSpace()->GetFamily(), kCalibrated);
  EXPECT_TRUE(FillSpace(3)->IsDevice());
}

}  // namespace
