#pragma once

#include <optional>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportGenerationLayer/generator/GrItemQuadLocator.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "pdf-core/objects/GADoc.h"

// A finding that an annotated report shows.
struct GrAnnotatedItem {
  explicit GrAnnotatedItem(const GrReportItem& finding);

  const GrReportItem* item;
  std::optional<GrItemKind> kind;  // none is shown, but listed nowhere
  GrItemSubjects subjects;
  GRangeSet pages;  // from 1
  bool isOnDocument;
  GADict layer;  // of GrHighlightLayers
};
// Those among the items, in their order.
std::vector<GrAnnotatedItem> GrCollectAnnotatedItems(const std::vector<const GrReportItem*>& items);

// The kinds of findings as annotated reports name them, in this order.
struct GrKindWords {
  GrItemKind kind;
  GText one, several;
  GString Format(std::int32_t count) const { return count == 1 ? one.ToString() : several.Format(count); }
};
extern const std::vector<GrKindWords> kGrKindWords;
// Signed-off items count as warnings.
inline GrItemKind GrListedKind(GrItemKind kind) { return kind == GrItemKind::kSignOff ? GrItemKind::kWarning : kind; }
