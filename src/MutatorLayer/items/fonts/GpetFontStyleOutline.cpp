/*
 * Adds a check without settings or a fix for text with an artificial outline, by handing one style
 * to a check that other font items share and registering the class at namespace scope.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontArtificial.h"

namespace {

// Reports texts that are made hollow without a hollow font.
class GpetFontStyleOutline final : public GpetItem<134> {
 public:
  GpetFontStyleOutline()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kText,
                  .oldSection = 1017,
                  .oldItem = 20002}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckFontArtificial>(GOVSelectFontArtificial::kOutline);
  }

  void Describe(GpetItemDescription& lines) const override { lines.Check(kIsArtificial); }

  static inline const GText kName{204742, "Artificial outline text"};
  static inline const GText kDescription{203542, "Outlines that are drawn around text may be too thin to print."};
  static inline const GText kIsArtificial{201112, "Text style outline is artificial"};
};

// Keep this below the class: the static texts are defined earlier in the same file and so are
// initialised before it, ready for any item that the registration builds.
const GpetRegistration<GpetFontStyleOutline> kRegisterFontStyleOutline;

}  // namespace
