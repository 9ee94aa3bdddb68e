/*
 * Sets up the history of one document and looks after its session in progress and its record in
 * the metadata. The constructor reads the record, builds the list and then subscribes to save and
 * signing messages; GetSessions and GetActiveSession repeat a reload that failed. sessions_ owns
 * the sessions, while active_ and history1_ point into them, so DeleteSessions clears all of them
 * together. Without a history, active_ is null and a placeholder ends the list, until
 * RestartActiveSession or an imported ticket puts a real session in its place.
 */
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/format/Store.h"
#include "VeltracePDFCoreLayer/manager/GvwDamage.h"
#include "VeltracePDFCoreLayer/manager/GvwEarlierFiles.h"
#include "VeltracePDFCoreLayer/manager/GvwFileTraces.h"
#include "VeltracePDFCoreLayer/manager/GvwPrivateDataReaderWriter.h"
#include "VeltracePDFCoreLayer/manager/GvwRecordText.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionUnknown.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureTracker.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"

// A `versions` of 0 turns on both generations. The record owns the private data object through its
// unique_ptr; privateData_ is a plain pointer to it and must not be deleted here.
GvwSessionManager::GvwSessionManager(const GADoc& doc, std::uint32_t versions)
    : doc_(doc),
      origin_(doc),
      dict_(doc),
      privateData_(new GvwPrivateDataReaderWriter(doc)),
      record_(std::make_unique<VT2::Root>(std::unique_ptr<VT2::PrivateDataReaderWriter>(privateData_))),
      traces_(std::make_unique<GvwFileTraces>(doc)),
      writes1_((versions & kVersion1) != 0 || versions == 0),
      writes2_((versions & kVersion2) != 0 || versions == 0),
      tracker_(std::make_unique<GvwSignatureTracker>(doc)) {
  // New private data take the filter of the newest history entry, if that is a stream. FlateDecode
  // is used when no filter was found.
  if (privateData_->GetPrivateDataFilter().IsEmpty()) {
    const GAArray entries = dict_.GetSessionsArray();
    const GAObject last = entries.IsValid() ? dict_.GetHistoryEntry(entries.GetCount() - 1) : GANull();
    if (last.Is(kGAStream)) SetPrivateDataFilter(GAStream::FromObject(last).GetDict().Get("Filter"_name));
  }
  if (privateData_->GetPrivateDataFilter().IsEmpty()) SetPrivateDataFilter(GAName(doc_, "FlateDecode"_name));
  doc_.GetHeaderVersion(headerMajor_, headerMinor_);
  // Has to come before ReloadSessions, which builds the second-generation parts from the record
  // and asks it whether there is a history at all.
  ReadRecordFromXMP();
  ReloadSessions();

  // Subscribed last, so that messages find a list that is ready.
  GReceiver<GADocWillSaveMessage>::Subscribe(kGAWillSave);
  GReceiver<GADocDidSaveMessage>::Subscribe(kGADidSave);
  GReceiver<GADocDidSaveMessage>::Subscribe(kGASaveFailed);
  GReceiver<GADocDigSignatureMessage>::Subscribe(kGADidSign);
  GReceiver<GADocDigSignatureMessage>::Subscribe(kGASigningFailed);
  GReceiver<GPair<GODocument*, const GADocSaveParams*>>::Subscribe(kGOWillSaveDocument);
}

GvwSessionManager::~GvwSessionManager() { DeleteSessions(); }

// Sessions go from the newest to the oldest, because a first-generation part is given a pointer to
// the one before it. The plain pointers are cleared first, so none outlives its target.
void GvwSessionManager::DeleteSessions() {
  active_ = nullptr;
  earlierFiles_.reset();
  history1_.Clear();
  while (!sessions_.IsEmpty()) sessions_.RemoveLast();
}

void GvwSessionManager::SetPrivateDataFilter(const GAObject& filter) {
  privateData_->SetPrivateDataFilter(GvwStreamFilter(filter));
}

GPtrTable<GvwSession>& GvwSessionManager::GetSessions() {
  EnsureLoaded();
  return sessions_;
}

GvwActiveSession* GvwSessionManager::GetActiveSession() {
  EnsureLoaded();
  return active_;
}

void GvwSessionManager::EnsureLoaded() {
  // The flag is cleared before the attempt, so calls to GetSessions during the reload don't start
  // another one. A failure empties the list, sets the flag again and passes the exception on to
  // the caller.
  if (!reloadFailed_) return;
  reloadFailed_ = false;
  try {
    doc_.GetHeaderVersion(headerMajor_, headerMinor_);
    ReloadSessions();
  } catch (...) {
    DeleteSessions();
    // The next attempt begins its own.
    if (VT2::Session* begun = record_->GetActiveSession()) record_->RemoveSession(*begun, false);
    reloadFailed_ = true;
    throw;
  }
}

GvwEarlierFiles& GvwSessionManager::GetEarlierFiles() {
  if (!earlierFiles_) earlierFiles_ = std::make_unique<GvwEarlierFiles>(doc_);
  return *earlierFiles_;
}

bool GvwSessionManager::IsVeltraceDocument() const {
  // A damaged record counts, too: the document had a history, even if nothing of it could be read.
  return active_ || dict_.GetVeltraceDict().Is(kGADict) || !record_->GetSessions().empty() ||
         record_->HasPendingCertificate() || isRecordDamaged_;
}

std::vector<std::int64_t> GvwSessionManager::GetRevisionEnds() const {
  std::vector<std::uint64_t> ends;
  doc_.GetRevisionOffsets(ends);
  // Signed from here on, since positions are compared with values that may be negative.
  return {ends.begin(), ends.end()};
}

// The session in progress.

void GvwSessionManager::NotifySessionsChanged() {
  // The certificates are reset before the observers hear of the change, so they don't see old
  // ones.
  if (active_) active_->ResetCertificates();
  Notify(0);
}

void GvwSessionManager::StartActiveSession(bool check) {
  if (check && !IsVeltraceDocument()) {
    // Only a placeholder: active_ stays null, and RestartActiveSession relies on finding it at the
    // end of the list.
    sessions_.Append(std::make_unique<GvwSessionUnknown>(*this, GvwTexts::kActiveSession.ToString(),
                                                         GvwSessionUnknown::kNoLength, GvwSessionState::kOriginal));
    NotifySessionsChanged();
    return;
  }
  VT2::Session& session = record_->StartSession(true);
  const std::vector<std::int64_t> revisions = GetRevisionEnds();
  // The session begins where the file ends now. With revisions ending at 1000 and 2500 it gets
  // 2500, by which the merger can later match it to the revision that follows.
  session.startByte = revisions.empty() ? 0 : revisions.back();

  // Looked up before the new session is in the list, so this is a stored part. Edits of unknown
  // extent count as changes in all zones, and the description tells why.
  const GvwHistorySessionCertify2* latest = GetLatestVersion2Part();
  if (unknownEdits_ || (latest && latest->GetState() == GvwRecordState::kInvalid)) {
    record_->RegisterChanges({VT2::kAllZones});
    session.changeDescs.push_back(VT2::LangAltFromText(GvwTexts::kUnknownEditsFound.ToString().ToUTF8()));
  }

  auto active = std::make_unique<GvwActiveSession>(*this, history1_.IsEmpty() ? nullptr : history1_.GetLast());
  active_ = active.get();
  isFileRecordVoid_ = false;
  sessions_.Append(std::move(active));
  // A stored session without a first-generation entry lies before this one, so no earlier
  // preflight result may carry over.
  if (pending_ >= 1) {
    const GAKeepModifiedScope keep(doc_);
    active_->GetCertify1().SetState(GvwDocumentState::kNotPreflighted);
  }
  // Listening starts only now, so that the setup above doesn't end up in the edit log.
  active_->GetEditLogger().StartListening();
  NotifySessionsChanged();
}

void GvwSessionManager::RestartActiveSession() {
  if (active_) return;
  // Read before the session starts. Edits made until then were not listened to, so a single record
  // for everything stands for them.
  const bool wasModified = doc_.IsModified();
  // Takes away the placeholder. Passing false below skips the test for a history, which would only
  // bring it back.
  sessions_.RemoveLast();
  StartActiveSession(false);
  if (wasModified) active_->GetEditLogger().LogChange(GvwTexts::kModifiedBefore, GOVCertify::kAll);
}

// The record in the metadata.

// Observed, since others may replace them.
GOXMPMetadata* GvwSessionManager::GetMetadata() {
  GOObjectFactory* factory = GOObjectFactory::GetInstance();
  if (!factory) return nullptr;
  GOXMPMetadata* metadata = factory->GetXMPMetadata(doc_, GOXMPAccess::kLoadOrEmpty);
  const GAObject stored = doc_.GetRoot().Get("Metadata"_name);
  const GAObject& source = metadata->GetSource();
  // The catalog may name other metadata than those in the cache, which are then loaded again. If
  // both are null, they count as the same.
  if (!(source == stored) && !(source.IsNull() && stored.IsNull())) metadata->LoadFromDocument(doc_);
  metadata->Attach(*this);
  return metadata;
}

// One that can't be read was changed by an unknown program. The next save writes a good one in its place.
void GvwSessionManager::ReadRecordFromXMP() {
  const GOXMPMetadata* metadata = GetMetadata();
  if (!metadata || !metadata->GetMeta()) return;
  try {
    VT2::Store::Read(*metadata->GetMeta(), *record_);
  } catch (...) {
    // Only damage is handled here; other failures go on to the caller.
    if (!GvwIsDamageInHand()) throw;
    // Copying from an empty TXMPMeta replaces what the failed read may have left. Of the two
    // flags, one makes IsVeltraceDocument true, and the other lets StartActiveSession record
    // changes in all zones.
    VT2::Store::CopyCertificationProperties(TXMPMeta(), record_->GetXMPMeta());
    isRecordDamaged_ = unknownEdits_ = true;
  }
}

void GvwSessionManager::TakeOutTraces() {
  if (!active_) return;
  // Taking out the traces changes the document, but is no edit of the user. Each way out resumes
  // the log, also the one that throws.
  active_->GetEditLogger().Suspend();
  try {
    traces_->TakeOut(GetMetadata());
  } catch (...) {  // what can't be taken out stays
    active_->GetEditLogger().Resume();
    if (!GvwIsDamageInHand()) throw;
    return;
  }
  active_->GetEditLogger().Resume();
}

void GvwSessionManager::WriteRecordToXMP() {
  GOXMPMetadata* metadata = GetMetadata();
  // Metadata that are not well-formed are left as they are. The record is written first, since Add
  // works from its XMP afterwards.
  if (!metadata || !metadata->IsWellFormed()) return;
  VT2::Store::Write(*record_);
  GvwRecordText::Add(doc_, record_->GetXMPMeta(), *metadata);
}

// Who replaces the metadata may have put the ticket of a preflight into them.
void GvwSessionManager::UpdateWithMessage(GSubject& subject, std::int32_t message) {
  GOXMPMetadata* metadata = GOObjectFactory::GetInstance()->GetXMPMetadata(doc_, GOXMPAccess::kCachedOnly);
  if (metadata != &subject || message != GOXMPMetadata::kReplaced) return;
  // Asked before the import, which may itself give the record a pending certificate and so make
  // this true.
  const bool hadHistory = IsVeltraceDocument();
  try {
    if (!VT2::Store::ImportPreflightTicket(*metadata->GetMeta(), *record_)) return;
    if (active_) {
      NotifySessionsChanged();
    } else if (!hadHistory) {
      // The placeholder makes room for a real session. The check passes now because of the
      // imported ticket, and the lines below rely on active_ being set.
      sessions_.RemoveLast();
      StartActiveSession(true);
      active_->SetComment(GvwTexts::kStartedByTicket.ToString());
    } else {
      return;
    }
    active_->GetEditLogger().LogChange(GvwTexts::kTicketAdded, GOVCertify::kNothing);
  } catch (const VT2::Exception&) {  // a bad ticket is none
  }
}
