/*
 * Accepts findings on selected objects, or takes that back, by switching whether a record's
 * findings on an object are logged. In both actions CreateMessages must run first, since it brings
 * the item's configuration into the current database and keeps the pointer that InformObject then
 * uses for each object. The update configuration set on the sign-off's own record is the link
 * between the two: taking back follows it to the findings that were accepted.
 */
#include "PDFObjectActions/informs/document/GOVSignOffSelectedObjects.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/records/GrRecord.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"

namespace {
namespace SignOff {

const GText kSignedOff{4310620, "Signed off"};
const GText kUnsignedOff{4310621, "Unsigned off"};
const GText kDescription{4310622, "Signed-off on '%1'. Reason: %2"};
const GText kFinding{4310528, "Signed off on \"%[]SignOffErrorString%\". Reason: %[]SignOffReason%"};

GOVIdentity MakeCard(const GText& name, const GText& finding) {
  return {.name = name,
          .finding = finding,
          .certify = GOVCertify::kVeltracePDF,
          .kinds = GOVKinds::kAllContents | GOVKinds::kClippingObjects,
          .category = GrCategory::kSignOff};
}

}  // namespace SignOff
}  // namespace

GOVSignOffBase::GOVSignOffBase(const GOVIdentity& card) : GOVDefaultInform(card) { EnableLogging(true); }

void GOVSignOffBase::SetCurrentObjectLogged(GrRecordConfiguration* record, bool logged) {
  if (!record) return;
  // GetSliceRecord takes no argument, so the scope has to be open before it is called. If it gives
  // null, nothing is changed.
  const ScopeRecord scope(*this, record);
  if (GrRecord* findings = GetSliceRecord()) findings->SetObjectLogged(MakeObjectID(), logged);
}

void GOVSignOffBase::NoteChange() {
  if (GODocument* document = GOContextStack::GetCurrentDocument()) document->GetGADocRef().SetModified(true);
  GOVChangeLogger::GetCurrent().LogSignOff(*this);
}

GOVSignOffSelectedObjects::GOVSignOffSelectedObjects(const GrReportItem& item, std::int32_t instance,
                                                     const GString& reason)
    : GOVClass(SignOff::MakeCard(SignOff::kSignedOff, SignOff::kFinding)),
      item_(item.GetConfiguration()),
      errors_(item.FormatText(instance)),
      reason_(reason) {}

GString GOVSignOffSelectedObjects::GetDescription() const { return SignOff::kDescription.Format(errors_, reason_); }

void GOVSignOffSelectedObjects::CreateMessages() {
  *accepted_ = nullptr;
  // accepted_ is null until the import below; if there is no record it stays so, and
  // SetCurrentObjectLogged then does nothing.
  GrRecordConfiguration* record = Message().GetRecord();
  if (!record) return;
  GrRecordStore& store = GrReportDatabase::Current()->GetRecordStore();
  *accepted_ = store.ImportConfiguration(&item_);
  // GOVUnSignOffSelectedObjects reads this link back through GetUpdateConfiguration.
  record->SetUpdateConfiguration(*accepted_);
  store.Reindex();
}

void GOVSignOffSelectedObjects::InformObject(GOObject&) {
  SetCurrentObjectLogged(*accepted_, false);
  Finding().Value("SignOffErrorString", errors_).Value("SignOffReason", reason_);
  NoteChange();
}

GOVUnSignOffSelectedObjects::GOVUnSignOffSelectedObjects(const GrReportItem& signOff)
    : GOVClass(SignOff::MakeCard(SignOff::kUnsignedOff, {})), item_(signOff.GetConfiguration()) {}

void GOVUnSignOffSelectedObjects::CreateMessages() {
  GrReportDatabase* database = GrReportDatabase::Current();
  *signOff_ = database ? database->GetRecordStore().ImportConfiguration(&item_) : nullptr;
}

void GOVUnSignOffSelectedObjects::InformObject(GOObject&) {
  // The accepted finding counts again, and the sign-off itself stops counting. The test is needed
  // for the dereference here; the next call copes with null by itself.
  if (*signOff_) SetCurrentObjectLogged((*signOff_)->GetUpdateConfiguration(), true);
  SetCurrentObjectLogged(*signOff_, false);
  NoteChange();
}
