/*
 * Clears a flag before the walk of each document and, if neither a finding nor a failure has set
 * it by the end, files the nothing-found message.
 */
#include "PDFObjectActions/support/GOVInformLogWhenRun.h"

void GOVInformLogWhenRun::VisitDocument(GODocument& document) {
  mayHaveSome_ = false;
  GOVDefaultInform::VisitDocument(document);
}

void GOVInformLogWhenRun::EndVisitDocument(GODocument& document) {
  GOVDefaultInform::EndVisitDocument(document);
  if (!mayHaveSome_ && GetMode() != GrWarningLevel::kIgnore) Finding(GetNothingFoundMessage());
}
