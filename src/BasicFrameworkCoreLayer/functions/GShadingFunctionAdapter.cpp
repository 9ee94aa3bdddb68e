/*
 * Presents a list of functions as one by running each on the same inputs and joining their
 * results, while a single function is called directly. Requests to change the output count go to
 * the last function alone.
 */
#include "BasicFrameworkCoreLayer/functions/GShadingFunctionAdapter.h"

GShadingFunctionAdapter::GShadingFunctionAdapter(const GTable<GFunction*>& functions)
    : functions_(functions),
      domain_(functions[0]->GetDomain()),
      range_(functions.GetCount() == 1 ? functions[0]->GetRange() : nullptr) {}

void GShadingFunctionAdapter::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  if (functions_.GetCount() == 1) return functions_[0]->Evaluate(in, out);
  out.Clear();
  GTable<double> part;
  for (const GFunction* function : functions_) {
    part.Clear();
    function->Evaluate(in, part);
    out.AppendTable(part);
  }
}

std::int32_t GShadingFunctionAdapter::GetOutputCount() const {
  return functions_.GetCount() == 1 ? functions_[0]->GetOutputCount() : functions_.GetCount();
}

bool GShadingFunctionAdapter::CanSetOutputCount(std::int32_t count) const {
  // With three functions, a count of 5 asks the last one for 5 - 3 + 1 = 3 outputs.
  return functions_.GetLast()->CanSetOutputCount(GetLastCount(count));
}

bool GShadingFunctionAdapter::SetOutputCount(std::int32_t count) {
  return CanSetOutputCount(count) && functions_.GetLast()->SetOutputCount(GetLastCount(count));
}
