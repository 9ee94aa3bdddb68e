/*
 * Tests the page count of a document once, at the end of the visit, against a comparison, a parity
 * or a multiple. The requirement states what is wanted, while the finding states what was found,
 * so comparisons are negated and the parity word is swapped for the text. FieldsChanged selects
 * the text and CreateMessages fills in its constants. InterpretEntry builds the same kind of
 * sentence from the values stored in an old report.
 */
#include "PDFObjectActions/checks/pages/GOVCheckNumPages.h"

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {
namespace NumPages {

const GText kName{410485, "Check number of pages"};
const GText kCompared{4301186, "Number of pages is %Comparator% %ReferenceNumberOfPages%"};
const GText kParity{4309435, "Number of pages %IsOrIsNot% %OddOrEven%"};
const GText kDivided{4301023, "Number of pages %Comparator% %ReferenceNumberOfPages%"};
const GText kIs{4309430, "is"};
const GText kOddWord{4309432, "odd"};
const GText kEvenWord{4309433, "even"};
const GText kNoMultiple{4309434, "is not a multiple of"};
const GText kReadout{301023, "Number of pages is %1 %2"};
constexpr std::int32_t kLessThanWord = 440000;  // those of the other comparisons follow it
constexpr std::int32_t kOldNumberTag = 16, kOldRequirementTag = 18;

bool IsComparison(std::int32_t requirement) {
  return requirement >= GOVCheckNumPages::kLess && requirement <= GOVCheckNumPages::kMore;
}

// The cast relies on the first six requirements having the values of the GComparatorBase
// operators; call it only when IsComparison holds.
GComparatorBase::Operator Negate(std::int32_t requirement) {
  return GComparatorBase::NegateOperator(static_cast<GComparatorBase::Operator>(requirement));
}

}  // namespace NumPages
}  // namespace

GOVCheckNumPages::GOVCheckNumPages(Requirement requirement, std::int32_t number)
    : GOVClass({.id = 1163,
                .name = NumPages::kName,
                .finding = NumPages::kCompared,
                .certify = GOVCertify::kDocumentComposition,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      requirement_(requirement),
      number_(number) {
  Ready();
}

void GOVCheckNumPages::FieldsChanged() {
  const bool isParity = requirement_ == kOdd || requirement_ == kEven;
  // Values outside the enum also get the comparison text, but IsMetBy accepts them, so it is not
  // used for a finding.
  SetFinding(isParity ? NumPages::kParity : requirement_ == kMultiple ? NumPages::kDivided : NumPages::kCompared);
}

void GOVCheckNumPages::CreateMessages() {
  // The opposite is shown: if fewer than 10 pages are required and there are 12, the text has to
  // say that the number is at least 10.
  if (NumPages::IsComparison(requirement_))
    Constant("Comparator", GOVValue::Comparator(NumPages::Negate(requirement_)));
  if (requirement_ == kMultiple) Constant("Comparator", NumPages::kNoMultiple);
  Constant("IsOrIsNot", NumPages::kIs);
  // Names the parity that was found, so a failed kOdd reads "is even".
  Constant("OddOrEven", requirement_ == kOdd ? NumPages::kEvenWord : NumPages::kOddWord);
  Constant("ReferenceNumberOfPages", number_);
}

bool GOVCheckNumPages::IsMetBy(std::int32_t count) const {
  // Tests the negated operator and inverts the result, so the test and the comparator in the text
  // come from the same operator.
  if (NumPages::IsComparison(requirement_))
    return !GComparator<std::int32_t>(NumPages::Negate(requirement_)).Compare(count, number_);
  // With 5 pages the left side is true, which meets kOdd and fails kEven.
  if (requirement_ == kOdd || requirement_ == kEven) return (count % 2 != 0) == (requirement_ == kOdd);
  // The test for 0 must stand before the remainder, which would otherwise divide by zero; a
  // multiple of 0 is thus met by any count. For a multiple of 4, 10 pages leave 2 and fail.
  return requirement_ != kMultiple || number_ == 0 || count % number_ == 0;
}

void GOVCheckNumPages::CheckEndVisitDocument(GODocument& document) {
  if (!IsMetBy(document.GetPageCount())) Finding().Value("NumberOfProcessedPages", document.GetPageCount());
}

void GOVCheckNumPages::InterpretEntry(GOVOldEntry& entry) {
  // Requirement and number come from the entry, not from the fields of this check. A requirement
  // outside the enum puts no text.
  const std::int32_t requirement = entry.GetInteger(NumPages::kOldRequirementTag);
  const GString number = GString::GStringFromLong(entry.GetInteger(NumPages::kOldNumberTag));
  if (NumPages::IsComparison(requirement)) {
    // For kLess, 1, the negation is kAtLeast, 5, and the word is number 440000 + 5 - 1 = 440004.
    const GString& word = LookupMessage(NumPages::kLessThanWord + NumPages::Negate(requirement) - kLess);
    entry.Put(NumPages::kReadout.Format(word, number));
  } else if (requirement >= kOdd && requirement <= kMultiple) {
    GString text = (requirement == kMultiple ? NumPages::kDivided : NumPages::kParity).ToString();
    // One list serves both texts; a placeholder that the chosen text lacks is simply not found.
    text.ReplaceAll(
        {{GString("%IsOrIsNot%"), NumPages::kIs.ToString()},
         {GString("%OddOrEven%"), (requirement == kOdd ? NumPages::kEvenWord : NumPages::kOddWord).ToString()},
         {GString("%Comparator%"), NumPages::kNoMultiple.ToString()},
         {GString("%ReferenceNumberOfPages%"), number}});
    entry.Put(text);
  }
}

const GOVRegistration<GOVCheckNumPages> kRegisterCheckNumPages;
