#pragma once

#include <cerrno>

// Makes a step fail by which the library changes files: a test that saves once for each step, until a save meets no
// fault any more, has seen every way in which saving can break.
//
//   for (int step = 0;; ++step) {
//     GFileFault fault(step);
//     ... save, catch what it throws, look at the old file ...
//     if (!fault.GetCall()) break;
//   }
//
// Steps are counted from 0 in the whole process while the object lives. A failing write first writes half its bytes, as
// on a full disk.
class GFileFault {
 public:
  // With `lasting` all later steps fail too.
  explicit GFileFault(int step, int error = ENOSPC, bool lasting = false);
  GFileFault(const GFileFault&) = delete;
  GFileFault& operator=(const GFileFault&) = delete;
  ~GFileFault();

  // The system call that failed first, or null when none did.
  const char* GetCall() const { return call_; }

  // For the code that makes the calls: true, with errno set, when this one must fail.
  static bool Strikes(const char* call) { return current_ && current_->Count(call); }

 private:
  bool Count(const char* call);

  static GFileFault* current_;
  int left_;
  int error_;
  bool lasting_;
  const char* call_ = nullptr;
};
