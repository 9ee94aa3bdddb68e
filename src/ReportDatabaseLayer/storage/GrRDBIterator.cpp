/*
 * Walks the findings of a database place by place and gathers their instances into report lines.
 * The constructor fixes the list of places, NextPlace loads the visible records of one, and Next
 * uses up the findings of a record before it turns to the next. GrCollectReportItems drives this
 * walk and finds the line for an instance by hash.
 */
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"

#include <algorithm>

#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"

std::uint32_t GrHashPlainValues(const GrRecordConfiguration& configuration, const GrRecordEntry& instance) {
  std::uint32_t hash = configuration.GetNumber();
  for (const GrRecordContext::Parameter& parameter : configuration.GetContext().GetParameters()) {
    if (parameter.kind != GrGroupKind::kOne) continue;
    const GrValue* value = instance.GetValue(parameter.key);
    if (!value) value = configuration.GetConstants().GetValue(parameter.key);
    // A value missing from both counts as 0. With number 7, a value of hash 2 and then a missing
    // one, this gives 7 * 31 + 2 = 219 and then 219 * 31 = 6789.
    hash = hash * 31 + (value ? value->Hash() : 0);
  }
  return hash;
}

GrRDBIterator::GrRDBIterator(GrReportDatabase& database) : database_(database), places_{Place()} {
  // The slice of documents without an identifier answers for several.
  std::vector<GrRDBSliceDoc*> documents;
  GSet<GrRDBSliceDoc*> seen;
  for (const GBuffer& id : database.CollectDocumentIDs()) {
    GrRDBSliceDoc* document = database.FindSliceInChain(id);
    if (document && seen.Add(document)) documents.push_back(document);
  }
  for (GrRDBSliceDoc* document : documents) places_.push_back({document});
  // A loop of its own, so that the pages come after all documents and not each behind its
  // document.
  for (GrRDBSliceDoc* document : documents) {
    for (const std::int32_t pageIndex : document->CollectPageIndices()) places_.push_back({document, pageIndex});
  }
}

bool GrRDBIterator::NextPlace() {
  records_.clear();
  nextRecord_ = 0;
  if (nextPlace_ == places_.size()) {
    place_ = Place();
    return false;
  }
  place_ = places_[nextPlace_++];
  if (!place_.document) {
    records_ = database_.GetRecords().GetVisibleRecords();
  } else if (place_.pageIndex < 0) {
    // A page whose slice is not found leaves the records empty, and Next moves on to the place
    // after it.
    records_ = place_.document->GetRecords().GetVisibleRecords();
  } else if (GrRDBSlicePage* page = place_.document->FindPageSlice(place_.pageIndex)) {
    records_ = page->GetRecords().GetVisibleRecords();
  }
  return true;
}

bool GrRDBIterator::Next() {
  record_ = nullptr;
  instances_.clear();
  bounds_ = GRect();
  do {
    while (!findings_.empty() || nextRecord_ < records_.size()) {
      if (findings_.empty()) {
        findings_ = records_[nextRecord_++]->GetFindings();
        // Reversed so that taking from the back yields them in their first order.
        std::ranges::reverse(findings_);
      }
      instances_ = std::move(findings_.back().instances);
      GrRecord* record = findings_.back().record;
      findings_.pop_back();
      // Findings of no document are reported even without instances.
      if (place_.document && instances_.empty()) continue;
      if (place_.document) bounds_ = record->GetFirstObjectBox();
      record_ = record;
      return true;
    }
  } while (NextPlace());
  return false;
}

std::vector<GrReportItem> GrCollectReportItems(GrReportDatabase& database) {
  std::vector<GrReportItem> items;
  GrHashIndex index;
  for (GrRDBIterator i(database); i.Next();) {
    const GrRecordConfiguration& configuration = i.GetConfiguration();
    for (const GrRecordEntry& instance : i.GetInstances()) {
      const std::uint32_t hash = GrHashPlainValues(configuration, instance);
      // An equal hash only proposes a line: the configuration must be the same and the line must
      // accept the instance.
      const auto takesIt = [&](std::uint32_t item) {
        return &items[item].GetConfiguration() == &configuration && items[item].AddInstance(instance, i.GetPageIndex());
      };
      if (index.Find(hash, takesIt) != GrHashIndex::kNone) continue;
      items.emplace_back(configuration, i.GetBounds()).ForceInstance(instance, i.GetPageIndex());
      // The index numbers its entries as the lines are numbered, so each new line needs exactly
      // one entry, added in the same order.
      index.Add(hash);
    }
  }
  return items;
}
