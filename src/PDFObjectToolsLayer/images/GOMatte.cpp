/*
 * Finds the colour and the mask needed to undo an earlier blending of an image, and gives none
 * when the mask, its matte, a matching component count or a readable mask format is lacking.
 */
#include "PDFObjectToolsLayer/images/GOMatte.h"

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"

// That of an Indexed image is a colour of the base space (ISO 32000-1, 11.6.5.3).
std::optional<GOMatte> GOMatte::Find(const GOImage& image) {
  const GOImageResource& resource = image.GetImageResource();
  GSharedObject<GOXObjectResource> held = image.GetSoftMask();
  if (resource.GetOpacityMode() == GOImageResource::kPreblended) held = resource.CreateSoftMaskFromData();
  const GSharedObject<GOImageResource> mask(dynamic_cast<GOImageResource*>(held.Get()));
  // A null mask gives a null value and a null space, so the test of the space below covers all
  // three.
  const std::unique_ptr<GOColorValue> value = mask ? mask->GetMatte() : nullptr;
  const GOColorSpaceRef space = value ? image.GetColorSpace()->GetBaseSpace() : nullptr;
  if (!space || value->GetComponentCount() != space->GetComponentCount()) return std::nullopt;
  if (!GOSampleFormat(*mask).IsReadable()) return std::nullopt;
  GOMatte matte{{}, mask};
  value->GetComponents(matte.color);
  return matte;
}
