/*
 * Gives access to a document's layers, membership dictionaries and configurations, making one
 * object for each dictionary on first request. Both constructors see to it that the list of layers
 * and the default configuration exist before ReadConfigs runs, since that takes the default one
 * for granted and puts it first. Adding a layer changes the list before the configurations,
 * because their order may be filled from that list. The maps keep their objects when layers are
 * removed, so pointers handed out earlier stay valid.
 */
#include "PDFObjectLayer/layers/GOOCProperties.h"

#include "BasicFrameworkCoreLayer/core/GRegEx.h"
#include "BasicFrameworkCoreLayer/text/GFoldCase.h"
#include "PDFObjectLayer/core/GOException.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GATakeOwnArray.h"

GOOCProperties::GOOCProperties(const GADoc& doc) : dictionary_(doc, kGAIndirect) {
  doc.GetRoot().Put("OCProperties"_name, dictionary_);
  dictionary_.Put("OCGs"_name, GAArray(doc));
  CreateDefaultConfigDict();
  ReadConfigs();
}

GOOCProperties::GOOCProperties(const GADict& dictionary) : dictionary_(dictionary) {
  try {
    const GAKeepModifiedScope scope(dictionary.GetDoc());
    if (!dictionary.Get("OCGs"_name).Is(kGAArray)) dictionary.Put("OCGs"_name, GAArray(dictionary.GetDoc()));
    // Counted once the array is sure to be there, so a file without a list counts as empty. The
    // other constructor leaves this false, which makes new properties without a layer count as
    // having become empty.
    wasEmpty_ = GetGroupCount() == 0;
    if (!dictionary.Get("D"_name).Is(kGADict)) CreateDefaultConfigDict();
  } catch (const GAException&) {
    throw GOSimpleException(GOCode::kDefaultConfigMissing);
  }
  // Outside the try block, so what is thrown here reaches the caller unchanged.
  ReadConfigs();
}

GOOCProperties::~GOOCProperties() = default;

void GOOCProperties::CreateDefaultConfigDict() const {
  const GADoc doc = dictionary_.GetDoc();
  const GADict config(doc, kGAIndirect);
  config.Put("Name"_name, GAString(doc, GString("Default")));
  dictionary_.Put("D"_name, config);
}

void GOOCProperties::ReadConfigs() {
  configs_.push_back(std::make_unique<GOOCConfigDict>(*this, dictionary_.GetDict("D"_name)));
  const auto list = GAFind<GAArray>(dictionary_, "Configs"_name);
  for (std::int32_t i = 0; list && i < list->GetCount(); ++i) {
    // Entries that are no dictionaries are skipped, so positions may differ: with a dictionary, a
    // number and a dictionary in Configs, the last one is configs_[2], after the default one and
    // the first.
    if (const auto config = GAFind<GADict>(*list, i)) {
      configs_.push_back(std::make_unique<GOOCConfigDict>(*this, *config));
    }
  }
}

bool GOOCProperties::RemoveAlternateConfigs() {
  // Destroys the other configurations; references to them from GetConfigs end here, while the
  // default one keeps its address.
  configs_.resize(1);
  if (!dictionary_.Contains("Configs"_name)) return false;
  dictionary_.Remove("Configs"_name);
  return true;
}

// Groups.

std::int32_t GOOCProperties::GetGroupCount() const {
  const GAObject groups = dictionary_.Get("OCGs"_name);
  return groups.Is(kGAArray) ? GAArray::FromObject(groups).GetCount() : 0;
}

GTable<GOOCGroup*> GOOCProperties::GetGroupsFromObject(const GAObject& list) {
  GTable<GOOCGroup*> groups;
  if (!list.Is(kGAArray)) return groups;
  const GAArray array = GAArray::FromObject(list);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    // A layer that is listed twice comes twice.
    if (GOOCGroup* group = GetGroup(array.GetAt(i))) groups.Append(group);
  }
  return groups;
}

GOOCGroup* GOOCProperties::GetGroup(const GAObject& object) {
  // Checked before the map is touched, because operator[] adds an entry, and GetGroupBase would
  // then find a null one for this object.
  if (!object.Is(kGADict)) return nullptr;
  std::unique_ptr<GOOCGroup>& group = groups_[object];
  if (!group) group = std::make_unique<GOOCGroup>(*this, GADict::FromObject(object));
  return group.get();
}

GOOCMemberDict& GOOCProperties::GetMemberDict(const GADict& dictionary) {
  const auto known = memberDicts_.find(dictionary);
  if (known != memberDicts_.end()) return *known->second;
  // Made before the map gets its entry: the constructor reads the dictionary, and if it threw, a
  // null entry would be left for the next call to dereference.
  auto made = std::make_unique<GOOCMemberDict>(*this, dictionary);
  return *(memberDicts_[dictionary] = std::move(made));
}

GOOCGroupBase* GOOCProperties::GetGroupBase(const GAObject& object) {
  // What is already known needs no type. A listed layer whose dictionary lacks one is thus found
  // here once GetGroup has seen it.
  if (const auto known = groups_.find(object); known != groups_.end()) return known->second.get();
  if (const auto known = memberDicts_.find(object); known != memberDicts_.end()) return known->second.get();
  if (!object.Is(kGADict)) return nullptr;
  const GADict dict = GADict::FromObject(object);
  const GAObject type = dict.Get("Type"_name);
  if (!type.Is(kGAName)) return nullptr;
  if (GAName::FromObject(type).Equals("OCG"_name)) return GetGroup(object);
  if (GAName::FromObject(type).Equals("OCMD"_name)) return &GetMemberDict(dict);
  return nullptr;
}

GOOCGroup* GOOCProperties::FindGroupByName(const GString& name, bool create) {
  // The first layer with exactly this name wins; case matters, and later ones of the same name are
  // not reached.
  for (GOOCGroup* group : GetGroups()) {
    if (group->GetName() == name) return group;
  }
  return create ? &CreateGroup(name, true) : nullptr;
}

GTable<GOOCGroup*> GOOCProperties::FindGroupsByName(const NamePattern& pattern) {
  const auto fold = [&](const GString& text) { return pattern.ignoreCase ? GFoldCase(text) : text; };
  const GString wanted = fold(pattern.text);
  const std::string expression = pattern.text.ToUTF8();
  const bool isExpression = pattern.regularExpression && !pattern.substring;
  const auto fits = [&](const GString& name) {
    // For a plain comparison both sides are folded, `wanted` once above and the name here.
    if (!isExpression) return pattern.substring ? fold(name).Find(wanted) >= 0 : fold(name) == wanted;
    // Alone at first: "*Cut*" is no expression, but would pass for one behind "(?i)".
    const GBuffer text(name.ToUTF8());
    return GRegExMatch(text, GBuffer(expression)) ||
           (pattern.ignoreCase && GRegExMatch(text, GBuffer("(?i)" + expression)));
  };
  GTable<GOOCGroup*> found;
  for (GOOCGroup* group : GetGroups()) {
    try {
      // Lists may also have the name that viewers make of UTF-8 without a mark.
      const std::optional<GString> shown = GAFind<GString>(group->GetDictionary(), "Name"_name);
      // With `invert` a layer is taken only if neither form of its name fits.
      if ((fits(group->GetName()) || (shown && fits(*shown))) != pattern.invert) found.Append(group);
    } catch (const GException&) {
      // Gives up what was found so far, too, so a pattern that fails selects nothing, even with
      // `invert`.
      return {};
    }
  }
  return found;
}

GOOCGroup& GOOCProperties::AddGroup(const GADict& dict, bool addToOrder) {
  GATakeOwnArray(dictionary_, "OCGs"_name).Append(dict);
  GOOCGroup& group = *GetGroup(dict);
  if (!addToOrder) return group;
  // PDF/A and PDF/X want each list of layers to hold all or none.
  const GTable<GOOCGroup*> unlisted = GetDefaultConfig().HasOrder() ? GTable<GOOCGroup*>{&group} : GetGroups();
  for (GOOCGroup* each : unlisted) GetDefaultConfig().AddToOrder(*each);
  for (std::size_t i = 1; i < configs_.size(); ++i) {
    // Other configurations without an order stay without one.
    if (configs_[i]->HasOrder()) configs_[i]->AddToOrder(group);
  }
  return group;
}

GOOCGroup& GOOCProperties::CreateGroup(const GString& name, bool addToOrder) {
  const GADoc doc = dictionary_.GetDoc();
  const GADict dict(doc, kGAIndirect);
  dict.Put("Type"_name, GAName(doc, "OCG"_name));
  dict.Put("Name"_name, GAString(doc, name));
  return AddGroup(dict, addToOrder);
}

void GOOCProperties::RemoveGroups(const GTable<GOOCGroup*>& groups) {
  std::unordered_set<GAObject> removed;
  for (const GOOCGroup* group : groups) removed.insert(group->GetDictionary());
  // The array stays even when it is empty, as AddGroup appends to it.
  GORemoveLayersFromEntry(removed, dictionary_, "OCGs"_name, false);
  for (const auto& config : configs_) config->RemoveGroups(groups);
}

GOOCMemberDict& GOOCProperties::CreateMemberDict() {
  const GADoc doc = dictionary_.GetDoc();
  const GADict dict(doc, kGAIndirect);
  dict.Put("Type"_name, GAName(doc, "OCMD"_name));
  // It names no layers yet, so its content is visible until a policy or an expression is set.
  return GetMemberDict(dict);
}
