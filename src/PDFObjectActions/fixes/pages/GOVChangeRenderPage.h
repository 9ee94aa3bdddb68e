#pragma once

#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Replaces all that a page shows by one image of its media box. Annotations stay, and so does what lies in layers that
// are off, under the image. A page that can't be rendered stays as it was.
class GOVChangeRenderPage final : public GOVClass<GOVChangeRenderPage, GOVDefaultChange> {
 public:
  explicit GOVChangeRenderPage(std::int32_t resolution = 600,
                               GOVRasterSetup::Compression compression = GOVRasterSetup::kJPEG,
                               std::int32_t quality = 100);

  GString GetDescription() const override { return kDescription.Format(resolution_); }
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeEndVisitDocument(GODocument&) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override { Constant("RenderPPI", static_cast<double>(resolution_)); }
  std::unique_ptr<GOImage> Render(GOPage& page);

  static inline const GText kName{473640, "Replace page content by bitmap"};
  static inline const GText kDescription{473642, "Replace page content by bitmap at %1 ppi"};
  static inline const GText kFinding{4310751, "Replaced page content by bitmap at %RenderPPI% ppi"};

  std::int32_t resolution_;
  GOVRasterSetup::Compression compression_;
  std::int32_t quality_;
  bool applyOverprint_ = true;
  bool usePage_ = false;
  std::int32_t blendSpace_;
  GOVWork<GOVRasterSetup> setup_;
};
