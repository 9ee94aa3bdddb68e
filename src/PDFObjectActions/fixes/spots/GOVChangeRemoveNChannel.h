#pragma once

#include "PDFObjectActions/support/spots/GOVSpotSpaceChange.h"

// Turns NChannel spaces into DeviceN spaces that need nothing but their names and their alternate space.
class GOVChangeRemoveNChannel final : public GOVClass<GOVChangeRemoveNChannel, GOVSpotSpaceChange> {
 public:
  // To be joined with |.
  enum Spaces : std::int32_t {
    kDeviceN = 1,
    kPlainNChannel = 2,
    kNChannelWithProcess = 4,  // whose process colours are not simply those of DeviceCMYK
  };
  explicit GOVChangeRemoveNChannel(std::int32_t spaces = kPlainNChannel | kNChannelWithProcess);
  bool CheckSettings(GString& message) const override;

 private:
  void Fields(GOVFields& f) override;
  std::int32_t WriteVersion(std::int32_t) const override;
  Replacement ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space, GOColorUse) override;

  static inline const GText kName{433042, "Make DeviceN without NChannel information"};
  static inline const GText kFinding{4310240, "Removed NChannel information from DeviceN color space"};
  static inline const GText kCannotRemap{4310241, "Could not remap process colors"};
  static inline const GText kReadout{309202, "Converted NChannel color space to DeviceN"};
  static inline const GText kNoSpaces{433043, "Line %1: At least one color space type should be selected"};

  std::int32_t spaces_;
};
