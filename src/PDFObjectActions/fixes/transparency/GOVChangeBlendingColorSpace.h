#pragma once

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOSoftMaskDict;
class GOTransparencyGroup;

// Sets or removes the blending colour space of pages and transparency groups, and that of luminosity masks. A page
// without a group gets one.
class GOVChangeBlendingColorSpace final : public GOVClass<GOVChangeBlendingColorSpace, GOVDefaultChange> {
 public:
  enum Space : std::int32_t { kRemove, kGray, kRGB, kCMYK, kLeave };

  explicit GOVChangeBlendingColorSpace(Space groups = kCMYK, Space masks = kGray);
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeBeginForm(GOForm& form) override;
  Result ChangeElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  Result ChangeGroup(GOTransparencyGroup& group);
  Result ChangeMask(GOSoftMaskDict& mask);

  Space groups_, masks_;
};
