/*
 * Sorts colorant names by exact comparison and answers questions about a space by going through
 * the table of GetAll, which is empty for a space that is no GOSpecialColorSpace.
 * GOPrefixedColorantNames goes down to the innermost space and gives its components names with a
 * prefix; GOColorSpaceTypeOfColorant leads such a name back to a family. Both read
 * kBuiltInComponents, so a name added there works in both directions.
 */
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "colour/GCICCProfile.h"

namespace {

struct BuiltInComponents {
  GOColorSpaceResource::FamilyBit model;
  GOColorSpaceResource::ColorSpaceType family;  // that their prefixed names lead back to
  std::span<const std::string_view> names;
};
constexpr std::string_view kGrayComponents[] = {"Gray"};
constexpr std::string_view kRGBComponents[] = {"Red", "Green", "Blue"};
constexpr std::string_view kLabComponents[] = {"L", "a", "b"};
constexpr BuiltInComponents kBuiltInComponents[] = {
    {GOColorSpaceResource::kGrayBit, GOColorSpaceResource::kDeviceGray, kGrayComponents},
    {GOColorSpaceResource::kRGBBit, GOColorSpaceResource::kDeviceRGB, kRGBComponents},
    {GOColorSpaceResource::kLabBit, GOColorSpaceResource::kLab, kLabComponents},
    {GOColorSpaceResource::kCMYKBit, GOColorSpaceResource::kNoFamily, GOColorantNames::kProcess},
};

GBuffer PrefixColorant(std::string_view prefix, std::string_view name) {
  GBuffer prefixed(prefix);
  prefixed.AppendView(name);
  return prefixed;
}

}  // namespace

GOColorantKinds GOColorantKind(const GBuffer& name) {
  if (name == GOColorantNames::kNone) return kGONoneColorant;
  if (name == GOColorantNames::kAll) return kGOAllColorant;
  // Whatever is not one of the six known names is a spot, and case counts: "black" is a spot,
  // "Black" a process colorant.
  return GOColorantNames::GetProcessIndex(name) >= 0 ? kGOProcessColorant : kGOSpotColorant;
}

std::int32_t GOColorantNames::GetProcessIndex(const GBuffer& name) {
  const auto* const found = std::find(std::begin(kProcess), std::end(kProcess), name.View());
  return found == std::end(kProcess) ? -1 : static_cast<std::int32_t>(found - kProcess);
}

GTable<GBuffer> GOColorantNames::GetAll(const GOColorSpaceResource& space) {
  const auto* special = space.As<GOSpecialColorSpace>();
  return special ? special->GetColorantNames() : GTable<GBuffer>();
}

std::int32_t GOColorantNames::GetKinds(const GOColorSpaceResource& space) {
  // The bits add up: "Cyan" with "None" gives 4 | 1 = 5. A space without colorants gives 0, so
  // AreAllSpecial holds for DeviceRGB, too.
  std::int32_t kinds = 0;
  for (const GBuffer& name : GetAll(space)) kinds |= GOColorantKind(name);
  return kinds;
}

bool GOColorantNames::IsSpotSeparation(const GOColorSpaceResource& space) {
  return space.GetFamily() == GOColorSpaceResource::kSeparation && HasSpot(space);
}

bool GOColorantNames::KeepSpot(const GOColorSpaceResource& space, GTable<GBuffer>& names) {
  names.Clear();
  // GetAll returns a table of its own, which lives as long as the loop, so the names can be moved
  // out of it.
  for (GBuffer& name : GetAll(space)) {
    if (GOColorantKind(name) == kGOSpotColorant) names.Append(std::move(name));
  }
  return !names.IsEmpty();
}

void GOColorantNames::GetPrinting(const GOColorSpaceResource& space, GTable<GBuffer>& names) {
  for (GBuffer& name : GetAll(space)) {
    if (name != kNone) names.Append(std::move(name));
  }
}

void GOColorantNames::GetPrintingWithTints(const GOColorSpaceResource& space, const GOColorValue* value,
                                           GTable<GBuffer>& names, GTable<double>& tints) {
  const std::span<const double> components = value ? value->View() : std::span<const double>();
  std::size_t place = 0;
  for (GBuffer& name : GetAll(space)) {
    if (name != kNone) {
      names.Append(std::move(name));
      tints.Append(place < components.size() ? components[place] : 0);
    }
    // "None" takes up a component as well. With Cyan, None, Gold and the tints 0.2, 0.5, 0.7, Gold
    // must get 0.7. A value with too few components gives 0 for the rest.
    ++place;
  }
}

bool GOColorantNames::MapProcess(const GOColorSpaceResource& space, GTable<std::int32_t>& indices, bool& exactCMYK) {
  indices.Clear();
  exactCMYK = false;
  if (!space.As<GOSpecialColorSpace>()) return false;
  for (const GBuffer& name : GetAll(space)) {
    // The -1 of "None" stays in the table as its place. Any other -1, of a spot or of "All", ends
    // the mapping with an empty table.
    if (indices.Append(GetProcessIndex(name)) < 0 && name != kNone) {
      indices.Clear();
      return false;
    }
  }
  // A fifth colorant "None" makes it 0, 1, 2, 3, -1, which is no longer exact.
  exactCMYK = indices == GTable<std::int32_t>{0, 1, 2, 3};
  return true;
}

void GOPrefixedColorantNames(const GOColorSpaceResource& space, GTable<GBuffer>& names, bool keepNone) {
  names.Clear();
  const auto* icc = space.As<GOICCSpace>();
  // An ICC space goes by its alternate space; if it has none, the table stays empty.
  const GOColorSpaceRef inner = icc ? icc->GetAlternateSpace() : space.GetUltimateBaseSpace();
  if (!inner) return;
  // Ends at a space that is its own ultimate base. Passing false drops the "None" of a DeviceN
  // space that was only reached from another.
  if (inner.Get() != &space) return GOPrefixedColorantNames(*inner, names, false);

  for (const BuiltInComponents& components : kBuiltInComponents) {
    if (!space.HasFamilyBit(components.model)) continue;
    for (const std::string_view name : components.names) names.Append(PrefixColorant(kGOBuiltInPrefix, name));
  }
  for (const GBuffer& name : GOColorantNames::GetAll(space)) {
    const GOColorantKinds kind = GOColorantKind(name);
    // Only DeviceN loses it: a Separation space of "None" still yields "Spot-None", so its one
    // component has a name.
    if (kind == kGONoneColorant && !keepNone && space.GetFamily() == GOColorSpaceResource::kDeviceN) continue;
    names.Append(PrefixColorant(kind == kGOProcessColorant ? kGOBuiltInPrefix : kGOSpotPrefix, name.View()));
  }
}

GOColorSpaceResource::ColorSpaceType GOColorSpaceTypeOfColorant(const GBuffer& name) {
  if (name.View().starts_with(kGOBuiltInPrefix)) {
    const std::string_view component = name.View().substr(kGOBuiltInPrefix.size());
    for (const BuiltInComponents& components : kBuiltInComponents) {
      // An unknown component, as in "BuiltIn-Gold", finds no row here and ends below as kNoFamily.
      if (std::count(components.names.begin(), components.names.end(), component)) return components.family;
    }
  }
  const bool isColorant = name.View().starts_with(kGOSpotPrefix) || GOColorantKind(name) == kGOProcessColorant;
  return isColorant ? GOColorSpaceResource::kDeviceN : GOColorSpaceResource::kNoFamily;
}

void GOThrowMissingICCProfile(std::int32_t family) {
  switch (family) {
    case kGCGray:
      throw GOSimpleException(GOCode::kNoGrayProfile);
    case kGCRGB:
      throw GOSimpleException(GOCode::kNoRGBProfile);
    case kGCCMYK:
      throw GOSimpleException(GOCode::kNoCMYKProfile);
    case kGCLab:
      throw GOSimpleException(GOCode::kNoLabProfile);
    // Other numbers must throw as well, since a [[noreturn]] function may not come back.
    default:
      throw GOSimpleException(GOCode::kWrongColorSpace);
  }
}
