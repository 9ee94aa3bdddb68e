#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "MutatorLayer/files/GfmSortStrategy.h"

struct GfmRootRegistration {
  GPathName folder;
  const GFileTypeRecord* type = nullptr;
  GPathName databaseFile = {};  // a list of what is in the folder, which saves opening the files; may be missing
  bool keepsDatabase = false;
};
using GfmCachedFileTable = std::unordered_map<GPathName, GfmEntry>;

// The user's profiles, action lists and presets as one tree of folders, files and links. A root is read when the first
// question comes after its registration. Nodes are good until the tree next changes; what is not there gives null.
class GfmFileDatabase final : private GReceiver<GEmptyMessage> {
 public:
  GfmFileDatabase();
  ~GfmFileDatabase() override;
  // The tree of any database that has an entry for the path.
  static GSubject* FindTreeThatLists(const GPathName& path);

  void RegisterRoot(const GfmRootRegistration& registration);
  void LoadPendingRoots();
  bool IsRootLoaded(const GPathName& folder, const GFileTypeRecord* type) const;
  bool IsInRegisteredFolder(const GPathName& path) const { return FindRegisteredFolder(path) != nullptr; }
  const GPathName* FindRegisteredFolder(const GPathName& path) const;
  // -1 for none.
  std::int32_t FindRootIndex(const GPathName& folder);
  // Empty unless the registration keeps it.
  GPathName GetDatabasePath(std::int32_t root) const;

  GfmFileTree& GetTree();
  static bool FindTreePath(const GPathName& path, GfmFileTreeNode& start, GfmTreePath& result);
  bool GetTreePathOf(const GPathName& path, GfmTreePath& result);
  GfmFileTreeNode* GetNodeAt(const GfmTreePath& path, bool followLinks);
  // For a path without a node, the innermost collection that contains it.
  GfmFileTreeNode* FindNodeOrContainer(const GPathName& path);
  GfmEntry GetFileAt(const GfmTreePath& path, bool followLinks);
  GfmEntry GetFileByPath(const GPathName& path, bool followLinks);
  auto GetCollectionAt(const GfmTreePath& path) { return GfmEntryAs<GfmFileCollection>(GetFileAt(path, true)); }
  auto GetSingleFileAt(const GfmTreePath& path) { return GfmEntryAs<GfmFileSingle>(GetFileAt(path, true)); }
  auto GetLinkAt(const GfmTreePath& path) { return GfmEntryAs<GfmFileLink>(GetFileAt(path, false)); }
  auto GetSingleFileByPath(const GPathName& path) { return GfmEntryAs<GfmFileSingle>(GetFileByPath(path, true)); }
  auto GetLinkByPath(const GPathName& path) { return GfmEntryAs<GfmFileLink>(GetFileByPath(path, false)); }
  bool IsReadOnlyAt(const GfmTreePath& path);

  // In place of the user's order: for all roots, and for one, whatever holds for all.
  void SetAlphabeticOverride(bool isAlphabetic) { isAlphabetic_ = isAlphabetic; }
  void SetAlphabeticOverride(std::int32_t root, bool isAlphabetic) { roots_.at(root)->isAlphabetic = isAlphabetic; }
  // The path must lead to a collection.
  std::unique_ptr<GfmSortStrategy> GetSortStrategy(const GfmTreePath& path);
  GSharedObject<GfmSortingInfoFile> GetSortingInfoFileAt(const GfmTreePath& path);
  void SaveSortingInfo(const GfmTreePath& path);

  // Renames a file after its content, unless that name is taken, and answers its path.
  GPathName SyncNameToFile(const GPathName& path);
  bool RewriteLinkFile(const GPathName& linkPath, const GPathName& targetPath);
  // To the trash. The links to its files go too, or are broken from then on.
  bool RemoveEntry(const GfmTreePath& path, bool removeLinks);
  bool RemoveEntryAtPath(const GPathName& path, bool removeLinks);
  // After a change was applied to the tree.
  void RepairLinksAfter(const GfmTreeChange& change);

  // Both take in what others have changed on the disk, also where links lead from there.
  void RescanFolderOf(const GPathName& path);
  void RescanSubtree(const GfmTreePath& path);
  // Whether all roots are scanned again now and then, when the host is idle.
  void SetBackgroundCheck(bool isWanted);

 private:
  friend class GfmFolderSync;
  friend class GfmLinkRepair;
  struct Root {
    GfmRootRegistration registration;
    GfmInfoFileTable infoFiles = {};
    std::optional<bool> isAlphabetic = {};
  };

  void AddRootCollection(Root& root);
  static void ReadFileDatabase(Root& root, GfmCachedFileTable& cached);
  void BuildSubtree(const GfmCachedFileTable& cached, Root& root, GfmFileTreeNode& node);
  // Null for a file that is no entry, and for a folder that is an ancestor of itself.
  GfmEntry CreateEntryFile(const GPathName& path, const GfmFileTreeNode& parent, Root& root) const;
  static GSharedObject<GfmFileInfo> CreateInfoFileForPath(const GPathName& path);
  static GSharedObject<GfmSortingInfoFile> GetSortingInfoFile(const GfmFileCollection& collection, Root& root);
  std::unique_ptr<GfmSortStrategy> GetSortStrategyForNode(GfmFileTreeNode& node, Root& root, GfmFileTree* tree) const;

  GfmFileTreeNode* FindNode(const GPathName& path);
  GfmFileTreeNode* FollowLinks(GfmFileTreeNode* node);
  // Both answer the change that was applied.
  GfmTreeChange ReplaceNode(const GfmFileTreeNode& node, const GfmEntry& file);
  GfmTreeChange RemoveNode(const GfmFileTreeNode& node);
  void ReplaceLink(const GSharedObject<GfmFileLink>& link);
  void NoteEntryChanged(const GfmTreePath& folder);
  void ResolveLinksInto(const GPathName& path);
  void FollowRenamedFolder(const GPathName& from, const GPathName& to);
  void CollectRescanFolders(GfmFileTreeNode& node, std::vector<GPathName>& folders);
  void Receive(std::intptr_t key, const GEmptyMessage& message) override;

  std::vector<std::unique_ptr<Root>> roots_;  // the first are those of the tree, the others wait
  GfmFileTree tree_;
  bool isLoading_ = false, isAlphabetic_ = false, checksInBackground_ = false;
  std::chrono::steady_clock::time_point lastScan_;
};
