/*
 * Replaces, compares and appends the numbers of colours through the spans of View, so no component
 * is read by its meaning.
 */
#include "PDFObjectLayer/colourspaces/GOColorValues.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"

GOColorValue::~GOColorValue() = default;

void GOColorValue::GetComponents(GTable<double>& out) const {
  for (const double component : View()) out.Append(component);
}

bool GOColorValue::IsEqual(const GOColorValue& other) const {
  if (GetKind() != other.GetKind()) return false;
  const std::span<const double> ours = View(), theirs = other.View();
  // The index is there, since an indexed value has exactly one component; 2.5 and 2 differ.
  if (GetKind() == kIndexed) return ours[0] == theirs[0];
  return std::equal(ours.begin(), ours.end(), theirs.begin(), theirs.end(),
                    [](double a, double b) { return GDoubleEqual(a, b); });
}

void GOIndexedValue::SetView(std::span<const double> components) {
  if (components.empty()) return;
  using Limits = std::numeric_limits<std::int32_t>;
  // A fraction stays, because viewers make different indices of it.
  const double index = std::isnan(components[0]) ? 0 : components[0];
  // clamp would let a NaN through, and GetIndex can cast only what fits an int32: 3e10 becomes
  // 2147483647 here.
  components_[0] = std::clamp<double>(index, Limits::min(), Limits::max());
}

void GOColorNValue::SetView(std::span<const double> components) {
  GTable<double> copy;  // the numbers may be our own
  copy.AppendArray(components.data(), static_cast<std::int32_t>(components.size()));
  components_ = std::move(copy);
}
