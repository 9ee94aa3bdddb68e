#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/state/GOVMaskedArea.h"

class GOClippingObject;
class GOContent;
class GOElement;

// The forms around the current content hide what lies beyond their boxes and their clips. Good for one page.
class GOVFormLimits {
 public:
  // What they let through, in the page's user space. `within`: another of the open contents, while its coordinates are
  // in force.
  static GRect GetRoom(const GOContent* within = nullptr);
  // What they and its clip let through of an element, in the page's user space. It may hang over the edge of the page,
  // unless only what lies there counts.
  static GRect GetShown(GOElement& element, bool hangsOver = true);

  // Whether a soft mask of one of them would show other parts of that group, were all of it to move by a matrix of the
  // page's user space without the mask. Then nothing in it should: a word would fall apart.
  bool AreHeldByMask(const GMatrix& move);

  // Opens them for a place in the page's user space, to which an element of the current content is about to move with
  // its clip. What they hid elsewhere stays hidden by clips of its own, but for what the edge of the page hid of
  // `whole`.
  void MakeRoom(const GRect& place, const GOElement* whole = nullptr) { MakeRoom(place, place, {}, whole, false); }
  // The same for an element and its box, which is about to move by a matrix of that content; what clips it is where it
  // will be. The same of it shows in its new place. Only a picture that a form crops stays behind that window, while
  // some of it shows there, unless it `takesFrames`.
  void MakeRoom(const GRect& box, const GMatrix& matrix, GOElement& element, bool takesFrames);

  // Whether none of a box in the page's user space lies on the page. One that only touches the edge, as when it was
  // turned about a corner, is beyond it however its numbers are rounded.
  static bool IsBeyondPage(const GRect& box);
  // Whether a clip hides only what lies beyond the page, as many programs begin each page with one. It stays behind.
  static bool IsPageClip(const GOClippingObject& clip);
  // Whether what crops the element is its frame: it can move there by itself. Lines and texts go with what crops them.
  static bool IsPicture(const GOElement& element);

  // Whether the clip stands for a box that was opened, also by an earlier action. A selected one moves by itself. In a
  // group such clips come first.
  static bool IsLimit(const GOClippingObject& clip);

 private:
  struct Masked {
    std::optional<GOVMaskedArea> area;
    GRect box;  // on the page, before anything moved
  };

  // Opens the boxes for all of the place, and the clips for what was seen: there, or where it `was`.
  void MakeRoom(const GRect& place, const GRect& seen, const GRect& was, const GOElement* mover, bool isClipThere);
  void MoveLimits(GOElement& element, const GMatrix& matrix);

  std::unordered_set<std::uint32_t> opened_;  // creation numbers of forms in whose boxes nothing is hidden any more
  std::unordered_map<std::uint32_t, Masked> masked_;  // by creation number
  GOVSharedClipCopies movedLimits_;
};
