#pragma once

// Starts the object model and everything below it, and stops it: calls come in pairs, the first start and the last stop
// count. Model objects must be gone before the last stop.
class GOModule {
 public:
  // False, with nothing started, when a part of it can't start.
  static bool Initialize();
  static void Terminate();

  // A step of the start: the English texts of the object model's failures and of the names of what it finds.
  static void RegisterMessages();
};
