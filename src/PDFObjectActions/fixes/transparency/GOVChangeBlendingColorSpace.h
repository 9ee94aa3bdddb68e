#pragma once

#include <optional>

#include "PDFObjectActions/fixes/transparency/GOVLookBefore.h"
#include "PDFObjectActions/selectors/standards/GOVSelectICCDiffOutputIntent.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOSoftMaskDict;

// Sets or removes the blending colour space of pages and transparency groups, and that of luminosity masks. A page
// without a group gets one.
class GOVChangeBlendingColorSpace final : public GOVClass<GOVChangeBlendingColorSpace, GOVDefaultChange> {
 public:
  enum Space : std::int32_t { kRemove, kGray, kRGB, kCMYK, kLeave };

  explicit GOVChangeBlendingColorSpace(Space groups = kCMYK, Space masks = kGray);
  // Only spaces with the profile of the output intent change. Not stored.
  void SetOnlyOfOutputIntent(GOPDFXSupport::StandardCode standard) { outputIntent_.emplace().SetStandard(standard); }
  void VisitDocument(GODocument& document) override;
  void BeginPage(GOPage& page) override;
  void EndPage(GOPage& page) override;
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
  std::optional<GOVSelectICCDiffOutputIntent> outputIntent_;
  GOVWork<GOVLookBefore> before_;
};
