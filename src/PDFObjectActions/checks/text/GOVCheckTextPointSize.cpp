/*
 * Reports text whose point size fails a limit, which is given as a flavor or as an operator.
 * FieldsChanged brings the two into line and builds a selector from the failing comparison, so
 * CheckFontOfText doesn't compare again and just adds the actual size. InterpretEntry words the
 * entries of old reports.
 */
#include "PDFObjectActions/checks/text/GOVCheckTextPointSize.h"

#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckTextPointSize::GOVCheckTextPointSize(double pointSize, Flavor flavor, std::int32_t plates)
    : GOVClass({.name = kName, .certify = GOVCertify::kGeometry}),
      pointSize_(pointSize),
      flavor_(flavor),
      plates_(plates) {
  Ready();
}

GOVCheckTextPointSize::GOVCheckTextPointSize(double pointSize, GComparatorBase::Operator required)
    : GOVCheckTextPointSize(pointSize, FlavorOf(required)) {
  required_ = required;
  // The first constructor called Ready before required_ had its value, so it is called again for
  // the operator to take effect.
  Ready();
}

GOVCheckTextPointSize::Flavor GOVCheckTextPointSize::FlavorOf(std::int32_t required) {
  // Just the two operators that include the limit have a flavor; Equal, for example, gives
  // kByOperator.
  if (required == GComparatorBase::GreaterOrEqual) return kMinimum;
  return required == GComparatorBase::LessOrEqual ? kMaximum : kByOperator;
}

void GOVCheckTextPointSize::Fields(GOVFields& f) {
  // Kept to notice a new operator below. If CompareOperator turns GreaterOrEqual into LessOrEqual,
  // the flavor becomes kMaximum, whatever CheckFlavor holds.
  const std::int32_t before = required_;
  f("PointSize", 1, pointSize_);
  f("CompareOperator", required_);
  f("NumOfPlates", 3, plates_);
  f.Choice("CheckFlavor", 2, flavor_, kMinimum, kByOperator);
  if (required_ != before) flavor_ = FlavorOf(required_);  // of two parameters that disagree, a new operator holds
  // The other flavors imply their operator, so only kByOperator needs it in a field of its own.
  if (f.Since(2, flavor_ == kByOperator)) f(4, required_);
}

void GOVCheckTextPointSize::FieldsChanged() {
  // Both minimum flavors require GreaterOrEqual. With kByOperator the operator is the setting
  // itself and must not be overwritten.
  if (flavor_ != kByOperator)
    required_ = flavor_ == kMaximum ? GComparatorBase::LessOrEqual : GComparatorBase::GreaterOrEqual;
  SetFinding(flavor_ == kMinimumForPlates ? kPlatesFinding : kFinding);
  SetSelector(std::make_unique<GOVSelectTextPointSize>(GetFailing(), pointSize_));
}

GString GOVCheckTextPointSize::GetDescription() const {
  if (flavor_ != kByOperator) return kDescription.Format(flavor_ == kMaximum ? kMaximumWord : kMinimumWord);
  return kOperatorDescription.Format(GOVOperatorText(required_), GString::GStringFromDouble(pointSize_, 2));
}

void GOVCheckTextPointSize::CreateMessages() {
  // The finding shows the comparison by which the text fails, not the one required.
  Constant("Comparator", GOVValue::Comparator(GetFailing()));
  Constant("ReferenceNumberOfPlates", plates_);
  Constant("ReferencePointSize", pointSize_);
}

void GOVCheckTextPointSize::CheckFontOfText(GOTextBase& text, GOFontResource&) {
  if (GOVIsUnseenText(text)) return;
  Finding().Value("ActualPointSize", GOVRoundTextSize(GOVSelectTextPointSize::GetPointSize(text)));
}

void GOVCheckTextPointSize::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kReferenceTag = 16, kActualTag = 17, kPlatesTag = 20;
  const GString reference = GString::GStringFromDouble(entry.GetDouble(kReferenceTag, -1), 1);
  const GString actual = GString::GStringFromDouble(entry.GetDouble(kActualTag, -1), 1);
  // The visitor ID tells which check wrote the entry and so which text fits; an entry with another
  // ID is left as it is.
  switch (entry.GetVisitorID()) {
    case kMinimumID:
      return entry.PutAtObject(kOldSmaller.Format(actual, reference));
    case kMaximumID:
      return entry.PutAtObject(kOldLarger.Format(actual, reference));
    case kMinimumForPlatesID:
      return entry.PutAtObject(kOldPlates.Format(entry.GetInteger(kPlatesTag), actual, reference));
  }
}

// The last line passes an operator and so takes the second constructor, which makes it
// kByOperator; the others name their flavor.
const GOVRegistration<GOVCheckTextPointSize> kRegisterCheckTextPointSize([](auto add) {
  add(5.0, GOVCheckTextPointSize::kMinimum, 4);
  add(20.0, GOVCheckTextPointSize::kMaximum, 4);
  add(70.0, GOVCheckTextPointSize::kMinimumForPlates, 4);
  add(5.0, GComparatorBase::Equal);
});
