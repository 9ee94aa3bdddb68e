// Forms, transparency groups and soft masks.

#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/painting/GprObjectBlender.h"

namespace {

// Null where the form has no group, its group names no space, or the space cannot serve for
// blending. The callers then stay in the space of the target layer.
GOColorSpaceRef BlendingSpaceOf(GOForm& form) {
  const GOColorSpaceRef space = form.HasTransparencyGroup() ? form.GetGroupColorSpace() : nullptr;
  return space && GprIsBlendingSpace(*space) ? space : nullptr;
}

// An empty result stands for the identity, so callers test it before they call. The closure keeps
// its own tables for input and output and is therefore mutable. A function that gives no output
// leaves the value as it was.
GprLayer::Transfer TransferOf(const GSharedObject<GOFunction>& function) {
  if (!function || function->GetKind() == GOFunction::kIdentity) return {};
  return [function, in = GTable<double>{0}, out = GTable<double>()](double value) mutable {
    in[0] = value;
    function->Evaluate(in, out);
    return out.IsEmpty() ? value : GCClampToUnit(out[0]);
  };
}

// Black, unless the mask names another colour. For one that is given in another space stands a grey that is as light.
std::vector<double> BackdropOf(const GOSoftMaskDict& mask, const GprLayerInfo& info) {
  const GTable<double> given = mask.GetBackdropColor();
  std::vector<double> color(info.processCount);
  // Only a colour with as many components as the layer has process channels is taken as it stands.
  if (given.GetCount() == info.processCount) {
    std::transform(given.begin(), given.end(), color.begin(), GCClampToUnit);
  } else {
    const double light = GCClampToUnit(GprLuminosity(given.begin(), given.GetCount()));
    // Where paper is zero the channels are inks, so the last one alone carries the grey: a light
    // of 0.25 gives 0.75 there and 0 in the others. Otherwise each channel gets 0.25.
    if (info.paper == 0) {
      color.back() = 1 - light;
    } else {
      std::fill(color.begin(), color.end(), light);
    }
  }
  return color;
}

}  // namespace

void GprObjectBlender::RenderNested(GOForm& form, GprLayer& layer, GprScanlinesRef clip, const GMatrix& toDevice,
                                    const Inherited& inherited, bool isSoftMask) {
  // The nesting record names the form and has to live until its content has been painted, so it is
  // a local that outlasts the blender below.
  const GprRendering::Nesting nesting(rendering_, &form.GetFormResource(), isSoftMask);
  GprObjectBlender(rendering_, layer, std::move(clip), layer.GetBounds(), toDevice, inherited)
      .PaintContent(*form.ReadContent());
}

// A plain form is painted straight on the target layer under a narrower clip. A group gets a layer
// of its own, which is then composited once, with the form's own mode.
void GprObjectBlender::BeginForm(GOForm& form) {
  const Opening opening = Open(form);
  if (opening.bounds.IsEmpty()) return;
  const GMatrix toDevice = form.GetPlacementMatrix().Then(toDevice_);
  GprScanlinesRef region;
  {
    const Region box(rendering_);
    GprRectToScanlines(form.GetBBox(), toDevice, opening.bounds, rendering_.rasterizer, *box);
    region = GprNarrowRegion(opening.clip, *box);
  }
  if (region->IsEmpty()) return;

  const bool isGroup = form.HasTransparencyGroup();
  if (isGroup && inherited_.isShape) return;  // as in other programs
  Inherited inherited = GetInheritedBy(isGroup ? Nested::kGroup : Nested::kPlainForm, form.GetInitialGraphicsState(),
                                       GetSoftMask(form), inherited_.paints);
  inherited.clipBox = GRect(form.GetBBox()).Transform(toDevice).Intersect(GetClipBox(form));
  if (!isGroup) return RenderNested(form, targetLayer_, region, toDevice, inherited);

  const GprPaintMode mode = MakePaintMode(form, true, region->GetBounds());
  const bool isIsolated = form.IsIsolated(), isKnockout = form.IsKnockout();
  const GprLayerInfo& outer = targetLayer_.GetInfo();
  // Painted in such a mode, a group without isolation or knockout looks the same as its objects
  // painted one by one, so it can do without a layer. In an outer knockout group it cannot: its
  // objects would knock out each other instead of counting as one.
  if (mode.Hides() && !isIsolated && !isKnockout && !outer.knockout) {
    return RenderNested(form, targetLayer_, region, toDevice, inherited);
  }

  GprLayerInfo info = MakeGroupInfo(targetLayer_, isKnockout);
  // A group that is not isolated begins with the colours behind it and so has to keep their space.
  const GOColorSpaceRef ownSpace = isIsolated ? BlendingSpaceOf(form) : nullptr;
  if (ownSpace) info = rendering_.colors.MakeLayerInfo(ownSpace, false, outer.spotCount > 0);
  // This must come after the choice of the space, and it takes away the backdrop that the info for
  // a group without isolation came with.
  if (isIsolated) info = info.ForGroup(nullptr, isKnockout);
  GprLayer group(region->GetBounds(), info, rendering_.planes);
  // Inside, only the layer's rectangle clips. The region is applied when the group is composited;
  // applied in both places, a pixel covered by a half would end up with a quarter.
  RenderNested(form, group, GprMakeRectRegion(group.GetBounds()), toDevice, inherited);
  if (!ownSpace) return GprCompositeLayerRegion(region.get(), group, nullptr, mode, targetLayer_, rendering_.budget);
  GOConversionSettings colorState = GOConversionSettings::ForElement(form, GOColorUse::kImage);
  colorState.transfers.Clear();  // its objects have been through them
  PaintLayer(region.get(), group, colorState, mode, targetLayer_);
}

// For its first object a mask is rendered only where that lies. When a second one comes, more will.
GprSoftMask GprObjectBlender::FindSoftMask(const Inherited::SoftMask& softMask, bool alphaIsShape,
                                           const GIntRect& area) {
  GprRendering::KnownSoftMask wanted{
      softMask.mask, softMask.toDevice, alphaIsShape, targetLayer_.GetInfo().colorSpace, area, {}};
  const GprRendering::KnownSoftMask& last = rendering_.lastSoftMask;
  // The area is no part of the comparison: a known mask serves any object that lies within its
  // area.
  if (last.source == wanted.source && last.toDevice == wanted.toDevice && last.alphaIsShape == wanted.alphaIsShape &&
      last.blendingSpace == wanted.blendingSpace) {
    if (last.area.Contains(area)) return last.mask;
    wanted.area = targetLayer_.GetBounds().Unite(area);
  }
  // From here on `last` refers to an emptied record. The new one is stored only after rendering,
  // because the mask's content may look for soft masks itself and replace the record meanwhile.
  rendering_.lastSoftMask = {};
  wanted.mask = RenderSoftMask(*softMask.mask, wanted.toDevice, wanted.alphaIsShape, wanted.area);
  return (rendering_.lastSoftMask = std::move(wanted)).mask;
}

GprSoftMask GprObjectBlender::RenderSoftMask(GOSoftMaskDict& mask, const GMatrix& maskToDevice, bool alphaIsShape,
                                             const GIntRect& area) {
  GOContent& content = *mask.ReadContent();
  // Only the first object of the content counts, and it has to be a form. Otherwise the default
  // result, without a layer, is returned.
  GOForm* const form = content.GetObjectCount() > 0 ? dynamic_cast<GOForm*>(&content.GetObjectAt(0)) : nullptr;
  if (!form) return {};
  const GMatrix toDevice = form->GetPlacementMatrix().Then(maskToDevice);
  const auto box = std::make_shared<GprScanlines>();
  GprRectToScanlines(form->GetBBox(), toDevice, area, rendering_.rasterizer, *box);

  const GOColorSpaceRef ownSpace = BlendingSpaceOf(*form);
  const GprLayerInfo info = rendering_.colors.MakeLayerInfo(
      ownSpace ? ownSpace : GOColorSpaceRef(targetLayer_.GetInfo().colorSpace), false, false);
  const bool isAlpha = mask.IsAlpha();
  const std::vector<double> behind = isAlpha ? std::vector<double>() : BackdropOf(mask, info);
  const GprLayer::Transfer transfer = TransferOf(mask.GetTransferFunction());
  // Outside the form's box an alpha mask is 0 and a luminosity mask is as light as its backdrop,
  // both before the transfer. With a black backdrop and a transfer of 1 - x, everything out there
  // stays fully visible.
  const double outside = isAlpha ? 0 : GprLuminosity(behind.data(), info.processCount);
  GprSoftMask result;
  result.SetOutsideFactors(transfer ? transfer(outside) : outside, alphaIsShape);
  if (box->IsEmpty()) return result;

  const auto layer =
      std::make_shared<GprLayer>(box->GetBounds(), info.ForGroup(nullptr, form->IsKnockout()), rendering_.planes);
  RenderNested(*form, *layer, box, toDevice, GetInheritedBy(Nested::kSoftMask, form->GetInitialGraphicsState(), {}, {}),
               true);
  // The layer is turned into the mask in place, so this has to wait until the content is painted
  // and come before the layer is handed out.
  isAlpha ? layer->FoldAlpha(transfer, alphaIsShape) : layer->MakeLuminosityMask(behind, transfer, alphaIsShape);
  result.mask = layer;
  return result;
}
