#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "PDFObjectActions/support/spots/GOVRenameColorants.h"
#include "PDFObjectLayer/functions/GOHalftone.h"

// Gives spot colours new names by a table of rules, and their halftones with them.
class GOVChangeRenameSpot final : public GOVClass<GOVChangeRenameSpot, GOVRenameColorants> {
 public:
  // From old names to new ones, or from patterns to formats. The rule without an old name is for all the others.
  using Rules = GDict<GBuffer, GBuffer>;

  explicit GOVChangeRenameSpot(const Rules& rules = Rules(), bool arePatterns = false);
  // In place of the rules: names in Latin-1 become UTF-8, unless another ink has that name. Only the sets of
  // the standards ask for it.
  void SetToUTF8() { toUTF8_ = true; }
  bool CheckSettings(GString& message) const override;
  void EndRun() override;
  Result ChangeElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;
  std::optional<GBuffer> MakeNewName(const GBuffer& name) override;
  GSharedObject<GOHalftone> RenameHalftone(const GOHalftone& halftone);

  static inline const GText kName{492570, "Rename spot color"};
  static inline const GText kFinding{4308493, "Renamed spot color"};
  static inline const GText kReadout{308493, "Renamed spot color"};

  Rules rules_;
  bool arePatterns_;
  bool toUTF8_ = false;
  GOVWork<std::unordered_map<GSharedObject<GOHalftone>, GSharedObject<GOHalftone>>> halftones_;  // null: it stays
};
