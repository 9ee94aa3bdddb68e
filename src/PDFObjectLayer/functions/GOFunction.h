#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "pdf-core/objects/GAContainers.h"

class GOCloneStrategy;

// A function of a PDF file: a tint transform, a transfer function, the colours of a shading. The object factory makes
// one for each PDF object (CreateFunction), which all share. It reads its entries once, when they are first needed;
// malformed ones throw 1000000 then, and at every later try.
class GOFunction : public GRefCount, public GFunction {
 public:
  enum Kind : std::int32_t { kSampled = 1, kExponential = 2, kStitching = 3, kCalculator = 4, kIdentity = 5 };

  // For the factory: a new function of the right class, or null for an object that is none.
  static GSharedObject<GOFunction> Create(const GAObject& object);
  ~GOFunction() override;

  virtual Kind GetKind() const = 0;
  const GAObject& GetObject() const { return object_; }
  // That of a copy in the strategy's document; the function itself where the strategy needs no copy.
  GSharedObject<GOFunction> Clone(GOCloneStrategy& strategy) const;

  std::int32_t GetInputCount() const override { return GetDomainSize() / 2; }
  std::int32_t GetOutputCount() const override { return GetRangeSize() / 2; }
  std::int32_t GetDomainSize() const override { return GetDomain().GetCount(); }
  std::int32_t GetRangeSize() const override;
  const GTable<double>& GetDomain() const override;  // at least one pair, but empty for the identity
  const GTable<double>* GetRange() const override;

 protected:
  explicit GOFunction(const GAObject& object) : object_(object) {}

  GADict GetDict() const;
  // NaN becomes the minimum.
  double ClipInput(std::int32_t index, double value) const;
  // Each output that has a pair in the Range.
  void ClipOutputs(GTable<double>& values) const;

 private:
  GAObject object_;
  mutable std::optional<GTable<double>> domain_, range_;
  mutable bool rangeRead_ = false;
};

// The name "Identity": gives back any number of inputs.
class GOFunctionIdentity final : public GOFunction {
 public:
  explicit GOFunctionIdentity(const GAObject& name) : GOFunction(name) {}
  Kind GetKind() const override { return kIdentity; }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override { out = in; }
};
