#pragma once

#include <cstdint>

class GFFileManager;
struct GPrInitializeInfo;

// The fonts that the library finds: those (and the CMaps) that come with it, those of the machine, and those in the
// folders that the current configuration adds.
enum GPrFontSet : std::int32_t { kResourceFonts, kSystemFonts, kCustomFonts };

// Only between start and stop. It remembers the fonts that it saw in a file, so that the next process need not open
// them.
GFFileManager& GPrGetFontFiles(GPrFontSet set);
// Before a run: documents that are open look for their fonts again when the folders have changed.
void GPrRenewFonts();
// At the start, which names those files after the product and reads no folder, and at the stop.
void GPrSetUpFontFiles(const GPrInitializeInfo& info);
void GPrReleaseFontFiles();
