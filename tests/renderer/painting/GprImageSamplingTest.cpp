#include <algorithm>
#include <cstdlib>

#include "tests/renderer/RenderingTest.h"

namespace {

class SamplingTest : public RenderingTest {};

// As viewers show them: a gradient of few samples has no steps. The modules of a code keep their edges.
TEST_F(SamplingTest, LargeSamplesRunIntoEachOtherWhereTheImageAsksForThat) {
  const struct {
    std::string image;
    int largestStep, range;
  } kCases[] = {
      {"/I true/W 2/H 1 ID 33 CC> EI", 16, 153},
      {"/I true/W 2/H 3 ID 33 CC 33 CC 33 CC> EI", 16, 153},
      {"/I true/W 2/H 3 ID 33 CC 33 CC 33> EI", 16, 153},  // short data
      {"/I true/W 2/H 1 ID 00 FF> EI", 255, 255},
      {"/I true/W 4/H 1 ID 00 20 40 60> EI", 32, 96},  // five pixels each are no block
      {"/W 2/H 1 ID 33 CC> EI", 153, 153},
  };
  for (const auto& each : kCases) {
    for (const std::string place : {"20 0 0 20 0 0", "-20 0 0 20 20 0", "20 .01 -.01 20 0 0"}) {
      SCOPED_TRACE(place + " cm " + each.image);
      const std::string bytes =
          Bytes(GprRenderedImageColorStream(Render(place + " cm BI /BPC 8/CS/G/F/AHx" + each.image)));
      int step = 0, lowest = 255, highest = 0;
      for (int x = 1; x < 19; ++x) {
        const auto blackAt = [&](int column) { return int(std::uint8_t(bytes[column * 4 + 3])); };
        step = std::max(step, std::abs(blackAt(x) - blackAt(x - 1)));
        lowest = std::min(lowest, blackAt(x)), highest = std::max(highest, blackAt(x));
      }
      EXPECT_NEAR(step, each.largestStep, 4);
      EXPECT_NEAR(highest - lowest, each.range, 4);
    }
  }
}

}  // namespace
