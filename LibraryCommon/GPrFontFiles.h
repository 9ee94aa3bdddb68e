#pragma once

#include <cstdint>

class GFFileManager;

// The fonts that the library finds: those of the machine, and those in the folders that the current configuration adds.
enum GPrFontSet : std::int32_t { kSystemFonts, kCustomFonts };

// Made on first use. It remembers the fonts that it saw, so that the next process need not open them.
GFFileManager& GPrGetFontFiles(GPrFontSet set);
// At the stop.
void GPrReleaseFontFiles();
