#include "MutatorLayer/profiles/GfmAcquiredFile.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

namespace {

void ReplaceByContentOf(const GPathName& target, const GPathName& source, bool replaceItem) {
  GFileInStream in(source);
  GSafeReplace save(target, replaceItem);
  GInStreamCopyToOutStream(in, save.GetStream());
  save.Commit();
}

}  // namespace

GfmAcquiredFile::GfmAcquiredFile(const GPathName& source) : source_(source), copy_("tmpAcquiredFile_XXXXXXX.tmp") {
  if (source.IsEmpty()) return;
  const bool copied = GFileSystem::FileExistsNoThrow(source) && GTry([&] {
                        GFileInStream in(source);
                        copy_.Write(in);
                      });
  if (!copied) GFileSystem::DeleteFileNoThrow(copy_.GetPath());
}

bool GfmAcquiredFile::SaveTo(bool beside) {
  if (source_.IsEmpty() || GfmReadOnlyFiles::GetInstance().Contains(source_)) return false;
  GPathName reserved;
  try {
    if (!IsValid() || !GetFile().Save()) return false;
    if (beside && GFileSystem::FileExistsNoThrow(source_)) GFileSystem::CreateUniqueFilePath(source_, reserved);
    ReplaceByContentOf(reserved.IsEmpty() ? source_ : reserved, copy_.GetPath(), !reserved.IsEmpty());
  } catch (const GException&) {
    if (!reserved.IsEmpty()) GFileSystem::DeleteFileNoThrow(reserved);
    return false;
  }
  if (!reserved.IsEmpty()) source_ = reserved;
  return true;
}

GfmReadOnlyFiles& GfmReadOnlyFiles::GetInstance() {
  static auto& instance = *new GfmReadOnlyFiles;
  return instance;
}

bool GfmReadOnlyFiles::Contains(const GPathName& path) const {
  return std::any_of(paths_.begin(), paths_.end(), [&](const GPathName& folder) { return path.IsWithin(folder); });
}

void GfmReadOnlyFiles::Add(const GPathName& path) {
  if (paths_.AddUnique(path)) NotifyChanged();
}

void GfmReadOnlyFiles::Remove(const GPathName& path) {
  if (paths_.RemoveValue(path)) NotifyChanged();
}
