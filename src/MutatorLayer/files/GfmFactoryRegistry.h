#pragma once

#include <cstdint>
#include <map>
#include <memory>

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
};

// The process's clients by file type. It owns them.
class GfmFactoryRegistry : GNonCopyable {
 public:
  static GfmFactoryRegistry& GetInstance();
  // Takes the place of the one before it. The type is an ID of the GFileTypeRegistry.
  void Register(std::int32_t type, std::unique_ptr<GfmFileBaseFactoryClient> client);
  const GfmFileBaseFactoryClient* FindClient(const GFileTypeRecord* type) const;

 private:
  std::map<std::int32_t, std::unique_ptr<GfmFileBaseFactoryClient>> clients_;
};
