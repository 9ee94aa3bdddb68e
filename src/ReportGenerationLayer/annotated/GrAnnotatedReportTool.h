#pragma once

#include <functional>

#include "ReportGenerationLayer/document/GrReportTool.h"

class GBuffer;

// Makes annotated reports of documents that lie in a file as they are.
class GrAnnotatedReportTool final : public GrReportTool {
 public:
  enum Reason : std::int32_t { kNotGenerated = 2, kStillProtected = 3 };
  // Fills the password; false when there is none.
  using PasswordSource = std::function<bool(GBuffer& password)>;

  // Asked when the settings want a password but name none, and for a protected document.
  void SetReportPasswordSource(PasswordSource source) { reportPassword_ = std::move(source); }
  void SetDocumentPasswordSource(PasswordSource source) { documentPassword_ = std::move(source); }

  std::unique_ptr<GODocument> CreateReport(const GrCreateReportInfo& info, std::int32_t& status) override;

 private:
  std::unique_ptr<GODocument> Refuse(const GLngMessage& reason);

  PasswordSource reportPassword_, documentPassword_;
};
