/*
 * Reports fonts that are embedded as OpenType files and, if fix_ is on, adds a step that takes
 * them out of the document. Check and fix look for the same fonts but put it in opposite ways: the
 * check takes the state that is demanded, the selector the state to find.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/fonts/GpetFontTexts.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"
#include "PDFObjectActions/fixes/fonts/GOVUnEmbedFont.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"

namespace {

// Reports texts whose font is embedded as an OpenType file, and can take it out.
class GpetFontEmbeddedOpenType final : public GpetItem<96> {
 public:
  GpetFontEmbeddedOpenType()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1018,
                  .oldItem = 34009}) {}

 private:
  // Off by default, so the item just reports until someone asks for the change.
  GpetBool fix_{this, 18019, "Fix", false, 34203};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The argument is the demand, not the finding: with false, a font that is OpenType breaks it
    // and is reported.
    list.Check<GOVCheckOpenTypeEmbedded>(/*mustBeOpenType=*/false);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    // Here true means that OpenType fonts are picked. Copying the false from the check would
    // unembed the wrong fonts.
    list.Select<GOVSelectOpenTypeEmbedded>(true);
    GpetFixInside<GOVUnEmbedFont>(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsOpenType);
    lines.FixIf(fix_, kGpetUnembedFontLine);
  }

  static inline const GText kName{204691, "Font is embedded as OpenType"};
  static inline const GText kDescription{203536, "Older devices can't read fonts that are embedded as OpenType files."};
  static inline const GText kIsOpenType{201050, "Embedded font is OpenType"};
};

const GpetRegistration<GpetFontEmbeddedOpenType> kRegisterFontEmbeddedOpenType;

}  // namespace
