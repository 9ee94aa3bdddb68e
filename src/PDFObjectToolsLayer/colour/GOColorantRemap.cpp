/*
 * Builds Separation and DeviceN spaces with other colorants, and carries tints into them. For the
 * space, the colorants are gathered in a list, their tint transforms are joined in one computed
 * function, and that is sampled into a function the document can store. For the tints,
 * GOColorantChannelMap sets up one channel per old colorant and serves single colours, shadings
 * and images alike. The space has to be made first, because the map finds its targets by name in
 * it, and both steps need the same replacements, or tints would land on the wrong inks.
 */
#include "PDFObjectToolsLayer/colour/GOColorantRemap.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "pdf-core/objects/GAContainers.h"

namespace {

// The grid grows as a power of the inputs: even two samples for each of 20 would make 1,048,576
// points.
constexpr std::int32_t kMostCombinedColorants = 20;

// Turns null and every other sort of space into one exception, so callers can use the result
// without a test. The reference is good only while the space lives.
const GOSpecialColorSpace& RequireSpecialSpace(const GOColorSpaceRef& space) {
  const auto* special = space ? space->As<GOSpecialColorSpace>() : nullptr;
  if (!special) throw GOSimpleException(GOCode::kWrongColorSpace);
  return *special;
}

// A space with "None" among its colorants often describes the look of all its inks through those, so its tint transform
// tells nothing about a single one.
GOColorSpaceRef OwnSpaceOfColorant(const GOSpecialColorSpace& space, const GBuffer& name) {
  // Null tells the caller to use the colorant as part of the whole space.
  return GOColorantNames::ContainsNone(space) ? space.GetColorantSpace(name) : nullptr;
}

// PDF/X-4 wants each spot colour to be described by itself.
void DescribeSpots(GODeviceNSpace& space, const GOColorantComponents& components) {
  for (const GOColorantComponent& component : components) {
    // A component without a space has nothing to describe it, and process colorants need no
    // description.
    if (!component.space || GOColorantKind(component.name) != kGOSpotColorant) continue;
    const GOColorSpaceRef own = RequireSpecialSpace(component.space).GetColorantSpace(component.name);
    // A colorant whose source gives no Separation space for it is passed over without an error.
    if (const auto* separation = own ? own->As<GOSeparationSpace>() : nullptr) space.AddColorant(*separation);
  }
}

// The colour of colorants from several spaces, printed over each other.
class GCombinedTintFunction final : public GOComputedFunction {
 public:
  // Sorts the components into parts by space. The alternate is stored before the body runs, as
  // MakePart compares with it.
  GCombinedTintFunction(const GOColorantComponents& components, const GOColorSpaceRef& alternate)
      : GOComputedFunction(GOUnitRanges(components.GetCount()), GORangesOfSpace(*alternate)), alternate_(alternate) {
    for (const GOColorantComponent& component : components) {
      // Colorants of one space share a part, so its transform sees their tints together: colorants
      // 0 and 2 of a DeviceN space cost one evaluation, not two.
      auto part = std::ranges::find(parts_, component.space, &Part::space);
      if (part == parts_.end()) part = parts_.insert(part, MakePart(component.space));
      // Inputs are numbered in the order of the components, those without a space included, which
      // has to match the order of names in the finished array.
      part->routes.push_back({inputs_++, component.index});
    }
    alternate->CreateWhiteValue()->GetComponents(paper_);
  }

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    std::vector<GOColor> inks;
    bool needsMixing = false;
    for (const Part& part : parts_) {
      // A part without ink is left out, so it can't force a mixing that would only add rounding.
      // Without a transform, as for "None", it is left out at any tint.
      if (!part.transform ||
          std::ranges::all_of(part.routes, [&](const Route& route) { return in[route.input] == 0; })) {
        continue;
      }
      // Colorants of the space that no input leads to have to stay 0 here.
      GTable<double> tints;
      tints.SetCount(part.space->GetComponentCount());
      for (const Route& route : part.routes) {
        if (route.colorant < tints.GetCount()) tints[route.colorant] = in[route.input];
      }
      // The output doubles as scratch space: when just one part prints and its alternate is the
      // same, this is already the result.
      part.transform->Evaluate(tints, out);
      out.SetCount(part.alternate->GetComponentCount());
      // Plain assignment is enough: from the second ink on the list is not empty, so the flag
      // stays true. A single ink needs mixing only for its different alternate.
      needsMixing = !inks.empty() || !part.hasSameAlternate;
      // Equal alternates are replaced by the very object in alternate_, which lets MixInCMYK
      // recognise them by comparing references.
      inks.emplace_back(part.hasSameAlternate ? alternate_ : part.alternate, out);
    }
    if (inks.empty()) out = paper_;
    // Chosen by the number of components, so an ICCBased alternate with four of them is mixed by
    // plates too.
    if (needsMixing) alternate_->GetComponentCount() == GOCMYKValue::kCount ? MixInCMYK(inks, out) : Mix(inks, out);
    out.SetCount(GetOutputCount());
  }

 private:
  struct Route {
    // The input is a position in the combined function, the colorant one in the part's own space.
    std::int32_t input, colorant;
  };
  struct Part {
    GOColorSpaceRef space, alternate;
    GSharedObject<GOFunction> transform;  // empty for a colorant that prints nothing
    bool hasSameAlternate;
    std::vector<Route> routes;
  };

  Part MakePart(const GOColorSpaceRef& space) const {
    // Gives a part with no transform, which Evaluate skips.
    if (!space) return {};
    const GOSpecialColorSpace& special = RequireSpecialSpace(space);
    Part part{space, special.GetAlternateSpace(), special.GetTintTransform(), false, {}};
    if (!part.alternate || !part.transform) throw GOSimpleException(GOCode::kWrongColorSpace);
    // Compared by content, since equal alternates of different spaces may be separate objects.
    part.hasSameAlternate = part.alternate->IsEqual(*alternate_);
    return part;
  }

  // Each keeps its plates: the way through XYZ would make other inks of them, and those are printed when the spot
  // colours become CMYK.
  void MixInCMYK(const std::vector<GOColor>& inks, GTable<double>& out) const {
    // Cleared first, because the last transform left its result here and the plates have to start
    // from 0.
    out.Clear();
    out.SetCount(GOCMYKValue::kCount);
    const GOConversionSettings settings = GOConversionSettings::For(GOColorUse::kPath);
    for (const GOColor& ink : inks) {
      const std::unique_ptr<GOColor> cmyk = ink.GetColorSpace() == alternate_
                                                ? std::make_unique<GOColor>(ink)
                                                : GOConvertColor(ink, alternate_, settings);
      // Cyan of 0.5 and 0.4 from two inks gives 0.7. An ink that can't be converted adds nothing.
      for (std::int32_t i = 0; cmyk && i < GOCMYKValue::kCount; ++i)
        GOAccumulateChannelValue(out, cmyk->View()[static_cast<std::size_t>(i)], i);
    }
  }

  void Mix(const std::vector<GOColor>& inks, GTable<double>& out) const {
    // A copy that starts at 1, so the first ink passes unchanged and each further one darkens: a Y
    // of 0.5 and one of 0.4 give 0.2.
    GTable<double> product = GOUnitTriple();
    bool any = false;
    for (const GOColor& ink : inks) {
      GOColorNValue xyz;
      if (!GOConvertColorToXYZ(ink, xyz)) continue;
      for (std::int32_t i = 0; i < product.GetCount(); ++i) product[i] *= xyz.View()[static_cast<std::size_t>(i)];
      any = true;
    }
    std::unique_ptr<GOColorValue> mixed = any ? GOConvertXYZToColor(GOColorNValue(product), *alternate_) : nullptr;
    // Reached when no ink could be converted, when the way back failed, or when it gave another
    // number of components.
    if (!mixed || mixed->GetComponentCount() != GetOutputCount()) mixed = alternate_->CreateDefaultValue();
    out.Clear();
    mixed->GetComponents(out);
  }

  GOColorSpaceRef alternate_;
  std::vector<Part> parts_;
  std::int32_t inputs_ = 0;
  GTable<double> paper_;
};

}  // namespace

void GOAddColorantComponents(GOColorantComponents& components, const GOColorSpaceRef& space, std::int32_t index,
                             bool moveIfPresent) {
  if (!space) return;
  const GTable<GBuffer> names = GOColorantNames::GetAll(*space);
  for (std::int32_t k = 0; k < names.GetCount(); ++k) {
    // This is also how dropping works: kDrop is -2, which is neither kAllColorants nor any
    // position, so nothing is added.
    if (k != index && index != GOColorantReplacement::kAllColorants) continue;
    const auto present = std::ranges::find(components, names[k], &GOColorantComponent::name);
    if (present != components.end()) {
      // Rotating keeps the order of the others: A B C becomes B C A when A is met again.
      if (moveIfPresent) std::rotate(present, present + 1, components.end());
    } else if (const GOColorSpaceRef own = OwnSpaceOfColorant(RequireSpecialSpace(space), names[k])) {
      // The own space has the colorant as its first component, hence index 0 rather than k.
      components.Append({own, 0, names[k]});
    } else {
      components.Append({space, k, names[k]});
    }
  }
}

GOColorSpaceRef GORemapSpecialColorSpace(const GADoc& doc, const GOColorSpaceRef& space,
                                         const GOColorantReplacementMap& replacements, bool forceDeviceN) {
  const GOSpecialColorSpace& special = RequireSpecialSpace(space);
  const GTable<GBuffer> names = special.GetColorantNames();
  GOColorantComponents components;
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    // A replacement leaves a name where it already stands, while a colorant that stays moves it to
    // the end. With A replaced by C in A B C, the list grows as C, then C B, and C itself then
    // moves behind B, so the old order B C survives.
    if (const GOColorantReplacement* replacement = replacements.Find(names[i])) {
      GOAddColorantComponents(components, replacement->space, replacement->index, false);
    } else {
      GOAddColorantComponents(components, space, i, true);
    }
  }
  return GOCreateCombinedColorSpace(doc, components, special.GetAlternateSpace(), forceDeviceN);
}

GOColorSpaceRef GOCreateCombinedColorSpace(const GADoc& doc, const GOColorantComponents& components,
                                           const GOColorSpaceRef& alternate, bool forceDeviceN) {
  if (components.IsEmpty()) {
    // The one component has no space, so its function gives bare paper at any tint. The second
    // call finds a list that is not empty and goes on.
    return GOCreateCombinedColorSpace(doc, {{{}, 0, GBuffer(GOColorantNames::kNone)}}, alternate, forceDeviceN);
  }
  // Made before the array, so that too many colorants or a missing alternate throw before the
  // array is begun.
  const GAObject function = GOCreateCombinedTintFunction(doc, components, alternate)->GetObject();
  const GAArray array(doc, kGAIndirect);
  // The entries have a fixed order in PDF: the type, the name or array of names, the alternate and
  // the tint transform.
  if (components.GetCount() == 1 && !forceDeviceN) {
    array.Append(GAName(doc, "Separation"_name));
    array.Append(GAName(doc, components[0].name));
  } else {
    const GAArray names(doc);
    for (const GOColorantComponent& component : components) names.Append(GAName(doc, component.name));
    array.Append(GAName(doc, "DeviceN"_name));
    array.Append(names);
  }
  GAObject alternateObject = GOSpaceInDocument(alternate, doc)->GetObject();
  // GOSpaceInDocument hands back a device space as it is, whichever document its object lies in,
  // so the object itself still has to be brought over.
  alternateObject.CopyIntoDoc(doc);
  array.Append(alternateObject);
  array.Append(function);
  const GOColorSpaceRef space = GOObjectFactory::GetInstance()->CreateColorSpace(array);
  // Only a DeviceN space has a place for these descriptions.
  if (auto* mixed = space->As<GODeviceNSpace>()) DescribeSpots(*mixed, components);
  return space;
}

GSharedObject<GOFunctionType0> GOCreateCombinedTintFunction(const GADoc& doc, const GOColorantComponents& components,
                                                            const GOColorSpaceRef& alternate) {
  // Checked before sampling, which would otherwise have to work through the whole grid.
  if (!alternate || components.GetCount() > kMostCombinedColorants) throw GOSimpleException(GOCode::kWrongColorSpace);
  const GSampledFunction samples(GCombinedTintFunction(components, alternate),
                                 GOSamplesPerInput(components.GetCount()));
  return GOObjectFactory::GetInstance()->CreateSampledFunction(doc, samples);
}

GOColorantChannelMap::GOColorantChannelMap(const GOColorSpaceRef& source, const GOColorantReplacementMap& replacements,
                                           const GOColorSpaceRef& target, const GOConversionSettings& settings)
    : GOComputedFunction(GOUnitRanges(source->GetComponentCount()), GOUnitRanges(target->GetComponentCount())),
      settings_(settings) {
  const GOSpecialColorSpace& special = RequireSpecialSpace(source);
  const GTable<GBuffer> names = special.GetColorantNames(), targetNames = GOColorantNames::GetAll(*target);
  const bool toCMYK = target->GetFamily() == GOColorSpaceResource::kDeviceCMYK;
  const auto find = [&](const GBuffer& name) {
    // With DeviceCMYK as target a name is looked up among the process colorants, else among those
    // of the target.
    return toCMYK ? GOColorantNames::GetProcessIndex(name) : targetNames.Find(name);
  };
  for (std::int32_t plate = kGOCyanPlate; plate <= kGOBlackPlate; ++plate) {
    // Kept for the colorants that become CMYK: says where each plate goes in the target.
    processTargets_[plate] = find(GOProcessColorantName(plate));
  }
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    const GOColorantReplacement* replacement = replacements.Find(names[i]);
    // One channel for each colorant, in their order, also for dropped ones, because Evaluate pairs
    // channels and inputs by position.
    Channel& channel = channels_.emplace_back();
    if (!replacement) {
      channel.target = find(names[i]);
    } else if (replacement->index == GOColorantReplacement::kAllColorants) {
      const GOColorSpaceRef own = OwnSpaceOfColorant(special, names[i]);
      // Without a space of its own the colorant is converted as one component of the whole source,
      // with the others at 0.
      channel.through = own ? own : source;
      channel.component = own ? 0 : i;
    } else if (replacement->index != GOColorantReplacement::kDrop) {
      channel.target = find(replacement->name);
    }
  }
}

void GOColorantChannelMap::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  out.Clear();
  out.SetCount(GetOutputCount());
  // Bounded by both counts, so a value with fewer or more components than the source doesn't read
  // past either end.
  for (std::int32_t i = 0; i < std::min<std::int64_t>(in.GetCount(), std::ssize(channels_)); ++i) {
    const Channel& channel = channels_[static_cast<std::size_t>(i)];
    // Does nothing for a converted channel, whose target is -1. When two colorants are merged, 0.2
    // and 0.5 meet as 0.2 + 0.5 - 0.1 = 0.6.
    GOAccumulateChannelValue(out, in[i], channel.target);
    // A tint of 0 adds nothing, so the costly conversion is spared.
    if (!channel.through || in[i] == 0) continue;
    GTable<double> alone;
    alone.SetCount(channel.through->GetComponentCount());
    alone[channel.component] = in[i];
    const auto cmyk = GOConvertColor(GOColor(channel.through, alone), GOSharedDeviceCMYKSpace(), settings_);
    for (std::size_t plate = 0; cmyk && plate < cmyk->View().size(); ++plate) {
      // Plates add up with whatever tints already reached the same colorant; one that the target
      // lacks is dropped.
      GOAccumulateChannelValue(out, cmyk->View()[plate], processTargets_[plate]);
    }
  }
}

std::unique_ptr<GOColorNValue> GOColorantChannelMap::MapColor(const GOColorValue& value) const {
  GTable<double> in, out;
  value.GetComponents(in);
  Evaluate(in, out);
  return std::make_unique<GOColorNValue>(std::move(out));
}

// Sets up the map anew on each call; for many colours of one source, keeping a
// GOColorantChannelMap and calling MapColor spares the repeated lookups.
std::unique_ptr<GOColorNValue> GORemapColorChannels(const GOColorSpaceRef& source,
                                                    const GOColorantReplacementMap& replacements,
                                                    const GOColorValue& value, const GOColorSpaceRef& target,
                                                    bool isFill) {
  return GOColorantChannelMap(source, replacements, target, GOConversionSettings::For(GOColorUse::kPath, isFill))
      .MapColor(value);
}

GSharedObject<GOShadingResource> GOConvertShadingChannels(const GOColorSpaceRef& source,
                                                          const GOColorantReplacementMap& replacements,
                                                          const GOShadingResource& shading,
                                                          const GOColorSpaceRef& target) {
  // The map has to outlive the rebuilding, which gets only a pointer to it.
  const GOColorantChannelMap map(source, replacements, target);
  return GORebuildShading(shading, target, &map);
}

bool GOApplyChannelRemapFilter(const GOColorSpaceRef& source, const GOColorantReplacementMap& replacements,
                               GOImageInterface& image, const GOColorSpaceRef& target) {
  // Uses the settings for images, so colorants that become CMYK may come out differently here than
  // in paths and shadings.
  const GOColorantChannelMap map(source, replacements, target, GOConversionSettings::For(GOColorUse::kImage));
  return GOVSamples::ApplyFunction(image, map, target);
}
