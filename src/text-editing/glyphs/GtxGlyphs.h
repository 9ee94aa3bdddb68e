#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOTextBase;

// What a place in an editable text is; sets of kinds are sums.
enum GtxGlyphKind : std::uint32_t {
  kGtxCharacter = 1,
  kGtxWordBreak = 2,  // a character behind which a line may end
  kGtxSpace = 4,
  kGtxEmptySpace = 8,  // a gap without a character
  kGtxStart = 16,
  kGtxEnd = 32,
  kGtxLineBreak = 64,  // before the first glyph of each further line of a paragraph
};
constexpr std::uint32_t kGtxVisible = kGtxCharacter | kGtxWordBreak;
constexpr std::uint32_t kGtxTexts = kGtxVisible | kGtxSpace;  // these have text objects
constexpr std::uint32_t kGtxSpaces = kGtxSpace | kGtxEmptySpace;
constexpr std::uint32_t kGtxFlowing = kGtxTexts | kGtxEmptySpace;
constexpr std::uint32_t kGtxContent = kGtxFlowing | kGtxEnd;  // where a caret can stand

// Points and vectors are those of the page's user space.
struct GtxGlyph {
  // One without a text.
  static GtxGlyph OfKind(GtxGlyphKind kind, double size = 0) {
    GtxGlyph glyph;
    glyph.kind = kind;
    glyph.fontSize = glyph.emSize = glyph.ascent = size;
    return glyph;
  }
  bool Is(std::uint32_t kinds) const { return (kind & kinds) != 0; }
  GPoint GetAdvance() const { return {end.x - start.x, end.y - start.y}; }
  void Translate(const GPoint& by) {
    for (GPoint* point : {&start, &end}) point->x += by.x, point->y += by.y;
  }

  GtxGlyphKind kind = kGtxCharacter;
  GOTextBase* text = nullptr;  // of one character, on the page
  GPoint start, end;           // of the baseline
  GPoint spacing;              // the further advance behind it
  double fontSize = 0, emSize = 0;
  double ascent = 0, descent = 0;
};

// The glyphs of an editable text in reading order, between a start and an end glyph. Searches answer indices.
class GtxGlyphs : public GNonCopyable {
 public:
  static constexpr std::int32_t kNone = -1;

  std::int32_t GetCount() const { return static_cast<std::int32_t>(glyphs_.size()); }
  std::int32_t GetLast() const { return GetCount() - 1; }
  GtxGlyph& operator[](std::int32_t index) const { return *glyphs_[static_cast<std::size_t>(index)]; }
  std::int32_t IndexOf(const GtxGlyph* glyph) const;
  std::int32_t CountKinds(std::uint32_t kinds) const;

  GtxGlyph& Insert(std::int32_t index, const GtxGlyph& glyph);
  void Remove(std::int32_t index);
  void RemoveKinds(std::uint32_t kinds);
  // Those between start and end; `order` is a permutation of their indices.
  void Reorder(const std::vector<std::int32_t>& order);

  // The next or previous glyph of one of the kinds, or kNone.
  std::int32_t FindKind(std::uint32_t kinds, std::int32_t from, bool forward) const;
  std::int32_t GetFirstContent() const;
  // Stays within the content.
  std::int32_t StepContent(std::int32_t from, bool forward) const;
  // A word begins with a character behind anything else. Forward without one: the end.
  std::int32_t FindWordStart(std::int32_t from, bool forward) const;
  // The last character at or before `last`, but not before `first`.
  std::int32_t FindLastVisible(std::int32_t first, std::int32_t last) const;

  // The first and the last content glyph of a line.
  using Line = std::pair<std::int32_t, std::int32_t>;
  Line GetLineAt(std::int32_t index) const;
  std::vector<Line> SplitIntoLines(std::int32_t first, std::int32_t last) const;

 private:
  std::vector<std::unique_ptr<GtxGlyph>> glyphs_;
};
