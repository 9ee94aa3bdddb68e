#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify1.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionScratchFile.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"
#include "pdf-core/objects/GADocMessages.h"

class GvwCertificateLegacyPreflight;
class GvwSessionCertify2;

// What the session in progress will leave in the first generation of the history. Its data gather in a PDF file of its
// own until the document is saved.
class GvwActiveSessionCertify1 final : public GvwSessionCertify1, private GReceiver<GADocDigSignatureMessage> {
 public:
  GvwActiveSessionCertify1(GvwSessionManager& manager, GvwSessionCertify1* previous);
  // For a session that only the second generation knows, or none does (`source` is null): it ended when the file of
  // that document was so long.
  GvwActiveSessionCertify1(GvwSessionManager& manager, const GvwSessionCertify2* source, const GString& comment,
                           const GADoc& stampSource, std::int64_t stampLength);
  ~GvwActiveSessionCertify1() override;

  GvwDocumentState GetState() const override { return state_; }
  void GetComment(GString& text) const override { text = comment_; }
  bool GetStartDate(GDateTime& date) const override;
  bool GetEndDate(GDateTime& date) const override;
  void GetUserInfo(GvwUserInfo& info) const override;
  void GetApplication(GString& text) const override;
  const GvwOperatorInfo* LoadJobInfo() const override;
  GvwEditLog* GetEditLog() const override { return &editLog_; }
  void GetPrivateData(GADict& dict) const override;

  const GADoc& GetDoc() const { return doc_; }
  void SetState(GvwDocumentState state);
  void SetComment(const GString& text);
  void SetStartTime(const GDateTime& time) { start_ = time; }
  void SetEndTime(const GDateTime& time) { end_ = time; }

  // Whether it, or an earlier session, has a profile, so that saves write this generation in any case.
  bool HasPreflightData() const { return HasOwnProfile() || GetProfile().IsValid(); }
  // The preflight data as a certificate; null when there are none and `create` does not ask for one.
  GvwCertificateLegacyPreflight* GetLegacyPreflight(bool create);
  void CloseLegacyPreflight();
  // Null takes the data away.
  enum class Database { kOldReport, kReport, kSignOff };
  void StoreDatabase(Database database, const GBuffer* data);
  void SetNewProfile(const GBuffer* profile);
  GADict GetOrCreateDromalRecord() const;

  // A new stream for the document's "Sessions", which holds the session as it now is. Its stamp is empty until the file
  // is written, or that of the file that the session ended with.
  GAStream SaveSession(const GvwStreamFilter& filter);
  // Takes back what that stream was given of the session, when it does not stay.
  void StampChanges(const GAObject& entry);
  // Values of signatures that were taken out of the document in this session.
  const std::vector<GAObject>& GetRemovedSignatures() const { return removedSignatures_; }

 private:
  void Receive(std::intptr_t key, const GADocDigSignatureMessage& message) override;
  GADict GetOrCreatePrivateData() const;
  bool IsInProgress() const;
  void WriteInProgress(const GADict& dict) const;

  const GADoc doc_;
  GString comment_;
  GvwDocumentState state_ = GvwDocumentState::kNotPreflighted;
  std::vector<GAObject> removedSignatures_;
  GADoc stampSource_;
  std::int64_t stampLength_ = 0;
  std::unique_ptr<GvwUserInfo> user_;  // null: who works now
  GDateTime start_, end_;
  mutable GvwEditLog editLog_;
  std::unique_ptr<GvwCertificateLegacyPreflight> legacy_;
  mutable std::unique_ptr<GvwSessionScratchFile> scratch_;  // as soon as there are data for it
};
