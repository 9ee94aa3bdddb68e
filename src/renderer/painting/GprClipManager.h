#pragma once

#include <vector>

#include "PDFObjectLayer/state/GOClippingObject.h"
#include "renderer/coverage/GprScanlines.h"

struct GprRendering;

// The clips of one content at one place on the device. Objects that follow each other mostly have the same clip, or one
// that begins like the last, so it keeps the regions on the way to the last one.
class GprClipManager {
 public:
  // `outer` is what the contents around this one let through.
  GprClipManager(GprRendering& rendering, GprScanlinesRef outer, const GMatrix& toDevice)
      : rendering_(rendering), outer_(std::move(outer)), toDevice_(toDevice) {}

  // What an element with this clip, which may be none, can paint. The reference holds until the next call.
  const GprScanlinesRef& GetClipForObject(const GOClipRef& clip);

 private:
  struct Step {
    std::int32_t memberCount;  // of lastClip_
    GprScanlinesRef region;
  };
  std::int32_t CountCommonMembers(const GOClippingObject& clip) const;
  GprScanlinesRef Narrow(const GprScanlinesRef& region, const GOClippingObject& clip, std::int32_t depth);
  void Analyze(const GOClippingObject& clip, const GIntRect& bounds, std::int32_t depth, GprScanlines& out);

  GprRendering& rendering_;
  const GprScanlinesRef outer_;
  const GMatrix toDevice_;
  GOClipRef lastClip_;
  std::vector<Step> steps_;
};

// The part of a region inside another; the first itself where it lies wholly inside.
GprScanlinesRef GprNarrowRegion(const GprScanlinesRef& region, const GprScanlines& by);
GprScanlinesRef GprMakeRectRegion(const GIntRect& rect);
