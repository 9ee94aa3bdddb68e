/*
 * Opens the files that the file mapping leads to and keeps their handles, so that a later request
 * gets the same one. A mapping entry is turned into a name, either a stream's object number or a
 * native path, and that name is looked up before anything is opened; copies first go into a
 * temporary file. An opening that gave an empty handle is kept too and isn't tried again.
 */
#include "VeltracePDFCoreLayer/manager/GvwEarlierFiles.h"

#include <sys/stat.h>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "VeltracePDFCoreLayer/manager/GvwWorkflowDict.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"

struct GvwEarlierFiles::File {
  std::unique_ptr<GfmTemporaryFile> copy;
  GADoc doc;
};

GvwEarlierFiles::GvwEarlierFiles(const GADoc& doc) : doc_(doc) {}

GvwEarlierFiles::~GvwEarlierFiles() {
  // Documents close here, before the map lets go of the temporary files that some of them lie in.
  for (auto& [key, file] : files_) {
    if (!file->doc.IsValid()) continue;
    try {
      file->doc.Close();
    } catch (const GException&) {  // a listener's fault
    }
  }
}

GADoc GvwEarlierFiles::OpenFile(const GPathName& path, const GADoc& doc) {
  // The path stands in the document, which may come from anywhere.
  struct stat status;
  // Links are followed, so one to a regular file passes. Folders and devices don't, nor do pipes,
  // which could block on opening.
  if (stat(path.c_str(), &status) != 0 || !S_ISREG(status.st_mode)) return {};
  try {
    return GADoc(path, doc.GetPassword(), false);
  } catch (const GAException&) {
    return {};
  }
}

GADoc GvwEarlierFiles::Open(const GInternedName& key, Source source) {
  const GADict mapping = GvwWorkflowDict(doc_).GetFileMapping();
  const GAObject reference = mapping.IsValid() ? mapping.Get(key) : GANull();
  if (!reference.Is(kGADict)) return {};
  constexpr const char* kFields[] = {"FileStream", "RelativeDIPath", "DIPath"};  // by Source
  const GAObject value = GADict::FromObject(reference).Get(GInternedName(kFields[source]));

  GPathName path;
  std::string name;
  if (source == kCopy) {
    if (!value.Is(kGAStream)) return {};
    name = std::to_string(value.GetObjectNumber());
  } else {
    if (!value.Is(kGAString) || GAString::FromObject(value).GetText().IsEmpty()) return {};
    path.SetFromColonPath(GAString::FromObject(value).GetText());
    // Relative paths count from the document's folder, not from the working directory of the
    // process.
    if (path.IsRelative()) path = GPathName(doc_.GetPathName().GetParent(), path);
    name = path.GetNative();
  }
  if (const auto at = files_.find(name); at != files_.end()) return at->second->doc;
  auto file = std::make_unique<File>();
  if (source == kCopy) {
    file->copy = std::make_unique<GfmTemporaryFile>("Dromal_XXX");
    file->copy->Write(*GAStream::FromObject(value).GetInStream(true));
    path = file->copy->GetPath();
  }
  file->doc = OpenFile(path, doc_);
  return files_.emplace(name, std::move(file)).first->second->doc;
}
