/*
 * Presents a colour conversion as a GFunction from components to components. The constructor
 * reduces the source to a device or CIE-based space and finds the conversion from there; a null
 * conversion_ marks colours that stay on all plates. Evaluate has to reduce the values in the same
 * way, or they would not fit the conversion. GOTintCreatorFunction makes a single tint of a gray
 * or Lab result, and may follow the conversion in a GFunctionPair.
 */
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"

#include "BasicFrameworkCoreLayer/functions/GFunctionPair.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"

// The ends lie in pairs, so a space of four components gives eight numbers, which
// GOComputedFunction halves again to get its counts.
GTable<double> GORangesOfSpace(const GOColorSpaceResource& space) {
  GTable<GOColorRange> ranges;
  space.GetComponentRanges(ranges);
  GTable<double> ends;
  for (const GOColorRange& range : ranges) ends.AppendTable({range.min, range.max});
  return ends;
}

GTable<double> GOUnitRanges(std::int32_t count) {
  GTable<double> ends;
  for (std::int32_t i = 0; i < count; ++i) ends.AppendTable({0, 1});
  return ends;
}

std::int32_t GOSamplesPerInput(std::int32_t inputs) {
  // The index is the number of inputs, and entry 0 serves for counts out of range. The grid is
  // this number to the power of the inputs: 64², 16³, 8⁴ and 4⁶ are each 4,096, and 5⁵ is 3,125.
  // Seven inputs fall back to 2, which gives 128 points.
  constexpr std::int32_t kSamples[] = {2, 256, 64, 16, 8, 5, 4};
  return kSamples[inputs > 0 && inputs < std::ssize(kSamples) ? inputs : 0];
}

GOColorConvertorFunction::GOColorConvertorFunction(const GOColorSpaceRef& source, const GOColorSpaceRef& target,
                                                   const GOConversionSettings& settings)
    : GOComputedFunction(GORangesOfSpace(*source), GORangesOfSpace(*target)), source_(source), settings_(settings) {
  if (GOStaysOnAllPlates(*source, *target)) return;
  GOColorSpaceRef base = source->IsNonPattern() ? source->GetUltimateBaseSpace() : nullptr;
  // Inks that can be read as process colours enter as CMYK, to agree with the values that
  // GOWithoutInks supplies in Evaluate.
  if (base && GOSpecialCSToProcessCSFilter::CanConvert(*base)) base = GOSharedDeviceCMYKSpace();
  // Steps down through the rendering spaces. One that names itself as its rendering space would
  // loop for ever, so it ends as null and leads to the exception below, as a pattern does.
  while (base && !base->IsDevice() && !base->IsCIEBased()) {
    const GOColorSpaceRef next = base->GetRenderingSpace();
    base = next != base ? next : nullptr;
  }
  if (base) conversion_ = GOColorConversion::Find(*base, *target, settings_);
  if (!conversion_) throw GOSimpleException(GOCode::kWrongColorSpace);
}

void GOColorConvertorFunction::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  GTable<double> components = in;
  components.SetCount(GetInputCount());  // the functions of a shading may give more or fewer than its space has
  if (!conversion_) {
    const std::unique_ptr<GOColor> painted = GOColor(source_, components).CreateConvertedColor();
    if (!painted || painted->View().empty()) throw GOSimpleException(GOCode::kWrongColorSpace);
    out.Clear();
    // The first value goes to each output, so a tint of 0.5 becomes 0.5 on all four plates.
    for (std::int32_t i = 0; i < GetOutputCount(); ++i) out.Append(painted->View()[0]);
    return;
  }
  // Components of a device or CIE-based source go in as they are; those of other spaces, such as
  // an index or a tint, are first turned into a colour of the base space.
  if (!source_->IsDevice() && !source_->IsCIEBased()) {
    const std::unique_ptr<GOColor> base = GOWithoutInks(GOColor(source_, components));
    if (!base || !base->GetValue()) throw GOSimpleException(GOCode::kWrongColorSpace);
    components.Clear();
    base->GetValue()->GetComponents(components);
  }
  conversion_->Convert(components, settings_, out);
  out.SetCount(GetOutputCount());
}

GOTintCreatorFunction::GOTintCreatorFunction() : GOComputedFunction({0, 1}, {0, 1}) {}

GOTintCreatorFunction::GOTintCreatorFunction(double fullTintLightness)
    : GOComputedFunction({0, 100, -100, 100, -100, 100}, {0, 1}), fullTintLightness_(fullTintLightness) {}

void GOTintCreatorFunction::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  // The number of inputs tells the two forms apart. A gray of 0.25 gives a tint of 0.75; of a Lab
  // colour only the lightness in[0] is used.
  out = {GetInputCount() == 1 ? 1 - in[0] : GOPercentComplementRatio(in[0], fullTintLightness_)};
}

bool GOIsColorConvertingFunction(const GFunction* function) {
  // In a pair the second function must be the tint creator, and the first is then tested like a
  // lone one. Null gives false, since dynamic_cast passes it through.
  if (const auto* pair = dynamic_cast<const GFunctionPair*>(function)) {
    if (!dynamic_cast<const GOTintCreatorFunction*>(&pair->GetSecond())) return false;
    function = &pair->GetFirst();
  }
  return dynamic_cast<const GOColorConvertorFunction*>(function) != nullptr;
}
