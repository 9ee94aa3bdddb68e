/*
 * Hands out one report tool for each kind, made on first use by the maker registered for it. The
 * makers are static and outlast the manager, which Release destroys and Instance makes anew.
 */
#include "ReportGenerationLayer/document/GrReportTool.h"

#include <utility>

#include "ReportGenerationLayer/layout/GrReportTemplates.h"

namespace {

constinit std::unique_ptr<GrReportToolManager> toolManager;

}  // namespace

// Initialized at compile time, so Register also works from the constructors of static objects in
// other files.
constinit std::array<GrReportToolManager::Maker, GrReportToolManager::kKindCount> GrReportToolManager::makers_{};

GrReportToolManager::Maker GrReportToolManager::Register(GrReportKind kind, Maker maker) {
  // Drops a tool that the former maker made. References from Instance end here too.
  Release();
  return std::exchange(makers_[static_cast<std::size_t>(kind)], maker);
}

GrReportToolManager& GrReportToolManager::Instance() {
  if (!toolManager) toolManager = std::make_unique<GrReportToolManager>();
  return *toolManager;
}

void GrReportToolManager::Release() { toolManager.reset(); }

GrReportKind GrReportToolManager::ReportKindOf(const GPathName& templatePath, GString& name) {
  if (GrIsPDFReportTemplate(templatePath, name)) return GrReportKind::kPDFReport;
  return GrIsAnnotatedReportTemplate(templatePath, name) ? GrReportKind::kAnnotatedReport : GrReportKind::kNone;
}

GrReportTool* GrReportToolManager::ToolFor(GrReportKind kind) {
  const auto index = static_cast<std::size_t>(kind);
  // Without a maker the result is null, and the next call tries again.
  if (!tools_[index] && makers_[index]) tools_[index] = makers_[index]();
  return tools_[index].get();
}
