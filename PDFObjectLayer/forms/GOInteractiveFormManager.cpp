/*
 * Keeps the objects that stand for the form fields of a document and makes them on demand.
 * MakeField does the central work: it climbs from a dictionary to the nearest field already known,
 * then makes the missing ones from the top down, so that each gets its parent. GetField uses it
 * for one dictionary and GetFields for all of a type. An object leaves the table when its field is
 * removed, here or as told by a signal, or when a purge finds that nothing else holds it.
 */
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace {

using Field = GSharedObject<GOInteractiveFormField>;

// The fields above a dictionary that are fields themselves are made first; they are its parents.
template <class IsListed, class Find, class Keep>
Field MakeField(const GADict& dict, const IsListed& isListed, const Find& find, const Keep& keep) {
  std::vector<GADict> missing;
  std::unordered_set<GAObject> seen;
  Field field;
  // The climb ends at a known field, at a dictionary that is not listed or at one seen before. The
  // last case keeps a loop of Parent entries from running forever.
  for (GAObject at = dict; at.Is(kGADict) && isListed(at) && seen.insert(at).second;) {
    if ((field = find(at))) break;
    missing.push_back(GADict::FromObject(at));
    at = missing.back().Get("Parent"_name);
  }
  // The topmost dictionary is at the back. For c below b below a, with only a known, missing holds
  // c and b: b is made with parent a, then c with parent b.
  for (; !missing.empty(); missing.pop_back()) {
    const GADict& next = missing.back();
    const GAObject type = next.Get("FT"_name);
    if (!type.Is(kGAName)) {
      // A dictionary without a type of its own gets no object, and the next one below it is made
      // without a parent. If it is the dictionary asked for, the result is empty.
      field.Reset();
      continue;
    }
    const GInternedName& name = GAName::FromObject(type).GetName();
    if (name == GOSignatureField::GetFieldTypeName()) {
      field = GMakeShared<GOSignatureField>(next, field);
    } else if (name == "Tx"_name) {
      field = GMakeShared<GOTextField>(next, field);
    } else {
      field = GMakeShared<GOInteractiveFormField>(next, field);
    }
    keep(next, field);
  }
  return field;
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

GOInteractiveFormManager::GOInteractiveFormManager(const GADoc& doc) : doc_(doc) {
  // The signal also comes when the code that removes the field works on the dictionaries; Receive
  // then drops the object.
  Subscribe(kGADidRemoveSignatureField);
}

Field GOInteractiveFormManager::FindField(const GADict& dict) const {
  const auto found =
      std::find_if(fields_.begin(), fields_.end(), [&](const Field& field) { return field->GetDict() == dict; });
  return found == fields_.end() ? Field() : *found;
}

// Each step of the climb goes through the list and the table from the start, which is acceptable
// for one field. GetFields uses hash tables instead.
Field GOInteractiveFormManager::GetField(const GADict& dict) {
  return MakeField(
      dict, [&](const GAObject& object) { return IsListedField(doc_, object); },
      [&](const GAObject& object) { return FindField(GADict::FromObject(object)); },
      [&](const GADict&, const Field& made) { AddField(made); });
}

std::vector<Field> GOInteractiveFormManager::GetFields(const GInternedName& type, Selection selection) {
  std::vector<Field> result;
  const GAArray list = GOCachedFieldDict::GetFieldsArray(doc_);
  if (!list.IsValid()) return result;
  // Forms have thousands of fields: each is looked up in constant time.
  std::vector<GADict> ofType;
  // Maps each dictionary to its index in the list; of duplicates the first index stays.
  std::unordered_map<GAObject, std::int32_t> listed;
  GAArrayIterator elements(list);
  for (GAObject element; elements.Next(element);) {
    if (!element.Is(kGADict)) continue;
    listed.emplace(element, elements.GetIndex());
    const GADict dict = GADict::FromObject(element);
    // Only the dictionary's own FT counts, so a field that inherits its type from its parent is
    // not in the result.
    const GAObject fieldType = dict.Get("FT"_name);
    if (fieldType.Is(kGAName) && GAName::FromObject(fieldType).Equals(type)) ofType.push_back(dict);
  }
  std::unordered_map<GAObject, Field> known;
  for (const Field& field : fields_) {
    // A field whose dictionary is no longer valid can't be matched with the list.
    if (const GADict dict = field->GetDict(); dict.IsValid()) known.emplace(dict, field);
  }
  const auto isListed = [&](const GAObject& object) { return listed.count(object) != 0; };
  for (const GADict& dict : ofType) {
    const Field field = MakeField(
        dict, isListed,
        [&](const GAObject& object) {
          const auto found = known.find(object);
          return found == known.end() ? Field() : found->second;
        },
        [&](const GADict& made, const Field& value) {
          // Must be known at once, or the next field below the same parent would get a second
          // parent object.
          known.emplace(made, value);
          // The index is there for certain, since MakeField makes objects for listed dictionaries
          // only.
          value->dict_.SuggestIndex(listed.at(made));
          AddField(value);
        });
    if (!field) continue;
    // Apart from kAll, a field is taken if being terminal agrees with the selection: kTerminal
    // takes the terminal ones, the other choice those that are not.
    if (selection == kAll || field->IsTerminal(isListed) == (selection == kTerminal)) result.push_back(field);
  }
  return result;
}

GSharedObject<GOSignatureField> GOInteractiveFormManager::FindSignatureField(const GString& qualifiedName) {
  const std::vector<Field> fields = GetFields(GOSignatureField::GetFieldTypeName(), kTerminal);
  // The search runs from the end, so of several fields with the same full name the last one is
  // found.
  const auto found = std::find_if(fields.rbegin(), fields.rend(),
                                  [&](const Field& field) { return field->GetQualifiedName() == qualifiedName; });
  if (found == fields.rend()) return {};
  // The cast relies on MakeField, which makes a GOSignatureField for each dictionary of this type.
  return GSharedObject<GOSignatureField>(static_cast<GOSignatureField*>(found->Get()));
}

void GOInteractiveFormManager::RemoveField(const GADict& dict) {
  if (const GAObject above = dict.Get("Parent"_name); above.Is(kGADict)) {
    const GADict parent = GADict::FromObject(above);
    if (const GAObject kids = parent.Get("Kids"_name); kids.Is(kGAArray)) {
      GAArray::FromObject(kids).Remove(dict);
      if (GAArray::FromObject(kids).GetCount() == 0) parent.Remove("Kids"_name);
    }
  }
  const GAArray listed = GOCachedFieldDict::GetFieldsArray(doc_);
  // Takes out the field with all that is below it, using a stack of its own instead of recursion.
  for (std::vector<GADict> rest{dict}; !rest.empty();) {
    const GADict next = rest.back();
    rest.pop_back();
    ForgetField(next);
    if (listed.IsValid()) listed.Remove(next);
    const GAObject kids = next.Get("Kids"_name);
    if (!kids.Is(kGAArray)) continue;
    GAArrayIterator elements(GAArray::FromObject(kids));
    for (GAObject kid; elements.Next(kid);) {
      if (kid.Is(kGADict)) rest.push_back(GADict::FromObject(kid));
    }
    // Done only after the kids are on the stack. It also ends loops, because a dictionary that is
    // reached again has no kids left.
    GAArray::FromObject(kids).RemoveAll();
  }
}

void GOInteractiveFormManager::PurgeUnusedFields() {
  // From the end: a field holds its parent, which was made before it.
  for (std::size_t i = fields_.size(); i-- > 0;) {
    // A count of 1 is the table's own reference. With a parent at 0 and its otherwise unused child
    // at 1, erasing the child releases the parent, and both go in one pass.
    if (fields_[i]->GetRefCount() == 1) fields_.erase(fields_.begin() + static_cast<std::ptrdiff_t>(i));
  }
}

// Gives 0 when there is no form or SigFlags is not a number.
std::int32_t GOInteractiveFormManager::GetSigFlags(const GADoc& doc) {
  const GADict form = GOCachedFieldDict::GetAcroForm(doc);
  const GAObject flags = form.IsValid() ? form.Get("SigFlags"_name) : GAObject();
  return flags.Is(kGANumber) ? GANumber::FromObject(flags).GetInteger() : 0;
}

void GOInteractiveFormManager::SetSigFlags(const GADoc& doc, std::int32_t flags) {
  GADict form = GOCachedFieldDict::GetAcroForm(doc);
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

// Only the table's reference is dropped; whoever else holds the object keeps it.
void GOInteractiveFormManager::ForgetField(const GADict& dict) {
  fields_.erase(
      std::remove_if(fields_.begin(), fields_.end(), [&](const Field& field) { return field->GetDict() == dict; }),
      fields_.end());
}

// Does nothing if RemoveField has already dropped the field.
void GOInteractiveFormManager::Receive(std::intptr_t, const GADocDigSignatureMessage& message) {
  ForgetField(message.field);
}
