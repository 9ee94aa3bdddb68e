#include "ReportDatabaseLayer/records/GrObjectPool.h"

namespace {

// The first objects of a page are found on nearly every page. So their identifiers, which nobody changes once they are
// resolved, are the same for all pages.
void ShareContentObjectID(GSharedObject<GrObjectID>& id) {
  constexpr std::size_t kMostPositions = 4096;
  static auto& shared = *new std::vector<GSharedObject<GrObjectID>>;
  const auto* content = id->As<GrContentObjectID>();
  const std::size_t position = content && content->GetPosition() >= 0 ? content->GetPosition() : kMostPositions;
  if (position >= kMostPositions) return;
  if (position >= shared.size()) shared.resize(position + 1);
  if (!shared[position]) shared[position] = id;
  id = shared[position];
}

}  // namespace

GrObjectPool::Index GrObjectPool::Find(const GrObjectID& id) const {
  while (index_.GetCount() < GetCount()) index_.Add(objects_[index_.GetCount()]->Hash());
  return index_.Find(id.Hash(), [&](Index known) { return objects_[known]->IsEqual(id); });
}

GrObjectPool::Index GrObjectPool::Intern(std::unique_ptr<GrObjectID> id) {
  if (const Index known = Find(*id); known != kNone) return known;
  objects_.push_back(GSharedObject<GrObjectID>(id.release()));
  return GetCount() - 1;
}

std::vector<GrObjectPool::Index> GrObjectPool::Rewrite(const Change& change) {
  // Built beside the old list, so that the indices of the records hold whatever is thrown.
  index_.Clear();
  GrObjectPool rewritten;
  rewritten.objects_.reserve(objects_.size());
  rewritten.index_.Reserve(GetCount());
  std::vector<Index> newIndices(objects_.size(), kNone);
  for (Index old = 0; old < GetCount(); ++old) {
    if (!change(objects_[old])) continue;
    newIndices[old] = rewritten.Find(*objects_[old]);
    if (newIndices[old] != kNone) continue;
    newIndices[old] = rewritten.GetCount();
    rewritten.objects_.push_back(objects_[old]);
  }
  objects_ = std::move(rewritten.objects_);
  return newIndices;
}

void GrObjectPool::Shrink() {
  for (GSharedObject<GrObjectID>& id : objects_) ShareContentObjectID(id);
  objects_.shrink_to_fit();
  index_.Clear();
  marks_ = std::vector<Marks::Mark>();
}
