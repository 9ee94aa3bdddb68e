/*
 * Selects elements painted in any spot colour, or in a colorant whose name fits a given name or
 * pattern. The name is kept as bytes, and text is derived from it for the settings and the
 * description. FieldsChanged builds the matcher from name_ and isPattern_, and SelectElement
 * relies on it.
 */
#include "PDFObjectActions/selectors/spots/GOVSelectSpotColor.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectSpotColor::GOVSelectSpotColor(const GString& name, bool isPattern, bool all)
    : GOVClass({.id = 2006, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      name_(name.ToUTF8()),
      all_(all),
      isPattern_(isPattern) {
  Ready();
}

GString GOVSelectSpotColor::GetNameText() const {
  const GTable<GString> readings = GOTextMatch::DecodeCandidates(name_);
  return readings.IsEmpty() ? GString() : readings[0];
}

void GOVSelectSpotColor::Fields(GOVFields& f) {
  GString text = GetNameText();
  f("ColorName", text);
  // The text is just the first reading of the bytes. They are replaced only if the text was
  // changed, as encoding an unchanged reading anew could alter a name that isn't UTF-8.
  if (text != GetNameText()) name_ = GBuffer(text.ToUTF8());
  f(1, name_);
  // The default object selects all spots. A read starts from false, so that this default doesn't
  // linger.
  if (f.IsReading()) all_ = false;
  f("SelectAll", 2, all_);
  f("RegularExpression", 3, isPattern_, 2, false);
}

GString GOVSelectSpotColor::GetDescription() const {
  return all_ ? kAllSpots.ToString() : kOneSpot.Format(GetNameText());
}

bool GOVSelectSpotColor::SelectElement(GOElement& element) {
  return GOVPaints(element).AnySpace([&](GOColorSpaceResource& space) {
    if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return false;
    const GOColorSpaceRef base = space.GetUltimateBaseSpace();
    const auto* special = base ? base->As<GOSpecialColorSpace>() : nullptr;
    if (!special) return false;
    // The kinds are bits, so one spot or All colorant among others is enough.
    if (all_) return (GOColorantNames::GetKinds(*special) & (kGOSpotColorant | kGOAllColorant)) != 0;
    // Here the kind of colorant isn't asked: whatever name the matcher accepts will do.
    const GTable<GBuffer> names = special->GetColorantNames();
    return std::any_of(names.begin(), names.end(), [&](const GBuffer& name) { return matcher_.Matches(name); });
  });
}

const GOVRegistration<GOVSelectSpotColor> kRegisterSelectSpotColor;
