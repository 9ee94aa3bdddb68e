#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "ReportDatabaseLayer/records/GrRecordCollection.h"
#include "pdf-core/objects/GADoc.h"

class GACloneStrategy;
class GODocument;
class GOPage;
class GrRDBSliceDoc;

// The findings of preflight runs. Loggers write to the current database; a flush makes what they wrote ready for
// readers; a file, which is a PDF of its own, keeps it. All of it lives in memory and needs neither the checked
// document nor that file once it is flushed. It must be gone before the object model stops.
//   GrReportDatabase database;
//   { GrReportDatabaseScope scope(database); /* run the checks */ }
//   database.Flush();
//   for (const GrReportItem& line : GrCollectReportItems(database)) Show(line.GetText());
//
// Findings name objects of a page until the page says that it goes (GOPage::NotifyRelease) or a flush comes. Who drops
// a page's content before either loses their places.
class GrReportDatabase final : public GrRecordCollectionParent {
 public:
  GrReportDatabase();
  // Reads a file whole and closes it. One without a database gives an empty one; a damaged one throws 1000000, or
  // 1122200 for a page signature.
  explicit GrReportDatabase(const GPathName& path);
  ~GrReportDatabase();

  // That of the innermost GrReportDatabaseScope, or null.
  static GrReportDatabase* Current();

  // Tells it from every other, and is stored.
  const GBuffer& GetID() const { return id_; }
  static GBuffer ReadDatabaseID(const GADoc& doc);  // empty when there is none
  static GBuffer ReadDatabaseIDFromFile(const GPathName& path);

  // Turns objects into positions, if they are still there, drops findings that lack a value of their message, and lets
  // sign-offs take effect. The first flush of a new database adds the records about the file (from the given pages, or
  // all) and about the engine.
  void Flush(const GRangeSet& pages = GRangeSet());
  // What the file says of where documents lay. Who gets it with a document need not learn our folders.
  enum class Paths { kFull, kNamesOnly };
  // Flushes and writes the file, which is the database's own from then on. A failure changes nothing.
  void SaveAs(const GPathName& path, Paths paths = Paths::kFull);
  // The same for a temporary file, and the database goes on with the one it had.
  void SaveCopy(const GPathName& path, Paths paths = Paths::kFull);
  // Makes its own file a temporary one, which goes with the database or when that is saved elsewhere.
  void SetDeleteFileOnClose(bool deleteFile) { deleteFileOnClose_ = deleteFile; }
  const GPathName& GetPathName() const { return path_; }  // empty while it has no file

  GrRecordStore& GetRecordStore() { return store_; }
  // The records that belong to no document.
  GrRecordCollection& GetRecords() { return records_; }
  GrRecord& GetOrCreateRecord(GrRecordConfiguration& configuration) {
    return records_.GetOrCreateRecord(configuration);
  }
  GrRecord& AddRecord(GrRecordContext& context, GrRecordConstants& constants, GrWarningLevel level,
                      GrAllowSignOff signOff) {
    return GetOrCreateRecord(store_.GetConfiguration(context, constants, level, signOff));
  }
  // Those of the page, else of the document, else its own. Quick when it is the place of the call before.
  GrRecordCollection& GetRecordsAt(const GODocument* document, GOPage* page);
  // For who moves all that a page shows: findings that name a place on it, and no object, go along.
  void MovePlaces(GOPage& page, const GMatrix& matrix);
  // All that have records here or in a parent database, each once, by their numbers.
  GTable<GrRecordConfiguration*> CollectConfigurations();

  // Found by the document's file identifier, or by its first part, and attached to it; else the slice of documents
  // without an identifier; else a new one.
  GrRDBSliceDoc& GetSliceForDocument(const GADoc& doc);
  // By the first part of an identifier or by both; else the slice of documents without one; else null.
  GrRDBSliceDoc* FindSlice(const GBuffer& key) const;
  GrRDBSliceDoc* FindSliceInChain(const GBuffer& key) const;
  // The first parts, of the parent databases too: rising, each once.
  GTable<GBuffer> CollectDocumentIDs() const;

  // Readers of a database with a parent see the findings of both, less those that are signed off here. The parent must
  // live until it is replaced.
  void SetParentDatabase(GrReportDatabase* parent);
  GrReportDatabase* GetParentDatabase() const { return parent_; }

  // A document in memory, where the database keeps the colour spaces and pictures of its values.
  const GADoc& GetWorkDocument();
  // Only while it writes a file.
  GACloneStrategy* GetCloneStrategy() const { return cloneStrategy_; }
  Paths GetWrittenPaths() const { return writtenPaths_; }

  GrReportDatabase& GetReportDatabase() override { return *this; }
  GrRecordCollection* GetInheritedRecords() override { return parent_ ? &parent_->records_ : nullptr; }

 private:
  friend class GrRDBPageSliceCache;
  class Listener;

  void ForgetPlace() { place_ = Place(); }
  GrRDBSliceDoc* FindAttachedSlice(const GADoc& doc) const;
  void IndexSlices();
  void KeepResources();
  void Load(const GADoc& file);
  void WriteFile(const GPathName& path, Paths paths, bool isTemporary);
  void WriteToReportDocument(const GADoc& file);

  GBuffer id_;
  GPathName path_;
  bool deleteFileOnClose_ = false;
  bool logDocumentInformation_ = false;
  GrReportDatabase* parent_ = nullptr;
  GACloneStrategy* cloneStrategy_ = nullptr;
  Paths writtenPaths_ = Paths::kFull;

  // Closes a document and lets the object factory forget it.
  struct OpenDocument : GNonCopyable {
    ~OpenDocument();
    GADoc doc;
  };
  OpenDocument workDocument_;  // goes after all that holds its objects

  GrRecordStore store_;
  GrRecordCollection records_{*this};
  std::vector<std::unique_ptr<GrRDBSliceDoc>> slices_;
  GDict<GBuffer, GrRDBSliceDoc*> sliceIndex_;  // the default slice has the empty key
  struct Place {
    std::uint32_t document = 0, page = 0;  // creation numbers
    GrRecordCollection* records = nullptr;
  };
  Place place_;
  std::unique_ptr<Listener> listener_;
};

// Makes a database the current one while it lives.
class GrReportDatabaseScope : public GNonCopyable {
 public:
  explicit GrReportDatabaseScope(GrReportDatabase& database);
  ~GrReportDatabaseScope();

 private:
  GrReportDatabase* outer_;
};
