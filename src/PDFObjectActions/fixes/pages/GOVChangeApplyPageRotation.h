#pragma once

#include <memory>

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Builds the rotation of a page into its content, annotations and boxes, so that it looks the same without one.
class GOVChangeApplyPageRotation final : public GOVClass<GOVChangeApplyPageRotation, GOVDefaultChange> {
 public:
  GOVChangeApplyPageRotation();

  // Does nothing while the flag of a fix in front of it is false.
  void OnlyIf(std::shared_ptr<const bool> flag) { condition_ = std::move(flag); }
  Result ChangeBeginPage(GOPage& page) override;

 private:
  static inline const GText kName{494150, "Apply page rotation"};
  static inline const GText kFinding{4310035, "Applied page rotation"};

  std::shared_ptr<const bool> condition_;
};
