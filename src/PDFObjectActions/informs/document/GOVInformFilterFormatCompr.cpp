/*
 * Walks the document's streams once at the end of a run and reports in a single finding which
 * filters they use, whether the document is ASCII, and whether there is any filter at all.
 * InterpretRecord is the other way in: it reads a stored record of the version 1 form by its tags
 * and hands the same three facts to the current interpreter as rows of label and text. The two
 * paths share no state, and have separate sets of texts.
 */
#include "PDFObjectActions/informs/document/GOVInformFilterFormatCompr.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectActions/support/GOVFilterTexts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/visitors/GACompressionVisitors.h"

namespace {
namespace FilterInfo {

const GText kName{410560, "Gather filters information"};
const GText kFinding{4309901, "%FilterTypes% %DataFormat% %IsCompressed% "};
const GText kBinary{4300501, "binary"}, kASCII{4300502, "ASCII"};
const GText kBinaryReadout{300501, "binary"}, kASCIIReadout{300502, "ASCII"};
const GText kNoLabel{302006, ""}, kFilters{302007, "Filters"};
const GText kDataFormat{302008, "Data Format"}, kCompressed{302009, "Compressed"};
const GText kYes{4502, "yes"}, kNo{4503, "no"};

// Places of the values in a stored record. The filters can be under either of two tags, and the
// tag decides how their numbers are read.
enum Tag : std::int32_t { kOldestFiltersTag = 15, kIsASCIITag = 17, kIsCompressedTag = 20, kFiltersTag = 23 };

}  // namespace FilterInfo

const GOVRegistration<GOVInformFilterFormatCompr> kRegisterInformFilterFormatCompr;

}  // namespace

GOVInformFilterFormatCompr::GOVInformFilterFormatCompr()
    : GOVClass({.id = 1208,
                .name = FilterInfo::kName,
                .finding = FilterInfo::kFinding,
                .kinds = GOVKinds::kDocument,
                .category = GrCategory::kGeneralDocInfo,
                .needs = GOVFacts::kDocumentEnd}) {}

void GOVInformFilterFormatCompr::InformEndVisitDocument(GODocument& document) {
  // Without a record there is nowhere to report to, so the walk through the whole document is
  // spared.
  if (!HasRecord()) return;
  GAVGetFilterFormatCompr streams(false);
  GAPartialProcessingStrategy withoutMetadata;
  withoutMetadata.SelectKey("Metadata"_name);
  const GProgressScope progress(0);
  document.GetGADocRef().Traverse(streams, withoutMetadata);

  // This comes from the facts kept for the document and not from the walk above, which gathers
  // filters.
  const bool isASCII = GOVDocumentFacts::Of(document.GetGADocRef())->IsASCII();
  GTable<std::int32_t> types;
  streams.GetUsedFilterTypes(types);
  std::vector<GText> names;
  for (const std::int32_t type : types) names.push_back(GOVFilterText(type));
  Finding()
      .Value("FilterTypes", names)
      .Value("DataFormat", isASCII ? FilterInfo::kASCII : FilterInfo::kBinary)
      .Value("IsCompressed", streams.HasAnyFilter());
}

bool GOVInformFilterFormatCompr::InterpretRecord(GrReportDataV1& data) {
  using namespace FilterInfo;
  GODBInterpreter& lines = *GODBInterpreter::Current();
  GTable<std::int32_t> filters;
  const bool hasTypes = GOGetTaggedIntegerArray(data, kFiltersTag, filters);
  // The older tag is tried when the newer one is missing. If neither is there, the table stays
  // empty and no filter row is added.
  if (!hasTypes) GOGetTaggedIntegerArray(data, kOldestFiltersTag, filters);
  GText label = kFilters;
  for (const std::int32_t filter : filters) {
    // The exchange gives the first row the label kFilters and later ones kNoLabel: three filters
    // make three rows under one heading.
    lines.AddInfoItem(std::exchange(label, kNoLabel),
                      hasTypes ? GOVFilterReadoutText(filter) : GOVOldFilterReadoutText(filter));
  }
  const GOVOldEntry entry(data);
  lines.AddInfoItem(kDataFormat, entry.GetBool(kIsASCIITag) ? kASCIIReadout : kBinaryReadout);
  lines.AddInfoItem(kCompressed, entry.GetBool(kIsCompressedTag) ? FilterInfo::kYes : FilterInfo::kNo);
  return true;
}
