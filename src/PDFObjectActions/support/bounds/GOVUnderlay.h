#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectActions/support/colour/GOVPaperMix.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "pdf-core/objects/GAObject.h"

class GOContentObject;
class GOElement;
class GOForm;

// Knows what the elements and forms of the current page lie on, and whether white or other light letters lie on them.
// The page is read when it is asked for first, before anything turns opaque, so one object should serve a whole run.
class GOVUnderlay {
 public:
  static constexpr double kHardlySeen = 25;  // the contrast, in percent of that of black on white
  // Nothing can be seen through it, also where it multiplies.
  static bool IsBlack(const GOColor& color);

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
  // Whether nothing but white lies beneath it.
  bool LiesOnWhite(const GOElement& element);
  // Whether something lies beneath it, and none of that prints in black or in an ink of the part that is all it paints.
  bool LiesOnOtherInks(const GOElement& element, const GOElement& part);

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
    GMatrix matrix;                      // from its content to that of the element
    GOColor color = {};                  // of such an area
    bool isMarked = false;               // other things lie between
    const GOElement* mark = nullptr;     // the first of these, or the form around it
    bool hasPanel = false;               // these hide it in part
    bool losesWords = false;             // that lie on the element, if it goes beneath these, such as a dark shade
    bool isLost = false;                 // the element, if it goes beneath these, such as a line on a card
  };
  std::optional<Backing> FindBacking(GOElement& element, bool orColor = false);
  // Whether it hides something that lies between it and its backing, being dense on much of it.
  bool HidesMark(const GOElement& element, const GOElement* backing, const std::function<bool(const GPoint&)>& isDense);
  // What shows through the element is an opaque part of its backing from now on, which may have one color. That may
  // have gone beneath what lies between.
  void SetOwnBacking(const GOElement& element, GOElement& part, const GOColor& color, bool wentBeneath);

  // Whether it is nothing but words in large letters, all fainter than an opacity.
  bool IsWatermark(const GOElement& element, double opacity);
  // Whether it would hide words that can be read through it. Of areas, false on dark pictures and gradients.
  bool CoversWords(const GOElement& element);

  // The pattern that is the color, if it is one.
  GOVTile GetTile(const GOColor& color);

  // For an element that is about to be deleted: nothing can be painted before it.
  void Forget(const GOElement& element);

  enum class Letters { kNone, kOnPaper, kOnDark };
  // Whether light letters lie on it, and on what they would lie without it.
  Letters GetLetters(const GOElement& element);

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
  struct Look {
    bool StandsOutFrom(double ground, double contrast = kHardlySeen) const;

    double opacity = 0;                    // none where nothing is painted
    std::optional<double> lightness = {};  // unknown for pictures
  };
  struct Thing {
    const GOElement* element = nullptr;
    GRect box;  // in the page's user space, as far as it is shown
    Look fill = {}, edge = {};
    bool isDark = false;   // its fill, as it is on paper
    bool isSolid = false;  // an area that nothing shows through
    bool isWhite = false;
    bool isFaint = false;  // it may go beneath others itself
    bool isText = false;
    bool isLarge = false;  // its letters
    bool isPicture = false;
    bool fades = false;                    // by a soft mask, without which it is solid
    bool isToned = false;                  // it has become a part of its backing
    bool wentBeneath = false;              // which lies beneath all that lay between
    bool isSeen = false;                   // not in a hidden layer, and no letters that fade out
    std::optional<double> lightness = {};  // as a ground for letters, or theirs
  };
  // What a thing fills of its box, where that may not be all.
  struct Shape {
    GOClipRef outline;
    GOClipRef clip;
    GMatrix toContent;  // from the page's user space
    std::int32_t nodes = 0;
  };
  // A solid picture or gradient, or an area in one color.
  struct Sheet {
    GMatrix toPage;  // from its content
    std::optional<GOVPlacedGradient> gradient = {};
    bool isWhite = false;
  };
  struct Place {
    bool Has(std::int32_t number) const { return number >= first && number < end; }

    GRect box;
    std::int32_t first = 0, end = 0;  // a form has those in it
    const GOForm* around = nullptr;
    bool isFaint = true;  // all that a form has
  };
  std::span<const Thing> GetThings(const Place& place) const;
  bool IsWatermark(const Place& place, double opacity) const;
  const Place* Find(const GOElement& element);
  // What lies lowest in a pattern lies where that is painted with, if that is one place.
  const Place* FindWithHost(const GOElement& element);
  void Read();
  bool IsDarkArea(std::int32_t number);
  // Whether it paints at a point, and the forms around it that don't also hold the element let that show.
  bool Shows(std::int32_t number, const Sheet& sheet, const GPoint& point, const Place& element) const;
  // Whether a thing fills some of a part of its box.
  bool Fills(std::int32_t number, const GRect& part);
  // Whether it shows there on a ground of that lightness, if only with a line.
  bool Marks(std::int32_t number, const GRect& part, double ground, double contrast);
  // Its shape, unless that is its box, or has been asked for too often on this page.
  const Shape* FindShape(std::int32_t number);
  // Whether (nearly) all of it lies on the area.
  bool Holds(std::int32_t area, const Place& place);
  // The topmost of these; -1 for the paper.
  std::int32_t FindGroundArea(const Place& place);
  double GetGroundLightness(std::int32_t ground);
  // The first thing from `begin` on that shows through an element on its ground; the element's own for none.
  std::int32_t FindCovered(const GOElement& element, const Place& place, double ground, std::int32_t begin,
                           bool isText = false);
  bool HasLetters(const Place& place);
  // `test(letters, point)` for each place where letters lie on or beneath what the element paints.
  bool AnyLetters(const GOElement& element, Place& own, const std::function<bool(std::int32_t, const GPoint&)>& test);
  // The topmost ground that comes before `end`, as if some were solid or missing; -1 for the paper.
  std::int32_t FindTop(const GPoint& point, std::int32_t end, const Place& solid, const Place& missing) const;
  bool CanRead(std::int32_t letters, std::int32_t ground, std::optional<double> lightness = {}) const;
  // The topmost area there that comes before `end`; -1 for the paper.
  std::int32_t FindArea(const GPoint& point, std::int32_t end, bool isSolid, const Place* without = nullptr);

  GAObject page_;
  std::int64_t tests_ = 0;     // of nodes of shapes
  std::vector<Thing> things_;  // in the order of painting
  GOVRectGrid nearAreas_;      // on which letters can lie
  GOVRectGrid nearLetters_;    // light ones
  GOVRectGrid nearSolids_;     // of these, the solid ones
  GOVRectGrid nearText_;
  GOVRectGrid nearThings_;
  GOVRectGrid nearInk_;  // all that isn't white
  std::unordered_map<const GOContentObject*, Place> places_;
  std::unordered_map<std::int32_t, Shape> shapes_;
  std::unordered_map<std::int32_t, GOColor> colors_;                           // of solid areas, but not of white ones
  std::unordered_map<std::int32_t, GSharedObject<GOImageResource>> pictures_;  // areas whose colors are not known yet
  std::unordered_map<GAObject, bool> lightPictures_;
  std::unordered_map<std::int32_t, Sheet> backings_;          // solid pictures and gradients
  std::unordered_map<std::int32_t, GTable<GBuffer>> plates_;  // of things that lie beneath others
  std::unordered_map<GAObject, GOVTile> tiles_;
  std::unordered_map<GAObject, std::int32_t> patternUses_;  // elements painted with each
};
