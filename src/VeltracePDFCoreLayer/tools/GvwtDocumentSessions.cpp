/*
 * Gives out the sessions of a document as pairs of manager and index, searches the list for a
 * later session with a Dromal record, and reads the profile that a session was checked with.
 */
#include "VeltracePDFCoreLayer/tools/GvwtDocumentSessions.h"

#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"

const GvwSession* GvwtSessionReference::FindLaterSessionWithDromalRecord() const {
  const auto& sessions = manager_->GetSessions();
  // Goes from the newest session down and stops short of its own: with five sessions and index 2
  // it looks at 4, then 3. The last session thus gets null.
  for (std::int32_t i = sessions.GetCount() - 1; i > index_; --i) {
    if (sessions[i]->HasDromalRecord()) return sessions[i].get();
  }
  return nullptr;
}

std::vector<GvwtSessionReference> GvwtDocumentSessions::GetSessions() const {
  std::vector<GvwtSessionReference> references;
  GvwSessionManager& manager = tool_.GetSessionManager();
  for (std::int32_t i = 0; i < manager.GetSessions().GetCount(); ++i) references.emplace_back(manager, i);
  return references;
}

std::optional<GvwSessionProfileInfo> GetSessionProfileInfo(const GvwSession& session) {
  const GvwSessionCertify1* part = nullptr;
  if (const auto* active = session.As<GvwActiveSession>()) part = &active->GetCertify1();
  if (const auto* stored = session.As<GvwHistorySession>()) part = stored->GetCertify1();
  // A stored session may lack this part, while an active one hands it out by reference.
  if (!part) return {};
  GvwSessionProfileInfo info{{}, part->HasOwnProfile(), part->GetState()};
  const bool isKnown = info.state == GvwDocumentState::kNotPreflighted || info.state == GvwDocumentState::kErrors ||
                       info.state == GvwDocumentState::kSuccess;
  // In another state the name is not even read, and a failed read drops the state too.
  if (!isKnown || !part->GetProfileName(info.name)) return {};
  return info;
}
