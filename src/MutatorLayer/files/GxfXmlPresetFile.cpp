#include "MutatorLayer/files/GxfXmlPresetFile.h"

#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "MutatorLayer/files/GfmFileDatabase.h"
#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"
#include "VariablesCoreLayer/sets/GvVariableSet.h"

void GvRegisterVariableSetFiles() {
  GfmFactoryRegistry::GetInstance().Register(
      GvVariableSet().GetFileType()->id,
      std::make_unique<GfmFileBaseFactoryClientT<GxfXmlPresetFile<GvVariableSet>>>());
  GvAppliedVariableSet::SetCollectionFinder(GfmFileDatabase::FindTreeThatLists);
}
