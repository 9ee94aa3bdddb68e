#include "pdf-core/GAModule.h"

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"
#include "pdf-core/native/GADocNativeFactory.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GAMessages.h"
#include "pdf-core/objects/GAObjectCache.h"

namespace {

constexpr GModuleStart::Step kSteps[] = {
    {[] { GBaseLibraryInitialize(); }, GBaseLibraryTerminate},
    {GARegisterMessageTables, nullptr},
    {GADocNativeFactory::Install, [] { GADocFactory::SetInstance(nullptr); }},
    {GAObjectCacheRegistry::Create, GAObjectCacheRegistry::Destroy},
    {GAAcquireDefaultDoc, GAReleaseDefaultDoc},
};

GModuleStart& Module() {
  static GModuleStart module(kSteps);
  return module;
}

}  // namespace

bool GAModuleInitialize() {
  Module().Start();
  return true;
}
void GAModuleTerminate() { Module().Stop(); }
