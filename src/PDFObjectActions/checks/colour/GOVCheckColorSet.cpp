#include "PDFObjectActions/checks/colour/GOVCheckColorSet.h"

#include "PDFObjectActions/support/colour/GOVRequiredColors.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckColorSet::GOVCheckColorSet(const GOVRequiredColors& set)
    : GOVClass({.id = 3193,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares},
               std::make_unique<GOVSelectColorSet>(set)) {
  Ready();
}

GString GOVCheckColorSet::GetSought() const {
  GString sought = GOVClass::GetSought();
  for (const GrSnapColor& color : GetOwnSelector().GetSet().colors) {
    sought += GString("; ") + GString::FromBytesDetectEncoding(color.GetName());
    for (const double ink : color.GetCMYK()) sought += GString(" ") + GString::GStringFromDouble(ink, 3);
  }
  return sought;
}

// The first entry stands for all.
bool GOVCheckColorSet::InterpretRecord(GrReportDataV1& data) {
  if (data.CountEntries(GetVisitorID()) == 0) return true;
  data.SelectEntry(GetVisitorID(), 0);
  GOVOldEntry entry(data);
  entry.PutAtObject(kReadout.ToString());
  return entry.HasPassed();
}

const GOVRegistration<GOVCheckColorSet> kRegisterCheckColorSet;
