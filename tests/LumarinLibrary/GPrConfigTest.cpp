#include "LibraryCommon/GPrConfig.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LumarinLibrary/include/NLM.h"
#include "colour/GCColorManipulation.h"
#include "tests/TestFolder.h"

namespace {

template <class Work>
std::int32_t GetCode(Work work) {
  try {
    work();
    return 0;
  } catch (const GLCException& exception) {
    return exception.GetErrorCode();
  }
}

class GPrConfigTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR); }
  void TearDown() override { NLM_Finalize(); }
  static GPrConfigurationManager& Manager() { return *GPrConfigurationManager::Instance(); }
};

TEST_F(GPrConfigTest, OnlyTheCurrentOneIsInForce) {
  GPrConfig& first = Manager().NewConfiguration();
  GPrConfig& second = Manager().NewConfiguration();
  first.SetMeasurementUnit(4);
  first.SetMaxNumReportItems(50);
  GLCColorManagement colors;
  colors.enabled = true;
  colors.renderingIntent = 4;
  first.SetColorManagement(colors, true);
  const GCColorManipulation& force = *GCColorManipulation::Instance();

  Manager().SetCurrentConfiguration(first);
  EXPECT_EQ("mm", GUnits::GetPreferredName().ToUTF8());
  EXPECT_EQ(50, GPrefRegistry::GetLong("LumarinReport", "MaxNumReportItems"));
  EXPECT_TRUE(force.GetEffectiveState(false));
  EXPECT_EQ(4, force.GetInheritedValue(false));
  EXPECT_FALSE(force.GetEffectiveState(true));

  Manager().SetCurrentConfiguration(second);
  EXPECT_EQ("pt", GUnits::GetPreferredName().ToUTF8());
  EXPECT_FALSE(GPrefRegistry::AnyHasValue("LumarinReport", "MaxNumReportItems"));
  EXPECT_FALSE(force.GetEffectiveState(false));
  first.SetMeasurementUnit(3);
  EXPECT_EQ("pt", GUnits::GetPreferredName().ToUTF8());
  second.SetColorManagement(colors, false);
  EXPECT_TRUE(force.GetEffectiveState(true));
}

TEST_F(GPrConfigTest, NothingChangesDuringARun) {
  GPrConfig& config = Manager().NewConfiguration();
  GPrConfig& other = Manager().NewConfiguration();
  Manager().SetCurrentConfiguration(config);
  config.SetInUse(true);
  EXPECT_EQ(2216, GetCode([&] { config.SetMeasurementUnit(1); }));
  EXPECT_EQ(2216, GetCode([&] { config.SetLanguage(GString("enUS")); }));
  EXPECT_EQ(2216, GetCode([&] { config.RemoveAllCustomFontFolders(); }));
  EXPECT_EQ(2216, GetCode([&] { Manager().SetCurrentConfiguration(other); }));
  EXPECT_EQ(3601, GetCode([&] { Manager().CloseConfiguration(config); }));
  EXPECT_EQ(&config, Manager().GetCurrentConfiguration());
  Manager().CloneConfiguration(config).SetMeasurementUnit(1);  // the copy is free
  config.SetInUse(false);
  Manager().CloseConfiguration(config);
  EXPECT_EQ(nullptr, Manager().GetCurrentConfiguration());
}

bool FindsFont(GPrFontSet set) { return !GPrGetFontFiles(set).FindFaces("NimbusSans-Regular").empty(); }

TEST_F(GPrConfigTest, FontsAreFoundWhereTheConfigurationSays) {
  const TestFolder home, folder;
  const GPathName usual = GFileSystem::GetSpecialFolder(kUserPreferencesFolder);
  GFileSystem::SetSpecialFolder(kUserPreferencesFolder, home.GetPath());
  std::filesystem::copy("/usr/share/fonts/opentype/urw-base35/NimbusSans-Regular.otf", (folder / "a.otf").GetNative());
  GPrConfig& config = Manager().NewConfiguration();
  for (int i = 0; i < 2; ++i) config.AddCustomFontFolder(folder.GetPath());
  EXPECT_EQ(1, config.GetSettings().customFontFolders.GetCount());
  EXPECT_FALSE(FindsFont(kCustomFonts));
  Manager().SetCurrentConfiguration(config);
  EXPECT_TRUE(FindsFont(kCustomFonts));
  Manager().SetCurrentConfiguration(Manager().NewConfiguration());
  EXPECT_FALSE(FindsFont(kCustomFonts));
  Manager().SetCurrentConfiguration(config);
  EXPECT_TRUE(FindsFont(kCustomFonts));
  config.RemoveCustomFontFolder(folder.GetPath());
  EXPECT_FALSE(FindsFont(kCustomFonts));

  EXPECT_FALSE(FindsFont(kSystemFonts));
  const std::string name = folder.GetPath().GetNative();
  const NLM_FilePath path = {sizeof path, name.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  NLM_ConfigHandle handle = nullptr;
  EXPECT_EQ(NLM_OK, NLM_CreateConfiguration(&handle));
  EXPECT_EQ(NLM_OK, NLM_SetFilePathToSetting(&handle, NLM_SETTING_ADD_SYSTEM_FONT_FOLDER, &path));
  EXPECT_TRUE(FindsFont(kSystemFonts));
  EXPECT_EQ(NLM_OK, NLM_FontRemoveDefaultSystemFolders());
  EXPECT_FALSE(FindsFont(kSystemFonts));
  GFileSystem::SetSpecialFolder(kUserPreferencesFolder, usual);
}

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
  const NLM_Text section = {sizeof section, sectionName, 7}, key = {sizeof key, keyName, 3};
  const NLM_String value = {sizeof value, "from the host", NLM_ENCODING_UTF8};
  const NLM_PreferenceBlock preference = {sizeof preference, &section, &key, &value};
  EXPECT_EQ(NLM_OK, NLM_SetSystemPreference(&preference));
  EXPECT_EQ("from the host", GPrefRegistry::GetValue("Section", "Key").ToUTF8());
}

}  // namespace
