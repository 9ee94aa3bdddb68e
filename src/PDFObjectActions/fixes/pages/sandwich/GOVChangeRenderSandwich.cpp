/*
 * Replaces chosen parts of a page by rendered images with masks, and leaves the other elements
 * live. ChangeBeginPage works in passes: GOVSelectForSandwich gathers runs of elements,
 * RasterizeRun renders each run by itself and puts the images next to its anchor, and the elements
 * are then deleted. Before the first run goes, the page is rendered coarsely as the backdrop that
 * the samples of the images are mixed with. Selection is the shared state, since it decides what a
 * rendering shows. After the passes TidyUp removes hidden elements, empty forms and, if wanted,
 * overprint.
 */
#include "PDFObjectActions/fixes/pages/sandwich/GOVChangeRenderSandwich.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectActions/fixes/images/GOVIndexImage.h"
#include "PDFObjectActions/fixes/pages/sandwich/GOVChangeRenderSandwichMixingStream.h"
#include "PDFObjectActions/fixes/pages/sandwich/GOVSelectForSandwich.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "colour/GCICCProfile.h"
#include "renderer/GprException.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

namespace {
namespace Sandwich {

constexpr std::int32_t kBitsOfByte = 8;
constexpr std::uint8_t kOpaque = 255;
constexpr double kPointsPerInch = 72;

std::unique_ptr<GOImage> MakeFlateImage(const GADoc& doc, GInStream& samples, const GIntSize& size, std::int32_t bits,
                                        const GOColorSpaceRef& space) {
  const GOImageData data{samples,
                         GOVRasterSetup::GetFilters(GOVRasterSetup::kFlate, 0),
                         {size.width, size.height},
                         space->GetComponentCount(),
                         bits};
  return GOImage::GOImageFromSamples(doc, data, space);
}

bool IsBilevelAlpha(const GBuffer& alpha) {
  return std::all_of(alpha.begin(), alpha.end(), [](std::uint8_t value) { return value == 0 || value == kOpaque; });
}

// A set bit hides its pixel.
GBuffer PackStencil(const GBuffer& alpha, std::int32_t width) {
  // Each row starts a new byte, with clear bits as padding. In a row of 10 pixels where only the
  // last is transparent, the second byte is 01000000. The loop ends by meeting the end of the
  // buffer exactly, so the length must be a multiple of the width.
  GBuffer bits;
  for (const std::uint8_t* row = alpha.begin(); row != alpha.end(); row += width) {
    for (std::int32_t first = 0; first < width; first += kBitsOfByte) {
      std::uint8_t byte = 0;
      for (std::int32_t x = first; x < first + kBitsOfByte; ++x) byte = byte << 1 | (x < width && row[x] == 0);
      bits.AppendByte(byte);
    }
  }
  return bits;
}

void AttachMask(const GADoc& doc, GOImage& image, const GBuffer& alpha, const GIntSize& size) {
  // If the values are just 0 and 255, one bit per pixel loses nothing and a stencil mask will do;
  // soft edges need a soft mask with 8 bits.
  const bool bilevel = IsBilevelAlpha(alpha);
  const GBuffer stencil = bilevel ? PackStencil(alpha, size.width) : GBuffer();
  const GBuffer& bytes = bilevel ? stencil : alpha;
  GMemoryInStream samples(bytes.GetData(), bytes.GetLength());
  const auto mask = MakeFlateImage(doc, samples, size, bilevel ? 1 : kBitsOfByte, GOColor::Gray(0).GetColorSpace());
  if (!bilevel) return image.SetSoftMask(*mask->GetXObjectResource());
  mask->SetImageMask(true);
  image.SetStencilMask(*mask->GetXObjectResource());
}

// Outwards to whole pixels. A hairline has no extent, and may be painted to either side.
void SnapToPixels(double& low, double& high, double pixel) {
  // With pixels of 0.5, the range from 10.2 to 11.1 becomes 10 to 11.5, and a hairline at 10
  // becomes 9.5 to 10.5.
  const double margin = high > low ? 0 : 1;
  low = (std::floor(low / pixel) - margin) * pixel;
  high = (std::ceil(high / pixel) + margin) * pixel;
}

GOVSelectForSandwich::Elements FindHidden(GOPage& page) {
  // While this object lives the shown elements are the selected ones, so those not selected are
  // hidden. The set is taken before the passes, so the images they add later are not in it.
  const GOVShownContent shown(page);
  GOVSelectForSandwich::Elements hidden;
  GOVForEachPageElement(page, [&](const GOVPageElement& one) {
    if (!one.element.IsSelected()) hidden.insert(&one.element);
  });
  return hidden;
}

// The first two become findings of their own; forms removed because they were empty just mark the
// page as changed.
struct Tidied {
  bool hidden = false, overprint = false, emptyForms = false;
};

// Takes out what is hidden and the forms in which nothing is left, and on request all overprint.
// Only forms that the passes have entered are loaded, which bounds the depth.
void TidyUp(GOContent& content, const GOVSelectForSandwich::Elements& hidden, bool removeOverprint, Tidied& tidied) {
  // Backwards, because a deletion shifts the objects behind it.
  for (std::int32_t i = content.GetObjectCount() - 1; i >= 0; --i) {
    if (!content.GetObjectAt(i).IsKind(GOObjectKind::kElement)) continue;
    auto& element = static_cast<GOElement&>(content.GetObjectAt(i));
    const bool isHidden = hidden.contains(&element);
    bool isEmpty = false;
    auto* form = dynamic_cast<GOForm*>(&element);
    // A form whose content is incomplete isn't judged empty. Inner forms are tidied first, so a
    // form that held nothing but emptied forms goes too.
    if (!isHidden && form && form->IsContentLoaded() && form->ReadContent()->IsComplete()) {
      TidyUp(*form->ReadContent(), hidden, removeOverprint, tidied);
      isEmpty = form->ReadContent()->GetObjectCount() == 0;
    }
    if (isHidden || isEmpty) {
      content.DeleteObjectAtIndex(i);
      (isHidden ? tidied.hidden : tidied.emptyForms) = true;
    } else if (removeOverprint && (element.GetFillOverprint() || element.GetStrokeOverprint())) {
      element.SetFillOverprint(false);
      element.SetStrokeOverprint(false);
      tidied.overprint = true;
    }
  }
}

// As varnish and white ink do. Without overprint they would hide the artwork, so the whole page keeps it.
bool OverprintsInSpotInk(GOPage& page, const GOVSelectForSandwich::Elements& hidden) {
  bool found = false;
  GOVForEachPageElement(page, [&](const GOVPageElement& one) {
    if (found || hidden.contains(&one.element)) return;
    const GOVPaints paints(one.element);
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      // A side that doesn't overprint gets no space, hence no plates, and can't count as found.
      const GOColorSpaceRef space = paints.GetOverprint(side) ? paints.GetSpace(side) : nullptr;
      GOPlateNames plates;
      if (space) GetColorSpacePlates(*space, plates, false, true);
      found |= std::ranges::any_of(plates, [](const GBuffer& ink) { return GOColorantKind(ink) == kGOSpotColorant; });
    }
  });
  return found;
}

}  // namespace Sandwich

const GOVRegistration<GOVChangeRenderSandwich> kRegisterChangeRenderSandwich;

}  // namespace

GOVChangeRenderSandwich::GOVChangeRenderSandwich(std::int32_t resolution, GOVRasterSetup::Compression compression,
                                                 std::int32_t quality, bool keepLineArt)
    : GOVClass({.id = 4761, .name = kName, .finding = kFinding, .certify = GOVCertify::kPageContent}),
      resolution_(resolution),
      compression_(compression),
      quality_(quality),
      keepLineArt_(keepLineArt),
      blendSpace_(kGCRGB) {
  Ready();
}

void GOVChangeRenderSandwich::Fields(GOVFields& f) {
  constexpr std::int32_t kWithJPEG2000 = 2, kWithBlending = 3;
  if (f.IsReading()) compression_ = GOVRasterSetup::kUncompressed;  // what an absent tag means
  f("RenderPPI", 1, resolution_);
  f("CompressionType", 2, compression_);
  f.Since(kWithJPEG2000, compression_ == GOVRasterSetup::kJPEG2000);
  f("CompressionQuality", 3, quality_);
  f("KeepLineArt", 4, keepLineArt_);
  f("RemoveOverprint", 5, removeOverprint_, kWithBlending, true);
  f("UsePage", 6, usePage_, kWithBlending, true);
  f("BlendSpace", 7, blendSpace_, kWithBlending, kGCRGB);
}

// The passes tell their own images by that mark.
void GOVChangeRenderSandwich::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).ClearLastAdded().AddClone(*this);
}

// The backdrop and the runs are both prepared here, so that they agree in inks, composition and
// overprint.
void GOVChangeRenderSandwich::Look::Prepare(GprRenderedImage& rendering) const {
  rendering.PrepareForPreview();
  rendering.RefuseDamage();
  rendering.UseAllInksFor(veils);
  rendering.ComposeIn(spaceOfLight);
  if (removeOverprint) rendering.IgnoreOverprint();
}

GOVRenderedImageSnapshot GOVChangeRenderSandwich::PreparePageBackdrop(GOPage& page, const GOColor& white,
                                                                      const Look& look) const {
  constexpr double kCoarser = 10;
  GOVShownContent shown(page);
  GOVSelectFontEmbedded unembedded(false);
  shown.GetScope().AndNot(unembedded);
  GprRenderedImage rendering(GSharedObject<GOPage>(&page), page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace),
                             resolution_ / kCoarser, white, true);
  look.Prepare(rendering);
  return GOVRenderedImageSnapshot(rendering);
}

// An image of few colours is smallest, and exact, with a palette.
void GOVChangeRenderSandwich::Compress(GOImage& image) const {
  // The samples are already Flate data from MakeFlateImage, so for that choice, or one without
  // filters, nothing is left to do.
  if (GOVIndexImage::IndexImage(image) || compression_ == GOVRasterSetup::kFlate) return;
  const GTable<GAFilter> filters = GOVRasterSetup::GetFilters(compression_, quality_);
  if (filters.IsEmpty()) return;
  image.SetData({*image.GetDataStream(), filters, image.GetSize(), image.GetComponentCount(), Sandwich::kBitsOfByte});
}

void GOVChangeRenderSandwich::RasterizeRun(GOPage& page, const GOVSelectForSandwich::Run& run, GRect box,
                                           const GOColorSpaceRef& space, const GOVRenderedImageSnapshot& backdrop,
                                           const Look& look) const {
  // The box comes in user space and is turned into display space, where the rendering has its
  // pixels. At 150 pixels per inch a pixel is 0.48 points, and the box grows outwards to multiples
  // of that, so the image covers whole pixels.
  box.Transform(page.GetDefaultMatrix());
  Sandwich::SnapToPixels(box.x0, box.x1, Sandwich::kPointsPerInch / resolution_);
  Sandwich::SnapToPixels(box.y0, box.y1, Sandwich::kPointsPerInch / resolution_);
  GprRenderedImage rendering(GSharedObject<GOPage>(&page), box, resolution_, GOColor(space), false);
  rendering.ExpectPart(backdrop.GetInks());
  look.Prepare(rendering);

  const GADoc& doc = page.GetDocument().GetGADocRef();
  const GIntSize size = GprGetBoundsSize(rendering);
  // Used twice: together with the backdrop for mixing the samples, and afterwards as the mask.
  const GBuffer alpha = GOVReadRendering(rendering, GprRenderedImageAlphaStream(rendering));
  GOVChangeRenderSandwichMixingStream samples(rendering, alpha, backdrop);
  std::unique_ptr<GOImage> image = Sandwich::MakeFlateImage(doc, samples, size, Sandwich::kBitsOfByte, space);
  Compress(*image);
  Sandwich::AttachMask(doc, *image, alpha, size);
  // An image fills the unit square, so a box of 100 x 50 at (20, 30) takes {100, 0, 0, 50, 20,
  // 30}. The matrix of the anchor then leads from display space into the content that holds the
  // anchor.
  image->SetMatrix(GMatrix{box.GetWidth(), 0, 0, box.GetHeight(), box.x0, box.y0}.Then(run.anchorMatrix));
  image->SetFlags(kGOVLastAdded);
  image->CopySelection(*run.anchor);
  if (image->IsSelected()) image->InvertSelection();  // the next run does not show it
  // Taken before the pointer is moved away, because the image is marked as an artifact only once
  // it is in the content.
  GOImage& placed = *image;
  run.anchor->GetParent()->InsertObjectNextTo(*run.anchor, std::move(image), true);
  GOMarkAsArtifact(placed, doc);
}

GOVEdit::Result GOVChangeRenderSandwich::ChangeBeginPage(GOPage& page) {
  const GProgressScope progress(0);
  // The resolution is a divisor here and in RasterizeRun, so zero has to end at this point.
  if (resolution_ <= 0) throw GprSimpleException(GprCode::kInvalidArea);
  page.RequireWholeContent();
  const GOVSelectForSandwich::Elements hidden = Sandwich::FindHidden(page);
  Look look{.removeOverprint = removeOverprint_ && !Sandwich::OverprintsInSpotInk(page, hidden)};
  std::optional<GOVRenderedImageSnapshot> backdrop;
  GOColor white;
  constexpr double kFewPixels = 4;  // images grow to whole ones, and must not meet
  // Four pixels, but at least one inch: from 4 pixels per inch upwards the gap is 72 points, and
  // at 2 it is 144.
  const double gap = Sandwich::kPointsPerInch * std::max(kFewPixels / resolution_, 1.0);
  // Every pass takes at least one element, and puts in none that a later one could take.
  for (;;) {
    GOVSelectForSandwich selector(keepLineArt_, !look.removeOverprint, hidden);
    // Lasts for one pass and takes the chosen elements out of what is shown, so that the
    // inversions below bring back one run at a time.
    const GOVSelectionScope unselected(page, selector);
    if (selector.GetRuns().empty()) break;
    // Done just once, and only if a pass found something. Veils, space of light and backdrop are
    // taken from the page before its first run is replaced and before its group space is changed.
    if (!backdrop) {
      white = setup_->GetBackground(page, blendSpace_, usePage_);
      look.veils = GOVRasterSetup::FindVeils(page);
      look.spaceOfLight = GOVRasterSetup::FindSpaceOfLight(page, *white.GetColorSpace());
      backdrop = PreparePageBackdrop(page, white, look);
      // The images have soft edges, and with these the group counts.
      const GOColorSpaceRef group = usePage_ ? page.GetGroupColorSpace() : nullptr;
      if (group && !group->IsEqual(*white.GetColorSpace())) page.SetGroupColorSpace(white.GetColorSpace());
    }
    for (const GOVSelectForSandwich::Run& run : selector.GetRuns()) {
      for (GOElement* element : run.elements) element->InvertSelection();
      for (GOForm* form : run.forms) form->InvertSelection();
      for (const GRect& part : run.GetBounds(gap))
        RasterizeRun(page, run, part, white.GetColorSpace(), *backdrop, look);
      // The forms go back to their former state for the next run, while the elements are about to
      // be deleted and need no restoring.
      for (GOForm* form : run.forms) form->InvertSelection();
      if (std::ranges::any_of(run.elements, [](GOElement* element) { return GOIsTagged(*element); }))
        GOVRemoveAccessibilityKeys(page.GetDocument());
      // Waits until the parts are rendered, since the images of a run are made from these
      // elements, and until the question about tags is answered, which needs them too.
      for (GOElement* element : run.elements) element->GetParent()->DeleteObject(*element);
    }
  }
  Sandwich::Tidied tidied;
  Sandwich::TidyUp(*page.GetContent(), hidden, look.removeOverprint, tidied);
  // A backdrop exists exactly if some pass found a run.
  const Result result = Changed(backdrop.has_value());
  // Also pages of text alone, of which nothing becomes a picture, lose these.
  if (tidied.hidden) SeparateFinding(kRemovedHidden);
  if (tidied.overprint) SeparateFinding(kRemovedOverprint);
  return result | (tidied.hidden || tidied.overprint || tidied.emptyForms ? kChanged : kUnchanged);
}

GOVEdit::Result GOVChangeRenderSandwich::ChangeEndVisitDocument(GODocument&) {
  // What setup_ has gathered over the pages is dropped here, so that the next document starts
  // afresh.
  setup_->Reset();
  return kUnchanged;
}
