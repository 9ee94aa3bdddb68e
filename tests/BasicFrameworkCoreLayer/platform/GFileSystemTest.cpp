/*
 * Tests file operations on real files in temporary folders, mostly by comparing the full list of
 * names, the contents and the rights before and after a call. For the promise that a failed move
 * or copy changes nothing, GFileFault makes one system call after another fail, until a round
 * passes in which no call was hit. The masks that choose kinds of entries are shared by the folder
 * iterator and the deletion of trees: 1 for files, 2 for folders, 4 for links and 8 for hidden
 * entries. Special folders, the environment and the type registry belong to the whole process, so
 * tests that change them put them back or clear them.
 */
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"
#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"
#include "tests/TestFolder.h"

namespace {

using Names = std::set<std::string>;

// The text is stored as it stands; a relative one counts from the folder of the link, not from the
// current folder.
void Link(const char* text, const GPathName& path) { ASSERT_EQ(symlink(text, path.c_str()), 0); }

// Follows links, and gives 0 for a missing item because the status starts out as zeros.
mode_t GetMode(const GPathName& path) {
  struct stat status = {};
  stat(path.c_str(), &status);
  return status.st_mode & 07777;
}

TEST(GFileSystem, TellsWhatIsThere) {
  TestFolder folder;
  WriteTestFile(folder / "file", "x");
  Link("file", folder / "link");
  Link("nowhere", folder / "dangling");
  Link(".", folder / "here");
  // A link that leads nowhere still counts as a file, since its name is taken. The empty name
  // stands for the folder itself, and "file/no", which runs through a file, is simply absent and
  // no error.
  const struct {
    const char* name;
    bool isFile, isFolder;
  } cases[] = {{"file", true, false}, {"link", true, false}, {"dangling", true, false}, {"here", false, true},
               {"", false, true},     {"no", false, false},  {"file/no", false, false}};
  for (const auto& c : cases) {
    EXPECT_EQ(GFileSystem::FileExists(folder / c.name), c.isFile) << c.name;
    EXPECT_EQ(GFileSystem::FolderExists(folder / c.name), c.isFolder) << c.name;
  }
  // A relative path is an error of the caller and throws, unlike a missing file; the variant that
  // does not throw turns both into false.
  EXPECT_EQ(GetThrownCode([] { GFileSystem::FileExists(GPathName("file")); }), GErrorCode::kInvalidPath);
  EXPECT_FALSE(GFileSystem::FileExistsNoThrow(GPathName("file")));
  EXPECT_TRUE(GFileSystem::IsSameItem(folder / "file", folder / "link"));
  // With true the link itself is compared instead of the file it leads to.
  EXPECT_FALSE(GFileSystem::IsSameItem(folder / "file", folder / "link", true));
}

TEST(GFileSystem, FailuresHaveTheirCodes) {
  // Several system errors share a code, such as ENOSPC and EDQUOT or EBUSY and ENOTEMPTY. Error 0
  // must throw nothing, which GetThrownCode reports as 0.
  const struct {
    int error;
    std::int32_t code;
  } cases[] = {{ENOSPC, 40001},    {EDQUOT, 40001},      {EIO, 40003},    {EMFILE, 40009}, {ENOENT, 40010},
               {EROFS, 40013},     {EBUSY, 40014},       {EEXIST, 40015}, {EISDIR, 40032}, {EXDEV, 40033},
               {ENOTDIR, 40044},   {EPERM, 40064},       {EACCES, 40064}, {EPIPE, 2450},   {0, 0},
               {ENOTEMPTY, 40014}, {ENAMETOOLONG, 40046}};
  for (const auto& c : cases) EXPECT_EQ(GetThrownCode([&] { PMacFileOps::ThrowIfError(c.error); }), c.code) << c.error;

  TestFolder folder;
  try {
    GFileSystem::GetAccess(folder / "missing", 1, nullptr, nullptr, nullptr);
    ADD_FAILURE();
  } catch (const GException& exception) {
    // The path must be in the text, since the code alone does not tell which file failed.
    EXPECT_NE(exception.GetText().ToUTF8().find((folder / "missing").GetNative()), std::string::npos);
  }
}

TEST(GFileSystem, CreatesAndDeletes) {
  TestFolder folder;
  const GPathName deep = folder / "a/b/c", file = folder / "x/y.pdf";
  // The mask applies to the whole process, so it is put back right after the two calls. It turns
  // 0777 into 0750 for the folder and 0666 into 0640 for the file.
  const mode_t mask = umask(027);
  EXPECT_TRUE(GFileSystem::CreateFolder(deep));
  EXPECT_TRUE(GFileSystem::CreateFile(file));
  umask(mask);
  EXPECT_EQ(GetMode(deep), 0750u);
  EXPECT_EQ(GetMode(file), 0640u);
  EXPECT_FALSE(GFileSystem::CreateFolder(deep));
  EXPECT_FALSE(GFileSystem::CreateFolder(GPathName("/")));
  WriteTestFile(file, "kept");
  // False means that the file was there already; its content stays. A folder of that name, as
  // below, is an error instead.
  EXPECT_FALSE(GFileSystem::CreateFile(file));
  EXPECT_EQ(ReadTestFile(file), "kept");
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::CreateFile(deep); }), GErrorCode::kFileExists);
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::CreateFolder(file); }), GErrorCode::kFileExists);

  EXPECT_EQ(GetThrownCode([&] { GFileSystem::DeleteFile(deep); }), GErrorCode::kIsFolder);
  EXPECT_FALSE(GFileSystem::DeleteFileNoThrow(deep));
  EXPECT_TRUE(GFileSystem::DeleteFile(file));
  EXPECT_FALSE(GFileSystem::DeleteFile(file));
  // The file is already gone. DeleteFile answers whether it deleted something, this one whether
  // the file is absent afterwards.
  EXPECT_TRUE(GFileSystem::DeleteFileNoThrow(file));
  EXPECT_EQ(folder.List(), (Names{"a", "a/b", "a/b/c", "x"}));
}

TEST(GFileSystem, Renames) {
  TestFolder folder;
  const GFileTypeRecord pdf{-1, GString(), GString("pdf"), GBuffer(), GBuffer(), 0};
  GPathName path = folder / "a.txt", other = folder / "b";
  WriteTestFile(path, "a");
  WriteTestFile(other, "b");
  // The given type decides the extension, so c.txt becomes c.pdf. The path is passed by reference
  // and follows the file to its new name.
  GFileSystem::RenameFile(path, GString("c.txt"), &pdf, true);
  EXPECT_EQ(path, folder / "c.pdf");
  GFileSystem::SetFileType(other, &pdf, true);
  EXPECT_EQ(other, folder / "b.pdf");
  // Names that would lead out of the folder or name nothing are refused with 40004, before the
  // question whether they are taken comes up.
  for (const char* taken : {"b.pdf", "..", ".", ""}) {
    const std::int32_t code = GetThrownCode([&] { GFileSystem::RenameFile(path, GString(taken), nullptr, false); });
    EXPECT_EQ(code, *taken == 'b' ? GErrorCode::kFileExists : 40004) << taken;
  }
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::RenameFolder(path, GString("d")); }), GErrorCode::kFileNotFound);
  // None of the failed calls may have changed the caller's path, which must still name the real
  // file.
  EXPECT_EQ(path, folder / "c.pdf");
  EXPECT_EQ(ReadTestFile(other), "b");
  EXPECT_EQ(folder.List(), (Names{"b.pdf", "c.pdf"}));
}

// What moving and copying have in common.
TEST(GFileSystem, MovesAndCopiesFiles) {
  // Both functions have the same signature, so one body tests both; the flag below marks the
  // single difference, whether the source is gone afterwards.
  for (const auto operation : {GFileSystem::MoveFile, GFileSystem::CopyFile}) {
    const bool moves = operation == GFileSystem::MoveFile;
    TestFolder folder;
    const GPathName source = folder / "a", target = folder / "new/folder";
    GPathName result;
    WriteTestFile(source, "1");
    chmod(source.c_str(), 0600);
    // The target folder and its parent do not exist yet and are made on the way.
    operation(source, target, result, false);
    EXPECT_EQ(result, folder / "new/folder/a");
    EXPECT_EQ(ReadTestFile(result), "1");
    EXPECT_EQ(GetMode(result), 0600u);
    EXPECT_NE(GFileSystem::FileExists(source), moves);

    // Makes the source anew after a move and overwrites it after a copy, so that both start the
    // next step alike.
    WriteTestFile(source, "2");
    EXPECT_EQ(GetThrownCode([&] { operation(source, target, result, false); }), GErrorCode::kFileExists);
    EXPECT_EQ(ReadTestFile(result), "1");
    operation(source, target, result, true);
    EXPECT_EQ(ReadTestFile(result), "2");

    // Onto itself, by its own path or through a link to its folder: the only copy stays.
    Link("new/folder", folder / "link");
    for (const GPathName& same : {target, folder / "link"}) {
      // A separate result, because the source passed here is the variable result itself, which
      // must not be written while it is being read.
      GPathName again;
      operation(result, same, again, true);
      EXPECT_EQ(ReadTestFile(result), "2");
    }
    EXPECT_EQ(GetThrownCode([&] { operation(folder / "missing", target, result, true); }), GErrorCode::kFileNotFound);
  }
}

TEST(GFileSystem, AFailedMoveOrCopyChangesNothing) {
  // The target already holds a folder "a" with an old file, so a move has to set it aside and
  // bring it back when a later call fails.
  const auto move = [](const TestFolder& folder) {
    GPathName result;
    GFileSystem::MoveFolder(folder / "from/a", folder / "to", result, true);
  };
  const auto copy = [](const TestFolder& folder) {
    GFileSystem::CopyItem(folder / "from/a/file", folder / "to/a/file", true, false);
  };
  // The target does not exist here, so a failure must leave no partial copy behind.
  const auto copyNew = [](const TestFolder& folder) {
    GFileSystem::CopyItem(folder / "from/a/file", folder / "to/a/other", false, false);
  };
  // The unary plus turns the lambdas into plain function pointers, which gives the list a single
  // element type.
  for (void (*operation)(const TestFolder&) : {+move, +copy, +copyNew}) {
    for (int step = 0;; ++step) {
      TestFolder folder;
      GFileSystem::CreateFolder(folder / "from/a");
      GFileSystem::CreateFolder(folder / "to/a");
      WriteTestFile(folder / "from/a/file", "new");
      WriteTestFile(folder / "to/a/file", "old");
      const Names before = folder.List();
      // Set up after the files are made, so that only calls of the operation are counted. It is
      // also destroyed before the folder, whose cleaning up then runs undisturbed.
      GFileFault fault(step);
      const std::int32_t code = GetThrownCode([&] { operation(folder); });
      // No call was hit, so the operation needs no more than step calls and all of them have been
      // tried. The check for step > 0 proves that at least one failure was really played through.
      if (!fault.GetCall()) {
        EXPECT_EQ(code, 0);
        EXPECT_GT(step, 0);
        break;
      }
      EXPECT_NE(code, 0) << fault.GetCall();
      // The list holds all names in the folder, so a forgotten temporary file would show here too.
      EXPECT_EQ(folder.List(), before) << fault.GetCall();
      EXPECT_EQ(ReadTestFile(folder / "to/a/file"), "old") << fault.GetCall();
    }
  }
}

TEST(GFileSystem, MovesToAnotherDisk) {
  struct stat here = {}, there = {};
  // A rename cannot cross file systems, so this move has to copy and then delete. The test makes
  // sense only if the two folders lie on different devices.
  if (stat("/tmp", &here) != 0 || stat("/dev/shm", &there) != 0 || here.st_dev == there.st_dev) GTEST_SKIP();
  for (int step = 0;; ++step) {
    TestFolder folder;
    const TestFolder disk("/dev/shm");
    GFileSystem::CreateFolder(folder / "a/sub");
    WriteTestFile(folder / "a/sub/file", "new");
    Link("sub/file", folder / "a/link");
    GFileSystem::CreateFolder(disk / "a");
    WriteTestFile(disk / "a/old", "old");
    const Names moved = folder.List(), replaced = disk.List();
    GFileFault fault(step);
    GPathName result;
    const std::int32_t code =
        GetThrownCode([&] { GFileSystem::MoveFolder(folder / "a", disk.GetPath(), result, true); });
    if (!fault.GetCall()) {
      EXPECT_EQ(code, 0);
      EXPECT_TRUE(folder.List().empty());
      // The old folder is replaced as a whole and not merged: a/old must be gone.
      EXPECT_EQ(disk.List(), moved);
      // The link holds the relative text "sub/file" and leads to the moved file, as that moved
      // along with it.
      EXPECT_EQ(ReadTestFile(disk / "a/link"), "new");
      break;
    }
    EXPECT_NE(code, 0) << fault.GetCall();
    EXPECT_EQ(folder.List(), moved) << fault.GetCall();
    EXPECT_EQ(disk.List(), replaced) << fault.GetCall();
  }
}

TEST(GFileSystem, CopiesFolders) {
  TestFolder folder;
  GFileSystem::CreateFolder(folder / "a/sub");
  GFileSystem::CreateFolder(folder / "to");
  WriteTestFile(folder / "a/sub/file", "x");
  WriteTestFile(folder / "outside", "y");
  chmod((folder / "a/sub/file").c_str(), 0400);
  chmod((folder / "a/sub").c_str(), 0700);
  // Copied as it stands, this link would lead from to/a to to/outside, which does not exist. The
  // copy therefore becomes a file with the content.
  Link("../outside", folder / "a/link");
  Link("..", folder / "a/sub/up");  // leads round for ever
  GFileSystem::SetModificationDate(folder / "a/sub", GDateTime::Now());
  GPathName result;
  GFileSystem::CopyFolder(folder / "a", folder / "to", result, false);
  EXPECT_EQ(result, folder / "to/a");
  EXPECT_EQ(ReadTestFile(folder / "to/a/sub/file"), "x");
  EXPECT_EQ(GetMode(folder / "to/a/sub/file"), 0400u);
  EXPECT_EQ(GetMode(folder / "to/a/sub"), 0700u);
  EXPECT_FALSE(GFileSystem::IsAlias(folder / "to/a/link"));
  EXPECT_EQ(ReadTestFile(folder / "to/a/link"), "y");
  // Seven entries were there before, counting "to", and five came under to/a. The link "up" adds a
  // single one of them, so the copy did not follow it round.
  EXPECT_EQ(folder.List().size(), 12u);

  const Names before = folder.List();
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::CopyFolder(folder / "a", folder / "to", result, false); }),
            GErrorCode::kDestinationExists);
  // Copying a folder into its own subfolder would go on feeding itself. Both calls must be refused
  // before anything is made, as the list below confirms.
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::CopyFolder(folder / "a", folder / "a/sub/x", result, false); }), 40017);
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::MoveFolder(folder / "a", folder / "a/sub", result, true); }), 40026);
  EXPECT_EQ(folder.List(), before);
  // Replaces the copy made before; the names are the same as if it had been made once.
  GFileSystem::CopyFolder(folder / "a", folder / "to", result, true);
  EXPECT_EQ(folder.List(), before);
}

TEST(GFileSystem, CopiesNoFolderThatItCannotRead) {
  TestFolder folder;
  const GPathName closed = folder / "a/closed";
  GFileSystem::CreateFolder(closed);
  WriteTestFile(folder / "a/closed/file", "x");
  chmod(closed.c_str(), 0);
  // The ordinary user needs write access here, or the copy would fail for want of a place to put
  // it and not because of the closed folder.
  chmod(folder.GetPath().c_str(), 0777);
  {
    // Root may read folders whatever their rights, so the copy has to run as somebody else. The
    // block ends this before the rights are given back below.
    const OrdinaryUser user;
    GPathName result;
    EXPECT_EQ(GetThrownCode([&] { GFileSystem::CopyFolder(folder / "a", folder / "to", result, false); }),
              GErrorCode::kNoAccess);
  }
  // Without this a program that does not run as root could not clean the folder up.
  chmod(closed.c_str(), 0700);
}

TEST(GFileSystem, CopiesLinks) {
  TestFolder folder;
  // Long enough to show a text cut short, since readlink gives no sign when its buffer is too
  // small. It is also longer than a file name may be, so resolving it fails below.
  const std::string text(512, 'x');
  WriteTestFile(folder / "file", "x");
  WriteTestFile(folder / "old", "old");
  Link("file", folder / "link");
  Link(text.c_str(), folder / "long");
  // Without following, the link itself takes the place of the old file; the last argument in the
  // next copy asks for the content instead.
  GFileSystem::CopyItem(folder / "link", folder / "old", true, false);
  EXPECT_EQ(PMacFileOps::ReadSymbolicLink(folder / "old"), "file");
  GFileSystem::CopyItem(folder / "link", folder / "copy", false, true);
  EXPECT_FALSE(GFileSystem::IsAlias(folder / "copy"));
  EXPECT_EQ(ReadTestFile(folder / "copy"), "x");
  EXPECT_EQ(PMacFileOps::ReadSymbolicLink(folder / "long"), text);

  GPathName target;
  EXPECT_TRUE(GFileSystem::ResolveAlias(folder / "link", target));
  EXPECT_EQ(target, folder / "file");
  EXPECT_FALSE(GFileSystem::ResolveAlias(folder / "file", target));
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::ResolveAlias(folder / "long", target); }), 40046);
  GFileSystem::CreateFolder(folder / "deep/down");
  WriteTestFile(folder / "deep/file", "x");
  Link("deep/down", folder / "down");
  // The dots count from deep/down, where the first link leads, and so give deep/file. Shortening
  // the text without looking at the disk would give "file" in the outer folder, which also exists.
  Link("down/../file", folder / "up");  // the file beside the folder that the first link leads to
  EXPECT_EQ(PMacFileOps::GetLinkTarget(folder / "up"), folder / "deep/file");
  Link("sub/target", folder / "dangling");
  // The target of a link can be told even if nothing is there; ResolveAlias insists that it
  // exists.
  EXPECT_EQ(PMacFileOps::GetLinkTarget(folder / "dangling"), folder / "sub/target");
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::ResolveAlias(folder / "dangling", target); }), GErrorCode::kFileNotFound);
}

TEST(GFileSystem, DeletesTreesByKind) {
  const struct {
    std::int32_t deleted, entered;
    bool isEmptied;
    Names left;
  } cases[] = {
      {1, 0, false, {".hidden", "empty", "full", "full/file", "link", "outside", "outside/file"}},
      {2, 0, false, {".hidden", "file", "full", "full/file", "link", "outside", "outside/file"}},
      {1, 2, false, {".hidden", "empty", "full", "link", "outside", "outside/file"}},
      {-1, 10, true, {"outside", "outside/file"}},
      {-1, -1, true, {}},
  };
  for (const auto& c : cases) {
    TestFolder folder;
    const GPathName tree = folder / "tree";
    GFileSystem::CreateFolder(folder / "tree/full");
    GFileSystem::CreateFolder(folder / "tree/empty");
    GFileSystem::CreateFolder(folder / "outside");
    for (const char* name : {"tree/file", "tree/.hidden", "tree/.DS_Store", "tree/full/file", "outside/file"}) {
      WriteTestFile(folder / name, "x");
    }
    Link("../outside", folder / "tree/link");
    EXPECT_EQ(GFileSystem::DeleteFolderEntries(tree, c.deleted, c.entered), c.isEmptied);
    Names left;
    for (const std::string& name : folder.List()) {
      // Cuts off the five characters of "tree/", so that the expected lists can do without them.
      if (name != "tree") left.insert(name.starts_with("tree/") ? name.substr(5) : name);
    }
    EXPECT_EQ(left, c.left) << c.deleted << ' ' << c.entered;
    EXPECT_TRUE(GFileSystem::DeleteFolder(tree));
    EXPECT_FALSE(GFileSystem::FolderExists(tree));
    EXPECT_FALSE(GFileSystem::DeleteFolder(tree));
  }
  TestFolder folder;
  Link(".", folder / "link");
  // Only the link may go: it leads to the test folder itself, which must survive.
  EXPECT_TRUE(GFileSystem::DeleteFolder(folder / "link"));
  EXPECT_TRUE(folder.List().empty());
}

TEST(GFileSystem, FindsUniqueNames) {
  TestFolder folder;
  const struct {
    const char *pattern, *start, *end;
    std::size_t length;
  } cases[] = {{"Doc_XXXXX", "Doc_", "", 9},
               {"new/a.pdf", "a", ".pdf", 10},
               {"X_XXX.pdf", "X_", ".pdf", 9},
               {"XX", "", "", 2},
               {"_XXXXXXXXXXXX", "_000", "", 13}};
  for (const auto& c : cases) {
    GPathName file, another;
    GFileSystem::CreateUniqueFilePath(folder / c.pattern, file);
    // The first call also created its file, which keeps its name from being given out again.
    GFileSystem::CreateUniqueFilePath(folder / c.pattern, another);
    EXPECT_TRUE(GFileSystem::FileExists(file));
    EXPECT_EQ(GetMode(file), 0600u);
    EXPECT_NE(file, another);
    const std::string_view name = file.GetNativeLeaf();
    EXPECT_TRUE(name.starts_with(c.start) && name.ends_with(c.end) && name.size() == c.length) << name;
  }

  GPathName path;
  // One X allows ten names. All are used up here, so the next call fails and must leave the path
  // empty.
  for (int i = 0; i < 10; ++i) GFileSystem::CreateUniqueFolderPath(folder / "f_X", path);
  EXPECT_EQ(GetMode(path), 0700u);
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::CreateUniqueFolderPath(folder / "f_X", path); }),
            GErrorCode::kNoUniqueName);
  EXPECT_TRUE(path.IsEmpty());
  // Where nothing can be created there is no use in trying a thousand million names.
  const GFileFault fault(0, EACCES, true);
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::CreateUniqueFilePath(folder / "XXXXXXXXX", path); }),
            GErrorCode::kNoUniqueName);
}

TEST(GFileSystem, KeepsRightsAndDates) {
  TestFolder folder;
  const GPathName path = folder / "a.pdf";
  WriteTestFile(path, "x");
  chmod(path.c_str(), 0640);
  // Takes away the write bits, so 0640 becomes 0440.
  GFileSystem::SetWritable(path, false);
  EXPECT_FALSE(GFileSystem::IsWritable(path));
  EXPECT_EQ(GetMode(path), 0440u);
  GFileSystem::SetWritable(path, true);
  // 2 stands for the group and 4 for the others; both get 5, while the owner keeps 6. The 8
  // further down sets the bits of the owner.
  GFileSystem::SetAccess(path, 2 | 4, true, false, true);
  EXPECT_EQ(GetMode(path), 0655u);
  GFileSystem::SetAccess(path, 8, true, true, true);
  EXPECT_EQ(GetMode(path), 0755u);
  bool read, write, execute;
  GFileSystem::GetAccess(path, 4, &read, &write, &execute);
  EXPECT_TRUE(read && !write && execute);

  GDateTime date, found;
  date.SetFromTime(1711852230);  // the night when European clocks skip an hour
  GFileSystem::SetModificationDate(path, date);
  GFileSystem::GetModificationDate(path, found);
  EXPECT_EQ(found.ToTime(), 1711852230);
  GFileSystem::GetCreationDate(path, found);
  // The file was made just now. Setting the modification date back must not move the creation
  // date.
  EXPECT_GT(found.ToTime(), 1711852230);

  const GFileBase open(path, GFileBase::kRead);
  const pid_t other = fork();
  // The answer becomes the exit status, 1 for busy. It has to come from a second process, as the
  // one that holds the file open gets false below.
  if (other == 0) _exit(GFileSystem::IsBusy(path));
  int status = 0;
  waitpid(other, &status, 0);
  EXPECT_EQ(WEXITSTATUS(status), 1);
  EXPECT_FALSE(GFileSystem::IsBusy(path));  // who has it open here keeps the old file when it is replaced
  EXPECT_TRUE(GFileSystem::IsHidden(folder / ".a"));
}

TEST(GFileSystem, MovesToTheTrash) {
  TestFolder folder;
  // Keeps the test away from the real trash of the user.
  GFileSystem::SetSpecialFolder(kUserApplicationSupportFolder, folder / "share");
  for (const char* content : {"1", "2"}) {
    // The same name goes to the trash twice, and the second file takes the place of the first.
    WriteTestFile(folder / "a b%.pdf", content);
    GFileSystem::MoveFileToTrash(folder / "a b%.pdf");
    EXPECT_EQ(ReadTestFile(folder / "share/Trash/files/a b%.pdf"), content);
  }
  const std::string note = ReadTestFile(folder / "share/Trash/info/a b%.pdf.trashinfo");
  // The path is written with escapes: the blank becomes %20 and the percent sign %25.
  EXPECT_TRUE(note.starts_with("[Trash Info]\nPath=" + folder.GetPath().GetNative() + "/a%20b%25.pdf\nDeletionDate="));
  GFileSystem::CreateFolder(folder / "old/sub");
  GFileSystem::MoveFolderToTrash(folder / "old");
  EXPECT_TRUE(GFileSystem::FolderExists(folder / "share/Trash/files/old/sub"));
  EXPECT_FALSE(GFileSystem::FolderExists(folder / "old"));
  EXPECT_EQ(GetThrownCode([&] { GFileSystem::MoveFileToTrash(folder / "old"); }), GErrorCode::kFileNotFound);
  EXPECT_FALSE(GFileSystem::FileExists(folder / "share/Trash/info/old.trashinfo"));
  // The folder set above vanishes with the test, so later tests must not find it.
  GFileSystem::ClearSpecialFolders();
}

TEST(GFileSystem, KnowsSpecialFolders) {
  TestFolder folder;
  GFileSystem::ClearSpecialFolders();
  EXPECT_EQ(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("/tmp"));
  EXPECT_TRUE(GFileSystem::FileExists(GFileSystem::GetSpecialFolder(kApplicationLocation)));
  EXPECT_TRUE(GFileSystem::FileExists(GFileSystem::GetSpecialFolder(kLibraryLocation)));
  // An unknown number gives an empty path and no exception.
  EXPECT_TRUE(GFileSystem::GetSpecialFolder(42).IsEmpty());

  GFileSystem::SetSpecialFolder(kResourceFolder, folder.GetPath());
  EXPECT_EQ(GFileSystem::GetSpecialFolder(kCMapFolder), folder / "CMap");
  GFileSystem::SetSpecialFolder(kResourceFolder, GPathName("/other"));
  EXPECT_EQ(GFileSystem::GetSpecialFolder(kCMapFolder), folder / "CMap");  // asked before
  // First asked for after the change, so it follows the new resource folder, while the answer for
  // CMap was kept.
  EXPECT_EQ(GFileSystem::GetSpecialFolder(kICCFolder), GPathName("/other/ICC"));

  GFileSystem::ClearSpecialFolders();
  const char* old = std::getenv("XDG_CONFIG_HOME");
  // Copied, because setenv may make the pointer from getenv invalid. The pointer itself serves
  // only to tell whether the variable was set.
  const std::string kept = old ? old : "";
  setenv("XDG_CONFIG_HOME", (folder / "config").c_str(), 1);
  EXPECT_EQ(GFileSystem::GetSpecialFolder(kUserPrefsFolder), folder / "config/Norvane Prefs Folder");
  // Asking made the configuration folder but not the folder inside it that was returned.
  EXPECT_EQ(folder.List(), Names{"config"});

  // A home that is missing is not made.
  GFileSystem::ClearSpecialFolders();
  unsetenv("XDG_CONFIG_HOME");
  const char* const home = std::getenv("HOME");
  const std::string keptHome = home ? home : "";
  setenv("HOME", (folder / "home").c_str(), 1);
  EXPECT_EQ(GFileSystem::GetSpecialFolder(kUserPreferencesFolder), folder / "home/.config");
  EXPECT_EQ(folder.List(), Names{"config"});
  home ? setenv("HOME", keptHome.c_str(), 1) : unsetenv("HOME");
  if (old) setenv("XDG_CONFIG_HOME", kept.c_str(), 1);
  // Answers kept so far lead into the test folder and would be wrong for whoever asks next.
  GFileSystem::ClearSpecialFolders();
}

TEST(GFileSystemIterator, WalksInOrder) {
  TestFolder folder;
  GFileSystem::CreateFolder(folder / "B/.deep");
  GFileSystem::CreateFolder(folder / "target");
  for (const char* name : {"a", "C", "b.pdf", ".hidden", "B/x", "B/.deep/y", "target/z"}) {
    WriteTestFile(folder / name, "");
  }
  Link("target", folder / "link");
  Link("..", folder / "B/up");
  Link("nowhere", folder / "dangling");
  // The order ignores case, so B stands between "a" and "b.pdf". A dangling link is no file here,
  // though FileExists counts it as one.
  const struct {
    std::int32_t returned, entered;
    const char* names;
  } cases[] = {
      {1, 0, "a b.pdf C "},
      {1 | 8, 0, ".hidden a b.pdf C "},
      {2, 0, "B target "},
      {1 | 2, 2, "a B B/x b.pdf C target target/z "},
      {1 | 8, 2 | 8, ".hidden a B/.deep/y B/x b.pdf C target/z "},
      {4, 0, "dangling link "},
      {2 | 4, 4, "B dangling link target target "},
      {4, 2 | 4, "B/up dangling link "},
  };
  for (const auto& c : cases) {
    std::string names;
    for (GFileSystemIterator i(folder.GetPath(), c.returned, c.entered); i != GFileSystemIterator::End; i.Next()) {
      names += GPathName::MakeRelative(*i.GetCurrent(), folder.GetPath()).GetNative() + ' ';
    }
    EXPECT_EQ(names, c.names) << c.returned << ' ' << c.entered;
  }
  // Whatever cannot be walked is an empty walk: a missing folder, a plain file or a name that is
  // too long. Only a relative path throws.
  EXPECT_EQ(GFileSystemIterator(folder / "missing", -1, -1), GFileSystemIterator::End);
  EXPECT_EQ(GFileSystemIterator(folder / "a", -1, -1), GFileSystemIterator::End);
  EXPECT_EQ(GFileSystemIterator(folder / std::string(300, 'x'), -1, -1), GFileSystemIterator::End);
  EXPECT_EQ(GetThrownCode([] { GFileSystemIterator(GPathName("a"), -1, -1); }), GErrorCode::kInvalidPath);
}

TEST(GFileTypeRegistry, FindsTypesWhileTheLibraryRuns) {
  GFileTypeRegistry::Clear();
  GBaseLibraryInitialize();
  const auto byExtension = [](const char* extension) {
    return GFileTypeRegistry::GetFileTypeByExtension(GString(extension));
  };
  EXPECT_EQ(byExtension("PDF")->id, 1);
  EXPECT_EQ(byExtension("xml")->id, 26);
  EXPECT_EQ(byExtension("PDF")->GetDisplayName().ToUTF8(), "PDF Files");
  // An unknown extension gets a record made for it, with id 0 and no name. It is kept, so "DAT"
  // finds the same one, as case does not matter.
  const GFileTypeRecord* made = byExtension("dat");
  EXPECT_EQ(made->id, 0);
  EXPECT_TRUE(made->GetDisplayName().IsEmpty());
  EXPECT_EQ(byExtension("DAT"), made);

  // The codes decide before the extension: "none" with "TEXT" gives 14 or 4 depending on the
  // extension, but two unknown codes give 0 even with "pdf".
  const struct {
    const char *creator, *type, *extension;
    std::int32_t id;
  } cases[] = {{"CARO", "PDF ", "", 1}, {"XPR3", "XML ", "xml", 27}, {"none", "TEXT", "txt", 14},
               {"none", "TEXT", "", 4}, {"????", "????", "", 23},    {"none", "none", "pdf", 0}};
  for (const auto& c : cases) {
    const auto find = [&] {
      return GFileTypeRegistry::GetFileTypeByCodeBuffers(GBuffer(c.creator), GBuffer(c.type), GString(c.extension));
    };
    EXPECT_EQ(find()->id, c.id) << c.creator << c.type;
    // A record made for unknown codes must also be found again and not be made twice, hence the
    // comparison of pointers.
    EXPECT_EQ(find(), find());
  }
  EXPECT_EQ(GFileTypeRegistry::FindByID(1)->GetTypeCode(), 0x50444620u);
  // The creator goes first here and the type second. Codes hold their first character in the
  // highest byte: "PDF " is 50 44 46 20.
  EXPECT_EQ(GFileTypeRegistry::GetFileTypeByTypeAndCreator(0x4341524F, 0x50444620, GString())->id, 1);
  EXPECT_EQ(GFileTypeRegistry::FindByID(11), nullptr);
  GBaseLibraryTerminate();
  EXPECT_EQ(GFileTypeRegistry::FindByID(1), nullptr);
}

}  // namespace
