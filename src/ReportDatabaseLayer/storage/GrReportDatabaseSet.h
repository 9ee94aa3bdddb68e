#pragma once

#include <memory>

#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "pdf-core/objects/GAStream.h"

// The two databases of a report, which it owns: the findings, and the sign-offs linked to them as to their parent.
// Both describe one document.
class GrReportDatabaseSet : public GNonCopyable {
 public:
  // The findings; null when there are none and `create` is false.
  GrReportDatabase* GetDatabase(bool create);
  // The sign-offs, through which a reader sees both. Without them, and without `create`, it is the findings.
  GrReportDatabase* GetLinkedDatabase(bool create);
  bool HasLinkedDatabase() const { return signOffs_ != nullptr; }

  const GADoc& GetDocumentRef() const { return doc_; }
  void SetDocument(const GADoc& doc);

  // A temporary file is the set's from then on, and is deleted also when it is not needed or can't be read.
  // False when the file holds the database that is there already. After a failure that one stays too.
  bool OpenDatabase(const GPathName& path, bool temporary);
  // Opens the file when there are no sign-offs yet; a path that names no file drops those that are there. False when
  // nothing changed.
  bool OpenLinkedDatabase(const GPathName& path, bool temporary);
  // False when there is no such database.
  bool SaveDatabase(const GPathName& path);
  bool SaveLinkedDatabase(const GPathName& path);

  // The database's file as a compressed stream of the target.
  static GAStream EmbedDatabase(const GADoc& target, GrReportDatabase& database);
  // The stream of one that is not there stays as it is.
  void EmbedDatabases(const GADoc& target, GAStream& findings, GAStream& signOffs);

 private:
  void Link();

  std::unique_ptr<GrReportDatabase> findings_, signOffs_;
  GADoc doc_;
};
