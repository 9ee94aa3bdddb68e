/*
 * Declares the rotation check, which holds the wanted angle and reports each page that reaches it.
 * It depends on ExpandInto to put it behind a selector.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the pages that are not displayed turned by this angle.
class GOVCheckPageRotation final : public GOVClass<GOVCheckPageRotation, GOVDefaultCheck> {
 public:
  explicit GOVCheckPageRotation(std::int32_t degrees = 0);

  GString GetDescription() const override { return kDescription.Format(degrees_); }
  void ExpandInto(GOVisitorList& list) const override;
  // No angle is tested here. Added to a list without the scope from ExpandInto, the check would
  // report every page it visits.
  void CheckBeginPage(GOPage&) override { Finding(); }

 private:
  void Fields(GOVFields& f) override { f("Rotation", 1, degrees_); }
  void CreateMessages() override { Constant("Rotation", degrees_); }

  static inline const GText kName{494260, "Check page rotation angle"};
  // States the wanted angle, whereas the finding below states that a page misses it.
  static inline const GText kDescription{494261, "Check if page rotation angle is %1 degrees"};
  static inline const GText kFinding{4310300, "Page rotation angle is not %Rotation% degrees"};

  std::int32_t degrees_;
};
