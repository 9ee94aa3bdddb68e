/*
 * Checks the converters of colours: those that go through ICC profiles, those that work by formula
 * and the one that asks the host. BuiltIn and Managed make a converter for a pair of spaces and
 * Convert runs it over a row of components, pixel behind pixel. Conversions through profiles are
 * compared with the transicc program, the formulas with values worked out by hand. The selected
 * factory and the host's callback are shared by the process, so tests that set them reset them
 * before they end.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>
#include <ctime>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>

#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "colour/BCMLittleCMSEngine.h"
#include "colour/GCConverterFactory.h"
#include "colour/GCException.h"
#include "tests/MemoryGrowth.h"
#include "tests/SourceFolder.h"
#include "tests/colour/Profiles.h"

namespace {

constexpr int kPathKind = 1;
const GCFunctionTable kNone;

// A family without a case of its own gets XYZ, so a wrong number doesn't fail here.
std::unique_ptr<GCColorSpace> SpaceOf(std::int32_t family) {
  switch (family) {
    case kGCGray:
      return std::make_unique<GCDeviceGray>();
    case kGCRGB:
      return std::make_unique<GCDeviceRGB>();
    case kGCCMYK:
      return std::make_unique<GCDeviceCMYK>();
    case kGCLab:
      return std::make_unique<GCLab>();
    default:
      return std::make_unique<GCXYZ>();
  }
}

GTable<double> Convert(const GCConverterRef& converter, const GTable<double>& in, const GCFunctionTable& transfers = {},
                       const GFunction* removal = nullptr, const GFunction* generation = nullptr) {
  GTable<double> out;
  converter->Convert(in, transfers, removal, generation, out);
  return out;
}

void ExpectNear(const GTable<double>& got, const GTable<double>& wanted, double tolerance) {
  // Leaves just this helper when the lengths differ, which keeps the loop within both tables; the
  // calling test goes on.
  ASSERT_EQ(got.GetCount(), wanted.GetCount());
  for (std::int32_t i = 0; i < got.GetCount(); ++i) EXPECT_NEAR(got[i], wanted[i], tolerance) << "value " << i;
}

GCConverterRef BuiltIn(const GCColorSpace& from, const GCColorSpace& to) {
  // Neither side has a profile, so the result depends on the spaces alone.
  const GCSourceObjectInfo source(kPathKind, {}, from, true, nullptr, 3);
  return GCDefaultConverterFactory().CreateDeviceConverter(GCConversionRequest(source, to, nullptr, 3));
}

// Throws if the profiles or the link don't serve for the two spaces. The defaults suit tests in
// which the intent doesn't matter; a link is given to the request only if there is one.
GCConverterRef Managed(const GCColorSpace& from, const GCICCProfileRef& fromProfile, const GCColorSpace& to,
                       const GCICCProfileRef& toProfile, int intent = 3, bool blackPoint = false,
                       const GCICCProfileRef& link = nullptr) {
  const GCSourceObjectInfo source(kPathKind, {}, from, true, fromProfile, intent);
  GCConversionRequest request(source, to, toProfile, intent);
  request.SetConversionFlag(blackPoint);
  if (link) request.SetDeviceLink(link);
  return GCEngineConverterFactory(3).CreateICCConverter(request);
}

// ---- Conversions through profiles, judged by transicc.

// What transicc calls the top of a component.
double UnitOf(std::int32_t family) {
  // Lab falls through to 1, because its values go to transicc as they are.
  return family == kGCRGB || family == kGCGray ? 255 : family == kGCCMYK || family == kGCXYZ ? 100 : 1;
}

GTable<double> RandomColors(std::int32_t family, int count) {
  // The fixed seed gives the same colours in each run, so a failure can be repeated.
  std::mt19937 random(7);
  const auto between = [&](double low, double high) {
    // Divides by the generator's largest number, so both bounds can be reached.
    return low + (high - low) * (static_cast<double>(random()) / 0xFFFFFFFFu);
  };
  const std::int32_t components = SpaceOf(family)->GetComponentCount();
  GTable<double> colors;
  for (int i = 0; i < count; ++i) {
    for (std::int32_t c = 0; c < components; ++c) {
      if (i < 2) {
        // The first colour is all zeros and the second has every component at its top, which for
        // Lab is white: 100, 0, 0. The ends of the scale are thus part of each comparison.
        colors.Append(i == 0 ? 0 : family == kGCLab && c == 0 ? 100 : family == kGCLab ? 0 : 1);
      } else if (family == kGCLab) {
        colors.Append(c == 0 ? between(0, 100) : between(-60, 60));
      } else {
        colors.Append(between(0, 1));
      }
    }
  }
  return colors;
}

// One result behind the other for each line of options.
GTable<double> TransICC(const std::string& options, const GTable<double>& colors, std::int32_t from, std::int32_t to) {
  // The process ID in the name keeps tests that run at the same time from writing to one file.
  const std::string path =
      (std::filesystem::temp_directory_path() / ("colors-" + std::to_string(getpid()) + ".txt")).string();
  std::ofstream input(path);
  for (const double value : colors) input << value * UnitOf(from) << "\n";
  // Must come before the program starts, or values still in the buffer would be missing from its
  // input.
  input.close();
  GTable<double> result;
  // The shell starts transicc once per line of options, each time with the whole file. $line is
  // unquoted so that it splits into single options. A failed run leaves the loop with 1, which
  // pclose reports below.
  const std::string command =
      "echo '" + options + "' | while read -r line; do transicc -n $line < " + path + " 2>/dev/null || exit 1; done";
  FILE* output = popen(command.c_str(), "r");
  for (double value; std::fscanf(output, "%lf", &value) == 1;) {
    // Back to a scale of 0 to 1, and cut to it, so that values just outside the scale don't count
    // as differences. Lab keeps its numbers.
    result.Append(to == kGCLab ? value : std::clamp(value / UnitOf(to), 0.0, 1.0));
  }
  // Waits for the program to end, so the input file is removed only when nobody reads it any more.
  EXPECT_EQ(pclose(output), 0);
  std::filesystem::remove(path);
  return result;
}

TEST(GCEngineConverter, EqualsTransICC) {
  struct Case {
    const char* from;
    std::int32_t fromFamily;
    const char* to;
    std::int32_t toFamily;
  };
  const Case cases[] = {
      {"ghostscript/default_gray.icc", kGCGray, "ghostscript/default_cmyk.icc", kGCCMYK},
      {"Gray-CIE_L.icc", kGCGray, "ghostscript/srgb.icc", kGCRGB},
      {"ghostscript/srgb.icc", kGCRGB, "ghostscript/default_gray.icc", kGCGray},
      {"ghostscript/srgb.icc", kGCRGB, "ghostscript/default_cmyk.icc", kGCCMYK},
      {"compatibleWithAdobeRGB1998.icc", kGCRGB, "ghostscript/srgb.icc", kGCRGB},
      {"ghostscript/default_cmyk.icc", kGCCMYK, "compatibleWithAdobeRGB1998.icc", kGCRGB},
      {"ghostscript/default_cmyk.icc", kGCCMYK, "LCMSLABI.ICM", kGCLab},
      {"LCMSLABI.ICM", kGCLab, "ghostscript/default_cmyk.icc", kGCCMYK},
      {"ghostscript/srgb.icc", kGCRGB, "LCMSLABI.ICM", kGCLab},
      {"ghostscript/srgb.icc", kGCRGB, "LCMSXYZI.ICM", kGCXYZ},
  };
  // Our intents 1 to 4 become 0, 2, 1 and 3: saturation and relative colorimetric have changed
  // places, and the first entry is a filler for 0.
  constexpr int kIntents[] = {0, 0, 2, 1, 3};  // those of transicc by ours
  for (const Case& test : cases) {
    const GTable<double> colors = RandomColors(test.fromFamily, 60);
    // Options and results grow side by side in the same order, so one call of TransICC covers the
    // four intents with and without black point compensation. For a case from RGB to CMYK that is
    // 8 times 60 colours with 4 inks, 1920 values.
    std::string options;
    GTable<double> results;
    for (int intent = 1; intent <= 4; ++intent) {
      for (const bool blackPoint : {false, true}) {
        const GCConverterRef converter =
            Managed(*SpaceOf(test.fromFamily), profiles::Installed(test.from), *SpaceOf(test.toFamily),
                    profiles::Installed(test.to), intent, blackPoint);
        const GTable<double> result = Convert(converter, colors);
        results.AppendArray(result.begin(), result.GetCount());
        // Put between the lines only, as an empty line would start transicc without any options.
        if (!options.empty()) options += "\n";
        options += "-i" + profiles::kFolder + test.from + " -o" + profiles::kFolder + test.to + " -t" +
                   std::to_string(kIntents[intent]) + (blackPoint ? " -b" : "");
      }
    }
    SCOPED_TRACE(std::string(test.from) + " to " + test.to);
    // Lab is compared on its own scale up to 100, the others on 0 to 1, hence the two tolerances.
    ExpectNear(results, TransICC(options, colors, test.fromFamily, test.toFamily),
               test.toFamily == kGCLab ? 0.05 : 0.0005);
  }
}

TEST(GCEngineConverter, DeviceLinkEqualsTransICC) {
  const GBuffer link =
      profiles::Link("ghostscript/srgb.icc", TYPE_RGB_16, "ghostscript/default_cmyk.icc", TYPE_CMYK_16);
  const std::string path =
      (std::filesystem::temp_directory_path() / ("link-" + std::to_string(getpid()) + ".icc")).string();
  // The stream is a temporary that closes at the end of the statement, so the file is complete
  // when transicc opens it.
  std::ofstream(path, std::ios::binary) << link.View();
  const GTable<double> colors = RandomColors(kGCRGB, 200);
  const GCICCProfileRef profile = GMakeShared<GCICCProfile>(link);
  const GCConverterRef converter = Managed(GCDeviceRGB(), nullptr, GCDeviceCMYK(), nullptr, 1, false, profile);
  ExpectNear(Convert(converter, colors), TransICC("-l" + path, colors, kGCRGB, kGCCMYK), 0.0005);
  std::filesystem::remove(path);
  // The link leads from RGB to CMYK; asked for the opposite way it must be refused, not applied to
  // the wrong number of components.
  EXPECT_THROW(Managed(GCDeviceCMYK(), nullptr, GCDeviceRGB(), nullptr, 1, false, profile), GCSimpleException);
}

TEST(GCEngineConverter, LongRowsEqualSinglePixels) {
  const GCConverterRef converter = Managed(GCDeviceRGB(), profiles::Installed("ghostscript/srgb.icc"), GCDeviceCMYK(),
                                           profiles::Installed("ghostscript/default_cmyk.icc"));
  GTable<double> row;
  std::mt19937 random(1);
  // Sixteen steps per component make 4096 possible colours for 5000 pixels.
  for (int i = 0; i < 3 * 5000; ++i) row.Append(random() % 16 / 15.0);  // colours come again, and push others out
  const GTable<double> result = Convert(converter, row);
  ASSERT_EQ(result.GetCount(), 4 * 5000);
  // Every seventh pixel is enough, 715 single conversions. They are compared for equality, without
  // a tolerance, so whatever is remembered between pixels must not show in the result.
  for (int i = 0; i < 5000; i += 7) {
    const GTable<double> one = Convert(converter, {row[3 * i], row[3 * i + 1], row[3 * i + 2]});
    for (int c = 0; c < 4; ++c) ASSERT_EQ(one[c], result[4 * i + c]) << "pixel " << i;
  }
}

TEST(GCEngineConverter, KeepsTheValuesOfAProfileConvertedIntoItself) {
  const GCICCProfileRef cmyk = profiles::Installed("ghostscript/default_cmyk.icc");
  const GCConverterRef converter =
      Managed(GCDeviceCMYK(), cmyk, GCICCBasedCMYK(cmyk), GMakeShared<GCICCProfile>(GBuffer(cmyk->GetData())));
  EXPECT_FALSE(converter->ChangesColors({}));
  // Pure black is the telling colour: on a real way through the profile it would come back as a
  // mix of inks.
  EXPECT_EQ(Convert(converter, {0, 0, 0, 1}), GTable<double>({0, 0, 0, 1}));
}

// Such as one that finds better inks for a color, while files have the older one. Another press is another profile.
TEST(GCEngineConverter, KeepsTheValuesOfAnOlderEdition) {
  const auto press = GMakeShared<GCICCProfile>(GPathName(GetSourcePath("resources/ICC/fogra39.icc")));
  // Makes an edition of the profile that differs by a single bit within the named table.
  const auto withOther = [&](std::string_view table) {
    GBuffer data = press->GetData();
    // The first match is the entry in the tag table, where the four bytes behind the signature
    // give the offset of the data, highest byte first.
    const auto at = data.View().find(table);
    const auto byte = [&](std::size_t i) { return static_cast<std::uint8_t>(data.View()[at + 4 + i]); };
    const std::int32_t start = byte(0) << 24 | byte(1) << 16 | byte(2) << 8 | byte(3);
    data.GetWritable()[start + 20000] ^= 1;
    return GMakeShared<GCICCProfile>(data);
  };
  // B2A1 leads from colours to inks. It isn't used to read the source's inks, so they still print
  // the same colours and keep their values.
  EXPECT_FALSE(Managed(GCDeviceCMYK(), withOther("B2A1"), GCDeviceCMYK(), press)->ChangesColors({}));
  // A2B1 tells what the inks look like, so a change there means other colours and a conversion.
  EXPECT_TRUE(Managed(GCDeviceCMYK(), withOther("A2B1"), GCDeviceCMYK(), press)->ChangesColors({}));
}

TEST(GCEngineConverter, TakesCalibratedColoursThroughXYZ) {
  const GCICCProfileRef rgb = profiles::Installed("ghostscript/srgb.icc");
  const GCCalRGB calibrated({0.9505, 1, 1.089}, {0, 0, 0}, {2.2, 2.2, 2.2},
                            {0.4124, 0.2126, 0.0193, 0.3576, 0.7152, 0.1192, 0.1805, 0.0722, 0.9505});
  const GCICCProfileRef xyz = profiles::Make(cmsCreateXYZProfile());
  // The result has to be the same with an XYZ profile for the calibrated side and with none.
  for (const GCICCProfileRef& profile : {xyz, GCICCProfileRef()}) {
    const GTable<double> color = {0.8, 0.4, 0.6};
    const GTable<double> converted = Convert(Managed(calibrated, profile, GCDeviceRGB(), rgb), color);
    ExpectNear(converted, color, 0.01);  // nearly the same space
    // The way back is held to a tighter tolerance than the way there, since it undoes the same two
    // steps, whereas the plain gamma of 2.2 merely comes near the sRGB curve.
    ExpectNear(Convert(Managed(GCDeviceRGB(), rgb, calibrated, profile), converted), color, 0.001);
  }
  // White becomes the white point of the profile connection space, D50, not that of sRGB.
  ExpectNear(Convert(Managed(GCDeviceRGB(), rgb, GCXYZ(), nullptr), {1, 1, 1}), {0.9642, 1, 0.8249}, 0.001);
  const GCLab narrow({0.9642, 1, 0.8249}, {0, 0, 0}, {0, 100, -10, 10, -128, 127});
  const GCICCProfileRef lab = profiles::Make(cmsCreateLab4Profile(nullptr));
  // Pure red lies far beyond 10 on the a axis, so the result is cut to the range of the target
  // space.
  EXPECT_EQ(Convert(Managed(GCDeviceRGB(), rgb, narrow, lab), {1, 0, 0})[1], 10);
}

TEST(GCEngineConverter, RefusesProfilesThatCannotServe) {
  const GCICCProfileRef rgb = profiles::Installed("ghostscript/srgb.icc");
  const GCICCProfileRef cmyk = profiles::Installed("ghostscript/default_cmyk.icc");
  const GBuffer& data = cmyk->GetData();
  GBuffer badTags = data;
  // An ICC header has 128 bytes and the count of tags follows in 4, so this overwrites entries of
  // the tag table and leaves header and count as they were.
  for (int i = 132; i < 400; ++i) badTags.GetWritable()[i] = 0xFF;
  // The last one is a sound profile, but for RGB where CMYK is wanted. The others are missing,
  // empty, cut off or damaged.
  const GCICCProfileRef bad[] = {nullptr,
                                 GMakeShared<GCICCProfile>(),
                                 GMakeShared<GCICCProfile>(data.SubBuffer(0, 200)),
                                 GMakeShared<GCICCProfile>(data.SubBuffer(0, data.GetLength() / 2)),
                                 GMakeShared<GCICCProfile>(badTags),
                                 rgb};
  for (const GCICCProfileRef& profile : bad) {
    try {
      Managed(GCDeviceRGB(), rgb, GCDeviceCMYK(), profile);
      // Reached only if no exception came.
      ADD_FAILURE() << "accepted";
    } catch (const GCSimpleException& exception) {
      EXPECT_EQ(exception.GetCode(), GCSimpleException::kInvalidProfile);
    }
  }
}

// Writes the lowest bytes of the value with the highest first, as ICC files have them: Number(3,
// 2) is 0x00, 0x03.
std::string Number(std::uint32_t value, int bytes = 4) {
  std::string text;
  while (bytes-- > 0) text += static_cast<char>(value >> 8 * bytes);
  return text;
}

// An RGB profile whose only way to XYZ is one element, named `count` times.
GCICCProfileRef WithElement(const std::string& element, std::uint32_t count) {
  // The head of a tag with a chain of processing elements: signature, reserved bytes, three
  // inputs, three outputs and the number of elements, 16 bytes in all.
  std::string tag = "mpet" + Number(0) + Number(3, 2) + Number(3, 2) + Number(count);
  for (std::uint32_t i = 0; i < count; ++i) {
    // Every entry has the same offset, just behind the table of 8 bytes per entry, so the element
    // is stored once however often it is named. With a count of 3 it begins at 16 + 24 = 40.
    tag += Number(16 + 8 * count) + Number(static_cast<std::uint32_t>(element.size()));
  }
  tag += element;
  // 144 is where the tag begins: 128 bytes of header, 4 for the count of tags and 12 for the one
  // entry.
  std::string profile = Number(static_cast<std::uint32_t>(144 + tag.size())) + Number(0) + Number(0x04300000) +
                        "mntrRGB XYZ " + std::string(12, '\0') + "acsp";
  // Fills the header up with zeros to the size at which the count of tags has to stand.
  profile.resize(128);
  profile += Number(1) + "D2B1" + Number(144) + Number(static_cast<std::uint32_t>(tag.size())) + tag;
  return GMakeShared<GCICCProfile>(GBuffer(profile));
}

TEST(GCEngineConverter, EndsWithGreedyProfilesAtOnce) {
  const std::string identity = [] {
    std::string matrix = "matf" + Number(0) + Number(3, 2) + Number(3, 2);
    // Ones for i = 0, 4 and 8, the diagonal of the matrix; the last three numbers are the offsets
    // that are added, all 0.
    for (int i = 0; i < 12; ++i) matrix += Number(i % 4 == 0 && i < 9 ? 0x3F800000 : 0);
    return matrix;
  }();
  const std::string curves = "cvst" + Number(0) + Number(3, 2) + Number(3, 2) + (Number(36) + Number(0)) +
                             (Number(36) + Number(0)) + (Number(36) + Number(0));
  // 65535 segments have 65534 break points between them, hence the two loops of different length.
  std::string segments = curves + "curf" + Number(0) + Number(65535, 2) + Number(0, 2);
  for (int i = 0; i < 65534; ++i) segments += Number(0x3F800000);
  for (int i = 0; i < 65535; ++i)
    segments += "parf" + Number(0) + Number(0) + Number(0x3F800000) + std::string(12, '\0');
  const std::string samples = curves + "curf" + Number(0) + Number(2, 2) + Number(0, 2) + Number(0) + "parf" +
                              Number(0) + Number(0) + Number(0x3F800000) + std::string(12, '\0') + "samf" + Number(0) +
                              Number(0x07F00000) + Number(0);
  // All sixteen bytes for the grid's size are 0xFF. With three inputs that claims 255 points each
  // way, over 16 million nodes, with 1000 bytes of data behind them.
  const std::string grid =
      "clut" + Number(0) + Number(3, 2) + Number(3, 2) + std::string(16, '\xFF') + std::string(1000, '\0');

  const GCICCProfileRef target = profiles::Installed("ghostscript/srgb.icc");
  // The same builder with three elements is accepted, so the refusals below are due to the size
  // and not to a flaw in the built profile.
  EXPECT_NO_THROW(Managed(GCDeviceRGB(), WithElement(identity, 3), GCDeviceRGB(), target));
  const GCICCProfileRef greedy[] = {WithElement(identity, 500000), WithElement(segments, 1), WithElement(samples, 1),
                                    WithElement(grid, 1)};
  for (const GCICCProfileRef& profile : greedy) {
    // Measures processor time, which other processes on the machine don't lengthen. The first
    // refusal has one second and a thousand more have to fit into two altogether, so a profile
    // once refused can't be worked through again each time.
    const std::clock_t start = std::clock();
    EXPECT_THROW(Managed(GCDeviceRGB(), profile, GCDeviceRGB(), target), GCSimpleException);
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
    // All colours of a page may have it.
    for (int i = 0; i < 1000; ++i) EXPECT_THROW(Managed(GCDeviceRGB(), profile, GCDeviceRGB(), target), GCException);
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
  }
}

// The library's own profile for CMYK finds the inks again that print pale and pure colors, and lays none on paper.
TEST(BCMLittleCMSEngine, TintsOfOneInkStayFreeOfOthers) {
  const auto press = GMakeShared<GCICCProfile>(GPathName(GetSourcePath("resources/ICC/fogra39.icc")));
  const GCICCProfileRef lab = profiles::Installed("LCMSLABI.ICM");
  const GCConverterRef print = Managed(GCDeviceCMYK(), press, GCLab(), lab);
  const GCConverterRef separate = Managed(GCLab(), lab, GCDeviceCMYK(), press);
  // Paper has no tolerance: white must come out with exactly no ink.
  ExpectNear(Convert(separate, {100, 0, 0}), {0, 0, 0, 0}, 0);
  // Ends before index 3, so cyan, magenta and yellow are tried, but not black.
  for (std::int32_t ink = 0; ink < 3; ++ink) {
    for (const double tint : {0.08, 0.18, 0.4, 0.8, 1.0}) {
      GTable<double> inks({0, 0, 0, 0});
      inks[ink] = tint;
      // Prints the tint to Lab and separates it again. All four inks are compared, so for 0.08 of
      // the first one the others may rise to 0.025 at most.
      ExpectNear(Convert(separate, Convert(print, inks)), inks, 0.025);
    }
  }
}

TEST(BCMLittleCMSEngine, SharesTransforms) {
  BCMLittleCMSEngine& engine = BCMLittleCMSEngine::Instance();
  const auto get = [&](const char* from, int intent) {
    return engine.GetTransform({profiles::Installed(from), profiles::Installed("ghostscript/a98.icc"), {}, intent});
  };
  const auto first = get("ghostscript/srgb.icc", 3);
  EXPECT_EQ(get("ghostscript/srgb.icc", 3), first);
  // Intent 0 shares the transform of 3, while 1 needs another.
  EXPECT_EQ(get("ghostscript/srgb.icc", 0), first);
  EXPECT_NE(get("ghostscript/srgb.icc", 1), first);
  EXPECT_NE(get("LStar-RGB.icc", 3), first);
  engine.Reset();
  // After Reset the same request gets a new transform, so nothing of the old store is used.
  EXPECT_NE(get("ghostscript/srgb.icc", 3), first);
}

// The profiles are sound: what failed for want of memory is made when there is some.
TEST(BCMLittleCMSEngine, RemembersNoShortageOfMemory) {
  // The name without a call tests whether the function is there at all, not what it returns.
  if (__sanitizer_get_current_allocated_bytes) GTEST_SKIP() << "sanitizers take more room than any limit allows";
  BCMLittleCMSEngine& engine = BCMLittleCMSEngine::Instance();
  const GCICCProfileRef rgb = profiles::Installed("ghostscript/srgb.icc"),
                        cmyk = profiles::Installed("ghostscript/default_cmyk.icc");
  // Makes another transform first, so that the engine has worked once before memory gets short.
  // The request under test has a different target and intent, so it isn't answered from what this
  // call leaves behind.
  engine.GetTransform({rgb, rgb, {}});
  const BCMBaseEngine::Request request = {rgb, cmyk, {}, 2};
  // The result is dropped; the call has the digest computed while there is still memory for it.
  cmyk->GetMD5();
  rlimit usual;
  getrlimit(RLIMIT_AS, &usual);
  // Lowers the soft limit to a byte, which stops the process from mapping more memory but leaves
  // it what it has. The hard limit stays, or the old one couldn't be restored.
  const rlimit none = {1, usual.rlim_max};
  bool isShort = false;
  std::vector<void*> taken;
  // Reserved ahead, because a growing vector would need memory itself in the middle of the loop
  // that takes it all.
  taken.reserve(100000);
  setrlimit(RLIMIT_AS, &none);
  // Uses up what the heap still has, in blocks from 1 MiB down to 16 KiB. Smaller pieces stay
  // free, so small requests can still succeed while the transform can't.
  for (std::size_t size = 1 << 20; size >= 1 << 14; size /= 2) {
    while (void* const block = std::malloc(size)) taken.push_back(block);
  }
  try {
    engine.GetTransform(request);
  } catch (const std::bad_alloc&) {
    isShort = true;
  }
  // Comes before the checks, as these and the second attempt need memory again.
  setrlimit(RLIMIT_AS, &usual);
  for (void* const block : taken) std::free(block);
  EXPECT_TRUE(isShort);
  // The same request must work now: the failure may not have been stored as the answer for these
  // profiles.
  EXPECT_TRUE(engine.GetTransform(request));
}

// ---- Conversions by formula.

class Formula final : public GFunction {
 public:
  explicit Formula(double (*formula)(double)) : formula_(formula) {}
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override { out = {formula_(in[0])}; }
  std::int32_t GetInputCount() const override { return 1; }
  std::int32_t GetOutputCount() const override { return 1; }
  // A lower and an upper bound for the one input, in line with domain_. The size 0 and the null
  // below belong together: the function has no range to cut its results to.
  std::int32_t GetDomainSize() const override { return 2; }
  std::int32_t GetRangeSize() const override { return 0; }
  const GTable<double>& GetDomain() const override { return domain_; }
  const GTable<double>* GetRange() const override { return nullptr; }

 private:
  double (*formula_)(double);
  GTable<double> domain_ = {0, 1};
};

TEST(GCBuiltInConverter, FollowsTheDeviceFormulas) {
  struct Case {
    std::int32_t from;
    GTable<double> in;
    std::int32_t to;
    GTable<double> out;
  };
  // Inputs may hold several pixels. From RGB, black is the smallest of the complements and is
  // taken out of the others: 0.2, 0.5, 0.9 have the complements 0.8, 0.5, 0.1, which gives 0.7,
  // 0.4, 0 and black 0.1. Values outside 0 to 1 are cut first, and one that isn't a number counts
  // as 0.
  const Case cases[] = {
      {kGCGray, {0.25, 1}, kGCRGB, {0.25, 0.25, 0.25, 1, 1, 1}},
      {kGCGray, {0.25}, kGCCMYK, {0, 0, 0, 0.75}},
      {kGCRGB, {1, 0, 0, 0, 1, 0, 0, 0, 1}, kGCGray, {0.3, 0.59, 0.11}},
      {kGCRGB, {0.2, 0.5, 0.9}, kGCCMYK, {0.7, 0.4, 0, 0.1}},
      {kGCRGB, {1.5, -1, NAN}, kGCCMYK, {0, 1, 1, 0}},
      {kGCCMYK, {0.1, 0.2, 0.3, 0.4, 1, 1, 1, 1}, kGCGray, {1 - 0.03 - 0.118 - 0.033 - 0.4, 0}},
      {kGCCMYK, {0.1, 0.2, 0.3, 0.4, 0, 0, 0, 0}, kGCRGB, {0.5, 0.4, 0.3, 1, 1, 1}},
      {kGCLab, {100, 0, 0, 0, 0, 0}, kGCRGB, {1, 1, 1, 0, 0, 0}},
      {kGCLab, {54.29, 80.80, 69.88}, kGCRGB, {1, 0, 0}},
      {kGCRGB, {1, 1, 1}, kGCLab, {100, 0, 0}},
      {kGCCMYK, {0, 0, 0, 1}, kGCLab, {0, 0, 0}},
      {kGCLab, {100, 0, 0}, kGCCMYK, {0, 0, 0, 0}},
      {kGCRGB, {1, 1, 1}, kGCXYZ, {0.9642, 1, 0.8249}},
      {kGCXYZ, {0.9642, 1, 0.8249}, kGCLab, {100, 0, 0}},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(std::to_string(test.from) + " to " + std::to_string(test.to));
    const GCConverterRef converter = BuiltIn(*SpaceOf(test.from), *SpaceOf(test.to));
    EXPECT_TRUE(converter->ChangesColors({}));
    // The expected Lab values are rounded, so cases with Lab have a wider tolerance than the exact
    // formulas.
    ExpectNear(Convert(converter, test.in), test.out, test.from == kGCLab ? 0.002 : test.to == kGCLab ? 0.01 : 1e-6);
  }
}

TEST(GCBuiltInConverter, ConvertsBetweenCalibratedSpacesWithoutLoss) {
  const GCLab lab({0.9505, 1, 1.089}, {0, 0, 0}, {0, 100, -128, 127, -128, 127});
  const GCCalRGB rgb({0.9505, 1, 1.089}, {0, 0, 0}, {1.8, 2, 2.2},
                     {0.4497, 0.2446, 0.0252, 0.3163, 0.6720, 0.1412, 0.1845, 0.0833, 0.9227});
  const GCCalGray gray({0.9505, 1, 1.089}, {0, 0, 0}, 2);
  const GTable<double> color = {60, 20, -30};
  // There and back again, so an error that both directions share wouldn't show; the lines below
  // compare with fixed values.
  ExpectNear(Convert(BuiltIn(rgb, lab), Convert(BuiltIn(lab, rgb), color)), color, 1e-6);
  ExpectNear(Convert(BuiltIn(lab, rgb), {100, 0, 0}), {1, 1, 1}, 0.001);
  // A gamma of 2 turns 0.5 into 0.25, a quarter of white. The result is relative to D50 although
  // the space has another white point.
  ExpectNear(Convert(BuiltIn(gray, GCXYZ()), {0.5}), {0.9642 / 4, 0.25, 0.8249 / 4}, 1e-6);
  // Gray is taken from Y alone: the root of 0.25 is 0.5, while X and Z don't fit a neutral colour
  // here and have no effect.
  ExpectNear(Convert(BuiltIn(GCXYZ(), gray), {0.1, 0.25, 0.1}), {0.5}, 1e-6);

  for (const GCColorSpace* space : {static_cast<const GCColorSpace*>(&lab), static_cast<const GCColorSpace*>(&rgb),
                                    static_cast<const GCColorSpace*>(&gray)}) {
    EXPECT_FALSE(BuiltIn(*space, *space)->ChangesColors({}));
  }
  EXPECT_TRUE(BuiltIn(gray, GCCalGray({0.9505, 1, 1.089}, {0, 0, 0}, 1))->ChangesColors({}));
  EXPECT_FALSE(BuiltIn(GCLab(), GCICCBasedLab(nullptr))->ChangesColors({}));
  // With nine equal numbers the matrix has no inverse, so there is no way into this space. That
  // shows as an empty reference, not as an exception.
  EXPECT_FALSE(BuiltIn(lab, GCCalRGB({0.9505, 1, 1.089}, {0, 0, 0}, {1, 1, 1}, {1, 1, 1, 1, 1, 1, 1, 1, 1})));
}

TEST(GCBuiltInConverter, AppliesTheFunctionsOfTheGraphicsState) {
  const Formula half([](double x) { return x / 2; }), square([](double x) { return x * x; });
  const GCConverterRef toCMYK = BuiltIn(GCDeviceRGB(), GCDeviceCMYK());
  // The complements are 0.8, 0.5 and 0.4, so black starts as 0.4. Removal takes half(0.4) = 0.2
  // off each ink, and generation makes the black 0.4 squared, 0.16.
  ExpectNear(Convert(toCMYK, {0.2, 0.5, 0.6}, {}, &half, &square), {0.6, 0.3, 0.2, 0.16}, 1e-9);
  ExpectNear(Convert(toCMYK, {0.2, 0.5, 0.6}, {}, &half), {0.6, 0.3, 0.2, 0.4}, 1e-9);
  // A single function serves all four inks. Cyan is 0.4 without it, and 1 - half(0.6) is 0.7;
  // yellow goes from 0 to 1 - half(1) = 0.5.
  ExpectNear(Convert(toCMYK, {0.2, 0.5, 0.6}, {&half}), {0.7, 0.55, 0.5, 0.7}, 1e-9);  // 1 - f(1 - c)

  const GCConverterRef same = BuiltIn(GCDeviceRGB(), GCICCBasedRGB(nullptr));
  // The two spaces count as the same, so from here on just the transfer functions can make a
  // difference. A table of four nulls is as good as an empty one.
  EXPECT_FALSE(same->ChangesColors({}));
  EXPECT_FALSE(same->ChangesColors({nullptr, nullptr, nullptr, nullptr}));
  EXPECT_TRUE(same->ChangesColors({nullptr, &half, nullptr, nullptr}));
  // The functions go by component, a null leaves its component alone, and the fourth has no
  // component in RGB.
  ExpectNear(Convert(same, {0.4, 0.4, 0.4}, {&square, &half, nullptr, &half}), {0.16, 0.2, 0.4}, 1e-9);
  // For gray it is the fourth function that counts, the place of black.
  ExpectNear(Convert(BuiltIn(GCDeviceGray(), GCDeviceGray()), {0.4}, {nullptr, nullptr, nullptr, &half}), {0.2}, 1e-9);

  const Formula negative([](double x) { return 1 - x; });
  // Done ink by ink, 1 - f(1 - 0) would lay cyan, magenta and yellow in full. They are expected to
  // stay 0: the function acts on the gray, and 0.25 becomes 0.75, which leaves 0.25 for black.
  ExpectNear(Convert(BuiltIn(GCDeviceGray(), GCDeviceCMYK()), {0.25}, {&negative}), {0, 0, 0, 0.25}, 1e-9);
  // Pages become pictures in calibrated RGB where no profile is given.
  const GCConverterRef toCalibrated =
      BuiltIn(GCDeviceRGB(), GCCalRGB({0.9505, 1, 1.089}, {0, 0, 0}, {2.2, 2.2, 2.2},
                                      {0.4124, 0.2126, 0.0193, 0.3576, 0.7152, 0.1192, 0.1805, 0.0722, 0.9505}));
  ExpectNear(Convert(toCalibrated, {1, 1, 1}, {&negative}), {0, 0, 0}, 0.01);
}

// ---- Jobs and factories.

TEST(GCColorConversionJob, TellsWhetherItConverted) {
  const GCICCProfileRef rgb = profiles::Installed("ghostscript/srgb.icc");
  const GCICCProfileRef cmyk = profiles::Installed("ghostscript/default_cmyk.icc");
  const GCSourceObjectInfo source(kPathKind, {0.25, 0.5, 0.75}, GCDeviceRGB(), true, rgb, 3);
  // Jobs take their engine from the factory selected here, which outlives the test; hence the
  // reset at the end.
  GCConverterFactory::Select(3);
  GCColorConversionJob engine(source, GCDeviceCMYK(), cmyk, -1);
  EXPECT_TRUE(engine.ConvertWithEngine());
  EXPECT_EQ(engine.GetDestination().GetComponents().GetCount(), 4);
  EXPECT_EQ(engine.GetDestination().GetKind(), kPathKind);

  GCColorConversionJob same(source, GCDeviceRGB(), rgb, -1);
  // Space and profile are alike, so both ways report that nothing was converted, yet the
  // destination has its components filled in.
  EXPECT_FALSE(same.ConvertWithEngine());
  EXPECT_FALSE(same.ConvertBuiltIn());
  EXPECT_EQ(same.GetDestination().GetComponents(), source.GetComponents());
  same.GetDestination().SetProfile(profiles::Installed("ghostscript/a98.icc"));
  // True means that the colours differ, not the numbers: without an engine the components are
  // passed on unchanged.
  EXPECT_TRUE(same.ConvertBuiltIn());  // other profiles, so other colours
  EXPECT_EQ(same.GetDestination().GetComponents(), source.GetComponents());

  // Setting a link clears the profiles on both sides, as the link stands for the whole way. This
  // one is an ordinary profile, so the conversion that relies on it throws.
  engine.SetDeviceLink(rgb);
  EXPECT_FALSE(engine.GetSource().GetProfile());
  EXPECT_FALSE(engine.GetDestination().GetProfile());
  EXPECT_THROW(engine.ConvertWithEngine(), GCSimpleException);  // no device link
  GCConverterFactory::Select(0);
}

TEST(GCConverterFactory, WithoutAnEngineOnlyFormulasWork) {
  const GCSourceObjectInfo source(kPathKind, {}, GCDeviceGray(), true, nullptr, 3);
  const GCConversionRequest request(source, GCDeviceRGB(), nullptr, 3);
  // Under each of these codes the formulas still work, and the way through profiles is what fails.
  // The code and the number of the message are both checked, as callers may see either.
  for (const int code : {0, 2, -1}) {
    GCConverterFactory::Select(code);
    EXPECT_EQ(Convert(GCConverterFactory::Instance()->CreateDeviceConverter(request), {0.5}).GetCount(), 3);
    try {
      GCConverterFactory::Instance()->CreateICCConverter(request);
      ADD_FAILURE() << "converted with engine " << code;
    } catch (const GCSimpleException& exception) {
      EXPECT_EQ(exception.GetCode(), 1200002);
      EXPECT_EQ(exception.GetMessage().GetNumber(), 1200012);
    }
  }
  GCConverterFactory::Select(0);
}

TEST(GCCallbackConverterFactory, AsksTheHost) {
  const GCSourceObjectInfo source(kPathKind, {}, GCDeviceGray(), true, nullptr, 3);
  // Made while no callback is set, which isn't an error yet: the host is asked when colours are
  // converted. The one converter therefore serves for all the steps below.
  const GCConverterRef converter =
      GCCallbackConverterFactory().CreateICCConverter(GCConversionRequest(source, GCDeviceRGB(), nullptr, 3));
  const auto code = [&] {
    try {
      Convert(converter, {0.5});
    } catch (const GCSimpleException& exception) {
      return exception.GetCode();
    }
    // 0 stands for a conversion that went through.
    return 0;
  };
  EXPECT_EQ(code(), 1200004);
  GCCallbackConverterFactory::SetCallback(
      [](const GCConversionRequest&, const GTable<double>&, GTable<double>&) { return false; });
  // A host that declines gives the same code as having no callback.
  EXPECT_EQ(code(), 1200004);
  GCCallbackConverterFactory::SetCallback(
      [](const GCConversionRequest& request, const GTable<double>& in, GTable<double>& out) {
        EXPECT_EQ(request.GetDestination().GetColorSpace().GetKind(), GCColorSpace::kDeviceRGB);
        // Writes into elements that are there already: the output comes with one value per
        // component of the target, three for RGB.
        for (double& value : out) value = in[0] / 2;
        return true;
      });
  EXPECT_EQ(Convert(converter, {0.5}), GTable<double>({0.25, 0.25, 0.25}));
  // The callback belongs to the class, not to the factory object above, so it would stay set for
  // later tests.
  GCCallbackConverterFactory::SetCallback(nullptr);
}

}  // namespace
