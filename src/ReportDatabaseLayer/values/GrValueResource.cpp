/*
 * Gives colour spaces and XObjects a form in which a report can store, copy and compare them.
 * Writing copies the underlying object into the target document; reading builds a resource from it
 * again and leaves an empty handle if that fails. Comparison goes from cheap to costly: identity,
 * family, hash, and then the objects themselves, with the answers remembered per pair. The hash
 * must therefore agree for equivalent objects, or the comparison would reject them unseen.
 */
#include "ReportDatabaseLayer/values/GrValueResource.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

const GText kUnknownSpaceText{5201030, "Unknown color space"};
const GText kNChannelSpaceText{5201045, "NChannel color space"};
const struct {
  GOColorSpaceResource::ColorSpaceType family;
  GText text;
} kFamilyTexts[] = {
    {GOColorSpaceResource::kDeviceGray, {5201031, "Device grayscale color space"}},
    {GOColorSpaceResource::kDeviceRGB, {5201032, "Device RGB color space"}},
    {GOColorSpaceResource::kDeviceCMYK, {5201033, "Device CMYK color space"}},
    {GOColorSpaceResource::kCalGray, {5201034, "Calibrated grayscale color space"}},
    {GOColorSpaceResource::kCalRGB, {5201035, "Calibrated RGB color space"}},
    {GOColorSpaceResource::kLab, {5201036, "Lab color space"}},
    {GOColorSpaceResource::kICCBased, {5201037, "ICC based color space"}},
    {GOColorSpaceResource::kSeparation, {5201038, "Separation color space"}},
    {GOColorSpaceResource::kDeviceN, {5201039, "DeviceN color space"}},
    {GOColorSpaceResource::kTilingPattern, {5201040, "Color space with tiling pattern"}},
    {GOColorSpaceResource::kUncoloredTilingPattern, {5201041, "Color space with uncolored tiling pattern"}},
    {GOColorSpaceResource::kTilingBase, {5201042, "Tiling base color space"}},
    {GOColorSpaceResource::kShadingPattern, {5201043, "Color space with shading pattern"}},
    {GOColorSpaceResource::kIndexed, {5201044, "Indexed color space"}},
};

std::int32_t GetFamilyMessage(const GOColorSpaceResource& space) {
  // NChannel is a variety of DeviceN, so it has to be asked for before the table is searched by
  // family.
  if (space.IsNChannel()) return kNChannelSpaceText;
  for (const auto& row : kFamilyTexts) {
    if (row.family == space.GetFamily()) return row.text;
  }
  return kUnknownSpaceText;
}

GAObject CopyResourceObject(const GOResource& resource, GACloneStrategy& strategy, const GADoc& doc) {
  GAObject copy = resource.GetObject();
  // One strategy may serve many resources in turn, so this is done anew for each copy.
  strategy.ResetFirstMapping();
  copy.ReplaceWithCopy(strategy, doc);
  // The strategy may answer with a direct object that already has its place.
  copy.CopyIntoDoc(doc);
  return copy;
}

// An empty handle becomes a null object. With a current strategy in place, successive writes share
// it and what it has already copied; otherwise the local one serves this single call.
GAObject WriteResource(const GSharedObject<GOResource>& resource, const GADoc& doc) {
  if (!resource) return GANull();
  GADeepCloneStrategy own;
  GACloneStrategy* shared = GrCurrentCloneStrategy();
  return CopyResourceObject(*resource, shared ? *shared : own, doc);
}

// Nothing where a resource is damaged: the rest of a report stays readable.
template <class Get>
auto GetIfSound(Get&& get) -> decltype(get()) {
  // The default result is what a failure leaves: an empty handle, a hash of 0 or a plain "no". The
  // type that is returned must therefore have a default value.
  decltype(get()) result{};
  GTry([&] { result = get(); });
  return result;
}

// Each pair is compared once, since a report asks for every finding. By their creation numbers.
bool AreEquivalentResources(const GSharedObject<GOResource>& a, const GSharedObject<GOResource>& b) {
  if (a == b || !a || !b) return a == b;
  constexpr std::size_t kMostPairs = 100000;
  static std::map<std::pair<std::uint32_t, std::uint32_t>, bool> known;
  if (known.size() > kMostPairs) known.clear();
  // Sorting the numbers lets (7, 3) and (3, 7) share one entry. The braces matter: with a list
  // minmax returns values, whereas its form with two arguments would return references to
  // temporaries that are gone after this line.
  const std::pair pair = std::minmax({a->GetCreationNumber(), b->GetCreationNumber()});
  if (const auto answer = known.find(pair); answer != known.end()) return answer->second;
  // A comparison that fails is remembered as "not equivalent", so it isn't tried again while the
  // entry lasts.
  return known[pair] = GetIfSound([&] { return a->GetObject().IsEquivalent(b->GetObject()); });
}

// Numbers that count as equal fall into one cell, unless its edge lies just between them. The edges lie where few
// numbers of files do.
std::uint32_t HashNumber(double number) {
  constexpr double kCellsInUnit = 8, kEdge = 0.2871, kFarthest = 1e8;
  return static_cast<std::uint32_t>(
      static_cast<std::int32_t>(std::floor(std::clamp(number, -kFarthest, kFarthest) * kCellsInUnit + kEdge)));
}

// Reading the beginning alone keeps big images and profiles cheap. Streams that differ further on
// get the same hash here and are told apart by the full comparison.
std::uint32_t HashStart(const GAStream& stream) {
  constexpr std::int32_t kStart = 1024;
  GBuffer start;
  ReadFully(*stream.GetInStream(false), start, kStart);
  return start.Hash();
}

// Of what equivalent objects have in common: names, texts, numbers, how long streams are, and how they begin. Patterns
// often differ in their places alone, or in one colour or image; palettes and ICC profiles in a few of their bytes.
std::uint32_t HashObject(const GAObject& object, std::int32_t depth = 0) {
  constexpr std::int32_t kDeepest = 6;
  if (object.Is(kGAName)) return GAName::FromObject(object).GetName().Hash();
  if (object.Is(kGAString)) return GAString::FromObject(object).GetBytes().Hash();
  if (object.Is(kGANumber)) return HashNumber(GANumber::FromObject(object).GetDouble());
  // Ends the descent in deep or circular structures. Names, strings and numbers were dealt with
  // above, so they still count at this depth.
  if (depth == kDeepest) return 0;
  std::uint32_t hash = 0;
  if (object.Is(kGAStream)) {
    const GADict dict = GAStream::FromObject(object).GetDict();
    // Other entries of a stream's dictionary stay out of the hash, apart from the resources of a
    // pattern below.
    for (const GInternedName& key : {"Length"_name, "Matrix"_name})
      hash = hash * 31 + HashObject(dict.Get(key), depth + 1);
    if (dict.Contains("PatternType"_name)) hash = hash * 31 + HashObject(dict.Get("Resources"_name), depth + 1);
    hash = hash * 31 + HashStart(GAStream::FromObject(object));
  } else if (object.Is(kGADict)) {
    GADictIterator entries(GADict::FromObject(object));
    GInternedName key;
    // Entries are added up, so their order in the dictionary has no effect, while the array below
    // multiplies as it goes because there the order counts. The added 31 lets a key matter even if
    // its value hashes to 0.
    for (GAObject value; entries.Next(key, value);) hash += (key.Hash() + 1) * (HashObject(value, depth + 1) + 31);
  } else if (object.Is(kGAArray)) {
    const GAArray array = GAArray::FromObject(object);
    for (std::int32_t i = 0; i < array.GetCount(); ++i) hash = hash * 31 + HashObject(array.GetAt(i), depth + 1);
  }
  return hash;
}

}  // namespace

void GrResourceKeeper::Keep(GSharedObject<GOResource>& resource) {
  if (!resource) return;
  // The original goes in first and is then replaced by what is to be kept. Later handles to the
  // same resource find that result and share it.
  const auto [copy, isNew] = copies_.try_emplace(resource->GetCreationNumber(), resource);
  if (isNew) {
    // A resource that already lies in the home document as an object of its own is kept as it is;
    // an inline one is copied even from there. A failure leaves an empty handle in the map, so
    // later calls get the same empty answer without another attempt.
    copy->second = GetIfSound([&] {
      const GAObject& object = resource->GetObject();
      if (!object.IsInline() && object.GetDoc() == home_) return resource;
      return resource->CreateFromObject(CopyResourceObject(*resource, strategy_, home_));
    });
  }
  resource = copy->second;
}

GrValueColorSpace::GrValueColorSpace() : familyName_(kUnknownSpaceText) {}

std::unique_ptr<GrValueColorSpace> GrValueColorSpace::OfKind(GOColorSpaceResource& space) {
  auto value = std::make_unique<GrValueColorSpace>(space);
  // Once the space is dropped, HasContentOf falls back on the family name and Hash gives 0, which
  // makes two tiling patterns equal whatever they paint.
  if (!space.IsNonPattern() || space.GetFamily() == GOColorSpaceResource::kIndexed) value->space_ = {};
  return value;
}

void GrValueColorSpace::SetColorSpace(GOColorSpaceResource& space) {
  familyName_.SetMessageNumber(GetFamilyMessage(space));
  space_ = GSharedObject<GOResource>(&space);
}

GOColorSpaceResource* GrValueColorSpace::GetColorSpace() const {
  return static_cast<GOColorSpaceResource*>(space_.Get());
}

// One space may be many resources.
bool GrValueColorSpace::HasContentOf(const GrValueColorSpace& other) const {
  const GOColorSpaceResource *a = GetColorSpace(), *b = other.GetColorSpace();
  // If just one side has a space, they differ. If neither has, the names decide.
  if (!a || !b) return a == b && familyName_.HasContentOf(other.familyName_);
  if (a == b || a->GetFamily() != b->GetFamily()) return a == b;
  // A device space is fully described by its family. For the others, different hashes settle the
  // matter without the costly comparison.
  return a->IsDevice() || (Hash() == other.Hash() && AreEquivalentResources(space_, other.space_));
}

std::uint32_t GrValueColorSpace::Hash() const {
  const GOColorSpaceResource* space = GetColorSpace();
  if (!space) return 0;
  const auto family = static_cast<std::uint32_t>(space->GetFamily());
  // A space that can't be walked through adds 0, so it still hashes by its family.
  return space->IsDevice() ? family : family + GetIfSound([&] { return HashObject(space->GetObject()); });
}

bool GrValueColorSpace::Equals(const GrValue& other) const {
  const auto* that = other.As<GrValueColorSpace>();
  return that && HasContentOf(*that);
}

void GrValueColorSpace::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  familyName_.ReadFrom(dict.Get("Name"_name));
  // Damage here costs the space but not the name read above, so the value can still be shown.
  space_ = GetIfSound([&] { return GOObjectFactory::GetInstance()->CreateColorSpace(dict.Get("ColorSpace"_name)); });
}

GAObject GrValueColorSpace::WriteTo(const GADoc& doc) const {
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  dict.Put("ColorSpace"_name, WriteResource(space_, doc));
  dict.Put("Name"_name, familyName_.WriteTo(doc));
  return dict;
}

void GrValueColorSpace::Accept(GrValueVisitor& visitor) const { visitor.VisitColorSpace(*this); }

void GrValueViewingMode::ReadFrom(const GAObject& stored) {
  const GAStream stream = GADict::FromObject(stored).GetStream("ViewingMode"_name);
  xobject_ = GetIfSound([&] { return GOObjectFactory::GetInstance()->CreateXObjectResource(stream); });
}

GAObject GrValueViewingMode::WriteTo(const GADoc& doc) const {
  if (!xobject_) return GANull();  // without its stream it could not be read again
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  dict.Put("ViewingMode"_name, WriteResource(xobject_, doc));
  return dict;
}

void GrValueViewingMode::Accept(GrValueVisitor& visitor) const { visitor.VisitViewingMode(*this); }

bool GrValueViewingMode::Equals(const GrValue& other) const {
  const auto* that = other.As<GrValueViewingMode>();
  // Two values without an XObject are equal.
  return that && AreEquivalentResources(xobject_, that->xobject_);
}
