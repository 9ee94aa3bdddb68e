/*
 * Converts between the session and user entries of the XMP record and the texts and dates that the
 * rest of the library uses. The getters read the session at each call and keep no copy. Texts
 * cross over as UTF-8, and a text in several languages is read by its default one.
 * UpdateOperatorInfo is the one method that writes to the record, and it compares by the same
 * conversion that GetOperatorInfo does.
 */
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify2.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/sessions/GvwSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

namespace {

// Pairs a field with its counterpart by member pointers, so that one table serves both directions
// and a field added there is copied both ways.
struct UserText {
  GString GvwOperatorInfo::*given;
  std::string VT2::User::*stored;
};

// The message is in languages, and not one of them.
constexpr UserText kUserTexts[] = {
    {&GvwOperatorInfo::userName, &VT2::User::name}, {&GvwOperatorInfo::department, &VT2::User::company},
    {&GvwOperatorInfo::street, &VT2::User::street}, {&GvwOperatorInfo::city, &VT2::User::city},
    {&GvwOperatorInfo::state, &VT2::User::state},   {&GvwOperatorInfo::country, &VT2::User::country},
    {&GvwOperatorInfo::phone, &VT2::User::phone},   {&GvwOperatorInfo::fax, &VT2::User::fax},
    {&GvwOperatorInfo::email, &VT2::User::email},   {&GvwOperatorInfo::postalCode, &VT2::User::postalCode},
};

GString GetDefaultText(const VT2::LangAlt& texts) { return GString::FromUTF8(VT2::GetDefaultLangAltText(texts)); }

}  // namespace

bool GvwDateFromTime(const VT2::Time& time, GDateTime& date) {
  if (time) {
    date.SetFromTime(*time);
  } else {
    date = GvwNoDate();
  }
  return time.has_value();
}

void OperatorInfoFromUser(const VT2::User& user, GvwOperatorInfo& info) {
  for (const UserText& text : kUserTexts) info.*text.given = GString::FromUTF8(user.*text.stored);
  info.message = GetDefaultText(user.message);
}

void UserFromOperatorInfo(const GvwOperatorInfo& info, VT2::User& user) {
  for (const UserText& text : kUserTexts) user.*text.stored = (info.*text.given).ToUTF8();
  // An empty message becomes a default LangAlt, not one made from an empty text.
  user.message = info.message.IsEmpty() ? VT2::LangAlt() : VT2::LangAltFromText(info.message.ToUTF8());
}

void GvwSessionCertify2::GetComment(GString& text) const { text = GetDefaultText(session_->comment); }

void GvwSessionCertify2::GetApplication(GString& text) const {
  text = GetDefaultText(session_->applDesc);
  if (text.IsEmpty()) text = GetDefaultText(session_->toolDesc);
}

bool GvwSessionCertify2::GetStartDate(GDateTime& date) const { return GvwDateFromTime(session_->startTime, date); }
bool GvwSessionCertify2::GetEndDate(GDateTime& date) const { return GvwDateFromTime(session_->GetEndTime(), date); }

void GvwSessionCertify2::GetOperatorInfo(GvwOperatorInfo& info) const {
  // Without a user a new one is converted, so nothing that info held before remains.
  OperatorInfoFromUser(session_->GetUser() ? *session_->GetUser() : VT2::User(), info);
}

void GvwSessionCertify2::UpdateOperatorInfo(const GvwOperatorInfo& info, VT2::Root& record) {
  GvwOperatorInfo noted;
  GetOperatorInfo(noted);
  // All eleven texts count: a different fax number alone makes a new user.
  if (noted == info) return;
  // The user that the session refers to is not changed in place.
  auto user = GMakeShared<VT2::User>();
  UserFromOperatorInfo(info, *user);
  record.SetCurrentUser(user);
}
