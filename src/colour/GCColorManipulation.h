#pragma once

#include <array>
#include <vector>

#include "colour/GCObjectInfo.h"

// The colour-management settings in force, in two stacks of levels: the first for every kind of page object but images
// (kind 3), the second for images. Where a function takes `first` or `source`, false means the other one. Each value
// comes from the top-most level that sets it; a new level sets nothing.
class GCColorManipulation {
 public:
  static constexpr std::int32_t kInherit = 0;
  static constexpr std::int32_t kUse = 1;  // this level decides
  static constexpr std::int32_t kOff = 2;  // no colour management, no profile

  static GCColorManipulation* Instance();

  void PushSettings();
  // Makes the engine current that the levels left name.
  void PopSettings();
  std::int32_t GetDepth() const { return static_cast<std::int32_t>(images_.size()); }
  // Forgets profiles and transforms that can be made again.
  void Reset();
  // Everything as at the start.
  void RemoveAllSettings();

  void GetAvailableEngines(GTable<std::int32_t>& out) const;
  // Changes no level.
  void SelectEngine(std::int32_t code);

  // The writers change the top level; without one they do nothing.
  void SetTopEngine(std::int32_t code);  // selects it too, unless it is -1
  void SetTopMode(std::int32_t mode, bool first);
  void SetTopRenderingIntent(std::int32_t intent, bool first);  // -2: not set
  // 1: the profile of the output intent comes first, 2: it does not, 0: not set.
  void SetTopOverrideSource(std::int32_t value, bool first);
  void SetTopOverrideTarget(std::int32_t value, bool first);
  void SetTopBlackPointCompensation(bool on);
  void SetTopProfile(std::int32_t family, const GCICCProfileRef& profile, bool source, bool first);
  void SetTopProfileMode(std::int32_t family, bool source, std::int32_t mode, bool first);
  // A key with an empty profile name stands for every profile.
  void SetTopDeviceLink(const GCObjectColorRecord& key, const GCICCProfileRef& link, bool first);
  void SetTopDeviceLinkMode(const GCObjectColorRecord& key, std::int32_t mode, bool first);
  // The profile that stands for calibrated and XYZ colours.
  void SetXYZProfile(const GCICCProfileRef& profile) { xyzProfile_ = profile, ++changeCount_; }
  // What was decided from the settings holds while this stands still.
  std::uint64_t GetChangeCount() const { return changeCount_; }

  // Whether colours are converted by the engine.
  bool GetEffectiveState(bool first) const;
  bool GetEffectiveStateForKind(std::int32_t kind) const { return GetEffectiveState(kind != GCObjectInfo::kImage); }
  std::int32_t GetInheritedValue(bool first) const;  // the rendering intent, 0 when none is set
  bool GetConversionFlag() const;                    // black-point compensation
  std::int32_t GetSourceProfilePolicy(bool first) const;
  std::int32_t GetDestinationProfilePolicy(bool first) const;
  // Null when the settings have none.
  GCICCProfileRef GetDefaultProfile(std::int32_t family, bool source, std::int32_t kind) const;
  // The link for exactly these profiles before one for any.
  GCICCProfileRef FindDeviceLink(const GCObjectColorRecord& record, std::int32_t kind) const;
  // The default target profile, then all profiles of the family in the folder of ICC profiles; device links and named
  // colours are left out.
  void GetProfilesForFamily(std::int32_t family, GTable<GCICCProfileRef>& out) const;

 private:
  struct ProfileEntry {
    GCICCProfileRef profile;
    std::int32_t mode = kInherit;
  };
  struct Level {
    std::int32_t mode = kInherit;
    std::int32_t engine = -1;
    std::int32_t intent = -2;
    std::int32_t overrideSource = 0;
    std::int32_t overrideTarget = 0;
    GTriState blackPointCompensation = GTriState::kUndefined;
    std::array<ProfileEntry, 8> profiles;  // four families as source, then as target
    GDict<GCObjectColorRecord, ProfileEntry> deviceLinks;
  };
  using Stack = std::vector<Level>;

  Stack& GetStack(bool first) { return first ? objects_ : images_; }
  const Stack& GetStack(bool first) const { return first ? objects_ : images_; }
  Level* GetTop(bool first);  // for a change
  std::int32_t GetTopmostEngine() const;
  static int GetProfileIndex(std::int32_t family, bool source);  // -1 for other families

  Stack objects_;
  Stack images_;
  GCICCProfileRef xyzProfile_;
  std::uint64_t changeCount_ = 0;
};

// The CMYK profile that comes with the library, in its folder of ICC profiles: offset printing on coated paper.
inline constexpr char kGCCoatedProfile[] = "fogra39.icc";

// The profile that stands for a device family or Lab by default: that of the settings, else the library's own.
// Null when there is none.
GCICCProfileRef GCLoadDefaultICCProfile(const GCColorManipulation& settings, std::int32_t family);

// The identifier of the registered printing condition that a profile describes; empty when the library doesn't know it.
GString GCFindConditionOfProfile(const GCICCProfile& profile);
