/*
 * Turns the PDF object of a colour into a colour space resource and gives the object factory the
 * creators for colour spaces, functions and halftones. MakeColorSpace branches on the object's
 * type: a name can only be a device space, an array is told by its first name, and a dictionary or
 * stream is taken as a pattern and told by its PatternType. What none of these recognises yields
 * an empty reference rather than an error, so callers have to test the result. The creators take
 * effect once GOColorSpaceResource::Register has stored them in the table that GOObjectFactory
 * shares.
 */
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/colourspaces/GODeviceSpaces.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/colourspaces/GOLabSpace.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/functions/GOHalftone.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Over the object, which is that name or an array that begins with it.
GOColorSpaceRef MakeDeviceSpace(const GInternedName& family, const GAObject& object) {
  if (family == "DeviceCMYK"_name) return GMakeShared<GODeviceCMYKSpace>(object);
  if (family == "DeviceRGB"_name) return GMakeShared<GODeviceRGBSpace>(object);
  if (family == "DeviceGray"_name) return GMakeShared<GODeviceGraySpace>(object);
  return {};
}

GOColorSpaceRef MakeArraySpace(const GAArray& array) {
  const GInternedName family = array.GetNameAt(0).GetName();
  if (family == "ICCBased"_name) return GMakeShared<GOICCSpace>(array);
  if (family == "Separation"_name) return GMakeShared<GOSeparationSpace>(array);
  if (family == "Indexed"_name) return GMakeShared<GOIndexedSpace>(array);
  if (family == "DeviceN"_name) return GMakeShared<GODeviceNSpace>(array);
  if (family == "CalRGB"_name) return GMakeShared<GOCalibratedRGBSpace>(array);
  if (family == "CalGray"_name) return GMakeShared<GOCalibratedGraySpace>(array);
  if (family == "Lab"_name) return GMakeShared<GOLabSpace>(array);
  // Only a two-entry Pattern array, which carries an underlying space, is handled here. A lone
  // [/Pattern] goes on to the last line and comes back empty, since it is no device family.
  if (family == "Pattern"_name && array.GetCount() == 2) return GMakeShared<GOTilingBaseSpace>(array);
  if (family == "UncoloredPattern"_name) return GMakeShared<GOUncoloredTilingColorSpace>(array);
  // Device spaces may also be written as arrays, such as [/DeviceRGB], so this is the last try;
  // any other family ends here as an empty reference.
  return MakeDeviceSpace(family, array);
}

GOColorSpaceRef MakePattern(const GAObject& object) {
  enum PatternType : std::int32_t { kTiling = 1, kShading = 2 };
  const GAObject type = GAGetDictOf(object).Get("PatternType"_name);
  // A PatternType that is missing or no number counts as 0, which matches neither case and gives
  // an empty reference.
  switch (type.Is(kGANumber) ? GANumber::FromObject(type).GetInteger() : 0) {
    case kTiling:
      return GMakeShared<GOTilingColorSpace>(object);
    case kShading:
      return GMakeShared<GOShadingColorSpace>(object);
    default:
      return {};
  }
}

GSharedObject<GOResource> MakeColorSpace(const GAObject& object) {
  if (object.Is(kGAName)) return MakeDeviceSpace(GAName::FromObject(object).GetName(), object);
  if (object.Is(kGAArray)) return MakeArraySpace(GAArray::FromObject(object));
  return object.Is(kGADict | kGAStream) ? MakePattern(object) : nullptr;
}

}  // namespace

void GOColorSpaceResource::Register() {
  GOObjectCreators& creators = GOObjectFactory::GetCreators();
  creators.colorSpace = MakeColorSpace;
  creators.function = [](const GAObject& object) -> GSharedObject<GRefCount> { return GOFunction::Create(object); };
  creators.halftone = [](const GAObject& object) -> GSharedObject<GRefCount> {
    return GMakeShared<GOHalftone>(object);
  };
}

// Any count other than those of gray, RGB and CMYK gives an empty reference.
GOColorSpaceRef GOObjectFactory::GetDeviceSpaceFor(std::int32_t components) {
  switch (components) {
    case GOTintValue::kCount:
      return GetDeviceGraySpace();
    case GORGBValue::kCount:
      return GetDeviceRGBSpace();
    case GOCMYKValue::kCount:
      return GetDeviceCMYKSpace();
    default:
      return {};
  }
}
