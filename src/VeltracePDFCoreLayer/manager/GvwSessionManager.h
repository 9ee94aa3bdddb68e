#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "PDFObjectLayer/core/GPtrTable.h"
#include "VeltracePDFCoreLayer/manager/GvwWorkflowDict.h"
#include "VeltracePDFCoreLayer/sessions/GvwSession.h"
#include "pdf-core/objects/GADocMessages.h"

class GADocSaveParams;
class GODocument;
class GvwActiveSession;
class GvwHistorySessionCertify1;
class GvwHistorySessionCertify2;
class GvwPrivateDataReaderWriter;
class GvwSessionUnknown;
class GvwSignatureTracker;
struct GvwSessionTriple;

namespace VT2 {
class Root;
}

// The history of one open document, in both generations: its sessions from the oldest to the one in progress, which is
// there as soon as the document has a history. It watches the document: each save stores the session in progress and
// starts the next one, a failed save takes back what was stored. Its observers hear when the sessions are others.
class GvwSessionManager final : public GObserver,
                                public GSubject,
                                private GReceiver<GADocWillSaveMessage>,
                                private GReceiver<GADocDidSaveMessage>,
                                private GReceiver<GADocDigSignatureMessage>,
                                private GReceiver<GPair<GODocument*, const GADocSaveParams*>> {
 public:
  // Which generations of the history saves write; none means both.
  static constexpr std::uint32_t kVersion1 = 1;
  static constexpr std::uint32_t kVersion2 = 2;

  GvwSessionManager(const GADoc& doc, std::uint32_t versions);
  ~GvwSessionManager() override;

  const GADoc& GetDoc() const { return doc_; }
  GPtrTable<GvwSession>& GetSessions() { return sessions_; }
  GvwActiveSession* GetActiveSession() const { return active_; }  // null while the document has no history
  VT2::Root& GetRecord() const { return *record_; }
  // Whether it has a history, or is about to get one.
  bool IsVeltraceDocument() const;

  // Gives a document without a history its first session. A new session in place of the active one logs that the
  // document was modified before.
  void StartWorkflow();
  void RestartActiveSession();
  // Takes the history out of the document.
  void RemoveCertification();
  // In place of the document's own history. The session in progress does not come along, nor the last stored one when
  // `dropLast` says so. Throws 2201, and changes nothing, for the document itself.
  void MergeHistoryFrom(GvwSessionManager& source, bool dropLast);
  // Makes the file as it lies there now a session before the active one.
  void AppendHistorySession(const GString& comment);

  // Verifies the stored history, once after each change of the sessions.
  void EnsureVerified();

  // The PDF version is the user's choice: saves keep it, where they can and where they must.
  void SetKeepVersionRequested(bool requested) { keepVersionRequested_ = requested; }
  void SetVersionSetByTool(bool set) { versionSetByTool_ = set; }
  // What is kept of the files that sessions started from.
  enum class FileMapping : std::int32_t { kPaths, kCopyOfNewest, kPathsOnly };
  void SetFileMappingMode(FileMapping mode) { fileMapping_ = mode; }
  // For data that are stored from now on: what a stream's "Filter" may be.
  void SetPrivateDataFilter(const GAObject& filter);
  GAObject GetPrivateDataFilter() const;

  void UpdateWithMessage(GSubject& subject, std::int32_t message) override;

 private:
  void Receive(std::intptr_t key, const GADocWillSaveMessage& message) override { OnDocWillSave(key, message); }
  void Receive(std::intptr_t key, const GADocDidSaveMessage& message) override { OnDocDidSave(key, message); }
  void Receive(std::intptr_t key, const GADocDigSignatureMessage& message) override { OnDocDigSignature(key, message); }
  void Receive(std::intptr_t key, const GPair<GODocument*, const GADocSaveParams*>& message) override {
    OnDocSaveParams(key, message);
  }

  // Building the list of sessions from what the document says of its history (GvwSessionList.cpp).
  void ReloadSessions();
  void CollectHistorySources(std::vector<std::int64_t>& revisions, GPtrTable<GvwHistorySessionCertify1>& parts1,
                             GPtrTable<GvwHistorySessionCertify2>& parts2);
  void CreateSessionsFromTriples(const std::vector<GvwSessionTriple>& triples,
                                 const std::vector<std::int64_t>& revisions);
  void CheckHistorySignature(const GADoc& doc);
  void MarkUnknownEdits();
  void MarkUnknownEditsIfUnchecked();
  void CopyHistoryStateFrom(GvwSessionManager& source, bool skipLast);
  GvwHistorySessionCertify2* GetLatestVersion2Part();
  void DeleteSessions();

  // The session in progress; with `check` a document without a history gets none, only its place in the list.
  void StartActiveSession(bool check);
  void InitPrivateDataFilter();
  void NotifySessionsChanged();

  // The save.
  void OnDocSaveParams(std::intptr_t key, const GPair<GODocument*, const GADocSaveParams*>& message);
  void OnDocWillSave(std::intptr_t key, const GADocWillSaveMessage& message);
  void OnDocDidSave(std::intptr_t key, const GADocDidSaveMessage& message);
  void OnDocDigSignature(std::intptr_t key, const GADocDigSignatureMessage& message);
  bool IsSaveVersionKept(const GADocSaveParams& params) const;
  void AdjustSaveVersion(GADocSaveParams& params) const;
  void RecordVersionChange() const;
  void WriteOriginalDocumentRecord(const GADoc& source, const GPathName& target);
  void ReadRecordFromXMP();
  void WriteRecordToXMP();

  // The first generation's entries.
  void VerifyHistory();
  void ConvertSessionsToVersion1();
  void CopySessionsFrom(GvwSessionManager& source);
  GAObject WriteSessionEntry(GvwSession* session, const GString& comment, const GADoc& doc, std::int64_t length);
  bool WritesVersion1() const;

  GADoc doc_;
  GADoc origin_;  // the document whose history this is: another one after a merge
  std::unique_ptr<VT2::Root> record_;
  GPtrTable<GvwSession> sessions_;
  GTable<GvwHistorySessionCertify1*> history1_;  // of the stored sessions
  GvwActiveSession* active_ = nullptr;
  const bool writes1_, writes2_;
  std::int32_t pending_ = -1;  // the first session that still lacks an entry of the first generation
  FileMapping fileMapping_ = FileMapping::kPaths;
  std::int32_t headerMajor_ = 0, headerMinor_ = 0;
  bool keepVersion_ = false;  // in the save under way
  bool keepVersionRequested_ = false;
  bool versionSetByTool_ = false;
  std::unique_ptr<GvwSignatureTracker> tracker_;
  bool reloadPending_ = false;
  bool reloading_ = false;
  bool ticketAdded_ = false;
  bool unknownEdits_ = false;
  bool verified_ = false;
};
