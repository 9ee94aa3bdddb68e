/*
 * Finds which of the chosen uses a font's licence forbids and names them together in one finding
 * for the text. The forbidden uses are worked out per font and kept in a memo, while the chosen
 * ones come from the fields and are applied afterwards as a bit mask.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectFontLicense.h"
#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

// Reports texts whose font's licence forbids one of the given uses.
class GOVCheckFontLicense final : public GOVClass<GOVCheckFontLicense, GOVFontCheck> {
 public:
  GOVCheckFontLicense() : GOVClass({.id = 4523, .name = kName, .finding = kFinding}) { Ready(); }

 private:
  using Licence = GOVSelectFontLicense;

  void Fields(GOVFields& f) override { Licence::UseFields(f, uses_); }
  void CheckFontOfText(GOTextBase&, GOFontResource& font) override {
    // The memo holds the unmasked bits, so what it keeps does not depend on `uses_`. If a font
    // forbids embedding and subsetting but only embedding is chosen, just the embedding bit is
    // left.
    const std::uint32_t forbidden = uses_ & forbidden_->Get(font, [&] { return Licence::GetForbiddenUses(font); });
    GTable<GString> words;
    for (const auto& [use, word] : kWords) {
      if (forbidden & use) words.Append(word.ToString());
    }
    // No words means that no chosen use is forbidden, and then nothing is reported.
    if (!words.IsEmpty()) Finding().Value("FontName", NameOf(font)).Value("Operations", words);
  }

  static inline const GText kName{473337, "Check font license"};
  static inline const GText kFinding{
      4310530,
      "Font %[]FontName% does not allow %Operations% without first obtaining permission from the font's owner"};
  // The order here is the order of the words in the finding. One bit may have several rows:
  // kPreviewAndPrint adds both "preview" and "print".
  static inline const std::pair<Licence::Use, GText> kWords[] = {{Licence::kEmbed, {4310531, "embedding"}},
                                                                 {Licence::kSubset, {4310532, "subsetting"}},
                                                                 {Licence::kOutline, {4310533, "outlining"}},
                                                                 {Licence::kPreviewAndPrint, {4310534, "preview"}},
                                                                 {Licence::kPreviewAndPrint, {4310535, "print"}}};

  std::uint32_t uses_ = Licence::kAllUses;
  GOVWork<GOVFontMemo<std::uint32_t>> forbidden_;
};

const GOVRegistration<GOVCheckFontLicense> kRegisterCheckFontLicense;
