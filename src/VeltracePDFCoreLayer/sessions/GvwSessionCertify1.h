#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/objects/GADoc.h"

class GAStream;
class GInStream;
class GvwEditLog;
class GvwSessionManager;
struct GvwOperatorInfo;
struct GvwUserInfo;

// What a session of the first generation says of the document. Other numbers than these are kept as they are.
enum class GvwDocumentState : std::int32_t {
  kNotVeltrace,
  kNotPreflighted,
  kErrors,
  kSuccess,
  kEditedOutside,
  kCorrupt,
};

// A session's part in the first generation of the history, which keeps each session as a small PDF file inside the
// document. What it has no preflight data of its own for, the parts before it answer; they must outlive it.
class GvwSessionCertify1 {
 public:
  GvwSessionCertify1(GvwSessionManager* manager, GvwSessionCertify1* previous)
      : previous_(previous), manager_(manager) {}
  GvwSessionCertify1(const GvwSessionCertify1&) = delete;
  GvwSessionCertify1& operator=(const GvwSessionCertify1&) = delete;
  virtual ~GvwSessionCertify1() = default;

  virtual GvwDocumentState GetState() const = 0;
  virtual void GetComment(GString& text) const = 0;
  virtual bool GetStartDate(GDateTime& date) const = 0;
  virtual bool GetEndDate(GDateTime& date) const = 0;
  virtual void GetUserInfo(GvwUserInfo& info) const = 0;
  virtual void GetApplication(GString& text) const = 0;
  // Whom the job is for: this session's, or the last one that was noted before; null when nobody was.
  virtual const GvwOperatorInfo* LoadJobInfo() const = 0;
  virtual GvwEditLog* GetEditLog() const = 0;
  // The "VeltraceWF" dictionary of the session's own file; an empty handle without one.
  virtual void GetPrivateData(GADict& dict) const = 0;

  // False when that dictionary lacks the key, without opening it where that takes time.
  virtual bool MayHaveData(const GInternedName&) const { return true; }

  // The part whose profile or databases count, or null.
  const GvwSessionCertify1* GetDataSession() const;
  // Whether the session says something of a profile, if only that it was taken away.
  bool HasOwnProfile() const;
  // An empty handle when there is none.
  GADict GetProfile() const;
  bool GetProfileName(GString& text) const;

  enum class ReportDatabaseKind { kNone, kOld, kCurrent };
  ReportDatabaseKind GetReportDatabaseKind() const;
  // Without such data the stream is empty.
  std::unique_ptr<GInStream> OpenDataStream(const GInternedName& key) const;
  std::unique_ptr<GInStream> OpenSignOffDatabase() const;
  std::unique_ptr<GInStream> OpenReportDatabase() const;
  std::unique_ptr<GInStream> OpenProfileDatabase() const;  // the report database of the old kind

  // The record of earlier sessions and the files that they were saved in, which vouches for those from before a file
  // was written anew.
  GADict GetDromalRecord() const;  // an empty handle when there is none
  bool HasDromalRecord() const { return GetDromalRecord().IsValid(); }
  // What it says of the session with that index; an empty handle for nothing.
  GADict GetDromalSession(std::int32_t index) const;
  bool GetDromalFileID(std::int32_t index, GInternedName& name) const;

  GvwSessionCertify1* GetPreviousSession() const { return previous_; }
  void SetPreviousSession(GvwSessionCertify1* previous) { previous_ = previous; }

 protected:
  GvwSessionManager* GetManager() const { return manager_; }

 private:
  GvwSessionCertify1* previous_;
  GvwSessionManager* manager_;
};

// The MD4 digest of a stream's decoded data; false, and nothing, for an empty handle.
bool GvwDigestStream(const GAStream& stream, GBuffer& digest);
