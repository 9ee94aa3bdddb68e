#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "renderer/GraphicsTools/functions/Function.h"
#include "renderer/GraphicsTools/regions/Ress.h"

namespace GraphicsTools {

// Knows where a shading paints, and the values there: the components of a colour, or the one value that the shading's
// functions make a colour of.
class ShadingResolver {
 public:
  // Rewrites colours that stand one after another; their number of components may change.
  using ColourTransform = std::function<void(std::vector<float>& colours)>;

  virtual ~ShadingResolver() = default;
  virtual std::int32_t GetValueCount() const { return 1; }
  virtual Ress GetCoverage(const PixelBox& area) const = 0;
  // Fills the cells, the first of which lies in column x and each further one `step` to the right.
  virtual void ResolveSpan(std::int32_t y, std::int32_t x, std::int32_t step, std::span<float> cells) = 0;
  // False when it holds no colours.
  virtual bool ConvertColours(const ColourTransform&) { return false; }
};

// In all three, `matrix` leads from the shading's space to the device.

// The functions have two inputs, and together at least `components` outputs.
std::unique_ptr<ShadingResolver> MakeType1Resolver(const GMatrix& matrix, const GMatrix& shadingMatrix,
                                                   const GRect& domain, std::vector<FunctionRef> functions,
                                                   std::int32_t components);

// What axial and radial shadings share; the radii count only for the second.
struct Gradient {
  GPoint start, end;
  double r0 = 0, r1 = 0;
  double t0 = 0, t1 = 1;
  bool extendStart = false, extendEnd = false;
};
std::unique_ptr<ShadingResolver> MakeType2Resolver(const GMatrix& matrix, const Gradient& gradient);
std::unique_ptr<ShadingResolver> MakeType3Resolver(const GMatrix& matrix, const Gradient& gradient);

// Evaluates a shading's functions: one for all components, or one for each.
class ColourFunctions {
 public:
  // Throws unless each takes that many inputs and they give the components.
  ColourFunctions(std::vector<FunctionRef> functions, std::int32_t inputs, std::int32_t components);
  void Evaluate(const double* in, float* colour);

 private:
  std::vector<FunctionRef> functions_;
  std::int32_t components_;
  std::vector<double> outputs_;
};

}  // namespace GraphicsTools
