/*
 * Works out on which printing plates a colour, a shading, an image, an element or a whole content
 * puts ink. The functions for elements hand over to those for colours, images and shadings, which
 * take the plate names from PlatesOfSpace. Where a space has one plate per component, they then
 * look at colour values, image samples or shading functions to leave out plates without ink. A
 * tiling pattern sends the visitor through its cell, which leads back to the same functions. What
 * cells and images gave is kept in a table that lasts across calls, as long as no PDF object
 * changes.
 */
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"

#include <algorithm>
#include <map>
#include <set>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "pdf-core/objects/GAChangeCount.h"

namespace {

using PlateFamily = GOColorSpaceResource;

// Of an image: the components that have ink, in the order in which that was met, as far as it was read.
struct InkedComponents {
  GTable<std::int32_t> found;
  bool readToEnd = false;
};

// What was found out since any PDF object last changed, by the creation numbers of the resources.
struct KnownPlates {
  static KnownPlates& Get() {
    constexpr std::size_t kMostEntries = 4096;
    static KnownPlates known;
    // The table is emptied as a whole, when the change count has moved on or when more than 4096
    // entries have gathered. A reference or an iterator into it therefore must not be kept across
    // another call of Get().
    if (known.changeCount != GAChangeCount::Get() || known.patterns.size() + known.images.size() > kMostEntries) {
      known = {GAChangeCount::Get(), {}, {}};
    }
    return known;
  }

  std::uint64_t changeCount = 0;
  std::map<std::uint32_t, GOPlateNames> patterns;
  // The space belongs to the key because the found components are indexes judged by that space;
  // the same samples under another space can ink other components.
  std::map<std::pair<std::uint32_t, std::uint32_t>, InkedComponents> images;  // with their spaces
};

// A cell may paint with its own pattern.
class PatternInWork : GNonCopyable {
 public:
  // Create one only after Contains() has answered false: a second guard for the same number would,
  // at its end, also take out the entry of the first.
  explicit PatternInWork(std::uint32_t pattern) : pattern_(pattern) { patterns_.insert(pattern); }
  ~PatternInWork() { patterns_.erase(pattern_); }
  static bool Contains(std::uint32_t pattern) { return patterns_.contains(pattern); }

 private:
  static inline std::set<std::uint32_t> patterns_;
  std::uint32_t pattern_;
};

void AddPlate(GOPlateNames& plates, const GBuffer& name, bool appendAll) {
  if (appendAll || !plates.Contains(name)) plates.Append(name);
}

void AddPlates(GOPlateNames& plates, const GOPlateNames& names, bool appendAll) {
  for (const GBuffer& name : names) AddPlate(plates, name, appendAll);
}

// True where the name at place i from PlatesOfSpace belongs to component i, so that a component
// without ink means a plate without ink. RGB fails this: it has three components but gets the four
// process names.
bool HasPlateForEachComponent(const GOColorSpaceResource& space) {
  const PlateFamily::ColorSpaceType family = space.GetFamily();
  return family == PlateFamily::kDeviceGray || family == PlateFamily::kDeviceCMYK ||
         family == PlateFamily::kSeparation || family == PlateFamily::kDeviceN;
}

// DeviceGray measures light, so 1 leaves the paper blank; the other families with a plate per
// component measure ink, where 0 is blank.
double NoInkIn(const GOColorSpaceResource& space) { return space.GetFamily() == PlateFamily::kDeviceGray ? 1 : 0; }

// Of what browsers and word processors paint under their pages. Profiles turn it into CMYK with traces of ink.
bool IsWhite(const GOColorSpaceResource& space, std::span<const double> values) {
  // Half a step of an 8-bit sample, about 0.002: a CMYK value of 0.001 still passes as white,
  // while one full step, 1/255 or about 0.0039, doesn't.
  constexpr double kTrace = 0.5 / 255;
  const auto family = space.GetFamily() == PlateFamily::kICCBased ? GOICCBasedFamilyCode(space) : space.GetFamily();
  const bool isLight = family == PlateFamily::kDeviceRGB || family == PlateFamily::kCalRGB ||
                       family == PlateFamily::kDeviceGray || family == PlateFamily::kCalGray;
  // The test for emptiness is needed because all_of is true for an empty range, which would make a
  // colour without values white.
  return (isLight || family == PlateFamily::kDeviceCMYK) && !values.empty() &&
         std::ranges::all_of(values, [&](double value) { return GDoubleEqual(value, isLight ? 1 : 0, kTrace, false); });
}

GOPlateNames PlatesOfCell(const GOColorSpaceRef& pattern) {
  const std::uint32_t number = pattern->GetCreationNumber();
  // Ends the recursion when a cell, directly or through other patterns, paints with the pattern
  // that is being collected; the outer walk gathers its plates anyway.
  if (PatternInWork::Contains(number)) return {};
  const auto& known = KnownPlates::Get().patterns;
  if (const auto entry = known.find(number); entry != known.end()) return entry->second;
  // One whose cell is being walked already can't be entered again, so its answer is none to keep.
  const bool isOpen = std::ranges::any_of(GOContextStack::GetContents(), [&](const GOContent* content) {
    return content->GetOwner() == pattern->As<GOTilingColorSpace>();
  });
  GOPlateNames plates;
  const PatternInWork inWork(number);
  const GProgressScope progress(0);
  GOVGetColorPlates visitor(plates);
  pattern->Accept(visitor);
  if (!isOpen) KnownPlates::Get().patterns[number] = plates;
  return plates;
}

// The names follow from the ultimate base of the space. A missing base, DeviceCMYK, RGB and the
// other families not listed get the process names. For DeviceCMYK their order has to be that of
// the components, because callers use the component's index to pick the name.
GOPlateNames PlatesOfSpace(const GOColorSpaceResource& space) {
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  switch (base ? base->GetFamily() : PlateFamily::kNoFamily) {
    case PlateFamily::kSeparation:
    case PlateFamily::kDeviceN:
      return GOColorantNames::GetAll(*base);
    case PlateFamily::kDeviceGray:
      return {GBuffer(GOColorantNames::kBlack)};
    case PlateFamily::kTilingPattern:
      return PlatesOfCell(base);
    default:
      static const GOPlateNames process = [] {
        GOPlateNames names;
        for (const std::string_view name : GOColorantNames::kProcess) names.Append(GBuffer::FromLiteral(name.data()));
        return names;
      }();
      return process;
  }
}

// Reads until all plates are among those that are `settled` or found.
InkedComponents ScanImage(const GOImageInterface& image, const GOPlateNames& names, GOPlateNames settled,
                          double noInk) {
  constexpr std::int32_t kPixelsAtOnce = 1000;
  const GOSampleFormat format(image);
  const std::int32_t count = names.GetCount();
  InkedComponents inked;
  // Answers whether that was the last one.
  const auto note = [&](std::int32_t component) {
    inked.found.Append(component);
    // `settled` starts with the plates that the caller has already. If these are Cyan, Magenta and
    // Yellow, the first black sample ends the scan of a CMYK image.
    settled.AddUnique(names[component]);
    return std::ranges::all_of(names, [&](const GBuffer& name) { return settled.Contains(name); });
  };
  // `hasInk(component, value)` is asked only for those that are still open.
  const auto scan = [&](const auto& values, std::int32_t length, auto hasInk) {
    // Looks up the first inked sample of each open component and notes them by place, so that
    // plates come in the order of their first ink. Samples are interleaved: with four components,
    // component 2 lies at places 2, 6, 10 and so on. First ink at place 9 for component 1 and at
    // place 6 for component 2 gives (6, 2), (9, 1), and component 2 is noted first.
    std::vector<std::pair<std::int32_t, std::int32_t>> firsts;  // place and component
    for (std::int32_t c = 0; c < count; ++c) {
      if (inked.found.Contains(c)) continue;
      std::int32_t i = c;
      while (i < length && !hasInk(c, values[i])) i += count;
      if (i < length) firsts.emplace_back(i, c);
    }
    std::ranges::sort(firsts);
    // count_if calls `note` for all entries. any_of would stop at the first true answer and lose
    // components that were found in the same stretch of samples.
    return std::ranges::count_if(firsts, [&](const auto& first) { return note(first.second); }) > 0;
  };

  // With 8 bits a component has just 256 possible samples, so whether one means ink is worked out
  // beforehand, and the loop over the pixels only looks it up. Indexed samples are places in a
  // palette, not amounts of ink, and take the slower way.
  if (format.IsReadable() && format.bitsPerComponent == 8 && format.space->GetFamily() != PlateFamily::kIndexed) {
    const GOImageSampleDecoder decoder(format);
    std::vector<std::array<bool, 256>> inks(static_cast<std::size_t>(count));
    for (std::int32_t c = 0; c < count; ++c) {
      for (std::uint32_t sample = 0; sample < inks[c].size(); ++sample) {
        inks[c][sample] = !GDoubleEqual(decoder.DecodeSample(c, sample), noInk, 1e-12, false);
      }
    }
    const std::unique_ptr<GInStream> data = image.GetDataStream();
    GBuffer row;
    // Data that end before the last row simply end the loop, and the image then counts as read to
    // its end.
    for (std::int32_t y = 0; y < format.size.height && ReadFully(*data, row, format.size.width * count) > 0; ++y) {
      const auto hasInk = [&](std::int32_t c, std::uint8_t sample) { return inks[c][sample]; };
      if (scan(row.GetData(), row.GetLength(), hasInk)) return inked;
    }
  } else {
    GOImageFilterSource source(image);
    for (GTable<double> values; source.ReadRow(values, kPixelsAtOnce);) {
      const auto hasInk = [&](std::int32_t, double value) { return !GDoubleEqual(value, noInk, 1e-12, false); };
      if (scan(values, values.GetCount(), hasInk)) return inked;
    }
  }
  // Now `found` is the full answer for any caller. After an early return it is complete only in
  // combination with the plates that this caller had, which is why the flag stays false there.
  inked.readToEnd = true;
  return inked;
}

void AppendUnusedPlates(const GOColorSpaceRef& space, const GOPlateNames& used, GOPlateNames& plates) {
  GOPlateNames all;
  // `all` holds no name twice, but the loop below doesn't look at what `plates` has already, so a
  // name can get there a second time.
  if (space) GetColorSpacePlates(*space, all, false, false);
  for (const GBuffer& name : all) {
    if (!used.Contains(name)) plates.Append(name);
  }
}

}  // namespace

bool IsWhiteColor(const GOColor& color) {
  const std::unique_ptr<GOColor> painted = color.GetValue() ? color.CreateConvertedColor() : nullptr;
  return painted && painted->HasColorSpace() && IsWhite(*painted->GetColorSpace(), painted->View());
}

bool GOVIsOfSpotInks(const GOColorSpaceResource& space) {
  // A shading pattern is judged by the space of its gradient. "None" is masked out before the
  // comparison: spot colorants with "None" pass, "None" alone doesn't, and a process colorant
  // beside a spot fails.
  const GOColorSpaceRef gradient = space.As<GOShadingColorSpace>() ? space.GetUltimateBaseSpace() : nullptr;
  return (GOColorantNames::GetKinds(gradient ? *gradient : space) & ~kGONoneColorant) == kGOSpotColorant;
}

void GetColorSpacePlates(const GOColorSpaceResource& space, GOPlateNames& plates, bool appendAll, bool allComponents) {
  // A shading pattern goes by its gradient, with the background counted. For other spaces
  // `allComponents` makes no difference, as there are no values to look at here.
  if (const auto* pattern = space.As<GOShadingColorSpace>()) {
    return GetShadingPlates(*pattern->GetShading(), plates, appendAll, allComponents, true);
  }
  AddPlates(plates, PlatesOfSpace(space), appendAll);
}

void GetShadingPlates(const GOShadingResource& shading, GOPlateNames& plates, bool appendAll, bool allComponents,
                      bool asPattern) {
  const GOShadingImp* imp = shading.GetImplementation();
  if (!imp) return;
  const GOColorSpaceRef space = shading.GetColorSpace();
  const GOPlateNames names = PlatesOfSpace(*space);
  const bool isMesh = imp->GetShadingType() >= GOShadingType::kFreeFormMesh;
  // All names count where components can't be told apart: in spaces without a plate per component,
  // and in a shading that has neither mesh data nor functions to look into.
  if (allComponents || !HasPlateForEachComponent(*space) || (!isMesh && imp->GetFunctions().IsEmpty())) {
    return AddPlates(plates, names, appendAll);
  }
  const GTable<bool> used = imp->GetUsedComponents(asPattern);
  // The smaller count keeps both tables in range. With four components the body sees 3, 2, 1, 0;
  // with none it isn't entered.
  for (std::int32_t i = std::min(used.GetCount(), names.GetCount()); i-- > 0;) {
    if (used[i]) AddPlate(plates, names[i], appendAll);
  }
}

void GetShadingElementPlates(const GOShading& shading, GOPlateNames& plates, bool allComponents) {
  GetShadingPlates(*shading.GetShadingResource(), plates, false, allComponents, false);
}

void GetColorPlates(const GOColor& color, GOPlateNames& plates, bool allComponents) {
  if (!color.HasColorSpace()) return;
  const GOColorSpaceResource& given = *color.GetColorSpace();
  const bool isPlain = given.IsNonPattern() && given.GetFamily() != PlateFamily::kIndexed;
  // An index or a pattern's underlying colour says nothing about ink by itself, so index 5 is
  // judged by the colour that it stands for. `painted` and `space` may refer into `resolved`,
  // which therefore has to live until the end.
  const std::unique_ptr<GOColor> resolved = color.GetValue() && !isPlain ? color.CreateConvertedColor() : nullptr;
  const GOColor& painted = resolved ? *resolved : color;
  const GOColorSpaceResource& space = *painted.GetColorSpace();
  // Has to come before the test of the family, which would count white in RGB or with a profile as
  // all four process plates.
  if (painted.GetValue() && !allComponents && IsWhite(space, painted.View())) return;
  if (!painted.GetValue() || allComponents || !HasPlateForEachComponent(space)) {
    return GetColorSpacePlates(space, plates, false, allComponents);
  }
  const GOPlateNames names = PlatesOfSpace(space);
  const std::span<const double> inks = painted.View();
  for (std::int32_t i = 0; i < names.GetCount() && i < std::ssize(inks); ++i) {
    // In DeviceCMYK the values 0, 0.5, 0, 1 add Magenta and Black; in DeviceGray 0.3 adds Black.
    if (!GDoubleEqual(inks[static_cast<std::size_t>(i)], NoInkIn(space))) AddPlate(plates, names[i], false);
  }
}

void GetImagePlates(const GOImageInterface& image, GOPlateNames& plates, bool allComponents) {
  if (image.IsImageMask()) return GetColorPlates(image.GetMaskColor(), plates, allComponents);
  const GOColorSpaceRef space = image.GetColorSpace();
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base) return;
  const GOPlateNames names = PlatesOfSpace(*base);
  if (allComponents || !HasPlateForEachComponent(*base)) return AddPlates(plates, names, false);
  const auto isComplete = [&] {
    return std::ranges::all_of(names, [&](const GBuffer& name) { return plates.Contains(name); });
  };
  const auto add = [&](const InkedComponents& inked) {
    for (const std::int32_t component : inked.found) AddPlate(plates, names[component], false);
    // True when nothing is left to look for: the image was read to its end, or the caller has all
    // plates of the space.
    return inked.readToEnd || isComplete();
  };
  if (isComplete()) return;

  const auto* placement = dynamic_cast<const GOImage*>(&image.AsElement());
  const std::pair key{placement ? placement->GetImageResource().GetCreationNumber() : 0, space->GetCreationNumber()};
  // For an unknown image this creates an empty entry, which adds nothing and isn't read to its
  // end, so the scan below follows.
  if (placement && add(KnownPlates::Get().images[key])) return;
  const InkedComponents inked = ScanImage(image, names, plates, NoInkIn(*base));
  add(inked);
  // The new answer can replace the old one without loss. A plate that still lacks was not met in
  // the part read before, so this scan, which starts again at the first row, went further and
  // noted those components too.
  if (placement) KnownPlates::Get().images[key] = inked;
}

void GetElementPlates(const GOElement& element, GOPlateNames& plates, bool allComponents) {
  if (element.IsKind(GOObjectKind::kShading)) {
    return GetShadingElementPlates(static_cast<const GOShading&>(element), plates, allComponents);
  }
  const GOVPaints paints(const_cast<GOElement&>(element));
  // An image mask has no colours of its own and is left to the loop over the paints below.
  if (paints.GetImage() && !paints.IsMask()) return GetImagePlates(*paints.GetImage(), plates, allComponents);
  paints.ForEachColor([&](const GOColor& color, GOVSide side) {
    if (!GOIsBorrowedColor(color, side == kGOVFill)) GetColorPlates(color, plates, allComponents);
  });
}

void GetUnusedColorPlates(const GOColor& color, GOPlateNames& plates) {
  GOPlateNames used;
  GetColorPlates(color, used, false);
  AppendUnusedPlates(color.GetColorSpace(), used, plates);
}

void GetUnusedImagePlates(const GOImageInterface& image, GOPlateNames& plates) {
  GOPlateNames used;
  // The list starts empty, so the scan stops early only if all plates have ink; one empty plate
  // means reading the whole image, unless that is known already.
  GetImagePlates(image, used, false);
  AppendUnusedPlates(image.GetColorSpace(), used, plates);
}

void GetUnusedShadingPlates(const GOShadingResource& shading, GOPlateNames& plates, bool asPattern) {
  GOPlateNames used;
  GetShadingPlates(shading, used, false, false, asPattern);
  // Without an implementation `used` stays empty because nothing could be examined, and the whole
  // space would wrongly be reported as unused.
  if (shading.GetImplementation()) AppendUnusedPlates(shading.GetColorSpace(), used, plates);
}

// The kind for tiling patterns is needed by PlatesOfCell, which lets the pattern itself accept
// this visitor.
GOVGetColorPlates::GOVGetColorPlates(GOPlateNames& plates)
    : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kType3GlyphContent |
                   GOVKinds::kTilingPatternContent | GOVKinds::kAppearanceContent),
      plates_(plates) {}

void GOVGetColorPlates::VisitElement(GOElement& element) { GetElementPlates(element, plates_, false); }
