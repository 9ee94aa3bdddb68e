#pragma once

#include "PDFObjectLayer/functions/GOFunction.h"

// C0 + x^N (C1 - C0). Without exactly one input there are no outputs.
class GOFunctionType2 final : public GOFunction {
 public:
  explicit GOFunctionType2(const GAObject& object) : GOFunction(object) {}

  Kind GetKind() const override { return kExponential; }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;
  std::int32_t GetOutputCount() const override { return GetC1().GetCount(); }
  std::int32_t GetRangeSize() const override { return 2 * GetOutputCount(); }
  bool CanSetOutputCount(std::int32_t count) const override { return count > 0; }
  // Cuts C0 and C1 or fills them with zeros, in the PDF object too: for all who use the function.
  bool SetOutputCount(std::int32_t count) override;

  // Whether its outputs there are not those of the curve.
  bool IsCutByRange(double x) const;

  double GetN() const { return Read().exponent; }
  const GTable<double>& GetC0() const { return Read().c0; }  // at least as long as C1
  const GTable<double>& GetC1() const { return Read().c1; }

 private:
  struct Entries {
    double exponent;
    GTable<double> c0, c1;
  };
  Entries& Read() const;

  mutable std::optional<Entries> entries_;
};

// Functions side by side, each for a part of the one input's domain.
class GOFunctionType3 final : public GOFunction {
 public:
  static constexpr std::int32_t kMaxDepth = 32;

  explicit GOFunctionType3(const GAObject& object) : GOFunction(object) {}

  Kind GetKind() const override { return kStitching; }
  // No outputs where the part has no function.
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;
  std::int32_t GetOutputCount() const override;  // of the first part
  std::int32_t GetRangeSize() const override;
  bool CanSetOutputCount(std::int32_t count) const override;
  bool SetOutputCount(std::int32_t count) override;  // of every part

  // Null for a part that is no function, or that nests too deeply or in a ring.
  const GTable<GSharedObject<GOFunction>>& GetFunctions() const { return Read().functions; }
  // With the ends of the domain: one more than there are functions.
  const GTable<double>& GetBounds() const { return Read().bounds; }
  // A pair for each function.
  const GTable<double>& GetEncode() const { return Read().encode; }

 private:
  struct Entries {
    GTable<GSharedObject<GOFunction>> functions;
    GTable<double> bounds, encode;
  };
  const Entries& Read() const;

  mutable std::optional<Entries> entries_;
};
