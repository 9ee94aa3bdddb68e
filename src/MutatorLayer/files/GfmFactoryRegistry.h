#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "MutatorLayer/files/GfmFileBase.h"
#include "MutatorLayer/profiles/GfmAcquiredFile.h"

// Knows one type of stored file, for those who work with files without knowing their kind. Each answer is null for
// another type, and for a file that is not valid.
class GfmFileBaseFactoryClient {
 public:
  virtual ~GfmFileBaseFactoryClient() = default;
  virtual std::unique_ptr<GfmFile> OpenFile(const GPathName& path, const GFileTypeRecord* type) const = 0;
  virtual std::unique_ptr<GfmAcquiredFile> CreateAcquiredFile(const GPathName& path,
                                                              const GFileTypeRecord* type) const = 0;
  // With what every new file of its type holds.
  virtual std::unique_ptr<GfmAcquiredFile> CreateNewAcquiredFile(const GFileTypeRecord* type) const = 0;
  // For a type that has entries of its own in the tree of managed files.
  virtual GfmEntry CreateEntryForPath(const GPathName&, const GFileTypeRecord*, GfmFileBase::Kind) const { return {}; }
  virtual GfmEntry CreateEntryFromRecord(const GfmInfoDictionary&) const { return {}; }
};

// The process's clients by file type. It owns them.
class GfmFactoryRegistry : GNonCopyable {
 public:
  static GfmFactoryRegistry& GetInstance();
  // Takes the place of the one before it. The type is an ID of the GFileTypeRegistry.
  void Register(std::int32_t type, std::unique_ptr<GfmFileBaseFactoryClient> client);
  const GfmFileBaseFactoryClient* FindClient(const GFileTypeRecord* type) const;

  // Entries of the tree of managed files; null for what is none of that kind and type.
  GfmEntry CreateSingleFile(const GPathName& path, const GFileTypeRecord* type, bool askClient = true) const;
  GfmEntry CreateCollection(const GPathName& path, const GFileTypeRecord* type, bool noFolderCheck,
                            bool askClient = true) const;
  GSharedObject<GfmFileLink> ReadLinkFile(const GPathName& path, const GFileTypeRecord* type,
                                          bool isOutsideRoots) const;
  GfmEntry CreateOfKind(const GPathName& path, const GFileTypeRecord* type, GfmFileBase::Kind kind) const;
  GfmEntry CreateForPath(const GPathName& path, const GFileTypeRecord* type) const;
  GfmEntry CreateFromRecord(const GfmInfoDictionary& record, const GFileTypeRecord* type) const;
  // Writes the file, or throws.
  GSharedObject<GfmFileLink> CreateLinkFile(const GPathName& path, const GfmFileBase& target) const;

 private:
  GfmEntry AskClient(const GPathName& path, const GFileTypeRecord* type, GfmFileBase::Kind kind) const;

  std::map<std::int32_t, std::unique_ptr<GfmFileBaseFactoryClient>> clients_;
};
