#include "PDFObjectLayer/forms/GOCopiedFields.h"

#include <string>
#include <unordered_map>

#include "PDFObjectLayer/forms/GOCachedFieldDict.h"
#include "PDFObjectLayer/forms/GOFieldFonts.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GATakeOwnArray.h"

namespace {

bool IsWidget(const GADict& dict) { return GAIsName(dict.Get("Subtype"_name), "Widget"_name); }

std::vector<GADict> GetDicts(const GAObject& list) {
  std::vector<GADict> dicts;
  if (!list.Is(kGAArray)) return dicts;
  GAArrayIterator elements(GAArray::FromObject(list));
  for (GAObject element; elements.Next(element);) {
    if (element.Is(kGADict)) dicts.push_back(GADict::FromObject(element));
  }
  return dicts;
}

void CopyIfMissing(const GADict& source, const GInternedName& key, const GADict& target, const GInternedName& newKey,
                   GACloneStrategy& strategy) {
  GAObject value = source.Get(key);
  if (value.IsNull() || target.Contains(newKey)) return;
  strategy.ResetFirstMapping();
  value.ReplaceWithCopy(strategy, target.GetDoc());
  target.Put(newKey, value);
}
void CopyIfMissing(const GADict& source, const GInternedName& key, const GADict& target, GACloneStrategy& strategy) {
  CopyIfMissing(source, key, target, key, strategy);
}

// Viewers have the standard fonts, and know them by names such as "ZaDb".
bool IsStandardFont(const GADict& font) {
  return GAIsName(font.Get("Subtype"_name), "Type1"_name) && !font.Contains("FontDescriptor"_name);
}

// With another encoding, a font lacks letters that a field has, such as accented ones.
bool IsSameFont(const GADict& one, const GADict& other) {
  const GAObject name = one.Get("BaseFont"_name);
  if (!name.IsEquivalent(other.Get("BaseFont"_name))) return false;
  if (!IsStandardFont(one) || !IsStandardFont(other)) return one.IsEquivalent(other);
  const bool hasOwnSigns = GAIsName(name, "ZapfDingbats"_name) || GAIsName(name, "Symbol"_name);
  return hasOwnSigns || one.Get("Encoding"_name).IsEquivalent(other.Get("Encoding"_name));
}

// The new names of fonts whose own one is taken by another font.
using FontNames = std::unordered_map<std::string, std::string>;

// Programs count the fonts of each form from F1 on, and some list all fonts of the document there.
FontNames MergeFonts(const GADict& source, const std::unordered_set<std::string>& named, const GADict& target,
                     GACloneStrategy& strategy) {
  FontNames renamed;
  GADictIterator fonts(source);
  GInternedName key;
  for (GAObject entry; fonts.Next(key, entry);) {
    const auto font = GAFind<GADict>(entry);
    if (!font) continue;
    GInternedName name = key;
    const auto isTaken = [&] {
      const auto other = GAFind<GADict>(target, name);
      return other && !IsSameFont(*other, *font);
    };
    if (isTaken()) {
      if (!named.contains(std::string(key.View()))) continue;
      // A batch may have thousands: what the font is called itself leads to the right one at once.
      const auto base = GAFind<GAName>(*font, "BaseFont"_name);
      const std::string longer = std::string(key.View()) + "+" + std::string(base ? base->GetName().View() : "");
      name = GInternedName(longer);
      for (std::int32_t number = 1; isTaken(); ++number) name = GInternedName(longer + "+" + std::to_string(number));
      renamed.emplace(key.View(), name.View());
    }
    CopyIfMissing(source, key, target, name, strategy);
  }
  return renamed;
}

// Where both have a name, the target's resource stays, but for fonts that fields name.
FontNames MergeResources(const GADict& source, const std::unordered_set<std::string>& namedFonts, const GADict& target,
                         GACloneStrategy& strategy) {
  FontNames renamed;
  GADictIterator categories(source);
  GInternedName key;
  for (GAObject category; categories.Next(key, category);) {
    const GAObject own = target.Get(key);
    if (!category.Is(kGADict) || !own.Is(kGADict)) {
      CopyIfMissing(source, key, target, strategy);
      continue;
    }
    const GADict resources = GADict::FromObject(category);
    if (key == "Font"_name) {
      renamed = MergeFonts(resources, namedFonts, GADict::FromObject(own), strategy);
      continue;
    }
    GADictIterator names(resources);
    for (GInternedName name; names.NextKey(name);) CopyIfMissing(resources, name, GADict::FromObject(own), strategy);
  }
  return renamed;
}

// Names of fields at the top are those that must differ. What had one name is one field and stays so: the copies of a
// set of forms, and the buttons of a group, of which LaTeX lists only the first. Answers whether all names stayed.
bool MakeNamesUnique(const std::vector<GADict>& listed, const std::vector<GADict>& added) {
  const auto getName = [](const GADict& field, GString& name) {
    return !field.Contains("Parent"_name) && GADictGetText(field, "T"_name, name);
  };
  std::unordered_set<std::string> taken, all;
  GString name;
  for (const GADict& field : listed) {
    if (getName(field, name)) taken.insert(name.ToUTF8());
  }
  all = taken;
  for (const GADict& field : added) {
    if (getName(field, name)) all.insert(name.ToUTF8());
  }
  std::unordered_map<std::string, std::string> renamed;
  for (const GADict& field : added) {
    if (!getName(field, name) || !taken.contains(name.ToUTF8())) continue;
    std::string& unique = renamed[name.ToUTF8()];
    for (std::int32_t number = 1; unique.empty(); ++number) {
      const std::string next = name.ToUTF8() + "+" + std::to_string(number);
      if (all.insert(next).second) unique = next;
    }
    GADictSetText(field, "T"_name, GString::FromUTF8(unique));
  }
  return renamed.empty();
}

}  // namespace

GOCopiedFields::GOCopiedFields(const std::vector<GADict>& pages) {
  for (const GADict& page : pages) {
    for (const GADict& annotation : GetDicts(page.Get("Annots"_name))) {
      if (!IsWidget(annotation)) continue;
      for (GAObject at = annotation; at.Is(kGADict) && isField_.insert(at).second;) {
        at = fields_.emplace_back(GADict::FromObject(at)).Get("Parent"_name);
      }
    }
  }
}

bool GOCopiedFields::StaysBehind(const GADict& dict) const {
  if (isField_.contains(dict)) return false;
  if (dict.Contains("Subtype"_name)) return IsWidget(dict);
  return dict.Get("T"_name).Is(kGAString) &&
         (dict.Contains("FT"_name) || dict.Contains("Kids"_name) || dict.Contains("Parent"_name));
}

std::vector<GADict> GOCopiedFields::GetCopies(const std::vector<GADict>& fields, GACloneStrategy& strategy) const {
  std::vector<GADict> copies;
  for (const GADict& field : fields) {
    GAObject copy;
    if (isField_.contains(field) && strategy.FindClone(field, copy) && copy.Is(kGADict)) {
      copies.push_back(GADict::FromObject(copy));
    }
  }
  return copies;
}

void GOCopiedFields::Admit(const GADoc& source, const GADoc& target, GACloneStrategy& strategy) const {
  bool isWhole = true;
  for (const GADict& field : fields_) {
    GAObject copy;
    if (!field.Contains("Kids"_name) || !strategy.FindClone(field, copy) || !copy.Is(kGADict)) continue;
    const GAArray kids(target);
    const std::vector<GADict> all = GetDicts(field.Get("Kids"_name));
    for (const GADict& kid : GetCopies(all, strategy)) kids.Append(kid);
    isWhole = isWhole && kids.GetCount() == std::ssize(all);
    GADict::FromObject(copy).Put("Kids"_name, kids);
  }
  const GADict from = GOCachedFieldDict::GetAcroForm(source);
  if (fields_.empty() || !from.IsValid()) return;

  GADict form = GOCachedFieldDict::GetAcroForm(target);
  if (!form.IsValid()) target.GetRoot().Put("AcroForm"_name, form = GADict(target, kGAIndirect));
  if (!form.Get("Fields"_name).Is(kGAArray)) form.Put("Fields"_name, GAArray(target));
  const std::vector<GADict> listed = GetDicts(form.Get("Fields"_name));
  const std::vector<GADict> all = GetDicts(from.Get("Fields"_name)), added = GetCopies(all, strategy);
  const bool keepNames = MakeNamesUnique(listed, GetCopies(fields_, strategy));
  for (const GADict& field : added) form.GetArray("Fields"_name).Append(field);
  if (source == target) return;

  // Viewers work out sums for the fields of this list alone. The scripts know fields by their names: a sum of others,
  // or of some that stayed behind, would replace the right one.
  if (isWhole && keepNames && added.size() == all.size()) {
    const std::vector<GADict> calculated = GetCopies(GetDicts(from.Get("CO"_name)), strategy);
    for (const GADict& field : calculated) GATakeOwnArray(form, "CO"_name).Append(field);
  }

  FontNames renamed;
  if (from.Get("DR"_name).Is(kGADict) && form.Get("DR"_name).Is(kGADict)) {
    std::unordered_set<std::string> named;
    const auto note = [&](const std::string& name) { named.insert(name); };
    for (const GADict& field : fields_) GOVisitFieldFonts(field, note);
    GOVisitFieldFonts(from, note);
    GOGetOwnFonts(form);
    renamed = MergeResources(from.GetDict("DR"_name), named, form.GetDict("DR"_name), strategy);
  } else {
    CopyIfMissing(from, "DR"_name, form, strategy);
  }
  // What the form says holds for all its fields: those that are there must not change.
  for (const GInternedName& key : {"DA"_name, "Q"_name}) {
    if (listed.empty()) CopyIfMissing(from, key, form, strategy);
    if (renamed.empty() && form.Get(key).IsEquivalent(from.Get(key))) continue;
    for (const GADict& field : added) {
      if (field.Contains("Parent"_name)) continue;
      CopyIfMissing(from, key, field, strategy);
      if (key == "Q"_name && !field.Contains(key)) field.Put(key, GANumber(target, 0));
    }
  }
  if (!renamed.empty()) {
    for (const GADict& field : GetCopies(fields_, strategy)) {
      GOVisitFieldFonts(field, [&](std::string& name) {
        if (const auto found = renamed.find(name); found != renamed.end()) name = found->second;
      });
    }
  }
  if (bool needed; GADictGetBool(from, "NeedAppearances"_name, needed) && needed)
    GADictSetBool(form, "NeedAppearances"_name, true);
}
