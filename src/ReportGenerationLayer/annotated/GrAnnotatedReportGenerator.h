#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedItems.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedReportSettings.h"
#include "ReportGenerationLayer/generator/GrCreateReportInfo.h"

class GODocument;
class GrTemporaryPDF;
struct GrEngineInfo;

// Writes a copy of the checked document that shows the findings: bookmarks that lead to them, layers that dim all else,
// and a note that sums them up. Until the last save, which puts the whole report in its place at once, it works on a
// temporary file; the checked document is never written, unless the output path is its own.
class GrAnnotatedReportGenerator final : public GrReportGenerator {
 public:
  enum Status : std::int32_t { kWritten = 0, kNotGenerated = 1, kStillProtected = 2 };

  // The document and the output path must be there.
  GrAnnotatedReportGenerator(const GrCreateReportInfo& info, std::unique_ptr<GrAnnotatedReportSettings> settings);
  ~GrAnnotatedReportGenerator() override;

  // Before generating: the password that secures the report, in the place of that of the settings; and, for a document
  // that needs one, the password that allows all changes.
  void SetReportPassword(const GBuffer& password) { settings_->reportPassword = password; }
  void SetDocumentPassword(const GBuffer& password) { documentPassword_ = password; }
  bool NeedsDocumentPassword() const;

  void Generate() override;
  Status GetStatus() const { return status_; }
  // The report, open on its file.
  std::unique_ptr<GODocument> TakeReport() { return std::move(report_); }

 private:
  void WriteReport() override;
  bool SecuresReport() const { return settings_->changeSecurity && !settings_->reportPassword.IsEmpty(); }
  bool Unlock();
  // Writes the copy anew, so that all that follows can be cut off from its end.
  void Prepare();
  void SaveAnew(const GPathName& path);
  void SaveWithStamp();
  void AddSummary(const GrEngineInfo& engine);
  GString MakeSummaryText(const GrEngineInfo& engine) const;
  // Makes a copy that is only looked at smaller.
  void ReduceDocument();

  GrCreateReportInfo info_;
  std::unique_ptr<GrAnnotatedReportSettings> settings_;
  GBuffer documentPassword_;
  std::unique_ptr<GrTemporaryPDF> copy_;
  std::unique_ptr<GODocument> report_;
  std::int64_t baseLength_ = 0;
  Status status_ = kNotGenerated;
};
