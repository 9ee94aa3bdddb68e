/*
 * Walks the content of a page once, in the constructor, and gathers what it meets in flags that
 * are set but not cleared again, so the questions in the header need no second walk. Elements add
 * their blending and the color spaces of their paints, while the page and its forms add the spaces
 * that their groups name. A form is also visited as an element, since it can blend as a whole.
 */
#include "PDFObjectActions/support/state/GOVPageBlends.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

bool Lightens(const GOElement& element) { return GOVBlendsWithBackground(element) && !GOVLetsBeneathPrint(element); }

// Whether it does so in the space of the page: isolated groups may name one of their own.
bool LightensPage(const GOElement& element) {
  // A form's own blending is tested before its space, because the form as a whole blends into what
  // surrounds it, and just its content blends in the space it names.
  for (GOForm* const form : GOContextStack::GetForms()) {
    if (Lightens(*form)) return true;
    if (form->HasTransparencyGroup() && form->IsIsolated() && form->GetGroupColorSpace()) return false;
  }
  return Lightens(element);
}

bool IsDifference(const GOElement& element) {
  return element.GetBlendMode() == GOBlendModeName::kDifference ||
         element.GetBlendMode() == GOBlendModeName::kExclusion;
}

bool IsTextInBlackInk(const GOVPaints& paints) {
  if (!paints.GetText() || paints.GetOverprint(kGOVFill) || paints.GetOverprint(kGOVStroke)) return false;
  GOPlateNames plates;
  GetElementPlates(paints.GetElement(), plates, false);
  // Text without any plates passes as well, as all_of holds for an empty list.
  return std::ranges::all_of(plates, [](const GBuffer& plate) { return plate == GOColorantNames::kBlack; });
}

}  // namespace

GOVPageBlends::GOVPageBlends(GOPage& page, bool withAnnotations)
    : GOVCollector(GOVKinds::kAllContents - GOVKinds::kSoftMaskContent), hasSpace_(page.GetGroupColorSpace()) {
  // Has to come before ProcessContent, which does the whole walk.
  if (!withAnnotations) GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kAppearanceContent);
  NoteSpace(page);
  page.ProcessContent(*this);
}

void GOVPageBlends::VisitElement(GOElement& element) {
  const auto blends = [](const GOElement* each) { return GOVBlendsWithBackground(*each); };
  // What lies in a blending form counts as blended, even if it paints normally itself.
  const bool isBlended = blends(&element) || std::ranges::any_of(GOContextStack::GetForms(), blends);
  blends_ |= isBlended;
  lightens_ |= Lightens(element);
  hasDifferences_ |= IsDifference(element);
  lightensPage_ = lightensPage_ || (isBlended && LightensPage(element));
  const GOVPaints paints(element);
  bool hasInks = false;
  paints.ForEachSpace([&](const GOColorSpaceResource& space) {
    const std::int32_t family = GOColorSpaceProcessFamily(&space);
    const bool isGrayPicture = family == kGCGray && paints.GetImage() && !paints.IsMask();
    hasGrayPictures_ |= isGrayPicture;
    hasRGB_ |= family == kGCRGB;
    blendsRGB_ |= isBlended && family == kGCRGB;
    const bool isPattern = space.GetFamily() == GOColorSpaceResource::kTilingPattern;
    hasInks_ |= family != kGCRGB && !isGrayPicture && !isPattern;
    // Unlike the member hasInks_, this leaves out all gray: gray text sets the member alone, CMYK
    // sets both, and a gray picture sets neither.
    hasInks |= family != kGCRGB && family != kGCGray && !isPattern;
  });
  isForPress_ = isForPress_ || (hasInks && !IsTextInBlackInk(paints));
}

void GOVPageBlends::BeginForm(GOForm& form) {
  NoteSpace(form);
  VisitElement(form);
}

void GOVPageBlends::NoteSpace(GOTransparencyGroup& group) {
  const GOColorSpaceRef space = group.HasTransparencyGroup() ? group.GetGroupColorSpace() : GOColorSpaceRef();
  const std::int32_t family = space ? GOColorSpaceProcessFamily(space.Get()) : 0;
  hasSpaceOfRGB_ |= family == kGCRGB;
  isForPress_ |= family == kGCCMYK;
}
