/*
 * Offers the certificate workflow as calls that take a document and, for certificates, an instance
 * ID. Each call looks up the document's tool anew and passes the work on to it, its session
 * manager, its active session or one of its certificate tools. Calls on a document as a whole do
 * nothing or return a plain default when there is no tool, whereas calls on a single certificate
 * by its ID mostly go through FindCertificate, which throws. Applications and certificate types
 * live in registries that are reached by static calls, and only the observers' subscriptions and
 * the product's own application number are kept here.
 */
#include "VeltracePDFCoreLayer/tools/GvwtCertifyWorkflowCoreImp.h"

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificateTypeRegistry.h"
#include "VeltracePDFCoreLayer/editlog/GvwApplicationRegistry.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

// May be null, so callers have to check before they use it.
GvwtVeltraceDocumentTool* FindTool(const GADoc& doc) {
  return GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(doc);
}

// Null both for a document without a tool and for one whose tool has no active session. Callers
// can't tell the two apart.
GvwActiveSession* FindActiveSession(const GADoc& doc) {
  GvwtVeltraceDocumentTool* tool = FindTool(doc);
  return tool ? tool->GetSessionManager().GetActiveSession() : nullptr;
}

// Returns a reference and so has no way to say "none": a document without a tool ends in an
// exception that names the instance asked for.
GvwtCertificateTool& FindCertificate(const GADoc& doc, const GBuffer& instance) {
  GvwtVeltraceDocumentTool* tool = FindTool(doc);
  if (!tool) throw GvwCertificateIDException(instance);
  return tool->GetCertificateTool(instance);
}

// What the product says of itself.
GvwApplicationRecord GetOwnApplication() {
  constexpr std::uint32_t kLongName = 2000000, kCodedName = 2000002, kShortName = 2000003, kMajorVersion = 2000004,
                          kMinorVersion = 2000005, kVersionText = 2000006;
  GvwApplicationRecord record;
  record.longName = LookupMessage(kLongName);
  record.shortName = LookupMessage(kShortName);
  record.codedName = LookupMessage(kCodedName);
  record.versionText = LookupMessage(kVersionText);
  record.version = GString::GStringFromLong(LookupMessage(kMajorVersion).ToLong());
  const std::int32_t minor = LookupMessage(kMinorVersion).ToLong();
  // A minor version of 0 is left out: 7 and 0 give "7", while 7 and 2 give "7.2".
  if (minor >= 1) record.version += GString(".") + GString::GStringFromLong(minor);
  return record;
}

}  // namespace

// The number from this registration stands in wherever a caller passes kCurrentApplication.
GvwtCertifyWorkflowCoreImp::GvwtCertifyWorkflowCoreImp()
    : application_(GvwApplicationRegistry::Register(GetOwnApplication())) {}

GvwtCertifyWorkflowCoreImp::~GvwtCertifyWorkflowCoreImp() {
  // Types are registered under an application's number, so they go before the applications do. The
  // registries don't belong to this object alone: clearing them takes away what anyone else has
  // registered too.
  GvwCertificateTypeRegistry::UnregisterAll();
  GvwApplicationUserRegistry::Clear();
  GvwApplicationRegistry::Clear();
}

// Applications and types.

std::int32_t GvwtCertifyWorkflowCoreImp::RegisterApplication(const GvwApplicationRecord& record) {
  return GvwApplicationRegistry::Register(record);
}

bool GvwtCertifyWorkflowCoreImp::UnregisterApplication(std::int32_t application) {
  // With kCurrentApplication this removes the product's own entry.
  return GvwApplicationRegistry::Remove(application == kCurrentApplication ? application_ : application);
}

bool GvwtCertifyWorkflowCoreImp::SetApplicationUser(const GvwApplicationUser& user, std::int32_t application) {
  const std::int32_t id = application == kCurrentApplication ? application_ : application;
  // Checked first, so that no user is stored for a number that no application has.
  if (!GvwApplicationRegistry::Contains(id)) return false;
  GvwApplicationUserRegistry::Set(id, user);
  return true;
}

std::int32_t GvwtCertifyWorkflowCoreImp::RegisterCertificateType(std::unique_ptr<GvwClientInterface> handler,
                                                                 std::int32_t application) {
  // Ownership of the handler passes on with this call, so the caller must not count on its own
  // pointer afterwards.
  return GvwCertificateTypeRegistry::Register(std::move(handler),
                                              application == kCurrentApplication ? application_ : application);
}

bool GvwtCertifyWorkflowCoreImp::UnregisterCertificateType(std::int32_t index) {
  // Looked up first because the result has to tell whether there was a type at this index.
  if (!GvwCertificateTypeRegistry::GetAt(index)) return false;
  GvwCertificateTypeRegistry::Unregister(index);
  return true;
}

std::int32_t GvwtCertifyWorkflowCoreImp::IndexOfCertificateType(const GBuffer& type) const {
  return GvwCertificateTypeRegistry::IndexOf(type);
}

GvwClientInterface* GvwtCertifyWorkflowCoreImp::GetCertificateTypeHandler(const GBuffer& type) const {
  // The handler stays with the registry; the caller must not delete it.
  return GvwCertificateTypeRegistry::GetHandler(type);
}

// Observers.

void GvwtCertifyWorkflowCoreImp::AddObserver(GvwClientObserver& observer, const GBuffer& type) {
  // Only the observer's address is kept, so an observer has to be removed before it is destroyed.
  // One observer may subscribe to several types, each with an entry of its own.
  subscriptions_.Append({&observer, type});
}

void GvwtCertifyWorkflowCoreImp::RemoveObserver(GvwClientObserver& observer, const GBuffer& type) {
  // Matches the observer and the type together. An observer with two types needs two calls to be
  // gone.
  subscriptions_.RemoveValue({&observer, type});
}

void GvwtCertifyWorkflowCoreImp::NotifyObservers(const GBuffer& type, const GvwClientMessage& message) {
  for (GTableIterator<Subscription> i(subscriptions_); i.Next();) {
    // The type must be equal byte for byte; a subscription with another type is passed over.
    if (i.Get().type == type) i.Get().observer->Update(message);
  }
}

void GvwtCertifyWorkflowCoreImp::NotifyAllObservers(const GvwClientMessage& message) {
  // Goes by subscription and not by observer: one that has subscribed to two types gets the
  // message twice.
  for (GTableIterator<Subscription> i(subscriptions_); i.Next();) i.Get().observer->Update(message);
}

// Documents.

void GvwtCertifyWorkflowCoreImp::StartWorkflow(const GADoc& doc) {
  if (auto* tool = FindTool(doc)) tool->StartWorkflow();
}

bool GvwtCertifyWorkflowCoreImp::IsVeltraceDocument(const GADoc& doc) {
  const auto* tool = FindTool(doc);
  return tool && tool->IsVeltraceDocument();
}

void GvwtCertifyWorkflowCoreImp::RemoveAllCertificates(const GADoc& doc) {
  if (auto* tool = FindTool(doc)) tool->RemoveAllCertificates();
}

bool GvwtCertifyWorkflowCoreImp::IsHistorySignature(const GOSignatureField& field) const {
  return GvwSignatureSupport::IsHistorySignatureField(field);
}

void GvwtCertifyWorkflowCoreImp::SaveDocument(const GADoc& doc, const GString& comment, std::int32_t options,
                                              const GPathName& path) {
  GvwtVeltraceDocumentTool* tool = FindTool(doc);
  if (!tool) return;
  // Set before the save, so that the session has its comment by the time the file is written.
  // Without an active session the comment is dropped, but the document is still saved.
  if (GvwActiveSession* session = tool->GetSessionManager().GetActiveSession()) session->SetComment(comment);
  GODocument document(doc);
  // Lives until the method returns and so spans the whole save.
  const GvwSuspendedEditLog suspended(doc);
  // The options switch off what is on by default: 0 gives an incremental save that merges,
  // kSaveInFull takes away the first and kSaveUnmerged the second.
  const std::uint32_t mode = ((options & kSaveInFull) != 0 ? 0 : GADocSaveParams::kIncremental) |
                             ((options & kSaveUnmerged) != 0 ? 0 : GADocSaveParams::kMerge);
  document.Save(GADocSaveParams(mode, path));
}

std::int32_t GvwtCertifyWorkflowCoreImp::GetSessionCount(const GADoc& doc) {
  auto* tool = FindTool(doc);
  return tool ? tool->GetSessionManager().GetSessions().GetCount() : 0;
}

GvwSessionState GvwtCertifyWorkflowCoreImp::GetSessionStatus(const GADoc& doc, std::int32_t index) {
  // The range check also guards the lookup below it. Without a tool the count is 0, no index
  // passes, and the null pointer is never used. An index out of range gives kOriginal, so that
  // answer alone doesn't prove that the session exists.
  return index >= 0 && index < GetSessionCount(doc)
             ? FindTool(doc)->GetSessionManager().GetSessions()[index]->GetState()
             : GvwSessionState::kOriginal;
}

void GvwtCertifyWorkflowCoreImp::MergeHistory(const GADoc& source, const GADoc& target, bool dropLast) {
  GvwtVeltraceDocumentTool* from = FindTool(source);
  GvwtVeltraceDocumentTool* to = FindTool(target);
  // Both documents need a tool; if either has none, the target stays as it is.
  if (from && to) to->MergeHistory(*from, dropLast);
}

void GvwtCertifyWorkflowCoreImp::AppendCachedSession(const GADoc& doc, const GString& comment) {
  if (auto* tool = FindTool(doc)) tool->GetSessionManager().AppendHistorySession(comment);
}

void GvwtCertifyWorkflowCoreImp::CheckSessionChange(const GADoc& doc, std::uint32_t categories) {
  if (auto* tool = FindTool(doc)) tool->CheckSessionChange(categories);
}

void GvwtCertifyWorkflowCoreImp::SetPrivateDataFilters(const GADoc& doc, const GAObject& filters) {
  if (auto* tool = FindTool(doc)) tool->GetSessionManager().SetPrivateDataFilter(filters);
}

// The edit log.

bool GvwtCertifyWorkflowCoreImp::SuspendEditLogging(const GADoc& doc) {
  GvwActiveSession* session = FindActiveSession(doc);
  // The result tells whether there was a session whose log could be suspended, not whether it was
  // running before.
  if (session) session->GetEditLogger().Suspend();
  return session != nullptr;
}

bool GvwtCertifyWorkflowCoreImp::ResumeEditLogging(const GADoc& doc) {
  GvwActiveSession* session = FindActiveSession(doc);
  // Acts on the session that is active now, which need not be the one that was suspended if
  // another has become active in between.
  if (session) session->GetEditLogger().Resume();
  return session != nullptr;
}

bool GvwtCertifyWorkflowCoreImp::AddEditLogRecord(const GADoc& doc, const GvwEditLogRecord& record,
                                                  std::int32_t& number, std::int32_t application) {
  GvwActiveSession* session = FindActiveSession(doc);
  if (!session) return false;
  // The number is set only on success; on false the caller's variable keeps its old value.
  number = session->GetEditLogger().AddRecord(application == kCurrentApplication ? application_ : application, record);
  return true;
}

// The application is accepted but not looked at: the record's number alone decides which one goes.
bool GvwtCertifyWorkflowCoreImp::RemoveEditLogRecord(const GADoc& doc, std::int32_t number, std::int32_t) {
  GvwActiveSession* session = FindActiveSession(doc);
  return session && session->GetEditLogger().RemoveRecord(number);
}

// Certificates.

bool GvwtCertifyWorkflowCoreImp::AddCertificate(const GADoc& doc, std::int32_t typeIndex, GBuffer& instance) {
  const GvwCertificateID* type = GvwCertificateTypeRegistry::GetAt(typeIndex);
  // An unknown type index skips the search for a tool, so nothing is added. The caller's instance
  // is then left untouched.
  GvwtVeltraceDocumentTool* tool = type ? FindTool(doc) : nullptr;
  const GvwtCertificateTool* added = tool ? tool->AddCertificate(*type) : nullptr;
  if (added) instance = GBuffer(added->GetInstanceID().View());
  return added != nullptr;
}

void GvwtCertifyWorkflowCoreImp::GetCertificateIDs(const GADoc& doc, GTable<GBuffer>& instances) {
  // Cleared before the tool is looked up, so a document without one gives an empty list and not
  // the caller's old entries.
  instances.Clear();
  GvwtVeltraceDocumentTool* tool = FindTool(doc);
  if (!tool) return;
  for (const auto& certificate : tool->GetCertificateTools()) instances.Append(certificate->GetInstanceID());
}

void GvwtCertifyWorkflowCoreImp::RemoveCertificate(const GADoc& doc, const GBuffer& instance) {
  GvwtVeltraceDocumentTool* tool = FindTool(doc);
  if (!tool) return;
  const auto& certificates = tool->GetCertificateTools();
  for (std::size_t i = 0; i < certificates.size(); ++i) {
    if (certificates[i]->GetInstanceID() == instance) {
      // Leaves at once, because the removal changes the very list that this loop walks by
      // reference. An instance that isn't found is passed over in silence, unlike in the calls
      // that use FindCertificate.
      return tool->RemoveCertificateAt(static_cast<std::int32_t>(i));
    }
  }
}

bool GvwtCertifyWorkflowCoreImp::GetCurrentCertificateID(const GADoc& doc, GBuffer& instance) {
  // Emptied first, so on false the caller holds no ID from an earlier call. AddCertificate differs
  // in this.
  instance.Clear();
  GvwActiveSession* session = FindActiveSession(doc);
  const GvwCertificate* certificate = session ? session->GetCurrentCertificate() : nullptr;
  if (certificate) instance = GBuffer(certificate->GetInstanceID().View());
  return certificate != nullptr;
}

void GvwtCertifyWorkflowCoreImp::SetCertificateTypeInfo(const GADoc& doc, const GBuffer& instance,
                                                        const GvwCertificateID& id) {
  // Changes go through the certificate tool, since that is what notifies observers. The getters
  // read the certificate behind it directly. A change made on the certificate itself would go
  // unheard.
  FindCertificate(doc, instance).SetTypeInfo(id);
}

void GvwtCertifyWorkflowCoreImp::GetCertificateTypeInfo(const GADoc& doc, const GBuffer& instance,
                                                        GvwCertificateID& id) {
  id = FindCertificate(doc, instance).GetCertificate().GetCertificateID();
}

void GvwtCertifyWorkflowCoreImp::SetCertificateStatement(const GADoc& doc, const GBuffer& instance,
                                                         const GString& text) {
  FindCertificate(doc, instance).SetStatementDescription(text);
}

void GvwtCertifyWorkflowCoreImp::GetCertificateStatement(const GADoc& doc, const GBuffer& instance, GString& text) {
  FindCertificate(doc, instance).GetCertificate().GetStatementDescription(text);
}

void GvwtCertifyWorkflowCoreImp::SetCertificateZones(const GADoc& doc, const GBuffer& instance, std::uint32_t zones) {
  FindCertificate(doc, instance).SetZones(zones);
}

void GvwtCertifyWorkflowCoreImp::GetCertificateZones(const GADoc& doc, const GBuffer& instance, std::uint32_t& zones) {
  FindCertificate(doc, instance).GetCertificate().GetZones(zones);
}

void GvwtCertifyWorkflowCoreImp::SetCertificateResult(const GADoc& doc, const GBuffer& instance,
                                                      GvwCertificateResult result) {
  // Notifies even if the result is the same as before, so an observer that sets a result in answer
  // to this would set off another round.
  FindCertificate(doc, instance).SetResult(result);
}

void GvwtCertifyWorkflowCoreImp::GetCertificateStatus(const GADoc& doc, const GBuffer& instance,
                                                      GvwSessionState& session, bool& invalidated,
                                                      GvwCertificateResult& result) {
  const GvwCertificate& certificate = FindCertificate(doc, instance).GetCertificate();
  const GvwSession* writer = certificate.GetSession();
  // A certificate that no session has written yet has no state to ask for and counts as intact.
  session = writer ? writer->GetState() : GvwSessionState::kIntact;
  invalidated = certificate.IsInvalidated();
  result = certificate.GetResult();
}

void GvwtCertifyWorkflowCoreImp::SetCertificateStateDescription(const GADoc& doc, const GBuffer& instance,
                                                                const GString& text) {
  FindCertificate(doc, instance).SetStateDescription(text);
}

void GvwtCertifyWorkflowCoreImp::GetCertificateStateDescription(const GADoc& doc, const GBuffer& instance,
                                                                GString& text) {
  FindCertificate(doc, instance).GetCertificate().GetStateDescription(text);
}

void GvwtCertifyWorkflowCoreImp::SetCertificateData(const GADoc& doc, const GBuffer& instance,
                                                    const GInternedName& name, const GBuffer& bytes,
                                                    GvwDataStorage storage) {
  // The bytes aren't compared with those already stored, so setting equal data still notifies the
  // observers.
  FindCertificate(doc, instance).SetData(name, bytes, storage);
}

bool GvwtCertifyWorkflowCoreImp::HasCertificateData(const GADoc& doc, const GBuffer& instance,
                                                    const GInternedName& name) {
  return FindCertificate(doc, instance).GetCertificate().HasData(name);
}

void GvwtCertifyWorkflowCoreImp::GetCertificateData(const GADoc& doc, const GBuffer& instance,
                                                    const GInternedName& name, GBuffer& bytes,
                                                    GvwDataStorage& storage) {
  FindCertificate(doc, instance).GetCertificate().GetData(name, bytes, storage);
}

void GvwtCertifyWorkflowCoreImp::RemoveCertificateData(const GADoc& doc, const GBuffer& instance,
                                                       const GInternedName& name) {
  FindCertificate(doc, instance).RemoveData(name);
}

void GvwtCertifyWorkflowCoreImp::SetCertificateDataDescription(const GADoc& doc, const GBuffer& instance,
                                                               const GString& text, const GBuffer& fingerprint) {
  GvwtCertificateTool& certificate = FindCertificate(doc, instance);
  // Neither this call nor the next notifies observers, unlike the other setters here. A caller
  // that changes the data as well should set these first, so that they are in place when the
  // observers hear of the data.
  certificate.SetDataDescription(text);
  certificate.SetFingerprint(fingerprint);
}

void GvwtCertifyWorkflowCoreImp::GetCertificateDataDescription(const GADoc& doc, const GBuffer& instance, GString& text,
                                                               GBuffer& fingerprint) {
  const GvwCertificate& certificate = FindCertificate(doc, instance).GetCertificate();
  certificate.GetDataDescription(text);
  certificate.GetFingerprint(fingerprint);
}

// The PDF version.

bool GvwtSharedEditingCoreImp::GetPDFVersion(const GADoc& doc, std::int32_t& major, std::int32_t& minor) {
  // Asks the document itself and needs no tool, so this succeeds where SetPDFVersion would return
  // false.
  doc.GetPDFVersion(major, minor);
  return true;
}

bool GvwtSharedEditingCoreImp::SetPDFVersion(const GADoc& doc, std::int32_t major, std::int32_t minor) {
  auto* tool = FindTool(doc);
  if (!tool) return false;
  // Marked before the version changes, so that the mark already holds for whatever the change sets
  // off. Without a tool there is nowhere to put it, and the version is left alone.
  tool->GetSessionManager().SetVersionSetByTool(true);
  doc.SetPDFVersion(major, minor);
  return true;
}

void GvwtSharedEditingCoreImp::KeepPDFVersion(const GADoc& doc) {
  // Only leaves a request with the session manager; the document's version isn't touched here.
  if (auto* tool = FindTool(doc)) tool->GetSessionManager().SetKeepVersionRequested(true);
}
