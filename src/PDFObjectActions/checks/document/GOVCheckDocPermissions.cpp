/*
 * Serves nine permission checks with one class, each with its own number and texts from a row of
 * kVariants. The permission picks the row, and required_ decides whether documents that forbid or
 * that allow it are reported. FieldsChanged brings selector and finding in line with both, while
 * CreateMessages supplies the verb that goes into the finding. At the end, one check for each
 * permission is registered.
 */
#include "PDFObjectActions/checks/document/GOVCheckDocPermissions.h"

namespace {
namespace DocPermissions {

const GText kName{405000, "Check document permissions"};
const GText kAllows{4309478, "allows"};
const GText kForbids{4309479, "does not allow"};
// For old entries, whose readouts take the verb as %1, while the findings take it by the name
// AllowsOrNot.
const GText kOldAllows{4504, "allows"};
const GText kOldForbids{4505, "does not allow"};
constexpr std::int32_t kOldRequiredTag = 16;

// What differs between the permissions; the name of the check and the verbs are shared by them
// all.
struct Variant {
  std::int32_t id;
  GText description, finding, readout;
};
// From the first permission on.
const Variant kVariants[] = {
    {1155,
     {405001, "Check document print permissions"},
     {4301017, "Document security %AllowsOrNot% printing the document"},
     {301017, "Document security %1 printing the document"}},
    {3104,
     {405008, "Check document high resolution printing permissions"},
     {4308400, "Document security %AllowsOrNot% high resolution printing"},
     {308400, "Document security %1 high resolution printing"}},
    {3105,
     {405009, "Check document low resolution printing permissions"},
     {4308404, "Document security %AllowsOrNot% low resolution printing"},
     {308404, "Document security %1 low resolution printing"}},
    {1156,
     {405002, "Check document edit permission"},
     {4301018, "Document security %AllowsOrNot% editing the document"},
     {301018, "Document security %1 editing the document"}},
    {1157,
     {405003, "Check document copy permission"},
     {4301019, "Document security %AllowsOrNot% copying or extracting content"},
     {301019, "Document security %1 copying or extracting content"}},
    {1158,
     {405004, "Check document annotate permission"},
     {4301020, "Document security %AllowsOrNot% authoring form fields"},
     {301020, "Document security %1 authoring form fields"}},
    {3101,
     {405005, "Check document fill-in and sign permissions"},
     {4308401, "Document security %AllowsOrNot% fill-in and sign form fields"},
     {308401, "Document security %1 fill-in and sign form fields"}},
    {3102,
     {405006, "Check document accessibility permissions"},
     {4308403, "Document security %AllowsOrNot% accessibility"},
     {308403, "Document security %1 accessibility"}},
    {3103,
     {405007, "Check document assembly permissions"},
     {4308402, "Document security %AllowsOrNot% document assembly"},
     {308402, "Document security %1 document assembly"}},
};

// Counts rows from kPrint, so kVariants must keep the order of the permissions without gaps. The
// permission has to lie between kPrint, row 0, and kAssemble, row 8, as the index is used as it
// is.
const Variant& GetVariant(GOVCheckDocPermissions::Permission permission) {
  return kVariants[permission - GOVCheckDocPermissions::Permission::kPrint];
}

}  // namespace DocPermissions
}  // namespace

GOVCheckDocPermissions::GOVCheckDocPermissions(Permission permission, bool required)
    : GOVClass({.id = DocPermissions::GetVariant(permission).id,
                .name = DocPermissions::kName,
                .certify = GOVCertify::kSecurity,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      permission_(permission),
      required_(required) {
  Ready();
}

GString GOVCheckDocPermissions::GetDescription() const {
  return DocPermissions::GetVariant(permission_).description.ToString();
}

// Taken from the present permission, so the number follows it if Fields changes it after
// construction.
std::int32_t GOVCheckDocPermissions::VariantID() const { return DocPermissions::GetVariant(permission_).id; }

void GOVCheckDocPermissions::FieldsChanged() {
  SetSelector(std::make_unique<GOVSelectByDocPermissions>(permission_, required_));
  // The finding belongs to the permission and not to the class, so it must be set again together
  // with the selector.
  SetFinding(DocPermissions::GetVariant(permission_).finding);
}

void GOVCheckDocPermissions::CreateMessages() {
  // Says what was found and not what is wanted. With kCopy and required_ set, the finding reads
  // "Document security does not allow copying or extracting content".
  Constant("AllowsOrNot", required_ ? DocPermissions::kForbids : DocPermissions::kAllows);
}

void GOVCheckDocPermissions::InterpretEntry(GOVOldEntry& entry) {
  // Only the verb comes from the entry; the sentence around it comes from the permission of this
  // check. A stored true means that it was required, and so reads as "does not allow".
  const bool required = entry.GetBool(DocPermissions::kOldRequiredTag);
  entry.Put(DocPermissions::GetVariant(permission_)
                .readout.Format(required ? DocPermissions::kOldForbids : DocPermissions::kOldAllows));
}

const GOVRegistration<GOVCheckDocPermissions> kRegisterCheckDocPermissions([](auto add) {
  using Permission = GOVCheckDocPermissions::Permission;
  // Registered with required at its default, false. The order here differs from that of kVariants,
  // which does no harm, as rows are found by permission and not by place in this list.
  for (const Permission permission :
       {Permission::kPrint, Permission::kEdit, Permission::kCopy, Permission::kAnnotate, Permission::kFillForms,
        Permission::kAccessibility, Permission::kAssemble, Permission::kPrintHighQuality, Permission::kPrintLowQuality})
    add(permission);
});
