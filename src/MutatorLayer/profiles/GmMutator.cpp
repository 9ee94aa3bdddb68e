#include "MutatorLayer/profiles/GmMutator.h"

#include <cstdio>

#include "BasicFrameworkCoreLayer/codecs/GCipherStream.h"
#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GEncoding.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr const char* kUnlockedCopyPattern = "tmpDecryptedMutator_XXXXXXX.tmp";

// Without a key the bytes stay as they are.
GBuffer ApplyRC4(const GBuffer& bytes, const GBuffer& key) {
  if (key.IsEmpty()) return bytes;
  GMemoryInStream plain(bytes);
  GRC4EnDeCrypt cipher(plain, key);
  GBuffer result;
  GInStreamReadAll(cipher, result);
  return result;
}

GBuffer MakeVerifier(const GBuffer& password) { return ApplyRC4(password, password); }

GBuffer MakeCheckValue(std::int32_t lockState, const GBuffer& verifier, const GBuffer& payload) {
  GBuffer all = GBuffer::FromLong(lockState), digest;
  all.AppendBuffer(verifier);
  all.AppendBuffer(payload);
  GMD5Digest(all, digest);
  return digest;
}

// While it lives a payload is being opened, which must not hold another.
class OpeningPayload : GNonCopyable {
 public:
  OpeningPayload() { isActive = true; }
  ~OpeningPayload() { isActive = false; }
  static inline bool isActive = false;
};

}  // namespace

void GmMutator::Touch() {
  SetLastChanged(GDateTime::Now());
  modified_ = true;
}

bool GmMutator::GetLastChanged(GDateTime& date) const { return valid_ && GetInfoDate("LastChanged"_name, date); }

bool GmMutator::GetInfoDate(const GInternedName& key, GDateTime& date) const {
  GString text;
  return GADictGetText(info_, key, text) && date.FromPDFString(GBuffer(text.ToUTF8())) != 0;
}

GBuffer GmMutator::FormatDate(const GDateTime& date) {
  char text[80];
  std::snprintf(text, sizeof text, "D:%04d%02d%02d%02d%02d%02dZ", date.GetYear(), date.GetMonth(), date.GetDay(),
                date.GetHour(), date.GetMinute(), date.GetSecond());
  return GBuffer(text);
}

GString GmMutator::GetInfoText(const GInternedName& key) const {
  GString text;
  if (valid_) GADictGetText(info_, key, text);
  return text;
}

void GmMutator::SetInfoText(const GInternedName& key, const GString& text) {
  if (valid_ && (GADictSetText(info_, key, text) || GetMutatorKind() == kActionList)) Touch();
}

const GInternedName& GmMutator::GetDescriptionKey() const { return "Description"_name; }

GString GmMutator::GetName() const { return GetInfoText("Name"_name); }
void GmMutator::SetName(const GString& name) { SetInfoText("Name"_name, name); }
GString GmMutator::GetAuthor() const { return GetInfoText("Author"_name); }
void GmMutator::SetAuthor(const GString& author) { SetInfoText("Author"_name, author); }
GString GmMutator::GetCompany() const { return GetInfoText("Company"_name); }
void GmMutator::SetCompany(const GString& company) { SetInfoText("Company"_name, company); }
GString GmMutator::GetDescription() const { return GetInfoText(GetDescriptionKey()); }
void GmMutator::SetDescription(const GString& description) { SetInfoText(GetDescriptionKey(), description); }

void GmMutator::SetVersion(std::int32_t major, std::int32_t minor) {
  if (!valid_ || (major == GetMajorVersion() && minor == GetMinorVersion())) return;
  root_.Put("Version"_name, GANumber(root_.GetDoc(), EncodeVersion(major, minor)));
  Touch();
}

std::int32_t GmMutator::GetMajorVersion() const {
  std::int32_t major, minor;
  GetVersion(major, minor);
  return major;
}

std::int32_t GmMutator::GetMinorVersion() const {
  std::int32_t major, minor;
  GetVersion(major, minor);
  return minor;
}

void GmMutator::SetLockState(std::int32_t state) {
  lockState_ = state;
  Touch();
}

void GmMutator::SetPassword(const GBuffer& password) {
  if (!password.IsEmpty() || GetMutatorKind() == kProfile) verifier_ = MakeVerifier(password);
  Touch();
}

bool GmMutator::CheckPassword(const GBuffer& password) const {
  if (!IsLocked()) return true;
  if (password.IsEmpty() && GetMutatorKind() == kProfile) return false;
  return MakeVerifier(password) == verifier_;
}

bool GmMutator::HasProtectedPayload() const {
  return root_.IsValid() && root_.Get("Elm"_name).Is(kGANumber) && root_.Get("Epw"_name).Is(kGAStream) &&
         root_.Get("Eal"_name).Is(kGAStream) && root_.Get("Emd5"_name).Is(kGAStream);
}

bool GmMutator::StoreProtectedPayload() {
  if (verifier_.IsEmpty()) return false;  // such a lock could never be read again
  const GADoc doc = root_.GetDoc();
  GAStream verifier, payload, checkValue;
  GTry([&] {
    const GfmTemporaryFile unlocked(kUnlockedCopyPattern);
    if (!WriteUnlockedCopy(unlocked.GetPath())) return;
    const GBuffer encrypted = ApplyRC4(GfmReadFile(unlocked.GetPath()), verifier_);
    verifier = GANewStreamFromBuffer(verifier_, doc);
    payload = GANewStreamFromBuffer(encrypted, doc);
    checkValue = GANewStreamFromBuffer(MakeCheckValue(lockState_, verifier_, encrypted), doc);
  });
  if (!checkValue.IsValid()) return false;
  RemoveContent();
  root_.Put("Elm"_name, GANumber(doc, static_cast<std::uint32_t>(lockState_)));
  root_.Put("Epw"_name, verifier);
  root_.Put("Eal"_name, payload);
  root_.Put("Emd5"_name, checkValue);
  return true;
}

bool GmMutator::LoadProtectedPayload() {
  GBuffer verifier, payload, checkValue;
  if (OpeningPayload::isActive || !GADictGetStreamData(root_, "Epw"_name, verifier) || verifier.IsEmpty() ||
      !GADictGetStreamData(root_, "Eal"_name, payload) || !GADictGetStreamData(root_, "Emd5"_name, checkValue) ||
      checkValue != MakeCheckValue(lockState_, verifier, payload)) {
    return false;
  }
  const GfmTemporaryFile unlocked(kUnlockedCopyPattern);
  unlocked.Write(ApplyRC4(payload, verifier));

  const OpeningPayload opening;
  const std::int32_t lockState = lockState_;
  bool copied = false;
  valid_ = true;  // only a valid one takes a copy
  GTry([&] { copied = ReadUnlockedCopy(unlocked.GetPath()); });
  valid_ = false;
  lockState_ = lockState;
  verifier_ = verifier;
  return copied;
}

void GmMutator::RemoveProtectedPayload() {
  for (const GInternedName& key : {"Elm"_name, "Epw"_name, "Eal"_name, "Emd5"_name}) root_.Remove(key);
}

bool GmMutator::LoadLock() {
  if (const GAObject state = root_.Get("Elm"_name); !state.IsNull()) {
    if (!state.Is(kGANumber)) return false;
    lockState_ = static_cast<std::int32_t>(GANumber::FromObject(state).GetInt64());  // it is written without a sign
    if (IsLocked() && !LoadProtectedPayload()) return false;
  }
  MigrateOldPassword();
  return true;
}

void GmMutator::MigrateOldPassword() {
  if (bool locked = false; !GADictGetBool(info_, "LockState"_name, locked) || !locked) return;
  if (GString password; GADictGetText(info_, "Password"_name, password) && !password.IsEmpty()) {
    verifier_ = MakeVerifier(password.ToBuffer(GEncoding::GetDefault()));
    lockState_ = 1;
  }
  GADictSetText(info_, "Password"_name, GString());
  GADictSetBool(info_, "LockState"_name, false);
}

void GmMutator::FinishLoading(const GDateTime& lastChanged) {
  valid_ = true;
  if (modified_) SetLastChanged(lastChanged);
  modified_ = false;
}

void GmMutator::WriteCommonHeader(const GInternedName& type, std::int32_t major, std::int32_t minor) {
  const GADoc doc = root_.GetDoc();
  root_.RemoveAll();
  root_.Put("Type"_name, GAName(doc, type));
  root_.Put("Creator"_name, GAName(doc, "Lumarin"_name));
  root_.Put("Version"_name, GANumber(doc, EncodeVersion(major, minor)));
  info_ = GADict(doc, kGAIndirect);
  root_.Put("Info"_name, info_);
}

bool GmMutator::HasCommonHeader(const GInternedName& type) const {
  return root_.IsValid() && GAIsName(root_.Get("Type"_name), type) &&
         GAIsName(root_.Get("Creator"_name), "Lumarin"_name) && root_.Get("Version"_name).Is(kGANumber) &&
         root_.Get("Info"_name).Is(kGADict);
}

void GmMutator::CopyEntriesFrom(const GmMutator& other) {
  GADeepCloneStrategy strategy;
  GACopyDictEntries(other.root_, root_, strategy);
  info_ = root_.GetDict("Info"_name);
  lockState_ = other.lockState_;
  verifier_ = other.verifier_;
}
