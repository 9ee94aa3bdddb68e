/*
 * Walks the Perms dictionary of the catalog and compares its keys with the bits in allowed_. If
 * the dictionary itself is not allowed, one finding ends the check; otherwise each key that is not
 * allowed gets its own. Only an allowed DocMDP leads on to CheckSignature, which looks for digest
 * keys in the signature's references.
 */
#include "PDFObjectActions/checks/document/GOVCheckAccessControl.h"

#include "PDFObjectLayer/document/GODocument.h"

namespace {

constexpr std::uint32_t kAccessEntries =
    GOVCheckAccessControl::kDocMDP | GOVCheckAccessControl::kUR | GOVCheckAccessControl::kUR3;
constexpr std::uint32_t kAccessDigests =
    GOVCheckAccessControl::kDigestLocation | GOVCheckAccessControl::kDigestMethod | GOVCheckAccessControl::kDigestValue;

std::uint32_t AccessBitOf(const GInternedName& key) {
  if (key == "DocMDP"_name) return GOVCheckAccessControl::kDocMDP;
  if (key == "UR"_name) return GOVCheckAccessControl::kUR;
  if (key == "UR3"_name) return GOVCheckAccessControl::kUR3;
  if (key == "DigestLocation"_name) return GOVCheckAccessControl::kDigestLocation;
  if (key == "DigestMethod"_name) return GOVCheckAccessControl::kDigestMethod;
  if (key == "DigestValue"_name) return GOVCheckAccessControl::kDigestValue;
  return 0;
}

}  // namespace

GOVCheckAccessControl::GOVCheckAccessControl(std::uint32_t allowed)
    : GOVClass({.id = 4388,
                .name = kName,
                .certify = GOVCertify::kSecurity,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      allowed_(allowed) {
  Ready();
}

void GOVCheckAccessControl::CheckDocument(GODocument& document) {
  const GAObject permissions = document.GetGADocRef().GetRoot().Get("Perms"_name);
  if (!permissions.Is(kGADict)) return;
  if ((allowed_ & kPermissions) == 0) {
    Finding(kNoPermissions);
    return;
  }
  GADictIterator entries(GADict::FromObject(permissions));
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    // In PDF an entry that is null counts as absent.
    if (value.IsNull()) continue;
    // The mask turns digest keys into 0 here, like unknown ones, and 0 fails the next test
    // whatever is allowed: DigestValue right in this dictionary is reported even if kDigestValue
    // is set.
    const std::uint32_t bit = AccessBitOf(key) & kAccessEntries;
    if ((allowed_ & bit) == 0) {
      SeparateFinding(kNoKey).Value("Key", key);
    } else if (bit == kDocMDP && value.Is(kGADict)) {
      CheckSignature(GADict::FromObject(value));
    }
  }
}

void GOVCheckAccessControl::CheckSignature(const GADict& signature) {
  const GAObject references = signature.Get("Reference"_name);
  if (!references.Is(kGAArray)) return;
  GAArrayIterator each(GAArray::FromObject(references));
  for (GAObject reference; each.Next(reference);) {
    if (!reference.Is(kGADict)) continue;
    GADictIterator keys(GADict::FromObject(reference));
    for (GInternedName key; keys.NextKey(key);) {
      // Here 0 means the opposite: other keys, such as TransformMethod, belong in a reference and
      // are passed over.
      const std::uint32_t bit = AccessBitOf(key) & kAccessDigests;
      if (bit != 0 && (allowed_ & bit) == 0) SeparateFinding(kNoDigest).Value("Key", key);
    }
  }
}

const GOVRegistration<GOVCheckAccessControl> kRegisterCheckAccessControl;
