/*
 * Collects findings in three kinds of record collection, those of the database itself, of a
 * document and of a page, and stores them as a dictionary in the catalog of a small PDF.
 * GetRecordsAt picks the collection for a document and page and remembers the last choice in
 * place_. Listener keeps the slices in step with their open documents and takes what it can from
 * one that is about to close. Flush must come before writing, so WriteFile calls it first. While a
 * file is written, the database is the current one, because free functions such as
 * GrGetWrittenPath ask that one for its settings.
 */
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/values/GrFileFacts.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

constexpr std::int32_t kDatabaseVersion = 1;
constexpr GRect kBlankPageBox{0, 0, 100, 100};

// Set only by GrReportDatabaseScope, which puts the outer database back. Scopes must therefore end
// in the reverse order of their start.
GrReportDatabase* currentDatabase = nullptr;

GADoc OpenDatabaseFile(const GPathName& path) { return GADoc(path, GBuffer(), false); }

}  // namespace

// Follows the documents that slices are attached to.
class GrReportDatabase::Listener final : GReceiver<GADoc>,
                                         GReceiver<GADocDidSaveMessage>,
                                         GReceiver<GADocInsertPagesMessage>,
                                         GReceiver<GADocDeletePagesMessage>,
                                         GReceiver<GOPageTreeEdit>,
                                         GReceiver<GSharedObject<GOPage>> {
 public:
  explicit Listener(GrReportDatabase& database) : database_(database) {
    for (const GADocSignal key : {kGAStateGoes, kGAWillClose, kGADidClose}) GReceiver<GADoc>::Subscribe(key);
    // A save that fails has given the document an identifier, too.
    for (const GADocSignal key : {kGADidSave, kGASaveFailed}) GReceiver<GADocDidSaveMessage>::Subscribe(key);
    GReceiver<GADocInsertPagesMessage>::Subscribe(kGADidInsertNewPages);
    GReceiver<GADocDeletePagesMessage>::Subscribe(kGADidDeletePages);
    GReceiver<GOPageTreeEdit>::Subscribe(kGODidEditPageTree);
    GReceiver<GSharedObject<GOPage>>::Subscribe(kGOWillReleasePage);
  }

 private:
  void Receive(std::intptr_t key, const GADoc& doc) override {
    GrRDBSliceDoc* slice = database_.FindAttachedSlice(doc);
    if (!slice) return;
    // The cached place would let GetRecordsAt skip GetSliceForDocument, and with it the step that
    // attaches the slice again.
    database_.ForgetPlace();
    // Only the link to the document goes. The slice and its findings stay, and GetSliceForDocument
    // finds them by identifier when the document is opened again.
    if (key == kGADidClose) return slice->AttachDocument(GADoc());
    if (key == kGAWillClose) {
      // The identifier can still be read here, and the index needs it to recognise the document
      // later.
      slice->UpdateIdentity();
      database_.IndexSlices();
    }
    // The last moment at which the document's objects can be read.
    if (database_.IsModified()) {
      slice->GetPageSlices().ReleasePages();
      database_.KeepResources();
    }
    if (key == kGAWillClose) MakeLastSignatures(slice->GetPageSlices());
  }
  // Whoever cancels still closes. A call is cancelled only once, and nobody can make the signatures later.
  static void MakeLastSignatures(GrRDBPageSliceCache& pages) {
    // The first GAbortException leads to one more try, the second ends the loop. Any other
    // GException ends it at once, so that neither gets out into the closing of the document.
    for (bool isCancelled = false;; isCancelled = true) {
      try {
        return pages.MakeDueSignatures();
      } catch (const GAbortException&) {
        if (isCancelled) return;
      } catch (const GException&) {
        return;
      }
    }
  }
  void Receive(std::intptr_t, const GADocDidSaveMessage& message) override {
    if (GrRDBSliceDoc* slice = database_.FindAttachedSlice(message.doc)) {
      slice->UpdateIdentity();
      database_.IndexSlices();
    }
  }
  void Receive(std::intptr_t key, const GADocInsertPagesMessage& message) override {
    // The new pages follow message.position, hence the 1. With position 2, first 0 and last 2,
    // three pages come in at index 3; with position -1 they start at index 0.
    Receive(key, GOPageTreeEdit{message.doc, message.position + 1, message.last - message.first + 1});
  }
  void Receive(std::intptr_t key, const GADocDeletePagesMessage& message) override {
    // A negative count stands for removal. Pages 2 to 4 give 2 - 4 - 1 = -3, which becomes
    // RemovePages(2, 3) below.
    Receive(key, GOPageTreeEdit{message.doc, message.first, message.first - message.last - 1});
  }
  void Receive(std::intptr_t, const GOPageTreeEdit& edit) override {
    // An edit with a negative position is ignored, and so is one with a count of zero, which meets
    // neither condition below.
    GrRDBSliceDoc* slice = edit.position < 0 ? nullptr : database_.FindAttachedSlice(edit.doc);
    if (slice && edit.count > 0) slice->GetPageSlices().InsertPages(edit.position, edit.count);
    if (slice && edit.count < 0) slice->GetPageSlices().RemovePages(edit.position, -edit.count);
  }
  void Receive(std::intptr_t, const GSharedObject<GOPage>& page) override {
    for (const auto& slice : database_.slices_) slice->GetPageSlices().ReleasePage(*page);
  }

  GrReportDatabase& database_;
};

GrReportDatabase::OpenDocument::~OpenDocument() {
  // The work document is opened on demand, so it may never have been opened.
  if (!doc.IsValid()) return;
  try {
    // The factory has to let go of its objects while the document is still open. A GException is
    // held back because a destructor must not throw.
    if (GOObjectFactory* factory = GOObjectFactory::GetInstance()) factory->DropDocument(doc);
    doc.Close();
  } catch (const GException&) {
    // Nothing is written at this point.
  }
}

GrReportDatabase::GrReportDatabase()
    : GrRecordCollectionParent(nullptr), logDocumentInformation_(true), listener_(std::make_unique<Listener>(*this)) {
  GUUIDGenerator().Generate(id_);
  // Without this the first Flush of a database with no findings would return early and never add
  // the records about the document.
  MarkModified();
}

// logDocumentInformation_ stays false, so a database that was read does not get the records about
// its documents a second time. If Load throws, `file` still closes the document, and the file on
// disk stays because the destructor of an unfinished object does not run.
GrReportDatabase::GrReportDatabase(const GPathName& path) : GrRecordCollectionParent(nullptr), path_(path) {
  OpenDocument file;
  file.doc = OpenDatabaseFile(path);
  Load(file.doc);
  listener_ = std::make_unique<Listener>(*this);
}

GrReportDatabase::~GrReportDatabase() {
  if (deleteFileOnClose_) GFileSystem::DeleteFileNoThrow(path_);
}

GrReportDatabase* GrReportDatabase::Current() { return currentDatabase; }

GACloneStrategy* GrCurrentCloneStrategy() { return currentDatabase ? currentDatabase->GetCloneStrategy() : nullptr; }

GString GrGetWrittenPath(const GString& colonPath) {
  if (!currentDatabase || currentDatabase->GetWrittenPaths() == GrReportDatabase::Paths::kFull) return colonPath;
  const std::string path = colonPath.ToUTF8();
  // "Disk:Jobs:a.pdf" becomes "a.pdf". Without a colon rfind gives npos, npos + 1 wraps to 0, and
  // the whole text is returned.
  return GString::FromUTF8(path.substr(path.rfind(':') + 1));
}

GrReportDatabaseScope::GrReportDatabaseScope(GrReportDatabase& database)
    : outer_(std::exchange(currentDatabase, &database)) {}
GrReportDatabaseScope::~GrReportDatabaseScope() { currentDatabase = outer_; }

// Slices.

GrRecordCollection& GrReportDatabase::GetRecordsAt(const GODocument* document, GOPage* page) {
  if (!document) return records_;
  // A page number of 0 stands for the document's own records.
  Place place{document->GetCreationNumber(), page ? page->GetCreationNumber() : 0};
  if (place.document != place_.document || place.page != place_.page) {
    GrRDBSliceDoc& slice = GetSliceForDocument(document->GetGADocRefConst());
    // A page that is in no tree yet, or of another document, has no place here.
    const bool isOnPage =
        page && page->GetPageIndex() >= 0 && page->GetDocument().GetGADocRefConst() == document->GetGADocRefConst();
    place.records = isOnPage ? &slice.GetPageSlice(*page).GetRecords() : &slice.GetRecords();
    // Stored only once the slice has been found or made, so an exception above leaves the former
    // place in force.
    place_ = place;
  }
  return *place_.records;
}

void GrReportDatabase::MovePlaces(GOPage& page, const GMatrix& matrix) {
  // Nothing is created here: without a slice for the document or the page there are no findings to
  // move.
  GrRDBSliceDoc* document = FindAttachedSlice(page.GetDocument().GetGADocRefConst());
  GrRDBSlicePage* slice = document ? document->GetPageSlices().FindSlice(page.GetPageIndex()) : nullptr;
  if (slice) slice->MovePlaces(matrix);
}

GrRDBSliceDoc* GrReportDatabase::FindAttachedSlice(const GADoc& doc) const {
  // Compares the open document itself and not its identifier, so two open copies of one file are
  // told apart.
  for (const auto& slice : slices_) {
    if (slice->GetDocumentRef() == doc) return slice.get();
  }
  return nullptr;
}

GrRDBSliceDoc& GrReportDatabase::GetSliceForDocument(const GADoc& doc) {
  if (GrRDBSliceDoc* attached = FindAttachedSlice(doc)) return *attached;
  GBuffer permanent, changing;
  GrGetFileID(doc, permanent, changing);
  // The full identifier goes first because versions of one file share the permanent part; that
  // part alone is the second choice, for a document saved since. If both fail, FindSlice with the
  // empty key gives the default slice or null.
  GrRDBSliceDoc** known = sliceIndex_.Find(GBuffer::Concat(permanent, changing));
  if (!known) known = sliceIndex_.Find(permanent);
  GrRDBSliceDoc* slice = known ? *known : FindSlice(GBuffer());
  // A document without an identifier gets one when it is saved: stored findings are its own all the same.
  if (known || (slice && !slice->GetDocumentRef().IsValid())) {
    slice->AttachDocument(doc);
  } else if (!slice) {
    // Reached only when there is no default slice either. A default slice that already belongs to
    // an open document is returned as it is and remains attached to that one.
    slice = slices_.emplace_back(std::make_unique<GrRDBSliceDoc>(*this, doc)).get();
  }
  IndexSlices();
  return *slice;
}

void GrReportDatabase::IndexSlices() {
  // Built anew each time, so that identifiers a slice no longer has disappear. The pointers stay
  // good when slices_ grows, since the vector moves the owners and not the slices. Call this after
  // any change to slices_ or to an identity.
  sliceIndex_.RemoveAll();
  for (const auto& slice : slices_) {
    GBuffer permanent, changing;
    slice->GetDocumentIDs(permanent, changing);
    sliceIndex_.Put(GBuffer::Concat(permanent, changing), slice.get());
    sliceIndex_.Put(permanent, slice.get());
  }
}

GrRDBSliceDoc* GrReportDatabase::FindSlice(const GBuffer& key) const {
  GrRDBSliceDoc* const* slice = sliceIndex_.Find(key);
  if (!slice) slice = sliceIndex_.Find(GBuffer());
  return slice ? *slice : nullptr;
}

GrRDBSliceDoc* GrReportDatabase::FindSliceInChain(const GBuffer& key) const {
  GrRDBSliceDoc* slice = FindSlice(key);
  // FindSlice falls back to the default slice, so a database that has one answers for every key
  // and its parent is not asked.
  return slice || !parent_ ? slice : parent_->FindSliceInChain(key);
}

GTable<GBuffer> GrReportDatabase::CollectDocumentIDs() const {
  GTable<GBuffer> ids;
  for (const GrReportDatabase* database = this; database; database = database->parent_) {
    for (const auto& slice : database->slices_) ids.Append(slice->GetPermanentID());
  }
  std::sort(ids.begin(), ids.end());
  // std::unique drops only equal neighbours, which is why the sort comes first. B, A, B is sorted
  // to A, B, B and cut to A, B, a count of 2.
  ids.SetCount(static_cast<std::int32_t>(std::unique(ids.begin(), ids.end()) - ids.begin()));
  return ids;
}

GTable<GrRecordConfiguration*> GrReportDatabase::CollectConfigurations() {
  GTable<GrRecordConfiguration*> all, each;
  for (GrReportDatabase* database = this; database; database = database->parent_) {
    database->records_.CollectConfigurations(all);
    for (const auto& slice : database->slices_) {
      slice->GetRecords().CollectConfigurations(all);
      for (const auto& page : slice->GetPageSlices()) page->GetRecords().CollectConfigurations(all);
    }
  }
  GSet<GrRecordConfiguration*> seen;
  for (GrRecordConfiguration* configuration : all) {
    if (seen.Add(configuration)) each.Append(configuration);
  }
  // Stable, so that configurations with the same number keep the order in which they were
  // gathered: this database before its parent.
  std::stable_sort(each.begin(), each.end(),
                   [](const auto* a, const auto* b) { return a->GetNumber() < b->GetNumber(); });
  return each;
}

void GrReportDatabase::SetParentDatabase(GrReportDatabase* parent) {
  parent_ = parent;
  ForgetPlace();
}

// Flushing.

const GADoc& GrReportDatabase::GetWorkDocument() {
  if (!workDocument_.doc.IsValid()) workDocument_.doc.Open();
  return workDocument_.doc;
}

void GrReportDatabase::KeepResources() {
  GrResourceKeeper keeper(GetWorkDocument());
  store_.KeepResources(keeper);
  records_.KeepResources(keeper);
  for (const auto& slice : slices_) slice->KeepResources(keeper);
}

void GrReportDatabase::Flush(const GRangeSet& pages) {
  // Whatever changed, the parent may have learnt that a page is another one now.
  for (const auto& slice : slices_) slice->GetPageSlices().RelinkParents();
  if (!IsModified()) return;
  ForgetPlace();
  for (const auto& slice : slices_) slice->UpdateIdentity();
  IndexSlices();
  // The flag falls before the records are added, so this happens once in the life of a new
  // database. The identities above are up to date by then.
  if (std::exchange(logDocumentInformation_, false)) {
    for (const auto& slice : slices_) slice->AddDocumentInformation(pages);
  }
  for (const auto& slice : slices_) {
    if (slice->IsModified()) slice->PrepareForWrite();
  }
  // The database's own records belong to no document, so there are no page places to look objects
  // up in.
  GrPagePlaces nowhere;
  records_.RefreshObjectIDs(nowhere);
  records_.CompactRecords();
  records_.Finish();
  store_.RememberTexts();
  KeepResources();
  // Comes last: if a step above throws, the database still counts as modified and the next Flush
  // goes through the steps again.
  ClearModified();
}

// Files.

GBuffer GrReportDatabase::ReadDatabaseID(const GADoc& doc) {
  const GAObject stored = doc.GetRoot().Get("ReportDatabase"_name);
  GBuffer id;
  if (stored.Is(kGADict)) GADictGetBytes(GADict::FromObject(stored), "ID"_name, id);
  return GBuffer(id.View());
}

GBuffer GrReportDatabase::ReadDatabaseIDFromFile(const GPathName& path) {
  OpenDocument file;
  file.doc = OpenDatabaseFile(path);
  return ReadDatabaseID(file.doc);
}

void GrReportDatabase::Load(const GADoc& file) {
  const GAObject stored = file.GetRoot().Get("ReportDatabase"_name);
  // The database then stays empty and so does its identifier, which is no error.
  if (!stored.Is(kGADict)) return;
  const GADict dict = GADict::FromObject(stored);
  id_ = ReadDatabaseID(file);
  // One reader serves the slices and the database's own records, just as WriteToReportDocument
  // uses one writer for both. Keep the two methods in step.
  GrRecordStore::Reader configurations(store_);
  const GAArray slices = dict.GetArray("DocSlices"_name);
  for (std::int32_t i = 0; i < slices.GetCount(); ++i) {
    slices_.push_back(std::make_unique<GrRDBSliceDoc>(*this, slices.GetDictAt(i), configurations));
  }
  IndexSlices();
  records_.ReadFrom(dict.Get("Records"_name), configurations);
  // The constructor closes the file right after this, so what the values need from it must be in
  // the work document by now.
  KeepResources();
}

void GrReportDatabase::WriteToReportDocument(const GADoc& file) {
  {
    GODocument document(file);
    document.EnsureCatalogStructure();
    // Gives the report a page, so that it is an ordinary PDF with a page tree that is not empty.
    document.InsertBlankPage(0, kBlankPageBox);
  }
  // Makes the database current and offers the clone strategy for as long as the slices and records
  // are written. The strategy is a local object, so the destructor clears the pointer to it, also
  // when writing throws.
  struct Writing {
    explicit Writing(GrReportDatabase& database) : scope(database), slot(database.cloneStrategy_) { slot = &strategy; }
    ~Writing() { slot = nullptr; }
    GrReportDatabaseScope scope;
    GADeepCloneStrategy strategy;
    GACloneStrategy*& slot;
  } writing(*this);

  GrRecordStore::Writer configurations;
  const GAString id(file, id_);
  id.SetHex(true);
  const GAArray slices(file, kGAIndirect);
  for (const auto& slice : slices_) slices.Append(slice->WriteTo(file, configurations));
  const GADict dict(file, kGAIndirect);
  dict.Put("ID"_name, id);
  dict.Put("Type"_name, GAName(file, "DocSlices"_name));
  dict.Put("Version"_name, GANumber(file, kDatabaseVersion));
  dict.Put("DocSlices"_name, slices);
  // The entry may be missing, and Load passes on whatever Get returns for it, so ReadFrom has to
  // accept that.
  if (!records_.IsEmpty()) dict.Put("Records"_name, records_.WriteTo(file, configurations));
  file.GetRoot().Put("ReportDatabase"_name, dict);
}

void GrReportDatabase::SaveCopy(const GPathName& path, Paths paths) { WriteFile(path, paths, true); }

void GrReportDatabase::WriteFile(const GPathName& path, Paths paths, bool isTemporary) {
  Flush();
  // Must be set before the slices are written, because GrGetWrittenPath reads it for each path.
  writtenPaths_ = paths;
  OpenDocument file;
  file.doc.Open();
  WriteToReportDocument(file.doc);
  GADocSaveParams params(0, path);
  params.SetTemporary(isTemporary);
  file.doc.Save(params);
}

void GrReportDatabase::SaveAs(const GPathName& path, Paths paths) {
  // If this throws, path_ and deleteFileOnClose_ are untouched and the database still has its
  // former file.
  WriteFile(path, paths, false);
  // The old temporary file goes only if it is another file than the new one. Otherwise saving onto
  // the database's own path would delete what was just written.
  if (deleteFileOnClose_ && GFileSystem::FileExistsNoThrow(path_) && !GFileSystem::IsSameItem(path_, path)) {
    GFileSystem::DeleteFileNoThrow(path_);
  }
  deleteFileOnClose_ = false;
  path_ = path;
}
