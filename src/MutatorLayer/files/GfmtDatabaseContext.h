#pragma once

#include "MutatorLayer/files/GfmtEditorTool.h"

class GfmFileDatabase;

// The context of editors that work on the files of a database, which must outlive it.
class GfmtDatabaseContext final : public GfmtEditorContext {
 public:
  explicit GfmtDatabaseContext(GfmFileDatabase& database) : database_(database) {}
  void RescanFolderOf(const GPathName& path) override;
  void RemoveEntryAtPath(const GPathName& path) override;
  void RedirectLinks(const GPathName& from, const GPathName& to) override;
  GPathName SyncNameToFile(const GPathName& path) override;

 private:
  GfmFileDatabase& database_;
};
