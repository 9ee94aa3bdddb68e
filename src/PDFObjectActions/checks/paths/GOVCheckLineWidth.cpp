/*
 * Implements two checks that hold line width and flatness against a limit, and the base they
 * share. The base handles the fields, the description and old entries. Each check builds a
 * selector for the values that break its limit, so whatever is selected is a finding.
 */
#include "PDFObjectActions/checks/paths/GOVCheckLineWidth.h"

#include "PDFObjectActions/selectors/paths/GOVSelectFlatness.h"
#include "PDFObjectActions/selectors/paths/GOVSelectLineWidth.h"

// Bound starts at 1, hence the subtraction: kMaximum gives 2 - 1 = 1, the word "maximum".
GString GOVLineLimitCheck::GetDescription() const { return GetCard().description.Format(kBounds[bound_ - kMinimum]); }

// The key differs between the checks, but the numbers 1 and 2 are common to both.
void GOVLineLimitCheck::LimitFields(GOVFields& f, const char* key) {
  f(key, 1, limit_);
  f.Choice("Operator", 2, bound_, kMinimum, kMaximum);
}

void GOVLineLimitCheck::PutOldEntry(GOVOldEntry& entry, const GText& less, const GText& more) {
  constexpr std::int32_t kValueTag = 16, kBoundTag = 18;
  // The bound comes from the entry, not from bound_. Any value other than kMinimum is read as a
  // maximum.
  const GText& text = entry.GetInteger(kBoundTag) == kMinimum ? less : more;
  entry.PutAtObject(text.Format(GString::GStringFromDouble(entry.GetDouble(kValueTag), 2)));
}

GOVCheckLineWidth::GOVCheckLineWidth(double width, Bound bound)
    : GOVClass({.id = 3140,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares},
               width, bound) {
  Ready();
}

// The selector gets the failing comparison: a minimum of 1 selects widths less than 1.
void GOVCheckLineWidth::FieldsChanged() { SetSelector(std::make_unique<GOVSelectLineWidth>(GetFailing(), limit_)); }

void GOVCheckLineWidth::CreateMessages() {
  Constant("Comparator", GOVValue::Comparator(GetFailing()));
  Constant("ReferenceLineWidth", GOVValue::Length(limit_));
}

// The flatness is clamped before the base stores it, so limit_ starts within the selector's range.
GOVCheckFlatness::GOVCheckFlatness(double flatness, Bound bound)
    : GOVClass({.id = 3141,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares},
               GOVSelectFlatness::Clamp(flatness), bound) {
  Ready();
}

void GOVCheckFlatness::FieldsChanged() {
  // This selector has its own pair of constants instead of a comparison operator, so the bound is
  // translated here: a minimum looks for lower values, a maximum for higher ones.
  SetSelector(std::make_unique<GOVSelectFlatness>(
      limit_, bound_ == kMinimum ? GOVSelectFlatness::kLess : GOVSelectFlatness::kMore));
}

void GOVCheckFlatness::CreateMessages() {
  Constant("Comparator", GOVValue::Comparator(GetFailing()));
  // Passed as a plain number, whereas the line width above is formatted as a length.
  Constant("ReferenceFlatness", limit_);
}

const GOVRegistration<GOVCheckLineWidth> kRegisterCheckLineWidth;
const GOVRegistration<GOVCheckFlatness> kRegisterCheckFlatness;
