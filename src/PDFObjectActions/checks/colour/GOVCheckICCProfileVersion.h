#pragma once

#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

class GCICCProfile;

// Reports ICC profiles of a newer version than the limit: in colour spaces, blending spaces and output intents. Those
// of spaces that can't be read, and so have no version, are reported too, and those that don't fit the colours.
class GOVCheckICCProfileVersion final : public GOVClass<GOVCheckICCProfileVersion, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  static constexpr std::int32_t kAny = -1;  // for the minor and the bug-fix number

  explicit GOVCheckICCProfileVersion(std::int32_t major = 2, std::int32_t minor = 3, std::int32_t bugFix = 0);

  bool CheckSettings(GString& message) const override;
  void CheckDocument(GODocument& document) override;
  void CheckTransparencyGroup(GOTransparencyGroup& group) override;
  void CheckColorSpace(GOColorSpaceResource& space) override;

 private:
  void Fields(GOVFields& f) override;
  std::int32_t WriteVersion(std::int32_t) const override { return minor_ >= 0 && bugFix_ >= 0 ? 1 : 2; }
  void CreateMessages() override;
  bool IsNewer(const GCICCProfile& profile) const;

  static inline const GText kName{433175, "Check ICC profile version"};
  static inline const GText kFinding{4309966, "ICC profile version is newer than %ProfileVersion%"};
  static inline const GText kIntentFinding{4309967, "Output Intent ICC profile version is newer than %ProfileVersion%"};
  static inline const GText kDamagedFinding{4380412, "ICC profile can't be read"};
  static inline const GText kMisfitFinding{4380445, "ICC profile has another number of components than its colors"};
  static inline const GText kWrongMajor{433176, "Line %1: Invalid ICC version (invalid major revision number)"};
  static inline const GText kWrongMinor{433177, "Line %1: Invalid ICC version (invalid minor revision number)"};
  static inline const GText kWrongBugFix{433178, "Line %1: Invalid ICC version (invalid bug fix revision number)"};
  static inline const GText kNoMinor{433179, "Line %1: Invalid ICC version (missing minor revision number)"};

  std::int32_t major_, minor_, bugFix_;
};
