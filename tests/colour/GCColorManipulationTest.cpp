/*
 * Checks how a stack of colour settings decides on the engine, the state, the intent, the profiles
 * and the device links. The tests push levels, change the top one and ask for the effective value,
 * which comes from the highest level that says something. The settings and the selected converter
 * factory are shared by the whole process, and each step builds on the levels that the steps
 * before it have left. Two further subjects are the table of device links and the search for
 * profiles in a folder.
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"
#include "tests/TestFolder.h"
#include "tests/colour/Profiles.h"

namespace {

// Objects of this kind follow the settings made with true as the last argument, those of kImage
// the ones made with false.
constexpr int kPath = 1;
constexpr int kImage = 3;

class GCColorManipulationTest : public testing::Test {
 protected:
  // The settings outlive the fixture. Levels left behind would reach the next test, which expects
  // to begin without any.
  ~GCColorManipulationTest() override { settings_.RemoveAllSettings(); }

  GCColorManipulation& settings_ = *GCColorManipulation::Instance();
  const GCICCProfileRef rgb_ = profiles::Installed("ghostscript/srgb.icc");
  const GCICCProfileRef cmyk_ = profiles::Installed("ghostscript/default_cmyk.icc");
};

TEST_F(GCColorManipulationTest, EngineFollowsTheLevels) {
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 0);
  EXPECT_FALSE(settings_.GetEffectiveState(true));
  GTable<std::int32_t> engines;
  settings_.GetAvailableEngines(engines);
  // The table is compared as a whole, so the order of the engines is checked too.
  EXPECT_EQ(engines, GTable<std::int32_t>({0, 4, 3, 1}));

  settings_.PushSettings();
  settings_.SetTopEngine(3);
  settings_.SetTopMode(1, true);
  settings_.SetTopMode(1, false);
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 3);
  settings_.PushSettings();
  // -1 names no engine, so the 3 of the level below goes on. The 0 that follows is a choice of its
  // own: it gives kind 0 and switches the effective state off.
  settings_.SetTopEngine(-1);
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 3);
  settings_.SetTopEngine(0);
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 0);
  EXPECT_FALSE(settings_.GetEffectiveStateForKind(kPath));
  settings_.PopSettings();
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 3);
  EXPECT_TRUE(settings_.GetEffectiveStateForKind(kPath));

  // These codes share kind 5, while GetCode still tells which one was asked for.
  for (const int code : {2, 5, 77, -1}) {
    settings_.SelectEngine(code);
    EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 5);
    EXPECT_EQ(GCConverterFactory::Instance()->GetCode(), code);
  }
  settings_.PushSettings();
  // Going back to a level selects its engine anew, which undoes the direct SelectEngine calls
  // above: the kind is 3 again, not 5.
  settings_.PopSettings();
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 3);
  EXPECT_EQ(settings_.GetDepth(), 1);
  settings_.SetTopEngine(4);
  settings_.PopSettings();  // no level is left that could name an engine
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 4);
  // With no level left this changes nothing, and the depth stays 0 instead of turning negative.
  settings_.PopSettings();
  EXPECT_EQ(settings_.GetDepth(), 0);
}

TEST_F(GCColorManipulationTest, LevelWithoutAnyEngineLeavesNone) {
  settings_.PushSettings();
  settings_.PushSettings();
  // One level remains and names no engine, which gives kind 5. That differs from popping the last
  // level, where the engine in use stays.
  settings_.PopSettings();
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 5);
  EXPECT_FALSE(settings_.GetEffectiveState(true));
}

TEST_F(GCColorManipulationTest, EachStackHasItsOwnSettings) {
  settings_.PushSettings();
  settings_.SetTopEngine(1);
  // Mode 1 switches a stack on and 2 switches it off, so paths are converted here and images
  // aren't.
  settings_.SetTopMode(2, false);
  settings_.SetTopRenderingIntent(4, true);
  settings_.SetTopOverrideSource(1, true);
  settings_.SetTopOverrideTarget(1, false);
  settings_.SetTopBlackPointCompensation(true);
  EXPECT_TRUE(settings_.GetEffectiveStateForKind(kPath));
  EXPECT_FALSE(settings_.GetEffectiveStateForKind(kImage));
  EXPECT_EQ(settings_.GetInheritedValue(true), 4);
  EXPECT_EQ(settings_.GetInheritedValue(false), 0);
  // A policy that was set to 1 reads 1, and one that no level has set reads 2; source and target
  // are set on opposite stacks to keep them apart.
  EXPECT_EQ(settings_.GetSourceProfilePolicy(true), 1);
  EXPECT_EQ(settings_.GetSourceProfilePolicy(false), 2);
  EXPECT_EQ(settings_.GetDestinationProfilePolicy(true), 2);
  EXPECT_EQ(settings_.GetDestinationProfilePolicy(false), 1);
  EXPECT_TRUE(settings_.GetConversionFlag());

  settings_.PushSettings();  // sets nothing
  EXPECT_TRUE(settings_.GetEffectiveState(true));
  EXPECT_FALSE(settings_.GetEffectiveState(false));
  EXPECT_EQ(settings_.GetInheritedValue(true), 4);
  EXPECT_TRUE(settings_.GetConversionFlag());
  // Intent 0 is a value like others, not a sign for "not set", so it hides the 4 of the level
  // below.
  settings_.SetTopRenderingIntent(0, true);
  EXPECT_EQ(settings_.GetInheritedValue(true), 0);
  // Now both stacks are off, and the conversion flag is false although the level below still asks
  // for black point compensation.
  settings_.SetTopMode(2, true);
  EXPECT_FALSE(settings_.GetEffectiveState(true));
  EXPECT_FALSE(settings_.GetConversionFlag());
  settings_.SetTopMode(1, true);
  settings_.SetTopMode(1, false);
  EXPECT_TRUE(settings_.GetEffectiveState(false));
  settings_.SetTopBlackPointCompensation(false);
  EXPECT_FALSE(settings_.GetConversionFlag());
}

TEST_F(GCColorManipulationTest, ProfilesComeFromTheLevelThatDecides) {
  EXPECT_FALSE(settings_.GetDefaultProfile(3, true, kPath));
  settings_.PushSettings();
  settings_.SetTopProfile(3, rgb_, true, true);
  EXPECT_FALSE(settings_.GetDefaultProfile(3, true, kPath));  // mode 0 inherits
  // A profile and its mode are set apart: 0 asks the level below, 1 uses the profile, 2 means
  // none. The three refusals that follow differ from the call that succeeds in one argument each.
  settings_.SetTopProfileMode(3, true, 1, true);
  EXPECT_EQ(settings_.GetDefaultProfile(3, true, kPath), rgb_);
  EXPECT_FALSE(settings_.GetDefaultProfile(3, false, kPath));
  EXPECT_FALSE(settings_.GetDefaultProfile(3, true, kImage));
  EXPECT_FALSE(settings_.GetDefaultProfile(4, true, kPath));

  settings_.PushSettings();
  EXPECT_EQ(settings_.GetDefaultProfile(3, true, kPath), rgb_);
  // Ends the search at this level, so the profile below isn't found.
  settings_.SetTopProfileMode(3, true, 2, true);
  EXPECT_FALSE(settings_.GetDefaultProfile(3, true, kPath));
  // Back to inheriting, to show that the mode of the whole stack overrides it: with 2 the lower
  // profile is out of reach as well.
  settings_.SetTopProfileMode(3, true, 0, true);
  settings_.SetTopMode(2, true);
  EXPECT_FALSE(settings_.GetDefaultProfile(3, true, kPath));

  const GCICCProfileRef xyz = profiles::Make(cmsCreateXYZProfile());
  settings_.SetXYZProfile(xyz);
  // The XYZ profile isn't tied to a level. It is found for images, on whose stack nothing has been
  // set.
  for (const int family : {6, 7, 15}) EXPECT_EQ(settings_.GetDefaultProfile(family, false, kImage), xyz);
  settings_.SetTopProfile(77, rgb_, true, true);
  EXPECT_FALSE(settings_.GetDefaultProfile(77, true, kPath));
}

TEST_F(GCColorManipulationTest, DeviceLinksMatchProfilesByName) {
  // Both are empty; the test needs them just as two objects that can be told apart.
  const GCICCProfileRef any = GMakeShared<GCICCProfile>(), exact = GMakeShared<GCICCProfile>();
  GCObjectColorRecord record;
  // Family 11 is kept as 3, with the profile's description beside it, as the comparison below
  // shows.
  record.SetSourceProfile(11, rgb_);  // an ICC-based RGB space
  record.SetDestinationProfile(4, cmyk_);
  EXPECT_EQ(record, GCObjectColorRecord(3, 4, rgb_->GetDescription(), cmyk_->GetDescription()));
  EXPECT_FALSE(settings_.FindDeviceLink(record, kPath));

  settings_.PushSettings();
  // A key without descriptions fits a record whatever its profiles are called. Like a profile, the
  // link counts only once its mode is 1.
  settings_.SetTopDeviceLink({3, 4}, any, true);
  EXPECT_FALSE(settings_.FindDeviceLink(record, kPath));
  settings_.SetTopDeviceLinkMode({3, 4}, 1, true);
  EXPECT_EQ(settings_.FindDeviceLink(record, kPath), any);
  EXPECT_FALSE(settings_.FindDeviceLink(record, kImage));
  EXPECT_FALSE(settings_.FindDeviceLink({4, 3}, kPath));
  // A link whose descriptions match goes before the general one, while a record without
  // descriptions still gets the general one.
  settings_.SetTopDeviceLink(record, exact, true);
  settings_.SetTopDeviceLinkMode(record, 1, true);
  EXPECT_EQ(settings_.FindDeviceLink(record, kPath), exact);
  EXPECT_EQ(settings_.FindDeviceLink({3, 4}, kPath), any);

  settings_.PushSettings();
  EXPECT_EQ(settings_.FindDeviceLink(record, kPath), exact);
  // The higher level decides before exactness does: its general entry with mode 2 hides the exact
  // link below.
  settings_.SetTopDeviceLinkMode({3, 4}, 2, true);
  EXPECT_FALSE(settings_.FindDeviceLink(record, kPath));
  settings_.PopSettings();
  settings_.SetTopMode(2, true);
  EXPECT_FALSE(settings_.FindDeviceLink(record, kPath));

  settings_.SetTopMode(1, true);
  settings_.SetTopDeviceLink({0, 4}, any, true);
  settings_.SetTopDeviceLinkMode({0, 4}, 1, true);
  EXPECT_FALSE(settings_.FindDeviceLink({7, 4}, kPath));  // a calibrated colour is no colour of the link's family
}

TEST(GCDeviceLinkMapping, ReplacesEqualKeys) {
  const GCICCProfileRef a = GMakeShared<GCICCProfile>(), b = GMakeShared<GCICCProfile>();
  GCDeviceLinkMapping links;
  links.Add(3, 4, a);
  // Replaces the link under the same pair instead of adding a second, so the count ends at 2, with
  // the pair of 3 and 8.
  links.Add(3, 4, b);
  links.Add(3, 8, a);  // stored as 0
  GCDeviceLinkMapping copy;
  copy.Assign(links);
  // Emptying the source after Assign shows that the copy has entries of its own.
  links.RemoveAll();
  EXPECT_EQ(links.GetCount(), 0);
  EXPECT_EQ(copy.GetCount(), 2);
  EXPECT_EQ(*copy.Find({3, 4}), b);
  int count = 0;
  for (const auto& slot : copy) count += slot.key.GetSourceType() == 3 && slot.value;
  EXPECT_EQ(count, 2);
  EXPECT_EQ(GValue(copy).GetType(), 1033u);
}

TEST_F(GCColorManipulationTest, ListsTheProfilesOfAFamily) {
  const GPathName before = GFileSystem::GetSpecialFolder(kICCFolder);
  GFileSystem::SetSpecialFolder(kICCFolder, GPathName(profiles::kFolder));
  settings_.PushSettings();
  // Set on the stack for false. The list has it first, ahead of what the folder offers, but
  // GCLoadDefaultICCProfile doesn't take it for family 4 until the stack for true has it too.
  settings_.SetTopProfile(4, cmyk_, false, true);
  settings_.SetTopProfileMode(4, false, 1, true);
  GTable<GCICCProfileRef> found;
  settings_.GetProfilesForFamily(4, found);
  ASSERT_EQ(found.GetCount(), 3);
  EXPECT_EQ(found[0], cmyk_);
  EXPECT_EQ(found[2]->GetColorSpace(), 4);
  settings_.GetProfilesForFamily(2, found);
  EXPECT_GE(found.GetCount(), 4);
  EXPECT_TRUE(GCLoadDefaultICCProfile(settings_, 2));
  EXPECT_FALSE(GCLoadDefaultICCProfile(settings_, 4));
  settings_.SetTopProfile(4, cmyk_, true, true);
  settings_.SetTopProfileMode(4, true, 1, true);
  EXPECT_EQ(GCLoadDefaultICCProfile(settings_, 4), cmyk_);
  EXPECT_FALSE(GCLoadDefaultICCProfile(settings_, 15));

  const TestFolder folder;
  // With an empty folder and the level gone, neither source can supply a profile. Files that
  // appear from here on are the sole reason for a result.
  GFileSystem::SetSpecialFolder(kICCFolder, folder.GetPath());
  settings_.PopSettings();
  EXPECT_FALSE(GCLoadDefaultICCProfile(settings_, 4));
  EXPECT_EQ(GCFindConditionOfProfile(*cmyk_), GString());
  std::filesystem::create_directory((folder / "WAN-IFRA").GetNative());
  // Each file is removed before the next is written, so each has to be found by itself. IsEqual
  // compares contents, since the profile loaded is another object than cmyk_.
  for (const char* file : {"WAN-IFRA/ISOcoated_v2_eci.icc", kGCCoatedProfile}) {  // either will do
    WriteTestFile(folder / file, cmyk_->GetData().View());
    const GCICCProfileRef standard = GCLoadDefaultICCProfile(settings_, 4);
    ASSERT_TRUE(standard) << file;
    EXPECT_TRUE(standard->IsEqual(*cmyk_));
    EXPECT_EQ(GCFindConditionOfProfile(*cmyk_), GString("FOGRA39"));
    std::filesystem::remove((folder / file).GetNative());
  }
  EXPECT_FALSE(GCLoadDefaultICCProfile(settings_, 3));
  GFileSystem::SetSpecialFolder(kICCFolder, before);
}

}  // namespace
