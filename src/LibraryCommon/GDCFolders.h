#pragma once

#include <cstdint>

struct GPrInitializeInfo;

// Special folders that are files.
constexpr std::int32_t kXYZProfileFile = 24;
constexpr std::int32_t kReportLayoutFile = 26;

// Makes the process's own folder for temporary files, in the host's folder or the system's, and names the folders of
// preferences, profiles, action lists and variable sets.
void GDCSetUpLibraryFolders(const GPrInitializeInfo& info);
// Deletes the folder made above with what is in it, and nothing else.
void GDCRemoveTemporaryFolder();

// Finds the data files that the library needs. What the host named and is not there gives a warning and the usual place
// counts; it throws when nothing is there either.
void GDCSetUpResourceFolders(const GPrInitializeInfo& info);
void GLCRegisterDefaultMutatorFolders();
