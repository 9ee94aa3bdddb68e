#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "VisitorFrameworkLayer/certification/GvwCertificateID.h"

class GDateTime;
class GvwEditLog;
class GvwSessionCertify1;
class GvwSessionCertify2;
struct GvwUserInfo;

// A session of a document's history: from one save to the next. The manager's list owns the sessions; what they hand
// out is theirs.
class GvwSession {
 public:
  GvwSession() = default;
  GvwSession(const GvwSession&) = delete;
  GvwSession& operator=(const GvwSession&) = delete;
  virtual ~GvwSession() = default;

  // Both are false for an empty text.
  virtual bool GetTitle(GString& text) const = 0;
  virtual bool GetUserName(GString& text) const = 0;
  virtual void GetComment(GString& text) const = 0;
  // The first question verifies the stored history.
  virtual GvwSessionState GetState() const = 0;
  bool IsValid() const { return GetState() == GvwSessionState::kIntact; }
  // What edited the document.
  virtual void GetApplication(GString& text) const = 0;
  // False when nobody noted it.
  virtual bool GetStartDate(GDateTime& date) const = 0;
  virtual bool GetEndDate(GDateTime& date) const = 0;
  virtual void GetUserInfo(GvwUserInfo& info) const = 0;
  virtual GvwEditLog* GetEditLog() const = 0;  // or null
  // The record of earlier sessions and the files that they were saved in: whether there is one, and the key of the
  // file of an earlier session.
  virtual bool HasDromalRecord() const = 0;
  virtual bool GetDromalFileID(std::int32_t index, GInternedName& name) const = 0;

  // Whether this is a "GvwActiveSession", "GvwHistorySession" or "GvwSessionUnknown".
  virtual bool IsKindOf(const GInternedName& name) const = 0;
  // The session as that class, or null.
  template <class T>
  T* As() {
    return IsKindOf(T::Kind()) ? static_cast<T*>(this) : nullptr;
  }
  template <class T>
  const T* As() const {
    return IsKindOf(T::Kind()) ? static_cast<const T*>(this) : nullptr;
  }
};

// A session with a part in each generation of the history, either of which may be missing. The first one answers, the
// second where that says nothing.
class GvwSessionComposite : public GvwSession {
 public:
  bool GetTitle(GString& text) const override;
  bool GetUserName(GString& text) const override;
  void GetComment(GString& text) const override;
  void GetApplication(GString& text) const override;
  // Without an answer the date is 1 January 1900.
  bool GetStartDate(GDateTime& date) const override;
  bool GetEndDate(GDateTime& date) const override;
  void GetUserInfo(GvwUserInfo& info) const override;
  GvwEditLog* GetEditLog() const override;

 protected:
  virtual GvwSessionCertify1* GetPart1() const = 0;
  virtual GvwSessionCertify2* GetPart2() const = 0;
};

// 1 January 1900, noon in UTC: no date.
const GDateTime& GvwNoDate();
