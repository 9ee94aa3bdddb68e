#pragma once

#include <array>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "colour/GCICCProfile.h"

// Files of ICC profiles for each family of colours; empty for none.
struct GDCICCProfiles {
  static constexpr std::int32_t kFamilies[] = {kGCGray, kGCRGB, kGCCMYK, kGCLab};
  std::array<GPathName, 4> paths;  // in that order
};

// How a configuration wants the colours of one group of objects to be converted. The first profiles stand for colours
// that have none of their own, the second for those that others are converted to.
struct GDCColorManagement {
  enum Group : std::int32_t { kImages, kOtherObjects, kBothGroups };

  bool enabled = false;
  GDCICCProfiles firstProfiles, secondProfiles;
  bool secondEqualsFirst = true;     // then neither the second profiles nor the second flag count
  std::int32_t renderingIntent = 0;  // 0: that of each object, else as in GCObjectInfo
  // Whether the document's own output intent goes before those profiles.
  bool firstFlag = false, secondFlag = false;

  const GDCICCProfiles& GetFirstProfiles() const { return firstProfiles; }
  const GDCICCProfiles& GetSecondProfiles() const { return secondEqualsFirst ? firstProfiles : secondProfiles; }
};

// Puts the settings in force for one group; none switch colour management off. Throws as the next one does, and then
// changes nothing.
void GPrApplyColorManagementGroup(const GDCColorManagement* settings, std::int32_t group);

// The profile in a file. 2018 when it is missing, 2014 when it is none, 2015 when it is one for other colours.
GCICCProfileRef GLCLoadICCProfile(const GPathName& path, std::int32_t family);
