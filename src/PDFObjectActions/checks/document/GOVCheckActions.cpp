/*
 * Compares the types of action counted in the document's facts with the allowed ones and names all
 * others in a single finding.
 */
#include "PDFObjectActions/checks/document/GOVCheckActions.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckActions::GOVCheckActions(const GTable<std::int32_t>& allowed)
    : GOVClass({.id = 3211,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kOthers}),
      allowed_(allowed) {
  Ready();
}

void GOVCheckActions::CheckDocument(GODocument& document) {
  const auto facts = GOVDocumentFacts::Of(document.GetGADocRef());
  GTable<GBuffer> found;
  // Starts at kGActionUnknown, so actions counted under that type are reported too, unless it is
  // in the allowed list as well.
  for (std::int32_t type = kGActionUnknown; type < kGActionTypeCount; ++type) {
    if (facts->actions.GetCount(type) > 0 && !allowed_.Contains(type)) found.Append(GActionTypeName(type));
  }
  if (!found.IsEmpty()) Finding().Value("ActionTypes", found);
}

const GOVRegistration<GOVCheckActions> kRegisterCheckActions;
