/*
 * Turns pages whose box is displayed the unwanted way, by their rotation value alone.
 * VisitDocument must run first: it settles for the whole document which orientation is unwanted,
 * if any. ChangeBeginPage then turns the pages that have it and notes this in the shared work,
 * from which EndVisitDocument reports one change for the run.
 */
#include "PDFObjectActions/fixes/pages/GOVChangePageOrientation.h"

#include "PDFObjectActions/selectors/pages/GOVSelectByPageOrientation.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace OrientationFix {

const GText kName{405360, "Change page orientation"};
const GText kFinding{4308463, "Changed page orientation to %RequiredPageOrientation%"};
const GText kPortraitWord{4309445, "portrait"};
const GText kLandscapeWord{4309446, "landscape"};
const GText kMostFoundWord{4309590, "the most found page orientation"};
const GText kPortraitReadout{308464, "Changed page orientation to portrait"};
const GText kLandscapeReadout{308463, "Changed page orientation to landscape"};
constexpr std::int32_t kOldWantedTag = 16;

}  // namespace OrientationFix
}  // namespace

GOVChangePageOrientation::GOVChangePageOrientation(Wanted wanted, GOPage::PageBoxType box)
    : GOVClass({.id = 3165,
                .name = OrientationFix::kName,
                .finding = OrientationFix::kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kPage | GOVKinds::kDocument,
                .permissions = kGOMayAssemble}),
      wanted_(wanted),
      box_(box) {
  Ready();
}

void GOVChangePageOrientation::CreateMessages() {
  Constant("RequiredPageOrientation", wanted_ == kLandscape   ? OrientationFix::kLandscapeWord
                                      : wanted_ == kMostFound ? OrientationFix::kMostFoundWord
                                                              : OrientationFix::kPortraitWord);
}

void GOVChangePageOrientation::VisitDocument(GODocument& document) {
  work_.Reset();
  // Lowered before the early return below, or a document whose pages agree would keep the flag of
  // the run before.
  if (turns_) *turns_ = false;
  Wanted wanted = wanted_;
  if (ComparesPages()) {
    const auto census = GOVSelectByPageOrientation::CountPages(document, box_);
    if (!census.IsMixed()) return;
    // A tie goes to portrait: 5 and 5 gives portrait, 4 and 5 gives landscape.
    if (wanted == kMostFound) wanted = census.portrait < census.landscape ? kLandscape : kPortrait;
  }
  if (wanted == kPortrait) work_->unwanted = GOPage::kLandscape;
  if (wanted == kLandscape) work_->unwanted = GOPage::kPortrait;
  if (turns_) *turns_ = work_->unwanted.has_value();
}

// The change is told once, at the end.
GOVEdit::Result GOVChangePageOrientation::ChangeBeginPage(GOPage& page) {
  const GOPage::PageBoxType shown = GOVFindShownBox(page, box_);
  // With no unwanted orientation the comparison is unequal for every page, so none is turned.
  if (page.GetOrientation(shown) != work_->unwanted) return kUnchanged;
  const GRect box = page.GetBox(shown, true);
  // If the box is stored the way it is shown, the page has no quarter turn yet and gets one;
  // otherwise its quarter turn is the cause, and rotation 0 undoes it. An upright page at 180 that
  // should lie across goes to 180 + 90 = 270; an upright one displayed across at 90 goes to 0.
  // Adding a full turn keeps negative rotations in range: -180 also gives 270.
  const bool isStoredUpright = box.GetHeight() > box.GetWidth(), isShownUpright = work_->unwanted == GOPage::kPortrait;
  constexpr std::int32_t kFull = 360;
  const std::int32_t turn = isShownUpright ? 90 : 270;
  // Pages that are stored upside down, as by scanners for two sides, are turned the same way as others.
  page.SetRotation(isStoredUpright == isShownUpright ? (page.GetRotation() % kFull + kFull + turn) % kFull : 0);
  work_->changed = true;
  return kUnchanged;
}

void GOVChangePageOrientation::EndVisitDocument(GODocument&) {
  if (Changed(work_->changed) == kChanged) GOVChangeLogger::GetCurrent().LogChange(*this);
}

bool GOVChangePageOrientation::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  // Only the two fixed orientations have a readout of their own; for other values the record is
  // left alone.
  const std::int32_t wanted = entry.GetInteger(OrientationFix::kOldWantedTag);
  if (wanted == kPortrait) entry.AsFixed().Put(OrientationFix::kPortraitReadout.ToString());
  if (wanted == kLandscape) entry.AsFixed().Put(OrientationFix::kLandscapeReadout.ToString());
  return true;
}

const GOVRegistration<GOVChangePageOrientation> kRegisterChangePageOrientation;
