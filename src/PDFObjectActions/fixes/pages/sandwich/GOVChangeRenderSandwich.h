#pragma once

#include "PDFObjectActions/fixes/pages/sandwich/GOVSelectForSandwich.h"
#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOVRenderedImageSnapshot;

// Replaces the content of a page by masked images, between which its text, and on request its line art, stays as it
// is. What layers hide by default goes. After a failure the page still shows all that it did.
class GOVChangeRenderSandwich final : public GOVClass<GOVChangeRenderSandwich, GOVDefaultChange> {
 public:
  explicit GOVChangeRenderSandwich(std::int32_t resolution = 300,
                                   GOVRasterSetup::Compression compression = GOVRasterSetup::kJPEG,
                                   std::int32_t quality = 75, bool keepLineArt = false);

  GString GetDescription() const override { return (keepLineArt_ ? kWithLineArt : kDescription).Format(resolution_); }
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeEndVisitDocument(GODocument&) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override { Constant("RenderPPI", resolution_); }

  // How all images of a page are rendered.
  struct Look {
    void Prepare(GprRenderedImage& rendering) const;

    bool removeOverprint;
    std::unordered_set<const GOElement*> veils = {};
    GOColorSpaceRef spaceOfLight = {};
  };

  GOVRenderedImageSnapshot PreparePageBackdrop(GOPage& page, const GOColor& white, const Look& look) const;
  void RasterizeRun(GOPage& page, const GOVSelectForSandwich::Run& run, GRect box, const GOColorSpaceRef& space,
                    const GOVRenderedImageSnapshot& backdrop, const Look& look) const;
  void Compress(GOImage& image) const;

  static inline const GText kName{473800, "Rasterize page content, keeping text"};
  static inline const GText kDescription{473802, "Rasterize page content at %1 ppi, keeping text"};
  static inline const GText kWithLineArt{473803, "Rasterize page content at %1 ppi, keeping text and line art"};
  static inline const GText kFinding{4310911, "Rasterized page content at %RenderPPI% ppi, keeping text"};
  static inline const GText kRemovedHidden{4380461, "Removed what layers hide"};
  static inline const GText kRemovedOverprint{4380462, "Removed overprint"};

  std::int32_t resolution_;
  GOVRasterSetup::Compression compression_;
  std::int32_t quality_;
  bool keepLineArt_;
  bool removeOverprint_ = true;
  bool usePage_ = true;
  std::int32_t blendSpace_;
  GOVWork<GOVRasterSetup> setup_;
};
