#include <algorithm>
#include <optional>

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

  // The angle is that to the nearest quarter turn, so that every limit of 45 degrees or more allows 45 alone.
  std::optional<std::int32_t> AllowedFrom(const GpetProfileItem& item) const {
    return allow_.Of(item) ? std::optional(std::min(angle_.Of(item), 45)) : std::nullopt;
  }
  bool Matches(const GpetOther& other) const override { return AllowedFrom(*this) == AllowedFrom(other); }
  bool IsMatchedBy(const GpetOther& other) const override {
    const std::optional<std::int32_t> from = AllowedFrom(*this), others = AllowedFrom(other);
    return !from || (others && *others < *from);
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
