/*
 * Replaces transparency by opaque colours that look the same on a known ground, or on white paper
 * where there is none. PaperMix is the function at the core: colours, gradients and pictures are
 * rebuilt through it in a space that FindMixSpace chooses, while two image filters mix pixel by
 * pixel, by a soft mask or by soft shades. GOVJointInks puts two colours with spot inks into one
 * common space, so that they can be mixed ink by ink. GOVReadTile tells whether a tiling pattern
 * is opaque and whether its cells join without gaps.
 */
#include "PDFObjectActions/support/colour/GOVPaperMix.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectActions/support/colour/GOProcessDeviceN.h"
#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"
#include "PDFObjectActions/support/images/GOVMaskSamples.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOColorantRemap.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "renderer/GprBudget.h"
#include "renderer/coverage/GprOutline.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/coverage/GprScanlines.h"

namespace {

bool IsInk(const GOColorSpaceResource& space) {
  return space.GetFamily() == GOColorSpaceResource::kSeparation || space.GetFamily() == GOColorSpaceResource::kDeviceN;
}

// The color on its plates; without a space where it has none, as RGB but for white.
GOColor Separate(const GOColor& color) {
  const std::unique_ptr<GOColor> painted =
      color.HasColorSpace() && color.GetColorSpace()->IsNonPattern() ? color.CreateConvertedColor() : nullptr;
  if (!painted || !painted->GetValue()) return {};
  const GOColorSpaceResource& space = *painted->GetColorSpace();
  if (IsInk(space)) return GOColorantNames::GetKinds(space) & (kGOAllColorant | kGONoneColorant) ? GOColor() : *painted;
  if (IsWhiteColor(*painted)) return GOColor::CMYK(0, 0, 0, 0);
  const std::int32_t family = GOColorSpaceProcessFamily(&space);
  if (family != kGCGray && family != kGCCMYK) return {};
  const std::unique_ptr<GOColor> process =
      GOConvertColorSimple(*painted, GOSharedDeviceCMYKSpace(), GOColorUse::kOther, true, false, kGONoIntent);
  return process ? *process : GOColor();
}

// The tint of each of these inks, which are 0 where the color lacks them.
std::vector<double> FindTints(const GOColor& color, const GTable<GBuffer>& inks) {
  // Relies on the names coming in the order of the colour's components, as the position of a name
  // is used as the index of its tint.
  const GTable<GBuffer> own = GOColorantNames::GetAll(*color.GetColorSpace());
  std::vector<double> tints;
  for (const GBuffer& ink : inks) {
    const std::int32_t at = own.Find(ink);
    tints.push_back(at < 0 ? 0 : color.View()[static_cast<std::size_t>(at)]);
  }
  return tints;
}

// Whether a gray space has it, too.
bool IsGray(const GOColor& color, const GOColorSpaceRef& gray) {
  constexpr double kRounding = 0.01;
  const auto convert = [](const GOColor& from, const GOColorSpaceRef& space) {
    return GOConvertColorSimple(from, space, GOColorUse::kOther, true, false, kGONoIntent);
  };
  // Sends the colour to gray and back. What has a hue returns without it and differs by more than
  // the rounding; if either conversion fails, the colour doesn't count as gray.
  const std::unique_ptr<GOColor> own = color.CreateConvertedColor();
  const std::unique_ptr<GOColor> there = own ? convert(*own, gray) : nullptr;
  const std::unique_ptr<GOColor> back = there ? convert(*there, own->GetColorSpace()) : nullptr;
  return back && std::ranges::equal(back->View(), own->View(),
                                    [](double a, double b) { return std::fabs(a - b) <= kRounding; });
}

// Gray takes on the hue of its ground, but not its ink. It goes into black ink there, which needs no profile.
GOColorSpaceRef GetHueSpace(const GOColor& ground) {
  const std::unique_ptr<GOColor> base = ground.CreateBaseColor();
  return base ? base->GetColorSpace() : nullptr;
}

// White that multiplies must leave CMYK beneath it as it is, which no way through RGB does.
bool NeedsInks(const GOColorSpaceRef& space, const GOColor& ground, bool multiplies) {
  // Paper without a colour needs no other space, and pictures in inks are mixed in their own.
  if (!ground.HasColorSpace() || IsInk(*space)) return false;
  if (space->GetComponentCount() == 1) return !IsGray(ground, space);
  return multiplies && space->GetComponentCount() == GORGBValue::kCount &&
         GOColorSpaceProcessFamily(ground.GetColorSpace().Get()) == kGCCMYK;
}

// The space in which colors mix with a ground. Where only that of the ground will do, `convert` takes them there. Null
// where it can't.
template <class F>
GOColorSpaceRef FindMixSpace(const GOColorSpaceRef& space, const GOColor& ground, bool multiplies, F&& convert) {
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base || !NeedsInks(base, ground, multiplies)) return base;
  // Lives until the function returns, so colour management is off while convert runs, but only for
  // gray.
  const auto off = base->GetComponentCount() == 1 ? std::make_unique<GOVColorManagementOff>() : nullptr;
  const GOColorSpaceRef inks = GetHueSpace(ground);
  return inks && convert(inks) ? inks : nullptr;
}

// A stencil mask has no colours of its own and gives null. Otherwise the picture itself may be
// converted here, so its space has to be read through the result and not from before the call.
GOColorSpaceRef FindMixSpace(GOImageInterface& picture, const GOColor& ground, bool multiplies) {
  return FindMixSpace(picture.IsImageMask() ? nullptr : picture.GetColorSpace(), ground, multiplies,
                      [&](const GOColorSpaceRef& inks) { return GOConvertImageToColorSpace(picture, inks); });
}

// A color of the press on an RGB photo must come out as itself when that is converted. Gray stays in black ink.
std::unique_ptr<GOColor> ConvertGround(const GOColor& ground, const GOColorSpaceRef& space) {
  GOConversionSettings settings = GOConversionSettings::For(GOColorUse::kOther);
  const GOColorSpaceRef base = ground.GetColorSpace()->GetUltimateBaseSpace();
  // Where gray is on either side, the simple way without the engine keeps it in black.
  if (!base || base->GetComponentCount() == 1 || space->GetComponentCount() == 1) settings.useEngine = false;
  return GOConvertColor(ground, space, settings);
}

// Maps a space onto itself, one component at a time, so it can serve as a function for colours,
// gradients and samples alike. If the ground can't be expressed in the space, ground_ stays empty;
// callers have to ask HasGround before they use the function, because Mix reads ground_ without a
// check.
class PaperMix final : public GOComputedFunction {
 public:
  PaperMix(const GOColorSpaceRef& space, double opacity, const GOColor& ground, bool multiplies = false)
      : GOComputedFunction(GORangesOfSpace(*space), GORangesOfSpace(*space)), opacity_(opacity) {
    if (multiplies) {
      if (const auto white = space->CreateWhiteValue()) white->GetComponents(white_);
      for (const double value : white_) {
        // Mix multiplies by taking white as 0 or 1 and black as its opposite. Returning before
        // ground_ is filled makes HasGround false.
        if (value != 0 && value != 1) return;  // Lab, where nothing can be multiplied
      }
      if (white_.IsEmpty()) return;
    }
    if (!ground.HasColorSpace()) {
      // No ground means bare paper, which is the white of this space.
      if (const auto white = space->CreateWhiteValue()) white->GetComponents(ground_);
      return;
    }
    std::unique_ptr<GOColor> shown = ground.CreateConvertedColor();
    if (!shown || !shown->GetValue()) return;
    // The ground is left null if the space is one of inks and the ground lies in another, and then
    // HasGround is false.
    if (!shown->GetColorSpace()->IsEqual(*space))  // no tint of an ink looks like another color
      shown = IsInk(*space) ? nullptr : ConvertGround(*shown, space);
    if (shown && shown->GetValue()) shown->GetValue()->GetComponents(ground_);
  }

  bool HasGround() const { return ground_.GetCount() > 0 && ground_.GetCount() == GetInputCount(); }
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    // Starts from the ground to get the right count; each component with an input is then
    // overwritten. Inputs are clamped first, as values outside the domain would give colours
    // outside the range.
    out = ground_;
    for (std::int32_t i = 0; i < std::min(in.GetCount(), out.GetCount()); ++i) {
      const GOColorRange range{GetDomain()[2 * i], GetDomain()[2 * i + 1]};
      out[i] = Mix(i, range.Clamp(in[i]), opacity_);
    }
  }
  // Without multiplying, value 0.2 at opacity 0.5 on a ground of 1 gives 0.6. When it multiplies,
  // opacity 1 leaves the value alone and 0 applies the ground in full: in CMYK, value 0.2 and
  // ground 0.3 give 1 + 0.7 * (0.2 - 1) = 0.44, which is 1 - 0.8 * 0.7.
  double Mix(std::int32_t component, double value, double opacity) const {
    const double ground = ground_[component];
    if (white_.IsEmpty()) return ground + opacity * (value - ground);
    // It nears black, by as much as the ground differs from white.
    const double black = 1 - white_[component], kept = 1 - (1 - opacity) * std::fabs(ground - white_[component]);
    return black + kept * (value - black);
  }

 private:
  double opacity_;
  GTable<double> ground_;
  GTable<double> white_;  // where it multiplies
};

// Fades each pixel to white by the mask's sample at the same place, so that the mask can be
// dropped afterwards. It holds only a reference to the samples, which have to stay alive as long
// as rows are read.
class MaskedPixels final : public GOImageChainingFilter {
 public:
  explicit MaskedPixels(const GOVMaskSamples& mask) : mask_(mask) {}

  void SetSource(std::unique_ptr<GOImageFilter> upstream) override {
    GOImageChainingFilter::SetSource(std::move(upstream));
    // The space is known only once the source is set. Without a white that fits the components the
    // filter passes everything through.
    if (const auto white = GetColorSpace()->CreateWhiteValue()) white->GetComponents(white_);
    if (white_.GetCount() != GetComponentCount()) white_.Clear();
  }
  // A picture of 1 bit per component couldn't hold the shades between its colours and white.
  std::int32_t GetBitsPerComponent() const override { return std::max(GetUpstream().GetBitsPerComponent(), 8); }
  bool IsPassThrough() const override { return white_.IsEmpty(); }
  // The result depends on where a pixel lies, so one entry of a palette can't stand for all pixels
  // that use it.
  bool CanFilterPalette() const override { return false; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override {
    if (!GetUpstream().ReadRow(values, count)) return false;
    const GOImageSize size = GetSize();
    const std::int32_t components = white_.GetCount();
    // A call may bring any number of pixels, so the position is counted on in pixel_ from call to
    // call and not taken from the start of a row.
    for (std::int32_t at = 0; at + components <= values.GetCount(); at += components, ++pixel_) {
      // Takes the nearest sample to the upper left: in a picture 100 pixels wide with a mask of
      // 50, column 31 reads sample 31 * 50 / 100 = 15. The 64 bits leave room for the products.
      const std::int64_t x = pixel_ % size.width * mask_.size.width / size.width,
                         y = pixel_ / size.width * mask_.size.height / size.height;
      const double opacity = mask_.shown[std::size_t(y * mask_.size.width + x)] / 255.0;
      for (std::int32_t i = 0; i < components; ++i) values[at + i] = white_[i] + opacity * (values[at + i] - white_[i]);
    }
    return true;
  }
  void Rewind() override {
    GOImageChainingFilter::Rewind();
    pixel_ = 0;
  }

 private:
  const GOVMaskSamples& mask_;
  GTable<double> white_;
  std::int64_t pixel_ = 0;
};

// Where a shadow is seen, in pixels.
GprScanlines FindSeen(const GOVSoftShade& shade, const GMatrix& toPixels, const GOImageSize& size) {
  const GIntRect all{0, 0, size.width, size.height};
  GprBudget budget;
  GprRasterizer rasterizer(budget);
  GprOutline outline;
  GprScanlines seen, part, both;
  // Starts with the whole square of the shade and then only takes away: each clip is intersected
  // with what is left, and the swap makes that the input of the next round.
  GprRectToScanlines({0, 0, 1, 1}, shade.place.Then(toPixels), all, rasterizer, seen);
  for (const GOClipRef& group : shade.clips) {
    for (const GOClipRef& clip : GOVGetClips(group)) {
      if (const auto* const path = dynamic_cast<const GOClipPath*>(clip.Get())) {
        const GMatrix matrix = path->GetMatrix().Then(toPixels);
        outline.Reset(GprLargestScale(matrix));
        path->ForEachSegments([&](const GPathData& segments) { outline.AppendPath(segments); });
        const GprFillRule rule = path->GetFillMode() == kGOEvenOdd ? GprFillRule::kEvenOdd : GprFillRule::kNonZero;
        GprFillOutline(outline, matrix, rule, all, rasterizer, part);
      } else {
        // A clip that isn't a path counts with its bounding box, which may leave more than it
        // shows.
        GprRectToScanlines(clip->GetBounds(kGOContentSpace), toPixels, all, rasterizer, part);
      }
      GprIntersectScanlines(seen, part, both);
      std::swap(seen, both);
    }
  }
  return seen;
}

// Paints soft shades into a picture and enlarges it on the way: each source pixel becomes
// parts.width by parts.height pixels, so that a shade can be finer than the picture. Rows have to
// be read from top to bottom, because one source row is kept for several rows of the result. The
// layers refer to their shades, which must outlive the filter.
class ShadedPixels final : public GOImageChainingFilter {
 public:
  struct Layer {
    const GOVSoftShade& shade;
    PaperMix mix;
    GMatrix toShade;    // from the unit square of the picture
    GprScanlines seen;  // in its pixels
  };
  ShadedPixels(std::vector<Layer> layers, const GOImageSize& parts) : layers_(std::move(layers)), parts_(parts) {}

  GOImageSize GetSize() const override {
    const GOImageSize size = GetUpstream().GetSize();
    return {size.width * parts_.width, size.height * parts_.height};
  }
  std::int32_t GetBitsPerComponent() const override { return std::max(GetUpstream().GetBitsPerComponent(), 8); }
  bool IsPassThrough() const override { return false; }
  bool CanFilterPalette() const override { return false; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override {
    values.SetCount(0);
    const GOImageSize size = GetSize();
    const std::int32_t components = GetComponentCount();
    // A call may end in the middle of a row. The next one goes on in row_, which is computed anew
    // only when x is 0.
    while (count > 0 && pixel_ < size.GetPixelCount()) {
      const auto x = static_cast<std::int32_t>(pixel_ % size.width), pixels = std::min(count, size.width - x);
      if (x == 0 && !ShadeRow(static_cast<std::int32_t>(pixel_ / size.width), size)) break;
      values.AppendArray(&row_[x * components], pixels * components);
      pixel_ += pixels;
      count -= pixels;
    }
    return !values.IsEmpty();
  }
  void Rewind() override {
    GOImageChainingFilter::Rewind();
    pixel_ = 0;
  }

 private:
  bool ShadeRow(std::int32_t y, const GOImageSize& size) {
    // The source is read once for parts_.height rows; those in between repeat source_ and differ
    // only by the shades.
    if (y % parts_.height == 0 && !ReadSource()) return false;
    const std::int32_t components = GetComponentCount();
    row_.SetCount(size.width * components);
    // Repeats each source pixel sideways. With 3 components and 2 parts, i = 10 is component 1 of
    // pixel 3, which comes from source pixel 1, at index 4.
    for (std::int32_t i = 0; i < row_.GetCount(); ++i)
      row_[i] = source_[i / components / parts_.width * components + i % components];
    for (const Layer& layer : layers_) {
      // One pixel more, or a light line could show beside the card that covers the rest.
      seen_.assign(size.width, false);
      layer.seen.ForEachSpan({0, y - 1, size.width, y + 2}, [&](const GprSpan& span) {
        std::fill(seen_.begin() + std::max(span.x0 - 1, 0), seen_.begin() + std::min(span.x1 + 1, size.width), true);
      });
      for (std::int32_t x = 0; x < size.width; ++x) {
        // Outside its outline a shade is skipped, unless it goes on: then the clamped place below
        // repeats the value at its edge.
        if (!seen_[x] && !layer.shade.goesOn) continue;
        // The centre of the pixel in the unit square, where y points up while rows count down. The
        // first pixel of 100 by 50 lies at 0.005, 0.99.
        GPoint place{(x + 0.5) / size.width, 1 - (y + 0.5) / size.height};
        place.Transform(layer.toShade);
        if (layer.shade.goesOn) place = {std::clamp(place.x, 0.0, 1.0), std::clamp(place.y, 0.0, 1.0)};
        const double shown = layer.shade.opacity * layer.shade.mask->GetAt(place);
        double* const pixel = &row_[x * components];
        // The pixel is the value and the shade the ground, so the opacity passed is what the shade
        // leaves: 1 keeps the pixel, 0 gives the shade in full, or multiplied in full.
        for (std::int32_t i = 0; i < components; ++i) pixel[i] = layer.mix.Mix(i, pixel[i], 1 - shown);
      }
    }
    return true;
  }

  bool ReadSource() {
    const std::int32_t width = GetUpstream().GetSize().width, needed = width * GetComponentCount();
    source_.SetCount(0);
    // The source may hand out less than was asked for, so parts are collected until the row is
    // complete.
    for (GTable<double> part; source_.GetCount() < needed; source_.AppendTable(part)) {
      if (!GetUpstream().ReadRow(part, width - source_.GetCount() / GetComponentCount())) return false;
    }
    return true;
  }

  std::vector<Layer> layers_;
  GOImageSize parts_;
  GTable<double> source_, row_;
  std::vector<char> seen_;
  std::int64_t pixel_ = 0;
};

// Cuts out what doesn't show, but for a rim: viewers that shrink a picture would lose lines of a pixel. Null where all
// of it stays.
GSharedObject<GOImageResource> CreateStencil(const GOVMaskSamples& mask, const GADoc& doc) {
  constexpr std::int32_t kRim = 2;
  const std::int32_t width = mask.size.width, height = mask.size.height;
  const auto widen = [&](const std::vector<std::uint8_t>& shown, std::int32_t right, std::int32_t down) {
    std::vector<std::uint8_t> wide(shown.size());
    for (std::int32_t y = 0; y < height; ++y) {
      for (std::int32_t x = 0; x < width; ++x) {
        for (std::int32_t i = -kRim; i <= kRim; ++i) {
          const std::int32_t column = std::clamp(x + i * right, 0, width - 1),
                             row = std::clamp(y + i * down, 0, height - 1);
          // Joins the samples by their bits, as only zero or not matters later. Columns and rows
          // beyond the border are clamped to it.
          wide[std::size_t(y) * width + x] |= shown[std::size_t(row) * width + column];
        }
      }
    }
    return wide;
  };
  // Widening first sideways and then down gives a square: a single sample that shows keeps 5 by 5
  // of them.
  const std::vector<std::uint8_t> stays = widen(widen(mask.shown, 1, 0), 0, 1);
  if (std::ranges::count(stays, 0) == 0) return {};
  GBuffer samples;
  GMemoryOutStream out(samples);
  GBitWriter bits(out);
  for (std::size_t i = 0; i < stays.size(); ++i) {
    // In a stencil that masks a picture a 1 cuts out and a 0 paints. Rows are padded to whole
    // bytes, as PDF expects of image data.
    bits.PutBits(stays[i] == 0, 1);
    if ((i + 1) % width == 0) bits.AlignToByte();
  }
  bits.Finish();
  const GADict dict(doc);
  dict.Put("Type"_name, GAName(doc, "XObject"_name));
  dict.Put("Subtype"_name, GAName(doc, "Image"_name));
  GADictSetBool(dict, "ImageMask"_name, true);
  GMemoryInStream in(samples);
  const auto stencil = GOObjectFactory::GetInstance()->CreateXObjectResource<GOImageResource>(
      GAStream(doc, dict, in, {GAFlateFilterImp::Create()}));
  // The dictionary above has neither width, height nor depth, so these have to be set before the
  // stencil can be used.
  stencil->SetSize(mask.size);
  stencil->SetBitsPerComponent(1);
  return stencil;
}

// Lines and figures leave some of it bare.
bool FillsItsBox(GOElement& part) {
  const GOPath* const path = GOVPaints(part).GetPath();
  // Pictures, gradients and other parts that aren't paths count as full boxes, but letters don't.
  if (!path) return !part.IsKind(GOObjectKind::kText);
  const std::vector<GPoint> corners = path->IsFilled() ? GOVGetCorners(*path) : std::vector<GPoint>();
  // Only a filled path with four corners and upright sides is as large as its bounding box; a
  // tilted one leaves the corners of it bare.
  return corners.size() == 4 && GOVHasUprightSides(corners, part.GetMatrix());
}

// Whether boxes leave nothing of an area bare that is wider than an edge.
bool IsFilled(const GRect& area, std::span<const GRect> boxes, double edge) {
  if (area.GetWidth() <= edge || area.GetHeight() <= edge) return true;
  if (boxes.empty()) return false;
  const GRect& box = boxes.front();
  // The clamping handles boxes that lie beside the area: left and right then coincide, and one of
  // the side strips is the whole area.
  const double left = std::clamp(box.x0, area.x0, area.x1), right = std::clamp(box.x1, area.x0, area.x1);
  const auto isFilled = [&](const GRect& part) { return IsFilled(part, boxes.subspan(1), edge); };
  return isFilled({area.x0, area.y0, left, area.y1}) && isFilled({right, area.y0, area.x1, area.y1}) &&
         isFilled({left, area.y0, right, std::min(box.y0, area.y1)}) &&
         isFilled({left, std::max(box.y1, area.y0), right, area.y1});
}

}  // namespace

bool GOVMixWithPaper(GOColor& color, double opacity, const GOColor& ground, bool multiplies) {
  // Gradients have an overload of their own, which rebuilds the shading.
  if (color.GetColorSpace()->GetFamily() == GOColorSpaceResource::kShadingPattern) return false;
  std::unique_ptr<GOColor> painted =
      color.GetColorSpace()->IsNonPattern() ? color.CreateConvertedColor() : std::make_unique<GOColor>(color);
  // A function, because the base has to be found again after gray was converted to the space of
  // the ground.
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
  const PaperMix mix(base, opacity, ground, multiplies);
  const GOColor mixed = mix.HasGround() ? GORebuildColor(*painted, base, &mix) : GOColor();
  // The caller's colour is assigned only after everything has worked, so it is unchanged when the
  // answer is false.
  if (!mixed.HasColorSpace()) return false;
  color = mixed;
  return true;
}

GSharedObject<GOShadingResource> GOVMixWithPaper(const GOShadingResource& gradient, double opacity,
                                                 const GOColor& ground, bool multiplies) {
  // The gradient passed in isn't changed; where only the ground's space will do, a converted copy
  // is mixed in its place. Null tells that no mix was possible.
  GOShadingRef converted;
  const auto convert = [&](const GOColorSpaceRef& inks) {
    converted = GOConvertShadingToSpace(gradient, inks);
    return static_cast<bool>(converted);
  };
  const GOColorSpaceRef base = FindMixSpace(gradient.GetColorSpace(), ground, multiplies, convert);
  if (!base) return {};
  const PaperMix mix(base, opacity, ground, multiplies);
  return mix.HasGround() ? GORebuildShading(converted ? *converted : gradient, base, &mix) : nullptr;
}

bool GOVMixWithPaper(GOImageInterface& picture, double opacity, const GOColor& ground, bool multiplies) {
  const GOColorSpaceRef base = FindMixSpace(picture, ground, multiplies);
  if (!base) return false;
  const PaperMix mix(base, opacity, ground, multiplies);
  return mix.HasGround() && GOVSamples::ApplyFunction(picture, mix, base);
}

bool GOVMixWithPaperByMask(GOImage& picture) {
  const GSharedObject<GOXObjectResource> own = picture.GetImageResource().GetSoftMask();
  const auto* const mask = picture.IsSoftMasked() ? dynamic_cast<const GOImageResource*>(own.Get()) : nullptr;
  if (!mask) return false;
  const GOVMaskSamples samples(*mask);
  const GOImageSize size = picture.GetImageResource().GetSize();
  // Mixing keeps the size of the picture, so a finer mask would lose detail. One with nothing but
  // 0 and 255 has no shades that would need mixing.
  if (samples.shown.empty() || samples.size.width > size.width || samples.size.height > size.height ||
      std::ranges::all_of(samples.shown, [](std::uint8_t value) { return value == 0 || value == 255; }))
    return false;
  GOVSamples::Unblend(picture);
  if (!picture.ApplyFilter(std::make_unique<MaskedPixels>(samples))) return false;
  // The opacity is in the pixels now, and with the mask still on it would be applied twice.
  picture.DisableMasking();
  // White must not cover what touches the picture, such as the line of a table.
  if (const auto stencil = CreateStencil(samples, GOVSamples::GetDocument(picture))) picture.SetStencilMask(*stencil);
  return true;
}

bool GOVMixWithShades(GOImage& picture, std::span<const GOVSoftShade* const> shades, const GOImageSize& parts,
                      const GMatrix& toPage) {
  GOColorSpaceRef base;
  // Each round may convert the picture, so base has to be the result of the last one, which is the
  // space the picture is in when the layers are made.
  for (const GOVSoftShade* const shade : shades) {  // only the first one with a hue changes it
    base = FindMixSpace(picture, shade->color, false);
    if (!base) return false;
  }
  const GOImageSize old = picture.GetSize(), size{old.width * parts.width, old.height * parts.height};
  // From the unit square to pixels, turned upside down: y = 1 goes to row 0 and y = 0 to the
  // height.
  const GMatrix toPixels{double(size.width), 0, 0, -double(size.height), 0, double(size.height)};
  std::vector<ShadedPixels::Layer> layers;
  for (const GOVSoftShade* const shade : shades) {
    // From the shade's coordinates over the page into the unit square of the picture. FindSeen
    // follows it on to pixels, while toShade is the way back, from a pixel to its place in the
    // mask.
    const GMatrix toPicture = shade->toPage.Then(picture.GetMatrix().Then(toPage).GetInverse());
    layers.push_back({*shade, PaperMix(base, 1, shade->color, shade->multiplies),
                      shade->place.Then(toPicture).GetInverse(), FindSeen(*shade, toPicture.Then(toPixels), size)});
    if (!layers.back().mix.HasGround()) return false;
  }
  return picture.ApplyFilter(std::make_unique<ShadedPixels>(std::move(layers), parts));
}

// Both colours are rewritten in one space that has the inks of either. With a ground of a spot ink
// at 1 and a colour of 0 0 0 0.5 in CMYK, the space holds the spot ink and black, the ground
// becomes 1 0 and the colour 0 0.5. If either can't be separated, or no spot ink is in play, both
// stay as they were.
void GOVJointInks::Join(GOColor& color, GOColor& ground) {
  GOColor parts[] = {Separate(ground), Separate(color)};
  const auto hasSpot = [](const GOColor& part) { return GOColorantNames::HasSpot(*part.GetColorSpace()); };
  // The first test also protects the second, which looks into the colour spaces without asking for
  // null.
  if (!std::ranges::all_of(parts, &GOColor::HasColorSpace) || std::ranges::none_of(parts, hasSpot)) return;
  GOColorantComponents inks;
  for (GOColor& part : parts) {
    if (!IsInk(*part.GetColorSpace())) {
      if (!process_) process_ = GOProcessCMYKDeviceNSpace(GOContextStack::GetCurrentDocument()->GetGADocRef());
      // The four values stay and only get names, so that process and spot inks can be gathered in
      // the same way.
      part.SetColorSpace(process_);
    }
    for (std::size_t i = 0; i < part.View().size(); ++i) {
      // Inks at 0 are left out, which keeps the joint space small. The ground comes first, and so
      // do its inks.
      if (part.View()[i] > 0) GOAddColorantComponents(inks, part.GetColorSpace(), static_cast<std::int32_t>(i), false);
    }
  }
  GTable<GBuffer> names;
  for (const GOColorantComponent& ink : inks) names.Append(ink.name);
  // One that has all of them already is no second definition of its inks.
  const auto hasAll = [&](const GOColor& part) {
    const GTable<GBuffer> own = GOColorantNames::GetAll(*part.GetColorSpace());
    return std::ranges::all_of(names, [&](const GBuffer& name) { return own.Find(name) >= 0; });
  };
  const GOColor* const whole = std::ranges::find_if(parts, hasAll);
  const GOColorSpaceRef joint = whole != std::end(parts) ? whole->GetColorSpace() : FindSpace(inks);
  // The process inks alone hold all that is used, as when the spot ink has a tint of 0, so no
  // joint space is needed.
  if (joint == process_) return;
  names = GOColorantNames::GetAll(*joint);
  ground = GOColor(joint, FindTints(parts[0], names));
  color = GOColor(joint, FindTints(parts[1], names));
}

// Each page may define the same inks anew.
GOColorSpaceRef GOVJointInks::FindSpace(const GOColorantComponents& inks) {
  const auto isSame = [](const GOColorantComponent& one, const GOColorantComponent& other) {
    return one.name == other.name && one.index == other.index && one.space->IsEqual(*other.space);
  };
  for (const auto& [known, space] : spaces_) {
    // The inks have to agree in number and order, too, as the tints of a colour follow that order.
    if (std::ranges::equal(known, inks, isSame)) return space;
  }
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  // Remembered with its inks, so that later colours with the same ones get the same space instead
  // of another definition.
  return spaces_.emplace_back(inks, GOCreateCombinedColorSpace(doc, inks, GOSharedDeviceCMYKSpace(), false)).second;
}

// An empty result stands for patterns whose cell can't be taken as opaque: uncoloured ones, empty
// ones, and those with anything transparent or another tiling inside. The second value is true if
// the steps leave no gap between cells and the boxes of the content fill the cell.
GOVTile GOVReadTile(GOTilingColorSpace& pattern) {
  constexpr double kEdge = 2;             // browsers leave that much between cells of which one shows
  constexpr std::size_t kMostFilled = 9;  // browsers continue a picture by strips on its sides and by corners
  if (!pattern.IsColored()) return {};
  GOVCollectGroup content(GOVKinds::kFormContent | GOVKinds::kTilingPatternContent);
  pattern.Accept(content);
  const auto isOpaque = [](GOElement* part) {
    const auto* const image = dynamic_cast<const GOImage*>(part);
    const auto isTile = [](const GOColor& inner, GOVSide) { return inner.GetColorSpace()->As<GOTilingColorSpace>(); };
    return part->GetFillAlpha() == 1 && part->GetStrokeAlpha() == 1 && !part->GetSoftMask() &&
           !GOVBlendsWithBackground(*part) && !(image && image->IsSoftMasked()) && !GOVPaints(*part).AnyColor(isTile);
  };
  if (content.elements.empty() || !std::ranges::all_of(content.elements, isOpaque) ||
      !std::ranges::all_of(content.forms, isOpaque))
    return {};
  std::vector<GRect> filled;
  for (GOElement* const part : content.elements) {
    // The limit also bounds the work of IsFilled, which grows fourfold with each box.
    if (filled.size() < kMostFilled && FillsItsBox(*part)) filled.push_back(part->GetBoundingBox(kGOContentSpace));
  }
  const GRect cell = pattern.GetBBox();
  // Small cells get a smaller tolerance: one of 10 by 30 has an edge of 1, not 2, or a visible gap
  // could pass for filled.
  const double edge = std::min({kEdge, cell.GetWidth() / 10, cell.GetHeight() / 10});
  // Steps may be negative, so their size is compared with that of the cell.
  return {true, std::fabs(pattern.GetXStep()) <= cell.GetWidth() + edge &&
                    std::fabs(pattern.GetYStep()) <= cell.GetHeight() + edge && IsFilled(cell, filled, edge)};
}
