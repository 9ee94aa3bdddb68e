#include "VeltracePDFCoreLayer/manager/GvwEarlierFiles.h"

#include <sys/stat.h>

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
  if (stat(path.c_str(), &status) != 0 || !S_ISREG(status.st_mode)) return {};
  try {
    return GADoc(path, doc.GetPassword(), false);
  } catch (const GAException&) {
    return {};
  }
}

GADoc GvwEarlierFiles::Open(const GInternedName& key, Source source) {
  const auto [at, isNew] = files_.try_emplace({std::string(key.View()), source});
  if (!isNew) return at->second ? at->second->doc : GADoc();
  at->second = std::make_unique<File>();
  File& file = *at->second;

  const GADict mapping = GvwWorkflowDict(doc_).GetFileMapping();
  const GAObject value = mapping.IsValid() ? mapping.Get(key) : GANull();
  if (!value.Is(kGADict)) return {};
  const GADict reference = GADict::FromObject(value);
  if (source == kCopy) {
    const GAObject stream = reference.Get("FileStream"_name);
    if (!stream.Is(kGAStream)) return {};
    file.copy = std::make_unique<GfmTemporaryFile>("Dromal_XXX");
    file.copy->Write(*GAStream::FromObject(stream).GetInStream(true));
    file.doc = OpenFile(file.copy->GetPath(), doc_);
    return file.doc;
  }
  const GAObject text = reference.Get(source == kRelativePath ? "RelativeDIPath"_name : "DIPath"_name);
  if (!text.Is(kGAString) || GAString::FromObject(text).GetText().IsEmpty()) return {};
  GPathName path;
  path.SetFromColonPath(GAString::FromObject(text).GetText());
  if (path.IsRelative()) path = GPathName(doc_.GetPathName().GetParent(), path);
  file.doc = OpenFile(path, doc_);
  return file.doc;
}
