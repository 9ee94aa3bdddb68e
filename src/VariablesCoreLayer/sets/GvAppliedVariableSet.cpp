#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"

#include <utility>

#include "VariablesCoreLayer/sets/GvVariableSet.h"

namespace {

constexpr std::int32_t kCollectionWillChange = 10;

GvAppliedVariableSet::CollectionFinder findCollection = nullptr;

std::unique_ptr<GvAppliedVariableSet>& TheAppliedSet() {
  static auto& applied = *new std::unique_ptr<GvAppliedVariableSet>;
  return applied;
}

}  // namespace

void GvAppliedVariableSet::CreateInstance() { TheAppliedSet() = std::make_unique<GvAppliedVariableSet>(); }
void GvAppliedVariableSet::DestroyInstance() { TheAppliedSet().reset(); }
GvAppliedVariableSet* GvAppliedVariableSet::GetInstance() { return TheAppliedSet().get(); }
void GvAppliedVariableSet::SetCollectionFinder(CollectionFinder finder) { findCollection = finder; }

void GvAppliedVariableSet::SetPath(const GPathName& path) {
  Drop();
  path_ = path;
}

void GvAppliedVariableSet::Drop() {
  // The collection may be gone; only the finder knows.
  if (std::exchange(collection_, nullptr) && findCollection) {
    if (GSubject* collection = findCollection(path_)) collection->Detach(*this);
  }
  set_.reset();
}

void GvAppliedVariableSet::UpdateWithMessage(GSubject&, std::int32_t message) {
  if (message == kCollectionWillChange) Drop();
}

std::shared_ptr<const GvVariableSet> GvAppliedVariableSet::GetVariableSet() {
  if (path_.IsEmpty() || (set_ && collection_)) return set_;
  const GFileIdentity identity = GFileIdentity::OfPath(path_);
  if (set_ && identity == identity_) return set_;
  auto set = std::make_shared<GvVariableSet>();
  GxfXmlPresetFileReaderWriter::ReadFile(path_, *set);
  if (!set->IsValid()) return set;  // the file may only have been out of reach
  identity_ = identity;
  collection_ = findCollection ? findCollection(path_) : nullptr;
  if (collection_) collection_->Attach(*this);
  return set_ = std::move(set);
}
