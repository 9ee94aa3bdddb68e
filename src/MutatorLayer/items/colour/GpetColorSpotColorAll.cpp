#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotByName.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemapSpot.h"

namespace {

// Reports objects in a page box that print on all plates, as registration marks do, and can make them black.
class GpetColorSpotColorAll final : public GpetItem<59> {
 public:
  GpetColorSpotColorAll()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1009, .oldItem = 12003}) {}

 private:
  GpetPageBox box_{this, 11019, "PageBox", GpetBox::kTrim, 12004};
  GpetBool fix_{this, 11058, "Fix", false, 12201};

  void Select(GpetList& list) const {
    GpetSelectPartlyInside(list, box_.GetType(), /*withAnnotations=*/false, /*withClips=*/false);
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    Select(list);
    const GText findings[] = {kInMediaBox, kInCropBox, kInTrimBox, kInBleedBox, kInArtBox};
    const auto box = static_cast<std::uint32_t>(*box_);
    list.InContext(box < std::size(findings) ? findings[box] : kInMediaBox,
                   [&] { list.Check<GOVCheckSpotByName>(GString("All")); });
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    Select(list);
    list.Fix<GOVChangeRemapSpot>(GString("All"), GOVChangeRemapSpot::kGray);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed, GpetKindMessageText(box_.GetType()));
    lines.FixIf(fix_, kRemap);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, box_); }

  static inline const GText kName{204658, "Spot color All is used"};
  static inline const GText kDescription{203761, "What prints on all plates is meant for marks beside the page."};
  static inline const GText kIsUsed{201520, "Spot color All is used inside the"};
  static inline const GText kRemap{201571, "Replace the spot color All by gray"};
  static inline const GText kInMediaBox{4309740,
                                        "Spot color %[]SpotColorName% is used for an element within the media box"};
  static inline const GText kInCropBox{4309741,
                                       "Spot color %[]SpotColorName% is used for an element within the crop box"};
  static inline const GText kInTrimBox{4309742,
                                       "Spot color %[]SpotColorName% is used for an element within the trim box"};
  static inline const GText kInBleedBox{4309743,
                                        "Spot color %[]SpotColorName% is used for an element within the bleed box"};
  static inline const GText kInArtBox{4309744,
                                      "Spot color %[]SpotColorName% is used for an element within the art box"};
};

const GpetRegistration<GpetColorSpotColorAll> kRegisterColorSpotColorAll;

}  // namespace
