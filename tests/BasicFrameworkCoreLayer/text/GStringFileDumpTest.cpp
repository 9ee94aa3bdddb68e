#include "BasicFrameworkCoreLayer/text/GStringFileDump.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GStringFile.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

namespace {

using Names = std::vector<std::string>;

TEST(GStringFileDump, WritesEveryTextForTranslators) {
  GPathName top;
  GFileSystem::CreateUniqueFolderPath(GPathName("/tmp/dump_XXXX"), top);
  GFileSystem::SetSpecialFolder(kApplicationLocation, GPathName(top, GPathName("bin/host")));
  GFileSystem::CreateFolder(GPathName(top, GPathName("bin")));
  SetStringFileDumpPrefix(GString("VL"));

  const GString text = GString::FromUTF8("a\t\"b\\\r表 😀");
  GMessageTable& german = GetOrCreateMessageTable(GString("deDE"));
  german.Set(4294967295u, text, nullptr);
  german.Set(5, GString::FromUTF8("fünf"), GWinAnsiEncoding::GetInstance());
  german.Set(6, text, GUTF8Encoding::GetInstance());
  GetOrCreateMessageTable(GString("../x")).Set(1, text, GUTF8Encoding::GetInstance());

  DumpStringFiles(GString("Test"));
  GPathName prefs;
  EXPECT_FALSE(FindStringFilesPrefs(prefs));
  EXPECT_EQ(top.GetNative() + "/bin/NorvaneStringFiles.prefs", prefs.GetNative());
  EXPECT_EQ(nullptr, GFileSystemIterator(GPathName(top, GPathName("bin")), 15, 0).GetCurrent());

  GFileSystem::CreateFile(prefs);
  DumpStringFiles(GString("Test"));
  EXPECT_EQ(top.GetNative() + "/bin", GPrefFileModule(prefs).GetValue("General", "OutputFolder").ToUTF8());
  const GFileSystemIterator run(GPathName(top, GPathName("bin/StringFiles")), GFileSystemIterator::kIterateFolders, 0);
  ASSERT_TRUE(run.GetCurrent());
  EXPECT_TRUE(run.GetCurrent()->GetNativeLeaf().starts_with("strings from run Test UTC_"));

  TerminateMessageTables();
  Names names;
  for (GFileSystemIterator i(*run.GetCurrent(), GFileSystemIterator::kIterateFiles, 0); i.GetCurrent(); i.Next()) {
    names.emplace_back(i.GetCurrent()->GetNativeLeaf());
    GStringFileReader().Parse(*i.GetCurrent());
  }
  EXPECT_EQ((Names{"VL__StringFile_..x_0.lng", "VL__StringFile_deDE_0.lng", "VL__StringFile_deDE_1.lng",
                   "VL__StringFile_deDE_2.lng", "VL__StringFile_enUS_0.lng", "VL__StringFile_enUS_1.lng"}),
            names);
  EXPECT_EQ(text, LookupMessageForLanguage(GString("deDE"), 4294967295u));
  EXPECT_EQ("fünf", LookupMessageForLanguage(GString("deDE"), 5).ToUTF8());
  EXPECT_EQ(text, LookupMessageForLanguage(GString("deDE"), 6));
  EXPECT_EQ("General Exception", LookupMessage(2450).ToUTF8());

  TerminateMessageTables();
  GFileSystem::ClearSpecialFolders();
  GFileSystem::DeleteFolder(top);
}

}  // namespace
