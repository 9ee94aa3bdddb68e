/*
 * Tests the frame around each call of a host: NLM_Call turns warnings and exceptions of the work
 * into one result code, and the library's start and stop set up and clear what such calls rely on.
 * An exception from outside the library's own families blocks further calls until NLM_Finalize.
 * Callbacks for assertions, low memory and progress are tried from the host's side, also across a
 * restart and on another thread.
 */
#include "LumarinLibrary/NLM_Frame.h"

#include <gtest/gtest.h>

#include <new>
#include <stdexcept>
#include <thread>

#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GTraceSettings.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LumarinLibrary/include/NLM.h"

namespace {

class FrameTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR); }
  void TearDown() override { NLM_Finalize(); }
};

// Two warnings give the code of the later one, 1011. An error thrown after them wins over both.
// The empty call that follows gives 0, so nothing is left over from the call before.
TEST_F(FrameTest, TheLastErrorGoesBeforeTheLastWarning) {
  const auto warn = [] {
    for (const std::int32_t code : {1005, 1011}) GDCErrorContext::Instance().PushWarning(code);
  };
  EXPECT_EQ(1011, NLM_Call(warn));
  EXPECT_EQ(3003, NLM_Call([&] {
              warn();
              throw GLCException(3003);
            }));
  EXPECT_EQ(0, NLM_Call([] {}));
}

TEST_F(FrameTest, AForeignExceptionEndsAllWorkUntilTheStop) {
  EXPECT_EQ(NLM_E_LIBRARY, NLM_Call([] { throw std::logic_error("foreign"); }));
  EXPECT_EQ(NLM_E_LIBRARY, NLM_CollectGarbage());
  EXPECT_EQ(NLM_OK, NLM_Finalize());
  EXPECT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR);
  EXPECT_EQ(NLM_OK, NLM_CollectGarbage());
}

TEST_F(FrameTest, AskingAboutTheLibraryLeavesNoTrace) {
  // A buffer of four characters is too small for the report, so the question itself fails, both
  // with the library started and after its stop.
  char room[4];
  NLM_Text report = {sizeof report, room, sizeof room};
  const NLM_LibraryInfoBlock block = {sizeof block, NLM_ENCODING_UTF8, nullptr, &report, 1};
  GPrefRegistry::SetLong(kPrefSystemModule, "Section", "Key", 7);
  EXPECT_EQ(NLM_E_BUFFER_TOO_SMALL, NLM_GetLibraryInfo(&block));
  // The preference would be lost if the question had started or stopped the library that is in
  // use.
  EXPECT_EQ(7, GPrefRegistry::GetLong("Section", "Key"));
  EXPECT_EQ(NLM_OK, NLM_Finalize());
  EXPECT_EQ(NLM_E_BUFFER_TOO_SMALL, NLM_GetLibraryInfo(&block));
  // Asked while the library is stopped, the question has to put away whatever it had set up for
  // itself.
  EXPECT_EQ(nullptr, GflFlavorData::Get());
}

// The callback is set once and must still be in place after a stop and a new start. The handler is
// called directly, as a failed assertion would do it.
TEST_F(FrameTest, AssertionsReachTheHostAlsoAfterARestart) {
  std::string heard;
  const auto hear = [](const NLM_Assertion* assertion) {
    *static_cast<std::string*>(+assertion->userData) =
        std::string(assertion->condition->text) + " " + assertion->file->text + " " + std::to_string(assertion->line);
  };
  const NLM_AssertBlock block = {sizeof block, hear, &heard};
  EXPECT_EQ(NLM_OK, NLM_SetAssertCallback(&block));
  NLM_Finalize();
  NLM_Initialize(nullptr);
  GTraceSettings::GetInstance()->assertHandler->Assert(GString("a<b"), GString("File"), 7);
  EXPECT_EQ("a<b File 7", heard);
  // The callback writes to a local string, so it has to go before the test ends.
  EXPECT_EQ(NLM_OK, NLM_ResetAssertCallback());
  EXPECT_EQ(nullptr, GTraceSettings::GetInstance()->assertHandler);
}

// A cache that listens for the low-memory signal must be asked even though the work runs on a
// thread other than the one that started the library.
TEST_F(FrameTest, CachesMakeRoomOnWhateverThreadTheHostWorks) {
  struct Cache : GReceiver<GEmptyMessage> {
    void Receive(std::intptr_t, const GEmptyMessage&) override {
      wasAsked = true;
      // Tells the allocator that there is room again, so that the handler returns and the call
      // ends with NLM_OK.
      GFastAllocator::SetMemoryFreed();
    }
    bool wasAsked = false;
  } cache;
  cache.Subscribe(kLowMemorySignal);
  std::thread([] {
    const auto runOut = [] { std::get_new_handler()(); };  // as an allocation that fails does
    // The handler is fetched inside NLM_Call, at the point where a failing allocation would call
    // it.
    EXPECT_EQ(NLM_OK, NLM_Call(runOut));
  }).join();
  EXPECT_TRUE(cache.wasAsked);
}

// Whether the host keeps cancelling or throws: the work ends once, and cleaning up after it is not cancelled.
TEST_F(FrameTest, CleaningUpIsNeverCancelled) {
  const NLM_ProgressCallback kFunctions[] = {
      [](double, const NLM_Progress*) -> std::int32_t { return 1; },
      [](double, const NLM_Progress*) -> std::int32_t { throw std::logic_error("the host's"); }};
  for (const NLM_ProgressCallback function : kFunctions) {
    NLM_ProgressBlock block = {sizeof block, function, 0, 1e-9, 0, nullptr, 0};
    ASSERT_EQ(NLM_OK, NLM_RegisterProgressCallback(&block));
    bool hasCleanedUp = false;
    // The host cancels in the try block, which throws GAbortException. The scopes in the handler
    // report progress too, and if one of them threw again, hasCleanedUp would stay false. The
    // exception is then passed on, so that NLM_Call can report NLM_E_ABORTED.
    const auto work = [&] {
      const GProgressScope all(1);
      try {
        const GProgressScope pages(0.5);
        for (int i = 0; i < 10; ++i) const GProgressScope page(0.1);
      } catch (const GAbortException&) {
        for (int i = 0; i < 2; ++i) const GProgressScope cleaning(0.1);
        hasCleanedUp = true;
        throw;
      }
    };
    EXPECT_EQ(NLM_E_ABORTED, NLM_Call(work));
    EXPECT_TRUE(hasCleanedUp);
    EXPECT_EQ(NLM_OK, NLM_RemoveProgressCallback(block.id));
    // Without the callback the same work runs to its end, so no cancellation is left over from the
    // call before.
    EXPECT_EQ(NLM_OK, NLM_Call(work));
  }
}

}  // namespace
