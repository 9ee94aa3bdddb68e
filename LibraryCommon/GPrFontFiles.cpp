#include "LibraryCommon/GPrFontFiles.h"

#include <memory>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "FontLayer/files/GFFileManager.h"

namespace {

std::unique_ptr<GFFileManager>& Set(GPrFontSet set) {
  static auto* const sets = new std::unique_ptr<GFFileManager>[2];
  return sets[set];
}

GPathName GetDataFile(GPrFontSet set) {
  const GflFlavorData& product = *GflFlavorData::Get();
  GString name("FontInfo_");
  name += product.GetProductCode();
  name += GString::GStringFromLong(product.GetMajorVersion());
  name += GString(set == kSystemFonts ? "_Default.dat" : "_Job.dat");
  return GPathName(GFileSystem::GetSpecialFolder(kUserPreferencesFolder), GPathName(name));
}

}  // namespace

GFFileManager& GPrGetFontFiles(GPrFontSet set) {
  std::unique_ptr<GFFileManager>& files = Set(set);
  if (!files) files = std::make_unique<GFFileManager>(GetDataFile(set));
  return *files;
}

void GPrReleaseFontFiles() {
  for (const GPrFontSet set : {kSystemFonts, kCustomFonts}) Set(set).reset();
}
