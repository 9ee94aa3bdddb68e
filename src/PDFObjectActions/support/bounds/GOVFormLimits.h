#pragma once

#include <cstdint>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOClippingObject;
class GOContent;
class GOElement;

// The forms around the current content hide what lies beyond their boxes and their clips. Good for one page.
class GOVFormLimits {
 public:
  // What they let through, in the page's user space. `within`: another of the open contents, while its coordinates are
  // in force.
  static GRect GetRoom(const GOContent* within = nullptr);

  // Opens them for a place in the page's user space, to which an object of the current content is about to move with
  // its clip. What they hid elsewhere stays hidden by clips of its own.
  void MakeRoom(const GRect& place, bool clipsToo = true);
  // Opens their boxes for an element of the current content and its box, which is about to move by a matrix of
  // that content; what clips it is where it will be. An element that a form crops stays behind that window, unless it
  // would vanish: then the same of it shows in its new place.
  void MakeRoom(const GRect& box, const GMatrix& matrix, GOElement& element);

  // Whether the clip stands for a box that was opened, also by an earlier action. A selected one moves by itself. In a
  // group such clips come last.
  static bool IsLimit(const GOClippingObject& clip);

 private:
  std::unordered_set<std::uint32_t> opened_;  // creation numbers of forms in whose boxes nothing is hidden any more
};
