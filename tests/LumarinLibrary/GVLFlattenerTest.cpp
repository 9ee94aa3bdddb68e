/*
 * Loads a flattening library made for the test, calls it through the GVLFlattener functions and
 * compares the log that it wrote with the calls expected. The log shows the order of the calls and
 * the values of the blocks as they arrived on the other side. The path of the log travels in an
 * environment variable, which has to be set before NLM_Initialize loads the library.
 */
#include "LumarinLibrary/GVLFlattener.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "LumarinLibrary/include/NLM.h"
#include "tests/TestFolder.h"

namespace {

// Keeps a copy of the progress block for the test, and its answer 1 comes back as the result of
// the flattening.
std::int32_t Hear(const GVLFlattenerSettings::Progress* progress, void* userData) {
  *static_cast<GVLFlattenerSettings::Progress*>(userData) = *progress;
  return 1;
}

// The test's library reads the blocks by their offsets, as one from another maker would.
TEST(GVLFlattener, BlocksArriveAsAgreed) {
  const TestFolder folder;
  const GPathName log = folder / "log";
  setenv("FLATTENER_LOG", log.GetNative().c_str(), 1);
  const NLM_FilePath library = {sizeof library, TEST_FLATTENER, NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  NLM_InitializeBlock block{};
  block.size = sizeof block;
  block.flatteningLibrary = &library;
  // Stricter than in other tests: a start that warns about missing flattening would leave nothing
  // to test.
  ASSERT_LT(NLM_Initialize(&block), NLM_W_NO_FLATTENING);

  EXPECT_EQ(0, GVLFlattenerSetWorkingSpace(GVLWorkingSpace::kGray, GPathName("/gray.icc")));
  EXPECT_EQ(0, GVLFlattenerConfigureColorManagement(GString("Engine"), true));
  EXPECT_EQ(NLM_E_NO_FLATTENING_LIBRARY, GVLFlattenerSetMakeVeltraceInfo(true));  // it lacks this one
  GVLFlattenerSettings::Progress heard{};
  GVLFlattenerSettings settings;
  settings.values = {75, 300, 1200.5};
  // The log shows the first four switches as 1001 and the fifth by itself as 1.
  settings.switches = {true, false, false, true, true};
  settings.progress = Hear;
  settings.userData = &heard;
  // Both begin with the opposite of what is expected, so that the call is seen to write them.
  bool changed = false, flag = true;
  EXPECT_EQ(1, GVLFlattenerFlattenFile(GPathName("/a.pdf"), settings, changed, flag));  // what Hear answered
  EXPECT_TRUE(changed);
  EXPECT_FALSE(flag);
  EXPECT_EQ(3, heard.pageCount);
  EXPECT_EQ(50, heard.percentage);
  // The second call adds a target and settings for images; in the first one both are absent from
  // the log, not written with empty values.
  settings.target = {4, GPathName("/press.icc")};
  settings.images = {{1, 80, 5, -1, 2, 1}};
  GVLFlattenerFlattenFile(GPathName("/a.pdf"), settings, changed, flag);
  EXPECT_TRUE(flag);
  EXPECT_EQ(NLM_OK, NLM_Finalize());

  EXPECT_EQ(
      "Initialize 52 -\n"
      "SetWorkingSpace 16 3 /gray.icc\n"
      "ConfigureColorManagement 20 Engine 1\n"
      "Flatten 88 /a.pdf 75 300 1200.5 1001 1\n"
      "Flatten 88 /a.pdf 75 300 1200.5 1001 1 target 16 4 /press.icc images 28 1 80 5 -1 2 1\n"
      "Finalize\n",
      ReadTestFile(log));
  // Once the library is stopped the function reports that there is none and sets the change flag
  // to false.
  EXPECT_EQ(NLM_E_NO_FLATTENING_LIBRARY, GVLFlattenerFlattenFile(GPathName("/a.pdf"), settings, changed, flag));
  EXPECT_FALSE(changed);
}

}  // namespace
