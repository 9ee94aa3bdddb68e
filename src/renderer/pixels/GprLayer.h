#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "renderer/coverage/GprScanlines.h"
#include "renderer/pixels/GprBlendFunction.h"
#include "renderer/pixels/GprPixelRow.h"
#include "renderer/pixels/GprPlanePool.h"

class GOColorSpaceResource;
class GprLayer;

// What the channels of a layer are, and what kind of group it is. Both pointers are borrowed.
struct GprLayerInfo {
  std::int32_t GetChannelCount() const { return processCount + spotCount; }
  // The same channels for another group.
  GprLayerInfo ForGroup(GprLayer* behind, bool knocksOut) const {
    return {behind, knocksOut, colorSpace, flag, processCount, spotCount, paper};
  }

  GprLayer* backdrop = nullptr;  // with the same channels; null for an isolated group
  bool knockout = false;
  GOColorSpaceResource* colorSpace = nullptr;
  bool flag = false;  // the space is that of the rendered image, so its profile is a target profile
  std::int32_t processCount = 0;
  std::int32_t spotCount = 0;
  double paper = 0;  // each process component where there is no colour
};

using GprLayerHandle = std::shared_ptr<const GprLayer>;

// Factors for the shape and the opacity of each pixel: the layer's own where that is painted, else these two.
struct GprSoftMask {
  void SetOutsideFactors(double value, bool alphaIsShape) {
    shapeOutside = alphaIsShape ? value : 1;
    opacityOutside = alphaIsShape ? 1 : value;
  }

  GprLayerHandle mask = {};
  double shapeOutside = 1, opacityOutside = 1;
};

struct GprTransparency {
  bool IsOpaque() const {
    return shape * opacity * softMask.shapeOutside * softMask.opacityOutside == 1 && !softMask.mask;
  }

  double shape = 1, opacity = 1;
  GprSoftMask softMask = {};
};

// A rectangle of device pixels, each with colours, a shape and an opacity: a page's band, a group, a mask, an image.
// Most of a layer is usually never painted, so each row has values only in one stretch, which grows as it is touched.
// The rest is blank: no shape, and the colour of the backdrop or of the paper. A backdrop must stay as it is while the
// layer lives, and the layer reaches no further than it does.
class GprLayer {
 public:
  struct Extent {
    std::int32_t x0 = 0, x1 = 0;
  };
  using Transfer = std::function<double(double)>;  // empty: the identity

  GprLayer(const GIntRect& bounds, const GprLayerInfo& info, GprPlanePool& pool);

  const GIntRect& GetBounds() const { return bounds_; }
  const GprLayerInfo& GetInfo() const { return info_; }
  GprPlanePool& GetPool() const { return pool_; }

  // The pixels of a row that have values; none for rows outside.
  Extent GetPainted(std::int32_t y) const {
    return y >= bounds_.y0 && y < bounds_.y1 ? painted_[y - bounds_.y0] : Extent();
  }
  GprPixelRef GetPixels(std::int32_t x, std::int32_t y) const {
    const std::int64_t index = IndexOf(x, y);
    return {colors_.get() + index * channelCount_, shapes_.get() + index, opacities_.get() + index};
  }
  // Gives values to some pixels of a row, at least one and all inside the bounds.
  GprPixelRef Touch(std::int32_t x0, std::int32_t x1, std::int32_t y) {
    const Extent& painted = painted_[y - bounds_.y0];
    if (x0 < painted.x0 || x1 > painted.x1) Widen(x0, x1, y, true);
    return GetPixels(x0, y);
  }
  // The same for a caller that then sets every value of each.
  GprPixelRef Claim(std::int32_t x0, std::int32_t x1, std::int32_t y) {
    const Extent& painted = painted_[y - bounds_.y0];
    if (x0 < painted.x0 || x1 > painted.x1) Widen(x0, x1, y, false);
    ForgetEdges(x0, x1, y);
    return GetPixels(x0, y);
  }
  // For a caller that sets every value of every pixel.
  void MarkAllPainted();
  // Of painted pixels, without what they have of the backdrop.
  void ExtractRow(std::int32_t x0, std::int32_t x1, std::int32_t y, GprPixelRow& row) const;

  // The span lies inside the bounds, and its coverage scales the shape. `color` has all channels of this layer. An area
  // may share its edges with others.
  void CompositeColorSpan(const GprSpan& span, const double* color, const GprTransparency& transparency,
                          GprBlendFunction& blend, bool isArea);
  // Only what the source has painted; `row` is working storage.
  void CompositeLayerSpan(const GprSpan& span, const GprLayer& source, GprRowConverter* converter,
                          const GprTransparency& transparency, GprBlendFunction& blend, bool isArea, GprPixelRow& row);

  // For layers of images and their masks: both have the same bounds, and all their pixels are painted. The first
  // component of the mask counts. A stencil hides where that is 1, a soft mask where it is 0.
  void ApplyStencilMask(const GprLayer& mask);
  // With a matte, of as many components as this layer has, the colours are freed of it.
  void ApplySoftMask(const GprLayer& mask, bool intoShape, std::span<const double> matte);
  // Where this stencil paints, as a region.
  void StencilToScanlines(GprScanlines& out) const;

  // These two make an isolated group a soft mask, whose values lie in its shapes or its opacities. For a luminosity
  // mask it is laid over an opaque colour, given by its process components.
  void FoldAlpha(const Transfer& transfer, bool intoShape);
  void MakeLuminosityMask(std::span<const double> behind, const Transfer& transfer, bool intoShape);

 private:
  struct Source;
  std::int64_t IndexOf(std::int32_t x, std::int32_t y) const {
    return std::int64_t{y - bounds_.y0} * bounds_.GetWidth() + (x - bounds_.x0);
  }
  void Widen(std::int32_t x0, std::int32_t x1, std::int32_t y, bool setValues);
  void MakeBlank(std::int32_t x0, std::int32_t x1, std::int32_t y);
  void TakeBackdropAlphas(std::int32_t x0, std::int32_t x1, std::int32_t y);
  void CompositeSpan(const GprSpan& span, const Source& source, const GprTransparency& transparency,
                     GprBlendFunction& blend);
  void CompositePixels(const GprSpan& span, const Source& source, GprBlendFunction& blend);
  // A later object has taken the place of what covered parts of these pixels.
  void ForgetEdges(std::int32_t x0, std::int32_t x1, std::int32_t y) {
    if (!edgeCovers_.empty()) std::fill_n(edgeCovers_.begin() + IndexOf(x0, y), x1 - x0, 0);
  }
  template <class N>
  bool MeetsEdges(N channels, std::int64_t index, const double* color, double cover);
  template <class F>
  void MakeMask(const Transfer& transfer, bool intoShape, F valueOf);

  GIntRect bounds_;
  GprLayerInfo info_;
  std::int32_t channelCount_;
  GprPlanePool& pool_;
  GprPlanePool::Plane colors_, shapes_, opacities_;
  GprPlanePool::Plane backdropAlphas_;  // of the backdrop together with all that lies behind that
  // Opaque areas that meet inside a pixel cover it together, such as the steps of a gradient: how much of each pixel
  // their edges have covered so far, and their mean colour. Without these, what lies behind would shine through.
  std::vector<std::uint8_t> edgeCovers_;
  GprPlanePool::Plane edgeColors_;
  std::vector<Extent> painted_;
  std::vector<double> blankColor_;
};
