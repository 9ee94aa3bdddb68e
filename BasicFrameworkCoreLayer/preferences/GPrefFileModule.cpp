/*
 * Loads preferences from a text file into sections_ and writes them back when something changed.
 * Load records two kinds of trouble for Save: readError_ when the file could not be read, which
 * makes Save throw instead of overwriting it, and understood_ as false when some text was not
 * recognised, which makes Save keep a copy first. SaveAs to another path drops both.
 */
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"

namespace {

constexpr std::int32_t kBufferSize = 1 << 16;

// Beside the file, under a name that no search by extension finds.
void KeepCopy(const GPathName& path) {
  // Tries .old, .old2, .old3 and so on until neither a file nor a folder has the name.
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
  try {
    // A missing file counts as empty and not as an error, so a later Save can create it.
    if (!GFileSystem::FileExists(path_)) return;
    GFileInStream file(path_);
    GBufferedInStreamDecorator buffered(file, kBufferSize);
    GBin2TextStream reader(buffered, encoding_.Get());
    understood_ = ReadSections(reader);
  } catch (const GException&) {
    readError_ = std::current_exception();
    throw;
  }
}

// False when there is text that it could not read.
bool GPrefFileModule::ReadSections(GBin2TextStream& reader) {
  GString line;
  if (!reader.ReadNextLine(line)) return true;
  if (!(line == GString("#BEGINPREFS"))) return false;
  for (GString name;;) {
    reader.SkipSpaces(true);
    if (!reader.ReadQuotedString(name)) {
      // The end mark is the last line, if there is one.
      return name.IsEmpty() &&
             (!reader.ReadNextLine(line) || (line == GString("#ENDPREFS") && !reader.ReadNextLine(line)));
    }
    const GBuffer key = GBuffer::FromStdString(name.ToUTF8());
    // The section is filled in place and taken out again if its dictionary cannot be read; those
    // before it stay.
    if (GPrefReadDict(sections_.Put(key, GPrefSection()), reader)) continue;
    sections_.Remove(key);
    return false;
  }
}

void GPrefFileModule::Save() {
  if (!changed_) return;
  if (readError_) std::rethrow_exception(readError_);
  if (!understood_) KeepCopy(path_);
  GSafeReplace file(path_);
  GBufferedOutStreamDecorator buffered(file.GetStream(), kBufferSize);
  WriteTo(buffered, encoding_.Get());
  buffered.Flush();
  file.Commit();
  // Cleared only after the commit, so a Save that throws can be tried again.
  changed_ = false;
  understood_ = true;
}

void GPrefFileModule::SaveAs(const GPathName& path) {
  if (!(path == path_)) {  // the old file stays, whatever it was
    path_ = path;
    readError_ = nullptr;
    understood_ = true;
  }
  changed_ = true;
  Save();
}
