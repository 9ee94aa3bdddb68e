/*
 * Opens the input as a font, puts its queries for names, metrics, encodings and glyphs to it, and
 * fills a subsetter on the way. The subsetter first collects glyphs by index and then those of a
 * short text through a simple encoding; its program is made once, at the end. A GFException from
 * any step ends the run quietly, so a step is reached only if none before it threw.
 */
#include <cstddef>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFSimpleSetup.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"
#include "FontLayer/subsetting/GFSubsetter.h"

// Asks a font program everything, and makes a subset with every third glyph, which must open again.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  GMemoryInStream stream(data, static_cast<std::int32_t>(size));
  try {
    const GFFont font(stream);
    std::vector<std::string> names;
    std::string text, registry;
    std::int32_t gids[256], gid, supplement;
    double box[4];
    GBuffer name;
    GCharCode code;
    font.GetFontNames(names);
    font.GetNotice(text);
    font.GetVendorName(text);
    font.GetFontBBox(box);
    font.GetStemV();
    font.GetCMapKind();
    font.IsEmbeddingAllowed(3);
    font.GetBuiltInEncodingGlyphs(gids);
    for (std::int32_t mode = 0; mode < 3; ++mode) {
      font.GetGlyphIDByName(GBuffer("Adieresis"), mode, gid);
      font.GetGlyphIndexForUnicode(GCharCode(std::uint16_t{0x41}), mode, gid);
    }
    GFSubsetter subsetter(font, "Font");
    // Large fonts are cut off at 300 glyphs, of which 0, 3, 6 and so on up to 297 go into the
    // subset.
    for (std::int32_t i = 0; i < font.GetGlyphCount() && i < 300; ++i) {
      font.GetGlyph(i).GetOutline();
      font.GetGlyphNameForGID(i, 2, name);
      font.GetUnicodeForGlyph(i, 2, code);
      if (i % 3 == 0) subsetter.AddGlyphID(i);
    }
    const auto encoding = GMakeShared<GFEncodingSimple>();
    // The parity of the size picks the flag, so that inputs of different length try both ways.
    GFBuildSimpleEncodingForFont(font, size % 2 == 0, GString(), *encoding);
    GFReport report;
    subsetter.AddGlyph(GBuffer("\x01 Text\xB2\xE4"), *encoding, report);
    // Each of these views is made only after CanHold has agreed to the font.
    if (GFFontTrueType::CanHold(font)) GFFontTrueType(font).GetVerticalGlyph(5);
    if (GFFontCFF::CanHold(font)) GFFontCFF(font).GetCIDSystemInfo(text, registry, supplement);
    if (GFFontType1::CanHold(font)) GFConvertType1ToCFF(font);
    GInternedName kind;
    font.GetFontProgram(kind);
    // No subset is no failure; one that was made must open and give an outline.
    if (const auto subset = subsetter.GetSubsetProgram(text, kind)) GFFont(*subset).GetGlyph(0).GetOutline();
  } catch (const GFException&) {
  }
  return 0;
}
