/*
 * Carries the session in progress through a save. Before the save, the PDF version is settled and
 * the session goes into the sessions array, the XMP record or both, while stored_ keeps what a
 * failure has to put back. After it, a failure restores the session from stored_, and a success
 * ends the session and reloads the history. If a signature is in progress, that reload waits for
 * the signature message.
 */
#include <tuple>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/manager/GvwFileTraces.h"
#include "VeltracePDFCoreLayer/manager/GvwHeaderVersion.h"
#include "VeltracePDFCoreLayer/manager/GvwPrivateDataReaderWriter.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureTracker.h"
#include "VeltracePDFCoreLayer/stamps/GvwStamp.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"
#include "VisitorFrameworkLayer/certification/GvwClientMessage.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GASavedFile.h"
#include "pdf-core/security/GADocSaveParams.h"

// The save of a document with a history: the session in progress goes into it, and a new one begins.

namespace {

// For those who want to see the save before the history does.
constexpr std::intptr_t kWillSaveHistory = 1900;

// Compression modes of a save.
constexpr std::int32_t kNoObjectStreams = 2, kObjectStreams = 3;

bool MayHaveObjectStreams(const GADoc& doc) { return (doc.GetIntSetting() & kGAWithoutObjectStreams) == 0; }

bool ChangesSecurity(const GADoc& doc, const GADocSaveParams& params) {
  // An encrypted document is tested with a copy of the parameters: if the copy will not stay
  // incremental when asked to, the save counts as changing the security. The caller's parameters
  // are not touched. An unencrypted document counts as changed if a password that isn't empty is
  // set and security is not being removed.
  if (doc.IsEncrypted()) {
    GADocSaveParams update = params;
    update.SetIncremental(true);
    return !update.IsIncremental();
  }
  // Only a password encrypts.
  const auto isSet = [](const GBuffer* password) { return password && !password->IsEmpty(); };
  return !params.GetRemoveSecurity() && (isSet(params.GetOwnerPassword()) || isSet(params.GetUserPassword()));
}

}  // namespace

void GvwSessionManager::Receive(std::intptr_t, const GPair<GODocument*, const GADocSaveParams*>& message) {
  GODocument& document = *message.first;
  if (document.GetGADocRef() != doc_ || !IsVeltraceDocument() || tracker_->IsSignatureInProgress()) return;
  // A signature that is there would no longer hold, and the history with it.
  if (!writes2_ && !traces_->GetSignatureState()) return;
  GvwSignatureSupport::RequestHistorySignature(document, record_->GetLatestProofOfPreflight() != nullptr);
}

bool GvwSessionManager::WritesVersion1() {
  // The first generation is written if it is switched on, but also without that if the active
  // session has preflight data in it, or if there is no well-formed XMP metadata that could take
  // the record.
  if (writes1_ || (active_ && active_->GetCertify1().HasPreflightData())) return true;
  // The session has to be somewhere.
  const GOXMPMetadata* metadata = GetMetadata();
  return !metadata || !metadata->IsWellFormed();
}

void GvwSessionManager::Receive(std::intptr_t, const GADocWillSaveMessage& message) {
  if (message.doc != doc_) return;
  EnsureLoaded();
  GADocSaveParams& params = *message.params;
  if (IsVeltraceDocument()) params.SetMergeObjects(true);
  // Observers get their turn before the session is stored, so that what they change in the
  // document or the parameters can still be taken into account.
  GSignal<GADocWillSaveMessage>::For(kWillSaveHistory).Emit(message);
  // After a merge origin_ is that of the source, so the two differ and the document has to be
  // written in full.
  if (doc_ != origin_) params.SetIncremental(false);
  // This has to come before the session is stored: it may turn an incremental save into a full
  // one, and StoreActiveSession branches on that.
  DecideVersion(params);
  if (active_) StoreActiveSession(params);
}

// None that was taken out earlier fits a file that is written anew.
void GvwSessionManager::DropRemovedSignatures() {
  const GAArray entries = dict_.GetSessionsArray();
  for (std::int32_t i = 0, count = entries.IsValid() ? entries.GetCount() : 0; i < count; ++i) {
    if (!entries.GetAt(i).Is(kGAStream)) continue;
    const GADict entry = entries.GetStreamAt(i).GetDict();
    const GAArray changes = GvwWorkflowDict::GetStampChanges(entry);
    // Runs backwards because RemoveAt moves up the elements behind: with removed signatures at 1
    // and 2, taking out 1 first would bring the other one to 1, where a forward loop had already
    // been.
    for (std::int32_t j = changes.IsValid() ? changes.GetCount() : 0; j-- > 0;) {
      const GAObject change = changes.GetAt(j);
      if (!change.Is(kGADict)) continue;
      if (!GAIsName(GADict::FromObject(change).Get("Type"_name), "RemovedDigSig"_name)) continue;
      // The entry is kept along with the change, so that TakeBackActiveSession knows which list to
      // put it back into.
      stored_->removedSignatures.push_back({entry, change});
      changes.RemoveAt(j);
    }
  }
}

// What no edit tells, and checks see all the same. They must not stand for a file that would no longer pass them.
void GvwSessionManager::LogNewForm(const GADocSaveParams& params) {
  const bool changesSecurity = ChangesSecurity(doc_, params);
  // Without a change of security, nothing is logged for an incremental save or for a full one that
  // leaves the linearization as it was. A linearized document saved in full without linearization
  // is logged.
  if (!changesSecurity && (params.IsIncremental() || params.IsLinearize() == doc_.IsLinearized())) return;
  // States and zones are copied before LogChange, which may alter them; TakeBackNewForm needs the
  // values from before. Certificates that are already invalidated are passed over.
  for (VT2::Certificate* certificate : record_->GetCertificates()) {
    if (!certificate->IsInvalidated()) stored_->certificates.emplace_back(certificate, certificate->GetState());
  }
  stored_->zones = record_->GetActiveSession()->zones;
  stored_->state = active_->GetCertify1().GetState();
  stored_->formRecord = active_->GetEditLogger().LogChange(
      GvwTexts::kSavedOtherwise, changesSecurity ? GOVCertify::kSecurity : GOVCertify::kNothing);
}

void GvwSessionManager::TakeBackNewForm(const StoredSession& stored) {
  // A negative formRecord means that LogNewForm logged nothing, so there is nothing to restore.
  if (stored.formRecord < 0) return;
  // The record is removed first, so that the copied zones and states have the last word.
  active_->GetEditLogger().RemoveRecord(stored.formRecord);
  record_->GetActiveSession()->zones = stored.zones;
  for (const auto& [certificate, state] : stored.certificates) certificate->SetState(state);
  active_->GetCertify1().SetState(stored.state);
}

void GvwSessionManager::DropVoidFileRecord() {
  if (!isFileRecordVoid_) return;
  GADict session;
  active_->GetCertify1().GetPrivateData(session);
  if (session.IsValid()) session.Remove("Dromal"_name);
  // Cleared last: if reading the private data throws, the flag stays set and the next save tries
  // again.
  isFileRecordVoid_ = false;
}

void GvwSessionManager::StoreActiveSession(GADocSaveParams& params) {
  // This comes before HasDromalRecord is asked below; a record left over from a failed save must
  // not pass for a current one.
  DropVoidFileRecord();
  stored_ = std::make_unique<StoredSession>();
  const bool writes1 = WritesVersion1();
  if (writes1) ConvertSessionsToVersion1();
  // What the save itself does to the document from here on is not an edit by the user.
  // TakeBackActiveSession starts the listening again.
  active_->GetEditLogger().StopListening();
  if (GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance()) {
    workflow->NotifyAllObservers(GvwClientMessageCertDoc(doc_, GvwClientMessage::kWillStoreSession));
  }
  VT2::Session* session = record_->GetActiveSession();
  if (!params.IsIncremental()) {
    // A full save begins again at 0; the old value is kept in case the save fails.
    if (session) stored_->startByte = std::exchange(session->startByte, 0);
    DropRemovedSignatures();
    if (writes1 && !active_->HasDromalRecord()) WriteOriginalDocumentRecord(doc_, params.GetPathName());
  }
  if (writes1_ ? active_->AttachLegacyCertificate() : active_->DetachLegacyCertificate()) NotifySessionsChanged();
  active_->CompleteCertificates();
  // The change has to be logged before SaveSession and WriteRecordToXMP, or the stored session
  // would lack it.
  LogNewForm(params);
  active_->SetEndTime(GDateTime::Now());

  if (writes1) {
    const GAStream entry = active_->GetCertify1().SaveSession(privateData_->GetPrivateDataFilter());
    dict_.GetOrCreateSessionsArray().Append(entry);
    // Tells TakeBackActiveSession that the last element of the array belongs to this save and has
    // to go if it fails.
    stored_->hasEntry = true;
    const bool patchesHeader = keepVersion_ && params.IsIncremental() && MayPatchHeader();
    // Both start out as the header's version, so that without a patch newMinor below becomes -1
    // and the header is left alone. With header 1.4 and document 1.6, newMinor is 6.
    std::int32_t major = headerMajor_, minor = headerMinor_;
    if (patchesHeader) {
      doc_.GetPDFVersion(major, minor);
      RecordVersionChange(entry.GetDict());
      stored_->catalogVersion = doc_.GetRoot().Get("Version"_name);
      // The header is going to state the version, so the catalogue's entry goes; the old value is
      // kept for a failure.
      doc_.GetRoot().Remove("Version"_name);
    }
    // The stamp covers all but itself and the signature, which comes last.
    params.SetFinisher([this, entry, inner = params.GetFinisher(),
                        newMinor = minor != headerMinor_ ? minor : -1](const GASavedFile& saved) {
      // The digit has to be patched before the stamp is computed, since the stamp covers the
      // header too. A finisher that was set before runs last.
      if (newMinor >= 0) GvwPatchHeaderVersion(*saved.GetFile(), newMinor);
      GvwStamp::WriteInto(saved, entry, tracker_->GetUnsignedValue());
      if (inner) inner(saved);
    });
  }
  if (writes2_) {
    WriteRecordToXMP();
  } else {
    traces_->PutBackRecord(GetMetadata(), *record_);
  }
}

// After a failure the document is as it was, and the session goes on.
void GvwSessionManager::TakeBackActiveSession() {
  // Moving stored_ out leaves it empty, so a second failure message finds nothing to take back.
  const std::unique_ptr<StoredSession> stored = std::move(stored_);
  if (!stored || !active_) return;
  if (stored->hasEntry) {
    const GAArray entries = dict_.GetSessionsArray();
    const std::int32_t last = entries.IsValid() ? entries.GetCount() - 1 : -1;
    if (last >= 0) {
      active_->GetCertify1().StampChanges(entries.GetAt(last));
      entries.RemoveAt(last);
    }
  }
  for (const auto& [entry, change] : stored->removedSignatures) {
    GvwWorkflowDict::GetOrCreateStampChanges(entry).Append(change);
  }
  if (!stored->fileKey.IsNull()) {
    isFileRecordVoid_ = true;
    try {
      DropVoidFileRecord();
    } catch (const GException&) {  // it lies in a file of its own; if that is out of reach, the next save does it
    }
    dict_.GetOrCreateFileMapping().Remove(stored->fileKey);
    for (const auto& [reference, copy] : stored->fileCopies) reference.Put("FileStream"_name, copy);
  }
  // An invalid or null value means that no version was taken out of the catalogue, so none is put
  // back.
  if (stored->catalogVersion.IsValid() && !stored->catalogVersion.IsNull()) {
    doc_.GetRoot().Put("Version"_name, stored->catalogVersion);
  }
  active_->GetCertify1().SetEndTime(GvwNoDate());
  if (VT2::Session* session = record_->GetActiveSession()) {
    // A negative startByte means that the save did not reset it, as with an incremental one.
    if (stored->startByte >= 0) session->startByte = stored->startByte;
    session->ClearEndTime();
  }
  active_->GetEditLogger().StartListening();
  TakeBackNewForm(*stored);
}

void GvwSessionManager::Receive(std::intptr_t key, const GADocDidSaveMessage& message) {
  if (message.doc != doc_) return;
  if (key == kGASaveFailed) {
    TakeBackActiveSession();
    tracker_->DropUnsignedValue();
    return TakeOutTraces();
  }
  stored_.reset();
  unknownEdits_ = false;  // the session that was saved has noted them
  // The saved session has to end before the reload.
  if (record_->GetActiveSession()) record_->EndSession();
  reloadPending_ = tracker_->IsSignatureInProgress();
  if (!reloadPending_) ReloadAfterSave();
}

// The file is saved: what goes wrong now must not look like a failure of that.
void GvwSessionManager::ReloadAfterSave() {
  // Set before the attempt, so that it holds if EnsureLoaded throws; the exception goes no further
  // than this method.
  reloadFailed_ = true;
  try {
    EnsureLoaded();
  } catch (const GException&) {
  }
}

void GvwSessionManager::Receive(std::intptr_t, const GADocDigSignatureMessage& message) {
  // The exchange clears the flag, so one pending reload is done once. Messages for other documents
  // leave it as it is.
  if (message.doc == doc_ && std::exchange(reloadPending_, false)) ReloadAfterSave();
}

// The PDF version.

bool GvwSessionManager::IsSaveVersionKept(const GADocSaveParams& params) const {
  std::int32_t major, minor;
  params.GetPDFVersion(major, minor);
  // Version 0.0 means that the caller asks for none. Otherwise just a version up to 1.4 together
  // with object streams is let through, a pair that DecideVersion resolves: 1.4 with
  // kObjectStreams gives true, 1.6 gives false.
  if (major == 0 && minor == 0) return true;
  return major == 1 && minor <= 4 && MayHaveObjectStreams(doc_) && params.GetCompressionMode() == kObjectStreams;
}

void GvwSessionManager::DecideVersion(GADocSaveParams& params) {
  keepVersion_ = versionSetByTool_ || (keepVersionRequested_ && IsSaveVersionKept(params));
  if (!keepVersion_) return;
  std::int32_t major, minor, asked, askedMinor;
  doc_.GetPDFVersion(major, minor);
  params.GetPDFVersion(asked, askedMinor);
  // A request can lower the version but not raise it. If the document is 1.7 and 1.4 is asked for,
  // both become 1.4; if it is 1.4 and 1.7 is asked for, the parameters are set back to 1.4.
  if (asked > 0 && askedMinor > 0 && std::tie(asked, askedMinor) < std::tie(major, minor)) {
    major = asked, minor = askedMinor;
    doc_.SetPDFVersion(major, minor);
  }
  params.SetPDFVersion(major, minor);
  // Object streams would need more.
  if (major == 1 && minor <= 4 && MayHaveObjectStreams(doc_) && params.GetCompressionMode() == kObjectStreams) {
    params.SetCompressionMode(kNoObjectStreams);
    params.SetIncremental(false);
  }
}

// An update says its version in the catalogue; the header is better for old readers, where nothing else depends on its
// bytes and one digit will do.
bool GvwSessionManager::MayPatchHeader() const {
  std::int32_t major, minor;
  doc_.GetPDFVersion(major, minor);
  // Going from 1.4 to 1.7 changes one digit in place. Going from 1.7 to 2.0 would change the major
  // version too, and is refused.
  if (major != headerMajor_ || minor < 0 || minor > 9) return false;
  // A signature covers the header's bytes, so any signed field other than the history's own rules
  // the patch out.
  for (const auto& field : GODigitalSignatureSupport::GetSignedFields(doc_)) {
    if (!GvwSignatureSupport::IsHistorySignatureField(*field)) return false;
  }
  return true;
}

void GvwSessionManager::RecordVersionChange(const GADict& entry) const {
  std::int32_t major, minor;
  doc_.GetPDFVersion(major, minor);
  // If the header already has the right version, no byte changes and there is nothing to note.
  if (major == headerMajor_ && minor == headerMinor_) return;
  const GADict change(doc_, kGAIndirect);
  change.Put("Type"_name, GAName(doc_, "Version"_name));
  // Stamps taken earlier saw the old digit. With both digits noted, for example 4 and 7, the
  // difference can be accounted for.
  change.Put("OldMinor"_name, GANumber(doc_, headerMinor_));
  change.Put("NewMinor"_name, GANumber(doc_, minor));
  GvwWorkflowDict::GetOrCreateStampChanges(entry).Append(change);
}
