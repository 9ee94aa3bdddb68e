#include "MutatorLayer/files/GfmtEditorTool.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "MutatorLayer/files/GfmFileBase.h"

namespace {

GfmAcquiredFile& DemandValidFile(GfmAcquiredFile* file) {
  if (!file || !file->IsValid()) {
    throw GCustomException(GException::kGeneral, GString("Could not acquire an instance of the given file type"));
  }
  return *file;
}

// For a file that is not there, whether the nearest folder above it is.
bool IsPlaceWritable(GPathName path) {
  bool writable = false;
  GTry([&] {
    while (!path.IsEmpty() && !GFileSystem::FileExists(path) && !GFileSystem::FolderExists(path) &&
           path != path.GetParent()) {
      path = path.GetParent();
    }
    writable = GFileSystem::IsWritable(path);
  });
  return writable;
}

}  // namespace

void GfmtSelection::Set(const GTable<GPathName>& paths) {
  if (locked_ || paths == paths_) return;
  vetoed_ = false;
  Notify(kWillChange);
  if (vetoed_) return;
  paths_ = paths;
  Notify(kDidChange);
}

GfmtEditorTool::GfmtEditorTool(std::unique_ptr<GfmAcquiredFile> file, GfmtEditorContext* context)
    : GfmtEditorTool(DemandValidFile(file.get()), context) {
  owned_ = std::move(file);
}

GfmtEditorTool::GfmtEditorTool(GfmAcquiredFile& file, GfmtEditorContext* context)
    : file_(DemandValidFile(&file)), context_(context), canSave_(FindPlaceToSave()) {}

GfmtEditorTool::~GfmtEditorTool() {
  if (!isNew_ || committed_) return;
  GFileSystem::DeleteFileNoThrow(file_.GetSourcePath());
  try {
    if (context_) context_->RemoveEntryAtPath(file_.GetSourcePath());
  } catch (const GException&) {  // the next scan of the tree finds it gone
  }
}

bool GfmtEditorTool::FindPlaceToSave() const {
  const GfmReadOnlyFiles& readOnly = GfmReadOnlyFiles::GetInstance();
  if (IsPlaceWritable(file_.GetSourcePath()) && !readOnly.Contains(file_.GetSourcePath())) return true;
  return context_ && std::ranges::any_of(context_->rootFolders, [&](const GPathName& root) {
           const auto holdsRoot = [&](const GPathName& folder) { return !folder.IsEmpty() && root.IsWithin(folder); };
           return !root.IsEmpty() && !readOnly.Contains(root) && !holdsRoot(context_->favoritesFolder) &&
                  !holdsRoot(context_->recentFolder) && std::ranges::none_of(context_->excludedFolders, holdsRoot);
         });
}

GPathName GfmtEditorTool::ChooseTarget() const {
  GPathName target = file_.GetSourcePath();
  if (!targetFolder_.IsEmpty()) target = GPathName::GPathNameJoined(targetFolder_, target.GetNativeLeaf());
  if (isNew_) {
    const GString name = GfmMakeLeafName(file_.GetFileProperties()->GetName());
    if (!name.IsEmpty()) target.SetLeafNameKeepExtension(name);
  }
  return target;
}

bool GfmtEditorTool::SaveAsNewFile(const GPathName& target) {
  const GPathName old = file_.GetSourcePath();
  file_.SetSourcePath(target);
  if (!file_.SaveBesideSource()) {
    file_.SetSourcePath(old);
    return false;
  }
  // It has another name than the target when that was taken.
  if (context_) context_->RescanFolderOf(file_.GetSourcePath());
  if (isNew_) {
    if (context_) context_->RedirectLinks(old, file_.GetSourcePath());
    GFileSystem::DeleteFileNoThrow(old);
    if (context_) context_->RescanFolderOf(old);
  }
  return true;
}

bool GfmtEditorTool::Commit() {
  committed_ = true;
  if (!CanCommit()) return false;
  const GPathName old = file_.GetSourcePath(), target = ChooseTarget();
  if (!(target == old ? file_.SaveToSource() : SaveAsNewFile(target))) return false;
  const bool wasNew = std::exchange(isNew_, false);
  if (!context_) return true;

  if (target == old) context_->RescanFolderOf(old);
  file_.SetSourcePath(context_->SyncNameToFile(file_.GetSourcePath()));
  GTable<GPathName> selected = wasNew ? GTable<GPathName>{old} : context_->selection.Get();
  std::ranges::replace(selected, old, file_.GetSourcePath());
  context_->selection.Set(selected);
  return true;
}
