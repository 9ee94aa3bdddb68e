#pragma once

#include "LumarinLibrary/include/NLM.h"

// Tells the host what product this is. It needs no started library: what is missing for it is there for the call.
class GVLGetLibraryInfo {
 public:
  static void Get(const NLM_LibraryInfoBlock* block);
};
