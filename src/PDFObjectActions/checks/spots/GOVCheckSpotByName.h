/*
 * Declares a check that holds a spot colour name and whether to read it as a regular expression.
 * FieldsChanged derives the selector and the finding text from the two, and the description shows
 * the name when there is one.
 */
#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports what is painted in a spot colour of this name, or one that matches the pattern.
class GOVCheckSpotByName final : public GOVClass<GOVCheckSpotByName, GOVFindSelected<GOVAt::kElement>> {
 public:
  explicit GOVCheckSpotByName(const GString& name = {}, bool isPattern = false);
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492520, "Check spot color by name"};
  static inline const GText kDescription{492521, "Check for spot color %1"};
  static inline const GText kUsed{4308450, "Spot color %[]SpotColorName% is used"};
  static inline const GText kMatchUsed{4309594,
                                       "Spot color with name matching regular expression %[]SpotColorName% is used"};
  static inline const GText kReadout{308450, "Spot color %1 is used"};

  // Bytes, not text: the constructor stores UTF-8.
  GBuffer spotName_;
  bool isPattern_;
};
