/*
 * Decides for each object which security handler applies, carries a change of passwords or rights
 * through a save, and answers the document's questions about encryption. LoadTrailerAndSecurity
 * sets up security_, which reading uses from then on. For a save, PrepareSaveSecurity works out
 * the new state, WriteEncryptDict puts it into the trailer, and CommitNewSecurity or
 * DropNewSecurity ends the change. In between, reading goes on with security_ while writing uses
 * newSecurity_, and a pending change without newSecurity_ means that the result is not encrypted.
 */
#include <algorithm>

#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/objects/GAExceptions.h"

// What is encrypted with which handler, on reading and on writing, and what the document's users may do.

namespace {

bool HasType(const GAObjectNativeImp& object, const GInternedName& type) {
  if (object.GetType() != kGAStream) return false;
  const GAObject value = const_cast<GAObjectNativeImp&>(object).AsStream()->GetDict().Get("Type"_name);
  return value.Is(kGAName) && GAName::FromObject(value).GetName() == type;
}

// A null is no entry, but a reference that leads nowhere is: the data behind it are encrypted all the same.
bool HasEncryptEntry(const GADict& trailer) {
  const GANativeValue* entry = GAGetNative(trailer).FindRaw("Encrypt"_name);
  return entry && !std::holds_alternative<std::monostate>(*entry);
}

GBuffer GetFirstID(const GAObject& id) {
  const GAObject first = id.Is(kGAArray) ? GAArray::FromObject(id).GetAt(0) : GAObject();
  return first.Is(kGAString) ? GBuffer(GAString::FromObject(first).GetBytes().View()) : GBuffer();
}

// Gives an empty object when the container is no dictionary, so that lookups can be nested without
// a check at each level.
GAObject GetMember(const GAObject& container, const GInternedName& key) {
  return container.Is(kGADict) ? GADict::FromObject(container).Get(key) : GAObject();
}

const GInternedName& MethodName(GACryptMethod method) {
  return method == kGACryptIdentity ? "Identity"_name : "StdCF"_name;
}

}  // namespace

void GANativeObjectFactory::LoadTrailerAndSecurity(const GBuffer& password) {
  if (!trailer_.IsValid()) {
    const GAObject trailer = xref_.GetTrailer();
    // Without a usable trailer an empty dictionary stands in, so later code needn't test for one.
    trailer_ = trailer.Is(kGADict) ? GADict::FromObject(trailer) : GADict(GetDoc());
    trailer_.GetImp()->AsNative()->SetLink(link_);
  }
  if (!HasEncryptEntry(trailer_)) return;
  GAEncryptParams params;
  try {
    // An Encrypt entry that isn't a proper dictionary ends in an error instead of letting the
    // document pass as unencrypted.
    GAStandardSecurity::ReadEncryptDict(GADict::FromObject(trailer_.Get("Encrypt"_name)), params);
  } catch (const GAExWrongObjectType&) {
    throw GAExLowLevel(GACode::kEncryptionTrailer);
  }
  security_ = std::make_unique<GAStandardSecurity>(params, GetFirstID(trailer_.Get("ID"_name)), password);
  // Encrypt and ID are needed to make the key, so they can't be encrypted with it. With "Encrypt 5
  // 0 R", 5 0 goes on the list, and so do the references inside that dictionary.
  clearObjects_.clear();
  for (const GInternedName* key : {&"Encrypt"_name, &"ID"_name}) {
    GAGetNative(trailer_).CollectReferences(*key, clearObjects_);
    if (GAObjectNativeImp* value = trailer_.Get(*key).GetImp()->AsNative()) value->CollectReferences(clearObjects_);
  }
}

bool GANativeObjectFactory::ShouldEncrypt(const GAObjectNativeImp& object, const GAStandardSecurity& security) {
  if (std::find(clearObjects_.begin(), clearObjects_.end(), object.GetRef()) != clearObjects_.end()) return false;
  if (object.GetType() != kGAStream) return true;
  if (HasType(object, "XRef"_name)) return false;
  // The flag counts for version 4 only: in version 2 metadata are encrypted whatever it says.
  if (security.GetParams().version != 4 || security.GetParams().encryptMetadata) return true;
  // The catalog's metadata may stand in the clear. The type comes first: this stream may be the one with the catalog.
  if (!HasType(object, "Metadata"_name)) return true;
  const GAObject root = trailer_.Get("Root"_name);
  if (!root.Is(kGADict)) return true;
  // Only the stream named by the catalog is left in the clear; metadata of a page or an image are
  // encrypted like other streams.
  const GAObjRef* stream = GAGetNative(root).FindReference("Metadata"_name);
  return !stream || stream->GetNumber() != object.GetRef().GetNumber();
}

const GAStandardSecurity* GANativeObjectFactory::GetSecurityFor(const GAObjectNativeImp& object) {
  return security_ && ShouldEncrypt(object, *security_) ? security_.get() : nullptr;
}

// Until a change is pending, objects are written with the handler they are read with.
const GAStandardSecurity* GANativeObjectFactory::GetWriteSecurity(const GAObjectNativeImp& object) {
  if (!securityChangePending_) return GetSecurityFor(object);
  return newSecurity_ && ShouldEncrypt(object, *newSecurity_) ? newSecurity_.get() : nullptr;
}

// For the passwords a null pointer means "keep", while an empty buffer means "take it away".
void GANativeObjectFactory::PrepareSaveSecurity(const GADocSaveParams& params) {
  securityChangePending_ = false;
  newSecurity_.reset();
  if (params.GetRemoveSecurity()) {
    // Removing security from a document that has none is no change.
    securityChangePending_ = security_ != nullptr;
    return;
  }
  const GBuffer* owner = params.GetOwnerPassword();
  const GBuffer* user = params.GetUserPassword();
  const GASecuritySettings* settings = params.GetSecuritySettings();
  if (!owner && !user && (!settings || settings->IsEmpty())) return;
  const GBuffer empty;
  if (!security_) {
    const GBuffer& newOwner = owner ? *owner : empty;
    const GBuffer& newUser = user ? *user : empty;
    // Settings alone don't encrypt: a document without security needs at least one password.
    if (newOwner.IsEmpty() && newUser.IsEmpty()) return;
    newSecurity_ = std::make_unique<GAStandardSecurity>(newUser, newOwner, GetFirstID(GetID()),
                                                        settings ? *settings : GASecuritySettings());
    securityChangePending_ = true;
    return;
  }
  const GBuffer* knownOwner = security_->GetOwnerPassword();
  const GBuffer* knownUser = security_->GetUserPassword();
  // Both old passwords must be known, because the one that isn't replaced is carried over.
  if (!knownOwner || !knownUser) throw GAExLowLevelNative(GACode::kPasswordRights);
  // If the owner password is empty already and the user password is now set to empty, nothing is
  // left to protect the document, and the encryption goes.
  if ((owner ? *owner : *knownOwner).IsEmpty() && (user ? *user : *knownUser).IsEmpty()) {
    securityChangePending_ = true;
    return;
  }
  // The change is made in a copy, since objects read during the save still need the old key.
  auto changed = std::make_unique<GAStandardSecurity>(*security_);
  changed->ChangeSecurity(user, owner, settings);
  newSecurity_ = std::move(changed);
  securityChangePending_ = true;
}

void GANativeObjectFactory::WriteEncryptDict() {
  if (!securityChangePending_) return;
  const GADict trailer = GetTrailer();
  // Kept for DropNewSecurity, and as the source of entries this code doesn't know.
  oldEncrypt_ = trailer.Get("Encrypt"_name);
  if (!newSecurity_) {
    trailer.Remove("Encrypt"_name);
    return;
  }
  const GADoc doc = GetDoc();
  const GAEncryptParams& params = newSecurity_->GetParams();
  // A new dictionary with the entries of the old one: a save that fails puts the old one back.
  const GADict dict(doc);
  if (oldEncrypt_.Is(kGADict)) {
    GADictIterator entries(GADict::FromObject(oldEncrypt_));
    GInternedName key;
    for (GAObject value; entries.Next(key, value);) {
      value.CopyIntoDoc(doc);
      dict.Put(key, value);
    }
  }
  dict.Put("Filter"_name, GAName(doc, params.filter));
  dict.Put("V"_name, GANumber(doc, params.version));
  // Bits here, but bytes in the crypt filter below: a key length of 5 gives 40 here and 5 there.
  dict.Put("Length"_name, GANumber(doc, params.keyLength * 8));
  dict.Put("R"_name, GANumber(doc, params.revision));
  dict.Put("P"_name, GANumber(doc, params.permissions));
  dict.Put("U"_name, GAString(doc, params.userValue));
  dict.Put("O"_name, GAString(doc, params.ownerValue));
  // These came along from the old dictionary and would contradict the new parameters, above all
  // when the version is no longer 4.
  for (const GInternedName* key : {&"EncryptMetadata"_name, &"StmF"_name, &"StrF"_name, &"CF"_name}) dict.Remove(*key);
  if (params.version == 4) {
    dict.Put("EncryptMetadata"_name, GABool(doc, params.encryptMetadata));
    if (params.streamMethod != kGACryptNone) dict.Put("StmF"_name, GAName(doc, MethodName(params.streamMethod)));
    if (params.stringMethod != kGACryptNone) dict.Put("StrF"_name, GAName(doc, MethodName(params.stringMethod)));
    const GADict filters(doc), standard(doc);
    if (params.filterMethod == kGACryptAES) standard.Put("CFM"_name, GAName(doc, "AESV2"_name));
    if (params.filterMethod == kGACryptRC4) standard.Put("CFM"_name, GAName(doc, "V2"_name));
    if (params.keyLength != 16) standard.Put("Length"_name, GANumber(doc, params.keyLength));
    // Where only attachments are encrypted, the document may open without a password.
    const bool isOpen = params.streamMethod < kGACryptRC4 && params.stringMethod < kGACryptRC4;
    const GAObject event = GetMember(GetMember(GetMember(oldEncrypt_, "CF"_name), "StdCF"_name), "AuthEvent"_name);
    if (isOpen && event.Is(kGAName)) standard.Put("AuthEvent"_name, GAName(doc, GAName::FromObject(event).GetName()));
    filters.Put("StdCF"_name, standard);
    dict.Put("CF"_name, filters);
  }
  trailer.Put("Encrypt"_name, dict);
}

void GANativeObjectFactory::CommitNewSecurity() {
  if (!securityChangePending_) return;
  GBuffer password;
  if (newSecurity_) {
    const GBuffer* owner = newSecurity_->GetOwnerPassword();
    const GBuffer* user = newSecurity_->GetUserPassword();
    // Checked before anything is altered, so an exception leaves the change pending. The owner
    // password is kept if it isn't empty, else the user's: with an empty owner and "abc" as user,
    // that is "abc".
    if (!owner || (owner->IsEmpty() && !user)) throw GAExLowLevelNative(GACode::kPasswordRights);
    password = GBuffer((owner->IsEmpty() ? *user : *owner).View());
  }
  doc_.SetKeptPassword(password);
  // After a removal this is null, and objects are no longer decrypted.
  security_ = std::move(newSecurity_);
  securityChangePending_ = false;
  oldEncrypt_.Reset();
}

// Undoes a save that failed. The trailer is touched only if there is an old entry to put back.
void GANativeObjectFactory::DropNewSecurity() {
  if (!securityChangePending_) return;
  if (oldEncrypt_.IsValid()) GetTrailer().Put("Encrypt"_name, oldEncrypt_);
  oldEncrypt_.Reset();
  newSecurity_.reset();
  securityChangePending_ = false;
}

// The document's questions.

bool GADocNativeImp::IsEncrypted() { return HasEncryptEntry(GetTrailer()); }

std::int32_t GADocNativeImp::GetEncryptionKind() {
  enum {
    kNone = 1,
    kOtherHandler = 2,
    kUnsupported = 4,
    kRC4Short = 8,
    kRC4Long = 16,
    kFilterRC4 = 32,
    kFilterAES = 64
  };
  const GAStandardSecurity* security = GetNativeFactory().GetSecurity();
  if (!security) return kNone;
  const GAEncryptParams& params = security->GetParams();
  if (!(params.filter == "Standard")) return kOtherHandler;
  const bool hasUsualKey = params.keyLength >= 5 && params.keyLength <= 16;
  if (params.version < 2) return kRC4Short;
  // Version 2 with revision 4 fails here and at the next test, and so ends as kUnsupported.
  if (params.version == 2 && (params.revision == 2 || params.revision == 3) && hasUsualKey) return kRC4Long;
  if (params.version == 3 && hasUsualKey) return kRC4Long;
  if (params.version != 4 || params.revision != 4) return kUnsupported;
  // One use of AES, for streams or for strings, is enough. Everything else of version 4 counts as
  // kFilterRC4, even if neither is encrypted.
  return params.streamMethod == kGACryptAES || params.stringMethod == kGACryptAES ? kFilterAES : kFilterRC4;
}

bool GADocNativeImp::GetSecurityFilterName(GBuffer& name) {
  const GAStandardSecurity* security = GetNativeFactory().GetSecurity();
  name = security ? GBuffer(security->GetParams().filter.View()) : GBuffer();
  return security != nullptr;
}

void GADocNativeImp::SetPassword(const GBuffer& password) { GetNativeFactory().ReloadSecurity(password); }

// Without a handler the bytes stay as they are. The list of clear objects isn't consulted: the
// caller must know whether the string is to be encrypted.
void GADocNativeImp::EncryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) {
  if (const GAStandardSecurity* security = GetNativeFactory().GetSecurity()) {
    security->EncryptString(bytes, number, generation);
  }
}
void GADocNativeImp::DecryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) {
  if (const GAStandardSecurity* security = GetNativeFactory().GetSecurity()) {
    security->DecryptString(bytes, number, generation);
  }
}

namespace {

// All of its 16 bits are set, so each test of the level in GetPermissions succeeds and nothing is
// restricted.
constexpr std::uint32_t kNoDocMDP = 65535;

// What a signature that detects modifications leaves allowed: 0 nothing, 2 forms, 3 annotations too.
std::uint32_t GetDocMDPLevel(const GADict& root) {
  const GAObject references = GetMember(GetMember(root.Get("Perms"_name), "DocMDP"_name), "Reference"_name);
  if (!references.Is(kGAArray)) return kNoDocMDP;
  GAArrayIterator members(GAArray::FromObject(references));
  for (GAObject member; members.Next(member);) {
    const GAObject method = GetMember(member, "TransformMethod"_name);
    if (!method.Is(kGAName) || !GAName::FromObject(method).EqualsCString("DocMDP")) continue;
    const GAObject level = GetMember(GetMember(member, "TransformParams"_name), "P"_name);
    // PDF's default for an absent P is 2. Of the numbers only 2 and 3 are passed on; a P of 1
    // gives 0.
    if (!level.Is(kGANumber)) return 2;
    const std::int32_t value = GANumber::FromObject(level).GetInteger();
    return value == 2 || value == 3 ? static_cast<std::uint32_t>(value) : 0;
  }
  return kNoDocMDP;
}

}  // namespace

std::uint32_t GADocNativeImp::GetPermissions() {
  const GAStandardSecurity* security = GetNativeFactory().GetSecurity();
  const std::int32_t word = security ? security->GetParams().permissions : 0;
  const std::int32_t revision = security ? security->GetParams().revision : 0;
  const std::uint32_t level = GetDocMDPLevel(GetRoot());
  // A right needs both the bit in the word and the signature's consent. Level 2 fails "level & 1"
  // but passes "level & 2", level 3 passes both, and level 0 fails all. Without security the word
  // is 0, and revision 0 marks that case.
  return ComputePermissions(revision, (word & 4) != 0, (revision == 0 || (word & 8) != 0) && level != 0,
                            (word & 16) != 0, (word & 32) != 0 && (level & 1) != 0,
                            (word & 256) != 0 && (level & 2) != 0, (word & 512) != 0, (word & 1024) != 0 && level != 0,
                            (word & 2048) != 0, !security || security->GetOwnerPassword() != nullptr);
}
