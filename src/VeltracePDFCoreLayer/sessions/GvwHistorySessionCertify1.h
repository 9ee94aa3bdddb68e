#pragma once

#include <memory>
#include <optional>

#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify1.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"
#include "pdf-core/objects/GAStream.h"

class GfmTemporaryFile;

// A stored session's part in the first generation of the history: a PDF file in a stream of the document, which the
// first question unpacks. Whatever is damaged in it makes the session corrupt; a full disk or a cancel passes on.
class GvwHistorySessionCertify1 final : public GvwSessionCertify1 {
 public:
  // `index` is the entry's place among the document's "Sessions".
  GvwHistorySessionCertify1(GvwSessionManager& manager, std::int32_t index, GvwSessionCertify1* previous);
  ~GvwHistorySessionCertify1() override;

  // Corrupt, too, where the file is no longer what it was. The first question verifies the history.
  GvwDocumentState GetState() const override;
  void GetComment(GString& text) const override;
  bool GetStartDate(GDateTime& date) const override;
  bool GetEndDate(GDateTime& date) const override;
  void GetUserInfo(GvwUserInfo& info) const override;
  void GetApplication(GString& text) const override;
  const GvwOperatorInfo* LoadJobInfo() const override;
  GvwEditLog* GetEditLog() const override;
  // Only until other sessions are asked for theirs: few of these files are open at a time.
  void GetPrivateData(GADict& dict) const override;
  bool MayHaveData(const GInternedName& key) const override;

  GvwDocumentState GetRecordedState() const;  // without verification
  void SetVerified(bool passed) { verified_ = passed; }
  bool IsVerified() const { return verified_.value_or(false); }
  // An earlier entry is the same stream. Then this one is damaged, and not unpacked again.
  void SetRepeated() { isRepeated_ = true; }
  // An empty handle when the entry is no stream of its own.
  GAStream GetEntryStream() const;
  // False when there is none; see GvwStamp.
  bool GetStamp(GBuffer& stamp) const;
  std::int64_t GetRecordedLength() const;  // of the file, as the stamp has it; 0 without one

  // Of what the record of earlier sessions says of the session with that index.
  bool IsDromalEntryInvalid(std::int32_t index) const;
  bool GetDromalSessionStamp(std::int32_t index, GBuffer& digest) const;

 private:
  struct Content;
  class OpenFiles;
  const Content& Load() const;
  void Unpack() const;

  const std::int32_t index_;
  bool isRepeated_ = false;
  std::optional<bool> verified_;
  mutable std::unique_ptr<GfmTemporaryFile> file_;
  mutable GADoc snapshot_;  // only while it is open
  mutable std::unique_ptr<Content> content_;
  mutable std::unique_ptr<GvwEditLog> editLog_;
};
