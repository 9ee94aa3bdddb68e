#pragma once

#include <optional>

#include "PDFObjectActions/fixes/geometry/GOVEdgeStripes.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectCloseToPageEdge.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Extends filled rectangles, clipping rectangles and the boxes of forms and soft masks that end close to a trim edge
// out into the bleed.
class GOVChangeCloseToPageEdge final : public GOVClass<GOVChangeCloseToPageEdge, GOVDefaultChange> {
 public:
  explicit GOVChangeCloseToPageEdge(const GOVPageEdgeZones& zones = {{}, GOPage::kTrimBox, {}, true});

  // For items: what ends there and can't be extended is a failure.
  void SetTellsWhyNot() { tellsWhyNot_ = true; }

  // Whether the page is selected or not.
  void BeginPage(GOPage& page) override;
  Result ChangeBeginForm(GOForm& form) override;
  Result ChangeElement(GOElement& element) override;
  Result ChangePath(GOPath& path) override;
  Result ChangeClipPath(GOClipPath& path) override;

 private:
  void Fields(GOVFields& f) override { f.Include(selector_); }
  GRect Extend(const GRect& box);
  // The form's box in its own coordinates; none where that stays.
  std::optional<GRect> ExtendBox(const GOForm& form, const GMatrix& toPage);
  Result ExtendRectangles(GOPathBase& path);
  Result ExtendMask(GOElement& element);

  static inline const GText kName{494370, "Change objects that are close to the page edge"};
  static inline const GText kDescription{494371, "Change objects that are close to the page edge"};
  static inline const GText kFinding{4309720, "Objects close to the page edge have been enlarged"};
  static inline const GText kFailure{4310804, "Objects close to the page edge could not be enlarged"};

  GOVSelectCloseToPageEdge selector_;
  GRect inner_, outer_;  // of the current page
  GOVWork<GOVEdgeStripes> stripes_;
  bool tellsWhyNot_ = false;  // not stored
};
