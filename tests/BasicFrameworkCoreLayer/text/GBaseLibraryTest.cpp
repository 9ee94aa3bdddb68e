/*
 * Starts and stops the base library twice over and checks that its services exist exactly between
 * the first start and the last stop. Starts are counted, so each has to be matched by a stop.
 */
#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"

#include <gtest/gtest.h>

#include <new>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GTraceSettings.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

// Its Save throws; the test registers it before the last stop, which must still run to its end.
struct BadModule final : GPrefModule {
  BadModule() : GPrefModule(nullptr) {}
  void Load() override {}
  void Save() override { throw std::bad_alloc(); }
};

TEST(GBaseLibrary, LivesFromTheFirstStartToTheLastStop) {
  const std::new_handler before = std::get_new_handler();
  // A stop without a start must not count, or the single stop in the loop would already end the
  // library.
  GBaseLibraryTerminate();
  for (int round = 0; round < 2; ++round) {
    EXPECT_TRUE(GBaseLibraryInitialize());
    EXPECT_TRUE(GBaseLibraryInitialize());
    GBaseLibraryTerminate();
    EXPECT_TRUE(GProgressCenter::GetCurrent());
    EXPECT_TRUE(GTraceSettings::GetInstance());
    EXPECT_NE(before, std::get_new_handler());
    GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<BadModule>());
    GetOrCreateMessageTable(GString("deDE"));

    GBaseLibraryTerminate();
    // One stop more than there were starts, before the next round begins.
    GBaseLibraryTerminate();
    EXPECT_FALSE(GProgressCenter::GetCurrent());
    EXPECT_FALSE(GTraceSettings::GetInstance());
    EXPECT_FALSE(GPrefRegistry::GetModule(kPrefLibraryModule));
    EXPECT_EQ(before, std::get_new_handler());
    EXPECT_EQ(1, GetRegisteredLanguages().GetCount());
  }
}

}  // namespace
