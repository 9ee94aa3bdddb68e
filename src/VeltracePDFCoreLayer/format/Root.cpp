/*
 * Manages the sessions of a record, and the certificates and users in them. Sessions own the
 * membership of certificates, while the record keeps a second list for the document's order;
 * Synchronize brings that list up to date before it is used. Work runs from StartSession through
 * adding certificates and registering changes to EndSession, which validates first. The flag
 * isActive_ refers to the last session, so whatever removes that session must clear it.
 */
#include "VeltracePDFCoreLayer/format/Root.h"

#include <algorithm>
#include <unordered_set>

#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/format/PreflightTicket.h"
#include "VeltracePDFCoreLayer/format/Store.h"

namespace {

constexpr char kToolkitID[] = "com.norvane.vt2xmp-toolkit";
constexpr char kToolkitVersion[] = "1";
constexpr char kToolkitDescription[] = "Norvane VeltracePDF2XMP Toolkit v1";

void AddReferences(const VT2::Data& data, std::set<std::string>& keys) {
  for (const auto& [tag, value] : data) {
    if (value.GetEncoding() == VT2::DataEncoding::kReference) keys.insert(value.GetContent());
  }
}

}  // namespace

VT2::Root::Root(std::unique_ptr<PrivateDataReaderWriter> readerWriter)
    : readerWriter_(readerWriter ? std::move(readerWriter) : std::make_unique<DefaultDataReaderWriter>()),
      xmp_(std::make_unique<TXMPMeta>()) {}

// Members are destroyed in reverse order of declaration, so readerWriter_ goes after the sessions
// and certificates, whose data values may point to it.
VT2::Root::~Root() = default;

// Private data stay with the reader and writer; only the references to them go.
void VT2::Root::Clear() {
  sessions_.clear();
  isActive_ = false;
  pending_ = nullptr;
  certificates_.clear();
}

std::vector<VT2::Session*> VT2::Root::GetSessions() const {
  std::vector<Session*> sessions;
  for (const auto& session : sessions_) sessions.push_back(session.get());
  return sessions;
}

VT2::Session* VT2::Root::FindSession(std::int32_t id) const {
  for (const auto& session : sessions_) {
    if (session->id_ == id) return session.get();
  }
  return nullptr;
}

VT2::Session& VT2::Root::StartSession(bool adoptPending) {
  if (isActive_) throw Exception(Exception::kSessionIsActive);
  auto session = std::make_unique<Session>();
  // One more than the highest identifier, not the number of sessions, because earlier ones may
  // have been removed: 2 and 5 are followed by 6. The first session gets 1.
  std::int32_t last = 0;
  for (const auto& earlier : sessions_) last = std::max(last, earlier->id_);
  session->id_ = last + 1;
  session->user_ = user_;
  session->startTime = Now();
  session->toolID = kToolkitID;
  session->toolVersion = kToolkitVersion;
  SetLangAltText(session->toolDesc, "en", "en-US", kToolkitDescription);
  const Application& application = GetApplication();
  session->applID = application.id;
  session->applVersion = application.version;
  session->applDesc = application.desc;
  sessions_.push_back(std::move(session));
  isActive_ = true;
  // Must come after the session is in the list and active, or InsertCertificate would throw. The
  // exchange empties pending_, so the certificate is adopted only once; without `adoptPending` it
  // goes on waiting.
  if (adoptPending && pending_) AddCertificate(std::exchange(pending_, nullptr));
  return *sessions_.back();
}

void VT2::Root::ValidateActiveSession() const {
  const Session* session = GetActiveSession();
  if (!session) return;
  session->Validate();
  const CertificateClassRegistry& registry = GetCertificateClassRegistry();
  for (const auto& certificate : session->GetCertificates()) {
    const std::string& classID = certificate->GetClassID();
    // An unregistered class is refused before GetClass is asked for it.
    if (!registry.IsRegistered(classID)) throw Exception(Exception::kUnknownCertificateClass);
    registry.GetClass(classID).Validate(*certificate);
  }
}

void VT2::Root::EndSession() {
  if (!isActive_) throw Exception(Exception::kNoActiveSession);
  // When this throws, the session stays active and can be completed and ended again.
  ValidateActiveSession();
  Session& session = *sessions_.back();
  // GetEndTime gives the present for an open session, so this fixes the time now but keeps one
  // that was set before.
  session.SetEndTime(session.GetEndTime());
  isActive_ = false;
}

void VT2::Root::RemoveSession(Session& session, bool andEarlier) {
  // Has to come before erasing; afterwards the last session would be an earlier one, which would
  // then seem active. The session must belong to this record, since the search result is used
  // unchecked.
  if (&session == sessions_.back().get()) isActive_ = false;
  const auto found = std::find_if(sessions_.begin(), sessions_.end(),
                                  [&](const auto& candidate) { return candidate.get() == &session; });
  // With sessions 1, 2 and 3, removing 2 leaves 1 and 3, or only 3 when `andEarlier` is true.
  sessions_.erase(andEarlier ? sessions_.begin() : found, found + 1);
}

bool VT2::Root::RegisterChanges(const Zones& zones) {
  Session* active = GetActiveSession();
  if (!active) throw Exception(Exception::kNoActiveSession);
  active->zones.insert(zones.begin(), zones.end());
  bool isAnyChanged = false;
  for (const auto& session : sessions_) {
    for (const auto& certificate : session->certificates_) {
      if (session.get() != active) {
        // The operator |= evaluates its right side even when a change was already found; with ||
        // the remaining certificates would not be invalidated.
        isAnyChanged |= certificate->InvalidateForZones(zones);
      } else if (ZonesOverlap(certificate->zones, zones)) {
        // A certificate of the active session isn't invalidated but returns to the unknown state,
        // so it needs a new result after the change.
        certificate->SetState(CertificateState::kUnknown);
        isAnyChanged = true;
      }
    }
  }
  return isAnyChanged;
}

void VT2::Root::SetCurrentUser(GSharedObject<User> user) {
  if (user == user_) return;
  user_ = std::move(user);
  if (isActive_) sessions_.back()->user_ = user_;
}

std::vector<VT2::User*> VT2::Root::GetUsers() const {
  std::vector<User*> users;
  for (const auto& session : sessions_) {
    User* user = session->GetUser();
    // Users are told apart by object, not by name or identifier. The current user is missing here
    // until a session has them.
    if (user && std::find(users.begin(), users.end(), user) == users.end()) users.push_back(user);
  }
  return users;
}

// Drops certificates that no longer have a session, then appends those that sessions hold but the
// list lacks. The chosen order survives: from A, B, C, with B removed and D new in a session,
// comes A, C, D.
void VT2::Root::Synchronize() {
  std::unordered_set<const Certificate*> listed;
  std::erase_if(certificates_, [](const auto& certificate) { return !certificate->GetSession(); });
  for (const auto& certificate : certificates_) listed.insert(certificate.Get());
  for (const auto& session : sessions_) {
    for (const auto& certificate : session->certificates_) {
      if (listed.insert(certificate.Get()).second) certificates_.push_back(certificate);
    }
  }
}

std::vector<VT2::Certificate*> VT2::Root::GetCertificates() {
  Synchronize();
  std::vector<Certificate*> certificates;
  for (const auto& certificate : certificates_) certificates.push_back(certificate.Get());
  return certificates;
}

void VT2::Root::InsertCertificate(std::size_t index, GSharedObject<Certificate> certificate) {
  if (!isActive_) throw Exception(Exception::kNoActiveSession);
  // Precedes the adding, so that `index` counts in the current list and the new certificate isn't
  // appended here and then inserted a second time. The index may be from 0 to the size of that
  // list.
  Synchronize();
  sessions_.back()->AddCertificate(certificate);
  certificates_.insert(certificates_.begin() + index, std::move(certificate));
}

void VT2::Root::AddCertificate(GSharedObject<Certificate> certificate) {
  // The size must be taken from the current list, since a stale one could give an index beyond the
  // end once InsertCertificate synchronizes.
  Synchronize();
  InsertCertificate(certificates_.size(), std::move(certificate));
}

void VT2::Root::RemoveCertificate(Certificate& certificate) {
  // The record's own list follows at the next Synchronize, which sees that the certificate has no
  // session.
  if (Session* session = certificate.GetSession()) session->RemoveCertificate(certificate);
}

void VT2::Root::SortCertificates(const std::vector<Certificate*>& order) {
  const std::vector<Certificate*> current = GetCertificates();
  // Fails for a missing, foreign or repeated certificate, and before anything is changed.
  if (!std::is_permutation(order.begin(), order.end(), current.begin(), current.end())) {
    throw Exception(Exception::kIncompleteOrder);
  }
  certificates_.clear();
  // The sessions hold them meanwhile.
  for (Certificate* certificate : order) certificates_.emplace_back(certificate);
}

VT2::PreflightCertificate* VT2::Root::GetLatestProofOfPreflight() {
  PreflightCertificate* latest = nullptr;
  for (Certificate* certificate : GetCertificates()) {
    if (!IsValidProofOfPreflight(*certificate)) continue;
    // The cast relies on IsValidProofOfPreflight, which accepts no other class. Of equal times the
    // later in the document's order wins.
    if (!latest || certificate->time >= latest->time) latest = static_cast<PreflightCertificate*>(certificate);
  }
  return latest;
}

std::set<std::string> VT2::Root::GetReferencedKeys() {
  std::set<std::string> keys;
  for (const auto& session : sessions_) AddReferences(session->data, keys);
  for (const Certificate* certificate : GetCertificates()) AddReferences(certificate->data, keys);
  return keys;
}
