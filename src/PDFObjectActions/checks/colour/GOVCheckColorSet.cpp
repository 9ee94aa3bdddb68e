/*
 * Reports content that is painted with colors outside a required set. The selector owns the set
 * and picks the elements; the code here adds a text that describes the set and the reading of old
 * report data.
 */
#include "PDFObjectActions/checks/colour/GOVCheckColorSet.h"

#include <set>
#include <string>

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

// The same for each order of the colors.
GString GOVCheckColorSet::GetSought() const {
  const GOVRequiredColors& set = GetOwnSelector().GetSet();
  // Name and inks together, so that two colors of the same name but with other CMYK values stay
  // apart.
  const auto tell = [](const GrSnapColor& color) {
    GString text = GString::FromBytesDetectEncoding(color.GetName());
    for (const double ink : color.GetCMYK()) text += GString(" ") + GString::GStringFromDouble(ink, 3);
    return text.ToUTF8();
  };
  // The sorted set makes the order irrelevant and drops doubles: colors told as B, A and B add ";
  // A; B".
  std::set<std::string> colors;
  for (const GrSnapColor& color : set.colors) colors.insert(tell(color));
  const GrSnapColor* const imageColor = set.GetImageColor();
  // Without a color for images, the number of set.images stands in its place, so the text starts
  // with one or the other.
  std::string sought = imageColor ? tell(*imageColor) : std::to_string(set.images);
  if (set.allowBlack) sought += "; black";
  for (const std::string& color : colors) sought += "; " + color;
  return GString::FromUTF8(sought);
}

// The first entry stands for all.
bool GOVCheckColorSet::InterpretRecord(GrReportDataV1& data) {
  // Without entries there is none to select at 0, and the result is the same as for a passed
  // check.
  if (data.CountEntries(GetVisitorID()) == 0) return true;
  data.SelectEntry(GetVisitorID(), 0);
  GOVOldEntry entry(data);
  entry.PutAtObject(kReadout.ToString());
  return entry.HasPassed();
}

const GOVRegistration<GOVCheckColorSet> kRegisterCheckColorSet;
