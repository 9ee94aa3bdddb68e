/*
 * Reads scalars, rectangles and matrices from an object, giving nullopt when its type does not
 * fit. Each specialization tests the type before it calls FromObject. The two that read arrays
 * first let HoldsNumbers look at the elements, so the reading functions meet only numbers where
 * they expect them.
 */
#include "pdf-core/objects/GAFind.h"

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

bool HoldsNumbers(const GAObject& object, std::int32_t count) {
  // An object that is no array skips the loop and ends as false. Only the first count elements are
  // tested: for a rectangle [0 0 612 792 /X] passes, while [0 0 /X 792] fails at index 2.
  const auto array = GAFind<GAArray>(object);
  for (std::int32_t i = 0; array && i < count; ++i) {
    if (!array->GetAt(i).Is(kGANumber)) return false;
  }
  return array.has_value();
}

}  // namespace

template <>
std::optional<bool> GAFind(const GAObject& object) {
  return object.Is(kGABool) ? std::optional(GABool::FromObject(object).GetValue()) : std::nullopt;
}

template <>
std::optional<double> GAFind(const GAObject& object) {
  return object.Is(kGANumber) ? std::optional(GANumber::FromObject(object).GetDouble()) : std::nullopt;
}

template <>
std::optional<std::int32_t> GAFind(const GAObject& object) {
  // A number with a fraction is not rejected here; GetInteger decides how it becomes an integer.
  return object.Is(kGANumber) ? std::optional(GANumber::FromObject(object).GetInteger()) : std::nullopt;
}

template <>
std::optional<GString> GAFind(const GAObject& object) {
  return object.Is(kGAString) ? std::optional(GAString::FromObject(object).GetText()) : std::nullopt;
}

template <>
std::optional<GRect> GAFind(const GAObject& object) {
  if (!HoldsNumbers(object, 4)) return std::nullopt;
  GRect rect;
  GAReadRectFromArray(GAArray::FromObject(object), rect);
  return rect;
}

template <>
std::optional<GMatrix> GAFind(const GAObject& object) {
  if (!HoldsNumbers(object, 6)) return std::nullopt;
  GMatrix matrix;
  GAReadMatrixFromArray(GAArray::FromObject(object), matrix);
  return matrix;
}
