#include "PDFObjectActions/checks/document/GOVCheckActions.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckActions::GOVCheckActions(const GTable<std::int32_t>& allowed)
    : GOVClass({.id = 3211,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      allowed_(allowed) {
  Ready();
}

void GOVCheckActions::Fields(GOVFields& f) {
  for (std::int32_t type = kGActionUnknown + 1; type < kGActionTypeCount; ++type) {
    const bool was = allowed_.Contains(type);
    bool is = was;
    f(("ActionType_" + GActionTypeName(type).ToStdString()).c_str(), is);
    if (is && !was) allowed_.Append(type);
    if (was && !is) allowed_.RemoveValue(type);
  }
  f(1, allowed_, 2);
}

void GOVCheckActions::CheckDocument(GODocument& document) {
  const auto facts = GOVDocumentFacts::Of(document.GetGADocRef());
  GTable<GBuffer> found;
  for (std::int32_t type = kGActionUnknown; type < kGActionTypeCount; ++type) {
    if (facts->actions.GetCount(type) > 0 && !allowed_.Contains(type)) found.Append(GActionTypeName(type));
  }
  if (!found.IsEmpty()) Finding().Value("ActionTypes", found);
}

const GOVRegistration<GOVCheckActions> kRegisterCheckActions;
