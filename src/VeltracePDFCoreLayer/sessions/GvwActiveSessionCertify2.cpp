/*
 * Edits the running session's part in the second generation, working directly on the record that
 * the session manager holds. The record decides which certificates there are and in which order;
 * wrappers are made for them on demand and kept here, so that callers can hold pointers to them.
 * Most changes mark the record as modified. The operator is noted at the start and again whenever
 * the core layer reports a change.
 */
#include "VeltracePDFCoreLayer/sessions/GvwActiveSessionCertify2.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"

GvwActiveSessionCertify2::GvwActiveSessionCertify2(GvwSessionManager& manager)
    : GvwSessionCertify2(manager.GetDoc(), *manager.GetRecord().GetActiveSession()), manager_(manager) {
  // Attached before the operator is noted for the first time; messages tell of later changes but
  // not of the present operator. Without a core layer both steps are left out.
  if (GvwCoreLayer* core = GvwCoreLayer::Instance()) core->Attach(*this);
  NoteOperator();
}

void GvwActiveSessionCertify2::NoteOperator() {
  if (const GvwCoreLayer* core = GvwCoreLayer::Instance()) {
    UpdateOperatorInfo(core->GetOperatorInfo(), manager_.GetRecord());
  }
}

void GvwActiveSessionCertify2::UpdateWithMessage(GSubject&, std::int32_t message) {
  if (message == GvwCoreLayer::kOperatorInfoChanged) NoteOperator();
}

void GvwActiveSessionCertify2::SetComment(const GString& text) {
  GetSession().comment = VT2::LangAltFromText(text.ToUTF8());
  MarkModified();
}

// Doesn't mark anything as modified, unlike the end time, since a start time is set as soon as a
// session is created.
void GvwActiveSessionCertify2::SetStartTime(const GDateTime& time) { GetSession().startTime = time.ToTime(); }

void GvwActiveSessionCertify2::SetEndTime(const GDateTime& time) {
  GetSession().SetEndTime(time.ToTime());
  MarkModified();
}

std::int32_t GvwActiveSessionCertify2::GetCertificateCount() const {
  // Counts in the record, as wrappers_ may lack certificates not asked for yet and still have
  // removed ones.
  return static_cast<std::int32_t>(manager_.GetRecord().GetCertificates().size());
}

std::vector<GvwCertificateInSession*> GvwActiveSessionCertify2::GetCertificates() {
  std::vector<GvwCertificateInSession*> certificates;
  for (VT2::Certificate* certificate : manager_.GetRecord().GetCertificates()) {
    certificates.push_back(&GetWrapper(*certificate));
  }
  return certificates;
}

// Compares addresses, so a certificate keeps one wrapper, and with it the pointers that others
// hold. The wrappers are allocated singly and don't move when the list grows.
GvwCertificateInSession& GvwActiveSessionCertify2::GetWrapper(VT2::Certificate& certificate) {
  for (const auto& wrapper : wrappers_) {
    if (wrapper->GetVT2Certificate() == &certificate) return *wrapper;
  }
  return *wrappers_.emplace_back(
      std::make_unique<GvwCertificateInSession>(manager_, GSharedObject<VT2::Certificate>(&certificate)));
}

GvwCertificateInSession& GvwActiveSessionCertify2::InsertCertificate(
    std::int32_t index, std::unique_ptr<GvwCertificateInSession> certificate) {
  manager_.GetRecord().InsertCertificate(static_cast<std::size_t>(index), certificate->GetVT2Certificate());
  MarkModified();
  // Takes ownership of the wrapper; the object stays where it was, so a composite made over it
  // before the call remains valid.
  return *wrappers_.emplace_back(std::move(certificate));
}

void GvwActiveSessionCertify2::RemoveCertificate(std::int32_t index) {
  // An index out of range throws here before anything is changed. The wrapper is kept until the
  // wrappers are cleared.
  manager_.GetRecord().RemoveCertificate(*manager_.GetRecord().GetCertificates().at(static_cast<std::size_t>(index)));
  MarkModified();
}

std::int32_t GvwActiveSessionCertify2::MoveCertificate(std::int32_t index, std::int32_t distance) {
  std::vector<VT2::Certificate*> order = manager_.GetRecord().GetCertificates();
  const auto count = static_cast<std::int32_t>(order.size());
  // Wraps around at both ends: of 4 certificates, moving index 3 by 1 gives 0, and index 0 by -1
  // gives -1, then 3 after adding the count, as C++ remainders can be negative. Needs at least one
  // certificate, since it divides by the count.
  const std::int32_t target = ((index + distance) % count + count) % count;
  VT2::Certificate* moved = order[index];
  order.erase(order.begin() + index);
  // The target counts in the list without the moved one, so that is exactly where it ends up.
  order.insert(order.begin() + target, moved);
  manager_.GetRecord().SortCertificates(order);
  MarkModified();
  return target;
}
