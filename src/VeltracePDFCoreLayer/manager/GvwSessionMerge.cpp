/*
 * Gives a document the history of another one in place of its own. Both managers load first, then
 * the target's own history goes, the source's stored entries, private data and record are copied,
 * and the sessions are built again from those copies. A new active session follows, which notes
 * the merge as a change.
 */
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/format/Store.h"
#include "VeltracePDFCoreLayer/manager/GvwFileTraces.h"
#include "VeltracePDFCoreLayer/manager/GvwPrivateDataReaderWriter.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"
#include "pdf-core/graph/GAClone.h"

void GvwSessionManager::RemoveCertification() {
  dict_.Remove();
  record_->Clear();
  WriteRecordToXMP();
  doc_.GetRoot().Remove("VT2"_name);
  isRecordDamaged_ = unknownEdits_ = false;
  // The sessions are reloaded after the dictionary, the record and the "VT2" entry have been
  // cleared, so that they reflect the emptied state.
  ReloadSessions();
  GvwSignatureSupport::RemoveHistorySignatureField(doc_);
}

void GvwSessionManager::MergeHistoryFrom(GvwSessionManager& source, bool dropLast) {
  constexpr std::int32_t kWrongArgument = 2201;
  // Merged with itself, a document would lose its history in RemoveCertification before it could
  // be copied.
  if (source.doc_ == doc_) throw GSimpleException(kWrongArgument);
  source.EnsureLoaded();
  EnsureLoaded();
  if (IsVeltraceDocument()) RemoveCertification();
  if (source.IsVeltraceDocument()) TakeHistoryOf(source, dropLast);
  origin_ = source.origin_;
}

void GvwSessionManager::TakeHistoryOf(GvwSessionManager& source, bool dropLast) {
  // The index of the last finished session: of five sessions it is 3 if one is active, otherwise
  // 4. With nothing but an active session it is -1, and nothing is dropped.
  const std::int32_t last = source.sessions_.GetCount() - (source.active_ ? 2 : 1);
  const auto* dropped = dropLast && last >= 0 ? source.sessions_[last]->As<GvwHistorySession>() : nullptr;

  if (GAObject history = source.dict_.GetVeltraceDict(); history.Is(kGADict)) {
    GADeepCloneStrategy strategy;
    history.ReplaceWithCopy(strategy, doc_);
    dict_.GetOrCreatePrivateDict().Put("VeltraceWF"_name, history);
    if (writes1_ || (active_ && active_->GetCertify1().HasPreflightData())) CopySessionsFrom(source);
    const GAArray entries = dict_.GetSessionsArray();
    if (dropped && dropped->GetCertify1() && entries.IsValid() && entries.GetCount() > 0) {
      entries.RemoveAt(entries.GetCount() - 1);
    }
  }

  // The record goes by way of its stored form, and with it the data that it refers to.
  TXMPMeta transfer;
  VT2::Store::WriteTo(*source.record_, transfer);
  for (const std::string& key : source.record_->GetReferencedKeys()) {
    privateData_->Write(key, source.privateData_->Read(key));
  }
  VT2::Store::Read(transfer, *record_);
  const auto removeLast = [this] {
    if (!record_->GetSessions().empty()) record_->RemoveSession(*record_->GetSessions().back(), false);
  };
  // The order matters, as removeLast takes from the end. Of A, B and the source's active session,
  // the active one goes first and then, if it is to be dropped, B.
  if (source.record_->GetActiveSession()) removeLast();
  if (dropped && dropped->GetCertify2()) removeLast();

  DeleteSessions();
  pending_ = -1;
  CreateSessions(false);
  CopyHistoryStateFrom(source, dropped && dropped->GetCertify1());
  CheckHistorySignature(*source.traces_);
  StartActiveSession(false);
  // Nobody knows how the document came from that state to this one.
  record_->GetActiveSession()->changeDescs.push_back(
      VT2::LangAltFromText(GvwTexts::kHistoryMerged.ToString().ToUTF8()));
  active_->GetEditLogger().LogChange(GvwTexts::kHistoryMerged, GOVCertify::kAll);
  if (writes1_ || active_->GetCertify1().HasPreflightData()) {
    WriteOriginalDocumentRecord(source.doc_, doc_.GetPathName());
  }
}
