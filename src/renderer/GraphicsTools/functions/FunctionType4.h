#pragma once

#include <memory>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "renderer/GraphicsTools/functions/Function.h"

class GOCalculator;

namespace GraphicsTools {

// A program for the PostScript calculator, which the model's functions share, so that both give the same colours. A
// text that is no program and a run that fails throw what the calculator throws.
class FunctionType4 final : public Function {
 public:
  explicit FunctionType4(std::string_view text);
  ~FunctionType4() override;

  void Initialize() override;
  void Evaluate(double x, double* out) override { EvaluateN(&x, out); }
  void EvaluateN(const double* in, double* out) override;

 private:
  std::unique_ptr<const GOCalculator> program_;
  GTable<double> values_;
};

}  // namespace GraphicsTools
