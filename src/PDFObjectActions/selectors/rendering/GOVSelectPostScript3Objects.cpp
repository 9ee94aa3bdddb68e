/*
 * Finds content that needs PostScript level 3, by its colour spaces, halftone, overprint, masks
 * and fonts. Paths, texts and images share HasLevel3Paint; texts add a check of the font and
 * images one of their masks. The helpers read dictionary entries through Level3Entry, which
 * answers null for anything without a dictionary, so lookups can be chained without tests in
 * between.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectPostScript3Objects.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GAStream.h"

namespace {

bool IsLevel3Space(const GOColorSpaceResource& space) {
  using Space = GOColorSpaceResource;
  const Space::ColorSpaceType family = space.GetFamily();
  // Indexed and Separation spaces don't decide by themselves but by the space beneath. Indexed
  // over Separation over ICCBased is level 3, while Separation over DeviceCMYK is not.
  if (family != Space::kIndexed && family != Space::kSeparation)
    return family == Space::kDeviceN || family == Space::kICCBased || family == Space::kShadingPattern;
  const GOColorSpaceRef next = family == Space::kIndexed ? space.GetBaseSpace() : space.GetRenderingSpace();
  // A space that names itself as the next one would recurse without end.
  return next && next.Get() != &space && IsLevel3Space(*next);
}

// The null object where there is no such entry, or no dictionary to hold it.
GAObject Level3Entry(const GAObject& holder, const GInternedName& key) {
  // A stream keeps its entries in its own dictionary, so it is asked separately.
  if (holder.Is(kGAStream)) return GAStream::FromObject(holder).GetDict().Get(key);
  return holder.Is(kGADict) ? GADict::FromObject(holder).Get(key) : GAObject(GANull());
}

bool HasLevel3Subtype(const GAObject& holder, const GInternedName& subtype) {
  const GAObject name = Level3Entry(holder, "Subtype"_name);
  return name.Is(kGAName) && GAName::FromObject(name).Equals(subtype);
}

bool HasLevel3Paint(GOElement& element) {
  constexpr double kWideThresholdHalftone = 16;
  const GAObject type = Level3Entry(element.GetHalftone(), "HalftoneType"_name);
  // This type counts only when the halftone is a stream and the entry is a number; a dictionary
  // with the same number doesn't.
  if (element.GetHalftone().Is(kGAStream) && type.Is(kGANumber) &&
      GANumber::FromObject(type).GetDouble() == kWideThresholdHalftone)
    return true;
  const GOVPaints paints(element);
  return element.GetOverprintMode() ||
         (paints.GetSides() == kGOVBothSides && element.GetFillOverprint() != element.GetStrokeOverprint()) ||
         paints.AnySpace(IsLevel3Space);
}

}  // namespace

bool GOVSelectPostScript3Objects::SelectPath(GOPath& path) { return HasLevel3Paint(path); }
// The paint is checked first; the font decides only if the paint needs nothing special.
bool GOVSelectPostScript3Objects::SelectText(GOText& text) { return HasLevel3Paint(text) || SelectTextBase(text); }

bool GOVSelectPostScript3Objects::SelectTextBase(GOTextBase& text) {
  const auto* const font = dynamic_cast<const GOType0FontResource*>(text.GetFont().Get());
  // Only composite fonts are looked at; a text in any simple font is not selected by its font.
  if (!font) return false;
  const GADict descendant = font->GetDescendantFont();
  const GAObject descriptor = Level3Entry(descendant, "FontDescriptor"_name);
  // Both branches want an embedded font program. For CIDFontType0 it must be a FontFile3 of the
  // subtype CIDFontType0C, for CIDFontType2 any FontFile2 will do. If there is no descriptor, the
  // lookups give null and the text isn't selected.
  if (HasLevel3Subtype(descendant, "CIDFontType0"_name))
    return HasLevel3Subtype(Level3Entry(descriptor, "FontFile3"_name), "CIDFontType0C"_name);
  return HasLevel3Subtype(descendant, "CIDFontType2"_name) && !Level3Entry(descriptor, "FontFile2"_name).IsNull();
}

bool GOVSelectPostScript3Objects::SelectImage(GOImage& image) {
  return image.IsSoftMasked() || image.IsColorMasked() || image.IsStencilMasked() || HasLevel3Paint(image);
}

const GOVRegistration<GOVSelectPostScript3Objects> kRegisterSelectPostScript3Objects;
