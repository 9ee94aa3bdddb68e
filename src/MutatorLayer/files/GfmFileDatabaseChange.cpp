/*
 * Changes the tree together with the disk, and takes in what others have changed there. Removing
 * and renaming act on the file system first, then apply the matching change to the tree and repair
 * the links. ReplaceNode() and RemoveNode() hand back the applied change, whose subtree holds the
 * old nodes, and the link repair works from that. A rescan gathers folders, with those that links
 * lead to, and runs GfmFolderSync on each; the idle signal starts one for all roots at intervals.
 */
#include <algorithm>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"
#include "MutatorLayer/files/GfmFileDatabase.h"
#include "MutatorLayer/files/GfmFolderSync.h"

GfmTreeChange GfmFileDatabase::ReplaceNode(const GfmFileTreeNode& node, const GfmEntry& file) {
  GfmTreeChange change{GfmTreeChange::kReplace, node.GetPath(), std::make_unique<GfmFileTreeNode>(file)};
  tree_.Apply(change);
  return change;
}

GfmTreeChange GfmFileDatabase::RemoveNode(const GfmFileTreeNode& node) {
  GfmTreeChange change{GfmTreeChange::kRemove, node.GetPath()};
  // Observers that ask meanwhile must not make the root load again.
  const bool wasLoading = std::exchange(isLoading_, true);
  struct End {
    GfmFileDatabase& database;
    const GfmTreeChange& change;
    bool wasLoading;
    ~End() {
      // Runs even when Apply() throws; a subtree in the change shows that the removal took place.
      // A path of one number is a root: for {2}, roots_[2] goes too, so that indexes still match
      // the children, while {2, 5} is an entry below it.
      if (change.subtree && change.target.size() == 1)
        database.roots_.erase(database.roots_.begin() + change.target[0]);
      // The former value and not false, as the call may come from within a load.
      database.isLoading_ = wasLoading;
    }
  };
  {
    const End end{*this, change, wasLoading};
    tree_.Apply(change);
  }
  return change;
}

void GfmFileDatabase::NoteEntryChanged(const GfmTreePath& folder) {
  GetSortStrategy(folder)->OnEntryChanged();
  SaveSortingInfo(folder);
}

void GfmFileDatabase::ReplaceLink(const GSharedObject<GfmFileLink>& link) {
  if (const GfmFileTreeNode* node = link ? FindNode(link->GetPath()) : nullptr)
    NoteEntryChanged(ReplaceNode(*node, link).target.GetParent());
}

void GfmFileDatabase::RepairLinksAfter(const GfmTreeChange& change) {
  if (change.type == GfmTreeChange::kRemove) {
    for (GfmTreeCursor i(*change.subtree); i.Next();) {
      if (i.Current().Is(GfmFileBase::kSingleFile)) GfmLinkRepair(*this, i.Current().GetFile(), nullptr).Run();
    }
    return;
  }
  const GfmEntry file = GetFileAt(change.target, false);
  if (file && change.type == GfmTreeChange::kInsert) ResolveLinksInto(file->GetPath());
  if (!file || change.type != GfmTreeChange::kReplace) return;
  const GfmFileTreeNode& old = *change.subtree;
  if (old.Is(GfmFileBase::kSingleFile)) GfmLinkRepair(*this, old.GetFile(), file).Run();
  if (old.Is(GfmFileBase::kCollection)) FollowRenamedFolder(old.GetFile()->GetPath(), file->GetPath());
}

void GfmFileDatabase::FollowRenamedFolder(const GPathName& from, const GPathName& to) {
  for (GfmLinkCursor i(tree_, from, true); from != to && i.Next();) {
    const GPathName& target = i.GetCurrent().GetTargetPath();
    // With /p/Old renamed to /p/New, a link to /p/Old/x is rewritten to /p/New/x. One whose target
    // still has a node is left alone.
    if (!FindNode(target))
      RewriteLinkFile(i.GetCurrent().GetPath(), GPathName::GPathNameJoined(to, GPathName::MakeRelative(target, from)));
  }
}

void GfmFileDatabase::ResolveLinksInto(const GPathName& path) {
  const GfmFactoryRegistry& registry = GfmFactoryRegistry::GetInstance();
  std::unordered_set<GPathName> changed;  // each link once, as they may lead round in circles
  for (std::vector<GPathName> waiting = {path}; !waiting.empty();) {
    GfmLinkCursor i(tree_, waiting.front(), true);
    waiting.erase(waiting.begin());
    while (i.Next()) {
      const GfmFileLink& link = i.GetCurrent();
      if (changed.contains(link.GetPath())) continue;
      const GfmEntry target = GetFileByPath(link.GetTargetPath(), false);
      GSharedObject<GfmFileLink> fresh;
      // A target that differs from the link's copy gets a new link file. Otherwise the link is
      // read again where its state disagrees with the tree: not broken without a target (false !=
      // true), or broken with one (true != false).
      if (target && !link.MatchesFile(*target)) {
        fresh = registry.CreateLinkFile(link.GetPath(), *target);
      } else if (link.IsBroken() != !target) {
        fresh = registry.ReadLinkFile(link.GetPath(), link.GetFileType(), !target);
      }
      if (!fresh) continue;
      ReplaceLink(fresh);
      changed.insert(link.GetPath());
      // Other links may point to this one and copy its properties, so its path is queued in turn.
      waiting.push_back(link.GetPath());
    }
  }
}

GPathName GfmFileDatabase::SyncNameToFile(const GPathName& path) {
  const GfmFileTreeNode* node = FindNode(path);
  if (!node || !node->Is(GfmFileBase::kSingleFile) || node->GetFile()->KeepsFileName()) return path;
  const GfmEntry file = node->GetFile();
  const GString name = GfmMakeLeafName(file->GetName());
  GPathName wanted = path, renamed = path;
  wanted.SetLeafNameKeepExtension(name);
  // Also ends the work when the name already fits, since wanted is then the existing file itself.
  if (name.IsEmpty() || GFileSystem::FileExistsNoThrow(wanted) || GFileSystem::FolderExistsNoThrow(wanted)) return path;
  GFileSystem::RenameFile(renamed, wanted.GetLeafName(), nullptr, false);
  const GfmEntry fresh = GfmFactoryRegistry::GetInstance().CreateOfKind(renamed, file->GetFileType(), file->GetKind());
  // Without an entry for the renamed file the old node has to go, as its path no longer exists.
  const GfmTreeChange change = fresh ? ReplaceNode(*node, fresh) : RemoveNode(*node);
  NoteEntryChanged(change.target.GetParent());
  if (fresh) {
    GfmLinkRepair(*this, file, fresh).Run();
  } else {
    RepairLinksAfter(change);
  }
  return renamed;
}

bool GfmFileDatabase::RewriteLinkFile(const GPathName& linkPath, const GPathName& targetPath) {
  const GfmFileTreeNode* node = FindNode(linkPath);
  const GfmEntry target = GetFileByPath(targetPath, false);
  if (!node || !node->Is(GfmFileBase::kLink) || !target) return false;
  ReplaceNode(*node, GfmFactoryRegistry::GetInstance().CreateLinkFile(linkPath, *target));
  return true;
}

bool GfmFileDatabase::RemoveEntry(const GfmTreePath& path, bool removeLinks) {
  const GfmFileTreeNode* node = GetNodeAt(path, false);
  if (!node || !node->GetFile() || IsReadOnlyAt(path)) return false;
  auto folder = GfmEntryAs<GfmFileCollection>(node->GetParent()->GetFile());
  // The parent node of a root has no file, so a plain collection does the removal there.
  if (!folder) folder = GMakeShared<GfmFileCollection>();
  // The disk comes first: if this throws, the tree still shows the entry.
  folder->RemoveItem(node->GetFile()->GetPath());
  const GfmTreeChange removal = RemoveNode(*node);
  for (GfmTreeCursor i(*removal.subtree); removeLinks && i.Next();) {
    if (!i.Current().Is(GfmFileBase::kSingleFile)) continue;
    // The removed nodes live on in the change, so their paths can still be used to find the links.
    for (GfmLinkCursor link(tree_, i.Current().GetFile()->GetPath(), false); link.Next();)
      RemoveEntryAtPath(link.GetCurrent().GetPath(), false);
  }
  RepairLinksAfter(removal);
  return true;
}

bool GfmFileDatabase::RemoveEntryAtPath(const GPathName& path, bool removeLinks) {
  GfmTreePath found;
  return GetTreePathOf(path, found) && RemoveEntry(found, removeLinks);
}

void GfmFileDatabase::CollectRescanFolders(GfmFileTreeNode& node, std::vector<GPathName>& folders) {
  GfmFileTreeNode* top = &node;
  while (top && !top->Is(GfmFileBase::kCollection)) top = top->GetParent();
  if (!top) return;
  while (top->GetParent()->GetFile() && top->GetFile()->IsOutdated()) top = top->GetParent();
  const GPathName& folder = top->GetFile()->GetPath();
  // A listed folder covers what lies within it: with /a listed, /a/b adds nothing, and the return
  // also cuts off links that lead back there. In the other order, /a takes the place of /a/b.
  if (std::ranges::any_of(folders, [&](const GPathName& other) { return folder.IsWithin(other); })) return;
  std::erase_if(folders, [&](const GPathName& other) { return other.IsWithin(folder); });
  folders.push_back(folder);
  for (GfmTreeCursor i(node); i.Next();) {
    const auto link = GfmEntryAs<GfmFileLink>(i.Current().GetFile());
    if (GfmFileTreeNode* target = link ? FindNodeOrContainer(link->GetTargetPath()) : nullptr)
      CollectRescanFolders(*target, folders);
  }
}

void GfmFileDatabase::RescanFolderOf(const GPathName& path) {
  if (const GfmFileTreeNode* node = IsInRegisteredFolder(path) ? FindNodeOrContainer(path) : nullptr)
    RescanSubtree(node->GetPath());
}

void GfmFileDatabase::RescanSubtree(const GfmTreePath& path) {
  GfmFileTreeNode* start = GetNodeAt(path, false);
  if (!start) return;
  // Paths and not nodes, because each sync may change the tree and nodes don't outlast that.
  std::vector<GPathName> folders;
  CollectRescanFolders(*start, folders);
  // Folders that links lead to were added after the one that holds the links; reversed, the
  // targets are brought up to date first.
  std::reverse(folders.begin(), folders.end());
  for (const GPathName& folder : folders) {
    // Roots of several types may share a folder.
    for (std::int32_t root = 0; root < tree_.GetRoot().GetChildCount(); ++root) {
      GfmTreePath found;
      // Each root is searched by itself, as a search of the whole tree would stop at the first
      // match.
      if (!FindTreePath(folder, *tree_.GetRoot().Find({root}), found)) continue;
      for (GfmFolderSync sync(*this, *tree_.GetRoot().Find(found)); sync.Step();) {
      }
    }
  }
  lastScan_ = std::chrono::steady_clock::now();
}

void GfmFileDatabase::SetBackgroundCheck(bool isWanted) {
  // An unchanged wish returns here, so the signal is not subscribed to twice.
  if (std::exchange(checksInBackground_, isWanted) == isWanted) return;
  lastScan_ = std::chrono::steady_clock::now();
  isWanted ? Subscribe(kIdleSignal) : Unsubscribe(kIdleSignal);
}

void GfmFileDatabase::Receive(std::intptr_t, const GEmptyMessage&) {
  constexpr std::chrono::seconds kBetweenScans(5);
  if (std::chrono::steady_clock::now() - lastScan_ < kBetweenScans) return;
  // Set before the scan, so that roots that fail also wait for the next turn. A rescan that
  // finishes sets it again, and the interval then counts from its end.
  lastScan_ = std::chrono::steady_clock::now();
  // Each root has its own GTry(), so a folder that fails doesn't keep the others from being
  // scanned.
  for (std::int32_t root = 0; root < std::ssize(roots_); ++root) GTry([&] { RescanSubtree({root}); });
}
