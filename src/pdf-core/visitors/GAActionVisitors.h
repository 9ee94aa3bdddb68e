#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <unordered_set>
#include <utility>

#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/visitors/GActionTypes.h"

// Actions and destinations: visitors for GAObject::Traverse, to be asked after the walk. The type of an action is that
// of its "S"; a named action has the type of its "N" where that is one. Only a dictionary that says it is an action can
// be of the unknown type.

// Counts actions, but for dictionaries whose "Type" says that they are something else.
class GAVCountActionsByType final : public GAVisitor {
 public:
  std::int32_t GetCount(std::int32_t type) const;
  std::int32_t GetTotal() const;
  void VisitDict(const GADict& dict) override;

 private:
  std::array<std::int32_t, kGActionTypeCount> counts_{};
};

// Takes the actions of the given types out of the arrays and dictionaries that hold them; out of a name tree together
// with their names. An action that follows them and is to stay comes in their place, except in a name tree. Bookmarks
// and links go on leading to the place in the document that they had as an action. The dictionary "AA", for actions
// that events start, goes with the last of them.
class GAVRemoveActions final : public GAVisitor {
 public:
  // What goes whatever its type.
  enum Others { kNoOthers, kStartedByEvents, kStartedByEventsOrFields };
  explicit GAVRemoveActions(std::set<std::int32_t> types, Others others = kNoOthers)
      : types_(std::move(types)), others_(others) {}
  // Places that an action was taken from.
  std::int32_t GetCount() const { return count_; }

  void VisitArray(const GAArray& array) override;
  void VisitDict(const GADict& dict) override;
  void VisitDictKey(const GInternedName& key) override { isUnderNames_ = key == "Names"_name; }
  void VisitArrayIndex(std::int32_t) override { isUnderNames_ = false; }
  void EndDict(const GADict& dict) override;

 private:
  bool IsToRemove(const GAObject& value) const;
  bool Stays(const GAObject& value) const;
  bool HasFollower(const GADict& action) const;
  void BecomeFollower(const GADict& action) const;
  void RemoveOthers(const GADict& dict);
  static void KeepDestination(const GADict& dict, const GInternedName& key, const GADict& action);

  std::set<std::int32_t> types_;
  Others others_;
  std::int32_t count_ = 0;
  std::unordered_set<GAObject> emptied_;
  bool isUnderNames_ = false;  // the next object is the value of a "Names" entry
};

// Collects the named destinations that links, bookmarks and go-to actions lead to. Viewers look for a name in the name
// tree, too, and for a text in the catalog's dictionary.
class GAVGetUsedDests final : public GAVisitor {
 public:
  // Keys of the name tree "Dests", as texts.
  const std::unordered_set<GString>& GetUsedStrings() const { return strings_; }
  // Keys of the catalog's dictionary "Dests".
  const std::unordered_set<GInternedName>& GetUsedNames() const { return names_; }
  void VisitDict(const GADict& dict) override;

 private:
  void Add(const GAObject& destination);

  std::unordered_set<GString> strings_;
  std::unordered_set<GInternedName> names_;
};
