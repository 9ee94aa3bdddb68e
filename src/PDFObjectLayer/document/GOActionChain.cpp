/*
 * Takes chosen actions out of a chain linked by Next, without changing the originals. Cut follows
 * single actions forwards to the end of the row, then goes back over them, because what an action
 * becomes depends on what is left behind it. Lists and circles are flattened into one row by
 * ListActions instead. Results are noted in the shared rests, where later calls find them and stop
 * early.
 */
#include "PDFObjectLayer/document/GOActionChain.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "pdf-core/objects/GAFind.h"

namespace {

// In the order in which they run, each once.
std::vector<GADict> ListActions(const GAObject& first) {
  // A stack gives the order: list entries are pushed backwards so that the first is on top, and
  // Next goes on top of the entries still waiting. For [A, B] where A leads to C, the result is A,
  // C, B. The set of met objects ends circles.
  std::vector<GADict> actions;
  std::vector<GAObject> waiting{first};
  std::unordered_set<GAObject> met;
  while (!waiting.empty()) {
    const GAObject at = waiting.back();
    waiting.pop_back();
    if (!at.Is(kGADict | kGAArray) || !met.insert(at).second) continue;
    if (const auto list = GAFind<GAArray>(at)) {
      for (std::int32_t i = list->GetCount(); i-- > 0;) waiting.push_back(list->GetAt(i));
      continue;
    }
    actions.push_back(GADict::FromObject(at));
    waiting.push_back(actions.back().Get("Next"_name));
  }
  return actions;
}

class ActionCutter {
 public:
  ActionCutter(const std::function<bool(const GADict&)>& goes, GOActionRests& rests, const GInternedName& entry)
      : goes_(goes), rests_(rests), entry_(entry) {}

  GAObject Cut(const GAObject& first) {
    std::vector<GADict> row;
    std::unordered_set<GAObject> met;
    GAObject end = first;
    // Stops at whatever an earlier call has already settled, so that rows with a common end get
    // the same remainder.
    for (; end.Is(kGADict) && !rests_.contains(end); end = GetNext(row.back())) {
      if (!met.insert(end).second) return CutList(first);  // they go in a circle
      row.push_back(GADict::FromObject(end));
    }
    if (end.Is(kGAArray) && !rests_.contains(end)) {
      const auto wasMet = [&](const GADict& action) { return met.contains(action); };
      // A list that leads back into the row is a circle too, which the backward pass couldn't
      // resolve.
      if (std::ranges::any_of(ListActions(end), wasMet)) return CutList(first);
      CutList(end);
    }
    const auto known = rests_.find(end);
    GAObject rest = known == rests_.end() ? GANull() : known->second;
    // True as long as all that follows is unchanged; only then may an action stand for itself
    // instead of a copy.
    bool isWhole = known == rests_.end() || rest == end;
    // For A, B, C where B goes: C stays itself, B is answered by C, and A becomes a copy whose
    // Next is C.
    for (std::size_t i = row.size(); i-- > 0;) {
      const GADict& action = row[i];
      const bool stays = !goes_(action);
      if (isWhole && stays && !action.Contains(entry_)) {
        rest = action;
      } else {
        // Needed only at the first change from the end; from there on the rest is no longer the
        // original one.
        if (std::exchange(isWhole, false)) rest = Detach(rest);
        if (stays) rest = CopyBefore(action, rest);
      }
      rests_.insert_or_assign(action, rest);
    }
    // A list can follow an action, but not stand for one.
    if (rest.Is(kGAArray)) rest = rests_.insert_or_assign(first, Join(ListActions(rest))).first->second;
    return rest;
  }

 private:
  // Some programs write a list for a single one, too.
  static GAObject GetNext(const GADict& action) {
    const GAObject next = action.Get("Next"_name);
    const auto list = GAFind<GAArray>(next);
    return list && list->GetCount() == 1 ? list->GetAt(0) : next;
  }

  // Records a result for `first` alone, not for the single actions. With nothing to change,
  // `first` itself is the answer, even if it is a circle.
  GAObject CutList(const GAObject& first) {
    std::vector<GADict> left;
    bool isWhole = true;
    for (const GADict& action : ListActions(first)) {
      const bool stays = !goes_(action);
      if (stays) left.push_back(action);
      if (!stays || action.Contains(entry_)) isWhole = false;
    }
    return rests_.insert_or_assign(first, isWhole ? first : Join(left)).first->second;
  }

  // What lies in the action that it followed can't follow another.
  GAObject Detach(const GAObject& rest) const {
    // An indirect object can be referred to from several places, while a direct one belongs to its
    // container and has to be copied.
    if (rest.IsNull() || rest.IsIndirect()) return rest;
    return rest.Is(kGAArray) ? Join(ListActions(rest)) : GAObject(GOCopyDict(GADict::FromObject(rest), kGAIndirect));
  }

  GAObject Join(const std::vector<GADict>& actions) const {
    GAObject rest = GANull();
    // Built from the back, as each copy needs its follower: [A, B] gives a copy of B without Next,
    // then one of A that leads to it.
    for (std::size_t i = actions.size(); i-- > 0;) rest = CopyBefore(actions[i], rest);
    return rest;
  }

  GAObject CopyBefore(const GADict& action, const GAObject& rest) const {
    const GADict copy = GOCopyDict(action, kGAIndirect);
    for (const GInternedName& key : {"Next"_name, entry_}) {
      // The old Next has to go even if nothing follows, or the copy would still lead to the
      // removed actions.
      if (copy.Contains(key)) copy.Remove(key);
    }
    if (!rest.IsNull()) copy.Put("Next"_name, rest);
    return copy;
  }

  const std::function<bool(const GADict&)>& goes_;
  GOActionRests& rests_;
  const GInternedName& entry_;
};

}  // namespace

GAObject GOActionsWithout(const GAObject& first, const std::function<bool(const GADict&)>& goes, GOActionRests& rests,
                          const GInternedName& entry) {
  return ActionCutter(goes, rests, entry).Cut(first);
}
