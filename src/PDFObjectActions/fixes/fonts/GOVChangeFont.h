#pragma once

#include <cstdint>
#include <unordered_map>

#include "PDFObjectActions/support/fonts/GOVFontReplacer.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOVChangeEmbedFont;

// Gives texts another font: an installed one of a name, or one that the settings hold. The pieces of a line keep their
// lengths, so that they neither run into each other nor come apart.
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
  void AfterPage() override { sharesLine_.Reset(); }
  Result ChangeText(GOText& text) override;
  Result ChangeTextBase(GOTextBase& text) override { return Change(text, 0); }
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
  bool SharesLine(GOText& text);
  // With a length, the text keeps that on its baseline.
  Result Change(GOTextBase& text, double length);
  bool Replace(GOTextBase& text, double length);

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
  GOVWork<std::unordered_map<std::uint32_t, bool>> sharesLine_;  // by creation number, of the texts of a page
};
