#include "LibraryCommon/GLCDocumentManagerBase.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LibraryCommon/GLCException.h"

namespace {

std::uint32_t lastKey = 0;

}  // namespace

GLCDocumentManagerBase::~GLCDocumentManagerBase() {
  for (auto& slot : handles_) {
    if (slot.value.holdsOpen) slot.value.document->Close();
  }
}

std::uint32_t GLCDocumentManagerBase::GetFileKind(const GPathName& path) {
  const GExceptionLocation location(path);
  if (!GFileSystem::FileExistsNoThrow(path)) throw GLCException(3003);
  return GLCDetectFileKind(path);
}

void GLCDocumentManagerBase::ThrowKindError(std::uint32_t kind) {
  switch (kind) {
    case kGLCPDF:
      throw GLCException(3018);
    case kGLCReport1:
      throw GLCException(3019);
    case kGLCReport2:
      throw GLCException(3020);
    case kGLCEditLog:
      throw GLCException(3021);
    case kGLCActionList:
      throw GLCException(3022);
    case kGLCProfile:
      throw GLCException(3023);
    case kGLCQueue:
      throw GLCException(3024);
    case kGLCActionListDatabase:
      throw GLCException(3025);
    case kGLCProfileDatabase:
      throw GLCException(3026);
    case kGLCOutputIntent:
      throw GLCException(3029);
    case kGLCGlobalChange:
      throw GLCException(3030);
    case kGLCLibraryColor:
      throw GLCException(3032);
    case kGLCVariableSet:
      throw GLCException(3033);
    default:
      throw GLCException(3001);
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
  handle.document->CheckIdle();
  handle.holdsOpen = false;
  handle.document->Close();
}

void GLCDocumentManagerBase::ReleaseDocument(std::uint32_t key, std::uint32_t family) {
  const Handle handle = GetHandle(key, family);
  handle.document->CheckIdle();
  handles_.Remove(key);
  if (!HasKeys(handle.document.Get()) && FindDocument(handle.document->GetPath()) == handle.document.Get()) {
    files_.Remove(handle.document->GetPath());
  }
  if (handle.holdsOpen) handle.document->Close();
}

std::uint32_t GLCDocumentManagerBase::NewKey() const {
  do {
    ++lastKey;
  } while (lastKey == 0 || handles_.Contains(lastKey));
  return lastKey;
}

std::uint32_t GLCDocumentManagerBase::AddKey(const GSharedObject<GLCDocument>& document) {
  const std::uint32_t key = NewKey();
  handles_.Put(key, {document, false});
  if (!document->GetPath().IsEmpty()) files_.Put(document->GetPath(), document.Get());
  return key;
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
