#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "PDFObjectActions/support/bounds/GOVPaintedThings.h"

// Knows what the elements and forms of the current page lie on, and whether white or other light letters lie on them.
class GOVUnderlay : public GOVPaintedThings {
 public:
  struct Ground {
    bool isDark = false;
    GOColor color = {};               // of a solid area, where that is one and not white
    const GOElement* area = nullptr;  // that one, if nearly all lies on it
    bool isWide = false;              // the area is beneath nearly all, if also beneath other things
  };
  // What most of it lies on: paper and light areas, or pictures and solid areas in dark colors. Unknown in patterns,
  // glyphs and annotations. Half-transparent areas beneath it count as paper: marks of a chart lie on each other.
  std::optional<Ground> FindGround(const GOElement& element);
  // Whether it covers, if only in part, what stands out from the paper or panel that it lies on by more than a
  // contrast.
  bool Covers(const GOElement& element, double contrast);
  // Whether nothing but white lies beneath it, nor may go there, such as a tint that lies on it.
  bool LiesOnWhite(const GOElement& element);
  // Whether something lies beneath it, and none of that prints in an ink of the part that is all it paints, nor in
  // black, unless the part is of spot inks.
  bool LiesOnOtherInks(const GOElement& element, const GOElement& part);

  // Whether it blends with all that lies beneath it, also where a form holds it.
  bool BlendsWithPage(const GOElement& element);

  // Where a half-transparent element, or one that multiplies, can lie beneath what shows through it, and on the same
  // ground. Opaque, it looks there as it did.
  struct Spot {
    const GOElement* moved = nullptr;  // it, or the outermost form that holds only such things
    const GOElement* next = nullptr;   // in the same content
    Ground ground;
    bool hidesSome = false;  // of what showed through it
  };
  // None where all places are bad, and for a panel that has letters on it, or none beneath it.
  std::optional<Spot> FindSpot(const GOElement& element, bool isPanel);

  // The picture or gradient that all of an element lies on; with `orColor` also an area in one color, or the paper.
  struct Backing {
    const GOElement* element = nullptr;  // none for the paper
    GMatrix matrix = {};                 // from its content to that of the element
    GOColor color = {};                  // of such an area
    bool isMarked = false;               // other things lie between
    const GOElement* mark = nullptr;     // the first of these, or the form around it; none if another holds the backing
    bool hasPanel = false;               // these hide it in part
    std::vector<Backing> panels = {};    // these, of the same content; none where any is no picture or color
    bool losesWords = false;             // that lie on the element, if it goes beneath these, such as a dark shade
    bool isLost = false;                 // the element, if it goes beneath these, such as a line on a card
  };
  std::optional<Backing> FindBacking(GOElement& element, bool orColor = false);
  // Whether it hides something that lies between it and its backing, but for panels, being dense on much of it.
  bool HidesMark(const GOElement& element, const Backing& backing, const std::function<bool(const GPoint&)>& isDense);

  // Whether it is nothing but words in large letters, all fainter than an opacity.
  bool IsWatermark(const GOElement& element, double opacity);
  // Whether it would hide words that can be read through it. Of areas, false on dark pictures and gradients.
  bool CoversWords(const GOElement& element);

  enum class Letters { kNone, kOnPaper, kOnDark };
  // Whether light letters lie on it, and on what they would lie without it.
  Letters GetLetters(const GOElement& element);
  // Whether some need it as it is: they could be read no more where it takes on its look on paper, beneath `next` if
  // that is given.
  bool LosesLightLetters(const GOElement& element, const GOElement* next);

  // Whether a line of letters on a picture or another dark ground lies wholly beneath it, where it can be read.
  bool CoversLetters(const GOElement& element);
  // Whether letters on it could not be read where it is solid, such as black ones on a black shade.
  bool SwallowsLetters(GOElement& element);

  // Whether letters lie on it that could not be read without it where it goes. The tests get points in the coordinates
  // of the current content, and `lightness` is that of a picture in one color.
  bool CarriesLetters(GOElement& element, const std::function<bool(const GPoint&)>& stays,
                      std::optional<double> lightness = {});
  // Whether it would hide letters beneath it, or make letters on it unreadable, where it turns solid. A gradient isn't
  // as light everywhere.
  bool HidesLetters(const GOElement& element, const std::function<bool(const GPoint&)>& turnsSolid,
                    const std::function<std::optional<double>(const GPoint&)>& getLightness);

 private:
  bool IsWatermark(const Place& place, double opacity) const;
  // Whether it paints at a point, and the forms around it that don't also hold the element let that show.
  bool Shows(std::int32_t number, const Sheet& sheet, const GPoint& point, const Place& element) const;
  // The solid areas that lie between.
  std::vector<Backing> FindPanels(std::int32_t ground, const Place& place);
  // Whether (nearly) all of it lies on the area.
  bool Holds(std::int32_t area, const Place& place);
  // The topmost of these; -1 for the paper.
  std::int32_t FindGroundArea(const Place& place);
  double GetGroundLightness(std::int32_t ground);
  // The first thing from `begin` on that shows through an element on its ground; the element's own for none.
  std::int32_t FindCovered(const GOElement& element, const Place& place, double ground, std::int32_t begin,
                           bool isText = false);
  // Whether it hides words beneath it by now: a photo, unless its mask only cuts out writing, or what faded out.
  bool TurnedSolid(const Thing& thing);
  bool HasLetters(const Place& place);
  // `test(area)` for what else lies beneath the light letters on it; -1 for the paper.
  bool AnyLightLetters(const Place& place, const std::function<bool(std::int32_t)>& test);
  // `test(letters, point)` for each place where letters lie on or beneath what the element paints.
  bool AnyLetters(const GOElement& element, Place& own, const std::function<bool(std::int32_t, const GPoint&)>& test);
  // The topmost ground that comes before `end`, as if some were solid or missing; -1 for the paper.
  std::int32_t FindTop(const GPoint& point, std::int32_t end, const Place& solid, const Place& missing) const;
  bool CanRead(std::int32_t letters, std::int32_t ground, std::optional<double> lightness = {}) const;

  std::unordered_map<GAObject, bool> cutOuts_;  // by mask: whether most of the picture shows
};
