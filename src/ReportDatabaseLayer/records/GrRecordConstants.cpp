/*
 * Holds the constant values of a kind of finding by key, and reads, copies, writes and compares
 * them. Values come in through SetValue, also in both constructors, and go out through
 * RemoveValue; these two keep category_ in step with the value under "Category". Equals and Match
 * differ only in how they treat an empty sought_.
 */
#include "ReportDatabaseLayer/records/GrRecordConstants.h"

#include "pdf-core/objects/GADoc.h"

GrRecordConstants::GrRecordConstants(const GADict& stored) {
  GInternedName key;
  GAObject value;
  for (GADictIterator i(stored); i.Next(key, value);) {
    if (key != "SoughtTexts"_name) SetValue(key, GrValue::CreateFromObject(value));  // an older form of what is sought
  }
}

GrRecordConstants::GrRecordConstants(const GrRecordConstants& other) : sought_(other.sought_) {
  for (const auto& slot : other.values_) SetValue(slot.key, slot.value->Clone());
}

GADict GrRecordConstants::WriteTo(const GADoc& doc) const {
  const GADict dict(doc, kGAIndirect);
  for (const auto& slot : values_) {
    const GAObject value = slot.value->WriteTo(doc);
    // A null would take the key away. An empty dictionary reads back as the empty value too.
    dict.Put(slot.key, value.IsNull() ? GADict(doc) : value);
  }
  return dict;
}

void GrRecordConstants::SetValue(const GInternedName& key, std::unique_ptr<GrValue> value) {
  if (key == "Category"_name) {
    // This has to come before the move below, which empties value. A category that is no buffer
    // counts as kNone.
    const auto* name = value->As<GrValueBuffer>();
    category_ = name ? GrCategoryFromName(name->GetBytes()) : GrCategory::kNone;
  }
  values_.Put(key, std::move(value));
}

const GrValue* GrRecordConstants::GetValue(const GInternedName& key) const {
  const auto* value = values_.Find(key);
  return value ? value->get() : nullptr;
}

void GrRecordConstants::RemoveValue(const GInternedName& key) {
  if (key == "Category"_name) category_ = GrCategory::kNone;
  values_.Remove(key);
}

GTable<GInternedName> GrRecordConstants::GetKeys() const {
  GTable<GInternedName> keys;
  for (const auto& slot : values_) keys.Append(slot.key);
  return keys;
}

void GrRecordConstants::SetOrigin(GrCategory category, std::int32_t actionID) {
  SetValue("Category"_name, std::make_unique<GrValueBuffer>(GrCategoryName(category)));
  SetValue("ActionID"_name, std::make_unique<GrValueNumber>(actionID));
}

std::int32_t GrRecordConstants::GetActionID() const {
  const GrValue* value = GetValue("ActionID"_name);
  const GrValueNumber* number = value ? value->As<GrValueNumber>() : nullptr;
  // Zero stands for a missing action id as well as for one that is no number.
  return number ? GrTruncateNumber(number->GetValue()) : 0;
}

void GrRecordConstants::KeepResources(GrResourceKeeper& keeper) {
  for (auto& slot : values_) slot.value->KeepResources(keeper);
}

bool GrRecordConstants::Equals(const GrRecordConstants& a, const GrRecordConstants& b) {
  return a.sought_ == b.sought_ && Match(a, b);
}

bool GrRecordConstants::Match(const GrRecordConstants& a, const GrRecordConstants& b) {
  // An empty sought_ matches any other, so matching isn't transitive: S1 matches an empty one and
  // that matches S2, yet S1 and S2 don't match.
  if (!a.sought_.IsEmpty() && !b.sought_.IsEmpty() && a.sought_ != b.sought_) return false;
  // Keys are unique, so with equal counts it is enough to find each key of a in b. {X} against {X,
  // Y} already fails here, 1 against 2.
  if (a.values_.GetCount() != b.values_.GetCount()) return false;
  for (const auto& slot : a.values_) {
    const GrValue* other = b.GetValue(slot.key);
    if (!other || !slot.value->Equals(*other)) return false;
  }
  return true;
}
