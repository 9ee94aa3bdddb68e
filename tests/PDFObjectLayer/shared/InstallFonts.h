#pragma once

#include <string>

#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "tests/SourceFolder.h"

// The object model alone finds no font and no CMap by name, not even Identity-H. These hold until it is stopped.

inline void InstallFontFolder(const std::string& folder) {
  auto files = std::make_unique<GFFileManager>();
  files->AddFolder(GPathName(folder));
  GOGetFontModuleState()->Push(std::move(files));
}

// What the library brings along: the predefined CMaps, and the 14 standard fonts with their widths.
inline void InstallLibraryFonts() {
  InstallFontFolder(GetBuildPath("Resources/CMap"));
  InstallFontFolder(GetBuildPath("Resources/FontMetrics"));
}
