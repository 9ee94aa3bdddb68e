#include "MutatorLayer/itemcore/GpetImageSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports images that are turned by other than quarter turns, and can allow all but small angles.
class GpetImagesRotatedImage final : public GpetItem<114> {
 public:
  GpetImagesRotatedImage()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kImages,
                  .oldSection = 1021,
                  .oldItem = 24000}) {}

 private:
  GpetBool allow_{this, 26023, "AllowFromAngle", false, 24001};
  GpetLong angle_{this, 26024, "Angle", 3, 24002};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    GpetCheckRotatedImages(list, allow_ ? std::optional(*angle_) : std::nullopt);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kLine);
    if (allow_) lines.Check(kExcept, kAtLeast, angle_.ToText(), kDegrees);
  }

  // From 45 degrees on nothing is left to be allowed: the angle is that to the nearest quarter turn.
  bool Allows(const GpetProfileItem& item) const { return allow_.Of(item) && angle_.Of(item) < 45; }
  bool Matches(const GpetOther& other) const override {
    return Allows(*this) == Allows(other) && (!Allows(*this) || angle_.IsSameIn(other));
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    return !Allows(*this) || (Allows(other) && angle_.Of(other) < angle_);
  }

  static inline const GText kName{204723, "Image is rotated"};
  static inline const GText kDescription{203610, "Slightly turned images lose sharpness in print."};
  static inline const GText kLine{202110, "Image is rotated"};
  static inline const GText kExcept{202113, "Allow rotations"};
  static inline const GText kAtLeast{202114, "of at least"};
  static inline const GText kDegrees{202116, "degrees"};
};

const GpetRegistration<GpetImagesRotatedImage> kRegisterImagesRotatedImage;

}  // namespace
