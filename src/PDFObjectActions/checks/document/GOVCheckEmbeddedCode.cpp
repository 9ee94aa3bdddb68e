/*
 * Sets up four checks for PostScript, unknown objects, the need of PostScript 3 and JavaScript.
 * Each constructor gives the kinds of objects to visit and a selector that picks the ones to
 * report, so there is no checking code here. Three have a fixed readout for old entries; the one
 * for unknown objects builds its own from a list of pages.
 */
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/document/GOVSelectJavascript.h"
#include "PDFObjectActions/selectors/rendering/GOVSelectPostScript3Objects.h"
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"

GOVCheckPS::GOVCheckPS()
    : GOVClass({.id = 1189,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectType>(GOVSelectType::kPostScript));
}

// Gives no readout, as its text needs the pages of the entry, which InterpretEntry fills in.
GOVCheckUnknown::GOVCheckUnknown()
    : GOVClass({.id = 3208,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectType>(GOObjectTypeSet::Of(GOObjectKind::kUnknownObject)));
}

// Pages are stored as a set of ranges and written with commas between ranges and hyphens within
// them, in the manner of "Page(s) 1-3,6 contain(s) unknown objects".
void GOVCheckUnknown::InterpretEntry(GOVOldEntry& entry) {
  GRangeSet pages;
  GOGetTaggedRangeSet(entry.GetData(), kOldPagesTag, pages);
  GString list;
  pages.ToString(list, 1, GString(","), GString("-"));
  entry.Put(kReadout.Format(list));
}

GOVCheckDocNeedsPostScript3::GOVCheckDocNeedsPostScript3()
    : GOVClass({.id = 3183,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents | GOVKinds::kClippingObjects,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectPostScript3Objects>());
}

GOVCheckJavascript::GOVCheckJavascript()
    : GOVClass({.id = 3203,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument | GOVKinds::kPage | GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectJavascript>());
}

const GOVRegistration<GOVCheckPS> kRegisterCheckPS;
const GOVRegistration<GOVCheckUnknown> kRegisterCheckUnknown;
const GOVRegistration<GOVCheckDocNeedsPostScript3> kRegisterCheckDocNeedsPostScript3;
const GOVRegistration<GOVCheckJavascript> kRegisterCheckJavascript;
