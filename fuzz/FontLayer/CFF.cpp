/*
 * Parses the input as a CFF font, scans the charstring of each glyph, and compares glyphs, global
 * subroutines and name with what its own output parses to. A font that is refused with a
 * GFException, or that the writer declines, is a normal end.
 */
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "FontLayer/subsetting/GFCFF.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"
#include "FontLayer/subsetting/GFCharStringScanner.h"

// What was read and written again must read as the same glyphs.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  try {
    const GFCFF font = GFCFF::Read({reinterpret_cast<const char*>(data), size});
    GFCharStringScanner scanner(font);
    for (std::size_t i = 0; i < font.glyphs.size(); ++i) scanner.Scan(i);
    GBuffer written;
    GFReport report;
    if (!GFCFFToCFF(font).Write(written, report)) return 0;
    const GFCFF again = GFCFF::Read(written.View());
    if (again.glyphs != font.glyphs || again.globalSubrs != font.globalSubrs || again.name != font.name) std::abort();
  } catch (const GFException&) {
  }
  return 0;
}
