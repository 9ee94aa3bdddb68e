/*
 * Applies tone curves to the colours of page elements. A single colour is evaluated component by
 * component, image samples go through lookup tables or a filter, and palettes and shadings are
 * rebuilt as new resources. The curves come from GetSpaceFunctions, where an empty list means that
 * the space stays as it is. Replacing a resource counts as no change by itself; ChangeElement
 * reports the element once it has taken a replacement or had its own colours or samples changed.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorCurve.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/resources/GOResource.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"

namespace {

const GText kCurvedText{4311082, "text"};
const GText kCurvedLineArt{4311083, "line art"};
const GText kCurvedImage{4311084, "image"};
const GText kCurvedShading{4311085, "shading"};

// The curves of all components of a space, which it borrows. Their 0 to 1 stands for the range of the component.
class GOCombinedColorCurvesFunction final : public GOComputedFunction {
 public:
  GOCombinedColorCurvesFunction(const GTable<const GFunction*>& curves, const GOColorSpaceResource& space)
      : GOComputedFunction(GORangesOfSpace(space), GORangesOfSpace(space)), curves_(curves) {}

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    out = in;
    GTable<double> share{0}, result;
    // Components past the shortest of the three counts keep their input value, as do those without
    // a curve or with an empty range, which would divide by zero.
    for (std::int32_t i = 0; i < std::min({in.GetCount(), curves_.GetCount(), GetInputCount()}); ++i) {
      const double low = GetDomain()[2 * i], extent = GetDomain()[2 * i + 1] - low;
      if (!curves_[i] || extent <= 0) continue;
      // In a range of -100 to 100 the value 50 gives the share 0.75; if the curve turns that into
      // 0.5, the result is -100 + 0.5 * 200 = 0.
      share[0] = (in[i] - low) / extent;
      curves_[i]->Evaluate(share, result);
      out[i] = low + result[0] * extent;
    }
  }

 private:
  const GTable<const GFunction*>& curves_;
};

// Whether tables over the samples can stand for the curves over their values. Those of fewer bits have no room for what
// lies between them.
bool CanUseCurveTables(const GOImageInterface& image, const GOSampleFormat& format) {
  constexpr std::int32_t kLeastBits = 8, kMostBits = 16;
  const auto* placement = dynamic_cast<const GOImage*>(&image.AsElement());
  // Samples mixed with a matte colour are not the plain component values, so a table over them
  // would curve the mixture.
  const bool isBlended = placement && (placement->GetMatteColor().HasColorSpace() ||
                                       placement->GetImageResource().GetOpacityMode() == GOImageResource::kPreblended);
  // A table maps raw samples, which run along the range of the component only under the default
  // decode. Under an inverted one, sample 0 would stand for the top of the range.
  return format.bitsPerComponent >= kLeastBits && format.bitsPerComponent <= kMostBits &&
         format.decode == image.GetDefaultDecode() && !isBlended;
}

}  // namespace

bool GOVChangeColorCurve::ApplyToColor(GOColor& color) {
  const GOColorSpaceRef space = color.GetColorSpace();
  // The components of a colour in a pattern space belong to its base space, so the curves are
  // looked up there. An indexed colour holds a position in a palette, and ChangeColorSpace curves
  // that palette instead.
  const GOColorSpaceRef plain = !color.GetValue() ? nullptr : space->IsNonPattern() ? space : space->GetBaseSpace();
  if (!plain || plain->As<GOIndexedSpace>()) return false;
  const Functions& functions = GetSpaceFunctions(*plain);
  if (functions.IsEmpty()) return false;
  GTable<double> in, out;
  color.GetValue()->GetComponents(in);
  GOCombinedColorCurvesFunction(functions, *plain).Evaluate(in, out);
  GOColor curved(space, out);
  // An equal value counts as unchanged, so a curve that leaves this tone alone causes no edit.
  if (!curved.GetValue() || curved.GetValue()->IsEqual(*color.GetValue())) return false;
  color = std::move(curved);
  return true;
}

bool GOVChangeColorCurve::ChangeImageData(GOImageInterface& image) {
  const GOSampleFormat format(image);
  if (format.bitsPerComponent <= 1 || !format.IsReadable() || format.space->As<GOIndexedSpace>()) return false;
  const Functions& functions = GetSpaceFunctions(*format.space);
  if (functions.IsEmpty()) return false;
  if (!CanUseCurveTables(image, format))
    return GOVSamples::Apply(image, std::make_unique<GOColorCurveFilter>(functions));

  // These point into work_->tables, whose entries must stay in place while GetLookupTable adds
  // more. A component without a curve gets a null, which keeps the list aligned with the channels.
  GTable<const GImageChannelDataRemap::Curve*> tables;
  for (const GFunction* function : functions) tables.Append(function ? &GetLookupTable(*function) : nullptr);
  GImageChannelDataRemap samples(image.GetDataStream(),
                                 {format.size.width, format.size.height, format.components, format.bitsPerComponent},
                                 tables);
  GOVSamples::Replace(image,
                      {samples, image.GetEncodingFilters(), format.size, format.components, format.bitsPerComponent});
  return true;
}

GOVEdit::Result GOVChangeColorCurve::ChangeElement(GOElement& element) {
  bool changed = GetProcessingStrategy().TakeRestartRequest();  // it has taken a new palette or shading
  const GOVPaints paints(element);
  GOImageInterface* const image = paints.GetImage();
  if (image && !paints.IsMask()) {
    // With a restart request taken, the samples are left alone: those of an image with a new
    // palette are still valid positions in it.
    changed = changed || work_->images.Change(
                             *image, [&] { return ChangeImageData(*image); }, GOVImageMemo::kSamples);
  } else {
    changed |= GOVChangeOwnColors(element, [&](GOColor& color, GOVSide) { return ApplyToColor(color); });
  }
  if (!changed || element.IsKind(GOObjectKind::kForm)) return kUnchanged;
  Finding().Value("ObjectType", image              ? kCurvedImage
                                : paints.GetText() ? kCurvedText
                                : paints.GetPath() ? kCurvedLineArt
                                                   : kCurvedShading);
  return kChanged;
}

// Nothing has changed until a selected element takes it.
GOVEdit::Result GOVChangeColorCurve::Replace(const GOResource& old, const GOResource* replacement) {
  if (!replacement) return kUnchanged;
  // Recorded so that the two methods below skip the new resource when they meet it. Otherwise a
  // palette value of 0.5 under a squaring curve would go to 0.25 and then on to 0.0625.
  work_->made.insert(replacement->GetObject());
  GetProcessingStrategy().AddReplacement(old, *replacement, false);
  return kUnchanged;
}

GOVEdit::Result GOVChangeColorCurve::ChangeColorSpace(GOColorSpaceResource& space) {
  const auto* indexed = space.As<GOIndexedSpace>();
  // For an indexed space GetSpaceFunctions goes to the base space, so the curves fit the
  // components of the palette entries.
  if (!indexed || work_->made.contains(space.GetObject()) || GetSpaceFunctions(space).IsEmpty()) return kUnchanged;
  GOColorCurveFilter filter(GetSpaceFunctions(space));
  return Replace(space, indexed->FilterIndexedPalette(filter).Get());
}

GOVEdit::Result GOVChangeColorCurve::ChangeShadingResource(GOShadingResource& shading) {
  if (!shading.GetImplementation() || work_->made.contains(shading.GetObject())) return kUnchanged;
  const GOColorSpaceRef space = shading.GetColorSpace();
  if (space->As<GOIndexedSpace>() || GetSpaceFunctions(*space).IsEmpty()) return kUnchanged;
  return Replace(
      shading,
      GOConvertShading(shading, space, GOCombinedColorCurvesFunction(GetSpaceFunctions(*space), *space)).Get());
}
