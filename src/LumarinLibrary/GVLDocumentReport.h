#pragma once

#include <cstdint>
#include <memory>

#include "LibraryCommon/GLCDocument.h"
#include "LibraryCommon/GPrReportQuery.h"

class GVLDocumentPdf;
class GmProfile;
class GrWorkflowReportInfo;
struct GPrCreateReportDocumentV2;

// Holds a document, or none, and keeps it open.
class GVLOpenDocument {
 public:
  explicit GVLOpenDocument(const GSharedObject<GLCDocument>& document) : document_(document) {
    if (document_) document_->Open();
  }
  GVLOpenDocument(GVLOpenDocument&&) = default;
  ~GVLOpenDocument() {
    if (document_) document_->Close();
  }
  GLCDocument* Get() const { return document_.Get(); }

 private:
  GSharedObject<GLCDocument> document_;
};

struct GVLReportSaveInfo {
  std::uint32_t key = 0;
  GPathName outputPath;
  GPathName sourcePath, reportLocation;  // as in GrCreateReportInfo
};

struct GVLReportXMLExportInfo {
  std::uint32_t key = 0;
  GPathName outputPath;
  std::int32_t xmlVersion = 1;
  std::int32_t itemLimit = -1, locationLimit = -1;
  GPathName sourcePath;
};

// What a report handle stands for: the findings of a run, or those in a report's file.
class GVLDocumentReport : public GLCDocument {
 public:
  ~GVLDocumentReport() override;

  // The document that it is about, or null.
  const GSharedObject<GVLDocumentPdf>& GetSourceDocument() const { return source_; }
  void SetSourceDocument(const GSharedObject<GVLDocumentPdf>& document);

  // Both only while it is open. The query needs it to stay so, and the document, which may be null.
  virtual std::unique_ptr<GPrReportQuery> CreateQuery(GODocument* document) = 0;
  // It then stands for the file that was written.
  virtual void Save(const GVLReportSaveInfo& info) = 0;
  // After the library itself changed its file.
  virtual void FileChanged() { SetPath(GPathName(GetPath())); }

 protected:
  explicit GVLDocumentReport(const GPathName& path);

 private:
  GSharedObject<GVLDocumentPdf> source_;
};

// A report of old: a PDF document with the findings among its objects.
class GVLDocumentReportV1 final : public GVLDocumentReport {
 public:
  explicit GVLDocumentReportV1(const GPathName& path);
  ~GVLDocumentReportV1() override;

  std::uint32_t GetClassCode() const override { return kGLCReport1; }
  GODocument* GetDocument() const { return document_.get(); }  // null while it is not open
  std::unique_ptr<GPrReportQuery> CreateQuery(GODocument* document) override;
  void Save(const GVLReportSaveInfo& info) override;
  void FileChanged() override;

 private:
  void Load() override;
  void Unload() override;
  // Findings without pages that show them.
  bool IsPlaceholder() const;

  std::unique_ptr<GODocument> document_;
};

// A report whose findings are in a set of databases. Those of a file are read when they are first asked for.
class GVLDocumentReportV2 : public GVLDocumentReport {
 public:
  explicit GVLDocumentReportV2(const GPathName& path) : GVLDocumentReport(path) {}
  // One without a file, over flushed databases.
  explicit GVLDocumentReportV2(std::shared_ptr<GrReportDatabaseSet> databases)
      : GVLDocumentReport(GPathName()), databases_(std::move(databases)) {}
  // Fragments too. 3411 for a report of version 1, 2201 for anything else.
  static GVLDocumentReportV2& Cast(GLCDocument* document);

  std::uint32_t GetClassCode() const override { return kGLCReport2; }
  // Never null; 3012 for a file without findings.
  const std::shared_ptr<GrReportDatabaseSet>& GetReportDatabase();
  // What the findings were looked for with; null when that is not known.
  const std::shared_ptr<GmProfile>& GetProfile() const { return profile_; }
  void SetProfile(std::shared_ptr<GmProfile> profile) { profile_ = std::move(profile); }
  const GrWorkflowReportInfo* GetWorkflowInfo() const { return workflowInfo_.get(); }
  void SetWorkflowInfo(std::shared_ptr<GrWorkflowReportInfo> info) { workflowInfo_ = std::move(info); }
  // Of the document that it is about; counts only without a source document.
  void SetDocumentPath(const GPathName& path) { documentPath_ = path; }

  std::unique_ptr<GPrReportQuery> CreateQuery(GODocument* document) override;
  void Save(const GVLReportSaveInfo& info) override;
  void ExportXML(const GVLReportXMLExportInfo& info);

 protected:
  std::shared_ptr<GrReportDatabaseSet> databases_;

 private:
  void Unload() override;
  void Write(GPrCreateReportDocumentV2& request);

  std::shared_ptr<GmProfile> profile_;
  std::shared_ptr<GrWorkflowReportInfo> workflowInfo_;
  GPathName documentPath_;
};

// What flattening has to report about a document. The next run over it takes that in.
class GVLDocumentReportFragment final : public GVLDocumentReportV2 {
 public:
  explicit GVLDocumentReportFragment(std::shared_ptr<GrReportDatabaseSet> databases = nullptr)
      : GVLDocumentReportV2(std::move(databases)) {}
  // 2201 for anything else.
  static GVLDocumentReportFragment& Cast(GLCDocument* document);

  std::uint32_t GetClassCode() const override { return kGLCReportFragment; }
  void SetReportDatabase(std::shared_ptr<GrReportDatabaseSet> databases) { databases_ = std::move(databases); }
  std::int32_t GetFlatteningLogMode() const { return flatteningLogMode_; }
  void SetFlatteningLogMode(std::int32_t mode) { flatteningLogMode_ = mode; }

 private:
  std::int32_t flatteningLogMode_ = 1;
};
