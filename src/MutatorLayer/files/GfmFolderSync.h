#pragma once

#include <memory>
#include <unordered_map>

#include "MutatorLayer/files/GfmFileTree.h"

class GfmFileDatabase;

// Makes the links to an entry follow its change. There is no old entry for a new item, and no new one for one that is
// gone.
class GfmLinkRepair {
 public:
  GfmLinkRepair(GfmFileDatabase& database, const GfmEntry& old, const GfmEntry& fresh);
  // One link; false when none was left.
  bool Step();
  void Run();

 private:
  GfmFileDatabase& database_;
  const GfmEntry watched_, fresh_;
  GfmLinkCursor links_;
};

// Brings a collection and all below it into agreement with the disk, an item at each step. Nobody else may change the
// tree between the steps.
class GfmFolderSync {
 public:
  GfmFolderSync(GfmFileDatabase& database, GfmFileTreeNode& node) : database_(database), node_(&node) {}
  // False when all is done.
  bool Step();

 private:
  enum State { kCheckOwnObject, kWalkListing, kRemoveVanished, kDone };

  void CheckOwnObject();
  void IndexChildren();
  void ProcessListingItem(const GPathName& path);
  void AddItem(const GPathName& path);
  void RemoveVanished();
  GfmFileTreeNode* FindChild(const GPathName& path) const;
  // Repairs the links, then replaces the node, or without a new entry removes it.
  void Exchange(const GfmEntry& old, const GfmEntry& fresh);

  GfmFileDatabase& database_;
  GfmFileTreeNode* node_;
  State state_ = kCheckOwnObject;
  std::unordered_map<GPathName, GfmEntry> unseen_;  // the children that the listing has not named yet
  GTable<GPathName> listing_;
  std::int32_t position_ = 0;
  std::unique_ptr<GfmFolderSync> childJob_;
};
