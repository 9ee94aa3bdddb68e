#pragma once

#include <cstdint>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "MutatorLayer/files/GfmInfoDictionary.h"

class GfmFileTreeNode;

// What is known of a file in a managed folder that is no entry of the tree.
class GfmFileInfo : public GRefCount, GNonCopyable {
 public:
  enum InfoType : std::int32_t { kUnknownFile, kSortingInfoFile };
  static const char* GetInfoTypeText(InfoType type) { return type == kUnknownFile ? "UnknownFile" : "SortingInfoFile"; }

  virtual InfoType GetInfoType() const = 0;
  const GPathName& GetPath() const { return path_; }
  virtual bool IsOutdated() const { return GfmDiffersFromDiskDate(path_, date_); }
  virtual void WriteRecord(GfmInfoDictionary& record) const;
  virtual bool ReadRecord(const GfmInfoDictionary& record);
  virtual bool Reload() { return false; }

 protected:
  explicit GfmFileInfo(const GPathName& path) : path_(path) {}

  GPathName path_;
  GDateTime date_ = GfmUnknownDate();
};
using GfmInfoFileTable = std::unordered_map<GPathName, GSharedObject<GfmFileInfo>>;

// A file that nobody recognises; it is not opened again until it changes.
class GfmUnknownFile final : public GfmFileInfo {
 public:
  GfmUnknownFile() : GfmFileInfo(GPathName()) {}
  explicit GfmUnknownFile(const GPathName& path);
  InfoType GetInfoType() const override { return kUnknownFile; }
};

// The order in which the entries of a folder are shown.
class GfmSortingInfo {
 public:
  enum Mode : std::int32_t { kManual, kAlphabetic };

  Mode GetMode() const { return mode_; }
  void SetMode(Mode mode) { mode_ = mode; }
  // Leaf names.
  const GTable<GString>& GetOrderList() const { return order_; }
  void SetOrderFromNode(const GfmFileTreeNode& node);

  void WriteRecord(GfmInfoDictionary& record) const;
  bool ReadRecord(const GfmInfoDictionary& record);

 private:
  Mode mode_ = kManual;
  GTable<GString> order_;
};

// The hidden file in which a folder keeps its order.
class GfmSortingInfoFile final : public GfmFileInfo {
 public:
  GfmSortingInfoFile() : GfmFileInfo(GPathName()) {}
  explicit GfmSortingInfoFile(const GPathName& path);

  InfoType GetInfoType() const override { return kSortingInfoFile; }
  bool IsOutdated() const override { return !isModified_ && GfmFileInfo::IsOutdated(); }
  void WriteRecord(GfmInfoDictionary& record) const override;
  bool ReadRecord(const GfmInfoDictionary& record) override;
  bool Reload() override;

  const GTable<GString>& GetOrderList() const { return info_.GetOrderList(); }
  GfmSortingInfo::Mode GetMode() const { return info_.GetMode(); }
  void SetMode(GfmSortingInfo::Mode mode);
  void RecordOrder(const GfmFileTreeNode& node);
  void SetModified() { isModified_ = true; }
  // Writes only after a change.
  bool Save();

 private:
  bool isModified_ = false;
  GfmSortingInfo info_;
};
