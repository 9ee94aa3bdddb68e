#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "FontLayer/files/GFParsedStreamManager.h"

// Where fonts and CMaps are looked for by name: levels of folders, each of which falls back on one below it. It owns
// the file managers that it is given. Without levels nothing is found.
class GOFontStateStack : public GNonCopyable {
 public:
  // Where a search starts.
  GFParsedStreamManager* Top() { return GetStreamManager(GetHeight() - 1); }
  // Those of a level that is not there find nothing.
  GFParsedStreamManager* GetStreamManager(std::int32_t level);
  GFFileManager* GetFileManager(std::int32_t level);
  std::int32_t GetHeight() const { return static_cast<std::int32_t>(levels_.size()); }

  // An independent level falls back on none.
  void Push(std::unique_ptr<GFFileManager> files, bool independent = false);
  // A negative base is none, one beyond the top is the top.
  void PushAt(std::unique_ptr<GFFileManager> files, std::int32_t baseLevel);
  void Pop();

 private:
  struct Level {
    GSharedObject<GFParsedStreamManager> manager;
    GFFileManager* files;  // lives as long as the manager
  };
  bool HasLevel(std::int32_t level) const { return level >= 0 && level < GetHeight(); }

  std::vector<Level> levels_;
  GFFileManager noFiles_;
  GFParsedStreamManager noStreams_;
};

// Makes and ends the process's stack; the first start and the last stop count. The object model starts it.
class GOFontModule {
 public:
  static void Initialize();
  static void Terminate();
};

// Null while the module is not started.
GOFontStateStack* GOGetFontModuleState();
