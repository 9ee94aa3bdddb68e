#pragma once

#include <memory>
#include <string_view>

#include "renderer/GraphicsTools/functions/Function.h"

namespace GraphicsTools {

class Proc;

// A program for the PostScript calculator. Evaluating it throws an Exception when the program fails.
class FunctionType4 final : public Function {
 public:
  FunctionType4();
  ~FunctionType4() override;

  // Throws "syntax error", and keeps the program that it had.
  void SetProgram(std::string_view text);
  void Initialize() override;
  void Evaluate(double x, double* out) override { EvaluateN(&x, out); }
  void EvaluateN(const double* in, double* out) override;

 private:
  std::unique_ptr<Proc> program_;
};

}  // namespace GraphicsTools
