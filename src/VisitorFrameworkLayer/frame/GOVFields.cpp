#include "VisitorFrameworkLayer/frame/GOVFields.h"

#include <algorithm>

#include "VisitorFrameworkLayer/frame/GOVAction.h"
#include "pdf-core/settings/GSettingsStore.h"

#define GOV_STORED_AS(Type, Form)                                                                                 \
  void GOVWriteField(GSettingsStore& store, std::int32_t tag, const Type& value) { store.Set##Form(tag, value); } \
  void GOVReadField(const GSettingsStore& store, std::int32_t tag, Type& value) { store.Get##Form(tag, value); }
GOV_STORED_AS(bool, Bool)
GOV_STORED_AS(std::int32_t, Long)
GOV_STORED_AS(double, Double)
GOV_STORED_AS(GString, String)
GOV_STORED_AS(GRect, Rect)
GOV_STORED_AS(GSize, Size)
GOV_STORED_AS(GPoint, Point)
GOV_STORED_AS(GMatrix, Matrix)
GOV_STORED_AS(GRangeSet, Range)
GOV_STORED_AS(GTable<std::int32_t>, LongArray)
#undef GOV_STORED_AS

void GOVWriteField(GSettingsStore& store, std::int32_t tag, const GBuffer& value) { store.SetBytes(tag, value, true); }
void GOVReadField(const GSettingsStore& store, std::int32_t tag, GBuffer& value) { store.GetBytes(tag, value); }

void GOVFields::Include(GOVAction& inner) {
  if (pass_ == kFindVersions) Since(inner.card_.version, true);
  inner.Fields(*this);
  if (pass_ == kRead || pass_ == kFromParameters) inner.Ready();
}

bool GOVFields::Since(std::int32_t version, bool needed) {
  if (IsReading() || IsWriting()) return version <= version_;
  newest_ = std::max(newest_, version);
  if (needed) needed_ = std::max(needed_, version);
  return true;
}

bool GOVFields::Has(std::int32_t tag) const { return IsReading() && source_->Contains(tag); }

void GOVFields::Put(const char* key, const GValue& value) { owner_.SetParameter(key, value); }

const GValue* GOVFields::Take(const char* key, std::uint32_t type) const {
  const GValue* value = pass_ == kFromParameters ? owner_.GetParameter(key) : nullptr;
  return value && value->GetType() == type ? value : nullptr;
}
