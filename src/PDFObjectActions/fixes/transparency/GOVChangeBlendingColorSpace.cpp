/*
 * Puts a device blending space on pages and transparency groups, and another on luminosity masks,
 * or takes them away, as the codes in groups_ and masks_ say. The change hooks lead to ChangeSpace
 * or ChangeMask, which both ask IsToChange first. Where groups go to CMYK without an output
 * intent, BeginPage remembers the look of the page and EndPage compares it with the result. That
 * look lies in one place shared with GOVKeepLook, so a look taken ahead of a color conversion is
 * the one compared.
 */
#include "PDFObjectActions/fixes/transparency/GOVChangeBlendingColorSpace.h"

#include <optional>
#include <utility>

#include "PDFObjectActions/fixes/transparency/GOVLookBefore.h"
#include "PDFObjectActions/support/state/GOVPageBlends.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

using BlendingFix = GOVChangeBlendingColorSpace;

const GText kBlendingFixName{492509, "Change blending color space"};
const GText kChangedGroupSpace{4308564, "Changed blending color space to %RequiredPageBlendCS%"};
const GText kChangedMaskSpace{4308566, "Changed blending color space of luminosity softmask to %RequiredPageBlendCS%"};
const GText kOldChangedGroupSpace{308440, "Changed page blending color space"};
const GText kLooksDifferent{4311471, "Page looks different now that its colors blend in CMYK"};
const GText kIsNotCompared{4311472, "Page may look different now that its colors blend in CMYK: it can't be rendered"};
// Indexed by Space, so the order must be that of the enumeration. kLeave is 4 and has no entry
// here; CreateMessages tests for it first.
const GText kBlendingSpaceWords[] = {{4300509, "None"}, {4304006, "Gray"}, {4304007, "RGB"}, {4304008, "CMYK"}};

// An empty reference means no space. kLeave would come out as CMYK, so it has to be ruled out
// before, as IsToChange does.
GOColorSpaceRef BlendingSpaceOf(BlendingFix::Space code) {
  if (code == BlendingFix::kRemove) return {};
  return code == BlendingFix::kGray  ? GOSharedDeviceGraySpace()
         : code == BlendingFix::kRGB ? GOSharedDeviceRGBSpace()
                                     : GOSharedDeviceCMYKSpace();
}

// How the current page looked before its colors were converted.
std::optional<GOVLookBefore>& KeptLook() { return GOKeptUntilStop<std::optional<GOVLookBefore>>(); }

void KeepLook(GOPage& page) {
  // The first look of a page wins: a later call would see colors that have been converted already.
  if (KeptLook()) return;
  // Put in place even if nothing gets remembered below, so that a further call stops at the test
  // above. EndPage tells such a look by IsEmpty.
  KeptLook().emplace();
  const GOVPageBlends blends(page);
  if (blends.AreInRGB() || blends.AreAsOnScreen() || blends.AreDifferencesOfGray())
    KeptLook()->Remember(page, /*forScreens=*/false, /*all=*/true);
}

}  // namespace

GOVChangeBlendingColorSpace::GOVChangeBlendingColorSpace(Space groups, Space masks)
    : GOVClass({.id = 3145,
                .name = kBlendingFixName,
                .finding = kChangedGroupSpace,
                .readout = kOldChangedGroupSpace,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}),
      groups_(groups),
      masks_(masks) {
  Ready();
}

void GOVChangeBlendingColorSpace::Fields(GOVFields& f) {
  f("BlendCS", 1, groups_);
  f("LuminositySoftmasBlendCS", 2, masks_, 2, kLeave);
  f.Since(2, groups_ == kLeave);
  // Codes outside the enumeration, such as 7 or -1, become kCMYK, or CreateMessages would read
  // past its words. The test relies on kRemove being the first value and kLeave the last.
  for (Space* space : {&groups_, &masks_}) {
    if (*space < kRemove || *space > kLeave) *space = kCMYK;
  }
}

void GOVChangeBlendingColorSpace::CreateMessages() {
  const auto word = [](Space space) {
    return space == kLeave ? GOVValue(GString()) : GOVValue(kBlendingSpaceWords[space]);
  };
  Constant("RequiredPageBlendCS", word(groups_));
  // The same variable gets its own value for masks, since the settings may differ: by default the
  // groups say CMYK and the masks Gray.
  Message(kChangedMaskSpace).Constant("RequiredPageBlendCS", word(masks_));
}

void GOVChangeBlendingColorSpace::VisitDocument(GODocument& document) {
  if (outputIntent_) outputIntent_->SelectDocument(document);
}

bool GOVChangeBlendingColorSpace::IsToChange(const GOColorSpaceRef& present, Space code) {
  if (code == kLeave) return false;
  // With an output intent, a missing space matches nothing and so is not replaced.
  if (outputIntent_ && !(present && outputIntent_->MatchesSpace(*present))) return false;
  if (code == kRemove) return static_cast<bool>(present);
  // Without an output intent a missing space counts as wrong, which is how a page without one gets
  // it. A present one stays if its family is the wanted one.
  return !present || present->GetFamily() != BlendingSpaceOf(code)->GetFamily();
}

void GOVChangeBlendingColorSpace::BeginPage(GOPage& page) {
  // Taken before the base class goes on, since the group of the page may have its new space
  // afterwards.
  if (groups_ == kCMYK && !outputIntent_) KeepLook(page);
  GOVDefaultChange::BeginPage(page);
}

void GOVChangeBlendingColorSpace::EndPage(GOPage& page) {
  // Taken out of the shared place at once, so that it is gone whichever way this method ends.
  std::optional<GOVLookBefore> before = std::exchange(KeptLook(), std::nullopt);
  if (!before || before->IsEmpty() || GOVPageBlends(page).AreInRGB()) return;
  // No value means that the page can't be compared, which gets a message of its own; false passes
  // in silence.
  const std::optional<bool> isDifferent = before->HasOtherColors(page);
  if (!isDifferent) Failure(kIsNotCompared);
  if (isDifferent == true) Failure(kLooksDifferent);
}

void GOVChangeBlendingColorSpace::AfterPage() { KeptLook().reset(); }

// Where the page has a Default space for the new device space, that would stand for it until its contents are written
// anew: then they name the Default space themselves.
GOVEdit::Result GOVChangeBlendingColorSpace::ChangeBeginPage(GOPage& page) {
  // In this mode groups_ is not asked at all: what the page is meant to blend in decides alone.
  if (onScreen_) {
    if (!GOVPageBlends(page).AreAsOnScreen()) return kUnchanged;
    page.SetGroupColorSpace(onScreen_);
    return Changed();
  }
  GOContent& content = *page.ReadContent();
  const Result result = ChangeSpace(page);
  if (result == kChanged && content.IsComplete() && GOMeetsDefaultSpaces(content)) content.SetModified();
  return result;
}

GOVEdit::Result GOVChangeBlendingColorSpace::ChangeBeginForm(GOForm& form) {
  // The group of a mask follows masks_, not groups_, so it must not reach ChangeTransparencyGroup.
  if (GOSoftMaskDict* mask = GOVGetMaskOfGroup(form)) return ChangeMask(*mask);
  const Result result = ChangeTransparencyGroup(form);
  return result | ChangeElement(form);
}

GOVEdit::Result GOVChangeBlendingColorSpace::ChangeElement(GOElement& element) {
  const Result result = element.GetSoftMask() ? ChangeMask(*element.GetSoftMask()) : kUnchanged;
  if (result == kChanged && element.GetParent()) element.GetParent()->SetModified();
  return result;
}

GOVEdit::Result GOVChangeBlendingColorSpace::ChangeTransparencyGroup(GOTransparencyGroup& group) {
  // A form without a group gets none, unlike a page, for which ChangeBeginPage calls ChangeSpace
  // directly.
  return group.HasTransparencyGroup() ? ChangeSpace(group) : kUnchanged;
}

GOVEdit::Result GOVChangeBlendingColorSpace::ChangeSpace(GOTransparencyGroup& group) {
  if (!IsToChange(group.GetGroupColorSpace(), groups_)) return kUnchanged;
  group.SetGroupColorSpace(BlendingSpaceOf(groups_));
  return Changed();
}

GOVEdit::Result GOVChangeBlendingColorSpace::ChangeMask(GOSoftMaskDict& mask) {
  const GOColorSpaceRef old = mask.GetGroupColorSpace();
  if (mask.IsAlpha() || !IsToChange(old, masks_)) return kUnchanged;
  const GOColorSpaceRef space = BlendingSpaceOf(masks_);
  // Without a space the components of the backdrop would have no meaning, so they go along with
  // it.
  GTable<double> backdrop = space ? mask.GetBackdropColor() : GTable<double>();
  if (old && !outputIntent_ && !backdrop.IsEmpty()) {  // without its profile a colour has the same numbers
    const GOColor color(old, std::span<const double>(&backdrop[0], backdrop.GetCount()));
    if (const auto converted = GOConvertColor(color, space, GOConversionSettings::For(GOColorUse::kOther))) {
      backdrop = {};
      for (const double component : converted->View()) backdrop.Append(component);
    }
  }
  // If the new space is refused, the backdrop is left alone too, so that it still fits the old
  // one.
  if (!mask.SetGroupColorSpace(space)) return kUnchanged;
  mask.SetBackdropColor(backdrop);
  Finding(kChangedMaskSpace);
  return kChanged;
}

GOVKeepLook::GOVKeepLook() : GOVClass({.kinds = GOVKinds::kPage}) { SetFailureMode(GrWarningLevel::kIgnore); }

void GOVKeepLook::BeginPage(GOPage& page) { KeepLook(page); }

void GOVKeepLook::AfterPage() { KeptLook().reset(); }

const GOVRegistration<GOVChangeBlendingColorSpace> kRegisterChangeBlendingColorSpace;
