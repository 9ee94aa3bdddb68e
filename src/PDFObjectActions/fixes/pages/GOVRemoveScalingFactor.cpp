/*
 * Removes the user unit of a page, either plainly, which changes the displayed size, or after
 * multiplying it into the boxes and content, which keeps that size. One class serves both fixes,
 * and the flag given to the constructor decides id, name and finding. Applying can stop for large
 * pages and for coordinates out of range, and both tests come before the first change. Old report
 * records are counted by outcome in InterpretRecord.
 */
#include "PDFObjectActions/fixes/pages/GOVRemoveScalingFactor.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/bounds/GOVGetFixedBoundingBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace ScalingFactor {

constexpr std::int32_t kRemoveID = 3307, kApplyID = 3309;
const GText kRemoveName{433060, "Remove page scaling factor"};
const GText kApplyName{433061, "Apply page scaling factor"};
const GText kRemoved{4309302, "Removed page scaling factor"};
const GText kApplied{4309308, "Applied page scaling factor"};
const GText kOutOfRange{
    4309304,
    "Failed to apply page scaling factor because resulting coordinates would be out of Acrobat's supported range"};
const GText kRemovedReadout{309302, "Removed page scaling factor"};
const GText kAppliedReadout{309308, "Applied page scaling factor"};
const GText kFailedReadout{309304, "Failed to apply page scaling factor"};
constexpr std::int32_t kOldSucceededTag = 17, kOldApplyTag = 20;

// Strictly longer: a side of 7200 with a unit of 2 comes to 14400 and isn't large, while 7201 is.
bool IsLargePage(const GRect& box) {
  constexpr double kLongestSide = 14400;
  return box.GetWidth() > kLongestSide || box.GetHeight() > kLongestSide;
}

}  // namespace ScalingFactor
}  // namespace

GOVRemoveScalingFactor::GOVRemoveScalingFactor(bool apply)
    : GOVClass({.id = apply ? ScalingFactor::kApplyID : ScalingFactor::kRemoveID,
                .name = apply ? ScalingFactor::kApplyName : ScalingFactor::kRemoveName,
                .certify = GOVCertify::kGeometry | GOVCertify::kScalingFactor | GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage}),
      apply_(apply) {
  Ready();
}

void GOVRemoveScalingFactor::FieldsChanged() { SetFinding(apply_ ? ScalingFactor::kApplied : ScalingFactor::kRemoved); }

GOVEdit::Result GOVRemoveScalingFactor::ChangeBeginPage(GOPage& page) {
  double unit;
  if (!page.ReadUserUnit(unit)) return kUnchanged;
  const GMatrix scaling = GMatrix::Scaling(page.GetUserUnit(), page.GetUserUnit());
  // A unit of about 1 changes no coordinates, so it is removed without touching the content.
  if (apply_ && !GMatrix::IsClose(scaling, {})) {
    if (keepsOnLargePages_ && ScalingFactor::IsLargePage(page.GetBox(GOPage::kMediaBox).Transform(scaling))) {
      return kUnchanged;
    }
    const GProgressScope progress(0);
    GOVGetFixedBoundingBox bounds(false, false);
    page.Accept(bounds);
    // Content may reach beyond the media box and has to stay in range as well, so both are united
    // before the test. A failure leaves the page with its unit.
    GRect extent = page.GetBox(GOPage::kMediaBox);
    GOVBounds::Unite(extent, bounds.GetUnionBox());
    if (!extent.Transform(scaling).IsWithinCoordinateLimit()) {
      Failure(ScalingFactor::kOutOfRange);
      return kUnchanged;
    }
    GOVTransformPage::MoveAll(page, scaling);
  }
  // Comes last, once the unit is built in. A page 300 wide with a unit of 2 is now 600 wide
  // without one; with plain removal it stays at 300 and is displayed at half its former size.
  page.RemoveUserUnit();
  return Changed();
}

bool GOVRemoveScalingFactor::InterpretRecord(GrReportDataV1& data) {
  std::int32_t removed = 0, applied = 0, failed = 0;
  GOVForEachOldEntry(data, GetVisitorID(), [&](GOVOldEntry& entry) {
    // An entry without the apply flag counts as a plain removal, whatever its success flag says.
    ++(!entry.GetBool(ScalingFactor::kOldApplyTag)      ? removed
       : entry.GetBool(ScalingFactor::kOldSucceededTag) ? applied
                                                        : failed);
  });
  const auto put = [](GODBKind kind, const GText& text, std::int32_t count) {
    if (count > 0) GODBInterpreter::Current()->LogMessage2(kind, text, count, GODBCountMode::kAddCount);
  };
  put(GODBKind::kFixed, ScalingFactor::kRemovedReadout, removed);
  put(GODBKind::kFixed, ScalingFactor::kAppliedReadout, applied);
  put(GODBKind::kError, ScalingFactor::kFailedReadout, failed);
  return true;
}

const GOVRegistration<GOVRemoveScalingFactor> kRegisterRemoveScalingFactor([](auto add) {
  add(true);
  add(false);
});
