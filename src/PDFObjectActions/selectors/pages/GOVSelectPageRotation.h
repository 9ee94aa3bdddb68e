#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the pages that are displayed turned by this angle, with all on them; -90 is 270.
class GOVSelectPageRotation final : public GOVClass<GOVSelectPageRotation, GOVPageAnswer> {
 public:
  explicit GOVSelectPageRotation(std::int32_t degrees = 0);

  GString GetDescription() const override { return kDescription.Format(degrees_); }
  bool Judge(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override { f("Rotate", 1, degrees_); }

  static inline const GText kName{494250, "Select by page rotation angle"};
  static inline const GText kDescription{494251, "Select pages with a rotation angle of %1 degrees"};

  std::int32_t degrees_;
};
