/*
 * Keeps a list of certificate tools for each document in step with the certificates of its active
 * session, and passes changes on to the certification workflow. News from the session manager
 * arrives in UpdateWithMessage, which rebuilds the list and tells all observers; news from one
 * certificate tool goes through Update to the observers of its type. The list must keep the order
 * of the session's certificates, since one index serves both on removal. A process-wide manager
 * makes a document's tool at the first request and drops it when the document starts to close.
 */
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"

#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificateTypeRegistry.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"

namespace {

// A key without a stored value counts as switched on; only a stored false switches the version
// off.
bool IsVersionWritten(std::string_view key) {
  constexpr std::string_view kSection = "VeltracePDF";
  return !GPrefRegistry::AnyHasValue(kSection, key) || GPrefRegistry::GetBool(kSection, key);
}

std::uint32_t GetWrittenVersions() {
  return (IsVersionWritten("WriteVeltracePDF1") ? GvwSessionManager::kVersion1 : 0) |
         (IsVersionWritten("WriteVeltracePDF2") ? GvwSessionManager::kVersion2 : 0);
}

std::unique_ptr<GvwtVeltraceDocumentToolManager>& TheToolManager() {
  // The holder is allocated and never deleted, so no destructor runs for it at exit;
  // ReleaseInstance is what empties it.
  static auto& instance = *new std::unique_ptr<GvwtVeltraceDocumentToolManager>;
  return instance;
}

}  // namespace

GvwtVeltraceDocumentTool::GvwtVeltraceDocumentTool(const GADoc& doc) : doc_(doc), manager_(doc, GetWrittenVersions()) {
  manager_.Attach(*this);
  BuildCertificateTools();
}

// Members go in reverse order of declaration, so the certificate tools are destroyed before
// manager_, whose session holds their certificates.
GvwtVeltraceDocumentTool::~GvwtVeltraceDocumentTool() = default;

void GvwtVeltraceDocumentTool::BuildCertificateTools() {
  // Clearing comes before the session check, so the list ends up empty when there is no session.
  // References to earlier tools end here.
  certificates_.clear();
  GvwActiveSession* session = manager_.GetActiveSession();
  if (!session) return;
  for (GvwCertificate* certificate : session->GetCertificates()) {
    AddCertificateTool(std::make_unique<GvwtCertificateTool>(*certificate));
  }
}

void GvwtVeltraceDocumentTool::AddCertificateTool(std::unique_ptr<GvwtCertificateTool> tool) {
  tool->Attach(*this);
  certificates_.push_back(std::move(tool));
}

// A certificate was modified.
void GvwtVeltraceDocumentTool::Update(GSubject& subject) {
  // The cast holds for certificate tools only; UpdateWithMessage has sorted out manager_ by its
  // address before it calls this.
  const auto& tool = static_cast<const GvwtCertificateTool&>(subject);
  NotifyObservers(tool.GetCertificate().GetCertificateID(),
                  GvwClientMessageModifiedCertificate(doc_, tool.GetInstanceID()));
}

void GvwtVeltraceDocumentTool::UpdateWithMessage(GSubject& subject, std::int32_t) {
  if (&subject != &manager_) return Update(subject);
  // The list is rebuilt first, so that an observer who asks for the tools on hearing the news
  // finds the new ones.
  BuildCertificateTools();
  NotifyDocumentChanged();
}

void GvwtVeltraceDocumentTool::NotifyObservers(const GvwCertificateID& id, const GvwClientMessage& message) {
  if (GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance()) {
    workflow->NotifyObservers(id.type, message);
  }
}

void GvwtVeltraceDocumentTool::NotifyDocumentChanged() {
  if (GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance()) {
    workflow->NotifyAllObservers(GvwClientMessageCertDoc(doc_, GvwClientMessage::kDocumentChanged));
  }
}

void GvwtVeltraceDocumentTool::StartWorkflow() { manager_.RestartActiveSession(); }

void GvwtVeltraceDocumentTool::MergeHistory(GvwtVeltraceDocumentTool& source, bool dropLast) {
  manager_.MergeHistoryFrom(source.manager_, dropLast);
}

void GvwtVeltraceDocumentTool::CheckSessionChange(std::uint32_t categories) {
  GvwActiveSession* session = manager_.GetActiveSession();
  // Clients hear of it only when the session reports that the categories invalidated something.
  if (session && session->InvalidateCertificates(categories)) NotifyDocumentChanged();
}

const std::vector<std::unique_ptr<GvwtCertificateTool>>& GvwtVeltraceDocumentTool::GetCertificateTools() {
  manager_.GetActiveSession();  // makes them anew when the sessions could not be read after a save
  return certificates_;
}

GvwtCertificateTool& GvwtVeltraceDocumentTool::GetCertificateTool(const GBuffer& instance) {
  for (const auto& tool : GetCertificateTools()) {
    if (tool->GetInstanceID() == instance) return *tool;
  }
  throw GvwCertificateIDException(instance);
}

GvwtCertificateTool* GvwtVeltraceDocumentTool::AddCertificate(const GvwCertificateID& id) {
  GvwActiveSession* session = manager_.GetActiveSession();
  if (!session) return nullptr;
  // The handler is asked before anything is stored, so a refusal leaves session and list as they
  // were. A type without a handler is accepted.
  auto certificate = std::make_unique<GvwCertificateInSession>(manager_, id);
  GvwClientInterface* handler = GvwCertificateTypeRegistry::GetHandler(id.type);
  if (handler && !handler->AcceptCertificate(doc_, certificate->GetInstanceID())) return nullptr;
  // Made while the local pointer still owns the certificate. Moving the pointer into the session
  // leaves the object at its address.
  auto tool = std::make_unique<GvwtCertificateTool>(*certificate);
  session->AddCertificate(std::move(certificate));
  AddCertificateTool(std::move(tool));
  GvwtCertificateTool* added = certificates_.back().get();
  NotifyObservers(id, GvwClientMessageAddedCertificate(doc_, added->GetInstanceID()));
  return added;
}

void GvwtVeltraceDocumentTool::RemoveCertificateAt(std::int32_t index) {
  // Held until the function returns, because the message at the end still needs the instance
  // identifier.
  const std::unique_ptr<GvwtCertificateTool> tool = std::move(certificates_[index]);
  certificates_.erase(certificates_.begin() + index);
  // Copied before the session removes the certificate that it is read from.
  const GvwCertificateID id = tool->GetCertificate().GetCertificateID();
  manager_.GetActiveSession()->RemoveCertificate(index);
  NotifyObservers(id, GvwClientMessageRemovedCertificate(doc_, tool->GetInstanceID()));
}

void GvwtVeltraceDocumentTool::RemoveAllCertificates() {
  // Goes from the last to the first, so the remaining indices stay valid: three certificates are
  // removed as 2, 1, 0.
  for (std::size_t i = GetCertificateTools().size(); i > 0; --i) RemoveCertificateAt(static_cast<std::int32_t>(i) - 1);
  manager_.RemoveCertification();
}

// The tools of all documents.

GvwtVeltraceDocumentToolManager& GvwtVeltraceDocumentToolManager::Instance() {
  if (!TheToolManager()) TheToolManager() = std::make_unique<GvwtVeltraceDocumentToolManager>();
  return *TheToolManager();
}

void GvwtVeltraceDocumentToolManager::ReleaseInstance() {
  if (!TheToolManager()) return;
  // They may close documents of their own, which comes back here.
  const auto tools = std::exchange(TheToolManager()->tools_, {});
  // The manager goes with an empty table; the tools themselves are destroyed after it, on return.
  TheToolManager().reset();
}

GvwtVeltraceDocumentToolManager::GvwtVeltraceDocumentToolManager() {
  GReceiver<GADoc>::Subscribe(kGAWillClose);
  GReceiver<GADoc>::Subscribe(kGADidClose);
  GReceiver<GADocInsertPagesMessage>::Subscribe(kGAWillInsertPages);
}

GvwtVeltraceDocumentTool* GvwtVeltraceDocumentToolManager::GetDocumentTool(const GADoc& doc) {
  if (const auto at = tools_.find(doc); at != tools_.end()) return at->second.get();
  if (closing_.contains(doc)) return nullptr;
  // Read before the tool is made, so that the answer is the document's state from before.
  const bool wasModified = doc.IsModified();
  auto made = std::make_unique<GvwtVeltraceDocumentTool>(doc);
  GvwtVeltraceDocumentTool* tool = tools_.emplace(doc, std::move(made)).first->second.get();
  // Nobody listened yet.
  GvwActiveSession* session = wasModified ? tool->GetSessionManager().GetActiveSession() : nullptr;
  // Edits from before the tool existed can't be told apart, so one entry with all categories
  // stands for them.
  if (session) session->GetEditLogger().LogChange(GvwTexts::kModifiedBefore, GOVCertify::kAll);
  return tool;
}

void GvwtVeltraceDocumentToolManager::Receive(std::intptr_t key, const GADoc& doc) {
  if (key == kGADidClose) {
    closing_.erase(doc);
    return;
  }
  // Marked before the tool is destroyed, so that a request in the meantime gets null and not a new
  // tool.
  closing_.insert(doc);
  const auto node = tools_.extract(doc);  // it goes when the table no longer knows it
}

// Pages come without the history of the document that they were in: its signature would be none of ours.
void GvwtVeltraceDocumentToolManager::Receive(std::intptr_t, const GADocInsertPagesMessage& message) {
  // Called for its effect alone: the source has its tool before the pages are taken from it.
  if (message.source != message.doc) GetDocumentTool(message.source);
}
