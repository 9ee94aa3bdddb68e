/*
 * Judges a document by its encryption and by the permissions that it grants. Both Judge methods
 * turn their setting into a bit mask, test it against what the document reports and compare the
 * outcome with the wanted state. They do so in opposite senses: encryption selects when the
 * outcome equals mustBe_, a permission when it differs from expected_.
 */
#include "PDFObjectActions/selectors/document/GOVSelectByDocSecurity.h"

#include "PDFObjectLayer/document/GODocument.h"

namespace {

// The answers of GADoc::GetEncryptionKind.
constexpr std::int32_t kUnencryptedKind = 1, kOtherHandlerKind = 2, kUnknownKind = 4, kRC4With40BitsKind = 8,
                       kRC4Kind = 16, kRC4FilterKind = 32, kAESKind = 64;

// The result is a mask, as a type may cover several kinds: kNoneOrAcrobat5 gives 1 | 16 = 17,
// which a document of kind 16 meets.
std::int32_t GetKindsOf(GOVSelectByDocEncryption::Type type) {
  switch (type) {
    case GOVSelectByDocEncryption::kNone:
      return kUnencryptedKind;
    case GOVSelectByDocEncryption::kAcrobat4:
      return kRC4With40BitsKind;
    case GOVSelectByDocEncryption::kAcrobat5:
      return kRC4Kind;
    case GOVSelectByDocEncryption::kOtherHandler:
      return kOtherHandlerKind;
    case GOVSelectByDocEncryption::kNoneOrAcrobat4:
      return kUnencryptedKind | kRC4With40BitsKind;
    case GOVSelectByDocEncryption::kNoneOrAcrobat5:
      return kUnencryptedKind | kRC4Kind;
    case GOVSelectByDocEncryption::kNoneOrStandard:
      // Leaves out just the other handlers and the unknown kind.
      return kUnencryptedKind | kRC4With40BitsKind | kRC4Kind | kRC4FilterKind | kAESKind;
    case GOVSelectByDocEncryption::kUnknownStandard:
      return kUnknownKind;
    case GOVSelectByDocEncryption::kAcrobat6:
      return kRC4FilterKind;
    case GOVSelectByDocEncryption::kNoneOrAcrobat6:
      return kUnencryptedKind | kRC4FilterKind;
    case GOVSelectByDocEncryption::kAcrobat7:
      return kAESKind;
    case GOVSelectByDocEncryption::kNoneOrAcrobat7:
      return kUnencryptedKind | kAESKind;
  }
  // A value outside the enum is treated like kNone.
  return kUnencryptedKind;
}

// Bits of GADoc::GetPermissions, any of which grants the permission.
std::uint32_t GetBitsOf(GOVSelectByDocPermissions::Permission permission) {
  switch (permission) {
    case GOVSelectByDocPermissions::kPrint:
      return 1 | 2;
    case GOVSelectByDocPermissions::kPrintHighQuality:
      return 2;
    case GOVSelectByDocPermissions::kPrintLowQuality:
      return 1;
    case GOVSelectByDocPermissions::kEdit:
      return 4;
    case GOVSelectByDocPermissions::kCopy:
      return 128;
    case GOVSelectByDocPermissions::kAnnotate:
      return 8;
    case GOVSelectByDocPermissions::kFillForms:
      return 16;
    case GOVSelectByDocPermissions::kAccessibility:
      return 64;
    case GOVSelectByDocPermissions::kAssemble:
      return 32;
  }
  // With no bit to test, an unlisted permission counts as not granted.
  return 0;
}

}  // namespace

bool GOVSelectByDocEncryption::Judge(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  bool matches = (doc.GetEncryptionKind() & GetKindsOf(type_)) != 0;
  // Only kOtherHandler looks at the name. A name that cannot be obtained is a mismatch, which
  // selects the document if mustBe_ is false.
  if (matches && type_ == kOtherHandler && !handler_.IsEmpty()) {
    GBuffer name;
    matches = doc.GetSecurityFilterName(name) && name == handler_;
  }
  return matches == mustBe_;
}

bool GOVSelectByDocPermissions::Judge(GODocument& document) {
  // With expected_ true, a document that lacks the permission gives false != true and is selected.
  return ((document.GetGADocRef().GetPermissions() & GetBitsOf(permission_)) != 0) != expected_;
}
