/*
 * Finds where on a page the things lie that report items are about. The constructor of the locator
 * gathers from the items what is wanted of each page; the first GetObjectBox for a page makes Read
 * fetch all of it at once, and later calls only look it up. Content objects are named by their
 * position in the page signature recorded at the check, so GrLoggedPageObjects compares that
 * signature with the page's present one to reach the objects. Boxes that a finding itself carries
 * are read separately, by GrGetLoggedBox.
 */
#include "ReportGenerationLayer/generator/GrReportObjectLocator.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/GrDefaultLogging.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

bool IsUsableBox(const GRect& box) {
  // Edges that touch are accepted, so a horizontal line with a height of 0 keeps its box, while
  // one with swapped edges loses it.
  return std::isfinite(box.GetWidth()) && std::isfinite(box.GetHeight()) && box.x0 <= box.x1 && box.y0 <= box.y1 &&
         !box.IsUnbounded();
}

// Of the first element, else of the last object.
std::optional<GRect> MeasureLoggedObject(const std::vector<GOObject*>& candidates) {
  if (candidates.empty()) return {};
  const auto isElement = [](const GOObject* object) { return object->IsKind(GOObjectKind::kElement); };
  // The search stops before the last candidate, so when no element turns up it returns the
  // iterator to the last one, which can still be dereferenced. Of three candidates with an element
  // in second place the second is measured; with no element, the third.
  GOObject* object = *std::find_if(candidates.begin(), candidates.end() - 1, isElement);
  try {
    const GOContextChain context(object);
    // An exception in here costs this object its box, and Read goes on with the next position.
    if (GRect box; GrDefaultLogging::GetObjectBounds(*object, box)) return box;
  } catch (const GAException&) {
  }
  return {};
}

std::optional<GRect> UniteAreas(const GTable<GRect>& areas) {
  if (areas.GetCount() == 0) return {};
  GRect all;
  for (const GRect& area : areas) {
    if (!area.IsEmpty()) all.AddRect(area);
  }
  return all;
}

}  // namespace

std::optional<GRect> GrGetLoggedBox(const GrReportItem& item, std::int32_t instance) {
  const GrValue* value = item.GetValue(instance, "ObjectInfo"_name);
  const GrValueObjectInfo* info = value ? value->As<GrValueObjectInfo>() : nullptr;
  if (!info) return {};
  GRect box = info->GetBox();
  // Nothing and the unit square stand for none.
  if (GRect::IsEqual(box, GRect()) || GRect::IsEqual(box, GRect{0, 0, 1, 1})) return {};
  for (double* edge : {&box.x0, &box.y0, &box.x1, &box.y1}) {
    // NaN has to be caught before the clamp, which would let it through since every comparison
    // with it is false. Infinite edges become the largest finite numbers.
    if (std::isnan(*edge)) return {};
    *edge = std::clamp(*edge, std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max());
  }
  return box;
}

GrRDBSlicePage* GrFindPageSlice(GrReportDatabase& database, const GODocument& document, std::int32_t pageIndex) {
  GBuffer permanent, changing;
  GrGetFileID(document.GetGADocRefConst(), permanent, changing);
  // Only the permanent part of the file ID selects the slice; the changing part is not compared.
  GrRDBSliceDoc* slice = database.FindSliceInChain(permanent);
  return slice ? slice->FindPageSlice(pageIndex) : nullptr;
}

// GrLoggedPageObjects

GrLoggedPageObjects::GrLoggedPageObjects(GOPage& page, GrRDBSlicePage& slice)
    : page_(page), wasLoaded_(page.IsContentComplete()), recorded_(slice.GetRootSignature()) {
  if (!wasLoaded_) page_.ReleaseContent();  // what could not be read before may be there by now
}

GrLoggedPageObjects::~GrLoggedPageObjects() {
  // Leaves the page as it was found. Objects from Find belong to that content, so Read measures
  // them while this object still lives.
  if (!wasLoaded_) page_.ReleaseContent();
}

void GrLoggedPageObjects::Match(bool withSubPaths) {
  // A second run, this time with sub-paths, must not add to the results of the first.
  current_.Clear();
  matches_.clear();
  page_.ComputeSignature(current_, withSubPaths);
  GOPageSignature::Compare(recorded_, current_, matches_);
  isMatched_ = true;
  hasSubPaths_ = withSubPaths;
}

void GrLoggedPageObjects::Find(std::int32_t position, std::vector<GOObject*>& objects) {
  if (position < 0 || position >= recorded_.GetCount()) return;
  const GOSignatureCode code = recorded_.GetItem(position).code;
  const bool isSubPath = code == GOSignatureCode::kSubPath || code == GOSignatureCode::kClipSubPath;
  // Sub-paths are matched only when one is asked for. A page thus needs at most two runs: one
  // without them, and one with them that also serves every later position.
  if (!isMatched_ || (isSubPath && !hasSubPaths_)) Match(isSubPath);
  // Relies on the matches being in rising order and on kNone sorting before real indices. With
  // matches (4,7), (5,2) and (5,3), position 5 starts at the second pair and yields the current
  // objects 2 and 3.
  auto match = std::lower_bound(matches_.begin(), matches_.end(), std::pair(position, GOPageSignature::kNone));
  for (; match != matches_.end() && match->first == position; ++match) {
    if (GOObject* object = current_.GetObject(match->second)) objects.push_back(object);
  }
}

// GrReportObjectLocator

GrReportObjectLocator::GrReportObjectLocator(GODocument& document, GrReportDatabase& database,
                                             const std::vector<const GrReportItem*>& items)
    : document_(document), database_(database) {
  for (const GrReportItem* item : items) {
    for (std::int32_t i = 0; i < item->GetInstanceCount(); ++i) {
      if (item->GetInstancePageIndex(i) < 0) continue;
      // Makes the entry even when the subject is neither content nor an annotation, because
      // GetObjectBox finds nothing for a page without one.
      Page& page = pages_[item->GetInstancePageIndex(i)];
      const GrObjectID& subject = item->GetInstanceObjectID(i).GetSubject();
      if (const auto* content = subject.As<GrContentObjectID>()) page.positions.push_back(content->GetPosition());
      if (subject.As<GrAnnotationID>()) page.needsAnnotations = true;
    }
  }
}

void GrReportObjectLocator::Read(std::int32_t pageIndex, Page& page) {
  // Sorting allows the binary search in FindBox, and dropping duplicates gives each position one
  // box at the same index: 9, 4, 9 becomes 4, 9 with two boxes. This has to come before the boxes
  // are sized.
  std::sort(page.positions.begin(), page.positions.end());
  page.positions.erase(std::unique(page.positions.begin(), page.positions.end()), page.positions.end());
  page.objectBoxes.assign(page.positions.size(), Box());
  page.annotationBoxes.clear();
  GrRDBSlicePage* slice = GrFindPageSlice(database_, document_, pageIndex);
  // `exists` is still false here, so every question about this page is answered with none.
  if (!slice) return;
  // What is damaged has no box, and takes none from the others.
  const auto attempt = [](auto&& step) {
    try {
      step();
    } catch (const GAException&) {
    }
  };
  GSharedObject<GOPage> model;
  attempt([&] { model = document_.GetPage(pageIndex); });
  if (!model) return;
  page.exists = true;
  attempt([&] { page.mediaBox = model->GetBox(GOPage::kMediaBox); });
  attempt([&] {
    if (!page.needsAnnotations) return;
    // The index of a box is the index of its annotation. If one throws, those before it keep their
    // boxes and the later ones fall outside the list.
    for (const auto& annotation : model->GetAnnotations()) page.annotationBoxes.push_back(annotation->GetRect());
  });
  attempt([&] {
    if (page.positions.empty()) return;
    // An exception from the matching ends this step, and the positions not yet reached keep the
    // empty boxes assigned above.
    GrLoggedPageObjects objects(*model, *slice);
    std::vector<GOObject*> candidates;
    for (std::size_t i = 0; i < page.positions.size(); ++i) {
      candidates.clear();
      objects.Find(page.positions[i], candidates);
      page.objectBoxes[i] = MeasureLoggedObject(candidates);
    }
  });
  // What is read from a file that was written to since is a mixture of two documents.
  auto* const file = dynamic_cast<GANativePDFFile*>(document_.GetGADocRefConst().GetPDFFile());
  // Asked last, so that a write during the reading counts too. Clearing the flag withholds all the
  // boxes just read.
  if (file && file->HasOtherContent()) page.exists = false;
}

GrReportObjectLocator::Box GrReportObjectLocator::FindBox(const Page& page, const GrObjectID& subject) {
  if (const auto* content = subject.As<GrContentObjectID>()) {
    const auto found = std::lower_bound(page.positions.begin(), page.positions.end(), content->GetPosition());
    if (found == page.positions.end() || *found != content->GetPosition()) return {};
    return page.objectBoxes[static_cast<std::size_t>(found - page.positions.begin())];
  }
  if (const auto* annotation = subject.As<GrAnnotationID>()) {
    // A negative index turns into a huge unsigned one and fails the test below, as one past the
    // end does.
    const auto index = static_cast<std::size_t>(annotation->GetIndex());
    return index < page.annotationBoxes.size() ? Box(page.annotationBoxes[index]) : Box();
  }
  // Removed content and areas carry their own bounds, so nothing of the page is needed for them.
  if (const auto* removed = subject.As<GrRemovedContentObjectID>()) return removed->GetBounds();
  if (const auto* area = subject.As<GrAreaID>()) return UniteAreas(area->GetAreas());
  return subject.As<GrPageID>() ? page.mediaBox : Box();
}

std::optional<GRect> GrReportObjectLocator::GetObjectBox(std::int32_t pageIndex, const GrObjectID& id) {
  const auto found = pages_.find(pageIndex);
  if (found == pages_.end()) return {};
  Page& page = found->second;
  if (!page.isRead) Read(pageIndex, page);
  // Set only after Read returns: if an exception leaves it, the next call reads the page again.
  page.isRead = true;
  const Box box = page.exists ? FindBox(page, id.GetSubject()) : Box();
  return box && IsUsableBox(*box) ? box : Box();
}
