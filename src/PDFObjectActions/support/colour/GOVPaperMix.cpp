#include "PDFObjectActions/support/colour/GOVPaperMix.h"

#include <algorithm>

#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"

namespace {

bool IsInk(const GOColorSpaceResource& space) {
  return space.GetFamily() == GOColorSpaceResource::kSeparation || space.GetFamily() == GOColorSpaceResource::kDeviceN;
}

class PaperMix final : public GOComputedFunction {
 public:
  PaperMix(const GOColorSpaceRef& space, double opacity, const GOColor& ground)
      : GOComputedFunction(GORangesOfSpace(*space), GORangesOfSpace(*space)), opacity_(opacity) {
    if (!ground.HasColorSpace()) {
      if (const auto white = space->CreateWhiteValue()) white->GetComponents(ground_);
      return;
    }
    std::unique_ptr<GOColor> shown = ground.CreateConvertedColor();
    if (!shown || !shown->GetValue()) return;
    if (!shown->GetColorSpace()->IsEqual(*space)) {  // no tint of an ink looks like another color
      shown =
          IsInk(*space) ? nullptr : GOConvertColorSimple(*shown, space, GOColorUse::kOther, true, false, kGONoIntent);
    }
    if (shown && shown->GetValue()) shown->GetValue()->GetComponents(ground_);
  }

  bool HasGround() const { return ground_.GetCount() > 0 && ground_.GetCount() == GetInputCount(); }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    out = ground_;
    for (std::int32_t i = 0; i < std::min(in.GetCount(), out.GetCount()); ++i) {
      const GOColorRange range{GetDomain()[2 * i], GetDomain()[2 * i + 1]};
      out[i] += opacity_ * (range.Clamp(in[i]) - out[i]);
    }
  }

 private:
  double opacity_;
  GTable<double> ground_;
};

}  // namespace

bool GOVMixWithPaper(GOColor& color, double opacity, const GOColor& ground) {
  if (color.GetColorSpace()->GetFamily() == GOColorSpaceResource::kShadingPattern) return false;
  std::unique_ptr<GOColor> painted =
      color.GetColorSpace()->IsNonPattern() ? color.CreateConvertedColor() : std::make_unique<GOColor>(color);
  const auto getBase = [&] {
    return painted && painted->GetValue() ? painted->GetColorSpace()->GetUltimateBaseSpace() : nullptr;
  };
  GOColorSpaceRef base = getBase();
  if (base && ground.HasColorSpace() && base->GetComponentCount() == 1 && !IsInk(*base)) {
    // Gray takes on the hue of its ground.
    painted = GOConvertColorSimple(*painted, ground.GetColorSpace()->GetUltimateBaseSpace(), GOColorUse::kOther, true,
                                   false, kGONoIntent);
    base = getBase();
  }
  if (!base) return false;
  const PaperMix mix(base, opacity, ground);
  const GOColor mixed = mix.HasGround() ? GORebuildColor(*painted, base, &mix) : GOColor();
  if (!mixed.HasColorSpace()) return false;
  color = mixed;
  return true;
}

GSharedObject<GOShadingResource> GOVMixWithPaper(const GOShadingResource& gradient, double opacity,
                                                 const GOColor& ground) {
  const GOColorSpaceRef space = gradient.GetColorSpace(), base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base) return {};
  const PaperMix mix(base, opacity, ground);
  return mix.HasGround() ? GORebuildShading(gradient, base, &mix) : nullptr;
}

bool GOVMixWithPaper(GOImageInterface& picture, double opacity, const GOColor& ground) {
  const GOColorSpaceRef space = picture.IsImageMask() ? nullptr : picture.GetColorSpace();
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base) return false;
  const PaperMix mix(base, opacity, ground);
  return mix.HasGround() && GOVSamples::ApplyFunction(picture, mix, base);
}
