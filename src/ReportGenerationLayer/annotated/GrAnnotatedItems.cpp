/*
 * Turns report items into the findings that an annotated report shows: it picks them by category
 * and works out for each which pages it concerns and whether it concerns the document itself. The
 * findings point to the report items and do not own them, so the items have to outlive them.
 */
#include "ReportGenerationLayer/annotated/GrAnnotatedItems.h"

const std::vector<GrKindWords> kGrKindWords = {
    {GrItemKind::kFailure, {46018, "1 critical failure"}, {46019, "%1 critical failures"}},
    {GrItemKind::kError, {46010, "1 error"}, {46011, "%1 errors"}},
    {GrItemKind::kNonCriticalFailure, {46016, "1 non-critical failure"}, {46017, "%1 non-critical failures"}},
    {GrItemKind::kWarning, {46012, "1 warning"}, {46013, "%1 warnings"}},
    {GrItemKind::kFix, {46014, "1 fix"}, {46015, "%1 fixes"}},
};

GrAnnotatedItem::GrAnnotatedItem(const GrReportItem& finding)
    : item(&finding),
      kind(GrItemKindOf(finding.GetConfiguration())),
      subjects(GrSortSubjectsByPage(finding)),
      isOnDocument(finding.GetInstanceCount() == 0) {
  // A negative page index stands for the document, and one finding can have both. Instances on -1,
  // 0, 0 and 4 set isOnDocument and give pages 1 and 5.
  for (std::int32_t i = 0; i < finding.GetInstanceCount(); ++i) {
    const std::int32_t page = finding.GetInstancePageIndex(i);
    if (page < 0) {
      isOnDocument = true;
    } else {
      pages.AddValue(page + 1);
    }
  }
}

std::vector<GrAnnotatedItem> GrCollectAnnotatedItems(const std::vector<const GrReportItem*>& items) {
  std::vector<GrAnnotatedItem> findings;
  for (const GrReportItem* item : items) {
    switch (item->GetCategory()) {
      case GrCategory::kFix:
      case GrCategory::kCheck:
      case GrCategory::kFailure:
      case GrCategory::kAnticipatedFailure:
      case GrCategory::kSignOff:
        findings.emplace_back(*item);
        break;
      default:
        break;
    }
  }
  return findings;
}
