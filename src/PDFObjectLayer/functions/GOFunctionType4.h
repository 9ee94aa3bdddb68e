#pragma once

#include <memory>

#include "PDFObjectLayer/functions/GOFunction.h"

class GOCalculator;

// A PostScript calculator function, compiled at its first evaluation. Whatever is wrong with it throws 1122000.
class GOFunctionType4 final : public GOFunction {
 public:
  explicit GOFunctionType4(const GAObject& stream);
  ~GOFunctionType4() override;

  Kind GetKind() const override { return kCalculator; }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;

 private:
  mutable std::unique_ptr<GOCalculator> program_;
};
