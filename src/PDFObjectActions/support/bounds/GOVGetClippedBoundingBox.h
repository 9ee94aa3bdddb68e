#pragma once

#include <optional>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/core/GOVCollector.h"

// Measures what shows of a page that accepts it, in the page's user space: each element as far as its clip, the forms
// around it and a page box let it. Forms count only by what they hold, and text that nobody sees only where there is
// nothing else. It adds up over all that it is shown.
class GOVGetClippedBoundingBox : public GOVCollector {
 public:
  enum Limit { kNoLimit, kCropBox, kMediaBox };

  // `selectedOnly`: only selected elements and sub-paths count, and only selected clips and forms limit them.
  explicit GOVGetClippedBoundingBox(bool selectedOnly, Limit limit = kCropBox);

  const GRect& GetBox() const { return box_.IsEmpty() ? unseen_ : box_; }  // empty when there is nothing

  // What shows of a box in the current content, in the page's user space. The clip may be null.
  GRect ClipToVisible(const GRect& box, const GOClippingObject* clip) const;

  void BeginPage(GOPage& page) override;
  void BeginForm(GOForm& form) override;
  void EndForm(GOForm&) override { limits_.pop_back(); }
  void VisitElement(GOElement& element) override;
  void VisitPath(GOPath& path) override;

 protected:
  // An element without its clip, in the coordinates of its content.
  virtual GRect Measure(GOElement& element);

 private:
  GRect Clip(const GRect& box, const GOClippingObject& clip) const;

  bool selectedOnly_;
  Limit limit_;
  GRect box_, unseen_;
  std::vector<GRect> limits_{GOVBounds::kEverywhere};
};

// InDesign gives groups a box that is larger than any page, Inkscape that of the whole page. Such a group is as large
// as what shows of it, in the page's user space, and unbounded when that has no end either. None for all other
// elements: their own box counts. `onAnyPage`: the answer must not depend on the size of the current page, so only
// those of InDesign count.
std::optional<GRect> GOVMeasureEndlessGroup(GOElement& element, bool onAnyPage = false);
// The element's rough box in the page's user space or as the page is displayed; of such a group what shows, if it has
// an end.
GRect GOVGetRoughBox(GOElement& element, GOBoundsMode space);
