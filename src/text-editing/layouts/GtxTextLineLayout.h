#pragma once

#include "text-editing/layouts/GtxEditTextLayout.h"

// All glyphs on one baseline. Its start, middle or end stays where it is.
class GtxTextLineLayout final : public GtxEditTextLayout {
 public:
  GtxTextLineLayout(GtxAlignment alignment, double angle) : GtxEditTextLayout(alignment, angle) {}
  GtxTextLineLayout(GtxAlignment alignment, const Settings& settings);

  GtxLayoutKind GetKind() const override { return GtxLayoutKind::kLine; }
  void Layout(GtxEditText& text, bool updateBox, bool isInOrder, const GQuad* box) override;
  void Reflow(GtxEditText& text, GtxGlyphMoves& moves) override;
  GQuad GetBounds(double) const override { return bounds_; }

 private:
  void UpdateBounds(const GtxEditText& text);

  GPoint anchor_;
  GQuad bounds_;
};
