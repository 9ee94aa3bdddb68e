/*
 * Reports either the use of default colour spaces or, when a standard is given, device colours
 * that don't go with the output intent. The selector decides which of the two is judged, and
 * FieldsChanged picks the finding text to match. Pages, forms, Type 3 fonts and tiling patterns
 * all end up in CheckContainer, which asks the selector for the forbidden device families and
 * makes at most one finding per call. Old reports are read separately by InterpretRecord, which
 * logs each entry itself.
 */
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"

#include "BasicFrameworkCoreLayer/text/GRectText.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kDefaultColorsName{492858, "Check default color spaces"};
const GText kDefaultSpaceUsed{4308513, "Page contains a default color space"};
const GText kAgainstOutputIntent{4308875, "%DeviceColor% is used while Output Intent is %OutputIntentColor%"};
const GText kDeviceFamilyGray{4304006, "Gray"};
const GText kDeviceFamilyRGB{4304007, "RGB"};
const GText kDeviceFamilyCMYK{4304008, "CMYK"};
const GText kNoDeviceFamily{4304010, "not defined"};

// By the stored reason; the first serves for all others.
const GText kDefaultColorsReadouts[] = {
    {308510, "Default color spaces were not checked because of an unrecognized PDF/X Output Intent"},
    {308511, "Default color spaces were not checked because of a missing PDF/X Output Intent"},
    {308512, "Some or all of the default color spaces required by PDF/X-3:2002 are missing"},
    {308513, "Page contains a default color space"}};

}  // namespace

GOVCheckDefaultColors::GOVCheckDefaultColors() : GOVCheckDefaultColors(std::make_unique<GOVSelectDefaultColors>()) {}

// Both public constructors only differ in the selector they build; the settings of the check are
// kept in the private one.
GOVCheckDefaultColors::GOVCheckDefaultColors(GOPDFXSupport::StandardCode standard)
    : GOVCheckDefaultColors(std::make_unique<GOVSelectDefaultColors>(standard)) {}

GOVCheckDefaultColors::GOVCheckDefaultColors(std::unique_ptr<GOVSelectDefaultColors> selector)
    : GOVClass({.id = 3202,
                .name = kDefaultColorsName,
                .certify = GOVCertify::kColor,
                .kinds = (GOVKinds::kAllContents | GOContainer::kTypes) - GOVKinds::kSoftMaskContent},
               std::move(selector)) {
  Ready();
}

// The text for the output intent has placeholders that CheckContainer fills, the other has none.
void GOVCheckDefaultColors::FieldsChanged() {
  SetFinding(GetOwnSelector().JudgesOutputIntent() ? kAgainstOutputIntent : kDefaultSpaceUsed);
}

// Collects the families in the fixed order CMYK, RGB, Gray, so the same set gives the same list
// each time. With no forbidden family there is no finding.
void GOVCheckDefaultColors::CheckContainer(GOContainer& container) {
  const GODeviceFamilies forbidden = GetOwnSelector().FindForbiddenFamilies(container);
  GTable<GText> families;
  if (forbidden.cmyk) families.Append(kDeviceFamilyCMYK);
  if (forbidden.rgb) families.Append(kDeviceFamilyRGB);
  if (forbidden.gray) families.Append(kDeviceFamilyGray);
  if (families.IsEmpty()) return;
  // The reference is bound to constants of this file in every branch, so it stays valid for the
  // rest of the method.
  const GOPDFXSupport::OutputColorSpace kind = GetOwnSelector().GetOutputIntentKind();
  const GText& intent = kind == GOPDFXSupport::kCMYKOutput   ? kDeviceFamilyCMYK
                        : kind == GOPDFXSupport::kRGBOutput  ? kDeviceFamilyRGB
                        : kind == GOPDFXSupport::kGrayOutput ? kDeviceFamilyGray
                                                             : kNoDeviceFamily;
  // One family against a known intent is given as a plain value, as in "RGB is used while Output
  // Intent is CMYK". Several families, or an intent that is not defined, give a list, even if that
  // list has one item.
  const bool asList = families.GetCount() > 1 || intent == kNoDeviceFamily;
  Finding()
      .Value("OutputIntentColor", intent)
      .Value("DeviceColor", asList ? GOVValue(families) : GOVValue(families[0]));
}

void GOVCheckDefaultColors::CheckBeginPage(GOPage& page) { CheckContainer(page); }
void GOVCheckDefaultColors::CheckBeginForm(GOForm& form) { CheckContainer(form); }
void GOVCheckDefaultColors::CheckBeginType3Font(GOType3FontResource& font) { CheckContainer(font); }
// A tiling pattern is reached as a colour space but has content of its own, so it is judged as a
// container. Other colour spaces are passed over here.
void GOVCheckDefaultColors::CheckColorSpace(GOColorSpaceResource& space) {
  if (auto* const pattern = space.As<GOTilingColorSpace>()) CheckContainer(*pattern);
}

// Its entries tell their place in tags of their own.
bool GOVCheckDefaultColors::InterpretRecord(GrReportDataV1& data) {
  // These tags hold for this check's entries alone. Each entry is logged at its own page and box,
  // and the result is false once one entry is more than a warning; a report without entries
  // passes.
  constexpr std::int32_t kPageTag = 16, kBoxTag = 17, kReasonTag = 20;
  bool passed = true;
  GOVForEachOldEntry(data, GetVisitorID(), [&](const GOVOldEntry& entry) {
    const std::int32_t reason = entry.GetInteger(kReasonTag, 0);
    GrReportField location;
    location.pageIndex = entry.GetInteger(kPageTag, 0);
    GRectFromText(location.rect, entry.GetSystemText(kBoxTag));
    // A reason from 1 to 3 picks its own row; 0, a negative number or, say, 7 falls back to row 0.
    GODBInterpreter::Current()->LogMessage5(
        entry.IsWarning() ? GODBKind::kWarning : GODBKind::kError,
        kDefaultColorsReadouts[reason > 0 && reason < std::ssize(kDefaultColorsReadouts) ? reason : 0],
        entry.GetInteger(GrTag::kCount, 0), location.GetPlace(), GODBCountMode::kAddCount);
    // This follows the logging, so later entries are still logged after one has failed.
    passed = passed && entry.IsWarning();
  });
  return passed;
}

const GOVRegistration<GOVCheckDefaultColors> kRegisterCheckDefaultColors;
