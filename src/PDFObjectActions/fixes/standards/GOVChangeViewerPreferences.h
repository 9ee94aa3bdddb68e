#pragma once

#include <array>

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Has viewers show and print the bleed: preferences that name another box than the media box and the bleed box get one
// of these.
class GOVChangeViewerPreferences final : public GOVClass<GOVChangeViewerPreferences, GOVDefaultChange> {
 public:
  enum Preference : std::int32_t { kViewArea, kViewClip, kPrintArea, kPrintClip, kPreferenceCount };
  enum Box : std::int32_t { kKeep = -1, kMediaBox, kBleedBox };
  using Boxes = std::array<Box, kPreferenceCount>;

  explicit GOVChangeViewerPreferences(const Boxes& boxes = {kMediaBox, kKeep, kKeep, kKeep});
  Result ChangeDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{433120, "Make viewer preferences PDF/X compliant"};
  static inline const GText kFinding{4309970, "Changed %Preference% viewer preference to %PageBox%"};

  Boxes boxes_;
};
