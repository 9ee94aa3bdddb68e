/*
 * Adds Default colour spaces where device colours don't fit the output intent. VisitDocument has
 * to come first, since it finds the output that all later decisions compare with. Pages, forms,
 * Type 3 fonts, tiling patterns and, for PDF/A, appearances then go through Update, which adds
 * Default spaces and afterwards looks at the container's transparency group. The work of adding is
 * left to GOVChangeDefaultColors objects, which are kept for the current document.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFX3DeviceColors.h"

#include "PDFObjectActions/fixes/colour/GOVChangeDefaultColors.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/page/GOPage.h"

namespace {
// These three fill %DeviceColor% in the message about a missing profile.
const GText kGray{4304006, "Gray"};
const GText kRGB{4304007, "RGB"};
const GText kCMYK{4304008, "CMYK"};
}  // namespace

GOVChangePDFX3DeviceColors::GOVChangePDFX3DeviceColors(const GOColorSpaceRef& gray, const GOColorSpaceRef& rgb,
                                                       const GOColorSpaceRef& cmyk,
                                                       GOPDFXSupport::StandardCode standard)
    : GOVClass({.id = 4325,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents | GOVKinds::kAnnotation | GOContainer::kTypes}),
      gray_(GOSpaceAs<GOUniformColorSpace>(gray)),
      rgb_(GOSpaceAs<GOUniformColorSpace>(rgb)),
      cmyk_(GOSpaceAs<GOUniformColorSpace>(cmyk)),
      standard_(standard) {
  Ready();
}

void GOVChangePDFX3DeviceColors::Fields(GOVFields& f) {
  const GOVSettingsCarrier carrier(f, GetVisitorID());
  // Each space is stored under its key and also goes through the carrier by slot. The carrier
  // works on the general type, so the result is narrowed again.
  const auto field = [&](const char* key, std::int32_t slot, GOUniformSpaceRef& space) {
    f(key, space);
    GOColorSpaceRef stored = space;
    carrier.Space(slot, stored);
    space = GOSpaceAs<GOUniformColorSpace>(stored);
  };
  // The slots run gray, CMYK, RGB, unlike the order of the members. Changing a number would give a
  // family the space of another in stored settings.
  field("GrayTag", 0, gray_);
  field("CMYKTag", 1, cmyk_);
  field("RGBTag", 2, rgb_);
  f("PDFXVersion", 1, standard_, 2);
}

void GOVChangePDFX3DeviceColors::VisitDocument(GODocument& document) {
  output_ = GetOutputIntentColorSpace(document, standard_);
  // The kept changes belong to the document before and must not be used on this one.
  changes_.Reset();
}

GOVEdit::Result GOVChangePDFX3DeviceColors::ChangeBeginPage(GOPage& page) { return Update(page); }
GOVEdit::Result GOVChangePDFX3DeviceColors::ChangeBeginForm(GOForm& form) { return Update(form); }
GOVEdit::Result GOVChangePDFX3DeviceColors::ChangeBeginType3Font(GOType3FontResource& font) { return Update(font); }

GOVEdit::Result GOVChangePDFX3DeviceColors::ChangeColorSpace(GOColorSpaceResource& space) {
  auto* pattern = space.As<GOTilingColorSpace>();
  return pattern ? Update(*pattern) : kUnchanged;
}

// They take no Default spaces from the page.
GOVEdit::Result GOVChangePDFX3DeviceColors::ChangeAnnotation(GOAnnotation& annotation) {
  if (!GOPDFXSupport::IsPDFAStandard(standard_)) return kUnchanged;
  Result result = kUnchanged;
  // Results are joined with |=, so one changed appearance is enough to report a change, and the
  // others are still updated.
  for (const auto& appearance : annotation.LoadAppearances()) result |= Update(*appearance);
  return result;
}

GOVEdit::Result GOVChangePDFX3DeviceColors::Update(GOContainer& container) {
  // Without a known output IsForOutput would find RGB and CMYK both unfit, and every use of them
  // would get a Default space.
  if (output_ == GOPDFXSupport::kNoOutput || output_ == GOPDFXSupport::kUndeterminedOutput) return kUnchanged;
  // The order counts: the group looks up the Default space of its container, which may only just
  // have been added.
  const bool isAdded = AddDefaultSpaces(container), isNamed = NameDefaultSpaceInGroup(container);
  return Changed(isAdded || isNamed);
}

// Validators of PDF/A-2 judge the blending space of a group by itself, without the Default space that stands for it,
// and Ghostscript paints half-transparent shapes of groups in LibreOffice's files dark.
bool GOVChangePDFX3DeviceColors::NameDefaultSpaceInGroup(GOContainer& container) {
  auto* const group = dynamic_cast<GOTransparencyGroup*>(&container);
  if (!group || !group->HasTransparencyGroup()) return false;
  if (standard_ != GOPDFXSupport::kPDFA2 && !GOPDFXSupport::IsPDFX4(standard_)) return false;
  // The override is the starting point. A device space that the group names itself takes
  // precedence, and is replaced by the Default space found for it, if there is one.
  GOColorSpaceRef space = group->GetGroupColorSpaceOverride();
  // What holds the group of a mask or of a comment has no Default space, or doesn't have it yet.
  if (const GOColorSpaceRef named = group->GetGroupColorSpace(); named && named->IsDevice())
    space = GOFindDefaultSpace(container, named);
  if (!space || space->GetFamily() != GOColorSpaceResource::kICCBased) return false;
  // The number of components stands for the family: with CMYK output a profile of three components
  // is named in the group, one of four is not.
  const bool needsProfile = !IsForOutput(space->GetComponentCount());
  if (needsProfile) group->SetGroupColorSpace(space);
  return needsProfile;
}

// Gray prints with the black of CMYK, and PDF/A has it beside RGB, too.
bool GOVChangePDFX3DeviceColors::IsForOutput(std::int32_t components) const {
  // With RGB output three components fit, four don't, and one fits only for PDF/A. With CMYK
  // output one and four fit, three don't.
  return components == GORGBValue::kCount ? output_ == GOPDFXSupport::kRGBOutput
         : components == GOCMYKValue::kCount
             ? output_ == GOPDFXSupport::kCMYKOutput
             : output_ != GOPDFXSupport::kRGBOutput || GOPDFXSupport::IsPDFAStandard(standard_);
}

bool GOVChangePDFX3DeviceColors::AddDefaultSpaces(GOContainer& container) {
  // Only the container's own level is searched, since nested forms and patterns come through
  // callbacks of their own.
  const GOPDFXSupport::UsedColorFamilies used = GOPDFXSupport::GetUsedColorFamilies(
      container, {.everyLevel = false,
                  .groupSpaces = true,
                  .appearances = GOPDFXSupport::IsPDFAStandard(standard_) && GOContextStack::GetCurrentAnnotation()});
  // Gives null both for a family that needs nothing and for one that has no space to offer. Only
  // the second is reported, and only after ExplainMissingSpaces.
  const auto choose = [&](bool isNeeded, const GOUniformSpaceRef& space, const GText& family) -> GOColorSpaceRef {
    if (isNeeded && !space && explainsMissing_) Failure(kNoProfile).Value("DeviceColor", family);
    return isNeeded ? space : nullptr;
  };
  const GOColorSpaceRef gray = choose(used.gray && !IsForOutput(GOTintValue::kCount), gray_, kGray);
  const GOColorSpaceRef rgb = choose(used.rgb && !IsForOutput(GORGBValue::kCount), rgb_, kRGB);
  const GOColorSpaceRef cmyk = choose(used.cmyk && !IsForOutput(GOCMYKValue::kCount), cmyk_, kCMYK);
  if (!gray && !rgb && !cmyk) return false;
  // The key is the combination of spaces, with null for a family left out. Containers that need
  // only RGB share one change, those that need RGB and gray another.
  std::shared_ptr<GOVChangeDefaultColors>& change = (*changes_)[{gray.Get(), rgb.Get(), cmyk.Get()}];
  if (!change) change = std::make_shared<GOVChangeDefaultColors>(gray, rgb, cmyk);
  return change->UpdateContainer(container, GOVChangeDefaultColors::kLeaveOthers) == kChanged;
}

const GOVRegistration<GOVChangePDFX3DeviceColors> kRegisterChangePDFX3DeviceColors;
