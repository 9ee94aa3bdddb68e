/*
 * Works in two modes. Without a standard, SelectElement picks the elements in which a visitor
 * finds a Default colour space in use. With one, SelectDocument first reads the output intent into
 * the shared work, and the hooks for pages, forms, tiling patterns and Type 3 fonts then compare
 * the device families that the content uses with those that the intent forbids. These hooks rely
 * on SelectDocument having been called for the same document, and the answers for forms are kept
 * only until the work is reset.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectDefaultColors.h"

#include "PDFObjectActions/support/colour/GOVHasUsedDefaultColors.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectDefaultColors::GOVSelectDefaultColors()
    : GOVClass({.id = 3201, .name = kName, .certify = GOVCertify::kColor}) {
  Ready();
}

GOVSelectDefaultColors::GOVSelectDefaultColors(GOPDFXSupport::StandardCode standard) : GOVSelectDefaultColors() {
  forStandard_ = true;
  standard_ = standard;
  Ready();
}

void GOVSelectDefaultColors::Fields(GOVFields& f) {
  f("CheckPDFX3", 1, forStandard_);
  // Of the standards only PDF/A-1 is stored.
  if (f.IsReading()) standard_ = GOPDFXSupport::kPDFX1a2001;
  if (f.Since(2, forStandard_ && standard_ == GOPDFXSupport::kPDFA1)) f(2, standard_);
}

GODeviceFamilies GOVSelectDefaultColors::GetForbiddenFamilies() const {
  if (!forStandard_) return {};
  const bool isPDFA = GOPDFXSupport::IsPDFAStandard(standard_);
  // A CMYK intent forbids RGB alone. An RGB intent forbids CMYK, and gray too unless the standard
  // is a PDF/A one. Without a known intent PDF/A forbids all three families, and the other
  // standards none.
  switch (work_->intent) {
    case GOPDFXSupport::kCMYKOutput:
      return {.rgb = true};
    case GOPDFXSupport::kRGBOutput:
      return {.cmyk = true, .gray = !isPDFA};
    case GOPDFXSupport::kGrayOutput:
      return {.cmyk = true, .rgb = true};
    default:
      return {isPDFA, isPDFA, isPDFA};
  }
}

GODeviceFamilies GOVSelectDefaultColors::FindForbiddenFamilies(GOContainer& container) const {
  const GODeviceFamilies forbidden = GetForbiddenFamilies();
  if (!forbidden.Any()) return {};
  GOVGatherColorInfo::Options scope = GOPDFXSupport::GetColorScope(standard_);
  scope.everyLevel = false;
  const GOPDFXSupport::UsedColorFamilies used = GOPDFXSupport::GetUsedColorFamilies(container, scope);
  // A family is reported only when it is both forbidden and used: under an RGB intent, a page with
  // CMYK and RGB yields just cmyk.
  return {forbidden.cmyk && used.cmyk, forbidden.rgb && used.rgb, forbidden.gray && used.gray};
}

bool GOVSelectDefaultColors::SelectDocument(GODocument& document) {
  // The answers for forms depend on the intent, so they go before a new one is read.
  work_.Reset();
  if (forStandard_) work_->intent = GOPDFXSupport::GetOutputIntentColorSpace(document, standard_);
  return false;
}

bool GOVSelectDefaultColors::SelectBeginPage(GOPage& page) { return FindForbiddenFamilies(page).Any(); }
bool GOVSelectDefaultColors::SelectBeginType3Font(GOType3FontResource& font) {
  return FindForbiddenFamilies(font).Any();
}

bool GOVSelectDefaultColors::SelectBeginForm(GOForm& form) {
  if (!GetForbiddenFamilies().Any()) return false;
  // One that takes a colour from outside, or has its resources from there, may come out differently at each place.
  const bool isAlikeEverywhere =
      !form.IsContentModified() && form.GetStream().GetDict().Get("Resources"_name).Is(kGADict);
  const auto known = isAlikeEverywhere ? work_->forms.find(form.GetStream()) : work_->forms.end();
  // end() stands both for a form that may not share its answer and for one not met yet, and either
  // is examined below.
  if (known != work_->forms.end()) return known->second;
  const bool selected = FindForbiddenFamilies(form).Any();
  // A form that takes its fill or stroke from outside is not stored. The lookup above needs no
  // such test, as only forms that passed this one get into the map.
  if (isAlikeEverywhere && !form.NeedsInheritedFill() && !form.NeedsInheritedStroke())
    work_->forms[form.GetStream()] = selected;
  return selected;
}

bool GOVSelectDefaultColors::SelectColorSpace(GOColorSpaceResource& space) {
  auto* const pattern = space.As<GOTilingColorSpace>();
  // An uncoloured pattern gets its colour from where it is used, so only coloured cells are
  // examined.
  return forStandard_ && pattern && pattern->IsColored() && FindForbiddenFamilies(*pattern).Any();
}

bool GOVSelectDefaultColors::SelectElement(GOElement& element) {
  if (forStandard_ || GOContextStack::GetSpecialContentDepth() > 0) return false;
  GOVHasUsedDefaultColors finder;
  element.Accept(finder);
  return finder.HasUsedDefault();
}

const GOVRegistration<GOVSelectDefaultColors> kRegisterSelectDefaultColors;
