/*
 * Declares a visitor whose two Remove methods share one Delete and one finding text.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Deletes PostScript from contents.
class GOVRemovePSX final : public GOVClass<GOVRemovePSX, GOVDefaultRemoveBase> {
 public:
  GOVRemovePSX();
  Result RemovePSXObject(GOPSXObject& object) override;
  Result RemoveInlinePS(GOInlinePS& object) override;

 private:
  // Fills %ObjectType% of kFinding once for both kinds, so each finding reads "Removed embedded
  // PostScript fragments".
  void CreateMessages() override { Constant("ObjectType", kPostScript); }
  Result Delete(GOContentObject& object);

  static inline const GText kName{433180, "Remove PostScript"};
  static inline const GText kFinding{4308145, "Removed %ObjectType%"};
  static inline const GText kPostScript{4309531, "embedded PostScript fragments"};
};
