/*
 * Gathers the colour spaces of paths, texts, images, shadings and transparency groups and puts
 * them to MatchesSpace, which the derived class supplies; one match selects the object. The fill
 * and stroke switches are stored settings that steer paths and texts, while images and shadings
 * are asked for their fill.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectColorSpaceBase.h"

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/core/GOTransparencyGroup.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShading.h"

void GOVSelectColorSpaceBase::Fields(GOVFields& f) {
  f("SelectFill", 1, fill_);
  f("SelectStroke", 2, stroke_);
}

// Without a transparency group, or with one that gives no colour space, nothing is selected, so
// MatchesSpace never gets a null space from here.
bool GOVSelectColorSpaceBase::SelectTransparencyGroup(GOTransparencyGroup& group) {
  const GOColorSpaceRef space = group.HasTransparencyGroup() ? group.GetGroupColorSpace() : nullptr;
  return space && MatchesSpace(*space);
}

bool GOVSelectColorSpaceBase::SelectPaints(GOElement& element, GOVSide sides) {
  return GOVPaints(element).AnySpace([&](GOColorSpaceResource& space) { return MatchesSpace(space); }, sides);
}

bool GOVSelectColorSpaceBase::SelectPath(GOPath& path) { return SelectPaints(path, GOVSidesOf(fill_, stroke_)); }
bool GOVSelectColorSpaceBase::SelectText(GOText& text) { return SelectPaints(text, GOVSidesOf(fill_, stroke_)); }
bool GOVSelectColorSpaceBase::SelectShading(GOShading& shading) { return SelectPaints(shading, kGOVFill); }
bool GOVSelectColorSpaceBase::SelectImageInterface(GOImageInterface& image) {
  return SelectPaints(image.AsElement(), kGOVFill);
}
