#pragma once

#include "BasicFrameworkCoreLayer/core/GSubject.h"

// Starts and stops are counted. A start that fails throws, and leaves nothing behind.

// All that action lists need: visitors, variables, report databases.
void GmtPreflightCoreStart();
void GmtPreflightCoreStop();
// The same, and profiles.
void GpetStartProfileItemModule();
void GpetStopProfileItemModule();

// What editors of action lists attach to.
class GmtActionListEditorToolMgr final : public GSubject {
 public:
  // Null while the core does not run.
  static GmtActionListEditorToolMgr* Get();
};
