/*
 * Reports documents in the data format opposite to the required one. The setting names what is
 * wanted, so the selector and the texts of findings each have to turn it round.
 */
#include "PDFObjectActions/checks/document/GOVCheckDocDataFormat.h"

GOVCheckDocDataFormat::GOVCheckDocDataFormat(Format required)
    : GOVClass({.id = 1167,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kOthers}),
      required_(required) {
  Ready();
}

void GOVCheckDocDataFormat::FieldsChanged() {
  // With binary required, the selector looks for ASCII, and the other way round.
  const Format other = required_ == Format::kBinary ? Format::kASCII : Format::kBinary;
  SetSelector(std::make_unique<GOVSelectByDocDataFormat>(other));
}

void GOVCheckDocDataFormat::InterpretEntry(GOVOldEntry& entry) {
  // Old entries hold the required format, not the one found: a stored kBinary reads "Document
  // format is ASCII".
  entry.Put(kReadout.Format(entry.GetInteger(kOldRequiredTag) == Format::kBinary ? kOldASCII : kOldBinary));
}

const GOVRegistration<GOVCheckDocDataFormat> kRegisterCheckDocDataFormat;
