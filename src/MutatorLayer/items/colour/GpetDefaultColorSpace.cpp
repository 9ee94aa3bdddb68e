/*
 * Adds one check to a profile's list and, if its flag is set, a step that makes three ICC profiles
 * the default colour spaces. The check is always added, with PDF/X-1a:2001 as its measure,
 * whatever the fields hold. The flag decides both whether the fix step is made and whether the
 * description mentions it, so the text shown goes with the work done.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"

namespace {

// Reports pages with device colours that do not go with the output intent, and can say by default colour spaces what
// these mean.
class GpetDefaultColorSpace final : public GpetItem<8> {
 public:
  GpetDefaultColorSpace()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1029,
                  .oldItem = 31011,
                  .moreOldKeys = {31224, 31225, 31226}}) {}

 private:
  GpetBool fix_{this, 30041, "Fix", false, 31203};
  GpetICC gray_{this, 30042, "Gray", 31204};
  GpetICC cmyk_{this, 30043, "CMYK", 31205};
  GpetICC rgb_{this, 30044, "RGB", 31206};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckDefaultColors>(GOPDFXSupport::kPDFX1a2001);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Gray, CMYK, RGB is the order in which the profiles are handed over. Describe names them in
    // the same order, so change both together.
    if (fix_) GpetSetDefaultColorSpaces(list, {*gray_, *cmyk_, *rgb_});
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsMissing);
    if (!fix_) return;
    using namespace GpetRepairText;
    lines.Fix(kDefaultGray, gray_.GetProfileName(), kDefaultCMYK, cmyk_.GetProfileName(), kDefaultRGB,
              rgb_.GetProfileName());
  }

  static inline const GText kName{204618, "Default color space is missing"};
  static inline const GText kDescription{203885,
                                         "Device colors that the output intent does not allow need a default space."};
  static inline const GText kIsMissing{202940, "Device color does not go with the output intent"};
};

const GpetRegistration<GpetDefaultColorSpace> kRegisterDefaultColorSpace;

}  // namespace
