#include "PDFObjectActions/checks/metadata/GOVCheckDocumentDates.h"

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"

GOVCheckDocumentDates::GOVCheckDocumentDates(GOVMetadataSource::Location readFrom)
    : GOVClass({.id = 3110,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      readFrom_(readFrom) {
  Ready();
}

void GOVCheckDocumentDates::CheckDocument(GODocument& document) {
  const auto isMissing = [&](const GInternedName& key) {
    // The two sides need not write a date alike.
    if (readFrom_ == GOVMetadataSource::kBoth)
      return document.GetInfoEntry(key).IsEmpty() || document.GetXMPInfoEntry(key).IsEmpty();
    const auto isSet = [](const GString& date) { return !date.IsEmpty(); };
    return GOVMetadataSource::TestEntry(document, key, readFrom_, isSet) != GOVMetadataSource::kYes;
  };
  const bool creation = isMissing("CreationDate"_name), modification = isMissing("ModDate"_name);
  if (creation || modification) Finding().Value("DateType", GOVMetadataTexts::NameDates(creation, modification));
}

void GOVCheckDocumentDates::InterpretEntry(GOVOldEntry& entry) {
  entry.Put(LookupMessage(entry.GetInteger(kOldMessageTag)));
}

const GOVRegistration<GOVCheckDocumentDates> kRegisterCheckDocumentDates;
