#pragma once

#include <optional>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/state/GOVMaskedArea.h"
#include "pdf-core/objects/GAObject.h"

class GOElement;

// Logos and cut-outs have a transparent rim, so the box of a picture doesn't tell where it ends for those who see it.
// This lies in a GOVWork, and reads each mask once.
class GOVSeenParts {
 public:
  // What a picture's own mask lets show, with the matrix applied to the coordinates of its content: empty when nothing
  // does, and unbounded for all other elements and for a mask that can't be read.
  GRect Find(const GOElement& element, const GMatrix& fromContent);

  // What the soft masks of an element and of the forms around it let show of a box, in the coordinates of its content.
  // Masks that do more than show or hide count as if they let all of it show.
  GRect CutToMasks(const GOElement& element, const GRect& box);

 private:
  std::unordered_map<GAObject, GRect> ofMasks_;  // in the unit square
  std::unordered_map<GAObject, std::optional<GOVMaskedArea>> areas_;
};
