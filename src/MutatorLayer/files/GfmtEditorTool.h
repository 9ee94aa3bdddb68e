#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "MutatorLayer/profiles/GfmAcquiredFile.h"

// The files that are selected in a tree. Observers hear kWillChange, at which they may Veto, and then kDidChange.
class GfmtSelection final : public GSubject {
 public:
  enum Message : std::int32_t { kDidChange = 0, kWillChange = 10 };
  const GTable<GPathName>& Get() const { return paths_; }
  void Set(const GTable<GPathName>& paths);
  void Veto() { vetoed_ = true; }
  void SetLocked(bool locked) { locked_ = locked; }

 private:
  GTable<GPathName> paths_;
  bool vetoed_ = false, locked_ = false;
};

// The tree of managed files in which an editor works, as its owner shows it.
class GfmtEditorContext {
 public:
  virtual ~GfmtEditorContext() = default;
  virtual void RescanFolderOf(const GPathName& path) = 0;
  virtual void RemoveEntryAtPath(const GPathName& path) = 0;
  // Rewrites the links that lead to a file, and rescans the favourites and the recent files.
  virtual void RedirectLinks(const GPathName& from, const GPathName& to) = 0;
  // Renames a file after its content, and answers its path.
  virtual GPathName SyncNameToFile(const GPathName& path) = 0;

  GTable<GPathName> rootFolders;
  GTable<GPathName> excludedFolders;  // nothing is saved there
  GPathName favoritesFolder, recentFolder;
  GfmtSelection selection;
};

// The base of editors, which work on an acquired file and write it back when the user accepts.
class GfmtEditorTool : GNonCopyable {
 public:
  // Both throw 2450 unless there is a valid file. The context, and a file that is only lent, must outlive the tool.
  explicit GfmtEditorTool(std::unique_ptr<GfmAcquiredFile> file, GfmtEditorContext* context = nullptr);
  explicit GfmtEditorTool(GfmAcquiredFile& file, GfmtEditorContext* context = nullptr);
  virtual ~GfmtEditorTool();

  GfmFile& GetFile() const { return file_.GetFile(); }
  // Where it lies, or in another root folder of the tree.
  bool CanSave() const { return canSave_; }
  // A file that was made for this session: a commit names it after its content, and without one it is deleted.
  void SetNewFile(bool isNew) { isNew_ = isNew; }
  void SetTargetFolder(const GPathName& folder) { targetFolder_ = folder; }

  // Whether the working copy was written back.
  virtual bool Commit();
  virtual bool CanCommit() const { return true; }

 private:
  bool FindPlaceToSave() const;
  GPathName ChooseTarget() const;
  bool SaveAsNewFile(const GPathName& target);

  std::unique_ptr<GfmAcquiredFile> owned_;
  GfmAcquiredFile& file_;
  GfmtEditorContext* const context_;
  const bool canSave_;
  bool isNew_ = false, committed_ = false;
  GPathName targetFolder_;
};

// For the dialogs of a host: texts, and the preferences that hold "ask", "true" or "false".
namespace GfmtDialogs {
inline const GText kCopy{11023000, "copy"};
inline const GText kFavorites{11023001, "Favorites"};
inline const GText kRecent{11023002, "Recent"};
inline const GText kSaveFailed{11023010, "Save failed"};
inline const GText kNotSavedHere{11023011, "The changes could not be saved in this location."};
inline const GText kSaveInLocal{
    11023013,
    "Changes can not be saved in a read-only location. Do you want to save in the \"Local\" category instead?"};
constexpr const char* kStatesSection = "FileManagerTools_ControlPanelDialogStates";
constexpr const char* kUseLocalInstead = "UseLocalInstead";
constexpr const char* kRemoveFromFavoritesWarning = "RemoveFromFavoritesWarning";
constexpr const char* kEditLotsOfFilesWarning = "EditLotsOfFilesWarning";
}  // namespace GfmtDialogs
