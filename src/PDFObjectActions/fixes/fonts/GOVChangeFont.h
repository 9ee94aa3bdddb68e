#pragma once

#include "PDFObjectActions/support/fonts/GOVFontReplacer.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOVChangeEmbedFont;

// Gives texts another font: an installed one of a name, or one that the settings hold.
class GOVChangeFont final : public GOVClass<GOVChangeFont, GOVDefaultChange> {
 public:
  enum Mode : std::int32_t { kByName, kByResource };
  // What the search by name accepts.
  enum FontType : std::int32_t { kSimple, kComposite, kAnyType };
  enum Outlines : std::int32_t { kPostScript, kTrueType, kAnyOutlines };

  GOVChangeFont();
  explicit GOVChangeFont(const GString& name);

  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  // Embedded composite fonts are large, so a fix that subsets them follows, and sees only the texts that got one.
  void ExpandInto(GOVisitorList& list) const override;
  // The same for the texts that the entry below the top of the stack selects: see SetSelectedBelow.
  void ExpandBelowInto(GOVisitorList& list) const;
  void BeginRun() override { *replacer_ = MakeReplacer(); }
  void EndRun() override { replacer_->reset(); }
  Result ChangeTextBase(GOTextBase& text) override;
  bool InterpretRecord(GrReportDataV1& data) override;
  bool GetExtraFlag() const override { return true; }

 private:
  static GOVChangeEmbedFont MakeSubsetter();
  struct Settings {
    Mode mode = kByResource;
    GString name;
    FontType type = kAnyType;
    Outlines outlines = kAnyOutlines;
    bool embed = true, subsetEmbeddedComposite = true;
    GSharedObject<GOFontResource> font;
  };

  void Fields(GOVFields& f) override;
  GString GetRequiredName() const;
  bool FindFont(GFFont& font) const;
  std::unique_ptr<GOVFontReplacer> MakeReplacer() const;
  bool Replace(GOTextBase& text);

  static inline const GText kName{410250, "Change font"};
  static inline const GText kDescription{410251, "Change font to %1"};
  static inline const GText kNoFont{410252, "Line %1: No font selected"};
  static inline const GText kChangedFont{4308115, "Changed font to %RequiredFontName%"};
  static inline const GText kChangedWithRemark{4308563, "Changed font to %RequiredFontName%: %ExtraInfo%"};
  static inline const GText kFailed{4308560, "Failed to change font to %RequiredFontName%"};
  static inline const GText kFailedForReason{4308562, "Could not change font to %RequiredFontName%: %ExtraInfo%"};
  static inline const GText kNotCreated{4310067, "Could not create the requested font resource"};
  static inline const GText kReadout{308115, "Changed font to %1"};

  Settings settings_;
  GOVWork<std::unique_ptr<GOVFontReplacer>> replacer_;
};
