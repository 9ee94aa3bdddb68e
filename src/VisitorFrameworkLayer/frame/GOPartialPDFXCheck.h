#pragma once

#include <memory>

namespace GOPDFXSupport {

// Whether any check of one set has found something; null: the visitor belongs to no set.
using FailureFlagHolder = std::shared_ptr<bool>;

// A second base of the checks that together test a standard, and of the fixes that write its key when none of them has
// found anything. Clones share the flag. The frame marks it at every finding and every failure of a check.
class GOPartialPDFXCheck {
 public:
  void ShareFailureFlag(FailureFlagHolder flag) { flag_ = std::move(flag); }
  const FailureFlagHolder& GetFailureFlag() const { return flag_; }
  bool HasFailureFlag() const { return flag_ != nullptr; }
  bool HasFailed() const { return flag_ && *flag_; }
  void MarkFailed() {
    if (flag_) *flag_ = true;
  }
  void ClearFailed() {
    if (flag_) *flag_ = false;
  }

 protected:
  ~GOPartialPDFXCheck() = default;

 private:
  FailureFlagHolder flag_;
};

}  // namespace GOPDFXSupport
