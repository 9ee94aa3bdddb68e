/*
 * Finds fonts that are embedded although they can be emulated, and takes them out if the setting
 * for the fix is on. CreateChecks and CreateFixes each make their own selection before they add a
 * step. Both use the same selector, so the fix aims at the fonts that the check reports.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/fonts/GpetFontTexts.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"
#include "PDFObjectActions/fixes/fonts/GOVUnEmbedFont.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"

namespace {

// Reports texts whose font is embedded although a viewer could imitate it, and can take it out.
class GpetFontsEmbeddedAcrobatFont final : public GpetItem<98> {
 public:
  GpetFontsEmbeddedAcrobatFont()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1018, .oldItem = 21000}) {}

 private:
  // Off by default: a new item reports but changes nothing.
  GpetBool fix_{this, 18015, "Fix", false, 21200};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Select<GOVSelectFontCanBeEmulated>();
    list.Check<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/false);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    // Selected again for the fix, because embedding should go only where the font can be emulated.
    list.Select<GOVSelectFontCanBeEmulated>();
    GpetFixInside<GOVUnEmbedFont>(list, /*emulatable=*/true);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsEmbedded);
    lines.FixIf(fix_, kGpetUnembedFontLine);
  }

  static inline const GText kName{204705, "Embedded font can be emulated"};
  static inline const GText kDescription{203520, "On screen a font that can be emulated need not be in the file."};
  static inline const GText kIsEmbedded{201010, "Font is embedded and can be emulated for viewing"};
};

const GpetRegistration<GpetFontsEmbeddedAcrobatFont> kRegisterFontsEmbeddedAcrobatFont;

}  // namespace
