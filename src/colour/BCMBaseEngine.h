#pragma once

#include <cstdint>
#include <memory>

#include "colour/GCICCProfile.h"

// A ready conversion between two profiles, or through a device link. Values are those of PDF: 0 to 1, Lab as L* a* b*,
// XYZ relative to D50; results lie in these ranges.
class BCMTransform {
 public:
  virtual ~BCMTransform() = default;
  virtual std::int32_t GetSourceFamily() const = 0;
  virtual std::int32_t GetTargetFamily() const = 0;
  // The arrays must not overlap.
  virtual void Convert(const double* in, double* out, std::int32_t pixels) = 0;
};

// A colour engine. Making a transform is slow, so engines keep the last ones; whoever uses one shares it.
class BCMBaseEngine {
 public:
  struct Request {
    GCICCProfileRef source;      // null: CIE XYZ
    GCICCProfileRef target;      // null: CIE XYZ
    GCICCProfileRef deviceLink;  // takes the place of both
    std::int32_t intent = 3;     // as in GCObjectInfo
    bool blackPointCompensation = false;
  };

  virtual ~BCMBaseEngine() = default;
  // Throws 1200010 for a profile that is damaged or converts nothing that PDF knows.
  virtual std::shared_ptr<BCMTransform> GetTransform(const Request& request) = 0;
  // Forgets all transforms that nobody uses.
  virtual void Reset() = 0;

  // The engine of a code of GCConverterFactory.
  static BCMBaseEngine& ForCode(std::int32_t code);
};
