/*
 * Reports pages whose number of paths breaks a requirement. The user states what must hold, while
 * the selector and the finding work with the negated comparison.
 */
#include "PDFObjectActions/checks/paths/GOVCheckNumberOfPathsOnPage.h"

#include "PDFObjectActions/selectors/pages/GOVSelectPageByNumberOfPaths.h"

GOVCheckNumberOfPathsOnPage::GOVCheckNumberOfPathsOnPage(GComparatorBase::Operator required, std::int32_t count)
    : GOVClass({.id = 4743,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = kDefaultKinds | GOVKinds::kFormContent | GOVKinds::kClippingObject,
                .barrier = GOVBarrier::kShares}),
      required_(required),
      count_(count) {
  Ready();
}

GString GOVCheckNumberOfPathsOnPage::GetDescription() const {
  // Uses the required operator, since the description says what must be true.
  return kDescription.Format(GOVSelectPageByNumberOfPaths::GetOperatorText(required_), count_);
}

void GOVCheckNumberOfPathsOnPage::FieldsChanged() {
  // Selects the pages that fail. With the defaults, "less than 1" is negated to "not less than 1",
  // so a page with one path is selected.
  SetSelector(std::make_unique<GOVSelectPageByNumberOfPaths>(GetFailing(), count_));
}

void GOVCheckNumberOfPathsOnPage::CreateMessages() {
  Constant("CompareValue", count_);
  // The finding tells what was found, so it needs the negated operator too.
  Constant("CompareOperator", GOVValue::Comparator(GetFailing()));
}

const GOVRegistration<GOVCheckNumberOfPathsOnPage> kRegisterCheckNumberOfPathsOnPage;
