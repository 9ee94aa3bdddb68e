#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "pdf-core/objects/GAObject.h"

class GOContentObject;
class GOElement;

// Knows where the current page has letters, and on what they can be read: white ones need something dark. The page is
// read when it is asked for first, so one object should serve a whole run. All questions are about the element that is
// being visited, or what a form holds; `test(point)` gets points in the coordinates of the current content,
// and `lightness` is that of a picture in one color.
class GOVLightLetters {
 public:
  // Whether letters lie on it that could not be read without it where it goes.
  bool Need(const GOElement& element, const std::vector<GOElement*>& held,
            const std::function<bool(const GPoint&)>& stays, std::optional<double> lightness = {});
  // Whether it would hide letters beneath it, or make letters on it unreadable, where it turns solid.
  bool Suffer(const GOElement& element, const std::vector<GOElement*>& held,
              const std::function<bool(const GPoint&)>& turnsSolid, std::optional<double> lightness = {});

 private:
  struct Letters {
    GRect box;
    std::optional<double> lightness;
    std::int32_t before = 0;  // how many grounds are painted earlier
  };
  struct Ground {
    GRect box;
    std::optional<double> lightness;
    bool isSolid = false;  // an area, not lines or a trace of color
  };
  struct Span {
    bool Has(std::int32_t number) const { return number >= first && number < end; }

    std::int32_t first = 0, end = 0;
  };
  using Test = std::function<bool(const Letters&, const GPoint&)>;

  void Read();
  // Whether some letters pass at a place where the grounds of the element lie.
  bool AnyLetters(const GOElement& element, const std::vector<GOElement*>& held, Span& own, const Test& test);
  // The topmost ground that comes before `end`, as if some were solid or missing; -1 for the paper.
  std::int32_t FindTop(const GPoint& point, std::int32_t end, const Span& solid, const Span& missing) const;
  bool CanRead(const Letters& letters, std::int32_t ground, std::optional<double> lightness = {}) const;

  GAObject page_;
  std::vector<Letters> letters_;
  std::vector<Ground> grounds_;  // in the order of painting
  GOVRectGrid nearLetters_, nearGrounds_;
  std::unordered_map<const GOContentObject*, std::int32_t> places_;  // of grounds, and of the first in each form
};
