/*
 * Reads and changes an ICC-based colour space through the dictionary of its profile stream, which
 * is element 1 of the array. The component count comes from N; the alternate comes from the
 * Alternate entry, the profile's data or the count, in that order. Both are cached, and the
 * setters that can make them stale drop both. Ranges and default values are built afresh at each
 * call.
 */
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"

#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOICCProfileReader.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

// The space that a profile's data are for; damaged data tell none.
GOColorSpaceRef ReadProfileSpace(const GAStream& profile) {
  // Stays null when reading fails or when the reader has no case for the data's colour space.
  GOColorSpaceRef space;
  // A Lab space is made outside the document, which looking must not change.
  GTryReading([&] { space = GOICCProfileReader(profile.GetInStream(true)).CreateAlternateSpace(GAGetDefaultDoc()); });
  return space;
}

}  // namespace

GAStream GOICCSpace::GetProfileStream() const { return GetArray().GetStreamAt(1); }

std::int32_t GOICCSpace::GetComponentCount() const {
  if (count_) return *count_;
  const std::int32_t count = GOFailingAs(GOCode::kGetComponentCount,
                                         [&] { return GetProfileStream().GetDict().GetNumber("N"_name).GetInteger(); });
  // The test comes before the assignment, so a count that is refused is not cached and throws
  // again at the next call. 0 and 32 pass, -1 and 33 don't.
  if (count < 0 || count > kMaxComponents) throw GOSimpleException(GOCode::kGetComponentCount);
  return *(count_ = count);
}

void GOICCSpace::SetComponentCount(std::int32_t count) {
  GOFailingAs(GOCode::kSetComponentCount, [&] {
    const GADict dict = GetProfileStream().GetDict();
    dict.Put("N"_name, GANumber(dict.GetDoc(), count));
  });
  count_.reset();
  // The alternate may have been chosen by the old count, so it is dropped too.
  alternate_.Reset();
}

std::int32_t GOICCSpace::GetComponentRanges(GTable<GOColorRange>& ranges) const {
  return GOFailingAs(GOCode::kGetColorRange, [&] {
    // The base class fills in the usual ranges. They stay wherever the code below finds nothing
    // better.
    const std::int32_t count = GOCalibratedColorSpace::GetComponentRanges(ranges);
    const GAObject entry = GetProfileStream().GetDict().Get("Range"_name);
    if (!entry.Is(kGAArray)) {
      // Ghostscript states none for Lab, which the usual range does not fit.
      const GOColorSpaceRef alternate = count == GOLabValue::kCount ? GetAlternateSpace() : nullptr;
      if (alternate && alternate->GetFamily() == kLab) ranges = {{0, 100}, {-128, 127}, {-128, 127}};
      return count;
    }
    const GAArray ends = GAArray::FromObject(entry);
    // Range holds a minimum and a maximum for each component, so three components need six
    // numbers. A shorter array is passed over as a whole, and numbers beyond 2 * count are not
    // read. In [0 100 -128 127 -128 127] component 1 takes elements 2 and 3, which are -128 and
    // 127.
    if (ends.GetCount() < 2 * count) return count;
    for (std::int32_t i = 0; i < count; ++i) {
      ranges[i] = {ends.GetNumberAt(2 * i).GetDouble(), ends.GetNumberAt(2 * i + 1).GetDouble()};
    }
    return count;
  });
}

// Nothing read from Range is cached, so there is nothing to reset here.
void GOICCSpace::SetRange(const GTable<double>& minimaAndMaxima) {
  GOFailingAs(GOCode::kSetColorRange, [&] {
    const GADict dict = GetProfileStream().GetDict();
    dict.Put("Range"_name, GONewNumbers(dict.GetDoc(), minimaAndMaxima));
  });
}

std::unique_ptr<GOColorValue> GOICCSpace::CreateDefaultValue() const {
  return std::make_unique<GOColorNValue>(GetComponentCount());
}

GOColorSpaceRef GOICCSpace::GetAlternateSpace() const {
  if (alternate_) return alternate_;
  const GAStream profile = GetProfileStream();
  // An entry that is there decides the matter, even if it resolves to null; the profile's data are
  // not asked then. A null result leaves alternate_ empty, so the next call resolves it again.
  if (const GAObject named = profile.GetDict().Get("Alternate"_name); !named.IsNull()) {
    return alternate_ = ResolveLink(named);
  }
  alternate_ = ReadProfileSpace(profile);
  // The profile's space counts only if it agrees with N. An RGB profile in a stream whose N is 4
  // gives way to the device space with four components.
  if (!alternate_ || alternate_->GetComponentCount() != GetComponentCount())
    alternate_ = GOObjectFactory::GetInstance()->GetDeviceSpaceFor(GetComponentCount());
  if (!alternate_) throw GOSimpleException(GOCode::kNoICCAlternate);
  return alternate_;
}

std::unique_ptr<GInStream> GOICCSpace::OpenProfileStream() const {
  return GOFailingAs(GOCode::kGetICCProfile, [&] { return GetProfileStream().GetInStream(true); });
}

void GOICCSpace::SetProfileStream(GInStream& data) {
  GOFailingAs(GOCode::kSetICCProfile, [&] {
    const GADict dict = GOCopyDict(GetProfileStream().GetDict(), kGADirect);
    // These keys describe how the old bytes were encoded. The new data go in without filters, so
    // the old keys would have them decoded wrongly. N, Range and Alternate are carried over as
    // they are, so a profile with another number of components needs SetComponentCount as well.
    for (const GInternedName& key : {"Length"_name, "Filter"_name, "DecodeParms"_name}) dict.Remove(key);
    GetArray().SetAt(1, GAStream(dict.GetDoc(), dict, data, {}));
  });
  count_.reset();
  alternate_.Reset();
}
