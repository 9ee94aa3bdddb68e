#include "EncryptionLayer/GUserSecret.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "tests/FileLimit.h"
#include "tests/TestFolder.h"

namespace {

// The first use of the key in this process, which keeps it.
TEST(GUserSecret, AKeyThatIsOutOfReachForAMomentIsReadLater) {
  const TestFolder folder;
  const GPathName usual = GFileSystem::GetSpecialFolder(kUserPrefsFolder), keyFile = folder / "Secrets.key";
  GFileSystem::SetSpecialFolder(kUserPrefsFolder, folder.GetPath());
  for (int step = 0; step < 2; ++step) {
    const GFileFault fault(step);
    EXPECT_THROW(GGuardSecret(GBuffer("secret")), GException);
    EXPECT_TRUE(folder.List().empty()) << "half a key would stay";
  }
  WriteTestFile(keyFile, std::string(32, 'k'));
  if (CanDoWithoutFiles()) {
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    const rlimit none = {0, files.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT_THROW(GGuardSecret(GBuffer("secret")), GException);
    setrlimit(RLIMIT_NOFILE, &files);
  }

  const GBuffer guarded = GGuardSecret(GBuffer("secret"));
  GBuffer secret;
  EXPECT_TRUE(GRevealSecret(guarded, secret));
  EXPECT_EQ(secret, GBuffer("secret"));
  GFileSystem::SetSpecialFolder(kUserPrefsFolder, usual);
}

}  // namespace
