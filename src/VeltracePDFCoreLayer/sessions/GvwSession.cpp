/*
 * Answers questions about a session from its two parts, either of which may be null. Each question
 * goes to the first part, and to the second only if the first gave nothing; the edit log comes
 * from the first alone. The title is simply the application's name.
 */
#include "VeltracePDFCoreLayer/sessions/GvwSession.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify1.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify2.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

const GDateTime& GvwNoDate() {
  static const GDateTime date = [] {
    GDateTime none;
    // A fixed value that others compare with, so it must not depend on the time of the call.
    none.SetNoon(1, 1, 1900, true);
    return none;
  }();
  return date;
}

bool GvwSessionComposite::GetTitle(GString& text) const {
  GetApplication(text);
  return !text.IsEmpty();
}

bool GvwSessionComposite::GetUserName(GString& text) const {
  GvwUserInfo info;
  GetUserInfo(info);
  text = info.userName;
  return !text.IsEmpty();
}

void GvwSessionComposite::GetComment(GString& text) const {
  text.Clear();
  if (GetPart1()) GetPart1()->GetComment(text);
  if (text.IsEmpty() && GetPart2()) GetPart2()->GetComment(text);
}

void GvwSessionComposite::GetApplication(GString& text) const {
  text.Clear();
  if (GetPart1()) GetPart1()->GetApplication(text);
  if (text.IsEmpty() && GetPart2()) GetPart2()->GetApplication(text);
}

bool GvwSessionComposite::GetStartDate(GDateTime& date) const {
  // Start and end are looked up separately, so one may come from the first part and the other from
  // the second.
  if (GetPart1() && GetPart1()->GetStartDate(date)) return true;
  if (GetPart2() && GetPart2()->GetStartDate(date)) return true;
  date = GvwNoDate();
  return false;
}

bool GvwSessionComposite::GetEndDate(GDateTime& date) const {
  if (GetPart1() && GetPart1()->GetEndDate(date)) return true;
  if (GetPart2() && GetPart2()->GetEndDate(date)) return true;
  date = GvwNoDate();
  return false;
}

void GvwSessionComposite::GetUserInfo(GvwUserInfo& info) const {
  info = GvwUserInfo();
  if (GetPart1()) GetPart1()->GetUserInfo(info);
  GvwOperatorInfo& person = info;
  // Only the operator's share of the information is compared and filled. A single field from the
  // first part, such as a name without a city, is enough to keep the second from being asked.
  if (GetPart2() && person == GvwOperatorInfo()) GetPart2()->GetOperatorInfo(person);
}

GvwEditLog* GvwSessionComposite::GetEditLog() const { return GetPart1() ? GetPart1()->GetEditLog() : nullptr; }
