#pragma once

// What the font engine keeps for the process: its texts and the base encodings of Symbol, ZapfDingbats and TrueType's
// Mac Roman map. Starts are counted; the last stop ends it. Fonts and CMaps can be read without it.
class GFFontEngine {
 public:
  static bool Initialize();
  static void Terminate();
};
