/*
 * Answers from a few values given at construction, with nothing known of a user.
 */
#include "VeltracePDFCoreLayer/sessions/GvwSessionUnknown.h"

#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

bool GvwSessionUnknown::GetTitle(GString& text) const {
  text = name_;
  return !text.IsEmpty();
}

bool GvwSessionUnknown::GetUserName(GString& text) const {
  text.Clear();
  return false;
}

GvwSessionState GvwSessionUnknown::GetState() const {
  // SetUnverified can change state_, so the check has to be done before it is read.
  manager_.EnsureVerified();
  return state_;
}

void GvwSessionUnknown::GetUserInfo(GvwUserInfo& info) const { info = GvwUserInfo(); }
