/*
 * Keeps two nested, counted module starts as tables of steps, in which a start is paired with its
 * undo or with null. The core lists visitors, mutators, variables and reports ahead of the file
 * clients and the editor manager. The profile item module has the core's own start as its first
 * step, so it holds a count on the core while it runs.
 */
#include "MutatorLayer/GmtPreflightCore.h"

#include <memory>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "MutatorLayer/GmMutatorModule.h"
#include "MutatorLayer/compile/GpetDBClients.h"
#include "MutatorLayer/files/GxfXmlPresetFile.h"
#include "ReportDatabaseLayer/GrReportModule.h"
#include "VariablesCoreLayer/GvModule.h"
#include "VisitorFrameworkLayer/GOVisitorModule.h"

namespace {

constexpr std::int32_t kCouldNotStart = 8001;

std::unique_ptr<GmtActionListEditorToolMgr> editorToolManager;

// Makes a throwing step of an initializer that answers false on failure. Being a template
// argument, the initializer needs no capture, and the result is a plain function for the table.
template <bool (*kInitialize)()>
void StartOrThrow() {
  if (!kInitialize()) throw GSimpleException(kCouldNotStart);
}

constexpr GModuleStart::Step kPreflightCoreSteps[] = {
    {StartOrThrow<GOVisitorModule::Initialize>, GOVisitorModule::Terminate},
    {[] { GmStartMutatorModule(3, 0); }, GmStopMutatorModule},
    {GvSetUpVariablesModule, GvTearDownVariablesModule},
    {StartOrThrow<GrReportModule::Initialize>, GrReportModule::Terminate},
    {GvRegisterVariableSetFiles, nullptr},
    {GmtRegisterActionDBClient, nullptr},
    {[] { editorToolManager = std::make_unique<GmtActionListEditorToolMgr>(); }, [] { editorToolManager.reset(); }},
};
constinit GModuleStart preflightCore(kPreflightCoreSteps);

constexpr GModuleStart::Step kProfileItemSteps[] = {
    {GmtPreflightCoreStart, GmtPreflightCoreStop},
    {GpetRegisterDBClient, nullptr},
};
constinit GModuleStart profileItemModule(kProfileItemSteps);

}  // namespace

void GmtPreflightCoreStart() { preflightCore.Start(); }
void GmtPreflightCoreStop() { preflightCore.Stop(); }
void GpetStartProfileItemModule() { profileItemModule.Start(); }
void GpetStopProfileItemModule() { profileItemModule.Stop(); }

// The pointer is borrowed, and dangles once the core's last stop has destroyed the manager.
GmtActionListEditorToolMgr* GmtActionListEditorToolMgr::Get() { return editorToolManager.get(); }
