#include "LibraryCommon/GLCDocumentManagerBase.h"

#include <utility>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"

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
  if (!GFileSystem::FileExistsNoThrow(path)) throw GLCException(NLM_E_FILE_NOT_FOUND);
  return GLCDetectFileKind(path);
}

void GLCDocumentManagerBase::ThrowKindError(std::uint32_t kind) {
  switch (kind) {
    case kGLCPDF:
      throw GLCException(NLM_E_IS_PDF);
    case kGLCReport1:
      throw GLCException(NLM_E_IS_REPORT_1);
    case kGLCReport2:
      throw GLCException(NLM_E_IS_REPORT_2);
    case kGLCEditLog:
      throw GLCException(NLM_E_IS_EDIT_LOG);
    case kGLCActionList:
      throw GLCException(NLM_E_IS_ACTION_LIST);
    case kGLCProfile:
      throw GLCException(NLM_E_IS_PROFILE);
    case kGLCQueue:
      throw GLCException(NLM_E_IS_QUEUE);
    case kGLCActionListDatabase:
      throw GLCException(NLM_E_IS_ACTION_LIST_DATABASE);
    case kGLCProfileDatabase:
      throw GLCException(NLM_E_IS_PROFILE_DATABASE);
    case kGLCOutputIntent:
      throw GLCException(NLM_E_IS_OUTPUT_INTENT);
    case kGLCGlobalChange:
      throw GLCException(NLM_E_IS_GLOBAL_CHANGE);
    case kGLCLibraryColor:
      throw GLCException(NLM_E_IS_LIBRARY_COLOR);
    case kGLCVariableSet:
      throw GLCException(NLM_E_IS_VARIABLE_SET);
    default:
      throw GLCException(NLM_E_FILE_TYPE);
  }
}

GLCDocumentManagerBase::Handle& GLCDocumentManagerBase::GetHandle(std::uint32_t key, std::uint32_t family) {
  Handle* handle = handles_.Find(key);
  if (!handle || !GLCIsOfFamily(handle->document->GetClassCode(), family)) throw GLCException(NLM_E_ARGUMENT);
  return *handle;
}

GSharedObject<GLCDocument> GLCDocumentManagerBase::GetDocument(std::uint32_t key, std::uint32_t family) const {
  return const_cast<GLCDocumentManagerBase*>(this)->GetHandle(key, family).document;
}

GSharedObject<GLCDocument> GLCDocumentManagerBase::AcquireDocument(std::uint32_t key, std::uint32_t family) {
  const Handle before = GetHandle(key, family);
  if (before.holdsOpen) return before.document;
  // The host's functions may run meanwhile: they can't release the document, but may add others to the table, or have
  // opened this one for its key.
  const GLCDocument::ReadScope loading(*before.document);
  before.document->Open();
  if (std::exchange(GetHandle(key, family).holdsOpen, true)) before.document->Close();
  return before.document;
}

void GLCDocumentManagerBase::CloseDocument(std::uint32_t key, std::uint32_t family) {
  Handle& handle = GetHandle(key, family);
  if (!handle.holdsOpen) throw GLCException(NLM_E_NOT_OPEN);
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
