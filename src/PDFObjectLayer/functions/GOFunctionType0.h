#pragma once

#include <memory>

#include "PDFObjectLayer/functions/GOFunction.h"

class GSampledFunction;

// A function of samples on a grid, which a GSampledFunction evaluates.
class GOFunctionType0 final : public GOFunction {
 public:
  explicit GOFunctionType0(const GAObject& stream);
  // Writes a new stream of 8-bit samples into the document; see GOObjectFactory::CreateSampledFunction.
  GOFunctionType0(const GADoc& doc, const GSampledFunction& samples);
  ~GOFunctionType0() override;

  Kind GetKind() const override { return kSampled; }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;
  // Tells the grid, the raw samples and the values at its points.
  const GSampledFunction& GetSampledFunction() const;

 private:
  mutable std::unique_ptr<GSampledFunction> sampled_;
};
