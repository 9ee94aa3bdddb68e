/*
 * Compares the pages with a given width and height, within a tolerance, and can bring them to that
 * size. GetRule gathers the reference box from the profile and the numbers from the settings, and
 * the rule then adds either the check or the fix, so both work from the same values. The fix also
 * needs to know whether content is shrunk or placed. Old profiles held that in one number, which
 * the import splits in two.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/items/pages/GpetPageContentTexts.h"

namespace {

// Reports pages that have another size than the given one, and can bring them to it.
class GpetPageSize final : public GpetItem<kGpetPageSize> {
 public:
  GpetPageSize()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1004,
                  .oldItem = 7003,
                  .moreOldKeys = {kOldMethod}}) {}

 private:
  enum Content : std::int32_t { kShrunkToFit, kPlaced };
  // The values 0 to 4 are also those of the old method key, so the import can cast them. A change
  // of order would move content to another corner in old profiles.
  enum Place : std::int32_t { kLowerLeft, kLowerRight, kUpperLeft, kUpperRight, kCentre };
  static constexpr std::int32_t kOldMethod = 7310;
  static constexpr double kUsualTolerance = 5;

  GpetDouble width_{this, 6012, "Width", 0, 7004};
  GpetDouble height_{this, 6013, "Height", 0, 7005};
  GpetDouble tolerance_{this, 6072, "Tolerance", kUsualTolerance, kNoOldKey, 2, kUsualTolerance};
  GpetBool fix_{this, kGpetPageSizeFix, "Fix", false, 7309};
  GpetChoice<Content> content_{this, 6032, "FixContent", "shrink place", kPlaced};
  GpetChoice<Place> place_{this, 6029, "FixPlace", "lowerLeft lowerRight upperLeft upperRight center", kLowerLeft};

  GpetPageSizeRule GetRule(const GmProfile& profile) const {
    return {GpetGetReferencePageBox(profile), width_, height_, tolerance_};
  }
  void CreateChecks(const GmProfile& profile, GpetList& list) const override { GetRule(profile).AppendCheck(list); }

  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    using Transform = GOVChangeTransformPage;
    // Width and height start at 0, so a fix switched on without a size adds nothing. The negated
    // tests also turn away a value that is not a number, which a test for <= 0 would let through.
    if (!fix_ || !(width_ > 0) || !(height_ > 0)) return;  // there is no such page
    const Transform::Operation placing =
        place_.Pick({Transform::kToLowerLeft, Transform::kToLowerRight, Transform::kToUpperLeft,
                     Transform::kToUpperRight, Transform::kCentre},
                    Transform::kNothing);
    GetRule(profile).AppendFix(list, content_ == kShrunkToFit ? Transform::kShrinkToFit : placing);
  }

  void ImportMoreOldKeys(GmProfile& old) override {
    constexpr std::int32_t kOldShrink = 5;
    const std::int32_t method = GmtGetOldKeyLong(old, kOldMethod);
    // Method 3 gives the upper right and placed content. Method 5 is past the last place, so the
    // place becomes lower left and the content is shrunk. Method 8 gives lower left and placed.
    place_.Set(method >= kLowerLeft && method <= kCentre ? static_cast<Place>(method) : kLowerLeft);
    content_.Set(method == kOldShrink ? kShrunkToFit : kPlaced);
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetPageContentText;
    lines.Check(kIsNot, width_.ToText(), kBy, height_.ToText(), kTolerance, tolerance_.ToText());
    if (!fix_) return;
    // The order of the two calls matters: the width fills %1 and the height %2.
    lines.Fix(GLngMessage(kSetSize).AddArgDouble(width_).AddArgDouble(height_), kContent);
    if (content_ == kShrunkToFit) {
      lines.Fix(kScale);
    } else {
      lines.Fix(kPlace, GpetBoxMessageText(place_));
    }
  }

  // Leaves the fix settings out, so items with equal size and tolerance match even if just one of
  // them repairs.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, width_, height_, tolerance_); }

  static inline const GText kName{204637, "Page size"};
  static inline const GText kDescription{203702, "The pages do not have the size that the job needs."};
  static inline const GText kIsNot{200611, "Page size in points is not"};
  static inline const GText kBy{200633, "by"};
  static inline const GText kTolerance{200742, "with a tolerance of"};
  static inline const GText kSetSize{200669, "Set the page size to %1 by %2"};
};

const GpetRegistration<GpetPageSize> kRegisterPageSize;

}  // namespace
