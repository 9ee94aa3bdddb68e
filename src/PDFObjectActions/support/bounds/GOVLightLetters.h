#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "pdf-core/objects/GAObject.h"

class GOContentObject;
class GOElement;

// Knows where the current page has letters in white and other light colors, and what makes them readable. The page is
// read when it is asked for first, so one object should serve a whole run.
class GOVLightLetters {
 public:
  // Whether some lie on the element that is being visited, or on what a form holds, where nothing else darkens the
  // paper and that would go. `stays(point)`, in the coordinates of the current content, tells what would not.
  bool Need(const GOElement& element, const std::vector<GOElement*>& held,
            const std::function<bool(const GPoint&)>& stays);

 private:
  struct Letters {
    GRect box;
    std::int32_t before = 0;  // how many grounds are painted earlier
  };
  void Read();

  GAObject page_;
  std::vector<Letters> letters_;
  std::vector<GRect> grounds_;  // in the order of painting
  GOVRectGrid nearLetters_, nearGrounds_;
  std::unordered_map<const GOContentObject*, std::int32_t> places_;  // of grounds, and of the first in each form
};
