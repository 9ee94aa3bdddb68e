#include "PDFObjectActions/support/GOVInformLogWhenRun.h"

void GOVInformLogWhenRun::VisitDocument(GODocument& document) {
  found_ = false;
  GOVDefaultInform::VisitDocument(document);
}

void GOVInformLogWhenRun::EndVisitDocument(GODocument& document) {
  GOVDefaultInform::EndVisitDocument(document);
  if (!found_ && GetMode() != GrWarningLevel::kIgnore) Finding(GetNothingFoundMessage());
}
