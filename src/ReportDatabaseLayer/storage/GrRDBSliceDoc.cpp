/*
 * Ties the records and page slices of one document to its identity, which is a path and two file
 * identifiers that outlast the open document. The slice for the same document in a parent database
 * is found by the permanent identifier, and page lookups, page indices and inherited records
 * follow that link upwards. A slice starts either from an open document or from a stored
 * dictionary, and WriteTo produces the form that the second constructor reads. Attaching another
 * document first settles what still depends on the old one.
 */
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

const GText kFileInfoMessage{5201070, "%FileInfo%"};
const GText kEngineMessage{5201071, "%EngineFlavor% %PreflightDateTime% %HostAppName%"};
constexpr std::int32_t kHostNameMessage = 2000000, kHostVersionMessage = 2000006;
constexpr std::int32_t kNoAction = -1;

GString DescribeHost() {
  const GBuffer neutral("Neutral");
  GString name, version;
  GrLookupMessage(neutral, kHostNameMessage, name);
  GrLookupMessage(neutral, kHostVersionMessage, version);
  // Without a name the result stays empty, even if a version was found.
  if (!name.IsEmpty()) GrAppendListed(version, " ", name);
  return name;
}

// These records are about the whole run, whatever report contexts are open.
GrRecord& AddInformation(GrRDBSliceDoc& slice, GrCategory category, std::int32_t message) {
  GrRecordStore& store = slice.GetReportDatabase().GetRecordStore();
  GrRecordConfiguration& kind = GrCreateRecord(store, GrWarningLevel::kDefault, category, kNoAction, message);
  kind.GetContext().SetReportContexts({});
  GrRecord& record = slice.GetRecord(kind);
  record.AddInstance(std::make_unique<GrDocumentID>());
  return record;
}

}  // namespace

void GrGetFileID(const GADoc& doc, GBuffer& permanent, GBuffer& changing) {
  try {
    doc.GetFileID(permanent, changing);
  } catch (const GAException&) {
    // Clears both, so a failure halfway can't leave one identifier filled and the other not.
    permanent = changing = GBuffer();
  }
}

GrRDBSliceDoc::GrRDBSliceDoc(GrReportDatabase& database, const GADoc& doc)
    : GrRecordCollectionParent(&database), database_(database) {
  // No document is attached yet, so this goes straight to storing the handle and reading the
  // identity.
  AttachDocument(doc);
}

GrRDBSliceDoc::GrRDBSliceDoc(GrReportDatabase& database, const GADict& stored, GrRecordStore::Reader& configurations)
    : GrRecordCollectionParent(&database), database_(database) {
  // A slice read from storage starts detached, so its identity comes from here until a document is
  // attached.
  const GADict file = stored.GetDict("FileInfo"_name);
  const GAArray ids = file.GetArray("OrigDocID"_name);
  // The order is the one WriteTo uses: the permanent identifier first, the changing one second.
  permanentID_ = GBuffer(ids.GetStringAt(0).GetBytes().View());
  changingID_ = GBuffer(ids.GetStringAt(1).GetBytes().View());
  const GString path = file.GetString("OrigDocPath"_name).GetText();
  try {
    path_.SetFromColonPath(path);
  } catch (const GSimpleException&) {
    // The findings are good without it.
  }
  pages_.ReadStore(stored.GetArray("PageSlices"_name), configurations);
  records_.ReadFrom(stored.Get("Records"_name), configurations);
}

GADict GrRDBSliceDoc::WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations) {
  const GAArray ids(doc);
  for (const GBuffer* bytes : {&permanentID_, &changingID_}) {
    const GAString id(doc, *bytes);
    id.SetHex(true);
    ids.Append(id);
  }
  const GADict file = GrStored::NewDict(doc, "FileInfo");
  file.Put("OrigDocPath"_name, GAString(doc, GrGetWrittenPath(path_.GetColonPath())));
  file.Put("OrigDocID"_name, ids);
  const GADict dict = GrStored::NewDict(doc, "DocSlice", kGAIndirect);
  dict.Put("FileInfo"_name, file);
  dict.Put("PageSlices"_name, pages_.WriteStore(doc, configurations));
  dict.Put("Records"_name, records_.WriteTo(doc, configurations));
  return dict;
}

GrRDBSliceDoc* GrRDBSliceDoc::GetParent() const {
  // Looked up at each call and not kept, so the answer follows changes to the parent database and
  // to the permanent identifier.
  const GrReportDatabase* parent = database_.GetParentDatabase();
  return parent ? parent->FindSliceInChain(permanentID_) : nullptr;
}

GrRecordCollection* GrRDBSliceDoc::GetInheritedRecords() {
  GrRDBSliceDoc* parent = GetParent();
  return parent ? &parent->records_ : nullptr;
}

void GrRDBSliceDoc::AttachDocument(const GADoc& doc) {
  if (doc_.IsValid() && doc != doc_) {
    // Both steps need the old document and so come before doc_ is replaced. Releasing goes first
    // because resolving a page can itself put off a signature, which the next line then makes.
    pages_.ReleasePages();
    // An empty handle skips this, and once doc_ is empty MakeDueSignatures returns at once.
    // Signatures that were put off must therefore be made before detaching.
    if (doc.IsValid()) pages_.MakeDueSignatures();
  }
  doc_ = doc;
  UpdateIdentity();
}

void GrRDBSliceDoc::UpdateIdentity() {
  // A detached slice keeps its last identity, so GetParent still works for it.
  if (!doc_.IsValid()) return;
  GrGetFileID(doc_, permanentID_, changingID_);
  path_ = doc_.GetPathName();
}

GrRDBSlicePage* GrRDBSliceDoc::FindPageSlice(std::int32_t pageIndex) {
  for (GrRDBSliceDoc* slice = this; slice; slice = slice->GetParent()) {
    // FindSlice may drop a slice that doesn't match its parent; the search then goes on in the
    // parent.
    if (GrRDBSlicePage* page = slice->pages_.FindSlice(pageIndex)) return page;
  }
  return nullptr;
}

GTable<std::int32_t> GrRDBSliceDoc::CollectPageIndices() const {
  GTable<std::int32_t> indices;
  for (const GrRDBSliceDoc* slice = this; slice; slice = slice->GetParent()) slice->pages_.CollectPageIndices(indices);
  // Each slice appends a rising run, but the runs overlap: 1, 4 and 2, 4 give 1, 4, 2, 4, which
  // sorts to 1, 2, 4, 4 and is cut to 1, 2, 4.
  std::sort(indices.begin(), indices.end());
  indices.SetCount(static_cast<std::int32_t>(std::unique(indices.begin(), indices.end()) - indices.begin()));
  return indices;
}

void GrRDBSliceDoc::AddDocumentInformation(const GRangeSet& pages) {
  if (!doc_.IsValid() || GetParent()) return;
  AddFileInfoRecord(pages);
  AddEngineRecord();
}

void GrRDBSliceDoc::AddFileInfoRecord(const GRangeSet& pages) {
  // Built before the record is created, so an exception here leaves no record without its value.
  auto facts = std::make_unique<GrValueFileInfo>(doc_, pages);
  AddInformation(*this, GrCategory::kGeneralDocInfo, kFileInfoMessage)
      .AddValue("FileInfo"_name, std::move(facts), std::make_unique<GrDocumentID>());
}

void GrRDBSliceDoc::AddEngineRecord() {
  GrRecord& record = AddInformation(*this, GrCategory::kEngineFlavorInfo, kEngineMessage);
  // The keys EngineFlavor, PreflightDateTime and HostAppName match the placeholders in
  // kEngineMessage, so a new name has to be changed in both places.
  const auto addText = [&](const GInternedName& key, const GString& text) {
    record.AddValue(key, std::make_unique<GrValueString>(text), std::make_unique<GrDocumentID>());
  };
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  record.AddValue("PreflightDateTime"_name, std::make_unique<GrValueBuffer>(now), std::make_unique<GrDocumentID>());
  const GflFlavorData* product = GflFlavorData::Get();
  // The space belongs to the name because a version text follows it below. Without product data
  // both texts are empty.
  const GString name = product ? product->GetApplicationName() + GString(" ") : GString();
  addText("EngineFlavor"_name, product ? name + product->GetVersionText() : name);
  addText("ExtendedEngineFlavor"_name, product ? name + product->GetVersionTextWithBuild() : name);
  addText("HostAppName"_name, DescribeHost());
}

void GrRDBSliceDoc::PrepareForWrite() {
  // Must come before RelinkParents: MatchesParent accepts a modified slice on a living page
  // without comparing it, and Finish resolves such slices first.
  for (const auto& page : pages_) page->Finish();
  pages_.RelinkParents();
  // Records of the document itself have no page, so they are resolved without page places.
  GrPagePlaces nowhere;
  records_.RefreshObjectIDs(nowhere);
  records_.CompactRecords();
  records_.Finish();
  // Comes last because RelinkParents marks this slice as modified when it drops a page slice.
  ClearModified();
}

void GrRDBSliceDoc::KeepResources(GrResourceKeeper& keeper) {
  records_.KeepResources(keeper);
  for (const auto& page : pages_) page->GetRecords().KeepResources(keeper);
}
