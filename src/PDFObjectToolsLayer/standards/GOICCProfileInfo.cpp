/*
 * Takes the identifying data out of an ICC profile and moves it to and from numbered settings. The
 * profile may come directly, from a stream or from a colour, and the same constructor reads it in
 * each case. ReadSettings and WriteSettings must go through the fields in the same order, since a
 * tag is just the first one plus a position.
 */
#include "PDFObjectToolsLayer/standards/GOICCProfileInfo.h"

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace GOPDFXSupport {

ICCProfileInfo::ICCProfileInfo(const GCICCProfileRef& profile) {
  // The defaults remain, so IsSet answers false.
  if (!profile) return;
  isSet = profile->IsValid();
  colorSpace = profile->GetColorSpace();
  deviceClass = profile->GetDeviceClass();
  profileID = profile->GetProfileID(true);
  version = profile->GetVersion();
  majorVersion = profile->GetMajorVersion();
  name = profile->GetDescription();
  dataHash = profile->GetDataHash();
  checkSum = profile->GetMD5();
  hasA2B1 = profile->HasTag(GCSignature("A2B1"));
}

ICCProfileInfo ICCProfileInfo::FromStream(const GAStream& stream) {
  return ICCProfileInfo(GOICC2GCICCSpaceMap::Instance().Lookup(stream));
}

// A colour outside an ICCBased space clears what was set before.
void ICCProfileInfo::SetFromColor(const GOColor& color) { SetFromProfile(GetICCProfileOfColor(color)); }

void ICCProfileInfo::ReadSettings(const GSettingsStore& store, std::int32_t firstTag) {
  *this = ICCProfileInfo();
  std::int32_t tag = firstTag;
  // The store takes signed numbers, and the casts keep the bits: a hash of 4294967294 is stored as
  // -2 and comes back unchanged. Each call also moves the shared tag on.
  const auto readWord = [&] {
    std::int32_t word = 0;
    store.GetLong(tag++, word);
    return static_cast<std::uint32_t>(word);
  };
  store.GetBool(tag++, isSet);
  store.GetLong(tag++, colorSpace);
  deviceClass = readWord();
  store.GetBytes(tag++, profileID);
  version = readWord();
  store.GetLong(tag++, majorVersion);
  store.GetString(tag++, name);
  dataHash = readWord();
  store.GetBytes(tag++, checkSum);
  store.GetBool(tag, hasA2B1);
}

// With a first tag of 100, the name is at 106 and hasA2B1 at 109. The comparison covers every
// field, so a new one has to be stored and read here too.
void ICCProfileInfo::WriteSettings(GSettingsStore& store, std::int32_t firstTag) const {
  std::int32_t tag = firstTag;
  store.SetBool(tag++, isSet);
  store.SetLong(tag++, colorSpace);
  store.SetLong(tag++, static_cast<std::int32_t>(deviceClass));
  store.SetBytes(tag++, profileID, true);
  store.SetLong(tag++, static_cast<std::int32_t>(version));
  store.SetLong(tag++, majorVersion);
  store.SetString(tag++, name);
  store.SetLong(tag++, static_cast<std::int32_t>(dataHash));
  store.SetBytes(tag++, checkSum, true);
  store.SetBool(tag, hasA2B1);
}

GCICCProfileRef GetICCProfileOfColor(const GOColor& color) {
  const GOColorSpaceRef& space = color.GetColorSpace();
  return space && space->GetFamily() == GOColorSpaceResource::kICCBased ? GOICCBasedProfile(*space) : GCICCProfileRef();
}

}  // namespace GOPDFXSupport
