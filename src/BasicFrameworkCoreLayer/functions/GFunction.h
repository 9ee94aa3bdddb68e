#pragma once

#include <cstdint>

template <class T>
class GTable;

// A PDF function: m input values to n output values. Domain and Range hold two values, minimum and maximum, for each
// input and output. An object is evaluated by one thread at a time.
class GFunction {
 public:
  virtual ~GFunction() = default;

  // `out` gets the n outputs; it must not be `in`.
  virtual void Evaluate(const GTable<double>& in, GTable<double>& out) const = 0;
  virtual std::int32_t GetInputCount() const = 0;
  virtual std::int32_t GetOutputCount() const = 0;
  virtual std::int32_t GetDomainSize() const = 0;
  virtual std::int32_t GetRangeSize() const = 0;  // 0 without a Range
  virtual const GTable<double>& GetDomain() const = 0;
  virtual const GTable<double>* GetRange() const = 0;  // null without a Range

  // Some functions can give more or fewer outputs than they were made for.
  virtual bool CanSetOutputCount(std::int32_t) const { return false; }
  virtual bool SetOutputCount(std::int32_t) { return false; }
};
