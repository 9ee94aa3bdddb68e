#include "LibraryCommon/GPrConfig.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "LibraryCommon/GLCException.h"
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

TEST_F(GPrConfigTest, FontFoldersAreListedOnce) {
  const TestFolder folder;
  GPrConfig& config = Manager().NewConfiguration();
  for (int i = 0; i < 2; ++i) config.AddCustomFontFolder(folder.GetPath());
  EXPECT_EQ(1, config.GetSettings().customFontFolders.GetCount());
  config.RemoveCustomFontFolder(folder.GetPath());
  EXPECT_TRUE(config.GetSettings().customFontFolders.IsEmpty());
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

  char sectionName[] = "Section", keyName[] = "Key";
  const NLM_Text section = {sizeof section, sectionName, 7}, key = {sizeof key, keyName, 3};
  const NLM_String value = {sizeof value, "from the host", NLM_ENCODING_UTF8};
  const NLM_PreferenceBlock preference = {sizeof preference, &section, &key, &value};
  EXPECT_EQ(NLM_OK, NLM_SetSystemPreference(&preference));
  EXPECT_EQ("from the host", GPrefRegistry::GetValue("Section", "Key").ToUTF8());
}

}  // namespace
