#pragma once

#include <cstdint>

#include "VeltracePDFCoreLayer/format/Time.h"
#include "pdf-core/objects/GADoc.h"

class GDateTime;
struct GvwOperatorInfo;

namespace VT2 {
class Root;
class Session;
class User;
}  // namespace VT2

// How a session of the second generation came about.
enum class GvwRecordState : std::int32_t {
  kStored,
  kEditedOutside,  // made up for what was saved outside the workflow
  kInvalid,        // the history does not hold
};

// A session's part in the second generation of the history, the record in the document's XMP metadata, which owns the
// session that this stands for.
class GvwSessionCertify2 {
 public:
  GvwSessionCertify2(const GADoc& doc, VT2::Session& session) : doc_(doc), session_(&session) {}
  GvwSessionCertify2(const GvwSessionCertify2&) = delete;
  GvwSessionCertify2& operator=(const GvwSessionCertify2&) = delete;
  virtual ~GvwSessionCertify2() = default;

  virtual GvwRecordState GetState() const = 0;

  VT2::Session& GetSession() const { return *session_; }
  void GetComment(GString& text) const;
  void GetApplication(GString& text) const;
  // Without an answer the date is 1 January 1900.
  bool GetStartDate(GDateTime& date) const;
  bool GetEndDate(GDateTime& date) const;
  void GetOperatorInfo(GvwOperatorInfo& info) const;
  // A changed operator is a new user of the record.
  void UpdateOperatorInfo(const GvwOperatorInfo& info, VT2::Root& record);

 protected:
  const GADoc& GetDoc() const { return doc_; }

 private:
  GADoc doc_;
  VT2::Session* session_;
};

// False, and 1 January 1900, for no time.
bool GvwDateFromTime(const VT2::Time& time, GDateTime& date);
void OperatorInfoFromUser(const VT2::User& user, GvwOperatorInfo& info);
void UserFromOperatorInfo(const GvwOperatorInfo& info, VT2::User& user);
