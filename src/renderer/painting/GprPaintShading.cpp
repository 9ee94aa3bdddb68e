// Shadings, as objects and as patterns.

#include <algorithm>

#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "renderer/GraphicsTools/regions/RasterPath.h"
#include "renderer/GraphicsTools/regions/RasterisePath.h"
#include "renderer/painting/GprObjectBlender.h"

namespace {

// The rasteriser of shadings knows only whole samples, so it gets this many each way for a pixel.
constexpr std::int32_t kShadingSamples = 3;
// Colours are asked for at whole coordinates, but by meshes. With exactly a half, a shading that ends on a pixel's edge
// would lose its last sample.
constexpr double kSampleMiddle = 0.49;
// An upper limit for the smoothness that a paint asks for: 0.02 becomes 0.005, while 0.001 stays.
constexpr double kCoarsestSmoothness = 0.005;

// Samples are either in or out, so they get full cover here. Partial cover only arises when they
// are gathered into pixels.
void GprRessToScanlines(const GraphicsTools::Ress& region, const GIntRect& clip, GprScanlines& out) {
  out.Clear();
  for (std::int32_t y = std::max(clip.y0, region.GetBounds().y0); y < std::min(clip.y1, region.GetBounds().y1); ++y) {
    for (const GraphicsTools::RessSpan& span : region.GetRowSpans(y)) {
      const std::int32_t x0 = std::max(span.x0, clip.x0), x1 = std::min(span.x1, clip.x1);
      // A span that lies outside the clip comes out empty or reversed and is dropped.
      if (x0 < x1) out.AddSpan(x0, x1 - x0, kGprFullCover);
    }
    out.EndRow(y);
  }
}

// The samples within a shading's box. It is rasterised as a polygon, because a matrix that rotates
// or skews turns it into a parallelogram, whose bounds would hold too much.
GraphicsTools::Ress AreaOfBox(const GRect& box, const GMatrix& toSamples, const GraphicsTools::PixelBox& within) {
  const GraphicsTools::Ress all(within);
  // This has to come first, since infinite corners can be neither multiplied nor transformed
  // sensibly.
  if (box.IsUnbounded()) return all;
  if (box.GetWidth() * box.GetHeight() == 0) return {};
  const GPoint corners[] = {{box.x0, box.y0}, {box.x1, box.y0}, {box.x1, box.y1}, {box.x0, box.y1}};
  GraphicsTools::RasterPath path;
  path.AddPolygon(corners);
  path.Transform(toSamples);
  return GraphicsTools::RasteriseCoverage(path, within).Intersect(all);
}

// Calls `use` with the first column, the end and the colour of each run.
template <class F>
void ForEachColorRun(GraphicsTools::Shading& shading, const GprSpan& span, GraphicsTools::ColourValue& runs, F use) {
  // The buffers in `runs` are filled anew by each call, so the colours are good only until the
  // next one. Runs of 4 and 2 from column 10 on are passed as 10 to 14 and 14 to 16.
  shading.GetSpan(runs, span.y, span.x0, span.x1);
  const float* color = runs.values.data();
  std::int32_t x = span.x0;
  for (const std::int32_t length : runs.runs) {
    use(x, x + length, color);
    x += length;
    color += runs.componentsPerRun;
  }
}

// The colours of a shading on a layer. Where they change slowly the middle sample of a pixel is as good as the mean of
// all nine, so only the pixels on the shading's rim and at sudden changes get those.
class ShadingSampler {
 public:
  // `painted` are the pixels that need a colour.
  ShadingSampler(const GprScanlines& painted, GprLayer& layer)
      : painted_(painted), layer_(layer), count_(layer.GetInfo().processCount) {}

  // `reach` tells how much of each pixel the shading covers; `middles` answers for every third column.
  void SampleMiddles(GraphicsTools::Shading& middles, const GprScanlines& reach) {
    for (const GprScanlineRow& row : painted_.GetRows()) {
      const std::span<const GprScanlineSpan> spans = painted_.GetSpans(row);
      const GIntRect wanted{spans.front().x, row.y, spans.back().GetEnd(), row.y + 1};
      // The whole extent is touched, even where no middle will be taken, because the later steps
      // read and write these pixels too. Those that get no colour here are recognised by a shape
      // of 0.
      layer_.Touch(wanted.x0, wanted.x1, row.y);
      reach.ForEachSpan(wanted, [&](const GprSpan& span) {
        // Pixels that the shading covers only in part are left without a colour, which makes them
        // rough.
        if (span.covers || span.cover != kGprFullCover) return;
        // The middle row of the pixel's three is read: pixels 10 and 11 of row 4 take columns 30
        // to 36 of sample row 13.
        const GprSpan samples{span.y * kShadingSamples + kShadingSamples / 2, span.x0 * kShadingSamples,
                              span.x1 * kShadingSamples, nullptr, kGprFullCover};
        const GprPixelRef pixels = layer_.GetPixels(span.x0, span.y);
        GprWithChannelCount(count_, [&](auto n) {
          double* out = pixels.colors;
          ForEachColorRun(middles, samples, runs_, [&](std::int32_t x0, std::int32_t x1, const float* color) {
            // Three columns make one pixel, so a run of 6 writes its colour twice.
            for (; x0 < x1; x0 += kShadingSamples) out = std::copy_n(color, std::int32_t{n}, out);
          });
        });
        std::fill_n(pixels.shapes, span.x1 - span.x0, 1.0);
        std::fill_n(pixels.opacities, span.x1 - span.x0, 1.0);
      });
    }
  }

  // Those that have no colour yet, or one that is far from a neighbour's.
  void FindRoughPixels(double step, GprScanlines& rough) const {
    rough.Clear();
    const GIntRect& bounds = layer_.GetBounds();
    // One entry more than the row has pixels, so that the last pixel can look at the step to its
    // right without a test.
    Steps before(bounds.GetWidth() + 1), above(before), below(before);
    for (std::int32_t y = bounds.y0; y < bounds.y1; ++y) {
      FindSteps(y, 1, 0, step, before);
      FindSteps(y + 1, 0, 1, step, below);
      painted_.ForEachSpan({bounds.x0, y, bounds.x1, y + 1}, [&](const GprSpan& span) {
        const double* const shapes = layer_.GetPixels(span.x0, y).shapes - span.x0;
        for (std::int32_t x = span.x0; x < span.x1; ++x) {
          const std::int32_t i = x - bounds.x0;
          // An entry tells of the step between a pixel and its left neighbour, so the next entry
          // is the one to the right. Thus the pixels on both sides of a sudden change become
          // rough.
          if (shapes[x] == 0 || before[i] | before[i + 1] | above[i] | below[i]) rough.AddSpan(x, 1, kGprFullCover);
        }
      });
      rough.EndRow(y);
      // The steps below this row are those above the next, so each pair of rows is compared once.
      std::swap(above, below);
    }
  }

  // `samples` are those of the rough pixels that the shading covers. Meanwhile the opacities count them.
  void SampleRoughPixels(GraphicsTools::Shading& shading, const GprScanlines& rough, const GprScanlines& samples) {
    // The middle samples have to go first, since the colours are summed up in place and the
    // opacities serve as counters.
    ForEachPixel(rough, [this](const GprPixelRef& pixel) {
      std::fill_n(pixel.colors, count_, 0.0);
      *pixel.opacities = 0;
    });
    const GIntRect& bounds = layer_.GetBounds();
    samples.ForEachSpan(samples.GetBounds(), [&](const GprSpan& span) {
      // The difference to the origin is divided, not the coordinate, as integer division rounds
      // towards zero. With bounds that begin at -2, sample row -5 gives -2 + 1 / 3 = -2, whereas
      // -5 / 3 would give -1.
      const std::int32_t y = bounds.y0 + (span.y - bounds.y0 * kShadingSamples) / kShadingSamples;
      ForEachColorRun(shading, span, runs_, [&](std::int32_t x0, std::int32_t x1, const float* color) {
        for (; x0 < x1; ++x0) {
          const GprPixelRef pixel =
              layer_.GetPixels(bounds.x0 + (x0 - bounds.x0 * kShadingSamples) / kShadingSamples, y);
          for (std::int32_t c = 0; c < count_; ++c) pixel.colors[c] += color[c];
          ++*pixel.opacities;
        }
      });
    });
    ForEachPixel(rough, [this](const GprPixelRef& pixel) {
      // The colour is the mean of the samples found, and the shape is 1 even if they were only
      // four of nine. The partial cover is already in the region with which the layer is painted
      // and must not count twice. Without any sample the pixel paints nothing.
      const double weight = *pixel.opacities;
      *pixel.shapes = *pixel.opacities = weight > 0;
      for (std::int32_t c = 0; weight > 0 && c < count_; ++c) pixel.colors[c] /= weight;
    });
  }

 private:
  using Steps = std::vector<std::uint8_t>;

  // Which pixels of a row are far from the ones that lie so much to the left and above.
  void FindSteps(std::int32_t y, std::int32_t left, std::int32_t up, double step, Steps& steps) const {
    std::fill(steps.begin(), steps.end(), 0);
    const GprLayer::Extent own = layer_.GetPainted(y), others = layer_.GetPainted(y - up);
    // Only columns painted in both places can be compared. The others keep 0, which means no step.
    const std::int32_t x0 = std::max(own.x0, others.x0 + left), x1 = std::min(own.x1, others.x1 + left);
    if (x0 >= x1) return;
    const GprPixelRef pixels = layer_.GetPixels(x0, y), other = layer_.GetPixels(x0 - left, y - up);
    std::uint8_t* const out = &steps[x0 - layer_.GetBounds().x0];
    GprWithChannelCount(count_, [&](auto n) {
      for (std::int64_t i = 0; i < x1 - x0; ++i) {
        double distance = 0;
        for (std::int32_t c = 0; c < n; ++c) distance += std::abs(pixels.colors[i * n + c] - other.colors[i * n + c]);
        // The distance is the sum over all channels: differences of 0.04, 0.05 and 0.03 make 0.12,
        // which exceeds a step of 0.1. A pixel without a colour makes no step, as it is rough
        // anyway.
        out[i] = distance > step && pixels.shapes[i] != 0 && other.shapes[i] != 0;
      }
    });
  }

  template <class F>
  void ForEachPixel(const GprScanlines& region, F use) {
    region.ForEachSpan(region.GetBounds(), [&](const GprSpan& span) {
      for (std::int32_t x = span.x0; x < span.x1; ++x) use(layer_.GetPixels(x, span.y));
    });
  }

  const GprScanlines& painted_;
  GprLayer& layer_;
  const std::int32_t count_;
  GraphicsTools::ColourValue runs_;
};

// The rasteriser knows no palettes.
GOShadingResource& WithoutPalette(GOShadingResource& shading, GprRendering& rendering) {
  const GOColorSpaceRef space = shading.GetColorSpace();
  if (space->GetFamily() != GOColorSpaceResource::kIndexed) return shading;
  // Converted shadings are kept under their creation number, so that repeated use costs one
  // conversion. A failed one leaves a null entry: the given shading is used, and the next call
  // tries again.
  GOShadingRef& converted = rendering.convertedShadings[shading.GetCreationNumber()];
  if (!converted) converted = GOConvertShadingToSpace(shading, space->GetRenderingSpace(), {}, true);
  return converted ? *converted : shading;
}

// What counts as a sudden change of colour.
double RoughStepIn(const GOColorSpaceResource& space) {
  constexpr double kShareOfRange = 0.1;
  GTable<GOColorRange> ranges;
  // The range of the first component stands for all of them: 0 to 100 gives a step of 10. A space
  // that reports no ranges is treated as if they went from 0 to 1.
  return space.GetComponentRanges(ranges) > 0 ? (ranges[0].max - ranges[0].min) * kShareOfRange : kShareOfRange;
}

}  // namespace

void GprObjectBlender::VisitShading(GOShading& shading) {
  const Opening opening = Open(shading);
  GOShadingResource& resource = *shading.GetShadingResource();
  if (opening.bounds.IsEmpty() || !resource.GetImplementation()) return;
  const Region coverage(rendering_);
  GprDeviceRectToScanlines(opening.bounds, *coverage);
  Clip(*coverage, *opening.clip);
  if (coverage->IsEmpty()) return;
  // A shading's background belongs to its use as a pattern, so none is painted for an object.
  PaintShading(*coverage, resource, shading.GetMatrix().Then(toDevice_), false,
               MakeLayerPaint(shading, resource.GetColorSpace(), opening.bounds), targetLayer_);
}

void GprObjectBlender::PaintShading(const GprScanlines& coverage, GOShadingResource& given,
                                    const GMatrix& shadingToDevice, bool paintBackground, const GprPaint& paint,
                                    GprLayer& target) {
  if (!given.GetImplementation() || !GprIsRegular(shadingToDevice)) return;
  if (rendering_.colors.PaintsNothing(GprResolvePaintColorSpace(given.GetColorSpace()))) return;
  // The given shading is still needed below, because its background colour is in its own space,
  // palette included.
  GOShadingResource& shading = WithoutPalette(given, rendering_);
  const GIntRect bounds = GIntRect(coverage.GetBounds()).Transform(GIntMatrix::Scaling(kShadingSamples));
  const GMatrix toSamples = shadingToDevice.Then(GMatrix::Scaling(kShadingSamples, kShadingSamples));
  const GraphicsTools::PixelBox allSamples = {bounds.x0, bounds.y0, bounds.x1, bounds.y1};
  const GraphicsTools::Ress area = AreaOfBox(shading.GetBBox(), toSamples, allSamples);
  constexpr std::int64_t kCostOfSetUp = 1 << 13;
  // The cost is counted in samples: an area of 100 by 100 pixels has 300 by 300 of them and costs
  // 90000 + 8192.
  rendering_.budget.Spend(kCostOfSetUp + bounds.GetPixelCount());
  const double smoothness = paint.smoothness > 0 ? std::min(paint.smoothness, kCoarsestSmoothness) : 0;
  const double middle = shading.GetShadingType() < GOShadingType::kFreeFormMesh ? kSampleMiddle : 0;
  // The builder is told only the bounds of the area, so its coverage is cut to the exact area
  // afterwards. The shading starts with a step of three columns, as SampleMiddles expects.
  const PDFTools::ShadingBuild build =
      rendering_.shadings.CreateShading(shading, toSamples.Then(GMatrix::Translation(-middle, -middle)),
                                        area.GetBounds(), kShadingSamples, static_cast<float>(smoothness));

  const Region samples(rendering_), reach(rendering_), painted(rendering_);
  GprRessToScanlines(build.coverage.Intersect(area), bounds, *samples);
  GprDownsampleScanlines(*samples, kShadingSamples, *reach);
  GprIntersectScanlines(coverage, *reach, *painted);
  if (!painted->IsEmpty()) {
    const GOColorSpaceRef space = shading.GetColorSpace();
    // The layer is in the shading's own space, where its colours are averaged. PaintLayer converts
    // them to the target's channels.
    GprLayer layer(painted->GetBounds(), rendering_.colors.MakeLayerInfo(space, false, false), rendering_.planes);
    ShadingSampler sampler(*painted, layer);
    sampler.SampleMiddles(*build.shading, *reach);
    const Region rough(rendering_), roughSamples(rendering_);
    sampler.FindRoughPixels(RoughStepIn(*space), *rough);
    if (!rough->IsEmpty()) {
      GprUpsampleScanlines(*rough, kShadingSamples, rough->GetBounds().y0, rough->GetBounds().y1, *roughSamples);
      Clip(*roughSamples, *samples);
      // The same shading now answers for every column, so all middles must have been sampled
      // before this.
      build.shading->SetStep(1);
      sampler.SampleRoughPixels(*build.shading, *rough, *roughSamples);
    }
    PaintLayer(&*painted, layer, paint.colorState, paint.mode, target, paint.greys);
  }

  const GTable<double>& background = given.GetBackground();
  if (!paintBackground || background.IsEmpty()) return;
  const GOColor color(given.GetColorSpace(), std::span(background.begin(), background.end()));
  // No channels means that the background colour paints nothing on this target.
  const std::vector<double> channels =
      rendering_.colors.MakeSourceColor(color, paint.colorState, target.GetInfo(), paint.greys);
  if (channels.empty()) return;
  const GraphicsTools::Ress box = AreaOfBox(given.GetImplementation()->GetGivenBox(), toSamples, allSamples);
  // What the shading covers is taken away sample by sample, so on its rim each sample counts
  // either for the shading or for the background. The three regions are reused, as the shading is
  // already painted.
  GprRessToScanlines(box.Subtract(build.coverage.Intersect(area)), bounds, *samples);
  GprDownsampleScanlines(*samples, kShadingSamples, *reach);
  GprIntersectScanlines(coverage, *reach, *painted);
  GprCompositeColorRegion(*painted, channels.data(), paint.mode, target, rendering_.budget);
}
