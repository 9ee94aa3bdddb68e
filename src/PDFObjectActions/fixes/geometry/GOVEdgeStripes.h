#pragma once

#include <cstdint>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectActions/support/images/GOVSeenParts.h"

class GOContentObject;
class GOElement;
class GOPathBase;
class GOSoftMaskDict;
class GOVSelectCloseToPageEdge;

// Frames may be drawn as a box with its hole, one after the other. Whether the figure is that hole.
bool GOVIsHoleOfFrame(const GOPathBase& path, std::int32_t index);
// The displayed box of the hole in the figure, or an empty one.
GRect GOVFindHoleOfFrame(const GOPathBase& path, std::int32_t index);

// Knows what shows along the trim edges of the current page. The page is read when it is asked for first.
class GOVEdgeStripes {
 public:
  enum Side { kLeft, kRight, kBottom, kTop, kSideCount };

  // Browsers round pages and boxes to whole pixels, each its own way, and nobody can cut a border that thin.
  static constexpr double kNoBorder = 1.5;

  // Sides between the trim box and `inner`, on the page as displayed, can be asked for. The selector knows the page.
  void BeginPage(GOVSelectCloseToPageEdge& selector, const GRect& inner);

  // Whether something shows between that side of the box and the trim edge, or a line runs along the side. Were the
  // side moved there, the box would hide it or come out beneath it. That goes for a ground, too: it is the border of
  // the page.
  bool IsBeside(const GRect& box, Side side);
  // Whether the element's soft mask hides something in another place of the page as well, and would change there, too.
  bool HasMaskOfOthers(const GOElement& element);
  // Whether a clip, or the box of a form, shall let more show. Within the page only one that cuts off something that
  // lacks bleed: any other hides things, such as the rest of a line. Those at the edge go together, since patterns may
  // consist of many pieces.
  bool ShallOpen(const GOContentObject& limit, const GRect& box, const GRect& extended);

 private:
  struct Part {
    GRect box;  // as seen from the trim edge: x is the distance from there
    bool isSlanted;
  };
  struct Edge {
    std::vector<Part> parts;
    GOVRectGrid near;
  };

  void Read();
  GRect SeeFromEdge(const GRect& box, Side side) const;

  GOVSelectCloseToPageEdge* selector_ = nullptr;
  GOVSeenParts seenParts_;
  GRect trim_, inner_;
  bool isRead_ = false;
  Edge edges_[kSideCount];
  std::unordered_map<const GOSoftMaskDict*, GRect> maskPlaces_;  // empty for one that lies in several
  bool lacksBleed_ = false;                                      // something on the page
  std::unordered_set<std::uint32_t> cutting_;                    // by creation number
};
