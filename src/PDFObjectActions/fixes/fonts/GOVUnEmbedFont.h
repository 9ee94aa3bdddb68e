#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "PDFObjectActions/support/fonts/GOVFontReplacer.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts a copy of their font without its program. Where the codes mean nothing without that, they are carried
// over to the installed font of the same name.
class GOVUnEmbedFont final : public GOVClass<GOVUnEmbedFont, GOVDefaultChange> {
 public:
  // The switch is only for the wording: the owner puts a selector of fonts that can be emulated in front.
  explicit GOVUnEmbedFont(bool emulatable = false);
  Result ChangeTextBase(GOTextBase& text) override;
  void EndRun() override { plans_.Reset(); }
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  struct Plan {
    GString name;
    std::unique_ptr<GOVFontReplacer> replacer = {};  // for an encoding that is not reliable
    GSharedObject<GOFontResource> copy = {};
  };

  void Fields(GOVFields& f) override { f("FailIfUnsafe", 0, failIfUnsafe_, 2, true); }
  static bool IsEncodingUnreliable(const GOFontResource& font);
  std::unique_ptr<GOVFontReplacer> MakeReplacer(const GOFontResource& font) const;
  static const GSharedObject<GOFontResource>& GetUnembeddedFont(const GOFontResource& font, Plan& plan);

  static inline const GText kName{410265, "Unembed font"};
  static inline const GText kUnreliable{4301179, "the resulting encoding is not reliable"};
  static inline const GText kOtherWidth{4301180, "the text width has changed"};

  bool emulatable_, failIfUnsafe_ = true;
  GOVWork<GOVFontMemo<Plan>> plans_;
};
