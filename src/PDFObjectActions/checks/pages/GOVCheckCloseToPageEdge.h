#pragma once

#include "PDFObjectActions/selectors/geometry/GOVSelectCloseToPageEdge.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the elements that come close to a trim edge without reaching far enough beyond it.
class GOVCheckCloseToPageEdge final
    : public GOVClass<GOVCheckCloseToPageEdge,
                      GOVForwardToSelector<GOVSelectCloseToPageEdge, GOVFindSelected<GOVAt::kElement>>> {
 public:
  explicit GOVCheckCloseToPageEdge(const GOVPageEdgeZones& zones = {});

 private:
  static inline const GText kName{494350, "Check if object is close to the page edge"};
  static inline const GText kDescription{494351, "Check if object is close to the page edge"};
  static inline const GText kFinding{4309715, "Objects close to the page edge have been found"};
};
