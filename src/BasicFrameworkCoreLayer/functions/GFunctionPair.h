#pragma once

#include "BasicFrameworkCoreLayer/functions/GFunction.h"

// Two functions in a row: the outputs of the first are the inputs of the second. Both are borrowed.
class GFunctionPair : public GFunction {
 public:
  GFunctionPair(const GFunction& first, const GFunction& second) : first_(first), second_(second) {}

  const GFunction& GetFirst() const { return first_; }
  const GFunction& GetSecond() const { return second_; }

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;
  std::int32_t GetInputCount() const override { return first_.GetInputCount(); }
  std::int32_t GetOutputCount() const override { return second_.GetOutputCount(); }
  std::int32_t GetDomainSize() const override { return first_.GetDomainSize(); }
  std::int32_t GetRangeSize() const override { return second_.GetRangeSize(); }
  const GTable<double>& GetDomain() const override { return first_.GetDomain(); }
  const GTable<double>* GetRange() const override { return second_.GetRange(); }

 private:
  const GFunction& first_;
  const GFunction& second_;
};
