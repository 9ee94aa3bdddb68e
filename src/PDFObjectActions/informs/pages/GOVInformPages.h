#pragma once

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "VisitorFrameworkLayer/kinds/GOVInform.h"

// Tells how many pages the document has, and which of them the run has seen.
class GOVInformPages final : public GOVClass<GOVInformPages, GOVDefaultInform> {
 public:
  GOVInformPages();
  void BeginRun() override { visited_.Reset(); }
  void InformBeginPage(GOPage& page) override;
  void InformEndVisitDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  GOVWork<GRangeSet> visited_;  // from 0
};

// Tells the boxes, the rotation and the unit of each page.
class GOVInformPageBoxes final : public GOVClass<GOVInformPageBoxes, GOVDefaultInform> {
 public:
  GOVInformPageBoxes();
  void InformBeginPage(GOPage& page) override;
};
