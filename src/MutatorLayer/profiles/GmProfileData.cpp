/*
 * Reads and changes the data of a profile, as numbered old keys and as categories with a switch
 * and an array of items. Both go through KeyOf, which turns the number into the name of an entry
 * in data_. Reads answer empty when the profile is not valid. Public setters stamp after a change,
 * but making a category or its items on request leaves the stamp to the caller.
 */
#include "MutatorLayer/profiles/GmProfile.h"

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GInternedName GmProfile::KeyOf(std::int32_t number) { return GInternedName(GBuffer::FromLong(number)); }

bool GmProfile::GetOldKeyText(std::int32_t key, GString& text) const {
  text.Clear();
  return valid_ && GADictGetText(data_, KeyOf(key), text);
}

GString GmProfile::GetOldKeyString(std::int32_t key) const {
  GString text;
  GetOldKeyText(key, text);
  return text;
}

void GmProfile::SetOldKeyString(std::int32_t key, const GString& text) {
  if (valid_ && GADictSetText(data_, KeyOf(key), text)) Touch();
}

bool GmProfile::GetOldKeyBytes(std::int32_t key, GBuffer& bytes) const {
  bytes.Clear();
  return valid_ && GADictGetBytes(data_, KeyOf(key), bytes);
}

GBuffer GmProfile::GetOldKeyBytes(std::int32_t key) const {
  GBuffer bytes;
  GetOldKeyBytes(key, bytes);
  return bytes;
}

void GmProfile::SetOldKeyBytes(std::int32_t key, const GBuffer& bytes) {
  if (valid_ && data_.PutStringIfChanged(KeyOf(key), bytes)) Touch();
}

bool GmProfile::GetOldKeyObject(std::int32_t key, GAObject& object) const {
  const bool isThere = HasOldKey(key);
  object = isThere ? data_.Get(KeyOf(key)) : GANull();
  return isThere;
}

// Compares nothing, unlike the setters for text and bytes, so storing the same object again stamps
// too.
void GmProfile::SetOldKeyObject(std::int32_t key, const GAObject& object) {
  if (!valid_) return;
  GAObject stored = object.IsNull() ? GANull() : object;
  stored.CopyIntoDoc(root_.GetDoc());  // a direct one may have a place already
  data_.Put(KeyOf(key), stored);
  Touch();
}

bool GmProfile::HasOldKey(std::int32_t key) const { return valid_ && data_.Contains(KeyOf(key)); }

void GmProfile::RemoveOldKey(std::int32_t key) {
  if (!HasOldKey(key)) return;
  data_.Remove(KeyOf(key));
  Touch();
}

GADict GmProfile::GetCategory(std::int32_t category, bool create) const {
  if (!valid_) return GADict();
  const GInternedName key = KeyOf(category);
  if (!data_.Get(key).Is(kGADict)) {
    if (!create) return GADict();
    // A new category starts switched off, and is written into the document although the method is
    // const.
    const GADict made(root_.GetDoc());
    made.PutStringIfChanged("On"_name, GBuffer("0"));
    data_.Put(key, made);
  }
  return data_.GetDict(key);
}

GAObject GmProfile::GetCategoryItems(std::int32_t category, bool create) const {
  const GADict dict = GetCategory(category, create);
  if (!dict.IsValid()) return GANull();
  if (!dict.Get("Items"_name).Is(kGAArray)) {
    if (!create) return GANull();
    dict.Put("Items"_name, GAArray(root_.GetDoc()));
  }
  return dict.Get("Items"_name);
}

void GmProfile::SetCategoryItems(std::int32_t category, const GAObject& items) {
  // With null items no category is made just to have its items taken away.
  const GADict dict = GetCategory(category, !items.IsNull());
  if (!dict.IsValid()) return;
  if (!items.Is(kGAArray)) {
    if (dict.Get("Items"_name).IsNull()) return;
    dict.Remove("Items"_name);
  } else if (dict.Get("Items"_name) != items) {
    GAObject copy = items;
    copy.CopyIntoDoc(root_.GetDoc());
    dict.Put("Items"_name, copy);
  }
  // Reached also with the array that is stored already, which the caller may have changed in
  // place.
  Touch();
}

bool GmProfile::IsCategoryOn(std::int32_t category) const {
  const GADict dict = GetCategory(category);
  GString on;
  // Just the number 1 means on: a missing entry or a 2 reads as off.
  return dict.IsValid() && GADictGetText(dict, "On"_name, on) && on.ToLong() == 1;
}

void GmProfile::SetCategoryOn(std::int32_t category, bool on) {
  // Switching off a category that does not exist ends here, so it is not created.
  if (!valid_ || IsCategoryOn(category) == on) return;
  GetCategory(category, true).PutStringIfChanged("On"_name, GBuffer(on ? "1" : "0"));
  Touch();
}

GTable<GInternedName> GmProfile::GetDataKeys() const {
  GTable<GInternedName> keys;
  if (!valid_) return keys;
  GADictIterator walk(data_);
  for (GInternedName key; walk.NextKey(key);) keys.Append(key);
  return keys;
}

void GmProfile::RemoveCategoriesExcept(const GRangeSet& kept) {
  // GetDataKeys returns a table of its own, so removing entries does not disturb a walk over
  // data_.
  for (const GInternedName& key : GetDataKeys()) {
    if (!kept.Contains(key.GetText().ToLong())) data_.Remove(key);
  }
}

void GmProfile::ClearData() {
  if (!valid_ || data_.GetCount() == 0) return;
  RemoveContent();
  Touch();
}
