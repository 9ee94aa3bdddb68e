#pragma once

// For those who make the core visitors by their IDs: the matrix fix, the fix that splits texts, the two removers, the
// mark of what was added last and the selectors by type. These register themselves like all others, so they are there
// whenever the visitors' tools run. Starts are counted; one that fails counts for nothing.
class GOVCoreVisitorsModule {
 public:
  static bool Initialize();
  static void Terminate();
};
