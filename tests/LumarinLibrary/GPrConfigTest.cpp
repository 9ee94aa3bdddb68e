/*
 * Drives print configurations both through GPrConfigurationManager and through the NLM_ functions
 * of a host, then looks at the process-wide places where settings take effect: units, preferences,
 * colour management, the status service and the font files. A configuration collects settings
 * without effect until the manager makes it the current one; from then on its changes act at once,
 * and a switch has to undo what the one before had set. Expected failures go through GetErrorCode,
 * which turns an exception into the code that a host would see. The fixture starts and stops the
 * library around each test, so nothing carries over between tests by way of the configurations.
 */
#include "LibraryCommon/GPrConfig.h"

#include <sys/stat.h>

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GPrConfigurationManager.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LibraryCommon/GPrInitializeInfo.h"
#include "LibraryCommon/run/GPrRunContext.h"
#include "LumarinLibrary/GVLConfig.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "colour/GCColorManipulation.h"
#include "tests/LumarinLibrary/GetErrorCode.h"
#include "tests/TestFolder.h"

namespace {

// Some tests stop the library themselves in the middle or at the end, so TearDown may call
// NLM_Finalize a second time and doesn't look at its result.
class GPrConfigTest : public testing::Test {
 protected:
  // Warnings lie below NLM_FIRST_ERROR, so a start that merely warns is good enough.
  void SetUp() override { ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR); }
  void TearDown() override { NLM_Finalize(); }
  static GPrConfigurationManager& Manager() { return *GPrConfigurationManager::Instance(); }
};

// Two configurations are filled in turn and made current, to show that the global state follows
// the current one alone. The flag of GetEffectiveState goes with the kind of object: false answers
// for images, which is what the first configuration sets up, and true for other objects, which
// stay off until the second one sets them.
TEST_F(GPrConfigTest, OnlyTheCurrentOneIsInForce) {
  GPrConfig& first = Manager().NewConfiguration();
  GPrConfig& second = Manager().NewConfiguration();
  first.SetMeasurementUnit(4);
  first.SetMaxNumReportItems(50);
  GDCColorManagement colors;
  colors.enabled = true;
  colors.renderingIntent = 4;
  first.SetColorManagement(GDCColorManagement::kImages, colors);
  const GCColorManipulation& force = *GCColorManipulation::Instance();

  Manager().SetCurrentConfiguration(first);
  EXPECT_EQ("mm", GUnits::GetPreferredName().ToUTF8());
  EXPECT_EQ(50, GPrefRegistry::GetLong("LumarinReport", "MaxNumReportItems"));
  EXPECT_TRUE(force.GetEffectiveState(false));
  // The 4 is the rendering intent that was set in the first configuration.
  EXPECT_EQ(4, force.GetInheritedValue(false));
  EXPECT_FALSE(force.GetEffectiveState(true));

  Manager().SetCurrentConfiguration(second);
  EXPECT_EQ("pt", GUnits::GetPreferredName().ToUTF8());
  // The second configuration has no maximum of its own, so the switch must take the value out of
  // the registry altogether and not leave the 50 of the first.
  EXPECT_FALSE(GPrefRegistry::AnyHasValue("LumarinReport", "MaxNumReportItems"));
  EXPECT_FALSE(force.GetEffectiveState(false));
  // A change to a configuration that is not current stays within it, while the change to the
  // current one below shows at once, without another SetCurrentConfiguration.
  first.SetMeasurementUnit(3);
  EXPECT_EQ("pt", GUnits::GetPreferredName().ToUTF8());
  second.SetColorManagement(GDCColorManagement::kOtherObjects, colors);
  EXPECT_TRUE(force.GetEffectiveState(true));
}

// While a UseScope holds the configuration, setters, removals and the choice of another current
// one are refused with 2216, and closing it with 3601. The refusals must leave no trace, so the
// same configuration is still current afterwards.
TEST_F(GPrConfigTest, NothingChangesDuringARun) {
  GPrConfig& config = Manager().NewConfiguration();
  GPrConfig& other = Manager().NewConfiguration();
  Manager().SetCurrentConfiguration(config);
  // An optional lets the test end the use before the end of the block.
  std::optional<GPrConfig::UseScope> use(config);
  EXPECT_EQ(2216, GetErrorCode([&] { config.SetMeasurementUnit(1); }));
  EXPECT_EQ(2216, GetErrorCode([&] { config.SetLanguage(GString("enUS")); }));
  EXPECT_EQ(2216, GetErrorCode([&] { config.RemoveAllCustomFontFolders(); }));
  EXPECT_EQ(2216, GetErrorCode([&] { Manager().SetCurrentConfiguration(other); }));
  EXPECT_EQ(2216, GetErrorCode([&] { config.SetVpdfNetHost(GString("host")); }));
  EXPECT_EQ(2216, GetErrorCode([&] { config.StopVeltraceWF(); }));
  EXPECT_EQ(2216, GetErrorCode([&] { config.RemoveMutators(GPrConfig::kProfile); }));
  EXPECT_EQ(3601, GetErrorCode([&] { Manager().CloseConfiguration(config); }));
  EXPECT_EQ(&config, Manager().GetCurrentConfiguration());
  Manager().CloneConfiguration(config).SetMeasurementUnit(1);  // the copy is free
  use.reset();
  // Closing succeeds now that the use has ended, and as it was the current configuration, none is
  // current afterwards.
  Manager().CloseConfiguration(config);
  EXPECT_EQ(nullptr, Manager().GetCurrentConfiguration());
}

// Follows an ICC profile from the host's block into the colour management in force, then takes the
// file away and puts it back. Configuring alone has no effect: the profile is found only after
// NLM_SetAsCurrentConfiguration.
TEST_F(GPrConfigTest, ProfilesOfTheHostComeIntoForce) {
  NLM_ConfigHandle handle = nullptr;
  ASSERT_EQ(NLM_OK, NLM_CreateConfiguration(&handle));
  const auto path = [](const char* text) {
    return NLM_FilePath{sizeof(NLM_FilePath), text, NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  };
  const TestFolder folder;
  // The path blocks merely point at their text, so the string needs a name of its own that lives
  // as long as they do.
  const std::string name = (folder / "a.icc").GetNative();
  // A copy in the test's folder, because the file is removed further down.
  std::filesystem::copy("/usr/share/color/icc/sRGB.icc", name);
  const NLM_FilePath none = path(""), rgb = path(name.c_str());
  const NLM_ICCProfiles profiles = {sizeof profiles, &none, &rgb, &none, &none};
  // There is one set of profiles and a null pointer for the second; the flag between them makes
  // the first set count for both directions, which is why source and destination are both found
  // below.
  const NLM_ColorManagementBlock block = {sizeof block,      NLM_COLOR_IMAGES,      1, &profiles, 1, nullptr,
                                          NLM_INTENT_OBJECT, NLM_ENGINE_LITTLE_CMS, 1, 0,         1};
  ASSERT_EQ(NLM_OK, NLM_ConfigureColorManagement(&handle, &block));
  const GCColorManipulation& force = *GCColorManipulation::Instance();
  EXPECT_FALSE(force.GetDefaultProfile(kGCRGB, true, GCObjectInfo::kImage));

  ASSERT_EQ(NLM_OK, NLM_SetAsCurrentConfiguration(&handle));
  for (const bool source : {true, false}) EXPECT_TRUE(force.GetDefaultProfile(kGCRGB, source, GCObjectInfo::kImage));
  EXPECT_EQ(1, force.GetDestinationProfilePolicy(false));  // with the same profiles, the same flag
  EXPECT_FALSE(force.GetEffectiveState(true));
  // Leads from the host's handle to the object behind it, so that the rest of the test can work on
  // the same configuration from the C++ side.
  GPrConfig& config = GVLGetConfig(&handle);
  config.SetColorManagement(GDCColorManagement::kOtherObjects, *config.GetColorManagement(GDCColorManagement::kImages));
  EXPECT_TRUE(force.GetConversionFlag());

  // A profile that is gone by the time: all else counts, and nothing of the configuration before.
  GPrConfig& copy = Manager().CloneConfiguration(config);
  // The unit is the mark by which the test sees that the rest of the copy came into force although
  // its profile could not be loaded.
  copy.SetMeasurementUnit(4);
  std::filesystem::remove(name);
  EXPECT_EQ(NLM_E_NO_FILE, GetErrorCode([&] { Manager().SetCurrentConfiguration(copy); }));
  // The call throws, yet the switch has taken place: the copy is current and its unit counts,
  // while colour management is off and does not keep the profile of the configuration before.
  EXPECT_EQ(&copy, Manager().GetCurrentConfiguration());
  EXPECT_EQ("mm", GUnits::GetPreferredName().ToUTF8());
  EXPECT_FALSE(force.GetEffectiveState(false));

  // It counts from the next run on once it is back, also when the configuration was checked before it went.
  const auto hasProblem = [&] { return std::ranges::count(copy.Check().codes, NLM_E_COLOR_CONFIGURATION) == 1; };
  // Clearing the flag puts the configuration in the state of one whose colour settings were
  // already checked, so the next check has to notice by itself that the profile is not loaded.
  copy.GetChanges().colorManagementChanged = false;
  GPrCheckCurrentConfiguration();
  EXPECT_TRUE(hasProblem());
  std::filesystem::copy("/usr/share/color/icc/sRGB.icc", name);
  GPrCheckCurrentConfiguration();
  EXPECT_TRUE(force.GetDefaultProfile(kGCRGB, true, GCObjectInfo::kImage));
  EXPECT_FALSE(hasProblem());
}

// Settings of the status service wait in the configuration until it is current and go to the
// shared instance from then on. The reference is used even after NLM_Finalize, when the instance
// is still there but must have forgotten the password.
TEST_F(GPrConfigTest, TheStatusServiceIsThatOfTheCurrentOne) {
  const GDCVpdfNetSettings& service = GDCVpdfNetSettings::Instance();
  GPrConfig& config = Manager().NewConfiguration();
  config.SetVpdfNetHost(GString("status.example"));
  config.SetVpdfNetPort(2121);
  config.SetVpdfNetIdentity2(GString("second"));
  EXPECT_TRUE(service.GetConnection().host.IsEmpty());
  Manager().SetCurrentConfiguration(config);
  EXPECT_EQ("status.example", service.GetConnection().host.View());
  EXPECT_EQ(2121, service.GetConnection().port);
  EXPECT_EQ("second", service.GetIdentity2().ToUTF8());
  // A port that can't be one is replaced: -5 comes out as 21.
  config.SetVpdfNetPort(-5);
  config.SetVpdfNetPassword(GString("secret"));
  EXPECT_EQ(21, service.GetConnection().port);
  EXPECT_EQ("secret", service.GetConnection().password.View());
  NLM_Finalize();
  EXPECT_TRUE(service.GetConnection().password.IsEmpty());
}

// Registers and removes callbacks and watches one flag of a configuration. Font questions leave it
// alone. For OPI questions it is raised when they begin to be asked, stays down while one of two
// functions is left, and is raised again when the last one goes.
TEST_F(GPrConfigTest, QuestionsAboutOPIFilesCallForANewCheck) {
  bool& isChanged = Manager().NewConfiguration().GetChanges().callbacksChanged;
  const auto add = [](std::int32_t kind) {
    // The same function serves both kinds, as the test asks no question and it is never run.
    // Registration fills in the id by which the function is removed.
    NLM_CallbackBlock block = {sizeof block, kind, {[](const NLM_FontQuestion*) { return 1; }}, 0, nullptr, 0};
    NLM_RegisterCallback(&block);
    return block.id;
  };
  // A new configuration starts with the flag raised; the exchange reads it and lowers it for the
  // next step.
  EXPECT_TRUE(std::exchange(isChanged, false));
  NLM_RemoveCallback(add(NLM_CHECK_FONTS));
  EXPECT_FALSE(isChanged);
  const std::uint32_t first = add(NLM_CHECK_OPI), second = add(NLM_CHECK_OPI);
  EXPECT_TRUE(std::exchange(isChanged, false));
  NLM_RemoveCallback(first);
  EXPECT_FALSE(isChanged);
  NLM_RemoveCallback(second);
  EXPECT_TRUE(isChanged);
}

TEST_F(GPrConfigTest, AnOldProfileThatCannotRunIsNotCalledEmpty) {
  GmAcquiredProfile old;
  old.GetProfile()->SetVersion(2, 15);
  const std::pair<std::int32_t, const char*> keys[] = {{1004, "1"}, {7001, "1"}, {7000, "7"}};  // there is no such box
  for (const auto& [key, text] : keys) old.GetProfile()->SetOldKeyString(key, GString(text));
  // The configuration is given a path and not the object, so the keys have to be in the working
  // copy before that.
  ASSERT_TRUE(old.GetFile().Save());
  GPrConfig& config = Manager().NewConfiguration();
  config.AddMutatorFile(old.GetWorkingCopyPath());
  // The whole list is compared: the syntax error must be the one code, with no second one that
  // calls the profile empty.
  EXPECT_EQ(std::vector<std::int32_t>{NLM_E_SYNTAX}, config.Check().codes);
}

// Both files hold the same text, which is no profile. The one that can't be opened must give
// another code than the one that was read and found wrong.
TEST_F(GPrConfigTest, AProfileThatNobodyMayReadIsNotCalledAWrongOne) {
  const TestFolder folder;
  const GPathName closed = folder / "closed.lpp", wrong = folder / "wrong.lpp";
  for (const GPathName& path : {closed, wrong}) WriteTestFile(path, "no profile");
  chmod(closed.c_str(), 0);
  // The folder itself has to be open to others, or the ordinary user could reach neither file and
  // both would fail in the same way.
  chmod(folder.GetPath().c_str(), 0755);
  // Mode 0 does not stop a superuser from reading, so the library is started again as an ordinary
  // user. It is stopped at the end of the test while that user is still in place.
  NLM_Finalize();
  const OrdinaryUser user;
  ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR);
  GPrConfig& config = Manager().NewConfiguration();
  EXPECT_EQ(NLM_E_BASIC, GetErrorCode([&] { config.AddMutatorFile(closed); }));
  EXPECT_EQ(NLM_E_ARGUMENT, GetErrorCode([&] { config.AddMutatorFile(wrong); }));
  NLM_Finalize();
}

// Asks the set anew at each call, so that the answer shows the folders that count at that moment.
bool FindsFont(GPrFontSet set) { return !GPrGetFontFiles(set).FindFaces("NimbusSans-Regular").empty(); }

// Custom folders belong to a configuration and come and go with it; system folders turn out to
// count for all. The preferences folder is redirected for the test and put back in the last line,
// so the checks are EXPECTs: a failed ASSERT would leave the test before that.
TEST_F(GPrConfigTest, FontsAreFoundWhereTheConfigurationSays) {
  const TestFolder home, folder;
  const GPathName usual = GFileSystem::GetSpecialFolder(kUserPreferencesFolder);
  GFileSystem::SetSpecialFolder(kUserPreferencesFolder, home.GetPath());
  GPrReleaseFontFiles();  // the start has named its files in the usual folder
  GPrSetUpFontFiles(GPrInitializeInfo());
  std::filesystem::copy("/usr/share/fonts/opentype/urw-base35/NimbusSans-Regular.otf", (folder / "a.otf").GetNative());
  GPrConfig& config = Manager().NewConfiguration();
  // The same folder is added twice and must be listed once.
  for (int i = 0; i < 2; ++i) config.AddCustomFontFolder(folder.GetPath());
  EXPECT_EQ(1, config.GetSettings().customFontFolders.GetCount());
  EXPECT_FALSE(FindsFont(kCustomFonts));
  Manager().SetCurrentConfiguration(config);
  EXPECT_TRUE(FindsFont(kCustomFonts));
  Manager().SetCurrentConfiguration(Manager().NewConfiguration());
  EXPECT_FALSE(FindsFont(kCustomFonts));
  Manager().SetCurrentConfiguration(config);
  EXPECT_TRUE(FindsFont(kCustomFonts));
  // The configuration is current, so the removal counts without another switch.
  config.RemoveCustomFontFolder(folder.GetPath());
  EXPECT_FALSE(FindsFont(kCustomFonts));

  EXPECT_FALSE(FindsFont(kSystemFonts));
  const std::string name = folder.GetPath().GetNative();
  const NLM_FilePath path = {sizeof path, name.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  NLM_ConfigHandle handle = nullptr;
  EXPECT_EQ(NLM_OK, NLM_CreateConfiguration(&handle));
  EXPECT_EQ(NLM_OK, NLM_SetFilePathToSetting(&handle, NLM_SETTING_ADD_SYSTEM_FONT_FOLDER, &path));
  // The handle's configuration was not made current, yet the folder is searched.
  EXPECT_TRUE(FindsFont(kSystemFonts));
  EXPECT_EQ(NLM_OK, NLM_FontRemoveDefaultSystemFolders());
  EXPECT_FALSE(FindsFont(kSystemFonts));

  GPathName cmap;
  EXPECT_TRUE(FindsFont(kResourceFonts));
  EXPECT_TRUE(GPrGetFontFiles(kResourceFonts).FindCMap("UniJIS-UTF16-H", cmap));
  // The information about the fonts was written to the redirected folder, which shows that the
  // second setup took it up.
  EXPECT_TRUE(GFileSystem::FileExists(home / "FontInfo_VL12_FallBack.dat"));
  GFileSystem::SetSpecialFolder(kUserPreferencesFolder, usual);
}

// Preferences are first read from a file, then a file without them is refused and the earlier
// value stays, and at last a single value from the host replaces that of the file.
TEST_F(GPrConfigTest, PreferencesComeFromAFile) {
  const TestFolder folder;
  const GPathName path = folder / "a.prefs";
  WriteTestFile(path, "#BEGINPREFS\n\n\"Section\"\n#BEGINDICT\n\"Key\" \"from the file\"\n#ENDDICT\n\n#ENDPREFS\n");
  const std::string name = path.GetNative();
  const NLM_FilePath file = {sizeof file, name.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  const NLM_PreferenceFileBlock block = {sizeof block, &file};
  EXPECT_EQ(NLM_OK, NLM_SetSystemPreferencesFilePath(&block));
  EXPECT_EQ("from the file", GPrefRegistry::GetValue("Section", "Key").ToUTF8());

  // A file that is no such thing changes nothing.
  WriteTestFile(path, "Dear reader, these are no preferences.");
  EXPECT_EQ(NLM_E_NO_FILE, NLM_SetSystemPreferencesFilePath(&block));
  EXPECT_EQ("from the file", GPrefRegistry::GetValue("Section", "Key").ToUTF8());

  char sectionName[] = "Section", keyName[] = "Key";
  // The lengths count the characters without the terminator: 7 for Section and 3 for Key.
  const NLM_Text section = {sizeof section, sectionName, 7}, key = {sizeof key, keyName, 3};
  const NLM_String value = {sizeof value, "from the host", NLM_ENCODING_UTF8};
  const NLM_PreferenceBlock preference = {sizeof preference, &section, &key, &value};
  EXPECT_EQ(NLM_OK, NLM_SetSystemPreference(&preference));
  EXPECT_EQ("from the host", GPrefRegistry::GetValue("Section", "Key").ToUTF8());
}

}  // namespace
