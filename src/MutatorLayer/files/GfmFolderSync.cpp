/*
 * Brings part of the tree into agreement with the disk in small steps. A job checks its own node,
 * compares the folder's listing with the known children, then removes those the listing did not
 * name and sorts the rest. A known subfolder gets a job of its own, which must finish before the
 * parent goes on. When an entry changes, the links to it are renewed as well.
 */
#include "MutatorLayer/files/GfmFolderSync.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"
#include "MutatorLayer/files/GfmFileDatabase.h"

// At least one of the two entries must be given, since the path to watch comes from it.
GfmLinkRepair::GfmLinkRepair(GfmFileDatabase& database, const GfmEntry& old, const GfmEntry& fresh)
    : database_(database),
      watched_(old ? old : fresh),
      fresh_(fresh),
      links_(database.tree_, watched_->GetPath(), watched_->GetKind() == GfmFileBase::kCollection) {}

bool GfmLinkRepair::Step() {
  if (!links_.Next()) return false;
  const GfmFactoryRegistry& registry = GfmFactoryRegistry::GetInstance();
  const GPathName& path = links_.GetCurrent().GetPath();
  // A link that is gone from the disk stays gone.
  if (!GFileSystem::FileExistsNoThrow(path)) return true;
  // A link into a collection may lead to something inside it, so it is read again from its own
  // file, not made from the new entry.
  database_.ReplaceLink(fresh_ && fresh_->GetKind() != GfmFileBase::kCollection
                            ? registry.CreateLinkFile(path, *fresh_)
                            : registry.ReadLinkFile(path, watched_->GetFileType(), !fresh_));
  return true;
}

void GfmLinkRepair::Run() {
  while (Step()) {
  }
}

bool GfmFolderSync::Step() {
  if (childJob_) {
    // Even when the child is done this job answers true, as its own listing has still to go on.
    if (!childJob_->Step()) childJob_.reset();
  } else if (state_ == kCheckOwnObject) {
    CheckOwnObject();
    IndexChildren();
  } else if (state_ == kWalkListing && position_ < listing_.GetCount()) {
    ProcessListingItem(listing_[position_++]);
  } else if (state_ != kDone) {
    state_ = kRemoveVanished;
    RemoveVanished();
  }
  return state_ != kDone;
}

void GfmFolderSync::CheckOwnObject() {
  const GfmEntry old = node_->GetFile();
  // Only entries right below the top are checked here; for deeper ones that is up to the parent's
  // job, in ProcessListingItem.
  if (node_->GetParent()->GetFile() || !old->IsOutdated()) return;
  const GfmEntry fresh = GfmFactoryRegistry::GetInstance().CreateCollection(old->GetPath(), old->GetFileType(), true);
  GfmLinkRepair(database_, old, fresh).Run();
  // Another node object may stand there after the replacement, so the pointer is looked up anew.
  node_ = database_.GetNodeAt(database_.ReplaceNode(*node_, fresh).target, false);
}

void GfmFolderSync::IndexChildren() {
  for (const auto& child : node_->GetChildren()) unseen_[child->GetFile()->GetPath()] = child->GetFile();
  if (const auto collection = GfmEntryAs<GfmFileCollection>(node_->GetFile())) listing_ = collection->ListEntries();
  state_ = kWalkListing;
}

GfmFileTreeNode* GfmFolderSync::FindChild(const GPathName& path) const {
  for (const auto& child : node_->GetChildren()) {
    if (child->GetFile()->GetPath() == path) return child.get();
  }
  return nullptr;
}

void GfmFolderSync::Exchange(const GfmEntry& old, const GfmEntry& fresh) {
  GfmLinkRepair(database_, old, fresh).Run();
  // Looked up only now, because repairing the links may have replaced nodes in this folder.
  if (const GfmFileTreeNode* child = FindChild(old->GetPath()))
    fresh ? database_.ReplaceNode(*child, fresh) : database_.RemoveNode(*child);
}

void GfmFolderSync::ProcessListingItem(const GPathName& path) {
  // Taking each named child out of the map leaves just the vanished ones for RemoveVanished.
  const auto known = unseen_.extract(path);
  if (!known) return AddItem(path);
  GfmEntry entry = known.mapped();
  if (entry->IsOutdated()) {
    entry = database_.CreateEntryFile(path, *node_, *database_.roots_[node_->GetPath().front()]);
    Exchange(known.mapped(), entry);
  }
  // A collection is entered even if its own entry was up to date, as something below it may have
  // changed.
  if (GfmFileTreeNode* child = entry && entry->GetKind() == GfmFileBase::kCollection ? FindChild(path) : nullptr)
    childJob_ = std::make_unique<GfmFolderSync>(database_, *child);
}

void GfmFolderSync::AddItem(const GPathName& path) {
  const GfmTreePath place = node_->GetPath();
  GfmFileDatabase::Root& root = *database_.roots_[place.front()];
  const GfmEntry entry = database_.CreateEntryFile(path, *node_, root);
  if (!entry) return;
  GfmTreeChange insertion{GfmTreeChange::kInsert, place.GetChild(node_->GetChildCount()),
                          std::make_unique<GfmFileTreeNode>(entry)};
  // Filled before it goes in, so that observers are told of one insertion with all its content.
  database_.BuildSubtree({}, root, *insertion.subtree);
  database_.tree_.Apply(insertion);  // the last step puts it in order
  GfmLinkRepair(database_, nullptr, entry).Run();
}

void GfmFolderSync::RemoveVanished() {
  // Takes one child per step; the state stays the same until the map is empty.
  if (!unseen_.empty()) return Exchange(unseen_.extract(unseen_.begin()).mapped(), nullptr);
  const GfmTreePath place = node_->GetPath();
  if (const auto file = database_.GetSortingInfoFileAt(place); file && !GFileSystem::FileExistsNoThrow(file->GetPath()))
    database_.roots_[place.front()]->infoFiles.erase(file->GetPath());
  database_.GetSortStrategy(place)->Resort();
  database_.SaveSortingInfo(place);
  state_ = kDone;
}
