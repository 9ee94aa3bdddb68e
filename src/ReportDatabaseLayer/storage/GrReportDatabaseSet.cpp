/*
 * Holds the findings and the sign-offs of one document and moves them between memory, files and
 * PDF streams. Whenever one of the databases or the document is replaced, Link has to run: it
 * makes the findings the parent of the sign-offs and attaches both to the document. Temporary
 * files are guarded by SpareDatabaseFile, which deletes them unless a database has taken them
 * over.
 */
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

constexpr std::int32_t kEmbeddedDatabaseVersion = 2;

// Deletes a temporary file at the end of a scope, unless a database has it for its own by then.
class SpareDatabaseFile : GNonCopyable {
 public:
  // `user` points to the owner and not to the database, so the destructor sees what the owner
  // holds at the end of the scope, after a new database was assigned.
  SpareDatabaseFile(const GPathName& path, bool temporary, const std::unique_ptr<GrReportDatabase>* user = nullptr)
      : path_(path), temporary_(temporary), user_(user) {}
  ~SpareDatabaseFile() {
    if (temporary_ && !(user_ && *user_ && (*user_)->GetPathName() == path_)) GFileSystem::DeleteFileNoThrow(path_);
  }

 private:
  GPathName path_;
  bool temporary_;
  const std::unique_ptr<GrReportDatabase>* user_;
};

}  // namespace

void GrReportDatabaseSet::Link() {
  // Findings may be null here, which leaves the sign-offs without a parent.
  if (signOffs_) signOffs_->SetParentDatabase(findings_.get());
  if (!doc_.IsValid()) return;
  // Called for its effect: it attaches a stored slice to the document or makes a new one.
  if (findings_) findings_->GetSliceForDocument(doc_);
  if (signOffs_) signOffs_->GetSliceForDocument(doc_);
}

GrReportDatabase* GrReportDatabaseSet::GetDatabase(bool create) {
  if (!findings_ && create) {
    findings_ = std::make_unique<GrReportDatabase>();
    Link();
  }
  return findings_.get();
}

GrReportDatabase* GrReportDatabaseSet::GetLinkedDatabase(bool create) {
  if (!signOffs_ && create) {
    signOffs_ = std::make_unique<GrReportDatabase>();
    Link();
  }
  return signOffs_ ? signOffs_.get() : findings_.get();
}

void GrReportDatabaseSet::SetDocument(const GADoc& doc) {
  doc_ = doc;
  Link();
}

bool GrReportDatabaseSet::OpenDatabase(const GPathName& path, bool temporary) {
  const SpareDatabaseFile spare(path, temporary, &findings_);
  // If the file is another copy of the same database, `spare` deletes it when temporary. If it is
  // the database's own file, the paths match and it stays.
  if (findings_ && findings_->GetID() == GrReportDatabase::ReadDatabaseIDFromFile(path)) return false;
  // Read in full before findings_ is touched, so an exception leaves the old database in place.
  auto opened = std::make_unique<GrReportDatabase>(path);
  opened->SetDeleteFileOnClose(temporary);
  // The old database is destroyed in the next line and would take the file with it, which now
  // belongs to the new one.
  if (findings_ && findings_->GetPathName() == path) findings_->SetDeleteFileOnClose(false);
  findings_ = std::move(opened);
  // Until this call the sign-offs still point to the parent that was just destroyed.
  Link();
  return true;
}

bool GrReportDatabaseSet::OpenLinkedDatabase(const GPathName& path, bool temporary) {
  if (!GFileSystem::FileExistsNoThrow(path)) return std::exchange(signOffs_, nullptr) != nullptr;
  // Stands before the check below, so that a temporary file that is not needed is deleted as well.
  const SpareDatabaseFile spare(path, temporary, &signOffs_);
  if (signOffs_) return false;
  signOffs_ = std::make_unique<GrReportDatabase>(path);
  signOffs_->SetDeleteFileOnClose(temporary);
  Link();
  return true;
}

bool GrReportDatabaseSet::SaveDatabase(const GPathName& path) {
  if (findings_) findings_->SaveAs(path);
  return findings_ != nullptr;
}

bool GrReportDatabaseSet::SaveLinkedDatabase(const GPathName& path) {
  if (signOffs_) signOffs_->SaveAs(path);
  return signOffs_ != nullptr;
}

GAStream GrReportDatabaseSet::EmbedDatabase(const GADoc& target, GrReportDatabase& database) {
  GPathName path;
  GFileSystem::CreateUniqueFilePath(
      GPathName::GPathNameJoined(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), "TempRDB2_XXXXX.tmp"), path);
  const SpareDatabaseFile spare(path, true);
  // SaveCopy and not SaveAs, which would leave the database with the path of a file that is
  // deleted on return.
  database.SaveCopy(path);
  // Declared after `spare` and so destroyed before it: the file is closed by the time it is
  // deleted.
  GFileInStream bytes(path);
  const GADict dict(target);
  dict.Put("Version"_name, GANumber(target, kEmbeddedDatabaseVersion));
  return GAStream(target, dict, bytes, {GAFlateFilterImp::Create()});
}

void GrReportDatabaseSet::EmbedDatabases(const GADoc& target, GAStream& findings, GAStream& signOffs) {
  const GProgressScope both(1);
  const auto embed = [&](GrReportDatabase* database, GAStream& stream) {
    if (!database) return;
    const GProgressScope half(0.5);
    stream = EmbedDatabase(target, *database);
  };
  embed(findings_.get(), findings);
  embed(signOffs_.get(), signOffs);
}
