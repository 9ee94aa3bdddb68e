/*
 * Judges the blending colour space of pages, forms, transparency groups and luminosity masks
 * against two sets of accepted families, one for groups and one for masks. The visits find the
 * space and pass it to Judge, which reports it with a text that Texts::For picks from the same
 * set. CreateMessages picks its texts in the same way, so that the placeholders of the text that
 * Judge reports are filled. FieldsChanged therefore has to leave the sets in the form that both
 * then read.
 */
#include "PDFObjectActions/checks/transparency/GOVCheckBlendingColorSpace.h"

#include "PDFObjectActions/selectors/transparency/GOVSelectByBlendingColorSpace.h"
#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

const GText kBlendingCheckName{492390, "Check if blending color space is defined"};
const GText kBlendingNotDefined{4310888, "not defined"};
const GText kOldNoBlendingSpace{308439, "Page %1 has no blending color space"};

GOColorSpaceFamilySet AnyBlendingSpace() { return GOColorSpaceFamilySet().GetComplement(); }

}  // namespace

struct GOVCheckBlendingColorSpace::Texts {
  GText hasOne, hasNone, isNot, isNeither;

  // The wording follows from the set alone. If just the lack of a space is accepted, the fault is
  // to have one; if all but Lab are, the fault is to have none. Otherwise the accepted ones are
  // named.
  const GText& For(const GOColorSpaceFamilySet& accepted) const {
    if (accepted.IsNotDefinedOnly()) return hasOne;
    if (accepted.IsAllExceptLab()) return hasNone;
    // The lack of a space counts as one more choice: a single family together with it gives 1 + 1
    // = 2, which takes the text with two placeholders.
    return accepted.kinds.GetCount() + accepted.notDefined > 1 ? isNeither : isNot;
  }
};

const GOVCheckBlendingColorSpace::Texts GOVCheckBlendingColorSpace::kOfPage{
    {4310880, "Page has a blending color space"},
    {4308439, "Page has no blending color space"},
    {4310882, "Page blending color space is not equal to %BlendCS%"},
    {4310881, "Page blending color space is not equal to %BlendCS% or %LastBlendCS%"}};
const GOVCheckBlendingColorSpace::Texts GOVCheckBlendingColorSpace::kOfForm{
    {4310885, "Form has a blending color space"},
    {4310884, "Form has no blending color space"},
    {4310887, "Form blending color space is not equal to %BlendCS%"},
    {4310886, "Form blending color space is not equal to %BlendCS% or %LastBlendCS%"}};
const GOVCheckBlendingColorSpace::Texts GOVCheckBlendingColorSpace::kOfMask{
    {4310902, "Luminosity softmask has a blending color space"},
    {4310889, "Luminosity softmask has no blending color space"},
    {4310904, "Luminosity softmask blending color space is not equal to %BlendCS%"},
    {4310903, "Luminosity softmask blending color space is not equal to %BlendCS% or %LastBlendCS%"}};

GOVCheckBlendingColorSpace::GOVCheckBlendingColorSpace()
    : GOVClass({.id = 3144,
                .name = kBlendingCheckName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      groups_(AnyBlendingSpace()),
      masks_(groups_) {
  // Stands in the body, after the initializers, so that both sets are filled by then.
  Ready();
}

void GOVCheckBlendingColorSpace::Fields(GOVFields& f) { GODeclareBlendingSets(f, groups_, masks_, AnyBlendingSpace()); }

// The selector wants the refused families, the opposite of what is stored here. Taking the
// complement twice brings the stored sets into the form that GetComplement gives, so that they and
// the selector's are exact opposites.
void GOVCheckBlendingColorSpace::FieldsChanged() {
  const GOColorSpaceFamilySet refusedGroups = groups_.GetComplement(), refusedMasks = masks_.GetComplement();
  groups_ = refusedGroups.GetComplement();
  masks_ = refusedMasks.GetComplement();
  SetSelector(std::make_unique<GOVSelectByBlendingColorSpace>(refusedGroups, refusedMasks));
}

// One empty set is enough to turn the settings down, since nothing could then meet that half of
// the check.
bool GOVCheckBlendingColorSpace::CheckSettings(GString& message) const {
  if (!groups_.IsEmpty() && !masks_.IsEmpty()) return true;
  message = GOVStateText::kNoSpacesSelected.ToString();
  return false;
}

void GOVCheckBlendingColorSpace::CreateMessages() {
  for (const Texts* texts : {&kOfPage, &kOfForm, &kOfMask}) {
    // Masks have a set of their own; pages and forms share the other.
    const GOColorSpaceFamilySet& accepted = texts == &kOfMask ? masks_ : groups_;
    const GOVMessage message = Message(texts->For(accepted));
    GTable<GText> words = GOColorSpaceKindMessages(accepted.kinds);
    if (accepted.notDefined) words.Append(kBlendingNotDefined);
    // Splits the last word off for "or". Of three words A, B and C, LastBlendCS gets C and BlendCS
    // keeps A and B. A single word gives last = 0 and stays whole in BlendCS, and so does an empty
    // table, with -1.
    if (const std::int32_t last = words.GetCount() - 1; last > 0) {
      // Has to come before the removal, which takes the word out of the table.
      message.Constant("LastBlendCS", words[last]);
      words.RemoveAt(last);
    }
    message.Constant("BlendCS", words);
  }
}

void GOVCheckBlendingColorSpace::Judge(const GOColorSpaceRef& space, const GOColorSpaceFamilySet& accepted,
                                       const Texts& texts) {
  // With all families but Lab accepted, just a missing space is reported, so that one in Lab
  // passes too. With a narrower set, a missing space is looked up like the others, and passes if
  // the set has "not defined".
  if (accepted.IsAllExceptLab() ? !space : !accepted.Contains(space)) Finding(texts.For(accepted));
}

void GOVCheckBlendingColorSpace::CheckBeginPage(GOPage& page) { Judge(page.GetGroupColorSpace(), groups_, kOfPage); }

void GOVCheckBlendingColorSpace::CheckBeginForm(GOForm& form) {
  // A form that serves as the group of a soft mask is judged by the set for masks, and leaves
  // before the set for groups is asked.
  if (const GOSoftMaskDict* mask = GOVGetMaskOfGroup(form)) {
    const GOContentObject* const user = GOContextStack::GetHostElement();
    // If the element that uses the mask is selected, CheckElement judges the mask there, and doing
    // it here too would report it twice. Alpha masks aren't judged.
    if (!mask->IsAlpha() && !(user && user->IsSelected())) Judge(mask->GetGroupColorSpace(), masks_, kOfMask);
    return;
  }
  Judge(form.GetGroupColorSpace(), groups_, kOfForm);
  // A form can also be drawn through a mask, which is judged apart from its own group.
  CheckElement(form);
}

void GOVCheckBlendingColorSpace::CheckTransparencyGroup(GOTransparencyGroup& group) {
  // Without this condition, an object that has no group would be reported for having no space.
  if (group.HasTransparencyGroup()) Judge(group.GetGroupColorSpace(), groups_, kOfForm);
}

void GOVCheckBlendingColorSpace::CheckElement(GOElement& element) {
  if (const GOSoftMaskDict* mask = GOVGetLuminosityMask(element)) Judge(mask->GetGroupColorSpace(), masks_, kOfMask);
}

void GOVCheckBlendingColorSpace::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kPageIndexTag = 16;
  // The entry counts pages from 0 and readers count from 1, so index 0 is shown as page 1. An
  // entry without the tag gives page 1 as well.
  entry.Put(kOldNoBlendingSpace.Format(GString::GStringFromDouble(entry.GetInteger(kPageIndexTag, 0) + 1.0, 0)));
}

const GOVRegistration<GOVCheckBlendingColorSpace> kRegisterCheckBlendingColorSpace;
