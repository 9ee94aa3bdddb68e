/*
 * Makes converters between two colour spaces and tells which colours should go around the
 * profiles. The constructor gathers both sides' profiles in one record, searches for a device link
 * by it, and asks the factory for an ICC or a plain device converter. Find does this for PDF
 * spaces and shares the results until a stamp of global counters changes. The functions of the
 * settings go in again with each Convert, so one shared conversion serves elements that differ in
 * them. The free functions at the end judge black ink, gray, registration colours and inks with
 * process names.
 */
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"

#include <algorithm>
#include <map>
#include <span>
#include <tuple>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "PDFObjectToolsLayer/colour/GOTakenForDevice.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"
#include "pdf-core/objects/GAChangeCount.h"

namespace {

// "Identity" changes nothing, and must not make a colour count as converted.
GCFunctionTable BorrowTransfers(const GOConversionSettings& settings) {
  // A null entry holds the place of a missing or identity function, so that the functions after it
  // keep their positions in the table.
  GCFunctionTable table;
  for (const GSharedObject<GOFunction>& function : settings.transfers) {
    table.Append(function && function->GetKind() != GOFunction::kIdentity ? function.Get() : nullptr);
  }
  return table;
}

// Calibrated and XYZ colours are defined without one.
void RequireProfile(const GCObjectInfo& side) {
  const GCColorSpace& space = side.GetColorSpace();
  if (!side.GetProfile() && space.GetModel() != kGCXYZ) GOThrowMissingProfile(space.GetKind());
}

// Two ICC-based spaces differ when their profiles do; for the rest the kind alone decides. The
// static_cast relies on the first test: b has the same kind as a, so it is ICC-based as well.
bool MeanTheSame(const GCColorSpace& a, const GCColorSpace& b) {
  if (a.GetKind() != b.GetKind()) return false;
  const auto* based = dynamic_cast<const GCICCBased*>(&a);
  return !based || based->GetProfile()->IsEqual(*static_cast<const GCICCBased&>(b).GetProfile());
}

// Spaces and documents are told by their creation numbers, so nothing of a document is held.
struct KeptConversions {
  using Moment = std::tuple<std::uint64_t, std::uint64_t, std::uint32_t, std::int32_t>;
  using Key = std::tuple<std::uint32_t, std::uint32_t, GOColorUse, bool, GORenderingIntent>;

  // A change in one of these four makes what is kept stale: the colour management, the PDF
  // objects, the current document or the converter factory. Without a current document its part is
  // 0.
  static Moment Now() {
    const GODocument* document = GOContextStack::GetCurrentDocument();
    return {GCColorManipulation::Instance()->GetChangeCount(), GAChangeCount::Get(),
            document ? document->GetCreationNumber() : 0, GCConverterFactory::Instance()->GetCode()};
  }

  Moment moment;
  // Null is kept as well, for a pair that gave no converter, so that it is not tried again before
  // the moment changes. When making one throws, nothing is stored and the next call tries anew.
  std::map<Key, std::shared_ptr<const GOColorConversion>> conversions;
};

}  // namespace

GOColorConversion::GOColorConversion(const GCColorSpace& source, const GCColorSpace& target,
                                     const GOConversionSettings& settings, Order order, const GCImageData& image)
    : changesSpace_(!MeanTheSame(source, target)) {
  const auto kind = static_cast<std::int32_t>(settings.use);
  // Both profile lookups get this record, the source's first, and FindDeviceLink searches by it.
  // The search must therefore come after the request has been built.
  GCObjectColorRecord record;
  GCSourceObjectInfo from(kind, {}, source, settings.isFill,
                          GOResolveConversionProfile(source, settings.use, true, &record), settings.intent);
  from.SetTransferFunctions(BorrowTransfers(settings));
  from.SetUndercolorRemoval(settings.undercolorRemoval.Get());
  from.SetBlackGeneration(settings.blackGeneration.Get());
  from.SetImageData(image);
  GCConversionRequest request(from, target, GOResolveConversionProfile(target, settings.use, false, &record),
                              settings.intent);
  // Without the engine no profile is demanded and no device link is sought. The factory may return
  // null here, which IsValid then reports.
  if (!settings.useEngine) {
    converter_ = GCConverterFactory::Instance()->CreateDeviceConverter(request);
    return;
  }

  const GCColorManipulation& management = *GCColorManipulation::Instance();
  if (const GCICCProfileRef link = management.FindDeviceLink(record, kind)) {
    request.SetDeviceLink(link);
  } else {
    // RequireProfile throws at the first gap, so this early test makes the destination's error win
    // when both profiles are missing. Testing the destination again below changes nothing.
    if (order == kTargetFirst) RequireProfile(request.GetDestination());
    RequireProfile(request.GetSource());
    RequireProfile(request.GetDestination());
  }
  request.SetConversionFlag(management.GetConversionFlag());
  converter_ = GCConverterFactory::Instance()->CreateICCConverter(request);
}

std::shared_ptr<const GOColorConversion> GOColorConversion::Find(const GOColorSpaceResource& source,
                                                                 const GOColorSpaceResource& target,
                                                                 const GOConversionSettings& settings, Order order) {
  // The target is built first, and the source only if that worked; either one failing gives null.
  const auto make = [&]() -> std::shared_ptr<const GOColorConversion> {
    const std::unique_ptr<GCColorSpace> to = GOCreateGCColorSpace(&target);
    const std::unique_ptr<GCColorSpace> from = to ? GOCreateGCColorSpace(&source) : nullptr;
    if (!from) return nullptr;
    const auto conversion = std::make_shared<GOColorConversion>(*from, *to, settings, order);
    // This can only add a change: ChangesSpace becomes true even where the two spaces compared as
    // the same.
    conversion->changesSpace_ |= GOIsTakenForDevice(source);
    // A conversion without a converter becomes null, so whoever calls Find has just the pointer to
    // test.
    return conversion->IsValid() ? conversion : nullptr;
  };
  // The host's converter keeps the request, with the functions of this one element.
  if (GCConverterFactory::Instance()->GetKind() == GCConverterFactory::kCallback) return make();

  KeptConversions& kept = GOKeptUntilStop<KeptConversions>();
  // A new moment empties the whole map rather than single entries, and this must happen before the
  // lookup, or a conversion made under older profiles could be returned.
  if (const KeptConversions::Moment now = KeptConversions::Now(); now != kept.moment) {
    kept.conversions.clear();
    kept.moment = now;
  }
  // The order is not part of the key, since it only chooses which error is thrown, and a throw
  // stores nothing. The functions are left out because Convert and ChangesValues hand them in
  // afresh.
  const KeptConversions::Key key{source.GetCreationNumber(), target.GetCreationNumber(), settings.use,
                                 settings.useEngine, settings.intent};
  const auto known = kept.conversions.find(key);
  return (known != kept.conversions.end() ? known : kept.conversions.emplace(key, make()).first)->second;
}

bool GOColorConversion::ChangesValues(const GOConversionSettings& settings) const {
  return converter_->ChangesColors(BorrowTransfers(settings));
}

void GOColorConversion::Convert(const GTable<double>& in, const GOConversionSettings& settings,
                                GTable<double>& out) const {
  converter_->Convert(in, BorrowTransfers(settings), settings.undercolorRemoval.Get(), settings.blackGeneration.Get(),
                      out);
}

bool GOKeepsBlackInk(const GOColorSpaceResource& source, const GOColorSpaceResource& target,
                     const GOConversionSettings& settings) {
  // A device target counts unless it has as many components as RGB, so DeviceGray passes like
  // DeviceCMYK.
  const bool hasBlackPlate = target.IsDevice() && target.GetComponentCount() != GORGBValue::kCount;
  // These cheap tests come before any space or profile is built. A special space is turned away
  // even if it has four components, and equal spaces need no conversion that could spoil the
  // black.
  if (!settings.useEngine || !hasBlackPlate || source.As<GOSpecialColorSpace>() || source.IsEqual(target) ||
      source.GetComponentCount() != GOCMYKValue::kCount)
    return false;
  const std::unique_ptr<GCColorSpace> from = GOCreateGCColorSpace(&source), to = GOCreateGCColorSpace(&target);
  if (!from || !to) return false;
  // The profiles that the two calls return are dropped; only the record matters. It is filled in
  // the constructor's order, source before target, so that the link is sought in the same way.
  GCObjectColorRecord record;
  GOResolveConversionProfile(*from, settings.use, true, &record);
  GOResolveConversionProfile(*to, settings.use, false, &record);
  return !GCColorManipulation::Instance()->FindDeviceLink(record, static_cast<std::int32_t>(settings.use));
}

bool GOKeepsBlackInk(const GOColor& color, const GOColorSpaceResource& target, const GOConversionSettings& settings) {
  const std::span<const double> inks = color.View();
  // The count is tested first, because first(3) and inks[3] need four components. The zeros must
  // be exact: (0, 0, 0, 0.4) goes on to the test of the spaces, while (0.01, 0, 0, 1) and the
  // empty (0, 0, 0, 0) do not.
  return std::ssize(inks) == GOCMYKValue::kCount && std::ranges::count(inks.first(3), 0) == 3 && inks[3] > 0 &&
         GOKeepsBlackInk(*color.GetColorSpace(), target, settings);
}

bool GOGoesToBlackPlate(const GOColorSpaceResource& alternate, const GOColorSpaceResource& target) {
  // One component is not enough, as Separation and Indexed spaces have one, too; the space must
  // also be a device or CIE-based one.
  const bool isGray = alternate.GetComponentCount() == 1 && (alternate.IsDevice() || alternate.IsCIEBased());
  return isGray && target.GetFamily() == GOColorSpaceResource::kDeviceCMYK;
}

bool GOStaysOnAllPlates(const GOColorSpaceResource& space, const GOColorSpaceResource& target) {
  // Looking at the ultimate base lets a space built upon the All colorant count like that colorant
  // itself. The kinds must equal kGOAllColorant exactly, and a space without a base does not
  // count.
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  return target.GetComponentCount() == GOCMYKValue::kCount && base &&
         GOColorantNames::GetKinds(*base) == kGOAllColorant;
}

std::unique_ptr<GOColor> GOWithoutInks(const GOColor& color) {
  // The colour is first resolved to what it paints with; then process inks are tried by name, and
  // the base colour is the fallback. That can be null as well, so the result needs a test.
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  if (!painted) return nullptr;
  std::unique_ptr<GOColor> cmyk = painted->CreateCMYKFromProcessColorants();
  return cmyk ? std::move(cmyk) : painted->CreateBaseColor();
}
