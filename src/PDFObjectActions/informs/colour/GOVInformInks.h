#pragma once

#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "VisitorFrameworkLayer/kinds/GOVInform.h"

// Tells the area that each process and spot ink covers, for every page and for all of them together.
class GOVInformInks final : public GOVClass<GOVInformInks, GOVDefaultInform> {
 public:
  GOVInformInks();

  // Of the media box, without what layers hide; inks that print nothing are left out. The page's document must be the
  // current one.
  static GrInkCoverageData MeasurePage(GOPage& page);

  void BeginRun() override { total_.Reset(); }
  void InformBeginPage(GOPage& page) override;
  void EndVisitDocument(GODocument&) override;

 private:
  void MergeInks(const GrInkCoverageData& page);

  static inline const GText kName{474160, "Gather ink information"};
  static inline const GText kFinding{4311163, "%Coverage%"};

  GOVWork<GrInkCoverageData> total_;
};
