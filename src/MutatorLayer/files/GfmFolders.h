#pragma once

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

struct GFileTypeRecord;

// A folder that holds "Foldername.txt" takes the name in that file's first line, unless another has it, and the file
// goes. Answers the folder's path afterwards.
GPathName GfmApplyFolderNameFile(const GPathName& folder);

// Where nothing is yet: the path itself, or one with "_001", "_002" ... before its extension.
GPathName GfmFindFreePath(const GPathName& path);

// The name of the file for something with that name, with room for a number: nothing in it that any system refuses, and
// never empty or hidden.
GPathName GfmMakeFileName(const GString& name, const GFileTypeRecord& type);
