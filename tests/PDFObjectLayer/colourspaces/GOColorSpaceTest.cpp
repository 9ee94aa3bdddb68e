/*
 * Reads colour spaces from their text in a file and checks their values, conversions, colorant
 * names, equality and changes. Tables of cases hold most of the ground: each row loads a fresh
 * document with the space as object 10, beside the helper objects it refers to. Expected values
 * are strings made by the helpers of ColorTest, and failures appear as their codes. Later tests
 * change spaces or make new ones, and one has Ghostscript separate the saved page into plates.
 */
#include <array>
#include <cmath>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectLayer/colourspaces/GOColorPalette.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpcFilterSource.h"
#include "PDFObjectLayer/colourspaces/GOLabSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "tests/PDFObjectLayer/colourspaces/ColorTest.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

using GOColorSpaceTest = ColorTest;

// A tint t gives t times /C1, as /C0 is zero: 0.5 becomes 0 0.25 0.5 0.
const std::string kToCMYK = "<< /FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0 0] /C1 [0 0.5 1 0] >>";
// Uses the constant above, so it has to stay below it: constants of one file are set up in the
// order they are written.
const std::string kGold = "[/Separation /Gold /DeviceCMYK " + kToCMYK + "]";
// Object 11: a tint transform from two inputs to RGB.
const std::string kTwoToRGB = StreamObject(11, "/FunctionType 4 /Domain [0 1 0 1] /Range [0 1 0 1 0 1]", "{ 0.25 }");

// A profile that is no more than a header and a white point.
std::string ProfileOf(const std::string& dataSpace) {
  using namespace std::string_literals;
  // An ICC header has 128 bytes, with the data colour space at 16 and the signature at 36.
  std::string profile(128, '\0');
  profile.replace(16, 4, dataSpace);
  profile.replace(36, 4, "acsp");
  // One tag follows: 128 bytes of header, 4 for the count and 12 for the entry put its data at
  // 144, or 0x90. The white point is 0.75 1 0.5 in 16.16 numbers. The s suffix is needed, as a
  // plain literal would end at the first zero byte.
  return profile + "\0\0\0\1wtpt\0\0\0\x90\0\0\0\x14XYZ \0\0\0\0\0\0\xC0\0\0\1\0\0\0\0\x80\0"s;
}

TEST_F(GOColorSpaceTest, FamiliesTheirValuesAndTheirWayDown) {
  // The program in object 11 leaves its two inputs on the stack and adds 0.25, so full tints give
  // DeviceRGB 1 1 0.25.
  const std::string others = kTwoToRGB + StreamObject(12, "/N 4", ProfileOf("CMYK")) +
                             StreamObject(13, "/N 3 /Range [0 100 -128 127 -128 127]", ProfileOf("Lab "));
  const struct {
    std::string text;
    int family;
    const char *described, *initial, *base, *white, *clamped, *prefixed;
    bool grey;
  } cases[] = {
      {"/DeviceGray", 520, "Gray", "0", "DeviceGray 0", "1", "1", "BuiltIn-Gray", true},
      {"[/DeviceRGB]", 513, "RGB", "0 0 0", "DeviceRGB 0 0 0", "1 1 1", "1 0 0.5",
       "BuiltIn-Red BuiltIn-Green BuiltIn-Blue", false},
      {"/DeviceCMYK", 514, "CMYK", "0 0 0 1", "DeviceCMYK 0 0 0 1", "0 0 0 0", "1 0 0.5 1",
       "BuiltIn-Cyan BuiltIn-Magenta BuiltIn-Yellow BuiltIn-Black", false},
      {"[/CalGray << >>]", 1032, "CalGray", "0", "CalGray 0", "1", "1", "BuiltIn-Gray", true},
      {"[/CalRGB << >>]", 1025, "CalRGB", "0 0 0", "CalRGB 0 0 0", "1 1 1", "1 0 0.5",
       "BuiltIn-Red BuiltIn-Green BuiltIn-Blue", false},
      {"[/Lab << /Range [-20 20 10 20] >>]", 1028, "Lab", "0 0 0", "Lab 0 0 0", "100 0 10", "100 -20 10",
       "BuiltIn-L BuiltIn-a BuiltIn-b", false},
      {"[/ICCBased 12 0 R]", 1152, "ICC based", "0 0 0 0", "ICCBased 0 0 0 0", "0 0 0 0", "120 -150 0.5 2",
       "BuiltIn-Cyan BuiltIn-Magenta BuiltIn-Yellow BuiltIn-Black", false},
      {"[/ICCBased 13 0 R]", 1152, "ICC based", "0 0 0", "ICCBased 0 0 0", "100 0 0", "120 -150 0.5",
       "BuiltIn-L BuiltIn-a BuiltIn-b", false},
      {kGold, 32, "Separation: Gold (Spot color)", "1", "DeviceCMYK 0 0.5 1 0", "0", "1", "Spot-Gold", false},
      {"[/Separation /Black /DeviceCMYK 7]", 32, "Separation: Black (Process color)", "1", "none", "0", "1",
       "BuiltIn-Black", true},
      {"[/Separation /All /DeviceGray /Identity]", 32, "Separation: All (Registration color)", "1", "DeviceGray 1", "0",
       "1", "Spot-All", true},
      {"[/DeviceN [/Cyan /Gr#C3#BCn] /DeviceRGB 11 0 R]", 64, "DeviceN (Spot + process colors)", "1 1",
       "DeviceRGB 1 1 0.25", "0 0", "1 0", "BuiltIn-Cyan Spot-Grün", false},
      {"[/DeviceN [/Black /None] /DeviceCMYK 11 0 R << /Subtype /NChannel >>]", 64,
       "NChannel (Multiple process colors)", "1 1", "none", "0 0", "1 0", "BuiltIn-Black", true},
      {"[/Indexed " + kGold + " 1 <3300>]", 16, "Indexed", "0", "DeviceCMYK 0 0.1 0.2 0", "0", "1", "Spot-Gold", false},
      {"[/Pattern /DeviceRGB]", 16384, "Unknown", "0 0 0", "TilingBaseSpace 0 0 0", "1 1 1", "1 0 0.5", "", false},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.text);
    // The same text is stored again as object 20, so that equality is checked between two separate
    // objects.
    const GOColorSpaceRef space = Space(row.text, others + "20 0 obj " + row.text + " endobj");
    // Cleared so that the check below shows that asking a space about itself changes nothing in
    // the document.
    Doc().SetModified(false);
    EXPECT_EQ(space->GetFamily(), row.family);
    EXPECT_EQ(GOColorSpaceResource::Describe(space.Get(), true).ToUTF8(), row.described);
    const GOColor initial(space, space->CreateDefaultValue());
    EXPECT_EQ(Text(initial.View()), row.initial);
    EXPECT_EQ(Text(initial.CreateBaseColor()), row.base);
    EXPECT_EQ(Text(space->CreateWhiteValue()->View()), row.white);
    // Cut to the number of components. For Lab with /Range [-20 20 10 20] this gives 100 -20 10,
    // as 0.5 lies below the last range. The ICC spaces leave the values alone.
    const double wild[] = {120, -150, 0.5, 2};
    GOColor color(space, std::span(wild, space->GetComponentCount()));
    space->ClampValue(*color.GetValue());
    EXPECT_EQ(Text(color.View()), row.clamped);
    // The old name shows that the table is replaced, not added to.
    GTable<GBuffer> names{GBuffer("old")};
    GOPrefixedColorantNames(*space, names, false);
    EXPECT_EQ(Text(names), row.prefixed);
    EXPECT_EQ(space->IsGrayCompatible(), row.grey);
    EXPECT_TRUE(space->IsEqual(*Factory().CreateColorSpace(Doc().GetObject(20))));
    EXPECT_FALSE(Doc().IsModified());
    // Even the row with the same name differs, because this Gold becomes pure black in CMYK.
    EXPECT_FALSE(space->IsEqual(*Factory().CreateSeparationSpace(Doc(), GBuffer("Gold"), 0, 0, 0, 1)));
  }
  // The factory answers these with no space; only the empty array below makes it throw.
  for (const char* text : {"/Pattern", "[/Pattern]", "[/Pattern /DeviceRGB 1]", "[/Other]", "<< >>", "7"}) {
    EXPECT_FALSE(Space(text)) << text;
  }
  EXPECT_EQ(Outcome([&] { Space("[]"); }), "1000000");
}

TEST_F(GOColorSpaceTest, ColoursKeepOnlyValuesThatFit) {
  GOColor color = GOColor::Gray(0.3);
  // One grey value fits the other grey space and is kept. The three components of RGB do not fit
  // it, so the next change leaves a colour with a space and no value.
  color.SetColorSpace(Space("[/CalGray << >>]"));
  EXPECT_EQ(Text(&color), "CalGray 0.3");
  color.SetColorSpace(Factory().GetDeviceSpaceFor(3));
  EXPECT_EQ(Text(&color), "DeviceRGB");
  // Having no value is not the same as being black.
  EXPECT_FALSE(color.Equals(GOColor::RGB(0, 0, 0)));
  // General values are turned into the kind the space uses, if their number is right.
  color.SetValue(std::make_unique<GOColorNValue>(GTable<double>{0.5, 0, 0}));
  EXPECT_EQ(color.GetValue()->GetKind(), GOColorValue::kRGB);
  // The tolerance lies between 0.00001 and 0.00002.
  EXPECT_TRUE(color.Equals(GOColor::RGB(0.50001, 0, 0)));
  EXPECT_FALSE(color.Equals(GOColor::RGB(0.50002, 0, 0)));
  // Three components are not enough: a Lab value does not belong in an RGB space and is dropped.
  color.SetValue(std::make_unique<GOLabValue>());
  EXPECT_FALSE(color.GetValue());
  EXPECT_TRUE(GOColor().Equals(GOColor()));

  color = GOColor::RGB(NAN, 2, 0);
  color.GetColorSpace()->ClampValue(*color.GetValue());
  // Clamping lets a value that is not a number through, so later steps can still meet one.
  EXPECT_TRUE(std::isnan(color.View()[0]));

  GOColorPalette palette;
  // Entries are two bytes wide, so the overlapping pointers give the entries 1 2 and 2 3.
  palette.Reset(2);
  const std::uint8_t bytes[] = {1, 2, 3};
  palette.Append(bytes);
  EXPECT_EQ(palette.Find(bytes + 1), -1);
  palette.Append(bytes + 1);
  // The copy must be able to find entries as well, not just hold their bytes.
  EXPECT_EQ(GOColorPalette(palette).Find(bytes + 1), 1);
}

TEST_F(GOColorSpaceTest, RingsAndHugeCountsEndAtOnce) {
  std::string chain;  // 30 leads through eight spaces, 29 through nine
  // Each space has the next as its alternate, down to the grey in 37. Object 10 adds one more on
  // top: starting at 31 makes eight spaces and still reaches DeviceGray 1, starting at 30 makes
  // nine and gives none.
  for (int n = 29; n < 37; ++n) {
    chain += std::to_string(n) + " 0 obj [/Separation /S " + std::to_string(n + 1) + " 0 R /Identity] endobj ";
  }
  // Object 11 names object 10 as its alternate and so closes a ring. Object 12 claims two thousand
  // million components, which must be refused before anything of that size is made.
  const std::string others = chain + "37 0 obj /DeviceGray endobj " + StreamObject(11, "/N 1 /Alternate 10 0 R", "") +
                             StreamObject(12, "/N 2000000000", "") + StreamObject(13, "/N 2", ProfileOf("XYZ ")) +
                             "14 0 obj << /PatternType 2 /Shading << /ShadingType 2 /ColorSpace 10 0 R >> >> endobj";
  const std::pair<const char*, const char*> cases[] = {
      {"[/Separation /S 31 0 R /Identity]", "DeviceGray 1"},
      {"[/Separation /S 30 0 R /Identity]", "none"},
      {"[/Separation /S 10 0 R /Identity]", "none"},
      {"[/DeviceN [/S] [/Pattern 10 0 R] /Identity]", "none"},
      {"[/DeviceN (S) /DeviceGray /Identity]", "1112011"},
      {"[/Pattern 10 0 R]", "none"},
      {"[/Pattern 7]", "none"},
      {"[/UncoloredPattern 10 0 R 10 0 R]", "none"},
      {"[/Indexed 10 0 R 0 <00>]", "1112026"},
      {"[/Indexed 14 0 R 0 <00>]", "1112026"},
      {"[/Indexed /DeviceCMYK 2147483647 <00>]", "1112026"},
      {"[/Indexed /DeviceRGB 2 <>]", "1112026"},
      {"[/Indexed /DeviceRGB -1 <>]", "1112026"},
      {"[/Indexed /DeviceRGB /x <>]", "1112019"},
      {"[/ICCBased 11 0 R]", "ICCBased 0"},
      {"[/ICCBased 12 0 R]", "1112009"},
      {"[/ICCBased 13 0 R]", "1112022"},
  };
  for (const auto& [text, outcome] : cases) {
    const GOColorSpaceRef space = Space(text, others);
    // Each of these calls looks into the spaces below, so a ring has to end in all of them. The
    // first failure decides the outcome.
    EXPECT_EQ(Outcome([&] {
                GTable<GBuffer> names;
                GOPrefixedColorantNames(*space, names, true);
                space->IsAdditive();
                space->IsGrayCompatible();
                space->GetRenderingSpace();
                GOVCollector visitor;
                space->Accept(visitor);
                return Text(GOColor(space, space->CreateDefaultValue()).CreateBaseColor());
              }),
              outcome)
        << text;
  }
}

TEST_F(GOColorSpaceTest, CalibratedParameters) {
  double v[3];
  // Gamma and black point are numbers where arrays belong, and their defaults are told. The white
  // point has two numbers of three and no default to fall back on, so reading it throws.
  GOColorSpaceRef space = Space("[/CalRGB << /Gamma 2.2 /BlackPoint 1 /WhitePoint [1 1] >>]");
  auto& rgb = *space->As<GOCalibratedRGBSpace>();
  rgb.GetGamma(v[0], v[1], v[2]);
  EXPECT_EQ(Text(v), "1 1 1");
  rgb.GetBlackPoint(v[0], v[1], v[2]);
  EXPECT_EQ(Text(v), "0 0 0");
  EXPECT_EQ(Outcome([&] { rgb.GetWhitePoint(v[0], v[1], v[2]); }), "1112003");
  GTable<double> matrix;
  // There is no /Matrix, so the identity comes back, to be changed and written in full.
  rgb.GetMatrix(matrix);
  matrix[1] = 2;
  rgb.SetMatrix(matrix);
  rgb.SetGamma(1, 2, 3);
  rgb.SetWhitePoint(4, 5, 6);
  rgb.SetBlackPoint(7, 8, 9);
  EXPECT_EQ(ToText(space->GetObject()),
            "{[/CalRGB <</BlackPoint [7 8 9] /Gamma [1 2 3] /Matrix [1 2 0 0 1 0 0 0 1] /WhitePoint [4 5 6]>>]}");

  const GOColorSpaceRef one = Factory().CreateCalGraySpace(Doc()), other = Factory().CreateCalGraySpace(Doc());
  // Two spaces with the same parameters are equal though they are separate objects.
  EXPECT_TRUE(one->IsEqual(*other));
  other->As<GOCalibratedGraySpace>()->SetGamma(1.8);
  EXPECT_FALSE(one->IsEqual(*other));

  // CalGray wants a single number here, so the array counts as missing.
  EXPECT_EQ(Space("[/CalGray << /Gamma [2.2] >>]")->As<GOCalibratedGraySpace>()->GetGamma(), 1);
  // There is no dictionary to write the gamma into.
  EXPECT_EQ(Outcome([&] { Space("[/CalGray 7]")->As<GOCalibratedGraySpace>()->SetGamma(2); }), "1112002");
  GTable<GOColorRange> ranges;
  Space("[/ICCBased 11 0 R]", StreamObject(11, "/N 3 /Range [0 2]", ""))->GetComponentRanges(ranges);
  // Two numbers are too few for three components, so the whole range falls back to 0 to 1.
  EXPECT_EQ(ranges[0].max, 1);
  Space("[/ICCBased 11 0 R]", StreamObject(11, "/N 3", ProfileOf("Lab ")))->GetComponentRanges(ranges);
  // Without a /Range the limits come from the data space in the profile.
  EXPECT_EQ(ranges, (GTable<GOColorRange>{{0, 100}, {-128, 127}, {-128, 127}}));
  EXPECT_EQ(Outcome([&] { Space("[/Lab << /Range [1 2 3] >>]")->CreateWhiteValue(); }), "1112015");
}

TEST_F(GOColorSpaceTest, AnICCSpaceFollowsItsNewProfile) {
  // The old data is hex text of one byte, so there is no profile to read. The filter is there to
  // check that a new profile is stored in a way that reads back unchanged.
  const GOColorSpaceRef space = Space("[/ICCBased 11 0 R]", StreamObject(11, "/N 3 /Filter /ASCIIHexDecode", "00>"));
  auto& icc = *space->As<GOICCSpace>();
  EXPECT_EQ(icc.GetAlternateSpace()->GetFamily(), GOColorSpaceResource::kDeviceRGB);  // by the number
  EXPECT_EQ(icc.GetRenderingSpace(), space);

  const GBuffer profile(ProfileOf("Lab "));
  GMemoryInStream data(profile);
  icc.SetProfileStream(data);
  GBuffer stored;
  GInStreamReadAll(*icc.OpenProfileStream(), stored);
  EXPECT_EQ(stored, profile);
  double white[3];
  icc.GetAlternateSpace()->As<GOLabSpace>()->GetWhitePoint(white[0], white[1], white[2]);
  // The alternate is no longer chosen by the number of components but made from the new profile,
  // with its white point.
  EXPECT_EQ(Text(white), "0.75 1 0.5");
}

TEST_F(GOColorSpaceTest, PalettesAreScaledChangedAndFiltered) {
  EXPECT_EQ(Text(Space("[/Indexed /DeviceRGB 1 <FF0000FF>]")->As<GOIndexedSpace>()->GetPalette()), "1 0 0 1 0 0");
  // A byte b stands for min + b / 255 * (max - min): FF00FF is 100 -128 127, and 008080 is 0 0 0.
  // The lone 99 lies beyond the last index, 1.
  const GOColorSpaceRef space = Space("[/Indexed [/Lab << /Range [-128 127 -128 127] >>] 1 <FF00FF 008080 99>]");
  auto& indexed = *space->As<GOIndexedSpace>();
  // An index below zero takes the first entry; 7.9 in the next check takes the last.
  EXPECT_EQ(Text(indexed.GetPaletteEntry(-3)), "100 -128 127");
  EXPECT_EQ(Text(GOColor(space, std::array{7.9}).CreateConvertedColor()), "Lab 0 0 0");
  // The entries are converted, not just read in another way: L 100 and 0 become grey 1 and 0.
  indexed.SetBaseSpace(*Factory().GetDeviceSpaceFor(1));
  EXPECT_EQ(Text(indexed.GetPalette()), "1 0");
  indexed.SetLookupData(GBuffer("\x33\x66\xFF"));
  // With one byte to an entry, three bytes make the highest index 2.
  EXPECT_EQ(indexed.GetHival(), 2);
  EXPECT_EQ(Text(indexed.GetPalette()), "0.2 0.4 1");
  // A lookup table has to be a string or a stream.
  EXPECT_EQ(Outcome([&] { indexed.SetLookup(GANumber(Doc(), 1)); }), "1112027");

  struct Invert : GOImageChainingFilter {
    bool IsPassThrough() const override { return false; }
    bool ReadRow(GTable<double>& values, std::int32_t) override {
      const bool more = GetUpstream().ReadRow(values, 2);
      // Turns 0.2 0.4 1 into 0.8 0.6 0.
      for (double& value : values) value = 1 - value;
      return more;
    }
  } invert;
  EXPECT_EQ(Text(indexed.FilterIndexedPalette(invert)->As<GOIndexedSpace>()->GetPalette()), "0.8 0.6 0");
  GOImageChainingFilter nothing;
  // A filter that lets everything through yields no new space.
  EXPECT_FALSE(indexed.FilterIndexedPalette(nothing));
}

TEST_F(GOColorSpaceTest, Colorants) {
  GOColorSpaceRef space = Space("[/DeviceN [/Cyan /None /Orange] /DeviceRGB /Identity]");
  EXPECT_EQ(GOColorantNames::GetKinds(*space), 13);
  GTable<GBuffer> names;
  GTable<double> tints;
  // Puts Orange into the table, the only spot colour of the three.
  EXPECT_TRUE(GOColorantNames::KeepSpot(*space, names));
  const GOColor mixed(space, std::array{0.1, 0.2, 0.3});
  // Adds to the names already there, hence Orange twice. /None prints nothing, so its tint of 0.2
  // is left out.
  GOColorantNames::GetPrintingWithTints(*space, mixed.GetValue(), names, tints);
  EXPECT_EQ(Text(names) + ", " + Text(tints), "Orange Cyan Orange, 0.1 0.3");
  // Orange is no process colour, so the mixture cannot be told in CMYK alone.
  EXPECT_FALSE(mixed.CreateCMYKFromProcessColorants());
  GOColorSpaceResource::ColorSpaceType family;
  bool hasNone;
  EXPECT_TRUE(space->As<GODeviceNSpace>()->GetColorantAlternateValue(GBuffer("Orange"), family, tints, hasNone, true));
  EXPECT_TRUE(hasNone);
  // A full tint of Orange with the others at zero, passed on unchanged by /Identity.
  EXPECT_EQ(Text(tints), "0 0 1");

  space = Space("[/DeviceN [/Black /None /Cyan] /DeviceRGB /Identity]");
  // Tints go to their place by name, not by order: Black 0.2 comes last and Cyan 0.7 first, while
  // the 0.5 of /None is dropped.
  EXPECT_EQ(Text(GOColor(space, std::array{0.2, 0.5, 0.7}).CreateCMYKFromProcessColorants()), "DeviceCMYK 0.7 0 0 0.2");
  double cmyk[4];
  EXPECT_TRUE(Space(kGold)->As<GOSeparationSpace>()->GetTintCMYK(0.5, cmyk[0], cmyk[1], cmyk[2], cmyk[3]));
  EXPECT_EQ(Text(cmyk), "0 0.25 0.5 0");

  const std::pair<const char*, int> prefixed[] = {
      {"BuiltIn-Gray", 520}, {"BuiltIn-Blue", 513}, {"BuiltIn-a", 1028}, {"Spot-", 64},
      {"Magenta", 64},       {"BuiltIn-Cyan", 0},   {"Gold", 0}};
  for (const auto& [name, code] : prefixed) EXPECT_EQ(GOColorSpaceTypeOfColorant(GBuffer(name)), code) << name;
}

TEST_F(GOColorSpaceTest, AVisitMeetsEachPartOnce) {
  struct Lister : GOVCollector {
    void VisitColorSpace(GOColorSpaceResource& space) override {
      // The star tells that a DeviceN space is on the context stack during the visit.
      met += space.GetFamilyName().ToStdString() + (GOContextStack::GetCurrentDeviceNSpace() ? "* " : " ");
    }
    std::string met;
  } lister;
  // /Unused is not among the names of the space, so the visit must pass it by.
  const GOColorSpaceRef space = Space("[/Indexed [/DeviceN [/Cyan /Gold] /DeviceRGB 11 0 R << /Colorants << /Gold " +
                                          kGold + " /Unused " + kGold + " >> >>] 0 <0000>]",
                                      kTwoToRGB);
  space->Accept(lister);
  // The visitor remembers where it has been: the second time it meets the outer space but does not
  // go into its parts again.
  space->Accept(lister);
  EXPECT_EQ(lister.met, "Indexed DeviceN* Separation* Indexed ");
}

TEST_F(GOColorSpaceTest, NChannelAttributes) {
  // The attributes get three entries, /Subtype, /MixingHints and /Process, which the count below
  // relies on.
  const auto with = [&](const std::string& process) {
    return Space("[/DeviceN [/C /K] /DeviceRGB 11 0 R << /Subtype /NChannel /MixingHints << >> /Process << " + process +
                     " >> >>]",
                 kTwoToRGB + StreamObject(12, "/N 4", ProfileOf("CMYK")) + StreamObject(13, "/N 3", ProfileOf("RGB ")));
  };
  // Process names are matched by position: in [/C /M /Y /K] over CMYK, C is Cyan and K is Black,
  // and the colorants are renamed so. Components with the standard names need no renaming. If the
  // process space is RGB, nothing is changed.
  const struct {
    const char* process;
    bool nonTrivial;
    GODeviceNSpace::Removal removal;
    const char* names;
  } cases[] = {
      {"/ColorSpace /DeviceCMYK /Components [/Cyan /Magenta /Yellow /Black]", false, GODeviceNSpace::kRemoved, "C K"},
      {"/ColorSpace /DeviceCMYK /Components [/C /M /Y /K]", true, GODeviceNSpace::kRemoved, "Cyan Black"},
      {"/ColorSpace [/ICCBased 12 0 R] /Components [/C /M /Y /K]", true, GODeviceNSpace::kRemoved, "Cyan Black"},
      {"/ColorSpace [/ICCBased 13 0 R] /Components [/C /M /K]", true, GODeviceNSpace::kNotCMYK, "C K"},
      {"/ColorSpace /DeviceRGB /Components [/C /M /K]", true, GODeviceNSpace::kNotCMYK, "C K"},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.process);
    const GOColorSpaceRef space = with(row.process);
    auto& deviceN = *space->As<GODeviceNSpace>();
    EXPECT_EQ(deviceN.HasNonTrivialProcess(), row.nonTrivial);
    EXPECT_EQ(deviceN.RemoveNChannelInfo(), row.removal);
    EXPECT_EQ(Text(deviceN.GetColorantNames()), row.names);
    // Removal empties the dictionary; a refusal leaves all three entries.
    EXPECT_EQ(deviceN.GetArray().GetDictAt(4).GetCount(), row.removal == GODeviceNSpace::kRemoved ? 0 : 3);
    // Has to work in either case, also after a refusal.
    deviceN.ConvertNChannelToDeviceN();
    EXPECT_FALSE(deviceN.IsNChannel());
  }

  const GOColorSpaceRef space = Space("[/DeviceN [/A /B] /DeviceRGB 11 0 R]", kTwoToRGB);
  GDict<GBuffer, GSharedObject<GOSeparationSpace>> replacements;
  // Made in the default document, so the replacement has to be brought into the one under test.
  const GOColorSpaceRef silver = Factory().CreateGraySeparationSpace(GAGetDefaultDoc(), GBuffer("Silver"), 0.5);
  replacements.Put(GBuffer("B"), GSharedObject(silver->As<GOSeparationSpace>()));
  auto& deviceN = *space->As<GODeviceNSpace>();
  deviceN.ReplaceColorants(replacements);
  EXPECT_EQ(Text(deviceN.GetColorantNames()), "A Silver");
  // The new colorant's space is kept with the attributes, not just its name in the list.
  EXPECT_TRUE(deviceN.GetColorantSpace(GBuffer("Silver"))->IsEqual(*silver));
  deviceN.RemoveColorant(GBuffer("Silver"));
  EXPECT_FALSE(deviceN.GetColorantSpace(GBuffer("Silver")));
}

TEST_F(GOColorSpaceTest, RenamedAndNewSpotsBecomePlates) {
  // The content already selects /New, which gets into the resources only further down.
  Load("/N cs 1 1 sc 0 0 50 50 re f /New cs 1 sc 60 0 50 50 re f", "/ColorSpace << /N 10 0 R >>",
       "10 0 obj [/DeviceN [/A /Gold] /DeviceRGB 11 0 R << /Subtype /NChannel /Colorants << /Gold " + kGold +
           " /A [/Separation /A /DeviceCMYK " + kToCMYK +
           "] >> /MixingHints << /PrintingOrder [/Gold /A] /Solidities << /Gold 0.9 /A 0.1 >> >> >>] endobj " +
           kTwoToRGB);
  const GOColorSpaceRef space = Factory().CreateColorSpace(Doc().GetObject(10));
  auto& deviceN = *space->As<GODeviceNSpace>();
  GOColorantRenames renames;
  renames.Put(GBuffer("Other"), GBuffer("A"));
  // A rename for a name that the space does not have changes nothing and answers false.
  EXPECT_FALSE(deviceN.RenameColorants(renames));
  // Both renames must apply to the old names at once; one after the other would turn Gold into A
  // and then into Copper.
  renames.Put(GBuffer("Gold"), GBuffer("A"));
  renames.Put(GBuffer("A"), GBuffer("Copper"));
  EXPECT_TRUE(deviceN.RenameColorants(renames));
  EXPECT_EQ(Text(deviceN.GetColorantNames()), "Copper A");
  // The hints follow their colorants: the 0.9 of Gold is now under A, and the 0.1 of A under
  // Copper.
  EXPECT_EQ(ToText(deviceN.GetMixingHints()), "<</PrintingOrder [/A /Copper] /Solidities <</A 0.9 /Copper 0.1>>>>");
  for (const char* name : {"A", "Copper"}) {
    // The separation spaces among the attributes must carry the new names themselves.
    EXPECT_EQ(Text(GOColorantNames::GetAll(*deviceN.GetColorantSpace(GBuffer(name)))), name);
  }

  const GOColorSpaceRef made = Factory().CreateSeparationSpace(Doc(), GBuffer("Warm Red"), 0, 1, 1, 0);
  // Tint 0.5 of 0 1 1 0.
  EXPECT_EQ(Text(GOColor(made, std::array{0.5}).CreateBaseColor()), "DeviceCMYK 0 0.5 0.5 0");
  Page().GetGAObject().GetDict("Resources"_name).GetDict("ColorSpace"_name).Put("New"_name, made->GetObject());
  const GPathName saved = Save(*document_);
  ExpectSound(saved);
  // The tiffsep device writes one file for each plate, named after its colorant. The pattern
  // leaves out the composite p.tif, and LC_ALL=C fixes the order of the list. Gold must not
  // appear, and Warm Red must.
  EXPECT_EQ(Run("cd $(dirname " + saved.GetNative() +
                ") && gs -q -sDEVICE=tiffsep -r10 -o p.tif saved.pdf >/dev/null 2>&1 && LC_ALL=C ls p?*\\).tif"),
            "p(A).tif\np(Black).tif\np(Copper).tif\np(Cyan).tif\np(Magenta).tif\np(Warm Red).tif\np(Yellow).tif\n");
}

TEST_F(GOColorSpaceTest, NewSpacesTakeTheirPartsFromAnyDocument) {
  Load("");
  // Belongs to the default document, so each space built on it below has to take a copy.
  const GOColorSpaceRef lab = Factory().CreateLabSpace(GAGetDefaultDoc());
  const std::string labText = "[/Lab <</BlackPoint [0 0 0] /Range [-128 127 -128 127] /WhitePoint [0.95 1 1.089]>>]";
  EXPECT_EQ(ToText(Factory().CreatePatternSpace(Doc(), *lab)->GetObject()), "{[/Pattern {" + labText + "}]}");
  const GOColorSpaceRef indexed = Factory().CreateIndexedSpace(Doc(), *lab, 0, GBuffer("abc"));
  EXPECT_EQ(indexed->GetBaseSpace()->GetObject().GetDoc(), Doc());
  EXPECT_EQ(Factory().CreateCalGraySpace(Doc())->As<GOCalibratedGraySpace>()->GetGamma(), 2.2222);
  EXPECT_EQ(Factory().CreateCalRGBSpace(Doc())->GetFamily(), GOColorSpaceResource::kCalRGB);
  // The new space starts with four inputs that pass straight through to CMYK.
  EXPECT_EQ(Text(GOColor(Factory().CreateDeviceNSpace(Doc()), std::array{0.1, 0.2, 0.3, 0.4}).CreateBaseColor()),
            "DeviceCMYK 0.1 0.2 0.3 0.4");
  const GOColorSpaceRef icc = Factory().CreateICCBasedSpace(Doc(), GBuffer(ProfileOf("GRAY")), 1, {{0, 2}});
  // White is the top of the component's range, here 2.
  EXPECT_EQ(Text(icc->CreateWhiteValue()->View()), "2");

  const GOColorSpaceRef spot = Factory().CreateGraySeparationSpace(Doc(), GBuffer("S"), 0.2);
  // Tint 0 is white and tint 1 is grey 0.2, so one half is 1 - 0.5 * 0.8 = 0.6.
  EXPECT_EQ(Text(GOColor(spot, std::array{0.5}).CreateBaseColor()), "DeviceGray 0.6");
  // The alternate space and the transform belong together: Lab takes three numbers, so the
  // function has to give three.
  spot->As<GOSeparationSpace>()->SetAlternateSpace(*lab);
  spot->As<GOSeparationSpace>()->SetTintTransform(
      *Factory().CreatePostScriptFunction(GAGetDefaultDoc(), 1, 3, GString("{ 0 1 }")));
  // The program leaves the tint on the stack as L and adds 0 and 1 for a and b.
  EXPECT_EQ(Text(GOColor(spot, std::array{0.5}).CreateBaseColor()), "Lab 0.5 0 1");
}

}  // namespace
