/*
 * Makes transparent objects opaque while keeping their look as far as opaque paint can. Shadows
 * become parts of their ground, masks become clips or stencils, and KeepLook has look_ treat what
 * is half transparent. Pictures go from ChangeImage through ChangeElement and ClipToMask to
 * MakeOpaque, which resets the state last. Groups pass through ChangeBeginForm, where they are
 * treated as one object. What gets lost travels as a pointer to its text, null for nothing, until
 * MakeOpaque reports it. BeginPage remembers the page, and EndPage compares it with the result.
 */
#include "PDFObjectActions/fixes/transparency/GOVChangeRemoveTrans.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeFlattenAnnotations.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeOpenTiles.h"
#include "PDFObjectActions/fixes/transparency/GOVInksOnOthers.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/structure/GOVSelectFormFromContents.h"
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectActions/support/colour/GOVPaperMix.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectActions/support/state/GOVMaskOutline.h"
#include "PDFObjectActions/support/state/GOVPlainForm.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

// Pictures and gradients can't stay without painting, so they go where they are not seen. A removal in front may have
// taken them out already.
bool MustGoToHide(const GOElement& element) {
  const bool paintsAlways = element.IsKind(GOObjectKind::kImage) || element.IsKind(GOObjectKind::kInlineImage) ||
                            element.IsKind(GOObjectKind::kShading);
  // Without a parent there is nothing to delete it from, and Delete relies on one.
  return paintsAlways && element.GetParent();
}

// What is wholly transparent, such as the text layer of some scans, would cover what lies beneath.
void HideUnseen(GOElement& element) {
  // Must run before the alphas are set to 1, as they tell what is unseen. Each side is judged
  // alone: a path with a fill alpha of 0.5 and a stroke alpha of 0 loses its stroke and keeps its
  // fill.
  const GOVPaints paints(element);
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    if (paints.GetAlpha(side) == 0) GOVStopPainting(paints, side);
  }
}

// Whether transparency of the form is that of all it paints. Objects in a plain one may have masks of their own, or
// none.
bool CountsAsWhole(GOForm& form) {
  if (form.HasTransparencyGroup() || !form.GetSoftMask()) return form.HasTransparencyGroup();
  GOVCollectGroup content;
  form.Accept(content);
  const auto isOwn = [](const GOElement* inner) { return inner->GetSoftMask() || inner->IsSoftMaskNone(); };
  // The first form collected is the form itself, whose mask is the one in question, so the search
  // among forms begins with the second.
  return std::ranges::none_of(content.elements, isOwn) &&
         std::none_of(content.forms.begin() + 1, content.forms.end(), isOwn);
}

// The path that is all of a group.
GOElement* FindOnlyPath(GOForm& group) {
  GOVCollectGroup content;
  group.Accept(content);
  // The one form is the group itself; a second would mean that something is nested in it.
  const bool isAlone = content.forms.size() == 1 && content.elements.size() == 1;
  return isAlone && content.elements[0]->IsKind(GOObjectKind::kPath) ? content.elements[0] : nullptr;
}

void Delete(GOElement& element, GOVLookOnGround& look) {
  // Comes first, while the element still exists and can be looked up.
  look.Forget(element);
  element.GetParent()->DeleteObject(element);
}

void HideGroup(GOForm& group, GOVLookOnGround& look) {
  GOVCollectGroup content;
  group.Accept(content);
  for (GOForm* const form : content.forms) form->GetContent();  // a damaged one stays as it is
  // The list was collected beforehand, so deleting an element does not disturb the walk through
  // the content.
  for (GOElement* const element : content.elements) {
    for (const GOVSide side : {kGOVFill, kGOVStroke}) GOVStopPainting(GOVPaints(*element), side);
    if (MustGoToHide(*element)) Delete(*element, look);
  }
}

constexpr double kTrace = 0.1;  // what shows less is no ground for white words

// Of all that an area or gradient paints in a box as far as it shows; none for several.
GOColor FindOnlyColor(GOElement& element, const GRect& box, const std::function<double(const GPoint&)>& getOpacity) {
  const GOVPaints paints(element);
  // A stroke may bring a second color, so a path that does more than fill has no single one.
  if (paints.GetPath() && paints.GetSides() != kGOVFill) return {};
  const std::optional<GOVPlacedGradient> gradient = GOVPlacedGradient::Find(element, kGOVFill);
  // Points with less than a tenth of opacity don't count, so another color in the part that has
  // all but faded does no harm.
  if (gradient) return gradient->FindOnlyColor(box, [&](const GPoint& point) { return getOpacity(point) >= kTrace; });
  return paints.GetPath() ? paints.GetColor(kGOVFill) : GOColor();
}

void PaintThrough(std::unique_ptr<GOImage> stencil, GOPath& area) {
  GOGraphicsState state;
  area.ExportGraphicsState(state);
  const auto clip = GMakeShared<GOClipPath>(area);
  clip->ImportGraphicsState(state);
  // The import below replaces the matrix, so the place of the stencil is kept here and set again
  // after it.
  const GMatrix place = stencil->GetMatrix();
  stencil->ImportGraphicsState(state);
  stencil->SetMatrix(place);
  stencil->SetClipping(area.GetClipping());
  stencil->AddClipping(clip);
  stencil->SetMarkedContentState(area.GetMarkedContentState());
  stencil->CopySelection(area);
  // The area stops filling only if the stencil has really been inserted; otherwise it stays
  // visible as it was.
  if (area.GetParent()->InsertObjectNextTo(area, std::move(stencil), true)) area.SetFillMode(kGONoFill);
}

// Whether a picture has a half-transparent ground, and not only lines and rims, which turn solid.
bool HasVeil(const GOElement& element) {
  constexpr double kSide = 8;  // points
  const auto* const image = dynamic_cast<const GOImage*>(&element);
  if (!image || !image->IsSoftMasked()) return false;
  const GSharedObject<GOXObjectResource> own = image->GetImageResource().GetSoftMask();
  const auto* const mask = dynamic_cast<const GOImageResource*>(own.Get());
  const GMatrix place = image->GetMatrix().Then(GOContextStack::GetUserMatrix());
  // The lengths of the picture's sides on the page, counted in steps of 8 points: one of 200 by 80
  // points gives 25 and 10.
  return mask && GOVMaskSamples(*mask).HasVeil(int(std::hypot(place.a, place.b) / kSide),
                                               int(std::hypot(place.c, place.d) / kSide), kGOVDense);
}

bool Shows(const GOClipRef& clip, GPoint point, const GMatrix& toClip) {
  // The point is a copy, so the caller's stays in its own space. It is asked for as a region
  // without size, and where there is no clip it shows.
  point.Transform(toClip);
  GQuad region;
  GQuad::FromRect(region, {point.x, point.y, point.x, point.y});
  return !clip || clip->IntersectsRegion(region, true);
}

}  // namespace

GOVChangeRemoveTrans::GOVChangeRemoveTrans(bool fillOverprints, bool strokeOverprints, bool hasSpotColor)
    : GOVClass({.id = 3133,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),  // masks are read as they were
      scope_(fillOverprints, strokeOverprints, hasSpotColor) {
  Ready();
}

void GOVChangeRemoveTrans::Fields(GOVFields& f) { scope_.Fields(f, !scope_.IsComplete()); }

bool GOVChangeRemoveTrans::CheckSettings(GString& message) const {
  if (scope_.IsComplete()) return true;
  message = kNoBox.ToString();
  return false;
}

// No page counts as transparent, but its group must go too. What paints with a pattern or a glyph takes the changed
// one.
void GOVChangeRemoveTrans::ExpandInto(GOVisitorList& list) const {
  auto remove = std::make_unique<GOVChangeRemoveTrans>(*this);
  remove->SetSelectedBelow();
  GOVScopes scopes(list);
  // These steps know nothing of the conditions of the scope and would also change objects outside
  // it, so they run only without one. They stand in front, so that the groups made of tiles are
  // there when transparency is removed.
  if (!scope_.HasCondition()) {
    GOVChangeTranslucentComments comments;
    comments.SetMode(GetMode());
    scopes.Add(comments).AddClone(GOVChangeOpenTiles());
  }
  scopes.Dup();
  // With a condition, what meets it is selected along with forms that may make their contents
  // transparent. Without one, what is transparent is joined with the pages, for the sake of their
  // groups.
  if (scope_.HasCondition()) {
    scopes.Narrow(GOVSelectTransparency(scope_.fill, scope_.stroke, scope_.spot))
        .Add(GOVSelectFormFromContents())  // a form may make them transparent
        .Or();
  } else {
    scopes.Add(GOVSelectTransparency()).Add(GOVSelectType(GOVKinds::kPage)).Or();
  }
  scopes.And()
      .Add(GOVSelectParentContentObject(/*masked=*/false, /*joined=*/true))
      .Append(std::move(remove))
      .Pop()
      .Pop();
}

const GOVShade& GOVChangeRemoveTrans::FindShade(const GOImage& image) {
  const GOImageResource& picture = image.GetImageResource();
  const auto found = shades_->try_emplace(picture.GetObject());
  // Read once for each picture. If that throws, the entry keeps its default value and later uses
  // of the picture get the same.
  if (found.second) GTry([&] { found.first->second = GOVReadShade(picture); });
  return found.first->second;
}

// A faint shadow goes, unless words need it. Others go where they would hide words, as do faint
// pictures that lie on others.
std::optional<double> GOVChangeRemoveTrans::FindUnwantedShade(GOElement& element) {
  auto* const image = dynamic_cast<GOImage*>(&element);
  if (!image || !image->IsSoftMasked()) return {};
  const GOVShade& shade = FindShade(*image);
  // The highest opacity that shows anywhere: a mask that reaches 0.6 on a picture with an alpha of
  // 0.5 gives 0.3.
  const double opacity = shade.most * image->GetFillAlpha();
  // What can't be seen goes in any case. A shade, which has a lightness, goes below kGOVFaint
  // unless it carries letters, and between that and kGOVDense if it hides some. Other pictures go
  // only below kGOVFaint, if they hide letters and look_ finds no color beneath them.
  const bool isUnwanted = opacity == 0 ? true
                          : shade.lightness && opacity < kGOVFaint
                              ? !CarriesLetters(element, nullptr)
                              : opacity < (shade.lightness ? kGOVDense : kGOVFaint) &&
                                    (shade.lightness || !look_->LiesOnColor(element)) && HidesLettersInShade(*image);
  // The opacity is answered rather than a plain yes, since the caller reports a loss only where it
  // is above 0.
  return isUnwanted ? std::optional(opacity) : std::nullopt;
}

// Whether a picture has a mask of its own that does more than cut it out.
bool GOVChangeRemoveTrans::HasFadingMask(const GOElement& element) {
  const auto* const image = dynamic_cast<const GOImage*>(&element);
  if (!image || !image->IsSoftMasked() || image->GetFillAlpha() == 0) return false;
  const GSharedObject<GOXObjectResource> own = image->GetImageResource().GetSoftMask();
  const auto* const mask = dynamic_cast<const GOImageResource*>(own.Get());
  return mask && FadesOut(*mask);
}

bool GOVChangeRemoveTrans::FadesOut(const GOImageResource& mask) {
  const auto found = fades_->try_emplace(mask.GetObject());
  bool& fades = found.first->second;
  // A mask that can't be read keeps the initial false and so counts as one without fading parts.
  if (found.second) GTry([&] { fades = GOVFadesOut(mask); });
  return fades;
}

// A soft shadow on a photo or panel becomes an opaque part of that, and is no longer seen itself.
bool GOVChangeRemoveTrans::ShadeGround(GOElement& element, GOElement& shadow) {
  constexpr double kFinest = 250;  // pixels
  if (scope_.HasCondition()) return false;
  const auto* const image = dynamic_cast<const GOImage*>(&shadow);
  // The mask may hang on the shadow or on the group around it. The shadow is asked first.
  GOElement& masked = shadow.GetSoftMask() ? shadow : element;
  GOSoftMaskDict* const mask = masked.GetSoftMask().Get();
  // Both alphas count for a shadow in a group, 0.5 and 0.4 giving 0.2, but a single object must
  // not be multiplied with itself.
  const double opacity = shadow.GetFillAlpha() * (&element == &shadow ? 1 : element.GetFillAlpha());
  // With a mask on each of the two, one would be dropped without a trace, so they are left alone.
  if (opacity == 0 || (&masked != &element && element.GetSoftMask())) return false;
  std::optional<GOVLookOnGround::Loss> loss;  // none where it stays
  GTry([&] {
    if (image && !mask && image->IsSoftMasked()) {
      const GOVShade& shade = FindShade(*image);
      const GSharedObject<GOXObjectResource> own = image->GetImageResource().GetSoftMask();
      auto* const shape = dynamic_cast<GOImageResource*>(own.Get());
      // A picture in one color is a shadow only if something shows through it or its rim fades; a
      // solid one is left to the other steps.
      if (shape && shade.lightness && shade.most > 0 && (opacity * shade.most < kGOVDense || HasFadingMask(*image)))
        loss = look_->Shade(element, shadow, *shape, image->GetMatrix(), shade.color);
    } else if (mask && FindStencil(*mask).IsShadow(shadow)) {
      const GOVMaskStencil& stencil = FindStencil(*mask);
      const GOColor& color = GOVPaints(shadow).GetColor(kGOVFill);
      GMatrix place = stencil.place.Then(masked.GetSoftMaskMatrix());
      // The matrix leads into the content around the group, but the shadow lies in the content of
      // the group, so the placement of that is undone. The cast holds because the two differ only
      // when ShadeGroundOfGroup passes a form as the element.
      if (&masked != &shadow) place = place.Then(static_cast<GOForm&>(element).GetPlacementMatrix().GetInverse());
      if (stencil.shape && color.GetValue() && color.GetColorSpace()->IsNonPattern())
        loss = look_->Shade(element, shadow, *stencil.shape, place, color);
    } else if (mask && FindStencil(*mask).gradient) {
      const GOVPlacedGradient& fade = *FindStencil(*mask).gradient;
      GMatrix place = masked.GetSoftMaskMatrix();
      // Leaves loss empty, so that this method answers false and the mask goes the way of others.
      if (!fade.FadesOut(place.Then(GOContextStack::GetUserMatrix()))) return;
      if (&masked != &shadow) place = place.Then(static_cast<GOForm&>(element).GetPlacementMatrix().GetInverse());
      // What shows of the shadow, in its own content. The clip of a group has to be brought there
      // before it can be intersected.
      GRect box = shadow.GetBoundingBox(kGOContentSpace);
      if (shadow.GetClipping()) box = box.Intersect(shadow.GetClipping()->GetBounds(kGOContentSpace));
      if (&element != &shadow && element.GetClipping()) {
        const GMatrix toShadow = static_cast<GOForm&>(element).GetPlacementMatrix().GetInverse();
        box = box.Intersect(element.GetClipping()->GetBounds(kGOContentSpace).Transform(toShadow));
      }
      if (box.IsEmpty() || box.IsUnbounded()) return;
      const GOColor color = FindOnlyColor(shadow, box, [&, toMask = place.GetInverse()](const GPoint& point) {
        return fade.GetOpacityAt(GPoint(point).Transform(toMask)).value_or(0);
      });
      if (!color.GetValue() || !color.GetColorSpace()->IsNonPattern()) return;
      const GRect onPage = GRect(box).Transform(GOContextStack::GetUserMatrix());
      // One pixel for each point of the longer side, up to 250: a panel of 120 by 40 points gets
      // 120, and one of 600 by 200 gets 250.
      const double length = std::min(std::max(onPage.GetWidth(), onPage.GetHeight()), kFinest);
      box.Transform(place.GetInverse());
      const GSharedObject<GOImageResource> shape = GOVPaintMask(*mask, *masks_, box, length);
      // The mask was painted for a box in its own space. This matrix spreads the unit square of
      // the picture over that box, and then leads on to the content of the shadow.
      place = GMatrix{box.GetWidth(), 0, 0, box.GetHeight(), box.x0, box.y0}.Then(place);
      if (shape) loss = look_->Shade(element, shadow, *shape, place, color);
    }
  });
  // No value means that nothing was drawn into a ground and the objects are untouched. Loss::kNone
  // is a value and means success.
  if (!loss) return false;
  if (const GText* const lost = GetText(*loss)) Failure(*lost);
  for (GOElement* const part : {&element, &shadow}) {
    part->ClearSoftMask();
    part->SetBlendMode(GOBlendModeName::kNormal);
    // An alpha of 0 makes MakeOpaque take the shadow away. Where both pointers are the same object
    // it gets 0 twice; a group around it gets 1, so that it is not treated as transparent again.
    part->SetFillAlpha(part == &shadow ? 0 : 1);
  }
  return true;
}

void GOVChangeRemoveTrans::ShadeGroundOfGroup(GOForm& group) {
  if (!group.HasTransparencyGroup()) return;
  GOVCollectGroup content;
  group.Accept(content);
  if (content.elements.size() != 1) return;
  // A photo may lie deeper, since FadeOut undoes the placement of each form around it. ShadeGround
  // knows one placement, hence the count of forms in the next line.
  if (auto* const photo = dynamic_cast<GOImage*>(content.elements[0])) FadeOut(group, *photo, content.forms);
  if (content.forms.size() == 1 && ShadeGround(group, *content.elements[0])) MakeOpaque(*content.elements[0], nullptr);
}

// Design programs put a photo that fades out into a group, which has the mask, and others into forms in that.
void GOVChangeRemoveTrans::FadeOut(GOElement& masked, GOImage& photo, const std::vector<GOForm*>& around) {
  constexpr double kFewest = 250, kMost = 1000;  // pixels on the longer side
  constexpr double kRim = 0.002;                 // of its size, which may be half covered
  constexpr double kFull = 0.9;                  // the page may cut off all that is fainter than half
  const GSharedObject<GOSoftMaskDict> mask = masked.GetSoftMask();
  const auto isOpen = [&](const GOElement* part) {
    return !GOVBlendsWithBackground(*part) && (part == &masked || !part->GetSoftMask());
  };
  // Only the object that has the mask may have one. Another on the way, or a blend mode, would
  // change the look in a way that one mask can't hold.
  if (scope_.HasCondition() || !isOpen(&photo) || !std::ranges::all_of(around, isOpen)) return;
  GTry([&] {
    if (mask && !photo.IsSoftMasked() && FindStencil(*mask).isShaded) {
      GMatrix place = masked.GetSoftMaskMatrix();
      const GOContent* content = masked.GetParent();
      for (GOForm* const form : around) {
        if (form->GetParent() != content) return;  // an empty one beside the photo
        // Goes inwards form by form, so that place ends in the content of the photo. The parents
        // are compared on the way to prove that the forms hold each other in this order.
        place = place.Then(form->GetPlacementMatrix().GetInverse());
        content = form->GetContent();
      }
      if (photo.GetParent() != content) return;
      // Browsers end the mask where they cut the photo off, others at the page. Pixels across that edge would turn
      // pale.
      GRect box = GRect{0, 0, 1, 1}.Transform(photo.GetMatrix());
      // Goes outwards again from the photo: each box is intersected in the space of its form
      // before the placement leads into the content around that.
      for (auto form = around.rbegin(); form != around.rend(); ++form)
        box = box.Intersect((*form)->GetBBox()).Transform((*form)->GetPlacementMatrix());
      const GMatrix& toPage = GOContextStack::GetUserMatrix();
      const GRect onPage =
          GRect(box).Transform(toPage).Intersect(GOContextStack::GetCurrentPage()->GetBox(GOPage::kMediaBox));
      // What lies beyond the media box is cut off, so that the fade ends at the page. The box then
      // returns from the space of the page to the content of the masked object.
      box = box.Intersect(GRect(onPage).Transform(toPage.GetInverse()));
      // The longer side gets one pixel for each point within these limits: 100 points give 250
      // pixels, and 1400 give 1000.
      const double length = std::clamp(std::max(onPage.GetWidth(), onPage.GetHeight()), kFewest, kMost);
      box.Transform(masked.GetSoftMaskMatrix().GetInverse());
      // Takes a strip off each side: a box that is 500 wide in the space of the mask loses 1 on
      // the left and 1 on the right.
      const double x = box.GetWidth() * kRim, y = box.GetHeight() * kRim;
      box = {box.x0 + x, box.y0 + y, box.x1 - x, box.y1 - y};
      const GSharedObject<GOImageResource> shape = GOVPaintMask(*mask, *masks_, box, length);
      const GMatrix toPhoto = GMatrix{box.GetWidth(), 0, 0, box.GetHeight(), box.x0, box.y0}.Then(place);
      // The mask goes only if the photo has taken over its fade. Otherwise it stays for
      // ClipToMask.
      if (shape && GOVFadesOut(*shape, kFull) && look_->FadeOut(masked, photo, *shape, toPhoto, PrintsInCMYK()))
        masked.ClearSoftMask();
    } else if (!mask && &masked == &photo && HasFadingMask(photo) && !FindShade(photo).lightness) {
      // Here the picture's own mask is the shape. Both fill the same unit square, so the matrix of
      // the photo serves as its place.
      const GSharedObject<GOXObjectResource> own = photo.GetImageResource().GetSoftMask();
      look_->FadeOut(photo, photo, static_cast<GOImageResource&>(*own), photo.GetMatrix(), PrintsInCMYK());
    }
  });
}

// LibreOffice puts a shadow into a group, which has its opacity.
void GOVChangeRemoveTrans::ChangeShade(GOForm& group) {
  const double opacity = group.GetFillAlpha();
  if (opacity == 1 || !group.HasTransparencyGroup()) return;
  GOVCollectGroup content;
  group.Accept(content);
  if (content.elements.size() != 1 || content.forms.size() != 1) return;
  GOElement& picture = *content.elements[0];
  if (auto* const image = dynamic_cast<GOImage*>(&picture)) GTry([&] { TakeEvenMask(*image); });
  // Read after TakeEvenMask, which may have changed it.
  const double own = picture.GetFillAlpha();
  // The picture gets the opacity of the group on trial, 0.8 and 0.5 giving 0.4, so that
  // FindUnwantedShade judges what really shows. If it is wanted, the old value returns and the
  // group keeps its own.
  picture.SetFillAlpha(own * opacity);
  if (!FindUnwantedShade(picture)) return picture.SetFillAlpha(own);
  // The opacity is in the picture now and would count twice if the group kept it.
  group.SetFillAlpha(1);
  ChangeElement(picture);
}

// White words on a bar would be lost with it, or with the part that the mask's area leaves out.
bool GOVChangeRemoveTrans::CarriesLetters(GOElement& element, const GOVMaskStencil* cut) {
  const GMatrix toMask = cut ? element.GetSoftMaskMatrix().GetInverse() : GMatrix();
  // Points inside the clip of the cut stay painted, so words there are not lost. Without a cut no
  // point stays, and words anywhere on the element count.
  const auto stays = [&](const GPoint& point) { return cut && Shows(cut->area->clip, point, toMask); };
  const auto* const image = dynamic_cast<const GOImage*>(&element);
  bool carries = false;
  GTry([&] {
    carries = look_->GetUnderlay().CarriesLetters(element, stays, image ? FindShade(*image).lightness : std::nullopt);
  });
  return carries;
}

// Words that can be read through a shade, or on it, would be lost where it turns solid.
bool GOVChangeRemoveTrans::HidesLetters(GOElement& element, const std::vector<GOElement*>& held,
                                        const GOVMaskStencil& stencil) {
  const GMatrix toMask = element.GetSoftMaskMatrix().GetInverse();
  // A point turns solid if it lies in the area that will be kept, but not in the dense part, which
  // looks solid already.
  const auto turnsSolid = [&](const GPoint& point) {
    return (!stencil.area || Shows(stencil.area->clip, point, toMask)) &&
           !(stencil.dense && Shows(stencil.dense, point, toMask));
  };
  // Browsers write black where a gradient is transparent, such as between the lines of hatching.
  const auto isGradient = [](GOElement* part) {
    const GOColorSpaceRef space = GOVPaints(*part).GetSpace(kGOVFill);
    return part->IsKind(GOObjectKind::kShading) || (space && space->As<GOShadingColorSpace>());
  };
  const std::optional<double> lightness =
      !stencil.area && std::ranges::any_of(held, isGradient) ? std::optional(0.0) : std::nullopt;
  const std::optional<GOVPlacedGradient> gradient =
      stencil.area ? GOVPlacedGradient::Find(element, kGOVFill) : std::nullopt;
  bool hides = false;
  GTry([&] {
    GOVUnderlay& underlay = look_->GetUnderlay();
    // A first test over the whole region that turns solid. The finer one below is made only if
    // this finds nothing and both the paint and the mask are gradients.
    hides = underlay.HidesLetters(element, turnsSolid, [&](const GPoint&) { return lightness; });
    const auto getLightness = [&](const GPoint& point) { return gradient->GetLightnessAt(point); };
    if (hides || !gradient || !stencil.gradient) return;
    // A clip can't tell points apart where the mask has small coordinates.
    const auto getOpacity = [&](const GPoint& point) {
      return stencil.gradient->GetOpacityAt(GPoint(point).Transform(toMask)).value_or(0);
    };
    const auto stays = [&](const GPoint& point) { return stencil.dense && getOpacity(point) >= kGOVDense; };
    // More than half of the highest opacity turns solid: with a most of 0.8, a point with 0.5 does
    // and one with 0.3 does not. Points outside the gradient count as 0.
    const auto becomesSolid = [&](const GPoint& point) {
      return getOpacity(point) > stencil.most / 2 && !stays(point);
    };
    // It stays for other words that can be read there alone.
    hides = !underlay.CarriesLetters(element, stays) && underlay.HidesLetters(element, becomesSolid, getLightness);
  });
  return hides;
}

// Office programs paint a bar that fades out as a picture.
bool GOVChangeRemoveTrans::CarriesLettersInFade(GOImage& image) {
  // The cheaper questions come first, as the samples of the mask need not be read where no words
  // lie on the picture.
  if (!image.IsSoftMasked() || !CarriesLetters(image, nullptr)) return false;
  bool carries = false;
  GTry([&] {
    const GSharedObject<GOXObjectResource> own = image.GetImageResource().GetSoftMask();
    const auto* const mask = dynamic_cast<const GOImageResource*>(own.Get());
    if (!mask) return;
    const GOVMaskSamples samples(*mask);
    if (samples.shown.empty()) return;
    const double most = samples.most;
    const GMatrix toImage = image.GetMatrix().GetInverse();
    const auto stays = [&](GPoint point) {
      point.Transform(toImage);
      const double opacity = samples.GetMostNear(point, 0);
      // Marks what a cut at half would not change for the words. With a most of 200, samples up to
      // 20 count as nothing and those above 100 remain; words on the values between would lose
      // their ground. ChangeImage then cuts at kTrace instead.
      return opacity <= kTrace * most || opacity > most / 2;
    };
    carries = look_->GetUnderlay().CarriesLetters(image, stays, FindShade(image).lightness);
  });
  return carries;
}

bool GOVChangeRemoveTrans::HidesLettersInShade(const GOImage& image) {
  bool hides = false;
  GTry([&] {
    const GSharedObject<GOXObjectResource> own = image.GetImageResource().GetSoftMask();
    const auto* const mask = dynamic_cast<const GOImageResource*>(own.Get());
    const auto getLightness = [&](const GPoint&) { return FindShade(image).lightness; };
    // Asked for the whole picture first, so that the mask is read only if there are words beneath
    // that could be hidden.
    if (!mask || !look_->GetUnderlay().HidesLetters(
                     image, [](const GPoint&) { return true; }, getLightness))
      return;
    const GOVMaskSamples samples(*mask);
    if (samples.shown.empty()) return;
    const GMatrix toImage = image.GetMatrix().GetInverse();
    const auto turnsSolid = [&](GPoint point) {
      point.Transform(toImage);
      const double opacity = samples.GetMostNear(point);
      // Hides words anew only where it gets solid, above half of the highest sample, and was not
      // dense before. Samples go up to 255: one of 128 with an alpha of 0.5 is an opacity of about
      // 0.25.
      return opacity > samples.most / 2 && opacity / 255 * image.GetFillAlpha() < kGOVDense;
    };
    hides = look_->GetUnderlay().HidesLetters(image, turnsSolid, getLightness);
  });
  return hides;
}

// A mask becomes a clip: exactly that where it only says show or hide. Answers what got lost by that.
const GText* GOVChangeRemoveTrans::ClipToMask(GOElement& element) {
  GOSoftMaskDict* const mask = element.GetSoftMask().Get();
  if (!mask) return nullptr;
  before_->ExpectEdge(element, element.GetFillAlpha());
  using Fate = GOVMaskStencil::Fate;
  GOVMaskStencil& stencil = FindStencil(*mask);
  const GText* loss = nullptr;
  GOClipRef clip;
  GOElement* pale = nullptr;
  if (stencil.isShaded) {
    // Cairo makes pictures of gradients, too.
    if (stencil.IsShadow(element)) {
      // A faint shadow under words is shown as a whole, so that they stay readable. One that would
      // turn solid over words goes instead.
      const bool isFaint = stencil.IsFaintShadow(element);
      if (isFaint && CarriesLetters(element, nullptr)) {
        element.ClearSoftMask();
        return &kShowsAll;
      }
      if (!isFaint && element.GetFillAlpha() * stencil.most < kGOVDense && HidesLetters(element, {&element}, stencil)) {
        element.SetFillAlpha(0);
        return &kIsGone;
      }
      // The mask stays on the element here: KeepLook passes such a shadow by, and MakeOpaque needs
      // the matrix of the mask to place the stencil.
      return isFaint ? &kIsGone : stencil.shape && FadesOut(*stencil.shape) ? &kHasHardEdge : nullptr;
    }
    GOVCollectGroup content;
    element.Accept(content);
    if (content.elements.empty()) return nullptr;  // InDesign masks many such groups
    stencil.Trace(*masks_);
    // A mask with one value all over, on a single path, says no more than an opacity. It is then
    // moved to whatever has its turn as a whole, the group if there is one, and KeepLook can mix
    // it with the color beneath.
    if (stencil.isEven && content.elements.size() == 1 && GOVPaints(*content.elements[0]).GetPath() &&
        look_->LiesOnColor(element)) {
      // What a form holds has no turn of its own, but a group has.
      const auto group = std::ranges::find_if(content.forms, &GOForm::HasTransparencyGroup);
      if (group != content.forms.end()) pale = *group;
      if (content.forms.empty()) pale = &element;
    }
    Fate fate = pale ? Fate::kCut : stencil.Decide(element, content);
    // These are the cases in which parts that were half transparent end up as solid paint and may
    // cover words.
    const bool turnsSolid = fate == Fate::kKept || fate == Fate::kCut || !stencil.area;
    if (!pale && turnsSolid && GOVMaskStencil::IsPlainArea(content.elements) &&
        HidesLetters(element, content.elements, stencil)) {
      // The dense part is kept if there is one, as it hid the words before as well. Its clip takes
      // precedence over that of the area further down.
      fate = stencil.dense ? Fate::kCut : Fate::kGone;
      clip = stencil.dense;
    }
    if (fate == Fate::kKept) return nullptr;
    const bool losesPart = fate == Fate::kGone || (fate == Fate::kCut && stencil.isFaded);
    // Losing a part is accepted only if no words stand on it. With a cut, just those outside its
    // clip count; if the object would go, all of them do. The mask is still there and KeepLook
    // clears it.
    if (fate == Fate::kWhole || (losesPart && CarriesLetters(element, fate == Fate::kCut ? &stencil : nullptr)))
      return &kShowsAll;
    if (fate != Fate::kCut) {
      // Alphas of 0 are the sign for the later steps: MakeOpaque stops the painting or deletes the
      // object, and ChangeBeginForm hides the group.
      element.SetFillAlpha(0);
      element.SetStrokeAlpha(0);
      return fate == Fate::kGone ? &kIsGone : nullptr;
    }
    if (stencil.isFaded) loss = stencil.LosesObjects(element) ? &kIsGone : &kHasHardEdge;
  }
  if (!stencil.area) return loss;
  if (!clip) clip = stencil.area->clip;
  const GRect& hidden = stencil.area->hidden;
  bool isHidden = false;
  GTry([&] {  // a form may lack its box
    const GRect box = element.GetBoundingBox(kGOContentSpace).Transform(element.GetSoftMaskMatrix().GetInverse());
    // An object that lies wholly in the hidden part is taken away rather than clipped to nothing.
    // If its box can't be found, isHidden stays false and the clip does the work.
    isHidden = !hidden.IsEmpty() && GOVBoxTests::IsInside(box, hidden, 0.01);
  });
  if (isHidden) {
    element.SetFillAlpha(0);
    element.SetStrokeAlpha(0);
  } else if (clip) {
    stencil.CutOut(element, clip);
  }
  if (pale) {  // its mask is no more than an opacity
    GOVCollectGroup content;
    element.Accept(content);
    for (GOForm* const form : content.forms) form->GetContent();  // a damaged one stays as it is
    // An alpha of 0.5 under a mask of 0.6 becomes 0.3. The mask has to go after that, or it would
    // count twice.
    pale->SetFillAlpha(pale->GetFillAlpha() * stencil.most);
    pale->SetStrokeAlpha(pale->GetStrokeAlpha() * stencil.most);
    element.ClearSoftMask();
  }
  return loss;
}

// Ghostscript puts an area that is painted through a picture into a group, which has the mask.
void GOVChangeRemoveTrans::ChangeMaskedArea(GOForm& group) {
  GOSoftMaskDict* const mask = group.GetSoftMask().Get();
  GOElement* const area = mask && FindStencil(*mask).resource ? FindOnlyPath(group) : nullptr;
  // An area with a mask of its own has no room for a second one, so the group keeps its mask.
  if (!area || area->GetSoftMask()) return;
  // The matrix was meant for the content around the group. Undoing the placement of the group
  // makes it fit the content in which the area lies.
  area->SetSoftMask(group.GetSoftMask(), group.GetSoftMaskMatrix().Then(group.GetPlacementMatrix().GetInverse()));
  area->SetFillAlpha(area->GetFillAlpha() * group.GetFillAlpha());
  group.ClearSoftMask();
  group.SetFillAlpha(1);
  ChangeElement(*area);
}

GOVEdit::Result GOVChangeRemoveTrans::ChangeElement(GOElement& element) {
  const auto isSeparation = [](GOColorSpaceResource& space) {
    return space.GetFamily() == GOColorSpaceResource::kSeparation;
  };
  // Forms pass even if the scope asks for spot colors, since they have no paint of their own that
  // could be tested.
  if (scope_.spot && !element.IsKind(GOObjectKind::kForm) && !GOVPaints(element).AnySpace(isSeparation))
    return kUnchanged;
  if (!element.IsKind(GOObjectKind::kForm)) GTry([&] { GOVMultiplyWhereItOverprints(element); });
  const bool isArea = element.IsKind(GOObjectKind::kPath) || element.IsKind(GOObjectKind::kShading);
  // Pictures have tried this in ChangeImage already. It stands before all that changes the mask or
  // the opacity, which it needs as they were.
  if (isArea && ShadeGround(element, element)) return MakeOpaque(element, nullptr);
  if (const std::optional<double> opacity = FindUnwantedShade(element)) {
    element.SetFillAlpha(0);
    return MakeOpaque(element, *opacity > 0 ? &kIsGone : nullptr);
  }
  // Mask and matrix are kept here because ClipToMask may clear them, and the stencil is still
  // needed for the colors below.
  const GSharedObject<GOSoftMaskDict> mask = element.GetSoftMask();
  const GMatrix place = element.GetSoftMaskMatrix();
  const GText* loss = ClipToMask(element);
  if (mask) {
    GOVMaskStencil& stencil = FindStencil(*mask);
    GTry([&] { GOVSpreadShownColors(element, stencil.gradient, place, stencil.gradients); });
  }
  // The picture's own mask is cut to a stencil later, which leaves a hard edge where it fades. An
  // earlier loss is not replaced: one message for each object.
  if (!loss && HasFadingMask(element)) loss = &kHasHardEdge;
  if (!loss && GOContextStack::GetCurrentAnnotation()) {  // the page is compared without these
    GTry([&] {
      if (HasVeil(element)) loss = &kHides;
    });
  }
  if (auto* const image = dynamic_cast<GOImage*>(&element); image && image->IsSoftMasked()) {
    const GOVShade& shade = FindShade(*image);
    const double opacity = shade.most * image->GetFillAlpha();
    before_->ExpectEdge(element, opacity);
    if (!shade.lightness) {
      // The strongest part of the mask becomes the opacity of the picture, so that KeepLook can
      // work with it. A mask that reaches 0.6 under an alpha of 1 leaves 0.6.
      image->SetFillAlpha(opacity);  // its mask only cuts it out from here on
    } else if (!loss && opacity < kGOVFaint) {
      // A shade as faint as this would have gone in FindUnwantedShade if it carried no letters. It
      // stays for them, and is solid from here on.
      loss = &kIsSolid;
    }
  }
  return MakeOpaque(element, loss);
}

// Answers what got lost.
const GText* GOVChangeRemoveTrans::KeepLook(GOElement& element) {
  using Loss = GOVLookOnGround::Loss;
  if (GOSoftMaskDict* const mask = element.GetSoftMask().Get()) {
    // A shadow is not treated here, since a stencil takes its place in MakeOpaque, which finds it
    // by the mask.
    if (FindStencil(*mask).IsShadow(element)) return nullptr;
    element.ClearSoftMask();  // a clip has taken its place, or it shows as a whole
  }
  Loss loss = Loss::kNone;
  const double opacity = element.GetFillAlpha();
  const bool isKept = GTry([&] { loss = look_->Keep(element, PrintsInCMYK()); });
  // If Keep throws, the loss is judged by the opacity alone: a faint object becomes solid, a
  // denser one hides what is beneath. With 0 or 1 nothing changes.
  if (!isKept && opacity > 0 && opacity < 1) loss = opacity < kGOVFaint ? Loss::kIsSolid : Loss::kHides;  // damaged
  return GetText(loss);
}

const GText* GOVChangeRemoveTrans::GetText(GOVLookOnGround::Loss loss) const {
  using Loss = GOVLookOnGround::Loss;
  switch (loss) {
    case Loss::kNone:
      return nullptr;
    case Loss::kIsSolid:
      return &kIsSolid;
    case Loss::kHides:
      return &kHides;
    case Loss::kIsLeftOut:
      return &kIsLeftOut;
    case Loss::kIsDull:
      return &kIsDull;
    case Loss::kTakesInks:
      return *printsInCMYK_ == false ? &kTakesInks : nullptr;
  }
  return nullptr;
}

GOVEdit::Result GOVChangeRemoveTrans::MakeOpaque(GOElement& element, const GText* loss) {
  // Forms are left out because ChangeBeginForm has already called KeepLook for groups, before
  // their group was removed.
  if (!element.IsKind(GOObjectKind::kForm)) {
    if (GOVLetsBeneathPrint(element))
      GTry([&] { GOVHideWhiteGround(element); });  // half of it would lighten its ground
    const GText* const lost = KeepLook(element);
    // The loss that the caller found comes first; that of the look is used only if there is none.
    if (!loss) loss = lost;
  }
  if (loss) Failure(*loss);
  // Pictures and gradients with an alpha of 0 are deleted, and this method must not touch them
  // afterwards. ChangeImage tells that case by the missing parent.
  if (element.GetFillAlpha() == 0 && MustGoToHide(element)) {
    SetRemovedContentMode(true);
    LogInstance();  // while it has its box
    SetRemovedContentMode(false);
    Delete(element, *look_);
    return kChanged;
  }
  // Has to come before the blend mode is reset below, since that mode is what lets the colors
  // beneath print.
  if (GOVLetsBeneathPrint(element)) {
    GTry([&] {  // drawn glyphs may be damaged
      GOVOverprintInks(element, PrintsInCMYK());
      GOVHideWhiteGround(element);
    });
  }
  // White in these modes takes only the color of a drawing, which is better kept than covered.
  if (element.GetBlendMode() == GOBlendModeName::kColor || element.GetBlendMode() == GOBlendModeName::kSaturation ||
      element.GetBlendMode() == GOBlendModeName::kHue)
    GTry([&] { GOVHideWhiteGround(element); });
  HideUnseen(element);
  const GOVPaints paints(element);
  // A stencil of its shape takes the place of a shadow.
  std::unique_ptr<GOImage> shadow;
  bool isFaint = false;
  if (GOSoftMaskDict* const mask = element.GetSoftMask().Get()) {
    const GOVMaskStencil& stencil = FindStencil(*mask);
    if (stencil.IsShadow(element)) {
      // Made while the element still has its mask, which gives the place, but put in below.
      shadow = std::make_unique<GOImage>(stencil.resource);
      shadow->SetMatrix(stencil.place.Then(element.GetSoftMaskMatrix()));
      isFaint = stencil.IsFaintShadow(element);
    }
  }
  element.SetAlphaIsShape(false);
  element.SetBlendMode(GOBlendModeName::kNormal);
  element.SetFillAlpha(1);
  element.SetStrokeAlpha(1);
  element.ClearSoftMask();
  if (element.IsKind(GOObjectKind::kText)) element.SetTextKnockout(true);
  // PaintThrough copies the state of the path to the stencil, so it may run only now that this
  // state is opaque. A faint shadow gets no stencil and just stops painting.
  if (shadow) isFaint ? GOVStopPainting(paints, kGOVFill) : PaintThrough(std::move(shadow), *paints.GetPath());
  return Changed();
}

// Matplotlib and office programs write the opacity of a picture as a soft mask in one value.
void GOVChangeRemoveTrans::TakeEvenMask(GOImage& image) {
  const GSharedObject<GOXObjectResource> own = image.GetImageResource().GetSoftMask();
  const auto* const mask = image.IsSoftMasked() ? dynamic_cast<const GOImageResource*>(own.Get()) : nullptr;
  if (!mask) return;
  const auto found = evenMasks_->try_emplace(mask->GetObject());
  if (found.second) found.first->second = GOVReadEvenOpacity(*mask);
  const std::optional<double> opacity = found.first->second;
  // Without an even value the mask is more than an opacity and stays. One of 0 is not taken over
  // either, so that FindUnwantedShade still meets a masked picture.
  if (!opacity || opacity == 0) return;
  const auto unmask = [&] {
    GOVSamples::Unblend(image);
    image.DisableMasking();
    return true;
  };
  // Multiplied only if the mask has gone, or its opacity would count twice. An even mask of 0.4 on
  // a picture with an alpha of 1 gives 0.4.
  if (images_->Change(image, unmask, GOVImageMemo::kSamples, "even"))
    image.SetFillAlpha(image.GetFillAlpha() * *opacity);
}

// On empty paper, cut-out photos and drawings keep soft edges and thin lines, also logos in one color. Shadows may lie
// on each other, so that all are treated alike.
void GOVChangeRemoveTrans::TakeMaskOnPaper(GOImage& image) {
  const GOElement& element = image;
  const bool looksBlended = GOVBlendsWithBackground(element) && !GOVLetsBeneathPrint(element);
  if (scope_.HasCondition() || element.GetSoftMask() || looksBlended || !image.IsSoftMasked()) return;
  const GOVShade& shade = FindShade(image);
  // A shade that is not dense or has a fading rim is a shadow and stays out of this. A dense one
  // without such a rim, like a logo in one color, is mixed with the paper.
  const bool isShadow = shade.lightness && (image.GetFillAlpha() * shade.most < kGOVDense || HasFadingMask(image));
  if (isShadow || !look_->LiesOnWhite(image)) return;
  images_->Change(
      image, [&] { return GOVMixWithPaperByMask(image); }, GOVImageMemo::kSamples, "mask on paper");
}

GOVEdit::Result GOVChangeRemoveTrans::ChangeImage(GOImage& image) {
  // First, so that the steps below see an opacity instead of a mask where the two mean the same.
  GTry([&] { TakeEvenMask(image); });
  GTry([&] { TakeMaskOnPaper(image); });
  FadeOut(image, image, {});
  if (ShadeGround(image, image)) return MakeOpaque(image, nullptr);
  // These three are settled before ChangeElement, which changes the alpha that they are judged by.
  const bool isGround = CarriesLettersInFade(image);
  const bool isCover = !isGround && image.IsSoftMasked() && FindShade(image).lightness && HidesLettersInShade(image);
  const bool isDrawing = image.IsSoftMasked() && FindShade(image).hasThinLines && !HasFadingMask(image);
  // The share of opacity from which a pixel is part of the stencil. A ground for words and thin
  // lines keep all above a trace, and other pictures are cut at half. A cover keeps just what was
  // dense; dividing by its highest opacity makes the limit relative to that, and 0.99 keeps it
  // below 1.
  const double share = isGround || isDrawing ? kTrace
                       : isCover             ? std::min(kGOVDense / FindShade(image).most, 0.99)
                                             : 0.5;
  const Result result = ChangeElement(image);
  if (!image.GetParent()) return result;  // it went
  const bool hasOpacity = image.GetImageResource().GetOpacityMode() != GOImageResource::kNoOpacity;
  if (result != kChanged || !(image.IsSoftMasked() || hasOpacity)) return result;
  // What a mask cuts out, such as the writing of scans that lies over a picture of the paper, needs no transparency.
  const auto makeOpaque = [&] {
    GOVSamples::Unblend(image);  // or the edge would keep the color of the ground with which it was mixed
    GSharedObject<GOImageResource> stencil;
    // If no stencil can be made, the picture is shown without any mask.
    if (!hasOpacity) GTry([&] { stencil = image.GetImageResource().CreateStencilFromSoftMask(nullptr, share); });
    image.DisableMasking();
    if (stencil) image.SetStencilMask(*stencil);
    return true;
  };
  // The words keep the variants apart, since a picture used in several places may be a ground in
  // one and a cover in another, with different shares.
  images_->Change(image, makeOpaque, GOVImageMemo::kSamples, isGround ? "ground" : isCover ? "cover" : "");
  return result;
}

GOVEdit::Result GOVChangeRemoveTrans::ChangeBeginForm(GOForm& form) {
  if (scope_.HasCondition() && !GOVSelectTransparency().SelectElement(form)) return kUnchanged;
  if (form.HasTransparencyGroup()) {
    if (form.GetFillAlpha() < kGOVDense) before_->ExpectFaintGroup(form);
    GTry([&] { GOVMultiplyWhereItOverprints(form); });
  }
  // These three move a mask or an opacity between the group and its only content. They must be
  // done before CountsAsWhole and ClipToMask look at what the group still has.
  ShadeGroundOfGroup(form);
  ChangeMaskedArea(form);
  ChangeShade(form);
  const bool isWhole = CountsAsWhole(form);
  GOSoftMaskDict* const mask = form.GetSoftMask().Get();
  // A plain form whose objects have masks of their own, or none, is not clipped as a whole. If its
  // mask is shaded, that is reported as showing all.
  const GText* loss = isWhole ? ClipToMask(form) : mask && FindStencil(*mask).isShaded ? &kShowsAll : nullptr;
  if (form.HasTransparencyGroup() && GOVLetsBeneathPrint(form)) {
    GOVOverprintInksOfGroup(form, PrintsInCMYK());
  }
  if (form.HasTransparencyGroup()) {
    // A group mixes as one object, so its look is kept here, while it is still a group.
    const GText* const lost = KeepLook(form);
    if (!loss) loss = lost;
  } else {
    form.ReadContent();  // its objects keep the opacity around it, and have their turn
  }
  // The opacity of a form is reset to 1 below, so what was hidden by an alpha of 0 must stop
  // painting first.
  if (isWhole && form.GetFillAlpha() == 0) HideGroup(form, *look_);
  // Held before MakeOpaque resets the state, as the plain form inside gets it at the end. That
  // form is looked for while the group is still there.
  const GOStateRef<GOTransparencyState> before = form.GetTransparencyState();
  GOForm* const alone = before->IsOpaque() ? nullptr : GOVFindPlainFormAlone(form);
  if (!scope_.HasCondition() && form.HasTransparencyGroup()) {
    if (form.IsIsolated()) GTry([&] { GOVCoverWithGround(form); });  // drawn glyphs may be damaged
    form.RemoveTransparencyGroup();
  }
  const Result result = MakeOpaque(form, loss);
  if (alone) GOVPassOnTransparency(form, *before);
  return result;
}

GOVEdit::Result GOVChangeRemoveTrans::ChangeBeginPage(GOPage& page) {
  if (scope_.HasCondition() || !page.HasTransparencyGroup()) return kUnchanged;
  page.RemoveTransparencyGroup();
  return Changed();
}

void GOVChangeRemoveTrans::BeginPage(GOPage& page) {
  // Remembered before the base class lets any change begin.
  before_->Remember(page, isForScreens_);
  *printsInCMYK_ = GOVPrintsInCMYK(page);
  GOVDefaultChange::BeginPage(page);
}

void GOVChangeRemoveTrans::EndPage(GOPage& page) {
  const std::optional<std::vector<GOVLookBefore::Loss>> losses = before_->Compare(page);
  // No value means that the page could not be compared, which is reported once; the loop then runs
  // over an empty list.
  if (!losses) Failure(kIsNotCompared);
  for (const GOVLookBefore::Loss& loss : losses.value_or(std::vector<GOVLookBefore::Loss>())) {
    if (loss.ink && losesNoInks_) continue;
    *lossPlace_ = &loss.place;
    if (loss.ink) {
      Failure(loss.isGain ? kGainsInk : kLosesInk).Value("SpotColorName", GOVSpotNameText(*loss.ink));
    } else {
      Failure(loss.isOnScreen ? kNeedsOverprint : kLooksDifferent);
    }
  }
  // It points into the list of losses, so it must be reset before that ends with this method.
  lossPlace_.Reset();
  before_.Reset();
}

std::unique_ptr<GrObjectID> GOVChangeRemoveTrans::MakeObjectID() {
  return *lossPlace_ ? (*lossPlace_)->Clone() : GOVDefaultChange::MakeObjectID();
}

GOVEdit::Result GOVChangeRemoveTrans::ChangeAnnotation(GOAnnotation& annotation) {
  const bool isTranslucent = annotation.GetOpacity() != 1;
  bool hasChanged = isTranslucent;
  annotation.SaveAppearances();
  const GTable<GSharedObject<GOAnnotationAppearance>> appearances = annotation.LoadAppearances();
  for (const auto& appearance : appearances) {
    // Appearances without a group stay as they are, and the annotation counts as changed only if
    // one had a group or its opacity was not 1.
    if (!appearance->GetStream().GetDict().Contains("Group"_name)) continue;
    appearance->RemoveTransparencyGroup();
    annotation.SetAppearanceStream(appearance->GetWhich(), appearance->GetState(), appearance->GetStream());
    hasChanged = true;
  }
  if (isTranslucent) annotation.SetOpacity(1);
  // Without an appearance the viewer draws the annotation itself. Once opaque, it can cover what
  // showed through it.
  if (isTranslucent && appearances.IsEmpty() && GOVCoversAsDrawnByViewers(annotation)) Failure(kHides);
  return Changed(hasChanged);
}

const GOVRegistration<GOVChangeRemoveTrans> kRegisterChangeRemoveTrans;
