/*
 * Translates the certificate interface into calls on the active first-generation session part.
 * Results become document states, and four named data items become three databases and a profile.
 * Reading, storing, removing and copying items all rest on those fixed names. The profile name and
 * the statement are worked out once, at construction.
 */
#include "VeltracePDFCoreLayer/certificates/GvwCertificateLegacyPreflight.h"

#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/sessions/GvwProfileBytes.h"

using ReportKind = GvwSessionCertify1::ReportDatabaseKind;

GvwCertificateID GvwCertificateLegacyPreflight::GetPreflightCertificateID() {
  constexpr const char* kVersion = "1.0";
  // The kind makes GvwCertificateInSession create a VT2 preflight certificate when it is given
  // this ID.
  return {.type = GBuffer("com.norvane.preflight"),
          .version = GBuffer(kVersion),
          .description = GvwTexts::kPreflightCertificate.Format(GString(kVersion)),
          .kind = GvwCertificateID::kPreflight};
}

GvwCertificateLegacyPreflight::GvwCertificateLegacyPreflight(GvwActiveSessionCertify1& session,
                                                             GvwSessionManager& manager)
    : session_(session), manager_(manager), id_(GetPreflightCertificateID()) {
  // Three cases: no profile name to be had, a profile whose name is empty, and a named one whose
  // name goes into the text.
  if (!session.GetProfileName(profileName_)) {
    statement_ = GvwTexts::kConformsToNone.ToString();
  } else if (profileName_.IsEmpty()) {
    statement_ = GvwTexts::kConforms.ToString();
  } else {
    statement_ = GvwTexts::kConformsTo.Format(profileName_);
  }
}

const GBuffer& GvwCertificateLegacyPreflight::GetInstanceID() const { return GBuffer::EmptyBuffer(); }
GADoc GvwCertificateLegacyPreflight::GetDocument() const { return session_.GetDoc(); }

void GvwCertificateLegacyPreflight::GetImplementationDescription(GString& text) const {
  text.Clear();
  if (const GvwSessionCertify1* session = session_.GetDataSession()) session->GetApplication(text);
}

GvwSession* GvwCertificateLegacyPreflight::GetSession() const {
  // The data may stem from an earlier session, so the session holding it is sought, not simply the
  // active one.
  const GvwSessionCertify1* wanted = session_.GetDataSession();
  if (!wanted) return nullptr;
  for (const auto& session : manager_.GetSessions()) {
    const GvwSessionCertify1* part = nullptr;
    if (const auto* active = session->As<GvwActiveSession>()) part = &active->GetCertify1();
    if (const auto* stored = session->As<GvwHistorySession>()) part = stored->GetCertify1();
    // wanted is not null here, so a history session without a first-generation part cannot match.
    if (part == wanted) return session.get();
  }
  return nullptr;
}

// The document state knows fewer values than the result. Warnings are stored as success, and kInfo
// falls to the default and is stored as not preflighted.
void GvwCertificateLegacyPreflight::SetResult(GvwCertificateResult result) {
  switch (result) {
    case GvwCertificateResult::kErrors:
      return session_.SetState(GvwDocumentState::kErrors);
    case GvwCertificateResult::kWarnings:
    case GvwCertificateResult::kSuccess:
      return session_.SetState(GvwDocumentState::kSuccess);
    default:
      return session_.SetState(GvwDocumentState::kNotPreflighted);
  }
}

GvwCertificateResult GvwCertificateLegacyPreflight::GetResult() const {
  switch (session_.GetState()) {
    case GvwDocumentState::kErrors:
      return GvwCertificateResult::kErrors;
    case GvwDocumentState::kSuccess:
      return GvwCertificateResult::kSuccess;
    default:
      return GvwCertificateResult::kNotPreflighted;
  }
}

void GvwCertificateLegacyPreflight::GetStateDescription(GString& text) const {
  // Derived from the result each time, which is why a description cannot be set.
  const GvwCertificateResult result = GetResult();
  text = (result == GvwCertificateResult::kErrors    ? GvwTexts::kPreflightedWithErrors
          : result == GvwCertificateResult::kSuccess ? GvwTexts::kPreflightedSuccessfully
                                                     : GvwTexts::kNotPreflighted)
             .ToString();
}

// The session reports a single kind of report database, so at most one of the two report items
// exists at a time. The sign-off item counts as present only if its stream has a length above
// zero. An unknown name gives false.
bool GvwCertificateLegacyPreflight::HasData(const GInternedName& name) const {
  if (name == "ReportDatabase2"_name) return session_.GetReportDatabaseKind() == ReportKind::kCurrent;
  if (name == "ReportDatabase1"_name) return session_.GetReportDatabaseKind() == ReportKind::kOld;
  if (name == "SignOffDatabase2"_name) return GInStreamGetLength(*session_.OpenSignOffDatabase()) > 0;
  return name == "PDFProfile"_name && session_.GetProfile().IsValid();
}

// At most one of the conditions holds, as the names differ. An unknown name changes nothing and
// raises no error.
void GvwCertificateLegacyPreflight::Store(const GInternedName& name, const GBuffer* bytes) {
  using Database = GvwActiveSessionCertify1::Database;
  if (name == "ReportDatabase2"_name) session_.StoreDatabase(Database::kReport, bytes);
  if (name == "ReportDatabase1"_name) session_.StoreDatabase(Database::kOldReport, bytes);
  if (name == "SignOffDatabase2"_name) session_.StoreDatabase(Database::kSignOff, bytes);
  if (name == "PDFProfile"_name) session_.SetNewProfile(bytes);
}

void GvwCertificateLegacyPreflight::SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage) {
  Store(name, &bytes);
}

void GvwCertificateLegacyPreflight::GetData(const GInternedName& name, GBuffer& bytes, GvwDataStorage& storage) const {
  bytes.Clear();
  // A name that is no preflight item gives empty bytes and leaves storage unchanged. The selection
  // of streams below relies on this check, because its last branch takes whatever name is left.
  if (!IsPreflightDataName(name)) return;
  storage = GvwDataStorage::kReference;
  // The profile is a dictionary in the document and not a stream of the session, so its bytes have
  // to be extracted.
  if (name == "PDFProfile"_name) {
    const GADict profile = session_.GetProfile();
    if (profile.IsValid()) bytes = GvwExtractProfile(profile);
    return;
  }
  const std::unique_ptr<GInStream> data = name == "ReportDatabase2"_name   ? session_.OpenReportDatabase()
                                          : name == "ReportDatabase1"_name ? session_.OpenProfileDatabase()
                                                                           : session_.OpenSignOffDatabase();
  GInStreamReadAll(*data, bytes);
}

void GvwCertificateLegacyPreflight::RemoveData(const GInternedName& name) {
  // Without the check, an absent item would still send a null to the session.
  if (HasData(name)) Store(name, nullptr);
}

void GvwCertificateLegacyPreflight::ClearData() {
  for (const GInternedName& name :
       {"ReportDatabase1"_name, "ReportDatabase2"_name, "SignOffDatabase2"_name, "PDFProfile"_name}) {
    RemoveData(name);
  }
}

void GvwCertificateLegacyPreflight::CopyDataTo(GvwCertificate& target) const {
  for (const GInternedName& name :
       {"ReportDatabase1"_name, "ReportDatabase2"_name, "PDFProfile"_name, "SignOffDatabase2"_name}) {
    // Only items that are present are handed over, so the target receives no empty entries in
    // place of missing ones.
    if (!HasData(name)) continue;
    GBuffer bytes;
    GvwDataStorage storage = GvwDataStorage::kReference;
    GetData(name, bytes, storage);
    target.SetData(name, bytes, storage);
  }
}

bool GvwCertificateLegacyPreflight::GetTime(GDateTime& time) const {
  // The end date comes first, and the start date is asked for only if there is none. When a
  // session is found its answer is final, even if it has neither date.
  if (const GvwSession* session = GetSession()) return session->GetEndDate(time) || session->GetStartDate(time);
  return session_.GetEndDate(time) || session_.GetStartDate(time);
}
