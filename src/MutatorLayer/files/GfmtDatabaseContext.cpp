#include "MutatorLayer/files/GfmtDatabaseContext.h"

#include "MutatorLayer/files/GfmFileDatabase.h"

void GfmtDatabaseContext::RescanFolderOf(const GPathName& path) { database_.RescanFolderOf(path); }

void GfmtDatabaseContext::RemoveEntryAtPath(const GPathName& path) { database_.RemoveEntryAtPath(path, false); }

void GfmtDatabaseContext::RedirectLinks(const GPathName& from, const GPathName& to) {
  if (!database_.GetSingleFileByPath(from)) return;
  for (GfmLinkCursor i(database_.GetTree(), from, false); i.Next();)
    database_.RewriteLinkFile(i.GetCurrent().GetPath(), to);
  database_.RescanFolderOf(favoritesFolder);
  database_.RescanFolderOf(recentFolder);
}

GPathName GfmtDatabaseContext::SyncNameToFile(const GPathName& path) { return database_.SyncNameToFile(path); }
