#include "PDFObjectLayer/document/GOActionChain.h"

#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "pdf-core/objects/GAFind.h"

GAObject GOActionsWithout(const GAObject& first, const std::function<bool(const GADict&)>& goes,
                          const GInternedName& entry) {
  std::vector<GADict> left;
  std::vector<GAObject> waiting{first};
  std::unordered_set<GAObject> met;
  bool isWhole = true;
  while (!waiting.empty()) {
    const GAObject at = waiting.back();
    waiting.pop_back();
    if (!at.Is(kGADict | kGAArray) || !met.insert(at).second) continue;
    if (const auto list = GAFind<GAArray>(at)) {
      for (std::int32_t i = list->GetCount(); i-- > 0;) waiting.push_back(list->GetAt(i));
      continue;
    }
    const GADict action = GADict::FromObject(at);
    waiting.push_back(action.Get("Next"_name));
    const bool stays = !goes(action);
    if (stays) left.push_back(action);
    if (!stays || action.Contains(entry)) isWhole = false;
  }
  if (isWhole) return first;
  GAObject rest = GANull();
  while (!left.empty()) {
    const GADict copy = GOCopyDict(left.back(), kGAIndirect);
    for (const GInternedName& key : {"Next"_name, entry}) {
      if (copy.Contains(key)) copy.Remove(key);
    }
    if (!rest.IsNull()) copy.Put("Next"_name, rest);
    rest = copy;
    left.pop_back();
  }
  return rest;
}
