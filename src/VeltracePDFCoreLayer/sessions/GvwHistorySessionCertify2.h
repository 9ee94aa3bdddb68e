#pragma once

#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify2.h"

class GvwSessionCertify1;

// A stored session's part in the second generation of the history.
class GvwHistorySessionCertify2 final : public GvwSessionCertify2 {
 public:
  GvwHistorySessionCertify2(const GADoc& doc, VT2::Session& session);
  // For a revision of the file that the record does not know: adds a session to it, which anything may have changed in.
  // What is known comes from its part in the first generation, which may be null. The newest one takes the certificate
  // that waits for a session.
  GvwHistorySessionCertify2(const GADoc& doc, VT2::Root& record, std::int64_t startByte, bool newest,
                            const GvwSessionCertify1* source);

  GvwRecordState GetState() const override { return state_; }
  void SetInvalid() { state_ = GvwRecordState::kInvalid; }

 private:
  GvwRecordState state_;
};
