#pragma once

// Starts the report databases and the object model below them, and stops them: calls come in pairs.
class GrReportModule {
 public:
  // False, with nothing started, when a part of it can't start.
  static bool Initialize();
  static void Terminate();
};
