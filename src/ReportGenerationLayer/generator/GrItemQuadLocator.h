#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "ReportGenerationLayer/generator/GrReportObjectLocator.h"

// What an item, which must outlive it, is about, page by page. An instance on the document hides those behind it.
using GrItemSubjects = std::map<std::int32_t, std::vector<const GrObjectID*>>;
GrItemSubjects GrSortSubjectsByPage(const GrReportItem& item);

// Finds the corners of what items are about on one page, in its user space, for marks over them. Objects of a page that
// has changed since it was checked have none. Annotations may have been added behind the others.
class GrItemQuadLocator {
 public:
  GrItemQuadLocator(GODocument& document, GrReportDatabase& database, std::int32_t pageIndex);
  ~GrItemQuadLocator();

  // Those of pages, areas and removed objects; then those of the content, in its order; then those of annotations.
  GTable<GQuad> CollectItemQuads(const GrItemSubjects& subjects);

 private:
  void CollectContentObjectQuads(std::vector<std::int32_t> positions, GTable<GQuad>& quads);
  void CollectAnnotationQuads(std::vector<std::int32_t> indices, GTable<GQuad>& quads);

  std::int32_t pageIndex_;
  GSharedObject<GOPage> page_;
  GrRDBSlicePage* slice_;
  std::optional<GrLoggedPageObjects> objects_;
};
