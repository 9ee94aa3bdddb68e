#pragma once

#include "PDFObjectActions/fixes/colour/GOVChangeTagging.h"
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "colour/GCICCProfile.h"

// Puts an ICC-based space in the place of the device and calibrated spaces of one family.
class GOVChangeICCTagColor final : public GOVClass<GOVChangeICCTagColor, GOVChangeTagging> {
 public:
  enum Family : std::int32_t { kGray = 0, kRGB = 1, kCMYK = 2, kLab = 5 };

  explicit GOVChangeICCTagColor(bool replaceAlreadyTagged = false, State state = kFillAndStroke);
  // Nothing happens for one that is not valid; with one of another family the fix has no profile.
  void SetProfile(const GCICCProfileRef& profile, Family family);

  // Says why a colour stays without a profile: for the last of several fixes, one for each family. Not stored.
  void ExplainUntagged() { explainsUntagged_ = true; }

  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  void BeginRun() override;
  void EndRun() override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override { Constant("ICCName", profileName_); }
  GOColorSpaceRef FindNewSpace(const GOColorSpaceResource& space) override;
  Result Replaced(GOElement& element) override;
  Result Kept(GOElement& element) override;
  bool HasUsableProfile() const;
  bool WantsOtherProfile(const GOICCSpace& tagged) const;

  static inline const GText kName{400420, "Tag object with an ICC profile"};
  static inline const GText kDescription{400421, "Tag with ICC profile %1"};
  static inline const GText kFinding{4308114, "Changed ICC profile tag"};
  static inline const GText kReadout{308114, "Changed ICC profile tag"};

  static inline const GText kSpotColor{4311442, "A spot color can't be tagged with an ICC profile"};
  static inline const GText kOtherFamily{4311445, "No ICC profile is set to tag a color of this kind with"};

  Family family_ = kGray;
  GString profileName_;
  bool replaceTagged_, explainsUntagged_ = false;
  GOICCSpaceRef space_;
  GOVWork<GOColorSpaceRef> inDocument_;
  GOVWork<GOColorSpaceRef> forUntaggedCMYK_;  // the same, told apart from what has the profile already
  GOVWork<GOVShownBeneath> beneath_;
};
