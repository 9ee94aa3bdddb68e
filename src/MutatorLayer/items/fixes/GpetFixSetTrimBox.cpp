/*
 * Feeds the variant of PDF/X and four distances into one step that runs over all pages. The
 * variant picks the rules of the layout, while the distances matter just for pages that have no
 * trim box.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageBoxLayout.h"

namespace {

// Lays the page boxes out for PDF/X, and gives pages without a trim box one.
class GpetFixSetTrimBox final : public GpetFixItem<kGpetFixSetTrimBox> {
 public:
  GpetFixSetTrimBox() : GpetItem({.name = kName, .description = kDescription}) {}

 private:
  // Distances count outwards from the crop or media box, so four zeros make the trim box equal to
  // it. With Left at -10 and a box whose left edge is at 0, the trim box starts at 10.
  GpetDouble left_{this, 30032, "Left", 0};
  GpetDouble right_{this, 30033, "Right", 0};
  GpetDouble top_{this, 30034, "Top", 0};
  GpetDouble bottom_{this, 30035, "Bottom", 0};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    GOVPageBoxLayout layout{GOVPageBoxLayout::kPDFX};
    // The number of the variant is cast straight to the layout's version, so both enums have to
    // keep the same numbering.
    layout.version = static_cast<GOVPageBoxLayout::Version>(GetVariant());
    list.All();
    // The order is left, right, top, bottom, not that of a PDF rectangle. As all four have one
    // type, a swap would compile and shift the box unnoticed.
    list.Fix<GOVChangePageBoxLayout>(layout,
                                     GOVChangePageBoxLayout::MissingTrimBox{true, left_, right_, top_, bottom_});
  }

  Imported ImportOldKeys(GmProfile& old) override {
    return ImportOldFix(old, {37241}, {{&left_, 37242}, {&right_, 37243}, {&top_, 37244}, {&bottom_, 37245}});
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Fix(kHeading, kDistances, kLeft, left_.ToText(), kRight, right_.ToText());
    lines.Fix(kTop, top_.ToText(), kBottom, bottom_.ToText());
  }

  static inline const GText kName{204701, "Trim box"};
  static inline const GText kDescription{203905,
                                         "A page without one gets its crop box or else its media box. Negative "
                                         "distances lead inwards: -10 cuts 10 points off."};
  static inline const GText kHeading{204281, "Set a missing trim box"};
  static inline const GText kDistances{204276, "so many points outside the crop box or the media box"};
  static inline const GText kLeft{204277, "left"};
  static inline const GText kRight{204278, "right"};
  static inline const GText kTop{204279, "top"};
  static inline const GText kBottom{204280, "bottom"};
};

const GpetRegistration<GpetFixSetTrimBox> kRegisterFixSetTrimBox;

}  // namespace
