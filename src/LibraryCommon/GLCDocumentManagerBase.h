#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "LibraryCommon/GLCDocument.h"

// All documents that the host has opened, by the keys that its handles hold. Keys on one file share the document; the
// last of them takes it along. A key that was released is not given out again before 2^32 others.
class GLCDocumentManagerBase : public GNonCopyable {
 public:
  virtual ~GLCDocumentManagerBase();

  // What a file is; 3003 when there is none.
  static std::uint32_t GetFileKind(const GPathName& path);
  // The result code that says what a file is; for one that is not what it should be.
  [[noreturn]] static void ThrowKindError(std::uint32_t kind);

  // The document of a key, if it is of that family; else 2201. Its content need not be there.
  GSharedObject<GLCDocument> GetDocument(std::uint32_t key, std::uint32_t family) const;
  // The same with the content, which stays until the key is closed or released.
  GSharedObject<GLCDocument> AcquireDocument(std::uint32_t key, std::uint32_t family);
  // Neither works on a document that is at work.
  void CloseDocument(std::uint32_t key, std::uint32_t family);  // 3006 when it is not open for the key
  void ReleaseDocument(std::uint32_t key, std::uint32_t family);

 protected:
  std::uint32_t AddKey(const GSharedObject<GLCDocument>& document);
  // The document on a file, or null.
  GLCDocument* FindDocument(const GPathName& path) const;
  // After the document got a file, or another one than the path given.
  void RefileDocument(const GPathName& oldPath, GLCDocument& document);

 private:
  struct Handle {
    GSharedObject<GLCDocument> document;
    bool holdsOpen = false;
  };
  std::uint32_t NewKey() const;
  Handle& GetHandle(std::uint32_t key, std::uint32_t family);
  bool HasKeys(const GLCDocument* document) const;

  GDict<std::uint32_t, Handle> handles_;
  GDict<GPathName, GLCDocument*> files_;  // of documents that have keys
};
