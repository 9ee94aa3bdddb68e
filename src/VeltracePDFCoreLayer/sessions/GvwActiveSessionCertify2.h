#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificateInSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify2.h"

// What the session in progress leaves in the second generation of the history: the record's active session, and the
// certificates of the record.
class GvwActiveSessionCertify2 final : public GvwSessionCertify2, private GObserver {
 public:
  explicit GvwActiveSessionCertify2(GvwSessionManager& manager);

  GvwRecordState GetState() const override { return GvwRecordState::kStored; }
  void SetComment(const GString& text);
  void SetStartTime(const GDateTime& time);
  void SetEndTime(const GDateTime& time);

  std::int32_t GetCertificateCount() const;
  // In the record's order. They stay until the wrappers are cleared, also when their certificate goes.
  std::vector<GvwCertificateInSession*> GetCertificates();
  GvwCertificateInSession& GetWrapper(VT2::Certificate& certificate);
  GvwCertificateInSession& InsertCertificate(std::int32_t index, std::unique_ptr<GvwCertificateInSession> certificate);
  void RemoveCertificate(std::int32_t index);
  // Round and round; the new place.
  std::int32_t MoveCertificate(std::int32_t index, std::int32_t distance);
  void ClearWrappers() { wrappers_.clear(); }

 private:
  void UpdateWithMessage(GSubject& subject, std::int32_t message) override;
  void NoteOperator();
  void MarkModified() const { GetDoc().SetModified(true); }

  GvwSessionManager& manager_;
  std::vector<std::unique_ptr<GvwCertificateInSession>> wrappers_;
};
