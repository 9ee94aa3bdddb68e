/*
 * Works transfer functions into colours, either into the component values or into the tint
 * transform of a Separation space. ClassifyColorSpace tells by space and spot mode whether that is
 * possible. ApplyTransfersToColor maps the components directly, except for a Separation space in
 * kOnAlternate mode, which gets a new space whose transform is sampled from the old one followed
 * by the functions. Both ways end in ApplyTransfersToComponents, so inks and light are treated
 * alike in each.
 */
#include "PDFObjectActions/support/colour/GOVPrepressSupport.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "pdf-core/objects/GAContainers.h"

namespace {

constexpr std::int32_t kTransferOfGray = 3;

// The tint transform of a Separation space, and then the transfer functions.
class GCombinedTintWithTransfers final : public GOComputedFunction {
 public:
  // Only references are kept, so the transform, the alternate space and the functions must outlive
  // this object.
  GCombinedTintWithTransfers(const GOFunction& transform, const GOColorSpaceResource& alternate,
                             const GOTransferFunctions& transfers)
      : GOComputedFunction(GOUnitRanges(1), GOUnitRanges(alternate.GetComponentCount())),
        transform_(transform),
        alternate_(alternate),
        transfers_(transfers) {}

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    GTable<double> color;
    transform_.Evaluate(in, color);
    // The count must be that of the alternate space, because the next call tells light from ink
    // partly by the number of components.
    color.SetCount(GetOutputCount());
    GOVPrepressSupport::ApplyTransfersToComponents(color, out, transfers_, alternate_);
  }

 private:
  const GOFunction& transform_;
  const GOColorSpaceResource& alternate_;
  const GOTransferFunctions& transfers_;
};

// A name without a process index fails, and so does one that occurs twice; an empty list passes.
bool HasEachProcessColorantOnceAtMost(const GTable<GBuffer>& names) {
  return std::ranges::all_of(names, [&](const GBuffer& name) {
    return GOColorantNames::GetProcessIndex(name) >= 0 && std::ranges::count(names, name) == 1;
  });
}

}  // namespace

// A name in place of a function, such as Identity, does not count as one.
bool GOVPrepressSupport::HasTransferFunctions(const GOTransferFunctions& functions) {
  return std::ranges::any_of(functions, [](const auto& each) { return each && !each->GetObject().Is(kGAName); });
}

GOVPrepressSupport::Verdict GOVPrepressSupport::ClassifyColorSpace(const GOColorSpaceResource& space, SpotMode mode) {
  using Family = GOColorSpaceResource;
  // Indexed spaces, uncolored patterns and Separation spaces are judged by the space beneath them,
  // down through any nesting; where there is none, the answer is kNotApplicable.
  const auto judge = [&](const GOColorSpaceRef& inner) {
    return inner ? ClassifyColorSpace(*inner, mode) : kNotApplicable;
  };
  switch (space.GetFamily()) {
    case Family::kIndexed:
    case Family::kUncoloredTilingPattern:
      return judge(space.GetBaseSpace());
    case Family::kTilingPattern:
    case Family::kShadingPattern:
      return kApplicable;  // what they paint does not have the functions of who paints with them
    case Family::kICCBased:
      return (GOICCBasedFamilyCode(space) & std::int32_t{Family::kDeviceBit}) ? kApplicable : kNotApplicable;
    case Family::kSeparation:
      if (mode == kOnAlternate) return judge(space.GetRenderingSpace());
      // Past this line only kIgnoreSpots is left, where a spot ink is reported as skipped rather
      // than as an obstacle.
      if (mode != kIgnoreSpots) return mode == kOnTint ? kApplicable : kNotApplicable;
      return GOColorantNames::GetKinds(space) == kGOProcessColorant ? kApplicable : kIgnoredSpot;
    case Family::kDeviceN:
      // Outside kOnTint a single spot ink or repeated name rules out the whole space.
      return mode == kOnTint || HasEachProcessColorantOnceAtMost(GOColorantNames::GetAll(space)) ? kApplicable
                                                                                                 : kNotApplicable;
    default:
      return space.IsDevice() ? kApplicable : kNotApplicable;
  }
}

// Without a function, or with one that yields nothing, x comes back unchanged.
double GOVPrepressSupport::EvaluateTransfer(const GSharedObject<GOFunction>& function, double x) {
  GTable<double> out;
  if (function) function->Evaluate({x}, out);
  return out.IsEmpty() ? x : out[0];
}

void GOVPrepressSupport::ApplyTransfersToComponents(const GTable<double>& in, GTable<double>& out,
                                                    const GOTransferFunctions& functions,
                                                    const GOColorSpaceResource& space) {
  // Copied first, so that components whose function is null keep their value.
  out = in;
  if (functions.IsEmpty()) return;
  const GTable<GBuffer> colorants = GOColorantNames::GetAll(space);
  // Named colorants or four components mean ink, anything else light. Transfer functions expect
  // light, so ink is turned over before and after: with f(x) = x * x, light 0.3 becomes 0.09, but
  // ink 0.3 becomes 1 - 0.7 * 0.7 = 0.51.
  const bool isLight = colorants.IsEmpty() && in.GetCount() != GOCMYKValue::kCount;
  for (std::int32_t i = 0; i < in.GetCount(); ++i) {
    std::int32_t place = i < colorants.GetCount() ? GOColorantNames::GetProcessIndex(colorants[i]) : i;
    // Spot inks and a lone gray value take the function at index 3, while the second component of
    // RGB takes the one at index 1. If there is no full set, the first function serves all
    // components.
    if (place < 0 || place > kTransferOfGray || (isLight && in.GetCount() == 1)) place = kTransferOfGray;
    const auto& function = functions[functions.GetCount() == GOTransparencyState::kTransferFunctionCount ? place : 0];
    if (function) out[i] = isLight ? EvaluateTransfer(function, in[i]) : 1 - EvaluateTransfer(function, 1 - in[i]);
  }
}

// Leaves the color as it is when it has no value, there are no functions, or the conversion gives
// no value.
void GOVPrepressSupport::ApplyTransfersToColor(GOColor& color, const GOTransferFunctions& functions, SpotMode mode) {
  const std::unique_ptr<GOColor> painted =
      color.GetValue() && !functions.IsEmpty() ? color.CreateConvertedColor() : nullptr;
  if (!painted || !painted->GetValue()) return;
  GOColorSpaceRef space = painted->GetColorSpace();
  GTable<double> in, out;
  painted->GetValue()->GetComponents(in);
  // The tint stays the same here, since the new space already carries the functions; mapping the
  // tint too would apply them twice.
  if (mode == kOnAlternate && space->As<GOSeparationSpace>()) {
    space = CreateSpaceWithTransfers(*space, functions);
    out = in;
  } else {
    ApplyTransfersToComponents(in, out, functions, *space);
  }
  // Taken from the original color before it is overwritten, so that an uncolored pattern remains a
  // pattern and only its underlying space changes.
  const auto* pattern = color.GetColorSpace()->As<GOUncoloredTilingColorSpace>();
  color = GOColor(pattern ? GOPatternWithUnderlyingSpace(*pattern, space) : space, out);
}

// Throws kWrongColorSpace unless the space is a Separation with both a tint transform and an
// alternate space. The result is made in the document of that space.
GSharedObject<GOFunction> GOVPrepressSupport::CreateCombinedTintFunction(const GOColorSpaceResource& separation,
                                                                         const GOTransferFunctions& functions) {
  const auto* space = separation.As<GOSeparationSpace>();
  if (!space || !space->GetTintTransform() || !space->GetAlternateSpace()) {
    throw GOSimpleException(GOCode::kWrongColorSpace);
  }
  const GCombinedTintWithTransfers combined(*space->GetTintTransform(), *space->GetAlternateSpace(), functions);
  return GOObjectFactory::GetInstance()->CreateSampledFunction(space->GetObject().GetDoc(),
                                                               GSampledFunction(combined, GOSamplesPerInput(1)));
}

GOColorSpaceRef GOVPrepressSupport::CreateSpaceWithTransfers(const GOColorSpaceResource& separation,
                                                             const GOTransferFunctions& functions) {
  // A Separation array holds the family name, the colorant name, the alternate space and the tint
  // transform; the first three are carried over and the fourth is replaced.
  constexpr std::int32_t kElementsBeforeTransform = 3;
  const GSharedObject<GOFunction> transform = CreateCombinedTintFunction(separation, functions);
  // A new array is filled instead of changing the old one, which other content may still paint
  // with.
  const GAArray old = separation.GetArray(), array(old.GetDoc(), kGAIndirect);
  for (std::int32_t i = 0; i < kElementsBeforeTransform; ++i) {
    GAObject element = old.GetAt(i);
    element.CopyIntoDoc(array.GetDoc());
    array.Append(element);
  }
  array.Append(transform->GetObject());
  return GOObjectFactory::GetInstance()->CreateColorSpace(array);
}
