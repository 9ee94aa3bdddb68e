/*
 * Reports pre-separated pages through a selector that takes no settings. Old records are handled
 * separately: InterpretRecord goes through their page entries and puts one message for each.
 */
#include "PDFObjectActions/checks/pages/GOVCheckSeparatedPage.h"

#include "PDFObjectActions/selectors/pages/GOVSelectSeparatedPage.h"
#include "PDFObjectActions/support/pages/GOVOldPagePlace.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckSeparatedPage::GOVCheckSeparatedPage()
    : GOVClass({.id = 3205,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = kDefaultKinds | GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}) {
  // With no fields to follow, the selector can be set once here instead of in FieldsChanged.
  SetSelector(std::make_unique<GOVSelectSeparatedPage>());
}

bool GOVCheckSeparatedPage::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldPageEntry(data, GetVisitorID(), [&](GOVOldEntry& entry, GODBKind kind) {
    // The entry's own count is passed along with kAddCount, and the place is worked out from the
    // page and rectangle tags.
    GODBInterpreter::Current()->PutObjectMessage(kind, kReadout.ToString(), entry.GetCount(),
                                                 GOVGetOldPagePlace(entry, kOldPageTag, kOldRectTag),
                                                 GODBCountMode::kAddCount);
  });
}

const GOVRegistration<GOVCheckSeparatedPage> kRegisterCheckSeparatedPage;
