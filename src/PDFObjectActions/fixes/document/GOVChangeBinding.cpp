/*
 * Sets the binding side of a document and words the result, both for new findings and for records
 * of the older format.
 */
#include "PDFObjectActions/fixes/document/GOVChangeBinding.h"

GOVChangeBinding::GOVChangeBinding(GODocument::Binding binding)
    : GOVClass({.id = 2086,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .permissions = kGOMayAssemble}),
      binding_(binding) {
  Ready();
}

void GOVChangeBinding::Fields(GOVFields& f) {
  f("Binding", binding_);
  // The numbered field holds a flag, not the enum value. The detour serves reading and writing
  // alike, and turns a nonzero flag into right binding.
  std::int32_t isRight = binding_ != GODocument::kLeftBinding;
  f(1, isRight);
  binding_ = isRight != 0 ? GODocument::kRightBinding : GODocument::kLeftBinding;
}

GString GOVChangeBinding::GetDescription() const {
  return kDescription.Format(binding_ == GODocument::kLeftBinding ? kLeftLabel : kRightLabel);
}

GOVChange::Result GOVChangeBinding::ChangeDocument(GODocument& document) {
  // Nothing is set when the side is already right, and a failed SetBinding counts as no change.
  return Changed(document.GetBinding() != binding_ && document.SetBinding(binding_));
}

bool GOVChangeBinding::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  entry.AsFixed().Put(kReadout.Format(entry.GetInteger(kOldBindingTag, 0) == 0 ? kLeftLabel : kRightLabel));
  return true;
}

const GOVRegistration<GOVChangeBinding> kRegisterChangeBinding;
