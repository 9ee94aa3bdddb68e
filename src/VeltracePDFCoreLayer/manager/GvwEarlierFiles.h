#pragma once

#include <map>
#include <memory>

#include "pdf-core/objects/GADoc.h"

class GfmTemporaryFile;

// The files that sessions of a document started from, by their keys in its file mapping: the copy inside the document,
// or what lies at their paths. Each is opened once, whatever number of keys lead to it, and stays open as long as this
// object lives.
class GvwEarlierFiles : GNonCopyable {
 public:
  enum Source { kCopy, kRelativePath, kFullPath };

  explicit GvwEarlierFiles(const GADoc& doc);
  ~GvwEarlierFiles();

  // An empty handle for what is not there, or opens neither without password nor with that of the document.
  GADoc Open(const GInternedName& key, Source source);
  // The caller closes it.
  static GADoc OpenFile(const GPathName& path, const GADoc& doc);

 private:
  struct File;
  const GADoc doc_;
  std::map<std::string, std::unique_ptr<File>> files_;  // by their paths, and by the numbers of their streams
};
