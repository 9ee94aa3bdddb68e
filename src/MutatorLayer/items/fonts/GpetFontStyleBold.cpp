/*
 * Adds a check without settings or a fix for text whose boldness is artificial: the constant at
 * the end registers the class, which no other file can name, and the overrides supply its check
 * and its description.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontArtificial.h"

namespace {

// Reports texts that are made bold without a bold font.
class GpetFontStyleBold final : public GpetItem<132> {
 public:
  GpetFontStyleBold()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kText,
                  .oldSection = 1017,
                  .oldItem = 20000}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The items for italic and outline use this same check class; the argument alone tells the
    // three apart.
    list.Check<GOVCheckFontArtificial>(GOVSelectFontArtificial::kBold);
  }

  void Describe(GpetItemDescription& lines) const override { lines.Check(kIsArtificial); }

  static inline const GText kName{204743, "Artificial bold text"};
  static inline const GText kDescription{203540, "Text that only looks bold may print too thin or too thick."};
  static inline const GText kIsArtificial{201110, "Text style bold is artificial"};
};

const GpetRegistration<GpetFontStyleBold> kRegisterFontStyleBold;

}  // namespace
