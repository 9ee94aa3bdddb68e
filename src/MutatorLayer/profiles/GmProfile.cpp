/*
 * Builds, loads, versions, compares and copies a preflight profile that lives in a document's
 * dictionary. A new one gets its header and a Data dictionary; a stored one passes the checks of
 * header, date and lock before it is used. Versions below 3 keep extra entries in the header and
 * the description under another key. data_ is a handle to an entry of root_, so it has to be
 * fetched again when the entries of root_ are replaced.
 */
#include "MutatorLayer/profiles/GmProfile.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "MutatorLayer/profiles/GmCanonicalText.h"
#include "MutatorLayer/profiles/GmProfileFile.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Keeps a version from falling below itself when it is stored with five decimals.
constexpr double kProfileVersionMargin = 0.00004;

std::int32_t currentProfileMajor = 3, currentProfileMinor = 0;

}  // namespace

// Counts for profiles made afterwards, in the whole program; a major below 3 gives them the older
// header.
void GmProfile::SetCurrentVersion(std::int32_t major, std::int32_t minor) {
  currentProfileMajor = major;
  currentProfileMinor = minor;
}

GmProfile::GmProfile(const GADoc& doc) : GmMutator(GADict()) {
  GTry([&] {
    root_ = GADict(doc, kGAIndirect);
    WriteHeader(currentProfileMajor, currentProfileMinor);
  });
}

GmProfile::GmProfile(const GADict& stored) : GmMutator(stored) {
  if (!GTry([&] { Load(); })) valid_ = false;
}

GmProfile::~GmProfile() = default;

const GFileTypeRecord* GmProfile::GetFileType() const { return GFileTypeRegistry::FindByID(kGmProfileFileType); }

void GmProfile::WriteHeader(std::int32_t major, std::int32_t minor) {
  WriteCommonHeader("JobProfile"_name, major, minor);
  EnsureData();
  if (major < 3) {
    root_.Put("IDWithinDatabase"_name, GANumber(root_.GetDoc(), 0));
    root_.PutStringIfChanged("LastChanged"_name, FormatDate(GDateTime::Now()));
  }
  // Set before Touch, because SetLastChanged does nothing while valid_ is false.
  valid_ = true;
  Touch();
}

void GmProfile::EnsureData() {
  if (!root_.Get("Data"_name).Is(kGADict)) root_.Put("Data"_name, GADict(root_.GetDoc(), kGAIndirect));
  data_ = root_.GetDict("Data"_name);
}

void GmProfile::Load() {
  if (!HasCommonHeader("JobProfile"_name)) return;
  info_ = root_.GetDict("Info"_name);
  if (!info_.Get("LastChanged"_name).Is(kGAString)) return;
  GDateTime lastChanged = GDateTime::Now(), lastLocked = lastChanged;
  GetInfoDate("LastChanged"_name, lastChanged);
  EnsureData();

  // A program that knows no payload leaves it behind, and does not renew the second date.
  std::int32_t major, minor;
  // GetVersion would answer -1 here, since valid_ is not set yet.
  DecodeVersion(major, minor);
  GetInfoDate("LastChanged2"_name, lastLocked);
  // SetLastChanged gives both dates the same text in version 2, so an earlier second date means
  // that the payload is older than the rest.
  if (major == 2 && lastLocked.Compare(lastChanged) < 0) RemoveProtectedPayload();

  if (LoadLock()) FinishLoading(lastChanged);
}

double GmProfile::EncodeVersion(std::int32_t major, std::int32_t minor) const {
  // Version 3 with minor 1 becomes 3 + 0.001 + 0.00004 = 3.00104; DecodeVersion makes 3.00108 of
  // it and gets 3 and 1 back.
  return major + minor / 1000.0 + kProfileVersionMargin;
}

void GmProfile::DecodeVersion(std::int32_t& major, std::int32_t& minor) const {
  // The clamp keeps a damaged number within what the cast to 32 bits can take.
  const double version = std::clamp(root_.GetNumber("Version"_name).GetDouble(), -1e9, 1e9) + kProfileVersionMargin;
  major = static_cast<std::int32_t>(version + 0.001);
  minor = static_cast<std::int32_t>((version - major) * 1000 + 0.001);
}

void GmProfile::GetVersion(std::int32_t& major, std::int32_t& minor) const {
  major = minor = -1;
  if (valid_) DecodeVersion(major, minor);
}

const GInternedName& GmProfile::GetDescriptionKey() const {
  return GetMajorVersion() > 2 ? "Description"_name : "Creator"_name;
}

void GmProfile::SetLastChanged(const GDateTime& date) {
  if (!valid_) return;
  const GBuffer text = FormatDate(date);
  modified_ |= info_.PutStringIfChanged("LastChanged"_name, text);
  if (GetMajorVersion() == 2) modified_ |= info_.PutStringIfChanged("LastChanged2"_name, text);
}

bool GmProfile::CopyFrom(const GmProfile& other) {
  if (!valid_ || !other.valid_) return false;
  openedFiles_.clear();
  CopyEntriesFrom(other);
  // The copied entries may bring another Data dictionary, so the old handle no longer serves.
  data_ = root_.GetDict("Data"_name);
  Touch();
  return true;
}

// The dates are left out, so a stamp alone changes neither the digest nor the comparison. The
// order of the parts counts: changed, it gives other digests for the same profile.
GBuffer GmProfile::WriteContent(GmNumbers numbers) const {
  GBuffer all;
  for (const GString& text : {GetName(), GetAuthor(), GetCompany(), GetDescription()}) all.AppendView(text.ToUTF8());
  all.AppendBuffer(GBuffer::FromLong(lockState_));
  all.AppendBuffer(verifier_);
  all.AppendBuffer(GBuffer::FromLong(GetMajorVersion()));
  all.AppendBuffer(GBuffer::FromLong(GetMinorVersion()));
  if (valid_) GmWriteCanonicalText(data_, all, numbers);
  return all;
}

void GmProfile::ComputeDigest(GBuffer& out) const { GMD5HexDigest(WriteContent(GmNumbers::kWhole), out); }

bool GmProfile::HasContentOf(const GmProfile& other) const {
  return WriteContent(GmNumbers::kWithFraction) == other.WriteContent(GmNumbers::kWithFraction);
}

bool GmProfile::WriteUnlockedCopy(const GPathName& path) {
  GmProfileFile file(path, true);
  if (!file.IsWritable() || !file.GetProfile()->CopyFrom(*this)) return false;
  // CopyFrom brought the lock along, and Save would store a locked profile as an encrypted
  // payload.
  file.GetProfile()->SetLockState(0);
  return file.Save();
}

bool GmProfile::ReadUnlockedCopy(const GPathName& path) {
  const GmProfileFile file(path, false);
  return file.IsWritable() && CopyFrom(*file.GetProfile());
}

void GmProfile::RemoveContent() {
  openedFiles_.clear();
  data_.RemoveAll();
}
