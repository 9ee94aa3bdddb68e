/*
 * Brings the library's languages and colour settings into force when a GPrInterface is built, and
 * takes its colour settings level away when it is destroyed. The constructor sets up language
 * files, then checks and installs the XYZ profile, then chooses a colour engine. The system font
 * calls work on one level of the font file stack, so that stack has to be set up before them.
 */
#include "LibraryCommon/GPrInterface.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GDCFolders.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LumarinLibrary/include/NLM.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"

namespace {

void GPrInstallXYZProfile(const GPathName& path) {
  const GExceptionLocation location(path);
  // Looked at before the profile is opened, so that a missing file gets a code of its own and not
  // the one for a file that is no profile.
  if (!GFileSystem::FileExistsNoThrow(path)) throw GDCException(NLM_E_NO_XYZ_PROFILE);
  const GCICCProfileRef profile(new GCICCProfile(path));
  if (!profile->IsValid()) throw GDCException(NLM_E_NO_ICC_PROFILE);
  if (profile->GetColorSpace() != kGCXYZ) throw GDCException(NLM_E_ICC_COLOR_TYPE);
  GCColorManipulation::Instance()->SetXYZProfile(profile);
}

// Gives the library a level of settings of its own, with the first engine that is more than formulas and no host's
// callback.
void GPrChooseColorEngine() {
  GCColorManipulation& color = *GCColorManipulation::Instance();
  GTable<std::int32_t> engines;
  color.GetAvailableEngines(engines);
  const auto isEngine = [](std::int32_t code) {
    return code != GCConverterFactory::kCallback && code != GCConverterFactory::kBuiltIn;
  };
  // The first match in the order of the list wins. A list with nothing but the callback and the
  // built-in engine gives end, and the built-in one is taken.
  const auto found = std::find_if(engines.begin(), engines.end(), isEngine);
  color.PushSettings();
  color.SetTopEngine(found == engines.end() ? GCConverterFactory::kBuiltIn : *found);
  for (const bool first : {true, false}) color.SetTopMode(GCColorManipulation::kUse, first);
}

// The files are read when somebody asks for a language.
void SetUpLanguageFiles() {
  const GPathName folder = GFileSystem::GetSpecialFolder(kLanguageFolder);
  if (!GFileSystem::FolderExistsNoThrow(folder)) return;
  // A file serves the version in its name and all later ones up to this one.
  constexpr std::int32_t kOldestVersion = 4000, kDigits = 4;
  const GflFlavorData& product = *GflFlavorData::Get();
  // Version 6.2 becomes 6 * 1000 + 2 = 6002, and files from 4000 to 6002 are accepted. For 3.5 the
  // minimum lowers the start to 3005, so that the range does not run backwards.
  const std::int32_t version = product.GetMajorVersion() * 1000 + product.GetMinorVersion();
  SetStringFilesLocation(folder, product.GetProductCode(), std::min(version, kOldestVersion), version, kDigits);
}

}  // namespace

GPrInterface::GPrInterface() {
  SetUpLanguageFiles();
  GPrInstallXYZProfile(GFileSystem::GetSpecialFolder(kXYZProfileFile));
  // The settings level is pushed only after the profile checks, because a constructor that throws
  // gets no destructor call to pop it.
  GPrChooseColorEngine();
}

GPrInterface::~GPrInterface() { GCColorManipulation::Instance()->PopSettings(); }

void GPrInterface::Reset() {
  GCColorManipulation::Instance()->Reset();
  GEmitNotice(kIdleSignal);
}

void GPrInterface::AddDefaultSystemFontFolders() {
  GPrGetFontFiles(kSystemFonts).AddSource(std::make_unique<GFSystemFontIteratorDS>());
}
void GPrInterface::RemoveDefaultSystemFontFolders() { GPrGetFontFiles(kSystemFonts).Clear(); }
