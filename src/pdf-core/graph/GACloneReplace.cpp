#include "pdf-core/graph/GACloneReplace.h"

#include <utility>
#include <vector>

#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// A direct replacement can stand in one place only: every use gets its own copy.
GAObject UseReplacement(GAObject replacement) {
  if (!replacement.IsIndirect() && !replacement.IsNull()) {
    GAShallowCloneStrategy strategy;
    replacement.ReplaceWithCopy(strategy, replacement.GetDoc());
  }
  return replacement;
}

// A container whose members are being looked at.
struct Frame {
  struct Member {
    GInternedName key;
    std::int32_t index;
    GAObject value;
  };
  GAObject container;
  std::vector<Member> members;
  std::size_t next = 0;
  std::vector<Member> changed;
};

Frame Open(const GAObject& container) {
  Frame frame{container, {}, 0, {}};
  GAObject value;
  if (container.Is(kGAArray)) {
    GAArrayIterator members(GAArray::FromObject(container));
    while (members.Next(value)) frame.members.push_back({{}, members.GetIndex(), value});
  } else {
    GADictIterator entries(container.Is(kGAStream) ? GAStream::FromObject(container).GetDict()
                                                   : GADict::FromObject(container));
    GInternedName key;
    while (entries.Next(key, value)) frame.members.push_back({key, 0, value});
  }
  return frame;
}

GAObject CopyWithChanges(const Frame& frame) {
  GAObject copy = frame.container;
  GAShallowCloneStrategy strategy;
  copy.ReplaceWithCopy(strategy, copy.GetDoc());
  for (const Frame::Member& member : frame.changed) {
    if (copy.Is(kGAArray)) {
      GAArray::FromObject(copy).SetAt(member.index, member.value);
    } else {
      (copy.Is(kGAStream) ? GAStream::FromObject(copy).GetDict() : GADict::FromObject(copy))
          .Put(member.key, member.value);
    }
  }
  return copy;
}

// Depth first with a list of its own: references may form chains of any length, and rings. What was seen before is
// replaced if a copy of it exists by now, else taken as it is.
GAObject Apply(const GAObject& object, GAReplacementMap& replacements, std::unordered_set<GAObject>& seen) {
  if (replacements.empty()) return object;
  std::vector<Frame> frames;
  GAObject result = object;
  const auto enter = [&](GAObject& value) {  // true when the value is settled
    const auto found = replacements.find(value);
    if (found != replacements.end()) {
      value = UseReplacement(found->second);
      return true;
    }
    if (!value.Is(kGAArray | kGADict | kGAStream) || !seen.insert(value).second) return true;
    frames.push_back(Open(value));
    return false;
  };
  if (enter(result)) return result;
  while (!frames.empty()) {
    Frame& frame = frames.back();
    if (frame.next < frame.members.size()) {
      Frame::Member member = frame.members[frame.next++];
      const GAObject before = member.value;
      const std::size_t depth = frames.size();
      if (enter(member.value) && !(member.value == before)) frames[depth - 1].changed.push_back(member);
      continue;
    }
    const GAObject container = frame.container;
    GAObject value = container;
    if (!frame.changed.empty()) {
      value = CopyWithChanges(frame);
      replacements.emplace(container, value);
    }
    frames.pop_back();
    if (frames.empty()) {
      result = value;
    } else if (!(value == container)) {
      Frame::Member member = frames.back().members[frames.back().next - 1];
      member.value = value;
      frames.back().changed.push_back(member);
    }
  }
  return result;
}

}  // namespace

GAObject GADeepCloneReplaceStrategy::GetObjectReplacement(const GAObject& element) {
  const auto found = replacements_.find(element);
  return found == replacements_.end() ? GAObject(GANull()) : UseReplacement(found->second);
}

GAObject GAApplyReplacements(const GAObject& object, GAReplacementMap& replacements) {
  std::unordered_set<GAObject> seen;
  return Apply(object, replacements, seen);
}

bool GAShallowCloneReplaceStrategy::FindClone(const GAObject& source, GAObject& copy) {
  const auto found = replacements_.find(source);
  if (found == replacements_.end()) return GACloneStrategy::FindClone(source, copy);
  copy = found->second;
  return true;
}

std::int32_t GAShallowCloneReplaceStrategy::GetObjectAction(const GAObject& element) {
  if (replacements_.size() != knownSize_) seen_.clear();
  knownSize_ = kUnknownSize;  // a walk that fails has not seen all below what it has seen
  const GAObject result = Apply(element, replacements_, seen_);
  knownSize_ = replacements_.size();
  if (result == element) {
    lastShared_ = element;
    return kGAShare;
  }
  local_[element] = result;
  return kGAReplace;
}

void GAShallowCloneReplaceStrategy::AddMapping(const GAObject& source, const GAObject& copy) {
  GAObject known;
  if (FindClone(source, known) && known.GetDoc() == copy.GetDoc()) return;
  GACloneStrategy::AddMapping(source, copy);
  if (!replacements_.insert_or_assign(source, copy).second) return;
  // The new key changes nothing that was seen unless something there leads to it. Only its container leads to a direct
  // member, and that is a key already.
  const bool isMember = source == lastShared_ && source.IsDirect();
  if (knownSize_ != kUnknownSize && (isMember || !seen_.contains(source))) ++knownSize_;
}
