#pragma once

#include <utility>

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "MutatorLayer/profiles/GfmFile.h"

// A working copy of a stored file, in the temporary folder. Nothing reaches the source without a save, and the copy
// goes with this object.
class GfmAcquiredFile : GNonCopyable {
 public:
  virtual ~GfmAcquiredFile() = default;
  virtual GfmFile& GetFile() = 0;
  virtual const GfmFile& GetFileConst() const = 0;
  bool IsValid() const { return GetFileConst().IsWritable(); }
  GfmFileProperties* GetFileProperties() const { return GetFileConst().GetFileProperties(); }

  // Empty for a new file.
  const GPathName& GetSourcePath() const { return source_; }
  void SetSourcePath(const GPathName& path) { source_ = path; }
  const GPathName& GetWorkingCopyPath() const { return copy_.GetPath(); }

  // After a failure the source is as it was.
  bool SaveToSource() { return SaveTo(false); }
  // When the source's name is taken it gets another, and that is the source from then on.
  bool SaveBesideSource() { return SaveTo(true); }

 protected:
  explicit GfmAcquiredFile(const GPathName& source = GPathName());

 private:
  bool SaveTo(bool beside);

  GPathName source_;
  GfmTemporaryFile copy_;
};

// The places of this process below which nothing is saved.
class GfmReadOnlyFiles final : public GSubject {
 public:
  static GfmReadOnlyFiles& GetInstance();
  bool Contains(const GPathName& path) const;
  void Add(const GPathName& path);
  void Remove(const GPathName& path);

 private:
  GTable<GPathName> paths_;
};
