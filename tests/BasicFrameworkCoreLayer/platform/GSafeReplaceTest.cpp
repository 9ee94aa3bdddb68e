/*
 * Replaces files through GSafeReplace and checks that a reader finds either the whole old content
 * or the whole new one, with nothing left over. A save opens the path, writes to the stream and
 * takes effect at Commit; without Commit the old file stays. Many tests loop over a step number
 * that tells GFileFault which system call to fail, until a round passes in which no call was
 * failed. Others use real links, limits, processes and user rights.
 */
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "tests/TestFolder.h"

namespace {

// The old content is the longer one, so a file that is overwritten but not cut shows a leftover
// tail.
constexpr std::string_view kOld = "the old content, which is longer than the new", kNew = "new";

void Save(const GPathName& path, std::string_view content = kNew) {
  GSafeReplace save(path);
  save.GetStream().WriteView(content);
  save.Commit();
}

// This uses lstat because FollowsLinks asks about the link itself, not its target. If the call
// fails, the status stays all zero.
struct stat GetStatus(const GPathName& path) {
  struct stat status = {};
  lstat(path.c_str(), &status);
  return status;
}

TEST(GSafeReplace, KeepsTheOldFileWhateverStepFails) {
  for (const bool isNew : {false, true}) {
    for (const bool lasting : {false, true}) {
      std::set<std::string> calls;
      for (int step = 0;; ++step) {
        TestFolder folder;
        const GPathName path = folder / "a.pdf";
        if (!isNew) WriteTestFile(path, kOld);
        // The fault is set up after the old file is written, so the steps count only calls of the
        // save.
        GFileFault fault(step, ENOSPC, lasting);
        const std::int32_t code = GetThrownCode([&] { Save(path); });
        // No failed call means that the step lies beyond the last call of the save. This round
        // must succeed, and it ends the loop.
        if (!fault.GetCall()) {
          EXPECT_EQ(code, 0);
          EXPECT_EQ(ReadTestFile(path), kNew);
          EXPECT_EQ(folder.List(), std::set<std::string>{"a.pdf"});
          break;
        }
        EXPECT_NE(code, 0) << fault.GetCall();
        EXPECT_EQ(folder.List(), isNew ? std::set<std::string>() : std::set<std::string>{"a.pdf"}) << fault.GetCall();
        if (!isNew) {
          EXPECT_EQ(ReadTestFile(path), kOld) << fault.GetCall();
        }
        calls.insert(fault.GetCall());
      }
      // This proves that each kind of call was really made to fail. A save that starts to use
      // another call covered by GFileFault has to be added here. Only an old file has rights to
      // hand on, hence the extra "chmod".
      std::set<std::string> expected{"open", "lock", "write", "sync", "link", "close", "rename"};
      if (!isNew) expected.insert("chmod");
      EXPECT_EQ(calls, expected);
    }
  }
}

TEST(GSafeReplace, KeepsRightsAndAttributes) {
  TestFolder folder;
  const GPathName path = folder / "a.pdf";
  // The mask belongs to the whole process, so it is put back right after the save. A new file gets
  // 0666 without the bits of 027, which is 0640.
  const mode_t mask = umask(027);
  Save(path);
  umask(mask);
  EXPECT_EQ(GetStatus(path).st_mode & 07777, 0640u);

  chmod(path.c_str(), 0604);
  // Only root can give a file away; for other users the comparison below uses their own ids.
  if (geteuid() == 0) {
    ASSERT_EQ(chown(path.c_str(), 1234, 5678), 0);
  }
  const struct stat old = GetStatus(path);
  // Some file systems take no user attributes, and then the check of the label is left out.
  const bool hasAttributes = setxattr(path.c_str(), "user.label", "red", 3, 0) == 0;
  Save(path);
  const struct stat now = GetStatus(path);
  EXPECT_EQ(now.st_mode, old.st_mode);
  EXPECT_EQ(now.st_uid, old.st_uid);
  EXPECT_EQ(now.st_gid, old.st_gid);
  char label[8] = {};
  if (hasAttributes) {
    EXPECT_EQ(getxattr(path.c_str(), "user.label", label, sizeof label), 3);
  }
}

// Some network disks let nobody choose the rights of a file.
TEST(GSafeReplace, SavesWhereNoRightsCanBeGiven) {
  bool refused = false;
  // The number of the step that calls chmod is not fixed, so the loop tries each step until it
  // meets it.
  for (int step = 0; !refused; ++step) {
    TestFolder folder;
    const GPathName path = folder / "a.pdf";
    WriteTestFile(path, kOld);
    chmod(path.c_str(), 0604);
    const GFileFault fault(step, EPERM);
    const std::int32_t code = GetThrownCode([&] { Save(path); });
    // Stops the test if the steps run out before any chmod, and keeps a null pointer out of the
    // string_view below.
    ASSERT_TRUE(fault.GetCall());
    if (std::string_view(fault.GetCall()) != "chmod") continue;
    refused = true;
    EXPECT_EQ(code, 0);
    EXPECT_EQ(ReadTestFile(path), kNew);
    EXPECT_EQ(GetStatus(path).st_mode & 07777, 0604u);
    EXPECT_EQ(folder.List(), std::set<std::string>{"a.pdf"});
  }
}

TEST(GSafeReplace, LeavesNothingWhenGivenUp) {
  TestFolder folder;
  const GPathName path = folder / "a.pdf";
  WriteTestFile(path, kOld);
  {
    GSafeReplace save(path);
    save.GetStream().WriteView(kNew);
  }
  EXPECT_EQ(ReadTestFile(path), kOld);
  EXPECT_EQ(folder.List(), std::set<std::string>{"a.pdf"});

  // SIGKILL ends the child before any destructor can run, so the unfinished file has to vanish
  // without help from the program.
  const pid_t writer = fork();
  if (writer == 0) {
    GSafeReplace save(path);
    save.GetStream().WriteView(kNew);
    raise(SIGKILL);
  }
  int status;
  waitpid(writer, &status, 0);
  EXPECT_TRUE(WIFSIGNALED(status));
  EXPECT_EQ(ReadTestFile(path), kOld);
  EXPECT_EQ(folder.List(), std::set<std::string>{"a.pdf"});
}

TEST(GSafeReplace, TakesAnyName) {
  // 255 bytes is the usual Linux limit for one name, so a temporary name cannot be made by adding
  // to this one. One more byte has to fail, as checked below.
  const std::string longest(255, 'x');
  for (const std::string& name :
       {std::string("a b"), std::string("ü\xCC\x88"), std::string("\xFF\xFE"), std::string("line\nbreak"), longest,
        std::string("slash/"), std::string("new/folder/a"), std::string("up/../a"), std::string("-%s'\"$(x)")}) {
    TestFolder folder;
    const GPathName path = folder / name;
    // The first save creates the file and the second replaces it.
    for (const std::string_view content : {kOld, kNew}) {
      Save(path, content);
      EXPECT_EQ(ReadTestFile(path), content) << name;
    }
    // Missing folders are created, so "new/folder/a" lists two folders and a file.
    EXPECT_EQ(folder.List().size(), name == "new/folder/a" ? 3u : 1u) << name;
  }
  EXPECT_EQ(GetThrownCode([] { Save(GPathName("relative")); }), GErrorCode::kInvalidPath);
  EXPECT_EQ(GetThrownCode([] { Save(GPathName()); }), GErrorCode::kInvalidPath);
  TestFolder folder;
  EXPECT_EQ(GetThrownCode([&] { Save(folder.GetPath()); }), GErrorCode::kUnixError);
  EXPECT_EQ(GetThrownCode([&] { Save(folder / (longest + 'x')); }), GErrorCode::kUnixError);
  EXPECT_TRUE(folder.List().empty());
}

TEST(GSafeReplace, FollowsLinks) {
  TestFolder folder;
  WriteTestFile(folder / "real.pdf", kOld);
  ASSERT_EQ(symlink("real.pdf", (folder / "link").c_str()), 0);
  ASSERT_EQ(symlink("link", (folder / "chain").c_str()), 0);
  ASSERT_EQ(symlink("missing.pdf", (folder / "dangling").c_str()), 0);
  ASSERT_EQ(symlink("loop", (folder / "loop").c_str()), 0);
  // The save goes from "chain" through "link" to "real.pdf", and the links stay links. Through
  // "dangling" it creates the missing target.
  Save(folder / "chain");
  Save(folder / "dangling");
  EXPECT_EQ(ReadTestFile(folder / "real.pdf"), kNew);
  EXPECT_EQ(ReadTestFile(folder / "missing.pdf"), kNew);
  EXPECT_TRUE(S_ISLNK(GetStatus(folder / "chain").st_mode));
  EXPECT_EQ(GetThrownCode([&] { Save(folder / "loop"); }), GErrorCode::kUnixError);

  // With true, the link itself is replaced by a regular file, here an empty one, and its old
  // target is not touched.
  GSafeReplace save(folder / "link", true);
  save.Commit();
  EXPECT_TRUE(S_ISREG(GetStatus(folder / "link").st_mode));
  EXPECT_EQ(ReadTestFile(folder / "real.pdf"), kNew);
}

// As a program has that keeps its files in memory. It reaches them by the links of the system alone.
TEST(GSafeReplace, WritesToAFileWithoutAName) {
  TestFolder folder;
  WriteTestFile(folder / "gone", kOld);
  const int deleted = open((folder / "gone").c_str(), O_RDWR | O_CLOEXEC);
  unlink((folder / "gone").c_str());
  // For a deleted file, the link in /proc reads as the old path plus " (deleted)". A save that
  // trusted this text would overwrite this unrelated file.
  WriteTestFile(folder / "gone (deleted)", "another");
  for (const int descriptor : {deleted, memfd_create("memory", MFD_CLOEXEC)}) {
    const GPathName path("/proc/self/fd/" + std::to_string(descriptor));
    for (const std::string_view content : {kOld, kNew}) {
      Save(path, content);
      EXPECT_EQ(ReadTestFile(path), content);
    }
    close(descriptor);
  }
  EXPECT_EQ(ReadTestFile(folder / "gone (deleted)"), "another");
  EXPECT_EQ(folder.List().size(), 1u);
}

TEST(GSafeReplace, RefusesWhatAnotherProcessWrites) {
  TestFolder folder;
  const GPathName path = folder / "a.pdf";
  WriteTestFile(path, kOld);
  // The child reports on "ready" once it has the file open, then waits on "done" until the parent
  // closes it.
  int ready[2], done[2];
  ASSERT_EQ(pipe(ready), 0);
  ASSERT_EQ(pipe(done), 0);
  const pid_t other = fork();
  if (other == 0) {
    // While the child holds this end itself, its read of "done" would never see the end of the
    // pipe.
    close(done[1]);
    const GFileBase file(path, GFileBase::kWrite);
    char byte = 1;
    // _exit skips the destructors of the objects copied from the parent, such as the folder.
    _exit(write(ready[1], &byte, 1) == 1 && read(done[0], &byte, 1) == 0 ? 0 : 1);
  }
  char byte;
  ASSERT_EQ(read(ready[0], &byte, 1), 1);
  EXPECT_EQ(GetThrownCode([&] { Save(path); }), GErrorCode::kUnixError);
  // Opening for writing empties a file only once it has the lock.
  EXPECT_EQ(GetThrownCode([&] { GFileOutStream(path, true); }), GErrorCode::kUnixError);
  EXPECT_EQ(GetThrownCode([&] { GFileInStream{path}; }), GErrorCode::kUnixError);
  EXPECT_EQ(ReadTestFile(path), kOld);
  // This closes the last writing end of "done", so the child exits and gives up the file; only
  // then can the save below succeed.
  for (const int end : {ready[0], ready[1], done[0], done[1]}) close(end);
  int status = 1;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
  Save(path);
  EXPECT_EQ(ReadTestFile(path), kNew);
}

TEST(GSafeReplace, FailuresNameTheFileOfTheUser) {
  TestFolder folder;
  const GPathName path = folder / "a.pdf";
  WriteTestFile(path, kOld);
  for (int step = 0;; ++step) {
    const GFileFault fault(step);
    try {
      Save(path);
    } catch (const GException& failure) {
      if (std::string_view(fault.GetCall()) == "chmod") continue;  // those are the rights of the new file alone
      const std::string text = failure.GetText().ToUTF8();
      // The message must name the path the caller gave, not some temporary name.
      EXPECT_NE(text.find(path.GetNative()), std::string::npos) << fault.GetCall() << ": " << text;
    }
    if (!fault.GetCall()) break;
  }
}

TEST(GSafeReplace, ReportsALimitOfTheSystem) {
  TestFolder folder;
  const GPathName path = folder / "a.pdf";
  WriteTestFile(path, kOld);
  struct rlimit old;
  getrlimit(RLIMIT_FSIZE, &old);
  // Writing past the limit raises SIGXFSZ, which would end the process; when it is ignored, the
  // write fails with an error instead.
  const auto handler = signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit is lowered, so it can be raised again. The content is one byte over it.
  const struct rlimit small = {100000, old.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  const std::int32_t code = GetThrownCode([&] { Save(path, std::string(100001, 'x')); });
  setrlimit(RLIMIT_FSIZE, &old);
  signal(SIGXFSZ, handler);
  EXPECT_EQ(code, GErrorCode::kUnixError);
  EXPECT_EQ(ReadTestFile(path), kOld);
  EXPECT_EQ(folder.List(), std::set<std::string>{"a.pdf"});
}

// A file that may be written in a folder that takes no new ones: the old content is whole, or the new one is in a file
// that the exception names.
TEST(GSafeReplace, WritesInPlaceWhereTheFolderIsClosed) {
  // The process id keeps test runs going on at the same time from finding each other's copies in
  // /var/tmp.
  const std::string name = "in-place-" + std::to_string(getpid()), prefix = "/var/tmp/." + name + '.';
  int kept = 0;
  for (int step = 0;; ++step) {
    TestFolder folder;
    const GPathName path = folder / name;
    WriteTestFile(path, kOld);
    // Root could write despite the closed folder, so the file is given to the ordinary user who
    // does the save. The -1 leaves the group alone.
    if (geteuid() == 0) {
      ASSERT_EQ(chown(path.c_str(), OrdinaryUser::kNobody, static_cast<gid_t>(-1)), 0);
    }
    chmod(folder.GetPath().c_str(), 0555);
    std::string message, call;
    {
      const OrdinaryUser user;
      GFileFault fault(step, EIO);
      try {
        Save(path);
      } catch (const GException& exception) {
        message = exception.GetText().ToUTF8();
      }
      if (fault.GetCall()) call = fault.GetCall();
    }
    chmod(folder.GetPath().c_str(), 0755);
    EXPECT_EQ(folder.List(), std::set<std::string>{name});
    // Every failed call must be reported, and nothing else may be.
    EXPECT_EQ(message.empty(), call.empty());

    std::string copy;
    for (const auto& entry : std::filesystem::directory_iterator("/var/tmp")) {
      if (entry.path().native().starts_with(prefix)) copy = entry.path();
    }
    // Without a copy, the file itself must be whole: new if no call failed, otherwise old. With a
    // copy, the file may be half written, so the new content must be in the copy and its path in
    // the message.
    if (copy.empty()) {
      EXPECT_EQ(ReadTestFile(path), call.empty() ? kNew : kOld) << call;
    } else {
      EXPECT_EQ(ReadTestFile(GPathName(copy)), kNew) << call;
      EXPECT_NE(message.find(copy), std::string::npos) << message;
      unlink(copy.c_str());
      ++kept;
    }
    if (call.empty()) break;
  }
  // At least one round must leave a copy, or that branch was never tested.
  EXPECT_GT(kept, 0);
}

TEST(GSafeReplace, RefusesAFileThatMustNotBeWritten) {
  TestFolder folder;
  const GPathName path = folder / "a.pdf";
  WriteTestFile(path, kOld);
  chmod(path.c_str(), 0444);
  // The folder is open to all, so a rename would work; the save must still respect that the file
  // is read-only.
  chmod(folder.GetPath().c_str(), 0777);
  const OrdinaryUser user;
  EXPECT_EQ(GetThrownCode([&] { Save(path); }), GErrorCode::kUnixError);
  EXPECT_EQ(ReadTestFile(path), kOld);
  // With true, the rights of the old file do not matter and those of the folder are enough.
  GSafeReplace copy(path, true);
  copy.GetStream().WriteView(kNew);
  copy.Commit();
  EXPECT_EQ(ReadTestFile(path), kNew);
}

}  // namespace
