/*
 * Puts a test for emptiness in front of the page removal of its base class. ExpandInto places a
 * selector for empty pages before a clone of this visitor, so RemovePage does not look at the
 * contents itself.
 */
#include "PDFObjectActions/removals/pages/GOVRemoveEmptyPages.h"

#include "PDFObjectActions/selectors/pages/GOVSelectEmptyPageObj.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GORemovedPages.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVRemoveEmptyPages::GOVRemoveEmptyPages(bool ignoreObjectsOutsideBox, GOPage::PageBoxType box)
    : GOVClass({.id = 1043,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentComposition,
                .kinds = GOVKinds::kPage,
                .version = 2,
                .permissions = kGOMayAssemble,
                .changes = GOVFacts::kPageCount}),
      ignoreOutside_(ignoreObjectsOutsideBox),
      box_(box) {
  Ready();
}

void GOVRemoveEmptyPages::ExpandInto(GOVisitorList& list) const {
  // The clone stands between Narrow and Pop, so that the narrower selection holds for it alone.
  GOVScopes(list)
      .Narrow(GOVSelectEmptyPageObj(ignoreOutside_, static_cast<GOPage::PageBoxType>(box_)))
      .AddClone(*this)
      .Pop();
}

GOVEdit::Result GOVRemoveEmptyPages::RemovePage(GOPage& page) {
  // Must come before the removal: the files are reached through the page's dictionary, and the
  // page before it can be found only while this one has its place.
  GOHandOnFiles(page.GetGAObject());
  return GOVDefaultRemovePages::RemovePage(page);
}

bool GOVRemoveEmptyPages::InterpretRecord(GrReportDataV1& data) {
  // The record holds a count, which is added up under one fixed message.
  GODBInterpreter::Current()->LogMessage2(GODBKind::kFixed, kReadout, GOVOldEntry(data).GetCount(),
                                          GODBCountMode::kAddCount);
  return true;
}

const GOVRegistration<GOVRemoveEmptyPages> kRegisterRemoveEmptyPages;
