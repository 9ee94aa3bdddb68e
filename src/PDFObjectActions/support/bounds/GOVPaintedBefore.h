#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "pdf-core/objects/GAObject.h"

class GOElement;
class GOForm;

// Knows what the current page paints before its groups. The page is read when it is asked for first, so one object
// should serve a whole run. What that adds, marked as added last, does not count, nor does white.
class GOVPaintedBefore {
 public:
  // Whether anything may lie beneath both an element and the group around it.
  bool IsBeneath(const GOForm& group, const GOElement& element);

 private:
  void Read();

  GAObject page_;
  std::vector<GRect> boxes_;  // in the order of painting, on the page as it is displayed
  GOVRectGrid near_;
  std::map<const GOElement*, std::int32_t> groups_;  // and how many boxes come before them
};
