#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"

// A system call that failed, in the system's own words.
class PUNIXSystemException final : public GCustomException {
 public:
  explicit PUNIXSystemException(int error)
      : GCustomException(GErrorCode::kUnixError, ErrorText(error)), error_(error) {}
  int GetErrorNumber() const { return error_; }
  // Whether a later attempt may succeed: room was short, or a network folder out of reach.
  bool IsPassing() const;
  // Empty for a number that the system does not describe.
  static GString ErrorText(int error);

 private:
  int error_;
};

// Throws for the current errno.
void PUNIXThrowIfFailed(bool succeeded);
