/*
 * Checks how fonts and CMaps are found by name in folders. Temporary folders are filled, changed,
 * damaged or taken away, and a manager is asked before and after. MakeManager() puts a
 * GFFileManager for one folder, with or without an index file, into the stream manager that
 * answers, and FindName() reduces the answer to the leaf of the file found. A manager that lives
 * on needs LookForChanges() to see a change; a new one starts from the index file. The later tests
 * load CMaps and follow the links to their parents.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <filesystem>

#include "tests/FileLimit.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/FontLayer/cmaps/CMapText.h"
#include "tests/TestFolder.h"

namespace {

namespace fs = std::filesystem;

// An empty string stands for a font that is not found, and a null kind lets fonts of any kind
// pass.
std::string FindName(GFParsedStreamManager& manager, const std::string& name, const char* kind = nullptr) {
  GFFont font;
  if (!manager.FindFont(name, kind ? GInternedName(kind) : GInternedName(), font, false)) return "";
  return std::string(font.GetPathName().GetNativeLeaf());
}

GSharedObject<GFParsedStreamManagerFiles> MakeManager(const GPathName& folder,
                                                      const GPathName& dataFile = GPathName()) {
  auto files = std::make_unique<GFFileManager>(dataFile);
  files->AddFolder(folder);
  return GMakeShared<GFParsedStreamManagerFiles>(std::move(files));
}

TEST(GFFileManager, FindsFontsByEveryNameAndClass) {
  const TestFolder folder;
  fs::create_directory((folder / "below").GetNative());
  for (const char* name : {"NimbusSans-Regular", "NimbusSans-Bold"}) {
    const std::string leaf = std::string("/") + name;
    // Only the top folder is given to the manager, so the .otf files also show that folders below
    // are searched.
    fs::copy(kOpenTypeFonts + leaf + ".otf", (folder / "below").GetNative());
    fs::copy(kType1Fonts + leaf + ".t1", folder.GetPath().GetNative());
  }
  WriteTestFile(folder / "fonts.alias", "Norvane Sans = NimbusSans-Regular\n# nothing\nLoop = Loop\n");
  // Starts like a TrueType font of 16 tables and ends after 19 bytes, the closing zero of the
  // literal among them. The length is given because the text has zeros in it.
  WriteTestFile(folder / "broken.ttf", std::string("\0\1\0\0\0\x10 and no more", 19));
  const auto manager = MakeManager(folder.GetPath());
  EXPECT_EQ(FindName(*manager, "NimbusSans-Regular", "FontOTFCFF"), "NimbusSans-Regular.otf");
  // Case, blanks, commas and hyphens do not count in a name. Two files have this one, and the kind
  // decides between them.
  EXPECT_EQ(FindName(*manager, "nimbus sans,regular", "FontType1"), "NimbusSans-Regular.t1");
  EXPECT_EQ(FindName(*manager, "Nimbus Sans Bold", "FontOTFCFF"), "NimbusSans-Bold.otf");
  EXPECT_EQ(FindName(*manager, "NorvaneSans", "FontOTFCFF"), "NimbusSans-Regular.otf");
  // An alias that leads to itself has to end the search instead of going round.
  EXPECT_EQ(FindName(*manager, "Loop"), "");
  EXPECT_EQ(FindName(*manager, "NimbusSans-Regular", "FontTrueType"), "");
  GFFont a, b;
  EXPECT_TRUE(manager->FindFont("NimbusSans-Bold", "FontType1"_name, a, false));
  EXPECT_TRUE(manager->FindFont("NimbusSansBold", "FontType1"_name, b, false));
  EXPECT_TRUE(a.IsSame(b));

  // An alias may mean a font that another manager has.
  const TestFolder other;
  WriteTestFile(other / "fonts.alias", "Helvetica = NimbusSans-Bold");
  // The first manager has the alias but not the font, so the new name has to reach the second.
  GFParsedStreamManagerCombined both(MakeManager(other.GetPath()), manager);
  EXPECT_EQ(FindName(both, "Helvetica", "FontType1"), "NimbusSans-Bold.t1");
  EXPECT_EQ(both.FindAliasedName("helvetica"), "nimbussansbold");
  EXPECT_EQ(both.FindAliasedName("Norvane-Sans"), "nimbussansregular");

  manager->GetFileManager().RemoveFolder(folder.GetPath());
  EXPECT_EQ(FindName(*manager, "NimbusSans-Regular"), "");
}

TEST(GFFileManager, RemembersWhatItSawAndSeesWhatChanged) {
  const TestFolder folder;
  const GPathName dataFile = folder / "index.dat";
  fs::create_directory((folder / "fonts").GetNative());
  const std::string font = (folder / "fonts/font.otf").GetNative();
  fs::copy(std::string(kOpenTypeFonts) + "/P052-Bold.otf", font);
  EXPECT_EQ(FindName(*MakeManager(folder / "fonts", dataFile), "P052-Bold"), "font.otf");
  const std::string index = ReadTestFile(dataFile);
  EXPECT_NE(index.find("p052bold"), index.npos);

  // A remembered name is enough, and a changed file is looked at anew.
  std::string changed = index;
  // The new name is as long as the old, so nothing else in the index moves.
  changed.replace(changed.find("p052bold"), 8, "p052xxxx");
  WriteTestFile(dataFile, changed);
  // No font has this name; only the altered index does. Finding it shows that the file was not
  // opened for its names.
  EXPECT_EQ(FindName(*MakeManager(folder / "fonts", dataFile), "P052-XXXX"), "font.otf");
  fs::copy(std::string(kOpenTypeFonts) + "/P052-Roman.otf", font, fs::copy_options::overwrite_existing);
  EXPECT_EQ(FindName(*MakeManager(folder / "fonts", dataFile), "P052-Roman"), "font.otf");
  // An index that is cut in half, is no index or is empty must cost no more than a new look at the
  // fonts.
  for (const std::string& damaged : {index.substr(0, index.size() / 2), std::string("nonsense"), std::string()}) {
    WriteTestFile(dataFile, damaged);
    EXPECT_EQ(FindName(*MakeManager(folder / "fonts", dataFile), "P052-Roman"), "font.otf");
  }

  // Those of earlier jobs are gone, and would make the list longer with each.
  fs::rename(font, (folder / "fonts/next.otf").GetNative());
  EXPECT_EQ(FindName(*MakeManager(folder / "fonts", dataFile), "P052-Roman"), "next.otf");
  EXPECT_EQ(ReadTestFile(dataFile).find("font.otf"), std::string::npos);

  // A program that runs on forgets them, too: the next job may have another of that name, date and size.
  const std::string next = (folder / "fonts/next.otf").GetNative(), data = ReadTestFile(GPathName(next));
  const auto manager = MakeManager(folder / "fonts", dataFile);
  const auto find = [&](const std::string& content) {
    fs::remove(next);
    if (!content.empty()) {
      WriteTestFile(GPathName(next), content);
      // Each version gets the same date. As the blanks below also have the size of the font,
      // neither date nor size tells the two apart.
      fs::last_write_time(next, fs::file_time_type());
    }
    manager->GetFileManager().LookForChanges();
    return FindName(*manager, "P052-Roman");
  };
  EXPECT_EQ(find(std::string(data.size(), ' ')), "");
  // This step matters: the manager sees the folder without the file and drops what it knew, so the
  // font that comes next under the old name, date and size is read.
  EXPECT_EQ(find(""), "");
  EXPECT_EQ(find(data), "next.otf");
}

// A date tells nothing of rights, and a host may have had too many files open.
TEST(GFFileManager, FindsWhatCouldNotBeReadAtFirst) {
  const TestFolder folder;
  const GPathName dataFile = folder / "index.dat";
  const std::string font = (folder / "fonts/font.otf").GetNative();
  fs::create_directory((folder / "fonts").GetNative());
  fs::copy(std::string(kOpenTypeFonts) + "/P052-Bold.otf", font);
  fs::permissions(folder.GetPath().GetNative(), fs::perms::all);
  fs::permissions(font, fs::perms::owner_read);
  const auto manager = MakeManager(folder / "fonts", dataFile);
  const auto find = [&](GFParsedStreamManagerFiles& asked) {
    // Lives until the lambda returns, so the look for changes and the search both run under it.
    const OrdinaryUser user;
    asked.GetFileManager().LookForChanges();
    return FindName(asked, "P052-Bold");
  };
  // The file is readable by its owner alone. If the test runs as root, the ordinary user is
  // someone else and finds nothing; otherwise the user owns the file and reads it.
  EXPECT_EQ(find(*manager), geteuid() == 0 ? "" : "font.otf");
  fs::permissions(font, fs::perms::all);
  // New rights leave the date and size of a file as they were. The index must therefore not say
  // that the file has no font, or this new manager would believe it.
  EXPECT_EQ(find(*MakeManager(folder / "fonts", dataFile)), "font.otf");
  EXPECT_EQ(find(*manager), "font.otf");

  if (!CanDoWithoutFiles()) return;
  const auto hurried = MakeManager(folder / "fonts");
  rlimit usual;
  getrlimit(RLIMIT_NOFILE, &usual);
  // With a soft limit of 0 no file can be opened. The hard limit stays, as an ordinary process
  // could not raise it again.
  const rlimit none = {0, usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  const std::string found = FindName(*hurried, "P052-Bold");
  setrlimit(RLIMIT_NOFILE, &usual);
  EXPECT_EQ(found, "");
  EXPECT_EQ(find(*hurried), "font.otf");
}

// A network folder that comes back has the date that it had.
TEST(GFFileManager, FindsFontsThatWereGoneForAMoment) {
  const TestFolder folder;
  const std::string share = (folder / "share").GetNative(), away = (folder / "away").GetNative();
  fs::create_directories(share + "/fonts");
  for (const char* leaf : {"/NimbusSans-Regular.otf", "/P052-Bold.otf"}) {
    fs::copy(std::string(kOpenTypeFonts) + leaf, share + "/fonts");
  }
  GFFileManager files;
  files.AddFolder(folder / "share/fonts");
  EXPECT_TRUE(files.DoIdle());  // lists both, and looks at the first
  // Renaming the folder above leaves the date of fonts as it was, so the date alone would not show
  // that its files can be read again.
  fs::rename(share, away);
  EXPECT_TRUE(files.FindFaces("P052-Bold").empty());
  fs::rename(away, share);
  files.LookForChanges();
  EXPECT_FALSE(files.FindFaces("P052-Bold").empty());
}

// What is left out then would be missing on this machine for good. Reading from /proc/self/mem breaks off at once, as a
// file does on a network folder that goes away.
TEST(GFFileManager, AFileThatBreaksOffIsReadAgain) {
  const TestFolder folder;
  const GPathName dataFile = folder / "index.dat", font = folder / "fonts/font.otf";
  fs::create_directory((folder / "fonts").GetNative());
  fs::create_symlink("/proc/self/mem", font.GetNative());
  const auto manager = MakeManager(folder / "fonts", dataFile);
  EXPECT_EQ(FindName(*manager, "P052-Bold"), "");
  const std::string index = ReadTestFile(dataFile);
  // The file can be opened but not read. Leaving it out of the index makes the next manager try it
  // again.
  EXPECT_EQ(index.find("font.otf"), index.npos) << index;
}

// As when a host unpacks the fonts of one job after the other into the same folder.
TEST(GFParsedStreamManager, AFileWithAnotherFontIsReadAgain) {
  const TestFolder folder;
  const auto manager = MakeManager(folder.GetPath());
  for (const std::string name : {"P052-Bold", "P052-Roman"}) {
    fs::copy(kOpenTypeFonts + ("/" + name + ".otf"), (folder / "font.otf").GetNative(),
             fs::copy_options::overwrite_existing);
    manager->GetFileManager().LookForChanges();
    GFFont font;
    std::string found;
    ASSERT_TRUE(manager->FindFont(name, GInternedName(), font, false));
    font.GetPostScriptName(found);
    EXPECT_EQ(found, name);
  }
}

TEST(GFParsedStreamManager, OneCMapForOneName) {
  const auto manager = MakeCMapManager();
  GFCMapCID a, b, parent;
  ASSERT_TRUE(GFLoadCIDCMap(manager.Get(), "90ms-RKSJ-V", a));
  ASSERT_TRUE(GFLoadCIDCMap(manager.Get(), "90ms-RKSJ-V", b));
  EXPECT_TRUE(a.IsSame(b));
  GFCMap below;
  ASSERT_TRUE(a.GetUseCMap(below));
  ASSERT_TRUE(GFLoadCIDCMap(manager.Get(), "90ms-RKSJ-H", parent));
  EXPECT_TRUE(below.IsSame(parent));
  std::int32_t cid;
  // The vertical CMap takes this code from its parent, as it has only the signs with vertical
  // forms of its own.
  EXPECT_TRUE(a.GetCIDForCode(GCharCode(std::uint16_t{0x889F}), cid));
  EXPECT_EQ(cid, 1125);
  GFCMapUnicode unicode;
  EXPECT_FALSE(GFLoadUnicodeCMap(manager.Get(), "90ms-RKSJ-H", unicode));
  EXPECT_TRUE(GFLoadUnicodeCMap(manager.Get(), "Adobe-Japan1-UCS2", unicode));
  EXPECT_FALSE(GFLoadCIDCMap(manager.Get(), "../90ms-RKSJ-H", a));
}

TEST(GFParsedStreamManager, RingsAndMissingParents) {
  const TestFolder folder;
  const auto write = [&](const std::string& name, const std::string& parent) {
    WriteTestFile(folder / name, "%!PS-Adobe-3.0 Resource-CMap\n/" + parent + " usecmap\nbegincmap\n/CMapName /" +
                                     name +
                                     " def\n1 begincodespacerange\n<00> <ff>\nendcodespacerange\n"
                                     "1 begincidchar\n<41> 7\nendcidchar\nendcmap\n");
  };
  write("Ring-A", "Ring-B");
  write("Ring-B", "Ring-A");
  write("Self", "Self");
  write("Orphan", "Nobody");
  write("Grandchild", "Orphan");
  const auto manager = MakeManager(folder.GetPath());
  // The number is how many CMaps are linked, the asked one included. Ring-A loads Ring-B, whose
  // way back to Ring-A is cut, which gives 2. Ring-B is then kept without a parent and gives 1, so
  // the order of the list counts. A parent that is missing makes the whole chain fail: Orphan, and
  // through it Grandchild, give 0.
  const std::pair<const char*, int> chains[] = {
      {"Ring-A", 2}, {"Ring-B", 1}, {"Self", 1}, {"Orphan", 0}, {"Grandchild", 0}};
  for (int round = 0; round < 2; ++round) {  // the answer stays the same
    for (const auto& [name, expected] : chains) {
      GFCMapCID cmap;
      int length = GFLoadCIDCMap(manager.Get(), name, cmap) ? 1 : 0;
      EXPECT_EQ(cmap.IsEmpty(), length == 0);
      // GetUseCMap() puts the parent into link itself, so the loop climbs until there is none.
      for (GFCMap link = cmap; length > 0 && link.GetUseCMap(link);) ++length;
      EXPECT_EQ(length, expected) << name;
    }
  }
}

TEST(GFParsedStreamManager, ASmallCMapDoesNotKeepALargeOneForEver) {
  const TestFolder folder;
  constexpr int kCount = 12, kCharacters = 10000;
  std::string characters = "\n" + std::to_string(kCharacters) + " begincidchar\n";
  for (int i = 0; i < kCharacters; ++i) {
    characters += "<" + ToHex(GBuffer::FromLong(i).View()) + "> " + std::to_string(i) + "\n";
  }
  for (int i = 0; i < kCount; ++i) {
    const std::string name = "Large" + std::to_string(i);
    WriteTestFile(folder / name, MakeCMapText({"codespacerange <00000000> <ffffffff>"}, characters + "endcidchar"));
    WriteTestFile(folder / ("Small" + std::to_string(i)),
                  MakeCMapText({"cidchar <00000000> 7"}, "/" + name + " usecmap"));
  }
  const auto manager = MakeManager(folder.GetPath());
  GFCMap cmap, parent;
  ASSERT_TRUE(manager->FindCMap("Small0", cmap) && cmap.GetUseCMap(parent));
  // cmap lets go of each small CMap when the next comes, and eleven more are enough for the
  // manager to drop Small0. Were it still kept, it would hold a third reference to its parent.
  for (int i = 1; i < kCount; ++i) ASSERT_TRUE(manager->FindCMap("Small" + std::to_string(i), cmap));
  EXPECT_EQ(parent.GetImp()->GetRefCount(), 2);  // ours and the manager's: the small one is gone
}

TEST(GFParsedStreamManager, TheSecondIsAskedForWhatTheFirstLacks) {
  const GSharedObject<GFParsedStreamManager> fonts = MakeManager(GPathName(kTrueTypeFonts)), cmaps = MakeCMapManager();
  GFParsedStreamManagerCombined both(fonts, cmaps);
  GFCMap cmap;
  EXPECT_TRUE(both.FindCMap("Identity-V", cmap));
  EXPECT_EQ(cmap.GetWMode(), 1);
  EXPECT_EQ(FindName(both, "Liberation Mono"), "LiberationMono-Regular.ttf");
}

}  // namespace
