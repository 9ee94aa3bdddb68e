#pragma once

// Starts and stops all that the tools stand on: the colour converters and the visitor module. Starts are counted; one
// that fails leaves nothing behind. The tools' caches start by themselves and go when the visitor module stops.
class GOToolsModule {
 public:
  static bool Initialize();
  static void Terminate();
};
