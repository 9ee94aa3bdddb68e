#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GAObject;
class GInternedName;
class GPathData;

// Appends the words of a content stream to the caller's buffer. A number is followed by a blank, a name is not.
class GOContentOutput {
 public:
  explicit GOContentOutput(GBuffer& bytes) : bytes_(bytes) {}

  std::int32_t GetLength() const { return bytes_.GetLength(); }
  // Takes the text back if it stands at the end.
  bool TakeBack(std::string_view text);
  void Remove(std::int32_t position, std::int32_t count) { bytes_.Remove(position, count); }

  GOContentOutput& Text(std::string_view text) {
    bytes_.AppendView(text);
    return *this;
  }
  GOContentOutput& Number(double value);
  GOContentOutput& NumberWithoutBlank(double value);
  GOContentOutput& Numbers(std::span<const double> values);
  GOContentOutput& Name(const GInternedName& name);
  // What stands between the parentheses of a string.
  GOContentOutput& StringBytes(std::string_view bytes);
  // With all below it.
  GOContentOutput& Object(const GAObject& object);
  GOContentOutput& Matrix(const GMatrix& matrix);
  // For a matrix whose rounding would show: a, b, c and d get as many digits as they need.
  GOContentOutput& PreciseMatrix(const GMatrix& matrix);
  // The operators that build a path. `current` is the current point, before and after.
  GOContentOutput& Segments(const GPathData& segments, GPoint& current);

  // What a reader makes of Matrix and of PreciseMatrix.
  static GMatrix Round(const GMatrix& matrix);
  static GMatrix RoundPrecisely(const GMatrix& matrix);

 private:
  void Operator(std::span<const GPoint> points, std::string_view name);

  GBuffer& bytes_;
};
