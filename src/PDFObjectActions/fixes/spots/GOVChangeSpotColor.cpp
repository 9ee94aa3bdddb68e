/*
 * Converts fills, strokes, images and gradients painted in spot colours to DeviceCMYK. Each
 * element is handled in two passes: the first finds the sides that are convertible and prepares
 * their overprint, the second converts them one by one. Images and gradients go through memos that
 * last for the run. The finding lists the spot colours of those sides that were really converted.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeSpotColor.h"

#include <optional>
#include <utility>
#include <vector>

#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"

namespace {

const GText kSpotToCMYKName{410590, "Convert spot color to equivalent CMYK color"};
const GText kSpotToCMYK{4301096, "Converted spot color %[]ActualSpotColor% to the equivalent CMYK process color"};
const GText kSpotToCMYKReadout{301096, "Converted spot color %1 to the equivalent CMYK process color"};

}  // namespace

GOVChangeSpotColor::GOVChangeSpotColor(bool onlyCMYKOrGray)
    : GOVClass({.id = 1042,
                .name = kSpotToCMYKName,
                .finding = kSpotToCMYK,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      onlyCMYKOrGray_(onlyCMYKOrGray) {
  Ready();
}

// Appends the spot colours of the space. `keepsNumbers`: its alternate space says in CMYK what it looks like.
bool GOVChangeSpotColor::IsConvertible(const GOColorSpaceRef& space, GTable<GBuffer>& spots, bool& keepsNumbers) const {
  if (!space || space->GetFamily() == GOColorSpaceResource::kTilingPattern) return false;
  const GOColorSpaceRef base = space->GetUltimateBaseSpace();
  GTable<GBuffer> names;
  // A space without any spot colour, such as one that names process inks alone, ends here.
  if (!base || !GOColorantNames::KeepSpot(*base, names)) return false;
  const GOColorSpaceRef alternate = base->GetRenderingSpace();
  const auto family = alternate ? alternate->GetFamily() : GOColorSpaceResource::kNoFamily;
  keepsNumbers = family == GOColorSpaceResource::kDeviceCMYK;
  // With the setting on, a spot colour whose alternate space is Lab, for example, is left as it
  // is.
  if (onlyCMYKOrGray_ && !keepsNumbers && family != GOColorSpaceResource::kDeviceGray) return false;
  // The names are added after the last test, so a space that is turned down leaves none behind.
  spots.AppendTable(names);
  return true;
}

bool GOVChangeSpotColor::ConvertSide(const GOVPaints& paints, GOVSide side) {
  const GOColorSpaceRef& target = GOSharedDeviceCMYKSpace();
  if (GOImageInterface* const image = paints.GetImage()) {
    const GOVKeptOverprint overprint(paints);  // of a mask
    const bool changed = work_->images.Change(*image, [&] { return GOConvertImageToColorSpace(*image, target); });
    if (changed) overprint.Restore();
    return changed;
  }
  const auto convert = [&](const GOShadingResource& shading) { return GOConvertShadingToSpace(shading, target); };
  // Gradients come first. If the side has none that was converted, the plain colour of the path or
  // text is tried.
  if (work_->gradients.Change(paints, side, convert)) return true;
  if (GOPath* const path = paints.GetPath()) return GOVChangeConvertColor::ConvertPathColor(*path, target, side);
  return paints.GetText() && GOVChangeConvertColor::ConvertTextColor(*paints.GetText(), target, side);
}

GOVEdit::Result GOVChangeSpotColor::ChangeElement(GOElement& element) {
  struct Spots {
    GOVSide side;
    GTable<GBuffer> names;
    bool keepsNumbers;
  };
  const GOVPaints paints(element);
  std::vector<Spots> sides;
  // Both sides are judged before either is converted, so the stroke is still seen as it was when
  // the fill changes.
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    Spots spots{side, {}, false};
    if (!IsConvertible(paints.GetSpace(side), spots.names, spots.keepsNumbers)) continue;
    GOVKeptOverprint(paints).Require(*GOSharedDeviceCMYKSpace(), side, &work_->beneath);
    sides.push_back(std::move(spots));
  }
  GTable<GBuffer> converted;
  for (const Spots& spots : sides) {
    std::optional<GOVColorManagementOff> unmanaged;
    // Colour management is off until the end of this turn of the loop. The alternate space gives
    // DeviceCMYK values already, so a tint that means 0, 100, 50, 0 there should keep these
    // numbers. The next side decides for itself.
    if (spots.keepsNumbers) unmanaged.emplace();
    // Has to be made before the conversion, since it holds the overprint as it was with the old
    // inks.
    const GOVKeptOverprint overprint(paints);
    if (!ConvertSide(paints, spots.side)) continue;
    overprint.DropNewInks(spots.side);
    converted.AppendTable(spots.names);
  }
  // A side can be convertible and still not change; without a converted side there is nothing to
  // report.
  if (converted.IsEmpty()) return kUnchanged;
  Finding().Value("ActualSpotColor", converted);
  return kChanged;
}

bool GOVChangeSpotColor::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kNameTag = 17;
  // Old records get their readout from the name stored in the entry, not from the finding's value.
  GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    entry.AsFixed().PutAtObject(kSpotToCMYKReadout.Format(entry.GetText(kNameTag)));
  });
  return true;
}

const GOVRegistration<GOVChangeSpotColor> kRegisterChangeSpotColor;
