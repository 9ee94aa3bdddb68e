#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/functions/GFunction.h"

// The Function entry of a shading as one function: either a single function, or several that take the same inputs and
// give one output each. At least one; all are borrowed.
class GShadingFunctionAdapter final : public GFunction {
 public:
  explicit GShadingFunctionAdapter(const GTable<GFunction*>& functions);

  const GTable<GFunction*>& GetFunctions() const { return functions_; }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;
  std::int32_t GetInputCount() const override { return functions_[0]->GetInputCount(); }
  std::int32_t GetOutputCount() const override;
  std::int32_t GetDomainSize() const override { return 2 * GetInputCount(); }
  std::int32_t GetRangeSize() const override { return 2 * GetOutputCount(); }
  const GTable<double>& GetDomain() const override { return domain_; }
  const GTable<double>* GetRange() const override { return range_; }
  // The last function takes the outputs that the others leave over.
  bool CanSetOutputCount(std::int32_t count) const override;
  bool SetOutputCount(std::int32_t count) override;

 private:
  std::int32_t GetLastCount(std::int32_t count) const { return count - functions_.GetCount() + 1; }

  GTable<GFunction*> functions_;
  GTable<double> domain_;
  const GTable<double>* range_;  // only a single function has one
};
