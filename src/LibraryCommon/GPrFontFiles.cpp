#include "LibraryCommon/GPrFontFiles.h"

#include <array>
#include <memory>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GPrInitializeInfo.h"

namespace {

constexpr const char* kEndings[] = {"_FallBack.dat", "_Default.dat", "_Job.dat"};

struct FontFiles {
  GString baseName;
  std::array<std::unique_ptr<GFFileManager>, std::size(kEndings)> sets;
};
FontFiles& Files() {
  static auto& files = *new FontFiles;
  return files;
}

}  // namespace

void GPrSetUpFontFiles(const GPrInitializeInfo& info) {
  const GflFlavorData& flavor = *GflFlavorData::Get();
  Files().baseName = info.product.GetFileName() + GString("FontInfo_") + flavor.GetProductCode() +
                     GString::GStringFromLong(flavor.GetMajorVersion());
}

GFFileManager& GPrGetFontFiles(GPrFontSet set) {
  std::unique_ptr<GFFileManager>& files = Files().sets[set];
  if (!files) {
    const GPathName name(Files().baseName + GString(kEndings[set]));
    files = std::make_unique<GFFileManager>(GPathName(GFileSystem::GetSpecialFolder(kUserPreferencesFolder), name));
  }
  return *files;
}

void GPrReleaseFontFiles() { Files() = FontFiles(); }
