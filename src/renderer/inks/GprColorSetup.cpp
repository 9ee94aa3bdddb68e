/*
 * Finds out how a colour or a layer in one colour space gets into the channels of a target layer,
 * and builds the converters for it. Find checks each space once and keeps what is known of it;
 * most other methods start from that entry. Single colours come in through MakeSourceColor and
 * whole layers through MakeLayerConverter. Both decide whether the colour engine takes part, then
 * ask FindConverter, which builds a converter only when its cache has none. Inks go either
 * straight to their plates or through their alternate space, and MakeOverprintRecord follows the
 * same choice.
 */
#include "renderer/inks/GprColorSetup.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "renderer/GprException.h"

namespace {

using Family = GOColorSpaceResource;
constexpr std::int32_t kFourInks = 4;

bool GprIsSubtractiveSpace(const GOColorSpaceResource& space) {
  return space.As<GOSpecialColorSpace>() || space.GetComponentCount() == kFourInks;
}

// Greys stay out of the profiles on their way into a device space and into any inks, so that black stays one ink.
bool GprIsDeviceNeutralColor(std::span<const double> c, const GOColorSpaceResource& space,
                             const GOColorSpaceResource& target) {
  // Calibrated targets without four components take their greys through the profile. In CMYK only
  // pure black counts as grey, and only on the way to a space that is not CIE-based: 0 0 0 0.6
  // then stays a tint of black.
  if (target.IsCIEBased() && target.GetComponentCount() != kFourInks) return false;
  if (space.GetFamily() == Family::kDeviceCMYK) return !target.IsCIEBased() && c[0] == 0 && c[1] == 0 && c[2] == 0;
  if (space.GetFamily() == Family::kDeviceRGB) return c[0] == c[1] && c[1] == c[2];
  return space.GetFamily() == Family::kDeviceGray;
}

// Whether its colours are about those of its colorants laid over each other, each of which takes its share of the
// light. Colorants of light, such as red, green and blue, are not like that.
bool MixesLikeInks(const GOColorSpaceRef& space) {
  constexpr double kTolerance = 0.25;
  const std::int32_t count = space->GetComponentCount();
  const auto getLuminance = [&](const std::vector<double>& tints) {
    const std::unique_ptr<GOColor> base = GOColor(space, tints).CreateBaseColor();
    GOColorNValue xyz;
    // A colour that cannot be converted counts as white, with a luminance of 1.
    return base && GOConvertColorToXYZ(*base, xyz) ? xyz.View()[1] : 1;
  };
  std::vector<double> none(count), full(count, 1), ramp(count);
  // Uneven tints, such as 0.25, 0.5 and 0.75 for three colorants, test a mix as well as the two
  // extremes.
  for (std::int32_t i = 0; i < count; ++i) ramp[i] = (i + 1.0) / (count + 1);
  const std::vector<double>* const samples[] = {&none, &full, &ramp};
  return std::all_of(std::begin(samples), std::end(samples), [&](const std::vector<double>* tints) {
    double overlaid = 1;
    for (std::int32_t i = 0; i < count; ++i) {
      std::vector<double> one(count);
      one[i] = (*tints)[i];
      // The light left by each colorant alone is multiplied: two that leave 0.5 each should leave
      // about 0.25 together. Without any tint the product is 1, so a space whose zero is black, as
      // with lights, fails at once.
      if (one[i] != 0) overlaid *= getLuminance(one);
    }
    return std::abs(getLuminance(*tints) - overlaid) <= kTolerance;
  });
}

bool IsCalibratedModel(const GCColorSpace& space) { return space.GetModel() == kGCXYZ || space.GetModel() == kGCLab; }

}  // namespace

// Gives the space whose components are really painted, or none for a tiling pattern. Indexed
// spaces and the other patterns stand for their ultimate base space.
GOColorSpaceRef GprResolvePaintColorSpace(const GOColorSpaceRef& space) {
  if (!space || space->GetFamily() == Family::kTilingPattern) return {};
  if (space->IsNonPattern() && space->GetFamily() != Family::kIndexed) return space;
  return space->GetUltimateBaseSpace();
}

// The cache goes by address, and each entry carries a reference to its space. Callers hold on to
// an entry while others are added, so the container must not move its entries. A space that fails
// the checks is not stored and throws again next time.
GprColorSetup::Space& GprColorSetup::Find(GOColorSpaceResource& space) {
  if (const auto found = spaceCache_.find(&space); found != spaceCache_.end()) return found->second;
  const GprLayerInfo info{.colorSpace = &space,
                          .processCount = space.GetComponentCount(),
                          .paper = GprIsSubtractiveSpace(space) ? 0.0 : 1.0};
  Space known{GOColorSpaceRef(&space), info, space.As<GOSpecialColorSpace>() != nullptr, inks_.GetInksUsed(space)};
  // The ink indices run parallel to the components, so their numbers have to agree.
  if (info.processCount < 1 || (known.isInks && std::ssize(known.colorants.inkIndices) != info.processCount)) {
    throw GprSimpleException(GprCode::kUnusableColor);
  }
  // The costly test of the mix comes last and runs only for a preview with spots. Its result is
  // kept for as long as the entry.
  known.isPaintedAsAlternate =
      known.colorants.hasUnknown || (isPreview_ && known.colorants.hasSpot && !MixesLikeInks(known.space));
  return spaceCache_.emplace(&space, std::move(known)).first->second;
}

GprLayerInfo GprColorSetup::MakeLayerInfo(const GOColorSpaceRef& space, bool flag, bool withSpots) {
  if (!space) throw GprSimpleException(GprCode::kUnusableColor);
  GprLayerInfo info = Find(*space).info;
  info.flag = flag;
  info.spotCount = withSpots ? inks_.GetInks().GetCount() : 0;
  return info;
}

bool GprColorSetup::PaintsNothing(const GOColorSpaceRef& space) {
  return space && space->As<GOSpecialColorSpace>() && Find(*space).colorants.PaintsNothing();
}

// Spots need plates of their own, so a target without any gets them through the alternate space.
bool GprColorSetup::UsesAlternate(const Space& space, const GprLayerInfo& target) const {
  return space.isPaintedAsAlternate || (space.colorants.hasSpot && target.spotCount == 0);
}

const GCColorSpace& GprColorSetup::GetConverterSpace(const GprLayerInfo& layer) {
  std::unique_ptr<GCColorSpace>& known = Find(*layer.colorSpace).converterSpace;
  // Made on first use, since many spaces never need one. The check below runs on each call, so a
  // space that could not be made throws every time.
  if (!known) known = GOCreateGCColorSpace(layer.colorSpace);
  if (!known || known->GetComponentCount() != layer.processCount) throw GprSimpleException(GprCode::kUnusableColor);
  return *known;
}

// None for calibrated spaces: the one that stands for them all does not tell them apart.
GCICCProfileRef GprColorSetup::LookupProfile(const GprLayerInfo& layer, GOColorUse use) {
  const GCColorSpace& space = GetConverterSpace(layer);
  if (layer.colorSpace->IsCIEBased() && layer.colorSpace->GetFamily() != Family::kICCBased) return {};
  // A flagged layer is looked up as an image whatever the use, and the flag stays in the key
  // because it also changes the last argument of the lookup.
  const std::pair key(layer.flag ? GOColorUse::kImage : use, layer.flag);
  auto& profiles = Find(*layer.colorSpace).profileCache;
  // Asks for the key rather than the value, so that a missing profile is remembered too.
  if (!profiles.contains(key)) profiles[key] = GOResolveConversionProfile(space, key.first, !layer.flag);
  return profiles[key];
}

std::unique_ptr<GCColorSpace> GprColorSetup::SubstituteDeviceSpace(const GprLayerInfo& layer, GOColorUse use) {
  const GCICCProfileRef profile = layer.colorSpace->IsDevice() ? LookupProfile(layer, use) : nullptr;
  std::unique_ptr<GCColorSpace> based = profile ? GOICC2GCICCSpaceMap::CreateICCSpace(profile) : nullptr;
  // A profile with another number of components cannot stand for the layer, so the plain space is
  // cloned instead.
  return based && based->GetComponentCount() == layer.processCount ? std::move(based)
                                                                   : GetConverterSpace(layer).Clone();
}

bool GprColorSetup::IsSameColorSpace(const GprLayerInfo& source, const GOConversionSettings& settings,
                                     const GprLayerInfo& target) {
  const GOColorSpaceResource &from = *source.colorSpace, &to = *target.colorSpace;
  if (source.processCount != target.processCount || from.As<GOSpecialColorSpace>()) return false;
  // The colours of a device are its plates, whatever profiles others are converted by.
  if (&from == &to || from.IsEqual(to)) return true;
  // The source is looked up by its own use, the target as an image, just as BuildConverter does,
  // so that both agree on what needs no conversion.
  const GCICCProfileRef ofSource = LookupProfile(source, settings.use);
  const GCICCProfileRef ofTarget = LookupProfile(target, GOColorUse::kImage);
  if (ofSource && ofTarget && ofSource->IsEqual(*ofTarget)) return true;
  if (!from.IsDevice()) return false;
  // Without the engine or any profile, a device space is the same as a target of the same model.
  const bool isUnmanaged = !settings.useEngine || (!ofSource && !ofTarget);
  return isUnmanaged && GetConverterSpace(source).GetModel() == GetConverterSpace(target).GetModel();
}

// Jobs for gray and CMYK alone name no profile for RGB.
bool GprColorSetup::CanUseAllInks(const GprLayerInfo& source, const GOConversionSettings& settings,
                                  const GprLayerInfo& target) {
  const std::int32_t family = source.colorSpace->GetFamily();
  return target.processCount == kFourInks && (family == Family::kDeviceGray || family == Family::kDeviceRGB) &&
         LookupProfile(MakeLayerInfo(GOSharedDeviceRGBSpace(), false, false), settings.use) &&
         LookupProfile(target, GOColorUse::kImage);
}

// Returns one value for each channel of the target, or an empty list when there is nothing to
// paint, as with inks that paint nothing. An indexed colour is looked up first and then treated as
// its entry.
std::vector<double> GprColorSetup::MakeSourceColor(const GOColor& color, const GOConversionSettings& settings,
                                                   const GprLayerInfo& target, Greys greys) {
  if (!color.GetValue()) return {};
  const GOColorSpaceRef& space = color.GetColorSpace();
  if (space->GetFamily() == Family::kTilingBase) return {};
  if (space->GetFamily() == Family::kIndexed) {
    const std::unique_ptr<GOColor> entry = color.CreateAlternateColor();
    return entry ? MakeSourceColor(*entry, settings, target, greys) : std::vector<double>();
  }
  const Space& known = Find(*space);
  if (known.isInks && known.colorants.PaintsNothing()) return {};
  std::vector<double> values(color.View().begin(), color.View().end());
  values.resize(known.info.processCount);
  if (known.isInks) std::transform(values.begin(), values.end(), values.begin(), GCClampToUnit);
  // White is left out, so that a grey of 1 takes the plain way and does not pick up ink from a
  // profile. A red of 1 in a colour that is not grey changes nothing, as such a colour uses the
  // engine anyway.
  const bool needsAllInks = greys == kGreysInAllInks && values[0] < 1 && CanUseAllInks(known.info, settings, target);
  const bool useEngine =
      settings.useEngine && (needsAllInks || !GprIsDeviceNeutralColor(values, *space, *target.colorSpace));
  // No converter means that the values already fit the target.
  if (const GprColorConverterRef converter = FindConverter(known.info, settings, useEngine, target)) {
    const double* const channels = converter->Convert(values.data(), 1);
    values = std::vector(channels, channels + target.GetChannelCount());
  }
  std::transform(values.begin(), values.end(), values.begin(), GCClampToUnit);
  return values;
}

GprColorConverterRef GprColorSetup::MakeLayerConverter(const GprLayerInfo& source, const GOConversionSettings& settings,
                                                       const GprLayerInfo& target, Greys greys) {
  const bool needsAllInks = greys == kGreysInAllInks && CanUseAllInks(source, settings, target);
  // A whole layer cannot be judged colour by colour, so only device grey stays out of the engine
  // here; equal red, green and blue go through it.
  const bool useEngine = settings.useEngine && (source.colorSpace->GetFamily() != Family::kDeviceGray || needsAllInks);
  return FindConverter(source, settings, useEngine, target);
}

GprColorConverterRef GprColorSetup::FindConverter(const GprLayerInfo& source, const GOConversionSettings& settings,
                                                  bool useEngine, const GprLayerInfo& target) {
  constexpr std::size_t kMostConverters = 256;  // each keeps room for a row
  std::vector<const void*> functions;
  if (settings.undercolorRemoval || settings.blackGeneration || !settings.transfers.IsEmpty()) {
    // The first two places are kept even when one of them is null, so that the same function
    // cannot be taken for the other kind. Without any functions the list is empty.
    functions = {settings.undercolorRemoval.Get(), settings.blackGeneration.Get()};
    for (const GSharedObject<GOFunction>& transfer : settings.transfers) functions.push_back(transfer.Get());
  }
  const auto sideOf = [](const GprLayerInfo& layer) { return Side(layer.colorSpace, layer.flag, layer.spotCount); };
  // Whatever changes the result has to be in the key. The engine flag is the one chosen by the
  // caller, which may differ from that in the settings.
  ConverterKey key(sideOf(source), sideOf(target), settings.use, settings.isFill, useEngine, settings.intent,
                   std::move(functions));
  if (const auto found = converters_.find(key); found != converters_.end()) return found->second.converter;
  if (converters_.size() == kMostConverters) converters_.clear();
  GOConversionSettings chosen = settings;
  chosen.useEngine = useEngine;
  // Few who convert by profiles name one for grey.
  const bool isGreyAsRGB =
      useEngine && target.processCount == kFourInks && source.colorSpace->GetFamily() == Family::kDeviceGray;
  const GprColorConverterRef converter =
      isGreyAsRGB
          ? GprMakeGreyConverter(BuildConverter(MakeLayerInfo(GOSharedDeviceRGBSpace(), false, false), chosen, target))
          : BuildConverter(source, chosen, target);
  // The key has only the addresses of the functions, so the settings that refer to them are stored
  // beside the converter. A null converter is kept too, as a valid answer.
  converters_.emplace(std::move(key), KnownConverter{converter, settings});
  return converter;
}

GprConverterPtr GprColorSetup::BuildConverter(const GprLayerInfo& source, GOConversionSettings settings,
                                              const GprLayerInfo& target) {
  if (const Space& known = Find(*source.colorSpace); known.isInks) return BuildInkConverter(known, settings, target);
  const GCColorSpace &from = GetConverterSpace(source), &to = GetConverterSpace(target);
  // Gray is for black ink, masks and groups, so few who convert by profiles name one for it.
  const auto lacksProfile = [&](const GprLayerInfo& layer, GOColorUse use) {
    return GetConverterSpace(layer).GetKind() == GCColorSpace::kDeviceGray && !LookupProfile(layer, use);
  };
  // Engine and profiles are given up when either side is a grey without a profile, or when both
  // sides are the same space. The settings are a copy, so the caller's stay as they were.
  if (lacksProfile(source, settings.use) || lacksProfile(target, GOColorUse::kImage) ||
      IsSameColorSpace(source, settings, target)) {
    settings.useEngine = false;
  }
  std::unique_ptr<const GOColorConversion> conversion =
      settings.useEngine ? std::make_unique<GOColorConversion>(*SubstituteDeviceSpace(source, settings.use),
                                                               *SubstituteDeviceSpace(target, GOColorUse::kImage),
                                                               settings, GOColorConversion::kTargetFirst)
                         : std::make_unique<GOColorConversion>(from, to, settings);
  if (!conversion->IsValid()) throw GprSimpleException(GprCode::kUnusableColor);
  // A conversion without effect is dropped. If the spots agree as well, null tells the caller to
  // use the values as they are; otherwise a converter is still needed to match the channels.
  if (source.processCount == target.processCount && !conversion->ChangesValues(settings)) conversion.reset();
  if (!conversion && source.spotCount == target.spotCount) return nullptr;
  // Has to be worked out before the conversion is moved away below.
  const bool isSlow = conversion && (settings.useEngine || IsCalibratedModel(from) || IsCalibratedModel(to));
  GprConverterPtr converter = GprMakeProcessConverter(std::move(conversion), settings, source, target);
  if (!isSlow) return converter;
  return GprSkipRepeats(std::move(converter), source.GetChannelCount(), target.GetChannelCount());
}

GprConverterPtr GprColorSetup::BuildInkConverter(const Space& source, const GOConversionSettings& settings,
                                                 const GprLayerInfo& target) {
  if (!UsesAlternate(source, target)) {
    // Process inks need four plates. On an RGB target they are first laid out as device CMYK,
    // along with any spots the target has, and then converted; otherwise the inks go straight into
    // the layout of the target and the engine stays off.
    const bool needsCMYK = source.colorants.hasProcess && target.processCount != kFourInks;
    const GprLayerInfo inks =
        needsCMYK ? MakeLayerInfo(GOSharedDeviceCMYKSpace(), false, target.spotCount > 0) : target;
    GOConversionSettings ofInks = settings;
    ofInks.useEngine = settings.useEngine && needsCMYK;
    return GprMakeInkConverter(source.colorants, inks, BuildConverter(inks, ofInks, target));
  }
  const GOSpecialColorSpace& space = *source.space->As<GOSpecialColorSpace>();
  // The alternate space has no spots; the inner converter takes its values to the target, and may
  // itself lead through another ink space.
  const GprLayerInfo alternate = MakeLayerInfo(space.GetAlternateSpace(), false, false);
  if (!space.GetTintTransform()) throw GprSimpleException(GprCode::kUnusableColor);
  return GprSkipRepeats(GprMakeTintConverter(*space.GetTintTransform(), source.info.processCount,
                                             alternate.processCount, BuildConverter(alternate, settings, target)),
                        source.info.processCount, target.GetChannelCount());
}

GprOverprintRecord GprColorSetup::MakeOverprintRecord(const GOColorSpaceRef& space, bool nonZero,
                                                      const GOConversionSettings& settings,
                                                      const GprLayerInfo& target) {
  const GOColorSpaceRef paintSpace = GprResolvePaintColorSpace(space);
  if (!paintSpace) return {};
  const Space& known = Find(*paintSpace);
  // When the components match one to one, which plates are spared depends on the values, so no
  // mask is made.
  if (nonZero && target.processCount == kFourInks && IsSameColorSpace(known.info, settings, target)) {
    return {GprOverprintRecord::kNonZero};
  }
  const bool byInks = known.isInks && !UsesAlternate(known, target);
  // Process inks that have to be converted reach every component.
  const bool allProcess = !byInks || (known.colorants.hasProcess && target.processCount != kFourInks);
  GprOverprintRecord record{GprOverprintRecord::kMasked, std::vector<std::uint8_t>(target.processCount, allProcess),
                            std::vector<std::uint8_t>(target.spotCount)};
  // Index 0 alone, on four process inks and two spots, gives the masks 1 0 0 0 and 0 0. A spot
  // index always finds its place, as UsesAlternate rules out targets without spots; a negative
  // index marks nothing.
  for (const std::int32_t index : byInks ? std::span(known.colorants.inkIndices) : std::span<const std::int32_t>()) {
    if (index >= GprInkSet::kFirstSpot) {
      record.spotMask[index - GprInkSet::kFirstSpot] = true;
    } else if (index >= 0 && !allProcess) {
      record.processMask[index] = true;
    }
  }
  const auto isWhole = [](const std::vector<std::uint8_t>& mask) {
    // An empty mask counts as whole, so a colour that reaches all process components of a target
    // without spots gets the default record.
    return std::count(mask.begin(), mask.end(), 0) == 0;
  };
  return known.colorants.isAll || (isWhole(record.processMask) && isWhole(record.spotMask)) ? GprOverprintRecord()
                                                                                            : record;
}
