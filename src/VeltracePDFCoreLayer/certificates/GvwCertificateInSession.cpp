/*
 * Reads and changes one VT2 certificate of the document's record through the GvwCertificate
 * interface. Getters read the shared record object directly. Setters obtain it from
 * GetWritableCertificate, which first swaps a certificate of an earlier session for a copy, and
 * many then flag the document as modified. The type, version and description are also cached in
 * id_, so their setters update both places. The session is not stored but searched for among the
 * manager's sessions at each call.
 */
#include "VeltracePDFCoreLayer/certificates/GvwCertificateInSession.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificateTypeRegistry.h"
#include "VeltracePDFCoreLayer/editlog/GvwApplicationRegistry.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"

namespace {

// Names the wrapper, not the stored certificate: two wrappers around the same VT2 certificate get
// different ids.
GBuffer MakeInstanceID() {
  // Created at the first call and never deleted, so it remains usable while other static objects
  // are destroyed at exit.
  static GUUIDGenerator& generator = *new GUUIDGenerator;
  GBuffer id;
  generator.GenerateText(id);
  return id;
}

GString ReadText(const VT2::LangAlt& texts) { return GString::FromUTF8(VT2::GetDefaultLangAltText(texts)); }
VT2::LangAlt WriteText(const GString& text) { return VT2::LangAltFromText(text.ToUTF8()); }

// Only class version "1" is understood. An empty class ID then means generic and the preflight
// class means preflight, while another class or another version gives kNone.
GvwCertificateID::Kind GetKindOf(const VT2::Certificate& certificate) {
  if (certificate.classVersion != "1") return GvwCertificateID::kNone;
  if (certificate.GetClassID().empty()) return GvwCertificateID::kGeneric;
  return certificate.GetClassID() == VT2::PreflightCertificate::kClassID ? GvwCertificateID::kPreflight
                                                                         : GvwCertificateID::kNone;
}

// Results without a counterpart, kNotPreflighted among them, become kUnknown, which GetResult
// turns back into kNotPreflighted.
VT2::CertificateState ToRecordState(GvwCertificateResult result) {
  switch (result) {
    case GvwCertificateResult::kErrors:
      return VT2::CertificateState::kErrors;
    case GvwCertificateResult::kWarnings:
      return VT2::CertificateState::kWarnings;
    case GvwCertificateResult::kSuccess:
      return VT2::CertificateState::kSuccess;
    case GvwCertificateResult::kInfo:
      return VT2::CertificateState::kInfo;
    default:
      return VT2::CertificateState::kUnknown;
  }
}

// XMP keeps short texts as they are, but neither control characters nor bytes that are no text.
VT2::DataEncoding ChooseDataStorage(const GBuffer& bytes, GvwDataStorage storage) {
  // An explicit choice of text or Base64 is obeyed whatever the length or content. The checks
  // below serve kAutomatic alone.
  if (storage == GvwDataStorage::kText) return VT2::DataEncoding::kText;
  if (storage == GvwDataStorage::kBase64) return VT2::DataEncoding::kBase64;
  constexpr std::int32_t kLongestInline = 100;
  // With kAutomatic, 100 bytes may still be stored inline and 101 go out as a reference. An
  // explicit kReference also ends here, however short the data.
  if (storage != GvwDataStorage::kAutomatic || bytes.GetLength() > kLongestInline) return VT2::DataEncoding::kReference;
  // Short data counts as text if it has no control character and comes back from the UTF-8
  // conversion unchanged. A tab (0x09) fails the first test, and a lone 0xFF byte, which is not
  // valid UTF-8, fails the second; both are then kept as Base64.
  const bool isText =
      std::none_of(bytes.begin(), bytes.end(), [](std::uint8_t byte) { return byte < 0x20 || byte == 0x7F; }) &&
      GString::FromUTF8(bytes.View()).ToUTF8() == bytes.View();
  return isText ? VT2::DataEncoding::kText : VT2::DataEncoding::kBase64;
}

}  // namespace

// Wraps a certificate that already exists. It is not stamped, so the application that wrote it
// remains on record until a change replaces it with a copy.
GvwCertificateInSession::GvwCertificateInSession(GvwSessionManager& manager,
                                                 const GSharedObject<VT2::Certificate>& certificate)
    : manager_(manager), certificate_(certificate), instance_(MakeInstanceID()) {
  id_.type = GBuffer(certificate->typeID);
  id_.version = GBuffer(certificate->typeVersion);
  id_.description = ReadText(certificate->typeDesc);
  id_.kind = GetKindOf(*certificate);
}

GvwCertificateInSession::GvwCertificateInSession(GvwSessionManager& manager, const GvwCertificateID& id)
    : manager_(manager), id_(id), instance_(MakeInstanceID()) {
  // The class of the record object is settled here by the kind, and GetKindOf reads it back from
  // the class ID when the certificate is wrapped again.
  if (id.kind == GvwCertificateID::kPreflight) {
    certificate_ = GMakeShared<VT2::PreflightCertificate>();
  } else {
    certificate_ = GMakeShared<VT2::Certificate>();
  }
  certificate_->typeID = id.type.ToStdString();
  certificate_->typeVersion = id.version.ToStdString();
  certificate_->typeDesc = WriteText(id.description);
  // Needs id_.type, which the initializer list has already set.
  StampApplication();
}

GADoc GvwCertificateInSession::GetDocument() const { return manager_.GetDoc(); }
void GvwCertificateInSession::MarkModified() const { manager_.GetDoc().SetModified(true); }

// Every change goes through here. A certificate without a session, or one of the active session,
// is returned as it is. Otherwise a clone takes its place in the record, and later calls work on
// that clone.
VT2::Certificate& GvwCertificateInSession::GetWritableCertificate() {
  VT2::Root& record = manager_.GetRecord();
  if (!certificate_->GetSession() || certificate_->GetSession() == record.GetActiveSession()) return *certificate_;

  const std::vector<VT2::Certificate*> all = record.GetCertificates();
  // The position is taken before the removal so that the order of the record stays. For the second
  // of three certificates it is 1; two remain after the removal, and inserting at 1 puts the copy
  // back between them.
  const auto index = static_cast<std::size_t>(std::find(all.begin(), all.end(), certificate_.Get()) - all.begin());
  const GvwSession* session = GetSession();
  // Must be worked out while certificate_ is still the old object, because IsInvalidated and
  // GetSession both ask it. A session that the manager does not list counts as valid.
  const bool holds = !IsInvalidated() && (!session || session->IsValid());
  const VT2::CertificateState state = certificate_->GetState();

  const GSharedObject<VT2::Certificate> copy = certificate_->Clone();
  // certificate_ still holds a reference to the old object, which therefore outlives its removal
  // from the record.
  record.RemoveCertificate(*certificate_);
  record.InsertCertificate(index, copy);
  certificate_ = copy;
  // The copy is now the work of the running application, so the names taken over from the earlier
  // one are replaced where an application is found.
  StampApplication();
  // The earlier result is set again on the copy only if it still held. One that was invalidated,
  // or came from a session that is no longer valid, is not confirmed anew by a mere edit.
  if (holds) copy->SetState(state);
  MarkModified();
  return *certificate_;
}

// The application that registered the certificate type has precedence, then the current one of the
// certify workflow. If neither is found, the implementation fields keep their values.
void GvwCertificateInSession::StampApplication() {
  // For an unregistered type the application ID is -1. The application registry numbers from 1
  // upwards, so that lookup finds nothing and the workflow is asked.
  const GvwApplicationRecord* application =
      GvwApplicationRegistry::Lookup(GvwCertificateTypeRegistry::GetApplicationID(id_.type));
  if (const auto* workflow = GvwCertifyWorkflowInterface::Instance(); !application && workflow) {
    application = GvwApplicationRegistry::Lookup(workflow->GetCurrentApplicationID());
  }
  if (!application) return;
  certificate_->implID = application->codedName.ToUTF8();
  certificate_->implVersion = application->version.ToUTF8();
  certificate_->implDesc = WriteText(application->GetFullName());
}

void GvwCertificateInSession::SetTypeVersion(const GBuffer& version) {
  // Comparing first matters: without it, setting the same version again would replace a
  // certificate of an earlier session with a copy and mark the document as modified.
  if (version == id_.version) return;
  GetWritableCertificate().typeVersion = version.ToStdString();
  id_.version = GBuffer(version.View());
  MarkModified();
}

void GvwCertificateInSession::SetTypeDescription(const GString& text) {
  if (text == id_.description) return;
  GetWritableCertificate().typeDesc = WriteText(text);
  id_.description = text;
  MarkModified();
}

void GvwCertificateInSession::GetImplementationDescription(GString& text) const {
  text = ReadText(certificate_->implDesc);
}

// Null if the certificate is in no session, or in one that the manager does not list.
GvwSession* GvwCertificateInSession::GetSession() const {
  const VT2::Session* wanted = certificate_->GetSession();
  if (!wanted) return nullptr;
  for (const auto& session : manager_.GetSessions()) {
    const GvwSessionCertify2* part = nullptr;
    if (const auto* active = session->As<GvwActiveSession>()) part = &active->GetCertify2();
    if (const auto* stored = session->As<GvwHistorySession>()) part = stored->GetCertify2();
    // Sessions are matched by the address of their VT2 session. A history session may have no
    // second-generation part, hence the null check.
    if (part && &part->GetSession() == wanted) return session.get();
  }
  return nullptr;
}

void GvwCertificateInSession::SetResult(GvwCertificateResult result) {
  // Fetching the writable object may set the old state again on a fresh copy; the new state then
  // overrides it.
  GetWritableCertificate().SetState(ToRecordState(result));
  MarkModified();
}

GvwCertificateResult GvwCertificateInSession::GetResult() const {
  switch (certificate_->GetState()) {
    case VT2::CertificateState::kErrors:
      return GvwCertificateResult::kErrors;
    case VT2::CertificateState::kWarnings:
      return GvwCertificateResult::kWarnings;
    case VT2::CertificateState::kSuccess:
      return GvwCertificateResult::kSuccess;
    case VT2::CertificateState::kInfo:
      return GvwCertificateResult::kInfo;
    default:
      return GvwCertificateResult::kNotPreflighted;
  }
}

void GvwCertificateInSession::GetStateDescription(GString& text) const { text = ReadText(certificate_->stateDesc); }

void GvwCertificateInSession::SetStateDescription(const GString& text) {
  GetWritableCertificate().stateDesc = WriteText(text);
}

bool GvwCertificateInSession::HasData(const GInternedName& name) const {
  return certificate_->data.contains(std::string(name.View()));
}

void GvwCertificateInSession::SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage storage) {
  // Lengths and characters decide the encoding here, once. GetData later reports the encoding that
  // was chosen, not kAutomatic.
  VT2::DataValue value(bytes.ToStdString(), ChooseDataStorage(bytes, storage),
                       &manager_.GetRecord().GetPrivateDataReaderWriter());
  GetWritableCertificate().data[std::string(name.View())] = std::move(value);
  MarkModified();
}

void GvwCertificateInSession::GetData(const GInternedName& name, GBuffer& bytes, GvwDataStorage& storage) const {
  bytes.Clear();
  const auto at = certificate_->data.find(std::string(name.View()));
  // For a missing item the bytes are empty and storage keeps the caller's value. Use HasData to
  // tell a missing item from an empty one.
  if (at == certificate_->data.end()) return;
  bytes = GBuffer(at->second.GetValue());
  switch (at->second.GetEncoding()) {
    case VT2::DataEncoding::kText:
      storage = GvwDataStorage::kText;
      break;
    case VT2::DataEncoding::kBase64:
      storage = GvwDataStorage::kBase64;
      break;
    case VT2::DataEncoding::kReference:
      storage = GvwDataStorage::kReference;
      break;
  }
}

void GvwCertificateInSession::RemoveData(const GInternedName& name) {
  // An absent name ends here, before a stored certificate would be copied for nothing.
  if (!HasData(name)) return;
  GetWritableCertificate().data.erase(std::string(name.View()));
  MarkModified();
}

void GvwCertificateInSession::ClearData() {
  if (certificate_->data.empty()) return;
  GetWritableCertificate().data.clear();
  MarkModified();
}

void GvwCertificateInSession::SetDataDescription(const GString& text) {
  GetWritableCertificate().dataDesc = WriteText(text);
}

void GvwCertificateInSession::GetDataDescription(GString& text) const { text = ReadText(certificate_->dataDesc); }

void GvwCertificateInSession::SetFingerprint(const GBuffer& bytes) {
  GetWritableCertificate().fingerprint = bytes.ToStdString();
}

void GvwCertificateInSession::GetFingerprint(GBuffer& bytes) const { bytes = GBuffer(certificate_->fingerprint); }

void GvwCertificateInSession::CopyDataTo(GvwCertificate& target) const {
  // SetData on such a target may alter the very map that is being walked, so the names are
  // gathered before anything is written.
  std::vector<GInternedName> names;  // the target may be of the same record
  for (const auto& [name, value] : certificate_->data) names.emplace_back(name);
  for (const GInternedName& name : names) {
    GBuffer bytes;
    GvwDataStorage storage = GvwDataStorage::kAutomatic;
    GetData(name, bytes, storage);
    // The encoding goes along explicitly, so the target does not choose again: five bytes kept as
    // Base64 are handed over as Base64, even if they would pass as text.
    target.SetData(name, bytes, storage);
  }
}

void GvwCertificateInSession::SetZones(std::uint32_t zones) {
  // Compared as masks, the form the caller uses. Equal zones leave both the record and the
  // modified flag alone.
  if (zones == GvwCoreLayer::ZonesToMask(certificate_->zones)) return;
  GetWritableCertificate().zones = GvwCoreLayer::MaskToZones(zones);
  MarkModified();
}

void GvwCertificateInSession::GetZones(std::uint32_t& zones) const {
  zones = GvwCoreLayer::ZonesToMask(certificate_->zones);
}

void GvwCertificateInSession::GetStatementDescription(GString& text) const {
  text = ReadText(certificate_->statementDesc);
}

void GvwCertificateInSession::SetStatementDescription(const GString& text) {
  if (text == ReadText(certificate_->statementDesc)) return;
  GetWritableCertificate().statementDesc = WriteText(text);
  MarkModified();
}

bool GvwCertificateInSession::GetTime(GDateTime& time) const {
  // A certificate without a time gives false and leaves the caller's value untouched.
  if (!certificate_->time) return false;
  return GvwDateFromTime(certificate_->time, time);
}
