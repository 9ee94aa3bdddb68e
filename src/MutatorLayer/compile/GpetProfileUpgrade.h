#pragma once

#include <cstdint>

class GmProfile;

// The newest profiles that this library reads.
constexpr std::int32_t kGpetMajorVersion = 3;
constexpr std::int32_t kGpetMinorVersion = 1;

// In place; saving is the caller's. After false it must not be saved as a current one.
bool GpetUpgradeProfileToVersion3(GmProfile& profile);
bool GpetConvertProfileV2ToV3(GmProfile& profile);

// Whether its version and all that it holds are known; without `checkAllCategories`, all that would run.
bool GpetCanReadProfile(const GmProfile& profile, bool checkAllCategories);

// Gives a new profile its colour management and its General item.
void GpetAddDefaultItems(GmProfile& profile);
