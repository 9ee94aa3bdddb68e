#pragma once

#include <cstdint>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/presets/GfmFileProperties.h"

class GInStream;

// IDs of the GFileTypeRegistry.
constexpr std::int32_t kGmProfileFileType = 2;
constexpr std::int32_t kGmActionListFileType = 5;
constexpr std::int32_t kGmTemporaryFileType = 9;

// A stored file together with what it holds: a profile, an action list, a preset.
class GfmFile : GNonCopyable {
 public:
  virtual ~GfmFile() = default;
  const GPathName& GetPath() const { return path_; }

  // Null when the file holds nothing of its kind. A save may put another object in its place.
  virtual GfmFileProperties* GetFileProperties() const = 0;
  // Whether it holds something valid. The rights of the file are not asked.
  virtual bool IsWritable() const = 0;
  // True also when there was nothing to write. After a failure the file is as it was, and the changes are still here.
  virtual bool Save() = 0;

 protected:
  explicit GfmFile(GPathName path) : path_(std::move(path)) {}

 private:
  const GPathName path_;
};

// A new, empty file in the temporary folder, which goes with this object.
class GfmTemporaryFile : GNonCopyable {
 public:
  // The run of "X" becomes a number.
  explicit GfmTemporaryFile(const char* pattern);
  ~GfmTemporaryFile();
  const GPathName& GetPath() const { return path_; }
  void Write(const GBuffer& bytes) const;
  void Write(GInStream& in) const;

 private:
  GPathName path_;
};

GBuffer GfmReadFile(const GPathName& path);
