#pragma once

#include <vector>

#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/core/GOVCollector.h"

// Measures a page that accepts it, in the page's user space: the box around all its elements, forms among them, and the
// box that all of them share. Unbounded elements do not count. It adds up over all that it is shown.
class GOVGetFixedBoundingBox final : public GOVCollector {
 public:
  // `includeClips`: clip paths and clip texts are measured like elements.
  GOVGetFixedBoundingBox(bool selectedOnly, bool includeClips);
  // Each element counts only as far as its clip and the forms around it let it show, and blanks alone don't.
  void SetApplyClipping(bool apply) { applyClipping_ = apply; }
  void SetOnAnyPage(bool any) { onAnyPage_ = any; }  // see GOVMeasureEndlessGroup

  const GRect& GetUnionBox() const { return union_; }    // empty without any element
  const GRect& GetCommonBox() const { return common_; }  // then unbounded; empty when they share nothing

  void VisitElement(GOElement& element) override;
  void VisitClipPath(GOClipPath& path) override;
  void VisitClipText(GOClipText& text) override;
  void BeginForm(GOForm& form) override;
  void EndForm(GOForm&) override { limits_.pop_back(); }

 private:
  GRect Measure(GOElement& element) const;
  void MeasureClip(const GOClippingObject& clip);
  void Fold(const GRect& box);

  bool selectedOnly_, includeClips_, applyClipping_ = false, onAnyPage_ = false;
  GRect union_, common_ = GOVBounds::kEverywhere;
  std::vector<GRect> limits_{GOVBounds::kEverywhere};
};
