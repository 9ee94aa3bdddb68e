#include "LibraryCommon/GLCDocumentManagerBase.h"

#include "LibraryCommon/GLCException.h"

namespace {

std::uint32_t lastKey = 0;

}  // namespace

GLCDocumentManagerBase::~GLCDocumentManagerBase() {
  for (auto& slot : handles_) {
    if (slot.value.holdsOpen) slot.value.document->Close();
  }
}

GLCDocumentManagerBase::Handle& GLCDocumentManagerBase::GetHandle(std::uint32_t key, std::uint32_t family) {
  Handle* handle = handles_.Find(key);
  if (!handle || !GLCIsOfFamily(handle->document->GetClassCode(), family)) throw GLCException(2201);
  return *handle;
}

GSharedObject<GLCDocument> GLCDocumentManagerBase::GetDocument(std::uint32_t key, std::uint32_t family) const {
  return const_cast<GLCDocumentManagerBase*>(this)->GetHandle(key, family).document;
}

GSharedObject<GLCDocument> GLCDocumentManagerBase::AcquireDocument(std::uint32_t key, std::uint32_t family) {
  Handle& handle = GetHandle(key, family);
  if (!handle.holdsOpen) {
    handle.document->Open();
    handle.holdsOpen = true;
  }
  return handle.document;
}

void GLCDocumentManagerBase::CloseDocument(std::uint32_t key, std::uint32_t family) {
  Handle& handle = GetHandle(key, family);
  if (!handle.holdsOpen) throw GLCException(3006);
  handle.holdsOpen = false;
  handle.document->Close();
}

void GLCDocumentManagerBase::ReleaseDocument(std::uint32_t key, std::uint32_t family) {
  const Handle handle = GetHandle(key, family);
  handles_.Remove(key);
  if (!HasKeys(handle.document.Get()) && FindDocument(handle.document->GetPath()) == handle.document.Get()) {
    files_.Remove(handle.document->GetPath());
  }
  if (handle.holdsOpen) handle.document->Close();
}

std::uint32_t GLCDocumentManagerBase::AddKey(const GSharedObject<GLCDocument>& document) {
  do {
    ++lastKey;
  } while (lastKey == 0 || handles_.Contains(lastKey));
  handles_.Put(lastKey, {document, false});
  if (!document->GetPath().IsEmpty()) files_.Put(document->GetPath(), document.Get());
  return lastKey;
}

GLCDocument* GLCDocumentManagerBase::FindDocument(const GPathName& path) const {
  GLCDocument* const* document = files_.Find(path);
  return document ? *document : nullptr;
}

void GLCDocumentManagerBase::RefileDocument(const GPathName& oldPath, GLCDocument& document) {
  if (oldPath == document.GetPath()) return;
  if (FindDocument(oldPath) == &document) files_.Remove(oldPath);
  files_.Put(document.GetPath(), &document);
}

bool GLCDocumentManagerBase::HasKeys(const GLCDocument* document) const {
  for (const auto& slot : handles_) {
    if (slot.value.document == document) return true;
  }
  return false;
}
