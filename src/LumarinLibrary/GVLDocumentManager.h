#pragma once

#include <map>
#include <memory>
#include <optional>

#include "LibraryCommon/GLCDocumentManagerBase.h"
#include "LumarinLibrary/GVLDocumentReport.h"

class GADocSaveParams;
class GDateTime;
class GLCDocumentMutator;
class GODocument;
struct GLCPasswordPair;

// A PDF document that the host opened. The file is read once, when it is opened, and its objects stay in memory with
// all changes for as long as a handle stands for it.
class GVLDocumentPdf final : public GLCDocument {
 public:
  // With both passwords given, only the owner's is tried. Throws 3027 when the file stays closed without another one.
  GVLDocumentPdf(const GPathName& path, const GLCPasswordPair& passwords);
  ~GVLDocumentPdf() override;

  std::uint32_t GetClassCode() const override { return kGLCPDF; }
  const GADoc& GetLowLevelDocument() const { return doc_; }
  // Null while the document is not open.
  GODocument* GetModelDocument() const { return model_.get(); }

  std::int32_t GetPageCount() const;
  // Of the information dictionary; empty when there is none.
  GString GetInfoText(const GInternedName& key) const;
  bool GetInfoDate(const GInternedName& key, GDateTime& date) const;
  void GetPDFVersion(std::int32_t& major, std::int32_t& minor) const { doc_.GetPDFVersion(major, minor); }

  // Only while it is open. The document then stands for the file that was written. After a failure it still has all its
  // changes.
  void SaveAs(const GADocSaveParams& params);
  // For work on the file itself that must not touch the host's: the document goes on with a copy, which lives until the
  // next save. 3010 while the document is open.
  void MoveToTemporaryCopy();
  // The host's file, which a save without a path is for; empty while the document has no copy.
  const GPathName& GetPathBeforeCopy() const { return pathBeforeCopy_; }
  // After that work, and only while it is not open.
  void ReadFileAgain();

  // What the flattening library wants the next processing to know.
  void SetFlattenerFlag(bool flag) { flattenerFlag_ = flag; }
  bool GetFlattenerFlag() const { return flattenerFlag_; }
  // That of the last run over it, until the document is closed.
  const GSharedObject<GVLDocumentReport>& GetLastReport() const { return lastReport_; }
  void SetLastReport(const GSharedObject<GVLDocumentReport>& report) { lastReport_ = report; }

 private:
  void Load() override;
  void Unload() override;
  void CloseFile();
  void DeleteTemporaryCopy();

  GADoc doc_;
  std::unique_ptr<GODocument> model_;
  GPathName copyFolder_, pathBeforeCopy_;  // empty while there is no copy
  GFileIdentity fileBeforeCopy_;
  bool flattenerFlag_ = false;
  GSharedObject<GVLDocumentReport> lastReport_;
};

// The documents behind the host's handles.
class GVLDocumentManager final : public GLCDocumentManagerBase {
 public:
  // Paths must be resolved. A file that is open already gives its document, whatever the passwords.
  std::uint32_t OpenPdf(const GPathName& path, const GLCPasswordPair& passwords);
  std::uint32_t OpenReport(const GPathName& path);
  std::uint32_t OpenMutator(const GPathName& path);

  GSharedObject<GVLDocumentPdf> GetPdf(std::uint32_t key) const;
  // With its content, which stays until the key is closed or released.
  GSharedObject<GVLDocumentPdf> AcquirePdf(std::uint32_t key);
  void ClosePdf(std::uint32_t key) { CloseDocument(key, kGLCPDF); }
  void ReleasePdf(std::uint32_t key) { ReleaseDocument(key, kGLCPDF); }
  // Leaves the key closed, and after a failure open. 3010 for the file of another document.
  void SavePdf(std::uint32_t key, GADocSaveParams params);
  void MovePdfToTemporaryCopy(std::uint32_t key);

  GSharedObject<GLCDocumentMutator> GetMutator(std::uint32_t key) const;
  void ReleaseMutator(std::uint32_t key) { ReleaseDocument(key, kGLCMutators); }
  // A mutator that stood for that file lives on for its handles; 3010 for the file of any other document.
  void SaveMutator(std::uint32_t key, const GPathName& path);

  GSharedObject<GVLDocumentReport> GetReport(std::uint32_t key) const;
  GSharedObject<GVLDocumentReport> AcquireReport(std::uint32_t key);
  // With its readout.
  void ReleaseReport(std::uint32_t key);
  // Reports that were made in memory; they have no file until they are saved.
  std::uint32_t AddReport(const GSharedObject<GVLDocumentReport>& report);
  std::uint32_t AddReportFromDatabase(std::shared_ptr<GrReportDatabaseSet> databases,
                                      const GPathName& documentPath = GPathName());
  // Both refuse the file of another document with 3010.
  void SaveReport(const GVLReportSaveInfo& info);
  void ExportXMLReport(const GVLReportXMLExportInfo& info);

  // 3010 for a file that another document stands for. Whoever writes a file that the host names asks first.
  void CheckFileIsFree(const GPathName& path, const GLCDocument* except = nullptr) const;

  // A report's key has at most one readout: 3408 for a second, 3409 when there is none. The document's key may be 0.
  void BeginReportQuery(std::uint32_t key, std::uint32_t pdfKey);
  class Reading;
  Reading ReadReport(std::uint32_t key);
  // Before the report is changed: the next reading makes the lists anew, and goes on at the same place.
  void RenewReportQueries(const GVLDocumentReport& report);
  void EndReportQuery(std::uint32_t key);

 private:
  // Holds open what the query reads, whatever becomes of the host's handles.
  struct Readout {
    GVLOpenDocument report, pdf;
    std::unique_ptr<GPrReportQuery> query;       // null until it is read again
    std::optional<GPrReportQuery::Place> place;  // where that goes on
    void MakeQuery();
  };

  // Adds a key to the document that is open on the file; 0 when there is none, or the file has changed since.
  std::uint32_t Share(const GPathName& path, std::uint32_t family);

  std::map<std::uint32_t, Readout> readouts_;
};

// A readout that is being read: meanwhile the host's functions can neither end it nor change its document.
class GVLDocumentManager::Reading {
 public:
  explicit Reading(const Readout& readout) : query_(*readout.query), report_(*readout.report.Get()) {
    if (GLCDocument* pdf = readout.pdf.Get()) pdf_.emplace(*pdf);
  }
  GPrReportQuery& GetQuery() const { return query_; }

 private:
  GPrReportQuery& query_;
  GLCDocument::ReadScope report_;
  std::optional<GLCDocument::WorkScope> pdf_;
};

// Null while the library is not started.
GVLDocumentManager* GVLGetDocumentManager();
void GVLCreateDocumentManager();
void GVLDeleteDocumentManager();
