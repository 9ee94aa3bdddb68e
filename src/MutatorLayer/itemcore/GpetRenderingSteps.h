#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeBlendingColorSpace.h"
#include "PDFObjectActions/support/state/GOVPurpose.h"

// What items of rendering and transparency share with the settings of old profiles, as functions of plain values.

// The rendering intent that images, or text and line art, must have or must not have. Intents are numbered as they are
// stored; an unknown one is relative colorimetric.
struct GpetIntentRule {
  bool forImages, mustBe;
  std::int32_t intent;
  void AppendCheck(GpetList& list) const;
  // `replacement` is for an intent that must not be.
  void AppendFix(GpetList& list, std::int32_t replacement) const;
};
void GpetCheckAnyIntent(GpetList& list);
void GpetRemoveIntents(GpetList& list);

// Selects text and line art for 0, images for 1, and all for any other number.
GOVPurpose GpetSelectObjectKind(GpetList& list, std::int32_t kind);
// The same for a fix, which reaches patterns and Type 3 glyphs only through what paints with these. Its purpose keeps
// it from changing that, too.
GOVPurpose GpetSelectObjectKindToFix(GpetList& list, std::int32_t kind);

void GpetRemoveTransparency(GpetList& list);
// Of pages that have transparent objects, and of groups on them, where there is none.
void GpetSetBlendingSpace(GpetList& list, GOVChangeBlendingColorSpace::Space space);

// Transparent objects that have another property, too; but not in soft masks, which print neither ink nor overprint.
enum class GpetTransparentObjects { kWithSpotColor, kWithOverprint };
void GpetCheckTransparentObjects(GpetList& list, GpetTransparentObjects objects);
// Makes them opaque, or overprint with a spot colour and else knock out.
void GpetFixTransparentObjects(GpetList& list, GpetTransparentObjects objects, bool remove, bool changeOverprint);

// For the selected objects.
void GpetApplyTransferCurves(GpetList& list, GOVPurpose purpose);
