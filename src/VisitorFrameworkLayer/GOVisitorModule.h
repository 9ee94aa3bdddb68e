#pragma once

// Starts and stops all that visitors need to run: the object model, the findings, the runner, the registry. Starts are
// counted; one that fails leaves nothing behind.
class GOVisitorModule {
 public:
  static bool Initialize();
  static void Terminate();
  // For what a class keeps for all its objects: the function is called once, at the next stop, while the model still
  // runs.
  static void AtStop(void (*drop)());
};
