/*
 * Counts or removes the actions of a document and collects the destination names in use, while a
 * walk visits its objects. ActionCode decides for both action visitors what an action is. Removal
 * has two stages: VisitArray and VisitDict take out the actions that no staying action follows and
 * leave the others in place, then EndDict overwrites those left with the content of their
 * follower. The order matters, because BecomeFollower looks only at direct followers and relies on
 * the ones behind them having been dealt with.
 */
#include "pdf-core/visitors/GAActionVisitors.h"

#include <numeric>
#include <optional>
#include <vector>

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
  // A known S is enough without a Type. An unknown one needs Type Action, since other dictionaries
  // have an S too, such as transparency groups.
  if (type == kGActionUnknown && !GAIsName(dict.Get("Type"_name), "Action"_name)) return std::nullopt;
  const std::int32_t named = type == kGActionNamed ? GetTypeOfName(dict.Get("N"_name)) : kGActionUnknown;
  return named != kGActionUnknown ? named : type;
}

// The type may stand at the kids.
bool IsField(const GADict& dict) {
  if (dict.Get("T"_name).Is(kGAString) && dict.Get("Kids"_name).Is(kGAArray)) return true;
  return dict.Get("FT"_name).Is(kGAName) || GAIsName(dict.Get("Subtype"_name), "Widget"_name);
}

// Resources may have the names of the entries for actions.
bool CanStartActions(const GADict& dict) {
  // A resource dictionary that lists a font under the name AA has none of these entries, so
  // RemoveOthers leaves it alone.
  return IsField(dict) || dict.Get("T"_name).Is(kGAString) || dict.Get("Type"_name).Is(kGAName) ||
         dict.Get("Subtype"_name).Is(kGAName);
}

// Makes one list of both forms of Next, a single object or an array, and an empty list where it is
// absent. The members are not checked here, so callers must test them.
std::vector<GAObject> GetNext(const GADict& action) {
  const GAObject next = action.Get("Next"_name);
  if (!next.Is(kGAArray)) return next.IsNull() ? std::vector<GAObject>() : std::vector{next};
  std::vector<GAObject> members;
  GAArrayIterator all(GAArray::FromObject(next));
  for (GAObject member; all.Next(member);) members.push_back(member);
  return members;
}

}  // namespace

std::int32_t GAVCountActionsByType::GetCount(std::int32_t type) const {
  return type >= 0 && type < kGActionTypeCount ? counts_[static_cast<std::size_t>(type)] : 0;
}

std::int32_t GAVCountActionsByType::GetTotal() const { return std::accumulate(counts_.begin(), counts_.end(), 0); }

void GAVCountActionsByType::VisitDict(const GADict& dict) {
  // Tested first, because ActionCode accepts a known S whatever the Type says.
  const GAObject declared = dict.Get("Type"_name);
  if (declared.Is(kGAName) && !GAIsName(declared, "Action"_name)) return;
  if (const auto type = ActionCode(dict)) ++counts_[static_cast<std::size_t>(*type)];
}

bool GAVRemoveActions::IsToRemove(const GAObject& value) const {
  if (!value.Is(kGADict)) return false;
  const auto type = ActionCode(GADict::FromObject(value));
  return type && types_.contains(*type);
}

bool GAVRemoveActions::Stays(const GAObject& value) const {
  return value.Is(kGADict) && ActionCode(GADict::FromObject(value)) && !IsToRemove(value);
}

// Whether an action that follows it, directly or behind others that go too, is to stay.
bool GAVRemoveActions::HasFollower(const GADict& action) const {
  constexpr std::size_t kMostActions = 100;  // they may follow each other in a ring
  // Searches breadth first while the list grows. If A and B go and C stays in the chain A, B, C,
  // the list is B, then B and C, and C gives true. After 100 entries without a find the answer is
  // false.
  std::vector<GAObject> waiting = GetNext(action);
  for (std::size_t at = 0; at < waiting.size() && at < kMostActions; ++at) {
    if (Stays(waiting[at])) return true;
    if (!waiting[at].Is(kGADict)) continue;
    const std::vector<GAObject> next = GetNext(GADict::FromObject(waiting[at]));
    waiting.insert(waiting.end(), next.begin(), next.end());
  }
  return false;
}

// Gives an action the content of the first that follows it; the others then follow that one.
void GAVRemoveActions::BecomeFollower(const GADict& action) const {
  // The action is rewritten in place, so whatever refers to it now leads to the follower. Without
  // a staying follower it is left as it is.
  std::vector<GAObject> followers = GetNext(action);
  std::erase_if(followers, [this](const GAObject& next) { return !Stays(next); });
  if (followers.empty()) return;
  const GADoc doc = action.GetDoc();
  const GADict first = GADict::FromObject(followers[0]);
  std::vector<std::pair<GInternedName, GAObject>> content;
  GADictIterator entries(first);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    value.CopyIntoDoc(doc);
    content.emplace_back(key, value);
  }
  // If A goes, its Next is B and C, and the Next of B is D, then A gets the content of B with D
  // and C as its Next. This Next is put last, over the one copied from B.
  if (followers.size() > 1) {
    const GAArray next(doc);
    std::vector<GAObject> all = GetNext(first);
    all.insert(all.end(), followers.begin() + 1, followers.end());
    for (GAObject& follower : all) {
      follower.CopyIntoDoc(doc);
      next.Append(follower);
    }
    content.emplace_back("Next"_name, next);
  }
  // Emptied only now that all content is gathered, as the follower may be held directly in the
  // Next of this very action.
  action.RemoveAll();
  for (const auto& [name, value] : content) action.Put(name, value);
}

void GAVRemoveActions::VisitArray(const GAArray& array) {
  // Runs backwards, so that a removal shifts only elements already seen. In a name tree with "a",
  // X, "b", Y, removing Y at 3 also takes "b" at 2, and the loop goes on with X at 1.
  for (std::int32_t i = array.GetCount(); i-- > 0;) {
    const GAObject value = array.GetAt(i);
    if (!IsToRemove(value)) continue;
    ++count_;
    // Stays in the array for EndDict to overwrite. A name tree gets no replacement, because the
    // name was that of the removed action.
    if (!isUnderNames_ && HasFollower(GADict::FromObject(value))) continue;
    array.RemoveAt(i);
    // A name that stayed would shift all pairs behind it.
    if (isUnderNames_ && array.GetAt(i - 1).Is(kGAString)) array.RemoveAt(--i);
  }
}

// Bookmarks, links and the catalog can say where they lead without an action.
void GAVRemoveActions::KeepDestination(const GADict& dict, const GInternedName& key, const GADict& action) {
  GAObject destination = action.Get("D"_name);
  if (destination.IsNull() || GetTypeOfName(action.Get("S"_name)) != kGActionGoTo) return;
  // OpenAction can itself hold a destination array, so the array takes the place of the action.
  // Bookmarks and links get a Dest entry instead, which may also be a name or a text.
  const bool isOpening = key == "OpenAction"_name && destination.Is(kGAArray);
  const bool isItem =
      key == "A"_name && (dict.Contains("Title"_name) || GAIsName(dict.Get("Subtype"_name), "Link"_name));
  if (!isOpening && !isItem) return;
  destination.CopyIntoDoc(dict.GetDoc());
  dict.Put(isOpening ? key : "Dest"_name, destination);
}

void GAVRemoveActions::RemoveOthers(const GADict& dict) {
  // The dictionary counts as one place, however many actions it holds. VisitDict calls this before
  // its own loop, so the entry is not counted again there.
  const auto remove = [&](const GInternedName& key) {
    if (!dict.Get(key).Is(kGADict)) return;
    dict.Remove(key);
    ++count_;
  };
  if (others_ != kNoOthers && CanStartActions(dict)) remove("AA"_name);
  if (others_ == kStartedByEventsOrFields && IsField(dict)) remove("A"_name);
}

void GAVRemoveActions::VisitDict(const GADict& dict) {
  RemoveOthers(dict);
  // Tells a dictionary that the loop empties from one that had no entries before it; only the
  // former may cost its holder the AA entry.
  const bool wasEmpty = dict.GetCount() == 0;
  GADictIterator entries(dict);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    if (!IsToRemove(value)) continue;
    ++count_;
    const GADict action = GADict::FromObject(value);
    // Counted but kept, since EndDict will turn it into its follower. KeepDestination is not
    // needed then, as the place still has an action.
    if (HasFollower(action)) continue;
    dict.Remove(key);
    KeepDestination(dict, key, action);
  }
  if (!wasEmpty && dict.GetCount() == 0) emptied_.insert(dict);
}

// By now nothing follows it but what is to stay.
void GAVRemoveActions::EndDict(const GADict& dict) {
  isUnderNames_ = false;
  // The holder drops its AA here and not in VisitDict, because the AA dictionary is emptied only
  // when the walk reaches it.
  if (emptied_.contains(dict.Get("AA"_name))) dict.Remove("AA"_name);
  if (IsToRemove(dict)) BecomeFollower(dict);
}

// Enters each name in both sets, as either form may be looked up in either place. Destinations
// given as arrays have no name and add nothing.
void GAVGetUsedDests::Add(const GAObject& destination) {
  if (destination.Is(kGAName)) {
    const GInternedName name = GAName::FromObject(destination).GetName();
    names_.insert(name);
    // Goes through a PDF string, so that the bytes of the name are decoded like those of a real
    // text and equal keys match.
    strings_.insert(GAString(destination.GetDoc(), GBuffer(name.View())).GetText());
  } else if (destination.Is(kGAString)) {
    const GAString text = GAString::FromObject(destination);
    names_.insert(GInternedName(text.GetBytes()));
    strings_.insert(text.GetText());
  }
}

void GAVGetUsedDests::VisitDict(const GADict& dict) {
  Add(dict.Get("Dest"_name));
  const std::int32_t type = GetTypeOfName(dict.Get("S"_name));
  if (type == kGActionGoTo || type == kGActionGoToR) Add(dict.Get("D"_name));
}
