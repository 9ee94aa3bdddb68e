#pragma once

#include <optional>
#include <unordered_map>

#include "PDFObjectActions/support/spots/GOVInksOfPages.h"
#include "PDFObjectActions/support/spots/GOVSpotSpaceChange.h"

class GODeviceNSpace;

// Describes the spot colours of mixtures, such as a gradient from a spot colour to CMYK, in the way of PDF/X-4 and
// PDF/A-2: each as the document has it elsewhere, or else as it looks in the mixture. Only the sets of the standards
// have it.
class GOVChangeDescribeColorants final : public GOVClass<GOVChangeDescribeColorants, GOVSpotSpaceChange> {
 public:
  GOVChangeDescribeColorants();
  void EndRun() override;

 private:
  Replacement ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space, GOColorUse) override;
  // Null where the mixture does not tell its look.
  GSharedObject<GOSeparationSpace> FindInk(const GBuffer& name, const GODeviceNSpace& mixture);

  static inline const GText kName{473889, "Describe the spot colors of DeviceN color spaces"};
  static inline const GText kFinding{4310808, "Described the spot colors of a DeviceN color space"};

  GOVWork<std::optional<GOVInksOfPages>> inksOfPages_;
  GOVWork<std::unordered_map<GBuffer, GSharedObject<GOSeparationSpace>>> inks_;
};
