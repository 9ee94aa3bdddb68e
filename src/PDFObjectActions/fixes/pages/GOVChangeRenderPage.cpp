/*
 * Renders a page into one image, appends it to the content and then removes what the page showed
 * before. The rendering comes first, so a page that fails there has lost nothing yet. The raster
 * setup is shared by the pages of a run and reset when the document ends.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeRenderPage.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "colour/GCICCProfile.h"
#include "renderer/output/GprRenderedImage.h"

GOVChangeRenderPage::GOVChangeRenderPage(std::int32_t resolution, GOVRasterSetup::Compression compression,
                                         std::int32_t quality)
    : GOVClass({.id = 4744, .name = kName, .finding = kFinding, .certify = GOVCertify::kPageContent}),
      resolution_(resolution),
      compression_(compression),
      quality_(quality),
      blendSpace_(kGCCMYK) {
  Ready();
}

void GOVChangeRenderPage::Fields(GOVFields& f) {
  constexpr std::int32_t kCompressionTag = 2, kWithCompression = 2, kWithBlending = 3, kFirstQuality = 95;
  f("RenderPPI", 1, resolution_);
  // Settings stored without a compression type stand for uncompressed images, so the JPEG default
  // of the constructor must not survive reading.
  if (f.IsReading() && !f.Has(kCompressionTag)) compression_ = GOVRasterSetup::kUncompressed;
  f("CompressionType", kCompressionTag, compression_, kWithCompression, GOVRasterSetup::kJPEG);
  f("CompressionQuality", 3, quality_, kWithCompression, kFirstQuality);
  f("ApplyOverprint", 4, applyOverprint_, kWithBlending, true);
  f("UsePage", 5, usePage_, kWithBlending, false);
  f("BlendSpace", 6, blendSpace_, kWithBlending, kGCCMYK);
}

std::unique_ptr<GOImage> GOVChangeRenderPage::Render(GOPage& page) {
  GRect box = page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace);
  const GOColor white = setup_->GetBackground(page, blendSpace_, usePage_);
  GprRenderedImage rendering(GSharedObject<GOPage>(&page), box, resolution_, white, false);
  rendering.ComposeIn(GOVRasterSetup::FindSpaceOfLight(page, *white.GetColorSpace()));
  const std::unordered_set<const GOElement*> veils = GOVRasterSetup::FindVeils(page);
  rendering.PrepareForPreview();
  rendering.UseAllInksFor(veils);
  rendering.RefuseDamage();
  if (!applyOverprint_) rendering.IgnoreOverprint();
  // Whole pixels from the upper left corner on, which may reach beyond the page.
  const double pixel = 72.0 / resolution_;
  // The image box follows from the pixel count, so the image isn't squeezed to the page. At 72 ppi
  // a pixel is 1 point: if a page 595.3 wide renders to 596 pixels, the box is 596 wide and ends
  // 0.7 beyond the right edge. The left and upper sides stay fixed.
  const GIntSize size = GprGetBoundsSize(rendering);
  box.x1 = box.x0 + size.width * pixel;
  box.y0 = box.y1 - size.height * pixel;
  return GOVRasterSetup::CreateImage(page, rendering, box, GOVRasterSetup::GetFilters(compression_, quality_));
}

GOVEdit::Result GOVChangeRenderPage::ChangeBeginPage(GOPage& page) {
  const GProgressScope progress(0);
  GOContent& content = *page.GetContent();
  // Not used by name, but it lives until the method returns and so spans both rendering and
  // removal.
  const GOVShownContent shown(page);
  // It is in place before anything goes, and is not selected itself.
  content.AppendObject(Render(page));
  GOVDefaultRemove remover;
  remover.LeaveAnnotations();
  // What stays in a hidden layer keeps its clips.
  remover.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kClippingObject | GOVKinds::kSubPath);
  page.Accept(remover);
  // The content that these keys describe has become pixels.
  GOVRemoveAccessibilityKeys(page.GetDocument());
  return Changed();
}

GOVEdit::Result GOVChangeRenderPage::ChangeEndVisitDocument(GODocument&) {
  // The pages have reported their own changes, so this step only clears the shared setup.
  setup_->Reset();
  return kUnchanged;
}

const GOVRegistration<GOVChangeRenderPage> kRegisterChangeRenderPage;
