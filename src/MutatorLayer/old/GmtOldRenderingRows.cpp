/*
 * Turns the transparency and rendering settings of a version-2 profile into checks and fixes. Four
 * constant tables tie old keys to functions, and ConvertVersion2 appends them row by row in the
 * order that GmtGetOldRows gives. A function reads its further settings from GmtOldKeys and adds
 * selections and visitors to the GpetList it is handed. No state is kept between rows: where a
 * stronger fix makes a weaker one pointless, the weaker one reads the keys of the stronger one and
 * adds nothing.
 */
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/rendering/GOVCheckBlackGeneration.h"
#include "PDFObjectActions/checks/rendering/GOVCheckHalftone.h"
#include "PDFObjectActions/checks/rendering/GOVCheckHalftonePhase.h"
#include "PDFObjectActions/checks/rendering/GOVCheckTransfer.h"
#include "PDFObjectActions/checks/rendering/GOVCheckUnderColorRemoval.h"
#include "PDFObjectActions/checks/transparency/GOVCheckBlendingColorSpace.h"
#include "PDFObjectActions/checks/transparency/GOVCheckTransparency.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveBG.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHT.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHTP.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveTR.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveUCR.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeBlendingColorSpace.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"

// Transparency and rendering.
namespace {

enum OldRenderingSection : std::int32_t { kRendering = 1013, kTransparency = 1014 };

// For the objects that the key names.
template <class Visitor, std::int32_t kKind>
void CheckKind(GmtOldKeys& keys, GpetList& list) {
  // The kind comes before the visitor: its selection has to stand in the list first, and the
  // purpose that comes back is an argument of the visitor.
  const GOVPurpose purpose = GpetSelectObjectKind(list, keys.Long(kKind));
  list.Check<Visitor>(purpose);
}
template <class Visitor, std::int32_t kKind>
void FixKind(GmtOldKeys& keys, GpetList& list) {
  const GOVPurpose purpose = GpetSelectObjectKindToFix(list, keys.Long(kKind));
  list.Fix<Visitor>(purpose);
}

template <bool kForImages>
GpetIntentRule GetIntentRule(const GmtOldKeys& keys) {
  // Check and fix share this, so both judge by the same keys: 16012 and 16013 for images, 16009
  // and 16010 for the rest.
  return kForImages ? GpetIntentRule{true, keys.On(16012), keys.Long(16013)}
                    : GpetIntentRule{false, keys.On(16009), keys.Long(16010)};
}
template <bool kForImages>
void CheckIntent(GmtOldKeys& keys, GpetList& list) {
  GetIntentRule<kForImages>(keys).AppendCheck(list);
}
template <bool kForImages>
void FixIntent(GmtOldKeys& keys, GpetList& list) {
  // The row for 16014 and 16209 runs earlier and takes the intents away. Setting one afterwards
  // would work against that, so with both keys on nothing is added here. Otherwise the new intent
  // comes from 16208 for images and from 16206 for the rest.
  const bool removesAll = keys.On(16014) && keys.On(16209);
  if (!removesAll) GetIntentRule<kForImages>(keys).AppendFix(list, keys.Long(kForImages ? 16208 : 16206));
}

// Then the other fixes have nothing to do.
bool RemovesTransparency(const GmtOldKeys& keys) { return keys.On(17000) && keys.On(17200); }

template <GpetTransparentObjects kObjects>
void CheckTransparentObjects(GmtOldKeys&, GpetList& list) {
  GpetCheckTransparentObjects(list, kObjects);
}
template <GpetTransparentObjects kObjects, std::int32_t kRemove, std::int32_t kOverprint>
void FixTransparentObjects(GmtOldKeys& keys, GpetList& list) {
  // Two keys steer this fix, so its rows are free ones without a fix key, and both settings are
  // read here and handed on together.
  if (!RemovesTransparency(keys)) GpetFixTransparentObjects(list, kObjects, keys.On(kRemove), keys.On(kOverprint));
}

void SetBlendingSpace(GmtOldKeys& keys, GpetList& list) {
  using C = GOVChangeBlendingColorSpace;
  if (RemovesTransparency(keys)) return;
  // The stored number picks from this list by place, so the order of the three is part of the old
  // format.
  GpetSetBlendingSpace(list, keys.Map(17206, {C::kGray, C::kRGB, C::kCMYK}));
}

using enum GmtOldRow::Shape;
using enum GpetScope;

constexpr GmtOldRow kTransparencyFixRows[] = {
    {kFix, kTransparency, 17000, 17200, kOwn, [](GmtOldKeys&, GpetList& list) { GpetRemoveTransparency(list); }},
    {kFreeFix, kTransparency, 17001, kNoOldKey, kOwn,
     FixTransparentObjects<GpetTransparentObjects::kWithSpotColor, 17201, 17202>},
    {kFreeFix, kTransparency, 17002, kNoOldKey, kOwn,
     FixTransparentObjects<GpetTransparentObjects::kWithOverprint, 17203, 17204>},
    {kFix, kTransparency, 17003, 17205, kOwn, SetBlendingSpace},
};

constexpr GmtOldRow kTransparencyCheckRows[] = {
    {kCheck, kTransparency, 17000, kNoOldKey, kAll, GmtCheck<GOVCheckTransparency>},
    {kCheck, kTransparency, 17001, kNoOldKey, kOwn, CheckTransparentObjects<GpetTransparentObjects::kWithSpotColor>},
    {kCheck, kTransparency, 17002, kNoOldKey, kOwn, CheckTransparentObjects<GpetTransparentObjects::kWithOverprint>},
    {kCheck, kTransparency, 17003, kNoOldKey, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       // Narrows the check to pages with transparency; the blending space of other pages is not
       // reported.
       list.Select<GOVSelectTransparentPages>();
       list.Check<GOVCheckBlendingColorSpace>();
     }},
};

// Two fixes hang on 16000. Applying the transfer curves (16201) stands before removing them
// (16200), because a fix sees what earlier ones have made: the other way round, no curve would be
// left to apply.
constexpr GmtOldRow kRenderingFixRows[] = {
    {kFix, kRendering, 16000, 16201, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       const GOVPurpose purpose = GpetSelectObjectKindToFix(list, keys.Long(16001));
       GpetApplyTransferCurves(list, purpose);
     }},
    {kFix, kRendering, 16000, 16200, kOwn, FixKind<GOVChangeRemoveTR, 16001>},
    {kFix, kRendering, 16002, 16202, kOwn, FixKind<GOVChangeRemoveHT, 16003>},
    {kFix, kRendering, 16004, 16203, kOwn, FixKind<GOVChangeRemoveUCR, 16005>},
    {kFix, kRendering, 16006, 16204, kOwn, FixKind<GOVChangeRemoveBG, 16007>},
    {kFix, kRendering, 16014, 16209, kAll, [](GmtOldKeys&, GpetList& list) { GpetRemoveIntents(list); }},
    {kFix, kRendering, 16008, 16205, kOwn, FixIntent<false>},
    {kFix, kRendering, 16011, 16207, kOwn, FixIntent<true>},
    {kFix, kRendering, 16015, 16210, kAll, GmtFix<GOVChangeRemoveHTP>},
};

// Rows with CheckKind are kOwn because the kind brings its own selection.
constexpr GmtOldRow kRenderingCheckRows[] = {
    {kCheck, kRendering, 16000, kNoOldKey, kOwn, CheckKind<GOVCheckTransfer, 16001>},
    {kCheck, kRendering, 16002, kNoOldKey, kOwn, CheckKind<GOVCheckHalftone, 16003>},
    {kCheck, kRendering, 16004, kNoOldKey, kOwn, CheckKind<GOVCheckUnderColorRemoval, 16005>},
    {kCheck, kRendering, 16006, kNoOldKey, kOwn, CheckKind<GOVCheckBlackGeneration, 16007>},
    {kCheck, kRendering, 16008, kNoOldKey, kAll, CheckIntent<false>},
    {kCheck, kRendering, 16011, kNoOldKey, kAll, CheckIntent<true>},
    {kCheck, kRendering, 16014, kNoOldKey, kAll, [](GmtOldKeys&, GpetList& list) { GpetCheckAnyIntent(list); }},
    {kCheck, kRendering, 16015, kNoOldKey, kAll, GmtCheck<GOVCheckHalftonePhase>},
};

}  // namespace

// The extern declarations in GmtOldRows.h give these constants external linkage; without that
// include they would be local to this unit. With constinit they are ready before any dynamic
// initialisation.
constinit const GmtOldRows kGmtTransparencyFixes = kTransparencyFixRows;
constinit const GmtOldRows kGmtTransparencyChecks = kTransparencyCheckRows;
constinit const GmtOldRows kGmtRenderingFixes = kRenderingFixRows;
constinit const GmtOldRows kGmtRenderingChecks = kRenderingCheckRows;
