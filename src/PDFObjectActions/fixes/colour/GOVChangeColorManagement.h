#pragma once

#include <array>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"
#include "colour/GCObjectInfo.h"

// The profile that stands for one colour family, as the source or the target of conversions.
struct NamedColorSpace {
  // The names of a slot without a profile: that of the settings below, and none. Any other changes nothing.
  static constexpr const char* kDefaultName = "(Default)";
  static constexpr const char* kNoneName = "(None)";

  GCICCProfileRef profile;
  GString name{kDefaultName};  // else the profile's description
  bool isSource = true;
  std::int32_t family = kGCGray;
};

template <>
struct GValueType<NamedColorSpace> : GValueTypeCode<1029> {};

// Overrides the colour-management settings for the visitors behind it: it opens a level of GCColorManipulation for each
// page, and writes into the top level when its turn comes. Between a GOVPushCMMLevel and a GOVPopCMMLevel it serves
// only the fixes there.
class GOVChangeColorManagement final : public GOVClass<GOVChangeColorManagement, GOVSettings> {
 public:
  // Images have settings of their own, which count only after SetAllObjectsSame(false).
  enum Objects { kMain, kImages };
  enum Mode : std::int32_t { kModeNotSet = 0, kManaged = 1, kUnmanaged = 2 };
  // Whether the profile of the document's output intent takes the place of that of its family.
  enum Override : std::int32_t { kOverrideNotSet = 0, kOutputIntentFirst = 1, kOutputIntentIgnored = 2 };
  static constexpr std::int32_t kIntentNotSet = -2;  // else a GORenderingIntent; kGONoIntent is that of each object
  static constexpr std::int32_t kEngineNotSet = -1;  // else a code of GCConverterFactory

  GOVChangeColorManagement();

  void SetAllObjectsSame(bool same);
  void SetEngineType(std::int32_t code);
  void SetUseBlackPointCompensation(bool use);
  void SetCMMMode(Mode mode, Objects objects);
  void SetRenderingIntent(std::int32_t intent, Objects objects);
  void SetOverrideSourceProfiles(Override value, Objects objects);
  void SetOverrideTargetProfiles(Override value, Objects objects);
  // The targets take the profiles and the override of the sources.
  void SetSameAsSource(bool same, Objects objects);
  // Device links are not stored with the settings.
  void SetDeviceLinkMapping(const GCDeviceLinkMapping& links, Objects objects);
  // For kGCGray, kGCRGB, kGCCMYK or kGCLab. An empty profile leaves that of the level as it is.
  void SetSourceProfile(std::int32_t family, const GCICCProfileRef& profile, Objects objects);
  void SetTargetProfile(std::int32_t family, const GCICCProfileRef& profile, Objects objects);

  // Writes them into the top level.
  void ApplySettings() const;

  void BeforePage() override;
  void BeginPage(GOPage&) override { ApplySettings(); }
  void AfterPage() override;

 private:
  struct Settings {
    Settings();

    std::array<NamedColorSpace, 8> slots;  // source and target of gray, RGB, CMYK and Lab
    Mode mode = kModeNotSet;
    std::int32_t intent = kIntentNotSet;
    Override overrideSource = kOverrideNotSet, overrideTarget = kOverrideNotSet;
    bool sameAsSource = false;
    GCDeviceLinkMapping deviceLinks;
  };

  void Fields(GOVFields& f) override;
  std::int32_t WriteVersion(std::int32_t) const override;
  void ParameterFields(GOVFields& f);
  void Write(GOVFields& f);
  void Read(GOVFields& f);
  void SetProfile(std::int32_t family, bool source, const GCICCProfileRef& profile, Objects objects);
  static void Apply(const Settings& settings, bool first);

  std::array<Settings, 2> sets_;  // by Objects
  bool allObjectsSame_ = true;
  std::int32_t engine_ = kEngineNotSet;
  bool blackPointCompensation_ = false;
};
