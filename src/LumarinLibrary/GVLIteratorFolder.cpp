/*
 * Walks the entries of one folder and stops at those whose detected kind has all its bits in the
 * filter. Starting opens the file system iterator and looks for the first match; stepping leaves
 * the current entry and looks for the next. Both share one search, which keeps the kind it found
 * for the getters. The host's iterators live in one list for the whole process, and a reference to
 * one holds until it is removed or the list is cleared.
 */
#include "LumarinLibrary/GVLIteratorFolder.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/GLCHelperFunctions.h"

namespace {

constexpr std::uint32_t kKinds[] = {
    kGLCPDF,     kGLCReport1, kGLCReport2,      kGLCProfile,      kGLCActionList,   kGLCActionListDatabase,
    kGLCEditLog, kGLCQueue,   kGLCOutputIntent, kGLCGlobalChange, kGLCLibraryColor, kGLCProfileDatabase,
    kGLCFolder,  kGLCUnknown, kGLCVariableSet,
};

bool Selects(std::uint32_t filter, std::uint32_t kind) { return (filter & kind) == kind; }

// A file that cannot be read must not end the walk. One that is encrypted in an unknown way is a PDF file all the same:
// the host hears of it when it opens it.
std::uint32_t GetKind(const GPathName& path) {
  try {
    return GLCDetectFileKind(path);
  } catch (const GLCException& exception) {
    return exception.GetErrorCode() == NLM_E_ENCRYPTED ? kGLCPDF : kGLCUnknown;
  } catch (const GException&) {
    return kGLCUnknown;
  }
}

std::vector<std::unique_ptr<GVLIteratorFolder>>& Iterators() {
  // Made on the heap and not deleted at exit, so the list outlives the destructors of other static
  // objects.
  static auto& iterators = *new std::vector<std::unique_ptr<GVLIteratorFolder>>;
  return iterators;
}

}  // namespace

void GVLIteratorFolder::Start(const GPathName& folder, std::uint32_t filter) {
  const auto count =
      std::count_if(std::begin(kKinds), std::end(kKinds), [&](std::uint32_t kind) { return Selects(filter, kind); });
  if (count == 0) GLCThrow(NLM_E_ENUM_VALUE);
  using Entries = GFileSystemIterator;
  std::int32_t wanted = Entries::kIterateAliases | Entries::kIterateInvisible;
  const bool withFolders = Selects(filter, kGLCFolder);
  if (withFolders) wanted |= Entries::kIterateFolders;
  if (!withFolders || count > 1) wanted |= Entries::kIterateFiles;
  // Set before the search, so that after a start without a match Next answers the end, not that
  // nothing was started.
  isStarted_ = true;
  filter_ = filter;
  entries_ = GFileSystemIterator(folder, wanted, 0);
  FindMatch();
}

void GVLIteratorFolder::Next() {
  if (!isStarted_) GLCThrow(NLM_E_ITERATOR_NOT_STARTED);
  // At the end there is no entry to leave; a further call then throws NLM_E_ITERATOR_END again.
  if (entries_.GetCurrent()) entries_.Next();
  FindMatch();
}

void GVLIteratorFolder::FindMatch() {
  for (; entries_.GetCurrent(); entries_.Next()) {
    type_ = GetKind(*entries_.GetCurrent());
    if (Selects(filter_, type_)) return;
  }
  GLCThrow(NLM_E_ITERATOR_END);
}

std::uint32_t GVLIteratorFolder::GetCurrentType() const {
  if (!entries_.GetCurrent()) GLCThrow(NLM_E_ITERATOR_NOT_STARTED);
  return type_;
}

const GPathName& GVLIteratorFolder::GetCurrentPath() const {
  if (!entries_.GetCurrent()) GLCThrow(NLM_E_ITERATOR_NOT_STARTED);
  return *entries_.GetCurrent();
}

GVLIteratorFolder& GVLIteratorMgr::Create() { return *Iterators().emplace_back(std::make_unique<GVLIteratorFolder>()); }

void GVLIteratorMgr::Remove(const GLCItem& iterator) {
  std::erase_if(Iterators(), [&](const auto& owned) { return owned.get() == &iterator; });
}

void GVLIteratorMgr::ShutDown() { Iterators().clear(); }
