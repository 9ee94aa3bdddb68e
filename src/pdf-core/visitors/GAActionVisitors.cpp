#include "pdf-core/visitors/GAActionVisitors.h"

#include <numeric>
#include <optional>

#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

std::int32_t GetTypeOfName(const GAObject& name) {
  return name.Is(kGAName) ? GActionTypeFromName(GAName::FromObject(name).GetName().GetText()) : kGActionUnknown;
}

// None for what is no action.
std::optional<std::int32_t> ActionCode(const GADict& dict) {
  const GAObject name = dict.Get("S"_name);
  // Elements of the structure may be named like actions, but refer to their parent.
  if (!name.Is(kGAName) || dict.Get("P"_name).Is(kGADict)) return std::nullopt;
  const std::int32_t type = GetTypeOfName(name);
  if (type == kGActionUnknown && !GAIsName(dict.Get("Type"_name), "Action"_name)) return std::nullopt;
  const std::int32_t named = type == kGActionNamed ? GetTypeOfName(dict.Get("N"_name)) : kGActionUnknown;
  return named != kGActionUnknown ? named : type;
}

}  // namespace

std::int32_t GAVCountActionsByType::GetCount(std::int32_t type) const {
  return type >= 0 && type < kGActionTypeCount ? counts_[static_cast<std::size_t>(type)] : 0;
}

std::int32_t GAVCountActionsByType::GetTotal() const { return std::accumulate(counts_.begin(), counts_.end(), 0); }

void GAVCountActionsByType::VisitDict(const GADict& dict) {
  const GAObject declared = dict.Get("Type"_name);
  if (declared.Is(kGAName) && !GAIsName(declared, "Action"_name)) return;
  if (const auto type = ActionCode(dict)) ++counts_[static_cast<std::size_t>(*type)];
}

bool GAVRemoveActions::IsToRemove(const GAObject& value) const {
  if (!value.Is(kGADict)) return false;
  const auto type = ActionCode(GADict::FromObject(value));
  return type && types_.contains(*type);
}

void GAVRemoveActions::VisitArray(const GAArray& array) {
  for (std::int32_t i = array.GetCount(); i-- > 0;) {
    if (!IsToRemove(array.GetAt(i))) continue;
    array.RemoveAt(i);
    ++count_;
    // A name that stayed would shift all pairs behind it.
    if (isUnderNames_ && array.GetAt(i - 1).Is(kGAString)) array.RemoveAt(--i);
  }
}

// Bookmarks, links and the catalog can say where they lead without an action.
void GAVRemoveActions::KeepDestination(const GADict& dict, const GInternedName& key, const GADict& action) {
  GAObject destination = action.Get("D"_name);
  if (destination.IsNull() || GetTypeOfName(action.Get("S"_name)) != kGActionGoTo) return;
  const bool isOpening = key == "OpenAction"_name && destination.Is(kGAArray);
  const bool isItem =
      key == "A"_name && (dict.Contains("Title"_name) || GAIsName(dict.Get("Subtype"_name), "Link"_name));
  if (!isOpening && !isItem) return;
  destination.CopyIntoDoc(dict.GetDoc());
  dict.Put(isOpening ? key : "Dest"_name, destination);
}

void GAVRemoveActions::VisitDict(const GADict& dict) {
  GADictIterator entries(dict);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    if (!IsToRemove(value)) continue;
    dict.Remove(key);
    KeepDestination(dict, key, GADict::FromObject(value));
    ++count_;
  }
}

void GAVGetUsedDests::Add(const GAObject& destination) {
  if (destination.Is(kGAName)) names_.insert(GAName::FromObject(destination).GetName());
  if (destination.Is(kGAString)) strings_.insert(GAString::FromObject(destination).GetText());
}

void GAVGetUsedDests::VisitDict(const GADict& dict) {
  Add(dict.Get("Dest"_name));
  const std::int32_t type = GetTypeOfName(dict.Get("S"_name));
  if (type == kGActionGoTo || type == kGActionGoToR) Add(dict.Get("D"_name));
}
