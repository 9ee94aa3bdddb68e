/*
 * Checks which graphics state dictionaries a visitor passes to its callback. Each case is walked
 * from object 9, and the callback adds up the /LW entries of the states it receives. The widths 1,
 * 10 and 100 make the sum show which states came and how often.
 */
#include "pdf-core/visitors/GAVDetectUsedExtGState.h"

#include "tests/pdf-core/filters/FilterTest.h"

namespace {

using UsedExtGStates = FilterTest;

TEST_F(UsedExtGStates, AreFoundInResourcesInPatternsAndByTheirType) {
  struct Sum final : GExtGStateFunction {
    void Apply(const GADict& state) override { widths += state.GetNumber("LW"_name).GetInteger(); }
    int widths = 0;
  };
  // A state with its own /Type is reported twice, through the resources and by type, hence 2.
  // Resources shared by two kids are reported once, hence 100. A pattern counts only with /Shading
  // and a /PatternType of exactly 2.
  const std::pair<const char*, int> cases[] = {
      {"/Resources << /ExtGState << /A << /LW 1 >> /B << /LW 10 >> /C 7 >> >>", 11},
      {"/Resources << /ExtGState << /A << /Type /ExtGState /LW 1 >> >> >>", 2},
      {"/Resources << /ExtGState [ << /LW 1 >> ] >>", 0},
      {"/Other << /ExtGState << /A << /LW 1 >> >> >>", 0},
      {"/Kids [ << /Resources 5 0 R >> << /Resources 5 0 R >> ]", 100},
      {"/Shading << >> /PatternType 2 /ExtGState << /LW 1 >>", 1},
      {"/Shading << >> /PatternType 2.5 /ExtGState << /LW 1 >>", 0},
      {"/PatternType 2 /ExtGState << /LW 1 >>", 0},
  };
  for (const auto& [entries, widths] : cases) {
    OpenWith(std::string("5 0 obj << /ExtGState << /A << /LW 100 >> >> >> endobj 9 0 obj << ") + entries +
             " >> endobj");
    Sum sum;
    GAVDetectUsedExtGState visitor(sum);
    GAVTraverseDeep(visitor, doc_.GetObject(9));
    EXPECT_EQ(sum.widths, widths) << entries;
  }
}

}  // namespace
