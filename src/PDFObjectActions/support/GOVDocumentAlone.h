#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The base of selectors that judge the document, at the begin and at the end of a run, and select nothing that it
// holds.
class GOVDocumentAlone : public GOVDefaultSelect {
 public:
  virtual bool Judge(GODocument& document) = 0;

  bool SelectDocument(GODocument& document) final { return Judge(document); }
  bool SelectEndVisitDocument(GODocument& document) final { return Judge(document); }

 protected:
  using GOVDefaultSelect::GOVDefaultSelect;
};
