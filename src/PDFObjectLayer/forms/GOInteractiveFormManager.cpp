/*
 * Keeps one field object for each listed dictionary that was asked for, and takes fields out of
 * the form. Two tables speed up the lookups: `made_` leads from a dictionary to its place in
 * `fields_`, `listing_` to its place in the form's own list. GetField uses both, and GetFields and
 * FindSignatureField build on it. RemoveWidgets calls RemoveFields for one level of the tree after
 * another and then tidies the catalog. Whatever erases from `fields_` must call ForgetPlaces,
 * since the places behind it shift.
 */
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"

#include <algorithm>

#include "pdf-core/objects/GARemoveElements.h"

namespace {

using Field = GSharedObject<GOInteractiveFormField>;

// Empty for a dictionary without a type.
Field MakeField(const GADict& dict, const Field& parent) {
  // Only the dictionary's own type counts; one that stands in a parent is not looked up.
  const GAObject type = dict.Get("FT"_name);
  if (!type.Is(kGAName)) return {};
  const GInternedName& name = GAName::FromObject(type).GetName();
  if (name == GOSignatureField::GetFieldTypeName()) return GMakeShared<GOSignatureField>(dict, parent);
  if (name == "Tx"_name) return GMakeShared<GOTextField>(dict, parent);
  return GMakeShared<GOInteractiveFormField>(dict, parent);
}

// A document is certified by the signature in a field. Without that, viewers would look for it in vain.
void RemoveCertificationIn(const GADict& catalog, const std::unordered_set<GAObject>& fields) {
  const GAObject entry = catalog.Get("Perms"_name);
  const GAObject signature = entry.Is(kGADict) ? GADict::FromObject(entry).Get("DocMDP"_name) : GAObject();
  const auto holdsIt = [&](const GAObject& field) { return GADict::FromObject(field).Get("V"_name) == signature; };
  // The test for a dictionary comes first, so that a missing certification is not matched with a
  // field that has no value.
  if (!signature.Is(kGADict) || std::ranges::none_of(fields, holdsIt)) return;
  GADict::FromObject(entry).Remove("DocMDP"_name);
  // Other permissions may stand beside this one; the entry goes only when it is empty.
  if (GADict::FromObject(entry).GetCount() == 0) catalog.Remove("Perms"_name);
}

}  // namespace

GSharedObject<GOInteractiveFormField> GOObjectFactory::GetFormField(const GADict& field) {
  return GetInteractiveFormManager(field.GetDoc())->GetField(field);
}

void GOInteractiveFormManager::Register() {
  GOObjectFactory::GetCreators().formManager = [](const GADoc& doc) {
    return std::unique_ptr<GODocumentObject>(std::make_unique<GOInteractiveFormManager>(doc));
  };
}

GOInteractiveFormManager::GOInteractiveFormManager(const GADoc& doc) : GAObjectCache(doc) {
  // Tells when a signature field was removed, and Receive then drops the object made for it.
  Subscribe(kGADidRemoveSignatureField);
}

Field GOInteractiveFormManager::FindField(const GADict& dict) const {
  // Adds only what was appended since the last call: with 5 fields and a count of 3, places 3 and
  // 4 are read. A field without a valid dictionary is counted but not entered.
  for (; madeCount_ < fields_.size(); ++madeCount_) {
    if (const GADict own = fields_[madeCount_]->GetDict(); own.IsValid()) made_.emplace(own, madeCount_);
  }
  const auto found = made_.find(dict);
  const Field field = found == made_.end() ? Field() : fields_[found->second];
  // While the cache is disabled, the table serves this one call.
  if (!IsEnabled()) ForgetPlaces();
  return field;
}

// Others edit the list, too: it is read again when its length or its end is another, or a field is not in its place.
std::int32_t GOInteractiveFormManager::FindListed(const GAObject& dict) {
  const GAArray list = GOCachedFieldDict::GetFieldsArray(GetDocument());
  const std::int32_t count = list.IsValid() ? list.GetCount() : 0;
  if (count == 0) return -1;
  const auto find = [&] {
    const auto found = listing_.places.find(dict);
    return found == listing_.places.end() ? -1 : found->second;
  };
  const GAObject last = list.GetAt(count - 1);
  // The quick path: same array, same length, same end. A place that was found is compared with the
  // array once more, since an edit may have moved the element; if it differs, the listing is built
  // anew. An end that is no dictionary is not compared.
  if (listing_.count == count && listing_.array == list && (listing_.last == last || !last.Is(kGADict))) {
    if (const std::int32_t place = find(); place < 0 || list.GetAt(place) == dict) return place;
  }
  Listing listing{list, last, count, {}};
  GAArrayIterator elements(list);
  for (GAObject element; elements.Next(element);) {
    // `emplace` keeps the first place of a dictionary that is listed twice.
    if (element.Is(kGADict)) listing.places.emplace(element, elements.GetIndex());
  }
  listing_ = std::move(listing);
  const std::int32_t place = find();
  if (!IsEnabled()) listing_ = {};
  return place;
}

void GOInteractiveFormManager::ForgetPlaces() const {
  made_.clear();
  madeCount_ = 0;
}

void GOInteractiveFormManager::OnEnabledChanged() {
  ForgetPlaces();
  listing_ = {};
}

// The fields above a dictionary that are fields themselves are made first; they are its parents.
Field GOInteractiveFormManager::GetField(const GADict& dict) {
  std::vector<GADict> missing;
  std::unordered_set<GAObject> seen;
  Field field;
  // Climbs until a field exists already, a dictionary is not listed, or one comes up again, which
  // ends a loop of parents. For "address.street" with neither made, `missing` holds street, then
  // address.
  for (GAObject at = dict; at.Is(kGADict) && FindListed(at) >= 0 && seen.insert(at).second;) {
    if ((field = FindField(GADict::FromObject(at)))) break;
    missing.push_back(GADict::FromObject(at));
    at = missing.back().Get("Parent"_name);
  }
  // Works from the back, so from the top down: address is made first and becomes the parent of
  // street. A dictionary without a type yields an empty field, and the one below it then has no
  // parent. The last one made is for `dict` itself.
  for (; !missing.empty(); missing.pop_back()) {
    if (!(field = MakeField(missing.back(), field))) continue;
    field->dict_.SuggestIndex(FindListed(missing.back()));
    AddField(field);
  }
  return field;
}

std::vector<Field> GOInteractiveFormManager::GetFields(const GInternedName& type, Selection selection) {
  std::vector<Field> result;
  const GAArray list = GOCachedFieldDict::GetFieldsArray(GetDocument());
  if (!list.IsValid()) return result;
  // Begins with a new listing: an element exchanged in the middle changes neither the length nor
  // the end, by which FindListed judges.
  listing_ = {};
  // Gives IsTerminal the table, so that it does not go through the whole list for each field.
  const auto isListed = [&](const GAObject& object) { return object.Is(kGADict) && FindListed(object) >= 0; };
  GAArrayIterator elements(list);
  for (GAObject element; elements.Next(element);) {
    if (!element.Is(kGADict)) continue;
    const GADict dict = GADict::FromObject(element);
    const GAObject fieldType = dict.Get("FT"_name);
    // Filtered before GetField, so that no objects are made for fields of other types, except as
    // parents.
    if (!fieldType.Is(kGAName) || !GAName::FromObject(fieldType).Equals(type)) continue;
    const Field field = GetField(dict);
    if (!field) continue;
    if (selection == kAll || field->IsTerminal(isListed) == (selection == kTerminal)) result.push_back(field);
  }
  return result;
}

GSharedObject<GOSignatureField> GOInteractiveFormManager::FindSignatureField(const GString& qualifiedName) {
  const std::vector<Field> fields = GetFields(GOSignatureField::GetFieldTypeName(), kTerminal);
  const auto found = std::find_if(fields.rbegin(), fields.rend(),
                                  [&](const Field& field) { return field->GetQualifiedName() == qualifiedName; });
  if (found == fields.rend()) return {};
  // The cast relies on MakeField, which makes this class for every dictionary of the signature
  // type.
  return GSharedObject<GOSignatureField>(static_cast<GOSignatureField*>(found->Get()));
}

void GOInteractiveFormManager::RemoveFields(const std::unordered_set<GAObject>& fields) {
  // Grouped by parent, so that each array of kids is cleaned once, however many of them go.
  std::unordered_map<GAObject, std::unordered_set<GAObject>> byParent;
  for (const GAObject& field : fields) {
    if (const GAObject above = GADict::FromObject(field).Get("Parent"_name); above.Is(kGADict))
      byParent[above].insert(field);
  }
  for (const auto& [above, gone] : byParent) {
    const GADict parent = GADict::FromObject(above);
    const GAObject kids = parent.Get("Kids"_name);
    if (!kids.Is(kGAArray)) continue;
    GARemoveElements(GAArray::FromObject(kids), gone);
    // RemoveWidgets takes the missing entry as the sign that the parent has lost its last kid.
    if (GAArray::FromObject(kids).GetCount() == 0) parent.Remove("Kids"_name);
  }
  std::unordered_set<GAObject> all = fields;
  // Gathers everything below the fields without recursion. A kid is followed only when it is new
  // in `all`, so a loop of kids ends.
  for (std::vector<GAObject> rest(fields.begin(), fields.end()); !rest.empty();) {
    const GAObject kids = GADict::FromObject(rest.back()).Get("Kids"_name);
    rest.pop_back();
    if (!kids.Is(kGAArray)) continue;
    GAArrayIterator elements(GAArray::FromObject(kids));
    for (GAObject kid; elements.Next(kid);) {
      if (kid.Is(kGADict) && all.insert(kid).second) rest.push_back(kid);
    }
    GAArray::FromObject(kids).RemoveAll();
  }
  // Must come before the list is edited: the fields are recognized by GetDict, which gives an
  // empty handle once the form no longer lists them.
  ForgetFields(all);
  const GADict form = GOCachedFieldDict::GetAcroForm(GetDocument());
  // The calculation order refers to fields as well and would otherwise keep removed ones.
  for (const GInternedName& key : {"Fields"_name, "CO"_name}) {
    const GAObject listed = form.IsValid() ? form.Get(key) : GAObject();
    if (listed.Is(kGAArray)) GARemoveElements(GAArray::FromObject(listed), all);
  }
}

void GOInteractiveFormManager::RemoveWidgets(std::unordered_set<GAObject> fields) {
  if (fields.empty()) return;
  std::unordered_set<GAObject> gone = fields;
  // Each round removes one level. If street was the only kid of address, the first round removes
  // street, the second address, and the loop ends when no parent is left without kids.
  while (!fields.empty()) {
    std::unordered_set<GAObject> parents;
    for (const GAObject& field : fields) {
      if (const GAObject above = GADict::FromObject(field).Get("Parent"_name); above.Is(kGADict)) parents.insert(above);
    }
    RemoveFields(fields);
    std::erase_if(parents, [&](const GAObject& above) {
      // In this order, a parent that still has kids is not marked as gone and can come up again in
      // a later round.
      return GADict::FromObject(above).Contains("Kids"_name) || !gone.insert(above).second;
    });
    fields = std::move(parents);
  }
  // `gone` includes the parents by now, as the signature may be the value of one of them.
  RemoveCertificationIn(GetDocument().GetRoot(), gone);
  // It tells of all fields once more, with their values, and some viewers make the whole form from it.
  const GADict form = GOCachedFieldDict::GetAcroForm(GetDocument());
  if (!form.IsValid() || !form.Contains("XFA"_name)) return;
  form.Remove("XFA"_name);
  // The flag asks viewers to render the pages from the XFA data, which has just been removed.
  const GADict catalog = GetDocument().GetRoot();
  if (catalog.Contains("NeedsRendering"_name)) catalog.Remove("NeedsRendering"_name);
}

void GOInteractiveFormManager::PurgeUnusedFields() {
  ForgetPlaces();
  // From the end: a field holds its parent, which was made before it.
  for (std::size_t i = fields_.size(); i-- > 0;) {
    if (fields_[i]->GetRefCount() == 1) fields_.erase(fields_.begin() + static_cast<std::ptrdiff_t>(i));
  }
}

std::int32_t GOInteractiveFormManager::GetSigFlags(const GADoc& doc) {
  const GADict form = GOCachedFieldDict::GetAcroForm(doc);
  const GAObject flags = form.IsValid() ? form.Get("SigFlags"_name) : GAObject();
  return flags.Is(kGANumber) ? GANumber::FromObject(flags).GetInteger() : 0;
}

void GOInteractiveFormManager::SetSigFlags(const GADoc& doc, std::int32_t flags) {
  GADict form = GOCachedFieldDict::GetAcroForm(doc);
  // The assignment within the call keeps the new dictionary in `form` for the next line.
  if (!form.IsValid()) doc.GetRoot().Put("AcroForm"_name, form = GADict(doc, kGAIndirect));
  form.Put("SigFlags"_name, GANumber(doc, flags));
}

bool GOInteractiveFormManager::IsListedField(const GADoc& doc, const GAObject& field) {
  const GAArray fields = field.Is(kGADict) ? GOCachedFieldDict::GetFieldsArray(doc) : GAArray();
  if (!fields.IsValid()) return false;
  GAArrayIterator elements(fields, true);
  for (GAObject element; elements.Next(element);) {
    if (element == field) return true;
  }
  return false;
}

void GOInteractiveFormManager::ForgetFields(const std::unordered_set<GAObject>& dicts) {
  ForgetPlaces();
  // Lets go of the manager's handles only; whoever else holds such a field keeps the object.
  std::erase_if(fields_, [&](const Field& field) { return dicts.contains(field->GetDict()); });
}

void GOInteractiveFormManager::Receive(std::intptr_t, const GADocDigSignatureMessage& message) {
  ForgetFields({message.field});
}
