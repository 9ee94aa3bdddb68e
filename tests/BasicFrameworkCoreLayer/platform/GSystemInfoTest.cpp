/*
 * Compares what the platform queries report with facts the tests set up or can look up themselves:
 * environment variables, a forked child, a temporary folder of made-up network cards, the host
 * name and the zlib that this program already runs with. Most checks go both ways, so that a wrong
 * name, folder, process number or path has to give an empty or false answer. The environment and
 * the remembered machine identity belong to the whole process, so the tests that touch them clear
 * them before they end.
 */
#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"

#include <dlfcn.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <zlib.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GDynamicLibrary.h"
#include "BasicFrameworkCoreLayer/platform/GMachineIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"

namespace {

TEST(SystemInfo, FirstLanguage) {
  struct Case {
    const char *language, *all, *messages, *lang;
    bool notJapanese;
  };
  // LC_ALL goes before LC_MESSAGES, and that before LANG, with an empty variable counting as
  // unset. LANGUAGE overrides them, but not when the locale is plain C: "ja" with C.UTF-8 is still
  // not Japanese. Of a list only the first entry counts, so "ja:en" is Japanese and "de:ja" is
  // not. Case does not matter, as "JA" shows.
  for (const Case& c : {
           Case{"", "", "", "", true},
           Case{"", "", "", "C", true},
           Case{"ja", "", "", "C.UTF-8", true},
           Case{"", "POSIX", "", "ja_JP", true},
           Case{"", "", "", "ja_JP.UTF-8", false},
           Case{"", "", "JA", "de_DE", false},
           Case{"ja:en", "", "", "en_US.UTF-8", false},
           Case{"de:ja", "", "", "ja_JP.UTF-8", true},
           Case{"", "", "", "en_US.UTF-8", true},
       }) {
    setenv("LANGUAGE", c.language, 1);
    setenv("LC_ALL", c.all, 1);
    setenv("LC_MESSAGES", c.messages, 1);
    setenv("LANG", c.lang, 1);
    EXPECT_EQ(GSystemInfo::IsFirstLanguageNotJapanese(), c.notJapanese)
        << c.language << "|" << c.all << "|" << c.messages << "|" << c.lang;
  }
  // Unset variables are a case of their own, apart from the empty ones above.
  for (const char* name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) unsetenv(name);
  EXPECT_TRUE(GSystemInfo::IsFirstLanguageNotJapanese());
}

TEST(SystemInfo, Facts) {
  GString report;
  GSystemInfo::AddSystemFacts(report);
  const std::string facts = report.ToUTF8();
  const std::string memory = "Memory available: \t" + std::to_string(GProcessInfo::GetPhysicalMemory()) + "\n\n";
  EXPECT_TRUE(facts.starts_with("Kernel version: \tLinux ")) << facts;
  EXPECT_TRUE(facts.ends_with(memory)) << facts;
  GString components;
  GSystemInfo::AddGestaltFacts(components);
  EXPECT_EQ(components.ToUTF8(),
            "Translation manager attr\tnot available\nSystemVersion\tnot available\nColorSync\tnot available\n");
}

TEST(ProcessInfo, FollowsAChild) {
  // The kernel keeps only 15 bytes of a process name: with process number 12345 this becomes "odd)
  // (12345 too". The parentheses and blanks are there because /proc/<pid>/stat puts the name in
  // parentheses, so a reader that stops at the first ")" gets the wrong fields.
  const std::string name = "odd) (" + std::to_string(getpid()) + " too long";  // others may run this test too
  int ready[2];
  ASSERT_EQ(pipe(ready), 0);
  const pid_t child = fork();
  if (child == 0) {
    prctl(PR_SET_NAME, name.c_str());
    // The byte tells the parent that the new name is set; without it the search below could run
    // too early. The child must not return from this block, or it would go on running the tests as
    // a second process.
    if (write(ready[1], "", 1) != 1) _exit(1);
    for (;;) pause();
  }
  char byte;
  ASSERT_EQ(read(ready[0], &byte, 1), 1);
  close(ready[0]);
  close(ready[1]);

  EXPECT_TRUE(GProcessInfo::IsProcessRunning(child));
  // Holds only if earlier tests have waited for all their own children.
  EXPECT_EQ(GProcessInfo::GetChildProcesses(getpid()), (GTable<std::int32_t>{child}));
  EXPECT_TRUE(GProcessInfo::GetChildProcesses(child).IsEmpty());
  GTable<std::int32_t> found;
  // The full name has to match although the kernel holds just its first 15 bytes.
  GProcessInfo::FindProcessesByName(GString::FromUTF8(name), found, true);
  EXPECT_EQ(found, (GTable<std::int32_t>{child}));
  // The beginning of a name is not enough, and the call also empties the table that still held the
  // child.
  GProcessInfo::FindProcessesByName(GString("odd"), found, false);
  EXPECT_TRUE(found.IsEmpty());
  GTable<GString> names;
  GProcessInfo::GetProcessNames(names, false);
  // This name has 28 characters, so it cannot come from the 15 bytes that the kernel keeps.
  EXPECT_TRUE(names.Contains(GString("test-BasicFrameworkCoreLayer")));

  kill(child, SIGKILL);
  siginfo_t info;
  // WNOWAIT waits for the end but leaves the child as a zombie, whose process number still exists.
  // It must count as not running even so; the waitpid() below then removes it.
  ASSERT_EQ(waitid(P_PID, static_cast<id_t>(child), &info, WEXITED | WNOWAIT), 0);
  EXPECT_FALSE(GProcessInfo::IsProcessRunning(child)) << "ended, but not waited for";
  waitpid(child, nullptr, 0);
  EXPECT_FALSE(GProcessInfo::IsProcessRunning(child));
  // For kill() zero and negative numbers mean process groups, so a plain kill(id, 0) could wrongly
  // succeed here.
  EXPECT_FALSE(GProcessInfo::IsProcessRunning(0));
  EXPECT_FALSE(GProcessInfo::IsProcessRunning(-5));
  EXPECT_TRUE(GProcessInfo::IsProcessRunning(GProcessInfo::GetCurrentProcessId()));
}

TEST(MachineIdentity, KnowsTheRealCards) {
  char name[] = "/tmp/cards-XXXXXX";
  const std::filesystem::path folder = mkdtemp(name);
  GTable<GBuffer> addresses;
  EXPECT_FALSE(GetEthernetAddresses(addresses, folder.native()));
  // Only a card with a "device" entry is real, which leaves docker0 out. eth1 is made before eth0,
  // yet eth0's address is expected first, so the result must not follow the order of creation.
  for (const auto& [card, address, real] :
       std::initializer_list<std::tuple<const char*, const char*, bool>>{{"docker0", "02:42:00:00:00:01", false},
                                                                         {"eth1", "00:1b:63:0a:ff:02", true},
                                                                         {"eth0", "00:1b:63:0a:ff:01", true}}) {
    std::filesystem::create_directories(folder / card / (real ? "device" : "queues"));
    std::ofstream(folder / card / "address") << address << "\n";
  }
  EXPECT_TRUE(GetEthernetAddresses(addresses, folder.native()));
  EXPECT_EQ(addresses, (GTable<GBuffer>{GBuffer::FromData("\0\x1B\x63\x0A\xFF\1", 6),
                                        GBuffer::FromData("\0\x1B\x63\x0A\xFF\2", 6)}));
  std::filesystem::remove_all(folder);
  // A folder that is gone gives false and also clears the two addresses from the call before.
  EXPECT_FALSE(GetEthernetAddresses(addresses, folder.native()));
  EXPECT_TRUE(addresses.IsEmpty());
}

TEST(MachineIdentity, StaysTheSame) {
  char host[256];
  ASSERT_EQ(gethostname(host, sizeof(host)), 0);
  const GMachineIdentity* identity = &GetMachineIdentity();
  EXPECT_EQ(identity->computerName.ToUTF8(), host);
  // The same address means that the identity is kept after the first call. Resetting drops it, so
  // the old pointer is not used after that.
  EXPECT_EQ(&GetMachineIdentity(), identity);
  ResetMachineIdentity();
  EXPECT_EQ(GetMachineIdentity().computerName.ToUTF8(), host);
  ResetMachineIdentity();
}

TEST(DynamicLibrary, FindsWhatALibraryExports) {
  Dl_info info;
  // Asks the loader where zlib was loaded from, so that no path has to be written down here.
  ASSERT_NE(dladdr(reinterpret_cast<void*>(&zlibVersion), &info), 0);
  GDynamicLibrary library = GDynamicLibrary::Open(GPathName(info.dli_fname));
  ASSERT_TRUE(library);
  EXPECT_NE(library.GetSymbol("inflate"), nullptr);
  EXPECT_EQ(library.GetSymbol("no such function"), nullptr);
  library.Close();
  EXPECT_FALSE(library);
  EXPECT_EQ(library.GetSymbol("inflate"), nullptr);
  // A bare "libz.so.1" is refused although dlopen() would search the system folders for it.
  for (const char* path : {"", "libz.so.1", "/no/such/library.so", "/tmp"}) {
    EXPECT_FALSE(GDynamicLibrary::Open(GPathName(path))) << path;
  }
}

}  // namespace
