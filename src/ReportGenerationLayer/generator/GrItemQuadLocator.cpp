/*
 * Turns what an item names on one page into quads. GrSortSubjectsByPage first groups the item's
 * subjects by page index; a locator made for one page then picks its own group out of that map. It
 * appends plain rectangles first, then the bounds of content objects found by position, then
 * annotation rectangles found by index. The last two steps need the page's slice, which the
 * constructor looks up, and add nothing without it.
 */
#include "ReportGenerationLayer/generator/GrItemQuadLocator.h"

#include <algorithm>

#include "PDFObjectActions/support/bounds/GOVGetObjectBBoxes.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "ReportDatabaseLayer/storage/GrRDBSlicePage.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

void AddRectQuad(const GRect& rect, GTable<GQuad>& quads) {
  GQuad quad;
  GQuad::FromRect(quad, rect);
  quads.Append(quad);
}

// std::unique drops only neighbours that are equal, so the sort has to come first: 7, 3, 7 becomes
// 3, 7. An object named by several instances is thus visited once, and the visits follow ascending
// numbers.
void SortUnique(std::vector<std::int32_t>& numbers) {
  std::sort(numbers.begin(), numbers.end());
  numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
}

// Shows the collector this one object: a walk over the page for each item would take too long.
void AddObjectQuad(GOObject& object, GOVCollectBoundingQuads& collector) {
  // Pops the selection on each of the returns below and also when a visit throws, since the caller
  // catches that and goes on with the next object.
  struct Selection {
    GOObject& object;
    ~Selection() { object.PopSelection(); }
  };
  const GOContextChain context(&object);
  object.PushSelection(true);
  // Made after the push, so a push that throws is not popped; declared after the context, so the
  // pop happens while the context still stands.
  const Selection selection{object};
  if (auto* path = dynamic_cast<GOPathBase*>(&object)) return collector.VisitPathBase(*path);
  if (auto* text = dynamic_cast<GOTextBase*>(&object)) return collector.VisitTextBase(*text);
  if (auto* image = dynamic_cast<GOImage*>(&object)) return collector.VisitImage(*image);
  if (auto* image = dynamic_cast<GOInlineImage*>(&object)) return collector.VisitInlineImage(*image);
  if (auto* shading = dynamic_cast<GOShading*>(&object)) return collector.VisitShading(*shading);
  if (auto* form = dynamic_cast<GOForm*>(&object)) collector.BeginForm(*form);
}

}  // namespace

GrItemSubjects GrSortSubjectsByPage(const GrReportItem& item) {
  GrItemSubjects subjects;
  // Instances on page index 2, on the document and on page index 5 leave only page 2 in the map.
  // The stored pointers lead into the item itself.
  for (std::int32_t i = 0; i < item.GetInstanceCount() && !item.GetInstanceObjectID(i).As<GrDocumentID>(); ++i) {
    subjects[item.GetInstancePageIndex(i)].push_back(&item.GetInstanceObjectID(i).GetSubject());
  }
  return subjects;
}

GrItemQuadLocator::GrItemQuadLocator(GODocument& document, GrReportDatabase& database, std::int32_t pageIndex)
    : pageIndex_(pageIndex),
      page_(document.GetPage(pageIndex)),
      slice_(GrFindPageSlice(database, document, pageIndex)) {}

GrItemQuadLocator::~GrItemQuadLocator() = default;

GTable<GQuad> GrItemQuadLocator::CollectItemQuads(const GrItemSubjects& subjects) {
  GTable<GQuad> quads;
  const auto onPage = subjects.find(pageIndex_);
  if (onPage == subjects.end()) return quads;
  std::vector<std::int32_t> positions, annotations;
  for (const GrObjectID* subject : onPage->second) {
    if (const auto* content = subject->As<GrContentObjectID>()) positions.push_back(content->GetPosition());
    if (const auto* annotation = subject->As<GrAnnotationID>()) annotations.push_back(annotation->GetIndex());
    if (subject->As<GrPageID>()) AddRectQuad(GOVGetShownBox(*page_, GOPage::kCropBox, false), quads);
    if (const auto* removed = subject->As<GrRemovedContentObjectID>()) AddRectQuad(removed->GetBounds(), quads);
    if (const auto* area = subject->As<GrAreaID>()) {
      for (const GRect& rect : area->GetAreas()) AddRectQuad(rect, quads);
    }
  }
  if (slice_ && !positions.empty()) CollectContentObjectQuads(std::move(positions), quads);
  if (slice_ && !annotations.empty()) CollectAnnotationQuads(std::move(annotations), quads);
  return quads;
}

void GrItemQuadLocator::CollectContentObjectQuads(std::vector<std::int32_t> positions, GTable<GQuad>& quads) {
  // The lookup is built when content is first asked for and kept for later items on this page. The
  // slice can't be null here, because CollectItemQuads tests it before calling.
  if (!objects_) objects_.emplace(*page_, *slice_);
  SortUnique(positions);
  GOVCollectBoundingQuads collector(quads);
  std::vector<GOObject*> found;
  const GOContextChain common(page_->ReadContent());  // so that each object adds only its own
  for (const std::int32_t position : positions) {
    // One position can lead to several objects or to none; the vector is reused, so what the
    // previous position found has to go first.
    found.clear();
    objects_->Find(position, found);
    for (GOObject* object : found) {
      // The try is inside the loop so that one failing object costs only its own mark; exceptions
      // of other types still end the collection.
      try {
        AddObjectQuad(*object, collector);
      } catch (const GAException&) {  // a damaged one goes without a mark
      }
    }
  }
}

void GrItemQuadLocator::CollectAnnotationQuads(std::vector<std::int32_t> indices, GTable<GQuad>& quads) {
  if (!slice_->HasAnnotationsOf(*page_)) return;
  SortUnique(indices);
  for (const std::int32_t index : indices) {
    // Indices come from the database, not from this page: with three annotations, 3 is skipped as
    // well as -1.
    if (index < 0 || index >= page_->GetAnnotations().GetCount()) continue;
    AddRectQuad(page_->GetAnnotation(index).GetRect(), quads);
  }
}
