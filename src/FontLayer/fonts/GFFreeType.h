#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GPathData.h"

// FreeType opens fonts and measures glyphs; all that is asked of it beyond a face goes through here.
class GFFreeType {
 public:
  struct FaceDeleter {
    void operator()(FT_Face face) const { FT_Done_Face(face); }
  };
  using Face = std::unique_ptr<std::remove_pointer_t<FT_Face>, FaceDeleter>;

  // The data must outlive the face. Null when they are no font.
  static Face Open(const void* data, std::size_t length, int fontInCollection);
  // Loads a glyph as it was drawn: font units, no hints, no bitmaps.
  static bool LoadGlyph(FT_Face face, unsigned glyph);
  // Whether the font's glyphs took so much more time than honest ones that no more are loaded.
  static bool IsGivenUp(FT_Face face);
  static void AppendOutline(FT_Outline& outline, double scale, GPathData& path);
  static GRect GetBounds(FT_Outline& outline, double scale);
};
