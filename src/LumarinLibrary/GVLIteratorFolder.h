#pragma once

#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "LibraryCommon/GLCDocument.h"

// Walks through the entries of one folder that are of the wanted kinds. An entry of no known kind, or one that cannot
// be read, is of kind kGLCUnknown.
class GVLIteratorFolder final : public GLCItem {
 public:
  // Selects every kind with all its bits in the filter. These two select all known kinds and folders.
  static constexpr std::uint32_t kAllKnownKinds = kGLCFolder | 0x100FFF;

  std::uint32_t GetClassCode() const override { return kGLCFolderIterator; }

  // Both throw 2207 when there is no further entry.
  void Start(const GPathName& folder, std::uint32_t filter);  // 2211 for a filter that selects nothing
  void Next();
  // Of the current entry; 2208 when there is none.
  std::uint32_t GetCurrentType() const;
  const GPathName& GetCurrentPath() const;

 private:
  void FindMatch();

  bool isStarted_ = false;
  std::uint32_t filter_ = 0;
  GFileSystemIterator entries_;
  std::uint32_t type_ = 0;
};

// Owns the iterators that the host has.
class GVLIteratorMgr {
 public:
  static GVLIteratorFolder& Create();
  static void Remove(const GLCItem& iterator);
  static void ShutDown();
};
