/*
 * Keeps an ordered list of values that the table alone owns, and passes copying, comparing,
 * storing, visiting and hashing down to the elements. Elements may be tables themselves, so these
 * calls can recurse. They dereference the pointers without a test, so a null element must not be
 * appended.
 */
#include "ReportDatabaseLayer/values/GrValueTable.h"

#include <algorithm>

#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"

// The elements sit in unique pointers, so a copy has to clone them one by one.
GrValueTable::GrValueTable(const GrValueTable& other) : GrValueOf(other) {
  for (const auto& element : other.elements_) Append(element->Clone());
}

bool GrValueTable::HasContentOf(const GrValueTable& other) const {
  // With both ends given, lists of different length are unequal, and no element past the shorter
  // end is read.
  return std::equal(elements_.begin(), elements_.end(), other.elements_.begin(), other.elements_.end(),
                    [](const auto& a, const auto& b) { return a->IsEqual(*b); });
}

bool GrValueTable::Equals(const GrValue& other) const {
  const auto* table = other.As<GrValueTable>();
  return table && std::equal(elements_.begin(), elements_.end(), table->elements_.begin(), table->elements_.end(),
                             [](const auto& a, const auto& b) { return a->Equals(*b); });
}

void GrValueTable::ReadFrom(const GAObject& stored) {
  const GAArray values = GADict::FromObject(stored).GetArray("Values"_name);
  // Appends to what is already there, so reading belongs on a fresh table.
  for (std::int32_t i = 0; i < values.GetCount(); ++i) Append(CreateFromObject(values.GetAt(i)));
}

GAObject GrValueTable::WriteTo(const GADoc& doc) const {
  const GAArray values(doc);
  for (const auto& element : elements_) values.Append(element->WriteTo(doc));
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  dict.Put("Values"_name, values);
  return dict;
}

void GrValueTable::Accept(GrValueVisitor& visitor) const {
  visitor.VisitTable(*this);
  for (const auto& element : elements_) element->Accept(visitor);
  visitor.EndTable(*this);
}

void GrValueTable::KeepResources(GrResourceKeeper& keeper) {
  for (const auto& element : elements_) element->KeepResources(keeper);
}

std::uint32_t GrValueTable::Hash() const {
  // Not by exclusive or: pairs such as a resolution of (300, 300) would all hash alike.
  std::uint32_t hash = 0;
  // Order counts: element hashes 2 and 3 give 65, but 3 and 2 give 95.
  for (const auto& element : elements_) hash = hash * 31 + element->Hash();
  return hash;
}
