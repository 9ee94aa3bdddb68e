/*
 * Tests the FTP connection against servers that run as separate programs, and the functions for
 * paths and listings without any network. In the tests of the connection, remote_ is the folder
 * that the server hands out, so results are checked on the disk as well as through the session.
 * Failures are compared by the code that GetThrownCode returns. The servers that refuse, keep
 * silent or drop the line are there to show that a call ends with the right code and in time.
 */
#include "NetworkSupportLayer/ftp/GNFtpConnection.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "NetworkSupportLayer/ftp/GNFtpClient.h"
#include "NetworkSupportLayer/ftp/GNFtpPaths.h"
#include "NetworkSupportLayer/module/GNException.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"
#include "tests/TestFolder.h"

namespace {

constexpr std::int32_t kCantLogOn = 10111026, kNoRemoteFile = 10111027, kExists = 10111190, kTimedOut = 10111010,
                       kDropped = 10111132, kRefused = 10111088;

// Ends each line with a break, so that a test can look for the end of a line, as for the one with
// the masked password.
struct Log final : GNFtpConnectionLog {
  void OnLine(const char* line) override { text.append(line).append("\n"); }
  std::string text;
};

class Ftp : public testing::Test {
 protected:
  // The sessions are local to the tests, so they are gone before the fixture takes the network
  // down.
  StartedNetwork network_;

  // The default password has a blank and a letter outside ASCII, so that each ordinary logon tries
  // both.
  static void LogOn(GNFtpConnection& session, std::uint16_t port, const char* password = "pass wörd",
                    std::uint32_t timeout = 5) {
    session.Connect(GBuffer("127.0.0.1"), GBuffer("user"), GBuffer(password), timeout, port);
  }
  // The iterator visits a folder before what lies in it, so each remote folder exists by the time
  // its files arrive. The local file a/first becomes new/tree/first when "to" is "new/tree".
  void Upload(GNFtpConnection& session, const std::filesystem::path& from, const std::string& to) {
    session->MakeDirectory(GBuffer(to));
    for (const auto& entry : std::filesystem::recursive_directory_iterator(from)) {
      const GBuffer remote(to + "/" + entry.path().lexically_relative(from).string());
      if (entry.is_directory()) {
        session->MakeDirectory(remote);
      } else {
        session->Upload(remote, GPathName(entry.path().string()), 0);
      }
    }
  }

  TestFolder remote_, local_;
};

}  // namespace

// The try block is the whole body, so an unexpected exception from any step ends the test with its
// text.
TEST_F(Ftp, KeepsATreeAsItIs) try {
  const TestServer server("NetworkSupportLayer/ftp_server.py", {remote_.GetPath().GetNative()});
  std::filesystem::create_directories((local_ / "a/ two  blanks /größer").GetNative());
  WriteTestFile(local_ / "a/ two  blanks / first", "12345");
  WriteTestFile(local_ / "a/ two  blanks /größer/100%.txt", std::string(3 << 20, 'x'));
  WriteTestFile(local_ / "a/._first", "hidden");
  WriteTestFile(local_ / "a/first", "");

  // Declared before the session, and so destroyed after it, because the session keeps a pointer to
  // the log.
  Log log;
  GNFtpConnection session;
  session->AddLog(&log);
  // Both rounds use the same session and names. The first has to remove "/new" at its end, or the
  // second would not start from an empty place.
  for (const bool passive : {true, false}) {
    LogOn(session, server.GetPort());
    EXPECT_EQ(session->GetServerType(), GNFtpServer::kRumpus);
    session->SetPassive(passive);
    Upload(session, (local_ / "a").GetNative(), "new/tree");
    EXPECT_EQ(
        std::system(
            ("diff -r '" + (local_ / "a").GetNative() + "' '" + (remote_ / "new/tree").GetNative() + "'").c_str()),
        0);
    // 5 bytes and 3 MiB, together 3145733. The 6 bytes of "._first" are not counted, and "first"
    // is empty.
    EXPECT_EQ(session->GetTreeSize(GBuffer("new")), 5 + (3 << 20));
    session->ChangeDirectory(GBuffer("new/tree"));
    EXPECT_TRUE(session->IsFile(GBuffer(" two  blanks / first")));
    EXPECT_TRUE(session->IsDirectory(GBuffer("/new")));
    EXPECT_FALSE(session->IsFile(GBuffer("._first")));
    EXPECT_TRUE(session->Exists(GBuffer("._first")));
    EXPECT_FALSE(session->Exists(GBuffer("missing/file")));
    std::filesystem::create_directories((remote_ / "above").GetNative());
    // The folder "above" lies in the root and not in "/new", so a look into the wrong folder would
    // find it.
    EXPECT_FALSE(session->Exists(GBuffer("/new/above")));
    EXPECT_EQ(session->GetFileSize(GBuffer(" two  blanks /größer/100%.txt")), 3 << 20);
    EXPECT_EQ(session->GetFileSize(GBuffer("none")), -1);
    // The new name counts from the folder of the old one and not from the current folder, as the
    // path of the download below shows.
    session->Rename(GBuffer(" two  blanks /größer"), GBuffer("kleiner"));
    GPathName chosen;
    session->DownloadToFolder(GBuffer(" two  blanks /kleiner/100%.txt"), local_ / "got", chosen);
    EXPECT_EQ(ReadTestFile(chosen), std::string(3 << 20, 'x'));
    // The second round finds both names taken in "got", so other ones are chosen, and "chosen"
    // tells which.
    session->DownloadToFolder(GBuffer("first"), local_ / "got", chosen);
    // With true the companion "._first" goes as well, as the next line checks.
    session->DeleteFile(GBuffer("first"), true);
    EXPECT_FALSE(session->Exists(GBuffer("._first")));
    session->Delete(GBuffer("/new"), false);
    EXPECT_FALSE(std::filesystem::exists((remote_ / "new").GetNative()));
    session->Disconnect();
  }
  const auto& got = std::filesystem::directory_iterator((local_ / "got").GetNative());
  EXPECT_EQ(std::distance(begin(got), end(got)), 4);  // two names, each twice
  EXPECT_NE(log.text.find("PASS ********\n"), std::string::npos);
  EXPECT_EQ(log.text.find("wörd"), std::string::npos);
} catch (const GException& e) {
  FAIL() << e.GetText().ToUTF8();
}

// A failed download must leave the local file as it was, whether the remote file is missing or
// overwriting is not allowed.
TEST_F(Ftp, NeverHarmsAFileByFailing) {
  const TestServer server("NetworkSupportLayer/ftp_server.py", {remote_.GetPath().GetNative()});
  GNFtpConnection session;
  EXPECT_EQ(GetThrownCode([&] { LogOn(session, server.GetPort(), "wrong"); }), kCantLogOn);
  EXPECT_FALSE(session->IsConnected());
  // The same session has to be usable again after the refused logon.
  LogOn(session, server.GetPort());
  WriteTestFile(local_ / "mine", "old");
  WriteTestFile(remote_ / "there", "new");
  EXPECT_EQ(GetThrownCode([&] { session->Download(GBuffer("missing"), local_ / "mine", true); }), kNoRemoteFile);
  EXPECT_EQ(GetThrownCode([&] { session->Download(GBuffer("there"), local_ / "mine", false); }), kExists);
  EXPECT_EQ(ReadTestFile(local_ / "mine"), "old");
  // A name that would be a command of its own.
  EXPECT_EQ(GetThrownCode([&] { session->MakeDirectory(GBuffer("x\r\nDELE there")); }), GNCode::kInvalidArgument);
  // A command ends at CR LF, so the server would have taken "DELE there" as a second one. The file
  // still being there shows that it never arrived.
  EXPECT_EQ(ReadTestFile(remote_ / "there"), "new");

  struct Progressor final : GProgressor {
  } progress;
  session.DownloadWithProgress(GBuffer("there"), local_ / "fresh", &progress);
  EXPECT_EQ(ReadTestFile(local_ / "fresh"), "new");
  // The progress ends at its full value even for a file of three bytes.
  EXPECT_EQ(progress.GetValue(), INT32_MAX);
  // The exact list shows that no partial or temporary file is left behind.
  EXPECT_EQ(local_.List(), (std::set<std::string>{"fresh", "mine"}));
}

TEST_F(Ftp, GoesThroughProxies) {
  const TestServer server("NetworkSupportLayer/ftp_server.py", {remote_.GetPath().GetNative()});
  const TestServer proxy("NetworkSupportLayer/proxy_server.py");
  WriteTestFile(remote_ / "there", "content");
  for (const std::uint8_t type : {1, 2, 3}) {
    GNFtpConnection session;
    session->SetProxy(type, GBuffer("127.0.0.1"), GBuffer(), GBuffer(), proxy.GetPort());
    LogOn(session, server.GetPort(), "pass wörd", 10);
    session->Download(GBuffer("there"), local_ / "here", true);
    EXPECT_EQ(ReadTestFile(local_ / "here"), "content") << int{type};
    std::filesystem::remove((local_ / "here").GetNative());
    // Nothing listens on this port, while the server itself can still be reached. A logon that
    // succeeds would have gone past the proxy.
    session->SetProxy(type, GBuffer("127.0.0.1"), GBuffer(), GBuffer(), FindFreePort());
    EXPECT_NE(GetThrownCode([&] { LogOn(session, server.GetPort()); }), 0);  // never around it
  }
}

TEST_F(Ftp, GivesUpInTime) {
  const auto start = std::chrono::steady_clock::now();
  GNFtpConnection session;
  const auto code = [&](std::uint16_t port, std::uint32_t timeout = 30) {
    return GetThrownCode([&] { LogOn(session, port, "x", timeout); });
  };
  // A free port has no listener, so the system refuses at once, long before the 30 seconds are
  // over.
  EXPECT_EQ(code(FindFreePort()), kRefused);
  const TestServer silent("NetworkSupportLayer/false_server.py", {"silent"});
  EXPECT_EQ(code(silent.GetPort(), 1), kTimedOut);
  const TestServer chatty("NetworkSupportLayer/false_server.py", {"chatty"});
  EXPECT_EQ(code(chatty.GetPort()), kDropped);
  const TestServer dropping("NetworkSupportLayer/false_server.py", {"dropping"});
  EXPECT_EQ(code(dropping.GetPort()), kDropped);

  std::atomic<bool> hasEnded = false;
  // Aborts again and again, since a single call might come before the logon has begun and be lost.
  std::thread friendOfTheUser([&] {
    while (!hasEnded) {
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      session->Abort();
    }
  });
  // The silent server would hold this logon for 60 seconds. The limit of 50 for the whole test can
  // therefore only be met if the abort cuts the wait short.
  EXPECT_EQ(GetThrownCode([&] { LogOn(session, silent.GetPort(), "x", 60); }), GNCode::kUserAbort);
  hasEnded = true;
  // The thread refers to the session and the flag, both local, so it has to end before they do.
  friendOfTheUser.join();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(50));
}

TEST(FtpPaths, AreComputedByName) {
  // The results are joined to be compared at once: "/a", "/a/" and "/". The flag asks for a slash
  // at the end.
  EXPECT_EQ(GNFtpParentPath("/a/b", false) + GNFtpParentPath("/a/b/", true) + GNFtpParentPath("/a", false), "/a/a//");
  EXPECT_EQ(GNFtpParentPath("a", false) + GNFtpParentPath("/", false) + GNFtpLastName("/"), "");
  EXPECT_EQ(GNFtpLastName("/a/b/") + GNFtpLastName("c"), "bc");
  EXPECT_EQ(GNFtpNormalisePath("/a//b/./c/../d/") + GNFtpNormalisePath("a/../../b") + GNFtpNormalisePath(".."),
            "/a/b/d/b/");
  // An absolute second path replaces the first, so "/a" and "/b" give "/b". No slash is doubled
  // where the first already ends in one.
  EXPECT_EQ(GNFtpJoinPath("/a", "/b") + GNFtpJoinPath("/a/", "b") + GNFtpJoinPath("", ""), "/b/a/b");
  // Path, base and result. "/a/bc" seen from "/a/b" is "../bc", since whole names are compared and
  // not their common letters. A relative path stays as it is.
  const char* rows[][3] = {{"/a/b/c", "/a", "b/c"}, {"/a/x", "/a/b", "../x"},      {"/a", "/a", ""},
                           {"x/y", "/a", "x/y"},    {"/x/y", "/a/b", "../../x/y"}, {"/a/bc", "/a/b", "../bc"}};
  for (const auto& row : rows) EXPECT_EQ(GNFtpRelativePath(row[0], row[1]), row[2]);
}

TEST(FtpList, ReadsLinesOfManyServers) {
  // The rows cover Unix listings with a time, a year, a foreign month or an ISO date, a shorter
  // form with "folder", and that of DOS. Blanks around a name belong to it, a link loses its
  // target, and 5000000000 does not fit into 32 bits. In "1 a.txt" the number is part of the name
  // and not the size.
  const struct {
    const char* line;
    const char* name;  // null for a line that is none
    bool isDirectory;
    std::int64_t size;
  } rows[] = {
      {"drwxr-xr-x   2 ftp ftp       4096 Dec 26 22:45  two  blanks ", " two  blanks ", true, 4096},
      {"-rw-r--r-- 1 owner group 5000000000 Mar  3  2024 a.pdf", "a.pdf", false, 5000000000},
      {"-rw-r--r-- 1 1 1 7 26 déc 22:45 b", "b", false, 7},
      {"-rw-r--r-- 1 1 1 7 2026-12-26 22:45 c", "c", false, 7},
      {"lrwxrwxrwx 1 1 1 7 Dec 26 22:45 link -> /etc/passwd", "link", false, 7},
      {"drwxrwxr-x folder        0 Jun 10  2004 My Pages", "My Pages", true, 0},
      {"12-26-26  10:45PM       <DIR>          My Pages", "My Pages", true, 0},
      {"12-26-26  10:45PM              1234567 1 a.txt", "1 a.txt", false, 1234567},
      {"total 12", nullptr, false, 0},
      {"drwxrwxr-x folder 0 Jun 10", nullptr, false, 0},
  };
  for (const auto& row : rows) {
    GNFtpListLine entry;
    // An assertion, because after a wrong answer the entry has nothing worth comparing.
    ASSERT_EQ(GNFtpParseListLine(row.line, entry), row.name != nullptr) << row.line;
    if (!row.name) continue;
    EXPECT_EQ(entry.name, row.name);
    EXPECT_EQ(entry.isDirectory, row.isDirectory) << row.line;
    EXPECT_EQ(entry.size, row.size) << row.line;
  }
}
