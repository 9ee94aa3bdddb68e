/*
 * Turns one row of a shading into runs of like colour. GetSpan has the resolver sample the row
 * once per step, passes each changed sample through the functions if there are any, clips it to
 * the component ranges, and joins it to the last run when ColoursSimilar finds the two alike. The
 * constructor decides whether functions are in play.
 */
#include "renderer/GraphicsTools/shadings/Shading.h"

#include <algorithm>
#include <cmath>

#include "renderer/GraphicsTools/Exception.h"

namespace GraphicsTools {
namespace {

constexpr float kLeastTolerance = 1.0f / 4096, kMostTolerance = 0.25f;

}  // namespace

bool ColourValue::IsValid() const {
  if (componentsPerRun == 0) return values.empty() && runs.empty();
  return values.size() % componentsPerRun == 0 && (runs.empty() || values.size() == runs.size() * componentsPerRun) &&
         std::ranges::all_of(runs, [](std::int32_t length) { return length >= 0; }) &&
         std::ranges::all_of(values, [](float value) { return value >= 0 && value <= 1; });
}

Shading::Shading(std::unique_ptr<ShadingResolver> resolver, std::vector<FunctionRef> functions,
                 std::vector<ComponentRange> ranges, std::int32_t step, float tolerance)
    : resolver_(std::move(resolver)),
      ranges_(std::move(ranges)),
      step_(std::max(step, 1)),
      tolerance_(tolerance <= kMostTolerance ? std::max(tolerance, kLeastTolerance) : kMostTolerance) {
  const auto components = static_cast<std::int32_t>(ranges_.size());
  // Without functions the resolver's values are the colour, so their number must match; if it does
  // not, the empty list still goes to ColourFunctions, which throws as soon as a component is
  // wanted.
  if (!functions.empty() || resolver_->GetValueCount() != components)
    functions_.emplace(std::move(functions), 1, components);
}

// Near 0 the eye sees smaller steps.
bool Shading::ColoursSimilar(const float* run, const float* candidate) const {
  for (std::size_t k = 0; k < ranges_.size(); ++k) {
    const float a = run[k], b = candidate[k], difference = std::abs(a - b);
    if (difference > tolerance_ || (difference >= tolerance_ / 8 && !(2 * a > b && 2 * b > a))) return false;
  }
  return true;
}

void Shading::GetSpan(ColourValue& out, std::int32_t y, std::int32_t x0, std::int32_t x1) {
  const std::size_t width = ranges_.size(), stride = static_cast<std::size_t>(resolver_->GetValueCount());
  out.componentsPerRun = static_cast<std::int32_t>(width);
  out.runs.clear();
  // Cells begin at multiples of the step, and are asked for in their middle.
  const std::int32_t first = x0 - (x0 % step_ + step_) % step_;
  // With x0 = 5, x1 = 14 and a step of 4, first is 4, and three cells are sampled at 6, 10 and 14;
  // a sample may thus lie outside the span.
  const std::size_t count = x1 > x0 ? (x1 - first + step_ - 1) / step_ : 0;
  cells_.resize(count * stride);
  if (count > 0) resolver_->ResolveSpan(y, first + step_ / 2, step_, cells_);
  out.values.resize(count * width);
  for (std::size_t i = 0; i < count; ++i) {
    const float* cell = &cells_[i * stride];
    if (i > 0 && std::equal(cell, cell + stride, cell - stride)) {
      out.runs.back() += step_;
      continue;
    }
    float* colour = &out.values[out.runs.size() * width];
    if (functions_) {
      const double t = *cell;
      functions_->Evaluate(&t, colour);
    } else {
      std::copy_n(cell, width, colour);
    }
    // A value that is not a number fails the comparison and becomes the minimum.
    for (std::size_t k = 0; k < width; ++k)
      colour[k] = colour[k] > ranges_[k].minimum ? std::min(colour[k], ranges_[k].maximum) : ranges_[k].minimum;
    // This compares with the colour that opened the run, not with the last cell, so that a slow
    // drift cannot build up unseen.
    if (i > 0 && ColoursSimilar(colour - width, colour)) {
      out.runs.back() += step_;
    } else {
      out.runs.push_back(step_);
    }
  }
  out.values.resize(out.runs.size() * width);
  if (count == 0) return;
  // The outer cells may stick out: unmerged runs of 4, 4 and 4 in the example above shrink to 3, 4
  // and 2, which are the 9 columns asked for.
  out.runs.front() -= x0 - first;
  out.runs.back() -= first + static_cast<std::int32_t>(count) * step_ - x1;
}

}  // namespace GraphicsTools
