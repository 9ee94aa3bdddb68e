/*
 * Converts rows of pixels from a source's space into a target space, or into tints when the target
 * has a single colorant. SetSource decides how: as a rule it strips special spaces from the
 * source, builds the conversion and sets the flags by which the getters and ReadRow choose their
 * path. So a source has to be set before depth, space or rows are asked for. ReadRow takes the
 * pixels, converts them and, for tints, turns lightness or gray into amounts of colorant.
 */
#include "PDFObjectToolsLayer/images/GOVColorConversionFilter.h"

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOTakenForDevice.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "colour/GCConverterFactory.h"

std::unique_ptr<GOImageFilter> GOWithoutSpotColors(std::unique_ptr<GOImageFilter> source) {
  // The space that a stage leads to may be special again, so stages pile up until the outermost
  // gives one that is not. Each owns the one before it.
  while (source->GetColorSpace()->As<GOSpecialColorSpace>()) {
    std::unique_ptr<GOImageChainingFilter> stage;
    if (GOSpecialCSToProcessCSFilter::CanConvert(*source->GetColorSpace())) {
      stage = std::make_unique<GOSpecialCSToProcessCSFilter>();
    } else {
      stage = std::make_unique<GOSpecialCSToAltCSFilter>();
    }
    stage->SetSource(std::move(source));
    source = std::move(stage);
  }
  return source;
}

GOVColorConversionFilter::GOVColorConversionFilter(const GOConversionSettings& settings, const GOColorSpaceRef& target,
                                                   const GOColorSpaceRef& reference,
                                                   std::optional<double> fullTintLightness)
    : settings_(settings), target_(target), givesTints_(GOIsSingleColorant(*target)) {
  if (!givesTints_ || !reference) return;
  reference_ = reference;
  if (!fullTintLightness) fullTintLightness = GOFullTintLightness(target, reference, settings);
  fullTintLightness_ = fullTintLightness.value_or(0);
}

GOVColorConversionFilter::~GOVColorConversionFilter() = default;

void GOVColorConversionFilter::SetSource(std::unique_ptr<GOImageFilter> upstream) {
  // The old conversion may hold a pointer to the old source, so it goes first.
  conversion_.reset();
  pixelsRead_ = 0;
  if (!upstream) return GOImageChainingFilter::SetSource(nullptr);
  if (!givesTints_ && GOStaysOnAllPlates(*upstream->GetColorSpace(), *target_)) {
    // While conversion_ is null, passesThrough_ must be false, or GetColorSpace would call through
    // a null pointer.
    hostReads_ = passesThrough_ = false;
    keepsDepth_ = true;
    return GOImageChainingFilter::SetSource(std::move(upstream));
  }
  GOImageChainingFilter::SetSource(GOWithoutSpotColors(std::move(upstream)));

  const GOColorSpaceRef from = GetUpstream().GetColorSpace();
  // Tints are not converted to directly: pixels go to the reference, or else to gray, and ReadRow
  // makes tints of that.
  const GOColorSpaceRef to = reference_ ? reference_ : givesTints_ ? GOSharedDeviceGraySpace() : target_;
  const std::unique_ptr<GCColorSpace> source = GOCreateGCColorSpace(from.Get()),
                                      target = GOCreateGCColorSpace(to.Get());
  if (!source || !target) throw GOSimpleException(GOCode::kWrongColorSpace);
  hostReads_ = settings_.useEngine && GCConverterFactory::Instance()->GetKind() == GCConverterFactory::kCallback;
  conversion_ = std::make_unique<GOColorConversion>(
      *source, *target, settings_, GOColorConversion::kTargetFirst,
      GCImageData{hostReads_ ? &GetUpstream() : nullptr, GetSize().width, GetSize().height});
  if (!conversion_->IsValid()) throw GOSimpleException(GOCode::kWrongColorSpace);

  // Under another space the same samples mean the same values only when the ranges are the same.
  passesThrough_ = !givesTints_ && GetUpstream().IsPassThrough() && !conversion_->ChangesValues(settings_) &&
                   (!conversion_->ChangesSpace() || GORangesOfSpace(*from) == GORangesOfSpace(*to));
  const bool byPlainFormula = !settings_.useEngine && settings_.transfers.IsEmpty() && !settings_.blackGeneration &&
                              !settings_.undercolorRemoval && from->IsDevice() && to->IsDevice();
  // One bit of gray made RGB stays one bit, but one bit of RGB made gray mixes three values into
  // one and gets 8.
  keepsDepth_ = byPlainFormula && (to->GetComponentCount() > 1 || from->GetComponentCount() == 1);
}

std::int32_t GOVColorConversionFilter::GetBitsPerComponent() const {
  const std::int32_t bits = std::max(GetUpstream().GetBitsPerComponent(), keepsDepth_ ? 1 : 8);
  return givesTints_ ? std::min(bits, 8) : bits;  // Ghostscript crashes on tints of 16 bits
}

GOColorSpaceRef GOVColorConversionFilter::GetColorSpace() const {
  const GOColorSpaceRef from = GetUpstream().GetColorSpace();
  return passesThrough_ && !conversion_->ChangesSpace() && !GOIsTakenForDevice(*from) ? from : target_;
}

bool GOVColorConversionFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  if (hostReads_) {
    // The source is not read here, so the end of the image is found by counting. Only the length
    // of input_ matters; for 30 pixels in rows of 10 the fourth call gets none and ends.
    const auto pixels =
        static_cast<std::int32_t>(std::min<std::int64_t>(count, GetSize().GetPixelCount() - pixelsRead_));
    pixelsRead_ += pixels;
    input_.Clear();
    input_.SetCount(pixels * GetUpstream().GetComponentCount());
  } else {
    GetUpstream().ReadRow(input_, count);
  }
  if (input_.IsEmpty()) {
    values.Clear();
    return false;
  }

  if (!conversion_) {
    values.Clear();
    for (const double tint : input_) {
      // A tint of 0.4 becomes 0.4 in each component of the target.
      for (std::int32_t i = 0; i < GetComponentCount(); ++i) values.Append(tint);
    }
    return true;
  }
  conversion_->Convert(input_, settings_, reference_ ? converted_ : values);
  if (reference_) {
    const std::int32_t step = reference_->GetComponentCount();
    values.SetCount(converted_.GetCount() / step);
    for (std::int32_t i = 0; i < values.GetCount(); ++i) {
      // Only the first component, the lightness, counts: 300 Lab values give 100 tints.
      values[i] = GOPercentComplementRatio(converted_[i * step], fullTintLightness_);
    }
  } else if (givesTints_) {
    // Gray 1 is white, thus no colorant; gray 0.25 gives a tint of 0.75.
    for (double& value : values) value = 1 - value;
  }
  return true;
}

void GOVColorConversionFilter::Rewind() {
  GOImageChainingFilter::Rewind();
  pixelsRead_ = 0;
}
