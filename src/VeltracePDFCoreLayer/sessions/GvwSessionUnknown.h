#pragma once

#include "VeltracePDFCoreLayer/sessions/GvwSession.h"

class GvwSessionManager;

// What no stored session describes: the document before its history began, or what was saved outside the workflow. In a
// document without a history it also stands in the place of the session in progress.
class GvwSessionUnknown final : public GvwSession {
 public:
  static const GInternedName& Kind() { return "GvwSessionUnknown"_name; }
  static constexpr std::int64_t kNoLength = -1;

  // `length` is that of the file at its end.
  GvwSessionUnknown(GvwSessionManager& manager, const GString& name, std::int64_t length, GvwSessionState state)
      : manager_(manager), name_(name), length_(length), state_(state) {}

  bool GetTitle(GString& text) const override;
  bool GetUserName(GString& text) const override;
  void GetComment(GString& text) const override { text = comment_; }
  GvwSessionState GetState() const override;
  void GetApplication(GString& text) const override { text.Clear(); }
  // Both leave the date as it is.
  bool GetStartDate(GDateTime&) const override { return false; }
  bool GetEndDate(GDateTime&) const override { return false; }
  void GetUserInfo(GvwUserInfo& info) const override;
  GvwEditLog* GetEditLog() const override { return nullptr; }
  bool HasDromalRecord() const override { return false; }
  bool GetDromalFileID(std::int32_t, GInternedName&) const override { return false; }
  bool IsKindOf(const GInternedName& name) const override { return name == Kind(); }

  void SetComment(const GString& text) { comment_ = text; }
  void SetUnverified() { state_ = GvwSessionState::kCorrupt; }
  std::int64_t GetLength() const { return length_; }

 private:
  GvwSessionManager& manager_;
  const GString name_;
  GString comment_;
  const std::int64_t length_;
  GvwSessionState state_;
};
