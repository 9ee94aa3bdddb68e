/*
 * Answers questions about a colour space from its family code, colorants and related spaces: its
 * text for users, whether more of a component is lighter, whether it prints as grey, and what its
 * paper white is. The texts come from two tables of message numbers, one by family and one by
 * kinds of colorant. Spaces that build on another often pass the question on to it, and
 * CreateWhiteValue relies on IsAdditive to pick the end of each range.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

struct FamilyMessage {
  GOColorSpaceResource::ColorSpaceType family;
  std::uint32_t message;
};
constexpr std::uint32_t kUnknownFamilyMessage = 1130551;
constexpr std::uint32_t kPatternMessage = 1130562;
// Families without a row, such as kTilingBase, get the unknown text.
constexpr FamilyMessage kFamilyMessages[] = {
    {GOColorSpaceResource::kDeviceGray, 1130552},
    {GOColorSpaceResource::kDeviceRGB, 1130553},
    {GOColorSpaceResource::kDeviceCMYK, 1130554},
    {GOColorSpaceResource::kCalGray, 1130555},
    {GOColorSpaceResource::kCalRGB, 1130556},
    {GOColorSpaceResource::kLab, 1130557},
    {GOColorSpaceResource::kICCBased, 1130558},
    {GOColorSpaceResource::kSeparation, 1130559},
    {GOColorSpaceResource::kDeviceN, 1130560},
    {GOColorSpaceResource::kIndexed, 1130561},
    {GOColorSpaceResource::kShadingPattern, kPatternMessage},
    {GOColorSpaceResource::kTilingPattern, kPatternMessage},
    {GOColorSpaceResource::kUncoloredTilingPattern, kPatternMessage},
};

// The first row that has all its kinds among the colorants describes them.
struct ColorantMessages {
  std::int32_t kinds;
  std::uint32_t namedSeparation, separation, deviceN, nChannel;
};
// The order counts: the row for process and spot together must precede those for one of them, or
// it would never be reached. The last row asks for no kind and so matches everything, which lets
// GetColorantMessages dereference the search result untested. A DeviceN space with process and
// spot colorants but no All colorant gets 1130523, as NChannel 1130533.
constexpr ColorantMessages kColorantMessages[] = {
    {kGOAllColorant, 1130500, 1130510, 1130520, 1130530},
    {kGOProcessColorant | kGOSpotColorant, 0, 0, 1130523, 1130533},
    {kGOProcessColorant, 1130501, 1130511, 1130521, 1130531},
    {kGOSpotColorant, 1130502, 1130512, 1130522, 1130532},
    {0, 1130503, 1130513, 1130524, 1130534},
};

const ColorantMessages& GetColorantMessages(const GOColorSpaceResource& space) {
  const std::int32_t kinds = GOColorantNames::GetKinds(space);
  return *std::find_if(std::begin(kColorantMessages), std::end(kColorantMessages),
                       [kinds](const ColorantMessages& row) { return (kinds & row.kinds) == row.kinds; });
}

GString DescribeSeparation(const GOSeparationSpace& space, bool withName) {
  const ColorantMessages& messages = GetColorantMessages(space);
  if (!withName) return LookupMessage(messages.separation);
  GString name, text = LookupMessage(messages.namedSeparation);
  GADecodeTextBytes(name, space.GetColorantName());
  text.Format1(name);
  return text;
}

GString DescribeDeviceN(const GOColorSpaceResource& space) {
  const ColorantMessages& messages = GetColorantMessages(space);
  return LookupMessage(space.IsNChannel() ? messages.nChannel : messages.deviceN);
}

}  // namespace

GString GOColorSpaceResource::GetFamilyDisplayName(std::int32_t family) {
  for (const FamilyMessage& row : kFamilyMessages) {
    if (row.family == family) return LookupMessage(row.message);
  }
  return LookupMessage(kUnknownFamilyMessage);
}

GString GOColorSpaceResource::Describe(const GOColorSpaceResource* space, bool withName) {
  if (!space) return {};
  if (const auto* separation = space->As<GOSeparationSpace>()) return DescribeSeparation(*separation, withName);
  return space->GetFamily() == kDeviceN ? DescribeDeviceN(*space) : GetFamilyDisplayName(space->GetFamily());
}

bool GOColorSpaceResource::IsAdditive() const {
  // Only families that lead to another space are passed on; the default GetBaseSpace gives the
  // space itself, and the recursion would not end. Without a related space the family's own bits
  // decide: 1152 for ICCBased has none of the three, so the answer is false.
  GOColorSpaceRef decisive;
  if (GetFamily() == kIndexed || GetFamily() == kTilingBase) {
    decisive = GetBaseSpace();
  } else if (const auto* icc = As<GOICCSpace>()) {
    decisive = icc->GetAlternateSpace();
  }
  return decisive ? decisive->IsAdditive() : HasFamilyBit(kRGBBit) || HasFamilyBit(kLabBit) || HasFamilyBit(kGrayBit);
}

bool GOColorSpaceResource::IsGrayCompatible() const {
  GOColorSpaceRef decisive;
  switch (GetFamily()) {
    case kICCBased:
      // A profile is judged by its component count and not by its alternate.
      return GetComponentCount() == 1;
    case kIndexed:
    case kShadingPattern:
    case kUncoloredTilingPattern:
      decisive = GetBaseSpace();
      break;
    case kSeparation:
    case kDeviceN: {
      const auto addsNoColor = [&](const GBuffer& name) {
        // None counts only in DeviceN; a Separation of that name is judged by its alternate, like
        // a spot colour.
        return name == GOColorantNames::kBlack || (name == GOColorantNames::kNone && GetFamily() == kDeviceN);
      };
      const GTable<GBuffer> names = GOColorantNames::GetAll(*this);
      // Also true for an empty list of names.
      if (std::all_of(names.begin(), names.end(), addsNoColor)) return true;
      decisive = GetRenderingSpace();
      break;
    }
    default:
      return HasFamilyBit(kGrayBit);
  }
  return decisive && decisive->IsGrayCompatible();
}

std::unique_ptr<GOColorNValue> GOColorSpaceResource::CreateWhiteValue() const {
  GTable<GOColorRange> ranges;
  if (!IsNonPattern() || GetComponentRanges(ranges) == 0) return nullptr;
  const bool additive = IsAdditive();
  GTable<double> white;
  for (const GOColorRange& range : ranges) white.Append(additive ? range.max : range.min);

  // Lab is white where it has no hue, also behind a profile.
  const auto* icc = As<GOICCSpace>();
  const GOColorSpaceRef model = icc ? icc->GetAlternateSpace() : Share();
  if (model && model->GetFamily() == kLab) {
    // The first component keeps its maximum. With ranges of 0 to 100 and twice -100 to 100, 100
    // 100 100 becomes 100 0 0; a range without 0 gives its nearest end.
    for (std::int32_t i = 1; i < ranges.GetCount(); ++i) white[i] = ranges[i].Clamp(0);
  }
  return std::make_unique<GOColorNValue>(std::move(white));
}
