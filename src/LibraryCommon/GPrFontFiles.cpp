/*
 * Manages the stack of font file managers, one level for each GPrFontSet. Setup pushes them with
 * their data files and gives the first the library's own folders; renewal lets each look for
 * changes and drops recent fonts when something did change.
 */
#include "LibraryCommon/GPrFontFiles.h"

#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "LibraryCommon/GPrInitializeInfo.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontCaches.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"

void GPrSetUpFontFiles(const GPrInitializeInfo& info) {
  const GflFlavorData& flavor = *GflFlavorData::Get();
  const GString baseName = info.product.GetFileName() + GString("FontInfo_") + flavor.GetProductCode() +
                           GString::GStringFromLong(flavor.GetMajorVersion());
  const GPathName folder = GFileSystem::GetSpecialFolder(kUserPreferencesFolder);
  // The enum value serves as index into the stack, so kCustomFonts, which is 2, has to be the
  // third level pushed.
  for (const char* ending : {"_FallBack.dat", "_Default.dat", "_Job.dat"}) {  // in the order of GPrFontSet
    GOGetFontModuleState()->Push(
        std::make_unique<GFFileManager>(GPathName(folder, GPathName(baseName + GString(ending)))));
  }
  for (const std::int32_t kind : {kCMapFolder, kFontMetricsFolder}) {
    GPrGetFontFiles(kResourceFonts).AddFolder(GFileSystem::GetSpecialFolder(kind));
  }
}

GFFileManager& GPrGetFontFiles(GPrFontSet set) { return *GOGetFontModuleState()->GetFileManager(set); }

void GPrRenewFonts() {
  for (const GPrFontSet set : {kResourceFonts, kSystemFonts, kCustomFonts}) GPrGetFontFiles(set).LookForChanges();
  static std::uint64_t known = 0;
  const std::uint64_t count = GFFileManager::GetChangeCount();
  // The exchange stores the new count while comparing the old: with known at 0, a count of 3
  // releases the cache, and a further call with 3 leaves it alone.
  if (std::exchange(known, count) != count) GOObjectFactory::GetInstance()->GetFontCaches().recent.ReleaseAll();
}

// Pops until the stack is empty, so a level that somebody else pushed would go as well.
void GPrReleaseFontFiles() {
  while (GOGetFontModuleState()->GetHeight() > 0) GOGetFontModuleState()->Pop();
}
