#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace GraphicsTools {

// A function of a shading. Its maker fills the fields and calls Initialize, which throws an Exception for data that
// don't fit together. Evaluating may use scratch memory of the object.
class Function {
 public:
  virtual ~Function() = default;
  virtual void Initialize() = 0;
  // Writes outputCount values. The first is for a function of one input.
  virtual void Evaluate(double x, double* out) = 0;
  virtual void EvaluateN(const double* in, double* out) { Evaluate(in[0], out); }
  virtual bool IsLinear() const { return false; }

  std::int32_t inputCount = 0;
  std::int32_t outputCount = 0;
  std::vector<double> domain;  // the lowest and the highest value of each input
  std::vector<double> range;   // of each output; may be empty in types 2 and 3

 protected:
  void ClipToRange(double* out) const;
};
using FunctionRef = std::shared_ptr<Function>;

// Sampled.
class FunctionType0 final : public Function {
 public:
  static constexpr std::int32_t kLinear = 1, kCubic = 3;
  static constexpr std::int32_t kMostInputs = 8;  // an evaluation looks at two to that power of samples

  void Initialize() override;
  void Evaluate(double x, double* out) override { EvaluateN(&x, out); }
  void EvaluateN(const double* in, double* out) override;
  bool IsLinear() const override;

  std::vector<double> encode, decode;
  std::int32_t order = kLinear;
  std::vector<std::int32_t> size;
  std::vector<double> samples;  // from 0 to 1; the outputs of one point together, the first input varying fastest

 private:
  double Encode(std::int32_t input, double x) const;
  void InterpolateLinear(const double* position, double* out) const;
  double InterpolateCubic(const double* position, std::int32_t output);

  std::vector<double> splineTerms_, work_;
};

// Exponential.
class FunctionType2 final : public Function {
 public:
  void Initialize() override;
  void Evaluate(double x, double* out) override;
  bool IsLinear() const override { return exponent == 1; }

  std::vector<double> c0, c1;
  double exponent = 1;

 private:
  std::int32_t steps_ = 0;
  std::vector<double> powerTable_;
};

// Stitching. Its parts have been initialised. One that begins at the end of the domain gives the colour there, with
// which gradients go on.
class FunctionType3 final : public Function {
 public:
  void Initialize() override;
  void Evaluate(double x, double* out) override;

  std::vector<FunctionRef> functions;
  std::vector<double> bounds, encode;
};

}  // namespace GraphicsTools
