/*
 * Starts and stops the library from two tables of steps, each pairing a start function with the
 * one that undoes it. The basic table covers the base library, preference modules and the assert
 * handler. The other takes the host's information and covers folders, colour, fonts, the PDF
 * modules, the network and reports. Each table belongs to one static object, which its start and
 * stop functions share.
 */
#include "LibraryCommon/GPrModules.h"

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "FontLayer/GFFontEngine.h"
#include "LibraryCommon/GDCFolders.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GLCExceptionHandler.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LibraryCommon/GPrInitializeInfo.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LibraryCommon/GPrReportDocumentV2.h"
#include "LibraryCommon/GPrStartChain.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/GmtPreflightCore.h"
#include "NetworkSupportLayer/module/GNNetwork.h"
#include "PDFObjectActions/support/GOVChangeLoggerCertify.h"
#include "PDFObjectLayer/GOModule.h"
#include "ReportGenerationLayer/generator/GrReportModule.h"
#include "ReportGenerationLayer/layout/GrAlternateFontSupport.h"
#include "VariablesCoreLayer/GvModule.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VeltracePDFCoreLayer/tools/GvwtCertifyWorkflowCoreImp.h"
#include "VisitorFrameworkLayer/GOVisitorModule.h"
#include "colour/GColorConverters.h"
#include "font-services/GSkyFontsManager.h"
#include "pdf-core/GAModule.h"
#include "renderer/GprModule.h"

namespace {

void RegisterPreferences() {
  for (const std::int32_t id : {kPrefLibraryModule, kPrefSystemModule, kPrefSpareModule}) {
    // An id that already has a module keeps it. This step has no stop function, so the modules may
    // still be registered when the basics are started a second time.
    if (!GPrefRegistry::GetModule(id)) GPrefRegistry::Register(id, std::make_unique<GPrefMemoryModule>());
  }
}

// A null second entry means that there is nothing to undo. The lambda without captures turns into
// a plain function pointer, which the table needs.
constexpr GModuleStart::Step kBasicSteps[] = {
    {[] { GBaseLibraryInitialize(); }, GBaseLibraryTerminate},
    {RegisterPreferences, nullptr},
    {GLCAssertHandler::Install, nullptr},
};

GModuleStart& Basics() {
  // Built at the first call and kept, so that Stop acts on the same object that Start was called
  // on.
  static GModuleStart module(kBasicSteps);
  return module;
}

void GPrSetProductNames(const GPrInitializeInfo& info) {
  GMessageTable& texts = GetOrCreateMessageTable(GString("Neutral"));
  const auto set = [&](std::uint32_t number, const GString& text) {
    // An empty text leaves the entry in the table as it is, so the library's own name stays in use
    // for whatever the host did not name.
    if (!text.IsEmpty()) texts.Set(number, text, text.GetEncoding());
  };
  set(2000000, info.product.name);
  set(2000001, info.product.folderName);
  set(2000002, info.product.identifier);
  set(2000003, info.product.code);
  set(2000006, info.product.version);
}

void SetUpReportFonts(const GPrInitializeInfo& info) {
  const GPathName& given = info.resources.reportFonts;
  // Worked out even when the host gave a path, so the special folders have to be set up before
  // this step runs.
  const GPathName usual(GFileSystem::GetSpecialFolder(kResourceFolder), GPathName("AlternateFonts/AlternateFont.rep"));
  GrSetAlternateFontFilePath(given.IsEmpty() ? usual : given);
}

// For modules that tell whether they started.
template <bool (*kInitialize)()>
void Start(const GPrInitializeInfo&) {
  // Turns a result of false into an exception, so that these modules report a failed start in the
  // same way as steps that throw. Taking the function as a template argument makes each use a
  // separate plain function that fits the table.
  if (!kInitialize()) throw GLCException(NLM_E_BASIC_START);
}

// The order matters. The library folders come before the font files and report fonts, which ask
// for special folders, and the object module comes before the font files, which push onto its font
// state; that state must therefore still be there when GPrReleaseFontFiles empties it. The last
// entry has no start function, only one for the stop that sets the default report template path
// back to empty.
constexpr GPrStartChain::Step kModuleSteps[] = {
    {GPrSetProductNames, nullptr},
    {[](const GPrInitializeInfo&) { GPrProgressCenter::Create(); }, GPrProgressCenter::Destroy},
    {GDCSetUpLibraryFolders, GDCRemoveTemporaryFolder},
    {[](const GPrInitializeInfo&) { GColorConvertersInitialize(); }, GColorConvertersTerminate},
    {[](const GPrInitializeInfo&) { GAModuleInitialize(); }, GAModuleTerminate},
    {Start<GFFontEngine::Initialize>, GFFontEngine::Terminate},
    {Start<GOModule::Initialize>, GOModule::Terminate},
    {Start<GOVisitorModule::Initialize>, GOVisitorModule::Terminate},
    {[](const GPrInitializeInfo&) { GOVChangeLogger::SetCurrent(std::make_unique<GOVChangeLoggerCertify>()); },
     [] { GOVChangeLogger::SetCurrent(nullptr); }},
    {Start<GprModuleInitialize>, GprModuleTerminate},
    {[](const GPrInitializeInfo&) { GNNetworkInitialize(); }, GNNetworkTerminate},
    {Start<GSkyFontsModule::Initialize>, GSkyFontsModule::Terminate},
    {[](const GPrInitializeInfo& info) {
       // Needs the manager, so it stands after the step that starts the Sky Fonts module.
       GSkyFontsManager::Instance()->SetServiceIdentifier(info.product.fontServiceIdentifier);
     },
     nullptr},
    {GPrSetUpFontFiles, GPrReleaseFontFiles},
    {[](const GPrInitializeInfo&) { GpetStartProfileItemModule(); }, GpetStopProfileItemModule},
    {[](const GPrInitializeInfo&) { GvxStartModule(); }, GvxStopModule},
    {[](const GPrInitializeInfo&) { StartCertifyWorkflowModule(); }, StopCertifyWorkflowModule},
    {[](const GPrInitializeInfo&) { GvpStartModule(); }, GvpStopModule},
    {Start<StartReportModule>, StopReportModule},
    {SetUpReportFonts, nullptr},
    {nullptr, [] { GPrSetDefaultReportTemplate(GPathName()); }},
};

GPrStartChain& Modules() {
  // The chain keeps its state between the calls, as GPrStopModules gets no argument that could
  // tell it what was started.
  static GPrStartChain chain(kModuleSteps);
  return chain;
}

}  // namespace

void GLCBasicInitialize() {
  try {
    Basics().Start();
  } catch (const GException& exception) {
    // Whatever basic step raised the GException, the caller sees this one code, with the first
    // exception handed along. Exceptions of other types pass through unchanged.
    throw GLCException(NLM_E_BASIC_START, exception);
  }
}
void GLCBasicTerminate() { Basics().Stop(); }

void GPrStartModules(const GPrInitializeInfo& info) { Modules().Start(info); }
void GPrStopModules() { Modules().Stop(); }
