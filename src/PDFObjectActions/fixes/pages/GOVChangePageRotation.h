#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets the angle by which pages are displayed turned.
class GOVChangePageRotation final : public GOVClass<GOVChangePageRotation, GOVDefaultChange> {
 public:
  // `onlyWholePages` is for steps whose turn another one builds into the content: a damaged page would stay turned.
  explicit GOVChangePageRotation(std::int32_t degrees = 90, bool onlyWholePages = false);

  GString GetDescription() const override { return kDescription.Format(degrees_); }
  Result ChangeBeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override { f("Rotate", 1, degrees_); }
  void FieldsChanged() override { degrees_ -= degrees_ % 90; }  // pages turn in quarters alone

  static inline const GText kName{494120, "Rotate page"};
  static inline const GText kDescription{494121, "Set page rotation to %1 degrees"};
  static inline const GText kFinding{4310030, "Set page rotation angle to %Angle% degrees"};

  std::int32_t degrees_;
  bool onlyWholePages_;
};
