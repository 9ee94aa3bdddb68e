/*
 * Reads the shape of a soft mask and decides what becomes of an element under it: cut, kept, shown
 * whole, gone or unseen. The constructor gets the shape from the one picture that the mask shows,
 * as a stencil, or else as an area, and looks for a gradient too. Trace can then replace that area
 * and the strongest opacity with what it reads through a reader, so Decide may answer differently
 * before and after it. CutOut does the clipping, with a copied clip that it holds from one call to
 * the next.
 */
#include "PDFObjectActions/fixes/transparency/GOVMaskStencil.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVMaskOutline.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/images/GOImage.h"

namespace {

// The picture that the mask shows, if that is all of its group; else null. Cairo has the shape in the picture's own
// mask.
const GOImage* FindPicture(GOSoftMaskDict& mask, GMatrix& place) {
  GOContent* const content = mask.GetContent();
  if (mask.GetTransferFunction() || !content || content->GetObjectCount() != 1 ||
      !content->GetObjectAt(0).IsKind(GOObjectKind::kForm))
    return nullptr;
  // On a white backdrop, a luminosity mask also shows what lies outside the picture, so the
  // picture alone wouldn't give its shape.
  const GTable<double> backdrop = mask.GetBackdropColor();
  const GOColorSpaceRef space = mask.GetGroupColorSpace();
  if (!backdrop.IsEmpty() && space && IsWhiteColor(GOColor(space, std::make_unique<GOColorNValue>(backdrop))))
    return nullptr;
  auto& group = static_cast<GOForm&>(content->GetObjectAt(0));
  GOVCollectGroup shown;
  group.Accept(shown);
  if (shown.forms.size() != 1 || shown.elements.size() != 1 || !shown.elements[0]->IsKind(GOObjectKind::kImage))
    return nullptr;
  const auto* const picture = static_cast<const GOImage*>(shown.elements[0]);
  const GSharedObject<GOColorSpaceResource> colors = picture->GetImageResource().GetColorSpace();
  // An alpha mask needs a picture with transparency of its own, while a luminosity mask can use
  // the values of a picture with one color component directly.
  const bool hasShape = mask.IsAlpha() ? static_cast<bool>(picture->GetImageResource().GetSoftMask())
                                       : colors && colors->GetComponentCount() == 1;
  if (!hasShape) return nullptr;
  place = picture->GetMatrix().Then(group.GetPlacementMatrix());
  return picture;
}

}  // namespace

GOVMaskStencil::GOVMaskStencil(GOSoftMaskDict& softMask) : mask(&softMask) {
  // Each reading has its own GTry, so that a shape that can't be read doesn't stop the search for
  // a gradient.
  GTry([&] { ReadShape(); });
  GTry([&] { gradient = GOVPlacedGradient::FindInMask(softMask); });
}

void GOVMaskStencil::ReadShape() {
  if (const GOImage* const picture = FindPicture(*mask, place)) {
    GOImage masked(GSharedObject<GOImageResource>(&picture->GetImageResource()));
    // With its own samples as its mask, a luminosity picture takes the same way to a stencil as an
    // alpha one.
    if (!mask->IsAlpha()) masked.SetSoftMask(picture->GetImageResource());
    resource = masked.GetImageResource().CreateStencilFromSoftMask(&most);
    const GSharedObject<GOXObjectResource> own = masked.GetImageResource().GetSoftMask();
    if (auto* const samples = dynamic_cast<GOImageResource*>(own.Get()))
      shape = GSharedObject<GOImageResource>(samples);
    isShaded = true;
  } else {
    area = GOVReadMaskedArea(*mask);
    isShaded = mask->GetContent() && (!area || area->isFaint);
  }
}

void GOVMaskStencil::Trace(GprSoftMaskReader& reader) {
  // The flag is set before the work, so a trace that fails isn't tried again.
  if (std::exchange(isTraced_, true)) return;
  GTry([&] {
    const std::optional<GOVMaskOutline> outline = GOVTraceMask(*mask, reader);
    if (!outline) return;
    // This must come before area is replaced, since it counts the area that the constructor found.
    // If the outline fades, isEven is false and the traced area replaces an earlier one; if it is
    // even, the earlier one stays.
    isEven = (area || outline->area) && !outline->isFaded;
    most = outline->most;
    if (!outline->area) return;
    if (!isEven || !area) area = outline->area;
    isFaded = outline->isFaded;
    shown = outline->shown;
    dense = outline->dense;
  });
}

bool GOVMaskStencil::IsPlainArea(const std::vector<GOElement*>& elements) {
  constexpr std::int32_t kFrame = 2, kCornersAndEnd = 5;
  return std::ranges::all_of(elements, [&](GOElement* element) {
    const GOPath* const path = GOVPaints(*element).GetPath();
    // A path on its own may have many points but at most two subpaths, such as a frame with an
    // outer and an inner edge. Among several elements each must be a path with few points: a
    // rectangle with four corners and an end point has five and passes, a shading doesn't.
    if (!path || elements.size() == 1)
      return path ? path->GetSubPathCount() <= kFrame : element->IsKind(GOObjectKind::kShading);
    std::int32_t points = 0;
    path->ForEachSegments([&](const GPathData& segments) { points += segments.CountPoints(); });
    return points <= kCornersAndEnd;
  });
}

GOVMaskStencil::Fate GOVMaskStencil::FindPart(const GRect& box) const {
  // Needs an area. Without a clip in it, nothing can be told apart and the box counts as cut.
  const GOClipRef& clip = area->clip;
  GQuad region;
  GQuad::FromRect(region, box);
  if (!clip || clip->Intersects(region)) return Fate::kCut;
  return clip->IntersectsRegion(region, true) ? Fate::kKept
         : GOVBoxTests::Meet(box, shown)      ? Fate::kGone
                                              : Fate::kUnseen;
}

GOVMaskStencil::Fate GOVMaskStencil::FindPart(const GOElement& element) const {
  Fate fate = Fate::kCut;
  GTry([&] {  // a form may lack its box
    // The box is brought from content space to the space of the mask, where the clip lies. If that
    // fails or the box has no bounds, the answer stays kCut.
    GRect box = element.GetBoundingBox(kGOContentSpace);
    if (box.IsUnbounded()) return;  // a gradient without a clip
    fate = FindPart(box.Transform(element.GetSoftMaskMatrix().GetInverse()));
  });
  return fate;
}

bool GOVMaskStencil::LosesObjects(GOElement& element) const {
  if (!element.IsKind(GOObjectKind::kForm)) return false;
  bool loses = false;
  GTry([&] {
    auto& group = static_cast<GOForm&>(element);
    // Inner boxes go through the placement of the form first and then back through the matrix of
    // the mask; the other order would put them in the wrong place.
    const GMatrix toMask = group.GetPlacementMatrix().Then(element.GetSoftMaskMatrix().GetInverse());
    const GOContent& content = *group.ReadContent();
    for (std::int32_t i = 0; i < content.GetObjectCount() && !loses; ++i) {
      if (!content.GetObjectAt(i).IsKind(GOObjectKind::kElement)) continue;
      const auto& inner = static_cast<const GOElement&>(content.GetObjectAt(i));
      const GRect box = inner.GetBoundingBox(kGOContentSpace).Transform(toMask);
      loses = !box.IsEmpty() && FindPart(box) == Fate::kGone;
    }
  });
  return loses;
}

// Words that fade out are read to the end, so they show as a whole.
GOVMaskStencil::Fate GOVMaskStencil::Decide(const GOElement& element, const GOVCollectGroup& content) const {
  double strongest = 0;
  for (GOElement* const inner : content.elements)
    strongest = std::max({strongest, inner->GetFillAlpha(), inner->GetStrokeAlpha()});
  // Otherwise its alpha would count twice: 0.5 would become 0.25.
  if (!element.IsKind(GOObjectKind::kForm)) strongest = 1;  // it is all of the content
  // For a form at 0.5 whose strongest part has 0.4, under a mask that reaches 0.5, this gives 0.1.
  const double opacity = element.GetFillAlpha() * strongest * most;
  if (opacity == 0) return Fate::kCut;  // it was not seen
  const bool isFaint = opacity < kGOVFaint;
  const auto isText = [](const GOElement* inner) { return inner->IsKind(GOObjectKind::kText); };
  // Text is tested before plain areas and before the area of the mask, so faint words are neither
  // dropped nor cut.
  if ((isFaded || isFaint) && std::ranges::any_of(content.elements, isText)) return Fate::kWhole;
  if (isFaint && IsPlainArea(content.elements)) return Fate::kGone;
  if (!area) return Fate::kWhole;
  // Only under a fading mask does the place of the element matter; under others it is cut at the
  // area.
  return isFaded ? FindPart(element) : Fate::kCut;
}

bool GOVMaskStencil::IsShadow(GOElement& element) const {
  const GOVPaints paints(element);
  return resource && paints.GetPath() && paints.GetSides() == kGOVFill;
}

bool GOVMaskStencil::IsFaintShadow(GOElement& element) const {
  // The mask only weakens a plain area here. With alpha 0.4 and a most of 0.25, such an area
  // counts as 0.1, but a path with three subpaths as 0.4.
  return element.GetFillAlpha() * (IsPlainArea({&element}) ? most : 1) < kGOVFaint;
}

void GOVMaskStencil::CutOut(GOElement& element, const GOClipRef& clip) {
  const GMatrix& matrix = element.GetSoftMaskMatrix();
  // The copied clip serves further elements as long as parent, matrix and clip stay the same. A
  // change in one of them needs a new copy, or the element would be cut in the wrong place or
  // content.
  if (!surround_ || surrounded_ != element.GetParent() || matrix_ != matrix || clip_ != clip) {
    surround_.emplace(GOVCopyClip(clip, matrix));
    clip_ = clip;
    matrix_ = matrix;
    surrounded_ = element.GetParent();
  }
  (*surround_)(element);
}
