/*
 * Lets the host walk through the files of a folder and open the current one. An iterator is
 * created first, then started on a folder or on one of the numbered databases, moved with
 * NLM_NextIterator, and ended when no longer needed. The state lives in a GVLIteratorFolder behind
 * the host's handle, which each call after the creation looks up again.
 */
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/GVLIteratorFolder.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

GVLIteratorFolder& GetIterator(const NLM_IteratorHandle* field) {
  return static_cast<GVLIteratorFolder&>(GVLGetObjectHandle(field, kGLCFolderIterator));
}

void StartDatabase(const NLM_StartDatabaseBlock* block) {
  // The numbers of the special folders, by NLM_Database.
  constexpr std::int32_t kFolders[] = {58, 18, 59, 20, 60, 61, 17, 19, 62, 50, 51};
  // Databases count from 1: 1 takes the first of the 11 folder numbers and 11 the last, while 0
  // and 12 are refused.
  if (block->database < 1 || block->database > static_cast<std::int32_t>(std::size(kFolders))) {
    GLCThrow(NLM_E_ENUM_VALUE);
  }
  GetIterator(block->iterator)
      .Start(GFileSystem::GetSpecialFolder(kFolders[block->database - 1]), GVLIteratorFolder::kAllKnownKinds);
}

}  // namespace

std::int32_t NLM_CreateIterator(const NLM_CreateIteratorBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    if (block->kind != 1 && block->kind != 2) GLCThrow(NLM_E_ENUM_VALUE);
    // Comes before the iterator is created, as one without a usable field could not be handed
    // over.
    GLCCheckHandleField(block->iterator);
    GVLSetObjectHandle(GVLIteratorMgr::Create(), block->iterator);
  });
}

std::int32_t NLM_EndIterator(NLM_IteratorHandle* iterator) {
  return NLM_Call([=] {
    // Taken before the handle is released, because the handle can no longer lead to the item that
    // Remove needs.
    const GLCItem& item = GetIterator(iterator);
    GVLReleaseObjectHandle(iterator);
    GVLIteratorMgr::Remove(item);
  });
}

std::int32_t NLM_StartIteratorFolder(const NLM_StartFolderBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GPathName folder = GLCFilePath::Read(block->folder);
    GVLIteratorFolder& iterator = GetIterator(block->iterator);
    if (folder.IsRelative()) GLCThrow(NLM_E_NO_FOLDER);
    iterator.Start(folder, static_cast<std::uint32_t>(block->filter));
  });
}

std::int32_t NLM_StartIteratorDatabase(const NLM_StartDatabaseBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    StartDatabase(block);
  });
}

std::int32_t NLM_StartIteratorMutator(const NLM_StartDatabaseBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // A number beyond this one gets NLM_E_NOT_IMPLEMENTED, before StartDatabase can judge its
    // range.
    if (block->database > NLM_DATABASE_SHARED_ACTION_LISTS) GLCThrow(NLM_E_NOT_IMPLEMENTED);
    StartDatabase(block);
  });
}

std::int32_t NLM_NextIterator(const NLM_IteratorHandle* iterator) {
  return NLM_Call([=] { GetIterator(iterator).Next(); });
}

std::int32_t NLM_QueryType(NLM_QueryTypeBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    block->kind = static_cast<std::int32_t>(GetIterator(block->iterator).GetCurrentType());
  });
}

std::int32_t NLM_GetIteratorPath(const NLM_IteratorPathBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GVLIteratorFolder& iterator = GetIterator(block->iterator);
    GLCBufferToBlock(GLCFilePath::ToBytes(iterator.GetCurrentPath(), block->encoding), block->path);
  });
}

std::int32_t NLM_CreateDocumentHandleFromIterator(NLM_OpenCurrentBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GVLIteratorFolder& iterator = GetIterator(block->iterator);
    std::uint32_t kind = iterator.GetCurrentType();
    // The versions of a report share one way to open, and so do the mutators; the host gets the
    // family code here, not the exact type that NLM_QueryType gives.
    if (GLCIsOfFamily(kind, kGLCReports)) kind = kGLCReports;
    if (GLCIsOfFamily(kind, kGLCMutators)) kind = kGLCMutators;
    // Written before the file is opened, so the host learns the kind even if opening fails or the
    // type has no handle.
    block->kind = static_cast<std::int32_t>(kind);
    GLCCheckHandleField(block->document);
    const GPathName path = GLCFilePath::Normalize(iterator.GetCurrentPath());
    GVLDocumentManager& manager = *GVLGetDocumentManager();
    // The kind decides which handle type block->document is taken for, so the host's field has to
    // match it. The passwords are read for a PDF only.
    if (kind == kGLCPDF) {
      const GLCPasswordPair passwords = GLCPasswordPair::Read(block->passwords);
      GLCNewDocHandle(manager.OpenPdf(path, passwords), static_cast<NLM_PdfHandle*>(block->document));
    } else if (kind == kGLCReports) {
      GLCNewDocHandle(manager.OpenReport(path), static_cast<NLM_ReportHandle*>(block->document));
    } else if (kind == kGLCMutators) {
      GLCNewDocHandle(manager.OpenMutator(path), static_cast<NLM_MutatorHandle*>(block->document));
    } else {
      GLCThrow(NLM_E_FILE_TYPE);
    }
  });
}
