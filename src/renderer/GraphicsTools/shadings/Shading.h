#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "renderer/GraphicsTools/shadings/ShadingResolver.h"

namespace GraphicsTools {

// The colours of a stretch of one row, as runs of pixels from left to right.
struct ColourValue {
  // Whether the fields agree, and all values lie in 0 to 1.
  bool IsValid() const;

  std::vector<float> values;       // componentsPerRun for each run
  std::vector<std::int32_t> runs;  // their lengths
  std::int32_t componentsPerRun = 0;
};

struct ComponentRange {
  float minimum, maximum;
};

// Tells the colours of a shading in device pixels. Neighbours whose colours differ by less than the tolerance share a
// run.
class Shading {
 public:
  // A range for each component. The functions turn the resolver's one value into a colour; without any, its values are
  // the colour. It is asked for every `step`th column. Throws when all this does not fit together.
  Shading(std::unique_ptr<ShadingResolver> resolver, std::vector<FunctionRef> functions,
          std::vector<ComponentRange> ranges, std::int32_t step, float tolerance);

  void SetStep(std::int32_t step) { step_ = step; }
  // The columns x0 to x1 - 1, which should lie in the coverage. Ask for rows from the top down: meshes start anew
  // otherwise.
  void GetSpan(ColourValue& out, std::int32_t y, std::int32_t x0, std::int32_t x1);

 private:
  bool ColoursSimilar(const float* run, const float* candidate) const;

  std::unique_ptr<ShadingResolver> resolver_;
  std::vector<ComponentRange> ranges_;
  std::optional<ColourFunctions> functions_;
  std::int32_t step_;
  float tolerance_;
  std::vector<float> cells_;
};

}  // namespace GraphicsTools
