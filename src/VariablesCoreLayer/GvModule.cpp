/*
 * Starts and stops the variables code through two lists of steps, one for the module itself and
 * one that adds the XML sources on top. The second list begins by starting the first module, so
 * the registries exist before anything is put into them.
 */
#include "VariablesCoreLayer/GvModule.h"

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"
#include "VariablesCoreLayer/engine/GvEnvironmentJavascript.h"
#include "VariablesCoreLayer/operators/GvOperatorRegistry.h"
#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"
#include "VariablesCoreLayer/sets/GvVariableChecker.h"
#include "VariablesCoreLayer/xml/GvxEnvironment.h"

namespace {

// Needs the registry that an earlier step creates, as GetInstance gives null before that.
void RegisterEnvironments() {
  GvEnvironmentRegistry::GetInstance()->Register(std::make_unique<GvEnvironmentDefault>());
  GvEnvironmentRegistry::GetInstance()->Register(std::make_unique<GvEnvironmentJavascript>());
}

// Has no step that undoes it: the environment added here stays until its registry is destroyed.
void RegisterXMLSources() {
  GvEnvironmentRegistry::GetInstance()->Register(std::make_unique<GvxEnvironment>());
  GvOperatorRegistry::Instance()->Register(GvOperatorRef(new GvxOperator));
}

// Each registry is created before the steps that fill it. Steps without a second function leave
// their clearing to the registry's own Destroy.
constexpr GModuleStart::Step kVariablesSteps[] = {
    {[] { GBaseLibraryInitialize(); }, GBaseLibraryTerminate},
    {GvEnvironmentRegistry::Create, GvEnvironmentRegistry::Destroy},
    {GvOperatorRegistry::Create, GvOperatorRegistry::Destroy},
    {GvRegisterOperators, nullptr},
    {GvAppliedVariableSet::CreateInstance, GvAppliedVariableSet::DestroyInstance},
    {RegisterEnvironments, nullptr},
    {[] { GvVariableCheckerRegistry::Register(GInternedName(), std::make_unique<GvOperatorDataChecker>()); },
     GvVariableCheckerRegistry::Clear},
};
GModuleStart variablesModule(kVariablesSteps);

constexpr GModuleStart::Step kXMLSteps[] = {{GvSetUpVariablesModule, GvTearDownVariablesModule},
                                            {RegisterXMLSources, nullptr}};
GModuleStart xmlModule(kXMLSteps);

}  // namespace

void GvSetUpVariablesModule() { variablesModule.Start(); }
void GvTearDownVariablesModule() { variablesModule.Stop(); }
void GvxStartModule() { xmlModule.Start(); }
void GvxStopModule() { xmlModule.Stop(); }
