/*
 * Checks how trace settings are read from a preference file and what they are without one. The
 * first test writes such a file, loads it and compares flags, strings and the table of categories.
 * The second relies on the built-in values and on the path worked out for the default file.
 */
#include "BasicFrameworkCoreLayer/core/GTraceSettings.h"

#include <gtest/gtest.h>

#include <fstream>
#include <string>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"

namespace {

TEST(GTraceSettings, ReadsWhatADeveloperWrote) {
  GPathName file;
  GFileSystem::CreateUniqueFilePath(GPathName("/tmp/trace_XXXX.tpr"), file);
  // The stream is a temporary, so the text is flushed and closed at the end of this statement,
  // before the settings read it.
  std::ofstream(file.GetNative()) << R"(#BEGINPREFS

"Defaults"
#BEGINDICT
"LogAssert" "true"
"AssertOnAssert" "1"
"LogDetail" "yes"
"LogTime" "FALSE"
"LogLocation" ""
"Prefix" "> "
#ENDDICT
"FontsAS"
#BEGINDICT
"Assert" "0"
#ENDDICT
"PagesDE"
#BEGINDICT
"Log" "1"
#ENDDICT
"X"
#BEGINDICT
"Assert" "1"
#ENDDICT
#ENDPREFS
)";
  const GTraceSettings settings(file);
  GFileSystem::DeleteFile(file);
  EXPECT_TRUE(settings.logAssert && settings.assertOnAssert && settings.logLocation);
  EXPECT_FALSE(settings.logDetail || settings.logTime || settings.log);
  EXPECT_EQ("> ", settings.prefix.ToStdString());
  EXPECT_EQ(" ", settings.indent.ToStdString());
  ASSERT_EQ(3, settings.categories.GetCount());
  // A category listed with Assert off still gets kLog, just as one with Log on does; Assert on
  // gives kAssert.
  EXPECT_EQ(GTraceSettings::kLog, *settings.categories.Find(GBuffer("FontsAS")));
  EXPECT_EQ(GTraceSettings::kLog, *settings.categories.Find(GBuffer("PagesDE")));
  EXPECT_EQ(GTraceSettings::kAssert, *settings.categories.Find(GBuffer("X")));
}

TEST(GTraceSettings, AMissingFileLeavesTheDefaults) {
  const GTraceSettings settings(GPathName("/tmp/no such file"));
  EXPECT_TRUE(settings.logLocation && settings.logTime);
  EXPECT_EQ(" *** ", settings.prefix.ToStdString());
  EXPECT_EQ(0, settings.categories.GetCount());
  GFileSystem::SetSpecialFolder(kLibraryLocation, GPathName("/usr/lib/liblumarin.so"));
  EXPECT_EQ("/tmp/NorvaneDebug/liblumarin.tpr", GTraceSettings::GetDefaultFile().GetNative());
  GFileSystem::ClearSpecialFolders();
}

}  // namespace
