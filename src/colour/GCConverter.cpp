/*
 * Runs the steps common to all converters: it sizes the output, lets the subclass convert the
 * pixels and then applies transfer functions to the result in place.
 */
#include "colour/GCConverter.h"

#include "colour/GCBuiltInConverters.h"

namespace {

// Calibrated spaces stand for those of a device that has no profile.
std::int32_t GetFamilyForTransfer(const GCColorSpace& space) {
  const GCColorSpace::Kind kind = space.GetKind();
  return kind == GCColorSpace::kCalGray ? kGCGray : kind == GCColorSpace::kCalRGB ? kGCRGB : space.GetModel();
}

}  // namespace

GCConverter::GCConverter(const GCConversionRequest& request)
    : sourceComponents_(request.GetSource().GetColorSpace().GetComponentCount()),
      targetComponents_(request.GetDestination().GetColorSpace().GetComponentCount()),
      targetFamily_(GetFamilyForTransfer(request.GetDestination().GetColorSpace())) {}

void GCConverter::Convert(const GTable<double>& in, const GCFunctionTable& transfers,
                          const GFunction* undercolorRemoval, const GFunction* blackGeneration,
                          GTable<double>& out) const {
  // Values after the last whole pixel are dropped: 10 values of a CMYK source make 2 pixels.
  const std::int32_t pixels = in.GetCount() / sourceComponents_;
  out.SetCount(pixels * targetComponents_);
  ConvertPixels(in.begin(), out.begin(), pixels, undercolorRemoval, blackGeneration);
  // Must follow ConvertPixels, since the functions work on components of the target.
  if (!transfers.IsEmpty()) GCApplyTransferFunctions(transfers, targetFamily_, out, PrintsInBlackAlone());
}

// The cautious answer; a converter that may merely copy overrides it.
bool GCConverter::ChangesColors(const GCFunctionTable&) const { return true; }
