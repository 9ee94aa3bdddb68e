/*
 * Checks how product values turn into version texts, messages and dates, and how the support
 * report puts them together with a listing of the installed files. Product() supplies the common
 * values, from which a GflFlavorData is built; the report takes its header from the one that was
 * installed with Set(), so that has to happen first. Special folders, message tables and the
 * installed objects belong to the whole process, which is why tests clear them before or after
 * use.
 */
#include "BasicFrameworkCoreLayer/platform/GflSupportInfo.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

GflFlavorData::Values Product() {
  // The release kind and number are left at their defaults, which give a version text without
  // Alpha, Beta or RC: "07 update 2".
  GflFlavorData::Values values;
  values.applicationName = GString("Norvane Lumarin Library");
  values.internalName = GString("LumarinLibrary");
  values.productCode = GString("VL");
  values.majorVersion = 7;
  values.minorVersion = 200;
  values.buildNumber = 1234;
  return values;
}

TEST(FlavorData, VersionTexts) {
  // The major version gets two digits, and the update is the minor version divided by 100, left
  // out when it is 0: 250 gives "update 2", 99 gives nothing. Kinds 1, 2 and 3 add Alpha, Beta and
  // RC with the release number; kinds 0 and 4 add nothing, so their number does not show.
  for (const auto& [major, minor, kind, number, text] :
       std::initializer_list<std::tuple<std::int32_t, std::int32_t, std::int32_t, std::int32_t, const char*>>{
           {7, 200, 4, 9, "07 update 2"},
           {5, 0, 2, 1, "05 Beta 1"},
           {10, 250, 3, 2, "10 update 2 RC 2"},
           {9, 99, 1, 3, "09 Alpha 3"},
           {12, 300, 0, 1, "12 update 3"}}) {
    GflFlavorData::Values values = Product();
    values.majorVersion = major;
    values.minorVersion = minor;
    values.releaseKind = kind;
    values.releaseNumber = number;
    const GflFlavorData data(values);
    EXPECT_EQ(data.GetVersionText().ToUTF8(), text);
    EXPECT_EQ(data.GetVersionTextWithBuild().ToUTF8(), text + std::string(" Build 1234"));
  }
}

TEST(FlavorData, PublishesItsTextsOnce) {
  // Earlier tests have published their own texts, so the tables must be emptied before this
  // product can publish.
  TerminateMessageTables();
  GflFlavorData data(Product());
  data.SetProductCode(GString("XY"));
  EXPECT_EQ(data.GetProductCode().ToUTF8(), "XY");
  EXPECT_EQ(LookupMessage(2000000).ToUTF8(), "Norvane Lumarin Library");
  // The texts were published on construction; the later change to "XY" reaches the object but not
  // the message.
  EXPECT_EQ(LookupMessage(2000003).ToUTF8(), "VL");
  EXPECT_EQ(LookupMessage(2000005).ToUTF8(), "2");
  EXPECT_EQ(LookupMessage(2000006).ToUTF8(), "07 update 2");
}

TEST(FlavorData, LeavesTextsForTranslators) {
  char name[] = "/tmp/flavor-XXXXXX";
  const std::filesystem::path folder = mkdtemp(name);
  std::ofstream(folder / "NorvaneStringFiles.prefs").flush();
  // The location names a file "host" that need not exist; the StringFiles folder is expected
  // beside it.
  GFileSystem::SetSpecialFolder(kApplicationLocation, GPathName((folder / "host").native()));
  { const GflFlavorData data(Product()); }
  std::string run, file;
  // A folder sets run and a file sets file, so with one of each in the tree both names are filled
  // once.
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "StringFiles")) {
    (entry.is_directory() ? run : file) = entry.path().filename();
  }
  EXPECT_TRUE(run.starts_with("strings from run Norvane Lumarin Library UTC_")) << run;
  EXPECT_TRUE(file.starts_with("VL__StringFile_")) << file;
  GFileSystem::ClearSpecialFolders();
  std::filesystem::remove_all(folder);
}

TEST(FlavorData, DateOfTheLibrary) {
  char name[] = "/tmp/library-XXXXXX";
  close(mkstemp(name));
  GFileSystem::SetSpecialFolder(kLibraryLocation, GPathName(name));
  // The first date lies before the file was created, the second far after it. The second is also
  // too large for a signed 32-bit count of seconds.
  const timespec old[2] = {{1709629200, 0}, {1709629200, 0}}, late[2] = {{4102444800, 0}, {4102444800, 0}};  // 2100
  ASSERT_EQ(utimensat(AT_FDCWD, name, old, 0), 0);
  GDateTime created;
  GFileSystem::GetCreationDate(GPathName(name), created);
  // The later of the two dates counts: creation here, as the modification date is older, and
  // modification below, where it lies in 2100.
  EXPECT_EQ(GflFlavorData::GetLibraryFileDate().Compare(created), 0) << "a copy that kept the date of its original";
  ASSERT_EQ(utimensat(AT_FDCWD, name, late, 0), 0);
  EXPECT_EQ(GflFlavorData::GetLibraryFileDate().GetYear(), 2100);
  GFileSystem::ClearSpecialFolders();
  std::filesystem::remove(name);
}

TEST(SupportInfo, TellsOfProductAndFolders) {
  char name[] = "/tmp/support-XXXXXX";
  const std::filesystem::path folder = mkdtemp(name);
  std::filesystem::create_directories(folder / "sub/Resources/below");
  std::filesystem::create_directories(folder / "empty");
  std::ofstream(folder / "library.so") << std::string(123, 'x');
  std::ofstream(folder / "sub/Resources/hidden.txt") << "x";
  // Sets the permissions outright, as those of a new file depend on the umask. The dates are set
  // after the writing, which would change them again.
  chmod((folder / "library.so").c_str(), 0644);
  const timespec times[2] = {{1709629200, 0}, {1709629200, 0}};  // 5 March 2024 09:00 UTC
  ASSERT_EQ(utimensat(AT_FDCWD, (folder / "library.so").c_str(), times, 0), 0);
  GFileSystem::SetSpecialFolder(kLibraryLocation, GPathName((folder / "library.so").native()));

  GflFlavorData::Set(std::make_unique<GflFlavorData>(Product()));
  GflSupportInfo::Set(std::make_unique<GflSupportInfo>());
  GString report;
  // With true the report ends after the product code; with false the same header is followed by
  // files, processes and more.
  GflSupportInfo::Get()->GetReport(report, true);
  const std::string header = report.ToUTF8();
  EXPECT_TRUE(header.starts_with("Application:\tNorvane Lumarin Library\nBuildDate:\t")) << header;
  EXPECT_TRUE(
      header.ends_with("BuildType:\t4\nBuildNumber:\t1234\nVersion:\t07 update 2 Build 1234\n"
                       "Cryptic name:\tLumarinLibrary\nProductcode:\tVL\n\n"))
      << header;

  GflSupportInfo::Get()->GetReport(report, false);
  const std::string text = report.ToUTF8();
  EXPECT_TRUE(text.starts_with(header));
  const std::size_t start = text.find("*** Start Installed Module Files\n"), end = text.find("*** End Installed");
  ASSERT_NE(end, std::string::npos) << text;
  const std::string listing = text.substr(start, end - start);
  EXPECT_NE(listing.find("\n 05/03/24 "), std::string::npos) << listing;
  // Size 123 comes from the text written above, and mode 0644 shows as rw_r__r__.
  EXPECT_NE(listing.find(" rw_r__r__        123 library.so\n"), std::string::npos) << listing;
  EXPECT_NE(listing.find("\n-empty\trwx"), std::string::npos) << listing;
  // One dash is added for each level of folders. rwxr_xr_x needs a umask of 022, since 0777
  // without 022 is 0755. Files inside Resources are not listed, as hidden.txt shows.
  EXPECT_NE(listing.find("\n-sub\trwxr_xr_x\n--Resources\trwxr_xr_x\n"), std::string::npos) << listing;
  EXPECT_EQ(listing.find("hidden.txt"), std::string::npos) << listing;
  EXPECT_NE(text.find("Running Processes visible for this user"), std::string::npos);
  EXPECT_NE(text.find("\nLanguage:\tenUS\n"), std::string::npos);

  GflSupportInfo::Set(nullptr);
  GflFlavorData::Set(nullptr);
  GFileSystem::ClearSpecialFolders();
  std::filesystem::remove_all(folder);
}

}  // namespace
