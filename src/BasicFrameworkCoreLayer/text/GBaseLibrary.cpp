#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"

#include <memory>

#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"
#include "BasicFrameworkCoreLayer/core/GIdleTime.h"
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GTraceSettings.h"
#include "BasicFrameworkCoreLayer/core/GUserMessage.h"
#include "BasicFrameworkCoreLayer/ipc/GIPCManager.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

// Everything that only has to be stopped comes into being when it is first used.
constexpr GModuleStart::Step kSteps[] = {
    {GPlatformStart, nullptr},
    {GFastAllocator::Start, GFastAllocator::Stop},
    {nullptr, TerminateMessageTables},
    {nullptr, GSignalRegistryShutdown},
    {nullptr, TerminateStringFiles},
    {nullptr, GFileSystem::ClearSpecialFolders},
    {GFileTypeRegistry::RegisterBuiltInTypes, GFileTypeRegistry::Clear},
    {[] { GProgressCenter::SetCurrent(std::make_unique<GDefaultProgressCenter>()); },
     [] { GProgressCenter::SetCurrent(nullptr); }},
    {nullptr, GPrefRegistry::Stop},
    {[] { GTraceSettings::SetInstance(std::make_unique<GTraceSettings>(GTraceSettings::GetDefaultFile())); },
     [] { GTraceSettings::SetInstance(nullptr); }},
    {GIdleTimeManager::Create, GIdleTimeManager::Destroy},
    {[] { AcquireIPCManager(); }, ReleaseIPCManager},
    {GUserMessageHandler::Create, GUserMessageHandler::Destroy},
};

GModuleStart& GetModule() {
  static GModuleStart module(kSteps);
  return module;
}

}  // namespace

bool GBaseLibraryInitialize() {
  GetModule().Start();
  return true;
}

void GBaseLibraryTerminate() { GetModule().Stop(); }
