/*
 * Declares two font checks that differ in their settings. The first carries a name and a flag that
 * says whether to read it as a regular expression, and both shape its selector and its message.
 * The second has no settings, so its constructor can do all the setup once.
 */
#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

// Reports texts whose font has a name, or one that an expression matches.
class GOVCheckByFontName final : public GOVClass<GOVCheckByFontName, GOVFontCheck> {
 public:
  explicit GOVCheckByFontName(const GString& name = GString(), bool isRegularExpression = false);
  // An empty name, which is the default, would leave a gap in the sentence, so the general name of
  // the check is used instead.
  GString GetDescription() const override { return name_.IsEmpty() ? GetName() : kDescription.Format(name_); }

 private:
  void Fields(GOVFields& f) override {
    f("FontName", 1, name_);
    f("RegularExpression", 2, isRegularExpression_, 2);
  }
  void FieldsChanged() override;
  // The message shows the name or expression from the settings, not the name of the font that was
  // found.
  void CreateMessages() override { Constant("UsedFontName", name_); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492300, "Check font by name"};
  static inline const GText kDescription{492301, "Check for font %1"};
  static inline const GText kUsed{4308423, "Font %UsedFontName% is used"};
  static inline const GText kMatched{4309595, "Font with name matching regular expression %UsedFontName% is used"};
  static inline const GText kReadout{308423, "Font %1 is used"};

  GString name_;
  bool isRegularExpression_;
};

// Reports texts in one of the old screen fonts that are named after cities.
class GOVCheckCityFonts final : public GOVClass<GOVCheckCityFonts, GOVFontCheck> {
 public:
  GOVCheckCityFonts();

 private:
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492325, "Check for city fonts"};
  // Here the font name is a placeholder to be filled per finding, as the check has no name of its
  // own to offer.
  static inline const GText kFinding{4308425, "City font %[]FontName% is used"};
  static inline const GText kReadout{308425, "City font %1 is used"};
};
