/*
 * Asks GOVMetadataSource which of the two dates are missing in the chosen location and reports
 * them in a single finding. Entries stored earlier are turned back into text by a lookup in the
 * message table.
 */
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
  const auto [creation, modification] = GOVMetadataSource::FindMissingDates(document, readFrom_);
  if (creation || modification) Finding().Value("DateType", GOVMetadataTexts::NameDates(creation, modification));
}

void GOVCheckDocumentDates::InterpretEntry(GOVOldEntry& entry) {
  // The stored entry holds the number of a message, not its text.
  entry.Put(LookupMessage(entry.GetInteger(kOldMessageTag)));
}

const GOVRegistration<GOVCheckDocumentDates> kRegisterCheckDocumentDates;
