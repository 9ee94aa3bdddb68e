/*
 * Gives colour spaces their shared behaviour: comparison, default ranges and clamping, and the
 * following of links to base and alternate spaces. The defaults suit a space that stands for
 * itself, with itself as base and ranges of 0 to 1. IsEqual goes from cheap tests to a full
 * comparison, whose answers a small table remembers. ResolveLink checks the chain of raw PDF
 * objects before the factory makes a resource from it.
 */
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

#include <algorithm>
#include <array>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAChangeCount.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr std::int32_t kMaxSpacesInChain = 8;

// The base or alternate that the PDF object of a colour space names; null where it names none.
GAObject GetLinkedSpace(const GAObject& space) {
  if (!space.Is(kGAArray)) return {};
  const GAArray array = GAArray::FromObject(space);
  const GAObject family = array.GetAt(0);
  // The base follows the family name directly; in the next case the colorant names stand between,
  // and ICCBased keeps its alternate in the dictionary of the profile stream.
  if (GAIsName(family, "Indexed"_name) || GAIsName(family, "Pattern"_name)) return array.GetAt(1);
  if (GAIsName(family, "Separation"_name) || GAIsName(family, "DeviceN"_name)) return array.GetAt(2);
  if (!GAIsName(family, "ICCBased"_name) || !array.GetAt(1).Is(kGAStream)) return {};
  return array.GetStreamAt(1).GetDict().Get("Alternate"_name);
}

// Comparing two spaces means comparing their profiles and samples, and a page asks about the same few pairs for each
// of its objects.
struct SpaceComparison {
  struct Question {
    std::uint32_t first = 0, second = 0;  // creation numbers
    const GAObjectImp *firstObject = nullptr, *secondObject = nullptr;
    // Part of the key, so an answer from before a counted change is not used again.
    std::uint64_t changeCount = 0;
    double tolerance = 0;
    bool operator==(const Question&) const = default;
  };
  Question question;
  bool equal = false;
};

bool HaveEquivalentObjects(const GOColorSpaceResource& a, const GOColorSpaceResource& b) {
  if (a.GetObject().IsInline() || b.GetObject().IsInline()) return a.GetObject().IsEquivalent(b.GetObject());
  static std::array<SpaceComparison, 251> recent;
  const SpaceComparison::Question question{a.GetCreationNumber(),  b.GetCreationNumber(), a.GetObject().GetImp(),
                                           b.GetObject().GetImp(), GAChangeCount::Get(),  GDefaultTolerance};
  // Each pair has one slot, and a later pair that falls there replaces it. Numbers 20 and 3 give
  // 343 % 251 = 92, but 3 and 20 give 71, so the two orders are remembered apart.
  SpaceComparison& known = recent[(question.first * std::size_t{17} + question.second) % recent.size()];
  // The comparison runs before the slot is written, so one that throws leaves the old entry whole.
  if (known.question != question) known = {question, a.GetObject().IsEquivalent(b.GetObject())};
  return known.equal;
}

}  // namespace

GSharedObject<GOResource> GOColorSpaceResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->CreateColorSpace(object);
}

void GOColorSpaceResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitColorSpace(*this); });
  VisitParts(visitor);
}

void GOColorSpaceResource::VisitParts(GOVisitor&) {}

GAArray GOColorSpaceResource::GetArray() const { return GAArray::FromObject(GetObject()); }

GBuffer GOColorSpaceResource::GetFamilyName() const {
  return GOFailingAs(GOCode::kColorSpaceName, [&] { return GetArray().GetNameAt(0).GetName().GetText(); });
}

bool GOColorSpaceResource::IsEqual(const GOColorSpaceResource& other) const {
  if (GetFamily() != other.GetFamily()) return false;
  try {
    return GetObject() == other.GetObject() || HaveEquivalentObjects(*this, other);
  } catch (const GAException&) {
    return false;
  }
}

std::int32_t GOColorSpaceResource::GetComponentRanges(GTable<GOColorRange>& ranges) const {
  ranges.Clear();
  ranges.SetCount(GetComponentCount());
  return ranges.GetCount();
}

void GOColorSpaceResource::ClampValue(GOColorValue& value) const {
  GTable<GOColorRange> ranges;
  GTable<double> components;
  value.GetComponents(components);
  // The shorter count limits the loop, so components without a range pass unclamped.
  const std::int32_t count = std::min(GetComponentRanges(ranges), components.GetCount());
  for (std::int32_t i = 0; i < count; ++i) components[i] = ranges[i].Clamp(components[i]);
  value.SetView(components);
}

std::unique_ptr<GOColorValue> GOColorSpaceResource::CreateValue(std::span<const double> components) const {
  return AdoptValue(std::make_unique<GOColorNValue>(components));
}

GOColorSpaceRef GOColorSpaceResource::GetBaseSpace() const { return Share(); }

GOColorSpaceRef GOColorSpaceResource::GetRenderingSpace() const { return Share(); }

GOColorSpaceRef GOColorSpaceResource::GetUltimateBaseSpace() const {
  GOColorSpaceRef space = Share();
  // Coloured tiling patterns are left out of the mask, as their GetBaseSpace throws. An uncoloured
  // pattern whose base is Indexed over DeviceRGB ends at DeviceRGB.
  while (space && (space->GetFamily() & (kIndexed | kShadingPattern | kUncoloredTilingPattern)) != 0) {
    space = space->GetBaseSpace();
  }
  return space;
}

std::unique_ptr<GOColor> GOColorSpaceResource::CreateColor(const GOColorValue&) const { return nullptr; }

std::unique_ptr<GOColor> GOColorSpaceResource::CreateBaseColor(const GOColorValue&) const { return nullptr; }

GOColorSpaceRef GOColorSpaceResource::ResolveLink(const GAObject& object) const {
  if (!object.Is(kGAName | kGAArray)) return {};
  std::int32_t spaces = 1;
  for (GAObject link = object; !link.IsNull(); link = GetLinkedSpace(link)) {
    // The count starts with this space, so seven linked objects pass and an eighth is refused. A
    // ring keeps adding links and so ends here too, before the factory is called.
    if (++spaces > kMaxSpacesInChain) return {};
  }
  const GOColorSpaceRef space = GOObjectFactory::GetInstance()->CreateColorSpace(object, true);
  return space && space->IsNonPattern() ? space : nullptr;
}

void GOColorSpaceResource::SetElement(std::int32_t index, GAObject object) const {
  const GAArray array = GetArray();
  // The object may come from another document, so it is copied into the array's own before it is
  // stored there. It is a parameter by value, so the caller's handle is not the one replaced.
  object.CopyIntoDoc(array.GetDoc(), array.IsInline());
  array.SetAt(index, object);
}
