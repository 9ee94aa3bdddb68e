// How spans are painted on a layer.

#include <algorithm>
#include <array>
#include <cstring>

#include "renderer/pixels/GprLayer.h"

namespace {

// Has one entry more than kGprFullCover, so that a full cover can be looked up and gives exactly
// 1, which MeetsEdges tests for.
constexpr auto kShareOfCover = [] {
  std::array<double, kGprFullCover + 1> shares{};
  for (std::size_t cover = 0; cover < shares.size(); ++cover) shares[cover] = double(cover) / kGprFullCover;
  return shares;
}();

GprSpan PartOfSpan(const GprSpan& span, std::int32_t x0, std::int32_t x1) {
  return {span.y, x0, x1, span.covers ? span.covers + (x0 - span.x0) : nullptr, span.cover};
}

}  // namespace

// What is painted on the pixels of a span. Every plane but the colours may be null, and counts as 1 then.
struct GprLayer::Source {
  // A stride of 0 leaves a flat colour where it is. The mask planes are not moved, as
  // CompositeSpan sets them afterwards for the part inside the mask. Shapes and opacities come as
  // a pair.
  Source From(std::int32_t offset) const {
    Source part = *this;
    part.colors += std::int64_t{offset} * stride;
    if (shapes) part.shapes += offset, part.opacities += offset;
    return part;
  }

  const double* colors;
  std::int32_t stride;  // 0 for a flat colour
  const double* shapes = nullptr;
  const double* opacities = nullptr;
  double shape = 1, opacity = 1;
  const double* maskShapes = nullptr;
  const double* maskOpacities = nullptr;
  bool joinsEdges = false;
};

void GprLayer::CompositeColorSpan(const GprSpan& span, const double* color, const GprTransparency& transparency,
                                  GprBlendFunction& blend, bool isArea) {
  // The shortcut below overwrites pixels without reading them, which needs full cover, normal
  // blending and no transparency.
  if (span.covers || span.cover != kGprFullCover || !blend.IsNormal() || !transparency.IsOpaque()) {
    return CompositeSpan(span, {.colors = color, .stride = 0, .joinsEdges = isArea && transparency.IsOpaque()},
                         transparency, blend);
  }
  const GprPixelRef pixels = Claim(span.x0, span.x1, span.y);
  GprFillPixelColors(span.x1 - span.x0, color, channelCount_, pixels.colors);
  std::fill_n(pixels.shapes, span.x1 - span.x0, 1.0);
  std::fill_n(pixels.opacities, span.x1 - span.x0, 1.0);
}

void GprLayer::CompositeLayerSpan(const GprSpan& span, const GprLayer& source, GprRowConverter* converter,
                                  const GprTransparency& transparency, GprBlendFunction& blend, bool isArea,
                                  GprPixelRow& row) {
  const Extent painted = source.GetPainted(span.y);
  // Outside its painted extent the source adds nothing, and its row is not read there.
  const std::int32_t x0 = std::max(span.x0, painted.x0), x1 = std::min(span.x1, painted.x1);
  if (x0 >= x1) return;
  source.ExtractRow(x0, x1, span.y, row);
  row.ConvertTo(converter);
  const double *shapes = row.GetShapes(), *opacities = row.GetOpacities();
  const bool isPart = span.covers || span.cover != kGprFullCover;
  // The samples of an image that lies aslant may miss the last pixel of its edge, which then has no shape.
  bool isOpaque = (isArea || !isPart) && blend.Replaces() && transparency.IsOpaque(), fillsAll = isOpaque;
  // fillsAll holds while the alphas are 1, and lets the row be copied. isOpaque also bears an
  // alpha of 0 in a partly covered span: alphas of 1, 1, 0 rule out the copy there but still join
  // edges, while a 0.5 ends both and the loop.
  for (std::int32_t i = 0; isOpaque && i < x1 - x0; ++i) {
    const double alpha = shapes[i] * opacities[i];
    fillsAll = fillsAll && alpha == 1;
    isOpaque = alpha == 1 || (isPart && alpha == 0);
  }
  if (isPart || !fillsAll || !blend.IsNormal()) {
    const Source part{.colors = row.GetColors(),
                      .stride = channelCount_,
                      .shapes = shapes,
                      .opacities = opacities,
                      .joinsEdges = isOpaque};
    return CompositeSpan(PartOfSpan(span, x0, x1), part, transparency, blend);
  }
  const GprPixelRef pixels = Claim(x0, x1, span.y);
  std::copy_n(row.GetColors(), std::size_t(x1 - x0) * channelCount_, pixels.colors);
  std::copy_n(shapes, x1 - x0, pixels.shapes);
  std::copy_n(opacities, x1 - x0, pixels.opacities);
}

// In up to three parts: before, inside and behind what the soft mask has painted.
void GprLayer::CompositeSpan(const GprSpan& span, const Source& source, const GprTransparency& transparency,
                             GprBlendFunction& blend) {
  const GprSoftMask& softMask = transparency.softMask;
  const auto paint = [&](std::int32_t x0, std::int32_t x1, bool inMask) {
    if (x0 >= x1) return;
    Source part = source.From(x0 - span.x0);
    part.shape = transparency.shape * (inMask ? 1 : softMask.shapeOutside);
    part.opacity = transparency.opacity * (inMask ? 1 : softMask.opacityOutside);
    if (inMask) {
      const GprPixelRef mask = softMask.mask->GetPixels(x0, span.y);
      part.maskShapes = mask.shapes, part.maskOpacities = mask.opacities;
    }
    CompositePixels(PartOfSpan(span, x0, x1), part, blend);
  };
  // Without a mask the whole span counts as outside, so shapeOutside and opacityOutside still
  // multiply it.
  if (!softMask.mask) return paint(span.x0, span.x1, false);
  const Extent masked = softMask.mask->GetPainted(span.y);
  // x1 is clamped from x0 on, so a mask that misses the span leaves an empty middle. For a span
  // from 10 to 20 and a mask from 0 to 5 both become 10, and the last call paints the whole span
  // as outside.
  const std::int32_t x0 = std::clamp(masked.x0, span.x0, span.x1), x1 = std::clamp(masked.x1, x0, span.x1);
  paint(span.x0, x0, false);
  paint(x0, x1, true);
  paint(x1, span.x1, false);
}

// Whether the edge of an opaque area fills just what others have left of a pixel, which then has their mean colour.
// Covers of edges that lie upon each other hardly ever add up to a whole. Halves of an area drawn twice do: they can't
// be told from halves side by side, which must not lose ink. Steps of a gradient often overlap, and then add up to
// more: their colours are close, but not the same.
template <class N>
bool GprLayer::MeetsEdges(N channels, std::int64_t index, const double* color, double cover) {
  constexpr std::int32_t kSlack = 6;  // rounded coordinates and covers
  std::uint8_t& covered = edgeCovers_[index];
  // A full pixel needs no partner, and hides what was gathered under it.
  if (cover == 1) return covered = 0, false;
  double* const mean = edgeColors_.get() + index * channels;
  const auto added = static_cast<std::int32_t>(cover * kGprFullCover + 0.5);
  const std::int32_t sum = covered + added;
  const auto isStep = [&] {
    constexpr double kWidestStep = 0.1;
    double widest = 0;
    for (std::int32_t c = 0; c < channels; ++c) widest = std::max(widest, std::abs(color[c] - mean[c]));
    return widest > 0 && widest <= kWidestStep;
  };
  // Within kSlack of full the pixel is whole. Beyond that, two covers of 0.6 make a whole if their
  // colours differ by 0.05, but not if they are equal. `covered` is tested before isStep is
  // called, since there is no mean until an edge has been stored.
  const bool isWhole = std::abs(sum - kGprFullCover) <= kSlack || (covered != 0 && sum > kGprFullCover && isStep());
  // A first edge, even a nearly full one, is merely stored. A sum that is too large without being
  // a whole begins again with the newest edge.
  if (covered == 0 || (!isWhole && sum > kGprFullCover)) {
    covered = static_cast<std::uint8_t>(added);
    std::copy_n(color, std::int32_t{channels}, mean);
    return false;
  }
  // `covered` is above 0 here, and so is the sum. The mean weighs colours by their cover: after
  // 60, another 30 has a share of 1/3, which moves a mean of 0.2 to 0.4 for a colour of 0.8.
  const double share = double(added) / sum;
  for (std::int32_t c = 0; c < channels; ++c) mean[c] += share * (color[c] - mean[c]);
  covered = isWhole ? 0 : static_cast<std::uint8_t>(sum);
  return isWhole;
}

void GprLayer::CompositePixels(const GprSpan& span, const Source& source, GprBlendFunction& blend) {
  const GprPixelRef first = Touch(span.x0, span.x1, span.y);
  const double* const alphas0 = backdropAlphas_ ? backdropAlphas_.get() + IndexOf(span.x0, span.y) : nullptr;
  const auto forEachPixel = [&span, source](auto composite) {
    const std::uint8_t* const covers = span.covers;
    const double common = source.shape * (covers ? 1 : kShareOfCover[span.cover]);
    for (std::int64_t i = 0, count = span.x1 - span.x0; i < count; ++i) {
      double shape = covers ? common * kShareOfCover[covers[i]] : common, opacity = source.opacity;
      if (source.shapes) shape *= source.shapes[i], opacity *= source.opacities[i];
      if (source.maskShapes) shape *= source.maskShapes[i], opacity *= source.maskOpacities[i];
      // A shape of 0 leaves the pixel alone. A shape with an opacity of 0 is still passed on, as
      // it adds to the shape of the layer.
      if (shape > 0) composite(i, source.colors + i * source.stride, shape, shape * opacity);
    }
  };
  const bool joinsEdges = source.joinsEdges && blend.Replaces() && !info_.knockout;
  if (!joinsEdges) {
    // A later edge must not be completed with covers that lie under this paint.
    ForgetEdges(span.x0, span.x1, span.y);
  } else if (edgeCovers_.empty()) {
    // Room is made when the first edge may join. The covers start at 0, which marks that no mean
    // is stored yet; the colours stay unset.
    edgeCovers_.resize(bounds_.GetPixelCount());
    edgeColors_ = pool_.Take(bounds_.GetPixelCount() * channelCount_);
  }
  const std::int64_t start = IndexOf(span.x0, span.y);
  if (blend.IsNormal() && !info_.knockout) {
    return GprWithChannelCount(channelCount_, [&](auto n) {
      forEachPixel([=, this](std::int64_t i, const double* color, double shape, double alpha) {
        double* const target = first.colors + i * n;
        if (joinsEdges && MeetsEdges(n, start + i, color, alpha)) {
          std::memcpy(target, edgeColors_.get() + (start + i) * n, n * sizeof(double));
          first.shapes[i] = first.opacities[i] = 1;
          return;
        }
        // Has to be read before the shape changes. Alpha is shape times opacity, so the new
        // opacity is after / newShape: 0.6 / 0.8 gives 0.75.
        const double before = first.shapes[i] * first.opacities[i], after = GprUnion(before, alpha);
        const double newShape = first.shapes[i] = GprUnion(first.shapes[i], shape);
        first.opacities[i] = after == newShape ? 1 : after / newShape;
        // The shape has been updated by now, but there is no colour to add, and a total of 0 must
        // not be divided by.
        if (alpha == 0) return;
        const double total = alphas0 ? GprUnion(after, alphas0[i]) : after;
        // Equal when nothing lay here before, or when the paint is opaque: the old colour has no
        // part in the result and is not read.
        if (total == alpha) return void(std::memcpy(target, color, n * sizeof(double)));
        const double share = total == 1 ? alpha : alpha / total;
        // With an alpha of 0.5 and a total of 0.75 the share is 2/3, which moves 0.2 to 0.6 for a
        // colour of 0.8.
        for (std::int32_t c = 0; c < n; ++c) target[c] += share * (color[c] - target[c]);
      });
    });
  }
  // A knockout group sets an object against the group's backdrop instead of the objects before it,
  // so it needs the backdrop's colours too.
  const double* const colors0 = alphas0 ? info_.backdrop->GetPixels(span.x0, span.y).colors : nullptr;
  forEachPixel([&](std::int64_t i, const double* color, double shape, double alpha) {
    const GprPixelRef target{first.colors + i * channelCount_, first.shapes + i, first.opacities + i};
    // An ink that it leaves out stays as it is, on both sides of the edge.
    const double* const shown = joinsEdges ? blend.Blend(target.colors, color) : color;
    if (joinsEdges && MeetsEdges(channelCount_, start + i, shown, alpha)) {
      double* const mean = edgeColors_.get() + (start + i) * channelCount_;
      // MeetsEdges is done with this pixel and has set its cover to 0, so the mean may be changed
      // in place.
      for (std::int32_t c = 0; c < channelCount_; ++c) mean[c] = shown[c] == target.colors[c] ? shown[c] : mean[c];
      color = mean;
      shape = alpha = 1;
    }
    if (!info_.knockout) {
      blend.CompositeOverBackdrop(alphas0 ? alphas0[i] : 0, color, shape, alpha, target);
    } else if (alphas0) {
      blend.CompositeKnockoutOverBackdrop(colors0 + i * channelCount_, alphas0[i], color, shape, alpha, target);
    } else {
      blend.CompositeKnockout(color, shape, alpha, target);
    }
  });
}
