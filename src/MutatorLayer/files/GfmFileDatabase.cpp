/*
 * Answers questions about the tree of files and keeps the list of roots behind it. Registering a
 * root just queues it; GetTree() loads what is waiting, so a plain lookup may read the disk. The
 * children of the tree's root stand in the same order as the elements of roots_, which makes the
 * first number of a tree path an index into roots_ as well. Lookups by file path descend through
 * the collections that contain the path, and links are followed on request.
 */
#include "MutatorLayer/files/GfmFileDatabase.h"

#include <algorithm>
#include <unordered_set>

#include "MutatorLayer/profiles/GfmAcquiredFile.h"

namespace {

std::vector<GfmFileDatabase*>& OpenDatabases() {
  // Allocated and not deleted, so that a database destroyed late at program exit can still take
  // itself off the list.
  static auto& databases = *new std::vector<GfmFileDatabase*>;
  return databases;
}

// The node of the path, or else the last collection on the way there.
GfmFileTreeNode* DescendTo(const GPathName& path, GfmFileTreeNode& start) {
  GfmFileTreeNode* container = nullptr;
  for (GfmTreeCursor i(start); i.Next();) {
    GfmFileTreeNode& node = i.Current();
    if (!node.GetFile()) continue;
    if (node.GetFile()->GetPath() == path) return &node;
    if (node.Is(GfmFileBase::kCollection) && path.IsWithin(node.GetFile()->GetPath())) {
      container = &node;
    } else {
      // Nothing below an entry that doesn't contain the path can match. For /a/b/x the walk enters
      // /a and /a/b but skips the children of /a/c; if x has no node, container ends as /a/b.
      i.SkipChildren();
    }
  }
  return container;
}

GfmFileTreeNode* FindExactly(const GPathName& path, GfmFileTreeNode& start) {
  GfmFileTreeNode* node = DescendTo(path, start);
  return node && node->GetFile()->GetPath() == path ? node : nullptr;
}

GfmEntry FileOfNode(const GfmFileTreeNode* node) { return node ? node->GetFile() : nullptr; }

}  // namespace

GfmFileDatabase::GfmFileDatabase() {
  tree_.SetAnnounces(true);
  OpenDatabases().push_back(this);
}

GfmFileDatabase::~GfmFileDatabase() {
  // Off the list first, so that observers told of the change can't find this database through
  // FindTreeThatLists().
  std::erase(OpenDatabases(), this);
  tree_.Notify(GfmFileTree::kWillChange);
}

GSubject* GfmFileDatabase::FindTreeThatLists(const GPathName& path) {
  for (GfmFileDatabase* database : OpenDatabases()) {
    // The folder test comes first because FindNode() loads pending roots, which a path outside the
    // registered folders need not cause.
    if (database->IsInRegisteredFolder(path) && database->FindNode(path)) return &database->tree_;
  }
  return nullptr;
}

void GfmFileDatabase::RegisterRoot(const GfmRootRegistration& registration) {
  // Each Root has its own allocation, so references to it hold while roots_ grows.
  roots_.push_back(std::make_unique<Root>(Root{registration}));
}

void GfmFileDatabase::LoadPendingRoots() {
  // AddRootCollection() asks the tree again while it repairs links, which leads back here; the
  // flag makes that inner call return at once.
  if (std::exchange(isLoading_, true)) return;
  struct End {
    bool& isLoading;
    ~End() { isLoading = false; }
  } const end{isLoading_};
  // The number of children is the index of the next root to load: with three registered and one
  // loaded, roots_[1] and then roots_[2] follow.
  while (tree_.GetRoot().GetChildCount() < std::ssize(roots_))
    AddRootCollection(*roots_[tree_.GetRoot().GetChildCount()]);
}

bool GfmFileDatabase::IsRootLoaded(const GPathName& folder, const GFileTypeRecord* type) const {
  return std::ranges::any_of(tree_.GetRoot().GetChildren(), [&](const auto& root) {
    return root->GetFile()->GetPath() == folder && root->GetFile()->GetFileType() == type;
  });
}

const GPathName* GfmFileDatabase::FindRegisteredFolder(const GPathName& path) const {
  for (const auto& root : roots_) {
    if (!path.IsEmpty() && path.IsWithin(root->registration.folder)) return &root->registration.folder;
  }
  return nullptr;
}

std::int32_t GfmFileDatabase::FindRootIndex(const GPathName& folder) {
  for (const auto& root : GetTree().GetRoot().GetChildren()) {
    if (root->GetFile()->GetPath() == folder) return root->GetPath().front();
  }
  return -1;
}

GPathName GfmFileDatabase::GetDatabasePath(std::int32_t root) const {
  const GfmRootRegistration& registration = roots_.at(root)->registration;
  return registration.keepsDatabase ? registration.databaseFile : GPathName();
}

GfmFileTree& GfmFileDatabase::GetTree() {
  LoadPendingRoots();
  return tree_;
}

bool GfmFileDatabase::FindTreePath(const GPathName& path, GfmFileTreeNode& start, GfmTreePath& result) {
  const GfmFileTreeNode* node = FindExactly(path, start);
  result = node ? node->GetPath() : GfmTreePath();
  return node != nullptr;
}

bool GfmFileDatabase::GetTreePathOf(const GPathName& path, GfmTreePath& result) {
  return FindTreePath(path, GetTree().GetRoot(), result);
}

GfmFileTreeNode* GfmFileDatabase::FindNode(const GPathName& path) { return FindExactly(path, GetTree().GetRoot()); }

GfmFileTreeNode* GfmFileDatabase::FindNodeOrContainer(const GPathName& path) {
  return DescendTo(path, GetTree().GetRoot());
}

GfmFileTreeNode* GfmFileDatabase::FollowLinks(GfmFileTreeNode* node) {
  std::unordered_set<const GfmFileTreeNode*> met;
  while (const auto link = GfmEntryAs<GfmFileLink>(FileOfNode(node))) {
    // A chain that comes back to a node, such as A to B to A, gives null, as does a target without
    // a node.
    if (!met.insert(node).second) return nullptr;
    node = FindNode(link->GetTargetPath());
  }
  return node;
}

GfmFileTreeNode* GfmFileDatabase::GetNodeAt(const GfmTreePath& path, bool followLinks) {
  GfmFileTreeNode* node = GetTree().GetRoot().Find(path);
  return followLinks ? FollowLinks(node) : node;
}

GfmEntry GfmFileDatabase::GetFileAt(const GfmTreePath& path, bool followLinks) {
  return FileOfNode(GetNodeAt(path, followLinks));
}

GfmEntry GfmFileDatabase::GetFileByPath(const GPathName& path, bool followLinks) {
  GfmFileTreeNode* node = FindNode(path);
  return FileOfNode(followLinks ? FollowLinks(node) : node);
}

bool GfmFileDatabase::IsReadOnlyAt(const GfmTreePath& path) {
  const GfmEntry file = GetFileAt(path, false);
  return file && GfmReadOnlyFiles::GetInstance().Contains(file->GetPath());
}

std::unique_ptr<GfmSortStrategy> GfmFileDatabase::GetSortStrategy(const GfmTreePath& path) {
  GfmFileTreeNode& node = *GetNodeAt(path, false);
  return GetSortStrategyForNode(node, *roots_[path.front()], &tree_);
}

GSharedObject<GfmSortingInfoFile> GfmFileDatabase::GetSortingInfoFileAt(const GfmTreePath& path) {
  const GfmFileTreeNode* node = GetNodeAt(path, true);
  const auto collection = GfmEntryAs<GfmFileCollection>(FileOfNode(node));
  // A followed link may end under another root, so the index comes from the node found and not
  // from the path given.
  return collection ? GetSortingInfoFile(*collection, *roots_[node->GetPath().front()]) : nullptr;
}

void GfmFileDatabase::SaveSortingInfo(const GfmTreePath& path) {
  if (const auto file = GetSortingInfoFileAt(path)) file->Save();
}
