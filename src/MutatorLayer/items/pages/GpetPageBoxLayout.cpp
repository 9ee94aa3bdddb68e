/*
 * Judges the boxes of a page by one of two layouts and can rewrite them. For the screen a page
 * should have just a media box and a crop box that equals it. For the press it needs a trim box,
 * no art box, boxes that lie in each other and minimum distances between them. GetLayout turns the
 * settings into the value that check and fix share, and the fix also receives an order of five
 * boxes from which the first one found is taken.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageBoxLayout.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageBoxLayout.h"

namespace {

// Reports pages whose boxes are not laid out for the screen or for the press, and can rewrite them.
class GpetPageBoxLayout final : public GpetItem<34> {
 public:
  GpetPageBoxLayout()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1003,
                  .oldItem = 6000}) {}

 private:
  using Layout = GOVPageBoxLayout;
  enum Purpose : std::int32_t { kScreen, kPress };
  enum CropBox : std::int32_t { kIsTrimBox, kIsMediaBox, kIsAny };

  GpetChoice<Purpose> purpose_{this, 6000, "Purpose", "screen press", kPress, 6001};
  GpetDouble trimToBleed_{this, 6001, "TrimToBleed", 0, 6002};
  GpetDouble bleedToMedia_{this, 6002, "BleedToMedia", 0, 6003};
  GpetChoice<CropBox> cropBox_{this, 6003, "CropBox", "isTrimBox isMediaBox any", kIsMediaBox, 6004};
  GpetBool fix_{this, 6004, "Fix", false, 6200};
  // The order counts, as the description speaks of the first box that a page has. With these
  // defaults and the press layout, a page without a trim box but with a crop box gets its trim box
  // from the crop box.
  GpetPageBox order_[5] = {{this, 6005, "FixFirstBox", GpetBox::kTrim, 6201},
                           {this, 6006, "FixSecondBox", GpetBox::kCrop, 6202},
                           {this, 6007, "FixThirdBox", GpetBox::kMedia, 6203},
                           {this, 6008, "FixFourthBox", GpetBox::kBleed, 6204},
                           {this, 6009, "FixFifthBox", GpetBox::kArt, 6205}};
  GpetBool editorFlag_{this, 6010, "EditorFlag", true};

  Layout GetLayout() const {
    // The screen layout takes no further values, so distances and the crop box choice may hold
    // anything while it is chosen.
    if (purpose_ == kScreen) return {Layout::kScreen};
    // Whatever is not the screen is handled as the press. The trim box is the fallback for a crop
    // box choice outside the three known values, although the setting itself starts as the media
    // box.
    return {
        Layout::kPress, bleedToMedia_, trimToBleed_,
        cropBox_.Pick({Layout::kCropIsTrimBox, Layout::kCropIsMediaBox, Layout::kCropIsAny}, Layout::kCropIsTrimBox)};
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckPageBoxLayout>(GetLayout()); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    GOVChangePageBoxLayout::BoxOrder boxes;
    // Keeps the order of the settings. Sorting the boxes or dropping some would change which one
    // is taken first.
    for (const GpetPageBox& box : order_) boxes.Append(box.GetType());
    list.Fix<GOVChangePageBoxLayout>(GetLayout(), GOVChangePageBoxLayout::MissingTrimBox{}, &boxes);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kHeading);
    if (purpose_ == kScreen) lines.Check(kForScreen, kOnlyCropAndMedia, kCropIsMedia);
    if (purpose_ == kPress) {
      lines.Check(kForPress, kAllNeeded, kNested, kTrimToBleed, trimToBleed_.ToText());
      lines.Check(kBleedToMedia, bleedToMedia_.ToText());
      // If the crop box may be any box, there is no rule to tell, and both lines are left out.
      if (cropBox_ != kIsAny) lines.Check(kCropBoxMustBe);
      if (cropBox_ == kIsTrimBox || cropBox_ == kIsMediaBox) lines.Check(cropBox_.Pick({kTheTrimBox, kTheMediaBox}));
    }
    if (!fix_) return;
    GLngMessage repair(kRepair);
    if (purpose_ == kScreen || purpose_ == kPress) {
      // Fills the %1 of the repair text. The list has a text for the two known purposes and no
      // fallback, hence the test before it.
      repair.AddArgMessageNumber(purpose_.Pick({kScreenLayout, kForPress}));
    }
    lines.Fix(repair, purpose_.Pick({kFirstIsCropBox, kFirstIsTrimBox}));
    for (const GpetPageBox& box : order_) lines.Fix(GpetKindMessageText(box.GetType()));
  }

  bool Matches(const GpetOther& other) const override {
    // Two items for the screen match even if their stored distances differ, since GetLayout leaves
    // those out.
    return purpose_.IsSameIn(other) &&
           (purpose_ == kScreen || SameParameters(other, cropBox_, trimToBleed_, bleedToMedia_));
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    // Greater distances are harder to meet. If this item asks for 9 from trim to bleed and the
    // other for 6, a page with 5 fails both and a page with 7 fails just this one, so this item
    // covers the other. With 3 against 6 it would not. The crop box rule has no such order and
    // must be the same.
    return purpose_.IsSameIn(other) &&
           (purpose_ == kScreen || (cropBox_.IsSameIn(other) && bleedToMedia_ >= bleedToMedia_.Of(other) &&
                                    trimToBleed_ >= trimToBleed_.Of(other)));
  }

  static inline const GText kName{204638, "Layout of the page boxes"};
  static inline const GText kDescription{203473, "The page boxes do not suit the way in which the pages are used."};
  static inline const GText kHeading{203100, "Page boxes are not laid out for"};
  static inline const GText kForScreen{203011, "viewing on screen"};
  static inline const GText kOnlyCropAndMedia{203094, "There must be no trim, bleed or art box"};
  static inline const GText kCropIsMedia{203022, "and the crop box must be the media box"};
  static inline const GText kForPress{203099, "the press"};
  static inline const GText kAllNeeded{203093, "There must be a trim box and no art box"};
  static inline const GText kNested{203092, "and the boxes must lie in each other"};
  static inline const GText kTrimToBleed{203090, "Distance from trim box to bleed box is at least"};
  static inline const GText kBleedToMedia{203091, "Distance from bleed box to media box is at least"};
  static inline const GText kCropBoxMustBe{203087, "The crop box must be"};
  static inline const GText kTheTrimBox{203088, "the trim box"};
  static inline const GText kTheMediaBox{203089, "the media box"};
  static inline const GText kRepair{203098, "Lay the page boxes out for %1"};
  static inline const GText kScreenLayout{203084, "the screen"};
  static inline const GText kFirstIsTrimBox{203085, "The trim box is the first that a page has of"};
  static inline const GText kFirstIsCropBox{203086, "The crop box is the first that a page has of"};
};

const GpetRegistration<GpetPageBoxLayout> kRegisterPageBoxLayout;

}  // namespace
