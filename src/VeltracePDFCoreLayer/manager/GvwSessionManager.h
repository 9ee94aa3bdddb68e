#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "PDFObjectLayer/core/GPtrTable.h"
#include "VeltracePDFCoreLayer/format/Certificate.h"
#include "VeltracePDFCoreLayer/manager/GvwWorkflowDict.h"
#include "VeltracePDFCoreLayer/sessions/GvwSession.h"
#include "pdf-core/objects/GADocMessages.h"

class GADocSaveParams;
class GODocument;
class GOXMPMetadata;
class GvwActiveSession;
class GvwEarlierFiles;
class GvwFileTraces;
class GvwHistorySessionCertify1;
class GvwHistorySessionCertify2;
class GvwPrivateDataReaderWriter;
class GvwSignatureTracker;
enum class GvwDocumentState : std::int32_t;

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
  GPtrTable<GvwSession>& GetSessions();
  GvwActiveSession* GetActiveSession();  // null while the document has no history
  VT2::Root& GetRecord() const { return *record_; }
  // Whether it has a history, or is about to get one.
  bool IsVeltraceDocument() const;

  // Gives a document without a history its first session; nothing happens to others.
  void RestartActiveSession();
  // Takes the history out of the document.
  void RemoveCertification();
  // In place of the document's own history. The session in progress does not come along, nor the last stored one when
  // `dropLast` says so. Throws 2201, and changes nothing, for the document itself.
  void MergeHistoryFrom(GvwSessionManager& source, bool dropLast);
  // Makes the file as it lies there now a session before the active one.
  void AppendHistorySession(const GString& comment);

  // How often the document was changed, as far as anybody noted it: a number that grows with each record of an edit log
  // and each session of another program. Nothing where the notes are gone, or have no room for more.
  std::optional<std::int32_t> CountEdits();

  // Verifies the stored history, once after each change of the sessions.
  void EnsureVerified();

  // The PDF version is the user's choice: saves keep it, where they can and where they must.
  void SetKeepVersionRequested(bool requested) { keepVersionRequested_ = requested; }
  void SetVersionSetByTool(bool set) { versionSetByTool_ = set; }
  // What is kept of the files that sessions started from.
  enum class FileMapping : std::int32_t {
    kPaths,
    kCopy,            // the newest one as a whole, inside the document
    kPathKeepCopies,  // paths, but copies that are there stay
  };
  void SetFileMappingMode(FileMapping mode) { fileMapping_ = mode; }
  // For data that are stored from now on: what a stream's "Filter" may be.
  void SetPrivateDataFilter(const GAObject& filter);

  const GvwWorkflowDict& GetWorkflowDict() const { return dict_; }
  // Until the sessions change.
  GvwEarlierFiles& GetEarlierFiles();

  void UpdateWithMessage(GSubject& subject, std::int32_t message) override;

 private:
  void Receive(std::intptr_t key, const GADocWillSaveMessage& message) override;
  void Receive(std::intptr_t key, const GADocDidSaveMessage& message) override;
  void Receive(std::intptr_t key, const GADocDigSignatureMessage& message) override;
  void Receive(std::intptr_t key, const GPair<GODocument*, const GADocSaveParams*>& message) override;

  // Building the list of sessions from what the document says of its history.
  void ReloadSessions();
  void ReloadAfterSave();
  void EnsureLoaded();
  void DeleteSessions();
  // With `withRevisions` the sessions belong to revisions of this document's file.
  void CreateSessions(bool withRevisions);
  void CheckHistorySignature(const GvwFileTraces& traces);
  void TakeOutTraces();
  void MarkUnknownEdits();
  void MarkUnknownEditsIfUnchecked();
  void NoteLostEntries();
  void CopyHistoryStateFrom(GvwSessionManager& source, bool skipLast);
  GvwHistorySessionCertify2* GetLatestVersion2Part();
  // With `check` a document without a history gets no session in progress, only its place in the list.
  void StartActiveSession(bool check);
  void NotifySessionsChanged();
  std::vector<std::int64_t> GetRevisionEnds() const;

  // The record in the metadata.
  GOXMPMetadata* GetMetadata();
  void ReadRecordFromXMP();
  void WriteRecordToXMP();

  // The save.
  void DropVoidFileRecord();
  void StoreActiveSession(GADocSaveParams& params);
  struct StoredSession;
  void LogNewForm(const GADocSaveParams& params);
  void TakeBackNewForm(const StoredSession& stored);
  void TakeBackActiveSession();
  void DropRemovedSignatures();
  void DecideVersion(GADocSaveParams& params);
  bool IsSaveVersionKept(const GADocSaveParams& params) const;
  bool MayPatchHeader() const;
  void RecordVersionChange(const GADict& entry) const;

  // The first generation's entries.
  bool WritesVersion1();
  void VerifyHistory();
  void ConvertSessionsToVersion1();
  void CopySessionsFrom(GvwSessionManager& source);
  void TakeHistoryOf(GvwSessionManager& source, bool dropLast);
  // The session may be null. `doc` is the one whose file was so long when it ended.
  GAStream WriteSessionEntry(const GvwSession* session, const GString& comment, const GADoc& doc, std::int64_t length);
  // Its part, which counts as verified.
  std::unique_ptr<GvwHistorySessionCertify1> AppendEntry(const GAStream& entry);
  // What is known of the file that the active session started from and of all sessions before it.
  void WriteOriginalDocumentRecord(const GADoc& source, const GPathName& target);
  GInternedName AddFileMappingEntry(const GADoc& source, const GPathName& target);
  GADict MakeFileReference(const GPathName& source, const GPathName& target) const;

  GADoc doc_;
  GADoc origin_;  // the document whose history this is: another one after a merge
  const GvwWorkflowDict dict_;
  GvwPrivateDataReaderWriter* privateData_;  // the record's
  std::unique_ptr<VT2::Root> record_;
  std::unique_ptr<GvwFileTraces> traces_;
  GTable<GvwHistorySessionCertify1*> history1_;  // parts of the stored sessions, in the order of their entries
  GPtrTable<GvwSession> sessions_;
  GvwActiveSession* active_ = nullptr;
  std::unique_ptr<GvwEarlierFiles> earlierFiles_;
  const bool writes1_, writes2_;
  std::int32_t pending_ = -1;  // the first session that still lacks an entry of the first generation
  FileMapping fileMapping_ = FileMapping::kPaths;
  std::int32_t headerMajor_ = 0, headerMinor_ = 0;
  bool keepVersion_ = false;  // in the save under way
  bool keepVersionRequested_ = false;
  bool versionSetByTool_ = false;
  std::unique_ptr<GvwSignatureTracker> tracker_;
  bool reloadPending_ = false;  // until the signature is there
  bool reloadFailed_ = false;   // who asks next tries again
  bool isRecordDamaged_ = false;
  bool unknownEdits_ = false;
  bool verified_ = false;

  // What the save under way did to the document, to be taken back when it fails.
  struct StoredSession {
    bool hasEntry = false;
    std::int32_t formRecord = -1;  // in the edit log
    // What held before that record, and what had changed.
    std::vector<std::pair<GSharedObject<VT2::Certificate>, VT2::CertificateState>> certificates;
    GvwDocumentState state{};
    VT2::Zones zones;
    std::int64_t startByte = -1;  // where it was set to 0
    GInternedName fileKey;
    std::vector<GPair<GADict, GAObject>> fileCopies;         // that other references lost
    std::vector<GPair<GADict, GAObject>> removedSignatures;  // that entries no longer name
    GAObject catalogVersion;
  };
  std::unique_ptr<StoredSession> stored_;
  bool isFileRecordVoid_ = false;  // that of the session in progress, since the save that wrote it failed
};
