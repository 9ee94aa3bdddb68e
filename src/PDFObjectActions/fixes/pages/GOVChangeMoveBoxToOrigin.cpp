/*
 * Shifts a whole page so that the lower left corner of one of its boxes lands on a set origin, and
 * leaves it alone if the corner is already there. The box is measured, the shift is derived from
 * it, and content and boxes then move together. Separately, counts stored in old reports are
 * turned back into one message per kind of box.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeMoveBoxToOrigin.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace ToOrigin {

const GText kName{471472, "Move media box to 0.0"};
const GText kDescription{471473, "Move media box to 0.0"};
const GText kFinding{4308106, "Moved %BoxType% to origin"};
const GText kReadout{308106, "Moved %1 box to origin"};
constexpr std::int32_t kOldCountsTag = 17;

}  // namespace ToOrigin
}  // namespace

GOVChangeMoveBoxToOrigin::GOVChangeMoveBoxToOrigin()
    : GOVClass({.id = 2056,
                .name = ToOrigin::kName,
                .description = ToOrigin::kDescription,
                .finding = ToOrigin::kFinding,
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage}) {
  Ready();
}

void GOVChangeMoveBoxToOrigin::CreateMessages() { Constant("BoxType", GOVBoxTexts::Word(box_)); }

GOVEdit::Result GOVChangeMoveBoxToOrigin::ChangeBeginPage(GOPage& page) {
  const GRect box = GOVGetShownBox(page, box_, false);
  // With the origin at 0, 0, a corner at 20, -5 gives a shift of -20, 5.
  const GMatrix shift = GMatrix::Translation(origin_.x - box.x0, origin_.y - box.y0);
  if (GOVBoxTests::IsInPlace(shift.e, shift.f) || !GOVTransformPage::IsUsable(shift)) return kUnchanged;
  GOVTransformPage::MoveAll(page, shift);
  return Changed();
}

bool GOVChangeMoveBoxToOrigin::InterpretRecord(GrReportDataV1& data) {
  GTable<std::int32_t> counts;
  GOGetTaggedIntegerArray(data, ToOrigin::kOldCountsTag, counts);
  for (const GOPage::PageBoxType box : GOVTransformPage::kAllBoxes) {
    // Counts are stored by box type less one, so type 3 needs at least three entries and reads the
    // third. Shorter arrays are accepted, and types beyond their end or without a positive count
    // give no message.
    if (box > counts.GetCount() || counts[box - 1] <= 0) continue;
    GODBInterpreter::Current()->PutMessage(GODBKind::kFixed, ToOrigin::kReadout.Format(GOVBoxTexts::OldShortWord(box)),
                                           counts[box - 1], GODBCountMode::kAddCount);
  }
  return true;
}

const GOVRegistration<GOVChangeMoveBoxToOrigin> kRegisterChangeMoveBoxToOrigin;
