#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts in fonts of certain names other fonts, each text once at most. It stands for a selector and a
// GOVChangeFont for each pair of names.
class GOVChangeSubstituteFont final : public GOVClass<GOVChangeSubstituteFont, GOVDefaultChange> {
 public:
  using RemapTable = GDict<GBuffer, GBuffer>;  // the new names by the old ones

  explicit GOVChangeSubstituteFont(const RemapTable& table = RemapTable());
  void ExpandInto(GOVisitorList& list) const override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{400130, "Substitute font"};

  RemapTable table_;
};
