/*
 * Adds selectors, checks and fixes for rendering intents, transparency, overprint and transfer
 * curves to a GpetList. The functions keep no state of their own: what one selects stays in the
 * list for the steps that follow, so the order of the calls decides what a check or fix works on.
 * Functions that select a kind of object also return a GOVPurpose, which the caller passes on to
 * the fix. Steps for transparent objects share one selection, so that check and fix look for the
 * same objects.
 */
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"

#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/GOVCheckLogSelection.h"
#include "PDFObjectActions/checks/rendering/GOVCheckRenderingIntent.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeApplyTR.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRenderingIntent.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeRemoveTrans.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"
#include "PDFObjectActions/selectors/spots/GOVSelectSpotColor.h"
#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/selectors/structure/GOVSelectFormFromContents.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectByBlendingColorSpace.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"

namespace {

const GText kVectorIntentChanged{4309772,
                                 "Changed rendering intent for text and line art to %RequiredRenderingIntent%"};
const GText kImageIntentChanged{4309773, "Changed rendering intent for images to %RequiredRenderingIntent%"};
const GText kTransparentWithSpotColor{4308307, "Transparent objects using a spot color have been found"};
const GText kTransparentWithOverprint{4308308, "Transparent objects set to overprint have been found"};

// Stored numbers run from 0, absolute, to 3, saturation. Relative, 1, has no case of its own and
// shares the default, so 1 and 7 give the same name.
GBuffer GetIntentName(std::int32_t intent) {
  enum Intent : std::int32_t { kAbsolute, kRelative, kPerceptual, kSaturation };
  switch (intent) {
    case kAbsolute:
      return GOIntentName::kAbsoluteColorimetric.GetText();
    case kPerceptual:
      return GOIntentName::kPerceptual.GetText();
    case kSaturation:
      return GOIntentName::kSaturation.GetText();
    default:
      return GOIntentName::kRelativeColorimetric.GetText();
  }
}

std::int32_t GetElements(bool images) {
  return images ? GOVElementBits::kImages : GOVElementBits::kTexts | GOVElementBits::kPaths;
}

// Takes the visitor after it has been added to the list, by the reference that Check or Fix
// returns, and stops it from handling soft mask content.
void LeaveMasks(GOVAction& visitor) { visitor.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kSoftMaskContent); }

void SelectTransparentObjects(GpetList& list, GpetTransparentObjects objects) {
  using S = GOVSelectByOverprint;
  list.Select<GOVSelectTransparency>();
  list.Select<GOVSelectContentsFromForm>(GOVSelectContentsFromForm::kSelectContents);
  if (objects == GpetTransparentObjects::kWithSpotColor) {
    list.Select<GOVSelectSpotColor>();
  } else {
    // Each test judges one of two overprint settings and ignores the other, so the Or finds
    // objects with either one on. A single test for both would miss objects with just one.
    list.Select<S>(S::kOn, S::kNotJudged);
    list.Or<S>(S::kNotJudged, S::kOn);
  }
  // Joins the property chosen above with the transparency selected first; an object needs both.
  list.And();
}

}  // namespace

void GpetIntentRule::AppendCheck(GpetList& list) const {
  using S = GOVSelectByRenderingIntent;
  // The last argument is what is required, not what is reported: kIs for an intent that must be
  // there, kIsNot for one that must not.
  list.Check<GOVCheckRenderingIntent>(GetElements(forImages), GetIntentName(intent), mustBe ? S::kIs : S::kIsNot);
}

void GpetIntentRule::AppendFix(GpetList& list, std::int32_t replacement) const {
  // A forbidden intent is replaced only where it is used, but a required one is set on all objects
  // of the kind. For images with intent 2, a forbidden one selects just the perceptual images and
  // gives them `replacement`; a required one selects all images and makes them perceptual, and
  // `replacement` is ignored.
  if (!mustBe) {
    // The name comes before the elements here, the reverse of GOVCheckRenderingIntent above.
    list.Select<GOVSelectByRenderingIntent>(GetIntentName(intent), GetElements(forImages));
  } else if (forImages) {
    GpetSelectImages(list);
  } else {
    GpetSelectTextAndLineArt(list);
  }
  list.InContext(forImages ? kImageIntentChanged : kVectorIntentChanged,
                 [&] { GpetFixInside<GOVChangeRenderingIntent>(list, GetIntentName(mustBe ? intent : replacement)); });
}

void GpetCheckAnyIntent(GpetList& list) {
  list.Check<GOVCheckRenderingIntent>(GOVElementBits::kEveryElement, GOIntentName::kRelativeColorimetric.GetText(),
                                      GOVSelectByRenderingIntent::kIsNotSet);
}
void GpetRemoveIntents(GpetList& list) { list.Fix<GOVChangeRenderingIntent>(GBuffer()); }

// Selection and purpose are chosen in the same branch so that they cannot disagree. Kind 1 selects
// images and returns kGOVForImages, which makes GpetApplyTransferCurves touch images only.
GOVPurpose GpetSelectObjectKind(GpetList& list, std::int32_t kind) {
  enum Kind : std::int32_t { kTextAndLineArt, kImages };
  switch (kind) {
    case kTextAndLineArt:
      GpetSelectTextAndLineArt(list);
      return kGOVForTextOrLineArt;
    case kImages:
      GpetSelectImages(list);
      return kGOVForImages;
    default:
      list.All();
      return kGOVForAll;
  }
}

GOVPurpose GpetSelectObjectKindToFix(GpetList& list, std::int32_t kind) {
  const GOVPurpose purpose = GpetSelectObjectKind(list, kind);
  // With kGOVForAll everything is selected already, so there are no parents to add.
  if (purpose != kGOVForAll) GpetAddParentsToSelection(list);
  return purpose;
}

void GpetRemoveTransparency(GpetList& list) {
  list.Select<GOVSelectTransparency>();
  GpetAddUsers(list);
  list.Fix<GOVChangeRemoveTrans>();
  list.Pop();
}

void GpetSetBlendingSpace(GpetList& list, GOVChangeBlendingColorSpace::Space space) {
  list.Select<GOVSelectTransparentPages>();
  // Narrows the transparent pages to what has no blending space defined, so that one already set
  // is not overwritten.
  list.And<GOVSelectByBlendingColorSpace>(GOColorSpaceFamilySet{.notDefined = true},
                                          GOColorSpaceFamilySet{.notDefined = false});
  list.Fix<GOVChangeBlendingColorSpace>(space, GOVChangeBlendingColorSpace::kLeave);
}

void GpetCheckTransparentObjects(GpetList& list, GpetTransparentObjects objects) {
  const GText& found =
      objects == GpetTransparentObjects::kWithSpotColor ? kTransparentWithSpotColor : kTransparentWithOverprint;
  // Selection and check are both made inside the context. `found` refers to one of the constants
  // above, and its number also goes to the check: 4308307 for spot colors.
  list.InContext(found, [&] {
    SelectTransparentObjects(list, objects);
    LeaveMasks(list.Check<GOVCheckLogSelection>(std::int32_t{found}));
  });
}

void GpetFixTransparentObjects(GpetList& list, GpetTransparentObjects objects, bool remove, bool changeOverprint) {
  // Returns before anything is selected, so the list gets no selectors without a fix to use them.
  if (!remove && !changeOverprint) return;
  SelectTransparentObjects(list, objects);
  list.Dup();
  list.Or<GOVSelectFormFromContents>();  // a form may make them transparent
  if (remove) {
    GpetAddUsers(list);
    LeaveMasks(list.Fix<GOVChangeRemoveTrans>());
    // Undoes the widening by GpetAddUsers. It stays inside this branch so that the overprint
    // change starts from the same selection whether or not transparency was removed.
    list.Pop();
  }
  // The request is passed twice below, so both overprint settings get the same value: on for
  // objects with a spot color, off for those found by their overprint.
  const GOVChangeOverprint::Request overprint = objects == GpetTransparentObjects::kWithSpotColor
                                                    ? GOVChangeOverprint::kOverprint
                                                    : GOVChangeOverprint::kKnockout;
  if (changeOverprint) LeaveMasks(GpetFixInside<GOVChangeOverprint>(list, overprint, overprint));
}

void GpetApplyTransferCurves(GpetList& list, GOVPurpose purpose) {
  using Apply = GOVChangeApplyTR;
  constexpr std::int32_t kVectors = Apply::kPaths | Apply::kTexts;
  // A purpose other than the two named here, such as kGOVForAll, gets paths, texts and images
  // together.
  list.Fix<Apply>(purpose == kGOVForTextOrLineArt ? kVectors
                  : purpose == kGOVForImages      ? std::int32_t{Apply::kImages}
                                                  : kVectors | Apply::kImages,
                  GOVPrepressSupport::kOnTint);
}
