#pragma once

#include "VisitorFrameworkLayer/kinds/GOVInform.h"

// An inform that says so when a whole document had nothing for it, whether the document is selected or not. After a
// failure nobody knows that.
class GOVInformLogWhenRun : public GOVDefaultInform {
 public:
  void OnFailure() override { mayHaveSome_ = true; }
  void VisitDocument(GODocument& document) override;
  void EndVisitDocument(GODocument& document) override;

 protected:
  using GOVDefaultInform::GOVDefaultInform;

  // After each finding about an object.
  void MarkFound() { mayHaveSome_ = true; }
  virtual const GText& GetNothingFoundMessage() const = 0;

 private:
  bool mayHaveSome_ = false;
};
