/*
 * Exercises the file database against real folders: how it builds its tree, keeps an order,
 * follows links, rescans, removes, renames and reads lists. Tests put files and links on disk,
 * call Load for a new database with root 0 "own" and root 1 "links", and compare the text that
 * Tree makes of the nodes. Changes made on disk after the roots are read show up through a rescan
 * or another Load. The last test needs no files and checks the arithmetic of tree paths.
 */
#include "MutatorLayer/files/GfmFileDatabase.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"
#include "MutatorLayer/files/GfmtDatabaseContext.h"
#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"
#include "VariablesCoreLayer/sets/GvVariableSet.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"

namespace {

// The roots "own" and "links", of profiles.
class GfmFileDatabaseTest : public testing::Test, public ProfileBench {
 protected:
  GfmFileDatabaseTest() {
    // Redirects the support folder into the test's own folder, so the trash ends up under "share"
    // and not in the user's real one.
    GFileSystem::SetSpecialFolder(kUserApplicationSupportFolder, folder_ / "share");
    // The empty "sub" is there from the start. That is why trees show "sub()" and why a new folder
    // of that name becomes "sub (2)".
    for (const char* name : {"own/sub", "links"}) GFileSystem::CreateFolder(folder_ / name);
  }

  // Replaces the database, so what a second Load still shows must have been stored on disk.
  // References into the former database are dead afterwards. The order of registration gives the
  // first index of tree paths.
  GfmFileDatabase& Load(const GPathName& list = {}) {
    database_.emplace();
    database_->RegisterRoot({folder_ / "own", type_, list});
    database_->RegisterRoot({folder_ / "links", type_});
    return *database_;
  }
  // Without a type it makes a profile. An existing file at the path is written over, which tests
  // use to change a file behind the database's back.
  void MakeFile(const char* path, const char* name, const GFileTypeRecord* type = nullptr) {
    if (!type) type = type_;
    const auto file = registry_.FindClient(type)->CreateNewAcquiredFile(type);
    file->GetFileProperties()->SetName(GString(name));
    file->SetSourcePath(folder_ / path);
    // A failed assertion leaves this method but not the test that called it.
    ASSERT_TRUE(file->SaveToSource());
  }
  void MakeLink(const char* path, const char* target) {
    registry_.CreateLinkFile(folder_ / path, *registry_.CreateForPath(folder_ / target, type_));
  }
  // "own(a.lpp=Name) links(l>Name!)", where "!" is broken.
  std::string Tree() { return Describe(database_->GetTree().GetRoot()); }
  // Goes down the tree depth first, with a space between siblings. A link shows the name of what
  // it leads to, so "near>Zebra" is the link file "near" and the name inside its target.
  static std::string Describe(const GfmFileTreeNode& node) {
    std::string text;
    for (const auto& child : node.GetChildren()) {
      const GfmFileBase& file = *child->GetFile();
      text += (text.empty() ? "" : " ") + std::string(file.GetPath().GetNativeLeaf());
      text += child->Is(file.kCollection) ? "(" + Describe(*child) + ")"
                                          : (child->Is(file.kLink) ? ">" : "=") + file.GetName().ToUTF8();
      if (file.IsBroken()) text += "!";
    }
    return text;
  }

  const GFileTypeRecord* const type_ = GFileTypeRegistry::FindByID(kGmProfileFileType);
  const GfmFactoryRegistry& registry_ = GfmFactoryRegistry::GetInstance();
  // Optional, so that a test can replace the database or go on without one.
  std::optional<GfmFileDatabase> database_;
};

TEST_F(GfmFileDatabaseTest, FoldersBecomeATreeInTheOrderThatWasLastChosen) {
  MakeFile("own/a.lpp", "Zebra");
  MakeFile("own/b \"2\".lpp", "Ant");
  MakeFile("outside.lpp", "Outside");
  // The target lies in neither root, so the link is broken although the file exists and its name
  // can be read.
  MakeLink("links/far", "outside.lpp");
  MakeLink("links/near", "own/a.lpp");
  WriteTestFile(folder_ / "own/notes.txt", "no profile");
  // Leads from "sub" back up to "own". Following it would never end, and the tree shows "sub" as
  // empty.
  std::filesystem::create_directory_symlink(folder_.GetPath().GetNative() + "/own",
                                            (folder_ / "own/sub/up").GetNative());
  Load();
  EXPECT_EQ(Tree(), "own(a.lpp=Zebra b \"2\".lpp=Ant sub()) links(far>Outside! near>Zebra)");
  // Index 1, 1 is the link "near", and the call returns the file behind it.
  EXPECT_EQ(database_->GetSingleFileAt({1, 1})->GetPath(), folder_ / "own/a.lpp");
  EXPECT_FALSE(database_->GetFileAt({1, 0}, true));
  EXPECT_FALSE(database_->GetFileAt({0, 9}, false));

  // Moves "sub" from the third place to the first. Without SaveSortingInfo the next Load would
  // have no record of it.
  database_->GetSortStrategy({0})->OnEntryMoved(2, 0);
  database_->SaveSortingInfo({0});
  Load();
  EXPECT_EQ(Tree(), "own(sub() a.lpp=Zebra b \"2\".lpp=Ant) links(far>Outside! near>Zebra)");
  // The override sorts by shown name and not by file name: Ant, sub, Zebra, although a.lpp would
  // come before b.
  Load().SetAlphabeticOverride(0, true);
  EXPECT_EQ(Tree(), "own(b \"2\".lpp=Ant sub() a.lpp=Zebra) links(far>Outside! near>Zebra)");
}

TEST_F(GfmFileDatabaseTest, ARescanTakesInWhatOthersDidAndLinksFollow) {
  MakeFile("own/a.lpp", "A");
  MakeFile("own/sub/b.lpp", "B");
  MakeLink("links/a", "own/a.lpp");
  MakeLink("links/b", "own/sub/b.lpp");
  // Reads both roots before the disk changes, so that the rescan has an older state to correct.
  Load().LoadPendingRoots();

  MakeFile("own/a.lpp", "Changed");
  MakeFile("own/new/deep/c.lpp", "C");
  std::filesystem::rename((folder_ / "own/sub").GetNative(), (folder_ / "away").GetNative());
  // Neither "new" nor "deep" is in the tree yet. The rescan therefore has to reach up to "own",
  // which also takes in the changed a.lpp and the loss of "sub". The link to b.lpp keeps its name
  // but is broken.
  database_->RescanFolderOf(folder_ / "own/new/deep/c.lpp");
  EXPECT_EQ(Tree(), "own(a.lpp=Changed new(deep(c.lpp=C))) links(a>Changed b>B!)");

  std::filesystem::rename((folder_ / "away").GetNative(), (folder_ / "own/sub").GetNative());
  // Only the links are rescanned, yet "sub" returns under "own", because a link's target is taken
  // into the tree where it belongs.
  database_->RescanSubtree({1});
  EXPECT_EQ(Tree(), "own(a.lpp=Changed new(deep(c.lpp=C)) sub(b.lpp=B)) links(a>Changed b>B)");

  // What is new comes last, and stays there.
  MakeFile("own/0.lpp", "New");
  database_->RescanSubtree({0});
  // The first pass sees the rescanned tree, the second one read afresh by the Load at the end of
  // the first. 0.lpp stays last in both.
  for (const char* time : {"at once", "later"}) {
    EXPECT_EQ(Tree(), "own(a.lpp=Changed new(deep(c.lpp=C)) sub(b.lpp=B) 0.lpp=New) links(a>Changed b>B)") << time;
    Load();
  }
}

TEST_F(GfmFileDatabaseTest, RemovedEntriesGoToTheTrash) {
  MakeFile("own/a.lpp", "A");
  MakeFile("own/sub/b.lpp", "B");
  MakeLink("links/a", "own/a.lpp");
  MakeLink("links/b", "own/sub/b.lpp");
  Load();
  // Protects what lies below the folder too, so removing a.lpp is refused. The list is shared by
  // the whole process and must be cleared again for the removals that follow.
  GfmReadOnlyFiles::GetInstance().Add(folder_ / "own");
  EXPECT_FALSE(database_->RemoveEntryAtPath(folder_ / "own/a.lpp", false));
  GfmReadOnlyFiles::GetInstance().Remove(folder_ / "own");

  // With true, links into the removed folder go as well, so links/b disappears. With false, as for
  // the root below, a link stays behind broken.
  EXPECT_TRUE(database_->RemoveEntryAtPath(folder_ / "own/sub", true));
  EXPECT_EQ(Tree(), "own(a.lpp=A) links(a>A)");
  EXPECT_TRUE(GFileSystem::FileExists(folder_ / "share/Trash/files/sub/b.lpp"));

  // What belongs to a root stays with it when one before it goes.
  database_->SetAlphabeticOverride(0, true);
  // "links" moves from index 0, 1 to index 0, 0 among the roots. The alphabetic override was set
  // for "own" and must not pass to it by index.
  EXPECT_TRUE(database_->RemoveEntry({0}, false));
  EXPECT_EQ(Tree(), "links(a>A!)");
  EXPECT_TRUE(dynamic_cast<GfmManualSortStrategy*>(database_->GetSortStrategy({0}).get()));
}

TEST_F(GfmFileDatabaseTest, AnEditedFileIsNamedAfterItsContentUnlessThatIsTaken) {
  MakeFile("own/Taken.lpp", "Taken");
  MakeFile("own/old.lpp", "Old");
  MakeLink("links/l", "own/old.lpp");
  GfmtDatabaseContext context(Load());
  // Called to read the tree before the edit; the text isn't needed.
  Tree();
  GfmtEditorTool editor(registry_.FindClient(type_)->CreateAcquiredFile(folder_ / "own/old.lpp", type_), &context);
  editor.GetFile().GetFileProperties()->SetName(GString("New: A/B"));
  // Commit also renames the file: ":" and "/" each become "_", so "New: A/B" gives "New_ A_B.lpp".
  // The link follows to the new path.
  ASSERT_TRUE(editor.Commit());
  EXPECT_EQ(Tree(), "own(New_ A_B.lpp=New: A/B sub() Taken.lpp=Taken) links(l>New: A/B)");
  EXPECT_EQ(database_->GetSingleFileByPath(folder_ / "links/l")->GetPath(), folder_ / "own/New_ A_B.lpp");

  // Within the same second.
  editor.GetFile().GetFileProperties()->SetName(GString("Taken"));
  // Taken.lpp exists, so the file keeps its path and only the name inside changes. A check of file
  // times in whole seconds would miss this second edit.
  ASSERT_TRUE(editor.Commit());
  EXPECT_EQ(Tree(), "own(New_ A_B.lpp=Taken sub() Taken.lpp=Taken) links(l>Taken)");
}

TEST_F(GfmFileDatabaseTest, LinksThatLeadRoundInCirclesLeadNowhere) {
  MakeFile("own/a.lpp", "A");
  MakeLink("links/one", "own/a.lpp");
  MakeLink("links/two", "links/one");
  EXPECT_TRUE(Load().GetSingleFileByPath(folder_ / "links/two"));
  // Now "one" leads to "two" and "two" to "one". Before this the chain ended at a.lpp and could be
  // resolved.
  MakeLink("links/one", "links/two");
  EXPECT_FALSE(Load().GetFileByPath(folder_ / "links/two", true));
  // There is nothing to compare; the rescan just has to come to an end.
  database_->RescanSubtree({1});
}

TEST_F(GfmFileDatabaseTest, AListOfFilesSavesOpeningThem) {
  MakeFile("own/a.lpp", "Opened");
  // Writes a list with one file record and its version, then loads "own" with it. The listed name
  // differs from the one in the file, which tells whether the file was opened.
  const auto load = [&](const std::string& version) {
    const GString list = GString::FromUTF8(
        "#BEGINDICT\n\"InfoType\" \"File\"\n\"PathName\" \"own/a.lpp\"\n\"ModificationDate\" \"<CURRENT>\"\n"
        "\"Name\" \"Listed\"\n\"OD_Key\" \"v\"\n#ENDDICT\n"
        "#BEGINDICT\n\"InfoType\" \"ConfigurationInfo\"\n\"Version\" \"" +
        version + "\"\n#ENDDICT\n");
    WriteTestFile(folder_ / "list", list.ToUnicodeBuffer().View());
    return Load(folder_ / "list").GetFileAt({0, 0}, false);
  };
  // Version 3 isn't accepted, so the name comes from the file itself. With version 4 the record is
  // used.
  EXPECT_EQ(load("3")->GetName(), GString("Opened"));
  const GfmEntry listed = load("4");
  EXPECT_EQ(listed->GetName(), GString("Listed"));
  GfmInfoDictionary record;
  listed->WriteRecord(record);
  // Other data is stored with the prefix "OD_", so "OD_Key" is read back as "Key" after a trip
  // through a record.
  EXPECT_EQ(registry_.CreateFromRecord(record, type_)->GetOtherData().Get("Key"), GString("v"));
}

TEST_F(GfmFileDatabaseTest, NewItemsGetFreeNamesInTheirFolder) {
  const GfmFileCollection own(folder_ / "own", type_);
  EXPECT_EQ(own.CreateSubfolder(GString("sub")), folder_ / "own/sub (2)");
  // The number goes up because the call before really made "sub (2)".
  EXPECT_EQ(own.CreateSubfolder(GString("sub")), folder_ / "own/sub (3)");
  // Taken literally, ".." would mean the parent folder, so it is replaced by a plain name.
  EXPECT_EQ(own.CreateSubfolder(GString("..")), folder_ / "own/_");
  // The two are initialised from left to right, so the new file exists when it is imported into
  // its own folder. The copy needs another path but keeps the name inside.
  const GPathName made = own.CreateNewFile(GString("Mine")), copy = own.ImportFile(made);
  EXPECT_NE(copy, made);
  EXPECT_EQ(registry_.CreateSingleFile(copy, type_)->GetName(), GString("Mine"));
}

TEST_F(GfmFileDatabaseTest, TheAppliedVariableSetHearsOfChangesFromTheTree) {
  const GFileTypeRecord* sets = GvVariableSet().GetFileType();
  MakeFile("own/set.nvs", "First", sets);
  database_.emplace().RegisterRoot({folder_ / "own", sets});
  GvAppliedVariableSet& applied = *GvAppliedVariableSet::GetInstance();
  applied.SetPath(folder_ / "own/set.nvs");
  EXPECT_EQ(applied.GetVariableSet()->GetName(), GString("First"));
  MakeFile("own/set.nvs", "Second", sets);
  // While a database holds the file, a change on disk alone isn't noticed; the rescan passes it
  // on.
  EXPECT_EQ(applied.GetVariableSet()->GetName(), GString("First"));
  database_->RescanSubtree({0});
  EXPECT_EQ(applied.GetVariableSet()->GetName(), GString("Second"));
  // Without a database there is nobody to report changes, so the set must find the third version
  // by itself.
  database_.reset();
  MakeFile("own/set.nvs", "Third", sets);
  EXPECT_EQ(applied.GetVariableSet()->GetName(), GString("Third"));
}

TEST(GfmTreePathTest, AMoveCountsWithoutWhatItMoves) {
  // Taking out the entry at 0, 2 moves later siblings up by one, so target 0, 5 becomes 0, 4. A
  // target before the moved entry stays as it is, and an entry can't be moved into itself.
  GfmTreePath later = {0, 5}, earlier = {0, 2}, inside = {1, 3};
  EXPECT_TRUE(GfmTreePath::FixMoveTarget({0, 2}, later) && GfmTreePath::FixMoveTarget({0, 5}, earlier));
  EXPECT_EQ(later, (GfmTreePath{0, 4}));
  EXPECT_EQ(earlier, (GfmTreePath{0, 2}));
  EXPECT_FALSE(GfmTreePath::FixMoveTarget({1}, inside));
}

}  // namespace
