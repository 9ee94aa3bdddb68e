#include "LibraryCommon/GPrInterface.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "LibraryCommon/GLCException.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"

namespace {

constexpr std::int32_t kXYZProfile = 24;

GCICCProfileRef LoadXYZProfile() {
  const GPathName path = GFileSystem::GetSpecialFolder(kXYZProfile);
  if (!GFileSystem::FileExistsNoThrow(path)) throw GDCException(2013);
  const GCICCProfileRef profile(new GCICCProfile(path));
  if (!profile->IsValid()) throw GDCException(2014);
  if (profile->GetColorSpace() != kGCXYZ) throw GDCException(2015);
  return profile;
}

// The first engine that is more than formulas and no host's callback.
std::int32_t ChooseEngine(const GCColorManipulation& color) {
  GTable<std::int32_t> engines;
  color.GetAvailableEngines(engines);
  const auto isEngine = [](std::int32_t code) {
    return code != GCConverterFactory::kCallback && code != GCConverterFactory::kBuiltIn;
  };
  const auto found = std::find_if(engines.begin(), engines.end(), isEngine);
  return found == engines.end() ? GCConverterFactory::kBuiltIn : *found;
}

// The files are read when somebody asks for a language.
void SetUpLanguageFiles() {
  const GPathName folder = GFileSystem::GetSpecialFolder(kLanguageFolder);
  if (!GFileSystem::FolderExistsNoThrow(folder)) return;
  // A file serves the version in its name and all later ones up to this one.
  constexpr std::int32_t kOldestVersion = 4000, kDigits = 4;
  const GflFlavorData& product = *GflFlavorData::Get();
  const std::int32_t version = product.GetMajorVersion() * 1000 + product.GetMinorVersion();
  SetStringFilesLocation(folder, product.GetProductCode(), std::min(version, kOldestVersion), version, kDigits);
}

}  // namespace

GPrInterface::GPrInterface() {
  SetUpLanguageFiles();
  GCColorManipulation& color = *GCColorManipulation::Instance();
  color.SetXYZProfile(LoadXYZProfile());
  color.PushSettings();
  color.SetTopEngine(ChooseEngine(color));
  for (const bool first : {true, false}) color.SetTopMode(GCColorManipulation::kUse, first);
}

GPrInterface::~GPrInterface() { GCColorManipulation::Instance()->PopSettings(); }

void GPrInterface::Reset() {
  GCColorManipulation::Instance()->Reset();
  GEmitNotice(kIdleSignal);
}
