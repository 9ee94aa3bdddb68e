/*
 * Tests the rendering intent of an element against one of six conditions, after filtering by the
 * kind of element. The wanted intent is kept as a name, but the settings carry a numeric code
 * beside it, and Fields keeps the two in step.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectByRenderingIntent.h"

#include "PDFObjectActions/support/state/GOVIntentTexts.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByRenderingIntent::GOVSelectByRenderingIntent(const GBuffer& intent, std::int32_t elements,
                                                       Condition condition)
    : GOVClass({.id = 3149, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      intent_(intent),
      elements_(elements),
      condition_(condition) {
  Ready();
}

void GOVSelectByRenderingIntent::Fields(GOVFields& f) {
  constexpr std::int32_t kFirstCode = 666, kOtherCode = 0;
  f("Purpose", 1, elements_);
  f("WantedIntent", intent_);
  const std::int32_t index = GOVIntents::IndexOf(intent_);
  // A standard intent at index 2 gets the code 666 + 2 = 668; a name that isn't standard gets 0.
  std::int32_t code = index == GOVIntents::kNotStandard ? kOtherCode : kFirstCode + index;
  f(2, code);
  // The code may have been changed by the call above. If it stands for a standard intent it wins
  // over the name; with 0 the name stays as it is.
  if (GOVIntents::IsCode(code, kFirstCode)) intent_ = GOVIntents::NameAt(code - kFirstCode).GetText();
  f.Since(2, true);
  f(3, condition_, 2, kIs);
  f.Since(3, condition_ >= kIsValid);
}

bool GOVSelectByRenderingIntent::SelectElement(GOElement& element) {
  // Shadings are masked out of the chosen bits, so they are selected only through kEveryElement.
  if (elements_ != GOVElementBits::kEveryElement &&
      !(elements_ & GOVElementBits::Of(element) & ~GOVElementBits::kShadings))
    return false;
  const GBuffer intent = GOVIntents::IntentOf(element).GetText();
  switch (condition_) {
    case kIs:
    case kIsNot:
      // Each pair of conditions shares one test, and the comparison on the right turns it round
      // for the negative one. An empty intent under kIsNotValid gives true == false, so it isn't
      // selected.
      return (intent == intent_) == (condition_ == kIs);
    case kIsSet:
    case kIsNotSet:
      return intent.IsEmpty() == (condition_ == kIsNotSet);
    case kIsValid:
    case kIsNotValid:
      return (intent.IsEmpty() || GOVIntents::IndexOf(intent) != GOVIntents::kNotStandard) == (condition_ == kIsValid);
  }
  return false;
}

const GOVRegistration<GOVSelectByRenderingIntent> kRegisterSelectByRenderingIntent;
