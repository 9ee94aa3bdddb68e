/*
 * Starts and stops the surroundings of the visitors from one table of paired functions, which a
 * single GModuleStart runs. Functions registered through AtStop wait in a shared list until
 * DropSharedState calls them.
 */
#include "VisitorFrameworkLayer/GOVisitorModule.h"

#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "ReportDatabaseLayer/GrReportModule.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"

namespace {

std::vector<void (*)()> drops;

void StartFindings() {
  // Turns the failed result into an exception, which Initialize answers with false.
  if (!GrReportModule::Initialize()) throw GException();
}

std::optional<std::int32_t> FindReportDataVersion(std::int32_t id) {
  const GOVisitorBase* prototype = GOVisitorRegistry::FindPrototype(id);
  return prototype ? std::optional(prototype->GetReportDataVersion()) : std::nullopt;
}

void DropSharedState() {
  GOVisitorRegistry::Clear();
  // The list is emptied before the calls, so a function registered during them waits for the next
  // stop.
  for (void (*drop)() : std::exchange(drops, {})) drop();
}

// A row with a null start has only something to undo.
constexpr GModuleStart::Step kSteps[] = {
    {StartFindings, GrReportModule::Terminate},
    {nullptr, DropSharedState},
    {[] { GrReportDataV1::SetVersionSource(FindReportDataVersion); },
     [] { GrReportDataV1::SetVersionSource(nullptr); }},
    {[] { GOVBBoxLogger::SetCurrent(std::make_unique<GOVBBoxLoggerNull>()); },
     [] { GOVBBoxLogger::SetCurrent(nullptr); }},
    {nullptr, [] { GOVChangeLogger::SetCurrent(nullptr); }},
    {[] { GOVActor::SetCurrent(std::make_unique<GOVDefaultActor>()); }, [] { GOVActor::SetCurrent(nullptr); }},
};

GModuleStart& Module() {
  static GModuleStart module(kSteps);
  return module;
}

}  // namespace

bool GOVisitorModule::Initialize() {
  try {
    Module().Start();
    return true;
  } catch (const GException&) {
    // Only a GException becomes false; other exceptions reach the caller.
    return false;
  }
}

void GOVisitorModule::Terminate() { Module().Stop(); }
void GOVisitorModule::AtStop(void (*drop)()) { drops.push_back(drop); }
