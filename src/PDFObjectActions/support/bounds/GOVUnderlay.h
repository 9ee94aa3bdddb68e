#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "pdf-core/objects/GAObject.h"

class GOElement;

// Knows what the elements and forms of the current page lie on, and whether white or other light letters lie on them.
// The page is read when it is asked for first, before anything turns opaque, so one object should serve a whole run.
class GOVUnderlay {
 public:
  // Whether most of it lies on pictures or on solid areas in dark colors; unknown in patterns, glyphs and annotations.
  // Half-transparent areas beneath it count as paper: marks of a chart lie on each other.
  std::optional<bool> IsDark(const GOElement& element);
  // Whether it covers anything dark, if only in part.
  bool Covers(const GOElement& element);

  enum class Letters { kNone, kOnPaper, kOnDark };
  // Whether light letters lie on it, and on what they would lie without it.
  Letters GetLetters(const GOElement& element);

 private:
  struct Thing {
    GRect box;             // in the page's user space, as far as it is shown
    bool isDark = false;   // its fill, as it is on paper
    bool isSolid = false;  // an area that nothing shows through
  };
  struct Place {
    GRect box;
    std::int32_t first = 0, end = 0;  // a form has those in it
  };
  const Place* Find(const GOElement& element);
  void Read();
  bool IsDarkArea(std::int32_t number);
  // The topmost area there that comes before `end`; -1 for the paper.
  std::int32_t FindArea(const GPoint& point, std::int32_t end, bool isSolid, const Place* without = nullptr) const;

  GAObject page_;
  std::vector<Thing> things_;  // in the order of painting
  GOVRectGrid nearAreas_;      // on which letters can lie
  GOVRectGrid nearLetters_;    // light ones
  GOVRectGrid nearDark_;       // all that is dark, also strokes and letters
  std::unordered_map<const GOElement*, Place> places_;
  std::unordered_map<std::int32_t, GSharedObject<GOImageResource>> pictures_;  // areas whose colors are not known yet
  std::unordered_map<GAObject, bool> lightPictures_;
};
