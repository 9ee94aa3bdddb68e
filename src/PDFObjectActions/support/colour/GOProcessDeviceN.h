#pragma once

#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"

class GADoc;

// What the fixes share that move process colours into DeviceN, where a plate can be named "None" and so be left
// untouched. All conversions here are made with colour management off.

// A new [/DeviceN [/Cyan /Magenta /Yellow /Black] /DeviceCMYK ...].
GOColorSpaceRef GOProcessCMYKDeviceNSpace(const GADoc& doc);
// A copy of a DeviceN space in which these colorants are "None"; it is no NChannel space then.
GOColorSpaceRef GORenamePlatesToNone(const GOColorSpaceRef& space, const GOPlateNames& plates);
// Whether a colour, with its palette or pattern resolved, has a value whose components are all exactly the same.
bool GOAllAlternateComponentsEqual(const GOColor& color);

// GOConvertImageToColorSpace and GOConvertShadingToSpace with colour management off.
bool GOConvertImageUnmanaged(GOImageInterface& image, const GOColorSpaceRef& target);
GOShadingRef GOConvertedShadingResource(const GOColorSpaceRef& target, const GOShadingResource& shading);

// Into CMYK, and from there into the process DeviceN space. With `reduceUnused` the plates without ink become "None";
// but what is white keeps all four and so goes on knocking out, unless it is a stencil that overprints in mode 1.
// The first answers a new shading, or null; the second whether it changed the image, which it does not for a stencil
// that is painted with a pattern.
GOShadingRef ConvertShadingToProcessDeviceN(const GOShadingResource& shading, bool reduceUnused);
bool ConvertImageToProcessDeviceN(GOImageInterface& image, bool reduceUnused);
