/*
 * Judges how far one element, or a form with all that it paints, lets what lies beneath show, and
 * whether its colors can be mixed with a given ground. The constructor collects the parts and
 * derives multiplies and shown from them. TakeAsStamp derives both again, since the stamp flag
 * changes the opacity that text counts with. Judge tests the parts against a ground and leaves its
 * findings in changes, isDark, staysDark and isFaint, which add up from call to call.
 */
#include "PDFObjectActions/fixes/transparency/GOVTranslucentObject.h"

#include <algorithm>
#include <array>
#include <memory>

#include "PDFObjectActions/selectors/paths/GOVSelectLineWidth.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectActions/support/state/GOVMaskOutline.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

GOClipRef GOVCreateClip(const GOPath& area) {
  GOGraphicsState state;
  area.ExportGraphicsState(state);
  const auto shape = GMakeShared<GOClipPath>(area);
  shape->ImportGraphicsState(state);
  return shape;
}

GOVTranslucentObject::GOVTranslucentObject(GOElement& object, GOVUnderlay& underlay, GOVJointInks& inks)
    : element(object), underlay_(underlay), inks_(inks), isGroup_(object.IsKind(GOObjectKind::kForm)) {
  // Has to come first, since both calls below read the parts that this collects.
  element.Accept(content_);
  multiplies = Multiplies();
  shown = GetMostShown();
}

GOPath* GOVTranslucentObject::FindArea() const {
  // A group counts itself among the forms, so one is allowed there and none for a plain element; a
  // form within the form makes it two and gives null.
  if (GetParts().size() != 1 || content_.forms.size() != (isGroup_ ? 1 : 0)) return nullptr;
  // The element itself may multiply, but a part that blends on its own within a group is refused.
  const auto isPlain = [&](const GOElement& part) {
    return !GOVBlendsWithBackground(part) || (&part == &element && IsMultiplied());
  };
  const GOVPaints paints(*GetParts()[0]);
  if (!paints.GetPath() || !paints.HasColor(kGOVFill) || !paints.GetColor(kGOVFill).GetValue() ||
      GOVIsOfSpotInks(*paints.GetColor(kGOVFill).GetColorSpace()) || !isPlain(element) || !isPlain(*GetParts()[0]) ||
      GetParts()[0]->GetSoftMask())
    return nullptr;
  // GetOpacity gives 1 for an alpha of 0.995, so such an area counts just when it is multiplied,
  // while one at 0.5 counts either way.
  const double opacity = GetOpacity(paints, kGOVFill);
  return opacity > 0 && (opacity < 1 || IsMultiplied()) ? paints.GetPath() : nullptr;
}

bool GOVTranslucentObject::HasSpotInks() const {
  const auto isSpot = [](const GBuffer& plate) { return GOColorantKind(plate) == kGOSpotColorant; };
  return std::ranges::any_of(content_.plates, isSpot);
}

bool GOVTranslucentObject::IsOfSpotInks() const {
  // A single color space of another kind makes this false, while HasSpotInks is content with one
  // spot plate. With no parts it is true.
  return std::ranges::none_of(GetParts(), [](GOElement* part) {
    return GOVPaints(*part).AnySpace([](const GOColorSpaceResource& space) { return !GOVIsOfSpotInks(space); });
  });
}

bool GOVTranslucentObject::MultipliesFaintSpotInks() const {
  return element.GetBlendMode() == GOBlendModeName::kMultiply && (GetLeastOpacity() < 1 || !HasPlainColors()) &&
         HasSpotInks();
}

GRect GOVTranslucentObject::GetBox() const {
  // Reads the first part alone, so there has to be one. Within a group its box is in the form's
  // coordinates until the placement matrix is applied.
  GRect box = GetParts()[0]->GetBoundingBox(kGOContentSpace);
  if (isGroup_) box.Transform(static_cast<const GOForm&>(element).GetPlacementMatrix());
  return box.Intersect(element.GetBoundingBox(kGOContentSpace));
}

std::vector<GOClipRef> GOVTranslucentObject::GetOutline() const {
  // The cast isn't checked, so the first part has to be a path, as it is once FindArea has
  // returned one.
  const GOPath& area = static_cast<const GOPath&>(*GetParts()[0]);
  std::vector<GOClipRef> clips{GOVCreateClip(area)};
  // In a group the loop below makes the copy, so the clip itself will do here.
  if (area.GetClipping()) clips.push_back(isGroup_ ? area.GetClipping() : GOVCopyClip(area.GetClipping(), {}));
  if (!isGroup_) return clips;
  const auto& form = static_cast<const GOForm&>(element);
  const auto box = GMakeShared<GOClipPath>();
  box->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(form.GetBBox());
  clips.push_back(box);
  for (GOClipRef& clip : clips) clip = GOVCopyClip(clip, form.GetPlacementMatrix());
  // Added after the loop, since the form's own clip is already in the coordinates around the form
  // and must not go through its placement matrix.
  if (form.GetClipping()) clips.push_back(GOVCopyClip(form.GetClipping(), {}));
  return clips;
}

void GOVTranslucentObject::TakeAsStamp(bool isOne) {
  isStamp = isOne;
  multiplies = Multiplies();
  shown = GetMostShown();
}

double GOVTranslucentObject::GetOpacity(const GOVPaints& paints, GOVSide side) const {
  constexpr double kWhole = 0.99;  // some programs write a little less
  const bool hasColors = paints.GetPath() || paints.GetText();
  // A side that isn't painted gives 1, so it can't lower the least opacity. Pictures and shadings
  // have no colors of their own to ask for and count as a fill.
  if (!(hasColors ? paints.HasColor(side) : side == kGOVFill)) return 1;
  // For a group the alpha of the form stands for that of each part, whose own is not read here.
  // GetMostShown multiplies the two instead.
  const double opacity = isGroup_ ? element.GetFillAlpha() : paints.GetAlpha(side);
  const bool isReadable = paints.GetText() && !isStamp && opacity >= kGOVFaint;
  return opacity == 0 || opacity > kWhole || isReadable ? 1 : opacity;
}

double GOVTranslucentObject::GetLeastOpacity() const {
  double least = 1;
  for (GOElement* const part : GetParts()) {
    const GOVPaints paints(*part);
    for (const GOVSide side : {kGOVFill, kGOVStroke}) least = std::min(least, GetOpacity(paints, side));
  }
  return least;
}

double GOVTranslucentObject::GetBorderShown() const {
  constexpr double kWide = 3;  // in points
  double least = 1;
  for (GOElement* const part : GetParts()) {
    const GOVPaints paints(*part);
    const GOPath* const path = paints.GetPath();
    if (!path || !paints.HasColor(kGOVStroke) ||
        GOVSelectLineWidth::GetVisualWidth(*path, path->GetLineWidth()) < kWide)
      continue;
    const GOColor& color = paints.GetColor(kGOVStroke);
    // A wide line that multiplies counts as kGOVFaint whatever its alpha, unless it is white or
    // black; then its opacity decides.
    const bool showsBeneath = multiplies && !IsWhiteColor(color) && !GOVUnderlay::IsBlack(color);
    least = std::min(least, showsBeneath ? kGOVFaint : GetOpacity(paints, kGOVStroke));
  }
  return least;
}

bool GOVTranslucentObject::IsFaintArea() const {
  // Since shown belongs to the densest part, one fill at kGOVFaint or more is enough for false,
  // and so is text, however pale.
  return shown < kGOVFaint &&
         std::ranges::none_of(GetParts(), [](GOElement* part) { return GOVPaints(*part).GetText(); });
}

bool GOVTranslucentObject::HasPlainColors() const {
  return std::ranges::all_of(GetParts(), [](GOElement* part) {
    const GOVPaints paints(*part);
    const auto isPattern = [](const GOColor& color, GOVSide) { return !color.GetColorSpace()->IsNonPattern(); };
    return (paints.GetPath() || paints.GetText() || paints.IsMask()) && !paints.AnyColor(isPattern);
  });
}

bool GOVTranslucentObject::IsPictureOrGradient() const {
  if (GetParts().size() != 1) return false;
  const GOVPaints paints(*GetParts()[0]);
  // Blending of the element itself is no obstacle, only that of a part inside a group.
  const bool isBlended = &paints.GetElement() != &element && GOVBlendsWithBackground(paints.GetElement());
  const GOColorSpaceRef space = paints.GetSpace(kGOVFill);
  const bool isGradient = paints.GetElement().IsKind(GOObjectKind::kShading) ||
                          (space && space->As<GOShadingColorSpace>() && !paints.HasColor(kGOVStroke));
  return !isBlended && !paints.IsMask() && (paints.GetImage() || isGradient);
}

bool GOVTranslucentObject::CanOverprint(const GTable<GBuffer>& spotInks, bool liesOnOthers, bool isOnOwnSpotInk) const {
  // An object may cover others unless it lies on its own spot ink, blends with the page, or is all
  // spot inks on top of others.
  const bool mayCover = !isOnOwnSpotInk && !underlay_.BlendsWithPage(element) && !(liesOnOthers && IsOfSpotInks());
  if (mayCover || !GOVLetsBeneathPrint(element) || GetParts().size() != 1) return false;
  const auto isSame = [&](const GBuffer& plate) { return spotInks.Find(plate) >= 0; };
  // With spot inks beneath, the answer is settled here: sharing one plate with them makes it
  // false, and the rules for CMYK below don't apply.
  if (!spotInks.IsEmpty())
    return (HasPlainColors() || IsPictureOrGradient()) && std::ranges::none_of(content_.plates, isSame);
  // Spot colors hide nothing, and other spaces than DeviceCMYK do. In CMYK the fourth value,
  // black, decides: 0.2 0 0 0 passes, but 0 0 0 0.5 hides others unless the object lies on others.
  const auto hidesOthers = [&](const GOColor& color, GOVSide) {
    if (GOVIsOfSpotInks(*color.GetColorSpace())) return false;
    return color.GetColorSpace()->GetFamily() != GOColorSpaceResource::kDeviceCMYK ||
           (!liesOnOthers && color.GetValue() && color.View()[3] > 0);
  };
  const GOVPaints paints(*GetParts()[0]);
  const bool isKnown = paints.GetPath() || paints.GetText() || paints.IsMask() ||
                       (liesOnOthers && IsOfSpotInks() && IsPictureOrGradient());
  return isKnown && !paints.AnyColor(hidesOthers);
}

bool GOVTranslucentObject::Spares(const GOColorSpaceResource& ground) const {
  const GTable<GBuffer> inks = GOColorantNames::GetAll(ground);
  // One painted side without overprint is enough to knock out the plates beneath, even if the
  // other side overprints.
  const auto isCovering = [](GOElement* part) {
    const GOVPaints paints(*part);
    return std::ranges::any_of(std::array{kGOVFill, kGOVStroke},
                               [&](GOVSide side) { return paints.GetSpace(side) && !paints.GetOverprint(side); });
  };
  return GOVIsOfSpotInks(ground) && std::ranges::none_of(GetParts(), isCovering) &&
         std::ranges::none_of(content_.plates, [&](const GBuffer& plate) { return inks.Find(plate) >= 0; }) &&
         std::ranges::none_of(content_.forms, [](const GOForm* form) { return form->IsIsolated(); });
}

bool GOVTranslucentObject::Judge(const GOColor& ground) {
  // The search ends at the first color that can't be mixed, so after false the flags may reflect
  // just some of the parts.
  return std::ranges::none_of(GetParts(), [&](GOElement* part) {
    const GOVPaints paints(*part);
    if (paints.GetPath() || paints.GetText() || paints.IsMask())
      return paints.AnyColor(
          [&](const GOColor& color, GOVSide side) { return !JudgeColor(color, GetOpacity(paints, side), ground); });
    // Nothing is mixed for pictures and shadings, so they can't make the result false. What isn't
    // a shading counts as dark, as its colors aren't looked at.
    const auto* const shading = dynamic_cast<const GOShading*>(part);
    const double opacity = GetOpacity(paints, kGOVFill);
    changes |= opacity < 1;
    isDark |= !shading || !GOVIsLightGradient(*shading->GetShadingResource());
    staysDark |= isDark && opacity >= kGOVFaint;
    return false;
  });
}

bool GOVTranslucentObject::JudgeColor(GOColor color, double opacity, const GOColor& ground) {
  // Tested before the mix, while staysDark is tested after it, so a dark color that turns pale on
  // its ground can set the first without the second.
  isDark |= !GOVIsLightColor(color);
  GOColor beneath = ground;
  if (opacity < 1) inks_.Join(color, beneath);
  // Where the mix fails, a shading or an opaque tile is accepted all the same. At full opacity no
  // mix is tried and the result is true.
  if (opacity < 1 && !GOVMixWithPaper(color, opacity, beneath) && !color.GetColorSpace()->As<GOShadingColorSpace>() &&
      !underlay_.GetTile(color).isOpaque)
    return false;
  changes |= opacity < 1;
  isFaint &= opacity <= kGOVFaint;
  staysDark |= !GOVIsLightColor(color);
  return true;
}

bool GOVTranslucentObject::Multiplies() const {
  // Black hides what it multiplies with only if it is dense and overprints as ink; otherwise it
  // counts as a color that others show through.
  const bool isInk = GOVLetsBeneathPrint(element) && GetLeastOpacity() >= kGOVDense;
  const auto isOfSpotInks = [](const GOColorSpaceResource& space) { return GOVIsOfSpotInks(space); };
  const auto isAsOpaque = [&](const GOColor& color) {  // or not seen
    return IsWhiteColor(color) || (isInk && GOVUnderlay::IsBlack(color));
  };
  const auto looksOpaque = [&](GOElement* part) {
    const GOVPaints paints(*part);
    return (paints.GetPath() || paints.GetText()) &&
           !paints.AnyColor([&](const GOColor& color, GOVSide) { return !isAsOpaque(color); });
  };
  // Without parts all_of holds, so an empty object doesn't multiply. One part that doesn't look
  // opaque is enough, but one spot ink space rules it out.
  return GOVBlendsWithBackground(element) && element.GetFillAlpha() > 0 &&
         !std::ranges::all_of(GetParts(), looksOpaque) &&
         std::ranges::none_of(GetParts(), [&](GOElement* part) { return GOVPaints(*part).AnySpace(isOfSpotInks); });
}

double GOVTranslucentObject::GetMostShown() const {
  double most = 0;
  if (GOVBlendsWithBackground(element)) return 1;
  for (GOElement* const part : GetParts()) {
    const GOVPaints paints(*part);
    // Here both alphas count: a part at 0.5 in a form at 0.5 shows 0.25.
    const double opacity = part->GetFillAlpha() * (isGroup_ ? element.GetFillAlpha() : 1);
    const bool hasColors = paints.GetPath() || paints.GetText();
    const bool isReadable = paints.GetText() && !isStamp && opacity >= kGOVFaint;
    if ((!hasColors || paints.HasColor(kGOVFill)) && !isReadable) most = std::max(most, opacity);
  }
  // Nothing counted, as with mere strokes or readable text, or an alpha of 0 throughout, is taken
  // as fully shown.
  return most > 0 ? most : 1;
}
