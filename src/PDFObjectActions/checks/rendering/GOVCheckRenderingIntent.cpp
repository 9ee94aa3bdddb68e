/*
 * Checks the rendering intent of elements against a requirement and words the report by the kind
 * of element and of failure. FieldsChanged turns the settings into a selector with the opposite
 * condition, so what gets selected is what fails, and CheckElement files the finding with the word
 * for the intent it met. Stored settings and old report entries hold intents as numbers counted
 * from kFirstIntentCode, so IntentCode and the lookups that turn codes back into names or words
 * must agree on that base.
 */
#include "PDFObjectActions/checks/rendering/GOVCheckRenderingIntent.h"

#include <algorithm>

#include "PDFObjectActions/support/state/GOVIntentTexts.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

// One row per element mask, with a text for each outcome: the required intent is not used, an
// unwanted one is used, or there is none at all.
struct IntentFindings {
  std::int32_t elements;
  GText notUsed, used, none;
};

// The last is for all other elements.
const IntentFindings kIntentFindings[] = {
    {GOVElementBits::kTexts,
     {4309760, "Rendering intent for text is not used: %RequiredRenderingIntent%"},
     {4309764, "Rendering intent for text is used: %ActualRenderingIntent%"},
     {4309768, "Text does not use any rendering intent"}},
    {GOVElementBits::kPaths,
     {4309761, "Rendering intent for line art is not used: %RequiredRenderingIntent%"},
     {4309765, "Rendering intent for line art is used: %ActualRenderingIntent%"},
     {4309769, "Line art does not use any rendering intent"}},
    {GOVElementBits::kImages,
     {4309762, "Rendering intent for images is not used: %RequiredRenderingIntent%"},
     {4309766, "Rendering intent for images is used: %ActualRenderingIntent%"},
     {4309770, "Images do not use any rendering intent"}},
    {GOVElementBits::kTexts | GOVElementBits::kPaths,
     {4309763, "Rendering intent for text or line art is not used: %RequiredRenderingIntent%"},
     {4309767, "Rendering intent for text or line art is used: %ActualRenderingIntent%"},
     {4309771, "Text or line art do not use any rendering intent"}},
    {GOVElementBits::kEveryElement,
     {4308453, "Rendering intent is not used: %RequiredRenderingIntent%"},
     {4308454, "Rendering intent is used: %ActualRenderingIntent%"},
     {4308455, "Graphic element does not use any rendering intent"}}};
const GText kIntentCheckName{410510, "Check rendering intent"};
const GText kUnknownIntent{4302044, "unknown"}, kOldUnknownIntent{309311, "unknown"};
// Old entries are worded through %1, while the texts above have named placeholders. kOldNoIntent
// has no placeholder, so the word passed to Format does not show in it.
const GText kOldIntentNotUsed{308453, "Rendering intent is not used: %1"};
const GText kOldIntentUsed{308454, "Rendering intent is used: %1"};
const GText kOldNoIntent{308455, "Graphic element does not use any rendering intent"};
constexpr std::int32_t kFirstIntentCode = 696;

// No intent counts as the first.
std::int32_t IntentCode(const GBuffer& name) {
  const std::int32_t index = name.IsEmpty() ? 0 : GOVIntents::IndexOf(name);
  // The second standard intent gives 697, index 1 added to 696. kNotStandard is returned without
  // the offset, so that it does not turn into a code near the real ones.
  return index == GOVIntents::kNotStandard ? index : kFirstIntentCode + index;
}

const GText& WordOfCheckedIntent(const GBuffer& name) {
  const std::int32_t code = IntentCode(name);
  return GOVIntents::IsCode(code, kFirstIntentCode) ? GOVIntents::kWords[code - kFirstIntentCode] : kUnknownIntent;
}

}  // namespace

GOVCheckRenderingIntent::GOVCheckRenderingIntent(std::int32_t elements, const GBuffer& intent,
                                                 Selector::Condition requirement)
    : GOVClass({.id = 1154,
                .name = kIntentCheckName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      elements_(elements),
      intent_(intent),
      requirement_(requirement) {
  Ready();
}

void GOVCheckRenderingIntent::Fields(GOVFields& f) {
  f("RenderingIntent", intent_);
  const bool hasRequirement = f.Since(2, true);
  if (hasRequirement) {
    f.Choice("Operator", 1, requirement_, Selector::kIs, Selector::kIsNotValid);
    f("Purpose", 3, elements_);
  }
  f.Since(3, requirement_ >= Selector::kIsValid);
  // Without a requirement in the layout the intent sits at tag 1; with one, tag 1 belongs to the
  // requirement and the intent moves to tag 2.
  const std::int32_t intentTag = hasRequirement ? 2 : 1;
  std::int32_t code = IntentCode(intent_);
  f(intentTag, code);
  // A code outside the standard ones leaves the intent empty, and IntentCode treats an empty name
  // as the first standard intent.
  if (f.Has(intentTag))
    intent_ =
        GOVIntents::IsCode(code, kFirstIntentCode) ? GOVIntents::NameAt(code - kFirstIntentCode).GetText() : GBuffer();
}

void GOVCheckRenderingIntent::FieldsChanged() {
  SetSelector(std::make_unique<Selector>(intent_, elements_, Selector::Opposite(requirement_)));
  // The search stops short of the last row, so a mask without a row of its own ends up on that row
  // and not past the table. The constructor's defaults, kImages with kIs, lead to text 4309762.
  const IntentFindings& texts = *std::ranges::find(std::begin(kIntentFindings), std::end(kIntentFindings) - 1,
                                                   elements_, &IntentFindings::elements);
  SetFinding(requirement_ == Selector::kIs      ? texts.notUsed
             : requirement_ == Selector::kIsSet ? texts.none
                                                : texts.used);
}

void GOVCheckRenderingIntent::CreateMessages() { Constant("RequiredRenderingIntent", WordOfCheckedIntent(intent_)); }

void GOVCheckRenderingIntent::CheckElement(GOElement& element) {
  // Both of these requirements fail when something is lacking. An element that cannot have an
  // intent is not to blame for that, so it is passed over; the other requirements need no such
  // test.
  const bool isLacking = requirement_ == Selector::kIs || requirement_ == Selector::kIsSet;
  if (isLacking && !GOVIntents::CanHaveIntent(element)) return;
  Finding().Value("ActualRenderingIntent", WordOfCheckedIntent(GOVIntents::IntentOf(element).GetText()));
}

void GOVCheckRenderingIntent::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kRequirementTag = 16, kActualTag = 17, kRequiredTag = 20;
  const std::int32_t requirement = entry.GetInteger(kRequirementTag, 0);
  // Under kIs the old text names the intent that was required, otherwise the one that was found,
  // so the requirement decides which tag to read. A code of 698 picks word 2.
  const std::int32_t code = entry.GetInteger(requirement == Selector::kIs ? kRequiredTag : kActualTag, 0);
  const GText& word =
      GOVIntents::IsCode(code, kFirstIntentCode) ? GOVIntents::kOldWords[code - kFirstIntentCode] : kOldUnknownIntent;
  entry.PutAtObject((requirement == Selector::kIs      ? kOldIntentNotUsed
                     : requirement == Selector::kIsSet ? kOldNoIntent
                                                       : kOldIntentUsed)
                        .Format(word));
}

const GOVRegistration<GOVCheckRenderingIntent> kRegisterCheckRenderingIntent;
