/*
 * Turns each difference that the consistency rules find between the Info dictionary and the XMP
 * metadata into a separate finding. The rules do the comparing; the code here only picks the
 * message and fills in its values.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataConsistent.h"

#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckMetadataConsistent::GOVCheckMetadataConsistent(const GOVMetadataConsistency& rules)
    : GOVClass({.id = 4381,
                .name = kName,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      rules_(rules) {
  Ready();
}

void GOVCheckMetadataConsistent::CheckDocument(GODocument& document) {
  // Indexed with the problem's number, so the order must match the enumerators of
  // GOVMetadataConsistency.
  const GText messages[] = {GOVMetadataTexts::kInconsistent, GOVMetadataTexts::kMissingFromXMP, kMissingFromInfo,
                            kWrongType};
  for (const auto& [problem, entry] : rules_.FindDifferences(document)) {
    // This problem has no row in the array above, and its message takes both values instead of an
    // entry's name.
    if (problem == GOVMetadataConsistency::kSeveralAuthors) {
      SeparateFinding(kSeveralAuthors)
          .Value("Creators", document.GetXMPInfoEntry("Author"_name))
          .Value("Author", document.GetInfoEntry("Author"_name));
    } else {
      SeparateFinding(messages[problem]).Value("InfoType", entry);
    }
  }
}

const GOVRegistration<GOVCheckMetadataConsistent> kRegisterCheckMetadataConsistent;
