/*
 * Starts and stops the parts that reports depend on from one table of paired steps, and turns a
 * GException during the start into a plain false.
 */
#include "ReportGenerationLayer/generator/GrReportModule.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "ReportDatabaseLayer/GrReportModule.h"
#include "ReportGenerationLayer/document/GrOnlineHelp.h"
#include "ReportGenerationLayer/document/GrReportTool.h"
#include "ReportGenerationLayer/layout/GrAlternateFontSupport.h"

namespace {

void StartReportRecords() {
  // Initialize tells of failure by its result, but a step has to throw for StartReportModule to
  // return false.
  if (!GrReportModule::Initialize()) throw GException();
}

constexpr GModuleStart::Step kReportSteps[] = {
    {StartReportRecords, GrReportModule::Terminate},
    {StartAlternateFonts, StopAlternateFonts},
    {nullptr, GrReportToolManager::Release},
    {nullptr, [] { GrSetHelpLinkTemplate(GString()); }},
};

// Initialized at compile time, so it is ready whatever order static initializers run in.
constinit GModuleStart reportModule(kReportSteps);

}  // namespace

bool StartReportModule() {
  try {
    reportModule.Start();
    return true;
  } catch (const GException&) {
    return false;
  }
}

void StopReportModule() { reportModule.Stop(); }
