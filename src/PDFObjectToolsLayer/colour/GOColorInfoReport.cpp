/*
 * Sorts colours into distinct spaces and values. A space is sought by its reference in met_, then
 * by its hash in byHash_, and is compared in full only with candidates of the same hash. The index
 * found this way is valid for both spaces_ and values_.
 */
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "pdf-core/objects/GAObjectUtilities.h"

// Both colours need a value, which AddColor checks before it uses the set. The kind goes first, so
// equal numbers of different kinds stay distinct.
bool GOColorInfoReport::ValueLess::operator()(const GOColor& a, const GOColor& b) const {
  const GOColorValue::Kind first = a.GetValue()->GetKind(), second = b.GetValue()->GetKind();
  return first != second ? first < second : std::ranges::lexicographical_compare(a.View(), b.View());
}

// Spaces that IsEqual accepts must get the same hash, because FindOrAdd compares no others. A
// chance match costs only one more comparison.
std::uint32_t GOColorInfoReport::Hash(const GOColorSpaceResource& space) {
  // A device space is the same as a name and in an array.
  if (space.IsDevice()) return static_cast<std::uint32_t>(space.GetFamily());
  const GAObject& object = space.GetObject();
  const std::uint32_t hash = hashing_.Hash(object);
  // A stream counts by its data alone, and many patterns do nothing but draw an image.
  return object.Is(kGAStream) ? hash * 31 + hashing_.Hash(GAGetDictOf(object).Get("Resources"_name)) : hash;
}

std::size_t GOColorInfoReport::FindOrAdd(const GOColorSpaceRef& space) {
  if (const auto known = met_.find(space); known != met_.end()) return known->second;
  std::vector<std::size_t>& candidates = byHash_[Hash(*space)];
  // With zero tolerance, spaces whose numbers differ only slightly are kept apart.
  const GToleranceScope exactly(0, false);
  for (const std::size_t index : candidates) {
    // The reference is noted with the index of its equal, so that the next lookup needs neither
    // hash nor comparison.
    if (spaces_[index]->IsEqual(*space)) return met_[space] = index;
  }
  spaces_.push_back(space);
  values_.emplace_back();
  return met_[space] = candidates.emplace_back(spaces_.size() - 1);
}

void GOColorInfoReport::AddColor(const GOColor& color) {
  if (!color.HasColorSpace()) return;
  const std::size_t index = FindOrAdd(color.GetColorSpace());
  if (mode_ == kSpacesAndValues && color.GetValue() && !values_[index].contains(color)) {
    // The value is stored with the first of the equal spaces, not with the colour's own, so that
    // one space stands for the whole set.
    values_[index].emplace(spaces_[index], color.GetValue()->Clone());
  }
}

std::vector<GOColor> GOColorInfoReport::GetColors() const {
  std::vector<GOColor> colors;
  for (const auto& values : values_) colors.insert(colors.end(), values.begin(), values.end());
  return colors;
}
