#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "text-editing/glyphs/GtxGlyphs.h"

class GtxEditText;

// How far each glyph was moved.
using GtxGlyphMoves = std::unordered_map<GtxGlyph*, GPoint>;

enum class GtxLayoutKind : std::int32_t { kLine, kParagraph };
enum class GtxAlignment : std::int32_t { kLeft, kCenter, kRight, kJustified };

// Places the glyphs of an editable text, which owns it: on one line, or on lines that are broken to fit a box.
// Baselines run at an angle, in degrees; the frame is the page turned back by it. A layout that is made like another
// one keeps its settings; else it takes them from where the glyphs stand when it first lays them out.
class GtxEditTextLayout {
 public:
  static std::unique_ptr<GtxEditTextLayout> Create(GtxLayoutKind kind, GtxAlignment alignment, double angle);
  static std::unique_ptr<GtxEditTextLayout> CreateLike(const GtxEditTextLayout& prototype);
  struct Settings {
    GRect box;  // in the frame; infinite sides are none
    double firstBaseline = 0, charSpacing = 0, wordSpacing = 0, leading = 0, angle = 0;
  };
  static std::unique_ptr<GtxEditTextLayout> CreateInRect(GtxLayoutKind kind, GtxAlignment alignment,
                                                         const Settings& settings);
  virtual ~GtxEditTextLayout() = default;

  virtual GtxLayoutKind GetKind() const = 0;
  GtxAlignment GetAlignment() const { return alignment_; }
  double GetAngle() const { return angle_; }

  // Puts the glyphs in reading order, unless they are, and learns how they stand; none moves. With `updateBox` lines
  // are aligned in the box from now on, which may be given.
  virtual void Layout(GtxEditText& text, bool updateBox, bool isInOrder, const GQuad* box) = 0;
  // Moves the glyphs to where they belong after a change.
  virtual void Reflow(GtxEditText& text, GtxGlyphMoves& moves) = 0;

  // Vectors along the baseline.
  const GPoint& GetCharSpacing() const { return charSpacing_; }
  const GPoint& GetWordSpacing() const { return wordSpacing_; }
  GPoint GetSpacingFor(const GtxGlyph& glyph) const;
  // Lengths along it, for all glyphs. No glyph steps back over its own start.
  void SetCharSpacing(GtxEditText& text, double spacing, GtxGlyphMoves& moves);
  void SetWordSpacing(GtxEditText& text, double spacing, GtxGlyphMoves& moves);

  enum class Direction { kBackwards, kForwards, kUp, kDown };
  enum class Unit { kGlyph, kWord, kLine };
  virtual std::int32_t MoveCaret(const GtxEditText& text, std::int32_t from, Direction direction, Unit unit) const;
  virtual GQuad GetBounds(double margin) const = 0;
  enum class Edge { kLeft, kRight };
  // Only paragraphs have a box, and can be moved.
  virtual void MoveBoxEdge(GtxEditText&, Edge, const GPoint& /*by*/) {}
  virtual void Translate(GtxEditText&, const GPoint& /*by*/, GtxGlyphMoves&) {}

 protected:
  GtxEditTextLayout(GtxAlignment alignment, double angle);
  GtxEditTextLayout(const GtxEditTextLayout&) = default;

  // Where on a line its anchor is: 0 the start, 1 the end.
  double GetAnchorShare() const;
  GPoint ToFrame(GPoint point) const { return point.Transform(toFrame_); }
  GPoint ToPage(GPoint point) const { return point.Transform(toPage_); }
  GPoint GetAnchorOf(const GtxGlyph& first, const GtxGlyph& last) const;
  // The averages of what the glyphs have.
  void TakeSpacing(const GtxGlyphs& glyphs);
  // Each glyph behind the one before it. `spare` is the length that each space gets besides.
  void FlowGlyphs(const GtxGlyphs& glyphs, std::int32_t first, std::int32_t last, double spare,
                  GtxGlyphMoves& moves) const;
  // Those of the range, noting the moves of texts.
  static void ShiftGlyphs(const GtxGlyphs& glyphs, std::int32_t first, std::int32_t last, const GPoint& by,
                          GtxGlyphMoves& moves);
  static bool IsSamePoint(const GPoint& a, const GPoint& b);

  bool keepsSettings_ = false;
  GtxAlignment alignment_;
  double angle_;
  GMatrix toFrame_, toPage_;
  GPoint charSpacing_, wordSpacing_;

 private:
  void SetSpacing(GtxEditText& text, std::uint32_t kinds, double spacing, GPoint& own, GtxGlyphMoves& moves);
};
