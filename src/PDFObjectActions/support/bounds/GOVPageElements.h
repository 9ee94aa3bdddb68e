#pragma once

#include <functional>
#include <optional>
#include <limits>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "PDFObjectLayer/page/GOPage.h"

class GOContent;
class GOElement;

// The arithmetic of measuring: all zeros is no box, and a box may be unbounded.
namespace GOVBounds {

constexpr double kEndless = std::numeric_limits<double>::infinity();
constexpr GRect kEverywhere{-kEndless, -kEndless, kEndless, kEndless};

inline void Unite(GRect& sum, const GRect& box) {
  if (!box.IsEmpty()) sum.AddRect(box);
}
inline GRect Cut(const GRect& a, const GRect& b) { return a.IsEmpty() || b.IsEmpty() ? GRect() : a.Intersect(b); }
// From the current content to the page's user space.
inline GRect ToPage(GRect box) {
  return box.IsEmpty() ? box : box.IsUnbounded() ? kEverywhere : box.Transform(GOContextStack::GetUserMatrix());
}
// What the page shows of a box in its user space.
inline GRect CutToPage(const GRect& box) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  return page ? Cut(box, page->GetBox(GOPage::kMediaBox)) : box;
}

}  // namespace GOVBounds

struct GOVPageElement {
  GOElement& element;
  GRect box;       // in the page's user space, whatever the clip
  GMatrix matrix;  // from its content to there
};

// Hands over each element of the page and of its forms in the order of painting, a form before what it holds, with the
// context as in any visit. No selection is looked at or changed. False when something could not be read or measured.
bool GOVForEachPageElement(GOPage& page, const std::function<void(const GOVPageElement&)>& use,
                           bool withAnnotations = false);

// What shows of the elements of such a walk, one after the other, in the page's user space: their clips, the forms
// around them and the end of the page hide the rest.
class GOVShownBoxes {
 public:
  GRect Get(const GOVPageElement& found);
  // When it is printed.
  bool IsInHiddenLayer(const GOElement& element);

 private:
  GRect room_;  // that the forms around the current content leave
  const GOContent* content_ = nullptr;
  GMatrix matrix_;
  std::optional<GOOCGroupStateMap> layers_;
};

// What of an element its own clip shows, on the page as it is displayed.
GRect GOVGetClippedBox(const GOElement& element);
