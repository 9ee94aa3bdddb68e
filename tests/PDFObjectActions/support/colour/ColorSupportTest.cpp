/*
 * Checks colour handling on small pages and colour spaces built from PDF text: plates in use,
 * conversion to process DeviceN, default spaces, spot colour lists, transfer functions, snapping,
 * libraries, curves and image samples. Most page tests load a page first, then run a visitor or a
 * conversion on its elements and compare names, sample bytes or component values. The helpers in
 * the fixture build one-row image pages and turn name lists and streams into strings, so that a
 * whole result fits into one table cell.
 */
#include <algorithm>
#include <random>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "PDFObjectActions/support/colour/GOColorCurve.h"
#include "PDFObjectActions/support/colour/GOProcessDeviceN.h"
#include "PDFObjectActions/support/colour/GOSpotColorList.h"
#include "PDFObjectActions/support/colour/GOVColorLibrary.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/colour/GOVHasUsedDefaultColors.h"
#include "PDFObjectActions/support/colour/GOVPrepressSupport.h"
#include "PDFObjectActions/support/colour/GrSnapColor.h"
#include "PDFObjectActions/support/images/GOImageDefaultDecode.h"
#include "PDFObjectActions/support/images/GOVImageBrightnessContrastFilter.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class ColorSupportTest : public ConversionTest {
 protected:
  // Keeps the order of the names, so the tests check order as well as content. Names that contain
  // spaces run together with the separators, as in "HKS 43 K hks 43 N", which is two names.
  static std::string Joined(const GTable<GBuffer>& names) {
    std::string text;
    for (const GBuffer& name : names) text += (text.empty() ? "" : " ") + name.ToStdString();
    return text;
  }
  // The image is object 10 and one row high, so the width alone gives the number of pixels in the
  // hex data.
  static std::string Placed(int width, const std::string& entries, const std::string& hex) {
    return "/I Do & res XObject /I 10 0 R" + Image(10, width, 1, entries, hex);
  }
  static std::string HexOf(GInStream&& data) {
    GBuffer bytes;
    ReadFully(data, bytes, 1000);
    return Hex(bytes.View());
  }
  // The spaces at both ends of box_ let it be joined directly to the operators around it.
  const std::string cmyk_ = "/ColorSpace/DeviceCMYK/BitsPerComponent 8", box_ = " 0 0 9 9 re f ";
};

TEST_F(ColorSupportTest, Plates) {
  // Plates are listed in the order in which they turn up: the image whose second pixel has yellow
  // and whose third has cyan gives "Yellow Cyan". Only palette entries that pixels use count: the
  // 4-bit samples 0 and 2 skip the cyan entry 1. An ink of 0.00001 counts as none, and the black
  // fill in the soft mask's group adds no plate.
  const std::pair<std::string, std::string> cases[] = {
      {"0 0.5 0 1 k" + box_, "Magenta Black"},
      {"1 g" + box_ + "0.00001 0 0 0 k" + box_, ""},
      {"1 1 0.9 rg" + box_, "Cyan Magenta Yellow Black"},
      {"1 1 1 rg" + box_, ""},
      {"/S CS 0.2 SCN 0 0 9 9 re S & res ColorSpace /S" + Spot("All", "1 1 1 1"), "All"},
      {"/S sh & res Shading /S<</ShadingType 2/ColorSpace/DeviceCMYK/Coords[0 0 9 0]/Function" +
           Linear("0 0 0 0", "1 0 0 1") + ">>",
       "Black Cyan"},
      {Placed(3, cmyk_, "00000000 00000100 FF000000"), "Yellow Cyan"},
      {Placed(2, "/ColorSpace[/Indexed/DeviceCMYK 2<00000000 FF000000 00FF0000>]/BitsPerComponent 4", "02"), "Magenta"},
      {Placed(2, "/ColorSpace/DeviceGray/BitsPerComponent 8/Decode[1 0]", "0000"), ""},
      {"/Pattern cs /T0 scn" + box_ + "& pattern 1 0 0 0 k" + box_ + "/Pattern cs /T0 scn" + box_, "Cyan"},
      {"/S cs 0 1 0 0 /T0 scn" + box_ + "& res ColorSpace /S[/Pattern/DeviceCMYK] & pattern <</PaintType 2>>" + box_,
       "Magenta"},
      {"/G gs 0 0 1 0 k" + box_ +
           "& res ExtGState /G<</SMask<</S/Luminosity/G 10 0 R>>>> & stream 10 <</Subtype/Form/BBox[0 0 9 "
           "9]/Group<</S/Transparency>>>> 0 g" +
           box_,
       "Yellow"},
  };
  for (const auto& [page, wanted] : cases) {
    Load(page);
    // The second walk over the same page, with a fresh list and visitor, must give the same names,
    // so no state left by the first may change the answer.
    for (int time = 0; time < 2; ++time) {
      GOPlateNames plates;
      GOVGetColorPlates visitor(plates);
      Page().Accept(visitor);
      EXPECT_EQ(Joined(plates), wanted) << page;
    }
  }
  GOPlateNames unused;
  // The complement: the components that are 0 are named, here the first and the third.
  GetUnusedColorPlates(GOColor::CMYK(0, 0.5, 0, 1), unused);
  EXPECT_EQ(Joined(unused), "Cyan Yellow");
}

TEST_F(ColorSupportTest, UnusedProcessPlatesBecomeNoneButWhiteKeepsKnockingOut) {
  const ManagedColors managed;
  const std::string stencil = Placed(1, "/ImageMask true", "00");
  // In 10200030 the third byte is 0, so Yellow becomes None. A wholly white image keeps its four
  // names, because it must still erase what lies below. Under overprint with OPM 1 a zero ink
  // leaves the background alone, so the white stencil needs no plate. The stencil painted with a
  // pattern is not converted, which the empty text stands for.
  const std::pair<std::string, std::string> cases[] = {
      {Placed(1, cmyk_, "10200030"), "Cyan Magenta None Black"},
      {Placed(1, cmyk_, "00000000"), "Cyan Magenta Yellow Black"},
      {Placed(1, "/ColorSpace[/Indexed/DeviceGray 0<80>]/BitsPerComponent 8", "00"), "None None None Black"},
      {"1 g " + stencil, "Cyan Magenta Yellow Black"},
      {"1 g /G gs " + stencil + " & res ExtGState /G<</op true/OPM 1>>", "None None None None"},
      {"/Pattern cs /P0 scn " + stencil, ""},
  };
  for (const auto& [page, wanted] : cases) {
    const GOContextGuard guard = GOContextGuard::GOContextGuardDocument(Load(page));
    EXPECT_EQ(ConvertImageToProcessDeviceN(At<GOImage>(0), true), !wanted.empty());
    // The ultimate base space is asked, so that an indexed image is judged by the space below its
    // palette.
    EXPECT_EQ(Joined(GOColorantNames::GetAll(*At<GOImage>(0).GetColorSpace()->GetUltimateBaseSpace())), wanted) << page;
  }
  // Red is magenta plus yellow, and the ramp to yellow only takes the magenta away. Cyan and black
  // are thus needed nowhere along it and become None.
  Load("/R sh & res Shading /R<</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 9 0]/Function" +
       Linear("1 0 0", "1 1 0") + ">>");
  const GOContextGuard guard = GOContextGuard::GOContextGuardElement(At<GOShading>(0));
  // The converted shading comes back as the return value, so the names are read from it and not
  // from the element on the page.
  const GOShadingRef shading = ConvertShadingToProcessDeviceN(*At<GOShading>(0).GetShadingResource(), true);
  EXPECT_EQ(Joined(GOColorantNames::GetAll(*shading->GetColorSpace())), "None Magenta Yellow None");
  EXPECT_TRUE(GCColorManipulation::Instance()->GetEffectiveState(true));
  EXPECT_TRUE(GOAllAlternateComponentsEqual(GOColor::RGB(0.5, 0.5, 0.5)));
  // A colour made from the space alone does not pass as having equal components, unlike the grey
  // above.
  EXPECT_FALSE(GOAllAlternateComponentsEqual(GOColor(GOSharedDeviceRGBSpace())));
}

TEST_F(ColorSupportTest, DefaultSpacesAreFoundInTheResourcesInForce) {
  // The separation has DeviceRGB as its alternate space, so painting with it brings in DefaultRGB
  // indirectly.
  const std::string defaults = "& res ColorSpace /DefaultRGB[/CalRGB<</WhitePoint[1 1 1]>>]/S[/Separation/A/DeviceRGB" +
                               Linear("1 1 1", "1 0 0") + "]";
  // A default that is merely present does not count: the CMYK fill has DefaultRGB in its resources
  // and gives false. Nor does an RGB fill count when there is no default to replace its space.
  for (const auto& [page, used] : {std::pair{"1 0 0 rg" + box_ + defaults, true},
                                   {"/S cs" + box_ + defaults, true},
                                   {"0 0 0 1 k" + box_ + defaults, false},
                                   {"1 0 0 rg" + box_, false}}) {
    Load(page);
    GOVHasUsedDefaultColors visitor;
    Page().Accept(visitor);
    EXPECT_EQ(visitor.HasUsedDefault(), used) << page;
  }
}

TEST_F(ColorSupportTest, SpotColoursMergeOrConflictByName) {
  // The endings CV and C go, whether a space precedes them or not, while the case of the rest
  // stays. The single byte FC must come out as the UTF-8 form of ü.
  for (const auto& [raw, name] : {std::pair{"Pantone Warm Red CV", "Pantone Warm Red"},
                                  {"PANTONE 185C", "PANTONE 185"},
                                  {"Blue 072 C", "Blue 072"},
                                  {"Gr\xFCn", "Grün"}}) {
    EXPECT_EQ(GOSpotColorEntry::NormalizeName(GBuffer(raw), true, false).View(), name);
  }
  // The outcome must not depend on the comparison method, so both run through the same
  // expectations.
  for (const auto method : {GOSpotColorList::kByValues, GOSpotColorList::kByDefinition}) {
    for (const bool exact : {false, true}) {
      GOSpotColorList list(true, true, method);
      // #20 is the PDF escape for a space. The second space is indexed, so its spot colour has to
      // be found below the palette. The third differs from the first by 0.01 in one component.
      for (const std::string& space :
           {Spot("HKS#2043#20K", "1 0 0 0"), "[/Indexed" + Spot("hks#2043#20N", "1 0 0 0") + " 0<00>]",
            Spot("HKS#2043#20E", "1 0.01 0 0"), Spot("Gold", "0 0 1 0")}) {
        list.AddColorSpace(*Color(space, "0").GetColorSpace(), true, exact);
      }
      EXPECT_EQ(list.GetDistinctCount(), 2);
      // When exact is true, the third colour joins the raw names of the first entry and no
      // conflict is reported. When it is false, the colour stays out of that entry and its
      // normalized name is listed as conflicting. The distinct count is 2 either way, HKS 43 and
      // Gold.
      EXPECT_EQ(Joined(list.GetConflictingNames()), exact ? "" : "hks 43");
      EXPECT_EQ(Joined(list.GetEntries()[0].rawNames), exact ? "HKS 43 K hks 43 N HKS 43 E" : "HKS 43 K hks 43 N");
    }
  }
  GOSpotColorList list;
  // The function {0 0} leaves both inputs on the stack and adds two zeros, which makes the four
  // outputs that DeviceCMYK needs.
  const GOColor withNone = Color("[/DeviceN[/Gold/None]/DeviceCMYK 10 0 R]", "1 1",
                                 "stream 10 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> {0 0}");
  // With false as the second argument this DeviceN space adds nothing. With true it is taken in,
  // and the plain Gold separation does not merge with it, so two entries result.
  list.AddColorSpace(*withNone.GetColorSpace(), false, false);
  EXPECT_EQ(list.GetCount(), 0);
  list.AddColorSpace(*withNone.GetColorSpace(), true, false);
  list.AddColorSpace(*Color(Spot("Gold", "0 0 1 0"), "1").GetColorSpace(), true, false);
  EXPECT_EQ(list.GetCount(), 2);
}

// FindSimilar may return too many candidates but must not miss an equivalent one, so it is checked
// against a comparison of every pair.
TEST_F(ColorSupportTest, NoEquivalentColourIsMissingAmongSimilarOnes) {
  std::vector<GOSpotColorEntry> entries;
  GOSpotLooks looks;
  // Without a seed of its own the generator gives the same numbers in each run, so a failure can
  // be repeated.
  std::minstd_rand random;
  for (std::int32_t i = 0; i < 300; ++i) {
    // The values are multiples of 0.0005 up to 0.0095, close enough together to put many pairs
    // near the limit. Entries alternate between three and four components.
    GTable<double> values;
    while (values.GetCount() < 3 + i % 2) values.Append(random() % 20 * 0.0005);
    const auto kind = i % 7 == 0 ? GOColorSpaceResource::kLab : GOColorSpaceResource::kICCBased;
    // The number stored with a look is its position in entries. The search below relies on that
    // when it looks for i.
    looks.Add(entries.emplace_back(GBuffer("Gold"), kind, values, false, false, false), i);
  }
  std::size_t found = 0;
  for (const GOSpotColorEntry& entry : entries) {
    const std::vector<std::int32_t> similar = looks.FindSimilar(entry);
    // The binary search below is only valid on sorted results.
    EXPECT_TRUE(std::ranges::is_sorted(similar));
    found += similar.size();
    for (std::int32_t i = 0; i < 300; ++i) {
      if (GOSpotColorEntry::Compare(entries[i], entry) == GOSpotColorEntry::kEquivalent) {
        EXPECT_TRUE(std::ranges::binary_search(similar, i)) << i;
      }
    }
  }
  // Returning all the entries each time would pass the checks above, so the total is limited to
  // three quarters of the 90000 pairs, 67500.
  EXPECT_LT(found, entries.size() * entries.size() * 3 / 4);
}

TEST_F(ColorSupportTest, TransferFunctionsArePickedByColorantName) {
  // Each makes the ink its own number of tenths.
  Load("/G gs" + box_ + "& res ExtGState /G<</TR[" + Linear("0.9", "0.9") + Linear("0.8", "0.8") +
       Linear("0.7", "0.7") + Linear("0.6", "0.6") + "]>>");
  const GOTransferFunctions functions = At<GOPath>(0).GetTransferFunctions();
  // An additive value takes the function result as it is, an ink takes 1 minus it: cyan gets 1 -
  // 0.9 = 0.1. Grey uses the fourth function, and so does the tint of Gold, which is no process
  // ink. DeviceN goes by name and not by position, so Black before Cyan gives 0.4, 0.1. The
  // indexed colour has one component before and four after, because it is replaced by its base
  // colour.
  const std::tuple<std::string, std::string, GOVPrepressSupport::SpotMode, Numbers> cases[] = {
      {"/DeviceRGB", "0 0 0", GOVPrepressSupport::kIgnoreSpots, {0.9, 0.8, 0.7}},
      {"/DeviceGray", "0", GOVPrepressSupport::kIgnoreSpots, {0.6}},
      {"[/Indexed/DeviceCMYK 0<00000000>]", "0", GOVPrepressSupport::kIgnoreSpots, {0.1, 0.2, 0.3, 0.4}},
      {"[/DeviceN[/Black/Cyan]/DeviceGray/Identity]", "0 0", GOVPrepressSupport::kIgnoreSpots, {0.4, 0.1}},
      {Spot("Magenta", "0 1 0 0"), "1", GOVPrepressSupport::kIgnoreSpots, {0.2}},
      {Spot("Gold", "0 1 0 0"), "1", GOVPrepressSupport::kOnTint, {0.4}},
  };
  for (const auto& [space, value, mode, wanted] : cases) {
    GOColor color = Color(space, value);
    EXPECT_EQ(GOVPrepressSupport::ClassifyColorSpace(*color.GetColorSpace(), mode), GOVPrepressSupport::kApplicable);
    GOVPrepressSupport::ApplyTransfersToColor(color, functions, mode);
    EXPECT_TRUE(Near(color.View(), wanted)) << space;
  }
  GOColor spot = Color("[/Separation/Ash/DeviceGray" + Linear("1", "0") + "]", "0.5");
  EXPECT_EQ(GOVPrepressSupport::ClassifyColorSpace(*spot.GetColorSpace(), GOVPrepressSupport::kIgnoreSpots),
            GOVPrepressSupport::kIgnoredSpot);
  GOVPrepressSupport::ApplyTransfersToColor(spot, functions, GOVPrepressSupport::kOnAlternate);
  // On the alternate the tint stays 0.5, and only the grey derived from it changes, to the 0.6 of
  // the fourth function.
  EXPECT_TRUE(Near(spot.View(), {0.5}) && Near(spot.CreateBaseColor()->View(), {0.6}, 0.004));
}

TEST_F(ColorSupportTest, ColoursSnapToTheNearestAllowedTint) {
  // The second colour gets its name before any matching, as spot colours are compared by name as
  // well as by values.
  GrSnapColor::Set set{GrSnapColor({1, 0, 0, 0}), GrSnapColor({0, 0.5, 1, 0})};
  set[1].SetName(GBuffer("Orange"));
  EXPECT_TRUE(GrSnapColor::IsTintOfProcessColor({0.5, 0, 0, 0}, false, set));
  EXPECT_FALSE(GrSnapColor::IsTintOfProcessColor({0, 0, 0, 0.3}, false, set));
  // With the flag set, a tint of black is accepted even though the set is empty.
  EXPECT_TRUE(GrSnapColor::IsTintOfProcessColor({0, 0, 0, 0.3}, true, {}));
  // A difference of 0.005 in a component still matches, 0.02 does not, and the case of the name
  // matters.
  for (const auto& [space, matches] : {std::pair{Spot("Orange", "0 0.505 1 0"), true},
                                       {Spot("Orange", "0 0.52 1 0"), false},
                                       {Spot("orange", "0 0.5 1 0"), false}}) {
    EXPECT_EQ(GrSnapColor::MatchesSpotColor(*Color(space, "1").GetColorSpace()->As<GOSeparationSpace>(), set), matches);
  }
  const GOColorSpaceRef lab = Color("[/Lab<</WhitePoint[0.9642 1 0.8249]>>]", "50 0 0").GetColorSpace();
  const auto snap = [&](const GOColor& color) {
    return GrSnapColor::SnapColor(color, GOColorUse::kPath, true, true, set, lab, Document());
  };
  // A pure black ink of 0.4 turns into the grey 1 - 0.4 = 0.6.
  EXPECT_TRUE(snap(GOColor::CMYK(0, 0, 0, 0.4)).Equals(GOColor::Gray(0.6)));
  // 0.25 and 0.5 are half of Orange's 0.5 and 1, so the result is its separation space with tint
  // 0.5.
  EXPECT_TRUE(snap(GOColor::CMYK(0, 0.25, 0.5, 0)).Equals({set[1].GetSeparationSpace(Document()), Numbers{0.5}}));
  EXPECT_EQ(snap(GOColor::RGB(0.1, 0, 0.1)).GetColorSpace()->GetFamily(), GOColorSpaceResource::kDeviceGray);
}

TEST_F(ColorSupportTest, ALibraryComesBackFromItsText) {
  GOVCMYKColorLibrary library;
  // The umlaut and the quotation marks test the escaping in the text form. The name goes in as
  // UTF-8 bytes and is later looked up as a GString, and both must lead to the same entry.
  EXPECT_TRUE(library.SetColor(GBuffer("Grün \"1\""), 1, 0, 0.25, 0));
  EXPECT_TRUE(library.SetColor(GBuffer("Rot"), 0, 0, 0, 0));
  // A name that is already there is refused, even with other values.
  EXPECT_FALSE(library.SetColor(GBuffer("Rot"), 0, 1, 1, 0));
  const GOVCMYKColorLibrary read(library.WriteTo());
  EXPECT_TRUE(read == library);
  GTable<double> components;
  EXPECT_EQ(read.FindColor(GString::FromUTF8("Grün \"1\"")).GetProcessComponents(components), GOColorValue::kCMYK);
  EXPECT_TRUE(Near(components, {1, 0, 0.25, 0}));
  EXPECT_FALSE(read.FindColor(GString("rot")).IsValid());
  // Text that cannot be read gives a library with the default name.
  EXPECT_EQ(GOVCMYKColorLibrary(GString("nonsense")).GetName().ToUTF8(), "CMYK Color Library");
  EXPECT_EQ(GOVLibraryColor(GString("A"), Color(Spot("A", "1 0 0 0"), "1")).GetColorSpaceDescription().ToUTF8(),
            "Spot Color: CMYK");
}

TEST_F(ColorSupportTest, ACurveKeepsAllItsDigits) {
  // Taken as pairs, the numbers all lie on y = 0.9x, which is why 0.5 gives 0.45 below. The
  // sixteen digits must survive reading and writing unchanged.
  const GBuffer text("0;0;1;0.9;0.3333333333333333;0.3;0.6666666666666666;0.6");
  // What follows the double semicolon is dropped when the curve is written again.
  const GOColorCurve curve = GOColorCurve::GOColorCurveFromText(GBuffer::Concat(text, GBuffer(";;1;2;3")));
  EXPECT_EQ(curve.ToText().View(), text.View());
  EXPECT_FALSE(curve.IsIdentity());
  GTable<double> out;
  curve.GetFunction()->Evaluate({0.5}, out);
  EXPECT_TRUE(Near(out, {0.45}, 1e-3));
  EXPECT_FALSE(GOColorCurve::GOColorCurveFromFunction(curve.GetFunction()).GetSegments().IsEmpty());
  // Here both numbers of each pair are equal, so the curve changes nothing.
  EXPECT_TRUE(GOColorCurve::GOColorCurveFromText(GBuffer("0;0;1;1;0.2;0.2;0.7;0.7")).IsIdentity());
  EXPECT_FALSE(GOColorCurve().GetFunction());
}

TEST_F(ColorSupportTest, SamplesAreRewrittenForTheDefaultDecodeAndClamped) {
  // With Decode [-1 2] the byte 80 becomes -1 + 3 * 128 / 255 = 0.506, which is 81 again in hex,
  // while the ends fall outside 0 to 1 and are clamped. In the 1-bit row only ten bits are
  // inverted: the six padding bits stay 0, so the second byte is 00 and not 3F.
  const std::tuple<int, std::string, std::string, std::string> cases[] = {
      {3, "8/Decode[1 0]", "0010FF", "FFEF00"},
      {3, "8/Decode[-1 2]", "0080FF", "0081FF"},
      {10, "1/Decode[1 0]", "F0C0", "0F00"},
      {2, "16/Decode[0 2]", "1234FFFF", "2468FFFF"}};
  for (const auto& [width, entries, before, after] : cases) {
    Load(Placed(width, "/ColorSpace/DeviceGray/BitsPerComponent " + entries, before));
    EXPECT_EQ(HexOf(GOImageDefaultDecode(At<GOImage>(0))), after) << entries;
  }
}

TEST_F(ColorSupportTest, BrightnessLightensLightAndInkAlike) {
  // Brightness 0.51 moves a sample by 51 levels, up for grey (80 to B3) and down for ink (80 to
  // 4D), with 10 stopping at 0. In Lab only the lightness moves. Contrast 0.4 fits a stretch by 1
  // / (1 - 0.4) around the middle: 204 becomes 255 and 112 becomes 102. Beyond 1 each component
  // goes to an end, and at -2 all of them meet in the middle.
  const std::tuple<std::string, std::string, double, double, std::string> cases[] = {
      {"/DeviceGray", "80", 0.51, 0, "B3"},
      {"/DeviceCMYK", "80808010", 0.51, 0, "4D4D4D00"},
      {"/DeviceRGB", "CC7020", 0, 0.4, "FF6600"},
      {"/DeviceRGB", "CC7020", 0, 1.5, "FF0000"},
      {"/DeviceRGB", "CC7020", 0, -2, "808080"},
      {"[/Lab<</WhitePoint[0.9642 1 0.8249]/Range[-128 127 -128 127]>>]", "808080", 2.55, 0, "FF8080"}};
  for (const auto& [space, before, brightness, contrast, after] : cases) {
    Load(Placed(1, "/BitsPerComponent 8/ColorSpace" + space, before));
    // Zero for both settings must report that nothing was changed. This comes first, because the
    // next call rewrites the samples of the same image.
    EXPECT_FALSE(GOVSamples::Apply(At<GOImage>(0), std::make_unique<GOVImageBrightnessContrastFilter>(0, 0)));
    GOVSamples::Apply(At<GOImage>(0), std::make_unique<GOVImageBrightnessContrastFilter>(brightness, contrast));
    EXPECT_EQ(HexOf(std::move(*At<GOImage>(0).GetDataStream())), after) << space;
  }
}

}  // namespace
