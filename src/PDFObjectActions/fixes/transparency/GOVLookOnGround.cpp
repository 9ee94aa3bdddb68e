/*
 * Turns translucent elements opaque while they keep their look, by working the ground beneath them
 * into their own colors and pictures, or their color into a copy of that ground. Keep handles an
 * even opacity and tries its ways in a fixed order, ToneBacking first; Shade and FadeOut handle
 * soft masks. They ask the same underlay_ what lies beneath and tell it of parts that they place.
 * Pictures, gradients and tiles that were mixed are remembered for reuse, and tonedPixels_ limits
 * the work per page. Shadows placed by Shade are noted in shadows_, so that a later tint over them
 * reaches them, too.
 */
#include "PDFObjectActions/fixes/transparency/GOVLookOnGround.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeOpenTiles.h"
#include "PDFObjectActions/fixes/transparency/GOVTranslucentObject.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectActions/support/colour/GOVPaperMix.h"
#include "PDFObjectActions/support/images/GOVCropImage.h"
#include "PDFObjectActions/support/images/GOVMaskSamples.h"
#include "PDFObjectActions/support/state/GOVMaskOutline.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShadingGradient.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"

namespace {

// This is the key under which mixed pictures, gradients and tiles are found again, so it must hold
// whatever changes the result. The creation number tells apart color spaces that share the same
// components. Half opacity on a ground without color space begins with "0.500000 on ", and
// opacities that differ only after the sixth decimal share a result.
std::string NameMix(double opacity, const GOColor& ground, bool multiplies) {
  std::string name = std::to_string(opacity) + (multiplies ? " by " : " on ");
  if (ground.HasColorSpace()) name += std::to_string(ground.GetColorSpace()->GetCreationNumber());
  for (const double component : ground.View()) name += " " + std::to_string(component);
  return name;
}

constexpr double kWritten = 4;      // which costs more than reading
constexpr double kSmallPart = 1e5;  // in pixels, that take as long

const GOShadingColorSpace* FindGradient(const GOColor& color) {
  return color.HasColorSpace() ? color.GetColorSpace()->As<GOShadingColorSpace>() : nullptr;
}

// Into other content.
bool CanMove(const GOElement& backing) {
  // Stroked paths and plain fills are refused, and ToneBacking asks before it clones anything, so
  // a refusal leaves the page as it was.
  const auto* const path = dynamic_cast<const GOPath*>(&backing);
  return backing.IsKind(GOObjectKind::kImage) || (path && !path->IsStroked() && FindGradient(path->GetFillColor()));
}

void Move(GOElement& backing, const GMatrix& matrix) {
  backing.SetMatrix(backing.GetMatrix().Then(matrix));
  GOVPaints(backing).ChangeColors([&](GOColor& color, GOVSide) {
    const GOShadingColorSpace* const gradient = FindGradient(color);
    if (!gradient) return false;
    // The original may go on painting with this gradient, so a clone gets the new matrix and only
    // this color is pointed to it.
    GOCloneStrategyShallow strategy(gradient->GetObject().GetDoc());
    const GSharedObject<GOResource> copy = gradient->Clone(strategy);
    auto& moved = static_cast<GOPatternResource&>(*copy);
    moved.SetMatrix(gradient->GetMatrix().Then(matrix));  // it lies in the content, whatever its object does
    color = GOColor(GOColorSpaceRef(&moved));
    return true;
  });
}

// The product begins with 1.0 so that it is made in double and large pictures can't overflow an
// integer.
double CountPixels(const GOImage& picture) { return 1.0 * picture.GetSize().width * picture.GetSize().height; }

// A part of one goes with its layers.
bool AreInSameLayers(const GOElement& element, const GOElement& ground) {
  // The lists must agree in their order as well, and two empty ones are equal.
  GOOCGroupList layers, beneath;
  GODocument& document = *GOContextStack::GetCurrentDocument();
  GOCollectObjectOC(document, element, layers);
  GOCollectObjectOC(document, ground, beneath);
  return std::ranges::equal(layers, beneath);
}

void AddClips(const std::vector<GOClipRef>& clips, GOElement& part) {
  for (const GOClipRef& clip : clips) {
    // This writes to the clip itself, not to a copy. Clips that are still used elsewhere must be
    // copied before they come here, as PlaceOn does with GOVCopyClip.
    clip->SetMarkedContentState(part.GetMarkedContentState());  // a tag would begin anew for them
    part.AddClipping(clip);
  }
}

// Right above a panel, and beneath its outline and all that lies on it.
void PlaceOn(const GOElement& panel, std::unique_ptr<GOImage> part, const std::vector<GOClipRef>& clips) {
  const auto* const area = dynamic_cast<const GOPath*>(&panel);
  if (area && area->IsStroked()) {
    GOCloneStrategyShallow strategy;
    // The outline is painted a second time, as the part would cover its inner half. Both are
    // inserted right above the panel, the outline first, so the part slips in between: panel,
    // part, outline.
    std::unique_ptr<GOPath> outline(static_cast<GOPath*>(area->Clone(strategy).release()));
    outline->SetFillMode(kGONoFill);
    outline->CopySelection(*part);
    panel.GetParent()->InsertObjectNextTo(panel, std::move(outline), false);
  }
  // The part is cut by the clip of the panel, by its area and by the clips of the shadow together,
  // so that nothing spills over the edge of the panel. Its own clip is dropped below, before these
  // are added.
  std::vector<GOClipRef> all;
  if (panel.GetClipping()) all.push_back(GOVCopyClip(panel.GetClipping(), {}));
  if (area) all.push_back(GOVCreateClip(*area));
  for (const GOClipRef& clip : clips) all.push_back(GOVCopyClip(clip, {}));
  part->SetMarkedContentState(panel.GetMarkedContentState());
  part->SetClipping({});
  AddClips(all, *part);
  panel.GetParent()->InsertObjectNextTo(panel, std::move(part), false);
}

// Gray and process inks as they print there; others stay.
GOColor TakeAsCMYK(const GOColor& color) {
  // A gray of 0.3 becomes 0, 0, 0, 0.7, since gray counts light and black counts ink. Colors with
  // a base of three components and those that have no base come back unchanged.
  const auto base = GOColorantNames::HasSpot(*color.GetColorSpace()) ? nullptr : color.CreateBaseColor();
  if (!base || base->View().size() == GORGBValue::kCount) return color;
  return base->View().size() == 1 ? GOColor::CMYK(0, 0, 0, 1 - base->View()[0]) : *base;
}

// Whether a photo can fade out into a ground and still meet it when both are converted. One in RGB would end as a box
// in four inks on plain black, so it becomes CMYK first, which takes profiles.
bool MeetGround(GOImage& photo, GOColor& ground, bool isForCMYK) {
  // Both arguments may change: the caller has to go on with the ground as it is afterwards, and it
  // must not use the ground after a false. White grounds, equal families and gray photos need no
  // conversion. Without profiles, only a gray ground will do.
  const std::int32_t family = GOColorSpaceProcessFamily(photo.GetColorSpace().Get()),
                     groundFamily = GOColorSpaceProcessFamily(ground.GetColorSpace().Get());
  if (IsWhiteColor(ground) || family == groundFamily || family == kGCGray) return true;
  if (!GOConversionSettings::ForImage(photo).useEngine) return groundFamily == kGCGray;
  if (!isForCMYK || family != kGCRGB) return true;
  ground = TakeAsCMYK(ground);
  return GOConvertImageToColorSpace(photo, ground.GetColorSpace());
}

constexpr double kHue = 0.15;  // in CMYK, such colors from RGB are duller; gray ones aren't

// The spread between the largest and the least component counts as far as it shows. RGB 0.8, 0.7,
// 0.6 has a spread of 0.2, which is a hue when opaque, but at half opacity only 0.1 is left, which
// is below kHue. Colors outside of the RGB family have none here.
bool HasHue(const GOColor& color, double shown) {
  const bool isRGB = GOColorSpaceProcessFamily(color.GetColorSpace().Get()) == kGCRGB;
  const std::unique_ptr<GOColor> base = isRGB ? color.CreateBaseColor() : nullptr;
  if (!base) return false;
  const auto [least, most] = std::ranges::minmax(base->View());
  return shown * (most - least) > kHue;
}

// Values are taken in threes, so the picture has to be RGB, which IsColored checks first. More
// than 2 % of the pixels must have a hue: in a picture of 100 by 100, 200 are not enough and 201
// are. So a few stray colored pixels don't make a gray photo count as colored.
bool HasHue(const GOImageResource& picture) {
  constexpr std::int32_t kPixelsAtOnce = 4096;
  constexpr double kLeast = 0.02;
  std::int64_t count = 0;
  GOImageFilterSource source(picture);
  GTable<double> values;
  while (source.ReadRow(values, kPixelsAtOnce)) {
    // The bound leaves out an incomplete pixel at the end of what was read, where i + 2 would be
    // past the values.
    for (std::int32_t i = 0; i + GORGBValue::kCount <= values.GetCount(); i += GORGBValue::kCount) {
      const auto [least, most] = std::minmax({values[i], values[i + 1], values[i + 2]});
      count += most - least > kHue;
    }
  }
  return count > kLeast * source.GetSize().GetPixelCount();
}

bool IsInCMYK(GOElement& part) {
  return GOColorSpaceProcessFamily(GOVPaints(part).GetSpace(kGOVFill).Get()) == kGCCMYK;
}

}  // namespace

// For photos, the opacity in shown plays no part, which is why one remembered answer per picture
// is enough. For gradients and plain colors it scales the hue, so nothing is kept.
bool GOVLookOnGround::IsColored(GOElement& part, double shown) {
  if (const auto* const photo = dynamic_cast<const GOImage*>(&part); photo && !photo->IsImageMask()) {
    if (GOColorSpaceProcessFamily(photo->GetColorSpace().Get()) != kGCRGB) return false;
    // The entry is made before the picture is read, so one whose reading fails isn't read again
    // for its next use.
    const auto found = hues_.try_emplace(photo->GetImageResource().GetObject());
    if (found.second) GTry([&] { found.first->second = HasHue(photo->GetImageResource()); });
    return found.first->second;
  }
  if (const std::optional<GOVPlacedGradient> gradient = GOVPlacedGradient::Find(part)) {
    const GOShadingGradient colors(*gradient->shading);
    return std::ranges::any_of(colors.GetStops(),
                               [&](const GOGradientStop& stop) { return HasHue(stop.color, shown); });
  }
  return GOVPaints(part).AnyColor([&](const GOColor& color, GOVSide) { return HasHue(color, shown); });
}

GOVLookOnGround::Loss GOVLookOnGround::FindDullness(const GOVTranslucentObject& object, const GOColor& ground,
                                                    bool isForCMYK) {
  const auto* const image = dynamic_cast<const GOImage*>(object.GetParts()[0]);
  const auto* const photo = image && !image->IsImageMask() ? image : nullptr;
  const bool hasProfiles = photo && GOConversionSettings::ForImage(*photo).useEngine;
  const bool isOnCMYK = GOColorSpaceProcessFamily(ground.GetColorSpace().Get()) == kGCCMYK;
  // When the page goes to CMYK, only a photo without profiles matters here. Otherwise, only a
  // ground in CMYK does, since the object takes on its inks.
  if (isForCMYK ? !photo || hasProfiles : !isOnCMYK) return Loss::kNone;
  bool isColored = false;
  GTry([&] {  // a gradient may be damaged
    isColored = std::ranges::any_of(object.GetParts(), [&](GOElement* part) {
      const GOVPaints paints(*part);
      // The denser side of fill and stroke decides, since a hue that shows on either is enough.
      return IsColored(*part, std::max(object.GetOpacity(paints, kGOVFill), object.GetOpacity(paints, kGOVStroke)));
    });
  });
  if (!isColored) return Loss::kNone;
  return photo && !hasProfiles ? Loss::kIsDull : Loss::kTakesInks;
}

// A dark ground counts only if it has a color to mix with. Inside special content, an element over
// words doesn't count, whatever its ground is.
bool GOVLookOnGround::LiesOnColor(const GOElement& element) {
  const std::optional<GOVUnderlay::Ground> ground = underlay_.FindGround(element);
  const bool isHeld = GOContextStack::GetSpecialContentDepth() > 0;
  return ground && (!ground->isDark || ground->color.HasColorSpace()) && !(isHeld && underlay_.CoversWords(element));
}

// The denser it was, the less could be seen through it.
GOVLookOnGround::Loss GOVLookOnGround::TellHidden(GOVTranslucentObject& object, Loss loss) {
  // With nothing shown, the contrast needed is 100 * (1 - kGOVDense), and it rises towards 100 as
  // shown nears kGOVDense. From there on it is 0, so that kHardlySeen alone is the limit. The
  // condition also keeps the divisor above zero.
  const double contrast = object.shown < kGOVDense ? 100 * (1 - kGOVDense) / (1 - object.shown) : 0;
  return underlay_.Covers(object.element, std::max(contrast, GOVUnderlay::kHardlySeen)) ? loss : Loss::kNone;
}

GOVLookOnGround::Loss GOVLookOnGround::TellSolid(GOVTranslucentObject& object) {
  // The weaker of fill and border decides. Below kGOVFaint the object is solid no matter what it
  // covers; up to kGOVDense, or when it multiplies, it is a loss only if TellHidden finds
  // something beneath it.
  const double shown = std::min(object.shown, object.GetBorderShown());
  if (shown < kGOVFaint) return Loss::kIsSolid;
  return object.multiplies || shown < kGOVDense ? TellHidden(object, Loss::kHides) : Loss::kNone;
}

std::optional<GOVUnderlay::Spot> GOVLookOnGround::FindSpot(GOVTranslucentObject& object) {
  const double least = object.GetLeastOpacity();
  // What doesn't multiply and is dense on its weakest side hid nearly all beneath it before, so it
  // needn't leave its place.
  if (!object.multiplies && least >= kGOVDense) return {};
  return underlay_.FindSpot(object.element, !object.multiplies && !object.isStamp && least >= kGOVFaint);
}

// Mixes one side of one part. Pictures are tried first, then gradients, then plain colors and
// tiles, and the result tells whether something was changed. An image mask has no colors of its
// own, so it goes the way of plain colors.
bool GOVLookOnGround::Mix(const GOVPaints& paints, GOVSide side, double opacity, const GOColor& ground,
                          bool multiplies) {
  const std::string variant = NameMix(opacity, ground, multiplies);
  if (GOImageInterface* const picture = paints.IsMask() ? nullptr : paints.GetImage()) {
    const auto mix = [&] { return GOVMixWithPaper(*picture, opacity, ground, multiplies); };
    // A picture counts as fill, so the call for its stroke does nothing and it isn't mixed twice.
    // The variant lets other uses of the same picture with the same mix share the result.
    return side == kGOVFill && images_.Change(*picture, mix, GOVImageMemo::kSamples, variant);
  }
  const auto mix = [&](const GOShadingResource& gradient) {
    return GOVMixWithPaper(gradient, opacity, ground, multiplies);
  };
  return gradients_[variant].Change(paints, side, mix) ||
         paints.ChangeColors(
             [&](GOColor& color, GOVSide) {
               if (underlay_.GetTile(color).isOpaque) return MixTile(color, opacity, ground, multiplies);
               // Join may change the ground to fit the color, so each color starts from a fresh
               // copy; otherwise the second one would meet the ground as the first one left it.
               GOColor beneath = ground;
               inks_.Join(color, beneath);
               return GOVMixWithPaper(color, opacity, beneath, multiplies);
             },
             side);
}

// Mixes the parts of an opaque tile one by one through Mix, which comes back here for a tile
// within the tile. The result is kept by mix and tile, so later colors that use the same tile only
// take it over. On false, the color still points to the old tile.
bool GOVLookOnGround::MixTile(GOColor& color, double opacity, const GOColor& ground, bool multiplies) {
  auto& tile = *color.GetColorSpace()->As<GOTilingColorSpace>();
  GOColorSpaceRef& mixed = tiles_[NameMix(opacity, ground, multiplies)][tile.GetObject()];
  if (!mixed) {
    GOVCollectGroup content(GOVKinds::kFormContent | GOVKinds::kTilingPatternContent);
    tile.Accept(content);
    // The forms are opened before the first part is changed, so if one throws here, the tile isn't
    // left half mixed.
    for (GOForm* const form : content.forms) form->GetContent();  // a damaged one stays as it is
    for (GOElement* const part : content.elements) {
      if (const auto* const picture = dynamic_cast<const GOImage*>(part))
        tonedPixels_ += kWritten * CountPixels(*picture);
      for (const GOVSide side : {kGOVFill, kGOVStroke}) Mix(GOVPaints(*part), side, opacity, ground, multiplies);
    }
    mixed = tile.RegenerateStream(true);
  }
  if (!mixed) return false;
  color = GOColor(mixed);
  return true;
}

void GOVLookOnGround::Mix(const GOVTranslucentObject& object, const GOColor& ground) {
  for (GOElement* const part : object.GetParts()) {
    const GOVPaints paints(*part);
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      const double opacity = object.GetOpacity(paints, side);
      // Opaque sides are skipped, so that their colors stay exactly as they are written.
      if (opacity < 1) Mix(paints, side, opacity, ground);
    }
  }
}

// Gives the object the color that multiplying leaves on a plain ground, after which it can be
// painted normally. False means that it can't be done this way and the caller has to find another.
bool GOVLookOnGround::Multiply(const GOVTranslucentObject& object, const GOColor& ground, bool isForCMYK) {
  const auto multiply = [&](GOColor& color, double opacity) {
    GOColor mixed = ground;
    inks_.Join(color, mixed);
    // The roles are swapped: the ground is what gets mixed, and the color multiplies it. Light of
    // 0.5 at half opacity on a ground of 0.8 gives 0.8 * 0.5 + 0.5 * 0.8 * 0.5 = 0.6, so the
    // ground keeps the share 1 - opacity and the rest is multiplied.
    if (!GOVMixWithPaper(mixed, 1 - opacity, color, true)) return false;
    color = mixed;
    return true;
  };
  // This is a trial on copies of the colors. The parts are changed only after it has succeeded for
  // each of them, so that an object isn't left with some colors mixed and others not. Parts that
  // blend on their own are refused, except for the element itself.
  const auto isMixed = [&](GOElement* part) {
    const GOVPaints paints(*part);
    return (!GOVBlendsWithBackground(*part) || part == &object.element) &&
           !paints.AnyColor(
               [&](GOColor color, GOVSide side) { return !multiply(color, object.GetOpacity(paints, side)); });
  };
  if (object.IsPictureOrGradient()) {
    const GOColor inks = isForCMYK ? TakeAsCMYK(ground) : ground;
    // Pictures and gradients take two steps: an opacity of 0 multiplies them fully with the
    // ground, then the normal mix brings in their opacity. With the numbers from above, 0.5 * 0.8
    // = 0.4, then 0.4 * 0.5 + 0.8 * 0.5 = 0.6. An opaque one is done after the first step.
    if (!Mix(GOVPaints(*object.GetParts()[0]), kGOVFill, 0, inks, true)) return false;
    Mix(object, inks);
    return true;
  }
  if (!object.HasPlainColors() || !std::ranges::all_of(object.GetParts(), isMixed)) return false;
  for (GOElement* const part : object.GetParts()) {
    const GOVPaints paints(*part);
    paints.ChangeColors([&](GOColor& color, GOVSide side) { return multiply(color, object.GetOpacity(paints, side)); });
  }
  return true;
}

// The budget holds for one page and starts anew when the current page is another one. Costs are
// added by those who do the work, so the last job may exceed it; what comes after is refused.
bool GOVLookOnGround::MayTone() {
  constexpr double kMostPixels = 5e8;
  const GAObject& page = GOContextStack::GetCurrentPage()->GetGAObject();
  if (tonedPage_ != page) tonedPixels_ = 0;
  tonedPage_ = page;
  return tonedPixels_ < kMostPixels;
}

// A picture of 2000 by 1000 pixels cropped to 500 by 400 costs 5e5 + 2e6 + 4 * 2e5 = 3.3e6, so
// about 150 of them use up a page. Parts that aren't pictures cost the fixed amount. The size is
// taken again after the crop, as only what is left gets written.
void GOVLookOnGround::Crop(GOElement& part, const GRect& area) {
  constexpr double kLeastPixels = 5e5;
  tonedPixels_ += kLeastPixels;
  auto* const picture = dynamic_cast<GOImage*>(&part);
  if (!picture) return;
  tonedPixels_ += CountPixels(*picture);
  GOVCropImage(*picture, area, images_);
  tonedPixels_ += kWritten * CountPixels(*picture);
}

// A part right under its element needs only the budget. One that goes beneath marks must not take
// words with it, and it needs the layers of its backing or, where that lies in other content, a
// mark to go under.
bool GOVLookOnGround::CanPlace(GOElement& element, const GOVUnderlay::Backing& backing, bool goesBeneath) {
  if (!goesBeneath) return MayTone();
  if (backing.losesWords || backing.isLost) return false;
  if (!backing.element || backing.element->GetParent() != element.GetParent())  // what lies outside of the form
    return backing.mark && MayTone();
  return AreInSameLayers(element, *backing.element) && MayTone();
}

bool GOVLookOnGround::Place(GOElement& element, const GOVUnderlay::Backing& backing, bool goesBeneath,
                            std::unique_ptr<GOElement> part, std::vector<GOClipRef> clips) {
  const bool isMoved = backing.element && backing.element->GetParent() != element.GetParent();
  // Next to its backing in the same content, the part keeps the marked content of that backing. In
  // other places it belongs to the element.
  if (!goesBeneath || !backing.element || isMoved) part->SetMarkedContentState(element.GetMarkedContentState());
  if (const GOClipRef own = part->GetClipping())
    clips.insert(clips.begin(), GOVCopyClip(own, isMoved ? backing.matrix : GMatrix()));
  // Its own clip was put first in the list as a copy, in the coordinates of this content, so it is
  // cleared here or it would be added to itself.
  part->SetClipping({});
  AddClips(clips, *part);
  part->CopySelection(element);
  GOElement& placed = *part;
  // Right beneath the first mark it stays on earlier parts.
  const GOElement& next = goesBeneath && backing.mark ? *backing.mark : element;
  if (!element.GetParent()->InsertObjectNextTo(next, std::move(part), true)) return false;
  // From now on the underlay has to find this part beneath the element, so that later questions
  // see the new ground. The reference is still good after the move above, which hands on the
  // pointer and not the object.
  underlay_.SetOwnBacking(element, placed, backing.color, goesBeneath);
  return true;
}

// Keep doesn't reorder anything itself when an element goes beneath others, it only notes that in
// earlier_. So this has to be called for a content after its elements were handled.
void GOVLookOnGround::Arrange(GOContent& content) {
  earlier_.Arrange(content);
  shadows_.End(content);
}

// Makes an opaque picture of the ground within the shown box, with the shadow already in it. A
// plain ground starts as a single pixel, a photo as a cropped clone and anything else as a painted
// gradient. Null means that it can't be made or costs too much, and nothing is on the page yet.
std::unique_ptr<GOImage> GOVLookOnGround::PaintPart(const GOVUnderlay::Backing& backing, const GRect& shown,
                                                    GOVCastShadows::Cast& cast) {
  GOVSoftShade& shade = cast.shade;
  const GOVCastShadows::Cast* const host = shadows_.Finish(backing.element);
  const auto* photo = dynamic_cast<const GOImage*>(backing.element);
  std::unique_ptr<GOImage> inTile;
  if (!photo && !backing.color.HasColorSpace() && backing.element) {
    // The box goes from the square of the mask into this content and from there into that of the
    // backing, hence the inverse.
    const GRect box = GRect(shown).Transform(shade.place).Transform(backing.matrix.GetInverse());
    inTile = GOVCopyPictureInTile(*backing.element, box);
    photo = inTile.get();
  }
  std::unique_ptr<GOImage> part;
  if (backing.color.HasColorSpace()) {
    GOColor ground = backing.color;
    // White is written in the color space of the shadow, so that both can be mixed there.
    if (auto white = shade.color.GetColorSpace()->CreateWhiteValue(); white && IsWhiteColor(ground))
      ground = GOColor(shade.color.GetColorSpace(), std::move(white));
    inks_.Join(shade.color, ground);
    part = GOVCreatePixel(ground);
    if (!part) return {};
    // An image fills the unit square. For a shown box from 0.25 to 0.75 both ways, the matrix 0.5,
    // 0, 0, 0.5, 0.25, 0.25 takes it to that box, and the place of the mask takes it on into the
    // content.
    part->SetMatrix(GMatrix{shown.GetWidth(), 0, 0, shown.GetHeight(), shown.x0, shown.y0}.Then(shade.place));
  } else if (photo) {
    GOCloneStrategyShallow strategy;
    part.reset(static_cast<GOImage*>(photo->Clone(strategy).release()));
    if (backing.matrix != GMatrix()) Move(*part, backing.matrix);
    Crop(*part, GRect(shown).Transform(shade.place));
  } else {
    const GMatrix place = GMatrix{shown.GetWidth(), 0, 0, shown.GetHeight(), shown.x0, shown.y0}.Then(shade.place);
    part = backing.element ? GOVPaintGradient(*backing.element, place.Then(backing.matrix.GetInverse())) : nullptr;
    if (!part) return {};
    part->SetMatrix(place);
  }
  const GOImageSize parts = GOVCountParts(*part, shade);
  // If the backing is itself a part made for an earlier shadow, the cast refers to the ground of
  // that one, so that shadows on shadows lead back to the same ground. These fields are set before
  // GetBeneath gets the cast.
  cast.ground = host ? host->ground : backing.element;
  cast.part = part.get();
  cast.box = GRect(shown).Transform(shade.place).Transform(shade.toPage);
  std::vector<const GOVSoftShade*> shades = shadows_.GetBeneath(cast, host);
  GOVSoftShade whole = shade;  // the part has its clips
  whole.clips.clear();
  shades.push_back(&whole);
  // The cost is added before the work, so that too large a job is refused instead of done. Two
  // shades on a single pixel that is split into 200 by 100 parts count as 40000.
  tonedPixels_ += static_cast<double>(shades.size()) * CountPixels(*part) * parts.width * parts.height;
  if (!MayTone() || !GOVMixWithShades(*part, shades, parts, shade.toPage)) return {};
  tonedPixels_ += kWritten * CountPixels(*part);
  return part;
}

// Replaces a color under a soft mask, such as a shadow, by opaque pictures of its ground with the
// shadow in them. An empty result means that this way isn't open and the content has got no new
// part; a Loss means that the parts are placed. The element itself isn't removed here.
std::optional<GOVLookOnGround::Loss> GOVLookOnGround::Shade(GOElement& element, const GOElement& shadow,
                                                            GOImageResource& mask, const GMatrix& place,
                                                            const GOColor& color) {
  constexpr double kTrace = 0.02;
  const bool multiplies = element.GetBlendMode() == GOBlendModeName::kMultiply;
  const bool isBlended = GOVBlendsWithBackground(element) && !multiplies;
  const auto* const group = element.IsKind(GOObjectKind::kForm) ? static_cast<const GOForm*>(&element) : nullptr;
  if (isBlended || (group && GOVBlendsWithBackground(shadow)) || !element.GetParent()) return {};
  std::optional<GOVUnderlay::Backing> backing = underlay_.FindBacking(element, true);
  if (!backing || (backing->hasPanel && backing->panels.empty())) return {};
  const bool isMoved = backing->element && backing->element->GetParent() != element.GetParent();
  // In the same content there is nothing to convert, so the matrix is reset and PaintPart can use
  // it either way.
  if (!isMoved) backing->matrix = {};
  // Varnish and white that overprint must go on doing so.
  const auto isNoGround = [&](const GOVUnderlay::Backing& panel) {
    return panel.element->GetFillOverprint() || !AreInSameLayers(element, *panel.element);
  };
  if (GOVIsOfSpotInks(*color.GetColorSpace()) || (backing->element && backing->element->GetFillOverprint()) ||
      std::ranges::any_of(backing->panels, isNoGround))
    return {};
  // In a group, it may have nothing to multiply with.
  if ((isMoved && multiplies) || !CanPlace(element, *backing, backing->isMarked)) return {};

  const auto samples = std::make_shared<const GOVMaskSamples>(mask);
  // A mask that shows nothing leaves no part to make.
  if (samples->most == 0) return {};
  const GMatrix toContent = group ? group->GetPlacementMatrix() : GMatrix();
  // Everything is brought into the content of the element, through the matrix of the group if
  // there is one. Opacities multiply: a shadow at 0.8 in a group at 0.5 counts as 0.4.
  GOVSoftShade shade{.mask = samples,
                     .place = place.Then(toContent),
                     .color = color,
                     .opacity = shadow.GetFillAlpha() * (group ? element.GetFillAlpha() : 1),
                     .multiplies = multiplies,
                     .toPage = GOContextStack::GetUserMatrix()};
  // The inverse is worked out once as the lambda is made, since many points may be asked for.
  const auto isDense = [&, toMask = shade.place.GetInverse()](const GPoint& point) {
    return shade.opacity * samples->GetAt(GPoint(point).Transform(toMask)) >= kGOVDense;
  };
  const bool hides = !multiplies || GOVUnderlay::IsBlack(color);
  if (backing->isMarked && hides && underlay_.HidesMark(element, *backing, isDense)) return {};
  GRect shown = samples->GetShownBox();
  // A line of the bare ground would show where something lies on all of it.
  constexpr double kNearlyAll = 0.9;
  // Both sides have to be nearly full: 0.95 by 0.92 becomes the whole square, while 0.95 by 0.5
  // stays.
  if (std::min(shown.GetWidth(), shown.GetHeight()) > kNearlyAll) shown = {0, 0, 1, 1};
  if (element.GetClipping()) {  // a pattern's tile may be as large as the page
    shown = shown.Intersect(element.GetClipping()->GetBounds(kGOContentSpace).Transform(shade.place.GetInverse()));
    if (shown.IsEmpty()) return {};
  }
  const auto outline = GMakeShared<GOClipPath>();
  outline->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(shown);
  // The list is that of the shade itself, so what is added below also reaches the casts.
  std::vector<GOClipRef>& clips = shade.clips;
  clips.push_back(GOVCopyClip(outline, shade.place));
  if (const auto* const area = dynamic_cast<const GOPath*>(&shadow))
    clips.push_back(GOVCopyClip(GOVCreateClip(*area), toContent));
  if (shadow.GetClipping()) clips.push_back(GOVCopyClip(shadow.GetClipping(), toContent));
  if (group) {
    const auto box = GMakeShared<GOClipPath>();
    box->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(group->GetBBox());
    clips.push_back(GOVCopyClip(box, toContent));
    if (group->GetClipping()) clips.push_back(GOVCopyClip(group->GetClipping(), {}));
  }
  // The shade is copied into the cast here, so its clips have to be complete by now.
  GOVCastShadows::Cast cast{.shade = shade};
  std::unique_ptr<GOImage> part = PaintPart(*backing, shown, cast);
  if (!part) return {};
  // The densest value of the mask limits the hue. With 204 of 255 and an opacity of 0.5, at most
  // 0.4 of the color shows, so a spread of 0.5 counts as 0.2, which is above kHue.
  const bool hasHue = HasHue(color, shade.opacity * samples->most / 255);
  bool takesInks = hasHue && IsInCMYK(*part);
  struct OnPanel {
    const GOElement& panel;
    GOVCastShadows::Cast cast;
    std::unique_ptr<GOImage> part;
  };
  // The parts for the panels are painted before any part is placed. If one fails, the function can
  // still return without leaving a shadow on some panels and none on others.
  std::vector<OnPanel> others;
  for (const GOVUnderlay::Backing& panel : backing->panels) {
    const GRect box =
        GRect(shown).Intersect(panel.element->GetBoundingBox(kGOContentSpace).Transform(shade.place.GetInverse()));
    // Panels that get hardly any shadow are left out. At an opacity of 0.1, the mask has to reach
    // 0.02 / 0.1 = 0.2 within the box to count.
    if (!samples->ShowsIn(box, kTrace / shade.opacity)) continue;
    tonedPixels_ += kSmallPart;
    OnPanel& other = others.emplace_back(OnPanel{*panel.element, {.shade = shade, .isOnPanel = true}, nullptr});
    other.part = PaintPart(panel, box, other.cast);
    if (!other.part) return {};
    takesInks |= hasHue && IsInCMYK(*other.part);
  }
  if (!Place(element, *backing, backing->isMarked, std::move(part), clips)) return {};
  tonedPixels_ += shadows_.Add(std::move(cast));
  for (OnPanel& other : others) {
    other.part->CopySelection(element);
    PlaceOn(other.panel, std::move(other.part), clips);
    tonedPixels_ += shadows_.Add(std::move(other.cast));
  }
  return takesInks ? Loss::kTakesInks : Loss::kNone;
}

// Paints the ground over the photo where its mask hides it, so that the mask is no longer needed.
// This takes one plain color without spot inks, in the same layers, with no marks or panels
// between.
bool GOVLookOnGround::FadeOut(GOElement& element, GOImage& photo, const GOImageResource& mask, const GMatrix& place,
                              bool isForCMYK) {
  const std::optional<GOVUnderlay::Backing> backing = underlay_.FindBacking(element, true);
  GOColor ground = backing ? backing->color : GOColor();
  if (!ground.HasColorSpace() || backing->isMarked || backing->hasPanel || !MayTone() ||
      GOColorantNames::HasSpot(*ground.GetColorSpace()) ||
      (backing->element && !AreInSameLayers(element, *backing->element)))
    return false;
  const GMatrix toPage = GOContextStack::GetUserMatrix(), placed = place.Then(toPage);
  const auto fade = [&] {
    const auto hidden = std::make_shared<GOVMaskSamples>(mask);
    if (hidden->shown.empty() || !MeetGround(photo, ground, isForCMYK)) return false;
    // The shade is the ground and not the photo, so the mask is turned around: where it showed 200
    // of 255, the ground now covers 55 of 255, about 22 %.
    for (std::uint8_t& value : hidden->shown) value = 255 - value;
    // It may end where the photo is cut off. Viewers mix pixels across that edge.
    const GOVSoftShade shade{.mask = hidden,
                             .place = place,
                             .color = IsWhiteColor(ground) ? GOColor() : ground,
                             .toPage = toPage,
                             .goesOn = true};
    const GOVSoftShade* const shades[] = {&shade};
    GOVSamples::Unblend(photo);
    tonedPixels_ += CountPixels(photo) * kWritten;
    if (!GOVMixWithShades(photo, shades, GOVCountParts(photo, shade), toPage)) return false;
    // A mask on a form around the photo isn't switched off here.
    if (&element == &photo) photo.DisableMasking();
    return true;
  };
  // The key below says nothing of the mask, so a photo in a form is faded without the memo. The
  // same picture could be there under another mask.
  if (&element != &photo) return fade();
  // The labels of a sheet share one.
  const std::string size =
      std::to_string(std::hypot(placed.a, placed.b)) + " " + std::to_string(std::hypot(placed.c, placed.d));
  return images_.Change(photo, fade, GOVImageMemo::kColors, "fades " + size + " " + NameMix(1, ground, isForCMYK));
}

// Instead of the area, a toned copy of what lies beneath it is placed, and the area loses its
// fill. So photos and gradients keep their detail under a tint. An empty result leaves the element
// as it was, for Keep to try other ways.
std::optional<GOVLookOnGround::Loss> GOVLookOnGround::ToneBacking(GOVTranslucentObject& object) {
  GOElement& element = object.element;
  GOPath* const area = object.FindArea();
  if (!area || !element.GetParent()) return {};
  const double opacity = area->GetFillAlpha() * (area == &element ? 1 : element.GetFillAlpha());
  const GOColor color = GOVPaints(*area).GetColor(kGOVFill);
  const std::optional<GOVUnderlay::Backing> backing = underlay_.FindBacking(element);
  const bool multiplies = object.IsMultiplied();
  if (!backing || (backing->hasPanel && (multiplies || opacity >= kGOVFaint))) return {};
  const bool isMoved = backing->element->GetParent() != element.GetParent();
  // What multiplies or is faint would let marks show through, so its copy goes under them. A
  // denser one stays on top and hides them, which is told as a loss below.
  const bool goesBeneath = backing->isMarked && (multiplies || opacity < kGOVFaint);
  // In a group, it may have nothing to multiply with.
  if (isMoved && ((multiplies && !underlay_.BlendsWithPage(element)) || !CanMove(*backing->element))) return {};
  if (!CanPlace(element, *backing, goesBeneath)) return {};

  // Shadows on the backing have to be finished before it is cloned, or the copy would lack them.
  shadows_.Finish(backing->element);
  GOCloneStrategyShallow strategy;
  std::unique_ptr<GOElement> part(static_cast<GOElement*>(backing->element->Clone(strategy).release()));
  if (isMoved) Move(*part, backing->matrix);
  Crop(*part, object.GetBox());
  const double border = object.GetBorderShown();
  const GOVPaints paints(*part);
  // The backing is what gets mixed, so it keeps the share that the area let through: 0.7 under an
  // area with an opacity of 0.3.
  if (!Mix(paints, kGOVFill, 1 - opacity, color, multiplies)) return {};
  if (paints.HasColor(kGOVStroke)) Mix(paints, kGOVStroke, 1 - opacity, color, multiplies);
  const bool takesInks = IsInCMYK(*part) && HasHue(color, opacity);
  if (!Place(element, *backing, goesBeneath, std::move(part), object.GetOutline())) return {};
  // Shadows between the copy and the area would miss the tint, so they get it on their own. The
  // tint is read from the fill of the area, so this has to come before the fill is turned off.
  if (const std::optional<Tint> tint = goesBeneath ? FindTint(object) : std::nullopt) TintShadows(element, *tint);
  area->SetFillMode(kGONoFill);
  if (border < kGOVFaint) return Loss::kIsSolid;
  const bool hidesMarks = backing->isMarked && !goesBeneath && opacity < kGOVDense;
  if (hidesMarks || border < kGOVDense) return Loss::kHides;
  return takesInks ? Loss::kTakesInks : Loss::kNone;
}

// Returns values and not references, since the colors and opacities of the object change before
// the tint is used. Without shadows in the content there is nothing to tint, and the search for an
// area is spared.
std::optional<GOVLookOnGround::Tint> GOVLookOnGround::FindTint(const GOVTranslucentObject& object) const {
  GOPath* const area = shadows_.IsEmpty() ? nullptr : object.FindArea();
  if (!area) return {};
  const double opacity = area->GetFillAlpha() * (area == &object.element ? 1 : object.element.GetFillAlpha());
  return Tint{object.GetOutline(), GOVPaints(*area).GetColor(kGOVFill), opacity, object.IsMultiplied()};
}

void GOVLookOnGround::TintShadows(const GOElement& element, const Tint& tint) {
  for (GOImage* const part : shadows_.GetParts(*element.GetParent(), tint.outline))
    Mix(GOVPaints(*part), kGOVFill, 1 - tint.opacity, tint.color, tint.multiplies);
}

// Tries the ways in order of what they keep: a toned backing, a place further down, leaving out,
// overprint, multiplying with a plain ground and at last a normal mix. Each that succeeds returns
// at once, since the colors are changed then and a second way would mix them again. The result
// names what the look may have lost.
GOVLookOnGround::Loss GOVLookOnGround::Keep(GOElement& element, bool isForCMYK) {
  const bool isGroup = element.IsKind(GOObjectKind::kForm);
  const double opacity = element.GetFillAlpha();
  const bool isOpaqueGroup = isGroup && opacity == 1 && !GOVBlendsWithBackground(element);
  // A group that is invisible, or opaque without blending, has nothing to bring into its parts.
  if ((isGroup && opacity == 0) || isOpaqueGroup) return Loss::kNone;
  GOVTranslucentObject object(element, underlay_, inks_);
  if (const std::optional<Loss> loss = ToneBacking(object)) return *loss;
  std::optional<GOVUnderlay::Spot> spot = FindSpot(object);
  if ((!spot || object.multiplies) && underlay_.IsWatermark(element, kGOVDense)) {
    // As a stamp it may find a spot that was refused before, since FindSpot passes on another
    // condition for it. If there is neither a spot nor a color to lie on, this is taken back, so
    // that the steps below judge it as a usual object.
    object.TakeAsStamp(true);
    spot = FindSpot(object);
    if (!spot && !LiesOnColor(element)) object.TakeAsStamp(false);
  }
  const bool isWatermark = !spot && underlay_.IsWatermark(element, kGOVFaint);
  if (!spot && (isWatermark || object.IsFaintArea()) && underlay_.CoversWords(element) &&
      underlay_.GetLetters(element) != GOVUnderlay::Letters::kOnPaper) {
    element.SetFillAlpha(0);  // such as the tint of a stamp, which can't leave its form, or a faint word
    if (isWatermark) element.SetStrokeAlpha(0);
    return Loss::kIsLeftOut;
  }
  // The tint is taken before any mix below changes the colors of the object.
  const std::optional<Tint> tint = spot ? FindTint(object) : std::nullopt;
  const auto goBeneath = [&] {
    if (tint) TintShadows(element, *tint);
    earlier_.Note(*spot->moved, *spot->next);
  };
  // An element that goes beneath others meets the ground of its new place, so that one is used for
  // the colors and not what is under it now.
  const std::optional<GOVUnderlay::Ground> ground = spot ? std::optional(spot->ground) : underlay_.FindGround(element);
  const bool isOnDark = ground && ground->isDark && ground->color.HasColorSpace();
  const bool isMultiplied = object.IsMultiplied() || object.MultipliesFaintSpotInks();
  GTable<GBuffer> spotInks;
  if (isMultiplied && ground && ground->color.HasColorSpace() && GOVIsOfSpotInks(*ground->color.GetColorSpace()))
    spotInks = GOColorantNames::GetAll(*ground->color.GetColorSpace());
  // In a group, it may have nothing to multiply with.
  const bool isInSameContent = ground && ground->area && ground->area->GetParent() == element.GetParent();
  // Plain colors take on that of the ink.
  const bool isOnOwnSpotInk = isInSameContent && !spotInks.IsEmpty() && !object.HasPlainColors();
  // On one panel alone it gets a color, and words stay on top: both also show in viewers that leave out overprint. A
  // varnish must have no holes there.
  const bool isAcross = isMultiplied && (((spot || !object.HasPlainColors()) && object.IsOfSpotInks()) ||
                                         (!isInSameContent && !(spot && underlay_.CoversWords(element))));
  const bool addsInk =
      isAcross && object.CanOverprint(spotInks, true) && underlay_.LiesOnOtherInks(element, *object.GetParts()[0]);
  if (addsInk ||
      (!spot && (!isOnDark || !spotInks.IsEmpty()) && object.CanOverprint(spotInks, false, isOnOwnSpotInk))) {
    // The opacity goes into the inks first, as if on paper: a full ink at 0.4 becomes a tint of
    // 0.4. Overprint then keeps what lies beneath, in place of the transparency.
    Mix(object, {});
    const GOVPaints paints(*object.GetParts()[0]);
    paints.SetOverprint(kGOVBothSides, true);
    // In this mode, a component of 0 in plain CMYK leaves that ink beneath as it is, where it
    // would knock it out otherwise.
    paints.GetElement().SetOverprintMode(true);
    // A tint takes the place of the same ink beneath it, such as that of words.
    const auto isTint = [](const GOColor& color, GOVSide) {
      return !GOVIsOfSpotInks(*color.GetColorSpace()) &&  // their plates are compared
             std::ranges::any_of(color.View(), [](double ink) { return ink > 0 && ink < 1; });
    };
    const bool mayHide = !object.HasPlainColors() && !object.IsOfSpotInks();
    return mayHide || (!addsInk && paints.AnyColor(isTint)) ? TellHidden(object, Loss::kHides) : Loss::kNone;
  }
  const bool isOnColor = isMultiplied && isInSameContent && ground->color.HasColorSpace();
  // This has to be asked before Multiply, which replaces the colors that it looks at.
  const Loss dullness = isOnColor ? FindDullness(object, ground->color, isForCMYK) : Loss::kNone;
  // Multiply is asked first and the move noted only if it worked; otherwise the steps below decide
  // about the move.
  if (isOnColor && Multiply(object, ground->color, isForCMYK)) {
    if (spot) goBeneath();
    const bool hides = spot ? spot->hidesSome : TellHidden(object, Loss::kHides) == Loss::kHides;
    return hides ? Loss::kHides : dullness;
  }
  GOColor beneath = ground ? ground->color : GOColor();
  if (beneath.HasColorSpace() && GOColorantNames::HasSpot(*beneath.GetColorSpace())) {
    // The look of varnish and other light inks must not go into a picture, nor they themselves beside their area.
    const bool isApart = !isOnDark && (!object.HasPlainColors() || !ground->isWide);
    if (isApart || object.Spares(*beneath.GetColorSpace())) beneath = {};
  }
  // One in spot inks can't take on others.
  if (!isOnDark && !object.HasPlainColors() && object.HasSpotInks()) beneath = {};
  // If the object can't take on the ground, it is judged again on paper, but not over a dark
  // ground, where a color mixed for paper would stand out.
  if (!object.Judge(beneath)) {
    if (isOnDark || !beneath.HasColorSpace()) return TellSolid(object);
    beneath = {};  // light ones are as good as paper
    if (!object.Judge(beneath)) return TellSolid(object);
  }
  if (!object.changes && !spot) return object.multiplies ? TellHidden(object, Loss::kHides) : Loss::kNone;
  const bool isText = GOVPaints(element).GetText();
  if (!isOnDark) {
    using Letters = GOVUnderlay::Letters;
    // Dark objects and text don't need to ask for letters beneath them.
    const Letters letters = object.staysDark || isText ? Letters::kNone : underlay_.GetLetters(element);
    const bool isVeil = ground && ground->isDark && object.IsFaintArea();
    // A chart would be lost for one label beneath it.
    const bool coversWords = isVeil && object.GetParts().size() == 1 && underlay_.CoversLetters(element);
    const bool hidesWords = isVeil && (coversWords || underlay_.SwallowsLetters(element)) &&
                            !underlay_.CarriesLetters(element, [](const GPoint&) { return false; });
    if (hidesWords || (!object.isDark && object.isFaint && letters == Letters::kOnDark)) {
      // The element stays in the content but its fill paints nothing, which keeps the words
      // beneath it readable.
      element.SetFillAlpha(0);
      return Loss::kIsLeftOut;
    }
    if (!ground || ground->isDark ||
        (object.isDark && letters != Letters::kNone &&
         underlay_.LosesLightLetters(element, spot ? spot->next : nullptr)))
      return TellSolid(object);
  }
  // The colors are mixed with the ground of the new place before the move is noted, and from here
  // on the element counts as opaque.
  Mix(object, beneath);
  if (spot) {
    goBeneath();
    // What multiplies hides a dark ground.
    const bool hidesGround = object.multiplies && !object.changes && isOnDark;
    return spot->hidesSome || hidesGround ? Loss::kHides : Loss::kNone;
  }
  // Without a spot it covers what lies beneath. Faint objects and text are told as solid, denser
  // ones only as hiding, and both just if TellHidden finds something under them.
  if (object.shown < kGOVFaint || isText) return TellHidden(object, Loss::kIsSolid);
  return object.multiplies || object.shown < kGOVDense ? TellHidden(object, Loss::kHides) : Loss::kNone;
}
