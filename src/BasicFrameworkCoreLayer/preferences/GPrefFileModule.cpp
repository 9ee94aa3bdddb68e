/*
 * Reads a preference file into the sections of the base class and writes them back as a whole.
 * Load records how the reading went in readError_ and understood_, and Save goes by these before
 * it touches the file: an error blocks it, a partly understood text is copied first. SaveAs to
 * another path drops both records, since they tell of the old file.
 */
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr std::int32_t kBufferSize = 1 << 16;

// Beside the file, under a name that no search by extension finds.
void KeepCopy(const GPathName& path) {
  // The first copy of "a.txt" is "a.txt.old", the next "a.txt.old2"; names in use are passed over.
  for (std::int32_t number = 1;; ++number) {
    const GPathName copy(path.GetNative() + ".old" + (number > 1 ? std::to_string(number) : ""));
    if (GFileSystem::FileExists(copy) || GFileSystem::FolderExists(copy)) continue;
    GFileSystem::CopyItem(path, copy, false, true);
    return;
  }
}

}  // namespace

GPrefFileModule::GPrefFileModule(const GPathName& path, const GEncoding* encoding)
    : GPrefModule(encoding), path_(path) {
  try {
    Load();
  } catch (const GException&) {  // comes back when somebody saves
  }
}

void GPrefFileModule::Load() {
  changed_ = false;
  sections_.RemoveAll();
  readError_ = nullptr;
  understood_ = true;
  wasUTF16_ = false;
  try {
    if (!GFileSystem::FileExists(path_)) return;
    GFileInStream file(path_);
    understood_ = ReadFrom(file, encoding_.Get());
  } catch (const GException&) {
    readError_ = std::current_exception();
    throw;
  }
}

void GPrefFileModule::Save() {
  if (!changed_) return;
  if (readError_) std::rethrow_exception(readError_);
  if (!understood_) KeepCopy(path_);
  GSafeReplace file(path_);
  GBufferedOutStreamDecorator buffered(file.GetStream(), kBufferSize);
  WriteTo(buffered, wasUTF16_ ? GUnicodeEncoding::GetInstance() : encoding_.Get());
  buffered.Flush();
  // changed_ is cleared only after this, so a save that throws can be tried again.
  file.Commit();
  changed_ = false;
  understood_ = true;
}

void GPrefFileModule::SaveAs(const GPathName& path) {
  if (!(path == path_)) {  // the old file stays, whatever it was
    path_ = path;
    readError_ = nullptr;
    understood_ = true;
  }
  // Gets Save past its early return when nothing was changed.
  changed_ = true;
  Save();
}
