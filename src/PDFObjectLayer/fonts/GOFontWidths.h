#pragma once

#include <cstdint>
#include <functional>

#include "pdf-core/objects/GADoc.h"

class GFEncodingComposite;
class GFEncodingSimple;

// The widths of font dictionaries, from the glyphs that an encoding finds in its font. Whoever writes them into the
// dictionary of a font resource resets its caches.

// "FirstChar", "LastChar" and "Widths" of a simple font.
struct GOSimpleWidths {
  // From the first to the last code whose width is not the missing one; when there is none, that width for the space.
  static GOSimpleWidths FromCodes(const std::function<double(std::uint8_t)>& getWidth, double missingWidth,
                                  const GADoc& doc);
  void PutInto(const GADict& font) const;

  std::int32_t firstChar, lastChar;
  GAArray widths;
  bool areAllMissing;
};

// The width of the longer of the runs of equal widths at the two ends of the codes; 700050 without a font.
double GOGetDominantWidth(const GFEncodingSimple& encoding);
GOSimpleWidths GOBuildSimpleWidths(const GFEncodingSimple& encoding, double missingWidth, const GADoc& doc);
// With the descriptor's "MissingWidth"; a font without a descriptor gets one.
void GOWriteSimpleWidths(const GADict& font, const GFEncodingSimple& encoding);

// Makes "W" and "W2" of a CIDFont, whose defaults are the metrics of glyph 0. The encoding must outlive it, and have a
// font.
class GOCompositeArrayCreator {
 public:
  enum Defaults { kRounded, kExact };

  GOCompositeArrayCreator(const GFEncodingComposite& encoding, const GADoc& doc);

  double GetDefaultWidth() const { return width_; }
  double GetDefaultVerticalDisplacement() const { return verticalDisplacement_; }
  double GetDefaultVerticalOriginY() const { return verticalOriginY_; }
  // Empty arrays when all CIDs have the default metrics.
  GAArray CreateWArray() const;
  GAArray CreateW2Array() const;

  // Store such an array and the defaults, and remove what says nothing. An empty handle removes "W2" and "DW2".
  void PutWidths(const GADict& cidFont, const GAArray& widths, Defaults defaults) const;
  void PutVerticalMetrics(const GADict& cidFont, const GAArray& metrics, Defaults defaults) const;

 private:
  GANumber CreateDefault(double value, Defaults defaults) const;

  const GFEncodingComposite& encoding_;
  GADoc doc_;
  double width_, verticalDisplacement_, verticalOriginY_;
};

// "W" and "DW", and for vertical writing "W2" and "DW2".
void GOWriteCIDWidths(const GADict& cidFont, const GFEncodingComposite& encoding);
// Each CID that shows a glyph other than glyph 0, in ascending order.
void GOForEachCIDAndGlyph(const GFEncodingComposite& encoding,
                          const std::function<void(std::int32_t cid, std::int32_t gid)>& visit);
