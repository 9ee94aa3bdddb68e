/*
 * Adds visitors to whichever target the object has: the table when there is one, else the list.
 * The named steps are short chains that all go through Add, and each returns the object so that
 * calls can be strung together. Without a table, list_ must be set.
 */
#include "PDFObjectActions/support/GOVScopes.h"

#include "PDFObjectActions/selectors/pages/GOVSelectPageIfObjSel.h"
#include "PDFObjectActions/support/lists/GOVCMMLevel.h"
#include "PDFObjectActions/support/lists/GOVReportContext.h"
#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

GOVScopes& GOVScopes::Add(const GOVisitorBase& visitor) {
  if (table_) return AddClone(visitor);
  // A list gets what the visitor expands into, while a table gets a clone; the caller keeps its
  // visitor either way.
  visitor.ExpandInto(*list_);
  return *this;
}

GOVScopes& GOVScopes::Append(std::unique_ptr<GOVisitorBase> visitor) {
  if (table_) {
    table_->AddVisitor(std::move(visitor));
  } else {
    list_->Append(std::move(visitor));
  }
  return *this;
}

GOVScopes& GOVScopes::WithPagesOfSelection() { return Dup().Add(GOVSelectPageIfObjSel(true)).Or(); }
GOVScopes& GOVScopes::ClearLastAdded() { return All().Add(GOVSetLastAdded(false)).Pop(); }
GOVScopes& GOVScopes::PushColorLevel() { return Add(GOVPushCMMLevel()); }
GOVScopes& GOVScopes::PopColorLevel() { return Add(GOVPopCMMLevel()); }
GOVScopes& GOVScopes::SetReportContext(std::int32_t message) { return Add(GOVSetReportContext(message)); }
GOVScopes& GOVScopes::ResetReportContext() { return Add(GOVResetReportContext()); }
