#pragma once

#include <cstdint>
#include <optional>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"
#include "pdf-core/objects/GAObject.h"

// Selects elements, sub-paths, clip texts and annotations by how they lie to a rectangle of the page as displayed: by
// their box where that decides, else by their shape. Boxes that only touch lie apart. What patterns and glyphs paint is
// selected only on request, and nothing inside soft masks. Other visitors make it, and mostly call its tests
// themselves.
class GOVSelectHitElement final : public GOVClass<GOVSelectHitElement, GOVDefaultSelect> {
 public:
  enum HitType : std::int32_t { kInside, kInsideOrCrossing, kOutside, kNotInside, kCovering };
  // Where the clip is not tested, an element that has one is judged leniently: kInside as kInsideOrCrossing, and
  // kOutside as kNotInside.
  enum ClipHandling : std::int32_t {
    kIgnoreClip,
    kClipUnlessHidden,  // an element that its clip hides is judged as without it
    kAlwaysClip,        // such an element is never selected
  };

  GOVSelectHitElement();
  GOVSelectHitElement(const GRect& region, bool firstHitOnly, bool entirelyInside, bool annotations);

  // A side without length becomes 1 long.
  void SetRegion(const GRect& region);
  const GRect& GetRegion() const { return region_; }
  void SetHitType(HitType type);
  void SetClipHandling(ClipHandling handling) { clipHandling_ = handling; }
  // An element of a pattern or a glyph then lies where the object that uses it does.
  void SetNested(bool tested) { nested_ = tested; }
  // For nested ones, after the region of each page: a walk enters a pattern or a glyph where the page uses it first,
  // but what uses it later may lie elsewhere.
  void FindUses(GOPage& page);
  void ForgetUses() { used_.Reset(); }
  void SetAnnotations(bool tested) { annotations_ = tested; }
  // The sub-paths of clip paths count with what they let through, not by their outline alone.
  void SetSubPathWinding(bool byArea) { subPathWinding_ = byArea; }

  bool SelectElement(GOElement& element) override;
  bool SelectSubPath(GOSubPath& path) override;
  bool SelectClipText(GOClipText& text) override;
  bool SelectAnnotation(GOAnnotation& annotation) override;

 private:
  bool IsSpent() const { return firstHitOnly_ && *hitDone_; }
  bool MayTestContent() const;
  bool TestElement(GOElement& element);
  bool IsUsedByOthers(GOElement& host) const;
  bool Note(bool hit);
  // False when the clip is to be left out; `box` is then unchanged. It is none when nothing shows.
  bool ClipToClipping(std::optional<GRect>& box, const GOClippingObject& clip) const;
  template <class Meets>
  bool TestHit(const std::optional<GRect>& box, HitType type, Meets meets) const;

  GRect region_;
  HitType hitType_ = kInsideOrCrossing;
  ClipHandling clipHandling_ = kIgnoreClip;
  bool firstHitOnly_ = false, nested_ = false, annotations_ = false, subPathWinding_ = false;
  GOVWork<bool> hitDone_;
  GOVWork<std::unordered_set<GAObject>> used_;  // the patterns and Type 3 fonts of what is hit
};

template <>
struct GValueType<GOVSelectHitElement::HitType> : GValueTypeCode<0xEC8B3E1D> {};
