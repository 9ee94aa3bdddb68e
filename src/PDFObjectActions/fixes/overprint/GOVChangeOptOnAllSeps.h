#pragma once

#include <unordered_map>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOShadingColorSpace;

// Rewrites the colours of what overprints so that it leaves alone the plates on which it puts no ink: gray becomes the
// separation "Black", CMYK gets overprint mode 1, and empty colorants of DeviceN colours, images and shadings become
// "None". Images and shadings count as fills.
class GOVChangeOptOnAllSeps final : public GOVClass<GOVChangeOptOnAllSeps, GOVDefaultChange> {
 public:
  explicit GOVChangeOptOnAllSeps(bool fill = true, bool stroke = true);
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { work_.Reset(); }
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;
  Result ChangeImageInterface(GOImageInterface& image) override;
  Result ChangeShading(GOShading& shading) override;

 private:
  // What was made once for all who share the old one.
  struct Work {
    GOColorSpaceRef black;
    std::unordered_map<GAObject, GOShadingRef> shadings;
    std::unordered_map<GAObject, GOColorSpaceRef> patterns;
    std::unordered_map<GAObject, std::vector<std::pair<GOPlateNames, GOColorSpaceRef>>> reduced;
    GOVImageMemo images;
  };

  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  Result ChangeColors(GOElement& element);
  Result ChangeColor(const GOVPaints& paints, GOVSide side);
  void SetOverprintMode1(const GOVPaints& paints) const;
  bool ReduceImage(GOImageInterface& image);
  // These answer null where there is nothing to do.
  GOColorSpaceRef ReducePattern(const GOShadingColorSpace& pattern);
  GOShadingRef ReduceShading(const GOShadingResource& shading, bool asPattern);
  GOColorSpaceRef WithoutPlates(const GOColorSpaceRef& base, const GOPlateNames& unused);
  const GOColorSpaceRef& GetBlack();
  Result Remapped(GOColorSpaceResource& from, GOColorSpaceResource& to);

  bool fill_, stroke_;
  GOVWork<Work> work_;
};
