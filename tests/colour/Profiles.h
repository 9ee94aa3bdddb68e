#pragma once

#include <memory>
#include <string>

#include <lcms2.h>

#include "colour/GCICCProfile.h"

// Profiles for the tests: installed ones and ones made here.
namespace profiles {

inline const std::string kFolder = "/usr/share/color/icc/";

inline GCICCProfileRef Installed(const std::string& name) {
  return GMakeShared<GCICCProfile>(GPathName(kFolder + name));
}

// Closes the profile.
inline GBuffer Save(cmsHPROFILE profile) {
  cmsUInt32Number size = 0;
  cmsSaveProfileToMem(profile, nullptr, &size);
  GBuffer data;
  data.SetLength(static_cast<std::int32_t>(size));
  cmsSaveProfileToMem(profile, data.GetWritable(), &size);
  cmsCloseProfile(profile);
  return data;
}

inline GCICCProfileRef Make(cmsHPROFILE profile) { return GMakeShared<GCICCProfile>(Save(profile)); }

// A device link of two installed profiles, with a perceptual intent.
inline GBuffer Link(const std::string& from, cmsUInt32Number fromFormat, const std::string& to,
                    cmsUInt32Number toFormat) {
  cmsHPROFILE source = cmsOpenProfileFromFile((kFolder + from).c_str(), "r");
  cmsHPROFILE target = cmsOpenProfileFromFile((kFolder + to).c_str(), "r");
  cmsHTRANSFORM transform = cmsCreateTransform(source, fromFormat, target, toFormat, INTENT_PERCEPTUAL, 0);
  const GBuffer link = Save(cmsTransform2DeviceLink(transform, 4.3, 0));
  cmsDeleteTransform(transform);
  cmsCloseProfile(source);
  cmsCloseProfile(target);
  return link;
}

}  // namespace profiles
