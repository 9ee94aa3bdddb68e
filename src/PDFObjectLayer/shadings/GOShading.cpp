/*
 * Joins a painted shading to its resource: the matrix and clip come from the element, the box and
 * colours from the resource. Accept takes a visitor through the parts before the shading itself,
 * and a resource or colour space put in place of the old one ends up in SetShadingResource, which
 * marks the content as modified. A new colour space goes into a copy, since the resource may be
 * shared. Questions about a point or a box pass through the element's matrix on their way to or
 * from the resource.
 */
#include "PDFObjectLayer/shadings/GOShading.h"

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPlacedBox.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

GOShading::GOShading(const GOShading& source, GOCloneStrategy& strategy)
    : GOElement(source, strategy),
      resource_(strategy.CloneResourceOf(source.resource_)),
      standsForDeviceSpace_(source.standsForDeviceSpace_) {}

std::unique_ptr<GOContentObject> GOShading::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOShading>(*this, strategy);
}

void GOShading::Accept(GOVisitor& visitor) {
  if (GOWantsClips(visitor)) ProcessClipping(visitor);
  ProcessSoftMask(visitor);
  // The resource goes on to its colour space, which may be unreadable: the element is there all the same.
  visitor.Guard([&] {
    GORebind(visitor, *this, resource_.Get(), [this](const auto& replacement) { SetShadingResource(replacement); });
  });
  if (GOWantsColorSpaces(visitor)) ProcessColorSpace(visitor);
  visitor.Guard([&] { visitor.VisitShading(*this); });
}

void GOShading::ProcessColorSpace(GOVisitor& visitor) {
  GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  if (!strategy.GetOptionB()) return;
  visitor.Guard([&] {
    GORebind(visitor, *this, GetColorSpace().Get(), [&](const GOColorSpaceRef& replacement) {
      // Holds the old resource, which SetColorSpace replaces, so that the strategy can be told of
      // both.
      const GSharedObject<GOShadingResource> old = resource_;
      if (replacement->IsNonPattern() && SetColorSpace(replacement)) strategy.AddReplacement(*old, *resource_, false);
    });
  });
}

GRect GOShading::GetBoundingBox(GOBoundsMode mode) const {
  const GRect box = GOPlacedBox{resource_->GetBBox(), GetMatrix()}.GetBounds(mode);
  return GetClipping() ? box.Intersect(GetClipping()->GetBounds(mode)) : box;
}

GRect GOShading::GetRoughBox(GOBoundsMode mode) const {
  const auto* const form = GetParent() ? dynamic_cast<const GOForm*>(GetParent()->GetOwner()) : nullptr;
  if (!form) return GetBoundingBox(mode);
  // The box and the form's BBox meet in the form's content space. The form's clip lies outside it
  // and comes in through the inverse placement matrix; only the result is taken to the space asked
  // for.
  GRect box = GetBoundingBox(kGOContentSpace).Intersect(form->GetBBox());
  if (const GOClippingObject* const clip = form->GetClipping().Get()) {
    box = box.Intersect(clip->GetBounds(kGOContentSpace).Transform(form->GetPlacementMatrix().GetInverse()));
  }
  return box.IsEmpty() ? box : box.Transform(GOContextStack::GetMatrixToSpace(mode));
}

void GOShading::SetShadingResource(const GSharedObject<GOShadingResource>& resource) {
  // Comes before the assignment, because GetColorSpace must still give the old space. The flag can
  // be lost here but never gained.
  standsForDeviceSpace_ = standsForDeviceSpace_ && GOAreOfSameInk(GetColorSpace(), resource->GetColorSpace());
  resource_ = resource;
  MarkContentModified();
}

GSharedObject<GOColorSpaceResource> GOShading::GetColorSpace() const { return resource_->GetColorSpace(); }

bool GOShading::SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  const GSharedObject<GOShadingResource> copy = resource_->CopyForColorSpace();
  // On failure only the copy is dropped; resource_ and the modified mark stay untouched.
  if (!copy->SetColorSpace(space)) return false;
  SetShadingResource(copy);
  return true;
}

bool GOShading::GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const {
  return resource_->GetColorAt(GPoint(point).Transform(GetMatrix().GetInverse()), color, forceExtend);
}
