#pragma once

#include <cstdint>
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

// What paints on the current page, in the order of painting, with its place, its shape and how light it is. The page is
// read when it is asked for first, before anything turns opaque, so one object should serve a whole run.
class GOVPaintedThings {
 public:
  static constexpr double kWhitePaper = 100;  // of lightness
  static constexpr double kHardlySeen = 25;   // the contrast, in percent of that of black on white
  // Nothing can be seen through it, also where it multiplies.
  static bool IsBlack(const GOColor& color);

  // What shows through the element is an opaque part of its backing from now on, which may have one color. That may
  // have gone beneath what lies between.
  void SetOwnBacking(const GOElement& element, GOElement& part, const GOColor& color, bool wentBeneath);

  // The pattern that is the color, if it is one.
  GOVTile GetTile(const GOColor& color);

  // For an element that is about to be deleted: nothing can be painted before it.
  void Forget(const GOElement& element);

 protected:
  static constexpr double kReadable = 0.5;  // letters that show more stay as they are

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
    bool isFaint = true;   // all that a form has
    bool isApart = false;  // that doesn't blend with what lies beneath the form
  };
  std::span<const Thing> GetThings(const Place& place) const;
  const Place* Find(const GOElement& element);
  // What lies lowest in a pattern lies where that is painted with, if that is one place.
  const Place* FindWithHost(const GOElement& element);
  void Read();  // the current page, unless that was the last
  bool IsDarkArea(std::int32_t number);
  // Whether a thing fills some of a part of its box.
  bool Fills(std::int32_t number, const GRect& part);
  // Whether it shows there on a ground of that lightness, if only with a line.
  bool Marks(std::int32_t number, const GRect& part, double ground, double contrast);
  // The topmost area there that comes before `end`; -1 for the paper.
  std::int32_t FindArea(const GPoint& point, std::int32_t end, bool isSolid, const Place* without = nullptr);

  std::vector<Thing> things_;  // in the order of painting
  GOVRectGrid nearLetters_;    // light ones
  GOVRectGrid nearSolids_;     // areas
  GOVRectGrid nearText_;
  GOVRectGrid nearThings_;
  GOVRectGrid nearDense_;  // and text: these may show through others
  GOVRectGrid nearInk_;    // all that is seen and isn't white
  std::unordered_map<const GOContentObject*, Place> places_;
  std::unordered_map<std::int32_t, GOColor> colors_;          // of solid areas, but not of white ones
  std::unordered_map<std::int32_t, Sheet> backings_;          // solid pictures and gradients
  std::unordered_map<std::int32_t, GTable<GBuffer>> plates_;  // of things that lie beneath others

 private:
  // What a thing fills of its box, where that may not be all.
  struct Shape {
    GOClipRef outline;
    GOClipRef clip;
    GMatrix toContent;  // from the page's user space
    std::int32_t nodes = 0;
  };
  // Its shape, unless that is its box, or has been asked for too often on this page.
  const Shape* FindShape(std::int32_t number);

  GAObject page_;
  std::int64_t tests_ = 0;  // of nodes of shapes
  GOVRectGrid nearAreas_;   // on which letters can lie
  std::unordered_map<std::int32_t, Shape> shapes_;
  std::unordered_map<std::int32_t, GSharedObject<GOImageResource>> pictures_;  // areas whose colors are not known yet
  std::unordered_map<GAObject, bool> lightPictures_;
  std::unordered_map<GAObject, GOVTile> tiles_;
  std::unordered_map<GAObject, std::int32_t> patternUses_;  // elements painted with each
};
