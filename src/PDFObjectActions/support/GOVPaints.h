#pragma once

#include <cstdint>
#include <initializer_list>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GOElement;
class GOImageInterface;
class GOPath;
class GOText;

// What of an element is painted; these are bits.
enum GOVSide : std::int32_t { kGOVNoSide = 0, kGOVFill = 1, kGOVStroke = 2, kGOVBothSides = 3 };
constexpr GOVSide GOVSidesOf(bool fill, bool stroke) {
  return static_cast<GOVSide>((fill ? kGOVFill : kGOVNoSide) | (stroke ? kGOVStroke : kGOVNoSide));
}

// The paints of any element behind one set of calls; a view that costs nothing to make. Paths and texts have a fill and
// a stroke as far as they are painted, and the colour of an image mask is a fill. Other images and shadings have no
// colour, but a space, which counts as that of a fill. Forms have neither. The fill always comes first.
//   return GOVPaints(element).AnySpace([](GOColorSpaceResource& space) { return space.IsDevice(); });
//   return Changed(GOVPaints(element).ChangeColors([&](GOColor& color, GOVSide) { return Lighten(color); }));
class GOVPaints {
 public:
  explicit GOVPaints(GOElement& element);

  GOElement& GetElement() const { return element_; }
  // The sides that are painted in a colour.
  GOVSide GetSides() const;
  bool HasColor(GOVSide side) const { return (GetSides() & side) != 0; }
  // Of one side, painted or not; one without a space where the element has none of its own. Good until the next change.
  const GOColor& GetColor(GOVSide side) const;
  void SetColor(GOVSide side, const GOColor& color) const;  // nothing where it has no such colour
  // Of a side that is painted, images and shadings included; else empty.
  GOColorSpaceRef GetSpace(GOVSide side) const;

  bool GetOverprint(GOVSide side) const;
  void SetOverprint(GOVSide side, bool overprint) const;
  double GetAlpha(GOVSide side) const;

  // These take the painted ones among `sides`; a colour without a space is passed over.
  // `use(const GOColor&, GOVSide)`
  template <class Use>
  void ForEachColor(Use use, GOVSide sides = kGOVBothSides) const {
    AnyColor([&](const GOColor& color, GOVSide side) { return use(color, side), false; }, sides);
  }
  // `bool test(const GOColor&, GOVSide)`
  template <class Test>
  bool AnyColor(Test test, GOVSide sides = kGOVBothSides) const {
    const std::int32_t wanted = GetSides() & sides;
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      if ((wanted & side) && GetColor(side).HasColorSpace() && test(GetColor(side), side)) return true;
    }
    return false;
  }
  // `use(GOColorSpaceResource&)`, also for images and shadings.
  template <class Use>
  void ForEachSpace(Use use, GOVSide sides = kGOVBothSides) const {
    AnySpace([&](GOColorSpaceResource& space) { return use(space), false; }, sides);
  }
  // `bool test(GOColorSpaceResource&)`
  template <class Test>
  bool AnySpace(Test test, GOVSide sides = kGOVBothSides) const {
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      if (!(sides & side)) continue;
      if (const GOColorSpaceRef space = GetSpace(side); space && test(*space)) return true;
    }
    return false;
  }
  // `bool change(GOColor&, GOVSide)` works on a copy and says whether it changed it. The element takes the colours when
  // both calls are done, so a failure leaves it as it was. Answers the sides that changed.
  template <class Change>
  GOVSide ChangeColors(Change change, GOVSide sides = kGOVBothSides) const {
    GOColor fill, stroke;
    bool newFill = false, newStroke = false;
    ForEachColor(
        [&](const GOColor& color, GOVSide side) {
          GOColor& copy = side == kGOVFill ? fill : stroke;
          copy = color;
          (side == kGOVFill ? newFill : newStroke) = change(copy, side);
        },
        sides);
    if (newFill) SetColor(kGOVFill, fill);
    if (newStroke) SetColor(kGOVStroke, stroke);
    return GOVSidesOf(newFill, newStroke);
  }

  // The element as what it is, or null.
  GOPath* GetPath() const { return path_; }
  GOText* GetText() const { return text_; }
  GOImageInterface* GetImage() const { return image_; }  // inline ones and masks too
  bool IsMask() const;

 private:
  GOElement& element_;
  GOPath* path_ = nullptr;
  GOText* text_ = nullptr;
  GOImageInterface* image_ = nullptr;
};
