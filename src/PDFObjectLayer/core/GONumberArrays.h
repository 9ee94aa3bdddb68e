#pragma once

#include <span>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GADoc.h"

// Throws 1000000 for anything but an array of numbers.
inline GTable<double> GOReadNumbers(const GAObject& object) {
  const GAArray array = GAArray::FromObject(object);
  GTable<double> numbers;
  numbers.SetCount(array.GetCount());
  for (std::int32_t i = 0; i < numbers.GetCount(); ++i) numbers[i] = array.GetNumberAt(i).GetDouble();
  return numbers;
}

// `kind` is that of the array; the numbers of an inline one are inline too.
inline GAArray GONewNumbers(const GADoc& doc, std::span<const double> numbers, std::int32_t kind = kGADirect) {
  const GAArray array(doc, kind);
  for (const double number : numbers) array.Append(GANumber(doc, number, kind == kGAInline ? kGAInline : kGADirect));
  return array;
}
inline GAArray GONewNumbers(const GADoc& doc, std::initializer_list<double> numbers) {
  return GONewNumbers(doc, std::span(numbers.begin(), numbers.size()));
}

// The kind that a new member of the container must have.
inline std::int32_t GOMemberKind(const GAObject& container) { return container.IsInline() ? kGAInline : kGADirect; }
