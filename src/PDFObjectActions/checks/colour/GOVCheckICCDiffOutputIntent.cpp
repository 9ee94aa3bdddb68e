/*
 * Leaves the judging to a selector that is built from two switches, one for fills and one for
 * strokes, and is built anew when they change.
 */
#include "PDFObjectActions/checks/colour/GOVCheckICCDiffOutputIntent.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

#include "PDFObjectActions/selectors/standards/GOVSelectICCDiffOutputIntent.h"

GOVCheckICCDiffOutputIntent::GOVCheckICCDiffOutputIntent(bool fill, bool stroke)
    : GOVClass({.id = 4405,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      fill_(fill),
      stroke_(stroke) {
  Ready();
}

void GOVCheckICCDiffOutputIntent::Fields(GOVFields& f) {
  // Settings older than version 2 start with both sides on, whatever the object held before. This
  // must come before the fields are read, or it would overwrite them.
  if (f.IsReading() && f.GetVersion() < 2) fill_ = stroke_ = true;
  f("CheckFill", 1, fill_);
  f("CheckStroke", 2, stroke_);
}

void GOVCheckICCDiffOutputIntent::FieldsChanged() {
  SetSelector(std::make_unique<GOVSelectICCDiffOutputIntent>(fill_, stroke_));
}

const GOVRegistration<GOVCheckICCDiffOutputIntent> kRegisterCheckICCDiffOutputIntent;
