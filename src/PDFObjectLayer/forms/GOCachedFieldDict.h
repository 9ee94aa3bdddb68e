#pragma once

#include <cstdint>

#include "pdf-core/objects/GAObjectCache.h"

// The dictionary of a form field, kept across saves: a save replaces all objects of a document, so meanwhile the field
// is known by its place in the form's list of fields.
class GOCachedFieldDict final : public GAObjectCache {
 public:
  explicit GOCachedFieldDict(const GADict& field);
  // A new dictionary, which enters the form.
  explicit GOCachedFieldDict(const GADoc& doc);

  // Makes the form, too, when the document has none.
  static void AddFieldToAcroForm(const GADoc& doc, const GADict& field);
  // An empty handle when the document has no form.
  static GADict GetAcroForm(const GADoc& doc);
  // An empty handle when there is none.
  static GAArray GetFieldsArray(const GADoc& doc);

  // An empty handle when the form no longer lists the field.
  GADict GetFieldDict();
  // Who knows where the form lists the field spares the next save the search.
  void SuggestIndex(std::int32_t index) {
    if (field_.IsValid()) index_ = index;
  }

 private:
  void OnEnabledChanged() override;
  std::int32_t ComputeFieldIndex() const;
  GADict GetFieldByIndex() const;

  GADict field_;
  std::int32_t index_ = -1;
};
