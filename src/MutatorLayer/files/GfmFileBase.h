#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "MutatorLayer/files/GfmInfoDictionary.h"

class GfmFile;
struct GFileTypeRecord;

// An entry of the tree of managed files. It is not brought up to date: a new one takes its place.
class GfmFileBase : public GRefCount, GNonCopyable {
 public:
  enum Kind : std::int32_t { kAnyKind = 0, kCollection = 1, kSingleFile = 2, kLink = 4 };

  virtual Kind GetKind() const = 0;
  const GPathName& GetPath() const { return path_; }
  // May be null.
  const GFileTypeRecord* GetFileType() const { return type_; }
  virtual GString GetName() const { return texts_.name; }
  const GString& GetAuthor() const { return texts_.author; }
  const GString& GetCompany() const { return texts_.company; }
  const GString& GetDescription() const { return texts_.description; }
  const GfmInfoDictionary& GetOtherData() const { return otherData_; }

  // Whether the disk no longer agrees with it.
  virtual bool IsOutdated() const = 0;
  virtual bool IsBroken() const { return false; }
  // Whether the file's name is to stay when that of its content changes.
  virtual bool KeepsFileName() const { return false; }

  virtual void WriteRecord(GfmInfoDictionary& record) const;
  virtual bool ReadRecord(const GfmInfoDictionary& record);

 protected:
  GfmFileBase() = default;
  GfmFileBase(const GPathName& path, const GFileTypeRecord* type) : path_(path), type_(type) {}
  void TakeProperties(const GfmFileBase& other);
  // The description is the caller's to write where it is empty.
  void WriteTexts(GfmInfoDictionary& record) const;
  void ReadTexts(const GfmInfoDictionary& record);

  GPathName path_;
  const GFileTypeRecord* type_ = nullptr;
  struct {
    GString name, author, company, description;
  } texts_;
  GfmInfoDictionary otherData_;
};
using GfmEntry = GSharedObject<GfmFileBase>;

// Null for an entry of another kind.
template <class T>
GSharedObject<T> GfmEntryAs(const GfmEntry& entry) {
  return GSharedObject<T>(dynamic_cast<T*>(entry.Get()));
}

// A folder for files of one type. The operations on its items pass the failures of the file system on.
class GfmFileCollection : public GfmFileBase {
 public:
  static constexpr const char* kInfoFileName = ".infofile";

  GfmFileCollection() = default;
  GfmFileCollection(const GPathName& folder, const GFileTypeRecord* type);

  Kind GetKind() const override { return kCollection; }
  GString GetName() const override { return path_.GetLeafName(); }
  bool IsOutdated() const override;
  // The folder is missing, or can't be read.
  bool IsBroken() const override { return isBroken_; }
  void WriteRecord(GfmInfoDictionary& record) const override;
  bool ReadRecord(const GfmInfoDictionary& record) override;

  virtual GTable<GPathName> ListEntries() const;
  // These three answer the path of the new item; the first an empty one when files of the type can't be made.
  virtual GPathName CreateNewFile(const GString& name) const;
  virtual GPathName CreateSubfolder(const GString& name) const;
  virtual GPathName ImportFile(const GPathName& source) const;
  // To the trash.
  virtual void RemoveItem(const GPathName& path) const;
  virtual void CopyItem(const GPathName& from, const GPathName& to, bool overwrite) const;
  virtual GPathName GetInfoFilePath() const { return GPathName::GPathNameJoined(path_, kInfoFileName); }

  // "Name", "Name (2)", "Name (3)": the first that is free.
  static GPathName MakeUniquePath(GPathName path);

 private:
  bool isBroken_ = false;
};

// A file, with a copy of its properties, so that it need not be opened again.
class GfmFileSingle : public GfmFileBase {
 public:
  Kind GetKind() const override { return kSingleFile; }
  bool IsOutdated() const override;
  void WriteRecord(GfmInfoDictionary& record) const override;
  bool ReadRecord(const GfmInfoDictionary& record) override;

  virtual void SetFromFile(const GPathName& path, const GfmFile& file);

 private:
  GDateTime date_ = GDateTime::Now();
  std::optional<GFileIdentity> identity_;  // of a file that was opened; it also shows a change within the second
};

// A small text file that stands for an entry elsewhere in the tree, and has a copy of its properties.
class GfmFileLink : public GfmFileBase {
 public:
  GfmFileLink() = default;
  GfmFileLink(const GPathName& path, bool isOutsideRoots);
  GfmFileLink(const GPathName& path, const GfmFileBase& target);

  Kind GetKind() const override { return kLink; }
  bool IsOutdated() const override;
  bool IsBroken() const override { return isTargetMissing_ || isOutsideRoots_; }
  void WriteRecord(GfmInfoDictionary& record) const override { WriteLinkRecord(record, true); }
  bool ReadRecord(const GfmInfoDictionary& record) override { return ReadLinkRecord(record, false); }
  // A full record also tells of the link file itself.
  virtual void WriteLinkRecord(GfmInfoDictionary& record, bool full) const;
  virtual bool ReadLinkRecord(const GfmInfoDictionary& record, bool full);

  const GPathName& GetTargetPath() const { return target_; }
  // By its name and its bytes.
  bool MatchesFile(const GfmFileBase& file) const;
  void SetOutsideRootsFlag(bool isOutside) { isOutsideRoots_ = isOutside; }
  // After its file was written or read.
  void RefreshFileState();

  // Empty for what is no readable file.
  static GBuffer ComputeChecksum(const GPathName& path);
  static bool IsTargetReadable(const GPathName& path);

 private:
  GDateTime ReadModificationDate() const;

  GDateTime date_ = GfmUnknownDate();
  bool isTargetMissing_ = true, isOutsideRoots_ = false;
  GPathName target_;
  GBuffer checksum_;
};

// With "_" for each character that some system refuses in the name of a file.
GString GfmMakeLeafName(GString name);
