/*
 * Keeps the profile of each ICC stream that was asked for, and makes gray, RGB, CMYK or Lab spaces
 * from it. The kind of space follows from what the profile says of itself, not from the component
 * count of the PDF space, which is why the two can disagree. Lasting failures are stored as an
 * invalid profile and not read again; passing ones are thrown on and leave no entry, so the next
 * lookup tries once more.
 */
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"

#include <algorithm>
#include <iterator>

#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "colour/GCICCProfileCache.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADocMessages.h"

GOICC2GCICCSpaceMap& GOICC2GCICCSpaceMap::Instance() {
  // The constructor is private, so std::make_unique can't reach it and the object is made with
  // `new` here.
  return GOKeptUntilStop<GOICC2GCICCSpaceMap>(
      [] { return std::unique_ptr<GOICC2GCICCSpaceMap>(new GOICC2GCICCSpaceMap); });
}

GOICC2GCICCSpaceMap::GOICC2GCICCSpaceMap() { Subscribe(kGAStateGoes); }

void GOICC2GCICCSpaceMap::Receive(std::intptr_t, const GADoc& doc) {
  // Entries of other documents stay, so their profiles need not be read again.
  std::erase_if(profiles_, [&](const auto& entry) { return entry.first.GetDoc() == doc; });
}

namespace {

// Data that can't be decoded are no profile, like those that hold none or lie in another file that is missing. A file
// that can't be read for a moment says nothing of them.
GCICCProfileRef ReadProfile(const GAStream& stream) {
  constexpr std::int32_t kOthers[] = {GErrorCode::kReadFailed, GMemoryException::kCode, GAbortException::kCode};
  try {
    return GCICCProfileCache::Instance()->GetProfile(*stream.GetInStream(true));
  } catch (const PUNIXSystemException& failure) {
    if (failure.IsPassing()) throw;
  } catch (const GException& failure) {
    if (std::ranges::find(kOthers, failure.GetCode()) != std::end(kOthers)) throw;
  }
  // An invalid profile in place of null lets callers such as GOICCBasedFamilyCode use the result
  // without a check.
  return GMakeShared<GCICCProfile>();
}

}  // namespace

GCICCProfileRef GOICC2GCICCSpaceMap::Lookup(const GAStream& stream) {
  if (const auto known = profiles_.find(stream); known != profiles_.end()) return known->second;
  // ReadProfile runs before anything is inserted, so an exception from it leaves the map as it
  // was.
  return profiles_.emplace(stream, ReadProfile(stream)).first->second;
}

GCICCProfileRef GOICC2GCICCSpaceMap::LookupForColorSpace(const GOColorSpaceResource& space) {
  // An ICCBased space is an array of its name and its stream, which therefore has index 1.
  return Lookup(space.GetArray().GetStreamAt(1));
}

std::unique_ptr<GCICCBased> GOICC2GCICCSpaceMap::GetICCSpace(const GOColorSpaceResource& space) {
  return CreateICCSpace(LookupForColorSpace(space));
}

std::unique_ptr<GCICCBased> GOICC2GCICCSpaceMap::CreateICCSpace(const GCICCProfileRef& profile) {
  // A null profile is treated like one of an unsupported kind: 0 leads to the default case.
  switch (profile ? profile->GetColorSpace() : 0) {
    case kGCGray:
      return std::make_unique<GCICCBasedGray>(profile);
    case kGCRGB:
      return std::make_unique<GCICCBasedRGB>(profile);
    case kGCCMYK:
      return std::make_unique<GCICCBasedCMYK>(profile);
    case kGCLab:
      return std::make_unique<GCICCBasedLab>(profile);
    default:
      return nullptr;
  }
}

GOColorSpaceResource::ColorSpaceType GOICCProfileFamily(const GCICCProfile& profile) {
  switch (profile.GetColorSpace()) {
    case kGCGray:
      return GOColorSpaceResource::kDeviceGray;
    case kGCRGB:
      return GOColorSpaceResource::kDeviceRGB;
    case kGCCMYK:
      return GOColorSpaceResource::kDeviceCMYK;
    case kGCLab:
      return GOColorSpaceResource::kLab;
    default:
      return GOColorSpaceResource::kNoFamily;
  }
}

GCICCProfileRef GOICCBasedProfile(const GOColorSpaceResource& space) {
  return GOICC2GCICCSpaceMap::Instance().LookupForColorSpace(space);
}

GOColorSpaceResource::ColorSpaceType GOICCBasedFamilyCode(const GOColorSpaceResource& space) {
  return GOICCProfileFamily(*GOICCBasedProfile(space));
}

bool GOHasMisfitProfile(const GOColorSpaceResource& space) {
  const std::unique_ptr<GCICCBased> described = GOICC2GCICCSpaceMap::Instance().GetICCSpace(space);
  // An RGB profile under colours of one component gives 3 against 1, so true. Where no space can
  // be made the answer is false, while GOIsTakenForDevice counts that case as true.
  return described && described->GetComponentCount() != space.GetComponentCount();
}
