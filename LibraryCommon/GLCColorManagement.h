#pragma once

#include <array>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "colour/GCICCProfile.h"

// Files of ICC profiles for each family of colours; empty for none.
struct GLCICCProfiles {
  static constexpr std::int32_t kFamilies[] = {kGCGray, kGCRGB, kGCCMYK, kGCLab};
  std::array<GPathName, 4> paths;  // in that order
};

// How a configuration wants colours to be converted.
struct GLCColorManagement {
  bool enabled = false;
  GLCICCProfiles sourceProfiles, targetProfiles;
  std::int32_t renderingIntent = 0;  // 0: that of each object, else as in GCObjectInfo
  // Whether the document's own output intent goes before those profiles.
  bool overrideSource = false, overrideTarget = false;

  // Puts the settings in force, for images or for all other objects. Throws 2018, 2014 or 2015, and changes nothing,
  // when a profile is missing, is none or is one for other colours.
  void Apply(bool forImages) const;
};

// The profile in a file, with those failures. 0 stands for any colours.
GCICCProfileRef GLCLoadICCProfile(const GPathName& path, std::int32_t family);
