/*
 * Converts colours with visitor 2007, checks the inks against Little CMS or known samples, and
 * follows which images and gradients still share one object afterwards. Other tests index images
 * and undo it again, reuse one conversion for images that are alike, and store a colour management
 * override and read it back. Such an override works only through the visitors that run after it in
 * the same table, so Convert() appends the conversion behind whatever the caller passes. Rendered
 * pages are read as interleaved bytes, with rows of 200 pixels.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"
#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/fixes/images/GOVIndexImage.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class GOVChangeConvertColorTest : public ConversionTest {
 protected:
  using Override = GOVChangeColorManagement;

  RunResult Convert(GOVTable table = {}) {
    table.AppendTable(MakeVisitors("2007:v=1,1=2"));
    return RunVisitors(Document(), table);
  }
  // Sends a visitor through a store and returns the one read back. The edit is called between
  // writing and reading, so a test can look at the stored entries or alter them.
  static Override Stored(const Override& visitor, const std::function<void(GSettingsStore&)>& edit = {}) {
    GSettingsRepository repository;
    GSettingsStore store{GADict(repository.GetDocument().GetGADocRef())};
    visitor.WriteWithIdentity(store, &repository);
    if (edit) edit(store);
    Override read;
    read.ReadWithIdentity(store, &repository);
    return read;
  }
  // The key must name a parameter that holds exactly a T, because the result is dereferenced at
  // once.
  template <class T>
  static T Parameter(const Override& visitor, const char* key) {
    return *visitor.GetParameter(key)->Get<T>();
  }
};

TEST_F(GOVChangeConvertColorTest, SwatchesOfEveryKindGetTheInksOfTheProfiles) {
  const ManagedColors managed;
  const std::string color = "0.2 0.6 0.4";
  // Four kinds of objects stand side by side, with a path at x = 25, an image at 75, a gradient at
  // 125 and the stem of a huge letter at 175. All have the same colour: 0.2 0.6 0.4 is 339966 in
  // the image, and the gradient runs from the colour to itself.
  Load("/Perceptual ri " + color +
       " rg 0 0 50 200 re f q 50 0 0 200 50 0 cm /I Do Q q 100 0 50 200 re W n /S sh Q"
       " BT /F1 900 Tf 80 -9 Td (l) Tj ET & res XObject /I 10 0 R & res Shading /S<</ShadingType 2/ColorSpace/DeviceRGB"
       "/Coords[0 0 200 0]/Function" +
       Linear(color, color) + ">>" + Image(10, 1, 1, "/ColorSpace/DeviceRGB/BitsPerComponent 8", "339966"));
  EXPECT_EQ(Convert().hits, 4);
  const std::string page = Render(4);
  for (const int x : {25, 75, 125, 175}) {
    Numbers inks;
    for (const unsigned char ink : page.substr(4 * (100 * 200 + x), 4)) inks.push_back(ink / 255.0);
    // The intent 0 is perceptual, as the page sets it. The tolerance of 0.005 is little more than
    // one step of 255.
    EXPECT_TRUE(Near(inks, Transicc(0x33, 0x99, 0x66, 0), 0.005)) << x;
  }
}

TEST_F(GOVChangeConvertColorTest, WhatIsInTheSpaceAlreadyLeavesTheDocumentUnmodified) {
  Load(
      "/U cs 0 1 0 0 /T0 scn 0 0 9 9 re f & res ColorSpace /U[/Pattern/DeviceCMYK] & "
      "pattern <</PaintType 2>> 0 0 9 9 re f");
  EXPECT_EQ(Convert().hits, 0);
  // Writing back an equal colour would already mark the document as modified, which the hits alone
  // don't show.
  EXPECT_FALSE(Document().GetGADocRef().IsModified());
}

TEST_F(GOVChangeConvertColorTest, BlackInkGetsOneTintOfASpotColorInTextPicturesAndGradients) {
  const ManagedColors managed;
  const std::string ink = "0 0 0 0.6";
  Load(ink +
       " k 0 0 50 200 re f q 50 0 0 200 50 0 cm /I Do Q 100 0 100 200 re W n /S sh"
       " & res XObject /I 10 0 R & res Shading /S<</ShadingType 2/ColorSpace/DeviceCMYK/Coords[0 0 200 0]/Function" +
       Linear(ink, ink) + ">>" + Image(10, 1, 1, "/ColorSpace/DeviceCMYK/BitsPerComponent 8", "00000099"));
  // A full tint of this spot colour is pure yellow, so the yellow ink of the rendered page shows
  // the tint directly.
  const std::string spot =
      "/S cs 1 scn 0 0 9 9 re f & res ColorSpace /S[/Separation/Gold/DeviceCMYK" + Linear("0 0 0 0", "0 0 1 0") + "]";
  EXPECT_EQ(RunVisitors(Document(), MakeVisitors("2007:v=2,1=7,3=true,4=true,5=true,@0=(" + spot + ")")).hits, 3);
  const std::string page = Render(4);
  for (const int x : {25, 75, 150}) {
    // Offset 2 is yellow in CMYK order. Black ink of 0.6 must give a tint of 0.6, which is 99 in
    // hex, in all three objects.
    EXPECT_NEAR(static_cast<unsigned char>(page[4 * (100 * 200 + x) + 2]), 0x99, 2) << x;
  }
}

TEST_F(GOVChangeConvertColorTest, CalibratedColorsAreConvertedOnce) {
  const ManagedColors managed;
  for (const char* space : {"3", "4", "5"}) {
    Load("0.2 0.6 0.4 rg 0 0 9 9 re f");
    const GOVTable table = MakeVisitors("2007:v=1,1=" + std::string(space));
    EXPECT_EQ(RunVisitors(Document(), table).hits, 1) << space;
    // The second run must find a colour that is no longer plain RGB, or it would convert it again.
    EXPECT_EQ(RunVisitors(Document(), table).hits, 0) << space;
  }
}

TEST_F(GOVChangeConvertColorTest, SharedImagesAndGradientsStaySharedUnlessTheyComeOutDifferently) {
  // Counts the different object numbers among the CMYK images of the saved file, so "1\n" means
  // that one image serves all placements.
  const auto countImages = [&](const std::string& pages) {
    Load(pages);
    Convert();
    return Shell("pdfimages -list " + Save(Document()).GetNative() +
                 " | awk '$6 == \"cmyk\" {print $11}' | sort -u | wc -l");
  };
  EXPECT_EQ(countImages("/Im0 Do /Fm0 Do & next & /Fm0 Do /Im0 Do & form /Im0 Do"), "1\n");
  // Another rendering intent may give other inks, so the two placements can't share an image any
  // longer.
  EXPECT_EQ(countImages("/Im0 Do /Saturation ri /Im0 Do"), "2\n");
  const auto under = [](const std::string& gamma) {
    return " & form <</Resources<</XObject<</I 10 0 R>>/ColorSpace<</DefaultRGB[/CalRGB<</WhitePoint[1 1 1]/Gamma[" +
           gamma + "]>>]>>>>>> /I Do";
  };
  // All three forms draw image 10, but their default space gives its RGB values another meaning:
  // the first and third agree on a gamma of 1 and share a result, while the second, with 2, needs
  // its own.
  EXPECT_EQ(countImages("/Fm0 Do /Fm1 Do /Fm2 Do" + under("1 1 1") + under("2 2 2") + under("1 1 1") +
                        Image(10, 1, 1, "/ColorSpace/DeviceRGB/BitsPerComponent 8", "339966")),
            "2\n");

  for (const auto& [pages, count] :
       {std::pair("/Sh0 sh & next & /Sh0 sh", "1\n"),
        std::pair("/Sh0 sh /Saturation ri /Sh0 sh & next & /Saturation ri /Sh0 sh", "2\n")}) {
    Load(pages);
    Convert();
    EXPECT_EQ(Shell("qpdf --qdf " + Save(Document()).GetNative() + " - | grep -ac ShadingType"), count) << pages;
  }
}

// Letters that were merged have a copy of their logo each.
TEST_F(GOVChangeConvertColorTest, ImagesThatAreAlikeShareTheWorkAndKeepTheirOwnMasks) {
  const ManagedColors managed;
  const auto logo = [](int number, const std::string& pixel, const std::string& mask) {
    // The mask gets the number of the image plus 10, so images 10 to 13 have masks 20 to 23 and no
    // two images share a mask object.
    return Image(number, 1, 1, "/ColorSpace/DeviceRGB/BitsPerComponent 8/SMask " + std::to_string(number + 10) + " 0 R",
                 pixel) +
           Image(number + 10, 1, 1, "/ColorSpace/DeviceGray/BitsPerComponent 8", mask);
  };
  Load("/A Do /B Do /C Do /D Do & res XObject /A 10 0 R/B 11 0 R/C 12 0 R/D 13 0 R" + logo(10, "339966", "80") +
       logo(11, "339966", "80") + logo(12, "339966", "40") + logo(13, "993366", "80"));
  GOVImageMemo memo;
  std::string converted;
  const GOContextGuard document = GOContextGuard::GOContextGuardDocument(Document());
  for (int i = 0; i < 4; ++i) {
    GOImage& image = At<GOImage>(i);
    const GAObject mask = image.GetSoftMask()->GetObject();
    const auto convert = [&] {
      // Runs only when the memo has no result to reuse, so the letters record which images were
      // really converted.
      converted += static_cast<char>('A' + i);
      return GOConvertImageToColorSpace(image, GOSharedDeviceCMYKSpace());
    };
    EXPECT_TRUE(memo.Change(image, convert, GOVImageMemo::kConversion));
    EXPECT_EQ(image.GetSoftMask()->GetObject(), mask);
  }
  // B has the pixel and mask values of A and takes over its result. C differs in the mask and D in
  // the pixel, so both are converted.
  EXPECT_EQ(converted, "ACD");
  // A and B have equal data but must stay separate objects, because each refers to a mask of its
  // own.
  EXPECT_NE(At<GOImage>(0).GetImageResource().GetObject(), At<GOImage>(1).GetImageResource().GetObject());
  GBuffer first, second;
  At<GOImage>(0).GetImageResource().GetStream().GetDecodedData(first);
  At<GOImage>(1).GetImageResource().GetStream().GetDecodedData(second);
  // One pixel with four inks of 8 bits each.
  EXPECT_EQ(first.GetLength(), 4);
  EXPECT_EQ(first, second);
}

TEST_F(GOVChangeConvertColorTest, IndexingAndDeIndexingGiveTheOldColoursBack) {
  // The rows of samples are padded to whole bytes. With 4 bits, a row is 9 digits and a 0 for
  // padding, and 1 becomes 11 in 8 bits. With 2 bits, 6DB6C0 holds 01 10 11 three times, which is
  // 55AAFF. With 1 bit, 9200 starts with 100 100 100, three red pixels, and 2480 with 001 001 001,
  // three blue ones.
  const std::tuple<int, std::string, std::string> cases[] = {
      {8, "010203040506010203 070809010203040506", "010203040506010203070809010203040506"},
      {4, "1231234560 1234564560", "112233112233445566112233445566445566"},
      {2, "6DB6C0 000000", "55AAFF55AAFF55AAFF000000000000000000"},
      {1, "9200 2480", "FF0000FF0000FF00000000FF0000FF0000FF"}};
  for (const auto& [bits, samples, colors] : cases) {
    Load("/I Do & res XObject /I 10 0 R" +
         Image(10, 3, 2, "/ColorSpace/DeviceRGB/BitsPerComponent " + std::to_string(bits), samples));
    ASSERT_TRUE(GOVIndexImage::IndexImage(At<GOImage>(0)));
    // No case has more than three colours, so 2 bits suffice for the index.
    EXPECT_LE(At<GOImage>(0).GetBitsPerComponent(), 2);
    ASSERT_TRUE(GOVSamples::DeIndex(At<GOImage>(0)));
    GBuffer bytes;
    // The limit of 100 is well above the 18 bytes of six RGB pixels, so surplus data would show up
    // in the comparison.
    ReadFully(*At<GOImage>(0).GetDataStream(), bytes, 100);
    EXPECT_EQ(Hex(bytes.View()), colors) << bits;
  }
}

TEST_F(GOVChangeConvertColorTest, AStoredOverrideServesTheFixesBehindItAndNoLaterRun) {
  // Noted before any run, since the override changes shared state that has to be back at this
  // depth after each run.
  const std::int32_t depth = GCColorManipulation::Instance()->GetDepth();
  for (const std::int32_t engine : {GCConverterFactory::kPlatform, GCConverterFactory::kAdobe}) {
    Override visitor;
    visitor.SetEngineType(engine);
    // Paths and images need settings of their own here: the main group is managed with profiles,
    // while images are left unmanaged.
    visitor.SetAllObjectsSame(false);
    visitor.SetCMMMode(Override::kManaged, Override::kMain);
    visitor.SetCMMMode(Override::kUnmanaged, Override::kImages);
    visitor.SetRenderingIntent(kGOPerceptual, Override::kMain);
    visitor.SetSourceProfile(kGCRGB, ManagedColors::Profile("srgb"), Override::kMain);
    visitor.SetTargetProfile(kGCCMYK, ManagedColors::Profile("default_cmyk"), Override::kMain);
    GOVTable table;
    table.AddVisitor(Stored(visitor).Clone());
    Load("1 0 0 rg 0 0 100 200 re f 100 0 0 200 100 0 cm /I Do & res XObject /I 10 0 R" +
         Image(10, 1, 1, "/ColorSpace/DeviceRGB/BitsPerComponent 8", "FF0000"));
    EXPECT_EQ(Convert(std::move(table)).failures, 0);
    EXPECT_TRUE(Near(At<GOPath>(0).GetFillColor().View(), Transicc(255, 0, 0, 0), 0.005));
    // Unmanaged red is just turned round, so R = FF gives no cyan, and G = B = 0 give full magenta
    // and yellow. Pixel 150 lies in the image, which begins at 100.
    EXPECT_EQ(Hex(Render(4).substr(4 * 150, 4)), "00FFFF00");
    EXPECT_EQ(GCColorManipulation::Instance()->GetDepth(), depth);
  }
}

TEST_F(GOVChangeConvertColorTest, TheOverrideWritesTheOldestVersionThatHoldsIt) {
  const auto versionOf = [](const Override& visitor) {
    std::int32_t version = 0;
    // The version is read from the store after writing, so it is the one that the visitor chose
    // for its present settings.
    Stored(visitor, [&](GSettingsStore& store) { version = visitor.GetStoredSettingsVersion(store); });
    return version;
  };
  Override visitor;
  // A parameter that is added or removed changes this count.
  EXPECT_EQ(visitor.GetParameters().GetCount(), 29);
  EXPECT_EQ(versionOf(visitor), 7);
  for (const auto objects : {Override::kMain, Override::kImages}) {
    visitor.SetOverrideSourceProfiles(Override::kOutputIntentIgnored, objects);
    visitor.SetOverrideTargetProfiles(Override::kOutputIntentFirst, objects);
  }
  // The version can go down as well as up: with these output intent settings 5 is enough, where a
  // new override needs 7, and black point compensation then calls for 8.
  EXPECT_EQ(versionOf(visitor), 5);
  EXPECT_EQ(Parameter<std::int32_t>(Stored(visitor), "OverrideSourceProfiles_Images"), Override::kOutputIntentIgnored);
  visitor.SetUseBlackPointCompensation(true);
  EXPECT_EQ(versionOf(visitor), 8);
  EXPECT_TRUE(Parameter<bool>(Stored(visitor), "UseBlackPointCompensation"));

  // Without the tag the settings are read as the oldest version, which falls back to the platform
  // engine and no rendering intent.
  const Override oldest = Stored(visitor, [](GSettingsStore& store) { store.Remove(GOVisitorBase::kVersionsTag); });
  EXPECT_EQ(Parameter<std::int32_t>(oldest, "EngineType"), GCConverterFactory::kPlatform);
  EXPECT_EQ(Parameter<std::int32_t>(oldest, "RenderingIntent"), kGONoIntent);

  // A profile that no PDF colour space can hold, and a flag without a profile.
  visitor.SetSourceProfile(kGCGray, GMakeShared<GCICCProfile>(GBuffer("none")), Override::kMain);
  visitor.SetSourceProfile(kGCRGB, ManagedColors::Profile("srgb"), Override::kMain);
  const Override read = Stored(visitor, [](GSettingsStore& store) { store.SetBool(1015, true); });
  // The unusable gray profile is dropped on the way without harm to the RGB profile set beside it.
  EXPECT_FALSE(Parameter<NamedColorSpace>(read, "SourceDeviceGray").profile);
  EXPECT_TRUE(Parameter<NamedColorSpace>(read, "SourceDeviceRGB").profile->IsEqual(*ManagedColors::Profile("srgb")));
  EXPECT_FALSE(Parameter<NamedColorSpace>(read, "TargetLab_Images").profile);
}

}  // namespace
