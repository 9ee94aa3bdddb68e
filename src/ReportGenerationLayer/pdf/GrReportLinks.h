#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GrReportItem;
class GrReportPageFlow;
struct GPoint;

// The icons of a report that lead into the checked document, and to the help on a check. Without an icon in the layout,
// a file or an address there are none.
class GrReportLinks {
 public:
  // The file as it is found from the report.
  GrReportLinks(GrReportPageFlow& flow, GPathName file, GString helpTemplate);

  // The icon stands on the line of text that begins there.
  // To the object of an instance, or to the first one of the whole item, which host programs can look up as well.
  void AddObjectLink(const GrReportItem& item, std::int32_t instance, const GPoint& line);
  void AddHelpLink(const GrReportItem& item, const GPoint& line);

 private:
  GrReportPageFlow& flow_;
  GPathName file_;
  GString helpTemplate_;
};
