/*
 * Keeps the pictures that shadows are painted into, so that shadows cast later beneath them can
 * still be mixed in. Add notes a new cast with each earlier picture that lies above and meets it;
 * Finish does the mixing, but only when a picture is asked for or its content ends. GetBeneath
 * gives the shades that a cast has to reckon with itself. The free functions choose how finely a
 * picture is divided and make pictures from a plain color or a gradient.
 */
#include "PDFObjectActions/fixes/transparency/GOVCastShadows.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/images/GOVMaskSamples.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

// Whether the clip shows all four corners of the box. The box is shrunk a little first, so that an
// edge right on the border of the clip does not fail through rounding.
bool Holds(const GOClippingObject& clip, const GRect& box) {
  const GRect inner = GOVBoxTests::Grow(box, -GOVBoxTests::kBoxRounding);
  const auto shows = [&](double x, double y) {
    GQuad point;
    GQuad::FromRect(point, {x, y, x, y});
    return GOClippingObject::IntersectsClipArea(point, &clip);
  };
  return shows(inner.x0, inner.y0) && shows(inner.x1, inner.y0) && shows(inner.x0, inner.y1) &&
         shows(inner.x1, inner.y1);
}

void AppendSamples(std::span<const double> color, GBuffer& samples) {
  // Rounds to the nearest step: 0.5 becomes 128 and 1 becomes 255. Values out of range are
  // clamped, as the cast to a byte would wrap them.
  for (const double value : color)
    samples.AppendByte(static_cast<std::uint8_t>(std::clamp(value, 0.0, 1.0) * 255 + 0.5));
}

std::unique_ptr<GOImage> CreatePicture(const GBuffer& samples, const GOImageSize& size, const GOColorSpaceRef& space) {
  GMemoryInStream in(samples);
  return GOImage::GOImageFromSamples(GOContextStack::GetCurrentDocument()->GetGADocRef(),
                                     {in, {GAFlateFilterImp::Create()}, size, space->GetComponentCount(), 8}, space);
}

}  // namespace

// Null for no part or one without a cast. The result points into the list of casts, so it must not
// be kept across Add.
const GOVCastShadows::Cast* GOVCastShadows::Finish(const GOElement* part) {
  const auto found = part ? std::ranges::find(casts_, part, &Cast::part) : casts_.end();
  if (found == casts_.end()) return nullptr;
  Finish(*found);
  return &*found;
}

void GOVCastShadows::Finish(Cast& cast) {
  std::vector<const GOVSoftShade*> shades;
  // The count goes on from where the last call stopped, so no shade is mixed in twice: with 2 of 5
  // painted, 3 follow. It moves before the mixing, so a mix that fails is not repeated.
  for (; cast.painted < cast.later.size(); ++cast.painted) shades.push_back(&casts_[cast.later[cast.painted]].shade);
  if (!shades.empty()) GOVMixWithShades(*cast.part, shades, {1, 1}, cast.shade.toPage);
}

std::vector<const GOVSoftShade*> GOVCastShadows::GetBeneath(const Cast& cast, const Cast* host) const {
  std::vector<const GOVSoftShade*> shades;
  // With a host, only casts after it count, and those in its own list are left out, because Finish
  // puts them into its picture. The host must be an element of the list, as its index comes from
  // its address.
  for (std::size_t i = host ? host - casts_.data() + 1 : 0; i < casts_.size(); ++i) {
    const Cast& other = casts_[i];
    // The search needs a sorted list, which Add keeps by appending ever larger indexes.
    const bool isShown = host && std::ranges::binary_search(host->later, i);
    if (!isShown && other.ground == cast.ground && GOVBoxTests::Meet(other.box, cast.box))
      shades.push_back(&other.shade);
  }
  return shades;
}

// Returns how many pixels the pictures above have, as a measure of the mixing to come: 200 by 100
// and 50 by 50 give 22500. The part must already stand in its content, since its index there is
// compared.
double GOVCastShadows::Add(Cast cast) {
  double pixels = 0;
  const GOContent& content = *cast.part->GetParent();
  for (Cast& other : casts_) {
    const bool isAbove = other.part && other.part->GetParent() == &content && other.ground == cast.ground &&
                         GOVBoxTests::Meet(other.box, cast.box) &&
                         content.IndexOfObject(*other.part) > content.IndexOfObject(*cast.part);
    if (!isAbove) continue;
    // This is the index that the new cast gets below, so it may be appended only after the loop.
    other.later.push_back(casts_.size());
    pixels += static_cast<double>(other.part->GetSize().GetPixelCount());
  }
  casts_.push_back(std::move(cast));
  return pixels;
}

std::vector<GOImage*> GOVCastShadows::GetParts(const GOContent& content, const std::vector<GOClipRef>& outline) {
  std::vector<GOImage*> parts;
  for (Cast& cast : casts_) {
    if (!cast.part || cast.isOnPanel || cast.part->GetParent() != &content) continue;
    // The box is kept in page space, so it goes back through the inverse to be tested against the
    // clips. An empty outline lets all pictures through.
    const GRect box = GRect(cast.box).Transform(cast.shade.toPage.GetInverse());
    if (!std::ranges::all_of(outline, [&](const GOClipRef& clip) { return Holds(*clip, box); })) continue;
    Finish(cast);
    parts.push_back(cast.part);
  }
  return parts;
}

void GOVCastShadows::End(const GOContent& content) {
  for (Cast& cast : casts_) {
    if (!cast.part || cast.part->GetParent() != &content) continue;
    // A failure in one picture must not keep the others from being finished, nor its own pointer
    // from being reset.
    GTry([&] { Finish(cast); });
    cast.part = nullptr;  // it may be gone after this
  }
  // Casts from inner contents stay in the list without a part until the page ends, so their shades
  // still count in GetBeneath.
  if (content.IsKind(GOObjectKind::kPageContent)) casts_.clear();
}

// Tells into how many parts each pixel of the picture is to be divided, across and down, for the
// shade to look smooth in it.
GOImageSize GOVCountParts(const GOImage& picture, const GOVSoftShade& shade) {
  constexpr double kFine = 0.24, kCoarse = 0.48, kMost = 2500;  // in points; and in pixels
  constexpr double kSmooth = 16;                                // of 255, from one pixel to the next
  const auto getSide = [&](const GMatrix& place, bool isWidth) {
    const GMatrix matrix = place.Then(shade.toPage);
    return isWidth ? std::hypot(matrix.a, matrix.b) : std::hypot(matrix.c, matrix.d);
  };
  const GOImageSize size = picture.GetSize();
  const double step = shade.opacity * shade.mask->steepest;
  // Faint shades can do with larger pixels: a step of 4 allows 16 / 4 = 4 times the mask's pixel,
  // so 0.1 pt becomes 0.4. A step of 16 or more keeps the mask's size. The limits apply after
  // that.
  const double pixel = std::clamp(std::min(getSide(shade.place, true) / shade.mask->size.width,
                                           getSide(shade.place, false) / shade.mask->size.height) *
                                      std::max(1.0, kSmooth / std::max(step, 1.0)),
                                  kFine, kCoarse);
  const auto count = [&](bool isWidth, std::int32_t pixels) {
    // The 0.1 keeps a slight excess from costing a whole part: a pixel of 1 pt at 0.48 gives 2.08,
    // which is 2 parts and not 3.
    const double parts = std::ceil(getSide(picture.GetMatrix(), isWidth) / pixels / pixel - 0.1);
    // Holds the divided side to 2500 pixels: 1000 pixels get at most 2 parts. Above 2500 the limit
    // would be 0, so it is raised to 1.
    return static_cast<std::int32_t>(std::clamp(parts, 1.0, std::max(1.0, std::floor(kMost / pixels))));
  };
  return {count(true, size.width), count(false, size.height)};
}

std::unique_ptr<GOImage> GOVCreatePixel(const GOColor& color) {
  // Lab is refused because its components do not run from 0 to 1, which the samples assume.
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  if (!painted || !painted->GetValue() || painted->GetColorSpace()->GetFamily() == GOColorSpaceResource::kLab)
    return {};
  GBuffer samples;
  AppendSamples(painted->View(), samples);
  return CreatePicture(samples, {1, 1}, painted->GetColorSpace());
}

std::unique_ptr<GOImage> GOVPaintGradient(const GOElement& element, const GMatrix& matrix) {
  constexpr std::int32_t kSide = 250;
  GOCloneStrategyShallow strategy;
  // The search takes an element that it may change, so it gets a copy and the original stays
  // const.
  const std::unique_ptr<GOContentObject> copy = element.Clone(strategy);
  const std::optional<GOVPlacedGradient> gradient = GOVPlacedGradient::Find(static_cast<GOElement&>(*copy), kGOVFill);
  if (!gradient || gradient->shading->GetColorSpace()->GetFamily() == GOColorSpaceResource::kLab) return {};
  const GMatrix toGradient = matrix.Then(gradient->place.GetInverse());
  GBuffer samples;
  GTable<double> color;
  for (std::int32_t i = 0; i < kSide * kSide; ++i) {
    // Samples the middle of each pixel. Image rows run from the top while y runs upwards, so the
    // first point is (0.002, 0.998).
    GPoint point{(i % kSide + 0.5) / kSide, 1 - (i / kSide + 0.5) / kSide};
    // One point without a color gives up the whole picture, as there is no sample to stand for it.
    if (!gradient->shading->GetColorAt(point.Transform(toGradient), color, false)) return {};
    AppendSamples(color, samples);
  }
  std::unique_ptr<GOImage> picture = CreatePicture(samples, {kSide, kSide}, gradient->shading->GetColorSpace());
  picture->SetMatrix(matrix);
  return picture;
}
