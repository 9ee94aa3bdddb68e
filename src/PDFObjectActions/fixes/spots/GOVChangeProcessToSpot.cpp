/*
 * Moves paint in DeviceGray and DeviceCMYK onto named process plates. ChangeElement splits by kind
 * of element: the own colours of paths, text and stencil masks go through ConvertColor, shadings
 * through ConvertShading, and other images are converted whole. The option, overprint and
 * whiteness then decide between the black plate alone and a four-component space whose unneeded
 * plates are named None. Spaces and converted gradients and images are kept in work_ for one
 * document's run, so EndRun must drop them.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeProcessToSpot.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOProcessDeviceN.h"
#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/spots/GOVInksOfPages.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

enum class ProcessKind { kOther, kGray, kCMYK };

// Goes by the ultimate base, so a space built on DeviceCMYK counts as CMYK too. ConvertColor and
// ChangeElement leave paint of kOther as it is, which includes tiling patterns and missing spaces.
ProcessKind KindOfProcess(const GOColorSpaceRef& space) {
  if (!space || space->GetFamily() == GOColorSpaceResource::kTilingPattern) return ProcessKind::kOther;
  const GOColorSpaceRef base = space->GetUltimateBaseSpace();
  if (!base) return ProcessKind::kOther;
  return base->GetFamily() == GOColorSpaceResource::kDeviceGray   ? ProcessKind::kGray
         : base->GetFamily() == GOColorSpaceResource::kDeviceCMYK ? ProcessKind::kCMYK
                                                                  : ProcessKind::kOther;
}

}  // namespace

GOVChangeProcessToSpot::GOVChangeProcessToSpot(Option option)
    : GOVClass({.id = 4339,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      option_(option) {
  Ready();
}

const GOColorSpaceRef& GOVChangeProcessToSpot::GetBlack() {
  if (!work_->black) {
    work_->black = GOVFindOrMakeProcessInk(GOContextStack::GetCurrentDocument()->GetGADocRef(), kGOBlackPlate);
  }
  return work_->black;
}

const GOColorSpaceRef& GOVChangeProcessToSpot::GetProcessSpace(const GOColor& cmyk, bool mayPaintNothing) {
  // For CMYK 0 0.5 1 0 the unused plates are Cyan and Black, the key is {true, false, false,
  // true}, and those two become None. The space still has four components, so the caller can pass
  // its CMYK values unchanged.
  GOPlateNames unused;
  GetUnusedColorPlates(cmyk, unused);
  // White knocks out what lies beneath it, and needs all plates for that.
  if (unused.GetCount() == GOCMYKValue::kCount && !mayPaintNothing) unused.Clear();
  std::vector<bool> key;
  for (std::int32_t plate = 0; plate < GOCMYKValue::kCount; ++plate) {
    key.push_back(std::ranges::count(unused, GOProcessColorantName(plate)) > 0);
  }
  // The returned reference points into the map; std::map keeps it valid when later colours add
  // other keys.
  GOColorSpaceRef& space = work_->process[key];
  if (!space) {
    space = GOProcessCMYKDeviceNSpace(GOContextStack::GetCurrentDocument()->GetGADocRef());
    if (!unused.IsEmpty()) space = GORenamePlatesToNone(space, unused);
  }
  return space;
}

bool GOVChangeProcessToSpot::ConvertColor(GOColor& color, const GOVPaints& paints, GOVSide side) {
  const ProcessKind kind = KindOfProcess(color.GetColorSpace());
  if (kind == ProcessKind::kOther) return false;
  // A shading pattern has its shading exchanged as a whole, and a null result leaves the colour
  // untouched.
  if (const auto* const pattern = color.GetColorSpace()->As<GOShadingColorSpace>()) {
    const GOColorSpaceRef converted = work_->gradients.Find(
        paints.GetElement(), *pattern, [&](const auto& shading) { return ConvertShading(shading); });
    if (converted) color = GOColor(converted);
    return static_cast<bool>(converted);
  }
  const bool overprints = paints.GetOverprint(side);
  // White on the black plate alone would let the other colours beneath it show.
  const bool toBlack = kind == ProcessKind::kGray && option_ == kFewestPlates && !(overprints && IsWhiteColor(color));
  const GOVColorManagementOff unmanaged;
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  const std::unique_ptr<GOColor> converted =
      painted ? GOConvertColorSimple(*painted, toBlack ? GetBlack() : GOSharedDeviceCMYKSpace(), GOColorUse::kOther,
                                     side == kGOVFill, false, kGONoIntent)
              : nullptr;
  if (!converted || !converted->GetValue()) return false;
  if (toBlack) {
    color = GOVKeepingPattern(color, *converted);
    return true;
  }
  // In nonzero overprint mode a DeviceCMYK component of 0 leaves its plate alone, but a DeviceN
  // colorant paints even at tint 0. Such plates must therefore become None: 0 0 0 1 keeps just
  // Black, and 0 0 0 0 goes on painting nothing.
  const bool sparesPlates = kind == ProcessKind::kCMYK && overprints && paints.GetElement().GetOverprintMode() &&
                            color.GetColorSpace()->IsNonPattern();
  // Full ink on the four plates stands for a colour with no unused plate, so it fetches the space
  // that keeps them all.
  const GOColorSpaceRef& space = option_ == kFewestPlates || sparesPlates
                                     ? GetProcessSpace(*converted, sparesPlates)
                                     : GetProcessSpace(GOColor::CMYK(1, 1, 1, 1), false);
  color = GOVKeepingPattern(color, GOColor(space, converted->View()));
  return true;
}

GOShadingRef GOVChangeProcessToSpot::ConvertShading(const GOShadingResource& shading) {
  const bool toBlack = option_ == kFewestPlates && KindOfProcess(shading.GetColorSpace()) == ProcessKind::kGray;
  return toBlack ? GOConvertedShadingResource(GetBlack(), shading)
                 : ConvertShadingToProcessDeviceN(shading, option_ == kFewestPlates);
}

GOVEdit::Result GOVChangeProcessToSpot::ChangeElement(GOElement& element) {
  const GOVPaints paints(element);
  GOImageInterface* const image = paints.GetImage();
  const bool isShading = element.IsKind(GOObjectKind::kShading);
  // A stencil mask is painted with the fill colour, so it goes the way of paths and text.
  if ((!image || paints.IsMask()) && !isShading) {
    return Changed(
        GOVChangeOwnColors(element, [&](GOColor& color, GOVSide side) { return ConvertColor(color, paints, side); }));
  }
  const ProcessKind kind = KindOfProcess(paints.GetSpace(kGOVFill));
  if (kind == ProcessKind::kOther) return kUnchanged;
  if (isShading) {
    return Changed(
        work_->gradients.Change(paints, kGOVFill, [&](const auto& shading) { return ConvertShading(shading); }));
  }
  // White on the black plate alone would not knock out the other plates, so a gray image without
  // ink gets the process space instead.
  const auto isWhite = [&] {
    GOPlateNames used;
    GetImagePlates(*image, used, false);
    return used.IsEmpty();
  };
  return Changed(work_->images.Change(*image, [&] {
    const bool toBlack = kind == ProcessKind::kGray && option_ == kFewestPlates && !isWhite();
    return toBlack ? GOConvertImageUnmanaged(*image, GetBlack())
                   : ConvertImageToProcessDeviceN(*image, option_ == kFewestPlates);
  }));
}

const GOVRegistration<GOVChangeProcessToSpot> kRegisterChangeProcessToSpot;
