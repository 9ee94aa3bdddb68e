/*
 * Builds a colour space from a chosen profile for gray, CMYK and RGB, and passes all three to one
 * fix that tags device colours. A family that is switched off, or has no profile, goes in as an
 * empty space. Reading old profiles takes a further step, since the profiles for CMYK and RGB may
 * arrive in each other's place.
 */
#include "MutatorLayer/itemcore/GpetOutputCondition.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFX3DeviceColors.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

// Gives device colours that the output intent is not for a Default space with a chosen profile.
class GpetFixDefaultColorSpace final : public GpetFixItem<kGpetFixDefaultColorSpace> {
 public:
  GpetFixDefaultColorSpace() : GpetItem({.name = kName}) {}

 private:
  struct Family {
    GpetBool isTagged;
    GpetICC profile;
    // Returns an empty reference if the switch is off or no profile is set, so the profile is
    // tested before a space is made from it.
    GOColorSpaceRef MakeSpace() const {
      const GCICCProfileRef icc = isTagged ? *profile : nullptr;
      return icc ? GOCreateICCBasedColorSpace(icc) : GOColorSpaceRef();
    }
  };

  Family gray_{{this, 30008, "TagGray", true}, {this, 30036, "GrayProfile"}};
  Family cmyk_{{this, 30009, "TagCMYK", true}, {this, 30037, "CMYKProfile"}};
  Family rgb_{{this, 30010, "TagRGB", true}, {this, 30038, "RGBProfile"}};

  void SetDefaultParameters() override {
    // The base goes first, so that the profiles set below are not lost to its defaults.
    GpetItem::SetDefaultParameters();
    gray_.profile.Set(GpetGetDefaultProfile(kGCGray));
    cmyk_.profile.Set(GpetGetDefaultProfile(kGCCMYK));
    rgb_.profile.Set(GpetGetDefaultProfile(kGCRGB));
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    list.All();
    AppendScopeSelectors(list);
    // The fix takes gray, RGB, CMYK, while the members stand as gray, CMYK, RGB; mixing up the
    // last two would still compile. The variant is read as a code of PDF/X or of PDF/A, whichever
    // the item belongs to.
    list.Fix<GOVChangePDFX3DeviceColors>(
        gray_.MakeSpace(), rgb_.MakeSpace(), cmyk_.MakeSpace(),
        IsPDFX() ? static_cast<GOPDFXSupport::StandardCode>(GetVariant()) : GOPDFAStandardCode(GetVariant()));
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // The keys of the three families follow each other as gray, CMYK, RGB. For PDF/X the switches
    // are 37207, 37208 and 37209, and the profiles 37247, 37248 and 37249.
    const auto import = [&](std::int32_t firstSwitch, std::int32_t firstProfile) {
      return ImportOldFix(old, {firstSwitch, firstSwitch + 1, firstSwitch + 2},
                          {{&gray_.isTagged, firstSwitch},
                           {&cmyk_.isTagged, firstSwitch + 1},
                           {&rgb_.isTagged, firstSwitch + 2},
                           {&gray_.profile, firstProfile},
                           {&cmyk_.profile, firstProfile + 1},
                           {&rgb_.profile, firstProfile + 2}});
    };
    const Imported result = IsPDFX() ? import(37207, 37247) : import(40210, 40300);
    PutProfilesInPlace();
    return result;
  }
  // Old profiles differ in which of the keys is for CMYK and which for RGB.
  void PutProfilesInPlace() {
    // A missing profile counts as not holding the space, so an empty place never speaks for or
    // against an exchange on its own.
    const auto holds = [](const Family& family, std::int32_t space) {
      const GCICCProfileRef icc = *family.profile;
      return icc && icc->GetColorSpace() == space;
    };
    // Exchanges only if neither place is right and at least one holds the other's space. An RGB
    // profile under CMYK with nothing under RGB is moved; with an RGB profile in both places
    // nothing changes.
    if (holds(cmyk_, kGCCMYK) || holds(rgb_, kGCRGB) || !(holds(cmyk_, kGCRGB) || holds(rgb_, kGCCMYK))) return;
    // The values of CMYK are copied first, as the next lines overwrite them. Switch, profile and
    // name move together, so a profile keeps its own setting.
    const bool isTagged = cmyk_.isTagged;
    const GCICCProfileRef icc = *cmyk_.profile;
    const GString name = cmyk_.profile.GetProfileName();
    cmyk_.isTagged.Set(rgb_.isTagged);
    cmyk_.profile.Set(*rgb_.profile, rgb_.profile.GetProfileName());
    rgb_.isTagged.Set(isTagged);
    rgb_.profile.Set(icc, name);
  }

  void Describe(GpetItemDescription& lines) const override {
    const auto describe = [&](const Family& family, const GText& line) {
      if (family.isTagged) lines.Fix(line, family.profile.GetProfileName());
    };
    lines.Fix(kHeading);
    describe(gray_, GpetRepairText::kDefaultGray);
    describe(cmyk_, GpetRepairText::kDefaultCMYK);
    describe(rgb_, GpetRepairText::kDefaultRGB);
  }

  static inline const GText kName{204697, "Default color spaces"};
  static inline const GText kHeading{204303, "Tag device colors that the output intent is not for"};
};

const GpetRegistration<GpetFixDefaultColorSpace> kRegisterFixDefaultColorSpace;

}  // namespace
