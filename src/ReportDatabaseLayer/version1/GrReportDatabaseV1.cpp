/*
 * Opens, creates and copies the findings dictionary that an old report keeps two levels below its
 * catalog. A database works through one dictionary handle taken in the constructor; opening for
 * replacement first writes a new dictionary and saves the document, then reads it back on the same
 * path as a plain opening. Copying puts a clone in its place and moves the handle along, so that
 * catalog and handle name the same object.
 */
#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

const GText kMakerText{10081, "Norvane Software"};
const GText kReportText{10099, "Report"};
constexpr std::int32_t kUserNameMessage = 2000007;

// A value of another type under the key counts as missing and is replaced by a new dictionary.
GADict GetOrCreatePrivateData(const GADoc& doc) {
  const GADict root = doc.GetRoot();
  if (!root.Get("NVRL:Norvane"_name).Is(kGADict)) root.Put("NVRL:Norvane"_name, GADict(doc, kGAIndirect));
  return root.GetDict("NVRL:Norvane"_name);
}

void MarkAsReport(const GADoc& doc) {
  const GflFlavorData* product = GflFlavorData::Get();
  const GString name = product ? product->GetApplicationName() : GString();
  GString creator("Norvane_%1_%2"), title("Norvane %1 %2"), author;
  creator.Format2(name, product ? product->GetVersionText() : GString());
  title.Format2(name, kReportText.ToString());
  GrLookupMessage(GBuffer("Neutral"), kUserNameMessage, author);
  const GADict info = doc.GetOrCreateInfo();
  GADictSetText(info, "Creator"_name, creator);
  GADictSetText(info, "Producer"_name, creator);
  GADictSetText(info, "Title"_name, title);
  GADictSetText(info, "Author"_name, author.IsEmpty() ? kMakerText.ToString() : author);
}

}  // namespace

GrReportDatabaseV1::GrReportDatabaseV1(const GADoc& doc, bool replaceExisting) : doc_(doc) {
  if (replaceExisting) MakeNewReport();
  const GAObject data = doc_.GetRoot().Get("NVRL:Norvane"_name);
  if (data.Is(kGADict) && GADict::FromObject(data).Contains("ReportDatabase"_name)) {
    dict_ = GADict::FromObject(data).GetDict("ReportDatabase"_name);
  } else {
    // This empty dictionary hangs on nothing in the catalog, and the scope keeps its making from
    // marking the document as modified.
    const GAKeepModifiedScope unchanged(doc_);
    dict_ = GADict(doc_);
  }
}

void GrReportDatabaseV1::MakeNewReport() {
  {  // no handle outlives the save
    const GADict report(doc_, kGAIndirect);
    // ListVisitorIDs skips this key, so a new report lists no visitors.
    report.Put("2"_name, GAName(doc_, "1"_name));
    GetOrCreatePrivateData(doc_).Put("ReportDatabase"_name, report);
  }
  MarkAsReport(doc_);
  const GProgressScope progress(0);
  doc_.Save(GADocSaveParams());
}

GTable<std::int32_t> GrReportDatabaseV1::ListVisitorIDs() const {
  GTable<std::int32_t> ids;
  GInternedName key;
  for (GADictIterator i(dict_); i.NextKey(key);) {
    if (key == "2"_name || key == "NVRL:Norvane_SingleErrorString"_name) continue;
    ids.Append(static_cast<std::int32_t>(GrDecodeTagNumber(key)));
  }
  return ids;
}

void GrReportDatabaseV1::CopyInto(const GrReportDatabaseV1& source) {
  // Cloning works on a second handle, so the source keeps its own dictionary.
  GAObject copy = source.dict_;
  GADeepCloneStrategy strategy;
  copy.ReplaceWithCopy(strategy, doc_);
  GetOrCreatePrivateData(doc_).Put("ReportDatabase"_name, copy);
  dict_ = GADict::FromObject(copy);
  // The cache compares array lengths only, so a list made from the old findings would pass for one
  // of a new array with the same length.
  lists_.clear();
}

// The target is saved while its findings are still empty, so the caller has to save it again to
// keep the copy.
void GrReportDatabaseV1::CopyToDocument(const GADoc& target) const { GrReportDatabaseV1(target, true).CopyInto(*this); }

const GTable<std::int32_t>* GrReportDatabaseV1::FindCachedList(std::int32_t visitorID,
                                                               std::int32_t elementCount) const {
  const auto known = lists_.find(visitorID);
  return known != lists_.end() && known->second.elementCount == elementCount ? &known->second.list : nullptr;
}

// Replaces an older list of the same visitor. The reference survives additions for other visitors,
// since a std::map does not move its elements, but CopyInto ends its life.
const GTable<std::int32_t>& GrReportDatabaseV1::StoreCachedList(std::int32_t visitorID, std::int32_t elementCount,
                                                                GTable<std::int32_t> list) {
  return (lists_[visitorID] = {elementCount, std::move(list)}).list;
}
