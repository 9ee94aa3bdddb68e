/*
 * Renders an area of a page on demand and hands out its pixels, as colours or as shape and
 * opacity, for ranges of indices that run along the rows from the top left. Read splits a range
 * into stretches, EnsureBand provides the band in which one lies, and ReadColors brings the result
 * into the output space and lays it over the background. Ink set, rendering and blending space are
 * worked out at first need and then kept. So options must be set before the first pixel is read,
 * and ExpectPart before those that reach for the rendering.
 */
#include "renderer/output/GprRenderedImage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOVGatherColorInfo.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "colour/GCColorManipulation.h"
#include "renderer/GprException.h"
#include "renderer/painting/GprObjectBlender.h"

namespace {

// Colours, shapes and opacities: 65,000 pixels of CMYK, which stay in the processor's cache. More where many objects
// would have to be looked at for each band.
constexpr std::int64_t kValuesInBand = 3 << 17, kValuesForObject = 64, kMostValuesForObjects = 3 << 19;
// A row with more colour values is rendered in pieces.
constexpr std::int64_t kMostValuesInBand = 20 << 20;
constexpr double kMostPixelsInImage = 0x1p32;
constexpr double kPointsInInch = 72;

// Rounds to whole pixels, but to no less than one: 595 points at 150 per inch are 1239.58 pixels
// and become 1240. The sizes stay doubles until they are checked, so that a huge area can't
// overflow an integer.
GIntSize GprComputeDeviceSize(const GRect& rect, double scale) {
  const double width = std::max(std::floor(rect.GetWidth() * scale + 0.5), 1.0);
  const double height = std::max(std::floor(rect.GetHeight() * scale + 0.5), 1.0);
  const bool hasArea = rect.GetWidth() > 0 && rect.GetHeight() > 0;
  // The condition is negated as a whole because comparisons with NaN are false: a rectangle or
  // scale that isn't a number ends in the exception too.
  if (!(hasArea && scale > 0 && width <= GIntRect::kMaxCoordinate && height <= GIntRect::kMaxCoordinate &&
        width * height <= kMostPixelsInImage)) {
    throw GprSimpleException(GprCode::kInvalidArea);
  }
  return {static_cast<std::int32_t>(width), static_cast<std::int32_t>(height)};
}

// Looks for objects that mix with what lies under them.
class MixtureFinder final : public GOVCollector {
 public:
  // The content of soft masks needs no visit: an object that has a mask already counts in
  // VisitElement.
  MixtureFinder() : GOVCollector(GOVKinds::kAllContents - GOVKinds::kSoftMaskContent - GOVKinds::kAppearanceContent) {}

  bool HasTransparency() const { return isTransparent_; }
  // Whether cyan, magenta, yellow or black prints through an object that leaves out that ink.
  bool HasOverprint() const { return overprints_; }

  void VisitElement(GOElement& element) override {
    const GOTransparencyState& state = *element.GetTransparencyState();
    isTransparent_ |=
        state.GetFillAlpha() != 1 || state.GetStrokeAlpha() != 1 || state.GetSoftMask() ||
        GprLookupBlendMode({state.GetBlendModes().begin(), state.GetBlendModes().end()}) != GprBlendMode::kNormal;
  }
  void BeginForm(GOForm& form) override {
    // A transparency group counts by itself, even if the form is painted with full alpha and in
    // normal mode.
    isTransparent_ |= form.HasTransparencyGroup();
    VisitElement(form);
  }
  void VisitPath(GOPath& path) override { VisitPainted(path); }
  void VisitText(GOText& text) override { VisitPainted(text); }
  void VisitImage(GOImage& image) override {
    isTransparent_ |= image.IsSoftMasked() || image.GetImageResource().GetOpacityMode() != GOImageResource::kNoOpacity;
    if (image.GetFillOverprint()) {
      // The pixels of a coloured image aren't looked at. It is judged by its space, with a colour
      // that has no value and so never counts as dark.
      NoteOverprint(image, image.IsImageMask() ? image.GetMaskColor() : GOColor(image.GetColorSpace()));
    }
    VisitElement(image);
  }
  void VisitShading(GOShading& shading) override {
    if (shading.GetFillOverprint()) NoteOverprint(shading, GOColor(shading.GetColorSpace()));
    VisitElement(shading);
  }

 private:
  template <class Element>
  void VisitPainted(Element& element) {
    if (element.IsFilled() && element.GetFillOverprint()) NoteOverprint(element, element.GetFillColor());
    if (element.IsStroked() && element.GetStrokeOverprint()) NoteOverprint(element, element.GetStrokeColor());
    VisitElement(element);
  }

  void NoteOverprint(const GOElement& element, const GOColor& color) {
    const bool isPainted = element.IsSelected() || GOContextStack::GetSpecialContentDepth() > 0;
    if (overprints_ || !isPainted) return;
    const GOColorSpaceRef space = GprResolvePaintColorSpace(color.GetColorSpace());
    if (!space) return;
    const std::span<const double> inks = color.View();
    // A special space spares inks if it names a process colorant, whatever its tints. DeviceCMYK
    // does so only in a nonzero overprint mode and with a component of 0: in 0, 1, 1, 0 cyan and
    // black print through. Other spaces, and those with spot inks alone, don't count.
    const bool sparesInks = space->As<GOSpecialColorSpace>()
                                ? (GOColorantNames::GetKinds(*space) & kGOProcessColorant) != 0
                                : element.GetOverprintMode() &&
                                      space->GetFamily() == GOColorSpaceResource::kDeviceCMYK &&
                                      std::find(inks.begin(), inks.end(), 0) != inks.end();
    // Without the test for darkness, text in black ink alone would count in overprint mode 1, as
    // its cyan is 0, and would send the whole page through CMYK.
    overprints_ = sparesInks && !IsDark(color);
  }

  // It hides what prints through it.
  static bool IsDark(const GOColor& color) {
    constexpr double kDark = 0.25;
    if (!color.GetValue()) return false;
    const std::unique_ptr<GOColor> gray =
        GOConvertColorSimple(color, GOSharedDeviceGraySpace(), GOColorUse::kOther, true, false, kGONoIntent);
    // If the colour can't be converted it isn't taken for dark, so the overprint still counts.
    return gray && !gray->View().empty() && gray->View()[0] < kDark;
  }

  bool isTransparent_ = false, overprints_ = false;
};

}  // namespace

// The state behind the image: its geometry, and the bands that were rendered last.
class GprRenderedImage::Bands {
 public:
  Bands(const GSharedObject<GOPage>& page, const GRect& rect, double resolution, const GOColor& color,
        bool textBoxFallback)
      : page_(page), color_(color), textBoxFallback_(textBoxFallback) {
    const double scale = resolution / kPointsInInch;
    size_ = GprComputeDeviceSize(rect, scale);
    // Turns the y axis over and moves the top left corner of the area to 0, 0. With a top edge at
    // 800 and a scale of 2, y = 800 gives row 0 and y = 790 gives row 20.
    pageToDevice_ = {scale, 0, 0, -scale, -rect.x0 * scale, rect.y1 * scale};
    // The colour must have a usable space, but needs no value: without one the image has no
    // background and stays transparent.
    if (!color.HasColorSpace() || !GprIsBlendingSpace(*color.GetColorSpace())) {
      throw GprSimpleException(GprCode::kUnusableColor);
    }
  }

  const GOColorSpaceRef& GetColorSpace() const { return color_.GetColorSpace(); }
  GIntSize GetSize() const { return size_; }
  GMatrix GetDeviceToPageMatrix() const { return pageToDevice_.GetInverse(); }
  void IgnoreOverprint() { GetRendering().appliesOverprint = false; }
  void ComposeIn(const GOColorSpaceRef& space) { givenBlendingSpace_ = space; }
  void PrepareForPreview() { GetRendering().colors.PrepareForPreview(); }
  // The address is kept, not a copy, so the set must live as long as the image is read. The same
  // holds for the images in ShareImages.
  void UseAllInksFor(const std::unordered_set<const GOElement*>& elements) { GetRendering().allInks = &elements; }
  void ShareImages(GprSampledImages& images) { GetRendering().sampledImages = &images; }
  void MeasureInk() {
    constexpr double kThinnestInPrint = 0.1;  // points
    // `a` is the number of pixels per point. At 300 pixels per inch the limit is about 0.42
    // pixels; from 720 on it stays at 1.
    thinnestLine_ = std::min(kThinnestInPrint * pageToDevice_.a, 1.0);
  }
  void RefuseDamage() { GetRendering().images.RefuseDamage(); }
  void ExpectPart(const GprInkSet& inks) {
    // Has to precede GetRendering, which lays out output_ and blank_ by the number of spot inks.
    inkSet_ = inks;
    GetRendering().entersAllForms = false;
  }
  void SetWorkLimit(std::int64_t units) { GetRendering().budget.SetLimit(units); }

  const GprInkSet& GetInkSet() {
    if (inkSet_) return *inkSet_;
    GOColorInfoReport report;
    // Goes through the whole page once, before any band, as an ink found later would have no
    // channel. A set given by ExpectPart saves this pass.
    GOVGatherColorInfo gatherer(report, {.groupSpaces = true});
    page_->ProcessContent(gatherer);
    return inkSet_.emplace(report);
  }

  void ReadColors(std::int64_t first, std::int64_t last, GTable<double>& out) {
    // Called for its effect: it fills output_ and blank_, which the next lines use.
    GetRendering();
    const std::int32_t channels = output_.GetChannelCount();
    Read(first, last, channels, out, [&](const GprPixelRef* pixels, std::int32_t count, double* values) {
      if (!pixels) return GprFillPixelColors(count, blank_.data(), channels, values);
      // The converter is set while the first band is rendered. Read has found the stretch by then,
      // so it is up to date here.
      const double* const colors = converter_ ? converter_->Convert(pixels->colors, count) : pixels->colors;
      // Without a background the colours go out as they are, not multiplied by their alpha;
      // ReadAlphas supplies the rest.
      if (!color_.GetValue()) return void(std::copy_n(colors, std::size_t(count) * channels, values));
      GprWithChannelCount(channels, [&](auto n) {
        const double* __restrict const under = blank_.data();
        const double* __restrict in = colors;
        double* __restrict result = values;
        for (std::int32_t i = 0; i < count; ++i, in += n, result += n) {
          // With shape and opacity both 0.5, alpha is 0.25: a value of 0.8 over a paper of 1 gives
          // 0.2 + 0.75 = 0.95.
          const double alpha = pixels->shapes[i] * pixels->opacities[i], rest = 1 - alpha;
          for (std::int32_t c = 0; c < n; ++c) result[c] = alpha * in[c] + rest * under[c];
        }
      });
    });
  }

  void ReadAlphas(std::int64_t first, std::int64_t last, GTable<double>& out) {
    Read(first, last, 2, out, [&](const GprPixelRef* pixels, std::int32_t count, double* values) {
      // Over a background each pixel is opaque, so shape and opacity are both 1, painted or not.
      if (!pixels || color_.GetValue()) return void(std::fill_n(values, 2 * count, color_.GetValue() ? 1.0 : 0.0));
      for (std::int32_t i = 0; i < count; ++i) *values++ = pixels->shapes[i], *values++ = pixels->opacities[i];
    });
  }

  std::int64_t CountBlank(std::int64_t first, std::int64_t last) {
    std::int64_t at = first;
    last = std::min(last, GetPixelCount());
    // Going on into the next band would drop the one that the reader is about to ask for.
    while (at >= 0 && at < last && (at == first || Holds(bands_[0].get(), at))) {
      const Stretch stretch = FindStretch(at, last);
      if (stretch.pixels) break;
      at += stretch.count;
    }
    return at - first;
  }

 private:
  // Neighbours in one row: all painted, or all blank.
  struct Stretch {
    // Empty for blank pixels. Otherwise it leads into the band and must be used before EnsureBand
    // is called again, which may drop that band.
    std::optional<GprPixelRef> pixels;
    std::int32_t count;
  };

  std::int64_t GetPixelCount() const { return std::int64_t{size_.width} * size_.height; }
  GIntPoint PlaceOf(std::int64_t index) const {
    return {static_cast<std::int32_t>(index % size_.width), static_cast<std::int32_t>(index / size_.width)};
  }
  bool Holds(const GprLayer* band, std::int64_t index) const {
    return band && band->GetBounds().Contains(GprMakeIntRect(PlaceOf(index), {1, 1}));
  }

  // As in other programs, opaque objects don't take the way through the space of the page's group. But inks that
  // overprint others need their plates.
  GOColorSpaceRef FindBlendingSpace(bool appliesOverprint) const {
    const GOColorSpaceRef& own = GetColorSpace();
    if (givenBlendingSpace_) return givenBlendingSpace_;
    // With no background to mix with, the page is composed in the output space directly.
    if (!color_.GetValue()) return own;
    GOColorSpaceRef group = page_->GetGroupColorSpace();
    if (group && !GprIsBlendingSpace(*group)) group.Reset();
    const auto hasPlates = [](const GOColorSpaceRef& space) {
      return space->GetComponentCount() == GOCMYKValue::kCount;
    };
    // A usable group space without four components rules plates out: overprint is then no reason
    // to leave the output space.
    const bool lacksPlates = appliesOverprint && !hasPlates(own) && (!group || hasPlates(group));
    // Answers here when looking through the page couldn't change the result, which saves a pass
    // over its content.
    if (group ? group->IsEqual(*own) : !lacksPlates) return group ? group : own;
    MixtureFinder finder;
    page_->ProcessContent(finder);
    if (group && finder.HasTransparency()) return group;
    // For RGB output without a group, an overprint that shows leads to DeviceCMYK. With a CMYK
    // group, an opaque page without such an overprint stays in RGB.
    return lacksPlates && finder.HasOverprint() ? (group ? group : GOSharedDeviceCMYKSpace()) : own;
  }

  GprRendering& GetRendering() {
    if (rendering_) return *rendering_;
    const auto document = GOContextGuard::GOContextGuardDocument(page_->GetDocument());
    auto rendering = std::make_unique<GprRendering>(GetInkSet(), textBoxFallback_);
    output_ = rendering->colors.MakeLayerInfo(GetColorSpace(), true, true);
    // Paper first, then the components of the background over it, then zeros for the spots: white
    // in RGB with two spot inks becomes 1, 1, 1, 0, 0.
    blank_.assign(output_.processCount, output_.paper);
    std::copy_n(color_.View().begin(), std::min(color_.View().size(), blank_.size()), blank_.begin());
    blank_.resize(output_.GetChannelCount());
    // Stored last: if a step before it throws, rendering_ stays null and the next call starts
    // anew.
    return *(rendering_ = std::move(rendering));
  }

  void PrepareBlending(GprRendering& rendering) {
    GprColorSetup& colors = rendering.colors;
    const GOColorSpaceRef space = FindBlendingSpace(rendering.appliesOverprint);
    // Compares addresses, not contents. An equal space in another object takes the way through
    // MakeLayerConverter, which gives null if the values can be copied.
    const bool isConverted = space.Get() != GetColorSpace().Get();
    GprLayerInfo blending = isConverted ? colors.MakeLayerInfo(space, false, true) : output_;
    blending.knockout = page_->IsKnockout();
    if (isConverted) {
      const auto intent = GORenderingIntent(GCColorManipulation::Instance()->GetInheritedValue(false));
      converter_ =
          colors.MakeLayerConverter(blending, GOConversionSettings::For(GOColorUse::kImage, true, intent), output_);
    }
    // Assigned last, since RenderBand takes a set colorSpace as the sign that this is done. If the
    // converter can't be made, the next band tries again.
    blending_ = blending;
  }

  template <class F>
  void Read(std::int64_t first, std::int64_t last, std::int32_t channels, GTable<double>& out, F copy) {
    first = std::max<std::int64_t>(first, 0);
    // Cuts the range to the image: of 10 pixels, 8 to 15 gives 8 to 10, and a range beyond the end
    // gives an empty table. The inner maximum keeps the upper limit from falling below the lower
    // one, which std::clamp forbids.
    last = std::clamp(last, first, std::max(first, GetPixelCount()));
    // The table counts in 32 bits, while an image may have up to 2^32 pixels; larger ranges have
    // to be read in parts.
    if ((last - first) * channels > INT32_MAX) throw GMemoryException();
    out.SetCount(static_cast<std::int32_t>((last - first) * channels));
    for (double* values = out.begin(); first < last;) {
      const Stretch stretch = FindStretch(first, last);
      copy(stretch.pixels ? &*stretch.pixels : nullptr, stretch.count, values);
      values += std::size_t(stretch.count) * channels;
      first += stretch.count;
    }
  }

  Stretch FindStretch(std::int64_t first, std::int64_t last) {
    const GprLayer& band = EnsureBand(first);
    const auto [x, y] = PlaceOf(first);
    const GprLayer::Extent painted = band.GetPainted(y);
    // In a band from 0 to 100 that is painted from 20 to 60, x = 5 gives 15 blank pixels, x = 20
    // gives 40 painted ones and x = 70 gives 30 blank ones. A stretch never goes on into the next
    // row.
    const std::int32_t end = x < painted.x0 ? painted.x0 : x < painted.x1 ? painted.x1 : band.GetBounds().x1;
    const auto count = static_cast<std::int32_t>(std::min<std::int64_t>(end - x, last - first));
    return {x >= painted.x0 && x < painted.x1 ? std::optional(band.GetPixels(x, y)) : std::nullopt, count};
  }

  // A second band is kept once it shows that there are two readers.
  const GprLayer& EnsureBand(std::int64_t index) {
    if (Holds(bands_[0].get(), index)) return *bands_[0];
    const GIntPoint place = PlaceOf(index);
    // Going back up is the sign of a second reader. If one is at row 500 and the other asks for
    // row 100, the band of row 500 moves to the second place, and the next swap brings it back.
    if (bands_[0] && place.y < bands_[0]->GetBounds().y0) keepsTwo_ = true;
    if (keepsTwo_) std::swap(bands_[0], bands_[1]);
    if (!Holds(bands_[0].get(), index)) {
      // Frees the old band before the new one is made, so that both don't take memory at once. If
      // rendering throws, the place stays empty and a later read renders again.
      bands_[0].reset();
      bands_[0] = RenderBand(place);
    }
    return *bands_[0];
  }

  std::int64_t GetValuesInBand() const {
    // 1,000 objects add 64,000 values to the 393,216; from 24,576 objects on the addition no
    // longer grows.
    return kValuesInBand + std::min(kValuesForObject * page_->ReadContent()->GetObjectCount(), kMostValuesForObjects);
  }

  std::unique_ptr<GprLayer> RenderBand(const GIntPoint& start) {
    GprRendering& rendering = GetRendering();
    const auto document = GOContextGuard::GOContextGuardDocument(page_->GetDocument());
    if (!blending_.colorSpace) PrepareBlending(rendering);
    const std::int64_t channels = std::max(output_.GetChannelCount(), blending_.GetChannelCount());
    // The 2 stands for shape and opacity. For 4 channels and a page without objects, 65,536 pixels
    // fit: at a width of 1,240 that makes 52 rows.
    const auto rows =
        static_cast<std::int32_t>(std::max<std::int64_t>(GetValuesInBand() / (channels + 2) / size_.width, 1));
    const auto piece = static_cast<std::int32_t>(kMostValuesInBand / channels);
    // A band of full rows begins at x = 0 wherever the reader is. A row too wide for that is cut
    // into pieces that begin at the pixel asked for: with 4 channels, 5,242,880 pixels each at
    // most.
    const GIntRect bounds =
        (size_.width <= piece ? GprMakeIntRect({0, start.y}, {size_.width, rows}) : GprMakeIntRect(start, {piece, 1}))
            .Intersect(GprMakeIntRect({}, size_));
    const auto page = GOContextGuard::GOContextGuardPage(page_.Get());
    rendering.BeginBand();
    try {
      auto band = std::make_unique<GprLayer>(bounds, blending_, rendering.planes);
      // The order matters: the page's own matrix applies first, then the scale and the turned
      // axis.
      const GMatrix toDevice = page_->GetDefaultMatrix().Then(pageToDevice_);
      GprObjectBlender(rendering, *band, GprMakeRectRegion(bounds), bounds, toDevice, {.thinnestLine = thinnestLine_})
          .PaintContent(*page_->ReadContent());
      return band;
    } catch (...) {
      rendering.Abandon();
      throw;
    }
  }

  const GSharedObject<GOPage> page_;
  const GOColor color_;
  GOColorSpaceRef givenBlendingSpace_;
  const bool textBoxFallback_;
  GIntSize size_;
  GMatrix pageToDevice_;
  double thinnestLine_ = 1;  // in pixels
  std::optional<GprInkSet> inkSet_;
  // Declared before bands_, as members are destroyed in reverse order: the layers, which were made
  // with its planes, go first.
  std::unique_ptr<GprRendering> rendering_;
  GprLayerInfo blending_, output_;
  GprColorConverterRef converter_;  // from the one to the other
  std::vector<double> blank_;
  std::array<std::unique_ptr<GprLayer>, 2> bands_;  // the one that was read last comes first
  bool keepsTwo_ = false;
};

GprRenderedImage::GprRenderedImage(const GSharedObject<GOPage>& page, const GRect& rect, double resolution,
                                   const GOColor& color, bool textBoxFallback)
    : bands_(std::make_unique<Bands>(page, rect, resolution, color, textBoxFallback)) {}

// The default background is CMYK without ink. It has a value, so the image is opaque.
GprRenderedImage::GprRenderedImage(const GSharedObject<GOPage>& page, const GRect& rect, double resolution,
                                   bool textBoxFallback)
    : GprRenderedImage(page, rect, resolution, GOColor::CMYK(0, 0, 0, 0), textBoxFallback) {}

// Defined here because the unique_ptr can only delete Bands where that class is complete.
GprRenderedImage::~GprRenderedImage() = default;

void GprRenderedImage::IgnoreOverprint() { bands_->IgnoreOverprint(); }
void GprRenderedImage::ComposeIn(const GOColorSpaceRef& space) { bands_->ComposeIn(space); }
void GprRenderedImage::PrepareForPreview() { bands_->PrepareForPreview(); }
void GprRenderedImage::UseAllInksFor(const std::unordered_set<const GOElement*>& elements) {
  bands_->UseAllInksFor(elements);
}
void GprRenderedImage::ShareImages(GprSampledImages& images) { bands_->ShareImages(images); }
void GprRenderedImage::MeasureInk() { bands_->MeasureInk(); }
void GprRenderedImage::RefuseDamage() { bands_->RefuseDamage(); }
void GprRenderedImage::ExpectPart(const GprInkSet& inks) { bands_->ExpectPart(inks); }
void GprRenderedImage::SetWorkLimit(std::int64_t units) { bands_->SetWorkLimit(units); }

bool GprIsBlendingSpace(const GOColorSpaceResource& space) {
  if (!space.IsDevice() && !space.IsCIEBased()) return false;
  GTable<GOColorRange> ranges;
  // The number of components alone isn't enough: a space with three is refused if one has another
  // range than the default of GOColorRange.
  const std::int32_t count = space.GetComponentRanges(ranges);
  return (count == 1 || count == 3 || count == 4) &&
         std::all_of(ranges.begin(), ranges.end(), [](const GOColorRange& range) { return range == GOColorRange(); });
}

GOColorSpaceRef GprGetColorSpace(const GprRenderedImage& image) { return image.bands_->GetColorSpace(); }
GIntSize GprGetBoundsSize(const GprRenderedImage& image) { return image.bands_->GetSize(); }
std::int64_t GprGetPixelCount(const GprRenderedImage& image) {
  return GprMakeIntRect({}, GprGetBoundsSize(image)).GetPixelCount();
}
GMatrix GprGetDeviceToPageMatrix(const GprRenderedImage& image) { return image.bands_->GetDeviceToPageMatrix(); }
// Takes an image that isn't const, since the first call may have to gather the inks from the page.
const GprInkSet& GprGetInkSet(GprRenderedImage& image) { return image.bands_->GetInkSet(); }
const GTable<GprInk>& GprGetInks(GprRenderedImage& image) { return GprGetInkSet(image).GetInks(); }

void GprRenderColorRange(GprRenderedImage& image, std::int64_t first, std::int64_t last, GTable<double>& out) {
  image.bands_->ReadColors(first, last, out);
}

void GprRenderAlphaRange(GprRenderedImage& image, std::int64_t first, std::int64_t last, GTable<double>& out) {
  image.bands_->ReadAlphas(first, last, out);
}

std::int64_t GprCountBlankPixels(GprRenderedImage& image, std::int64_t first, std::int64_t last) {
  return image.bands_->CountBlank(first, last);
}
