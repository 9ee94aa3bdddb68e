/*
 * Sets up and registers a check for overprint in another mode than the required one, with separate
 * switches for fill and stroke. There is no test of elements here: the settings go to a selector
 * that the header creates.
 */
#include "PDFObjectActions/checks/overprint/GOVCheckOverprintMode.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckOverprintMode::GOVCheckOverprintMode(bool fill, bool stroke, GOVOverprintMode required)
    : GOVClass({.id = 4401,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      fill_(fill),
      stroke_(stroke),
      required_(required) {
  Ready();
}

void GOVCheckOverprintMode::Fields(GOVFields& f) {
  f.Choice("OPMState", 1, required_, kGOVStandardOverprint, kGOVNonzeroOverprint);
  f("CheckFill", 2, fill_, 2, true);
  f("CheckStroke", 3, stroke_, 2, true);
}

const GOVRegistration<GOVCheckOverprintMode> kRegisterCheckOverprintMode;
