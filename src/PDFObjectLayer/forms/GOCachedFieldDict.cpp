/*
 * Holds on to a form field in two ways: by its dictionary while the cache is enabled, and by its
 * position in the form's "Fields" array while it is not. OnEnabledChanged trades the first for the
 * second, and GetFieldDict turns the position back into a dictionary on demand. The static helpers
 * find or create the form that both rely on.
 */
#include "PDFObjectLayer/forms/GOCachedFieldDict.h"

GOCachedFieldDict::GOCachedFieldDict(const GADict& field) : GAObjectCache(field.GetDoc()), field_(field) {
  OnEnabledChanged();
}

GOCachedFieldDict::GOCachedFieldDict(const GADoc& doc) : GAObjectCache(doc), field_(doc, kGAIndirect) {
  // The field must be listed before OnEnabledChanged runs: a disabled cache looks it up at once,
  // and would be left with -1.
  AddFieldToAcroForm(doc, field_);
  OnEnabledChanged();
}

void GOCachedFieldDict::AddFieldToAcroForm(const GADoc& doc, const GADict& field) {
  GADict form = GetAcroForm(doc);
  if (!form.IsValid()) doc.GetRoot().Put("AcroForm"_name, form = GADict(doc, kGAIndirect));
  if (!form.Get("Fields"_name).Is(kGAArray)) form.Put("Fields"_name, GAArray(doc, kGAIndirect));
  form.GetArray("Fields"_name).Append(field);
}

GADict GOCachedFieldDict::GetAcroForm(const GADoc& doc) {
  const GAObject form = doc.GetRoot().Get("AcroForm"_name);
  return form.Is(kGADict) ? GADict::FromObject(form) : GADict();
}

GAArray GOCachedFieldDict::GetFieldsArray(const GADoc& doc) {
  const GADict form = GetAcroForm(doc);
  const GAObject fields = form.IsValid() ? form.Get("Fields"_name) : GAObject();
  return fields.Is(kGAArray) ? GAArray::FromObject(fields) : GAArray();
}

GADict GOCachedFieldDict::GetFieldDict() {
  if (!IsEnabled()) return GetFieldByIndex();
  if (!field_.IsValid()) field_ = GetFieldByIndex();
  return field_;
}

void GOCachedFieldDict::OnEnabledChanged() {
  if (IsEnabled() || !field_.IsValid()) return;
  // The search compares with field_, so it has to come before the handle is reset.
  index_ = ComputeFieldIndex();
  field_.Reset();
}

std::int32_t GOCachedFieldDict::ComputeFieldIndex() const {
  const GAArray fields = GetFieldsArray(GetDocument());
  if (!fields.IsValid()) return -1;
  // A save asks all fields at once; few have moved since they were last seen.
  if (index_ >= 0 && index_ < fields.GetCount() && fields.GetAt(index_) == field_) return index_;
  GAArrayIterator element(fields);
  for (GAObject candidate; element.Next(candidate);) {
    if (candidate == field_) return element.GetIndex();
  }
  return -1;
}

GADict GOCachedFieldDict::GetFieldByIndex() const {
  const GAArray fields = index_ < 0 ? GAArray() : GetFieldsArray(GetDocument());
  // An index of 5 in a list that now has 5 entries gives an empty handle.
  if (!fields.IsValid() || index_ >= fields.GetCount()) return {};
  const GAObject field = fields.GetAt(index_);
  return field.Is(kGADict) ? GADict::FromObject(field) : GADict();
}
