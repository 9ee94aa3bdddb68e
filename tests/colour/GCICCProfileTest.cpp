/*
 * Checks the ICC profile reader and its cache against Little CMS, installed profiles and byte
 * strings built by hand. The reader tests open the same data with both libraries, or cut and patch
 * bytes to see which value comes back. The cache tests ask twice for the same content and compare
 * the references they get, then change the file, the file limit or the number of profiles in
 * between.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <filesystem>
#include <fstream>

#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "colour/GCICCProfileCache.h"
#include "tests/FileLimit.h"
#include "tests/colour/Profiles.h"

namespace {

namespace fs = std::filesystem;

std::string DescriptionByLittleCMS(const std::string& path) {
  cmsHPROFILE profile = cmsOpenProfileFromFile(path.c_str(), "r");
  std::string text(1000, '\0');
  // The returned length counts the terminating null, so one is taken off below; 0 means failure
  // and gives an empty string.
  const cmsUInt32Number length =
      cmsGetProfileInfoASCII(profile, cmsInfoDescription, "en", "US", text.data(), text.size());
  cmsCloseProfile(profile);
  text.resize(length > 0 ? length - 1 : 0);
  return text;
}

TEST(GCICCProfile, TellsWhatInstalledProfilesAre) {
  int count = 0;
  for (const auto& file : fs::recursive_directory_iterator(profiles::kFolder)) {
    if (!file.is_regular_file() || file.path().extension() == ".ti3") continue;
    SCOPED_TRACE(file.path());
    const GCICCProfile profile(GPathName(file.path().string()));
    cmsHPROFILE judge = cmsOpenProfileFromFile(file.path().c_str(), "r");
    ASSERT_TRUE(judge);
    EXPECT_EQ(profile.IsValid(), true);
    EXPECT_EQ(profile.GetDeviceClass(), cmsGetDeviceClass(judge));
    // The upper two bytes hold the major version and, in one nibble each, the minor and bug-fix
    // versions; the mask leaves the rest out of the comparison.
    EXPECT_EQ(profile.GetVersion() & 0xFFFF0000, cmsGetEncodedICCversion(judge));
    EXPECT_EQ(profile.GetDescription().ToUTF8(), DescriptionByLittleCMS(file.path()));
    EXPECT_EQ(profile.HasTag(cmsSigAToB0Tag), cmsIsTag(judge, cmsSigAToB0Tag) != 0);
    EXPECT_EQ(profile.GetData().GetLength(), static_cast<std::int32_t>(file.file_size()));
    // Little CMS owns what it returns here, so the white point must be compared before the profile
    // is closed.
    if (const void* white = cmsReadTag(judge, cmsSigMediaWhitePointTag)) {
      double xyz[3];
      profile.GetWhitePoint(xyz);
      EXPECT_NEAR(xyz[0], static_cast<const cmsCIEXYZ*>(white)->X, 1e-9);
      EXPECT_NEAR(xyz[2], static_cast<const cmsCIEXYZ*>(white)->Z, 1e-9);
    }
    cmsCloseProfile(judge);
    ++count;
  }
  // Without this, an empty folder would let the test pass with nothing compared.
  EXPECT_GT(count, 20);
}

TEST(GCICCProfile, ComputesAnIDThatFlagsAndIntentDoNotChange) {
  cmsHPROFILE judge = cmsCreate_sRGBProfile();
  cmsMD5computeID(judge);
  GBuffer data = profiles::Save(judge);
  const GBuffer id = GCICCProfile(data).GetProfileID(false);
  // Bytes 44 to 47 are the flags, 64 to 67 the rendering intent and 84 to 99 the stored ID. With
  // the ID wiped, a match with the earlier one can only come from computing it, while asking for
  // the stored one gives 16 zeros.
  data.GetWritable()[47] = data.GetWritable()[67] = 1;
  std::fill_n(data.GetWritable() + 84, 16, 0);
  const GCICCProfile profile(data);
  EXPECT_EQ(profile.GetProfileID(true), id);
  EXPECT_EQ(profile.GetProfileID(false).View(), std::string(16, '\0'));
}

TEST(GCICCProfile, OfTwoEqualTagsTheLaterCounts) {
  GBuffer data = profiles::Save(cmsCreate_sRGBProfile());
  // The entry of the white point takes the place of the one before and of its own; the first then leads elsewhere.
  double before[3], after[3];
  GCICCProfile(data).GetWhitePoint(before);
  std::string bytes = data.ToStdString();
  // The table starts with a count at 128, and its 12-byte entries follow from 132. An entry found
  // at 156 has its predecessor at 144, whose signature alone is overwritten, so it still leads to
  // its old data.
  const std::size_t entry = bytes.find("wtpt", 128);
  ASSERT_GT(entry, 144u);
  bytes.replace(entry - 12, 4, "wtpt");
  GCICCProfile(GBuffer(bytes)).GetWhitePoint(after);
  EXPECT_TRUE(std::equal(before, before + 3, after));
}

TEST(GCICCProfile, KnowsTheFiveFamilies) {
  const std::pair<cmsColorSpaceSignature, std::int32_t> cases[] = {
      {cmsSigGrayData, 2}, {cmsSigRgbData, 3},    {cmsSigCmykData, 4}, {cmsSigLabData, 8},
      {cmsSigXYZData, 15}, {cmsSig6colorData, 0}, {cmsSigHsvData, 0}};
  for (const auto& [signature, family] : cases) {
    cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
    cmsSetColorSpace(profile, signature);
    // Encoded as 0x04320000, which splits into 4, 3 and 2. The placeholder has no tags, so the
    // description and both points below are defaults.
    cmsSetProfileVersion(profile, 4.32);
    const GCICCProfileRef made = profiles::Make(profile);
    EXPECT_EQ(made->GetColorSpace(), family);
    EXPECT_EQ(made->IsValid(), family != 0);
    EXPECT_EQ(made->GetMajorVersion(), 4);
    EXPECT_EQ(made->GetMinorVersion(), 3);
    EXPECT_EQ(made->GetBugFixVersion(), 2);
    EXPECT_TRUE(made->GetDescription().IsEmpty());
    double black[3], white[3];
    made->GetBlackPoint(black);
    made->GetWhitePoint(white);
    EXPECT_EQ(black[1], 0);
    EXPECT_EQ(white[0], 0.9505);
    EXPECT_EQ(white[2], 1.089);
  }
}

// Puts one tag with the given bytes into a profile.
GCICCProfile WithDescription(std::string_view tag) {
  std::string data(128, '\0');
  // One table entry: the data starts at 144, which is 128 for the header, 4 for the count and 12
  // for the entry. The size goes into a single byte, so a tag must stay below 256 bytes.
  data.append({0, 0, 0, 1, 'd', 'e', 's', 'c', 0, 0, 0, char(144), 0, 0, 0, static_cast<char>(tag.size())});
  return GCICCProfile(GBuffer(data + std::string(tag)));
}

TEST(GCICCProfile, ReadsEveryFormOfDescription) {
  using namespace std::string_view_literals;
  // The sv suffix keeps the embedded nulls. Lengths before letters are octal, and the literal is
  // split after \x28, because a hex escape would swallow a following d or e. The first four cases
  // are Latin text, a byte above ASCII, UTF-16 and Mac Roman. With two mluc records the texts
  // start at 16 + 2 * 12 = 40 and at 44, and English wins although German comes first. Counts of
  // 0xFFFFFFFF must give an empty text.
  const std::pair<std::string_view, const char*> cases[] = {
      {"desc\0\0\0\0\0\0\0\6Plain\0\0\0\0\0\0\0\0\0"sv, "Plain"},
      {"desc\0\0\0\0\0\0\0\4Na\xEF\0"sv, "Naï"},
      {"desc\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\3\x30\x42\x30\x44\0\0"sv, "あい"},
      {"desc\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\4Mac\x8A"sv, "Macä"},
      {"mluc\0\0\0\0\0\0\0\2\0\0\0\14deDE\0\0\0\4\0\0\0\x28"
       "enUS\0\0\0\4\0\0\0\x2C\0D\0E\0E\0N"sv,
       "EN"},
      {"mluc\0\0\0\0\0\0\0\1\0\0\0\14deDE\0\0\0\4\0\0\0\x1C\0D\0E"sv, "DE"},
      {"mluc\0\0\0\0\xFF\xFF\xFF\xFF\0\0\0\14deDE\xFF\xFF\xFF\xFF\0\0\0\x1C\0D\0E"sv, ""},
      {"desc\0\0\0\0\xFF\xFF\xFF\xFFPlain"sv, ""},
      {"desc"sv, ""},
      {"text\0\0\0\0Only text\0"sv, "Only text"},
  };
  for (const auto& [tag, text] : cases) EXPECT_EQ(WithDescription(tag).GetDescription().ToUTF8(), text);
}

TEST(GCICCProfile, DamagedAndMissingDataGiveTheValuesOfAnEmptyProfile) {
  const GBuffer whole = profiles::Installed("ghostscript/srgb.icc")->GetData();
  // Cuts at every length through the header and the start of the table, then in steps of 97 to
  // keep the number of rounds low.
  for (std::int32_t length = 0; length < whole.GetLength(); length += length < 400 ? 1 : 97) {
    const GCICCProfile cut(whole.SubBuffer(0, length));
    // The colour space signature fills bytes 16 to 19, so 20 bytes are enough to recognise it. The
    // calls after this one merely have to return.
    EXPECT_EQ(cut.IsValid(), length >= 20);
    cut.GetDescription();
    cut.GetProfileID(true);
    double xyz[3];
    cut.GetWhitePoint(xyz);
  }
  for (const GCICCProfileRef& none : {GMakeShared<GCICCProfile>(), GMakeShared<GCICCProfile>(GPathName("/nowhere"))}) {
    EXPECT_FALSE(none->IsValid());
    EXPECT_TRUE(none->GetData().IsEmpty());
    EXPECT_TRUE(none->GetDescription().IsEmpty());
    EXPECT_TRUE(none->GetProfileID(true).IsEmpty());
    EXPECT_EQ(none->GetVersion(), 0u);
    EXPECT_EQ(none->GetDeviceClass(), 0u);
    EXPECT_TRUE(none->IsEqual(*none));
    // An empty profile equals itself but no other empty one.
    EXPECT_FALSE(none->IsEqual(GCICCProfile()));
  }
}

TEST(GCICCProfile, KeepsNoRoomForWhatAFalseLengthPromises) {
  // Read as a big-endian size, the first four bytes promise about 2.1 billion bytes.
  GMemoryInStream stream(GBuffer("\x7Fno profile, but long by its first word"));
  EXPECT_LT(GCICCProfile::ReadData(stream).GetCapacity(), 1000);
}

TEST(GCICCProfileCache, SharesProfilesWithTheSameBytes) {
  GCICCProfileCache cache;
  const GBuffer data = profiles::Installed("ghostscript/srgb.icc")->GetData();
  GMemoryInStream first(data);
  // The extra parentheses keep this from being parsed as the declaration of a function.
  GMemoryInStream second((GBuffer(data)));
  // The position of a stream must not matter to the cache.
  second.Skip(50);
  const GCICCProfileRef profile = cache.GetProfile(first);
  EXPECT_EQ(cache.GetProfile(second), profile);
  EXPECT_TRUE(profile->IsEqual(*profiles::Installed("ghostscript/srgb.icc")));
  GBuffer digest;
  GMD5Digest(data, digest);
  EXPECT_EQ(profile->GetMD5(), digest);
  EXPECT_EQ(profile->GetDataHash(), data.Hash());
  EXPECT_FALSE(profile->IsEqual(*profiles::Installed("ghostscript/a98.icc")));
  EXPECT_FALSE(cache.GetDeviceLinkProfile(first)->IsValid());

  const GBuffer link =
      profiles::Link("ghostscript/srgb.icc", TYPE_RGB_16, "ghostscript/default_cmyk.icc", TYPE_CMYK_16);
  GMemoryInStream linkStream(link);
  const GCICCProfileRef linkProfile = cache.GetDeviceLinkProfile(linkStream);
  EXPECT_EQ(linkProfile->GetColorSpace(), kGCRGB);
  // Both kinds of lookup share their entries, so the link is found here too.
  EXPECT_EQ(cache.GetProfile(linkStream), linkProfile);
  cache.Reset();
  EXPECT_EQ(cache.GetCount(), 0);
}

TEST(GCICCProfileCache, NoticesThatAFileChanged) {
  const fs::path path = fs::temp_directory_path() / ("profile-" + std::to_string(getpid()) + ".icc");
  GCICCProfileCache cache;
  const auto get = [&] { return cache.GetProfile(GPathName(path.string())); };
  EXPECT_FALSE(get()->IsValid());
  fs::copy_file(profiles::kFolder + "ghostscript/srgb.icc", path);
  const GCICCProfileRef before = get();
  EXPECT_EQ(before->GetColorSpace(), kGCRGB);
  EXPECT_EQ(get(), before);
  // Copying onto an existing file fails without this option.
  fs::copy_file(profiles::kFolder + "ghostscript/default_cmyk.icc", path, fs::copy_options::overwrite_existing);
  EXPECT_EQ(get()->GetColorSpace(), kGCCMYK);
  fs::remove(path);
}

TEST(GCICCProfileCache, AsksAgainForWhatCouldNotBeRead) {
  if (!CanDoWithoutFiles()) GTEST_SKIP();
  const GPathName path(profiles::kFolder + "ghostscript/srgb.icc");
  GCICCProfileCache cache;
  rlimit usual;
  getrlimit(RLIMIT_NOFILE, &usual);
  // Only the soft limit drops to 0; the hard one stays, so the usual limit can be set again.
  const rlimit none = {0, usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  const bool isValid = cache.GetProfile(path)->IsValid();
  setrlimit(RLIMIT_NOFILE, &usual);
  // Checked only now, so that a failure is reported with files available again.
  EXPECT_FALSE(isValid);
  EXPECT_TRUE(cache.GetProfile(path)->IsValid());
}

TEST(GCICCProfileCache, KeepsWhatIsUsedAndAFewMegabytesMore) {
  constexpr std::size_t kLength = 1 << 20;
  GCICCProfileCache cache;
  GTable<GCICCProfileRef> held;
  const auto get = [&](int number) {
    GMemoryInStream stream(GBuffer(std::string(kLength, static_cast<char>(number))));
    return cache.GetProfile(stream);
  };
  for (int i = 0; i < 40; ++i) {
    const GCICCProfileRef profile = get(i);
    if (i % 10 == 0) held.Append(profile);
  }
  // Profiles 0, 10, 20 and 30 are held, so the count must lie between 7 and 10: the four held and
  // three to six others.
  EXPECT_LE(cache.GetCount(), held.GetCount() + 6);
  EXPECT_GT(cache.GetCount(), held.GetCount() + 2);
  EXPECT_EQ(get(10), held[1]);
}

}  // namespace
