#pragma once

class GPathName;
class GString;

// Writes all texts that the process holds as string files, for translators. It does so at the end of the product when a
// file "NorvaneStringFiles.prefs" lies beside the host program; key "OutputFolder" of its section "General" says where
// (without it beside that file). Problems with files end it quietly.
void DumpStringFiles(const GString& runName);
void SetStringFileDumpPrefix(const GString& prefix);  // of the file names
bool FindStringFilesPrefs(GPathName& path);
// One file for each language and encoding.
void WriteStringFiles(const GPathName& folder);
