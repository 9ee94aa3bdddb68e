/*
 * Turns the findings of a report into pointers to the objects of the open page. SelectBeginPage
 * fills objects_ from the entries for the page, SelectObject then only looks into that set, and
 * SelectEndPage empties it. The report has positions and indices instead of pointers, so contents
 * are matched by a signature of the page and annotations by their index.
 */
#include "PDFObjectActions/selectors/GOVSelectReportObjects.h"

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/page/GOPageSignature.h"
#include "ReportDatabaseLayer/storage/GrRDBSlicePage.h"

GOVSelectReportObjects::GOVSelectReportObjects() : GOVDefaultSelect({.certify = GOVCertify::kNothing}) {}

bool GOVSelectReportObjects::SelectBeginPage(GOPage& page) {
  objects_->clear();
  const std::int32_t index = page.GetPageIndex();
  GTable<std::int32_t> positions;
  std::vector<std::int32_t> annotations;
  for (const GrRecordEntry& entry : GetEntries(index)) {
    const GrObjectID& id = entry.GetObjectID().GetSubject();
    if (const auto* object = id.As<GrContentObjectID>()) positions.Append(object->GetPosition());
    // A negative index names no annotation of the list and is dropped here, which lets
    // FindAnnotations check the upper end only.
    if (const auto* annotation = id.As<GrAnnotationID>(); annotation && annotation->GetIndex() >= 0)
      annotations.push_back(annotation->GetIndex());
    // A finding about an area has no object of its own, so it selects the whole page.
    if (id.As<GrPageID>() || id.As<GrAreaID>()) objects_->insert(&page);
  }
  if (!positions.IsEmpty() || !annotations.empty()) {
    GrRDBSlicePage* slice = FindPageSlice(index);
    const bool hasObjects = slice && FindContentObjects(page, *slice, positions);
    const bool hasAnnotations = slice && FindAnnotations(page, *slice, annotations);
    // An empty list counts as found: a page with only annotation findings can fail only by its
    // annotations. Without a slice both fail, yet the page is reported once.
    if (!hasObjects || !hasAnnotations) OnPageChanged(index);
  }
  return SelectObject(page);
}

bool GOVSelectReportObjects::FindContentObjects(GOPage& page, GrRDBSlicePage& slice,
                                                const GTable<std::int32_t>& positions) {
  if (positions.IsEmpty()) return true;
  GOPageSignature signature;
  page.ComputeSignature(signature);
  GTable<GOObject*> found;
  // When the signatures cannot be matched nothing is inserted, rather than objects that merely
  // have the same position.
  if (!GOPageSignature::MapObjects(slice.GetRootSignature(), positions, signature, found)) return false;
  objects_->insert(found.begin(), found.end());
  return true;
}

bool GOVSelectReportObjects::FindAnnotations(GOPage& page, GrRDBSlicePage& slice,
                                             const std::vector<std::int32_t>& indices) {
  if (indices.empty()) return true;
  if (!slice.HasAnnotationsOf(page)) return false;
  const GTable<GSharedObject<GOAnnotation>>& present = page.GetAnnotations();
  for (const std::int32_t index : indices) {
    if (index < present.GetCount()) objects_->insert(present[index].Get());
  }
  return true;
}

bool GOVSelectReportObjects::SelectEndPage(GOPage&) {
  // The pointers are good for this page only; a later object at the same address would be selected
  // by mistake.
  objects_->clear();
  return false;
}
