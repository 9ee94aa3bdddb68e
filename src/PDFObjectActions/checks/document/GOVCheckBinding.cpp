/*
 * Reports documents by their binding side, with one setting, binding_, behind the selector, the
 * description and the finding. The selector finds the side that is not wanted: with left, the
 * description reads "Check if binding is not left" and the finding "Document binding is left".
 */
#include "PDFObjectActions/checks/document/GOVCheckBinding.h"

#include "PDFObjectActions/selectors/document/GOVSelectByBinding.h"

GOVCheckBinding::GOVCheckBinding(GODocument::Binding binding)
    : GOVClass({.id = 3113,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      binding_(binding) {
  Ready();
}

// The selector holds the side it was built with, so it is built anew whenever the setting changes.
void GOVCheckBinding::FieldsChanged() { SetSelector(std::make_unique<GOVSelectByBinding>(binding_)); }

GString GOVCheckBinding::GetDescription() const { return kDescription.Format(GOVSelectByBinding::WordFor(binding_)); }

void GOVCheckBinding::InterpretEntry(GOVOldEntry& entry) {
  const auto binding = static_cast<GODocument::Binding>(entry.GetInteger(kOldBindingTag));
  // An entry may hold a number that is neither side; then the readout is put in without a word for
  // it.
  const bool isKnown = binding == GODocument::kLeftBinding || binding == GODocument::kRightBinding;
  entry.Put(isKnown ? kReadout.Format(GOVSelectByBinding::WordFor(binding)) : kReadout.ToString());
}

const GOVRegistration<GOVCheckBinding> kRegisterCheckBinding;
