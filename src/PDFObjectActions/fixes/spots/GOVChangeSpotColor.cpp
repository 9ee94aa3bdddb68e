#include "PDFObjectActions/fixes/spots/GOVChangeSpotColor.h"

#include <optional>

#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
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
  if (!base || !GOColorantNames::KeepSpot(*base, names)) return false;
  const GOColorSpaceRef alternate = base->GetRenderingSpace();
  const auto family = alternate ? alternate->GetFamily() : GOColorSpaceResource::kNoFamily;
  keepsNumbers = family == GOColorSpaceResource::kDeviceCMYK;
  if (onlyCMYKOrGray_ && !keepsNumbers && family != GOColorSpaceResource::kDeviceGray) return false;
  spots.AppendTable(names);
  return true;
}

GOShadingRef GOVChangeSpotColor::ConvertShading(const GOShadingRef& shading) {
  auto known = work_->shadings.find(shading);
  if (known == work_->shadings.end()) {
    known = work_->shadings.emplace(shading, GOConvertShadingToSpace(*shading, GOSharedDeviceCMYKSpace())).first;
  }
  return known->second;
}

bool GOVChangeSpotColor::ConvertSide(GOElement& element, GOVSide side) {
  const GOVPaints paints(element);
  const GOColorSpaceRef& target = GOSharedDeviceCMYKSpace();
  if (GOImageInterface* const image = paints.GetImage()) {
    const GOVKeptOverprint overprint(paints);  // of a mask
    const bool changed = work_->images.Change(*image, [&] { return GOConvertImageToColorSpace(*image, target); });
    if (changed) overprint.Restore();
    return changed;
  }
  if (auto* const shading = dynamic_cast<GOShading*>(&element)) {
    const GOShadingRef converted = ConvertShading(shading->GetShadingResource());
    if (converted) shading->SetShadingResource(converted);
    return static_cast<bool>(converted);
  }
  if (const auto* const pattern = paints.GetColor(side).GetColorSpace()->As<GOShadingColorSpace>()) {
    const GOShadingRef converted = ConvertShading(pattern->GetShading());
    if (converted) paints.SetColor(side, GOColor(GOPatternWithShading(*pattern, *converted)));
    return static_cast<bool>(converted);
  }
  return paints.GetPath() ? GOVChangeConvertColor::ConvertPathColor(*paints.GetPath(), target, side)
                          : GOVChangeConvertColor::ConvertTextColor(*paints.GetText(), target, side);
}

GOVEdit::Result GOVChangeSpotColor::ChangeElement(GOElement& element) {
  const GOVPaints paints(element);
  GTable<GBuffer> converted;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    GTable<GBuffer> spots;
    bool keepsNumbers = false;
    if (!IsConvertible(paints.GetSpace(side), spots, keepsNumbers)) continue;
    std::optional<GOVColorManagementOff> unmanaged;
    if (keepsNumbers) unmanaged.emplace();
    if (ConvertSide(element, side)) converted.AppendTable(spots);
  }
  if (converted.IsEmpty()) return kUnchanged;
  Finding().Value("ActualSpotColor", converted);
  return kChanged;
}

bool GOVChangeSpotColor::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kNameTag = 17;
  GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    entry.AsFixed().PutAtObject(kSpotToCMYKReadout.Format(entry.GetText(kNameTag)));
  });
  return true;
}

const GOVRegistration<GOVChangeSpotColor> kRegisterChangeSpotColor;
