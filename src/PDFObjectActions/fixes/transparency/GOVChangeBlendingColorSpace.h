#pragma once

#include <optional>

#include "PDFObjectActions/selectors/standards/GOVSelectICCDiffOutputIntent.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

class GOSoftMaskDict;

// Sets or removes the blending colour space of pages and transparency groups, and that of luminosity masks. A page
// without a group gets one.
class GOVChangeBlendingColorSpace final : public GOVClass<GOVChangeBlendingColorSpace, GOVDefaultChange> {
 public:
  enum Space : std::int32_t { kRemove, kGray, kRGB, kCMYK, kLeave };

  explicit GOVChangeBlendingColorSpace(Space groups = kCMYK, Space masks = kGray);
  // Only spaces with the profile of the output intent change. Not stored.
  void SetOnlyOfOutputIntent(GOPDFXSupport::StandardCode standard) { outputIntent_.emplace().SetStandard(standard); }
  // Only pages without a space change that are meant to blend in RGB, and get this one. Not stored.
  void SetOnlyAsOnScreen(const GOColorSpaceRef& space) {
    onScreen_ = space;
    GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kAllContents);
  }
  void VisitDocument(GODocument& document) override;
  void BeginPage(GOPage& page) override;
  void EndPage(GOPage& page) override;
  void AfterPage() override;
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeBeginForm(GOForm& form) override;
  Result ChangeTransparencyGroup(GOTransparencyGroup& group) override;
  Result ChangeElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  bool IsToChange(const GOColorSpaceRef& present, Space code);
  Result ChangeSpace(GOTransparencyGroup& group);
  Result ChangeMask(GOSoftMaskDict& mask);

  Space groups_, masks_;
  GOColorSpaceRef onScreen_;
  std::optional<GOVSelectICCDiffOutputIntent> outputIntent_;
};

// Stands before the conversion of colors, so that the next GOVChangeBlendingColorSpace can tell whether the page still
// looks as it did here. It has no ID, and is not stored.
class GOVKeepLook final : public GOVClass<GOVKeepLook, GOVSettings> {
 public:
  GOVKeepLook();
  void BeginPage(GOPage& page) override;
  void AfterPage() override;
};
