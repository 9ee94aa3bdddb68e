/*
 * Reports documents by one of two flags, the need of repair or Fast Web View, each wanted or
 * unwanted. The kind is fixed at construction and also gives the number of the check, while the
 * state is a stored setting. FieldsChanged derives the selector, the name and the finding from
 * both.
 */
#include "PDFObjectActions/checks/document/GOVCheckDocumentFlags.h"

namespace {
namespace DocumentFlags {

const GText kRepairedName{410420, "Check if document needs repair"};
const GText kNotRepairedName{410423, "Check if document does not need repair"};
const GText kFastWebViewName{410421, "Check if document is optimized for Fast Web View"};
const GText kNoFastWebViewName{410424, "Check if document is not optimized for Fast Web View"};
const GText kRepaired{4301015, "Document needs repair on open"};
const GText kNotRepaired{4310000, "Document doesn't need repair on open"};
const GText kNoFastWebView{4301014, "Document is not optimized for Fast Web View"};
const GText kFastWebView{4310001, "Document is optimized for Fast Web View"};
const GText kOldRepaired{301015, "Document needs repair on open"};
const GText kOldNoFastWebView{301014, "Document is not optimized for Fast Web View"};

}  // namespace DocumentFlags
}  // namespace

GOVCheckDocumentFlags::GOVCheckDocumentFlags(Kind kind, bool state)
    : GOVClass({.id = kind == Kind::kNeedsRepair ? 1161 : 1162,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      kind_(kind),
      state_(state) {
  Ready();
}

void GOVCheckDocumentFlags::FieldsChanged() {
  SetSelector(std::make_unique<GOVSelectDocumentFlags>(kind_, state_));
  // For repair, name and finding say the same thing: the state asked for is the one reported.
  if (kind_ == Kind::kNeedsRepair) {
    SetName(state_ ? DocumentFlags::kRepairedName : DocumentFlags::kNotRepairedName);
    SetFinding(state_ ? DocumentFlags::kRepaired : DocumentFlags::kNotRepaired);
  } else {
    SetName(state_ ? DocumentFlags::kFastWebViewName : DocumentFlags::kNoFastWebViewName);
    // For Fast Web View the finding is the opposite of the name: "Check if document is optimized"
    // reports a document that is not.
    SetFinding(state_ ? DocumentFlags::kNoFastWebView : DocumentFlags::kFastWebView);
  }
}

void GOVCheckDocumentFlags::InterpretEntry(GOVOldEntry& entry) {
  // The old texts exist for one state of each kind, so state_ plays no part here.
  entry.Put((kind_ == Kind::kNeedsRepair ? DocumentFlags::kOldRepaired : DocumentFlags::kOldNoFastWebView).ToString());
}

// One check for each kind, as the kind is not among the stored fields and must come from the
// registered check.
const GOVRegistration<GOVCheckDocumentFlags> kRegisterCheckDocumentFlags([](auto add) {
  add(GOVCheckDocumentFlags::Kind::kNeedsRepair, false);
  add(GOVCheckDocumentFlags::Kind::kFastWebView, true);
});
