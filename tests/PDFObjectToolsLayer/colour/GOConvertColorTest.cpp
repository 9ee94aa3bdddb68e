/*
 * Converts colours between spaces and checks the numbers, the spaces that come out and the report
 * of whether anything changed. The sources range from device colours over spot inks, palettes and
 * patterns to profiles, which may be damaged, unreadable or missing. Further tests gather the
 * colours of a page, merge or drop inks, rebuild spaces around a new base and draw a colour patch.
 * Much of this is kept for reuse, such as converters, profiles and output intents, so several
 * tests ask twice, or change a setting in between, to see that nothing stale or failed is kept.
 */
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectToolsLayer/colour/GOColorPatchContents.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOColorantRemap.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/colour/GOVGatherColorInfo.h"
#include "PDFObjectToolsLayer/colour/GOVOutputIntentCache.h"
#include "colour/GCException.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/BrokenFile.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class GOConvertColorTest : public ConversionTest {
 protected:
  // Gives the text of a stream object with the profile as hex data, for use where other tests
  // write "stream 10 ..." by hand; the first three characters from Stream are cut off for that.
  static std::string ProfileStream(int number, const std::string& name, int components) {
    return Stream(number, "/N " + std::to_string(components), Hex(ManagedColors::Profile(name)->GetData().View()))
        .substr(3);
  }
  static GOConversionSettings Plain() { return GOConversionSettings::For(GOColorUse::kPath); }
};

TEST_F(GOConvertColorTest, AgreesWithTransiccForAllIntents) {
  // Transicc takes the levels from 0 to 255 and the ICC number of the intent, the conversion takes
  // fractions and the library's own constant. The next test makes no ManagedColors and gets the
  // plain complement 0 1 1 0 for red.
  const ManagedColors managed;
  for (const auto& [intent, iccIntent] :
       {std::pair{kGOPerceptual, 0}, {kGORelativeColorimetric, 1}, {kGOSaturation, 2}, {kGOAbsoluteColorimetric, 3}}) {
    for (const auto& [r, g, b] : {std::tuple{255, 0, 0}, {12, 200, 99}, {128, 128, 128}, {0, 0, 0}, {250, 240, 230}}) {
      const auto cmyk = GOConvertColor(GOColor::RGB(r / 255.0, g / 255.0, b / 255.0), GOSharedDeviceCMYKSpace(),
                                       GOConversionSettings::For(GOColorUse::kPath, true, intent));
      EXPECT_TRUE(Near(cmyk->View(), Transicc(r, g, b, iccIntent), 0.005)) << intent;
    }
  }
}

TEST_F(GOConvertColorTest, ReducesEveryKindOfSourceAndTellsWhatChanged) {
  // Half a tint of Gold halves its ink: 0.5 of 0 0.2 1 0 is 0 0.1 0.5 0. The DeviceN case goes by
  // the names of its inks: its function would leave a gray of 0.2, but Black 0.2 and Cyan 0.7 go
  // straight to their channels. Index 1 finds the byte FF, a full tint. The ICCBased colour keeps
  // its numbers and still counts as changed, because its space is another one.
  const struct {
    std::string space, value, more;
    Numbers cmyk;
    bool changed;
  } cases[] = {
      {"/DeviceCMYK", "0.1 0.2 0.3 0.4", "", {0.1, 0.2, 0.3, 0.4}, false},
      {"/DeviceRGB", "1 0 0", "", {0, 1, 1, 0}, true},
      {Spot("Gold", "0 0.2 1 0"), "0.5", "", {0, 0.1, 0.5, 0}, true},
      {"[/DeviceN[/Black/Cyan]/DeviceGray 10 0 R]",
       "0.2 0.7",
       "stream 10 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1]>> {pop}",
       {0.7, 0, 0, 0.2},
       true},
      {"[/Indexed" + Spot("Gold", "0 0.2 1 0") + " 1<00FF>]", "1", "", {0, 0.2, 1, 0}, true},
      {"[/ICCBased 10 0 R]", "0 0 1 0", ProfileStream(10, "ps_cmyk", 4), {0, 0, 1, 0}, true},
  };
  for (const auto& row : cases) {
    bool changed;
    const auto cmyk =
        GOConvertColor(Color(row.space, row.value, row.more), GOSharedDeviceCMYKSpace(), Plain(), &changed);
    EXPECT_TRUE(Near(cmyk->View(), row.cmyk)) << row.space;
    EXPECT_EQ(changed, row.changed) << row.space;
  }
}

TEST_F(GOConvertColorTest, AnUncolouredPatternKeepsItsCellAndAColouredOneHasNoColour) {
  Load(
      "/S cs 1 0 0 /T0 scn 0 0 9 9 re f /Pattern cs /T1 scn 0 0 9 9 re f & res ColorSpace /S[/Pattern/DeviceRGB]"
      " & pattern <</PaintType 2>> 0 0 5 5 re f & pattern 0 0 5 5 re f");
  const GOColor& old = At<GOPath>(0).GetFillColor();
  // The tint 1 0 0 is converted while the pattern object stays the same, and a second conversion
  // has to find the space of the first. A coloured cell brings its own colours, so there is
  // nothing to convert and the answer is empty.
  const auto first = GOConvertColor(old, GOSharedDeviceCMYKSpace(), Plain());
  EXPECT_TRUE(Near(first->View(), {0, 1, 1, 0}));
  EXPECT_EQ(first->GetColorSpace()->As<GOUncoloredTilingColorSpace>()->GetPattern(),
            old.GetColorSpace()->As<GOUncoloredTilingColorSpace>()->GetPattern());
  EXPECT_EQ(GOConvertColor(old, GOSharedDeviceCMYKSpace(), Plain())->GetColorSpace(), first->GetColorSpace());
  EXPECT_FALSE(GOConvertColor(At<GOPath>(1).GetFillColor(), GOSharedDeviceCMYKSpace(), Plain()));
}

TEST_F(GOConvertColorTest, TintsFollowTheGrayLevelOrTheLightness) {
  const GOColor gold = Color(Spot("Gold", "0 0 0 0.5"), "0.3");
  const GOColorSpaceRef spot = gold.GetColorSpace();
  const GOColorSpaceRef lab = Color("[/Lab<</WhitePoint[0.9642 1 0.8249]>>]", "50 0 0").GetColorSpace();
  // Without the Lab space the tint is the complement of the gray, 1 - 0.25 = 0.75.
  EXPECT_TRUE(Near(GOConvertColor(GOColor::Gray(0.25), spot, Plain())->View(), {0.75}));
  // Here lightness decides. A full tint of this ink is 0.5 black, so a gray of 0.5 already needs
  // all of it, and the darker 0.1 stays at 1.
  for (const auto& [gray, tint] : {std::pair{1.0, 0.0}, {0.5, 1.0}, {0.1, 1.0}}) {
    EXPECT_TRUE(Near(GOConvertColorToSingleColorant(GOColor::Gray(gray), spot, lab, Plain())->View(), {tint}, 1e-3));
  }
  // Starts as true, so that the call has to reset it for a colour that is already in the target
  // space.
  bool changed = true;
  EXPECT_TRUE(GOConvertColor(gold, spot, Plain(), &changed)->Equals(gold));
  EXPECT_FALSE(changed);
}

TEST_F(GOConvertColorTest, ConvertersAreKeptUntilTheSettingsChangeAndNameTheMissingProfile) {
  const ManagedColors managed;
  const GOColorSpaceRef rgb = GOSharedDeviceRGBSpace(), cmyk = GOSharedDeviceCMYKSpace();
  EXPECT_EQ(GOColorConversion::Find(*rgb, *cmyk, Plain()), GOColorConversion::Find(*rgb, *cmyk, Plain()));
  // A converter for this pair was kept just above. If it outlived the change of settings, nothing
  // would be thrown here. The two ways of converting report different profiles: the first names
  // CMYK, the second RGB.
  GCColorManipulation::Instance()->SetTopProfileMode(kGCRGB, true, GCColorManipulation::kOff, true);
  GCColorManipulation::Instance()->SetTopProfileMode(kGCCMYK, false, GCColorManipulation::kOff, true);
  EXPECT_EQ(GetThrownCode([&] { GOConvertColor(GOColor::RGB(1, 0, 0), cmyk, Plain()); }), GOCode::kNoCMYKProfile);
  EXPECT_EQ(GetThrownCode([&] { GOColorConvertorFunction(rgb, cmyk, Plain()); }), GOCode::kNoRGBProfile);
}

TEST_F(GOConvertColorTest, ADamagedProfileGivesTheDeviceSpaceAndAMessage) {
  const GOColorSpaceRef space = Color("[/ICCBased 10 0 R]", "0 0 0 1", "stream 10 <</N 4>> nothing").GetColorSpace();
  // Cleared first, so that the last message can only be about this stream, whose data is no
  // profile. Its /N 4 still decides the replacement, DeviceCMYK.
  GOColorMessageList::Instance().Clear();
  EXPECT_EQ(GOCreateGCColorSpace(space.Get())->GetKind(), GCColorSpace::kDeviceCMYK);
  EXPECT_EQ(GOColorMessageList::Instance().GetLast()->GetNumber(), GCSimpleException::kInvalidProfile);
  EXPECT_EQ(GOICCBasedFamilyCode(*space), GOColorSpaceResource::kNoFamily);

  const GCICCProfileRef profile = ManagedColors::Profile("srgb");
  // An RGB profile yields no space when CMYK is asked for.
  EXPECT_FALSE(GOCreateICCBasedColorSpace(profile, kGCCMYK));
  EXPECT_EQ(GOCreateICCBasedColorSpace(profile), GOCreateICCBasedColorSpace(ManagedColors::Profile("srgb")));
  EXPECT_EQ(GOICCSpaceKind(*GOCreateICCBasedColorSpace(profile)), GCColorSpace::kICCBasedRGB);
}

TEST_F(GOConvertColorTest, TheOutputIntentComesFirstOnRequestAndIsReadAgainAfterAChange) {
  const ManagedColors managed;
  // The first intent has no profile and is passed over, so the override finds the one of the
  // second. The intent added at the end has a subtype but no profile; the answer then falls back
  // to the default, which shows that the earlier one was not simply kept.
  Load("root /OutputIntents[<</S/GTS_PDFA1>><</S/GTS_PDFX/DestOutputProfile 10 0 R>>] & " +
       ProfileStream(10, "ps_cmyk", 4));
  const GOContextGuard guard = GOContextGuard::GOContextGuardDocument(Document());
  const auto uses = [](const char* name) {
    return GOResolveConversionProfile(GCDeviceCMYK(), GOColorUse::kPath, false)->IsEqual(*ManagedColors::Profile(name));
  };
  EXPECT_TRUE(uses("default_cmyk"));
  GCColorManipulation::Instance()->SetTopOverrideTarget(1, true);
  EXPECT_TRUE(uses("ps_cmyk"));
  // The intent has a CMYK profile and so gives nothing for RGB.
  EXPECT_FALSE(GOOutputIntentProfileForFamily(kGCRGB));
  Document().AddOutputIntent()->SetSubtype(GString("GTS_PDFX"));
  EXPECT_TRUE(uses("default_cmyk"));
}

TEST_F(GOConvertColorTest, AFailedReadOfTheOutputIntentIsNotRemembered) {
  Load("root /OutputIntents[<</S/GTS_PDFX/DestOutputProfile 10 0 R>>] & stream 10 <</N 4/Filter/FlateDecode>> data");
  // The data can't be inflated. Had the first failure been kept as "no profile", the second round
  // would throw nothing.
  for (int time = 0; time < 2; ++time) {
    EXPECT_NE(GetThrownCode([&] { GOVOutputIntentCache::GetInstance().GetProfile(Doc()); }), 0);
  }
}

TEST_F(GOConvertColorTest, GathersSpacesInTheOrderOfTheirFirstUse) {
  const auto gather = [&](const GOVGatherColorInfo::Options& options) {
    GOColorInfoReport report(GOColorInfoReport::kSpacesAndValues);
    GOVGatherColorInfo visitor(report, options);
    Page().Accept(visitor);
    std::string names;
    for (const GOColorSpaceRef& space : report.GetColorSpaces()) names += space->GetFamilyName().ToStdString() + " ";
    return names + std::to_string(report.GetColors().size());
  };
  // A and B are equal inks under two names and count as one space, and the palette is reported by
  // its base, DeviceCMYK. Gray occurs only inside the form, Lab only as the space of its group,
  // and RGB only in the annotation, so each option shows in the result. The number at the end
  // counts colours: Lab adds a space but no colour.
  Load(
      "/A cs 1 scn 0 0 9 9 re f /B cs 1 scn 0 0 9 9 re f /I cs 0 scn 0 0 9 9 re f /Fm0 Do"
      " & res ColorSpace /A" +
      Spot("Gold", "0 0 1 0") + "/B" + Spot("Gold", "0 0 1 0") +
      "/I[/Indexed/DeviceCMYK 0<00000000>]"
      " & form <</Group<</S/Transparency/CS[/Lab<</WhitePoint[1 1 1]>>]>>>> 0.5 G 0 0 9 9 re S & annot "
      "/Subtype/Square/IC[1 0 0]");
  EXPECT_EQ(gather({}), "Separation DeviceCMYK DeviceGray 3");
  EXPECT_EQ(gather({.everyLevel = false, .groupSpaces = true}), "Separation DeviceCMYK Lab 2");
  EXPECT_EQ(gather({.annotations = true}), "Separation DeviceCMYK DeviceGray DeviceRGB 4");
  EXPECT_EQ(gather({.allObjects = false}), "0");
}

TEST_F(GOConvertColorTest, ColorantsAreMergedDroppedAndSpreadByName) {
  const GOColorSpaceRef gold = Color(Spot("Gold", "0 0 1 0"), "1").GetColorSpace();
  // The function turns a b into 0 0 a b, so the first ink prints as yellow and the second as
  // black.
  const std::string any = "stream 10 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> {0 0 4 2 roll}";
  const GOColorSpaceRef inks = Color("[/DeviceN[/Black/Yellow]/DeviceCMYK 10 0 R]", "1 1", any).GetColorSpace();
  const GOColor color = Color("[/DeviceN[/Gold/Coal]/DeviceCMYK 10 0 R]", "0.5 0.5", any);
  const GOColorantReplacement toGold{gold, 0, GBuffer("Gold")}, drop,
      toProcess{inks, GOColorantReplacement::kAllColorants, {}};
  // Two inks that fall together multiply what they let through: 1 - (1 - 0.5)(1 - 0.5) = 0.75.
  // When all are dropped, one colorant None is left with tint 0. In the last case Coal spreads
  // over two inks, with its 0.5 in Black and 0 in Yellow.
  const struct {
    const GOColorantReplacement *gold, *coal;
    std::string names;
    Numbers tints;
  } cases[] = {{nullptr, &toGold, "Gold", {0.75}},
               {&drop, nullptr, "Coal", {0.5}},
               {&drop, &drop, "None", {0}},
               {nullptr, &toProcess, "GoldBlackYellow", {0.5, 0.5, 0}}};
  for (const auto& row : cases) {
    GOColorantReplacementMap map;
    if (row.gold) map.Put(GBuffer("Gold"), *row.gold);
    if (row.coal) map.Put(GBuffer("Coal"), *row.coal);
    const GOColorSpaceRef space = GORemapSpecialColorSpace(Doc(), color.GetColorSpace(), map, false);
    std::string names;
    for (const GBuffer& name : GOColorantNames::GetAll(*space)) names += name.View();
    EXPECT_EQ(names, row.names);
    EXPECT_TRUE(
        Near(GORemapColorChannels(color.GetColorSpace(), map, *color.GetValue(), space, true)->View(), row.tints));
    // Whatever was merged or dropped, no ink at all must still look like bare paper.
    const Numbers paper(row.tints.size(), 0.0);
    EXPECT_TRUE(Near(GOColor(space, paper).CreateBaseColor()->View(), {0, 0, 0, 0}, 0.004));
  }

  // Inks of two spaces multiply: yellow over cyan is green.
  const GOColorSpaceRef sky = Color(Spot("Sky", "1 0 0 0"), "1").GetColorSpace();
  const GOColorSpaceRef both = GOCreateCombinedColorSpace(Doc(), {{gold, 0, GBuffer("Gold")}, {sky, 0, GBuffer("Sky")}},
                                                          GOSharedDeviceRGBSpace(), false);
  const auto green = GOColor(both, Numbers{1, 1}).CreateBaseColor();
  EXPECT_GT(green->View()[1], std::max(green->View()[0], green->View()[2]) + 0.2);
}

TEST_F(GOConvertColorTest, PalettesAndPatternsAreRebuiltAroundANewBase) {
  const GOColorSpaceRef gold = Color(Spot("Gold", "0 0 1 0"), "1").GetColorSpace();
  const GOColor index = Color("[/Indexed/DeviceGray 1<00FF>]", "1");
  // Entry 1 is FF, a gray of 1, and its number is taken over as a tint of 1; the inverting
  // function makes it 0. From one component to the three of RGB there is no result without a
  // function.
  EXPECT_TRUE(GORebuildColor(index, gold).CreateConvertedColor()->Equals(GOColor(gold, Numbers{1})));
  EXPECT_FALSE(GORebuildSpace(index.GetColorSpace(), GOSharedDeviceRGBSpace()));
  const GOTintCreatorFunction invert;
  EXPECT_TRUE(Near(GORebuildColor(index, gold, &invert).CreateConvertedColor()->View(), {0}));

  Load("/Pattern cs /P0 scn 0 0 9 9 re f");
  const GOColorSpaceRef pattern = At<GOPath>(0).GetFillColor().GetColorSpace();
  const GOColorConvertorFunction toGray(GOSharedDeviceRGBSpace(), GOSharedDeviceGraySpace(), Plain());
  // Rebuilding makes a new space in gray. The pattern on the page has to stay RGB, as the last
  // check shows.
  const GOColorSpaceRef rebuilt = GORebuildSpace(pattern, GOSharedDeviceGraySpace(), &toGray);
  EXPECT_TRUE(Near(GOSolidColorForShading(*rebuilt->As<GOShadingColorSpace>(), {}).View(), {0.3}, 0.01));
  EXPECT_EQ(GOColorSpaceProcessFamily(pattern.Get()), kGCRGB);
}

// Its colours would stay as they are for as long as the document is open.
TEST_F(GOConvertColorTest, AProfileThatCantBeReadForAMomentIsNoBadOne) {
  Load("");
  Doc().GetRoot().Put("Kept"_name, GANewStreamFromBuffer(ManagedColors::Profile("default_cmyk")->GetData(), Doc()));
  // The saved copy is opened as a document of its own, so the profile has to be read from the
  // file. While the file is broken the lookup must throw and keep nothing; afterwards the same
  // stream gives its CMYK profile.
  GADoc doc{GPathName(Saved())};
  const GAStream stream = GAStream::FromObject(doc.GetRoot().Get("Kept"_name));
  {
    const BrokenFile broken(doc.GetPathName());
    ASSERT_TRUE(broken.WasOpen());
    EXPECT_THROW(GOICC2GCICCSpaceMap::Instance().Lookup(stream), GException);
  }
  EXPECT_EQ(GOICC2GCICCSpaceMap::Instance().Lookup(stream)->GetColorSpace(), kGCCMYK);
  doc.Close();
}

// It will not come back, and must not cost a failure in each visitor.
TEST_F(GOConvertColorTest, AProfileInAnotherFileThatIsMissingIsABadOne) {
  Load("");
  const GAStream stream = GANewStreamFromBuffer(GBuffer(), Doc());
  // With /F the data is in another file, which doesn't exist. The lookup must answer with an
  // invalid entry instead of throwing.
  stream.GetDict().Put("F"_name, GAString(Doc(), GBuffer("/nowhere/missing.icc")));
  GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
  GPrefRegistry::SetValue(kPrefSystemModule, "ExternalData", "Folder", GString("/nowhere"));
  EXPECT_FALSE(GOICC2GCICCSpaceMap::Instance().Lookup(stream)->IsValid());
  GPrefRegistry::Stop();
}

TEST_F(GOConvertColorTest, APatchFitsItsGradientAndTellsOfChanges) {
  struct Counter : GObserver {
    void UpdateWithMessage(GSubject&, std::int32_t message) override { messages.push_back(message); }
    std::vector<int> messages;
  } counter;
  Load(
      "/Pattern cs /R scn 0 0 9 9 re f & res Pattern /R<</PatternType 2/Shading<</ShadingType 3/ColorSpace/DeviceGray"
      "/Coords[10 10 10 30 10 10]/Function" +
      Linear("0", "1") + ">>>>");
  {
    // The inner block ends the patch before the messages are compared, so that those it sends at
    // its end are included; the counter outlives it.
    GOColorPatchContents patch;
    patch.Attach(counter);
    patch.SetColor(At<GOPath>(0).GetFillColor());
    patch.SetBounds({0, 0, 100, 50});
    patch.SetBounds({0, 0, 100, 50});
    const auto& path = dynamic_cast<GOPath&>(patch.GetForm().GetContent()->GetObjectAt(0));
    const GOShadingColorSpace& pattern = *path.GetFillColor().GetColorSpace()->As<GOShadingColorSpace>();
    // The gradient's circles span 0 to 40 by 0 to 20. Divided by 40, the coordinates 10 and 30
    // become 0.25 and 0.75. The matrix then scales by 50, the shorter side of the patch, and
    // centres the result with (100 - 50) / 2 = 25.
    EXPECT_EQ(pattern.GetMatrix(), (GMatrix{50, 0, 0, 50, 25, 0}));
    const std::string form = DescribeObject(patch.GetForm().GetStream());
    EXPECT_NE(form.find("0.25 0.25 0.25 0.75 0.25 0.25"), std::string::npos) << form;
    EXPECT_EQ(patch.GetForm().GetBBox(), (GRect{0, 0, 100, 50}));
  }
  EXPECT_EQ(counter.messages, (std::vector{10, 10, 11}));
}

}  // namespace
