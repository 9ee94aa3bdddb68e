/*
 * Selects what lies inside, outside or over a region that is worked out anew for each page, from a
 * page box, a fixed rectangle or an area placed against a reference box. The geometry tests are
 * left to hit_, which gets its options in FieldsChanged and its region in SelectBeginPage, so both
 * must have run before content is tested. Clip paths are judged as a whole, and the answer is kept
 * for their further sub-paths.
 */
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"

#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

// The lenient flag decides about objects that cross the edge: with it they are selected both as
// inside and as outside, without it as neither. kCovering cannot be expressed by the two flags.
GOVSelectInRegion::HitType GOVSelectInRegion::HitTypeOf(bool inside, bool lenient) {
  if (inside) return lenient ? GOVSelectHitElement::kInsideOrCrossing : GOVSelectHitElement::kInside;
  return lenient ? GOVSelectHitElement::kNotInside : GOVSelectHitElement::kOutside;
}

GOVSelectInRegion::GOVSelectInRegion(GOPage::PageBoxType box, bool inside, bool lenient, bool handleAnnotations,
                                     bool handleClips)
    : GOVClass({.id = 2004, .name = kName, .barrier = GOVBarrier::kShares}),
      pageBox_(box),
      hitType_(HitTypeOf(inside, lenient)),
      handleAnnotations_(handleAnnotations),
      handleClips_(handleClips) {
  // These two settings are the same for every use and are not among the stored fields.
  hit_.SetClipHandling(GOVSelectHitElement::kClipUnlessHidden);
  hit_.SetSubPathWinding(true);
  Ready();
}

GOVSelectInRegion::GOVSelectInRegion(const GRect& rect, bool inside, bool lenient, bool handleAnnotations,
                                     bool handleClips)
    : GOVSelectInRegion(GOPage::kTrimBox, inside, lenient, handleAnnotations, handleClips) {
  // Set before SetUse, whose Ready call should find the rectangle in place. The trim box passed
  // above plays no part in the region of kRect.
  rect_ = rect;
  SetUse(kRect);
}

void GOVSelectInRegion::SetUse(Use use) {
  use_ = use;
  Ready();
}

void GOVSelectInRegion::SetNested(bool handled) {
  handleNested_ = handled;
  Ready();
}

void GOVSelectInRegion::Fields(GOVFields& f) {
  f("Rect", 1, rect_);
  // Has no number of its own, because UseField stores it together with the use.
  f("PageBox", pageBox_);
  HitTypeFields(f);
  f("HandleAnnots", 5, handleAnnotations_, 3);
  f("HandleClips", 13, handleClips_, 7);
  f("HandleNested", 14, handleNested_, 9);
  UseField(f);
  f("ReferenceBox", 6, referenceBox_, 4, GOPage::kMediaBox);
  f("ReferenceBoxAnchor", 7, referenceAnchor_, 4);
  f("AreaAnchor", 8, areaAnchor_, 4);
  f("Offset", 9, offset_, 4);
  f("Area", 10, area_, 4);
  f("UsePageRotation", 11, usePageRotation_, 5, true);
}

// Two flags, and the code itself since there is a fifth.
void GOVSelectInRegion::HitTypeFields(GOVFields& f) {
  f("HitType", hitType_);
  // When writing kCovering both flags come out false, which reads back as kOutside.
  bool inside =
      f.IsReading() || hitType_ == GOVSelectHitElement::kInside || hitType_ == GOVSelectHitElement::kInsideOrCrossing;
  bool lenient = !f.IsReading() &&
                 (hitType_ == GOVSelectHitElement::kInsideOrCrossing || hitType_ == GOVSelectHitElement::kNotInside);
  f(2, inside);
  f(3, lenient);
  if (f.IsReading()) hitType_ = HitTypeOf(inside, lenient);
  // Must follow the flags: read earlier, the type would be overwritten by the one derived from
  // them.
  if (f.Since(6, hitType_ == GOVSelectHitElement::kCovering)) f(12, hitType_);
}

// Stored with the page box as one number: the other uses follow those of the boxes.
void GOVSelectInRegion::UseField(GOVFields& f) {
  constexpr std::pair<Use, std::int32_t> kCodes[] = {
      {kRect, 6}, {kBleedArtOrTrimBox, 7}, {kPlacedArea, 8}, {kArtOrTrimBox, 9}};
  f("Use", use_);
  f.Since(4, use_ == kPlacedArea);
  f.Since(8, use_ == kArtOrTrimBox);
  // A plain page box is written as its own number, which any other use replaces: kRect gives 6.
  std::int32_t code = pageBox_;
  for (const auto& known : kCodes) {
    if (known.first == use_) code = known.second;
  }
  f(4, code);
  if (!f.IsReading()) return;
  // A number without a row in the table is taken as a page box; GetRegion checks its range later.
  use_ = kPageBox;
  for (const auto& known : kCodes) {
    if (known.second == code) use_ = known.first;
  }
  // The number of another use is no box, so 6 gives kRect with the media box as a valid filler.
  pageBox_ = use_ == kPageBox ? code : GOPage::kMediaBox;
}

void GOVSelectInRegion::FieldsChanged() {
  // hit_ keeps its own copies, so a changed option has no effect on the tests until it is passed
  // on here.
  hit_.SetHitType(hitType_);
  hit_.SetAnnotations(handleAnnotations_);
  hit_.SetNested(handleNested_);
  const bool isFree = use_ == kRect || use_ == kPlacedArea;
  SetCertifyFlags(isFree && usePageRotation_
                      ? GOVCertify::kPageProperties
                      : GOVCertify::kGeometry | (isFree ? GOVCertify::kNothing : GOVCertify::kPageBoxes) |
                            (handleAnnotations_ ? GOVCertify::kAnnotationBoxes : GOVCertify::kNothing));
}

GString GOVSelectInRegion::GetDescription() const {
  // Has to come first, since the comparison below relies on the order of the enum and would call
  // covering outside.
  if (hitType_ == GOVSelectHitElement::kCovering) return kDescription.Format(kCoveringWord);
  return kDescription.Format(hitType_ <= GOVSelectHitElement::kInsideOrCrossing ? kInsideWord : kOutsideWord);
}

GRect GOVSelectInRegion::GetRegion(const GOPage& page) const {
  const auto boxOf = [&](std::int32_t type, bool displayed = true) {
    // Stored numbers may lie outside the enum; they give a default rectangle instead of reaching
    // the cast.
    if (type < GOPage::kMediaBox || type > GOPage::kBleedBox) return GRect();
    return GOVGetShownBox(page, static_cast<GOPage::PageBoxType>(type), false,
                          displayed ? GOPage::kDisplaySpace : GOPage::kUserSpace);
  };
  // With page rotation the rectangle is already placed in displayed coordinates. Without it, it is
  // placed in user space and then turned into displayed ones, so the boxes it is placed by must
  // come from the same space.
  const auto moved = [&](GRect rect, double x, double y) {
    rect.Transform(GMatrix::Translation(x, y));
    return usePageRotation_ ? rect : rect.Transform(page.GetDefaultMatrix());
  };
  switch (use_) {
    case kPageBox:
      return boxOf(pageBox_);
    case kBleedArtOrTrimBox:
      // Falls back in order: bleed box, then art box, then trim box.
      if (GOVHasShownBox(page, GOPage::kBleedBox)) return boxOf(GOPage::kBleedBox);
      [[fallthrough]];
    case kArtOrTrimBox:
      return boxOf(GOVHasShownBox(page, GOPage::kArtBox) ? GOPage::kArtBox : GOPage::kTrimBox);
    case kRect: {
      // The rectangle counts from the media box corner: with x0 at 10, a rectangle from 0 to 50
      // ends up from 10 to 60.
      const GRect media = boxOf(GOPage::kMediaBox, usePageRotation_);
      return moved(rect_, media.x0, media.y0);
    }
    case kPlacedArea: {
      // The area's own position cancels out, so only its size matters. With the reference anchor
      // at x 200, an offset of 5 and the area anchor at 30, it moves by 175 and its anchor lands
      // at 205.
      const GPoint to = GRectAnchorPoint(boxOf(referenceBox_, usePageRotation_), referenceAnchor_, 0);
      const GPoint from = GRectAnchorPoint(area_, areaAnchor_, 0);
      return moved(area_, to.x + offset_.x - from.x, to.y + offset_.y - from.y);
    }
  }
  return {};
}

bool GOVSelectInRegion::SelectBeginPage(GOPage& page) {
  // The kept answer was found with the region of an earlier page.
  lastClip_.Reset();
  hit_.SetRegion(GetRegion(page));
  // Needs the new region, because it tests the page's elements at once.
  if (handleNested_) hit_.FindUses(page);
  return false;
}

bool GOVSelectInRegion::SelectSubPath(GOSubPath& path) {
  GOPathBase* owner = path.GetOwner();
  // Painted sub-paths are judged one by one, those of a clip path only together.
  if (!owner || !owner->GetTypeMask().Contains(GOObjectKind::kClipPath)) return hit_.SelectSubPath(path);
  return SelectClipPath(static_cast<GOClipPath&>(*owner));
}

bool GOVSelectInRegion::SelectClipPath(GOClipPath& path) {
  if (!handleClips_) return false;
  if (lastClip_->creationNumber != path.GetCreationNumber()) {
    // A clip path is selected only if each sub-path passes; the first miss ends the loop, and one
    // without sub-paths is not selected.
    bool all = path.GetSubPathCount() > 0;
    for (std::int32_t i = 0; all && i < path.GetSubPathCount(); ++i) all = hit_.SelectSubPath(path.GetSubPathAt(i));
    *lastClip_ = {path.GetCreationNumber(), all};
  }
  return lastClip_->selected;
}

const GOVRegistration<GOVSelectInRegion> kRegisterSelectInRegion;
