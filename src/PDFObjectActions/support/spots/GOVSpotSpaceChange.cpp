/*
 * Puts other colour spaces into the colours, image or shading of an element. ReplaceSpaces asks
 * Replace for each space in use, and FindReplacement answers from its tables or works down to the
 * base space, where the derived class decides in ReplaceSpace. Answers for images and for other
 * uses are kept apart, and spaces_ holds them together with the changed images and shadings until
 * EndRun.
 */
#include "PDFObjectActions/support/spots/GOVSpotSpaceChange.h"

#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// Streams, profiles and samples of functions, are never edited.
class SpaceCloneStrategy final : public GACloneStrategy {
 public:
  std::int32_t GetObjectAction(const GAObject& element) override { return element.Is(kGAStream) ? kGAShare : kGACopy; }
  std::int32_t GetEntryAction(const GInternedName&, const GAObject& value) override { return GetObjectAction(value); }
};

}  // namespace

GSharedObject<GOSpecialColorSpace> GOVSpotSpaceChange::CopySpace(const GOSpecialColorSpace& space) {
  GAObject object = space.GetObject();
  SpaceCloneStrategy strategy;
  object.ReplaceWithCopy(strategy, object.GetDoc());
  return GOSpaceAs<GOSpecialColorSpace>(GOObjectFactory::GetInstance()->CreateColorSpace(object));
}

const GOVSpotSpaceChange::Replacement& GOVSpotSpaceChange::FindReplacement(const GOColorSpaceRef& space,
                                                                           GOColorUse use) {
  auto& known = use == GOColorUse::kImage ? spaces_->ofImages : spaces_->ofOthers;
  if (const auto found = known.find(space); found != known.end()) return found->second;
  Replacement result;
  // A tiling pattern gets a null base, so neither branch below runs and the empty answer is stored
  // for it.
  const GOColorSpaceRef base =
      space->GetFamily() == GOColorSpaceResource::kTilingPattern ? nullptr : space->GetUltimateBaseSpace();
  if (base && base != space) {
    // The base is stored under its own key, so two palettes over one Separation space get the same
    // new base. A refusal of the base is copied too, and so reaches the elements that use the
    // palette.
    result = FindReplacement(base, use);
    if (result.space) result.space = GORebuildSpace(space, result.space);
  } else if (const auto special = GOSpaceAs<GOSpecialColorSpace>(base)) {
    const GAKeepModifiedScope unmodified(special->GetObject().GetDoc());  // until an element takes it
    result = ReplaceSpace(special, use);
  }
  return known.emplace(space, std::move(result)).first->second;
}

GOColorSpaceRef GOVSpotSpaceChange::Replace(const GOColorSpaceRef& space, GOColorUse use) {
  if (!space) return {};
  const Replacement& replacement = FindReplacement(space, use);
  if (replacement.refusal) Failure(*replacement.refusal);
  return replacement.space;
}

bool GOVSpotSpaceChange::ReplaceSpaces(GOElement& element) {
  const GOVPaints paints(element);
  GOImageInterface* const image = paints.GetImage();
  auto* const shading = dynamic_cast<GOShading*>(&element);
  // A mask has no colours of its own and is painted with the fill colour, so it goes the way of
  // paths and text.
  if ((!image || paints.IsMask()) && !shading) {
    const auto replace = [&](GOColor& color, GOVSide) {
      const GOColorSpaceRef space = Replace(color.GetColorSpace(), GOColorUse::kPath);
      if (space) color.SetColorSpace(space);
      return static_cast<bool>(space);
    };
    return GOVChangeOwnColors(element, replace, GetSides());
  }
  const GOColorUse use = image ? GOColorUse::kImage : GOColorUse::kPath;
  const GOColorSpaceRef space = GetSides() & kGOVFill ? Replace(paints.GetSpace(kGOVFill), use) : nullptr;
  if (!space) return false;
  if (image) {
    return spaces_->images.Change(
        *image, [&] { return image->SetColorSpace(space), true; }, GOVImageMemo::kSamples);
  }
  // The old resource has to be taken before SetColorSpace, because it is the key under which the
  // changed one is stored. Later elements with the old resource then get the one that the first of
  // them was given, and go on sharing it.
  const GSharedObject<GOShadingResource> old = shading->GetShadingResource();
  if (const auto known = spaces_->shadings.find(old); known != spaces_->shadings.end()) {
    shading->SetShadingResource(known->second);
    return true;
  }
  // A shading that does not take the space is not stored, so the next element that uses it tries
  // again.
  if (!shading->SetColorSpace(space)) return false;
  spaces_->shadings.emplace(old, shading->GetShadingResource());
  return true;
}

GOVEdit::Result GOVSpotSpaceChange::ChangeElement(GOElement& element) { return Changed(ReplaceSpaces(element)); }
