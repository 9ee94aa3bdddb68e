/*
 * Adds a check without settings or a fix for text with an artificial slant; it differs from the
 * items for bold and outline in its texts, its numbers and the style it selects.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontArtificial.h"

namespace {

// Reports texts that are made italic without a italic font.
class GpetFontsFontStyleItalic final : public GpetItem<133> {
 public:
  GpetFontsFontStyleItalic()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kText,
                  .oldSection = 1017,
                  .oldItem = 20001}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckFontArtificial>(GOVSelectFontArtificial::kItalic);
  }

  void Describe(GpetItemDescription& lines) const override { lines.Check(kIsArtificial); }

  // The texts are static because the constructor passes them to the base, which is built before
  // any ordinary member of the object would exist.
  static inline const GText kName{204746, "Artificial italic text"};
  static inline const GText kDescription{203541, "Text that is only slanted does not look as its italic font would."};
  static inline const GText kIsArtificial{201111, "Text style italic is artificial"};
};

const GpetRegistration<GpetFontsFontStyleItalic> kRegisterFontsFontStyleItalic;

}  // namespace
