/*
 * Checks for one named spot colour and on request remaps it to its CMYK equivalent, to given inks,
 * or to another spot colour with those inks. A profile may hold several such items, while old
 * profiles kept up to four in numbered places. The import therefore takes one place at each call
 * and removes its key, until no place is left.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/colour/GpetColorTexts.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemapSpot.h"

namespace {

// Reports a spot colour that the job does not want, and can put another colour in its place. A profile may have
// several.
class GpetColorWrongSpotColor final : public GpetItem<70> {
 public:
  GpetColorWrongSpotColor()
      : GpetItem({.name = kName,
                  .description = kGpetWrongColorDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll}) {}

 private:
  enum Target : std::int32_t { kEquivalent, kGivenColor };

  GpetString spotColor_{this, 11064, "Name"};
  GpetBool fix_{this, 11065, "Fix"};
  // The words stand in the order of the values of Target.
  GpetChoice<Target> target_{this, 11066, "Target", "equivalent given", kEquivalent};
  GpetDouble inks_[4] = {
      {this, 11067, "Cyan"}, {this, 11068, "Magenta"}, {this, 11069, "Yellow"}, {this, 11070, "Black"}};
  // The given colour is then that of the other spot colour in CMYK.
  GpetBool toSpotColor_{this, 11071, "ToSpotColor"};
  GpetString newName_{this, 11072, "NewName"};

  void CreateChecks(const GmProfile&, GpetList& list) const override { GpetCheckSpotColor(list, *spotColor_); }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using Fix = GOVChangeRemapSpot;
    if (!fix_) return;
    // The switch for a spot colour counts only if a colour is given; with the equivalent it is
    // ignored.
    const Fix::Target target = target_ != kGivenColor ? Fix::kEquivalentCMYK
                               : toSpotColor_         ? Fix::kSpotColor
                                                      : Fix::kCMYK;
    // Inks and a new name may still be filled in from an earlier choice, so they are passed on
    // only where the target uses them.
    const Fix::Inks inks = target_ == kGivenColor ? Fix::Inks{inks_[0], inks_[1], inks_[2], inks_[3]} : Fix::Inks{};
    list.Fix<Fix>(*spotColor_, target, inks, target == Fix::kSpotColor ? *newName_ : GString());
  }

  Imported ImportOldKeys(GmProfile& old) override {
    constexpr std::int32_t kSection = 1012, kFirstCheck = 15000, kFirstFix = 15200, kPlaces = 4, kFixKeys = 8;
    for (std::int32_t place = 0; place < kPlaces; ++place) {
      // A place has two keys for the check and eight for the fix. Place 1 has 15002 and the name
      // in 15003, then 15208 for the switch, 15209 for the target, 15210 to 15213 for the inks,
      // 15214 and 15215 for the other spot colour.
      const std::int32_t check = kFirstCheck + 2 * place;
      std::int32_t fix = kFirstFix + kFixKeys * place;
      if (!GmtIsOldKeySet(old, kSection) || !GmtIsOldKeySet(old, check)) continue;
      ImportOldState(old, check);
      spotColor_.Import(old, check + 1);
      fix_.Import(old, fix++);
      target_.Import(old, fix++);
      for (GpetDouble& ink : inks_) ink.Import(old, fix++);
      toSpotColor_.Import(old, fix++);
      newName_.Import(old, fix);
      // Without this the next call would find the same place again, and the import would not come
      // to an end.
      old.RemoveOldKey(check);
      return kOneOfSeveral;
    }
    // Clears the keys of all four places, also of those that were not set. This has to wait until
    // no place is left, as it would wipe out those still to be imported.
    for (std::int32_t i = 0; i < 2 * kPlaces; ++i) old.RemoveOldKey(kFirstCheck + i);
    for (std::int32_t i = 0; i < kFixKeys * kPlaces; ++i) old.RemoveOldKey(kFirstFix + i);
    return kNothing;
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed, *spotColor_);
    if (!fix_) return;
    lines.Fix(kRemap);
    if (target_ == kEquivalent) lines.Fix(kToEquivalent);
    if (target_ != kGivenColor) return;
    lines.Fix(kGpetColorsLine);
    GpetAppendInks(lines.fixLines, kCyan, {inks_[0], inks_[1], inks_[2], inks_[3]});
    if (toSpotColor_) lines.Fix(kAsSpotColor, *newName_);
  }

  // Two items for the same spot colour match even if they replace it differently.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, spotColor_); }

  static inline const GText kName{204665, "Unwanted spot color"};
  static inline const GText kIsUsed{203210, "Spot color is used:"};
  static inline const GText kRemap{203250, "Replace the spot color by"};
  static inline const GText kToEquivalent{203251, "its equivalent in CMYK"};
  static inline const GText kCyan{203252, "cyan"};
  static inline const GText kAsSpotColor{203260, "as the spot color"};
};

const GpetRegistration<GpetColorWrongSpotColor> kRegisterColorWrongSpotColor;

}  // namespace
