#include "PDFObjectActions/support/colour/GOVPaperMix.h"

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"

namespace {

class PaperMix final : public GOComputedFunction {
 public:
  PaperMix(const GOColorSpaceResource& space, double opacity)
      : GOComputedFunction(GORangesOfSpace(space), GORangesOfSpace(space)), opacity_(opacity) {
    if (const auto white = space.CreateWhiteValue()) white->GetComponents(white_);
  }

  bool HasWhite() const { return white_.GetCount() > 0 && white_.GetCount() == GetInputCount(); }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    out = white_;
    for (std::int32_t i = 0; i < std::min(in.GetCount(), out.GetCount()); ++i) {
      const GOColorRange range{GetDomain()[2 * i], GetDomain()[2 * i + 1]};
      out[i] += opacity_ * (range.Clamp(in[i]) - out[i]);
    }
  }

 private:
  double opacity_;
  GTable<double> white_;
};

}  // namespace

bool GOVMixWithPaper(GOColor& color, double opacity) {
  if (color.GetColorSpace()->GetFamily() == GOColorSpaceResource::kShadingPattern) return false;
  const std::unique_ptr<GOColor> painted =
      color.GetColorSpace()->IsNonPattern() ? color.CreateConvertedColor() : std::make_unique<GOColor>(color);
  const GOColorSpaceRef base =
      painted && painted->GetValue() ? painted->GetColorSpace()->GetUltimateBaseSpace() : nullptr;
  if (!base) return false;
  const PaperMix mix(*base, opacity);
  const GOColor mixed = mix.HasWhite() ? GORebuildColor(*painted, base, &mix) : GOColor();
  if (!mixed.HasColorSpace()) return false;
  color = mixed;
  return true;
}

GSharedObject<GOShadingResource> GOVMixWithPaper(const GOShadingResource& gradient, double opacity) {
  const GOColorSpaceRef space = gradient.GetColorSpace(), base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base) return {};
  const PaperMix mix(*base, opacity);
  return mix.HasWhite() ? GORebuildShading(gradient, base, &mix) : nullptr;
}

bool GOVMixWithPaper(GOImageInterface& picture, double opacity) {
  const GOColorSpaceRef space = picture.IsImageMask() ? nullptr : picture.GetColorSpace();
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base) return false;
  const PaperMix mix(*base, opacity);
  return mix.HasWhite() && GOVSamples::ApplyFunction(picture, mix, base);
}
