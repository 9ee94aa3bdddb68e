/*
 * Runs a counted module that brings up the object model and then gives GmProfile the version for
 * new profiles. The version waits in two file-level variables, which the second step reads while
 * the module starts, so they must be set before that.
 */
#include "MutatorLayer/GmMutatorModule.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectLayer/GOModule.h"

namespace {

const GText kBadVariableData{17000, "Bad variable data file format"};
const GText kBadVariableDataIn{17001, "Bad variable data file format: %1"};

std::int32_t currentProfileMajor = 3, currentProfileMinor = 0;

void StartObjectModel() {
  constexpr std::int32_t kStartFailed = 8001;
  if (!GOModule::Initialize()) throw GSimpleException(kStartFailed);
}

constexpr GModuleStart::Step kMutatorModuleSteps[] = {
    {StartObjectModel, GOModule::Terminate},
    {[] { GmProfile::SetCurrentVersion(currentProfileMajor, currentProfileMinor); }, nullptr},
};
constinit GModuleStart mutatorModule(kMutatorModuleSteps);

}  // namespace

void GmStartMutatorModule(std::int32_t major, std::int32_t minor) {
  // While the module runs its version stays: after a start with 3 and 0, one with 4 and 0 changes
  // nothing. The values outlast a stop, for the restart.
  if (!mutatorModule.IsRunning()) {
    currentProfileMajor = major;
    currentProfileMinor = minor;
  }
  mutatorModule.Start();
}

void GmRestartMutatorModule() { mutatorModule.Start(); }
void GmStopMutatorModule() { mutatorModule.Stop(); }

void GmGetCurrentProfileVersion(std::int32_t& major, std::int32_t& minor) {
  major = currentProfileMajor;
  minor = currentProfileMinor;
}
