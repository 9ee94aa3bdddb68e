#pragma once

#include <vector>

#include "text-editing/layouts/GtxEditTextLayout.h"

// Lines that are broken to fit the width of a box, each aligned in it. The box grows and shrinks at its bottom.
class GtxTextParagraphLayout final : public GtxEditTextLayout {
 public:
  GtxTextParagraphLayout(GtxAlignment alignment, double angle) : GtxEditTextLayout(alignment, angle) {}
  GtxTextParagraphLayout(GtxAlignment alignment, const Settings& settings);

  GtxLayoutKind GetKind() const override { return GtxLayoutKind::kParagraph; }
  void Layout(GtxEditText& text, bool updateBox, bool isInOrder, const GQuad* box) override;
  void Reflow(GtxEditText& text, GtxGlyphMoves& moves) override;
  std::int32_t MoveCaret(const GtxEditText& text, std::int32_t from, Direction direction, Unit unit) const override;
  GQuad GetBounds(double margin) const override;
  void MoveBoxEdge(GtxEditText& text, Edge edge, const GPoint& by) override;
  void Translate(GtxEditText& text, const GPoint& by, GtxGlyphMoves& moves) override;

 private:
  using Lines = std::vector<GtxGlyphs::Line>;
  void SortGlyphs(GtxGlyphs& glyphs) const;
  // Puts line breaks where the glyphs stand on another line.
  void DetectLines(GtxEditText& text);
  void SeparateLines(GtxGlyphs& glyphs) const;
  void TakeLines(const GtxEditText& text);
  void SetUpEmptyText(const GtxEditText& text);
  Lines BreakLines(const GtxGlyphs& glyphs) const;
  void UpdateAnchors(const GtxGlyphs& glyphs, const Lines& lines);
  void PlaceLine(const GtxGlyphs& glyphs, const GtxGlyphs::Line& line, std::size_t number, bool isLast,
                 GtxGlyphMoves& moves) const;
  GPoint GetLineAnchor(const GtxGlyphs& glyphs, const GtxGlyphs::Line& line) const;
  double GetAnchorX() const { return box_.x0 + GetAnchorShare() * box_.GetWidth(); }
  void AlignAnchors();
  GRect GetTextRect(const GtxEditText& text) const;
  void FitBottom(const GtxEditText& text);

  GPoint origin_;                // of the first line
  GRect box_{0, 0, 0, 0};        // in the frame
  GPoint lineFeed_;              // in the frame
  std::vector<GPoint> anchors_;  // of each line, on the page
};
