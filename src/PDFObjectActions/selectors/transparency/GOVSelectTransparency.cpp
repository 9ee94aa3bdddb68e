/*
 * Tests objects for signs of transparency, with a switch for each sign. SelectElement looks at
 * what all elements share, and the methods for text, images and forms add a test of their own
 * before they fall back on it. Where the scope sets conditions on overprint or spot colour,
 * ExpandInto puts selectors for these in front of a clone of this one and joins the results.
 */
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"
#include "PDFObjectActions/selectors/spots/GOVSelectSpotColor.h"
#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kSelectTransparencyName{473620, "Select transparent objects"};
const GText kNoTransparencyBox{492382, "Line %1: At least one of the check boxes should be selected"};

// A JPEG 2000 image may carry its opacity in a channel.
bool BlendsByItself(const GOImage& image) {
  if (image.IsSoftMasked()) return true;
  if (image.GetImageResource().GetOpacityMode() == GOImageResource::kNoOpacity) return false;
  const GJPXImageInfo* info = image.GetImageResource().GetJPXInfo();
  // With three components in the colour space and four in the data, one is left over and counts as
  // opacity.
  return info && info->components > image.GetColorSpace()->GetComponentCount();
}

}  // namespace

GOVSelectTransparency::GOVSelectTransparency(bool fillOverprints, bool strokeOverprints, bool hasSpotColor)
    : GOVClass(
          {.name = kSelectTransparencyName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      scope_(fillOverprints, strokeOverprints, hasSpotColor) {
  Ready();
}

void GOVSelectTransparency::Fields(GOVFields& f) {
  scope_.Fields(f, !scope_.HasCondition());
  f("CombineAction", 5, combine_, 3, CombineAll);
  f("CheckAlphaFill", 6, fillAlpha_, 4, true);
  f("CheckAlphaStroke", 7, strokeAlpha_, 4, true);
  f("CheckSoftMaskDict", 8, softMask_, 4, true);
  f("CheckBlendModes", 9, blendModes_, 4, true);
  f("CheckImageSoftMask", 10, imageSoftMask_, 4, true);
  f("CheckTextKnockout", 11, textKnockout_, 4, true);
  f("CheckTransparencyGroup", 12, groups_, 4, true);
  f("CheckAnnotations", 13, annotations_, 4, true);
}

bool GOVSelectTransparency::CheckSettings(GString& message) const {
  if (scope_.IsComplete()) return true;
  message = kNoTransparencyBox.ToString();
  return false;
}

void GOVSelectTransparency::ExpandInto(GOVisitorList& list) const {
  using Overprint = GOVSelectByOverprint;
  // Operators follow what they join. With spot colour, fill overprint and CombineAny the order is
  // spot, fill, Or, clone, contents of forms, Or, And: (spot or fill) and (transparent or in a
  // transparent form).
  GOVScopes scopes(list);
  bool isFirst = true;
  const auto join = [&](const GOVisitorBase& condition) {
    scopes.Add(condition);
    // The first condition has nothing before it to be joined with, so a single one adds no
    // operator.
    if (!std::exchange(isFirst, false)) combine_ == CombineAny ? scopes.Or() : scopes.And();
  };
  if (scope_.spot) join(GOVSelectSpotColor());
  if (scope_.fill) join(Overprint(Overprint::kOn, Overprint::kNotJudged));
  if (scope_.stroke) join(Overprint(Overprint::kNotJudged, Overprint::kOn));
  scopes.AddClone(*this);
  // A transparent form makes all in it transparent, though in a group that has no alpha of its own.
  if (scope_.HasCondition())
    scopes.Add(GOVSelectContentsFromForm(GOVSelectContentsFromForm::kSelectContents)).Or().And();
}

bool GOVSelectTransparency::SelectElement(GOElement& element) {
  // Compared with exactly 1, so an alpha of 0.99 counts as transparent.
  if ((fillAlpha_ && element.GetFillAlpha() != 1) || (strokeAlpha_ && element.GetStrokeAlpha() != 1) ||
      (softMask_ && element.GetSoftMask()))
    return true;
  const GInternedName& mode = element.GetBlendMode();
  // Compatible is an old name for Normal, and an element without a mode has nothing to judge.
  return blendModes_ && !mode.IsNull() && mode != GOBlendModeName::kNormal && mode != GOBlendModeName::kCompatible;
}

bool GOVSelectTransparency::SelectText(GOText& text) {
  // With knockout off, glyphs that overlap within one text object blend with each other.
  return (textKnockout_ && !text.GetTextKnockout()) || SelectElement(text);
}
bool GOVSelectTransparency::SelectImage(GOImage& image) {
  return (imageSoftMask_ && BlendsByItself(image)) || SelectElement(image);
}

// A plain form too: though its content inherits alpha and blend mode and is found itself, the page still sets them.
bool GOVSelectTransparency::SelectBeginForm(GOForm& form) {
  // Under a condition, a group with full alpha, no soft mask and a normal blend mode is not
  // selected for being a group.
  return (scope_.all && groups_ && form.HasTransparencyGroup()) || SelectElement(form);
}

bool GOVSelectTransparency::SelectAnnotation(GOAnnotation& annotation) {
  // Annotations are judged only without conditions; even at full opacity, an appearance with a
  // group is enough.
  return scope_.all && annotations_ &&
         (annotation.GetOpacity() != 1 || !GOVGetGroupedAppearances(annotation).IsEmpty());
}

const GOVRegistration<GOVSelectTransparency> kRegisterSelectTransparency([](auto add) {
  add(false, false, false);
  add(true, true, true);
});
